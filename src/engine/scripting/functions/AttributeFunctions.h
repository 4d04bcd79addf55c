#pragma once

struct lua_State;

// How scripts set the values of fixtures. Values are percent or degrees, times are seconds; without an attribute the
// intensity is meant.

namespace script {
/// AttributeSetValue([layer,] fixtures, ["fadetime", seconds,] attribute, value[, value ...]): a value for each fixture
/// of the selection text, the last one for all that follow. The layer is "live", "blind" or "pixelmapper".
int AttributeSetValue(lua_State* state);
/// AttributeFade(fixture, [attribute,] value[, seconds])
int AttributeFade(lua_State* state);
/// AttributeFadeDMX(fixture, [attribute,] byte[, fine byte][, seconds]): the value that these bytes stand for.
int AttributeFadeDMX(lua_State* state);
/// AttributePark(fixture, [attribute,] value)
int AttributePark(lua_State* state);
}  // namespace script
