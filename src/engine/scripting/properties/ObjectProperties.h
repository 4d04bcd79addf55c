#pragma once

#include <QString>
#include <cstdint>
#include <span>
#include <vector>

#include "core/Handle.h"

struct lua_State;

/// A kind of objects whose properties scripts can read and set. An object goes by its handle or its number, 0 for none.
struct ObjectKind {
    /// The parent that a script names; an empty one when there is none like that.
    using FindParent = Handle (*)(lua_State*, int index);

    const char* name;
    FindParent findParent;  ///< null for objects that need none
    std::vector<std::uint32_t> (*findAll)(Handle parent);
    std::uint32_t (*findNamed)(const QString& name);  ///< null where objects have no names
    std::uint32_t (*find)(Handle parent, std::uint32_t value, bool isByNumber);
    /// The objects whose whole numbers lie in a span; null where numbers are whole.
    std::vector<std::uint32_t> (*findSpan)(Handle parent, int first, int last);
    QString (*get)(std::uint32_t object, const QString& property);
    void (*set)(std::uint32_t object, const QString& property, const QString& value);  ///< null: nothing can be set
    bool countsValuesWhenSet;  ///< setting answers with a tab for each value but the first
};

extern const ObjectKind fixtureKind;
extern const ObjectKind cueKind;
extern const ObjectKind cueListKind;
extern const ObjectKind lookKind;
extern const ObjectKind lookPageKind;
extern const ObjectKind outputKind;
extern const ObjectKind variableKind;
extern const ObjectKind variablePageKind;

namespace script {
/// GetProperty(kind[, parent], items, property ...): the properties of all items, with tabs between them.
int GetProperty(lua_State* state);
/// SetProperty(kind[, parent], items, property, value)
int SetProperty(lua_State* state);
}  // namespace script
