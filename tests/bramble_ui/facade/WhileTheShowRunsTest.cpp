/*
 * Runs operator actions against a playing console and checks the light that comes out. The
 * fixture's helpers record and then release, start a wave on the first light, and judge the result
 * by watching the stage for several seconds, so a call to them also moves the show on. Lights,
 * cues, playlists and memories are counted from zero in the calls, while Value takes the fixture
 * number from one and gives thousandths of a percent; Stage gives percent. The tests cover effects
 * in cues and memories, blind edits, the pin, undo, moving lamps, deletion, rooms and random
 * sequences of operations.
 */
#include <random>
#include <set>

#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/facade/PatchApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "playback/cues/CueListClass.h"
#include "playback/undo/Undo.h"
#include "programming/SessionClass.h"

// What the operator does on the screen in the middle of a show, and what the audience sees of it.

using testing::Gt;

namespace {
struct WhileTheShowRuns : RunningFacade {
    void RecordCue(int playlist, const QString& name) {
        // The index -1 puts the cue at the end. The release afterwards matters: what a test sees
        // later comes from playback and not from values still held in the programmer.
        CueApi::addCueToPlaylist(playlist, -1, false, {}, name);
        ReleaseAll();
    }
    void RecordMemory(int memory) {
        MemoryApi::recordMemoryLook(0, memory, false);
        ReleaseAll();
    }
    void ReleaseAll() {
        ProgrammerApi::fullReleaseAllItems();
        Pass(3s);
    }
    /// The first fixture waves, in the programmer.
    void StartWave() {
        Light(0, 50);
        Select({0});
        EffectApi::startEffect(Family::intensity, EffectTool::wave);
        Pass(100ms);
    }
    bool Waves(std::size_t fixture = 0) {
        // Four seconds let fades end, then ten looks over one second follow. More than two
        // different levels are needed, so a steady light does not count, nor does a strobe that
        // only goes on and off. A call takes five seconds of the show.
        Pass(4s);
        std::set<int> levels;
        for (int look = 0; look < 10; ++look) levels.insert(Stage(100ms)[fixture]);
        return levels.size() > 2;
    }
    /// By how much the light changes in one tick.
    int SteepestStep(std::uint32_t fixture, int ticks) {
        // Works on the engine's raw values tick by tick, where 1000 is one percent, so a jump in
        // an effect's phase shows up as one big step. The old value is taken again after each
        // round.
        int step = 0;
        for (int before = Value(fixture); ticks > 0; --ticks, before = Value(fixture)) {
            Tick();
            step = std::max(step, std::abs(Value(fixture) - before));
        }
        return step;
    }
    /// Plays the first playlist through; the names of the cues in which the first fixture waves.
    QString WavingCues() {
        QString names;
        // Starts from a released list and leaves it released, so a test has to play its cue again
        // afterwards. Names are joined without a separator: "A12" means the cues A, 1 and 2, in
        // playing order.
        ReleaseAll();
        for (int entry = 0; const QString& name : CueApi::playlistEntryNames(0)) {
            entry++ == 0 ? PlaylistApi::playlistGotoEntry(0, 0, true) : PlaylistApi::playlistGo(0);
            if (Waves()) names += name;
        }
        ReleaseAll();
        return names;
    }
    static QList<int> Effects() {
        QStringList descriptions;
        QList<int> effects;
        EffectApi::runningEffects(Family::intensity, descriptions, effects);
        return effects;
    }
};
}  // namespace

// First the wave is only in the programmer, and a release ends it. Then it is recorded and played,
// and clearing the programmer must not touch what the playlist plays.
TEST_F(WhileTheShowRuns, ReleaseStopsTheOperatorsEffectAndNeverThatOfACue) {
    StartWave();
    ASSERT_TRUE(Waves());
    ProgrammerApi::release();
    EXPECT_FALSE(Waves());
    StartWave();
    RecordCue(0, "Wave");
    EXPECT_FALSE(Waves());
    PlaylistApi::playlistGotoEntry(0, 0, true);
    ASSERT_TRUE(Waves());
    ClearProgrammer();
    EXPECT_TRUE(Waves());
}

TEST_F(WhileTheShowRuns, TheFullReleaseLeavesAMemoryItsEffect) {
    StartWave();
    RecordMemory(0);
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    ASSERT_TRUE(Waves());
    ReleaseAll();
    EXPECT_TRUE(Waves());
}

TEST_F(WhileTheShowRuns, ALightThatIsPatchedIntoANewUniverseIsRoutedAtOnce) {
    // 6 * 512 + 1 is 3073, the first address of the seventh universe, so the only route has to
    // reach at least that far.
    constexpr int address = 6 * 512 + 1;
    PatchApi::patchFixture(0, address);
    PatchApi::applyPatch();
    const auto routes = outputDevices->FindDevice(ProtocolType::Sacn)->routes();
    ASSERT_EQ(routes.size(), 1u);
    EXPECT_GE(routes[0].lastOutput, address);
}

// The wave plays from the cue while the pin and a blind edit come and go, and is then checked once
// more for a memory that is down during its edit. The blind level of 20 is looked for only after
// the cue has been played again.
TEST_F(WhileTheShowRuns, EffectsOutliveBlindEditsAndThePin) {
    StartWave();
    RecordMemory(0);
    StartWave();
    RecordCue(0, "Wave");
    PlaylistApi::playlistGotoEntry(0, 0, true);
    ProgrammerApi::setPinned(true);
    Light(2, 10);
    ClearProgrammer();
    ProgrammerApi::setPinned(false);
    EXPECT_TRUE(Waves());
    ProgrammerApi::editCueInBlind(0, 0);
    Light(1, 20);
    EXPECT_TRUE(Waves());
    ProgrammerApi::blindModeUpdateItem();
    EXPECT_TRUE(Waves());
    PlaylistApi::playlistGotoEntry(0, 0, true);
    EXPECT_TRUE(Waves());
    EXPECT_EQ(Stage()[1], 20);
    ReleaseAll();

    ProgrammerApi::editMemoryInBlind(0, 0);
    Light(1, 30);
    ProgrammerApi::blindModeUpdateItem();
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    EXPECT_TRUE(Waves());
    EXPECT_EQ(Stage()[1], 30);
}

TEST_F(WhileTheShowRuns, KeysInBlindTakeNoEffectFromTheStageOrTheEditedCue) {
    const auto countEffects = [](int cue) { return cueListPool->GetListByIndex(0)->GetItem(cue)->effects.RowCount(); };
    RecordCue(0, "Still");
    StartWave();
    RecordCue(0, "Wave");
    ReleaseAll();
    StartWave();
    for (const int cue : {0, 1}) {
        ProgrammerApi::editCueInBlind(0, cue);
        Run("KX.UIMacro('3@40{enter}{update}{enter}{rel}{rel}{rel}{rel}{rel}')");
        ProgrammerApi::blindModeUpdateItem();
        // The index serves as the expected number too: cue 0 was recorded with nothing set and has
        // no effect, cue 1 has its one wave, and neither may take another from the wave in the
        // programmer.
        EXPECT_EQ(countEffects(cue), cue);
        EXPECT_TRUE(Waves()) << cue;
    }
}

