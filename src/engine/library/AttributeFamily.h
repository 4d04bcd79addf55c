#pragma once

#include <cstdint>

/// The kinds of things that lamps do; one bit each, so that a set of them is a mask.
enum AttributeFamily : std::uint32_t {
    intensityFamily = 1,
    positionFamily = 2,
    colorFamily = 4,
    goboFamily = 8,
    beamFamily = 16,
    controlFamily = 32,
};
inline constexpr std::uint32_t allFamilies =
    intensityFamily | positionFamily | colorFamily | goboFamily | beamFamily | controlFamily;
constexpr bool HasAllFamilies(std::uint32_t families) { return (families & allFamilies) == allFamilies; }

// Two more things that cues are recorded and loaded with, and that commands name like families.
inline constexpr std::uint32_t withEffects = 0x40;
inline constexpr std::uint32_t withTimes = 0x80;
inline constexpr std::uint32_t everything = allFamilies | withEffects | withTimes;

// The library's ids of the attributes that the engine treats in a way of their own. An id above 255 names one of
// several alike, such as the second wheel: its low byte is the id of the first.
inline constexpr std::uint32_t panId = 1;
inline constexpr std::uint32_t tiltId = 2;
inline constexpr std::uint32_t goboWheelId = 4;
inline constexpr std::uint32_t zoomId = 9;
inline constexpr std::uint32_t firstColorId = 11;  ///< the three components of a mixed colour
inline constexpr std::uint32_t lastColorId = 13;
inline constexpr std::uint32_t colorWheelModeId = 23;
inline constexpr std::uint32_t colorWheelId = 24;
inline constexpr std::uint32_t intensityId = 28;  ///< every fixture has it
inline constexpr std::uint32_t effectWheelId = 32;
inline constexpr std::uint32_t colorModelId = 45;
inline constexpr std::uint32_t gelId = 46;          ///< a colour as a whole, as scrollers have it
inline constexpr std::uint32_t panTiltModeId = 51;  ///< how pan and tilt fade together
inline constexpr std::uint32_t colorTemperatureId = 102;
inline constexpr std::uint32_t alphaId = 251;

constexpr std::uint32_t DefinitionOf(std::uint32_t id) { return id & 0xFF; }
constexpr bool IsColorComponent(std::uint32_t id) { return id >= firstColorId && id <= lastColorId; }
constexpr bool IsPositionComponent(std::uint32_t id) { return id == panId || id == tiltId || id == panTiltModeId; }

AttributeFamily AttributeFamilyOfId(std::uint32_t id);
