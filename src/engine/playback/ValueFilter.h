#pragma once

#include "core/RowTableClass.h"
#include "library/AttributeFamily.h"
#include "values/AttributeClass.h"

/// The attributes that an operation on cues is for: all, or those of some fixtures and families.
struct ValueFilter {
    const RowTableClass* fixtures = nullptr;  ///< a range list of their handles; null: all fixtures
    std::uint32_t families = allFamilies;
    const RowTableClass* without = nullptr;     ///< fixtures that it leaves alone, in the same form
    const RowTableClass* attributes = nullptr;  ///< of these only those in the list, in the same form; null: all

    bool IsForFixture(Handle fixture) const {
        const auto isIn = [=](const RowTableClass& list) { return list.FindInRanges(fixture.value()) >= 0; };
        return (fixtures == nullptr || isIn(*fixtures)) && (without == nullptr || !isIn(*without));
    }
    bool IsForAttribute(Handle attribute) const {
        return IsForFixture(attribute.fixture()) &&
               (attributes == nullptr || attributes->FindInRanges(attribute.value()) >= 0);
    }
    bool IsFor(const AttributeClass& attribute) const {
        return (attribute.family & families) != 0 && IsForAttribute(attribute.handle);
    }
};