TEST_F(WhileTheShowRuns, WhatIsRecordedBehindThePinLeavesTheStageAloneUntilItIsPlayed) {
    StartWave();
    RecordMemory(0);
    StartWave();
    RecordCue(0, "Wave");
    // Cue and memory go through the same steps: both hold the wave on light 0 and are then
    // recorded again by keys with light 2 at 40. The stage must show nothing of that until the
    // item is played anew.
    for (const std::string item : {"cue", "look"}) {
        const auto play = [&] {
            item == "cue" ? PlaylistApi::playlistGotoEntry(0, 0, true) : MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
        };
        play();
        ProgrammerApi::setPinned(true);
        Run("KX.UIMacro('3@40{enter}{record}{" + item + "}1{enter}{enter}')");
        EXPECT_TRUE(Waves()) << item;
        EXPECT_EQ(Stage()[2], 0) << item;
        ClearProgrammer();
        ProgrammerApi::setPinned(false);
        EXPECT_TRUE(Waves()) << item;
        MemoryApi::setMemoryLevel(0, 0, 0, 0);
        ReleaseAll();
        play();
        EXPECT_EQ(Waves(), item == "cue") << "a memory by keys takes nothing from memories";
        EXPECT_EQ(Stage()[2], 40) << item;
        MemoryApi::setMemoryLevel(0, 0, 0, 0);
        ReleaseAll();
    }
}

TEST_F(WhileTheShowRuns, AnEffectGoesOnInStepWhenItLosesALight) {
    // The three ways run in this order on one playlist, so "new cue" finds the entry that "update
    // cue" left at index 0: its A is entry 1 and its two B are entries 2 and 3, which the jumps
    // below count on.
    for (const QString way : {"update cue", "new cue", "update memory"}) {
        SCOPED_TRACE(way.toStdString());
        const bool isCue = way != "update memory";
        for (const int light : {0, 1, 2}) Light(light, 50);
        Select({0, 1, 2});
        EffectApi::startEffect(Family::intensity, EffectTool::wave);
        Pass(100ms);
        if (isCue) {
            CueApi::addCueToPlaylist(0, -1, false, {}, "A");
        } else {
            MemoryApi::recordMemoryLook(0, 0, false);
            ReleaseAll();
            MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
        }
        // Fixture 2 is light 1, which stays in the wave throughout. Its steepest ordinary step is
        // the measure, and one percent more is allowed; a wave thrown out of step would exceed
        // that.
        const int usual = SteepestStep(2, 300);
        for (const int light : {0, 2}) {
            Light(light, 80);
            SteepestStep(2, 25);
            if (way == "new cue") EXPECT_TRUE(CueApi::addCueToPlaylist(0, -1, false, {}, "B"));
            if (way == "update cue") EXPECT_TRUE(CueApi::updateCue(0, 0));
            if (way == "update memory") EXPECT_TRUE(MemoryApi::recordMemoryLook(0, 0, true));
            EXPECT_LE(SteepestStep(2, 100), usual + 1000) << "without light " << light;
        }
        if (way == "new cue") {
            ReleaseAll();
            PlaylistApi::playlistGotoEntry(0, 1, true);
            Pass(4s);
            for (const int next : {2, 3}) {
                // Without fade time a change of phase between two cues cannot hide in a crossfade.
                CueApi::setCueFadeTime(0, next, ItemFadetime::base, 0);
                PlaylistApi::playlistGo(0);
                EXPECT_LE(SteepestStep(2, 100), usual + 1000) << "played as entry " << next;
            }
        }
        EXPECT_EQ(Stage()[0], 80);
        ReleaseAll();
        if (!isCue) EXPECT_EQ(Stage()[0], 80) << "the memory holds it steady";
        // The release ended the cue's playback, but the memory is still up and keeps light 1
        // waving.
        EXPECT_EQ(Waves(1), !isCue);
    }
}

TEST_F(WhileTheShowRuns, ABlindEditHoldsBackOnlyTheLightsThatItChanged) {
    StartWave();
    RecordCue(0, "Wave");
    PlaylistApi::playlistGotoEntry(0, 0, true);
    ProgrammerApi::editCueInBlind(0, 0);
    Light(2, 40);
    ProgrammerApi::blindModeUpdateItem();
    EXPECT_TRUE(Waves());
    RowTableClass changed = RowTableClass::RangeList();
    // Only the changed light may be in the waiting table: light 2 of the call is fixture 3, and
    // the waving fixture 1 is not held back.
    changed.AddToRanges(Handle::Attribute(intensityId, 3).value());
    EXPECT_EQ(cueListPool->GetListByIndex(0)->run.waiting, changed);
}

TEST_F(WhileTheShowRuns, ACueHasTheEffectsThatRanWhenItWasRecordedAndNoOthers) {
    StartWave();
    CueApi::addCueToPlaylist(0, -1, false, {}, "Starts");
    ASSERT_TRUE(Waves());
    CueApi::addCueToPlaylist(0, -1, false, {}, "Goes on");
    ASSERT_TRUE(Waves());
    ASSERT_EQ(Effects().size(), 1);
    EffectApi::stopEffect(Effects()[0]);
    Pass(4s);
    CueApi::addCueToPlaylist(0, -1, false, {}, "Stops");
    EXPECT_FALSE(Waves());
    CueApi::addCueToPlaylist(0, -1, false, {}, "Still");
    StartWave();
    // Index 3 puts this cue before "Still", so the list plays Starts, Goes on, Stops, Inserted,
    // Still, and the first, second and fourth of them wave.
    CueApi::addCueToPlaylist(0, 3, false, {}, "Inserted");
    EXPECT_EQ(WavingCues(), "StartsGoes onInserted");
}

// The order can be followed by index: the wave goes into B at 1. Moving 1 to 2 gives A, C, B, D;
// copying entry 2 behind entry 0 gives A, Copy, C, B, D; deleting entry 2 then takes C away. The
// waving cues are therefore "CopyB" both before and after the deletion.
TEST_F(WhileTheShowRuns, AnEffectStaysWithItsCueWhenCuesAreUpdatedMovedCopiedOrDeleted) {
    Light(0, 50);
    for (const char* name : {"A", "B", "C", "D"}) CueApi::addCueToPlaylist(0, -1, false, {}, name);
    PlaylistApi::playlistGotoEntry(0, 1, true);
    StartWave();
    CueApi::updateCue(0, 1);
    EXPECT_EQ(WavingCues(), "B");
    PlaylistApi::playlistGotoEntry(0, 2, true);
    Light(1, 30);
    CueApi::updateCue(0, 2);
    EXPECT_EQ(WavingCues(), "B");
    CueApi::movePlaylistEntry(0, 1, 2);
    EXPECT_EQ(WavingCues(), "B");
    CueApi::insertCueAfter(0, 0, {RecordSource::cue, 0, 2}, "Copy");
    EXPECT_EQ(WavingCues(), "CopyB");
    CueApi::removePlaylistEntry(0, 2);
    EXPECT_EQ(WavingCues(), "CopyB");
}

