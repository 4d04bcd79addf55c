#pragma once

#include <algorithm>
#include <cstdint>

/// The channels of a DMX universe.
inline constexpr int universeSize = 512;
/// How many universes a protocol reaches at most, counted from 1.
inline constexpr int networkUniverses = 256;
/// Quillnet names a channel with 16 bits.
inline constexpr int quillnetUniverses = 65536 / universeSize;

// Levels are thousandths of a percent; a lamp gets them as a byte. Every byte survives the way there and back.

constexpr std::uint8_t LevelToByte(std::int32_t level) {
    return static_cast<std::uint8_t>((std::clamp(level, 0, 100000) * 255 / 100 + 499) / 1000);
}
constexpr std::int32_t ByteToLevel(std::uint8_t byte) { return byte * 100000 / 255; }
