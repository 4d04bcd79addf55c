/*
 * Works the mixed playback panel through keys, faders, touches, drops and encoders, and reads the
 * effect from the lit lights, the output values, the key lamps and the stored show. The light
 * numbers tell who plays: cues of the left playlist light 1 and up, those of the right 11 and up,
 * the first memories 21 and up. Many tests change something between the two halves of a gesture,
 * such as the page under a held key or the tab under a fader, and check that the light stays with
 * its owner.
 */
#include "PlayedShow.h"
#include "bramble_ui/frame/softkeys/PlaybackSoftkey.h"
#include "bramble_ui/panels/common/PanelCommon_Softkeys.h"
#include "bramble_ui/panels/playback/PanelPlayback.h"
#include "bramble_ui/panels/playback/PanelPlayback_AerialMemoryView.h"
#include "bramble_ui/screen/SecondDisplay.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
using Lights = QList<int>;

class PanelPlaybackTest : public PlayedShow {
  protected:
    static PanelPlayback& Playback() { return *Panel<PanelPlayback>(PanelId::MixedPlayback); }
    // The level is a fraction and is handed on as percent, 0.4 as 40. The wait lets the output
    // follow before a test reads it.
    void MoveMemoryFader(int fader, double level) {
        MoveFader(ConsoleFader::memory1 + fader, level * 100);
        Wait(300ms);
    }
};

TEST_F(PanelPlaybackTest, GoAndBackRunTheirOwnSideFromEveryTabButRecord) {
    Press(ConsoleKey::leftGo);
    EXPECT_EQ(Lit(), Lights{1});
    // From another tab the left side goes on from light 1 to 2 and the right side starts with 11.
    // The back key then takes only the left side from 2 to 1.
    TouchTab(Tab::Select);
    Press(ConsoleKey::leftGo);
    Press(ConsoleKey::rightGo);
    EXPECT_EQ(Lit(), (Lights{2, 11}));
    Press(ConsoleKey::leftBack);
    EXPECT_EQ(Lit(), (Lights{1, 11}));
    PressShifted(ConsoleKey::leftGo);
    EXPECT_EQ(Lit(), (Lights{1, 11})) << "an assert goes nowhere";
    // Shift with back releases the right playlist, so 11 goes out while the left side stays in its
    // cue.
    PressShifted(ConsoleKey::rightBack);
    EXPECT_EQ(Lit(), Lights{1});
    EXPECT_TRUE(Log().contains("Playlist " + PlaylistApi::playlistName(0) + " go "));
    EXPECT_TRUE(Log().contains("Playlist 1 released "));
}

TEST_F(PanelPlaybackTest, GoReachesTheOutputsWithinTwoTicks) {
    // The key stays down and just two ticks pass, so the check asks for more than zero and not for
    // the full level.
    KeyDown(ConsoleKey::leftGo);
    Tick();
    Tick();
    EXPECT_GT(Value(1), 0);
}

TEST_F(PanelPlaybackTest, SoftKeysAndFaderWorkOnTheirSide) {
    Touch(0, List(1).parentItem()->childItems().front());
    Press(ConsoleKey::leftGo);
    EXPECT_EQ(Lit(), (Lights{1, 11}));
    // At half level light 1 drops out of Lit() although its value is fullLevel / 2, so an empty
    // Lit() does not prove that the stage is dark.
    MoveFader(ConsoleFader::leftPlayback, 50);
    EXPECT_EQ(Lit(), Lights{11});
    EXPECT_EQ(Value(1), fullLevel / 2);
}

TEST_F(PanelPlaybackTest, ASoftKeyIsExchangedInEditModeWithoutRunning) {
    PanelCommon_Softkeys* const strip = Items<PanelCommon_Softkeys>(List(0).parentItem()).front();
    strip->setEditMode(true);
    // While the strip is in edit mode a touch runs nothing.
    Touch(0, strip);
    EXPECT_EQ(Lit(), Lights{});
    strip->softkeyDefinitionSelected(static_cast<int>(PlaybackSoftkey::Function::PlaylistRelease));
    strip->setEditMode(false);
    Press(ConsoleKey::leftGo);
    // The same key now releases: it puts out the cue that the go key has just started. After the
    // choice of -1 a touch brings a light again.
    Touch(0, strip);
    EXPECT_EQ(Lit(), Lights{});
    strip->softkeyDefinitionSelected(-1);
    Touch(0, strip);
    EXPECT_EQ(Lit().size(), 1);
}