// With only changes recorded, A holds the wave on lights 0 and 1, cue "1" ends it on light 1, and
// cue "2" merely lets it track on light 0. Deleting A must hand the wave on to the cue behind it,
// yet without waking light 1 there. Cue "2" is on stage meanwhile and has to keep waving.
TEST_F(WhileTheShowRuns, AnEffectThatTracksStaysInTheCuesBehindOneThatIsDeletedOrReplaced) {
    SettingsApi::setRecordChangesOnly(true);
    for (const int light : {0, 1}) Light(light, 50);
    Select({0, 1});
    EffectApi::startEffect(Family::intensity, EffectTool::wave);
    Pass(100ms);
    RecordCue(0, "A");
    for (const int light : {1, 2}) {
        Light(light, 40);
        RecordCue(0, QString::number(light));
    }
    EXPECT_EQ(WavingCues(), "A12");
    PlaylistApi::playlistGotoEntry(0, 2, true);
    CueApi::removePlaylistEntry(0, 0);
    EXPECT_TRUE(Waves());
    EXPECT_EQ(WavingCues(), "12");
    PlaylistApi::playlistGotoEntry(0, 0, true);
    EXPECT_FALSE(Waves(1)) << "this cue had ended it there";
    EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Deletion), UndoResult::Done);
    EXPECT_EQ(WavingCues(), "A12");

    SettingsApi::setRecordChangesOnly(false);
    Light(0, 30);
    CueApi::addCueToPlaylist(0, 0, true, {}, "Steady");
    // Replacing A steadies A alone, and cue "1" has to carry the wave from there. Copying the
    // steady cue over "1" moves the beginning of the wave on to cue "2".
    EXPECT_EQ(WavingCues(), "12");
    CueApi::addCueToPlaylist(0, 1, true, {RecordSource::cue, 0, 0}, "Copy");
    EXPECT_EQ(WavingCues(), "2");
}

TEST_F(WhileTheShowRuns, EachCueOfAnUpdatedRangeKeepsItsOwnEffects) {
    StartWave();
    RecordCue(0, "A");
    Light(0, 50);
    RecordCue(0, "B");
    PlaylistApi::playlistGotoEntry(0, 1, true);
    Light(2, 40);
    Select({2});
    EffectApi::startEffect(Family::intensity, EffectTool::wave);
    Pass(100ms);
    Run("KX.UIMacro('{update}{cue}1/2{enter}')");
    EXPECT_TRUE(Waves(2));
    // WavingCues looks at light 0 only. B holds it steady, so the update of both cues must not
    // bring A's wave into B while light 2 gets its own.
    EXPECT_EQ(WavingCues(), "A");
}

TEST_F(WhileTheShowRuns, ARecordedRangeKeepsNoEffectsOnLightsThatStoodStill) {
    for (const QString name : {"A", "B", "C"}) {
        StartWave();
        RecordCue(0, name);
    }
    Light(0, 50);
    Run("KX.UIMacro('{record}{cue}1/3{enter}{enter}')");
    EXPECT_FALSE(Waves());
    EXPECT_EQ(WavingCues(), "");
}

TEST_F(WhileTheShowRuns, AWaveKeepsItsPhaseWhenARangeOfCuesIsRecorded) {
    Light(1, 50);
    RecordCue(0, "A");
    StartWave();
    RecordCue(0, "B");
    PlaylistApi::playlistGotoEntry(0, 1, true);
    Pass(4s);
    // Fixture 1 is the waving light 0. The four seconds before let the cue's fade end, so that it
    // does not raise the measure.
    const int usual = SteepestStep(1, 300);
    Run("KX.UIMacro('{record}{cue}1/3{enter}{enter}')");
    EXPECT_LE(SteepestStep(1, 100), usual + 1000);
    EXPECT_TRUE(Waves());
}

// The slow cue needs ten seconds; after two the operator points the lamp by hand and records it
// into the other playlist. Undoing that recording must leave the pan where the hand put it and not
// drop it back into the unfinished fade.
TEST_F(WhileTheShowRuns, AnUndoneRecordingLeavesALampWhereAnotherPlaylistIsStillBringingIt) {
    PatchMovers();
    const auto point = [this] {
        Light(0, 60);
        Select({0});
        ProgrammerApi::setSelectedPosition(60, 0);
        Pass(1s);
    };
    point();
    RecordCue(1, "Slow");
    CueApi::setCueFadeTime(1, 0, 0, 10);
    PlaylistApi::playlistGo(1);
    Pass(2s);
    point();
    const int pan = Value(1, panId);
    CueApi::addCueToPlaylist(0, -1, false, {}, "New");
    Pass(1s);
    EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Recording), UndoResult::Done);
    Pass(100ms);
    EXPECT_EQ(Value(1, panId), pan);
}

// Light 0 is dark in the first cue of playlist 0 and comes red at pan 90 in the second, so the
// lamp moves there in advance. When playlist 1 lights it in white, pan and colour have to be those
// of the white cue, although neither was set by hand for that recording.
TEST_F(WhileTheShowRuns, ALampThatWasRecordedWhiteLightsSoThoughAnotherPlaylistHadItReadyInRed) {
    PatchMovers();
    for (const int playlist : {0, 1}) {
        Light(1, 100);
        RecordCue(playlist, "First");
    }
    Light(0, 100);
    RecordCue(1, "White");
    const int white = Value(1, firstColorId + 1);
    Light(0, 100);
    Select({0});
    ProgrammerApi::setSelectedColor(Qt::red);
    ProgrammerApi::setSelectedPosition(90, 0);
    RecordCue(0, "Red");
    PlaylistApi::playlistGotoEntry(0, 0, true);
    Pass(10s);
    ASSERT_NE(Value(1, panId), 0) << "it gets ready";
    PlaylistApi::playlistGotoEntry(1, 1, true);
    Pass(10s);
    EXPECT_EQ(Value(1), fullLevel);
    EXPECT_EQ(Value(1, panId), 0);
    EXPECT_EQ(Value(1, firstColorId + 1), white);
}

TEST_F(WhileTheShowRuns, ALightThatLosesItsEffectInOnePlaylistStaysWithTheOtherOne) {
    StartWave();
    RecordCue(0, "Wave");
    Light(0, 70);
    RecordCue(1, "Steady");
    for (const int playlist : {0, 1}) {
        PlaylistApi::playlistGotoEntry(playlist, 0, true);
        Pass(1s);
    }
    Light(0, 40);
    Pass(1s);
    EXPECT_TRUE(PaletteApi::applyUpdate(PaletteApi::updateSources(0)));
    EXPECT_EQ(Stage()[0], 40);
}

TEST_F(WhileTheShowRuns, ALevelSetOverAWaveStaysWhenItGoesIntoACueOfTheOtherPlaylist) {
    Light(1, 70);
    RecordCue(1, "Steady");
    Select({0});
    EffectApi::startEffect(Family::intensity, EffectTool::wave);
    Light(0, 0);
    RecordCue(0, "Wave");
    for (const int playlist : {1, 0}) {
        PlaylistApi::playlistGotoEntry(playlist, 0, true);
        Pass(1s);
    }
    Light(0, 100);
    Pass(1s);
    EXPECT_TRUE(PaletteApi::applyUpdate(PaletteApi::updateSources(1)));
    EXPECT_EQ(Stage()[0], 100);
}

TEST_F(WhileTheShowRuns, ALightThatIsTakenOutOfAnEffectByHandIsRecordedSteady) {
    Light(0, 50);
    Light(1, 50);
    Select({0, 1});
    EffectApi::startEffect(Family::intensity, EffectTool::wave);
    Pass(100ms);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    ASSERT_TRUE(Waves());
    // Setting a level by hand takes light 0 out of the wave while light 1 goes on, so both the
    // memory and cue B store light 0 steady.
    Light(0, 80);
    MemoryApi::recordMemoryLook(0, 0, false);
    CueApi::addCueToPlaylist(0, -1, false, {}, "B");
    EXPECT_EQ(Stage()[0], 80);
    EXPECT_TRUE(Waves(1));
    EXPECT_EQ(WavingCues(), "A");

    PlaylistApi::playlistGotoEntry(0, 0, true);
    Stage();
    Light(0, 50);
    CueApi::updateCue(0, 0);
    EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Recording), UndoResult::Done);
    EXPECT_FALSE(Waves()) << "an undo moves no light";
    // The hand-set level still covered the cue after the undo; only clearing it lets the cue's
    // wave be seen again.
    ClearProgrammer();
    EXPECT_TRUE(Waves());
    Light(0, 70);
    CueApi::updateCue(0, 0);
    EXPECT_TRUE(Waves(1));
    EXPECT_EQ(WavingCues(), "");

    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    EXPECT_FALSE(Waves());
    EXPECT_TRUE(Waves(1));
}

