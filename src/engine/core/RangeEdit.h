#pragma once

#include <initializer_list>

#include "core/RangeCursor.h"

/// Changes many values of a range list, in ascending order, and stores them when it ends. One by one, each change would
/// move all that stands behind it. The list must stay as it is meanwhile.
class RangeEdit {
  public:
    explicit RangeEdit(RowTableClass& list)
        : list_(list), added_(list.headerCells(), list.PayloadWidth()), touched_(RowTableClass::RangeList()) {}
    ~RangeEdit() {
        if (!touched_.IsEmpty()) Store();
    }
    RangeEdit(const RangeEdit&) = delete;
    RangeEdit& operator=(const RangeEdit&) = delete;

    void Set(RowTableClass::Cell value, std::initializer_list<RowTableClass::Cell> payload) {
        added_.AddToRanges(value, RowTableClass::Row(payload.begin(), payload.size()));
        touched_.AddToRanges(value);
    }
    void Remove(RowTableClass::Cell value) { touched_.AddToRanges(value); }

  private:
    void Store();

    RowTableClass& list_;
    RowTableClass added_;
    RowTableClass touched_;  ///< what was added or removed
};
