/*
 * Puts values into the programmer by hand, by capture or by encoder, and follows them against
 * running cues until they are released, cleared or pushed from blind. A manual fade holds the
 * value together with its marks and times, while the selection belongs to the fixture and can
 * outlive that fade. Most checks read finalValue, so a change needs a tick before it shows. The
 * first group uses fixtures without a library type; the second has a type, which brings ranges,
 * units and attributes that belong together.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "library/LibrarySupport.h"
#include "values/AttributeCounts.h"
#include "values/Programmer.h"
#include "values/ValuesSupport.h"

namespace {
using testing::ElementsAre;

struct ProgrammerTest : testing::Test, RunningShow {
    FixtureClass& first = Patch(1);
    FixtureClass& second = Patch(2);
    AttributeClass& intensity = *first.GetIntensityAttribute();
    AttributeClass& pan = *first.AddAttribute(panId);
    AttributeClass& tilt = *first.AddAttribute(tiltId);

    // Clearing goes by the family that was touched last, so a value set by hand has to leave its
    // family and attribute in the programmer too.
    void Touch(AttributeClass& attribute, std::int32_t value) {
        SetByHand(attribute, value);
        session.GetProgrammer().lastFamily = attribute.family;
        session.GetProgrammer().lastAttribute = attribute.handle;
    }
    std::vector<std::int32_t> Output() { return {intensity.finalValue, pan.finalValue, tilt.finalValue}; }
};
}  // namespace

TEST_F(ProgrammerTest, SelectsInOrder) {
    EXPECT_TRUE(second.Select(liveBuffer));
    EXPECT_TRUE(first.Select(liveBuffer));
    EXPECT_FALSE(first.Select(liveBuffer));
    // Selecting a second time reports no change. The order therefore still comes from the first
    // time, with 2 before 1.
    EXPECT_GT(first.selectOrder, second.selectOrder);
    EXPECT_EQ(session.live.lastFixture, 1u);
    Patch(5).Select(liveBuffer);
    EXPECT_EQ(FormatSelectionAsText(liveBuffer), "1/2+5");
    EXPECT_FALSE(first.TestSelectFlags(session.handle, ValueFlag::Selected)) << "blind has its own selection";

    RunCue(intensity, 50000);
    Tick();
    EXPECT_EQ(intensity.finalValue, 50000) << "a mark is no value";
    // Both fades must exist here, as the results are used without a check: one from the cue, one
    // that carries the mark of the selection.
    for (const Handle source : {cueList, manualSource})
        intensity.RemoveFade(*intensity.FindFade(liveBuffer, source), false);
    EXPECT_TRUE(first.TestSelectFlags(liveBuffer, ValueFlag::Selected)) << "and stays with the fixture";
    EXPECT_TRUE(first.Deselect(liveBuffer));
    EXPECT_FALSE(first.Deselect(liveBuffer));
    Tick(3);
    // Once the fixture is deselected nothing needs a fade any more, and a few ticks later the list
    // is empty.
    EXPECT_EQ(intensity.firstFade, nullptr);
}

TEST_F(ProgrammerTest, ClearsStageByStageAndBringsItBack) {
    first.Select(liveBuffer);
    Touch(pan, 30000);
    Touch(tilt, 20000);
    // Intensity comes last on purpose, so it is the family that the first clearing takes.
    Touch(intensity, 80000);
    Tick();
    ASSERT_THAT(Output(), ElementsAre(80000, 30000, 20000));
    ClearProgrammer(session);
    Tick();
    EXPECT_THAT(Output(), ElementsAre(0, 30000, 20000)) << "the family that was touched last";
    EXPECT_TRUE(first.TestSelectFlags(liveBuffer, ValueFlag::Selected));
    session.highlightMode = SessionState::HighlightMode::Highlight;
    // The second stage takes what the selected fixture still holds and the selection itself. It
    // also ends the highlight and remembers the selection as text.
    ClearProgrammer(session);
    Tick();
    EXPECT_THAT(Output(), ElementsAre(0, 0, 0)) << "the selection, with what it still has";
    EXPECT_EQ(CountFixturesWithSelectFlags(liveBuffer, ValueFlag::Selected), 0);
    EXPECT_EQ(session.highlightMode, SessionState::HighlightMode::Off);
    EXPECT_THAT(session.recentSelections, ElementsAre("1"));

    // Each call undoes one clearing, the latest first: pan and tilt return with the selection, and
    // the next call brings the intensity.
    RestoreClearedProgrammer(session);
    Tick();
    EXPECT_THAT(Output(), ElementsAre(0, 30000, 20000));
    EXPECT_TRUE(first.TestSelectFlags(liveBuffer, ValueFlag::Selected));
    RestoreClearedProgrammer(session);
    Tick();
    EXPECT_THAT(Output(), ElementsAre(80000, 30000, 20000));

    // With nothing selected, all that is held goes at once.
    first.Deselect(liveBuffer);
    ClearProgrammer(session);
    Tick();
    EXPECT_THAT(Output(), ElementsAre(0, 0, 0));
    EXPECT_EQ(CountAttributes(ValueFlag::Selected | ValueFlag::Held | ValueFlag::Changed), 0);
    EXPECT_EQ(fadePool->size(), 0);
}

TEST_F(ProgrammerTest, ValuesGoInTheirOwnTime) {
    RunCue(intensity, 20000);
    first.Select(liveBuffer);
    Touch(intensity, 80000);
    Tick();
    session.manualFadeMs = 1100;
    ClearProgrammer(session);
    // 25 ticks are half of the 1100 ms, and half way from 80000 back to the 20000 of the cue is
    // 50000.
    Tick(25);
    EXPECT_EQ(intensity.finalValue, 50000);
    Tick(30);
    EXPECT_EQ(intensity.finalValue, 20000);
    EXPECT_TRUE(first.TestSelectFlags(liveBuffer, ValueFlag::Selected));
}

TEST_F(ProgrammerTest, HoldsPanAndTiltTogether) {
    RunCue(pan, 30000);
    RunCue(tilt, 20000);
    Tick();
    // Capturing pan takes tilt along, so both keep their values after the cue list is gone. The
    // second argument decides whether the value counts as changed, and that mark passes to the
    // partner as well.
    pan.CaptureValue(liveBuffer, false, &session, false);
    RemoveCueListState(cueList);
    Tick(2);
    EXPECT_THAT(Output(), ElementsAre(0, 30000, 20000)) << "whatever becomes of the cues";
    EXPECT_FALSE(tilt.TestManualFadeFlags(liveBuffer, ValueFlag::Changed));
    tilt.CaptureValue(liveBuffer, true, &session, false);
    EXPECT_TRUE(pan.TestManualFadeFlags(liveBuffer, ValueFlag::Changed));
}

TEST_F(ProgrammerTest, AValueThatIsOnlyHeldGivesWayToACue) {
    for (const bool doesOverride : {false, true}) {
        settings.console.cuesOverrideCaptured = doesOverride;
        SetByHand(intensity, 60000);
        first.Select(liveBuffer);
        // Captured without being marked as changed, pan gives way whatever the setting says. The
        // intensity was set by hand and yields to the cue if cuesOverrideCaptured is on.
        pan.CaptureValue(liveBuffer, false, &session, false);
        Tick();
        RunCue(intensity, 10000);
        RunCue(pan, 10000);
        Tick();
        EXPECT_THAT(Output(), ElementsAre(doesOverride ? 10000 : 60000, 10000, 0));
        EXPECT_TRUE(first.TestSelectFlags(liveBuffer, ValueFlag::Selected));
    }
}

TEST_F(ProgrammerTest, ACueLeadsOnFromTheValueThatItTakesOver) {
    settings.console.cuesOverrideCaptured = true;
    for (const bool isSelected : {false, true}) {
        if (isSelected) first.Select(liveBuffer);
        for (AttributeClass* attribute : {&intensity, &pan}) {
            RunCue(*attribute, 20000);
            Tick(2);
            // The sign differs so that pan has to cross zero. Half way to 100000 the intensity is
            // at 90000 and pan at 10000; starting from the old cue, both would be at 60000.
            const std::int32_t byHand = attribute == &pan ? -80000 : 80000;
            SetByHand(*attribute, byHand);
            Tick(2);
            RunCue(*attribute, 100000, 2200);
            Tick(50);
            EXPECT_EQ(attribute->finalValue, (byHand + 100000) / 2);
        }
    }
}

TEST_F(ProgrammerTest, AReleasedPositionFollowsTheCueAcrossZero) {
    RunCue(pan, 50000);
    SetByHand(pan, 10000);
    Tick(2);
    pan.ReleaseManualValue(liveBuffer, 2200, 0, true);
    Tick(10);
    // The release began towards 50000 and the cue now turns it round. After 95 of the 100 ticks it
    // has to be close to the new target, which shows that the release follows the cue and not the
    // value it first aimed at.
    RunCue(pan, -50000);
    Tick(85);
    EXPECT_LT(pan.finalValue, -40000) << "no jump is left for the end";
}

TEST_F(ProgrammerTest, EncodersStepAndStopAtTheEnds) {
    struct {
        std::int32_t from;
        ValueAdjustment adjustment;
        std::int32_t to;
    } const cases[] = {
        {99500, {.steps = 1}, 100000},
        {500, {.steps = -1}, 0},
        {50000, {.steps = 2}, 52000},
        {0, {.steps = 255, .isFine = true}, 100000},
        {50000, {.value = 20000}, 20000},
        {50000, {.value = 20000, .how = ValueAdjustment::How::Relative}, 70000},
        {50000, {.value = 20000, .how = ValueAdjustment::How::Proportional}, 10000},
        {50000, {.value = 200000}, 100000},
    };
    for (const auto& c : cases) {
        SetByHand(intensity, c.from);
        Tick();
        EXPECT_EQ(intensity.AdjustValue(session, liveBuffer, c.adjustment), c.to);
        Tick();
        EXPECT_EQ(intensity.finalValue, c.to);
    }
    SetByHand(intensity, 50000);
    // There is no tick between the turns, so each has to build on the value just set and not on
    // the one last shown, or the result would be 51000.
    for (int turn = 0; turn < 3; ++turn) intensity.AdjustValue(session, liveBuffer, {.steps = 1});
    Tick();
    EXPECT_EQ(intensity.finalValue, 53000) << "every turn of a tick counts";
    EXPECT_EQ(session.live.lastAttribute, intensity.handle);
    EXPECT_EQ(pan.AdjustValue(session, liveBuffer, {.steps = 1}), 0) << "without a type nobody knows its range";
}

TEST_F(ProgrammerTest, BlindValuesComeToTheStageWhenPushed) {
    session.currentBuffer = blindBuffer;
    SetByHand(intensity, 60000);
    // The value moves rather than being copied: it fades in on stage and is gone from blind. That
    // is why the second push finds nothing and takes the live value away.
    intensity.PushBufferValueLive(1100);
    Tick(25);
    EXPECT_EQ(intensity.finalValue, 30000);
    EXPECT_FALSE(intensity.GetBufferValue(session.handle));
    intensity.PushBufferValueLive(0);
    Tick();
    EXPECT_EQ(intensity.finalValue, 0) << "with nothing blind the value goes";
}

TEST_F(ProgrammerTest, TakesBackTheLastChange) {
    SetByHand(intensity, 60000);
    Tick(2);
    SetByHand(intensity, 20000);
    Tick(2);
    // Restoring swaps the value with the one before it, so doing it again brings the later one
    // back.
    for (const std::int32_t value : {60000, 20000, 60000}) {
        intensity.RestorePreManualValue(liveBuffer);
        Tick(2);
        EXPECT_EQ(intensity.finalValue, value);
    }
}

TEST_F(ProgrammerTest, ValuesCarryTheirOwnTimes) {
    first.Select(liveBuffer);
    // Setting only a delay turns the missing time into 0, while -1 stands for no timing at all.
    intensity.SetManualTiming(session, {.delayMs = 500});
    const FadeClass& manual = *intensity.FindFade(liveBuffer, manualSource);
    EXPECT_EQ(manual.valueTimeMs, 0) << "cues keep both or none";
    // Relative adds to what is there: 500 and 250 make 750, and the time goes from 0 to 1000.
    intensity.SetManualTiming(session, {.delayMs = 250, .timeMs = 1000, .how = ValueAdjustment::How::Relative});
    EXPECT_EQ(manual.valueDelayMs, 750);
    EXPECT_EQ(manual.valueTimeMs, 1000);
    // Here the number is a share, with 100000 as the whole, so 50000 halves the 1000 ms.
    intensity.SetManualTiming(session, {.timeMs = 50000, .how = ValueAdjustment::How::Proportional});
    EXPECT_EQ(manual.valueTimeMs, 500);
    // Resetting the time drops the delay with it.
    intensity.SetManualTiming(session, {.timeMs = ManualTiming::reset});
    EXPECT_EQ(manual.valueDelayMs, -1);

    intensity.SetManualTiming(session, {.timeMs = 2000});
    intensity.RemoveFade(*intensity.FindFade(liveBuffer, manualSource), false);
    // The fade is looked up again, because the one that manual refers to was just handed to
    // RemoveFade.
    EXPECT_EQ(intensity.FindFade(liveBuffer, manualSource)->valueTimeMs, -1) << "only the selection stays";
}

TEST_F(ProgrammerTest, LampsStayAsTheyAreWhenTheirTimesAreSet) {
    first.Select(liveBuffer);
    RunCue(intensity, 80000);
    Tick(2);
    EXPECT_EQ(intensity.GetTargetValue(liveBuffer), 80000);
    // Giving times to a lamp that follows a cue must not move it, so it stays at the 80000 that
    // the cue gives.
    intensity.SetManualTiming(session, {.timeMs = 1000});
    Tick(2);
    EXPECT_EQ(intensity.finalValue, 80000);

    SetByHand(intensity, 20000);
    Tick(2);
    intensity.ReleaseManualValue(liveBuffer, 2200, 0, true);
    Tick(50);
    // The way back from 20000 to 80000 is half done here. The new timing holds the lamp near
    // 50000; without that, the remaining ticks would have been enough to reach 80000.
    intensity.SetManualTiming(session, {.timeMs = 1000});
    Tick(60);
    EXPECT_NEAR(intensity.finalValue, 50000, 1000) << "also when they were on their way back";
}

namespace {
/// A moving light of a known type.
struct TypedProgrammerTest : testing::Test, RunningShow {
    const TestLibrary library{spotType + "6 Red\n7 Green\n8 Blue\n"};
    FixtureClass& spot = Patch(1);

    TypedProgrammerTest() {
        // The type reaches the attributes when the assignments are rebuilt, so the handle has to
        // be set first.
        spot.libraryType = Handle(0x1B000005);
        fixturePool->RebuildLibraryAssignments();
        Tick(3);
    }
    std::int32_t Adjust(std::uint32_t id, const ValueAdjustment& adjustment) {
        AttributeClass& attribute = *spot.GetAttribute(id);
        attribute.AdjustValue(session, liveBuffer, adjustment);
        Tick();
        return attribute.finalValue;
    }
    bool IsHeld(std::uint32_t id) const {
        return spot.GetAttribute(id)->TestManualFadeFlags(liveBuffer, ValueFlag::Held);
    }
};
}  // namespace

TEST_F(TypedProgrammerTest, EncodersStayInsideTheRangeOfTheType) {
    // The zoom runs from 30000 to 50000 and starts at its lower end, so five steps of 1000 lead to
    // 35000.
    EXPECT_EQ(Adjust(zoomId, {.steps = 5}), 35000);
    EXPECT_EQ(Adjust(zoomId, {.steps = 100}), 50000);
    EXPECT_EQ(Adjust(zoomId, {.steps = -100}), 30000);
    EXPECT_EQ(Adjust(panId, {.value = 400000}), 270000);
    EXPECT_EQ(Adjust(30, {.steps = 1}), 2000) << "the next mode of a switch";
}

TEST_F(TypedProgrammerTest, AValueBringsWhatBelongsToIt) {
    // Pan brings tilt and one colour brings the others, but zoom and intensity stay free.
    Adjust(panId, {.value = 30000});
    EXPECT_TRUE(IsHeld(tiltId));
    EXPECT_FALSE(IsHeld(zoomId));
    Adjust(firstColorId, {.steps = 5});
    EXPECT_TRUE(IsHeld(lastColorId));
    EXPECT_FALSE(IsHeld(intensityId));
}

TEST_F(TypedProgrammerTest, ValuesReadInTheUnitsOfTheirType) {
    EXPECT_EQ(spot.GetAttribute(zoomId)->GetBufferValueText(liveBuffer), "30°");
}

TEST_F(TypedProgrammerTest, TheLampGetsBackFromTheDarkBeforeItLights) {
    AttributeClass& pan = *spot.GetAttribute(panId);
    RunCue(pan, 10000);
    Tick(2);
    items.mark = 90000;
    items.valueBefore = 10000;
    // This cue value stands for one that is still to come. While the lamp is dark it moves ahead
    // to the mark at 90000, and valueBefore is what it must return to if light is wanted now.
    RunCue(pan, valueOfLaterCue);
    Tick(2);
    ASSERT_EQ(pan.finalValue, 90000);
    SetByHand(*spot.GetIntensityAttribute(), 100000);
    // The light waits for the pan to travel back from 90000 to 10000. It is still out after 900 ms
    // and fully on after 1100 ms.
    Wait(900ms);
    EXPECT_EQ(spot.GetIntensityAttribute()->finalValue, 0);
    Wait(200ms);
    EXPECT_EQ(spot.GetIntensityAttribute()->finalValue, 100000);
    EXPECT_EQ(pan.finalValue, 10000);
}
