/*
 * Runs the facade against a live engine: lights are set, recorded into cues, memories and
 * palettes, and then played so that the levels on stage can be compared. FacadeRecording supplies
 * a playlist of three plain cues for each test, and its helpers pair every release with enough
 * time for the fades to end. Control usually goes from the programmer to a recording call, through
 * a release, and back through Play. Facade calls count from 0 while typed keys and Value count
 * from 1, so that "{cue}2" is Play(1) and "3@30" is Light(2, 30). Edits go in by touch, as facade
 * calls, or by keys, as macros, and several tests run both against the same expectation.
 */
#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/facade/FamilyTimeApi.h"
#include "bramble_ui/facade/InfoApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/undo/Undo.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"

namespace {
/// The first playlist has three cues, A to C, each of which lights one fixture and no other.
struct FacadeRecording : RunningFacade {
    // Each cue is recorded from a programmer that still holds the light of the cue before. That
    // light is therefore set to 0 first: cue B is recorded with light 0 at 0 and light 1 at 100.
    // Without the zero, B and C would light several fixtures. The release at the end lets each
    // test begin with a dark stage and an empty programmer.
    FacadeRecording() {
        for (int cue = 0; cue < 3; ++cue) {
            Light(cue, 100);
            if (cue > 0) Light(cue - 1, 0);
            CueApi::addCueToPlaylist(0, cue, false, {}, QChar('A' + cue));
        }
        ReleaseAll();
    }
    // Empties the programmer and takes playlists and memories off the stage. The three seconds let
    // release fades run out, so that the next look isn't mixed with the rest of the last one.
    void ReleaseAll() {
        ProgrammerApi::fullReleaseAllItems();
        Pass(3s);
    }
    // Spells the order of the cues as one word, such as "BCA". This reads clearly only while the
    // cues have names of one letter.
    static QString Cues() { return CueApi::playlistEntryNames(0).join(""); }
    // Takes the place of the cue in the list, not its number, and returns the levels in percent
    // once the stage has had time to settle. Places shift when cues are inserted, moved or
    // removed, so a test has to work out the place anew after each edit.
    std::vector<int> Play(int cue) {
        PlaylistApi::playlistGotoEntry(0, cue, true);
        return Stage();
    }
    // Records all that the programmer holds, not only the given fixture: a light set before the
    // call goes into the memory too. The programmer is emptied afterwards, so that what is seen
    // later comes from the memory.
    void RecordMemory(int memory, int fixture, double percent) {
        Light(fixture, percent);
        MemoryApi::recordMemoryLook(0, memory, false);
        MemoryApi::recordMemory(0, memory, {});
        ClearProgrammer();
    }
};
}  // namespace

TEST_F(FacadeRecording, CuesPlayHaltAndRelease) {
    EXPECT_THAT(Stage(0ms), ElementsAre(0, 0, 0));
    EXPECT_THAT(Play(0), ElementsAre(100, 0, 0));
    EXPECT_EQ(PlaylistApi::playlistRunState(0), RunState::onCue);
    PlaylistApi::playlistGo(0);
    Pass(1s);
    EXPECT_EQ(PlaylistApi::playlistRunState(0), RunState::running);
    // The fade to B is still running after one second, so this halts it midway. The next Go then
    // finishes that same fade instead of going on to C, which is why the stage shows light 1
    // alone.
    PlaylistApi::playlistPauseBack(0);
    EXPECT_EQ(PlaylistApi::playlistRunState(0), RunState::halted);
    EXPECT_EQ(CueApi::playlistEntryRunState(0, 1), EntryState::halted);
    PlaylistApi::playlistGo(0);
    EXPECT_THAT(Stage(), ElementsAre(0, 100, 0));
    // Without this the next Go would lead from B to C. Levels count in thousandths of a percent,
    // so that a master of 50000 brings A's 100 down to 50.
    PlaylistApi::setPlaylistNextEntry(0, 0);
    PlaylistApi::setPlaylistMaster(0, 50000, 0);
    PlaylistApi::playlistGo(0);
    EXPECT_THAT(Stage(), ElementsAre(50, 0, 0));
    // The second release time has to replace the first. From 50, a straight fade over 2 s is at
    // 27.5 after 900 ms, within the 22 to 28 allowed; one over 5 s would still be at 41.
    PlaylistApi::setPlaylistReleaseTime(0, 5);
    PlaylistApi::setPlaylistReleaseTime(0, 2);
    PlaylistApi::playlistRelease(0);
    EXPECT_NEAR(Stage(900ms)[0], 25, 3);
    EXPECT_EQ(PlaylistApi::playlistRunState(0), RunState::released);
}

TEST_F(FacadeRecording, CuesComeGoAndMoveWhileTheCurrentOneStays) {
    // B is on stage throughout while its place changes from 1 to 0, 1, 2 and back to 1. The list
    // has to follow the cue itself, for a remembered place would name another cue by the end.
    Play(1);
    CueApi::movePlaylistEntry(0, 0, 2);
    EXPECT_EQ(Cues(), "BCA");
    CueApi::movePlaylistEntry(0, 1, 0);
    // A place of -1 inserts before the first cue. ABC has become BCA and then CBA by the moves, so
    // the copy of B makes it DCBA.
    CueApi::insertCueAfter(0, -1, {RecordSource::cue, 0, 1}, "D");
    EXPECT_EQ(Cues(), "DCBA");
    // Removing C leaves DBA, and the replacing call then puts E in the place of A. The last call
    // names an empty memory as its source, so nothing may be added, although place 99 lies beyond
    // the end.
    CueApi::removePlaylistEntry(0, 1);
    CueApi::addCueToPlaylist(0, 2, true, {RecordSource::cue, 0, 0}, "E");
    CueApi::addCueToPlaylist(0, 99, false, {RecordSource::memory, 0, 0}, "no such memory");
    EXPECT_EQ(Cues(), "DBE");
    EXPECT_EQ(PlaylistApi::playlistStatus(0).currentEntryName, "B");
}

TEST_F(FacadeRecording, ADeletedCueReturnsBetweenThoseThatAreThere) {
    // Each deletion numbers the others anew, so that the new cues get numbers that older ones had.
    const auto deleteAndReturn = [&](int deleted, int newPlace, const QString& newName) {
        CueApi::removePlaylistEntry(0, deleted);
        Light(deleted == 0 ? 2 : 0, 50);
        CueApi::insertCueAfter(0, newPlace, {}, newName);
        ReleaseAll();
        EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Deletion), UndoResult::Done);
        const QString cues = Cues();
        // Finds A, B and C by name, since their places differ after each round, and checks that
        // each still lights its own fixture alone. The new cues are left out of this check.
        for (const int light : {0, 1, 2}) {
            const std::vector<int> look = {light == 0 ? 100 : 0, light == 1 ? 100 : 0, light == 2 ? 100 : 0};
            EXPECT_EQ(Play(static_cast<int>(cues.indexOf(QChar('A' + light)))), look) << "with " << cues.toStdString();
        }
        ReleaseAll();
        return cues;
    };
    // Taken step by step: ABC loses B, D goes in after A to make ADC, and B comes back right
    // behind A, so ABDC. The returning cue stands next to its old neighbour and not behind the
    // newcomer.
    EXPECT_EQ(deleteAndReturn(1, 0, "D"), "ABDC");
    EXPECT_EQ(deleteAndReturn(0, -1, "E"), "AEBDC");
    // Moves E to the end, which gives ABDCE, so that the next round deletes the first cue of a
    // list whose order is no longer that of recording.
    CueApi::movePlaylistEntry(0, 1, 4);
    EXPECT_EQ(deleteAndReturn(0, 0, "F"), "ABFDCE");
    CueApi::movePlaylistEntry(0, 2, 5);
    EXPECT_EQ(deleteAndReturn(0, 4, "G"), "ABDCEFG");
    // The list is numbered anew twice, so that the returning cue has to find its place among other
    // numbers than before. The rounds after it delete the second cue and insert once behind the
    // first and once before it.
    CueListClass& list = *cueListPool->FindListByName("Playlist 1");
    list.Renumber(0, 6, 1000, 400);
    EXPECT_EQ(deleteAndReturn(1, 0, "H"), "ABHDCEFG");
    list.Renumber(0, 7, 500, 1000);
    EXPECT_EQ(deleteAndReturn(1, -1, "I"), "IABHDCEFG");
    EXPECT_GT(list.GetItem(0)->number, 0) << "Go To 0 releases the list";
}

TEST_F(FacadeRecording, AHaltedFadeStaysWhereItIsWhenTheCueThatItTracksFromIsMoved) {
    Play(0);
    // The second Go comes while the fade to B is still under way, so two fades overlap when the
    // list is halted: light 0 is on its way down from A while C is already the target.
    for (int go = 0; go < 2; ++go) {
        PlaylistApi::playlistGo(0);
        Pass(400ms);
    }
    PlaylistApi::playlistPauseBack(0);
    const std::vector<int> halted = Stage(100ms);
    // Shows that light 0 is really in the middle of its fade. At 0 or 100 the comparison below
    // would also hold for a list that had jumped to the end.
    ASSERT_THAT(halted[0], testing::AllOf(testing::Gt(10), testing::Lt(90)));
    // Puts B before A, so that A is now the cue before C. Light 0, which C takes from the cues
    // before it, would then head for A's 100 if the halted fade were worked out anew.
    CueApi::movePlaylistEntry(0, 1, 0);
    EXPECT_EQ(Stage(100ms), halted);
}

