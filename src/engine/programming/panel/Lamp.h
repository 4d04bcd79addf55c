#pragma once

#include <cstdint>

/// How a panel's lamp shines: a bit for each eighth of its cycle.
enum class Lamp : std::uint8_t {
    Off = 0,
    FastBlink = 0xAA,
    MostlyOn = 0xAF,
    SlowBlink = 0xF0,
    ShortGap = 0xFE,
    On = 0xFF,
};

constexpr Lamp OnIf(bool isOn, Lamp lamp = Lamp::On) { return isOn ? lamp : Lamp::Off; }
