#pragma once

#include <lua.h>

/// Puts find, match, gmatch and gsub into a state's table "string". They answer as the interpreter's own do, but a
/// pattern may try more ways than there is time for, and the interpreter calls no hook meanwhile. These call it
/// themselves, so it can end them with an error.
void RegisterPatternFunctions(lua_State* state);
