#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <span>
#include <vector>

/// Rows of 32-bit numbers in one flat array; the form in which the engine keeps and stores small sets of numbers.
///
/// It has two shapes. A key table has one header cell a row, the key, and is ascending by it: sets of handles, tables
/// from a handle to something. A range list has two, the first value and the count of a run of values that share
/// their payload: selections, recorded values; an empty list is the same as none. Keys and values compare as unsigned
/// numbers. A row that does not exist is answered with false, -1 or 0; nothing here ends the program.
class RowTableClass {
  public:
    using Cell = std::uint32_t;
    using Row = std::span<const Cell>;
    struct Place {
        int row;       ///< -1 when not found
        int insertAt;  ///< then the row before which it belongs
    };

    static RowTableClass KeyTable(int payloadCells = 0) { return RowTableClass(1, payloadCells); }
    static RowTableClass RangeList(int payloadCells = 0) { return RowTableClass(2, payloadCells); }
    RowTableClass(int headerCells, int payloadCells);

    int headerCells() const { return headerCells_; }
    int rowWidth() const { return rowWidth_; }
    int PayloadWidth() const { return rowWidth_ - headerCells_; }
    int RowCount() const { return static_cast<int>(cells_.size()) / rowWidth_; }
    bool IsEmpty() const { return cells_.empty(); }
    void Clear() { cells_.clear(); }
    const std::vector<Cell>& cells() const { return cells_; }
    /// Replaces all rows; a count of cells that makes no whole rows is refused.
    bool SetCells(std::vector<Cell> cells);

    friend bool operator==(const RowTableClass&, const RowTableClass&) = default;

    // --- Rows by position ---
    /// The cells of a row; empty when it does not exist.
    Row RowAt(int row) const;
    Row GetPayload(int row) const;
    Cell KeyAt(int row) const;
    bool SetPayload(int row, Row payload);
    bool SetRange(int row, Cell first, Cell count);
    /// Inserts a row before another; a position outside the table appends. Missing cells are 0.
    int InsertRow(int row, Row cells);
    int InsertRow(int row, std::initializer_list<Cell> cells) {
        return InsertRow(row, Row(cells.begin(), cells.size()));
    }
    int AppendRow(std::initializer_list<Cell> cells) { return InsertRow(RowCount(), cells); }
    bool DeleteRow(int row);

    // --- Key tables ---
    // Where a row's first cell is not itself the number that orders the table, keyOf makes that number from it.

    template <class KeyOf = std::identity>
    int FindKey(Cell key, const KeyOf& keyOf = {}) const {
        return FindWithCompare(ByKey(key, keyOf)).row;
    }
    /// Sets the payload of a key, adding its row when missing; returns the row.
    template <class KeyOf = std::identity>
    int SetByKey(Cell key, Row payload = {}, const KeyOf& keyOf = {}) {
        return InsertSorted(Row(&key, 1), payload, ByKey(key, keyOf));
    }
    int SetKey(Cell key, std::initializer_list<Cell> payload = {}) {
        return SetByKey(key, Row(payload.begin(), payload.size()));
    }
    bool DeleteKey(Cell key);
    /// The first payload cell of a key; 0 when there is none.
    Cell ValueByKey(Cell key) const;

    // --- Rows in an order of the caller's ---
    // The compare tells where a row lies: -1 before what is sought, 0 there, 1 after it.

    template <class Compare>
    Place FindWithCompare(const Compare& compare) const {
        int low = 0;
        int high = RowCount();
        while (low < high) {
            const int middle = (low + high) / 2;
            const int order = compare(RowAt(middle));
            if (order == 0) return {middle, -1};
            (order < 0 ? low : high) = order < 0 ? middle + 1 : middle;
        }
        return {-1, low};
    }
    /// Sets the payload of the row that compares equal, or inserts a row where it belongs; returns the row.
    template <class Compare>
    int InsertSorted(Row header, Row payload, const Compare& compare) {
        const Place place = FindWithCompare(compare);
        const int row = place.row >= 0 ? place.row : InsertRow(place.insertAt, header);
        SetPayload(row, payload);
        return row;
    }

    // --- Range lists ---
    struct Range {
        Cell first;
        Cell count;
        Row payload;
    };
    Range GetRange(int row) const {
        if (headerCells_ != 2 || !Has(row)) return {0, 0, {}};
        const Cell* const run = Data(row);
        return {run[0], run[1], Row(run + 2, static_cast<std::size_t>(PayloadWidth()))};
    }
    /// The row whose run holds the value, or -1.
    int FindInRanges(Cell value) const;
    /// Adds a value, splitting and joining runs as its payload asks. True when it was in the list before; its old
    /// payload then goes to oldPayload.
    bool AddToRanges(Cell value, Row payload = {}, std::vector<Cell>* oldPayload = nullptr);
    bool AddToRanges(Cell value, Cell payload) { return AddToRanges(value, Row(&payload, 1)); }
    bool RemoveFromRanges(Cell value);
    /// Every single value of the runs, in order, with its run's payload.
    template <class Visit>
    void ForEachValue(Visit&& visit) const {
        for (int row = 0; row < RowCount(); ++row) {
            const Range range = GetRange(row);
            for (Cell i = 0; i < range.count; ++i) visit(range.first + i, range.payload);
        }
    }

  private:
    bool Has(int row) const { return row >= 0 && row < RowCount(); }
    Cell* Data(int row) { return cells_.data() + static_cast<std::size_t>(row) * rowWidth_; }
    const Cell* Data(int row) const { return cells_.data() + static_cast<std::size_t>(row) * rowWidth_; }
    template <class KeyOf>
    static auto ByKey(Cell key, const KeyOf& keyOf) {
        return [key, &keyOf](Row cells) {
            const Cell rowKey = keyOf(cells[0]);
            return rowKey < key ? -1 : rowKey > key ? 1 : 0;
        };
    }
    /// Joins a run with the next one where they touch and share their payload.
    void JoinWithNext(int row);

    std::vector<Cell> cells_;
    int headerCells_;
    int rowWidth_;
};