TEST_F(WhileTheShowRuns, AStoppedEffectLeavesTheCueThatIsUpdatedAndNoOther) {
    StartWave();
    for (const char* name : {"A", "B", "C", "D"}) {
        CueApi::addCueToPlaylist(0, -1, false, {}, name);
        Stage();
    }
    const auto stopInBlind = [](int cue) {
        ProgrammerApi::editCueInBlind(0, cue);
        // Inside a blind edit the running effects are those of the edited cue. value(0) yields 0
        // rather than failing when the list is empty.
        EffectApi::stopEffect(Effects().value(0));
        ProgrammerApi::blindModeUpdateItem();
    };
    stopInBlind(1);
    EXPECT_EQ(WavingCues(), "ACD");

    // C plays first, and D goes on with its wave by Go. When the wave is then stopped in C alone,
    // D has to keep it, both on stage and when it is played later.
    PlaylistApi::playlistGotoEntry(0, 2, true);
    Stage();
    PlaylistApi::playlistGo(0);
    Stage();
    stopInBlind(2);
    EXPECT_TRUE(Waves()) << "the cue on stage had taken that cue's effect over";
    EXPECT_EQ(WavingCues(), "AD");

    PlaylistApi::playlistGotoEntry(0, 3, true);
    Stage();
    EffectApi::stopEffect(Effects().value(0));
    CueApi::updateCue(0, 3);
    EXPECT_FALSE(Waves());
    EXPECT_EQ(WavingCues(), "A");
}

TEST_F(WhileTheShowRuns, OfTwoEffectsOnALightTheLaterOneIsWhatItsCuePlays) {
    for (const char* name : {"A", "B", "C", "D"}) {
        Light(0, 50);
        Select({0, 1});
        EffectApi::startEffect(Family::intensity, EffectTool::wave);
        Pass(100ms);
        Select({0});
        EffectApi::startEffect(Family::intensity, EffectTool::strobe);
        // The strobe covers the wave on light 0, and with no more than two levels it does not
        // count as waving.
        ASSERT_FALSE(Waves());
        RecordCue(0, name);
        EXPECT_EQ(WavingCues(), "") << name;
        CueApi::removePlaylistEntry(0, 0);  // the next effects get the handles of these
    }
}

TEST_F(WhileTheShowRuns, AMemoryTakesTheLevelUnderACuesEffectAndNotThatOfTheMoment) {
    StartWave();
    CueApi::addCueToPlaylist(0, -1, false, {}, "Wave");
    // Waits, for ten seconds at most, until the wave is near its bottom. A memory that stored the
    // level of that moment would come up at 10 or less, while the level under the effect is 50.
    for (int tries = 0; tries < 100 && Stage(100ms)[0] > 10;) ++tries;
    RecordMemory(0);
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    int peak = 0;
    for (int look = 0; look < 60; ++look) peak = std::max(peak, Stage(100ms)[0]);
    EXPECT_NEAR(peak, 50, 1);
}

TEST_F(WhileTheShowRuns, AnEffectOfABlindEditReachesTheStageOnlyWithItsItem) {
    Light(0, 50);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    MemoryApi::recordMemoryLook(0, 0, false);
    CueApi::addCueToPlaylist(0, -1, false, {}, "B");
    PlaylistApi::playlistGotoEntry(0, 0, true);
    ProgrammerApi::editCueInBlind(0, 0);
    StartWave();
    // The cancelled edit leaves nothing behind. In the second one the wave stays off the stage
    // until the update has stored it.
    ProgrammerApi::blindModeUpdateItemCancelled();
    EXPECT_FALSE(Waves());
    ProgrammerApi::editCueInBlind(0, 0);
    StartWave();
    EXPECT_FALSE(Waves());
    ProgrammerApi::blindModeUpdateItem();
    EXPECT_EQ(WavingCues(), "A");

    PlaylistApi::playlistGotoEntry(0, 0, true);
    ProgrammerApi::editCueInBlind(0, 0);
    EffectApi::selectRunningEffect(Family::intensity, Effects().value(0));
    EffectApi::adjustRunningEffectParameter(Family::intensity, 0, 10);
    ProgrammerApi::blindModeUpdateItem();
    EXPECT_TRUE(Waves());
    PlaylistApi::playlistGotoEntry(0, 0, true);
    Stage();
    EffectApi::selectRunningEffect(Family::intensity, Effects().value(0));
    EXPECT_EQ(EffectApi::runningEffectEncoders(Family::intensity).value_or(EffectEncoders())[0].valueText, "110%");
    ProgrammerApi::editCueInBlind(0, 0);
    ASSERT_EQ(Effects().size(), 1);
    EffectApi::stopEffect(Effects()[0]);
    // Taking an effect out has to count as a change of the edited cue; the stage goes on waving
    // until the update stores it.
    EXPECT_TRUE(ProgrammerApi::isProgrammerModified());
    EXPECT_TRUE(Waves());
    ProgrammerApi::blindModeUpdateItem();
    EXPECT_EQ(WavingCues(), "");

    ProgrammerApi::editMemoryInBlind(0, 0);
    StartWave();
    ProgrammerApi::blindModeUpdateItem();
    EXPECT_FALSE(Waves());
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    EXPECT_TRUE(Waves());
}

TEST_F(WhileTheShowRuns, AnEffectForTheCueBeforeDoesNotCutARunningFadeShort) {
    Light(0, 50);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    Light(1, 100);
    RecordCue(0, "B");
    CueApi::setCueFadeTime(0, 1, ItemFadetime::base, 100);
    PlaylistApi::playlistGotoEntry(0, 0, true);
    Stage();
    PlaylistApi::playlistGo(0);
    ProgrammerApi::editCueInBlind(0, 0);
    StartWave();
    ProgrammerApi::blindModeUpdateItem();
    // Cue B takes 100 seconds to bring light 1 to 100, so 4 percent means about four seconds into
    // the fade. Cutting it short would show 100.
    EXPECT_THAT(Stage(), ElementsAre(50, 4, 0));
}

// The pin separates the programmer from the stage: a new wave waits until the pin is lifted, and
// after pinning again the wave on stage is no longer among the running effects that the operator
// is offered.
TEST_F(WhileTheShowRuns, ThePinHoldsNewEffectsBackAndLeavesThoseOnStageAlone) {
    ProgrammerApi::setPinned(true);
    StartWave();
    EXPECT_FALSE(Waves());
    ProgrammerApi::setPinned(false);
    EXPECT_TRUE(Waves());

    ProgrammerApi::setPinned(true);
    EXPECT_THAT(Effects(), testing::IsEmpty());
    ClearProgrammer();
    Light(0, 20);
    CueApi::addCueToPlaylist(0, -1, false, {}, "Still");
    MemoryApi::recordMemoryLook(0, 0, false);
    StartWave();
    CueApi::addCueToPlaylist(0, -1, false, {}, "Waves");
    EXPECT_TRUE(Waves());
    EXPECT_EQ(WavingCues(), "Waves");
}

