#pragma once

#include <algorithm>
#include <atomic>
#include <chrono>

#include "core/EngineState.h"

/// When the levels of a tick leave. Ticks begin on the beat, but in a large show one takes milliseconds longer than the
/// next, and lamps that move show that. So the levels of a quick tick wait until those of the slow ones before it would
/// have been ready; while ticks take the same time, nothing waits.
class FrameBeat {
  public:
    using Time = std::chrono::steady_clock::time_point;
    static constexpr std::chrono::milliseconds longestWait{8};

    /// For the tick: its levels are ready now.
    void Announce(Time now) {
        // By so much each tick the wait shrinks again.
        constexpr std::chrono::microseconds haste(20);
        const Time last = due_;
        if (last > now) return;  // they go with the levels that still wait
        due_ = std::clamp(last + std::chrono::milliseconds(loopPeriodMs) - haste, now, now + longestWait);
    }
    /// For the network thread: when the newest levels are to leave.
    Time due() const { return due_; }

  private:
    std::atomic<Time> due_ = Time();
};
