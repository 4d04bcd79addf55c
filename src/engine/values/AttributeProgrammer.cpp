/*
 * Puts values set by hand on fixture attributes, alters them and lets them go again. They live in
 * one fade for each attribute and buffer, found under manualSource, and flags in its state tell
 * whether it is held, changed or stored. An encoder turn works out a new value from the present
 * one, writes it through SetManualValue, then captures the attributes that have to be held along
 * with it. Timing is put on a fade only once it holds a value. On stage a release is a fade of its
 * own, while a blind buffer simply drops its fade.
 */
#include <algorithm>
#include <cmath>
#include <limits>

#include "core/Level.h"
#include "core/NumberText.h"
#include "library/LibraryFileClass.h"
#include "values/AttributeClass.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/SessionState.h"

namespace {
constexpr std::uint32_t heldAndChanged = ValueFlag::Held | ValueFlag::Changed;
// Setting or holding a value takes these off again, since they describe a fade that was not set by
// hand or is already stored.
constexpr std::uint32_t notSet = ValueFlag::Captured | ValueFlag::OnlyLookedUp | ValueFlag::Stored;

/// The programmer holds some attributes of a fixture only together.
bool AreHeldTogether(const AttributeClass& a, const AttributeClass& b) {
    constexpr std::uint32_t blades[] = {15, 16, 26};
    const auto isBlade = [&](const AttributeClass& attribute) {
        return std::ranges::find(blades, attribute.GetAttributeId()) != std::end(blades);
    };
    // The order of the arguments matters: the colour model is refused here as b only. As a it goes
    // on to the rule of its family.
    if (a.family != b.family || b.GetAttributeId() == colorModelId) return false;
    switch (a.family) {
        case goboFamily:
        case controlFamily:
            return false;
        case beamFamily:
            return isBlade(a) && isBlade(b);
        case colorFamily:
            return IsColorComponent(a.GetAttributeId()) && IsColorComponent(b.GetAttributeId());
        default:
            return true;
    }
}
}  // namespace

// --- Holding ---

void AttributeClass::CaptureValue(Handle buffer, bool markChanged, SessionState* session, bool start) {
    if (fixture != nullptr) fixture->TakeHandSetValuesAlong(buffer);
    const auto hold = [&](AttributeClass& attribute) {
        // Read before the fade is created. A blind buffer's value comes from the first fade of
        // that buffer, which could afterwards be the new one.
        const std::int32_t present = ValueInBuffer(attribute, buffer, &AttributeData::layerValue);
        FadeClass& manual = attribute.FindOrCreateFade(buffer, manualSource);
        const bool isHeld = (manual.state & ValueFlag::Held) != 0;
        // A fade that is already held keeps its value and its timing; only the flags below can
        // change. The library's fade time counts just for a new one that the caller wants started.
        if (!isHeld && start) {
            const LibraryAttributeDefinition* const definition =
                fixtureLibrary == nullptr ? nullptr
                                          : fixtureLibrary->FindAttributeDefinition(attribute.GetAttributeId());
            manual.Start({.item = manualSource,
                          .endValue = present,
                          .fadeMs = definition == nullptr ? 0 : definition->fadeTime});
        } else if (!isHeld) {
            manual.RestAt(present);
        }
        // Without markChanged both flags stay as they were, so a mere capture doesn't make a
        // stored value count as unsaved.
        if (markChanged) manual.state = (manual.state | ValueFlag::Changed) & ~ValueFlag::Stored;
        manual.state |= ValueFlag::Held;
        attributePool->AddToActiveList(attribute);
    };
    hold(*this);
    const std::uint32_t id = GetAttributeIndex();
    // Pan and tilt are captured as a pair, whichever of them was asked for. A fixture may lack the
    // other one.
    if ((id == panId || id == tiltId) && fixture != nullptr) {
        if (AttributeClass* const other = fixture->GetAttribute(id == panId ? tiltId : panId)) hold(*other);
    }
    if (markChanged && session != nullptr && !IsOnStage(buffer)) session->isBlindEdited = true;
}

