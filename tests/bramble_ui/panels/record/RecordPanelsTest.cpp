/*
 * Operates the recording panels by touches, keys and turns, then reads back through the facade
 * what reached the show: names, times, levels on stage, playlists, memories and palettes. A usual
 * pass lights a fixture, opens a sub-item of the Record tab, perhaps chooses a target, and ends
 * with the done button or a console key. Where the target is already recorded, the panel asks
 * first and the test answers by a button. Indices in the calls count from zero, names on the
 * screen from one.
 */
#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/panels/ProgrammingScreen.h"
#include "bramble_ui/panels/common/CueRows.h"
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"
#include "playback/cues/CueListClass.h"
#include "show/ShowRecords.h"

using testing::ElementsAre;

namespace {
struct RecordPanelsTest : ProgrammingScreen {
    static void Open(const QString& subItem) {
        TouchTab(Tab::Record);
        TouchSubItem(subItem);
    }
    void RecordCue(int fixture, double percent) {
        Light(fixture, percent);
        Open("Cue");
        Press(ConsoleKey::record);
    }
    // Needs the Cue panel open, because the row is looked up in the first playlist on the screen.
    // The default place chooses the cue itself; a second touch further right asks for a new cue
    // beside it, before it at 0.8 and after it at 0.95.
    static void TouchCue(int row, qreal x = 0.3) {
        TouchAt(PlaceOf(Items<GraphicsItemPlaylist>().at(0)->itemAt(row), x));
    }
    // Releases everything first, so that the levels returned come from the cue alone and not from
    // what an earlier step left on stage.
    std::vector<int> Play(int entry) {
        ReleaseAll();
        PlaylistApi::playlistGotoEntry(0, entry, true);
        return Stage();
    }
    static QStringList Names(int playlist = 0) { return CueApi::playlistEntryNames(playlist); }
};
}  // namespace

TEST_F(RecordPanelsTest, CuesPlayWhatWasOnStageWithTheTimesOfTheFormAlsoAfterARestart) {
    RecordCue(0, 50);
    EXPECT_EQ(Screen().currentTab(), Tab::Select);
    Light(1, 80);
    Open("Cue");
    Enter(CueRows::name, "Sunrise 7");
    Enter(CueRows::fade, "2");
    Turn(3, 1);
    Screenshot("record-cue");
    Touch("done");
    // Fixture 1 is still at 80 from the step before, so this cue stores 0 and 80. Its name counts
    // on from the last one, Sunrise 7 to Sunrise 8.
    RecordCue(0, 0);

    // The checks below then read what was stored, not what the running show still held in memory.
    Restart();
    EXPECT_THAT(Names(), ElementsAre("Cue 1", "Sunrise 7", "Sunrise 8"));
    // The 2 stands there twice: once as the fade that was typed, once as the fade that goes with
    // the delay of 1.
    EXPECT_EQ(CueApi::playlistEntryFadetime(0, 1, ItemFadetime::base), (ItemFadetime{0, 2, 1, 2}))
        << "a delay without a fade of its own takes the cue's";
    EXPECT_EQ(CueApi::playlistEntryFadetime(0, 2, ItemFadetime::base), (ItemFadetime{.fade = 5}));
    EXPECT_THAT(Play(1), ElementsAre(50, 80, 0));
    EXPECT_THAT(Play(2), ElementsAre(0, 80, 0));
}

