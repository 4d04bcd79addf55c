/*
 * Drives the cue form by touches and console keys, then reads the outcome back through the facade.
 * A typical test selects rows, presses Edit to open the form, changes some of its rows and ends
 * with a second Edit or Done, which stores, or with Release, which drops the edits. Cues and
 * playlists count from 0, lights from 1: cues 0 to 3 of the left playlist hold lights 1 to 4, so
 * Lit() tells which cue is on stage. Some tests also change the show behind the selection or the
 * open form, to check that both follow their cue and not a row number.
 */
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/panels/playback/CueForm.h"
#include "bramble_ui/panels/playback/EditedShow.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"

namespace {
class CueEditor : public EditedShow {
  protected:
    void SetUp() override {
        EditedShow::SetUp();
        TouchSubItem("L Playback");
    }
    // Selects the rows first to last of the left list, both included. Shift is held for the second
    // touch alone, so that it extends the selection, and is let go again before the test goes on.
    static void Select(int first, int last) {
        TouchAt(PlaceOf(List(0).itemAt(first)));
        if (last == first) return;
        KeyDown(ConsoleKey::leftShift);
        TouchAt(PlaceOf(List(0).itemAt(last)));
        KeyUp(ConsoleKey::leftShift);
    }
    // Dereferences the result unchecked, so the entry must exist in playlist 0.
    static ItemFadetime Times(int entry) { return *CueApi::playlistEntryFadetime(0, entry, ItemFadetime::base); }
};

TEST_F(CueEditor, DoneWritesWhatWasEditedToTheSelectedCuesAndCancelNothing) {
    // Storm alone gets a delay of 7, so the two selected cues disagree on the delay and agree on
    // the fade, which is what the form has to show below.
    CueApi::setCueDelayTime(0, 2, ItemFadetime::base, 7);
    CueApi::setPlaylistEntryActions(0, 1, TwoSteps());
    // Taken from Preset, which is outside the selection. It also serves as the expected value for
    // Dawn and Curtain call, so the setup has to record these cues with equal times.
    const ItemFadetime before = Times(0);
    Select(1, 2);
    Screenshot("cue-editor");
    Press(ConsoleKey::edit);
    EXPECT_EQ(Text(CueRows::name), "Dawn, ...");
    EXPECT_TRUE(Form().findProperty(CueRows::delay)->differing);
    EXPECT_FALSE(Form().findProperty(CueRows::fade)->differing);
    Enter(0, CueRows::fade, "12");
    Screenshot("cue-editor-editing");
    EXPECT_TRUE(Log().contains("Storm UpFade set to 12"));
    // The Release lamp is orange while there are edits to drop, and must lose that colour once
    // they are dropped.
    EXPECT_EQ(Lamp(ConsoleKey::release).ledColor(), theme().ledOrange);
    Press(ConsoleKey::release);
    EXPECT_NE(Lamp(ConsoleKey::release).ledColor(), theme().ledOrange);
    EXPECT_EQ(Times(1), before);

    Press(ConsoleKey::edit);
    Enter(0, CueRows::fade, "9");
    Choose(1, CueRows::followMode, "Follow On In Time");
    Enter(1, CueRows::followTime, "2");
    Touch("done");
    // Everything below is read after the restart, so it has to have been saved with the show and
    // not merely held by the form.
    Restart();
    EXPECT_EQ(Times(0), before);
    // Both cues take the fade of 9, but each keeps its own delay, 0 and 7: a row that was not
    // edited is not levelled out to the value of the first cue.
    EXPECT_EQ(Times(1), (ItemFadetime{.delay = 0, .fade = 9}));
    EXPECT_EQ(Times(2), (ItemFadetime{.delay = 7, .fade = 9}));
    EXPECT_EQ(Times(3), before);
    EXPECT_EQ(CueApi::playlistEntryFollowTime(0, 2), 2);
    // The form showed "Dawn, ..." as the name of the two cues. That text must not end up in either
    // of them.
    EXPECT_EQ(CueApi::playlistEntryNames(0), QStringList({"Preset", "Dawn", "Storm", "Curtain call"}));
    EXPECT_EQ(Steps(*CueApi::playlistEntryActions(0, 1)), Steps(TwoSteps()));
}

TEST_F(CueEditor, EditBringsItsCueIntoViewAndThenTheListGoesBackToTheOneOnStage) {
    // Appended to the four recorded cues, these make rows 0 to 23, so row 20 is far from the top
    // and still has rows below it.
    for (int cue = 0; cue < 20; ++cue) CueApi::addCueToPlaylist(0, -1, false, {}, "More");
    GraphicsItemPlaylist& list = List(0);
    // Polls until the offset is exactly the expected one, as the list may still be scrolling when
    // the check begins. It gives up after the default timeout of qWaitFor.
    const auto comesToRest = [&](qreal offset) {
        return QTest::qWaitFor([&] { return list.scrollOffset() == offset; });
    };
    Wait(2s);
    // Row 0 has to be in view before Select can touch it.
    list.scrollToTop();
    Select(0, 0);
    PlaylistApi::playlistGotoEntry(0, 20, false);
    Wait(2s);
    // The offset that puts the middle of row 20 in the middle of the list. With rows 40 high and a
    // list 200 high it is 820 - 100 = 720.
    const qreal onStage = 20.5 * list.rowHeight() - list.height() / 2;
    ASSERT_TRUE(comesToRest(onStage)) << list.scrollOffset();
    Press(ConsoleKey::edit);
    EXPECT_EQ(Text(CueRows::name), "Preset");
    EXPECT_TRUE(comesToRest(0));
    Press(ConsoleKey::release);
    EXPECT_TRUE(comesToRest(onStage));
}

TEST_F(CueEditor, ADownDelayBorrowsTheFadeOnlyInCuesThatAreShownOrGivenIt) {
    // Cue 0 gets a down delay but no down fade of its own, and cue 1 gets neither. After storing,
    // cue 0 must have a down fade of 8, equal to its fade, while cue 1 stays at -1 although it was
    // selected and stored along with it.
    CueApi::setCueFadeTime(0, 0, ItemFadetime::base, 8);
    CueApi::setCueDownDelayTime(0, 0, ItemFadetime::base, 2);
    Select(0, 1);
    Press(ConsoleKey::edit);
    Choose(1, CueRows::link, "Storm");
    Press(ConsoleKey::edit);
    EXPECT_EQ(CueApi::playlistEntryLinkIndex(0, 1), 2);
    EXPECT_EQ(Times(0).downFade, 8);
    EXPECT_EQ(Times(1).downFade, -1);

    Press(ConsoleKey::edit);
    Enter(2, CueRows::colorDelay, "1");
    Press(ConsoleKey::edit);
    // The edit gave a colour delay and no colour fade. The 8 that cue 1 receives with it was set
    // on cue 0, the first of the selection.
    EXPECT_EQ(CueApi::playlistEntryFadetime(0, 1, ItemFadetime::color), (ItemFadetime{.delay = 1, .fade = 8}));
}

TEST_F(CueEditor, ATimecodeMovesTheOtherSelectedCuesAlongWithinTheDay) {
    PlaylistApi::setPlaylistTimecodeSource(0, TimecodeSource::firstInternal);
    // Cues 0 to 2 are selected, and moving the first from 10 s to 5 s is a shift of -5 s. The
    // second goes from 20 s to 15 s. The third would land at -2 s, before the day begins, so it
    // keeps its 3 s. The fourth is not selected and keeps its 40 s.
    for (int entry = 0; const int ms : {10000, 20000, 3000, 40000}) CueApi::setCueTimecodeTime(0, entry++, ms);
    Select(0, 2);
    Press(ConsoleKey::edit);
    EXPECT_TRUE(IsOffered(CueForm::timecode));
    Form().setPropertyValue(CueForm::timecode, QTime(0, 0, 5), true);
    Press(ConsoleKey::edit);
    for (int entry = 0; const int ms : {5000, 15000, 3000, 40000})
        EXPECT_EQ(CueApi::playlistEntryTimecodeTime(0, entry++), ms);
}

TEST_F(CueEditor, ActionsAreStoredAsChosenAndShownAgain) {
    const auto number = [](Handle handle) { return static_cast<int>(handle.value()); };
    using enum MacroKind;
    // The rows are the texts to choose from the first action row downwards, and step is the stored
    // macro laid out flat, the kind first and its values after it. Cues, memories and playlists
    // are expected by handle, not by index. The Go case has to stay last, because the cue is run
    // with it after the loop.
    const struct {
        std::vector<std::string> rows;
        std::vector<int> step;
    } cases[] = {
        {{"Timecode", "Reset Timecode", "Internal 2"}, {int(ResetInternalTimecode), 1, 1, 0}},
        {{"Playlist", "Goto", PlaylistApi::playlistName(1).toStdString(), "Solo"},
         {int(GotoCueAndRun), number(CueApi::playlistEntryHandle(1, 1))}},
        {{"Memory", "Bump On", MemoryApi::memoryPageName(0).toStdString(), "Mirror ball"},
         {int(BumpLookDown), number(MemoryApi::memoryHandle(0, 20))}},
        {{"Tessary", "Send Midi", "0x90 0x40 0x40 "}, {int(SendMidi), 0}},
        {{"Tessary", "DBO", "on"}, {int(DBO), 1}},
        {{"None"}, {}},
        {{"Playlist", "Go", PlaylistApi::playlistName(1).toStdString()},
         {int(Go), number(PlaylistApi::playlistHandle(1))}},
    };
    MemoryControl::FindPage(0)->FindOrCreateItem(1500);  // as the command line makes them; it is on no fader
    Select(0, 0);
    for (const auto& [rows, step] : cases) {
        Press(ConsoleKey::edit);
        for (int row = CueForm::firstAction; const std::string& text : rows) Choose(4, row++, text);
        EXPECT_FALSE(Form().findProperty(CueForm::firstAction + 1)->options.contains("sACN Priority"));
        Press(ConsoleKey::edit);
        EXPECT_EQ(Steps(*CueApi::playlistEntryActions(0, 0)), step) << rows.back();
        // Opens the form afresh, so that the texts come from the stored macro and not from the
        // choices just made. Release then closes it, and the next case can begin with Edit again.
        Press(ConsoleKey::edit);
        for (int row = CueForm::firstAction; const std::string& text : rows) EXPECT_EQ(Text(row++), text);
        Screenshot("cue-editor-action");
        Press(ConsoleKey::release);
    }
    Press(ConsoleKey::leftGo);
    Wait(10s);
    // Light 1 is the cue itself. Light 11 is the first cue of the right playlist, started by the
    // action left over from the last case.
    EXPECT_EQ(Lit(), QList({1, 11}));
}

TEST_F(CueEditor, AResetKeepsItsTimeWhenItsClockIsChanged) {
    constexpr auto reset = std::uint32_t(MacroKind::ResetInternalTimecode);
    // Choosing the second clock turns the first two values from 0 to 1. The 60000 and the message
    // have no part in that choice and must survive it.
    CueApi::setPlaylistEntryActions(0, 0, {"Hello", {}, {{reset, {}, {{0, {}}, {0, {}}, {60000, {}}}}}});
    Select(0, 0);
    Press(ConsoleKey::edit);
    Choose(4, CueForm::firstAction + 2, "Internal 2");
    Press(ConsoleKey::edit);
    EXPECT_EQ(Steps(*CueApi::playlistEntryActions(0, 0)), std::vector({int(reset), 1, 1, 60000}));
    EXPECT_EQ(CueApi::playlistEntryActions(0, 0)->message, "Hello");
}

TEST_F(CueEditor, GoRunsTheCueBehindTheOneThatWasDeletedOnStage) {
    Press(ConsoleKey::leftGo);
    Select(0, 0);
    Press(ConsoleKey::edit);
    // Each round deletes the cue on stage, which is row 0, with two touches on that row. The light
    // must stay as it is until Go brings the next cue: light 1, then 2 after the first round and 3
    // after the second.
    for (int round = 0; round < 2; ++round) {
        const QList<int> before = Lit();
        TouchAt(PlaceOf(List(0).itemAt(0), 0.05));
        TouchAt(PlaceOf(List(0).itemAt(0), 0.78));
        EXPECT_EQ(Lit(), before);
        Press(ConsoleKey::leftGo);
        EXPECT_EQ(Lit(), QList({before.value(0) + 1}));
    }
    EXPECT_EQ(CueApi::playlistEntryNames(0), (QStringList{"Storm", "Curtain call"}));
}

TEST_F(CueEditor, TheFormKeepsItsCueWhileOthersComeAndGo) {
    Select(1, 1);
    Press(ConsoleKey::edit);
    Enter(0, CueRows::name, "Dusk");
    // Inserted at the front, this moves Dawn from row 1 to row 2. The fade set next on entry 2 is
    // therefore Dawn's, and the open form has to show it.
    CueApi::addCueToPlaylist(0, 0, false, {RecordSource::cue, 0, 3}, "Inserted by a script");
    CueApi::setCueFadeTime(0, 2, ItemFadetime::base, 9);
    Refresh();
    EXPECT_EQ(Text(CueRows::fade), "9 s");
    EXPECT_EQ(List(0).selectedRows(), QList({2}));
    EXPECT_TRUE(Form().hasEdits());
    // What is still turned when it has gone is not meant for its neighbour.
    CueApi::removePlaylistEntry(0, 2);
    // With Dawn gone, entry 2 is Storm. Its fade is noted before the turn, to prove that the turn
    // did not reach it.
    const double fade = Times(2).fade;
    Refresh();
    Turn(0, 5);
    EXPECT_EQ(Message().toStdString(), "This cue was deleted meanwhile.");
    Touch("ok");
    EXPECT_TRUE(Items<GraphicsItemEditForm>().isEmpty());
    EXPECT_EQ(CueApi::playlistEntryNames(0), QStringList({"Inserted by a script", "Preset", "Storm", "Curtain call"}));
    EXPECT_EQ(Times(2).fade, fade);
}

TEST_F(CueEditor, TheChosenCueStaysChosenWhenOneIsRecordedAboveIt) {
    Select(1, 1);
    // Dawn moves to row 2 and Preset to row 1, so a selection remembered by row number would open
    // Preset.
    CueApi::addCueToPlaylist(0, 0, false, {RecordSource::cue, 0, 3}, "Inserted by a script");
    Refresh();
    TouchTool("Edit in Blind");
    EXPECT_TRUE(ProgrammerApi::blindCaption().item.contains("Dawn"));
}

TEST_F(CueEditor, ALockedPlaylistRefusesAndTheSelectorMakesANewOne) {
    Select(0, 0);
    PlaylistApi::setPlaylistLocked(0, true);
    Press(ConsoleKey::edit);
    EXPECT_TRUE(Items<GraphicsItemEditForm>().isEmpty());

    TouchSubItem("R Playback");
    EXPECT_EQ(playbackState().playlistIndex(true), 1);
    Screenshot("cue-editor-right");
    TouchTool("Select Playlist");
    Touch("add");
    // The new playlist goes to the right side, which the argument true stands for, and the left
    // side keeps playlist 0.
    EXPECT_EQ(PlaylistApi::playlistName(2), "Playlist 3");
    EXPECT_EQ(playbackState().playlistIndex(true), 2);
    EXPECT_EQ(playbackState().playlistIndex(false), 0);
    TouchTool("Edit in Blind");
    EXPECT_EQ(Screen().shownPanelId(), PanelId::RightPlaylist) << "without a cue the grid would be the live one";
    TouchTool("Select Playlist");
    TouchTool("Options");
    EXPECT_EQ(Button("add"), nullptr) << "the list of playlists makes room for the page";
}

TEST_F(CueEditor, ACueIsEditedBlindWithoutTheStageMoving) {
    Select(1, 1);
    TouchTool("Edit in Blind");
    EXPECT_TRUE(ProgrammerApi::blindCaption().item.contains("Dawn"));
    EXPECT_NE(Screen().shownPanelId(), PanelId::LeftPlaylist);
    // Fixtures count from 0 here, so this is light 9. It must stay dark until the blind edit is
    // stored and the cue is run, and then come up together with Dawn's own light 2.
    ProgrammerApi::setFixtureIntensity(8, 100);
    EXPECT_EQ(Lit(), QList<int>());
    ProgrammerApi::blindModeUpdateItem();
    PlaylistApi::playlistGotoEntry(0, 1, false);
    EXPECT_EQ(Lit(), QList({2, 9}));
}
}  // namespace
