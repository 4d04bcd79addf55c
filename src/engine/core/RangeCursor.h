#pragma once

#include <optional>

#include "core/RowTableClass.h"

/// Looks values up in a range list that are asked for in ascending order: a walk in step with the list, in place of a
/// search for each. The list must stay as it is meanwhile.
class RangeCursor {
  public:
    explicit RangeCursor(const RowTableClass& list) : cells_(list.cells()), width_(std::size_t(list.rowWidth())) {}

    /// The payload of the value; nothing when the list doesn't hold it.
    std::optional<RowTableClass::Row> Find(RowTableClass::Cell value) {
        for (; !cells_.empty() && value >= cells_[0]; cells_ = cells_.subspan(width_)) {
            if (value - cells_[0] < cells_[1]) return cells_.subspan(headerCells, width_ - headerCells);
        }
        return {};
    }
    bool Has(RowTableClass::Cell value) { return Find(value).has_value(); }

  private:
    static constexpr std::size_t headerCells = 2;

    RowTableClass::Row cells_;  ///< from the present row on
    std::size_t width_;
};