// Starts the manual fade towards the value, whether or not one was held before, and returns it so
// that callers can adjust flags and timing afterwards.
FadeClass& AttributeClass::SetManualValue(Handle buffer, std::int32_t value, const ValueTimes& times) {
    if (fixture != nullptr) fixture->TakeHandSetValuesAlong(buffer);
    // A colour's model takes its components along, which may have been released without it.
    const bool isModel = GetAttributeIndex() == colorModelId && fixture != nullptr;
    AttributeClass* const component = isModel ? fixture->GetAttribute(firstColorId) : nullptr;
    if (component != nullptr) component->FindOrCreateFade(buffer, manualSource);
    FadeClass& manual = FindOrCreateFade(buffer, manualSource);
    // Has to be read before the flags are set at the end, which make every fade look held.
    const bool isNew = (manual.state & ValueFlag::Held) == 0;
    manual.Start({.item = manualSource, .endValue = value, .fadeMs = times.fadeMs, .delayMs = times.delayMs});
    // Behind the pin, too, the operator goes on from what is on stage.
    if (isNew && (IsOnStage(buffer) || IsPinned(buffer))) manual.CopyValueTiming(*this, liveBuffer);
    manual.state = (manual.state | heldAndChanged) & ~notSet;
    return manual;
}

// Takes over the value that shows without altering it. If a value is already held and not on its
// way out, only its flags change.
FadeClass& AttributeClass::HoldPresentValue(Handle buffer) {
    if (fixture != nullptr) fixture->TakeHandSetValuesAlong(buffer);
    FadeClass& manual = FindOrCreateFade(buffer, manualSource);
    // A fade that only marks the fixture as selected still has the value from that moment.
    if ((manual.state & ValueFlag::Held) == 0 || manual.isReleasing) {
        // Behind the pin this is the stage's value unless the buffer holds its own; a buffer
        // without one gives the default.
        const std::optional<BufferValue> present = FindShownValue(*this, buffer);
        manual.RestAt(present ? present->value : defaultValue);
        manual.start = TakeStartTime();  // a recording before the next tick needs it
    }
    manual.state = (manual.state | heldAndChanged) & ~notSet;
    attributePool->AddToActiveList(*this);
    return manual;
}

void AttributeClass::CaptureFamily(Handle buffer) {
    if (fixture == nullptr || fixture->GetType() == nullptr) return;
    for (AttributeClass* other : fixture->attributes) {
        if (other == this || !AreHeldTogether(*this, *other)) continue;
        // As in CaptureValue, the value must be known before a new fade can hide it. Here it is
        // the final one, not that of the layers.
        const std::int32_t present = ValueInBuffer(*other, buffer, &AttributeData::finalValue);
        FadeClass& manual = other->FindOrCreateFade(buffer, manualSource);
        // What was changed by hand stays as it is, unless it refers to an item; that is replaced
        // by the plain value.
        if ((manual.state & ValueFlag::Changed) == 0 || manual.referredItem) other->SetManualValue(buffer, present);
        // Needed for the attributes passed over above; SetManualValue clears this flag itself.
        manual.state &= ~ValueFlag::Captured;
    }
}