TEST_F(WhileTheShowRuns, WhatWasRecordedBehindThePinComesOnStageWithItsEffects) {
    const auto recordPinned = [this](const QString& name) {
        CueApi::addCueToPlaylist(0, -1, false, {}, name);
        EXPECT_EQ(Stage()[0], 0);
    };
    RecordCue(0, "A");
    PlaylistApi::playlistGo(0);
    ProgrammerApi::setPinned(true);
    StartWave();
    recordPinned("B");
    ProgrammerApi::setPinned(false);
    EXPECT_TRUE(Waves());
    // The return values show where the wave is: false means the programmer has nothing left to
    // store, since B took it, and true after the undo means it is back there and goes into A.
    EXPECT_FALSE(CueApi::updateCue(0, 0)) << "the cue has taken all of it";
    EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Recording), UndoResult::Done);
    EXPECT_TRUE(Waves());
    EXPECT_TRUE(CueApi::updateCue(0, 0)) << "and given it back";
    EXPECT_EQ(WavingCues(), "A");

    ProgrammerApi::setPinned(true);
    StartWave();
    recordPinned("C");
    Light(2, 30);
    recordPinned("D");
    // The release takes the wave out of the pinned programmer together with its level, so E is
    // recorded with light 2 alone; C started the wave, and D only added light 2 to it.
    ProgrammerApi::releaseFamily(Family::intensity, false);
    Light(2, 40);
    recordPinned("E");
    ProgrammerApi::setPinned(false);
    EXPECT_FALSE(Waves()) << "it has gone with its values";
    EXPECT_EQ(WavingCues(), "ACD");
}

TEST_F(WhileTheShowRuns, AnUpdatePutsEffectsBackWhereTheyRun) {
    const auto update = [] { return PaletteApi::applyUpdate(PaletteApi::updateSources(0)); };
    Light(0, 50);
    CueApi::addCueToPlaylist(0, -1, false, {}, "A");
    StartWave();
    EXPECT_TRUE(update());
    EXPECT_TRUE(Waves()) << "a new one goes on";
    EXPECT_EQ(WavingCues(), "A");

    PlaylistApi::playlistGotoEntry(0, 0, true);
    ASSERT_TRUE(Waves());
    EffectApi::stopEffect(Effects()[0]);
    // The update carries a removal too: the cue loses the wave that was stopped by hand.
    EXPECT_TRUE(update());
    EXPECT_FALSE(Waves()) << "a stopped one stays so";
    EXPECT_EQ(WavingCues(), "");
}

// The first cue gives lights 0 and 1 the levels 100 and 0, the second 0 and 60, while playlist 1
// keeps light 2 at 30 through Go, back and link. The second cue links to entry 0, so two Gos lead
// to it and round again, and light 1 has to be out there.
TEST_F(WhileTheShowRuns, AGoLeavesTheLightsOfTheOtherPlaylistAlone) {
    Light(0, 100);
    CueApi::addCueToPlaylist(0, -1, false, {}, "First light");
    Light(0, 0);
    Light(1, 60);
    RecordCue(0, "Second light");
    Light(2, 30);
    RecordCue(1, "Third light");
    PlaylistApi::playlistGotoEntry(0, 0, true);
    Stage();
    PlaylistApi::playlistGotoEntry(1, 0, true);
    EXPECT_THAT(Stage(), ElementsAre(100, 0, 30));
    PlaylistApi::playlistGo(0);
    EXPECT_THAT(Stage(), ElementsAre(0, 60, 30));
    PlaylistApi::playlistPauseBack(0);
    EXPECT_THAT(Stage(), ElementsAre(100, 0, 30));
    CueApi::setCueLinkIndex(0, 1, 0);
    for (int go = 0; go < 2; ++go) {
        PlaylistApi::playlistGo(0);
        Stage();
    }
    EXPECT_THAT(Stage(), ElementsAre(100, 0, 30)) << "a light that comes in later is out when the list begins again";
}

TEST_F(WhileTheShowRuns, ARecordingLeavesTheEffectsOfOthersRunning) {
    StartWave();
    RecordCue(1, "Wave");
    PlaylistApi::playlistGo(1);
    ASSERT_TRUE(Waves());
    Light(1, 50);
    MemoryApi::recordMemoryLook(0, 0, false);
    EXPECT_TRUE(Waves());
}

TEST_F(WhileTheShowRuns, ARecordingLeadsAnEffectOnThatAnotherPlaylistIsStillBringingIn) {
    StartWave();
    RecordCue(1, "Wave");
    CueApi::setCueFadeTime(1, 0, 0, 4);
    // Both runs release at the end and so start alike. The second differs only by a recording made
    // two seconds into the four-second fade, so the two courses can be compared tick by tick,
    // within half a percent.
    const auto play = [this](bool isRecorded) {
        PlaylistApi::playlistGo(1);
        Pass(2s);
        if (isRecorded) CueApi::addCueToPlaylist(0, 0, false, {}, "New");
        std::vector<double> course;
        for (int tick = 0; tick < 150; ++tick) {
            Tick();
            course.push_back(Value(1));
        }
        ReleaseAll();
        return course;
    };
    const std::vector<double> alone = play(false);
    // The wave must swing by more than 20 percent, or two flat courses would match and prove
    // nothing.
    ASSERT_GT(std::ranges::max(alone) - std::ranges::min(alone), 20000);
    constexpr double ofOneTick = 500;
    EXPECT_THAT(play(true), testing::Pointwise(testing::DoubleNear(ofOneTick), alone));
}

TEST_F(WhileTheShowRuns, NeitherTheGrandMasterNorTheHighlightIsRecorded) {
    // Three ways to make the stage differ from what is to be recorded: half the master, a
    // blackout, and the highlight on light 2. Under each of them, cue and memory must both take 60
    // from the cue beneath, 30 from the programmer and 0 for the highlighted light.
    const std::function<void(bool)> disguises[] = {
        [](bool isOn) { OutputApi::setGrandMaster(isOn ? 0.5 : 1); },
        [](bool isOn) { OutputApi::setGrandMasterBlackout(isOn); },
        [](bool isOn) { ProgrammerApi::setHighlight(true, isOn); },
    };
    Light(0, 60);
    RecordCue(1, "Beneath");
    for (const auto& disguise : disguises) {
        PlaylistApi::playlistGotoEntry(1, 0, true);
        Light(1, 30);
        Select({2});
        disguise(true);
        Pass(4s);
        MemoryApi::recordMemoryLook(0, 0, false);
        Light(1, 30);
        Pass(1s);
        CueApi::addCueToPlaylist(0, 0, true, {}, "A");
        disguise(false);
        ReleaseAll();
        PlaylistApi::playlistGotoEntry(0, 0, true);
        EXPECT_THAT(Stage(), ElementsAre(60, 30, 0)) << &disguise - disguises;
        ReleaseAll();
        MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
        EXPECT_THAT(Stage(), ElementsAre(60, 30, 0)) << &disguise - disguises;
        MemoryApi::setMemoryLevel(0, 0, 0, 0);
    }
}

