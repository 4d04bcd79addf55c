/*
 * Lets scripts drive serial lines, MIDI, timecode clocks, QZM devices, PowerPoint and the console
 * lights. Each function checks the number and types of its arguments first, then hands them to the
 * object that serves the device, and most answer whether the call was accepted. Serial data passes
 * through the API server, so reading, writing and closing need one to exist.
 */
#include "scripting/functions/DeviceFunctions.h"

#include <cmath>

#include "lua/TelnetServerClass.h"
#include "records/ShowSettings.h"
#include "scripting/ConsoleActions.h"
#include "scripting/functions/ScriptArguments.h"
#include "triggers/QzmLinkClass.h"
#include "triggers/midi/MidiOutput.h"
#include "triggers/timecode/TimecodeClocksClass.h"

namespace {
/// The low byte of the whole part.
std::uint8_t ByteArgument(lua_State* state, int index) {
    return static_cast<std::uint8_t>(NumberArgument(state, index));
}

void AppendSerialItem(std::string& bytes, lua_State* state, int index) {
    // The actual type is asked for, not whether it could be a number: 65 is sent as one byte, "65"
    // as two characters. The length is passed along so that zero bytes within a text survive.
    if (lua_type(state, index) == LUA_TNUMBER) bytes += static_cast<char>(ByteArgument(state, index));
    if (lua_type(state, index) == LUA_TSTRING) bytes.append(lua_tostring(state, index), lua_rawlen(state, index));
}

int SendNote(lua_State* state, std::uint8_t status) {
    constexpr std::uint8_t greatest = 127;
    if (!HasNumbers(state, 2) && !HasNumbers(state, 3)) return Return(state, false);
    // Scripts count from 1, MIDI from 0. Channel 0 wraps round to 255 and is refused by the range
    // check below.
    const auto channel = static_cast<std::uint8_t>(ByteArgument(state, 1) - 1);
    const auto key = static_cast<std::uint8_t>(ByteArgument(state, 2) - 1);
    const std::uint8_t velocity = lua_gettop(state) == 3 ? ByteArgument(state, 3) : greatest;
    if (channel > 15 || key > greatest || velocity > greatest) return Return(state, false);
    // The low half of the status byte holds the channel: a note on for channel 3 is 0x90 | 2, or
    // 0x92.
    const std::uint8_t message[] = {static_cast<std::uint8_t>(status | channel), key, velocity};
    SendMidi(QByteArrayView::fromArray(message));
    return Return(state, true);
}

/// Takes the clock off the end of the arguments; without one it is the first external clock.
ClockId TakeClock(lua_State* state, bool isGiven) {
    if (!isGiven) return ClockId::External(0);
    // The clock must leave the stack, because callers count what remains as time and rate.
    const ClockId clock = ClockId::FromScript(Saturate(std::round(lua_tonumber(state, -1))));
    lua_pop(state, 1);
    return clock;
}

bool CanSendQzm(lua_State* state, int count) { return showSettings != nullptr && HasNumbers(state, count); }
}  // namespace