TEST_F(FacadeRecording, NoCueLooksDifferentBecauseAnotherWasEdited) {
    using Look = std::vector<int>;
    // Plays the whole list from a released stage and returns one look for each cue, in list order.
    // A change in any cue, not just the edited one, thus makes the comparison fail.
    const auto looks = [&] {
        ReleaseAll();
        std::vector<Look> all;
        for (int cue = 0; cue < PlaylistApi::playlistEntryCount(0); ++cue) all.push_back(Play(cue));
        return all;
    };
    const Look a{100, 0, 0}, b{0, 100, 0}, c{0, 0, 100}, inserted{100, 0, 40};
    // The new cue takes A's light from the stage along with the 40 from the programmer, hence
    // {100, 0, 40}. B comes after it and must not inherit that 40 on light 2.
    Play(0);
    Light(2, 40);
    CueApi::addCueToPlaylist(0, 1, false, {}, "Inserted");
    EXPECT_THAT(looks(), ElementsAre(a, inserted, b, c));
    // The list goes from a, inserted, b, c to a, c, inserted, b and then to c, inserted, b, a. The
    // inserted cue is on stage meanwhile and ends at its old place, and the stage must not change
    // at all.
    Play(1);
    CueApi::movePlaylistEntry(0, 3, 1);
    CueApi::movePlaylistEntry(0, 0, 3);
    EXPECT_EQ(Stage(0ms), inserted);
    EXPECT_THAT(looks(), ElementsAre(c, inserted, b, a));

    // The first cue is now the old C, changed on stage; the third is the old B, changed in blind.
    // The 20 on light 1 still stands in the stage's programmer while B is edited, yet B keeps its
    // 100 there.
    Play(0);
    Light(1, 20);
    CueApi::updateCue(0, 0);
    ProgrammerApi::editCueInBlind(0, 2);
    Light(2, 10);
    ProgrammerApi::blindModeUpdateItem();
    EXPECT_THAT(looks(), ElementsAre(Look{0, 20, 100}, inserted, Look{0, 100, 10}, a));
}

TEST_F(FacadeRecording, ACueThatIsUpdatedWhileAnotherPlaysKeepsItsLook) {
    // Three sources are on stage during the update: B with light 1, the memory with light 0 at 20,
    // and the programmer with light 2 at 30. Only the programmer's value may go into A, so A
    // becomes {100, 0, 30} and B stays as it was.
    RecordMemory(0, 0, 20);
    Play(1);
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    Stage();
    Light(2, 30);
    CueApi::updateCue(0, 0);
    MemoryApi::setMemoryLevel(0, 0, 0, 0);
    ReleaseAll();
    EXPECT_THAT(Play(0), ElementsAre(100, 0, 30));
    EXPECT_THAT(Play(1), ElementsAre(0, 100, 0));
    // B is on stage and light 0 is dark there already. Setting it to 0 is still a change for A,
    // where it stood at 100.
    Light(0, 0);
    CueApi::updateCue(0, 0);
    EXPECT_THAT(Play(0), ElementsAre(0, 0, 30)) << "a level that is set counts though the stage had it already";
}

TEST_F(FacadeRecording, AChangeTracksOnWhenOnlyChangesAreRecorded) {
    // With this setting the cue after the edited one is no longer guarded. B shows light 2 at 40
    // because the value runs on from A; in the default mode B would keep its look.
    SettingsApi::setRecordChangesOnly(true);
    Play(0);
    Light(2, 40);
    CueApi::updateCue(0, 0);
    ReleaseAll();
    EXPECT_THAT(Play(1), ElementsAre(0, 100, 40));
}

TEST_F(FacadeRecording, ALinkThatIsStoredAgainKeepsItsCount) {
    // The first call creates the link and the second stores the same target again. The count of 3
    // between them stands for a loop that is partly done, and a repeated store must not begin it
    // anew.
    CueApi::setCueLinkIndex(0, 1, 0);
    CueClass& cue = *cueListPool->FindListByName("Playlist 1")->GetItem(1);
    cue.loopCount = 3;
    CueApi::setCueLinkIndex(0, 1, 0);
    EXPECT_EQ(cue.loopCount, 3);
}

TEST_F(FacadeRecording, TimesFollowsAndLinksPlayAndAreSaved) {
    CueApi::setCueFadeTime(0, 0, ItemFadetime::base, 0.5);
    CueApi::setCueFadeTime(0, 0, ItemFadetime::shape, 1.1);
    CueApi::setCueDownTime(0, 0, ItemFadetime::base, 7);
    // A follow time alone doesn't make the cue follow: the mode stays at waitForGo until it is set
    // itself.
    CueApi::setCueFollowTime(0, 0, 2);
    EXPECT_EQ(CueApi::playlistEntryFollowMode(0, 0), FollowMode::waitForGo);
    CueApi::setCueFollowMode(0, 0, FollowMode::inTime);
    // Links A to C, so that the follow leads past B. B is then left for the timecode part below,
    // where it is due at 61 s.
    CueApi::setCueLinkIndex(0, 0, 2);
    CueApi::setCueTimecodeTime(0, 1, 61000);
    Start();
    // The base times hold the fade of 0.5 and the down time of 7 together, and the shape has its
    // own fade. Colour was never given a time and so reads as the empty value, not as a copy of
    // the base.
    EXPECT_EQ(CueApi::playlistEntryFadetime(0, 0, ItemFadetime::base), (ItemFadetime{0, 0.5, 0, 7}));
    EXPECT_EQ(CueApi::playlistEntryFadetime(0, 0, ItemFadetime::shape)->fade, 1.1);
    EXPECT_EQ(CueApi::playlistEntryFadetime(0, 0, ItemFadetime::color), ItemFadetime());
    PlaylistApi::playlistGotoEntry(0, 0, true);
    // After 1 s the fade of 0.5 s is over and the follow time of 2 s isn't, so A stands alone.
    // Five seconds later the follow has taken the link to C, and light 1 stays dark.
    EXPECT_THAT(Stage(1s), ElementsAre(100, 0, 0));
    EXPECT_THAT(Stage(5s), ElementsAre(0, 0, 100));

    PlaylistApi::setPlaylistTimecodeSource(0, TimecodeSource::firstInternal);
    // The arguments are hours, minutes, seconds and frames: one minute and 15 frames read as 60500
    // ms, so 15 frames make half a second. B is due at 61000, half a second after the clock
    // starts.
    PlaylistApi::setTimecodeTime(TimecodeSource::firstInternal, 0, 1, 0, 15);
    EXPECT_EQ(PlaylistApi::timecodeTime(TimecodeSource::firstInternal), 60500);
    PlaylistApi::setTimecodeRunning(TimecodeSource::firstInternal, true);
    EXPECT_THAT(Stage(), ElementsAre(0, 100, 0));
}

TEST_F(FacadeRecording, AChaseRunsUntilItIsSwitchedOff) {
    PlaylistApi::setPlaylistChaseFlags(0, ChaseFlag::chase | ChaseFlag::forward | ChaseFlag::solo);
    // At 120 steps a minute a step lasts 500 ms. After 1100 ms there have been two, from 0 to 2.
    // The 700 ms without the chase flag would be enough for another step, and the 600 ms in
    // reverse are enough for just one, back to 1.
    PlaylistApi::setPlaylistRate(0, 120);
    PlaylistApi::playlistGotoEntry(0, 0, true);
    Pass(1100ms);
    EXPECT_EQ(PlaylistApi::playlistStatus(0).currentEntry, 2);
    PlaylistApi::setPlaylistChaseFlags(0, ChaseFlag::forward);
    Pass(700ms);
    EXPECT_EQ(PlaylistApi::playlistStatus(0).currentEntry, 2);
    PlaylistApi::setPlaylistChaseFlags(0, ChaseFlag::chase | ChaseFlag::reverse | ChaseFlag::solo);
    Pass(600ms);
    EXPECT_EQ(PlaylistApi::playlistStatus(0).currentEntry, 1);
}

TEST_F(FacadeRecording, ALockedPlaylistRefusesEdits) {
    PlaylistApi::setPlaylistLocked(0, true);
    Play(0);
    Light(0, 10);
    // Saving comes after the lock, the playing and the light, so that the show counts as unchanged
    // from here on. An edit that got through would mark it as changed, which one check at the end
    // finds for all the calls.
    ShowApi::saveFile();
    CueApi::addCueToPlaylist(0, 0, true, {}, "X");
    CueApi::insertCueAfter(0, 0, {}, "X");
    CueApi::updateCue(0, 0);
    CueApi::removePlaylistEntry(0, 0);
    CueApi::movePlaylistEntry(0, 0, 1);
    CueApi::setCueName(0, 0, "X");
    PlaylistApi::setPlaylistName(0, "X");
    EXPECT_TRUE(PaletteApi::updateSources(0).isEmpty());
    ProgrammerApi::editCueInBlind(0, 0);
    EXPECT_FALSE(ProgrammerApi::isBlindMode());
    EXPECT_FALSE(ShowApi::showDirty());
    // The crossfade may still be set: the lock keeps the content of the list and not the controls
    // that are used while playing.
    PlaylistApi::setPlaylistCrossfade(0, 0);
    EXPECT_EQ(PlaylistApi::playlistStatus(0).crossfade, 0);
}

