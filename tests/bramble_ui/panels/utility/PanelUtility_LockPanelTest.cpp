/*
 * Locks the console in its various wall station modes and checks what still works, what is blocked
 * and what it takes to get out. The mode, page and layout travel through the settings: Lock()
 * writes them and opens the panel, which builds itself from them. Passwords are stored as hashes
 * and typed into the prompt that Unlock opens, or that closing the window opens. The later tests
 * play memories and a playlist from the locked screen and check that nothing held or pulled down
 * there outlasts the lock.
 */
#include <QDirIterator>

#include "bramble_ui/ScreenText.h"
#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/WallStationSettings.h"
#include "bramble_ui/panels/VenueScreen.h"
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/PasswordHash.h"
#include "tarsel_ui/EngineWindow.h"
#include "tarsel_ui/session/EngineConnection.h"

using testing::HasSubstr;
using testing::Not;

namespace {
class LockScreen : public VenueScreen {
  protected:
    // A panel that is already up is unlocked first, so that it is built anew from the new
    // settings. That works only while no password is stored, for otherwise Unlock would open the
    // prompt and the panel would stay.
    static void Lock(WallStationMode mode, int page = 0, int layout = 0, bool hasMaster = false) {
        if (IsOnTop(PanelId::Lock)) Touch("Unlock");
        SetSetting(WallStationKey::mode, static_cast<int>(mode));
        SetSetting(WallStationKey::page, page);
        SetSetting(WallStationKey::layout, layout);
        SetSetting(WallStationKey::showMaster, hasMaster ? 1 : 0);
        consoleDisplay->displayLockPanel();
        Refresh();
    }
    static QList<GraphicsItemMemorySlider*> Sliders() {
        auto sliders = Items<GraphicsItemMemorySlider>(Panel(PanelId::Lock));
        // Sorted from left to right, the index of a slider is its place on the screen, and the
        // master comes last.
        std::ranges::sort(sliders, {}, [](const QGraphicsItem* slider) { return slider->scenePos().x(); });
        return sliders;
    }
};
}  // namespace

