#pragma once

#include <algorithm>
#include <array>
#include <atomic>

#include "core/EngineState.h"

/// How well the tick keeps its beat: the last hundred gaps between the starts of ticks, and how long each tick
/// worked. The tick writes; any thread may read, and sees the newest numbers within a tick.
class LoopStatistics {
  public:
    struct Extremes {
        int smallest, largest;
    };

    void AddTick(EngineTime start) {
        const auto gap = start - lastStart_.exchange(start);
        if (ticks_ > 0) Slot(gaps_, ticks_) = static_cast<int>(gap.count());
        if (ticks_++ == 0) since_ = start;
    }
    void AddDuration(std::chrono::milliseconds duration) {
        Slot(durations_, ticks_) = static_cast<int>(duration.count());
    }

    int ticks() const { return ticks_; }
    EngineTime since() const { return since_; }
    /// Of the gaps; 99999 and 0 before there are any.
    Extremes GapExtremes() const {
        Extremes extremes{99999, 0};
        for (int i = 0; i < std::min<int>(ticks_ - 1, kept); ++i) {
            const int gap = gaps_[static_cast<std::size_t>(i + 1) % kept];
            extremes = {std::min(extremes.smallest, gap), std::max(extremes.largest, gap)};
        }
        return extremes;
    }
    /// The share of the time in which the tick worked, in percent.
    double Load() const {
        double gaps = 0;
        double durations = 0;
        for (const auto& gap : gaps_) gaps += gap;
        for (const auto& duration : durations_) durations += duration;
        return gaps == 0 ? 0 : durations / gaps * 100;
    }

  private:
    static constexpr int kept = 100;
    using Ring = std::array<std::atomic<int>, kept>;
    static std::atomic<int>& Slot(Ring& ring, int tick) { return ring[static_cast<std::size_t>(tick) % kept]; }

    Ring gaps_{};
    Ring durations_{};
    std::atomic<int> ticks_ = 0;
    std::atomic<EngineTime> lastStart_;
    std::atomic<EngineTime> since_;
};

inline LoopStatistics loopStatistics;