TEST_F(FacadeRecording, TheSidesKeepTheirPlaylistsWhenOneIsRemoved) {
    // One side now has the third playlist and the other the second. Removing the first one shifts
    // both indices down by one, so a side that kept a plain number would end up with the wrong
    // playlist.
    playbackState().setPlaylist(false, PlaylistApi::addPlaylist(-1, "Third"));
    PlaylistApi::removePlaylist(0);
    EXPECT_EQ(PlaylistApi::playlistName(playbackState().playlistIndex(false)), "Third");
    EXPECT_EQ(PlaylistApi::playlistName(playbackState().playlistIndex(true)), "Playlist 2");
}

TEST_F(FacadeRecording, BlindEditsReachTheItemAndNotTheStage) {
    RecordMemory(4, 2, 50);
    Play(0);
    for (const bool updates : {false, true}) {
        // A new spy for each pass, so that the count starts at zero and the one question of this
        // pass is what is counted.
        const QSignalSpy asked(facadeCore, &FacadeCore::blindUpdateAsked);
        ProgrammerApi::editCueInBlind(0, 1);
        EXPECT_EQ(ProgrammerApi::blindCaption().text(), "Blind: Playlist 1:B");
        EXPECT_FALSE(ProgrammerApi::isProgrammerModified());
        EXPECT_EQ(FixtureApi::fixtureIntensity(1), 100);
        // The pass that is cancelled changes light 2 and the one that is stored changes light 1.
        // B's final look of {0, 40, 0} therefore shows both that the first change was dropped and
        // that the second was kept.
        Light(updates ? 1 : 2, 40);
        EXPECT_THAT(Stage(), ElementsAre(100, 0, 0));
        // Release in a changed blind edit only asks; the edit stays open until one of the two
        // answers on the next line closes it.
        ProgrammerApi::release();
        EXPECT_EQ(asked.size(), 1);
        updates ? ProgrammerApi::blindModeUpdateItem() : ProgrammerApi::blindModeUpdateItemCancelled();
        EXPECT_FALSE(ProgrammerApi::isPinned());
    }
    EXPECT_THAT(Play(1), ElementsAre(0, 40, 0));

    // The memory holds light 2 at 50 and gains light 0 at 20. Together with B, which is on stage
    // with its new 40, that gives {20, 40, 50}.
    ProgrammerApi::editMemoryInBlind(0, 4);
    Light(0, 20);
    ProgrammerApi::blindModeUpdateItem();
    MemoryApi::setMemoryLevel(0, 4, fullLevel, 0);
    EXPECT_THAT(Stage(), ElementsAre(20, 40, 50));
}

TEST_F(FacadeRecording, AMemoryInBlindKeepsItsLightsWhenAnotherItemIsLoaded) {
    RecordMemory(4, 2, 50);
    ProgrammerApi::editMemoryInBlind(0, 4);
    // Stores the memory and loads cue 1 over it within the same blind session. The update that
    // follows belongs to the cue named in the caption; if it still went to the memory, the 50 on
    // light 2 would be lost.
    Run("KX.UIMacro('{update}{enter}{load}{cue}1{enter}')");
    EXPECT_EQ(ProgrammerApi::blindCaption().text(), "Blind: Playlist 1:A");
    ProgrammerApi::blindModeUpdateItem();
    MemoryApi::setMemoryLevel(0, 4, fullLevel, 0);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 50));
}

TEST_F(FacadeRecording, ALoadedCueIsNotEmptiedWhenThePinnedLookTakesItsPlace) {
    Run("KX.UIMacro('{load}{cue}1{enter}')");
    // Pinning and unpinning puts the pinned look, which is empty, in the place of the loaded cue.
    // From then on the programmer no longer stands for cue 1, so the typed update may neither
    // empty that cue nor write the 50 into it.
    ProgrammerApi::setPinned(true);
    ProgrammerApi::setPinned(false);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 0));
    Light(2, 50);
    Run("KX.UIMacro('{update}{enter}')");
    ReleaseAll();
    EXPECT_THAT(Play(0), ElementsAre(100, 0, 0));
}

TEST_F(FacadeRecording, ALookThatWasRecordedBehindThePinStaysOutOfTheNextUpdate) {
    Play(1);
    ProgrammerApi::setPinned(true);
    Light(2, 60);
    // A place of -1 appends the cue. D takes the 60, so that this value counts as recorded
    // although it was set while B was playing.
    CueApi::addCueToPlaylist(0, -1, false, {}, "D");
    ProgrammerApi::setPinned(false);
    Light(0, 50);
    EXPECT_TRUE(CueApi::updateCue(0, 1));
    // All three values are on stage, but only the 50 is still a change. B therefore becomes {50,
    // 100, 0} when it is played alone.
    EXPECT_THAT(Stage(), ElementsAre(50, 100, 60));
    ReleaseAll();
    EXPECT_THAT(Play(1), ElementsAre(50, 100, 0));
}

TEST_F(FacadeRecording, AnUndoneLookFromBehindThePinIsAChangeAgain) {
    Play(1);
    ProgrammerApi::setPinned(true);
    Light(2, 60);
    CueApi::addCueToPlaylist(0, -1, false, {}, "D");
    ProgrammerApi::setPinned(false);
    Stage();
    // With the recording taken back, the 60 is stored nowhere. It has to count as unrecorded
    // again, so that the update of B picks it up.
    EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Recording), UndoResult::Done);
    EXPECT_TRUE(CueApi::updateCue(0, 1));
    ReleaseAll();
    EXPECT_THAT(Play(1), ElementsAre(0, 100, 60));
}

TEST_F(FacadeRecording, ATypedUpdateMeansTheCueThatWasRecordedByTouchSince) {
    Light(2, 60);
    // The typed recording makes cue 8 at place 3, and the touch recording makes E at place 4. An
    // update without a number means the latest recording whichever way it was made, so the 50 goes
    // into E and cue 8 keeps {0, 0, 60}.
    Run("KX.UIMacro('{record}{cue}8{enter}')");
    Light(1, 30);
    CueApi::addCueToPlaylist(0, -1, false, {}, "E");
    Light(0, 50);
    Run("KX.UIMacro('{update}{enter}')");
    ReleaseAll();
    EXPECT_THAT(Play(3), ElementsAre(0, 0, 60));
    EXPECT_THAT(Play(4), ElementsAre(50, 30, 60));
}

TEST_F(FacadeRecording, ATypedUpdateMeansTheCueOnStageOnceTheRecordedValuesAreReleased) {
    cueListPool->GetListByIndex(0)->gotoCueOnRecord = 0;  // so that the programmer keeps them
    Light(2, 60);
    Run("KX.UIMacro('{record}{cue}8{enter}')");
    // Once the recorded values are gone from the programmer, cue 8 is no longer what is being
    // worked on. The 50 set over B then belongs to B, which becomes {50, 100, 0}.
    ClearProgrammer();
    Play(1);
    Light(0, 50);
    Run("KX.UIMacro('{update}{enter}')");
    ReleaseAll();
    EXPECT_THAT(Play(1), ElementsAre(50, 100, 0));
}

TEST_F(FacadeRecording, NoCueIsOnStageWhereThatOneWasDeleted) {
    Play(1);
    // The playing cue disappears from under the stage. An update must not fall to one of its
    // neighbours: the 60 on light 2 would show in A, and in C it would replace the 100.
    CueApi::removePlaylistEntry(0, 1);
    Light(2, 60);
    EXPECT_THAT(PaletteApi::updateSources(0), testing::IsEmpty());
    Run("KX.UIMacro('{update}{enter}')");
    ReleaseAll();
    EXPECT_THAT(Play(0), ElementsAre(100, 0, 0));
    EXPECT_THAT(Play(1), ElementsAre(0, 0, 100));
}

TEST_F(FacadeRecording, AStepOfASoloChaseHoldsAlsoTheLightsOfTheStepBefore) {
    PlaylistApi::setPlaylistChaseFlags(1, ChaseFlag::chase | ChaseFlag::forward | ChaseFlag::solo);
    // Six steps a minute make 10 s for each, so that 11 s after the start the chase is one second
    // into its second step.
    PlaylistApi::setPlaylistRate(1, 6);
    PlaylistApi::setPlaylistCrossfade(1, 0);
    for (const int step : {0, 1}) {
        Light(step, 100);
        // The steps are lights 0 and 1, then lights 1 and 2. Light 1 is in both, and the solo flag
        // must not take it away together with the step that ends. Releasing after each recording
        // keeps light 0 out of the second step.
        Light(step + 1, 100);
        CueApi::addCueToPlaylist(1, -1, false, {}, "Step");
        ReleaseAll();
    }
    PlaylistApi::playlistGotoEntry(1, 0, true);
    EXPECT_THAT(Stage(11s), ElementsAre(0, 100, 100));
}