TEST_F(RecordPanelsTest, ACueThatIsThereIsTouchedOnlyAfterAnAnswer) {
    RecordCue(0, 10);
    RecordCue(0, 20);
    cueListPool->GetListByIndex(0)->Renumber(0, 1, 10000, 10000);  // as the command line numbers them
    // Choosing a row that holds a cue and touching done brings up the question; choice is the
    // button that answers it.
    const auto answer = [&](int row, int fixture, double percent, const char* choice) {
        Light(fixture, percent);
        Open("Cue");
        TouchCue(row);
        Touch("done");
        Screenshot("record-cue-exists");
        Touch(choice);
    };
    answer(0, 2, 99, "back");
    Press(ConsoleKey::release);
    EXPECT_THAT(Play(0), ElementsAre(10, 0, 0));
    // Update merges: the 10 already in the cue stays and the 30 is added.
    answer(0, 1, 30, "update");
    EXPECT_THAT(Play(0), ElementsAre(10, 30, 0));
    // The cue just played would otherwise still be on stage, and replace would store its 10 and 30
    // together with the new 40.
    ReleaseAll();
    answer(0, 2, 40, "replace");
    EXPECT_THAT(Play(0), ElementsAre(0, 0, 40));
    EXPECT_THAT(Names(), ElementsAre("Cue 1", "Cue 2"));

    // Cue 1 is still playing from the check above, which is why the new cue also holds its 40 on
    // fixture 2.
    Light(1, 60);
    Open("Cue");
    TouchCue(0);
    TouchCue(0, 0.95);
    // Entry 1 is Cue 2 at this moment. The new cue is inserted in front of it, so the stored link
    // has to become 2.
    Form().setPropertyValue(CueRows::link, 1, true);
    Touch("done");
    EXPECT_THAT(Names(), ElementsAre("Cue 1", "Cue 1.5", "Cue 2"));
    EXPECT_EQ(CueApi::playlistEntryLinkIndex(0, 1), 2) << "the link stays with the cue that was chosen";
    EXPECT_THAT(Play(1), ElementsAre(0, 60, 40));
}

// While the question is open, keys that would otherwise record must neither answer it nor record
// behind it. The show records are compared byte by byte before and after the keys.
TEST_F(RecordPanelsTest, TheKeysThatRecordAreNoAnswerToAQuestion) {
    const struct {
        const char* subItem;
        std::function<void()> ask;
    } cases[] = {
        {"Memory", [] { Press(ConsoleKey::bump1 + 1); }},
        {"Group",
         [] {
             TouchAt({80, 40}), Touch("done");
         }},
        {"Cue", [] { TouchCue(0), Touch("done"); }},
    };
    // Each panel needs something recorded at the very place its case chooses, or no question would
    // come up.
    Light(0, 50);
    MemoryApi::recordMemoryLook(0, 1, false);
    PaletteApi::recordPalette(Family::intensity, 0, "Group");
    CueApi::addCueToPlaylist(0, 0, false, {}, "Cue");
    const auto recorded = [] { return WriteShowRecords().mid(700); };  // a header before them counts the saves
    for (const auto& [subItem, ask] : cases) {
        Light(1, 70);
        Open(subItem);
        ask();
        ASSERT_NE(Button("replace"), nullptr) << subItem;
        const QByteArray before = recorded();
        // The last key belongs to a fader without a memory, where a press that got through would
        // record at once.
        for (const ConsoleKeyCode key : {ConsoleKey::record, ConsoleKey::leftGo, ConsoleKey::bump1 + 5}) Press(key);
        EXPECT_TRUE(recorded() == before) << subItem;
        EXPECT_NE(Button("replace"), nullptr) << subItem;
        Touch("back");
    }
}

TEST_F(RecordPanelsTest, ANewCueGoesWhereItsTitleSaysWhateverOthersRecordMeanwhile) {
    const auto othersRecord = [](int position) { CueApi::addCueToPlaylist(0, position, false, {}, "Other"); };
    Light(0, 50);
    Open("Cue");
    // The form was opened on an empty list. The end is therefore looked up when recording, not
    // when opening, and the name counts the other cue too.
    othersRecord(0);
    Press(ConsoleKey::record);
    EXPECT_THAT(Names(), ElementsAre("Other", "Cue 2")) << "at the end";

    Light(0, 60);
    Open("Cue");
    TouchCue(1);
    TouchCue(1, 0.8);
    EXPECT_EQ(Form().title(), "Playlist 1 <New Item Before Cue 2>");
    // This moves Cue 2 from index 1 to 2. The new cue must follow it there instead of using the
    // old index. Its name steps back from the cue behind it, 2 to 1.9, as "Other" has no number.
    othersRecord(0);
    Press(ConsoleKey::record);
    EXPECT_THAT(Names(), ElementsAre("Other", "Other", "Cue 1.9", "Cue 2"));

    Light(0, 70);
    Open("Cue");
    // Four entries become three, so the mark for the end has to move up to row 2.
    CueApi::removePlaylistEntry(0, 3);
    Refresh();
    EXPECT_TRUE(Items<GraphicsItemPlaylist>().at(0)->itemAt(2)->isSelected()) << "the last one, with its arrow";
}

