#pragma once

#include <array>
#include <chrono>

/// Makes a fast turn of an encoder go further: up to five times, by the mean time between its last five reports.
class EncoderSpeedTracker {
  public:
    using Clock = std::chrono::steady_clock;

    EncoderSpeedTracker() = default;
    explicit EncoderSpeedTracker(Clock::time_point start) : lastTick_(start) {}

    /// Notes a report, and gives the ticks that it counts for.
    int accelerate(int ticks, Clock::time_point now = Clock::now());

  private:
    Clock::time_point lastTick_ = Clock::now();
    std::array<std::chrono::milliseconds, 5> intervals_{};
    std::size_t reports_ = 0;
};
