#pragma once

#include <cstdint>

#include "core/Handle.h"

// Where values count: a buffer. A session's own handle names the buffer of its blind values.
inline constexpr Handle liveBuffer(0x01003003);      ///< what is on stage
inline constexpr Handle blindBuffer(0x01003004);     ///< edited without output
inline constexpr Handle blindBuffer2(0x0100301B);    ///< the same, for looks
inline constexpr Handle lookEditBuffer(0x0100300C);  ///< a look is edited; values go to the stage
inline constexpr Handle colorMixBuffer(0x01003101);  ///< laid over the colours on stage
constexpr bool IsOnStage(Handle buffer) { return buffer == liveBuffer || buffer == lookEditBuffer; }

// What a value comes from, besides cues, looks, lists and effects.
inline constexpr Handle manualSource(0x01000200);  ///< the programmer
inline constexpr Handle inputSource(0x01003009);   ///< a level that came in from outside

/// What is known of a value, one bit or more each. The state of a fade has the lower ones for its own value; the flags
/// of an attribute tell what became of all its sources.
namespace ValueFlag {
enum : std::uint32_t {
    Selected = 0x1,  ///< the programmer's mark on a fixture, kept with its intensity
    Held = 0x2,      ///< the programmer holds a value
    Changed = 0x4,   ///< and will record it
    Captured = 0x8,  ///< and will record that there is none
    OfProgrammer = 0xF,

    Rising = 0x10,
    Falling = 0x20,
    Tracked = 0x30,  ///< an earlier cue set it
    Unmoved = 0x40,  ///< set to what it was already
    Direction = 0xF0,

    FromCue = 0x100,
    HasOverride = 0x400,  ///< the programmer, a highlight or a flash asks for a value
    FromLook = 0x800,
    FromInput = 0x1000,
    UnderLookMaster = 0x2000,
    UnderGrandMaster = 0x4000,
    Parked = 0x8000,
    UnderListMaster = 0x10000,
    Marked = 0x20000,  ///< the value of a later cue, for which the dark lamp gets ready
    Highlight = 0x40000,
    Flash = 0x200000,
    Lowlight = 0x400000,
    OutputOverride = 0x800000,
    OfSources = 0xFFFF00,       ///< which sources and masters had a part in it
    Stored = 0x20000000,        ///< the programmer holds a value that a cue has taken, and nobody has set since
    OnlyLookedUp = 0x40000000,  ///< a blind fade that a look-up made; it holds no value of its own
};
}  // namespace ValueFlag
