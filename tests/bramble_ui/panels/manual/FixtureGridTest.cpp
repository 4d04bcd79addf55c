/*
 * Checks the grid of lights on the Select tab: selecting by touch and range, faders and bump keys
 * that act on single lights, paging and zoom, the filter, the information view and the full
 * release. The tests act on the cells and side buttons and read back the selection, the lights on
 * the page or the stage levels. Faders hold state of their own: where a fader stands in relation
 * to its light decides whether a move counts, so the order of moves is part of what is tested.
 */
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/panels/ProgrammingScreen.h"
#include "bramble_ui/panels/manual/PanelManual_FixtureGrid.h"
#include "bramble_ui/screen/SideButtons.h"
#include "bramble_ui/widgets/GraphicsItemFixtureState.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/rooms/MemoryControl.h"
#include "surfaces/hardware/HardwareInterface.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
class FixtureGrid : public ProgrammingScreen {
  protected:
    // Looks the panel up on each call, so a test can go on using it after Restart.
    static PanelManual_FixtureGrid& Grid() { return *Panel<PanelManual_FixtureGrid>(PanelId::FixtureGrid); }
    // Takes the number of a light from 1; the cells' ids count up from firstId.
    static void TouchLight(int number) { Touch(GraphicsItemFixtureState::firstId + number - 1); }
    static void ShiftTouchLight(int number) {
        KeyDown(ConsoleKey::leftShift);
        TouchLight(number);
        KeyUp(ConsoleKey::leftShift);
    }
    // Turns indexes into light numbers and sorts them. The order of selection is lost, so these
    // tests check which lights are selected, not in what order.
    static QList<int> Numbers(QList<int> fixtures) {
        for (int& each : fixtures) ++each;
        std::ranges::sort(fixtures);
        return fixtures;
    }
    static QList<int> Selected() { return Numbers(SelectionApi::selectedFixtures()); }
    // Gives only the lights that have a cell on the current page. They are sorted, so value(0) is
    // the lowest number and tells which page is shown; on an empty page it is 0.
    static QList<int> Shown() {
        QList<int> fixtures;
        for (const auto* cell : Items<GraphicsItemFixtureState>()) fixtures += cell->fixture().fixture;
        return Numbers(fixtures);
    }
    static void TouchSideButton(char16_t button) { Touch(QString(QChar(button))); }
    static QString Report() { return Items<QGraphicsTextItem>(&Grid()).at(0)->toPlainText(); }
};

TEST_F(FixtureGrid, TouchesAndRangesSelectAndTheWheelSetsTheLevel) {
    ShiftTouchLight(9);
    EXPECT_THAT(Selected(), ElementsAre()) << "a range needs a beginning";
    TouchLight(2);
    ShiftTouchLight(5);
    EXPECT_THAT(Selected(), ElementsAre(2, 3, 4, 5));
    // Light 5 is already selected, so this touch takes it out and begins a range that removes. The
    // shifted touch on 4 then takes 4 out as well and leaves 2 and 3.
    TouchLight(5);
    ShiftTouchLight(4);
    EXPECT_THAT(Selected(), ElementsAre(2, 3));

    Touch("FULL");
    EXPECT_THAT(Stage(), ElementsAre(0, 100, 100));
    Screenshot("grid");
    TouchLight(1);
    EXPECT_THAT(Selected(), ElementsAre(1)) << "after a change a touch begins anew";
    // Setting a level ends the selection for the next plain touch, but a shifted touch still
    // counts from light 1.
    Touch("FULL");
    ShiftTouchLight(3);
    EXPECT_THAT(Selected(), ElementsAre(1, 2, 3)) << "and a range takes its beginning along";
}

TEST_F(FixtureGrid, AFaderPicksItsLightUpAndABumpEndsOnAnyPage) {
    Light(0, 50);
    // The fader has to pass the light's level of 50 before it takes hold. At 30 it has not, on the
    // way to 60 it does, and from then on the light follows it down to 20.
    MoveFader(ConsoleFader::memory1, 30);
    EXPECT_EQ(Stage()[0], 50);
    MoveFader(ConsoleFader::memory1, 60);
    MoveFader(ConsoleFader::memory1, 20);
    EXPECT_EQ(Stage()[0], 20);

    KeyDown(ConsoleKey::bump1 + 1);
    EXPECT_EQ(Stage()[1], 100);
    // The page is changed while the bump key is held. A page holds 40 lights, so the same key now
    // stands for light 42, yet letting go must end the flash of light 2.
    Grid().pageForward(1);
    ASSERT_EQ(Shown().value(0), 41);
    KeyUp(ConsoleKey::bump1 + 1);
    EXPECT_EQ(Stage()[1], 0);
}