TEST_F(PanelPlaybackTest, TwoTouchesLineACueUpAndThreeRunIt) {
    const auto touch = [](int row, int times) {
        const QPointF place = PlaceOf(List(0).itemAt(row));
        for (int touch = 0; touch < times; ++touch) FingerDown(place), FingerUp(place);
    };
    // Three touches run row 1 at once, which lights 2. The two touches on row 0 below leave light
    // 2 on and only decide where the next go leads: to light 1 and not on to the third cue.
    touch(1, 3);
    EXPECT_EQ(Lit(), Lights{2});
    // Row 0 has to be in sight before its place on the screen is taken.
    List(0).scrollToTop();
    touch(0, 2);
    EXPECT_EQ(Lit(), Lights{2});
    Press(ConsoleKey::leftGo);
    EXPECT_EQ(Lit(), Lights{1});
}

// Both lists and the memory faders share one selection, so a touch in one of them clears the
// others. No light comes on, as selecting runs nothing.
TEST_F(PanelPlaybackTest, OnlyOneMemoryOrCueIsSelected) {
    TouchAt(PlaceOf(&Slider(1)));
    EXPECT_TRUE(Slider(1).isHighlighted());
    EXPECT_TRUE(Log().contains("Memory 2 in page 1 selected"));
    TouchAt(PlaceOf(List(0).itemAt(1)));
    EXPECT_FALSE(Slider(1).isHighlighted());
    EXPECT_EQ(List(0).selectedRows(), QList{1});
    TouchAt(PlaceOf(List(1).itemAt(0)));
    EXPECT_EQ(List(0).selectedCount(), 0);
    TouchAt(PlaceOf(&Slider(0)));
    EXPECT_EQ(List(1).selectedCount(), 0);
    EXPECT_EQ(Lit(), Lights{});
}

TEST_F(PanelPlaybackTest, ABumpIsReleasedAlsoWhenThePageHasTurnedUnderIt) {
    KeyDown(ConsoleKey::bump1);
    EXPECT_EQ(Lit(), Lights{21});
    EXPECT_EQ(Lamp(ConsoleKey::bump1 + 1).ledColor(), theme().ledBlue);
    Playback().pageForward(1);
    // The second key's lamp goes from blue to dim, which shows that the page did turn while the
    // first key was held.
    EXPECT_EQ(Lamp(ConsoleKey::bump1 + 1).ledColor(), theme().ledDim);
    // The release has to reach the memory that went up with the key, light 21, and not the one
    // that now lies under the key.
    KeyUp(ConsoleKey::bump1);
    EXPECT_EQ(Lit(), Lights{});

    KeyDown(ConsoleKey::bump1);
    EXPECT_EQ(Lit(), Lights{31});
    // The new page takes index 0 and pushes the held memory one page back. A release by the
    // remembered page number would miss it and leave 31 lit.
    MemoryApi::addMemoryPage(0, "In front");
    KeyUp(ConsoleKey::bump1);
    EXPECT_EQ(Lit(), Lights{});
}

TEST_F(PanelPlaybackTest, PagingStopsAtBothEndsAndMovesNoLight) {
    MoveMemoryFader(0, 1);
    // Pages turn in blocks of 20 memories. Thirty blocks forward are cut to block 19, counted from
    // 0, which is offset 380. Eighteen back leave block 1, and of the next three only one can be
    // taken.
    Playback().pageForward(30);
    EXPECT_EQ(playbackState().memoryOffset(), 380);
    EXPECT_FALSE(Playback().canPageForward());
    Playback().pageBack(18);
    EXPECT_EQ(Slider(0).text(), "Mirror ball");
    Playback().pageBack(3);
    EXPECT_FALSE(Playback().canPageBack());
    EXPECT_EQ(Lit(), Lights{21});
    EXPECT_EQ(consoleDisplay->faderValue(ConsoleFader::memory1), fullLevel);
}

