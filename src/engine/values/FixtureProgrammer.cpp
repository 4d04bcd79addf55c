/*
 * Marks fixtures as selected and looks after the values set by hand on their attributes. Both live
 * as flags in the fade that an attribute has for manualSource in a given buffer: Selected sits on
 * the fade of the intensity, while Held marks an attribute's own value. A fixture without an
 * intensity attribute therefore can't be selected. Code that alters the selection also moves the
 * session's selectionStamp on and puts the intensity on the active list for evaluation.
 */
#include <algorithm>
#include <utility>

#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "values/AttributeRows.h"
#include "values/BufferValue.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/RecordedItems.h"
#include "values/SessionState.h"

namespace {
/// Highlight shows on every attribute of a selected fixture.
void EvaluateAfterSelection(const FixtureClass& fixture) {
    const SessionState* const session = consoleSessionState;
    if (session == nullptr || session->highlightMode == SessionState::HighlightMode::Off) return;
    for (AttributeClass* attribute : fixture.attributes) attributePool->AddToActiveList(*attribute);
}
}  // namespace

// Returns false without touching anything when the fixture is selected already, so a second call
// keeps its place in the order and its selectGroup.
bool FixtureClass::Select(Handle buffer) {
    AttributeClass* const intensity = GetIntensityAttribute();
    if (intensity == nullptr || TestSelectFlags(buffer, ValueFlag::Selected)) return false;
    // Without a session the order stays 0, which GetSelectedFixtures sorts first. Whoever wants a
    // selectGroup must set it after this call.
    selectOrder = selectGroup = 0;
    if (SessionState* const session = consoleSessionState) {
        selectOrder = static_cast<std::uint32_t>(NextSequenceNumber(session->selectionOrder));
        NextSequenceNumber(session->selectionStamp);
        session->GetProgrammer().lastFixture = number();
    }
    // The fade may hold a value already, so the flag is added to its state and doesn't replace it.
    intensity->FindOrCreateFade(buffer, manualSource).state |= ValueFlag::Selected;
    attributePool->AddToActiveList(*intensity);
    EvaluateAfterSelection(*this);
    return true;
}

bool FixtureClass::Deselect(Handle buffer) {
    if (!TestSelectFlags(buffer, ValueFlag::Selected)) return false;
    // The test above succeeds only with an intensity attribute that has a manual fade, so both can
    // be dereferenced.
    AttributeClass& intensity = *GetIntensityAttribute();
    FadeClass& mark = *intensity.FindFade(buffer, manualSource);
    mark.state &= ~ValueFlag::Selected;
    // Blind it may have the value of the cue that is edited.
    const bool isMark = IsOnStage(buffer) || (mark.state & ValueFlag::OnlyLookedUp) != 0;
    // The fade goes only when it was nothing but the mark of the selection. A value set by hand,
    // or one that is still being released, must outlast the deselection.
    const bool isEmpty = (mark.state & ValueFlag::OfProgrammer) == 0 && !mark.isReleasing;
    if (isMark && isEmpty) intensity.RemoveFade(mark, true);
    attributePool->AddToActiveList(intensity);
    if (consoleSessionState != nullptr) NextSequenceNumber(consoleSessionState->selectionStamp);
    EvaluateAfterSelection(*this);
    return true;
}

bool FixtureClass::TestSelectFlags(Handle buffer, std::uint32_t mask) const {
    const AttributeClass* const intensity = GetIntensityAttribute();
    return intensity != nullptr && intensity->TestManualFadeFlags(buffer, mask);
}

bool FixtureClass::HasHeldValue(Handle buffer) const {
    CrowdPrefetch crowds;
    for (std::size_t i = 0; i < attributes.size(); ++i) {
        crowds.Before(attributes, i);
        if (attributes[i]->TestManualFadeFlags(buffer, ValueFlag::Held)) return true;
    }
    return false;
}

