/*
 * Exercises keys that act at once or rewrite the command line: fixture stepping, blackout, staged
 * clearing, palette choice and recording. Within a test, later expectations depend on the state
 * that earlier presses left. Results show in the line's text, the selection, the grand masters,
 * the held values or the codes queued for the screen.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "programming/Console.h"

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {
TEST(OwnKeys, StepThroughFixturesAndOutputs) {
    const Console console(5);
    console.Press(Key::Next);
    console.Press(Key::Next);
    EXPECT_EQ(console.text() + console.selection(), "<2>2");
    console.Type("+");
    // The steps go on from 2 by way of 3 to 4 and change only the number after the +, so the 2
    // stays.
    console.Press(Key::Next);
    console.Press(Key::Next);
    EXPECT_EQ(console.text() + " " + console.selection(), "<2+4> 2+4");
    console.Type("Enter");
    console.Press(Key::Previous);
    EXPECT_EQ(console.selection(), "3");
    console.Type("Enter 1 Enter");
    console.Press(Key::Previous);
    EXPECT_EQ(console.selection(), "5") << "round the end of the list";

    console.line().Clear();
    console.session().state.currentBuffer = outputPatchMode;
    console.Type("12");
    // In the output patch the step does not replace the number: 12 stays and 13 joins it.
    console.Press(Key::Next);
    EXPECT_EQ(console.text(), "Output 1.12(12) + 13");
}

TEST(OwnKeys, TakeTheStageToBlack) {
    Console console;
    console.settings.grandMasters[1].blackoutMode = GrandMaster::blackToggled;
    constexpr Key blackoutB = Key::BlackoutA + 1;
    const auto press = [&](Key key) {
        console.Press(key);
        // The comparison serves as the index: false is 0 for A, true is 1 for B. The pair returned
        // tells whether the stage was dark while the key was down and after it went up.
        const bool isDark = console.settings.grandMasters[key == blackoutB].isBlackout;
        console.Press(key, KeyEvent::Release);
        return std::pair(isDark, console.settings.grandMasters[key == blackoutB].isBlackout);
    };
    EXPECT_EQ(press(Key::BlackoutA), std::pair(true, false));
    EXPECT_EQ(press(blackoutB), std::pair(true, true));
    EXPECT_EQ(press(blackoutB), std::pair(false, false));
}

TEST(OwnKeys, ClearTheProgrammerStageByStage) {
    const Console console;
    console.Type("1 Thru 5 Enter");
    AttributeClass& intensity = *fixturePool->GetFixture(3)->GetIntensityAttribute();
    const auto hold = [&] { intensity.CaptureValue(liveBuffer, true, &console.session().state, true); };
    const auto isHeld = [&] { return intensity.TestManualFadeFlags(liveBuffer, ValueFlag::Held); };
    hold();
    console.Type("At");
    console.Press(0x14300045);
    EXPECT_FALSE(isHeld()) << "the intensities that the line is about";
    EXPECT_EQ(console.selection(), "1/5");
    // The key before let the value go, so it is captured again; otherwise the next check could not
    // tell whether ClearValues left it alone.
    hold();
    console.Press(Key::ClearValues);
    EXPECT_TRUE(isHeld()) << "the key needs a command before it";
    console.Type("Undo Undo Undo");
    EXPECT_EQ(console.text(), "Release*");
    EXPECT_FALSE(isHeld());
    EXPECT_EQ(console.selection(), "");
    console.Press(Key::Redo);
    EXPECT_EQ(console.text(), "Undo Release *");
    EXPECT_EQ(console.selection(), "1/5") << "the last stage comes back";
    console.session().isShiftHeld = true;
    // With Shift held, Undo goes back past the release, so the captured value returns.
    console.Type("Undo Undo");
    EXPECT_TRUE(isHeld());
}

TEST(OwnKeys, LetTheScreenChooseWhatFollowsAt) {
    const Console console;
    LookPageClass& colours = *lookPagePool->CreateList("Colours");
    colours.filter = 4;
    for (const Key key : {Key::Look, Key::Cue}) {
        console.line().Clear();
        console.Type("5 At");
        console.Press(key);
        EXPECT_EQ(console.text(), "5*") << "the At goes again";
    }
    EXPECT_THAT(console.session().TakeKeys(), ElementsAre(0x143000A2, 0x143000A6));
    console.Type("5 At");
    console.Press(Key::Color);
    EXPECT_EQ(console.text(), "5 At Colours ");
    console.line().Clear();
    console.Type("5 At");
    console.Press(Key::Gobo);
    EXPECT_EQ(console.text(), "5*") << "there are no gobo palettes";
}

TEST(OwnKeys, RecordOnScreenOrOnTheLine) {
    const Console console;
    HeldClock clock;
    console.session().isShiftHeld = true;
    console.Press(Key::Record);
    clock.Advance(499ms);
    console.Press(Key::Record);
    // The second press came 499 ms after the first and counted as a double press, queued as press
    // and release of 0x14120021. A gap of exactly 500 ms starts afresh, so the third press gives
    // 0x147000CB again.
    clock.Advance(500ms);
    console.Press(Key::Record);
    EXPECT_THAT(console.session().TakeKeys(), ElementsAre(0x147000CB, 0x14520021, 0x14920021, 0x147000CB))
        << "twice at once it updates";
    console.Press(Key::Update);
    EXPECT_THAT(console.session().TakeKeys(), ElementsAre(0x14520021, 0x14920021));
    console.session().isShiftHeld = false;
    console.Press(Key::Update);
    EXPECT_EQ(console.line().GetFirstTokenId(), TokenId::Update);
}
}  // namespace