TEST_F(PanelPlaybackTest, AFaderHasToPickUpWhatAFingerHasMoved) {
    // The finger raises the memory to full while the console fader stays at 0, so the lamp turns
    // red. At 0.4 the fader has not met the memory and moves nothing. It meets it at 1, and from
    // then on it leads: 0.29 gives 29000.
    Drag(PlaceOf(&Slider(0), 0.5, 0.9), PlaceOf(&Slider(0), 0.5, -0.1));
    EXPECT_EQ(Lit(), Lights{21});
    EXPECT_EQ(Lamp(ConsoleKey::bump1).ledColor(), theme().ledRed);
    MoveMemoryFader(0, 0.4);
    EXPECT_EQ(Lit(), Lights{21});
    MoveMemoryFader(0, 1);
    MoveMemoryFader(0, 0.29);
    EXPECT_EQ(Value(21), 29000);
    EXPECT_EQ(Lamp(ConsoleKey::bump1).ledColor(), theme().ledBlue);
}

TEST_F(PanelPlaybackTest, AFaderKeepsItsMemoryWhileTheBumpKeyLightsIt) {
    // Holds the bump until the memory is at full, lets `meanwhile` move its fader, and returns the
    // level that remains after the release. The long waits let the fades end.
    const auto levelAfterBump = [this](const std::function<void()>& meanwhile) {
        KeyDown(ConsoleKey::bump1);
        Wait(4s);
        EXPECT_EQ(Value(21), fullLevel);
        meanwhile();
        KeyUp(ConsoleKey::bump1);
        Wait(4s);
        return Value(21);
    };
    MoveMemoryFader(0, 0.5);
    // The release goes to where the fader stands now, not to the 0.5 it had when the key went
    // down.
    EXPECT_EQ(levelAfterBump([&] { MoveMemoryFader(0, 0); }), 0);
    EXPECT_EQ(levelAfterBump([&] { MoveMemoryFader(0, 0.7); }), 70000);
    EXPECT_EQ(levelAfterBump([] { Drag(PlaceOf(&Slider(0), 0.5, 0.5), PlaceOf(&Slider(0), 0.5, 1.5)); }), 0);
}

TEST_F(PanelPlaybackTest, AFaderHasToPickItsMemoryUpFromWhereItWasLeft) {
    TouchTab(Tab::Select);
    MoveMemoryFader(0, 0.8);  // a light's, here
    TouchTab(Tab::Record);
    MoveMemoryFader(0, 0.79);
    EXPECT_EQ(Value(21), 0);
    // Going down to 0 meets the memory, which is at 0 too, so the fader has picked it up here.
    for (const double level : {0.01, 0.0}) MoveMemoryFader(0, level);
    // The memory moves away from the fader by itself, so the fader has to meet it again before it
    // may lead. A step to 0.01 must not pull it down from 50000.
    MemoryApi::setMemoryLevel(0, 0, 50000, 0);
    MoveMemoryFader(0, 0.01);
    EXPECT_EQ(Value(21), 50000) << "the memory has moved as well";
    MemoryApi::setMemoryLevel(0, 0, 0, 0);

    // From here on the faders run memories on the Select tab as well, and it is a pop-up that
    // comes between. The fader moves to 0.8 while the message box is open, and the next small step
    // must not make the memory jump there.
    SettingsApi::setSlidersRunMemories(true);
    TouchTab(Tab::Select);
    MoveMemoryFader(0, 0);
    Run("KX.MessageBox('Interval', 'Ring the bell')");
    Wait(100ms);
    MoveMemoryFader(0, 0.8);
    Screen().closeTopPopup();
    MoveMemoryFader(0, 0.79);
    EXPECT_EQ(Value(21), 0);
}

