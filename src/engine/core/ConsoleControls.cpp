/*
 * Turns the codes of keys and faders into names for the log. Codes in a numbered run, such as
 * encoders, bumps and memory sliders, get a name computed from their distance to the run's first
 * code; the others are looked up in a table.
 */
#include "core/ConsoleControls.h"

#include <span>
#include <utility>

namespace {
using Name = std::pair<int, const char*>;

// Encoders, skirts and bumps have no entry because ConsoleKeyName names them before it searches
// this table.
constexpr Name keyNames[] = {
    {ConsoleKey::intensity, "Intensity"},
    {ConsoleKey::color, "Color"},
    {ConsoleKey::position, "Position"},
    {ConsoleKey::shape, "Shape"},
    {ConsoleKey::release, "Release"},
    {ConsoleKey::help, "Help"},
    {ConsoleKey::edit, "Edit"},
    {ConsoleKey::record, "Record"},
    {ConsoleKey::leftShift, "Left Shift"},
    {ConsoleKey::leftGo, "Left Go"},
    {ConsoleKey::rightGo, "Right Go"},
    {ConsoleKey::rightShift, "Right Shift"},
    {ConsoleKey::dbo, "DBO"},
    {ConsoleKey::leftBack, "Left Back"},
    {ConsoleKey::rightBack, "Right Back"},
    {ConsoleKey::blackout, "Blackout"},
    {ConsoleKey::hold, "Hold"},
    {ConsoleKey::power, "Power"},
};

constexpr Name masterNames[] = {
    {ConsoleFader::grandMaster, "GM"},
    {ConsoleFader::leftPlayback, "Left Playback"},
    {ConsoleFader::rightPlayback, "Right Playback"},
    {ConsoleFader::memoryMaster, "Memory Master"},
};

QString NameIn(std::span<const Name> names, int code) {
    const auto found = std::ranges::find(names, code, &Name::first);
    return found == names.end() ? "Unknown" : found->second;
}

// Meant for indexes 0 to 3, which the range checks in ConsoleKeyName ensure.
QChar Letter(int encoder) { return QChar('A' + encoder); }
}  // namespace

QString ConsoleKeyName(ConsoleKeyCode code) {
    if (ConsoleKey::IsEncoder(code)) return QString("Encoder %1").arg(Letter(code - ConsoleKey::encoderA));
    // The code 0x1029 is one past skirtA and gives "Encoder Skirt B".
    if (ConsoleKey::IsSkirt(code)) return QString("Encoder Skirt %1").arg(Letter(code - ConsoleKey::skirtA));
    // Bumps count from 1: 0x1016 - 0x1014 + 1 gives "Bump 3".
    if (ConsoleKey::IsBump(code)) return QString("Bump %1").arg(code - ConsoleKey::bump1 + 1);
    return NameIn(keyNames, code);
}

QString ConsoleFaderName(ConsoleFaderId id) {
    if (ConsoleFader::IsMemory(id)) return QString("Slider %1 ").arg(id - ConsoleFader::memory1 + 1);
    return NameIn(masterNames, id) + ' ';
}
