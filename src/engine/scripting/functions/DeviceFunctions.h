#pragma once

#include "triggers/PowerPoint.h"

struct lua_State;

// How scripts talk to the devices around the console. All answer false when their arguments don't fit.

namespace script {
/// SerialOpen(port, settings[, anything]): with a third argument the line takes API lines. Ports are 1 to 16.
int SerialOpen(lua_State* state);
/// SerialWrite(port, item ...): texts as they are, numbers as one byte each, and tables of both.
int SerialWrite(lua_State* state);
/// SerialRead(port): what has arrived, up to its first zero byte.
int SerialRead(lua_State* state);
int SerialClose(lua_State* state);

/// MidiNoteOn(channel 1 to 16, key 1 to 128[, velocity])
int MidiNoteOn(lua_State* state);
int MidiNoteOff(lua_State* state);
/// MidiWrite(byte ...)
int MidiWrite(lua_State* state);
int MidiTimeCodeEnable(lua_State* state);

/// SMPTEStart([time[, rate]][, clock]): the clocks are 1 to 4 from outside, 102 to 133 the console's own.
int SMPTEStart(lua_State* state);
/// SMPTEStop([clock])
int SMPTEStop(lua_State* state);

/// QZMSetScene(device, scene)
int QZMSetScene(lua_State* state);
/// QZMLockCommand(device, 0 or 1)
int QZMLockCommand(lua_State* state);
/// QZMBinaryCommand(header 0 to 7, unused 0 to 7, command, byte ...)
int QZMBinaryCommand(lua_State* state);

/// PowerPointNextSlide(machine) and its like; PowerPointGotoSlide(machine, slide)
int PowerPoint(lua_State* state, SlideCommand command);
template <SlideCommand command>
int PowerPoint(lua_State* state) {
    return PowerPoint(state, command);
}

/// HardwareConsoleLights(level 0 to 10)
int HardwareConsoleLights(lua_State* state);
/// SetDMXParams(a, b, c, d): the timing of a USB DMX interface. The console drives none, so nothing is sent.
int SetDMXParams(lua_State* state);
}  // namespace script
