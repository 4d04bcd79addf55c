/*
 * Finds the fade and value that a recording takes for an attribute, and writes them into the
 * tables of a cue or look. ProgrammedValue makes the choice; the store functions then each keep
 * their own part of the item up to date, and a missing row stands for the default. PlayValue and
 * ShowRecorded bring what is playing into line with what was recorded.
 */
#include "playback/ProgrammedValue.h"

#include <algorithm>

#include "core/EngineState.h"
#include "playback/CueListClass.h"
#include "playback/LookClass.h"
#include "values/AttributeRows.h"
#include "values/CueListState.h"

namespace {
/// What files have in the mark table of an item.
constexpr RowTableClass::Cell specialValueMark = 0x01005002;

RowTableClass::Cell CellOf(std::int32_t value) { return static_cast<RowTableClass::Cell>(value); }

/// A cue that was started at once since the last evaluation, as one is that was just recorded; null under a look.
FadeClass* FindFreshCueFade(const AttributeClass& attribute) {
    // When a look or an input made the last output, a cue's fresh fade must not take its place.
    if ((attribute.lastFlags & (ValueFlag::FromLook | ValueFlag::FromInput)) != 0) return nullptr;
    for (FadeClass* fade = attribute.firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
        const bool isPlayed = fade->buffer == liveBuffer && fade->IsOfCue() && !fade->isReleasing;
        if (isPlayed && !fade->isRemovedWhenDone && fade->IsFresh()) return fade;
    }
    return nullptr;
}
}  // namespace

// On stage a fresh fade comes first, then the source of the output, and last a held value of the
// programmer. Elsewhere the buffer's own fade counts, unless it was only looked up. Without a
// fade, the attribute's default stays as the value.
ProgrammedValue::ProgrammedValue(const AttributeClass& attribute, Handle buffer) : value(attribute.defaultValue) {
    FadeClass* const manual = attribute.FindFade(buffer, manualSource);
    const bool isHeld = manual != nullptr && manual->IsManual() && !manual->isReleasing;
    if (isHeld) manualFlags = manual->state & ValueFlag::OfProgrammer;
    if (IsOnStage(buffer)) {
        // A held value keeps fresh cue fades out even when it isn't fresh itself; then the source
        // of the output is used.
        FadeClass* const newest = Has(ValueFlag::Held) ? manual : FindFreshCueFade(attribute);
        isFresh = newest != nullptr && newest->IsFresh();
        fade = isFresh ? newest : attribute.outputSource;
        // Under a look that wins, no fade makes the output; what was typed still counts.
        if (fade == nullptr && Has(ValueFlag::Held)) fade = manual;
    } else {
        fade = attribute.FindFade(buffer, {});
        if (fade != nullptr && (fade->state & ValueFlag::OnlyLookedUp) != 0) fade = nullptr;
    }
    if (fade == nullptr) return;
    // A fresh fade hasn't reached its display value yet: one just started from 10 to 80 gives 80.
    // With a reference, the display value is asked for even then.
    value = isFresh && !fade->referredItem ? fade->GetEndValue() : fade->GetDisplayValue();
}

bool ProgrammedValue::IsReference() const {
    const HandleKind kind = Handle(CellOf(value)).kind();
    return kind == HandleKind::Look || kind == HandleKind::Cue;
}

void StoreValue(RunItemWithAttributesClass& item, const AttributeClass& attribute, std::int32_t value,
                const FadeClass* fade) {
    const RowTableClass::Cell handle = attribute.handle.value();
    item.values.AddToRanges(handle, CellOf(value));
    // Recording an intensity again moves its fixture to the end, so the order tells which was
    // recorded last.
    if (attribute.IsIntensity()) item.MoveToEndOfOrder(attribute.handle.fixture());
    if (fade != nullptr && fade->markValue != 0) {
        item.markTable.AddToRanges(handle, specialValueMark);
    } else {
        item.markTable.RemoveFromRanges(handle);
    }
}

void RemoveValue(RunItemWithAttributesClass& item, const AttributeClass& attribute) {
    for (RowTableClass* table : {&item.values, &item.timingTable, &item.markTable}) {
        table->RemoveFromRanges(attribute.handle.value());
    }
    if (attribute.IsIntensity()) std::erase(item.intensityOrder, attribute.handle.fixture());
}

void StoreTimes(RunItemWithAttributesClass& item, const AttributeClass& attribute, const FadeClass* fade) {
    // Delay and time go together, and -1 in either means none: a delay of 500 with a time of -1
    // stores nothing and clears an earlier row.
    if (fade != nullptr && fade->valueDelayMs != -1 && fade->valueTimeMs != -1) {
        const RowTableClass::Cell times[] = {CellOf(fade->valueDelayMs), CellOf(fade->valueTimeMs)};
        item.timingTable.AddToRanges(attribute.handle.value(), times);
    } else {
        item.timingTable.RemoveFromRanges(attribute.handle.value());
    }
}

void StorePart(CueClass& cue, const AttributeClass& attribute, const FadeClass* fade) {
    constexpr int firstPart = 1;
    const int part = fade == nullptr ? 0 : fade->timingPart;
    // Part 0 means that nobody chose one, so the table stays as it is. Part 1 is kept as no row,
    // and part 3 as a row with 3.
    if (part == 0) return;
    if (part > firstPart) {
        cue.partTable.AddToRanges(attribute.handle.value(), CellOf(part));
    } else {
        cue.partTable.RemoveFromRanges(attribute.handle.value());
    }
}

void PlayValue(const CueClass& cue, AttributeClass& attribute, std::int32_t value) {
    FadeClass& playing = attribute.FindOrCreateFade(liveBuffer, cue.parentHandle);
    playing.Start({.item = cue.handle, .endValue = value, .direction = playing.state & ValueFlag::Direction});
    // A halted list wouldn't carry the fade to its end, so the value is set directly.
    if (playing.cueList != nullptr && playing.cueList->isHalted) playing.RestAt(value);
}

/// A value that refers to some item, perhaps by way of others, is what that says now.
static void FollowReference(FadeClass& fade) {
    if (!fade.referredItem || fade.isRemovedWhenDone) return;
    const auto reference = static_cast<std::int32_t>(fade.referredItem.value());
    const ResolvedValue now = fade.attribute->ResolveValueReference(reference);
    if (!now.isResolved || now.value == fade.GetEndValue()) return;
    // A finished fade rests at the reference itself, so it stays tied to the item. A running one
    // just gets a new end: if it was going to 60 and the item now says 80, it goes on to 80.
    if (fade.IsComplete()) {
        fade.RestAt(reference);
    } else {
        fade.movement.endValue = now.value;
    }
    // The attribute has to be on the active list for the changed fade to be taken up.
    attributePool->AddToActiveList(*fade.attribute);
}

void ShowRecorded(RunItemWithAttributesClass& item) {
    item.RebuildFixtureLinks();
    ForEachAttributeIn(item.values, [](const AttributeClass& attribute, RowTableClass::Row) {
        FadeClass* fade = attribute.firstFade;
        // Goes through all fades of the attribute, not just the first, since others in the chain
        // may refer to an item too.
        for (; fade != nullptr; fade = fade->nextOfAttribute) FollowReference(*fade);
    });
    if (item.handle.kind() == HandleKind::Look) static_cast<LookClass&>(item).Evaluate();
}
