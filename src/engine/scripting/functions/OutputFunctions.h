#pragma once

struct lua_State;

// What scripts may do with the outputs, beside the fixtures, and with the patch. Outputs and routes count from 1. A
// level is a DMX value, or a percentage as a text.

namespace script {
/// OutputCapture(output, level): the output keeps that level until it is released.
int OutputCapture(lua_State* state);
/// OutputRelease([output]): without an output all of them.
int OutputRelease(lua_State* state);
/// OutputPark(output, level[, group]): the group is 1 to 4, or "A" to "D".
int OutputPark(lua_State* state);
/// OutputUnPark(output[, group])
int OutputUnPark(lua_State* state);
/// OutputsEnable([on]): false stops all DMX.
int OutputsEnable(lua_State* state);
/// FlashOutput([output]): without an output no one flashes any more.
int FlashOutput(lua_State* state);
/// SetOutputPriority(output, priority)
int SetOutputPriority(lua_State* state);

/// OutputRouteAdd(first output, last output, protocol, channel[, mode]): the channel that the first output goes to
/// counts through the protocol's universes, so the second one begins at 513.
int OutputRouteAdd(lua_State* state);
/// OutputRouteEnable(route[, mode]): the mode is "live", "blind" or "liveblind".
int OutputRouteEnable(lua_State* state);
int OutputRouteDisable(lua_State* state);

/// PatchFixture(fixture[, output[, part]]): without an output, or with 0, the fixture leaves the outputs.
int PatchFixture(lua_State* state);
/// SetFixtureType(fixture, manufacturer, model, mode): a text may be empty when the others say enough.
int SetFixtureType(lua_State* state);
}  // namespace script
