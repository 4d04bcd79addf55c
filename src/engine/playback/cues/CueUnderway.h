#pragma once

#include <cstdint>
#include <vector>

#include "core/Handle.h"

class CueClass;
class CueListClass;

/// How far the cue of a list has come. Another run of the program takes the list up there: one that was halted waits
/// for Go, any other goes on. Needs the engine lock.
struct CueUnderway {
    /// An attribute that is on its way.
    struct Value {
        Handle attribute;
        std::int32_t value = 0;   ///< where its light stands
        std::int32_t leftMs = 0;  ///< until it has arrived
    };

    /// Of a list on stage.
    static CueUnderway Of(const CueListClass& list, std::size_t mostValues = allValues);
    /// False for short fades and the steps of a chase: they may as well end at once.
    static bool HasValues(const CueListClass& list);
    /// There is anything to tell.
    bool IsUnderway() const { return leftMs > 0 || !values.empty() || followMs != noFollow; }
    /// The list is halted just there already.
    bool IsHaltOf(const CueListClass& list) const;
    /// Brings the cue's list there, with the light that it had.
    void TakeUp(CueClass& cue) const;

    static constexpr int noFollow = -1;
    /// More than anybody waits for: times and values stay below the marks of a stored state.
    static constexpr int longestMs = 0x01000000;
    static constexpr std::size_t allValues = 2500;  ///< of all lists: a stored state that is too long is lost

    bool isHalted = false;
    std::int32_t leftMs = 0;           ///< until the cue is complete
    std::int32_t followMs = noFollow;  ///< until the next one follows
    std::vector<Value> values = {};
};