TEST_F(FixtureGrid, AFaderThatWasMovedElsewhereHasToPickItsLightUpOnTheControlTabToo) {
    Light(0, 50);
    // Two ways in which the fader moves without its light: for another tab, and under a message
    // box. The second goes from about 81 to 20 and so passes 50 while the box is open, which must
    // not count as picking the light up.
    const std::function<void()> elsewhere[] = {
        [] {
            TouchTab(Tab::Play);
            MoveFader(ConsoleFader::memory1, 80);
            TouchTab(Tab::Control);
        },
        [this] {
            Run("KX.MessageBox('Interval', 'Ring the bell')");
            Wait(100ms);
            MoveFader(ConsoleFader::memory1, 20);
            Screen().closeTopPopup();
        },
    };
    for (const auto& move : elsewhere) {
        move();
        const int fader = consoleDisplay->faderValue(ConsoleFader::memory1);
        // faderValue counts in thousandths of a percent, so this is a move of one percent from
        // where the fader stands, for example from 80 to 81. It does not pass 50, so the light has
        // to stay.
        MoveFader(ConsoleFader::memory1, fader / 1000.0 + 1);
        EXPECT_EQ(Stage()[0], 50) << fader;
    }
}

TEST_F(FixtureGrid, AfterACrashARealFaderMovesNothingFromWhereItStands) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    hardwareInterface = std::make_unique<HardwareInterface>();
    for (const bool isTakenUp : {true, false}) {
        Restart();
        // The flag is set after the restart and before the first fader event, since it decides how
        // that event is taken. With it the fader must first reach the light at 50: 100 and 90 do
        // nothing, and 40 has passed it. Without it the light follows at once.
        MemoryControl::isTakenUp = isTakenUp;
        Light(0, 50);
        // Waiting for no time still lets pending events run, which these signals need before the
        // level is read.
        Wait(0ms);
        emit hardwareInterface->faderMoved(0, 100000);
        Wait(0ms);
        EXPECT_EQ(Stage()[0], isTakenUp ? 50 : 100);
        emit hardwareInterface->faderMoved(0, 90000);
        Wait(0ms);
        EXPECT_EQ(Stage()[0], isTakenUp ? 50 : 90);
        emit hardwareInterface->faderMoved(0, 40000);
        Wait(0ms);
        EXPECT_EQ(Stage()[0], 40) << "now it has reached the light";

        Run("API.ReleaseAll() API.SetLevel('3', '100%') KX.RecordCue('Playlist 1', 1, 0) API.ReleaseAll()");
        // The playlist fader is reported at 0 while the cue stands at 100. With the flag this
        // first report leaves the cue alone and the next one, 20, is followed; without it both
        // count.
        for (const int percent : {0, 20}) {
            const int playlistFader = ConsoleFader::Index(ConsoleFader::leftPlayback);
            emit hardwareInterface->faderMoved(playlistFader, percent * 1000);
            Wait(1s);
            EXPECT_EQ(Stage()[2], isTakenUp && percent == 0 ? 100 : percent);
        }
    }
    // The user interface is stopped before the two objects go, and they go in the reverse order of
    // their making. Start then gives the test's end a running interface again.
    StopUserInterface();
    hardwareInterface.reset();
    networkThread.reset();
    Start();
}

