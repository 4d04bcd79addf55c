#pragma once

#include "core/Prefetch.h"
#include "core/RowTableClass.h"
#include "values/AttributeClass.h"
#include "values/FadeClass.h"

// Attributes and their fades lie far apart in memory. These walks ask for them in good time.

/// Visits items that each are about an attribute, or about none.
template <class Items, class AttributeOf, class Visit>
void ForEachWithAttribute(const Items& items, const AttributeOf& attributeOf, const Visit& visit) {
    constexpr std::size_t far = 12;
    constexpr std::size_t near = 6;
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (i + far < items.size()) Prefetch<3>(attributeOf(items[i + far]));
        const AttributeClass* const soon = i + near < items.size() ? attributeOf(items[i + near]) : nullptr;
        if (soon != nullptr) Prefetch<4>(soon->firstFade);
        visit(items[i]);
    }
}

/// Visits the attributes that a range list names, each with its row. Those that the show no longer has are left out.
template <class Visit>
void ForEachAttributeIn(const RowTableClass& table, const Visit& visit) {
    constexpr RowTableClass::Cell ahead = 12;  // fixtures
    table.ForEachValue([&](RowTableClass::Cell handle, RowTableClass::Row row) {
        Prefetch<2>(attributePool->Find(Handle(handle + ahead)));
        if (AttributeClass* const attribute = attributePool->Find(Handle(handle))) visit(*attribute, row);
    });
}