TEST_F(WhileTheShowRuns, GoAndMemoriesReachTheStageDuringABlindEdit) {
    Light(0, 100);
    RecordCue(0, "A");
    Light(1, 60);
    RecordCue(1, "B");
    Light(2, 40);
    RecordMemory(0);
    // The edited cue belongs to playlist 1, so Go on playlist 0 and the memory have to come
    // through: 100 and 40, with light 1 still dark. B later plays alone at its new 70, without the
    // two lights that played during the edit.
    ProgrammerApi::editCueInBlind(1, 0);
    PlaylistApi::playlistGo(0);
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    EXPECT_THAT(Stage(), ElementsAre(100, 0, 40));
    // The edited cue takes nothing of what plays.
    Light(1, 70);
    ProgrammerApi::blindModeUpdateItem();
    EXPECT_THAT(Stage(), ElementsAre(100, 0, 40));
    ReleaseAll();
    MemoryApi::setMemoryLevel(0, 0, 0, 0);
    PlaylistApi::playlistGo(1);
    EXPECT_THAT(Stage(), ElementsAre(0, 70, 0));
}

TEST_F(WhileTheShowRuns, ACueThatWasRecordedBehindThePinIsWhatTheGridShowed) {
    Light(0, 100);
    RecordCue(0, "A");
    PlaylistApi::playlistGo(0);
    Pass(4s);
    ProgrammerApi::setPinned(true);
    Light(1, 60);
    CueApi::addCueToPlaylist(0, -1, false, {}, "B");
    EXPECT_THAT(Stage(), ElementsAre(100, 0, 0));
    PlaylistApi::playlistGo(0);
    EXPECT_THAT(Stage(), ElementsAre(100, 60, 0));
    // Light 1 at 60 carries over from B, so this cue changes light 0 alone and gives 0, 60, 0 when
    // played.
    Light(0, 0);
    CueApi::addCueToPlaylist(0, -1, false, {}, "Puts a light out");
    PlaylistApi::playlistGo(0);
    EXPECT_THAT(Stage(), ElementsAre(0, 60, 0));
}

TEST_F(WhileTheShowRuns, AMemoryThatIsRecordedBehindThePinTakesWhatWasSetOverAnotherMemory) {
    Light(0, 60);
    RecordMemory(0);
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    Stage();
    ProgrammerApi::setPinned(true);
    // Set while memory 0 holds the light at 60. With that memory down and the new one up, 30 shows
    // that the pinned level was recorded.
    Light(0, 30);
    RecordMemory(1);
    MemoryApi::setMemoryLevel(0, 0, 0, 0);
    MemoryApi::setMemoryLevel(0, 1, fullLevel, 0);
    EXPECT_THAT(Stage(), ElementsAre(30, 0, 0));
}

TEST_F(WhileTheShowRuns, WhatIsDeletedWhileItPlaysLetsGoOfItsLights) {
    Light(0, 100);
    RecordCue(0, "A");
    Light(1, 100);
    RecordMemory(0);
    PlaylistApi::playlistGo(0);
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    ASSERT_THAT(Stage(), ElementsAre(100, 100, 0));
    // Each removal takes away one contribution: without the playlist light 0 goes dark and the
    // memory's light 1 stays, and without the page that one goes as well.
    PlaylistApi::removePlaylist(0);
    EXPECT_THAT(Stage(), ElementsAre(0, 100, 0));
    MemoryApi::deleteMemoryPage(0);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 0));
}

TEST_F(WhileTheShowRuns, WhatADeletedCueLeftOnStageStaysUntilTheNextGo) {
    for (const int light : {0, 1, 2}) {
        Light(light, 100);
        RecordCue(0, QString::number(light));
    }
    // Each cue lights one lamp, so the stage tells which cue it shows. After cue 1 is deleted its
    // light 1 stays, and neither moving the rest nor undoing either edit may change that.
    const auto deleteOnStage = [this] {
        PlaylistApi::playlistGotoEntry(0, 1, true);
        Pass(4s);
        CueApi::removePlaylistEntry(0, 1);
    };
    SessionState& session = ConsoleSession()->state;
    deleteOnStage();
    CueApi::movePlaylistEntry(0, 0, 1);
    EXPECT_THAT(Stage(), ElementsAre(0, 100, 0)) << "another cue was moved";
    EXPECT_EQ(PlaylistApi::playlistStatus(0).currentEntryName, "") << "none of those that are left was played";
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    EXPECT_THAT(Stage(), ElementsAre(0, 100, 0)) << "and back";
    EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    EXPECT_THAT(Stage(), ElementsAre(0, 100, 0));

    // This time Go plays the cue of light 2 before the undo, so the restored cue must not return
    // to the stage.
    deleteOnStage();
    PlaylistApi::playlistGo(0);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 100));
    EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 100)) << "the show has gone on since";
}

TEST_F(WhileTheShowRuns, APlaylistIsDeletedWhileItFadesOutOverAMemory) {
    Light(0, 100);
    RecordCue(0, "A");
    Light(0, 30);
    RecordMemory(0);
    MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
    PlaylistApi::playlistGo(0);
    ASSERT_EQ(Stage()[0], 100);
    PlaylistApi::playlistRelease(0);
    Pass(200ms);
    PlaylistApi::removePlaylist(0);
    Pass(200ms);
    // The memory holds 30 and goes to half, so 15 must be left; anything higher would be a rest of
    // the deleted playlist's 100.
    MemoryApi::setMemoryLevel(0, 0, 50000, 0.5);
    EXPECT_EQ(Stage()[0], 15);
}

TEST_F(WhileTheShowRuns, AMemoryThatIsUpStaysUpWhileItIsEdited) {
    Light(0, 80);
    RecordMemory(0);
    MemoryApi::setMemoryLevel(0, 0, 50000, 0);
    Pass(100ms);
    const std::function<void()> edits[] = {
        [] { MemoryApi::setMemoryPriority(0, 0, 7); },
        [] { MemoryApi::setMemoryBumpMode(0, 0, MemoryBump::radio); },
        [] { MemoryApi::recordMemory(0, 0, "Named"); },
        [] { MemoryApi::addMemoryAction(0, 0); },
        [] {
            MemoryApi::copyMemory(0, 1, {RecordSource::memory, 0, 0}, "Copy");
        },
        [] { MemoryApi::copyMemoryPage(0); },
    };
    for (const auto& edit : edits) {
        edit();
        // One tick right after the edit catches even a short drop. 80 percent at half level is
        // 40000 in raw values and 40 on the stage.
        Tick();
        EXPECT_EQ(Value(1), 40000) << &edit - edits;
        EXPECT_EQ(Stage()[0], 40) << &edit - edits;
    }
    MemoryApi::setMemoryLevel(0, 0, 0, 0);
    EXPECT_EQ(Stage()[0], 0);
}