TEST_F(FacadeRecording, ATypedPreviewBeginsABlindEditWhichKeysUpdate) {
    // The preview key is handed straight to the command line between two macros. followEngine
    // comes last, so that the facade has caught up with the keys before anything is checked.
    const auto type = [](const std::string& before, Key key = Key::None, const std::string& after = {}) {
        Run("KX.UIMacro('" + before + "')");
        ConsoleSession()->GetProgrammer().commandLine.ProcessKey(key);
        Run("KX.UIMacro('" + after + "')");
        EngineInterface::followEngine();
    };
    RecordMemory(4, 2, 50);
    Play(0);
    type("{cue}2", Key::Preview);
    EXPECT_EQ(ProgrammerApi::blindCaption().text(), "Blind: Playlist 1:B");
    type("2@40{enter}{cue}9", Key::Preview, "{s1}");  // neither a missing cue nor "Patch" ends it
    type("{update}{enter}");
    // Goes on to cue 3 without leaving blind and stores light 0 at 10 there. Cancelling afterwards
    // drops only what isn't stored yet: both cues keep their updates.
    type("{load}3{enter}1@10{enter}{update}{enter}");
    EXPECT_THAT(Stage(), ElementsAre(100, 0, 0));
    ProgrammerApi::blindModeUpdateItemCancelled();
    EXPECT_THAT(Play(1), ElementsAre(0, 40, 0));
    EXPECT_THAT(Play(2), ElementsAre(10, 0, 100));

    type("{look}5", Key::Preview, "{enter}");
    // The keys that follow would change the stage if the memory hadn't been opened, so the test
    // stops here in that case.
    ASSERT_TRUE(ProgrammerApi::isBlindMode());
    type("2@20{enter}{update}{enter}");
    ProgrammerApi::blindModeUpdateItem();
    Play(0);
    MemoryApi::setMemoryLevel(0, 4, fullLevel, 0);
    EXPECT_THAT(Stage(), ElementsAre(100, 20, 50));
}

TEST_F(FacadeRecording, KeysLeadBackToTheStageOnceAChangedEditIsStored) {
    const auto type = [](const std::string& keys, Key key = Key::None) {
        Run("KX.UIMacro('" + keys + "')");
        ConsoleSession()->GetProgrammer().commandLine.ProcessKey(key);
        EngineInterface::followEngine();
    };
    const QSignalSpy asked(facadeCore, &FacadeCore::blindUpdateAsked);
    type("{cue}2", Key::Preview);
    type("{displaylive}");
    EXPECT_FALSE(ProgrammerApi::isBlindMode());
    EXPECT_EQ(asked.size(), 0) << "nothing was changed";

    type("{cue}2", Key::Preview);
    type("2@40{enter}");
    // The key asks first because the edit was changed. Any keys other than Enter leave the
    // question unanswered, and the 30 must not reach the stage that the key was leading to.
    type("{displaylive}1@30{enter}");  // which is no yes
    EXPECT_NE(Stage().at(0), 30);
    // Asks again and answers, which stores the 40 in B and leaves blind. Only after that do typed
    // levels reach the stage, as light 2 shows.
    type("{displaylive}{enter}");
    EXPECT_FALSE(ProgrammerApi::isBlindMode());
    type("3@30{enter}");
    EXPECT_EQ(Stage().at(2), 30);
    EXPECT_EQ(asked.size(), 0) << "somebody else may be playing at the screen";
    ReleaseAll();
    EXPECT_EQ(Play(1).at(1), 40);
}

TEST_F(FacadeRecording, WhoGoesOnWithAnotherItemStaysBlindAndIsAskedAboutTheOneBefore) {
    const auto type = [](const std::string& keys, Key key = Key::None) {
        Run("KX.UIMacro('" + keys + "')");
        ConsoleSession()->GetProgrammer().commandLine.ProcessKey(key);
        EngineInterface::followEngine();
    };
    const auto caption = [] { return ProgrammerApi::blindCaption().text(); };
    RecordMemory(4, 2, 50);
    Play(0);
    // Each case gives the keys, the key that ends them and the caption of the item they open. Cues
    // and memories are each reached once by preview and once by load.
    const struct {
        const char* keys;
        Key last;
        const char* opened;
    } cases[] = {
        {"{cue}3", Key::Preview, "Blind: Playlist 1:C"},
        {"{load}{cue}3", Key::Enter, "Blind: Playlist 1:C"},
        {"{look}5", Key::Preview, "Blind: Main Page:Memory 5"},
        {"{load}{look}5", Key::Enter, "Blind: Main Page:Memory 5"},
    };
    for (const auto& [keys, last, opened] : cases) {
        for (const bool updates : {false, true}) {
            const QSignalSpy asked(facadeCore, &FacadeCore::blindUpdateAsked);
            const QSignalSpy left(facadeCore, &FacadeCore::blindModeExited);
            type("{cue}2", Key::Preview);
            // The two levels differ so that the check after the return to cue 2 can tell which
            // pass was stored. Both passes store; the one with 40 first types something that is no
            // answer.
            type(updates ? "2@50{enter}" : "2@40{enter}");
            const bool isSurelyAsked = keys == std::string("{look}5");  // a memory is asked about in any case
            type(keys, last);
            // This way of opening a memory needs one more Enter before the question about cue 2
            // stands, so it is also needed when the keys are repeated below.
            if (isSurelyAsked) type("", Key::Enter);
            EXPECT_EQ(caption(), "Blind: Playlist 1:B") << keys;
            if (!updates) type("1@20{enter}");  // which is no yes
            EXPECT_THAT(Stage(), ElementsAre(100, 0, 0)) << keys;
            // The level typed in between has dropped the question, so the item must be asked for
            // once more before Enter can mean yes.
            if (!updates) type(keys, last);
            if (!updates && isSurelyAsked) type("", Key::Enter);
            type("{enter}");
            EXPECT_EQ(caption(), opened) << keys;
            EXPECT_FALSE(ProgrammerApi::isProgrammerModified()) << keys;

            type(std::string("{cue}2"), Key::Preview);
            EXPECT_EQ(caption(), "Blind: Playlist 1:B") << "without a question, for nothing was changed";
            EXPECT_EQ(FixtureApi::fixtureIntensity(1), updates ? 50 : 40) << keys;
            // The question is put on the command line alone, so the signal for the screen stays
            // silent. Going from item to item isn't leaving blind either.
            EXPECT_EQ(asked.size(), 0) << keys;
            EXPECT_EQ(left.size(), 0) << keys;
            type("{cue}2", Key::Preview);
            // Puts cue 2 back to 100 and returns to the stage, so that every pass starts from the
            // same cue and with no edit open.
            type("2@100{enter}{update}{enter}{displaylive}");
            EXPECT_FALSE(ProgrammerApi::isBlindMode());
        }
    }
}

TEST_F(FacadeRecording, WhatIsTypedBehindAPreviewIsNeverForTheStage) {
    const auto type = [](const std::string& keys, Key key = Key::None) {
        Run("KX.UIMacro('" + keys + "')");
        ConsoleSession()->GetProgrammer().commandLine.ProcessKey(key);
        EngineInterface::followEngine();
    };
    const auto caption = [] { return ProgrammerApi::blindCaption().text(); };
    Light(2, 100);
    CueApi::addCueToPlaylist(1, -1, false, {}, "Locked");
    ReleaseAll();
    Play(0);
    // Locked only after its cue is recorded, since a locked list takes no cues. The lock makes
    // both ways of opening that cue fail below.
    cueListPool->GetListByIndex(1)->editLock = true;
    type("{cue}2", Key::Preview);
    for (const char* const keys : {"{cue}1", "{load}{cue}1{enter}"}) {
        // Typed cue numbers mean the playlist that is being worked with, so "{cue}1" now names the
        // locked cue. The request is refused, and the 30 typed after it has to land in the blind
        // edit of B.
        ConsoleSession()->WorkWith(*cueListPool->GetListByIndex(1));
        // The second letter tells the two apart: "{cue}1" needs the preview key, while the load
        // macro brings its own Enter.
        type(keys, keys[1] == 'c' ? Key::Preview : Key::None);
        type("3@30{enter}");
        EXPECT_EQ(caption(), "Blind: Playlist 1:B") << "the other playlist is locked: " << keys;
        EXPECT_THAT(Stage(), ElementsAre(100, 0, 0)) << keys;
    }
    ConsoleSession()->WorkWith(*cueListPool->GetListByIndex(0));
    for (const auto& [cue, opened] : {std::pair("{cue}3", "Blind: Playlist 1:C"), {"{cue}2", "Blind: Playlist 1:B"}}) {
        // Leaves a question about the changed edit open and then asks for a cue over it. The level
        // typed behind that must not be taken for the stage, and only the repeated request
        // followed by Enter opens the cue. In the second round the same is done from C back to B.
        type("{displaylive}");
        type(cue, Key::Preview);
        type("3@30{enter}");
        EXPECT_THAT(Stage(), ElementsAre(100, 0, 0)) << "behind a question about the edit: " << cue;
        type(cue, Key::Preview);
        type("{enter}");
        EXPECT_EQ(caption(), opened);
        type("3@40{enter}");
        EXPECT_THAT(Stage(), ElementsAre(100, 0, 0)) << cue;
    }
}

TEST_F(FacadeRecording, TheCaptionNamesTheCueThatATypedUpdateChanges) {
    ProgrammerApi::editCueInBlind(0, 1);
    for (const std::string number : {"3", "8"}) {
        // The target of an update changes here without a new call to editCueInBlind: once by
        // loading cue 3, once by recording cue 8. The caption and the command line have to name
        // the new one.
        Run("KX.UIMacro('" + std::string(number == "3" ? "{load}" : "1@20{enter}{record}") + "{cue}" + number +
            "{enter}')");
        // Stops before Enter, so that the text is read while the update is still waiting. Cue 8
        // has no label and is therefore called by its number.
        Run("KX.UIMacro('1@30{enter}{update}')");
        EXPECT_EQ(ProgrammerApi::blindCaption().item, number == "3" ? ":C" : ":Cue 8");
        EXPECT_THAT(ConsoleSession()->blind.commandLine.GetText().toStdString(),
                    testing::EndsWith("(Cue " + number + ") [Playlist 1]"));
        Run("KX.UIMacro('{enter}')");
        EngineInterface::followEngine();
    }
}

