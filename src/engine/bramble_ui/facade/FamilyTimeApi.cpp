/*
 * Reads and sets the delay and fade times that a fixture's values of one family carry. Both
 * getters walk the family's attributes in the order that attributesOf gives them and let the first
 * one with an answer speak for all. The programmer's times look at values held by hand before
 * turning to the cue, while the cue's times skip the programmer. The setter works on the session's
 * selection instead of a single fixture.
 */
#include "bramble_ui/facade/FamilyTimeApi.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "playback/cues/CueClass.h"
#include "programming/SessionClass.h"
#include "values/BufferValue.h"
#include "values/FixtureClass.h"
#include "values/ValueFans.h"

namespace {
constexpr FamilyTimes withoutCue{0, 5000};

/// Those that can only jump, which have no fade time, come last: the first one speaks for its family.
std::vector<const AttributeClass*> attributesOf(const FixtureClass* fixture, int family) {
    std::vector<const AttributeClass*> found;
    if (fixture == nullptr) return found;
    std::ranges::copy_if(fixture->attributes, std::back_inserter(found),
                         [family](const AttributeClass* each) { return (each->family & familyMask(family)) != 0; });
    // The partition is stable, so within each of the two groups the fixture's own order decides
    // who speaks first.
    std::ranges::stable_partition(found, [](const AttributeClass* each) { return !each->HasValueRanges(); });
    return found;
}

/// In the cue that is edited blind, or else on stage.
std::optional<AttributeTiming> timingInCue(const EngineAccess& engine, const AttributeClass& attribute) {
    const Handle edited = engine.session().state.blindItem;
    const Handle onStage = attribute.chosenFade == nullptr ? Handle() : attribute.chosenFade->movement.item;
    // While a cue is edited blind it wins even if another one drives the attribute. An empty
    // handle, or one that names no cue, gives no timing.
    const CueClass* const cue = cuePool->Find(edited ? edited : onStage);
    if (cue == nullptr) return {};
    return cue->GetAttributeTiming(attribute, cue->GetPartId(attribute.handle), false);
}
}  // namespace

std::optional<FamilyTimes> FamilyTimeApi::programmerTimes(int fixture, int family) {
    const EngineAccess engine;
    for (const AttributeClass* attribute : attributesOf(engine.fixture(fixture), family)) {
        const Handle buffer = BufferThatShows(*attribute, engine.buffer());
        if (attribute->TestManualFadeFlags(buffer, ValueFlag::Held)) {
            const FadeClass& manual = *attribute->FindFade(buffer, manualSource);
            // A negative delay or time means that the value carries none of its own. The search
            // ends here even so: a held first attribute with time -1 gives nothing, whatever the
            // later ones have.
            if (manual.isReleasing || manual.valueDelayMs < 0 || manual.valueTimeMs < 0) return {};
            return FamilyTimes{manual.valueDelayMs, manual.valueTimeMs};
        }
        if (const auto timing = timingInCue(engine, *attribute)) {
            return timing->isOwn ? std::optional(FamilyTimes{timing->delay, timing->time}) : std::nullopt;
        }
    }
    return {};
}

FamilyTimes FamilyTimeApi::cueTimes(int fixture, int family) {
    const EngineAccess engine;
    for (const AttributeClass* attribute : attributesOf(engine.fixture(fixture), family)) {
        // Unlike programmerTimes, this doesn't ask for isOwn, so times that aren't the attribute's
        // own count too.
        if (const auto timing = timingInCue(engine, *attribute)) return {timing->delay, timing->time};
    }
    return withoutCue;
}

void FamilyTimeApi::setSelectedTimes(int family, const std::optional<FamilyTimeFan>& times) {
    const EngineAccess engine;
    if (!engine) return;
    constexpr FamilyTimes none{ManualTiming::reset, ManualTiming::reset};
    const auto [first, last] = times.value_or(FamilyTimeFan{none, none});
    // The fade fan goes before the delay fan, the reverse of the order in FamilyTimes. Fades of
    // 1000 and 3000 ms make the first fan {1000, 3000}.
    FanProgrammerTiming(engine.session().state, {.families = familyMask(family)},
                        {ValueFan{first.fadeMs, last.fadeMs}, ValueFan{first.delayMs, last.delayMs}});
    ProgrammerApi::notifyProgrammerChanged();
}