TEST_F(RecordPanelsTest, ATouchTooManyOnDoneDoesNotReachWhatComesIntoItsPlace) {
    Light(0, 60);
    Open("Cue");
    // Kept as a point, because the button itself is gone after the first touch.
    const QPointF done = PlaceOf(Find("done"));
    FingerDown(done);
    // Behind a release QTest lets more time pass than between two quick touches.
    QTest::mouseDClick(consoleDisplay->view()->viewport(), Qt::LeftButton, {}, done.toPoint());
    FingerUp(done);
    ASSERT_EQ(Screen().currentTab(), Tab::Select);
    EXPECT_THAT(Stage(), ElementsAre(60, 0, 0)) << "the OUT button lies there";
    // The same spot now puts the lights out, which proves that the touch before was aimed at a
    // working button and was held back.
    TouchAt(done);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 0));
}

// The right key belongs to the playlist at index 1, the form to the one at index 0. The key
// records only while the form is uncovered, and not into a locked playlist.
TEST_F(RecordPanelsTest, AGoKeyRecordsAtTheEndOfItsOwnPlaylist) {
    RecordCue(0, 10);
    Light(1, 70);
    Open("Cue");
    consoleDisplay->displayPopup(PanelId::PinFadeTime);
    Press(ConsoleKey::rightGo);
    EXPECT_THAT(Names(1), ElementsAre()) << "behind a pop-up nobody would see it";
    Screen().closeTopPopup();
    TouchTool("More");
    for (const auto key : {ConsoleKey::rightGo, ConsoleKey::bump1, ConsoleKey::record}) Press(key);
    // Both lists are joined, so a cue recorded into either of them would show up here.
    EXPECT_THAT(Names(0) + Names(1), ElementsAre("Cue 1")) << "nor behind the playlists";
    EXPECT_FALSE(MemoryApi::memoryData(0, 0).isRecorded);
    Touch("done");
    Press(ConsoleKey::rightGo);
    EXPECT_THAT(Names(0), ElementsAre("Cue 1"));
    EXPECT_THAT(Names(1), ElementsAre("Cue 1"));

    // The key is now refused with a message, and the form must not have moved to the playlist that
    // refused. The record key afterwards still goes to index 0.
    PlaylistApi::setPlaylistLocked(1, true);
    Light(1, 80);
    Open("Cue");
    Press(ConsoleKey::rightGo);
    Touch("ok");
    EXPECT_EQ(Form().title(), "Playlist 1 <New Item at End>") << "the playlist that the strip still frames";
    Press(ConsoleKey::record);
    EXPECT_THAT(Names(0), ElementsAre("Cue 1", "Cue 2"));
}

