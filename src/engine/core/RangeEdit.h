#pragma once

#include <algorithm>
#include <initializer_list>
#include <utility>

#include "core/RowTableClass.h"

/// Changes many values of a range list, in ascending order and in one walk. One by one, each change would move all that
/// stands behind it. The list gets the changes when the edit ends, and must stay as it is until then.
class RangeEdit {
  public:
    explicit RangeEdit(RowTableClass& list)
        : list_(list), edited_(list.headerCells(), list.PayloadWidth()), left_(list.GetRange(0)) {}
    ~RangeEdit() {
        if (!isChanged_) return;
        while (left_.count > 0) Keep(left_.count);
        list_ = std::move(edited_);
    }
    RangeEdit(const RangeEdit&) = delete;
    RangeEdit& operator=(const RangeEdit&) = delete;

    void Set(RowTableClass::Cell value, RowTableClass::Row payload) {
        Remove(value);
        edited_.AddToRanges(value, payload);
        isChanged_ = true;
    }
    void Set(RowTableClass::Cell value, std::initializer_list<RowTableClass::Cell> payload) {
        Set(value, RowTableClass::Row(payload.begin(), payload.size()));
    }
    void Remove(RowTableClass::Cell value) {
        while (left_.count > 0 && left_.first < value) Keep(std::min(left_.count, value - left_.first));
        if (left_.count == 0 || left_.first != value) return;
        Pass(1);
        isChanged_ = true;
    }

  private:
    void Keep(RowTableClass::Cell count) {
        edited_.AddToRanges(left_.first, left_.payload);
        const int row = edited_.RowCount() - 1;
        const auto [first, present, payload] = edited_.GetRange(row);
        edited_.SetRange(row, first, present + count - 1);
        Pass(count);
    }
    void Pass(RowTableClass::Cell count) {
        left_.first += count;
        left_.count -= count;
        if (left_.count == 0) left_ = list_.GetRange(++row_);
    }

    RowTableClass& list_;
    RowTableClass edited_;
    int row_ = 0;
    RowTableClass::Range left_;  ///< of that row: what the edit hasn't reached yet
    bool isChanged_ = false;
};
