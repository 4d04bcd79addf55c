#pragma once

#include <QString>
#include <cmath>

#include "core/NumberText.h"
#include "lua/LuaSessionClass.h"

// How the functions of scripts read what they are called with, and answer. Numbers count as texts, and texts that are
// numbers as numbers.

inline QString TextArgument(lua_State* state, int index) { return QString::fromUtf8(lua_tostring(state, index)); }
/// The whole part of a number.
inline int NumberArgument(lua_State* state, int index) { return Saturate(lua_tonumber(state, index)); }
/// A place that the script counts from 1, counted from 0; -1 for all below.
inline int IndexArgument(lua_State* state, int index) { return std::max(NumberArgument(state, index), 0) - 1; }
/// As the engine keeps percentages, degrees, item numbers and, from seconds, times.
inline int ThousandthsArgument(lua_State* state, int index) {
    const double value = lua_tonumber(state, index);
    return Saturate(value * 1000 + std::copysign(1e-6, value));  // as a double, 2.01 is a little less than that
}

/// There are exactly so many arguments, and all are numbers but for the one at the other index.
inline bool HasNumbers(lua_State* state, int count, int other = 0) {
    if (lua_gettop(state) != count) return false;
    for (int index = 1; index <= count; ++index) {
        if (index != other && !lua_isnumber(state, index)) return false;
    }
    return true;
}

inline int Return(lua_State* state, bool result) {
    lua_pushboolean(state, result);
    return 1;
}
inline int ReturnText(lua_State* state, const QString& text) {
    const QByteArray bytes = text.toUtf8();
    lua_pushlstring(state, bytes.data(), static_cast<std::size_t>(bytes.size()));
    return 1;
}
/// What older functions answer when they are called wrongly.
inline int ReturnError(lua_State* state) {
    lua_pushstring(state, "ERROR");
    return 1;
}
