/*
 * Writes a set of taken values into a cue or look, removes attributes from one, and then lets the
 * stage follow the edited item. StoreValues edits the value, mark, time and part tables side by
 * side, reorders the lights and hands attributes marked with noValue to RemoveValues. ShowRecorded
 * is a separate step for after the tables are final: it updates running fades that refer to
 * something else, and for a look also the copies on other pages.
 */
#include "playback/recording/StoredValues.h"

#include <algorithm>

#include "core/EngineState.h"
#include "core/RangeEdit.h"
#include "playback/cues/CueListClass.h"
#include "playback/cues/ValueMarks.h"
#include "playback/looks/LookPageClass.h"
#include "values/AttributeRows.h"
#include "values/CueListState.h"
#include "values/FixtureClass.h"

namespace {
RowTableClass::Cell CellOf(std::int32_t value) { return static_cast<RowTableClass::Cell>(value); }

// The list of fixtures comes by value because it is sorted here for the binary search; the
// remaining handles in the order keep their sequence.
void EraseFromOrder(std::vector<Handle>& order, std::vector<Handle> fixtures) {
    std::ranges::sort(fixtures);
    std::erase_if(order, [&](Handle fixture) { return std::ranges::binary_search(fixtures, fixture); });
}

/// The lights recorded now come last, in the order in which they were selected.
void MoveToEndOfOrder(std::vector<Handle>& order, std::vector<const FixtureClass*> lit) {
    // The handle breaks ties between equal select orders. It also puts repeated entries of one
    // light side by side, which the removal of repeats below depends on.
    std::ranges::sort(lit, {},
                      [](const FixtureClass* fixture) { return std::pair(fixture->selectOrder, fixture->handle); });
    const auto repeated = std::ranges::unique(lit);
    lit.erase(repeated.begin(), repeated.end());
    std::vector<Handle> moved;
    std::ranges::transform(lit, std::back_inserter(moved), &FixtureClass::handle);
    EraseFromOrder(order, moved);
    order.insert(order.end(), moved.begin(), moved.end());
}
}  // namespace

void StoreValues(RunItemWithAttributesClass& item, const TakenValues& taken, bool withOwnTimes) {
    constexpr int firstPart = 1;
    CueClass* const cue = item.handle.kind() == HandleKind::Cue ? static_cast<CueClass*>(&item) : nullptr;
    RowTableClass gone = RowTableClass::RangeList();
    std::vector<const FixtureClass*> lit;
    {
        RangeEdit values(item.values);
        RangeEdit marks(item.markTable);
        RangeEdit times(item.timingTable);
        RowTableClass noParts = RowTableClass::RangeList(1);
        // A look has no timing parts. The scratch table takes its edits instead, so the loop needs
        // no second path.
        RangeEdit parts(cue == nullptr ? noParts : cue->partTable);
        for (const auto& [attribute, value, fade] : taken) {
            const RowTableClass::Cell handle = attribute->handle.value();
            if (value == noValue) {
                gone.AddToRanges(handle);
                continue;
            }
            values.Set(handle, {CellOf(value)});
            // A value that comes without a fade, or with an unmarked one, also clears a mark that
            // the item had before.
            const bool isMarked = fade != nullptr && fade->markValue != 0;
            isMarked ? marks.Set(handle, {specialValueMark}) : marks.Remove(handle);
            if (attribute->IsIntensity()) lit.push_back(attribute->fixture);
            // Both times must be set: a delay of 500 with a time of -1 counts as no own times, and
            // then the row is removed. Without withOwnTimes the old row stays untouched.
            const bool hasTimes = fade != nullptr && fade->valueDelayMs != -1 && fade->valueTimeMs != -1;
            if (withOwnTimes && hasTimes) {
                times.Set(handle, {CellOf(fade->valueDelayMs), CellOf(fade->valueTimeMs)});
            } else if (withOwnTimes) {
                times.Remove(handle);
            }
            // A missing row stands for part 1. So part 3 writes a row, part 1 deletes it, and 0
            // leaves whatever the cue has.
            const int part = fade == nullptr ? 0 : fade->timingPart;
            if (part > firstPart) parts.Set(handle, {CellOf(part)});
            if (part == firstPart) parts.Remove(handle);
        }
    }
    MoveToEndOfOrder(item.intensityOrder, std::move(lit));
    // This waits until the block above has closed its edits, because RemoveValues opens its own on
    // the same tables.
    if (!gone.IsEmpty()) RemoveValues(item, gone);
}

void RemoveValues(RunItemWithAttributesClass& item, const RowTableClass& attributes) {
    for (RowTableClass* table : {&item.values, &item.timingTable, &item.markTable}) {
        if (table->IsEmpty()) continue;
        RangeEdit change(*table);
        attributes.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row) { change.Remove(attribute); });
    }
    if (item.intensityOrder.empty()) return;
    std::vector<Handle> dark;
    // Only intensities decide the order of the lights. A fixture that loses just its colour keeps
    // its place.
    attributes.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row) {
        if (DefinitionOf(Handle(attribute).attributeId()) == intensityId) dark.push_back(Handle(attribute).fixture());
    });
    EraseFromOrder(item.intensityOrder, std::move(dark));
}

/// What was recorded away from the stage waits there until the list next runs a cue.
static bool IsWaitingForGo(const FadeClass& fade) {
    const CueListClass* const list = fade.IsOfCue() ? cueListPool->Find(fade.movement.parent) : nullptr;
    return list != nullptr && list->run.waiting.FindInRanges(fade.attribute->handle.value()) >= 0;
}

/// A value that refers to a palette or cue goes to what that holds now, also where one refers to the next.
static void FollowReference(FadeClass& fade) {
    // Fades that are on their way out keep their target, and so do those whose attribute still
    // waits for the next go.
    if (!fade.referredItem || fade.isRemovedWhenDone || IsWaitingForGo(fade)) return;
    const auto reference = static_cast<std::int32_t>(fade.referredItem.value());
    const ResolvedValue now = fade.attribute->ResolveValueReference(reference);
    if (!now.isResolved || now.value == fade.GetEndValue()) return;
    // A finished fade is set to rest at the reference itself. A running one only gets a new end
    // value, so that its movement isn't started again.
    if (fade.IsComplete()) {
        fade.RestAt(reference);
    } else {
        fade.movement.endValue = now.value;
    }
    attributePool->AddToActiveList(*fade.attribute);
}

void ShowRecorded(RunItemWithAttributesClass& item, const ValueFilter& edited) {
    item.RebuildFixtureLinks();
    // This visits each fade of the attribute, not just those of this item, since any cue may refer
    // to what was recorded.
    ForEachAttributeIn(item.values, [](const AttributeClass& attribute, RowTableClass::Row) {
        FadeClass* fade = attribute.firstFade;
        for (; fade != nullptr; fade = fade->nextOfAttribute) FollowReference(*fade);
    });
    if (item.handle.kind() != HandleKind::Look) return;
    static_cast<LookClass&>(item).ShowEdit(edited);
    // So do the copies that rooms play.
    lookPagePool->ForEach([&](const LookPageClass& page) {
        // A copy is recognised by its page naming this item's page as parent, and by the same
        // number. The check of parentPage below keeps out pages without a parent, which would
        // otherwise match an item whose parent is empty.
        LookClass* const copy = page.parentPage != item.parentHandle ? nullptr : page.FindItemByNumber(item.number);
        if (copy == nullptr || !page.parentPage) return;
        copy->values = item.values;
        copy->RebuildFixtureLinks();
        copy->ShowEdit(edited);
    });
}