// Holding the present value first means that a time never stands without a value. If either time
// equals the reset mark, both are dropped, even if the other one is given.
void AttributeClass::SetManualTiming(SessionState& session, const ManualTiming& timing) {
    FadeClass& manual = HoldPresentValue(session.GetOutputBuffer());
    using How = ValueAdjustment::How;
    const auto set = [&](std::int32_t FadeData::*member, const std::optional<std::int32_t>& wanted) {
        std::int32_t& time = manual.*member;
        // Cues keep a delay and a time together, so that the one that isn't given needs a value, too.
        if (time == -1) time = chosenFade == nullptr ? 0 : std::max(chosenFade->*member, 0);
        // An absent time leaves the one filled in above.
        if (wanted && timing.how == How::Absolute) time = *wanted;
        if (wanted && timing.how == How::Relative) time += *wanted;
        if (wanted && timing.how == How::Proportional) time = ScaleByLevel(time, *wanted);
        // A relative -3000 on 2000 gives -1000 and ends as 0. A negative result must not stay, as
        // -1 means that no time is set.
        time = std::max(time, 0);
    };
    if (timing.delayMs != timing.reset && timing.timeMs != timing.reset) {
        set(&FadeData::valueDelayMs, timing.delayMs);
        set(&FadeData::valueTimeMs, timing.timeMs);
        // Attributes with value ranges keep the delay but change without a fade.
        if (HasValueRanges()) manual.valueTimeMs = 0;
    } else {
        manual.valueDelayMs = manual.valueTimeMs = -1;
    }
    session.NoteChange(handle, family);
}

// --- Releasing ---

bool AttributeClass::ReleaseManualValue(Handle buffer, std::int32_t fadeMs, std::int32_t delayMs, bool restore) {
    // The result tells whether this call released something, so a second release of a fade already
    // on its way out gives false.
    FadeClass* const manual = FindFade(buffer, manualSource);
    if (manual == nullptr || !manual->IsManual()) return false;
    if (IsOnStage(buffer)) {
        if (manual->isReleasing) return false;
        manual->Release(fadeMs, delayMs, manualSource, restore);
        return true;
    }
    if ((manual->state & ValueFlag::OfProgrammer) == 0) return false;
    // A blind buffer needs no fade-out: the flags go and the fade is removed at once, whatever
    // times were passed.
    manual->state &= ~ValueFlag::OfProgrammer;
    RemoveFade(*manual, true);
    return true;
}

void AttributeClass::PushBufferValueLive(std::int32_t fadeMs) {
    if (consoleSessionState == nullptr) return;
    const Handle buffer = consoleSessionState->GetOutputBuffer();
    // With nothing held blind there is nothing to bring over, so the hand-set value on stage is
    // released instead.
    if (IsOnStage(buffer) || !TestManualFadeFlags(buffer, ValueFlag::Held)) {
        ReleaseManualValue(liveBuffer, fadeMs, 0, true);
        return;
    }
    // The test for Held above is what allows this without a null check.
    const FadeClass& blind = *FindFade(buffer, manualSource);
    const bool isStored = (blind.state & ValueFlag::Stored) != 0;
    // What a button has set may still be fading.
    const std::int32_t value = blind.referredItem ? blind.GetDisplayValue() : blind.GetLastEndValue();
    FadeClass& manual = SetManualValue(liveBuffer, value, {fadeMs});
    // SetManualValue has just marked the value as changed and not stored. One that was already
    // stored blind gets its old standing back.
    if (isStored) manual.state = (manual.state & ~ValueFlag::Changed) | ValueFlag::Stored;
    manual.CopyValueTiming(*this, buffer);
    manual.CopyRecordingMarks(blind);
    // Must stay last: it removes the fade that blind refers to, which the copies above still read.
    ReleaseManualValue(buffer, 0, 0, false);
}

void AttributeClass::RestorePreManualValue(Handle buffer) {
    FadeClass* const manual = FindFade(buffer, manualSource);
    if (manual == nullptr || !manual->IsManual() || manual->preManualValue == FadeData::noPreManualValue) return;
    // The two values change places, so a second call undoes the first. With 300 showing and 100
    // remembered, the fade goes to 100 and remembers 300. Hence this is read before Start.
    const std::int32_t before = manual->GetValue();
    manual->Start({.item = manualSource, .endValue = manual->preManualValue});
    manual->preManualValue = before;
}

// --- Encoders ---

