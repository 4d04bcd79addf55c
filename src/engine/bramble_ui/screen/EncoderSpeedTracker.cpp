/*
 * Multiplies encoder ticks by a factor taken from the mean of the latest gaps between reports,
 * kept in a ring of five.
 */
#include "bramble_ui/screen/EncoderSpeedTracker.h"

#include <algorithm>
#include <numeric>

using namespace std::chrono_literals;

int EncoderSpeedTracker::accelerate(int ticks, Clock::time_point now) {
    intervals_[reports_++ % intervals_.size()] = std::chrono::floor<std::chrono::milliseconds>(now - lastTick_);
    lastTick_ = now;
    const auto known = static_cast<int>(std::min(reports_, intervals_.size()));
    // Slots not yet filled are zero and are left out of the divisor. A mean of 23 ms gives 6 - 2,
    // so four times the ticks.
    const auto mean = std::accumulate(intervals_.begin(), intervals_.end(), 0ms) / known;
    // Once from 50 ms up, and once more for every 10 ms below.
    return ticks * static_cast<int>(6 - std::clamp<long>(mean / 10ms, 1, 5));
}