TEST_F(PanelPlaybackTest, AFingerThatRestsBeforeItLiftsLeavesTheHandleToTheFader) {
    const QPointF top = PlaceOf(&Slider(0), 0.5, -0.1);
    FingerDown(PlaceOf(&Slider(0), 0.5, 0.9));
    FingerMove(top);
    EXPECT_EQ(Lit(), Lights{21});
    FingerUp(top);
    Refresh();
    // The handle goes back to the fader, which has stayed at 0, and the red lamp tells that the
    // two differ.
    EXPECT_EQ(Slider(0).handlePosition(), 0);
    EXPECT_EQ(Lamp(ConsoleKey::bump1).ledColor(), theme().ledRed);
}

TEST_F(PanelPlaybackTest, TheBarRisesWithTheLightAndNeverFallsBack) {
    // Goes to the display directly and without a wait, so that the rise itself is sampled: the
    // first level at once and four more at 80 ms each.
    consoleDisplay->sliderValue(ConsoleFader::memory1, fullLevel);
    QList<qreal> levels{Slider(0).level()};
    while (levels.size() < 5) {
        Wait(80ms);
        levels += Slider(0).level();
    }
    EXPECT_TRUE(std::ranges::is_sorted(levels)) << testing::PrintToString(levels);
    EXPECT_EQ(levels.last(), 1);
    EXPECT_TRUE(Slider(0).isPickedUp());
}

TEST_F(PanelPlaybackTest, ACueThatIsDroppedOnAFaderBringsItsWholeLook) {
    SettingsApi::setRecordChangesOnly(false);
    for (const int light : {14, 15}) {
        // Fixtures count from 0 and lights from 1, so light 14 is fixture 13.
        ProgrammerApi::setFixtureIntensity(light - 1, 100);
        Wait(100ms);
        CueApi::addCueToPlaylist(1, -1, false, {}, "More");
    }
    const Lights look = Lit();
    ASSERT_TRUE(look.contains(14) && look.contains(15));
    // Clears the stage, so that what is lit at the end comes from the memory alone.
    ProgrammerApi::panicRelease();
    // Row 3 is the second cue recorded above, after Band, Solo and the first one. It was recorded
    // with both 14 and 15 up.
    Drop(List(1).itemAt(3)->dragText(), PlaceOf(&Slider(5)));
    MoveMemoryFader(5, 1);
    EXPECT_EQ(Lit(), look);
}

TEST_F(PanelPlaybackTest, DropsCopyAndNeverOverwrite) {
    // A memory dropped on row 0 becomes a new cue behind it, at row 1, and is selected there.
    Drop(Slider(0).dragText(), PlaceOf(List(0).itemAt(0)));
    EXPECT_EQ(List(0).selectedRows(), QList{1});
    // Three drops that must change nothing: a cue on itself, a text with five fields where
    // "memory:Twin:1:1" has four, and a memory on a locked list. The last one opens a message that
    // has to be closed with OK.
    Drop(List(0).itemAt(0)->dragText(), PlaceOf(List(0).itemAt(0)));
    Drop("memory:a:b:0:0", PlaceOf(List(0).itemAt(2)));
    PlaylistApi::setPlaylistLocked(0, true);
    Drop(Slider(0).dragText(), PlaceOf(List(0).itemAt(2)));
    Touch("OK");
    PlaylistApi::setPlaylistLocked(0, false);
    EXPECT_EQ(List(0).selectedRows(), QList{1}) << "nothing was dropped";
    EXPECT_EQ(CueApi::playlistEntryNames(0), (QStringList{"Preset", "House", "Dawn", "Storm", "Curtain call"}));

    // Memory 2 of page 2 is not cue 2 of playlist 2.
    MemoryApi::addMemoryPage(1, "Second");
    MemoryApi::copyMemory(1, 1, {RecordSource::memory, 0, 2}, "Twin");
    Drop("memory:Twin:1:1", PlaceOf(List(1).itemAt(1)));
    List(1).scrollToBottom();
    // The place lies below the last row, so the cue is added at the end.
    Drop(List(0).itemAt(2)->dragText(), PlaceOf(&List(1), 0.4, 0.97));
    EXPECT_EQ(CueApi::playlistEntryNames(1), (QStringList{"Band", "Solo", "Twin", "Dawn"}));

    // Fader 0 is taken and keeps House. Fader 5 is free and gets a copy of Dawn, which lights 2.
    for (const int fader : {0, 5}) Drop(List(0).itemAt(2)->dragText(), PlaceOf(&Slider(fader)));
    EXPECT_EQ(Slider(0).text(), "House");
    MoveMemoryFader(5, 1);
    EXPECT_EQ(Lit(), Lights{2});
}

