/*
 * Turns the names that scripts use for attributes into ids. The names of a fixture's type are
 * tried first and the fixed table after them, so a type can give a common name an id of its own.
 */
#include "scripting/functions/AttributeNames.h"

#include <algorithm>
#include <ranges>

#include "library/LibraryFixtureClass.h"

namespace {
/// Those of the four shutter blades count on by 256: top, bottom, left, right.
constexpr struct {
    const char* name;
    // No entry may have the id 0, which callers take as an unknown name. For a blade, 512 + 15 is
    // the thrust of the third one.
    std::uint32_t id;
} attributeNames[] = {
    {"position", positionPair},
    {"color mix", colorTriple},
    {"number", fixtureNumber},
    {"argb", argb},
    {"pan", panId},
    {"tilt", tiltId},
    {"gobo", goboWheelId},
    {"gobo spin", 5},
    {"gobo index", 7},
    {"gobo rotate", 8},
    {"zoom", zoomId},
    {"cto", 10},
    {"color a", firstColorId},
    {"color b", firstColorId + 1},
    {"color c", lastColorId},
    {"strobe", 14},
    {"thrust top", 15},
    {"angle top", 16},
    {"thrust bottom", 256 + 15},
    {"angle bottom", 256 + 16},
    {"thrust left", 512 + 15},
    {"angle left", 512 + 16},
    {"thrust right", 768 + 15},
    {"angle right", 768 + 16},
    {"edge", 22},
    {"color", gelId},
    {"color wheel", colorWheelId},
    {"color spin", 25},
    {"shutter rotation", 26},
    {"iris", 27},
    {"intensity", intensityId},
    {"frost", 29},
};
}  // namespace

std::uint32_t AttributeKindFromName(const QString& name, const LibraryFixtureClass* type) {
    const auto isNamed = [&name](const auto& attribute) {
        return name.compare(QString(attribute.name), Qt::CaseInsensitive) == 0;
    };
    if (type != nullptr) {
        const auto own = std::views::values(type->attributes);
        const auto found = std::ranges::find_if(own, isNamed);
        // The type's id wins even where the table has the same name with another id.
        if (found != own.end()) return (*found).id;
    }
    const auto found = std::ranges::find_if(attributeNames, isNamed);
    return found == std::end(attributeNames) ? 0 : found->id;
}
