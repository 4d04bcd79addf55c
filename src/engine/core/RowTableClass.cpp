/*
 * Keeps rows of equal width in one flat vector and finds them by halving, so the rows must stay in
 * order. Key tables and range lists share the row methods; the range methods add and remove single
 * values by growing, splitting and joining runs. Rows and payloads are handed out as views into
 * the vector, which an insertion or deletion may move, so whatever is needed afterwards is copied
 * first.
 */
#include "core/RowTableClass.h"

#include <algorithm>
#include <ranges>

// A row is at least one cell wide, even without header and payload, because RowCount and SetCells
// divide by the width.
RowTableClass::RowTableClass(int headerCells, int payloadCells)
    : headerCells_(std::max(headerCells, 0)), rowWidth_(std::max(headerCells_ + std::max(payloadCells, 0), 1)) {}

// Only the width is checked; the caller must bring the rows in the order that the searches rely
// on.
bool RowTableClass::SetCells(std::vector<Cell> cells) {
    if (cells.size() % rowWidth_ != 0) return false;
    cells_ = std::move(cells);
    return true;
}

RowTableClass::Row RowTableClass::RowAt(int row) const {
    return Has(row) ? Row(Data(row), static_cast<std::size_t>(rowWidth_)) : Row();
}

RowTableClass::Row RowTableClass::GetPayload(int row) const {
    return Has(row) ? RowAt(row).subspan(static_cast<std::size_t>(headerCells_)) : Row();
}

RowTableClass::Cell RowTableClass::KeyAt(int row) const { return headerCells_ == 1 && Has(row) ? *Data(row) : 0; }

bool RowTableClass::SetPayload(int row, Row payload) {
    if (!Has(row)) return false;
    Cell* const cells = Data(row) + headerCells_;
    const int given = std::min(PayloadWidth(), static_cast<int>(payload.size()));
    // Surplus cells are ignored and missing ones become 0, so nothing of the old payload remains.
    std::fill(std::copy_n(payload.begin(), given, cells), cells + PayloadWidth(), 0);
    return true;
}

bool RowTableClass::SetRange(int row, Cell first, Cell count) {
    if (headerCells_ != 2 || !Has(row)) return false;
    Data(row)[0] = first;
    Data(row)[1] = count;
    return true;
}

int RowTableClass::InsertRow(int row, Row cells) {
    if (!Has(row)) row = RowCount();
    const auto at = cells_.begin() + static_cast<std::ptrdiff_t>(row) * rowWidth_;
    const auto inserted = cells_.insert(at, static_cast<std::size_t>(rowWidth_), 0);
    std::copy_n(cells.begin(), std::min(cells.size(), static_cast<std::size_t>(rowWidth_)), inserted);
    return row;
}

bool RowTableClass::DeleteRow(int row) {
    if (!Has(row)) return false;
    const auto at = cells_.begin() + static_cast<std::ptrdiff_t>(row) * rowWidth_;
    cells_.erase(at, at + rowWidth_);
    return true;
}

bool RowTableClass::DeleteKey(Cell key) { return DeleteRow(FindKey(key)); }

RowTableClass::Cell RowTableClass::ValueByKey(Cell key) const {
    const Row payload = GetPayload(FindKey(key));
    return payload.empty() ? 0 : payload.front();
}

int RowTableClass::FindInRanges(Cell value) const {
    return FindWithCompare([value](Row row) {
               if (value < row[0]) return 1;
               // The difference can't overflow where first + count would: a run of 2 from
               // 0xFFFFFFFE still holds 0xFFFFFFFF, as 1 < 2.
               return value - row[0] < row[1] ? 0 : -1;
           })
        .row;
}

namespace {
/// Cells that aren't given count as 0.
bool IsPayload(RowTableClass::Row present, RowTableClass::Row given) {
    for (std::size_t i = 0; i < present.size(); ++i) {
        if (present[i] != (i < given.size() ? given[i] : 0)) return false;
    }
    return true;
}
}  // namespace

bool RowTableClass::AddToRanges(Cell value, Row payload, std::vector<Cell>* oldPayload) {
    // Most lists are made from their first value to the last.
    Cell* const last = headerCells_ != 2 || cells_.empty() ? nullptr : &cells_.back() + 1 - rowWidth_;
    // Past the last run no search is needed. After a run of 5 from 10, the value 15 makes it 6
    // long if the payload is the same, and else starts a row of its own.
    if (last == nullptr || (value > last[0] && value - last[0] >= last[1])) {
        const Row lastPayload = last == nullptr ? Row() : Row(last + 2, static_cast<std::size_t>(PayloadWidth()));
        if (last != nullptr && value - last[0] == last[1] && IsPayload(lastPayload, payload)) {
            ++last[1];
        } else {
            SetPayload(AppendRow({value, 1}), payload);
        }
        return false;
    }
    const int old = FindInRanges(value);
    if (old >= 0) {
        const Row present = GetPayload(old);
        if (oldPayload != nullptr) oldPayload->assign(present.begin(), present.end());
        if (IsPayload(present, payload)) return true;
    }
    const std::vector<Cell> wanted(payload.begin(), payload.end());  // the list's own cells may move
    // A value that has a row to itself keeps it, and the rows behind it needn't move.
    int row = old;
    if (old < 0 || GetRange(old).count > 1) {
        if (old >= 0) RemoveFromRanges(value);
        // The compare never answers 0, so the search always ends with the first row that begins
        // above the value.
        row = InsertRow(FindWithCompare([value](Row cells) { return cells[0] > value ? 1 : -1; }).insertAt, {value, 1});
    }
    SetPayload(row, wanted);
    // The next row goes first, since joining it leaves this row's position as it was. With 1 to 2
    // and 4 to 5 present, adding 3 gives 3 to 5 here, then 1 to 5.
    JoinWithNext(row);
    JoinWithNext(row - 1);
    return old >= 0;
}

void RowTableClass::JoinWithNext(int row) {
    if (!Has(row) || !Has(row + 1)) return;
    const Range run = GetRange(row);
    const Range next = GetRange(row + 1);
    if (run.first + run.count != next.first || !std::ranges::equal(run.payload, next.payload)) return;
    SetRange(row, run.first, run.count + next.count);
    DeleteRow(row + 1);
}

bool RowTableClass::RemoveFromRanges(Cell value) {
    const int row = FindInRanges(value);
    if (row < 0) return false;
    const Range run = GetRange(row);
    const Cell before = value - run.first;
    const Cell after = run.count - before - 1;
    if (after > 0) {
        const std::vector<Cell> payload(run.payload.begin(), run.payload.end());
        // The rest goes in behind the row, whose position thus still holds below. Removing 12 from
        // a run of 5 from 10 adds 2 from 13 and shortens the old run to 2 from 10.
        const int rest = InsertRow(row + 1, {value + 1, after});
        SetPayload(rest, payload);
    }
    if (before > 0) {
        SetRange(row, run.first, before);
    } else {
        DeleteRow(row);
    }
    return true;
}