TEST_F(WhileTheShowRuns, KeysAndFadersKeepTheirListsWhenOthersComeAndGo) {
    PlaybackStateClass& state = playbackState();
    state.selectRecordPlaylist(PlaylistApi::addPlaylist(-1, "Recorded"));
    state.setPlaylist(false, PlaylistApi::addPlaylist(-1, "Left"));
    state.selectRecordMemoryPage(MemoryApi::addMemoryPage(-1, "Recorded"));
    state.setMemoryPage(MemoryApi::addMemoryPage(-1, "Played"));
    state.setMemoryOffset(20);
    PlaylistApi::addPlaylist(-1, "Last");
    MemoryApi::addMemoryPage(-1, "Last");
    // Compares names, since the indexes move when a list in front goes; the offset within the page
    // has to stay at 20 as well.
    const auto expectTheSame = [&] {
        EXPECT_EQ(PlaylistApi::playlistName(state.playlistIndex(false)), "Left");
        EXPECT_EQ(PlaylistApi::playlistName(state.playlistIndex(true)), "Playlist 2");
        EXPECT_EQ(PlaylistApi::playlistName(state.recordPlaylist()), "Recorded");
        EXPECT_EQ(PlaylistApi::playlistName(state.currentPlaylist()), "Left");
        EXPECT_EQ(MemoryApi::memoryPageName(state.selectedMemoryPage()), "Recorded");
        EXPECT_EQ(MemoryApi::memoryPageName(state.memoryPageIndex()), "Played");
        EXPECT_EQ(state.memoryOffset(), 20);
    };
    PlaylistApi::removePlaylist(0);
    MemoryApi::deleteMemoryPage(0);
    expectTheSame();
    // These keys take the page's deletion back, so "Main Page" stands in front again and the pages
    // behind it move up by one index.
    Run("KX.UIMacro('{release}{delete}{enter}')");
    EngineInterface::followEngine();
    EXPECT_EQ(MemoryApi::memoryPageName(0), "Main Page");
    expectTheSame();
    PlaylistApi::addPlaylist(0, "First");
    MemoryApi::addMemoryPage(0, "First");
    expectTheSame();
}

TEST_F(WhileTheShowRuns, TheToolsOfASelectionChangeNoOtherLight) {
    PatchMovers();
    for (const int fixture : {0, 1, 2}) Light(fixture, 50);
    Select({0, 1});
    ProgrammerApi::setHighlight(true, true);
    EXPECT_THAT(Stage(), ElementsAre(Gt(50), Gt(50), 50));
    ProgrammerApi::setHighlight(true, false);
    EXPECT_THAT(Stage(), ElementsAre(50, 50, 50));

    ProgrammerApi::setSelectedPosition(-30, 20);
    Pass(0ms);
    ProgrammerApi::flipSelectedFixtures();
    Pass(2s);
    // The flip turns pan by 180 degrees and mirrors tilt: -30 and 20 become 150 and -20, which
    // points the same way.
    EXPECT_EQ(FixtureApi::fixturePosition(1), QPoint(150, -20));
    ProgrammerApi::homeSelectedFixtures(Family::position);
    EXPECT_THAT(Stage(), ElementsAre(50, 50, 50));
    EXPECT_EQ(FixtureApi::fixturePosition(1), FixtureApi::fixturePosition(2));

    ProgrammerApi::setFanMode(2);
    ProgrammerApi::setEncoderPageOverride(true);
    ProgrammerApi::adjustSelectedAttribute(0, 10);
    const std::vector<int> fanned = Stage();
    EXPECT_NE(fanned[0], fanned[1]);
    // The fan moves the two selected lights in opposite directions by equal amounts around 50, so
    // their sum stays 100.
    EXPECT_EQ(fanned[0] + fanned[1], 100);
    ProgrammerApi::knockoutFamily(Family::intensity);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 50));
    ProgrammerApi::setPinned(true);
    ProgrammerApi::setHighlight(false, true);
    EXPECT_THAT(Stage(), ElementsAre(0, 0, 50)) << "nobody looks for a lamp on a stage that is held";
}

TEST_F(WhileTheShowRuns, AnyOrderOfOperationsLeavesAShowThatOpensAgainAndGoesDark) {
    PatchMovers();
    // The fixed seed repeats the course from run to run, so adding or reordering operations
    // changes everything that follows.
    std::mt19937 random(7);
    const auto any = [&](int count = 3) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    const auto source = [&] {
        return RecordSource{any(2) == 0 ? RecordSource::cue : RecordSource::memory, any(2), any()};
    };
    const std::function<void()> operations[] = {
        [&] { SelectionApi::setFixtureSelected(any(5), any() > 0); },
        [&] { SelectionApi::selectGroup(any(12) - 9); },
        [&] { ProgrammerApi::setSelectedIntensity(any(101), any(2)); },
        [&] { ProgrammerApi::setSelectedPosition(any(90), any(90)); },
        [&] { ProgrammerApi::setSelectedColor(QColor(any(256), any(256), 255)); },
        [&] { EffectApi::startEffect(Family::intensity, EffectTool::wave); },
        [&] { ProgrammerApi::release(); },
        [&] { ProgrammerApi::releaseFamily(any(5) - 1, any(2)); },
        [&] { ProgrammerApi::setPinned(any() == 0); },
        [&] { any(2) ? ProgrammerApi::editCueInBlind(any(2), any()) : ProgrammerApi::editMemoryInBlind(0, any()); },
        [&] { ProgrammerApi::blindModeUpdateItem(); },
        [&] { ProgrammerApi::blindModeUpdateItemCancelled(); },
        [&] { SettingsApi::setRecordChangesOnly(any(2)); },
        [&] { CueApi::addCueToPlaylist(any(2), any(), any(2), {}, "Cue"); },
        [&] { CueApi::addCueToPlaylist(any(2), any(), any(2), source(), "Copy"); },
        [&] { CueApi::updateCue(any(2), any()); },
        [&] { CueApi::removePlaylistEntry(any(2), any()); },
        [&] { CueApi::movePlaylistEntry(any(2), any(), any()); },
        [&] { CueApi::setCueFollowMode(any(2), any(), any(4)); },
        [&] { CueApi::setCueLinkIndex(any(2), any(), any(4) - 1); },
        [&] { PlaylistApi::playlistGo(any(2)); },
        [&] { PlaylistApi::playlistPauseBack(any(2)); },
        [&] { any(2) ? PlaylistApi::playlistAssert(any(2)) : PlaylistApi::playlistRelease(any(2)); },
        [&] { PlaylistApi::setPlaylistNextEntry(any(2), any(4) - 1); },
        [&] { PlaylistApi::setPlaylistChaseFlags(any(2), any() > 0 ? 0 : ChaseFlag::chase | 0x100 << any(4)); },
        [&] {
            PlaylistApi::removePlaylist(any(12));
            // Indexes up to 11 often lie beyond the list. A list shorter than two is filled up,
            // because the other operations draw playlist 0 or 1.
            if (PlaylistApi::playlistCount() < 2) PlaylistApi::addPlaylist(0, "New");
        },
        [&] { MemoryApi::recordMemoryLook(any(2), any(), any(2)); },
        [&] { MemoryApi::copyMemory(any(2), any(), source(), "Copy"); },
        [&] { MemoryApi::deleteMemory(any(2), any()); },
        [&] { MemoryApi::setMemoryLevel(any(2), any(), any() * 50000, any(2)); },
        [&] { MemoryApi::triggerMemory(any(2), any(), any(2)); },
        [&] { MemoryApi::setMemoryBumpMode(any(2), any(), any(5)); },
        [&] { MemoryApi::setMemoryPriority(any(2), any(), any(10)); },
        [&] { MemoryApi::memoryPageCount() > 2 ? MemoryApi::deleteMemoryPage(any()) : MemoryApi::copyMemoryPage(0); },
        [&] { PaletteApi::recordPalette(any(4), any(), "Palette"); },
        [&] { PaletteApi::applyPalette(any(4), 0, any()); },
        [&] { PaletteApi::deletePalette(any(4), any()); },
        [&] { PaletteApi::applyUpdate(PaletteApi::updateSources(0)); },
    };
    for (int round = 0; round < 8; ++round) {
        for (int step = 0; step < 150; ++step) {
            operations[any(std::ssize(operations))]();
            for (int ticks = any(4); ticks > 0; --ticks) Tick();
        }
        // After 150 operations a panic release has to bring the three lights to zero within seven
        // seconds, whatever is pinned, edited in blind or running.
        ProgrammerApi::panicRelease();
        ASSERT_THAT(Stage(7s), ElementsAre(0, 0, 0)) << round;
    }
    const QStringList cues = CueApi::playlistEntryNames(0);
    Start();
    EXPECT_EQ(ShowApi::showOpenError(), "");
    EXPECT_EQ(CueApi::playlistEntryNames(0), cues);
}

