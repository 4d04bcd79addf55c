/*
 * Gathers what the programmer or the selection gives a recording, and settles the programmer once
 * it is stored. The three Take functions yield the same kind of list, which FixturesOf and
 * AttributesOf turn into row tables for the callers. TakeHeld and TakeChanges share one walk over
 * the attributes and differ only in their test of a manual fade. MarkAsStored must run after the
 * taking: it releases knocked-out values and sets the Stored flag, which makes TakeChanges pass
 * over a value next time.
 */
#include <algorithm>
#include <functional>

#include "core/Level.h"
#include "playback/recording/StoredValues.h"
#include "playback/recording/TakenValues.h"
#include "playback/undo/Undo.h"
#include "values/AttributeRows.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/SessionState.h"

namespace {
/// A level set by hand counts as a change even if the stage had it already.
bool IsUnstored(const FadeClass& manual) {
    if ((manual.state & ValueFlag::Stored) != 0) return false;
    // For a level, Held alone is enough; a colour that is Held but not Changed doesn't count.
    const std::uint32_t wanted = ValueFlag::Changed | (manual.attribute->IsIntensity() ? ValueFlag::Held : 0u);
    return (manual.state & wanted) != 0;
}

template <class IsWanted>
TakenValues TakeFromProgrammer(const TakeView& view, const IsWanted& isWanted) {
    TakenValues taken;
    attributePool->ForEach([&](AttributeClass& attribute) {
        if (attribute.firstFade == nullptr || !IsRecorded(attribute) || !view.filter.IsFor(attribute)) return;
        FadeClass* const manual = attribute.FindFade(view.buffer, manualSource);
        if (manual == nullptr || !manual->IsManual() || manual->isReleasing || !isWanted(*manual)) return;
        // Knocked out goes before all else: noValue is taken even where the fade refers to a
        // palette.
        const bool isKnockedOut = (manual->state & ValueFlag::Captured) != 0;
        const std::int32_t end = manual->GetLastEndValue();
        const Handle palette = manual->referredItem;
        const std::int32_t value = view.CanReferTo(palette) ? static_cast<std::int32_t>(palette.value()) : end;
        taken.push_back({&attribute, isKnockedOut ? noValue : value, manual});
    });
    return taken;
}
}  // namespace

TakenValues TakeHeld(const TakeView& view) {
    return TakeFromProgrammer(view, [&](const FadeClass& manual) {
        // Held values count in either mode; the selection only adds manual values that aren't
        // Held.
        if ((manual.state & ValueFlag::Held) != 0) return true;
        return view.mode == RecordMode::CapturedOrSelected &&
               manual.attribute->fixture->TestSelectFlags(view.buffer, ValueFlag::Selected);
    });
}

TakenValues TakeChanges(const TakeView& view) { return TakeFromProgrammer(view, IsUnstored); }

TakenValues TakeSelection(const TakeView& view) {
    TakenValues taken;
    std::vector<FixtureClass*> selected = GetSelectedFixtures(view.buffer);
    // Sorting by handle makes the result independent of the order of selection.
    std::ranges::sort(selected, {}, &FixtureClass::handle);
    for (const FixtureClass* fixture : selected) {
        AttributeClass* const intensity = fixture->GetIntensityAttribute();
        // These entries carry no fade, and the filter's families aren't asked.
        if (intensity != nullptr && view.filter.IsForFixture(fixture->handle)) taken.push_back({intensity, fullLevel});
    }
    return taken;
}

RowTableClass FixturesOf(const TakenValues& taken) {
    RowTableClass fixtures = RowTableClass::RangeList();
    Handle last;  // its attributes nearly always stand together
    for (const TakenValue& value : taken) {
        const Handle fixture = value.attribute->handle.fixture();
        // Only repeats in a row are skipped: fixtures 5, 5, 7, 5 lead to three calls.
        if (std::exchange(last, fixture) != fixture) fixtures.AddToRanges(fixture.value());
    }
    return fixtures;
}

// Knocked-out attributes are included, so a cue that isn't filled loses its values for them as
// well.
RowTableClass AttributesOf(const TakenValues& taken) {
    RowTableClass attributes = RowTableClass::RangeList();
    for (const TakenValue& value : taken) attributes.AddToRanges(value.attribute->handle.value());
    return attributes;
}

void MarkAsStored(const TakenValues& taken, SessionState& session) {
    const Handle buffer = session.GetOutputBuffer();
    // What the operator loaded before may go now, too, without his having released it.
    if (IsOnStage(buffer)) session.live.holdsWholeItem = false;
    ForEachWithAttribute(taken, std::mem_fn(&TakenValue::attribute), [buffer](const TakenValue& value) {
        // Looked up anew, since a taken entry may come without a manual fade.
        FadeClass* const manual = value.attribute->FindFade(buffer, manualSource);
        if (manual == nullptr || !manual->IsManual() || manual->isReleasing) return;
        // Has to precede the branches below, which change the flags that IsUnstored reads.
        if (IsUnstored(*manual)) SaveChange(value.attribute->handle);
        if (value.value == noValue) {
            value.attribute->ReleaseManualValue(buffer, 0, 0, true);
        } else if ((manual->state & ValueFlag::Held) != 0) {
            manual->state = (manual->state & ~ValueFlag::Changed) | ValueFlag::Stored;
            manual->timingPart = 0;
            attributePool->AddToActiveList(*value.attribute);
        }
    });
}