std::int32_t AttributeClass::AdjustValue(SessionState& session, Handle buffer, const ValueAdjustment& adjustment) {
    const bool isTyped = fixture != nullptr && fixture->GetType() != nullptr;
    if (fixture == nullptr || (isTyped ? GetLibraryDefinition() == nullptr : !IsIntensity())) return 0;
    const FadeClass* const fade = FindFade(buffer, IsOnStage(buffer) ? manualSource : Handle());
    // During a fade, steps count from its end, so that quick turns add up. Two coarse intensity
    // steps from 10000 end at 12000, even if the second comes when the first has only reached
    // 10400.
    const bool isMoving = fade != nullptr && (!fade->IsComplete() || fade->IsFresh());
    const std::int32_t present =
        isMoving ? fade->GetEndValue() : ValueInBuffer(*this, buffer, &AttributeData::layerValue);
    // The bits of the colour model are set aside for the arithmetic and put back unchanged.
    const std::int32_t model = IsColorComponent(GetAttributeId()) ? present & colorModelMask : 0;
    const std::int32_t wanted = FindAdjustedValue(present & ~model, adjustment) | model;
    // A turn that changes nothing, such as one at the limit, leaves the attribute unheld if it was
    // so.
    if (wanted == present) return present;

    std::vector<AttributeClass*> changed{this};
    const std::uint32_t bank = GetAttributeIndex() >> 8;
    const bool isBladePair = (GetAttributeId() == 15 || GetAttributeId() == 16) && (bank == 6 || bank == 7);
    // Bank 6 leads to banks 0 and 2, bank 7 to 1 and 3: index 1551, which is bank 6 with id 15,
    // also sets 15 and 527. For lower banks the unsigned subtraction wraps, but the loop ends
    // before using it.
    for (const std::uint32_t blade : {bank - 6, bank - 4}) {
        if (!isBladePair) break;
        if (AttributeClass* const own = fixture->GetAttribute(blade << 8 | GetAttributeId())) changed.push_back(own);
    }
    for (AttributeClass* attribute : changed) {
        attribute->SetManualValue(buffer, wanted, {adjustment.fadeMs, adjustment.delayMs});
    }
    CaptureFamily(buffer);
    session.NoteChange(handle, family);
    return wanted;
}

std::int32_t AttributeClass::FindAdjustedValue(std::int32_t present, const ValueAdjustment& adjustment) const {
    constexpr std::int32_t firstMode = 1000;
    constexpr std::int32_t lastMode = 9999000;
    const LibraryTypeAttribute* const definition = GetLibraryDefinition();
    // Steps go first; the value and its how count only when there are none.
    if (adjustment.steps != 0) {
        if (const auto gel = AdjustGel(present, adjustment)) return *gel;
        if (IsIntensity()) {
            // Multiplying before dividing loses the remainder once for the whole turn, not once
            // for each step.
            const std::int32_t change =
                adjustment.isFine ? adjustment.steps * fullLevel / 255 : adjustment.steps * 1000;
            return std::clamp(present + change, 0, fullLevel);
        }
        if (static_cast<ValueMode>(valueMode) != ValueMode::Switch) return StepThroughRanges(present, adjustment);
        // From 3000 two steps up lead to 5000, and from 1000 a step down stays at 1000. A value
        // from 0x70000000 on goes to the first mode in either direction.
        return present >= 0x70000000 ? firstMode : std::clamp(present + adjustment.steps * 1000, firstMode, lastMode);
    }
    std::int32_t value = adjustment.value;
    // A negative value may be the handle of another attribute, whose value is then used. If none
    // is found it stays a number, so a relative change can go down.
    if (value < 0) {
        const Handle source(static_cast<std::uint32_t>(value));
        const AttributeClass* const other = attributePool->Find(source);
        if (other != nullptr) value = other->layerValue;
    }
    if (adjustment.how == ValueAdjustment::How::Relative) value += present;
    if (adjustment.how == ValueAdjustment::How::Proportional) value = ScaleByLevel(present, value);
    if (definition == nullptr) return std::clamp(value, 0, fullLevel);
    // Limits apply only when a single range gives them; with several ranges, or none, the value
    // passes as it is.
    if (definition->ranges.size() != 1) return value;
    // A range may run downwards: from 200 to 50 still gives 50 as low and 200 as high.
    const auto [low, high] = std::minmax(definition->ranges[0].fromValue, definition->ranges[0].toValue);
    return std::clamp(value, low, high);
}

