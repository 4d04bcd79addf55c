/*
 * Sorts attribute ids into families by a fixed table.
 */
#include "library/AttributeFamily.h"

#include <algorithm>
#include <initializer_list>

namespace {
constexpr struct {
    AttributeFamily family;
    std::initializer_list<std::uint32_t> ids;
} families[] = {
    {intensityFamily, {intensityId}},
    {positionFamily, {1, 2}},
    {colorFamily, {10, 11, 12, 13, 23, 24, 25, 39, 40, 43, 45, 46, 50}},
    {goboFamily, {3, 4, 5, 6, 7, 8, 37, 38, 47}},
    {beamFamily, {9, 15, 16, 22, 26, 27, 29, 48}},
};
}  // namespace

// Ids are compared whole, and unlisted ones count as control. An id above 255 is not in the table,
// so reduce it with DefinitionOf first to get its wheel's family.
AttributeFamily AttributeFamilyOfId(std::uint32_t id) {
    for (const auto& [family, ids] : families) {
        if (std::ranges::find(ids, id) != ids.end()) return family;
    }
    return controlFamily;
}