TEST_F(RecordPanelsTest, TheSelectorAddsEditsAndDeletesPlaylists) {
    Light(0, 10);
    Open("Cue");
    TouchTool("More");
    Touch("add");
    EXPECT_EQ(playbackState().recordPlaylist(), 2);
    // Puts the playback side on the last playlist, so that deleting one in front of it has to
    // shift the index from 2 to 1.
    playbackState().setPlaylist(false, 2);

    TouchTool("More");
    Press(ConsoleKey::edit);
    Screenshot("selector");
    TouchAt(PlaceOf(Find(StripCode::firstPlaylist + 2, Panel(PanelId::RecordCue)), 0.5, 0.8));
    Enter(0x1000, "Act Two");
    Turn(0, 3);
    Turn(1, 1);
    Screenshot("selector-form");
    Press(ConsoleKey::edit);
    const PlaylistStatus status = PlaylistApi::playlistStatus(2);
    EXPECT_EQ(status.name, "Act Two");
    EXPECT_TRUE(status.locked);
    EXPECT_EQ(status.releaseTime, 2) << "the lock comes first";

    // The first pass declines and all three playlists stay; the second agrees and two are left.
    for (const auto& [answer, left] : {std::pair{"No", 3}, {"Yes", 2}}) {
        const QGraphicsItem* const first = Find(int{StripCode::firstPlaylist}, Panel(PanelId::RecordCue));
        TouchAt(PlaceOf(first, 0.5, 0.2));
        TouchAt(PlaceOf(first, 0.5, 0.8));
        Touch(answer);
        EXPECT_EQ(PlaylistApi::playlistCount(), left);
        Press(ConsoleKey::edit);
    }
    // Both the playback side and the form must still mean the same playlist after the one before
    // it was deleted, although its index has changed.
    EXPECT_EQ(PlaylistApi::playlistName(playbackState().playlistIndex(false)), "Act Two");
    EXPECT_THAT(Items<GraphicsItemEditForm>().last()->title().toStdString(), testing::StartsWith("Act Two"));

    Touch("done");
    TouchTool("Act Two");
    EXPECT_EQ(PlaylistApi::playlistCount(), 2) << "the strip offers none that has gone";
    PlaylistApi::setPlaylistLocked(1, false);
    // The playlist formerly at index 2 is now at 1. Its new name must reach the open form by a
    // refresh alone.
    PlaylistApi::setPlaylistName(1, "Finale");
    Refresh();
    EXPECT_THAT(Items<GraphicsItemEditForm>().last()->title().toStdString(), testing::StartsWith("Finale"));
}

TEST_F(RecordPanelsTest, MemoriesGoToTheFirstFreeFaderOrToThatOfABumpKey) {
    Light(0, 50);
    Open("Memory");
    // Typed in small letters and stored in capitals.
    Enter(258, "foyer");
    Turn(1, 3);
    Touch("done");
    EXPECT_EQ(MemoryApi::memoryData(0, 0).radioGroup, "FOYER");
    EXPECT_EQ(MemoryApi::memoryData(0, 0).bumpMode, MemoryBump::radio);
    ReleaseAll();
    // With the memory above, this fills slots 0 to 19. Each gets its own level, slot 4 for example
    // 4 percent, so the check below can tell which one was updated.
    for (int slot = 1; slot < 20; ++slot) {
        Light(1, slot);
        Open("Memory");
        Press(ConsoleKey::bump1 + slot);
    }
    Restart();
    Light(2, 70);
    Open("Memory");
    EXPECT_EQ(Form().title(), "Main Page Memory 21") << "a full screen is not recorded over";
    // The panel opened behind the full screen, so the bump key would mean another memory without
    // going back first.
    Panel<PageablePanel>(PanelId::RecordMemory)->pageBack(1);
    Screenshot("record-memory");
    Press(ConsoleKey::bump1 + 4);
    Screenshot("record-memory-exists");
    Touch("update");

    ReleaseAll();
    MemoryApi::setMemoryLevel(0, 4, fullLevel, 0);
    EXPECT_THAT(Stage(), ElementsAre(0, 4, 70));
    EXPECT_EQ(MemoryApi::memoryName(0, 4), "Memory 5");
    const QList<MemoryData> memories = MemoryApi::memories(0, 0, MemoryApi::memoriesOnPage);
    // Still twenty: the update went into slot 4 and left slot 20 free.
    EXPECT_EQ(std::ranges::count(memories, true, &MemoryData::isRecorded), 20);
}