/// On a scroller whose gels lie where its profile says, steps lead from gel to gel; fine ones part of the way.
std::optional<std::int32_t> AttributeClass::AdjustGel(std::int32_t present, const ValueAdjustment& adjustment) const {
    constexpr double fineStep = 0.05;
    const ProfileClass* const scroll = options == nullptr ? nullptr : PtrMapClass::Find(profilePool, options->profile);
    // An empty result sends the caller on to the ordinary steps.
    if (GetAttributeId() != gelId || scroll == nullptr) return {};
    const auto place = scroll->SlotAtValue(present / 1000.0);
    if (!place) return {};
    const auto& points = scroll->points();
    double slot = place->number + place->fraction;
    // A place just beside a gel counts as the gel itself: from 2.98 a coarse step leads to 4, not
    // to 3.98.
    if (std::abs(slot - std::round(slot)) < fineStep) slot = std::round(slot);
    slot += adjustment.isFine ? adjustment.steps * fineStep : adjustment.steps;
    // Coarse steps end on a gel.
    slot = std::clamp(slot, points.front().x, points.back().x);
    const auto value = scroll->ValueAtSlot(slot);
    return value ? std::optional(Saturate(*value * 1000)) : std::nullopt;
}

std::int32_t AttributeClass::StepThroughRanges(std::int32_t present, const ValueAdjustment& adjustment) const {
    const LibraryTypeAttribute* const definition = GetLibraryDefinition();
    if (definition == nullptr || definition->ranges.empty()) return present;
    const std::vector<LibraryValueRange>& ranges = definition->ranges;
    const bool isUp = adjustment.steps > 0;
    // Where two ranges share a value, the first in the list is found.
    auto range = std::ranges::find_if(ranges, [=](const LibraryValueRange& r) { return r.Contains(present); });
    if (range == ranges.end()) return present <= definition->maxValue ? definition->minValue : definition->maxValue;
    const auto low = [](const LibraryValueRange& r) { return std::min(r.fromValue, r.toValue); };
    const auto high = [](const LibraryValueRange& r) { return std::max(r.fromValue, r.toValue); };
    const auto next = [&] { return std::next(range) == ranges.end() ? high(*range) : std::next(range)->fromValue; };
    const auto before = [&] { return range == ranges.begin() ? low(*range) : std::prev(range)->toValue; };
    // Such a value is a handle and can't be added to, so it moves to the neighbouring range,
    // however many steps were asked for.
    if (Handle(static_cast<std::uint32_t>(present)).kind() == HandleKind::LibraryMode) return isUp ? next() : before();
    // With ranges 0 to 100 and 100 to 200, a step up from 100 would find the first range,
    // overshoot it and land on 100 again. Moving on to the second range first gets it past the
    // seam.
    const bool isOnSeam = present == high(*range) && std::next(range) != ranges.end() && next() == present;
    if (isUp && isOnSeam) ++range;
    const std::int32_t step = adjustment.isFine ? range->number2 : range->number1;
    // Computed in 64 bits, so that many large steps can't overflow before the comparison with the
    // limits.
    const std::int64_t value = std::int64_t(present) + std::int64_t(adjustment.steps) * step;
    // A step never jumps over a boundary. With ranges 0 to 100 and 101 to 200 and a step of 10, 95
    // goes up to 101, and from there down to 100.
    if (value > high(*range)) return next();
    return value < low(*range) ? before() : static_cast<std::int32_t>(value);
}
