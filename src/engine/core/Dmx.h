#pragma once

#include <algorithm>
#include <cstdint>

/// The channels of a DMX universe.
inline constexpr int universeSize = 512;
/// How many universes a protocol sends at most, whatever their numbers.
inline constexpr int networkUniverses = 1024;
/// Of a protocol's universes, counted from 1, those that can come in.
inline constexpr int inputUniverses = 256;
// The highest number that a universe can have.
inline constexpr int sacnUniverses = 63999;
inline constexpr int artnetUniverses = 32768;
inline constexpr int quillnetUniverses = 65536 / universeSize;  ///< it names a channel with 16 bits

// Levels are thousandths of a percent; a lamp gets them as a byte. Every byte survives the way there and back.

constexpr std::uint8_t LevelToByte(std::int32_t level) {
    return static_cast<std::uint8_t>((std::clamp(level, 0, 100000) * 255 / 100 + 499) / 1000);
}
constexpr std::int32_t ByteToLevel(std::uint8_t byte) { return byte * 100000 / 255; }
