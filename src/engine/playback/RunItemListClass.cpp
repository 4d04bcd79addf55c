/*
 * Keeps the handles of items in the order of the items' numbers, while the items themselves live
 * in the pool that GetItemPool supplies. Lookups by number go through FindNumber, which reads the
 * numbers from the items and counts on their ascending order. Adding or removing a single row
 * moves the rows behind it, so both end in UpdatePositions and a new change stamp.
 */
#include "playback/RunItemListClass.h"

#include "core/LogFileClass.h"
#include "records/ShowFileStream.h"

Handle TakeFreshHandle(PtrMapClass& pool) {
    while (pool.Find(pool.nextHandle()) != nullptr) pool.SkipHandle();
    const Handle fresh = pool.nextHandle();
    // Moves on at once, so that a later call gives another handle even when this one's object has
    // been deleted by then.
    pool.SkipHandle();
    return fresh;
}

void RunItemListClass::OnAllocate() {
    static_cast<RunItemListData&>(*this) = {};
    // Follows the reset, which puts the stamp at 0.
    changeStamp = NewChangeStamp();
}

RunItemClass* RunItemListClass::FindItem(Handle handle) const {
    const PtrMapClass* const pool = GetItemPool();
    return pool == nullptr ? nullptr : static_cast<RunItemClass*>(pool->Find(handle));
}

RowTableClass::Place RunItemListClass::FindNumber(int number) const {
    return items.FindWithCompare([&](RowTableClass::Row row) {
        const RunItemClass* const item = FindItem(Handle(row[0]));
        if (item == nullptr) engineLog.Write("can't find item" + SourcePlace(), LogCode::CriticalSoftware);
        // A row without an item counts as -1, so for numbers from 0 up the search goes on behind
        // it.
        const int present = item == nullptr ? -1 : item->number;
        return present < number ? -1 : present > number ? 1 : 0;
    });
}

RunItemClass* RunItemListClass::FindItemByNumber(int number) const { return GetItem(FindNumber(number).row); }

int RunItemListClass::FindIndexOrInsertPos(int number) const {
    const RowTableClass::Place place = FindNumber(number);
    if (place.row >= 0) return place.row;
    // Among 1000, 2000 and 3000, the number 2500 would go in at 2, where 3000 stands; 3500 would
    // go in at 3, past the end, and gives -1.
    return place.insertAt < GetItemCount() ? place.insertAt : -1;
}

int RunItemListClass::FindIndexAtOrBefore(int number) const {
    const RowTableClass::Place place = FindNumber(number);
    return place.row >= 0 ? place.row : place.insertAt - 1;
}

RunItemClass* RunItemListClass::FindOrCreateItem(int number, Handle handle) {
    const RowTableClass::Place place = FindNumber(number);
    if (place.row >= 0) return GetItem(place.row);

    PtrMapClass& pool = *GetItemPool();
    auto* item = FindItem(handle);
    // An item that RemoveItemAt took out is still in the pool and joins with its contents; only
    // otherwise is one allocated.
    if (item == nullptr) item = static_cast<RunItemClass*>(pool.Allocate(handle ? handle : TakeFreshHandle(pool)));
    item->number = number;
    item->parentHandle = this->handle;
    UpdatePositions(items.InsertRow(place.insertAt, {item->handle.value()}));
    NextSequenceNumber(changeStamp);
    return item;
}

void RunItemListClass::Renumber(int first, int last, int start, int step) {
    for (int position = std::max(first, 0); position <= std::min(last, GetItemCount() - 1); ++position) {
        if (RunItemClass* const item = GetItem(position)) item->number = start;
        // The number moves on past a row without an item too, so it depends on the place alone.
        start += step;
    }
    NextSequenceNumber(changeStamp);
}

bool RunItemListClass::DeleteItemAt(int position) {
    const Handle item = RemoveItemAt(position);
    if (item) GetItemPool()->Remove(item);
    return static_cast<bool>(item);
}

Handle RunItemListClass::RemoveItemAt(int position) {
    // Read before the row goes, since the next item then stands at this position.
    const Handle item = GetItemHandle(position);
    if (!items.DeleteRow(position)) return {};
    UpdatePositions(position);
    NextSequenceNumber(changeStamp);
    return item;
}

void RunItemListClass::DeleteAllItems() {
    for (const RowTableClass::Cell item : items.cells()) GetItemPool()->Remove(Handle(item));
    items.Clear();
    NextSequenceNumber(changeStamp);
}

void RunItemListClass::UpdatePositions(int first) {
    for (int position = first; position < GetItemCount(); ++position) {
        RunItemClass* const item = GetItem(position);
        if (item == nullptr) continue;
        item->position = position;
        item->parentHandle = handle;  // in a damaged file an item may name another list, or one that isn't there
    }
}

void RunItemListClass::TransferBody(ShowFileStream& stream, int version) {
    stream(index, name, notes, BGColor, FGColor, colour, filter, KeyList{items}, Zeros{300});
    if (!stream.IsReading()) return;
    constexpr std::uint8_t everyKind = 0xFF;
    constexpr std::uint8_t newerKinds = 0xC0;  ///< unknown to the first version
    if (filter == 0) filter = everyKind;
    if (version == 0) filter |= newerKinds;
    std::vector<RowTableClass::Cell> present = items.cells();
    // Handles without an item are dropped, so the items have to be in the pool before their list
    // is read.
    std::erase_if(present, [&](RowTableClass::Cell item) { return FindItem(Handle(item)) == nullptr; });
    items.SetCells(std::move(present));
}
