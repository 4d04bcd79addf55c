#pragma once

#include <optional>

struct lua_State;

/// Answers a call of GetProperty for the kinds that are no objects of the show: "system", "setup", "show" and
/// "routing". Returns how many results it gave; nothing for a call of another kind.
std::optional<int> GetConsoleProperty(lua_State* state);