TEST_F(FacadeRecording, MemoriesAreRecordedCopiedAndPlayed) {
    RecordMemory(19, 0, 80);
    EXPECT_EQ(MemoryApi::memoryName(0, 19), "Memory 20");
    MemoryApi::setMemoryBumpMode(0, 19, MemoryBump::toggle);
    // The new page goes in at index 0 and pushes the recorded memory to page 1, which is where the
    // first copy takes it from.
    ASSERT_EQ(MemoryApi::addMemoryPage(0, "First"), 0);
    MemoryApi::copyMemory(0, 0, {RecordSource::memory, 1, 19}, "Copy");
    MemoryApi::copyMemory(0, 1, {RecordSource::cue, 0, 1}, "B");
    // The source page goes away before anything is played, so the copies have to stand on their
    // own.
    MemoryApi::deleteMemoryPage(1);
    // Press and release leave the copy on, which shows that the toggle mode was copied along with
    // the look. A second memory at 50000 then adds B's light at half.
    MemoryApi::triggerMemory(0, 0, true);
    MemoryApi::triggerMemory(0, 0, false);
    MemoryApi::setMemoryLevel(0, 1, 50000, 0);
    EXPECT_THAT(Stage(), ElementsAre(80, 50, 0));
    EXPECT_TRUE(MemoryApi::memories(0, 0, 20)[0].isOn);
    // The master halves the 80 to 40. The copied page below has the same master level, so the
    // master is part of what is copied.
    OutputApi::setFaderMaster(0.5);
    MemoryApi::deleteMemory(0, 1);
    EXPECT_THAT(Stage(), ElementsAre(40, 0, 0));
    MemoryApi::copyMemoryPage(0);
    EXPECT_EQ(MemoryApi::memoryPageName(1), "First (Copy)");
    EXPECT_EQ(MemoryApi::memoryPageMasterLevel(1), 0.5);
}

TEST_F(FacadeRecording, AFaderMovesItsMemoryOnlyOnceItHasMetIt) {
    MemorySliderStateClass& slider = *playbackState().sliderState(3);
    QList<double> moves;
    QObject::connect(&slider, &MemorySliderStateClass::sliderValue, [&](int, qreal level) { moves.append(level); });
    slider.setActive(true);
    slider.setMemoryLevel(0.5);
    // The memory stands at 0.5. A fader at 0.2 hasn't met it yet; the move to 0.6 passes it, and
    // from there each move goes through.
    for (const double level : {0.2, 0.6, 0.9}) slider.setFaderLevel(level);
    slider.setMemoryLevel(0.7);  // the engine is still on its way
    slider.setFaderLevel(1);
    // The engine arrives at 1 and then falls to 0 without the fader, so the two are apart again.
    // The move to 0.8 doesn't pass 0 and sends nothing.
    slider.setMemoryLevel(1);
    slider.setMemoryLevel(0);  // released by a macro
    slider.setFaderLevel(0.8);
    playbackState().setMemoryPin(true);
    // Going through 0 would meet the memory, but behind the pin it neither moves nor picks it up.
    // After the pin is off, 0.5 is still ignored and only the second 0 counts, which is the last
    // entry in the list.
    for (const double level : {0.0, 0.4}) slider.setFaderLevel(level);
    playbackState().setMemoryPin(false);
    for (const double level : {0.5, 0.0}) slider.setFaderLevel(level);
    slider.setActive(false);
    slider.setFaderLevel(1);
    slider.setActive(true);  // another memory comes on it
    slider.setFaderLevel(0.9);
    EXPECT_THAT(moves, ElementsAre(0.6, 0.9, 1, 0));
}

TEST_F(FacadeRecording, AFaderKeepsItsMemoryWhileTheEngineIsATickBehind) {
    MemorySliderStateClass slider;
    slider.setActive(true);
    slider.setFaderLevel(0.2);
    // The level is older than the fader's move and mustn't be read as someone else moving the
    // memory. The same holds for the late 0.6 below, a level that the fader itself passed through.
    slider.setMemoryLevel(0);  // read before the tick that follows the move
    slider.setFaderLevel(0.5);
    EXPECT_TRUE(slider.isPickedUp());

    slider.setMemoryLevel(0.5);
    for (const double level : {0.8, 0.6, 0.5}) slider.setFaderLevel(level);
    slider.setMemoryLevel(0.6);  // a flick up and down again
    slider.setFaderLevel(0.1);
    EXPECT_TRUE(slider.isPickedUp());

    slider.setMemoryLevel(0.1);
    // The engine had already caught up with the fader at 0.1, and the fader has sent nothing
    // since. A level of 0.3 must then come from elsewhere, so the fader lets go.
    slider.setMemoryLevel(0.3);  // this is somebody else
    EXPECT_FALSE(slider.isPickedUp());
}

TEST_F(FacadeRecording, UpdateWritesChangesBackIntoThePaletteThatACueFollows) {
    PatchMovers();
    Select({0});
    ProgrammerApi::setSelectedIntensity(100, 0);
    ProgrammerApi::setSelectedPosition(10, 20);
    Pass(100ms);
    PaletteApi::recordPalette(Family::position, 39, "Centre");
    EXPECT_EQ(PaletteApi::userPalettes(Family::position).entries.size(), 80);
    Pass(0ms);
    // Replaces cue A with one that refers to the palette. The later position is then offered for
    // two targets, the cue and the palette.
    CueApi::addCueToPlaylist(0, 0, true, {}, "A");
    ClearProgrammer();
    Play(0);

    Select({0});
    ProgrammerApi::setSelectedPosition(40, 50);
    Pass(0ms);
    const QList<UpdateTargetEntry> targets = PaletteApi::updateSources(0);
    ASSERT_EQ(targets.size(), 2);
    EXPECT_EQ(targets[1].label, "Position  Centre [library in current cue]");
    // Updates the palette and not the cue. The programmer is empty afterwards, so the new position
    // on stage can only come from A following the palette.
    PaletteApi::applyUpdate({targets[1]});
    Pass(4s);
    EXPECT_FALSE(ProgrammerApi::hasProgrammerValues(false));
    EXPECT_EQ(FixtureApi::fixturePosition(0), QPoint(40, 50));

    ReleaseAll();
    Select({0});
    // Calls the palette up directly as well, so that the stored value is checked without the cue.
    PaletteApi::applyPalette(Family::position, 0, 39);
    Pass(1s);
    EXPECT_EQ(FixtureApi::fixturePosition(0), QPoint(40, 50));
}

TEST_F(FacadeRecording, BehindThePinAPaletteCanBeUpdatedWithoutTheCueThatFollowsIt) {
    PatchMovers();
    const auto turn = [this](int pan) {
        Select({0});
        ProgrammerApi::setSelectedPosition(pan, 0);
        Pass(0ms);
    };
    turn(10);
    PaletteApi::recordPalette(Family::position, 0, "Centre");
    CueApi::addCueToPlaylist(0, -1, false, {}, "D");
    ClearProgrammer();
    // Both ways change the palette that D follows, and with different angles, so that the second
    // pass can't succeed on what the first one left.
    for (const bool isTyped : {false, true}) {
        Play(3);
        ProgrammerApi::setPinned(true);
        turn(isTyped ? 30 : 20);
        if (isTyped) {
            CmdLineClass& line = ConsoleSession()->GetProgrammer().commandLine;
            for (const Key key : {Key::Update, Key::PalettesOnly, Key::Enter}) line.ProcessKey(key);
        } else {
            // The last entry on offer is the palette. D is played again after the pin is off and
            // has to show the new pan without having been updated itself.
            PaletteApi::applyUpdate({PaletteApi::updateSources(0).last()});
        }
        ProgrammerApi::setPinned(false);
        ReleaseAll();
        Play(3);
        EXPECT_EQ(FixtureApi::fixturePosition(0), QPoint(isTyped ? 30 : 20, 0));
    }
}

TEST_F(FacadeRecording, BehindThePinALightIsCorrectedInTheCueWhereItWasLastChangedAndKeepsItsTimes) {
    constexpr FamilyTimes own{1000, 2000};
    const auto getTimes = [] { return FamilyTimeApi::programmerTimes(0, Family::intensity); };
    Light(0, 20);
    Select({0});
    // Both ends of the fan are the same, so the light simply gets these times. They are stored in
    // D along with the 20.
    FamilyTimeApi::setSelectedTimes(Family::intensity, FamilyTimeFan{own, own});
    CueApi::addCueToPlaylist(0, 3, false, {}, "D");
    ClearProgrammer();
    Light(1, 10);
    CueApi::addCueToPlaylist(0, 4, false, {}, "E");
    ClearProgrammer();
    // E was recorded with light 1 alone, so its 20 on light 0 runs on from D. That makes D the cue
    // where the light was last changed, although E is the one on stage.
    EXPECT_THAT(Play(4), ElementsAre(20, 10, 0));
    ProgrammerApi::setPinned(true);
    Light(0, 30);
    EXPECT_EQ(getTimes(), own);
    // The last entry is that cue, D. It has to take the 30 and still hold the light's own times,
    // which the correction never set.
    PaletteApi::applyUpdate({PaletteApi::updateSources(0).last()});
    ProgrammerApi::setPinned(false);
    ReleaseAll();
    EXPECT_THAT(Play(3), ElementsAre(30, 0, 0));
    EXPECT_EQ(getTimes(), own);
}

