#pragma once

#include "values/AttributeClass.h"

/// How many attributes on stage had one of these flags at their last evaluation.
inline int CountAttributes(std::uint32_t flags) {
    int count = 0;
    attributePool->ForEach([&](const AttributeClass& attribute) { count += (attribute.lastFlags & flags) != 0; });
    return count;
}
