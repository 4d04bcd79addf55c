/*
 * Remembers the last two presses with their times, to tell whether a key was pressed twice in a
 * row quickly enough.
 */
#pragma once

#include "core/EngineClock.h"
#include "programming/keys/KeyCode.h"

/// The last two keys that were pressed.
struct KeyMemory {
    struct Entry {
        Key key = Key::None;
        EngineTime time;
    };
    void Remember(Key key) {
        previous = last;
        last = {key, GetEngineTimeMs()};
    }
    // The limit itself counts: presses at 1000 and 1500 ms are 500 apart and match.
    bool IsSamePressedWithin(std::chrono::milliseconds time) const {
        return last.key == previous.key && last.time - previous.time <= time;
    }
    bool IsDoublePress() const { return IsSamePressedWithin(std::chrono::milliseconds(500)); }

    Entry last;
    Entry previous;
};
