/*
 * Opens the power popup in the ways a user can reach it, by its key, over the lock and by closing
 * the window, and checks what it offers and when the program really ends. While a show runs,
 * closing asks first and can be cancelled; with nothing up it ends at once. A first OFF starts a
 * countdown and a second cuts it short. The closed signal of the simulation console is counted
 * throughout, so an end that comes too early shows up in the next count.
 */
#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/panels/VenueScreen.h"
#include "core/EngineState.h"
#include "core/ShowModified.h"

namespace {
class PowerPopup : public VenueScreen {
  protected:
    // A button counts if either its value or its name matches, because the texts that the tests
    // look for are found in one or the other.
    static bool Offers(const char* value) {
        return std::ranges::any_of(Items<GraphicsButton>(), [=](const GraphicsButton* button) {
            return button->buttonValue() == value || button->name() == value;
        });
    }
};

TEST_F(PowerPopup, SavesTheShowSwitchesTheOutputsAndLeadsToSetupAndTheLock) {
    SetShowModified(true);
    Press(ConsoleKey::power);
    // The popup saves the show when it opens, but not within the key press itself, so the events
    // have to run until the show is clean.
    EXPECT_TRUE(QTest::qWaitFor([] { return !ShowApi::showDirty(); }));
    Screenshot("power");
    Touch("outputs");
    EXPECT_FALSE(OutputApi::outputsEnabled());
    Touch("SETUP");
    EXPECT_TRUE(IsOnTop(PanelId::Setup));
    Touch("EXIT");
    EXPECT_EQ(Screen().topPopup(), nullptr);
    Press(ConsoleKey::power);
    Touch("Power Lock");
    ASSERT_TRUE(IsOnTop(PanelId::Lock));

    // Opened over the lock, the popup must not lead around it: setup, the outputs and the help are
    // left out, and Cancel goes back to the locked panel.
    consoleDisplay->displayPowerPanel();
    for (const char* const value : {"SETUP", "outputs", "Power Help"}) EXPECT_FALSE(Offers(value)) << value;
    Touch("Power Cancel");
    EXPECT_TRUE(IsOnTop(PanelId::Lock));
}

TEST_F(PowerPopup, TheCountdownCanBeStoppedOrCutShort) {
    Press(ConsoleKey::power);
    // The second press of the key starts the countdown, which hides SETUP. The release key stops
    // it and brings back the choices instead of closing the popup.
    Press(ConsoleKey::power);
    EXPECT_FALSE(Offers("SETUP"));
    Screenshot("power countdown");
    Press(ConsoleKey::release);
    EXPECT_TRUE(Offers("SETUP"));
    Touch("OFF");
    EXPECT_FALSE(exitRequested);
    Touch("OFF");
    EXPECT_TRUE(WaitFor([] {
        QCoreApplication::processEvents();
        return bool(exitRequested);
    }));
}

/// The window system's close button, or Close in the tray.
TEST_F(PowerPopup, ClosingTheWindowOfARunningShowLeavesTimeToThinkBetterOfIt) {
    const QSignalSpy closed(simulationConsole, &SimulationConsole::closed);
    CueApi::addCueToPlaylist(0, -1, false, {}, "Preset");
    // Each pair starts one kind of running show and ends it again: a playlist, a memory, a pinned
    // intensity and a tech-locked fixture. The end has to undo its start fully, or the next pair
    // would no longer prove anything by itself.
    const std::pair<std::function<void()>, std::function<void()>> shows[] = {
        {[] { PlaylistApi::playlistGo(0); }, [] { PlaylistApi::playlistRelease(0); }},
        {[] { MemoryApi::setMemoryLevel(0, 1, 50000, 0); }, [] { MemoryApi::setMemoryLevel(0, 1, 0, 0); }},
        {[] { ProgrammerApi::setFixtureIntensity(0, 50), ProgrammerApi::setPinned(true); },
         ProgrammerApi::panicRelease},
        {[this] {
             SelectionApi::setFixtureSelected(0, true);
             ProgrammerApi::setFixtureIntensity(0, 50);
             Wait(1s);
             ProgrammerApi::techLockSelectedFixtures(true, Family::intensity);
             // After this release nothing but the tech lock holds the light, so the question has
             // to come from that alone.
             ProgrammerApi::panicRelease();
         },
         [] {
             SelectionApi::setFixtureSelected(0, true);
             ProgrammerApi::techLockSelectedFixtures(false, Family::intensity);
         }},
    };
    for (const auto& [begin, end] : shows) {
        begin();
        Wait(1s);
        for (const bool isLocked : {false, true}) {
            if (isLocked) consoleDisplay->displayLockPanel();
            // The second click meets a popup that is already open, and must not be taken for a
            // confirmation.
            for (int click = 0; click < 2; ++click) simulationConsole->closeByHand();
            Screenshot(isLocked ? "closing locked" : "closing");
            Touch("Power CANCEL Shutdown");
            // Cancel returns to what was there before, the lock panel or the bare screen. The last
            // round leaves the console locked, hence the Unlock after the loop.
            EXPECT_EQ(Screen().topPopup(), isLocked ? Panel(PanelId::Lock) : nullptr);
        }
        Touch("Unlock");
        end();
        Wait(5s);
    }
    PlaylistApi::playlistGo(0);
    prompt().askText(&Screen(), "Name", "Dawn", PanelFieldDataFormat::Text, {});
    simulationConsole->closeByHand();
    // Escape has to go to the popup on top and close just that, leaving the entry below it open.
    QTest::keyClick(consoleDisplay, Qt::Key_Escape);
    EXPECT_TRUE(prompt().isEntryOpen() && !IsOnTop(PanelId::Power)) << "whoever was typing goes on";
    Screen().closeTopPopup();
    PlaylistApi::playlistRelease(0);

    EXPECT_EQ(closed.size(), 0);
    simulationConsole->closeByHand();
    EXPECT_EQ(closed.size(), 1) << "with nothing up it ends at once";

    ProgrammerApi::setFixtureIntensity(0, 50);
    simulationConsole->closeByHand();
    Touch("OFF");
    prompt().showMessage("The disk is full.");
    // OFF has started the countdown, and the message now covers it. While the message is up the
    // program may not end; OK uncovers the popup, and the second OFF then ends it.
    QTest::qWait(200);
    EXPECT_EQ(closed.size(), 1) << "nobody sees what goes on behind a message";
    for (const char* const button : {"OK", "OFF"}) Touch(button);
    EXPECT_TRUE(QTest::qWaitFor([&] { return closed.size() == 2; }));
    EXPECT_TRUE(closed.last().front().toBool()) << "who is asked about his edit in Blind";
    EXPECT_EQ(Screen().topPopup(), nullptr);
    consoleDisplay->endProgram();
    EXPECT_EQ(closed.size(), 3) << "a shut-down of the system doesn't wait";
}
}  // namespace
