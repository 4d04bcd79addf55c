#pragma once

#include <chrono>
#include <optional>
#include <utility>

/// Finds the beat in a run of taps: two intervals in a row that differ by no more than half the first.
class TapTempo {
  public:
    using Clock = std::chrono::steady_clock;

    /// Beats per minute, by the mean of the last two intervals; nothing when this tap begins a new run.
    std::optional<int> tap(Clock::time_point now = Clock::now()) {
        const auto interval = std::chrono::floor<std::chrono::milliseconds>(now - std::exchange(lastTap_, now)).count();
        const auto before = std::exchange(lastInterval_, interval);
        const bool keepsTheBeat = interval >= before / 2 && interval <= before + before / 2;
        if (!std::exchange(hasTapped_, true) || !keepsTheBeat) return std::nullopt;
        return before + interval == 0 ? 1 : static_cast<int>(120000 / (before + interval));
    }

  private:
    Clock::time_point lastTap_ = Clock::now();
    std::chrono::milliseconds::rep lastInterval_ = 0;
    bool hasTapped_ = false;
};
