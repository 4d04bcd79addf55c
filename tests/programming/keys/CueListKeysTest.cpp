/*
 * Presses raw key codes and reads back each cue list's state and the last message, to check how
 * keys run, step and release lists. One fixture builds two lists, so that a test can tell which of
 * them a key reached; the other test makes its own list and lets time pass between steps.
 * Expectations build on the state that earlier presses left, so the order of the steps matters.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "programming/Console.h"
#include "programming/TypingOperator.h"

namespace {
/// Two lists of three cues each.
struct CueListKeysTest : testing::Test, Console {
    CueListKeysTest() {
        for (CueListClass* list : {&first, &second}) {
            for (const int number : {1, 2, 3}) {
                CueClass& cue = *list->FindOrCreateItem(number * 1000);
                cue.values.AddToRanges(Handle::Attribute(intensityId, 1).value(), 50000);
            }
        }
    }
    // Member initializers run before the constructor body, so both references are bound when the
    // loop there uses them.
    CueListClass& first = *cueListPool->CreateList("Play");
    CueListClass& second = *cueListPool->CreateList("Extras");
};
using CueStepsTest = TypingOperator;
}  // namespace

TEST_F(CueListKeysTest, RunTheFirstTwoListsAndTheCurrentOne) {
    constexpr std::uint32_t go = 0x1412002D;
    constexpr std::uint32_t goSecond = 0x14120030;
    constexpr std::uint32_t forward = 0x14120018;
    constexpr Key release{0x14120015};
    Press(go);
    EXPECT_FALSE(first.run.isReleased);
    EXPECT_TRUE(second.run.isReleased);
    EXPECT_EQ(first.GetCurrentIndex(), 0);
    Press(forward);  // the first list, while none is chosen
    EXPECT_EQ(first.GetCurrentIndex(), 1);
    EXPECT_EQ(lastMessage().left(13), "Fwd Goto Cue ");

    session().currentCueList = second.handle;
    Press(forward);
    EXPECT_EQ(second.GetCurrentIndex(), 1);
    EXPECT_TRUE(second.run.isReleased) << "a released list only moves on";
    EXPECT_EQ(lastMessage().left(16), "Step Fwd to Cue ");
    // With three cues the last index is 2, and a further step forward stays there instead of going
    // round to 0.
    Press(0x1430009B);  // the last cue
    Press(forward);
    EXPECT_EQ(second.GetCurrentIndex(), 2);
    Press(goSecond);
    EXPECT_FALSE(second.run.isReleased);
    Press(release);
    EXPECT_FALSE(second.run.isReleased) << "when the key goes up";
    Press(release, KeyEvent::Release);
    EXPECT_TRUE(second.run.isReleased);
    EXPECT_FALSE(first.run.isReleased);
}

TEST_F(CueStepsTest, PassNoCueOverWhereTheOneOnStageWasDeleted) {
    CueListClass& list = *cueListPool->CreateList("Play");
    session().currentCueList = list.handle;
    for (const bool carriesOn : {false, true}) {
        for (const auto& [key, number] : {std::pair(Key::StepBack, 2000), {Key::StepForward, 4000}}) {
            // Puts cue 3000 back after the previous round deleted it; it is the cue at index 2.
            // From the gap, back must land on 2000 and forward on 4000.
            for (const int cue : {1000, 2000, 3000, 4000, 5000}) list.FindOrCreateItem(cue);
            list.FindItemByNumber(3000)->Goto(0, 0);
            Pass(1s);
            list.DeleteCue(nullptr, 2, carriesOn);
            Press(key);
            Pass(1s);
            EXPECT_EQ(list.GetCurrentItem()->number, number) << carriesOn;
        }
    }
}
