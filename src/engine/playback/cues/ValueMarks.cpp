/*
 * Reads and repairs the marks that sit beside the values of a cue. A mark is a plain number in the
 * first payload cell, either a constant or a cue handle, so each reader first tells which it has.
 * Marks can go stale when values are edited or cues move, so they are checked against the present
 * state on reading, and only the removal of a cue rewrites them.
 */
#include "playback/cues/ValueMarks.h"

#include <array>

#include "playback/cues/CueListClass.h"
#include "playback/undo/Undo.h"

bool IsLeftToOthers(const CueClass& cue, Handle attribute) {
    const int mark = cue.markTable.FindInRanges(attribute.value());
    if (mark < 0 || cue.markTable.GetPayload(mark)[0] != leftToOthers) return false;
    const int row = cue.values.FindInRanges(attribute.value());
    if (row < 0) return false;
    // An edit that doesn't know of marks may have given it a value.
    const AttributeClass* const present = attributePool->Find(attribute);
    // The mark counts only while the value is still the default: with a default of 0, a value
    // edited to 500 is the cue's own again. An attribute that the pool doesn't have can't be
    // compared, and its mark stands.
    return present == nullptr || static_cast<std::int32_t>(cue.values.GetPayload(row)[0]) == present->defaultValue;
}

RowTableClass FindLeftToOthers(const CueClass& cue) {
    RowTableClass left = RowTableClass::RangeList();
    cue.markTable.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row mark) {
        if (mark[0] == leftToOthers && IsLeftToOthers(cue, Handle(attribute))) left.AddToRanges(attribute);
    });
    return left;
}

namespace {
bool IsOfCue(RowTableClass::Row mark) { return Handle(mark[0]).kind() == HandleKind::Cue; }
}  // namespace

Handle FindReturning(const CueClass& cue, Handle attribute) {
    const int mark = cue.markTable.IsEmpty() ? -1 : cue.markTable.FindInRanges(attribute.value());
    if (mark < 0 || !IsOfCue(cue.markTable.GetPayload(mark))) return {};
    const CueListClass* const list = cue.GetCueList();
    const CueClass* const origin = list == nullptr ? nullptr : list->FindCue(Handle(cue.markTable.GetPayload(mark)[0]));
    // Positions are compared at each call, so a cue moved from place 2 to 5 no longer counts as
    // origin for one at 4.
    return origin != nullptr && origin->position < cue.position ? origin->handle : Handle();
}

bool HasReturning(const CueClass& cue) {
    for (int row = 0; row < cue.markTable.RowCount(); ++row) {
        if (IsOfCue(cue.markTable.GetPayload(row))) return true;
    }
    return false;
}

void EndReturnsFrom(const CueClass& gone) {
    const CueListClass* const list = gone.GetCueList();
    if (list == nullptr) return;
    // From place 3 the returns pass to place 2, from place 0 to place 1. The cue that is going
    // must still be in its list here, as its position is read.
    const Handle neighbour = list->GetItemHandle(gone.position > 0 ? gone.position - 1 : 1);
    for (int position = 0; position < list->GetItemCount(); ++position) {
        CueClass* const cue = list->GetItem(position);
        for (int row = 0; cue != nullptr && row < cue->markTable.RowCount(); ++row) {
            if (cue->markTable.GetPayload(row)[0] != gone.handle.value()) continue;
            SaveForUndo(*cue);
            cue->markTable.SetPayload(row, std::array{neighbour.value()});
        }
    }
}
