#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <utility>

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

/// For a walk that looks at all fades of each attribute. Only one fade tells where the next one is, so the memory is
/// asked for those of several attributes side by side.
class CrowdPrefetch {
  public:
    /// The walk has come to that item.
    template <class Items, class AttributeOf = std::identity>
    void Before(const Items& items, std::size_t index, const AttributeOf& attributeOf = {}) {
        const AttributeClass* const first = std::invoke(attributeOf, items[index]);
        if (index < end_ || first == nullptr || !first->isCrowded) return;
        constexpr std::size_t together = 16;
        end_ = std::min(index + together, items.size());
        std::array<const FadeClass*, together> fades;
        std::size_t count = 0;
        for (std::size_t i = index; i < end_; ++i) {
            const AttributeClass* const attribute = std::invoke(attributeOf, items[i]);
            if (attribute != nullptr && attribute->firstFade != nullptr) fades[count++] = attribute->firstFade;
        }
        while (count > 0) {
            const std::size_t rows = std::exchange(count, 0);
            for (std::size_t row = 0; row < rows; ++row) {
                const FadeClass* const next = fades[row]->nextOfAttribute;
                Prefetch<2>(next);
                if (next != nullptr) fades[count++] = next;
            }
        }
    }

  private:
    std::size_t end_ = 0;
};

/// Visits the attributes that a range list names, each with its row. Those that the show no longer has are left out.
template <class Visit>
void ForEachAttributeIn(const RowTableClass& table, const Visit& visit) {
    constexpr RowTableClass::Cell ahead = 12;  // fixtures
    table.ForEachValue([&](RowTableClass::Cell handle, RowTableClass::Row row) {
        Prefetch<2>(attributePool->Find(Handle(handle + ahead)));
        if (AttributeClass* const attribute = attributePool->Find(Handle(handle))) visit(*attribute, row);
    });
}
