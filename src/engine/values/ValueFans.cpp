/*
 * Spreads intensities, attribute values, timings and release times over the selected fixtures.
 * Each command goes through ForEachInFan, which walks the selection in the session's output buffer
 * and hands every fixture a function that turns a fan into its share. Value, fade and delay are
 * worked out from the same place in the selection, so they run in step with each other.
 */
#include "values/ValueFans.h"

#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/SessionState.h"

// Multiplies before it divides, so the last fixture lands exactly on the end: 0 to 100 over four
// fixtures gives 0, 33, 66 and 100. The 64 bits keep the difference and the product from
// overflowing.
std::int32_t ValueFan::At(std::size_t index, std::size_t count) const {
    if (count < 2) return first;
    const std::int64_t way = std::int64_t(last) - first;
    const auto steps = static_cast<std::int64_t>(count) - 1;
    return static_cast<std::int32_t>(first + way * static_cast<std::int64_t>(index) / steps);
}

// Divides first and drops the remainder: 0 to 100 over four fixtures has a step of 33 and gives 0,
// 33, 66 and 99.
std::int32_t ValueFan::AtEvenStep(std::size_t index, std::size_t count) const {
    if (count < 2) return first;
    const std::int64_t step = (std::int64_t(last) - first) / (static_cast<std::int64_t>(count) - 1);
    return static_cast<std::int32_t>(first + step * static_cast<std::int64_t>(index));
}

namespace {
/// Calls back for every selected fixture, with a function that gives its share of a fan.
template <auto at = &ValueFan::At, class Visit>
void ForEachInFan(SessionState& session, Visit&& visit) {
    session.pendingRestore.Clear();
    // The list is taken before the first visit, so a visit that touches the selection marks shifts
    // neither the places nor the count.
    const std::vector<FixtureClass*> fixtures = GetSelectedFixtures(session.GetOutputBuffer());
    for (std::size_t i = 0; i < fixtures.size(); ++i) {
        visit(*fixtures[i], [i, count = fixtures.size()](const ValueFan& fan) { return (fan.*at)(i, count); });
    }
}
}  // namespace

void FanIntensity(SessionState& session, const ValueFan& level, LevelMode mode, const TimeFans& times) {
    ForEachInFan(session, [&](const FixtureClass& fixture, const auto& share) {
        SetIntensity(session, fixture, share(level), mode, {share(times.fadeMs), share(times.delayMs)});
    });
}

void FanAttributeValue(SessionState& session, std::uint32_t attributeId, const ValueFan& value,
                       ValueAdjustment::How how, const TimeFans& times) {
    ForEachInFan(session, [&](const FixtureClass& fixture, const auto& share) {
        // A fixture without the attribute is passed over but keeps its place: in a fan from 0 to
        // 100 over three, the 50 of such a middle one goes to nobody.
        AttributeClass* const attribute = fixture.GetAttribute(attributeId);
        if (attribute == nullptr) return;
        attribute->AdjustValue(
            session, session.GetOutputBuffer(),
            {.value = share(value), .how = how, .fadeMs = share(times.fadeMs), .delayMs = share(times.delayMs)});
    });
}

void FanProgrammerTiming(SessionState& session, const ValueTarget& target, const TimingFans& timing) {
    ForEachInFan<&ValueFan::AtEvenStep>(session, [&](const FixtureClass& fixture, const auto& share) {
        // A fan that isn't given stays empty instead of becoming 0, which would be a time of its
        // own.
        const auto shareOf = [&](const std::optional<ValueFan>& fan) {
            return fan ? std::optional(share(*fan)) : std::nullopt;
        };
        const ManualTiming own{shareOf(timing.delayMs), shareOf(timing.timeMs), timing.how};
        for (AttributeClass* attribute : fixture.attributes) {
            // Without an id, one family bit in common is enough; with an id, the families aren't
            // looked at.
            const bool isWanted = target.attributeId == 0 ? (attribute->family & target.families) != 0
                                                          : attribute->GetAttributeIndex() == target.attributeId;
            if (isWanted) attribute->SetManualTiming(session, own);
        }
    });
}

void ReleaseFixtureValues(SessionState& session, const TimeFans& times) {
    const Handle buffer = session.GetOutputBuffer();
    ForEachInFan(session, [&](FixtureClass& fixture, const auto& share) {
        for (const AttributeClass* attribute : fixture.attributes) {
            // Noted before the release, while the flags still tell which values were held.
            if (attribute->TestManualFadeFlags(buffer, ValueFlag::Held)) session.NoteRelease(attribute->handle);
        }
        fixture.ReleaseManualValues(buffer, share(times.fadeMs), share(times.delayMs));
        // The fixture stays selected.
        fixture.GetIntensityAttribute()->FindOrCreateFade(buffer, manualSource).state |= ValueFlag::Selected;
    });
}