TEST_F(FacadeRecording, ACorrectedColourAndPlaceAreInTheCueWhereTheyWereLastChanged) {
    const auto type = [](Key key) { ConsoleSession()->GetProgrammer().commandLine.ProcessKey(key); };
    // The second look has the mover in its rest position of 0, 0. A value that was recorded there
    // counts as a change made in that cue too.
    const std::pair<QColor, QPoint> looks[] = {{Qt::red, {0, 40}}, {Qt::white, {0, 0}}};
    for (const auto& [colour, place] : looks) {
        for (const bool isTyped : {false, true}) {
            SCOPED_TRACE(testing::Message() << colour.name().toStdString() << (isTyped ? " by keys" : " by touch"));
            // Starts each round with a new show, so that "Lit" is at place 0 again and nothing
            // from the round before is left to be updated.
            ShowApi::newShowFromTemplate("Tour", "");
            PatchMovers();
            const auto set = [&](const QColor& colour, const QPoint& place) {
                Select({0});
                ProgrammerApi::setSelectedColor(colour);
                ProgrammerApi::setSelectedPosition(place.x(), place.y());
                Pass(0ms);
            };
            set(colour, place);
            Light(0, 100);
            CueApi::addCueToPlaylist(0, -1, false, {}, "Lit");
            Light(1, 100);
            CueApi::addCueToPlaylist(0, -1, false, {}, "Other");
            ReleaseAll();
            Play(0);
            // Goes on to "Other", which changes only light 1. Colour and position still come from
            // "Lit", and the correction made over "Other" has to go back there.
            PlaylistApi::playlistGo(0);
            Stage();
            set(Qt::green, {30, 0});
            if (isTyped) {
                for (const Key key : {Key::Update, Key::TrackbackThenCue, Key::Enter}) type(key);
            } else {
                PaletteApi::applyUpdate({PaletteApi::updateSources(0).last()});
            }
            ReleaseAll();
            Play(0);
            EXPECT_EQ(FixtureApi::fixtureCells({0})[0].color, QColor(Qt::green));
            EXPECT_EQ(FixtureApi::fixturePosition(0), QPoint(30, 0));
        }
    }
}

TEST_F(FacadeRecording, WhatCanBeUpdatedIsNamedAlsoWithoutALabel) {
    for (const std::string number : {"1", "2"}) {
        // Records cues 21 and 22 without a label, by script. Light 0 gets its level in 21 and
        // merely keeps it in 22, so playing 22 and changing that light offers two cues, the
        // current one first.
        Run("KX.UIMacro('" + number + "@50{enter}') KX.RecordCue('Playlist 1', 2" + number + ", 'replace')");
    }
    ClearProgrammer();
    Play(cueListPool->GetListByIndex(0)->GetItemCount() - 1);
    Light(0, 80);
    QStringList labels;
    for (const UpdateTargetEntry& target : PaletteApi::updateSources(0)) labels += target.label;
    EXPECT_THAT(labels, ElementsAre("Playlist 1  Cue 22 [current cue]", "Playlist 1  Cue 21 [cue where last changed]"));
}

TEST_F(FacadeRecording, CuesAndMemoriesKeepTheValuesOfADeletedPalette) {
    PatchMovers();
    const auto recordPosition = [&](int pan) {
        Select({0});
        ProgrammerApi::setSelectedPosition(pan, 0);
        Pass(1s);
        PaletteApi::recordPalette(Family::position, 0, "Position");
        Light(0, 100);
    };
    recordPosition(30);
    // The memory and the cue both refer to the palette at this point. When it is deleted they have
    // to take over its 30 degrees as values of their own, read here as 30000 thousandths.
    MemoryApi::recordMemoryLook(0, 0, false);
    CueApi::addCueToPlaylist(0, -1, false, {}, "D");
    PaletteApi::deletePalette(Family::position, 0);
    Stage();
    EXPECT_EQ(Value(1, panId), 30000);
    // Records another palette in the same slot. A cue that still pointed to the slot would now
    // turn to -60.
    recordPosition(-60);
    ReleaseAll();
    Play(3);
    EXPECT_EQ(Value(1, panId), 30000);
    ReleaseAll();
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    Stage();
    EXPECT_EQ(Value(1, panId), 30000);
}

TEST_F(FacadeRecording, WhatALightOfAnotherTypeCannotShowStaysRecorded) {
    PatchMovers();
    const Handle mover = fixturePool->GetFixture(1)->libraryType;
    // The fixtures have to be bound again after their type is changed. The original type is kept
    // in mover, so that the light can be given back.
    const auto makeIt = [this](Handle type) {
        fixturePool->GetFixture(1)->libraryType = type;
        StreamingDevicesClass::BindFixtures();
        Pass(0ms);
    };
    Select({0});
    ProgrammerApi::setSelectedPosition(30, 0);
    Pass(1s);
    PaletteApi::recordPalette(Family::position, 0, "Position");
    Light(0, 100);
    MemoryApi::recordMemoryLook(0, 0, false);
    CueApi::addCueToPlaylist(0, -1, false, {}, "D");
    ReleaseAll();

    makeIt(Handle(mover.value() + 0x7000));  // of a library that isn't here
    // Deletes the palette while the light has a type that is unknown here. The cue and the memory
    // must still take over its position, although the light can't show it, and the blind edit of
    // the memory must not drop it either.
    PaletteApi::deletePalette(Family::position, 0);
    ProgrammerApi::editMemoryInBlind(0, 0);
    Light(1, 20);
    ProgrammerApi::blindModeUpdateItem();
    makeIt(mover);
    Play(3);
    EXPECT_EQ(Value(1, panId), 30000);
    ReleaseAll();
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    EXPECT_THAT(Stage(), ElementsAre(100, 20, 0));
    EXPECT_EQ(Value(1, panId), 30000);
}

TEST_F(FacadeRecording, WhatTodaysLampsCannotDoIsThereAgainWithTheOldOnes) {
    // Ways to change cue 5, which is place 4. Each runs in a new show and has to end with light 2
    // at 45 and everything else in the cue kept.
    const std::pair<const char*, std::function<void()>> edits[] = {
        {"update pop-up", [] { PaletteApi::applyUpdate(PaletteApi::updateSources(0)); }},
        {"update", [] { CueApi::updateCue(0, 4); }},
        {"typed update", [] { Run("KX.UIMacro('{update}{cue}5{enter}')"); }},
        {"replaced", [] { CueApi::addCueToPlaylist(0, 4, true, {}, {}); }},
        {"replaced by keys", [] { Run("KX.UIMacro('{record}{cue}5{enter}{enter}')"); }},
        {"loaded and updated",
         [this] {
             // Loads the cue into an emptied programmer, and gives it a second before the level is
             // typed. The update must then spare values that the present lamps never took into the
             // programmer.
             Run("KX.UIMacro('{clear}{clear}{clear}{load}{cue}5{enter}')");
             Pass(1s);
             Run("KX.UIMacro('3@45{enter}{update}')");
         }},
    };
    for (const auto& [name, edit] : edits) {
        SCOPED_TRACE(name);
        ShowApi::newShowFromTemplate("Tour", "");
        PatchMovers();
        const Handle mover = fixturePool->GetFixture(1)->libraryType;
        const auto give = [this](Handle type) {
            for (const std::uint32_t light : {1u, 2u}) fixturePool->GetFixture(light)->libraryType = type;
            StreamingDevicesClass::BindFixtures();
            Pass(0ms);
        };
        for (int cue = 0; cue < 6; ++cue) {
            Select({0, 1});
            ProgrammerApi::setSelectedIntensity(100, 0);
            if (cue > 2) ProgrammerApi::setSelectedPosition(cue * 10, 0);
            // Leaves only the second light selected, so that the circle of cue 5 runs on that one
            // while the first light holds still at pan 40. Each can then be checked by itself.
            SelectionApi::setFixtureSelected(0, false);
            if (cue == 4) EffectApi::startEffect(Family::position, EffectTool::circle);
            Pass(0ms);
            Run("KX.UIMacro('{record}{cue}" + std::to_string(cue + 1) + "{enter}')");
            ReleaseAll();
        }
        // Gives both lights the type of the fourth fixture before the cue is played and edited,
        // and the old type only after the release. The recorded pan and the circle have to outlast
        // the edit in between.
        give(fixturePool->GetFixture(4)->libraryType);
        Play(4);
        Light(2, 45);
        edit();
        ReleaseAll();
        give(mover);
        EXPECT_THAT(Play(4), ElementsAre(100, 100, 45));
        EXPECT_EQ(Value(1, panId), 40000);
        // The circle has no fixed value to expect, so it is enough that the pan differs after 300
        // ms.
        const int before = Value(2, panId);
        Pass(300ms);
        EXPECT_NE(Value(2, panId), before) << "the circle";
        ReleaseAll();
    }
}