TEST_F(PanelPlaybackTest, RowsAreDeletedFromTheLastAndMovedUnlessTheListIsLocked) {
    emit List(0).itemMoved(3, 0);
    // After the move the list reads Curtain call, Preset, Dawn, Storm. Row 3 has to go before row
    // 1: the other way round, Storm would have slipped to row 2 and row 3 would no longer exist.
    emit List(0).itemsDeleted({1, 3});
    EXPECT_EQ(CueApi::playlistEntryNames(0), (QStringList{"Curtain call", "Dawn"}));
    EXPECT_EQ(List(0).selectedRows(), QList{0});
    PlaylistApi::setPlaylistLocked(0, true);
    emit List(0).itemsDeleted({0});
    EXPECT_EQ(List(0).itemCount(), 2);
    Press(ConsoleKey::edit);
    EXPECT_FALSE(List(0).isEditMode());
}

TEST_F(PanelPlaybackTest, TheSelectorChoosesAndAddsForTheToolThatOpenedIt) {
    PlaylistApi::setPlaylistName(1, "Act two");
    TouchTool("L Playlist");
    Screenshot("playback-selector");
    Touch("Act two");
    Press(ConsoleKey::leftGo);
    EXPECT_EQ(Lit(), Lights{11});

    // Counted before anything is added: the new playlist or page gets the old count as its index
    // and the count plus one in its name.
    const int playlists = PlaylistApi::playlistCount(), pages = MemoryApi::memoryPageCount();
    TouchTool("R Playlist");
    Touch("add");
    EXPECT_EQ(playbackState().playlistIndex(false), 1);
    EXPECT_EQ(PlaylistApi::playlistName(playbackState().playlistIndex(true)),
              QString("Playlist %1").arg(playlists + 1));
    TouchTool("Memory Page");
    Touch("add");
    EXPECT_EQ(MemoryApi::memoryPageName(playbackState().memoryPageIndex()), QString("Page %1").arg(pages + 1));
    EXPECT_FALSE(Slider(0).isAssigned());
    Restart();
    TouchTab(Tab::Play);
    EXPECT_EQ(playbackState().memoryPageIndex(), pages) << "the faders play it since the start";
}

TEST_F(PanelPlaybackTest, ACueWithoutANameGoesByItsNumber) {
    CueApi::setCueName(0, 1, "");
    Refresh();
    EXPECT_EQ(List(0).itemAt(1)->label(), "Cue 2");
    EXPECT_EQ(CueApi::playlistEntryName(0, 1), "Cue 2");
}

// A tick scrolls by 20, so two give 40. With shift one tick goes right to an end: back to 0, or on
// to the height of four rows less what the list shows.
TEST_F(PanelPlaybackTest, EncoderAScrollsTheLists) {
    Turn(0, 2);
    EXPECT_EQ(List(0).scrollOffset(), 40);
    KeyDown(ConsoleKey::leftShift);
    Turn(0, -1);
    EXPECT_EQ(List(0).scrollOffset(), 0);
    Turn(0, 1);
    EXPECT_NEAR(List(0).scrollOffset(), 4 * List(0).rowHeight() - List(0).height(), 0.01);
}