namespace script {
int SerialOpen(lua_State* state) {
    const int count = lua_gettop(state);
    if (count < 2 || count > 3 || !lua_isnumber(state, 1) || !lua_isstring(state, 2)) return Return(state, false);
    return Return(state, OpenSerialLine(NumberArgument(state, 1), count == 3));
}

int SerialWrite(lua_State* state) {
    const int count = lua_gettop(state);
    if (count < 2 || !lua_isnumber(state, 1) || apiServer == nullptr) return Return(state, false);
    std::string bytes;
    for (int index = 2; index <= count; ++index) {
        AppendSerialItem(bytes, state, index);
        if (!lua_istable(state, index)) continue;
        // Each round leaves the key on the stack for lua_next and takes only the value off. The
        // order of a table's items is up to Lua, and tables within tables add nothing.
        for (lua_pushnil(state); lua_next(state, index) != 0; lua_pop(state, 1)) AppendSerialItem(bytes, state, -1);
    }
    apiServer->WriteSerial(NumberArgument(state, 1), bytes);
    return Return(state, true);
}

int SerialRead(lua_State* state) {
    // Arguments that don't fit give an empty text, just like a line on which nothing has arrived.
    const bool fits = HasNumbers(state, 1) && apiServer != nullptr;
    lua_pushstring(state, fits ? apiServer->ReadSerial(NumberArgument(state, 1)).c_str() : "");
    return 1;
}

int SerialClose(lua_State* state) {
    if (!HasNumbers(state, 1) || apiServer == nullptr) return Return(state, false);
    apiServer->CloseSerialSession(NumberArgument(state, 1));
    return Return(state, true);
}

int MidiNoteOn(lua_State* state) { return SendNote(state, 0x90); }
int MidiNoteOff(lua_State* state) { return SendNote(state, 0x80); }

int MidiWrite(lua_State* state) {
    QByteArray bytes;
    for (int index = 1; index <= lua_gettop(state); ++index) {
        // What is no number is passed over, and the rest is still sent.
        if (lua_isnumber(state, index)) bytes += static_cast<char>(ByteArgument(state, index));
    }
    SendMidi(bytes);
    return Return(state, !bytes.isEmpty());
}

int MidiTimeCodeEnable(lua_State* state) {
    SendMidi("\xFE\x08");
    return Return(state, true);
}

int SMPTEStart(lua_State* state) {
    // A rate is a text that looks like a number, so only its place or its type tells it from a clock.
    const int given = lua_gettop(state);
    // Of two arguments the second is a clock only if its type is number: ("01:00:00:00", 25) names
    // a clock, ("01:00:00:00", "25") a rate.
    const bool hasClock = given > 0 && (given == 2 ? lua_type(state, 2) == LUA_TNUMBER : lua_isnumber(state, -1));
    const ClockId clock = TakeClock(state, hasClock);
    const int count = lua_gettop(state);
    if (count == 0) {
        timecodeClocks.Start(clock);
        return Return(state, true);
    }
    // Without a rate the time is read at 30 frames a second; a rate that can't be parsed refuses
    // the call.
    const std::optional<FrameRate> rate = count == 2 ? ParseFrameRate(TextArgument(state, 2)) : FrameRate::Fps30;
    const QString time = TextArgument(state, 1);
    if (count > 2 || !rate || time.isEmpty() || !time.front().isDigit()) return Return(state, false);
    timecodeClocks.StartAt(clock, timecodeParse(time, *rate));
    return Return(state, true);
}

int SMPTEStop(lua_State* state) {
    const ClockId clock = TakeClock(state, HasNumbers(state, 1));
    // Whatever is left was no clock, and the call is refused before any clock stops.
    if (lua_gettop(state) > 0) return Return(state, false);
    timecodeClocks.Stop(clock);
    return Return(state, true);
}

int QZMSetScene(lua_State* state) {
    // The check comes first, so nothing is sent when no show settings exist.
    return Return(state, CanSendQzm(state, 2) && qzmLink.SetScene(NumberArgument(state, 1), NumberArgument(state, 2)));
}

int QZMLockCommand(lua_State* state) {
    return Return(state, CanSendQzm(state, 2) && qzmLink.SetLock(NumberArgument(state, 1), NumberArgument(state, 2)));
}

int QZMBinaryCommand(lua_State* state) {
    constexpr int firstData = 4, mostData = 28;
    const int count = lua_gettop(state);
    // Three leading numbers and 1 to 28 data bytes make 4 to 31 arguments.
    if (count < firstData || count >= firstData + mostData || !CanSendQzm(state, count)) return Return(state, false);
    QByteArray data;
    for (int index = 1; index <= count; ++index) {
        const int number = NumberArgument(state, index);
        // The first two must be within 0 to 7, the others within a byte. As sending waits until
        // the loop is done, one bad number stops the whole command.
        if (number < 0 || number > (index <= 2 ? 7 : 255)) return Return(state, false);
        if (index >= firstData) data += static_cast<char>(number);
    }
    // The second argument is checked but not passed on.
    qzmLink.SendCommand(NumberArgument(state, 1), ByteArgument(state, 3), data);
    return Return(state, true);
}

int PowerPoint(lua_State* state, SlideCommand command) {
    // Only Goto requires a slide number besides the machine.
    if (!HasNumbers(state, command == SlideCommand::Goto ? 2 : 1)) return Return(state, false);
    SendPowerPointCommand(NumberArgument(state, 1), command, NumberArgument(state, 2));
    return Return(state, true);
}

int HardwareConsoleLights(lua_State* state) {
    if (!HasNumbers(state, 1)) return Return(state, false);
    SetBothConsoleLights(NumberArgument(state, 1));
    return Return(state, true);
}

int SetDMXParams(lua_State* state) { return Return(state, HasNumbers(state, 4)); }
}  // namespace script