TEST_F(RecordPanelsTest, TheRecordKeyAsksWhenAnotherPageHasAMemoryOnTheFaderThatWasFree) {
    MemoryApi::addMemoryPage(1, "Second");
    Light(0, 50);
    MemoryApi::recordMemoryLook(1, 0, false);
    ReleaseAll();
    Light(1, 80);
    Open("Memory");
    // The form was opened for fader 0, which is free on the main page but taken on this one. The
    // check for an existing memory therefore has to be made again on recording.
    TouchTool("Second");
    Press(ConsoleKey::record);
    ASSERT_EQ(Screen().currentTab(), Tab::Record);
    Touch("update");
    ReleaseAll();
    MemoryApi::setMemoryLevel(1, 0, fullLevel, 0);
    EXPECT_THAT(Stage(), ElementsAre(50, 80, 0));
}

TEST_F(RecordPanelsTest, AMemoryThatCameToTheFreeFaderMeanwhileIsNotRecordedOver) {
    Light(0, 50);
    MemoryApi::recordMemoryLook(0, 0, false);
    Open("Memory");
    EXPECT_EQ(Form().title(), "Main Page Memory 2") << "recorded while the tab was closed";
    MemoryApi::recordMemoryLook(0, 1, false);
    Press(ConsoleKey::record);
    // The first press brings up the question, since memory 2 has been taken in the meantime. The
    // second must not count as an answer.
    Press(ConsoleKey::record);
    EXPECT_EQ(Screen().currentTab(), Tab::Record) << "recorded behind the open tab";
}

TEST_F(RecordPanelsTest, AnUpdateKeepsTheNameThatOthersGaveMeanwhile) {
    RecordCue(0, 50);
    MemoryApi::recordMemoryLook(0, 0, false);
    Light(1, 60);
    Open("Cue");
    TouchCue(0);
    Touch("done");
    // The form still dates from before the new name. Update may write the levels but must not put
    // the old name back. The memory below is treated the same way.
    CueApi::setCueName(0, 0, "Dawn");
    Refresh();
    Touch("update");
    Light(1, 70);
    Open("Memory");
    Press(ConsoleKey::bump1);
    MemoryApi::recordMemory(0, 0, "Foyer");
    Refresh();
    Touch("update");
    EXPECT_THAT(Names(), ElementsAre("Dawn"));
    EXPECT_EQ(MemoryApi::memoryName(0, 0), "Foyer");
}

TEST_F(RecordPanelsTest, PalettesAndGroupsAreRecordedAndDeletedSlotBySlot) {
    outputDevices->PatchFixtureRange("1/3", TypeNamed("LED RGB", "8 bit"), 201, 1);
    for (const QColor& color : {QColor(Qt::red), QColor(20, 40, 255)}) {
        Select({0, 2});
        ProgrammerApi::setSelectedColor(color);
        Open("Library");
        if (color != Qt::red) Enter(1, "Deep Blue");
        Press(ConsoleKey::record);
    }
    Open("Group");
    TouchAt(PlaceOf(Find(5, Panel(PanelId::RecordGroup))));
    Screenshot("record-group");
    Touch("done");
    // Recalling a group adds to the selection: fixture 1 is chosen here and the group brings 0 and
    // 2, which were selected when it was recorded.
    Select({1});
    SelectionApi::selectGroup(5);
    EXPECT_THAT(SelectionApi::selectedFixtures(), ElementsAre(0, 1, 2));

    // Recorded past the open panels, so the Library form must notice it and offer the fourth slot.
    PaletteApi::recordPalette(Family::color, 2, "By keys");
    Open("Library");
    EXPECT_EQ(Form().title(), "Color: Palette 4");
    Screenshot("record-palette");
    Touch("Color\n1");
    Touch("delete");
    // Deleting empties the slot without moving the others up: Deep Blue stays at index 1. Groups
    // are kept among the intensity palettes, so the one in slot 5 is checked there.
    EXPECT_FALSE(PaletteApi::isPaletteRecorded(Family::color, 0));
    EXPECT_EQ(PaletteApi::userPalettes(Family::color).entries.value(1).name, "Deep Blue");
    EXPECT_EQ(PaletteApi::userPalettes(Family::intensity).entries.value(5).name, "Group 6");

    const auto buttonColor = [] { return PaletteApi::userPalettes(Family::color).entries.value(1).color; };
    const QColor recorded = buttonColor();
    // Two invalid colours would compare equal, and the check after the restart would then prove
    // nothing.
    ASSERT_TRUE(recorded.isValid());
    Restart();
    EXPECT_EQ(buttonColor(), recorded);
}

