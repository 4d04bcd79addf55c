#pragma once

struct lua_State;

// The functions of the script table "bit", on whole numbers of 64 bits. Numbers beyond those are cut to the nearest
// one, fractions towards zero; what is no number raises a Lua error.

namespace script {
int bnot(lua_State* state);
int band(lua_State* state);
int bor(lua_State* state);
int bxor(lua_State* state);
int lshift(lua_State* state);
int rshift(lua_State* state);
int arshift(lua_State* state);
int mod(lua_State* state);
}  // namespace script
