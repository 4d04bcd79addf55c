/*
 * Checks the encoder view of the Control tab: setting levels, fanning, picking wheel values from a
 * list, and setting fade times per family. The tests turn encoders or press their keys, then
 * compare stage levels, wheel names, encoder labels or the programmer's times. Encoders keep
 * working after a change to the Select tab, so what a turn does depends on the tool opened last as
 * well as on the selection.
 */
#include "bramble_ui/facade/FamilyTimeApi.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/PatchApi.h"
#include "bramble_ui/panels/ProgrammingScreen.h"
#include "bramble_ui/panels/manual/PanelManual_EncoderValueList.h"

using testing::ElementsAre;

namespace {
class EncoderView : public ProgrammingScreen {
  protected:
    static void Open(const QString& family, const QString& tool) {
        TouchTab(Tab::Control);
        TouchSubItem(family);
        TouchTool(tool);
    }
    static bool IsListOpen() { return !Items<PanelManual_EncoderValueList>().isEmpty(); }
    // Returns one fade time in milliseconds per light, counted from light 1. A light without a
    // time of its own gives -1, which is how the tests recognise that the cue's time applies.
    static std::vector<int> FadeTimes(int lights) {
        std::vector<int> times;
        for (int light = 0; light < lights; ++light) {
            times.push_back(
                FamilyTimeApi::programmerTimes(light, Family::intensity).value_or(FamilyTimes{0, -1}).fadeMs);
        }
        return times;
    }
};

TEST_F(EncoderView, AnEncoderSetsFansAndTogglesTheSelection) {
    Select({0, 1, 2});
    Open("Intensity", "Wheels");
    Turn(0, 40);
    EXPECT_THAT(Stage(), ElementsAre(40, 40, 40));
    Screenshot("encoders-intensity");
    // With Fan Right on, a turn shifts the lights by different amounts, so the first and the third
    // part. The second touch switches fanning off again, and no page override may remain.
    Touch("Fan Right");
    Turn(0, 20);
    const std::vector<int> fanned = Stage();
    EXPECT_NE(fanned[0], fanned[2]);
    Touch("Fan Right");
    EXPECT_FALSE(ProgrammerApi::encoderPageOverride());

    // A turn of -100 takes the fanned levels down to 0, so that the shifted key has to toggle the
    // selection from nothing to full.
    Turn(0, -100);
    Wait(1s);
    PressShifted(ConsoleKey::encoderA);
    EXPECT_THAT(Stage(), ElementsAre(100, 100, 100));
    EXPECT_FALSE(Find("Flip"));
}

TEST_F(EncoderView, AKeyListsTheValuesOfItsAttributeAndPicksOne) {
    Select({0});
    PatchApi::setSelectedFixturesType(TypeNamed("Moving Spot", "16 bit"));
    Light(0, 100);
    Open("Shape", "Wheels");
    const auto gobo = [this] {
        Wait(1s);
        return FixtureApi::fixtureCells({0}).at(0).wheel;
    };
    // The key of encoder B opens the list. While it is open encoder C only moves the choice, so
    // the wheel is still empty, and the key of encoder C picks the value and closes the list.
    Press(ConsoleKey::encoderA + 1);
    ASSERT_TRUE(IsListOpen());
    Turn(2, 2);
    Screenshot("encoders-list");
    EXPECT_EQ(gobo(), "");
    Press(ConsoleKey::encoderA + 2);
    EXPECT_FALSE(IsListOpen());
    const QString picked = gobo();
    EXPECT_NE(picked, "");

    // The list is left open on purpose when the tab changes. Encoder B must then turn the wheel
    // directly and not a list that is no longer shown.
    Press(ConsoleKey::encoderA + 1);
    TouchTab(Tab::Select);
    Turn(1, 1);
    EXPECT_NE(gobo(), picked) << "the list has gone with its view, and the encoder works on under the grid";
}

TEST_F(EncoderView, AMovingLightHasAllItsFamiliesOnTheEncoders) {
    Select({0});
    PatchApi::setSelectedFixturesType(TypeNamed("Moving Spot", "16 bit"));
    Light(0, 100);
    Open("Position", "Wheels");
    const QPoint before = FixtureApi::fixturePosition(0).value();
    for (int encoder = 0; encoder < consoleEncoderCount; ++encoder) Turn(encoder, 10);
    Wait(2s);
    EXPECT_NE(FixtureApi::fixturePosition(0), before);
    EXPECT_TRUE(Find("Flip"));
    Screenshot("encoders-position");
    // The first press of the key goes to the shape attributes, the second to their next bank. The
    // labels are copied in between, because the display is overwritten.
    Press(ConsoleKey::shape);
    const QStringList firstBank = consoleDisplay->encoderLabels;
    Screenshot("encoders-shape");
    Press(ConsoleKey::shape);
    EXPECT_NE(consoleDisplay->encoderLabels, firstBank);
}

TEST_F(EncoderView, TimesAreSpreadOverTheSelectionAndRecorded) {
    Select({0, 1, 2, 3});
    ProgrammerApi::setSelectedIntensity(100, 0);
    Wait(1s);
    Open("Intensity", "Time");
    // Times start from 5 seconds and a step is one second. The first turn reveals the value and
    // sets nothing; four steps down then make 1000 ms for the selection.
    Turn(2, 1);
    EXPECT_THAT(FadeTimes(2), ElementsAre(-1, -1)) << "the first turn only shows the cue's times";
    Turn(2, -4);
    EXPECT_THAT(FadeTimes(4), ElementsAre(1000, 1000, 1000, 1000));
    Touch("Use Cue Time");
    EXPECT_THAT(FadeTimes(2), ElementsAre(-1, -1));

    Touch("Fan Time");
    Turn(2, 1);
    Turn(2, -4);
    // The low end of the fan goes down to 0 while the high end is at 1000. Four lights have three
    // gaps, and 1000 / 3 is cut to 333, so the last light gets 3 x 333 = 999.
    Turn(3, -99);
    Screenshot("family-time");
    for (const int percent : {90, 100}) ProgrammerApi::setSelectedIntensity(percent, 0);
    EXPECT_THAT(FadeTimes(4), ElementsAre(0, 333, 666, 999)) << "another level keeps them";
    // The field is a bit mask by family; an equal comparison also shows that no other family got a
    // time.
    EXPECT_EQ(FixtureApi::fixtureCells({3})[0].timedFamilies, 1 << Family::intensity);
    Run("KX.UIMacro('{record}{cue}1{enter}')");
    ReleaseAll();
    Press(ConsoleKey::leftGo);
    // Half a second into the cue the lights with 0 and 333 ms have arrived, and the one with 666
    // ms is still on its way. The times must have been recorded with the cue, since the programmer
    // was released.
    EXPECT_THAT(Stage(500ms), ElementsAre(100, 100, testing::Lt(100)));
    EXPECT_THAT(FadeTimes(4), ElementsAre(0, 333, 666, 999));
}

TEST_F(EncoderView, TimesAreAlsoSetFromTheGridForWhateverIsSelectedThere) {
    Select({0});
    Open("Intensity", "Time");
    TouchTab(Tab::Select);
    // Each newly selected light needs its own revealing turn first. From 5 seconds, light 2 goes
    // one step down to 4000 and light 3 two steps to 3000, while light 1, never turned for, stays
    // at -1.
    for (const int fixture : {1, 2}) {
        Select({fixture});
        ProgrammerApi::setSelectedIntensity(100, 0);
        Wait(1s);
        Turn(2, 1);
        Turn(2, -fixture);
    }
    EXPECT_THAT(FadeTimes(3), ElementsAre(-1, 4000, 3000));
}

TEST_F(EncoderView, AShapeFadeTimeIsShownAlsoWhereTheFirstAttributeCanOnlyJump) {
    Select({0});
    PatchApi::setSelectedFixturesType(TypeNamed("Moving Spot", "16 bit"));
    Light(0, 100);
    Open("Shape", "Time");
    // The first turn reveals 5 seconds and two steps up make 7000 ms.
    Turn(2, 1);
    Turn(2, 2);
    EXPECT_EQ(FamilyTimeApi::programmerTimes(0, Family::shape)->fadeMs, 7000);
}
}  // namespace