TEST_F(WhileTheShowRuns, RoomsThatArePartedOrJoinedChangeGently) {
    Light(0, 100);
    Light(1, 100);
    RecordMemory(0);
    // With bump times of zero the memory itself brings no fade, so the gentle change measured
    // below comes from the rooms.
    MemoryApi::setMemoryBumpTime(0, 0, 0);
    MemoryApi::setMemoryBumpOffTime(0, 0, 0);
    RoomApi::setRoomNames({"East", "West"});
    // Room 0 holds light 0 and room 1 light 1, each in a space of its own that plays page 0; the
    // memory is then triggered in space 0 alone.
    for (const int room : {0, 1}) {
        fixturePool->GetFixtureAt(room)->room = static_cast<int>(MemoryControl::RoomHandle(room).value());
        RoomApi::setSpace(room, {.page = 0});
    }
    Pass(0ms);
    MemoryApi::triggerMemory(0, 0, true, 0);
    EXPECT_THAT(Stage(100ms), ElementsAre(100, 0, 0));
    // Allows at most 5 percent per tick for 100 ticks, then checks the end. The exchange returns
    // the old value and stores the new one, so each tick is compared with the tick before.
    const auto expectGentle = [&](const std::function<void()>& change, const std::vector<int>& end) {
        std::array before{Value(1), Value(2)};
        change();
        for (int tick = 0; tick < 100; ++tick) {
            Tick();
            for (const std::uint32_t light : {0, 1})
                EXPECT_LE(std::abs(Value(light + 1) - std::exchange(before[light], Value(light + 1))), 5000) << tick;
        }
        EXPECT_EQ(Stage(0ms), end);
    };
    expectGentle([] { RoomApi::moveRoomToSpace(1, 0); }, {100, 100, 0});
    expectGentle([] { RoomApi::setRoomNames({"East"}); }, {100, 0, 0});
    RoomApi::setRoomNames({"East", "West"});
    expectGentle([] { RoomApi::moveRoomToSpace(1, 0); }, {100, 100, 0});
    expectGentle([] { RoomApi::moveRoomToSpace(1, 1); }, {100, 0, 0});
    // Nothing plays in space 1, so its change of page shows no light; the same change in space 0
    // leaves the memory's page and goes dark.
    expectGentle([] { RoomApi::setSpace(1, {.page = 1}); }, {100, 0, 0});
    expectGentle([] { RoomApi::setSpace(0, {.page = 1}); }, {0, 0, 0});
}

TEST_F(WhileTheShowRuns, ALightThatWasRecordedBelowAMemoryRisesToItGentlyAndStaysInReach) {
    Light(0, 80);
    RecordMemory(0);
    Light(0, 80);
    Light(1, 50);
    RecordCue(0, "Next");
    CueApi::setCueFadeTime(0, 0, 0, 60);
    CueApi::setCueDelayTime(0, 0, 0, 1);
    // Entry 0 stays the cue "Next", because each "Lower" is added at the end.
    const auto goFromBelow = [this] {
        MemoryApi::setMemoryLevel(0, 0, fullLevel, 0);
        Pass(1s);
        Select({0});
        Light(0, 20);
        CueApi::addCueToPlaylist(0, -1, false, {}, "Lower");
        ASSERT_EQ(Stage()[0], 20);
        PlaylistApi::playlistGotoEntry(0, 0, true);
        EXPECT_LT(SteepestStep(1, 100), 5000);
        EXPECT_TRUE(SelectionApi::isFixtureSelected(0));
    };
    goFromBelow();
    EXPECT_EQ(Stage(0ms)[0], 80);
    ProgrammerApi::panicRelease();
    EXPECT_EQ(Stage(1s)[0], 0) << "although the cue still had most of its time";

    MemoryApi::setMemoryPriority(0, 0, 12);
    goFromBelow();
    // Now the cue's own fade counts: it runs from 20 to 80 in 60 seconds, and 50 is its middle.
    EXPECT_EQ(Stage(29s)[0], 50) << "the cue covers this memory";
    // As the cue covers the memory, its playlist's master at 0 darkens the light although the
    // memory is still up.
    PlaylistApi::setPlaylistMaster(0, 0, 0);
    EXPECT_EQ(Stage(0ms)[0], 0);
}

TEST_F(WhileTheShowRuns, ALampThatGotReadyForAnotherPlaylistComesBackToItsOwnPlaceOrThatOfAMemory) {
    PatchMovers();
    const auto record = [this](int playlist, int level, int pan) {
        Light(0, level);
        Select({0});
        if (level > 0) ProgrammerApi::setSelectedPosition(pan, 0);
        Pass(100ms);
        CueApi::addCueToPlaylist(playlist, -1, false, {}, "Cue");
    };
    // Playlist 0 shows the lamp at pan 90, puts it out, and shows it again at 70 percent. In
    // playlist 1 it comes only in the second cue, at pan 30, so while it is dark it can be moved
    // there in advance.
    for (const int level : {80, 0, 70}) record(0, level, 90);
    const auto releaseAll = [this] {
        ProgrammerApi::panicRelease();
        Pass(1s);
    };
    releaseAll();
    Light(5, 50);
    CueApi::addCueToPlaylist(1, -1, false, {}, "Cue");
    record(1, 60, 30);
    releaseAll();
    SettingsApi::setRecordChangesOnly(true);
    Select({0});
    ProgrammerApi::setSelectedPosition(120, 0);
    Pass(100ms);
    // The memory is to hold pan 120 and no level, since only changes are recorded and the position
    // alone was set.
    MemoryApi::recordMemoryLook(0, 0, false);
    const auto start = [](int playlist) { cueListPool->GetListByIndex(playlist)->GetItem(0)->Goto(0, 0); };
    const auto raiseMemory = [] { MemoryApi::setMemoryLevel(0, 0, fullLevel, 0); };
    for (const QString memory : {"down", "up before the lamp gets ready", "up after it"}) {
        SCOPED_TRACE(memory.toStdString());
        releaseAll();
        start(0);
        Pass(5s);
        PlaylistApi::playlistGo(0);
        Pass(5s);
        // The strings choose the moment by their endings, "ready" and "it"; "down" matches
        // neither, so new wording must keep them.
        if (memory.endsWith("ready")) raiseMemory();
        start(1);
        Pass(5s);
        ASSERT_EQ(Value(1, panId), 30000);
        if (memory.endsWith("it")) raiseMemory();
        PlaylistApi::playlistGo(0);
        Pass(5s);
        EXPECT_EQ(Value(1), 70000);
        // Without the memory the lamp returns from 30 to its own 90; with it the pan is 120,
        // whether the memory came before or after the lamp got ready.
        EXPECT_EQ(Value(1, panId), memory == "down" ? 90000 : 120000);
        MemoryApi::setMemoryLevel(0, 0, 0, 0);
    }
}