// Does nothing once the buffer holds a value of its own, so a later call can't write over what was
// set there since.
void FixtureClass::TakeHandSetValuesAlong(Handle buffer) const {
    if (!IsPinned(buffer) || HasHeldValue(buffer)) return;
    for (AttributeClass* attribute : attributes) {
        const FadeClass* const onStage = attribute->FindFade(liveBuffer, manualSource);
        // A missing or releasing value counts as one without flags, which the next line skips.
        const std::uint32_t state = onStage == nullptr || onStage->isReleasing ? 0 : onStage->state;
        // Passes only what is Held and not Captured; with both flags set the comparison fails.
        if ((state & (ValueFlag::Held | ValueFlag::Captured)) != ValueFlag::Held) continue;
        FadeClass& own = attribute->FindOrCreateFade(buffer, manualSource);
        // A value that refers to an item is taken over as it is displayed now, a plain one as the
        // end of its fade, so a copy made halfway still arrives at the target.
        own.Start({.item = manualSource,
                   .endValue = onStage->referredItem ? onStage->GetDisplayValue() : onStage->GetEndValue()});
        own.state |= ValueFlag::Held | ((state & ValueFlag::Stored) != 0 ? ValueFlag::Stored : ValueFlag::Changed);
        own.CopyValueTiming(*attribute, liveBuffer);
        own.CopyRecordingMarks(*onStage);
    }
}

// Gives 0 both for a fixture without intensity and for one that shows nothing, so a caller can't
// tell these from a lamp at zero.
std::int32_t FixtureClass::GetIntensityLevel(Handle buffer) const {
    const AttributeClass* const intensity = GetIntensityAttribute();
    const auto value = intensity == nullptr ? std::nullopt : FindShownValue(*intensity, buffer);
    return value ? value->value : 0;
}

// Returns the milliseconds until backAt, which may come from an earlier call. After a call with
// 2000 ms, another one 500 ms later finds the values held, sets nothing and returns 1500.
std::int32_t FixtureClass::HoldMarkedValues(Handle buffer, std::int32_t fadeMs) {
    if (!IsOnStage(buffer) || GetType() == nullptr) return 0;
    const EngineTime now = nowMs;
    for (AttributeClass* attribute : attributes) {
        const FadeClass* const waiting = attribute->FindWaitingFade();  // to move where the list had no value before
        // A waiting fade goes before the chosen one, and the two cases differ below in where the
        // old value comes from and in whether backAt moves.
        const FadeClass* const fade = waiting == nullptr ? attribute->chosenFade : waiting;
        const bool isMarked = fade != nullptr && (fade->state & ValueFlag::Marked) != 0;
        if (!isMarked || attribute->TestManualFadeFlags(buffer, ValueFlag::Held)) continue;
        const auto before = waiting == nullptr ? recordedItems->GetValueBefore(fade->movement.item, *attribute)
                                               : std::optional(attribute->layerValue);
        FadeClass& manual = attribute->FindOrCreateFade(buffer, manualSource);
        manual.Start({.item = manualSource, .endValue = before.value_or(attribute->defaultValue), .fadeMs = fadeMs});
        // The value is held, but isn't to count as a change by the operator.
        manual.state = (manual.state | ValueFlag::Held) & ~ValueFlag::Changed;
        if (waiting == nullptr) backAt = now + std::chrono::milliseconds(fadeMs);
    }
    return static_cast<std::int32_t>(std::max(backAt - now, {}).count());
}

// Takes an effect out of the held live values, and with release lets go of those values that had
// it. Attributes in kept are passed over unless their value is releasing already.
void FixtureClass::DetachEffect(Handle effect, bool release, std::span<const Handle> kept) {
    for (AttributeClass* attribute : attributes) {
        FadeClass* const manual = attribute->FindFade(liveBuffer, manualSource);
        if (manual == nullptr || (manual->state & ValueFlag::Held) == 0) continue;
        // The binary search needs kept to be sorted by handle.
        const bool isKept = std::ranges::binary_search(kept, attribute->handle);
        if (isKept && !manual->isReleasing) continue;
        bool wasInside = false;
        for (FadeClass** fade : {&manual->effectIn, &manual->effectOut}) {
            if (*fade == nullptr || (*fade)->movement.item != effect) continue;
            // The pointer is cleared before the pool removes the fade, so the manual value doesn't
            // refer to a fade that is gone.
            fadePool->Remove(std::exchange(*fade, nullptr)->handle);
            wasInside = true;
        }
        // Without release only the effect's fades disappear, and the held value stays.
        if (!wasInside || !release) continue;
        manual->Release(0, 0, manualSource, false);
        // The tick has chosen the value already, and would show it once more without the effect.
        if (!isKept) attribute->ChooseSources();
    }
}

void FixtureClass::ReleaseManualValues(Handle buffer, std::int32_t fadeMs, std::int32_t delayMs) {
    for (AttributeClass* attribute : attributes) {
        // An intensity fade that has only the mark of the selection isn't held and is passed over.
        if (!attribute->TestManualFadeFlags(buffer, ValueFlag::Held)) continue;
        attribute->ReleaseManualValue(buffer, fadeMs, delayMs, true);
    }
}
