#pragma once

#include "core/RowTableClass.h"
#include "library/AttributeFamily.h"
#include "values/AttributeClass.h"

/// The attributes that an operation on cues is for: all, or those of some fixtures and families.
struct ValueFilter {
    const RowTableClass* fixtures = nullptr;  ///< a range list of their handles; null: all fixtures
    std::uint32_t families = allFamilies;
    const RowTableClass* attributes = nullptr;  ///< of these only those in the list, in the same form; null: all
    const RowTableClass* without = nullptr;     ///< attributes that it leaves alone, in the same form

    bool IsForFixture(Handle fixture) const {
        return fixtures == nullptr || fixtures->FindInRanges(fixture.value()) >= 0;
    }
    bool IsForAttribute(Handle attribute) const {
        const auto isIn = [=](const RowTableClass& list) { return list.FindInRanges(attribute.value()) >= 0; };
        return IsForFixture(attribute.fixture()) && (attributes == nullptr || isIn(*attributes)) &&
               (without == nullptr || !isIn(*without));
    }
    /// False for one that its fixture has just lost with its type.
    bool IsFor(const AttributeClass& attribute) const {
        return attribute.fixture != nullptr && (attribute.family & families) != 0 && IsForAttribute(attribute.handle);
    }
};