TEST_F(PanelPlaybackTest, TheAerialViewShowsLevelsAndReportsEveryChoice) {
    // Memory 20 counted from 0 is the first in the block "21 to 40", whose picture is measured
    // below.
    MemoryApi::setMemoryLevel(0, 20, fullLevel / 2, 0);
    Wait(100ms);
    auto* const view = new PanelPlayback_AerialMemoryView(&Screen(), Playback().rect(), &Playback(), 4, 5);
    view->build();
    view->setPanelVisible(false);
    QList<int> chosen;
    QObject::connect(view, &PanelPlayback_AerialMemoryView::pageSelected, [&](int block) { chosen += block; });
    // The second visit chooses the same block again, which must be reported again although nothing
    // has changed.
    for (int visit = 0; visit < 2; ++visit) {
        view->setPanelVisible(true);
        Screenshot("playback-aerial");
        const QImage picture = Button("21 to 40")->pixmap().toImage();
        int barHeight = 0;
        // Stops after the first column that holds any of the bar, so the count is the height of
        // one column and can be compared with the picture's height.
        for (int x = 0; x < picture.width() && barHeight == 0; ++x) {
            for (int y = 0; y < picture.height(); ++y)
                barHeight += picture.pixelColor(x, y) == theme().aerialLevelColor;
        }
        EXPECT_NEAR(double(barHeight) / picture.height(), 0.5, 0.06);
        Touch("381 to 400");
        EXPECT_FALSE(view->isVisible());
    }
    EXPECT_EQ(chosen, (QList{19, 19}));
}

TEST_F(PanelPlaybackTest, TheSecondDisplayFollowsTheShowAndLeavesTheLampsAlone) {
    Press(ConsoleKey::leftGo);
    MoveMemoryFader(1, 0.6);
    Wait(4s);
    Press(ConsoleKey::rightGo);
    Wait(1s);
    Screenshot("playback-mixed");
    TouchTab(Tab::Select);

    SecondDisplay display;
    display.resize(SecondDisplay::screenSize);
    // A colour that the test puts on the lamp itself. The second display's timer would overwrite
    // it if that display painted lamps too.
    consoleDisplay->setKeyColor(ConsoleKey::bump1, Qt::magenta);
    display.timerInt();
    EXPECT_EQ(Lamp(ConsoleKey::bump1).ledColor(), QColor(Qt::magenta));
    QStringList shown;
    for (QGraphicsItem* item : display.items()) {
        const auto* const row = dynamic_cast<GraphicsItemPlaylistItem*>(item);
        if (row != nullptr && row->entry().isCurrent) shown += row->label();
        const auto* const slider = dynamic_cast<GraphicsItemMemorySlider*>(item);
        if (slider != nullptr && slider->level() > 0) shown += slider->text();
    }
    // The order in which the scene returns its items says nothing here, so the names are sorted
    // before they are compared.
    shown.sort();
    EXPECT_EQ(shown, (QStringList{"Band", "Preset", "Warm wash"}));
    Screenshot("second-display", &display);
}

TEST_F(PanelPlaybackTest, PlaylistsOfAnotherShowComeUnderTheFadersOfTheirSides) {
    MoveFader(ConsoleFader::leftPlayback, 50);
    int firstMaster = 0;
    // Reads the master inside the signal. After newShowFromTemplate has returned it would be too
    // late to see a wrong level at the opening.
    QObject::connect(facadeCore, &FacadeCore::showFileOpened, [&] { firstMaster = PlaylistApi::playlistMaster(0); });
    ShowApi::newShowFromTemplate("Next", "");
    EXPECT_EQ(firstMaster, fullLevel / 2) << "before any light of a playlist that runs by itself";
    EXPECT_EQ(PlaylistApi::playlistMaster(1), fullLevel);
    // With one playlist left both sides share it, and its master comes back full although the left
    // fader still stands at half.
    PlaylistApi::removePlaylist(1);
    ShowApi::saveFile();
    ShowApi::openShowFile(ShowApi::currentShowPath());
    EXPECT_EQ(PlaylistApi::playlistMaster(0), fullLevel) << "it is on both sides";
}
}  // namespace
