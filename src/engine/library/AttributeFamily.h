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

/// The library's id of the attribute that every fixture has.
inline constexpr std::uint32_t intensityId = 28;

AttributeFamily AttributeFamilyOfId(std::uint32_t id);
