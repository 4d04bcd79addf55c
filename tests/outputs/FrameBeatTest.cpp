/*
 * Tells FrameBeat when levels are ready and checks when it lets them leave, with made-up times
 * instead of a clock.
 */
#include <gtest/gtest.h>

#include "outputs/protocols/FrameBeat.h"

using namespace std::chrono_literals;

namespace {
struct FrameBeatTest : testing::Test {
    /// How long the levels of the next tick wait, when it takes so long to compute them.
    std::chrono::nanoseconds Tick(std::chrono::milliseconds work) {
        // Ticks start one period apart however long the work takes, so only the end of the work
        // wavers.
        start += std::chrono::milliseconds(loopPeriodMs);
        beat.Announce(start + work);
        return beat.due() - (start + work);
    }
    FrameBeat beat;
    FrameBeat::Time start{1h};
};
}  // namespace

TEST_F(FrameBeatTest, TicksOfUnequalLengthLeaveEvenly) {
    Tick(7ms);
    for (const auto work : {2ms, 6ms, 1ms, 7ms, 3ms, 8ms, 1ms}) {
        const FrameBeat::Time before = beat.due();
        EXPECT_GE(Tick(work), 0ms);
        EXPECT_GE(beat.due() - before, 21ms);
        EXPECT_LE(beat.due() - before, 24ms);
    }
}

TEST_F(FrameBeatTest, OneSlowTickDelaysTheLightLittleAndNotForLong) {
    EXPECT_EQ(Tick(1ms), 0ms);
    EXPECT_EQ(Tick(20ms), 0ms);
    // The slow tick put the beat 20 ms after its start. Keeping to it, 1 ms of work would wait for
    // 19, but longestWait caps the wait.
    EXPECT_EQ(Tick(1ms), FrameBeat::longestWait);
    for (int tick = 0; tick < 10'000 / loopPeriodMs; ++tick) Tick(1ms);
    EXPECT_EQ(Tick(1ms), 0ms);
}

TEST_F(FrameBeatTest, TicksInQuickSuccessionDontPutTheLevelsOff) {
    Tick(0ms);
    beat.Announce(start + 1ms);
    const FrameBeat::Time due = beat.due();
    beat.Announce(start + 5ms);
    EXPECT_EQ(beat.due(), due);
}
