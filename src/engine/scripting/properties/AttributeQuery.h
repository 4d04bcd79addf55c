#pragma once

struct lua_State;

namespace script {
/// AttributeGetValue([source,] fixtures[, attribute ...][, "+letters"]): a row of texts for every fixture, each with a
/// tab behind it. The source is "live", "blind", or "cue number", "cue number next" or "cue number prev" with a cue
/// list and a number, the last two also with "-n" and how many changes of the attributes to go on. An attribute may
/// have letters of its own behind a "+": L label, S state, D value as displayed, V as a number, ~ colour model.
int AttributeGetValue(lua_State* state);
}  // namespace script