// Fixture 0 got its 10 in the first cue; the second was recorded with that level still on stage.
// The new 55 has to arrive in the first.
TEST_F(RecordPanelsTest, UpdateWritesOnlyIntoWhatIsChosen) {
    RecordCue(0, 10);
    RecordCue(1, 20);
    Play(1);
    Light(0, 55);
    PressShifted(ConsoleKey::record);
    ASSERT_TRUE(IsOnTop(PanelId::UpdateSelector));
    Touch("Playlist 1  Cue 1 [cue where last changed]");
    Screenshot("update");
    Touch("Playlist 1  Cue 2 [current cue]");
    emit facadeCore->messageRaised("A message that comes in between changes nothing.");
    Touch("ok");
    Press(ConsoleKey::record);
    EXPECT_FALSE(IsOnTop(PanelId::UpdateSelector));
    EXPECT_THAT(Stage(), ElementsAre(55, 20, 0));
    EXPECT_THAT(Play(0), ElementsAre(55, 0, 0));
}

TEST_F(RecordPanelsTest, TheCompactEditionPagesThroughMemoriesByEights) {
    editionFlag = true;
    Restart();
    Light(0, 50);
    Open("Memory");
    auto& pages = *Panel<PageablePanel>(PanelId::RecordMemory);
    // Asks for far more pages than there are, so the panel has to stop at the last one. That page
    // starts at index 392, and its eighth key is 399, shown as Memory 400.
    pages.pageForward(100);
    EXPECT_FALSE(pages.canPageForward());
    Screenshot("record-memory-compact");
    Press(ConsoleKey::bump1 + 7);
    EXPECT_EQ(MemoryApi::memoryName(0, 399), "Memory 400");
}

TEST_F(RecordPanelsTest, ANewCueLeavesTheOthersTheirNumbersWhileThereIsRoom) {
    // The order of the first three must match the button names picked by index further down. atEnd
    // has no button and must be kept away from that array.
    enum { before, after, over, atEnd };
    const struct {
        // start and step number the two existing cues, 1000 and 1000 giving 1000 and 2000. A cue
        // between them gets the middle, 1500, and one before the first gets half of it, 500. At
        // the end the next full thousand follows, so 20500 leads to 21000. Between 7000 and 7001
        // there is no room, so the list is renumbered to 1000 and 2000 and the new cue takes 1500.
        int start, step, row, where;
        std::vector<int> numbers;
    } cases[] = {
        {1000, 1000, 0, atEnd, {1000, 2000, 3000}},      {1000, 1000, 0, after, {1000, 1500, 2000}},
        {1000, 1000, 0, before, {500, 1000, 2000}},      {10000, 10500, 0, atEnd, {10000, 20500, 21000}},
        {10000, 10000, 0, after, {10000, 15000, 20000}}, {1000, 500, 1, before, {1000, 1250, 1500}},
        {10000, 10000, 1, over, {10000, 20000}},         {7000, 1, 0, after, {1000, 1500, 2000}},
    };
    RecordCue(0, 10);
    RecordCue(0, 20);
    CueListClass& list = *cueListPool->GetListByIndex(0);
    for (const auto& [start, step, row, where, expected] : cases) {
        while (list.GetItemCount() > 2) CueApi::removePlaylistEntry(0, 2);
        list.Renumber(0, 1, start, step);
        Light(1, 30);
        Open("Cue");
        if (where != atEnd) TouchCue(row);
        Press(ConsoleKey::record);
        if (where != atEnd) Touch(std::array{"insertbefore", "insert", "replace"}[where]);
        std::vector<int> numbers;
        for (int entry = 0; entry < list.GetItemCount(); ++entry) numbers.push_back(list.GetItem(entry)->number);
        EXPECT_EQ(numbers, expected);
    }
}