TEST_F(FacadeRecording, AReplacedMemoryOrLibraryKeepsWhatTodaysLampsCannotDo) {
    PatchMovers();
    const Handle mover = fixturePool->GetFixture(1)->libraryType;
    const auto give = [this](Handle type) {
        fixturePool->GetFixture(1)->libraryType = type;
        StreamingDevicesClass::BindFixtures();
        Pass(0ms);
    };
    const auto place = [this](std::initializer_list<int> fixtures, int pan) {
        Select(fixtures);
        ProgrammerApi::setSelectedPosition(pan, 0);
        Pass(1s);
    };
    for (const bool isTyped : {false, true}) {
        SCOPED_TRACE(isTyped ? "by keys" : "by touch");
        place({0, 1}, 40);
        PaletteApi::recordPalette(Family::position, 0, "Place");
        // Both lights are in the palette, but only the first gets the level and the circle that go
        // into the memory.
        SelectionApi::setFixtureSelected(1, false);
        ProgrammerApi::setSelectedIntensity(100, 0);
        EffectApi::startEffect(Family::position, EffectTool::circle);
        Pass(100ms);
        MemoryApi::recordMemoryLook(0, 0, false);
        ReleaseAll();

        give(fixturePool->GetFixture(4)->libraryType);
        Light(0, 50);
        // The keys need a second Enter to confirm that the memory is replaced. The casts to void
        // give both branches the same type.
        isTyped ? void(Run("KX.UIMacro('{record}{look}1{enter}{enter}')"))
                : void(MemoryApi::recordMemoryLook(0, 0, false));
        ReleaseAll();
        // Records the same palette again with the second light alone. The first light can't show a
        // position at this moment, so its 40 has to stay in the palette beside the new 20.
        place({1}, 20);
        PaletteApi::recordPalette(Family::position, 0, "Place");
        ReleaseAll();

        give(mover);
        MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
        EXPECT_EQ(Stage()[0], 50);
        const int before = Value(1, panId);
        // The circle swings around 40 degrees, so the momentary pan may lie anywhere from 10 to
        // 70.
        EXPECT_NEAR(before, 40000, 30000);
        Pass(300ms);
        EXPECT_NE(Value(1, panId), before) << "the circle";
        MemoryApi::setMemoryLevel(0, 0, 0, 0);
        Select({0, 1});
        PaletteApi::applyPalette(Family::position, 0, 0);
        Pass(1s);
        EXPECT_EQ(Value(1, panId), 40000);
        EXPECT_EQ(Value(2, panId), 20000);
        ReleaseAll();
    }
}

TEST_F(FacadeRecording, AnEffectThatPlaysInOneRoomIsRecordedAsItLooksThere) {
    for (std::uint32_t light = 1; light <= 4; ++light) {
        // Lights 1 and 2 go into one room and lights 3 and 4 into the other, while the wave is
        // recorded across all four.
        fixturePool->GetFixture(light)->room = static_cast<int>(MemoryControl::RoomHandle(light > 2).value());
        Light(static_cast<int>(light) - 1, 100);
    }
    Select({0, 1, 2, 3});
    EffectApi::startEffect(Family::intensity, EffectTool::wave);
    Pass(100ms);
    MemoryApi::recordMemoryLook(0, 0, false);
    ReleaseAll();
    RoomApi::setRoomNames({"Hall", "Foyer"});
    for (const int space : {0, 1}) RoomApi::setSpace(space, {.page = 0, .roomMask = 1u << space});
    // With two lights in the room the wave has to put them half a turn apart, so that their levels
    // add up to 100 at every moment. Spread over four lights they would be only a quarter apart
    // and the sum would vary. Light 3 is in the other room and stays dark.
    const auto expectTheyAlternate = [this] {
        for (int moment = 0; moment < 20; ++moment) {
            const std::vector<int> stage = Stage(100ms);
            EXPECT_NEAR(stage[0] + stage[1], 100, 2);
            EXPECT_EQ(stage[2], 0);
        }
    };
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0, 0);
    expectTheyAlternate();
    // The cue is recorded while the memory plays in the first space, and only then is the memory
    // taken down. Played alone, the cue has to show the wave as it ran there and not as it was
    // recorded for four lights.
    CueApi::addCueToPlaylist(0, 3, false, {}, "Hall");
    MemoryApi::setMemoryLevel(0, 0, 0, 0, 0);
    ReleaseAll();
    Play(3);
    expectTheyAlternate();
}

/// At home light 1 has a white LED; tonight's lamp hasn't.
struct OnSimplerLamps : FacadeRecording {
    // Changes the type of light 1 only. What was recorded stays in the show, so the tests can swap
    // lamps between recording, editing and playing.
    void Give(const std::string& type) {
        Run("KX.SetFixtureType(1, 'Generic', '" + type + "', '8 bit with Dimmer')");
        Pass(0ms);
    }
    void GiveHomeLamp() { Give("LED RGBW"); }
    void GiveTonightsLamp() { Give("LED RGB"); }
    void SetColour(const QColor& colour) {
        Select({0});
        ProgrammerApi::setSelectedColor(colour);
        Pass(1s);
    }
    void SetWhite(const std::string& percent) {
        Run("KX.AttributeFade(1, 'white', " + percent + ", 0)");
        Pass(1s);
    }
    void Type(const std::string& keys) { Run("KX.UIMacro('" + keys + "')"); }
    void PlayItem(bool isMemory, int index = 0) {
        isMemory ? void(MemoryApi::setMemoryLevel(0, index, fullLevel, 0)) : void(Play(index));
        Pass(1s);
    }
    /// The colour, and how bright the white LED is.
    std::pair<QString, int> Shown(bool isMemory, int index = 0) {
        constexpr std::uint32_t whiteLed = 39;
        // Plays the item, reads the light and takes the item off again with time for the release,
        // so that calls in a row don't mix. The white level is in thousandths and is returned in
        // percent.
        PlayItem(isMemory, index);
        const std::pair seen(FixtureApi::fixtureCells({0})[0].color.name(), Value(1, whiteLed) / 1000);
        if (isMemory) MemoryApi::setMemoryLevel(0, index, 0, 0);
        PlaylistApi::playlistRelease(0);
        Pass(3s);
        return seen;
    }
};

TEST_F(OnSimplerLamps, NothingOfAnOldColourMixesWithTheNewOne) {
    for (const std::string keys : {"{record}{cue}1{enter}{enter}", "{update}{cue}1{enter}",
                                   "{record}{look}1{enter}{enter}", "{update}{look}1{enter}"}) {
        SCOPED_TRACE(keys);
        const bool isMemory = keys.find("look") != std::string::npos;
        ShowApi::newShowFromTemplate("Tour", "");
        GiveHomeLamp();
        Light(0, 100);
        SetColour(Qt::green);
        // The white LED is at 100 in cue 1 and in the memory, and still is when the blue is
        // recorded as cue 2. A white that vanishes or stays wrongly is therefore visible in either
        // cue.
        SetWhite("100");
        Type("{record}{cue}1{enter}{record}{look}1{enter}");
        SetColour(Qt::blue);
        Type("{record}{cue}2{enter}");
        ReleaseAll();

        // The first pass sets the green that is already there, so the white recorded at home
        // belongs to it and stays. The second sets red, and the old white has to go, for it would
        // wash out the new colour. Cue 2 keeps its white both times.
        for (const bool isRecoloured : {false, true}) {
            GiveTonightsLamp();
            PlayItem(isMemory);
            Light(0, 50);
            SetColour(isRecoloured ? Qt::red : Qt::green);
            Type(keys);
            ReleaseAll();
            GiveHomeLamp();
            EXPECT_EQ(Shown(isMemory),
                      std::pair(QString(isRecoloured ? "#ff0000" : "#00ff00"), isRecoloured ? 0 : 100));
            EXPECT_EQ(Shown(false, 1), std::pair(QString("#0000ff"), 100)) << "the next cue";
        }
        // Takes back the recolouring alone, so the item returns to green with its white at 100, as
        // the first pass had left it.
        EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Recording), UndoResult::Done);
        ReleaseAll();
        EXPECT_EQ(Shown(isMemory), std::pair(QString("#00ff00"), 100));
    }
}

TEST_F(OnSimplerLamps, ALibraryColourIsWholeAtHome) {
    struct Case {
        std::string keys;
        bool isMemory;
        int index;
    };
    // The index is the place where the result lands: cue 1.5 goes in at 1 behind cue 1, and memory
    // 2 is at 1 as well. The next cue is then always one further on.
    for (const auto& [keys, isMemory, index] : {Case{"{update}{cue}1{enter}", false, 0},
                                                {"{record}{cue}1{enter}{enter}", false, 0},
                                                {"{record}{cue}1.5{enter}", false, 1},
                                                {"{update}{look}1{enter}", true, 0},
                                                {"{record}{look}2{enter}", true, 1}}) {
        SCOPED_TRACE(keys);
        ShowApi::newShowFromTemplate("Tour", "");
        GiveHomeLamp();
        Light(0, 100);
        // Both palettes are the same red and differ only in white, 0 and 50. On a lamp without
        // white they look alike, so the item has to keep the palette's white, and not just the
        // colour that tonight's lamp shows.
        for (const int slot : {0, 1}) {
            SetColour(Qt::red);
            SetWhite(slot == 0 ? "0" : "50");
            PaletteApi::recordPalette(Family::color, slot, {});
        }
        PaletteApi::applyPalette(Family::color, 0, 0);
        Type("{record}{cue}1{enter}{record}{look}1{enter}");
        SetColour(Qt::blue);
        Type("{record}{cue}2{enter}");
        ReleaseAll();

        GiveTonightsLamp();
        PlayItem(isMemory);
        Light(0, 50);
        Select({0});
        PaletteApi::applyPalette(Family::color, 0, 1);
        Pass(1s);
        Type(keys);
        ReleaseAll();
        GiveHomeLamp();
        EXPECT_EQ(Shown(isMemory, index), std::pair(QString("#ff0000"), 50));
        // Cue 2 was recorded in blue without white. It mustn't take the 50 from the cue before it,
        // wherever that one was put.
        if (!isMemory) EXPECT_EQ(Shown(false, index + 1), std::pair(QString("#0000ff"), 0)) << "the next cue";
    }
}

