#pragma once

#include "core/ConsoleControls.h"
#include "core/Dmx.h"

/// The addresses under which the hardware server keeps the console's state.
namespace hardware {

/// A row of like things, one byte each.
struct PropertyRange {
    int first;
    int count;

    constexpr bool Holds(int address) const { return address >= first && address < first + count; }
};

// What the server reports.
inline constexpr PropertyRange faders{0, ConsoleFader::count};
inline constexpr PropertyRange encoders{24, consoleEncoderCount};  ///< counters that go round
inline constexpr PropertyRange keys{28, ConsoleKey::count};
inline constexpr PropertyRange dmxInput{1299, universeSize};
inline constexpr int indicator = 1811;
inline constexpr int midiInput = 1814;
inline constexpr int serialInput = 1819;
inline constexpr PropertyRange contacts{1821, 3};
inline constexpr PropertyRange revisions{1824, 3};  ///< texts: the console's controller and its two satellites
inline constexpr int boardRevision = 1827;
inline constexpr int jumpers = 1828;
inline constexpr int lastReported = jumpers;

// What the console sets.
inline constexpr int leds = 74;
inline constexpr int backlight = 270;
inline constexpr int dmxOutput = 272;
inline constexpr int dmxPortEnables = 1296;
inline constexpr int dmxFlavor = 1298;  // the server may have another one, and reports it
inline constexpr int midiOutput = 1813;
inline constexpr int serialOutput = 1818;
inline constexpr int serialMode = 1884;

}  // namespace hardware