TEST_F(LockScreen, OnlyThePasswordUnlocksAlsoAfterARestartAndIsWrittenNowhere) {
    OpenSetup("Wall Station Mode");
    Enter(3, "zebra42");
    Touch("Apply");
    Touch("LOCK");
    Screenshot("lock-logo");
    // The second restart starts from a console that was itself restarted locked, so the lock has
    // to be kept and not used up by the first.
    for (int start = 0; start < 2; ++start) {
        Restart();
        ASSERT_TRUE(IsOnTop(PanelId::Lock));
    }
    // The three are no password at all, one that lacks its last character, and the right one given
    // up with Escape. Each has to close the entry and leave the lock in place.
    for (const char* const wrong : {"\n", "zebra4\n", "zebra42\x1b"}) {
        Touch("Unlock");
        Type(wrong);
        EXPECT_TRUE(IsOnTop(PanelId::Lock)) << wrong;
        EXPECT_FALSE(prompt().isEntryOpen());
    }
    Press(ConsoleKey::power);
    Touch("Unlock");
    // The first letter comes from the key on the screen and the rest from the keyboard. Touches on
    // buttons go to the log, so the key of a password must be left out of it.
    Touch("z");
    Type("ebra42");
    Screenshot("lock-password");
    Type("\n");
    EXPECT_EQ(Screen().topPopup(), nullptr);
    Restart();
    EXPECT_EQ(Screen().topPopup(), nullptr);

    EXPECT_THAT(Log().toStdString(), Not(HasSubstr("Button z ")));
    // The search is for the middle of the password, so it also finds a copy that lacks the first
    // letter or the last. Hidden files are included.
    for (QDirIterator files(QDir::homePath(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         files.hasNext();) {
        EXPECT_FALSE(ReadWholeFile(files.next()).contains("ebra4")) << files.filePath().toStdString();
    }
}

TEST_F(LockScreen, WhoClosesTheWindowOfALockedConsoleNeedsThePassword) {
    const QSignalSpy closed(simulationConsole, &SimulationConsole::closed);
    simulationConsole->closeByHand();
    EXPECT_EQ(closed.size(), 1) << "it isn't locked yet";
    SetSetting(WallStationKey::password, HashWallStationPassword("zebra42"));
    Lock(WallStationMode::Buttons);
    for (const char* const typed : {"\n", "zebra4\n", "\x1b", "zebra42\n"}) {
        // This checks the attempt of the round before, as the password is typed only at the end of
        // each round. The last one, with the right password, is checked after the loop and brings
        // the count to 2.
        EXPECT_EQ(closed.size(), 1) << typed;
        simulationConsole->closeByHand();
        Type(typed);
    }
    EXPECT_EQ(closed.size(), 2);
    EXPECT_TRUE(IsOnTop(PanelId::Lock)) << "the next start is locked";
    // The right password at an ordinary Unlock only unlocks: the count stays at 2, so the earlier
    // question about closing has left nothing behind.
    Touch("Unlock");
    Type("zebra42\n");
    EXPECT_EQ(closed.size(), 2);
    EXPECT_FALSE(IsOnTop(PanelId::Lock));

    Lock(WallStationMode::Logo);
    consoleDisplay->endProgram();
    EXPECT_EQ(closed.size(), 3) << "the system's shut-down knows no password";
}

TEST_F(LockScreen, TheQuestionOfWhoClosedTheWindowSaysSoAndDoesNotWaitForWhoeverUnlocks) {
    SetSetting(WallStationKey::password, HashWallStationPassword("zebra42"));
    Lock(WallStationMode::Logo);
    const auto asks = [](const char* title) { return ScreenText(Screen()).lines().contains(title); };
    simulationConsole->closeByHand();
    EXPECT_TRUE(asks("Enter Password to End the Program"));
    // The question gives up about 30 seconds after the last key. It is still there 58 seconds
    // after it opened, since the typing at 29 seconds started the time anew, and it is gone 31
    // seconds after the typing. The prompt of Unlock, tried next, stays open for a whole minute.
    Wait(29s);
    Type("ze");
    Wait(29s);
    EXPECT_TRUE(prompt().isEntryOpen()) << "somebody is typing";
    Wait(2s);
    EXPECT_FALSE(prompt().isEntryOpen());

    Touch("Unlock");
    EXPECT_TRUE(asks("Enter Password"));
    Wait(1min);
    Type("zebra42\n");
    EXPECT_FALSE(IsOnTop(PanelId::Lock));
}

TEST_F(LockScreen, TheTrayOffersNoOtherNetworkWhileTheConsoleIsLocked) {
    const EngineWindow tray;
    QMenu* const menu = tray.menu().menuAction()->menu();
    const auto isOffered = [menu] {
        // The menu is never opened here, so the signal that precedes its opening is sent by hand
        // to bring its entries up to date.
        emit menu->aboutToShow();
        return std::ranges::any_of(menu->actions(), [](const QAction* action) {
            return action->text() == "Select Network Interface" && action->isEnabled();
        });
    };
    EXPECT_TRUE(isOffered());
    Lock(WallStationMode::Logo);
    EXPECT_FALSE(isOffered());
    Touch("Unlock");
    EXPECT_TRUE(isOffered());
}

TEST_F(LockScreen, APasswordWithCapitalsUnlocksAlsoWhereTheyWereDroppedWhenItWasSet) {
    OpenSetup("Wall Station Mode");
    Enter(3, "Zebra42");
    Touch("Apply");
    const QByteArray ofToday = GetSetting(WallStationKey::password).toByteArray();
    // The second hash is that of the password without its capital letter, as it was stored where
    // capitals were dropped. The same typing has to open both.
    for (const QByteArray& stored : {ofToday, HashWallStationPassword("ebra42")}) {
        SetSetting(WallStationKey::password, stored);
        Lock(WallStationMode::Logo);
        ASSERT_TRUE(IsOnTop(PanelId::Lock));
        Touch("Unlock");
        Type("Zebra42\n");
        EXPECT_EQ(Screen().topPopup(), nullptr);
    }
}

TEST_F(LockScreen, AHashThatBeginsWithAZeroByteIsAPasswordToo) {
    SetSetting(WallStationKey::password, QByteArray(32, 0));
    Lock(WallStationMode::Logo);
    Touch("Unlock");
    EXPECT_TRUE(IsOnTop(PanelId::Lock));
}

TEST_F(LockScreen, ButtonsAndBumpKeysPlayThePageAndAreReleasedWhereTheyWerePressed) {
    // With a page of -1 the panel has arrows to change the page, and layout 0 has two buttons. The
    // third bump key has no button there and must do nothing.
    Lock(WallStationMode::Buttons, -1, 0);
    Press(ConsoleKey::bump1 + 2);
    EXPECT_EQ(Level(3), 0) << "this layout has two buttons";
    KeyDown(ConsoleKey::bump1);
    EXPECT_EQ(Level(1), 100);
    // The page changes while the key is held. Its release has to reach memory 1 of the old page,
    // or that light would stay on with no key to put it out.
    Touch("up");
    KeyUp(ConsoleKey::bump1);
    EXPECT_EQ(Level(1), 0);
    EXPECT_EQ(GetSetting(WallStationKey::lastPage).toInt(), 1);
    KeyDown(ConsoleKey::bump1);
    // The same holds when the lock goes while a key is down: the memory was pressed on the second
    // page, whose levels start at 11, and has to be released there.
    Touch("Unlock");
    KeyUp(ConsoleKey::bump1);
    EXPECT_EQ(Level(11), 0);

    Lock(WallStationMode::Buttons, -1, 3, true);
    Touch("Cleaning");
    EXPECT_EQ(Level(13), 100) << "it comes back on the page that it showed last";
    EXPECT_EQ(Lamp(ConsoleKey::bump1 + 2).ledColor(), theme().ledBlue);
    EXPECT_EQ(Lamp(ConsoleKey::bump1 + 3).ledColor(), theme().ledDim);
    Screenshot("lock-buttons-20");
    Touch("up");
    EXPECT_NE(Find("Hall"), nullptr);
    Lock(WallStationMode::Buttons, 1, 1);
    EXPECT_EQ(Find("up"), nullptr);
    Screenshot("lock-buttons-4");

    // The last page in the settings was 1, and two pages go while the panel is up. After that, a
    // touch on down has to end at page 0 and not below it.
    Lock(WallStationMode::Buttons, -1, 1);
    for (int page = 0; page < 2; ++page) MemoryApi::deleteMemoryPage(0);
    Touch("down");
    EXPECT_EQ(GetSetting(WallStationKey::lastPage).toInt(), 0);
}

TEST_F(LockScreen, SlidersSetLevelsUnderTheMasterOfThePage) {
    Lock(WallStationMode::Sliders, 1, 3, true);
    // Eight sliders for memories and the master make nine, so the master is the one with index 8.
    ASSERT_EQ(Sliders().size(), 9);
    Drag(PlaceOf(Sliders()[1], 0.5, 0.9), PlaceOf(Sliders()[1], 0.5, -0.2));
    EXPECT_EQ(Level(12), 100);
    // The master is dragged down by 0.4 of its height while the slider of the memory stays at the
    // top. The limits are wide because the handle doesn't follow the drag to the exact percent.
    Drag(PlaceOf(Sliders()[8], 0.5, 0.3), PlaceOf(Sliders()[8], 0.5, 0.7));
    EXPECT_THAT(Level(12), testing::AllOf(testing::Gt(20), testing::Lt(70)));
    MoveFader(ConsoleFader::memory1, 100);
    EXPECT_EQ(Level(11), 0) << "the console's faders are locked";
    Touch("Unlock");
    // Unlocking lets the master rise over a short time. Read at once, the level must still be
    // below 90, and a second later it is back at 100.
    EXPECT_THAT(Level(12), testing::AllOf(testing::Gt(20), testing::Lt(90))) << "the light doesn't jump";
    Wait(1s);
    EXPECT_EQ(Level(12), 100) << "the master of the page goes with the lock";
    Screenshot("lock-sliders-8");
    Lock(WallStationMode::Sliders, 1, 7);
    EXPECT_EQ(Sliders().size(), 4);
    Screenshot("lock-sliders-4");
    // The stored number of sliders is used as it is up to 8, so a million of them still shows 8.
    for (const auto& [stored, shown] : {std::pair(0, 0), {5, 5}, {1000000, 8}}) {
        SetSetting(WallStationKey::networkSliders, stored);
        Lock(WallStationMode::NetworkStation);
        EXPECT_EQ(Sliders().size(), shown);
    }
}

TEST_F(LockScreen, AMasterPulledDownBeforeAPowerCutEndsWithTheLock) {
    Lock(WallStationMode::Sliders, 1, 3, true);
    Drag(PlaceOf(Sliders()[8], 0.5, 0.3), PlaceOf(Sliders()[8], 0.5, 0.7));
    const double level = MemoryApi::memoryPageMasterLevel(1);
    ASSERT_LT(level, 0.7);
    Restart();
    MemoryApi::setMemoryPageMasterLevel(1, level);  // as the restored playback has it
    Touch("Unlock");
    Wait(1s);
    EXPECT_EQ(MemoryApi::memoryPageMasterLevel(1), 1);
}

TEST_F(LockScreen, OnlyThePlaylistControlLetsGoRunACue) {
    for (const char* const name : {"Preset", "House to half", "Overture", "Curtain"})
        CueApi::addCueToPlaylist(0, -1, false, {}, name);
    Wait(5s);
    // The playlist waits at entry 0, Preset. None of the three ways to go on that follow may move
    // it or write to the command line while the logo is shown.
    PlaylistApi::playlistGotoEntry(0, 0, true);
    Wait(5s);
    Lock(WallStationMode::Logo);
    Press(ConsoleKey::leftGo);
    EngineConnection::cueListGo(PlaylistApi::playlistHandle(0));  // in a window of "--full"
    EngineConnection::sendKey(Key::Digit0 + 5, true);
    EXPECT_EQ(PlaylistApi::playlistStatus(0).currentEntry, 0);
    EXPECT_EQ(Call("GetCommandLineText()"), "");

    Lock(WallStationMode(5));
    EXPECT_THAT(Log().toStdString(), HasSubstr("Lock screen - playlist "));
    Touch("go");
    Wait(1s);
    Screenshot("lock-playlist");
    // The touch has led from entry 0 to 1. The two keys together bring it to 2, which is Overture,
    // and not to 3, so just one of the two presses has counted.
    Press(ConsoleKey::rightGo);
    Press(ConsoleKey::leftGo);
    Wait(100ms);
    EXPECT_EQ(PlaylistApi::playlistStatus(0).currentEntry, 2);
    EXPECT_NE(Find("Overture", Panel(PanelId::Lock)), nullptr);
    PressShifted(ConsoleKey::leftBack);
    Wait(5s);
    EXPECT_EQ(PlaylistApi::playlistRunState(0), RunState::released);
}