TEST_F(FacadeRecording, WithAnEmptyProgrammerAPaletteTakesWhatTheSelectionShows) {
    PatchMovers();
    Select({0});
    ProgrammerApi::setSelectedPosition(40, 20);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    ClearProgrammer();
    Stage();
    Select({0});
    // Makes sure that the position seen now comes from the playing cue. The palette then has to be
    // taken from the stage, since there is nothing in the programmer.
    ASSERT_FALSE(ProgrammerApi::hasProgrammerValues(false));
    PaletteApi::recordPalette(Family::position, 0, "There");
    ProgrammerApi::fullReleaseAllItems();
    Stage();
    Select({0});
    PaletteApi::applyPalette(Family::position, 0, 0);
    Stage();
    EXPECT_EQ(FixtureApi::fixturePosition(0), QPoint(40, 20));
}

TEST_F(FacadeRecording, APaletteOfSelectedLightsAtRestBringsThemBackThere) {
    PatchMovers();
    Select({0});
    ProgrammerApi::setSelectedIntensity(100, 0);
    Stage();
    // No position was set before this, only a level. The palette must still store the rest
    // position, or applying it later would leave the light at 40, 20.
    EXPECT_TRUE(PaletteApi::recordPalette(Family::position, 0, "Home"));
    ProgrammerApi::setSelectedPosition(40, 20);
    Stage();
    ASSERT_EQ(FixtureApi::fixturePosition(0), QPoint(40, 20));
    PaletteApi::applyPalette(Family::position, 0, 0);
    Stage();
    EXPECT_EQ(FixtureApi::fixturePosition(0), QPoint(0, 0));
}

TEST_F(FacadeRecording, ACorrectedPositionLeavesTheZoomOfItsCuesAlone) {
    PatchMovers();
    const auto set = [](double pan, double zoom) {
        Select({0});
        ProgrammerApi::setSelectedPosition(pan, 20);
        ProgrammerApi::setSelectedAttributeFraction(zoomId, zoom);
    };
    set(40, 0.75);
    Stage();
    // Read from the engine and not worked out from the fraction, so that the check at the end
    // compares like with like.
    const int zoom = Value(1, zoomId);
    PaletteApi::recordPalette(Family::position, 0, "There");
    CueApi::addCueToPlaylist(0, -1, false, {}, "D");
    ReleaseAll();
    set(60, 0.25);
    // The programmer holds a new pan and a new zoom, and the palette is for positions. The cue
    // follows it to 60 degrees and keeps the zoom it was recorded with.
    PaletteApi::updatePalette(Family::position, 0, {});
    ReleaseAll();
    Play(3);
    EXPECT_EQ(Value(1, panId), 60000);
    EXPECT_EQ(Value(1, zoomId), zoom);
}

TEST_F(FacadeRecording, ACueGoesOnFollowingItsPaletteWhenItGetsAnEffectInBlind) {
    PatchMovers();
    Select({0});
    ProgrammerApi::setSelectedPosition(40, 20);
    PaletteApi::recordPalette(Family::position, 0, "There");
    CueApi::addCueToPlaylist(1, -1, false, {}, "Moves");
    ReleaseAll();
    Play(0);
    ProgrammerApi::editCueInBlind(1, 0);
    Select({0});
    EffectApi::startEffect(Family::position, EffectTool::circle);
    ProgrammerApi::blindModeUpdateItem();
    // Opens the cue again after the update to see what was stored. The last field names the
    // palette as the source of the pan; a cue that had taken over plain values would have lost
    // that name.
    ProgrammerApi::editCueInBlind(1, 0);
    Select({0});
    Pass(0ms);
    EXPECT_THAT(InfoApi::currentFixtureAttributes(0, 1, 1)->rows[1].fields.first(4),
                ElementsAre("Pan", "Playlist 2", "1 - Moves", "1 - There"));
}

TEST_F(FacadeRecording, AMemoryIsUpdatedWithoutAnyCue) {
    RecordMemory(0, 0, 50);
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    Pass(0ms);
    Light(0, 70);
    ASSERT_EQ(PaletteApi::updateSources(0).size(), 1) << "a released playlist offers no cue";
    PaletteApi::applyUpdate(PaletteApi::updateSources(0));
    // Empties the programmer, so that the 70 on stage can only come from the memory, which stayed
    // up during the update.
    ClearProgrammer();
    EXPECT_EQ(Stage()[0], 70);
}

TEST_F(FacadeRecording, AnUpdateTakesWhatWasKnockedOutFromAMemory) {
    // Still in the programmer when the memory is recorded, so the memory holds light 1 at 20
    // beside light 0 at 50.
    Light(1, 20);
    RecordMemory(0, 0, 50);
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    Select({0});
    ProgrammerApi::knockoutFamily(Family::intensity);
    Stage();
    // With true the memory is updated and not replaced, so light 1 keeps its 20. The programmer is
    // cleared next, since its knock-out would hide light 0 whether or not the memory had lost it.
    MemoryApi::recordMemoryLook(0, 0, true);
    ClearProgrammer();
    EXPECT_THAT(Stage(), ElementsAre(0, 20, 0));
}

TEST_F(FacadeRecording, GelsColourTheSelection) {
    PatchMovers();
    Select({0});
    const QList<PalettePage> libraries = PaletteApi::paletteLibraries(Family::color);
    ASSERT_GT(libraries.size(), 1);
    // The user's own palettes come first and the gels after them, so library 1 is the first one
    // with gels.
    EXPECT_TRUE(libraries[0].isUsers);
    const QColor gel = libraries[1].entries.at(5).color;
    PaletteApi::applyPalette(Family::color, 1, 5);
    Pass(1s);
    const QColor mixed = FixtureApi::fixtureRgbColor(0);
    // The colour is mixed by the lamp and read back, so each channel may be off by 2.
    EXPECT_NEAR(mixed.red(), gel.red(), 2);
    EXPECT_NEAR(mixed.green(), gel.green(), 2);
    EXPECT_NEAR(mixed.blue(), gel.blue(), 2);
}

TEST_F(FacadeRecording, TheLibraryOfAnOldShowHasGelsAndColours) {
    PatchMovers();
    // The extra flags must not keep the page from being recognised as the colour library, neither
    // when it is listed nor when the gel is recorded into it.
    lookPagePool->FindListByName("Color")->filter |= withEffects | withTimes;  // as those of the first version have
    Select({0});
    PaletteApi::applyPalette(Family::color, 1, 5);
    Pass(1s);
    PaletteApi::recordPalette(Family::color, 0, "Gel");
    const QList<PalettePage> libraries = PaletteApi::paletteLibraries(Family::color);
    ASSERT_GT(libraries.size(), 1);
    EXPECT_EQ(libraries[0].entries.at(0).color, libraries[1].entries.at(5).color);
}

TEST_F(FacadeRecording, WhatNamesNothingDoesNothing) {
    // Tries the same pair of numbers in every call, as playlist and cue, page and memory, or
    // family and palette. Each call has to refuse them quietly: no blind edit opens and the show,
    // saved just before, stays unchanged.
    const auto tryAll = [](int list, int item) {
        PlaylistApi::playlistGotoEntry(list, item, false);
        PlaylistApi::setPlaylistNextEntry(list, item);
        CueApi::updateCue(list, item);
        CueApi::movePlaylistEntry(list, item, 0);
        CueApi::removePlaylistEntry(list, item);
        CueApi::setCueFadeTime(list, item, 0, 1);
        MemoryApi::recordMemoryLook(list, item, false);
        MemoryApi::copyMemory(list, item, {RecordSource::cue, 0, 0}, {});
        MemoryApi::triggerMemory(list, item, true);
        PaletteApi::recordPalette(list, item, {});
        PaletteApi::applyPalette(list, 0, item);
        ProgrammerApi::editCueInBlind(list, item);
        ProgrammerApi::editMemoryInBlind(list, item);
        EXPECT_FALSE(CueApi::playlistEntryActions(list, item));
        EXPECT_EQ(MemoryApi::memoryData(list, item), MemoryData());
        EXPECT_FALSE(ProgrammerApi::isBlindMode());
        EXPECT_FALSE(ShowApi::showDirty());
    };
    ShowApi::saveFile();
    // Covers each number being too low or too high by itself, and then the extremes, where adding
    // or subtracting one before the range check would overflow. -1 isn't among them, since it has
    // a meaning of its own as a place.
    for (const auto& [list, item] : {std::pair(-2, 0), {9, 0}, {0, -2}, {0, INT_MAX}, {INT_MIN, INT_MIN}})
        tryAll(list, item);
    // Without a show even 0, 0 names nothing. The calls after it take no index or need a
    // selection, and they too have to cope with there being no fixtures.
    ShowApi::closeShow();
    tryAll(0, 0);
    EngineInterface::followEngine();
    SelectionApi::selectNextFixture();
    ProgrammerApi::setSelectedColor(Qt::red);
    ProgrammerApi::panicRelease();
    EXPECT_TRUE(FixtureApi::filteredFixtures().isEmpty());
}
