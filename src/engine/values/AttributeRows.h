#pragma once

#include "core/RowTableClass.h"
#include "values/AttributeClass.h"

/// Visits the attributes that a range list names, each with its row. Those that the show no longer has are left out.
template <class Visit>
void ForEachAttributeIn(const RowTableClass& table, const Visit& visit) {
    table.ForEachValue([&](RowTableClass::Cell handle, RowTableClass::Row row) {
        if (AttributeClass* const attribute = attributePool->Find(Handle(handle))) visit(*attribute, row);
    });
}
