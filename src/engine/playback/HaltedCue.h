#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "core/Handle.h"

class CueClass;
class CueListClass;

/// How far the cue of a halted list has come. Another run of the program takes the list up there, and the next Go leads
/// it on. Needs the engine lock.
struct HaltedCue {
    /// Nothing when the list isn't halted, or has no way to go.
    static std::optional<HaltedCue> Of(const CueListClass& list, std::size_t mostValues = allHalted);
    /// The list is halted just there already.
    bool IsThatOf(const CueListClass& list) const;
    /// Halts the cue's list there, with the light that it held.
    void TakeUp(CueClass& cue) const;

    static constexpr int noFollow = -1;
    /// More than anybody waits for: times and values stay below the marks of a stored state.
    static constexpr int longestMs = 0x01000000;
    static constexpr std::size_t allHalted = 5000;  ///< values of all lists: a stored state that is too long is lost

    std::int32_t leftMs = 0;                              ///< until the cue is complete
    std::int32_t followMs = noFollow;                     ///< until the next one follows
    std::vector<std::pair<Handle, std::int32_t>> values;  ///< of the attributes that are on their way
};
