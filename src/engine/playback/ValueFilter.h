#pragma once

#include "core/RowTableClass.h"
#include "library/AttributeFamily.h"
#include "values/AttributeClass.h"

/// The attributes that an operation on cues is for: all, or those of some fixtures and families.
struct ValueFilter {
    const RowTableClass* fixtures = nullptr;  ///< a range list of their handles; null: all fixtures
    std::uint32_t families = allFamilies;

    bool IsForFixture(Handle fixture) const {
        return fixtures == nullptr || fixtures->FindInRanges(fixture.value()) >= 0;
    }
    bool IsFor(const AttributeClass& attribute) const {
        return (attribute.family & families) != 0 && IsForFixture(attribute.handle.fixture());
    }
};
