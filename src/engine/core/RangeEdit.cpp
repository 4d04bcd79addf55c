/*
 * Merges changes into a range list in one ascending walk: old values in touched_ are dropped, the
 * runs of added_ go in where they belong, and the result replaces the list.
 */
#include "core/RangeEdit.h"

#include <utility>

void RangeEdit::Store() {
    if (list_.IsEmpty()) {
        list_ = std::move(added_);
        return;
    }
    RowTableClass edited(list_.headerCells(), list_.PayloadWidth());
    int row = 0;
    const auto addNextRun = [&] {
        const RowTableClass::Range run = added_.GetRange(row++);
        // Value by value, so that AddToRanges can join them to the run before.
        for (RowTableClass::Cell i = 0; i < run.count; ++i) edited.AddToRanges(run.first + i, run.payload);
    };
    RangeCursor touched(touched_);
    list_.ForEachValue([&](RowTableClass::Cell value, RowTableClass::Row payload) {
        if (touched.Has(value)) return;
        while (row < added_.RowCount() && added_.GetRange(row).first < value) addNextRun();
        edited.AddToRanges(value, payload);
    });
    while (row < added_.RowCount()) addNextRun();
    list_ = std::move(edited);
}