TEST_F(FixtureGrid, ZoomIsKeptAndTheAerialViewChoosesAPage) {
    // Zooms to the dense view and back in to the closest, which shows ten lights on a page; the
    // restart must keep that level.
    Grid().zoomOut(9);
    Screenshot("grid-dense");
    Grid().zoomIn(9);
    Restart();
    EXPECT_EQ(Shown().size(), 10);
    Light(11, 100);
    Screenshot("grid-large");
    TouchSideButton(SideButtons::aerial);
    Screenshot("grid-aerial");
    // The aerial view offers one button per page. With ten lights on a page the second is 11 to
    // 20, and choosing it closes the view.
    Touch("11 to 20");
    EXPECT_EQ(Shown().value(0), 11);
    EXPECT_FALSE(Grid().isAerialViewShown());

    // A stored level outside the known ones must still give a grid with lights in it that can be
    // zoomed.
    SetSetting("FixtureGridZoomLevel", 77);
    Restart();
    EXPECT_TRUE(Grid().canZoomIn());
    EXPECT_FALSE(Shown().isEmpty());
}

TEST_F(FixtureGrid, AFilterCountsOnlyAfterOkAndMayLeaveNothing) {
    RoomApi::setRoomNames({"Hall"});
    Light(2, 40);
    // Page two begins at light 41. Cancel has to leave the grid there, so a filter that took
    // effect early would show.
    Grid().pageForward(1);
    TouchSideButton(SideButtons::filter);
    Touch("In Use");
    Screenshot("filter");
    Touch("Filter Cancel");
    EXPECT_EQ(Shown().value(0), 41);

    TouchSideButton(SideButtons::filter);
    Touch("In Use");
    Touch("Filter Ok");
    EXPECT_THAT(Shown(), ElementsAre(3));
    // With the filter still on, the release leaves no light in use. The grid is then empty, and
    // the aerial view has to open and close on it.
    ReleaseAll();
    EXPECT_THAT(Shown(), ElementsAre());
    TouchSideButton(SideButtons::aerial);
    Screenshot("grid-empty");
    TouchSideButton(SideButtons::aerial);

    TouchSideButton(SideButtons::filter);
    // One step of encoder A chooses a room; the name set at the top gives it one to choose.
    Turn(0, 1);
    Touch("Filter Ok");
    EXPECT_EQ(Grid().currentFenceRoom(), 0x1009000);
}

TEST_F(FixtureGrid, TheInformationViewTellsWhereAValueComesFrom) {
    Run("KX.UIMacro('1{@}40{enter}{record}{cue}7{enter}')");
    ReleaseAll();
    Press(ConsoleKey::leftGo);
    Wait(6s);
    Select({0, 1});
    // The lock covers both lights, but the cue holds light 1 alone. So the page of light 1 shows
    // the playlist with 40%, and that of light 2 must not.
    ProgrammerApi::deskLockSelectedFixtures(true, Family::intensity);
    TouchSideButton(SideButtons::info);
    Screenshot("info");
    EXPECT_TRUE(Find("Light: 1") && Find("Desk Lock"));
    EXPECT_TRUE(Find("Playlist 1") && Find("40%"));
    // The view shows one selected light per page, so with two selected the second page is the
    // last.
    Grid().pageForward(1);
    EXPECT_TRUE(Find("Light: 2") && !Find("40%"));
    EXPECT_FALSE(Grid().canPageForward());

    Touch("Locks");
    EXPECT_THAT(Report().toStdString(), HasSubstr("Light 2"));
    Touch("Show");
    Screenshot("info-show");
    EXPECT_THAT(Report().simplified().toStdString(), HasSubstr("Cues 1"));
}

TEST_F(FixtureGrid, ReleasingEverythingTakesAYes) {
    Light(0, 80);
    ProgrammerApi::confirmFullRelease();
    Wait(0ms);
    // The question does not come up within the call itself, so the events are run once before
    // looking for it.
    ASSERT_TRUE(IsOnTop(PanelId::ConfirmRelease));
    Screenshot("confirm-release");
    Touch("Release All");
    // No answers only the second question and returns to the first, which the release key then
    // closes. Light 1 keeps its 80 until the same way is taken with Yes.
    Touch("No");
    EXPECT_TRUE(IsOnTop(PanelId::ConfirmRelease));
    Press(ConsoleKey::release);
    EXPECT_FALSE(IsOnTop(PanelId::ConfirmRelease));
    EXPECT_EQ(Stage()[0], 80);

    ProgrammerApi::confirmFullRelease();
    Wait(0ms);
    Touch("Release All");
    Touch("Yes");
    EXPECT_FALSE(IsOnTop(PanelId::ConfirmRelease));
    EXPECT_EQ(Stage()[0], 0);
}
}  // namespace
