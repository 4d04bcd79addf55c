/*
 * Opens pop-ups over the tabs and checks which panel gets the keys, encoder turns and touches, and
 * what is left once pop-ups close. A test acts through the console or the screen and compares what
 * the probe panels heard with an exact list, so a panel that hears too much fails it as well.
 * Stacking and closing come first, then the lock panel, then the lamps.
 */
#include "ProbedScreen.h"

using testing::ElementsAre;
using enum PanelId;

namespace {
class TabPopups : public ProbedScreen {};
}  // namespace

TEST_F(TabPopups, TheTopOneGetsEverythingAndTheShowGoesOn) {
    Open(PanelId::Setup);
    Open(Calibrate);
    EXPECT_EQ(Pressing(ConsoleKey::record), Pressed(Calibrate, ConsoleKey::record));
    EXPECT_THAT(During([] { Turn(0, 3); }), ElementsAre(Heard{Calibrate, "turn", 3}));
    constexpr ConsoleKeyCode go = ConsoleKey::leftGo;
    // Playback hears the press although a pop-up is open, but the release reaches the pop-up
    // alone.
    EXPECT_THAT(Pressing(go), ElementsAre(Heard{Calibrate, "down", go}, Heard{MixedPlayback, "down", go},
                                          Heard{Calibrate, "up", go}));
    const int refreshes = Panel<Probe>(FixtureGrid)->refreshes;
    Panel(Calibrate)->mainRegion()->hide();  // a pop-up that one can see through
    Panel(PanelId::Setup)->mainRegion()->hide();
    TouchTab(Tab::Play);
    EXPECT_EQ(Screen().currentTab(), Tab::Select);
    EXPECT_EQ(Panel<Probe>(FixtureGrid)->refreshes, refreshes);

    // Opening a panel that is already open raises it above the others: Setup moves to 1001 and
    // Calibrate drops to 1000.
    Open(PanelId::Setup);
    EXPECT_EQ(Panel(PanelId::Setup)->zValue(), 1001);
    EXPECT_EQ(Panel(Calibrate)->zValue(), 1000);
}

TEST_F(TabPopups, EachClosesItselfAndNoOther) {
    for (const PanelId id : {PanelId::Setup, Calibrate, UserTest}) Open(id);
    // The second round closes a panel that has already gone, which must not touch its neighbours.
    for (int again = 0; again < 2; ++again) Screen().closePopup(Panel(Calibrate));
    EXPECT_THAT(Items<Probe>(), ElementsAre(Panel(UserTest), Panel(PanelId::Setup), Panel(FixtureGrid)));

    Open(RoomCombine);
    Open(Power);
    Screen().closePopupAndAbove(Panel(RoomCombine));
    EXPECT_TRUE(IsOnTop(UserTest));
    Screen().closePopupAndAbove(Panel(PanelId::Setup));

    Press(ConsoleKey::power);
    EXPECT_FALSE(Panel<Probe>(FixtureGrid)->isActive);
    Screen().closePopup(Panel(Power));
    EXPECT_TRUE(Panel<Probe>(FixtureGrid)->isActive);
    TouchTab(Tab::Play);
    EXPECT_EQ(Screen().currentTab(), Tab::Play);
}

TEST_F(TabPopups, ALockedConsolePlaysNothingWhateverLiesAboveTheLock) {
    Open(Power);
    Screen().displayLockPanel();
    EXPECT_FALSE(Panel(Power)->isVisible());
    EXPECT_EQ(Pressing(ConsoleKey::leftGo), Pressed(Lock, ConsoleKey::leftGo));
    Screen().displayRoomCombinePanel();
    EXPECT_EQ(Pressing(ConsoleKey::rightBack), Pressed(RoomCombine, ConsoleKey::rightBack));

    Screen().dismissLockPanel("wrong");
    EXPECT_TRUE(Screen().isPopupOpen(Panel(Lock)));
    Screen().dismissLockPanel("");
    // The lock goes from beneath RoomCombine, which stays open on top.
    EXPECT_FALSE(Screen().isPopupOpen(Panel(Lock)));
    EXPECT_TRUE(IsOnTop(RoomCombine));

    SetSetting("WallStationModeActive", 1);
    Restart();
    EXPECT_TRUE(IsOnTop(Lock));
}

TEST_F(TabPopups, LeaveTheKeysLitForTheTab) {
    SelectionApi::selectGroup(GroupId::all);
    Refresh();
    Open(Lock);
    // With all lamps dark, whatever is lit afterwards was lit again by the closing.
    consoleDisplay->clearAllLeds();
    Screen().closePopup(Panel(Lock));
    EXPECT_EQ(Lamp(ConsoleKey::intensity).ledColor(), theme().intensityColor);
    EXPECT_EQ(Lamp(ConsoleKey::leftShift).ledColor(), theme().ledBlue);
}
