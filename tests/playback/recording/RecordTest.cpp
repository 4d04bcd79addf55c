/*
 * Checks what a recording stores in cues, memories and palettes, how the stage behaves during and
 * after it, and what an undo gives back. The tests set lights by hand or start cues, record
 * through Into or Record, and compare the stored values, written as light:percent, with the levels
 * on stage. New levels show after a Pass or a Tick, so what happens between two of these belongs
 * to one tick. The session carries the buffer that is edited, and the edits that can be taken back
 * belong to it.
 */
#include "RecordTest.h"

#include "playback/PlaybackLinks.h"
#include "playback/undo/Undo.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;
using Outcome = RecordResult::Outcome;
}  // namespace

// A recording has to store the end of a running fade, 80, and not the 40 or so that shows half
// way. A jump to the end would be a step of about 40, so the limit of 8 shows that the fade goes
// on.
TEST_F(RecordTest, TakesWhereTheLightLeadsAndLetsItGoOn) {
    Set(1, 80, 1000);
    Pass(500ms);
    const int halfWay = Level(1);
    EXPECT_TRUE(Into(1000));
    EXPECT_THAT(Recorded(1000), ElementsAre("1:80"));
    EXPECT_LE(FindGreatestStep(1s), 8) << "the list leads it on in the time that it still needs";
    EXPECT_GT(halfWay, 30);
    EXPECT_EQ(Level(1), 80);
    EXPECT_FALSE(IsHeld(1));
    EXPECT_FALSE(list.run.isReleased);
}

// The cue halts half way, so light 1 stands near 5 when the hand starts it towards 80. That fade
// has to finish although the list is halted. The second update finds nothing, because the first
// has taken the change.
TEST_F(RecordTest, AHandGoesOnWhereTheListIsHaltedThatTakesItsValue) {
    AddCue(1000, {{1, 10}, {2, 60}}).Goto(1000, 0);
    Pass(500ms);
    list.HaltOrBack();
    Set(1, 80, 1000);
    Pass(100ms);
    EXPECT_TRUE(Into(1000, changes));
    EXPECT_LE(FindGreatestStep(1s), 8);
    EXPECT_EQ(Level(1), 80);
    EXPECT_EQ(Into(1000, changes).outcome, Outcome::NothingToStore);
}

TEST_F(RecordTest, AHaltedListLeavesALightToTheMemoryThatStillBringsItUp) {
    // The memory holds light 1 at 80, so at level 10 it gives 8. The light has to follow the
    // memory's own fade up to 80 after the recording, and neither freeze with the halted list nor
    // jump.
    LookClass& look = RaiseMemory(*lookPagePool->CreateList("Memories"), 10);
    AddCue(1000, {{2, 60}}).Goto(1000, 0);
    Pass(500ms);
    list.HaltOrBack();
    look.FadeLevel(full, 1000);
    Pass(100ms);
    EXPECT_TRUE(Into(1000));
    EXPECT_LE(FindGreatestStep(1s), 3);
    EXPECT_EQ(Level(1), 80);
}

TEST_F(RecordTest, ANewCueOfChangesLeavesTheOtherListItsLight) {
    CueListClass& other = *cueListPool->CreateList("Other");
    AddCue(1000, {{1, 60}}).Goto(0, 0);
    Pass(0ms);
    // Light 1 stands in both lists, and this one starts last and shows 20. The new cue comes after
    // cue 1000, which has 60 for that light, so moving the list on must not pull it back to 60.
    AddCue(other, 1000, {{Intensity(1), 20000}}).Goto(0, 0);
    Pass(0ms);
    for (const bool merges : {false, true}) {
        Set(2, 50);
        EXPECT_TRUE(Into(merges ? 3000 : 2000, {.from = RecordFrom::Changes, .merges = merges}));
        Pass(0ms);
        EXPECT_THAT(Levels(), ElementsAre(20, 50, 0, 0));
    }
}

TEST_F(RecordTest, ALightOfTheOtherListThatWasPutOutByHandStaysOut) {
    CueListClass& other = *cueListPool->CreateList("Other");
    AddCue(other, 1000, {{Intensity(1), full}}).Goto(0, 0);
    AddCue(1000, {{2, 60}}).Goto(0, 0);
    // Without the hand the other list would show light 1 at full. After Clear the recorded cue has
    // to keep it dark by itself, so a light that was put out can't be passed over as unused.
    Set(1, 0);
    Pass(0ms);
    EXPECT_TRUE(Into(2000));
    Clear();
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(0, 60, 0, 0));
}

TEST_F(RecordTest, AHaltedListStaysHaltedWhenAnUpdateMakesTheNextCue) {
    AddCue(1000, {{1, 80}}).Goto(1000, 0);
    Pass(500ms);
    list.HaltOrBack();
    // The level is compared exactly after a whole second, longer than the half second that the
    // fade had left, so a list that ran on would be noticed.
    const int halted = Level(1);
    Set(2, 50);
    EXPECT_TRUE(Into(2000, changes));
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(halted, 50, 0, 0));
}

TEST_F(RecordTest, AHaltedListLeadsOnALightThatGoesBackToAnotherList) {
    CueListClass& steady = *cueListPool->CreateList("Steady");
    CueListClass& going = *cueListPool->CreateList("Going");
    AddCue(steady, 1000, {{Intensity(1), 20000}}).Goto(0, 0);
    AddCue(1000, {{2, 60}}).Goto(1000, 0);
    Pass(500ms);
    list.HaltOrBack();
    AddCue(going, 1000, {{Intensity(1), 90000}}).Goto(0, 0);
    Pass(100ms);
    // Light 1 now goes from 90 back to the 20 of the steady list. The recording falls into this
    // fade, and the halted list has to lead the light on to 20 in small steps.
    going.Release(1000);
    Pass(300ms);
    EXPECT_TRUE(Into(1000));
    EXPECT_LE(FindGreatestStep(1s), 3);
    EXPECT_EQ(Level(1), 20);
    steady.Release(0);
    Pass(100ms);
    EXPECT_EQ(Level(1), 20) << "the halted cue holds it";
    // Light 2 is still short of its 60, so the recording has not ended the halt.
    EXPECT_LT(Level(2), 60);
}

TEST_F(RecordTest, ALightGoesOnWithAnotherListsMaster) {
    CueListClass& other = *cueListPool->CreateList("Other");
    AddCue(other, 1000, {{Intensity(2), full}}).Goto(0, 0);
    // The goal counts the master at the end of its fade: 100 x 0.5 = 50. The recording comes after
    // a tenth of that fade and must not settle on the level of that moment.
    other.FadeMaster({}, 50000, 1000);
    Pass(100ms);
    EXPECT_TRUE(Into(1000));
    EXPECT_LE(FindGreatestStep(1s), 5);
    EXPECT_EQ(Level(2), 50);
}

TEST_F(RecordTest, ALightGoesOnDownToAMemory) {
    RaiseMemory(*lookPagePool->CreateList("Memories"), 50);
    AddCue(1000, {{1, 90}}).Goto(0, 0);
    Pass(100ms);
    // The memory gives light 1 80 x 0.5 = 40, so that is where the release from 90 leads. The
    // recording has to aim for 40, though the light is still near 85.
    list.Release(1000);
    Pass(100ms);
    EXPECT_TRUE(Into(2000));
    EXPECT_LE(FindGreatestStep(1s), 8);
    EXPECT_EQ(Level(1), 40);
}

TEST_F(RecordTest, APositionGoesOnToThatOfAMemory) {
    const AttributeClass& pan = Attribute(panId, 1);
    LookClass& look = *lookPagePool->CreateList("Memories")->FindOrCreateItem(1000);
    RowTableClass values = RowTableClass::RangeList(1);
    values.AddToRanges(Intensity(1).value(), std::uint32_t(full));
    values.AddToRanges(pan.handle.value(), 30000u);
    look.SetType(LookType::Additive);
    look.SetValues(values);
    look.FadeLevel(full, 0);
    Pass(0ms);
    EXPECT_EQ(pan.finalValue, 30000);
    CueListClass& other = *cueListPool->CreateList("Other");
    AddCue(other, 1000, {{pan.handle, 90000}}).Goto(0, 0);
    Pass(0ms);
    other.Release(1000);
    Pass(300ms);
    EXPECT_TRUE(Into(1000));
    // The last part of the loop keeps the present value after each check, so every step is
    // measured against the tick before. The release leads from 90000 to 30000 in a second; a jump
    // after 300 ms would be about 42000, far above the 3000 allowed.
    for (int before = pan.finalValue, tick = 0; tick < 50; ++tick, before = pan.finalValue) {
        Tick();
        EXPECT_LE(std::abs(pan.finalValue - before), 3000) << tick;
    }
    EXPECT_EQ(pan.finalValue, 30000);
}

TEST_F(RecordTest, MastersThatHoldTheNewItemDownTooNeverCount) {
    CueListClass& other = *cueListPool->CreateList("Other");
    AddCue(1000, {{1, 100}}).Goto(0, 0);
    AddCue(other, 1000, {{Intensity(2), full}}).Goto(0, 0);
    // This master and the grand master will act on the new cue too, so counting them in the stored
    // value would apply them twice. The other list's master won't, so it counts: 100 x 0.5 = 50.
    list.FadeMaster({}, 50000, 0);
    other.FadeMaster({}, 50000, 0);
    settings.grandMasters[0].level = 30000;
    Pass(100ms);
    EXPECT_TRUE(Into(2000));
    EXPECT_THAT(Recorded(2000), ElementsAre("2:50")) << "light 1 tracks at full";
}

TEST_F(RecordTest, AnUpdateTakesEachChangeOnce) {
    AddCue(1000, {{1, 10}});
    AddCue(3000, {{1, 30}}).Goto(0, 0);
    AddCue(4000, {{1, 40}});
    Pass(0ms);
    Set(2, 50);
    // Cue 3000 is on stage, so cue 4000 gets the value without showing it. Letting go of light 2
    // here would turn it off.
    EXPECT_TRUE(Into(4000, changes));
    Pass(1s);
    EXPECT_TRUE(IsHeld(2)) << "no cue on stage gives the light";
    EXPECT_EQ(Level(2), 50);
    // Light 2 is still held, but its change has gone into cue 4000 and doesn't count again. For
    // the same reason cue 3000 gets light 3 below, and not light 2.
    EXPECT_EQ(Into(1000, changes).outcome, Outcome::NothingToStore);
    Set(3, 60);
    EXPECT_TRUE(Into(3000, changes));
    EXPECT_THAT(Recorded(3000), ElementsAre("1:30", "3:60"));
    Pass(0ms);
    EXPECT_FALSE(IsHeld(3));
    EXPECT_EQ(Level(3), 60);
}

TEST_F(RecordTest, RefusesWhatItCannotStore) {
    AddCue(1000, {{1, 10}});
    Set(2, 50);
    list.editLock = true;
    // Cleared after the setup, so that the last check speaks of the refused recordings alone.
    SetShowModified(false);
    EXPECT_EQ(Into(1000).outcome, Outcome::Locked);
    // A list that can't be found and an item that can't be found have outcomes of their own.
    EXPECT_EQ(Record(session, {.list = Handle(0x08000199)}).outcome, Outcome::NoPlace);
    EXPECT_EQ(Record(session, {.item = Handle(0x7F000199)}).outcome, Outcome::Gone);
    EXPECT_THAT(Recorded(1000), ElementsAre("1:10"));
    EXPECT_FALSE(showModified.load());
}

TEST_F(RecordTest, WhatIsOnStageIsNotPlayedAgain) {
    static int macros;
    macros = 0;
    // The runner is swapped for one that counts. A static counter needs no capture, but it
    // outlives the test, so it is set to 0 first for a repeated run.
    const auto before = std::exchange(runStoredMacro, [](const StoredMacroClass&, Handle) { ++macros; });
    CueClass& cue = AddCue(1000, {{1, 10}});
    cue.cueMacro.message = "Curtain";
    cue.Goto(0, 0);
    Pass(0ms);
    EXPECT_EQ(macros, 1);
    // Three ways to store into the running cue follow: a merge, a replacement and WriteBack. None
    // of them may run the cue's macro again.
    Set(2, 50);
    EXPECT_TRUE(Into(1000, changes));
    Set(3, 50);
    EXPECT_TRUE(Into(1000)) << "replaced";
    Set(4, 50);
    EXPECT_TRUE(WriteBack(session, FindUpdateSources(session, cue.handle)));
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(10, 50, 50, 50));
    EXPECT_EQ(macros, 1);
    Set(1, 70);
    EXPECT_TRUE(Into(2000));
    EXPECT_EQ(macros, 1);
    // Index 1 is cue 2000, so cue 1000 isn't the current one when it is recorded next.
    list.SetCurrentIndex(1);
    EXPECT_TRUE(Into(1000));
    EXPECT_EQ(macros, 2) << "the list moves to the cue and runs it";
    // The runner outlives the test and has to be put back. The checks above use EXPECT, which goes
    // on after a failure; an ASSERT would leave the test before this line.
    runStoredMacro = before;
}

TEST_F(RecordTest, TheLastCueOfARangeShowsWhatTheFirstOneTook) {
    Set(1, 80);
    // The first cue of the range takes the values and the later ones stay empty, because values
    // track from cue to cue. Cue 7000 then shows the 80 that stands in cue 5000.
    EXPECT_TRUE(Record(session, {.list = list.handle, .numbers = {5000, 6000, 7000}}));
    EXPECT_THAT(Recorded(5000), ElementsAre("1:80"));
    EXPECT_THAT(Recorded(7000), IsEmpty());
    Pass(1s);
    EXPECT_EQ(Level(1), 80);
    EXPECT_EQ(list.GetCurrentItem()->number, 7000);
}

TEST_F(RecordTest, AMemoryLeavesTheProgrammerAlone) {
    LookPageClass& page = *lookPagePool->CreateList("Memories");
    AddCue(1000, {{1, 40}}).Goto(0, 0);
    Pass(0ms);
    Set(2, 50);
    EXPECT_TRUE(Record(session, {.list = page.handle, .numbers = {1000}}));
    EXPECT_TRUE(IsHeld(2));
    LookClass& look = *page.GetItem(0);
    // FindInRanges gives -1 for what the table doesn't have: light 3 is dark and isn't stored.
    EXPECT_EQ(look.values.FindInRanges(Intensity(3).value()), -1);
    EXPECT_EQ(look.GetType(), LookType::Additive);
    // At half level the memory alone gives 25 for light 2, while the hand shows 50. The next
    // recording has to store 50000, neither 25000 nor the 100000 that 50 / 0.5 would give.
    look.FadeLevel(50000, 0);
    Pass(0ms);
    EXPECT_TRUE(Record(session, {.item = look.handle}));
    EXPECT_EQ(look.values.GetPayload(look.values.FindInRanges(Intensity(2).value()))[0], 50000u)
        << "its own level doesn't count";
    Clear();
    EXPECT_EQ(Record(session, {.item = look.handle, .from = RecordFrom::Changes, .merges = true}).outcome,
              Outcome::NothingToStore);
}

TEST_F(RecordTest, ALightThatAMemoryLosesStaysUp) {
    LookPageClass& page = *lookPagePool->CreateList("Memories");
    LookClass& look = RaiseMemory(page, 50);
    Set(2, 50);
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(40, 50, 0, 0));
    // Leaving out memories also leaves out what this one gives, so light 1 drops from its values.
    // Its 40 on stage, 80 x 0.5, has to be held until Clear.
    EXPECT_TRUE(Record(session, {.item = look.handle, .withMemories = false}));
    EXPECT_EQ(look.values.FindInRanges(Intensity(1).value()), -1);
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(40, 50, 0, 0));

    Clear();
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(0, 25, 0, 0)) << "the memory alone";
    // The undo gives the memory light 1 back and takes light 2 away. The stage keeps 0 and 25
    // until the next Clear, which lets 80 x 0.5 = 40 through.
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(0, 25, 0, 0)) << "it has it back, but lights no lamp";
    Clear();
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(40, 0, 0, 0));
}

TEST_F(RecordTest, ALightStaysUpThatTheSecondMemoryOfARangeLoses) {
    LookPageClass& page = *lookPagePool->CreateList("Memories");
    RaiseMemory(page, 50);
    Set(2, 50);
    Pass(0ms);
    // The second number replaces the memory that is up, so light 1 loses its source and has to be
    // held at 40. That hold isn't a change made by hand, so the cue below gets light 2 alone.
    EXPECT_TRUE(Record(session, {.list = page.handle, .numbers = {500, 1000}, .withMemories = false}));
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(40, 50, 0, 0));
    EXPECT_TRUE(Into(1000, changes));
    EXPECT_THAT(Recorded(1000), ElementsAre("2:50")) << "nobody has set light 1";
}

TEST_F(RecordTest, WhatWasSetInTheSameTickIsStoredAndPlayed) {
    // With no number given, the new cue goes behind the last one at the next whole number: 2000
    // leads to 3000, and 4500 to 5000, not 5500.
    const auto next = [this] { return list.FindCue(Record(session, {.list = list.handle}).items.at(0))->number; };
    Set(1, 80);
    EXPECT_TRUE(Record(session, {.list = list.handle, .label = "Start"}));
    EXPECT_EQ(list.GetItem(0)->number, 1000);
    EXPECT_EQ(list.GetItem(0)->label, "Start");
    Pass(0s);
    EXPECT_EQ(Level(1), 80);
    // No time passes between these two recordings, so the second comes before the first has
    // played. It has to replace 30 by 10 in the cue and on stage.
    for (const int level : {30, 10}) {
        Set(1, level);
        EXPECT_TRUE(Into(2000));
    }
    EXPECT_THAT(Recorded(2000), ElementsAre("1:10"));
    Pass(0s);
    EXPECT_EQ(Level(1), 10) << "also the second recording of one tick plays";
    EXPECT_FALSE(list.IsHalted());
    EXPECT_EQ(next(), 3000);
    AddCue(4500, {});
    EXPECT_EQ(next(), 5000);
}

TEST_F(RecordTest, BlindItLeavesTheStageAlone) {
    AddCue(1000, {{1, 50}}).Goto(0, 0);
    Pass(0s);
    // From here on Set and the recording work on the blind buffer: the cue goes from 50 to 90
    // while the stage keeps 50, even when another cue is added.
    session.currentBuffer = blindBuffer;
    Set(1, 90);
    Tick(2);
    EXPECT_EQ(Level(1), 50);
    EXPECT_TRUE(Into(1000, changes));
    EXPECT_THAT(Recorded(1000), ElementsAre("1:90"));
    AddCue(2000, {{2, 10}});
    Pass(1s);
    EXPECT_EQ(Level(1), 50);
    // Cue 2000 has no value for light 1, which therefore tracks from cue 1000 with its new 90.
    list.Go(nullptr);
    Pass(1s);
    EXPECT_EQ(Level(1), 90) << "the next Go catches up";
    EXPECT_EQ(Level(2), 10);
    // Edits belong to the session that made them, so another session finds none to take back.
    SessionState other;
    EXPECT_EQ(TakeBack(other, LastEdit::Recording), UndoResult::Nothing);
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    EXPECT_THAT(Recorded(1000), ElementsAre("1:50"));
}

TEST_F(RecordTest, UndoBringsBackWhatWasThere) {
    const auto undoes = [this](LastEdit edit) { return TakeBack(session, edit) == UndoResult::Done; };
    EXPECT_FALSE(undoes(LastEdit::Recording));
    CueClass& cue = AddCue(1000, {{1, 50}});
    AddCue(2000, {{2, 50}});
    cue.Goto(0, 0);
    Pass(0s);
    Set(1, 90);
    // With keepsNext the old 50 is written into cue 2000, so that the new 90 doesn't track into
    // it. The undo has to restore both cues.
    EXPECT_TRUE(Into(1000, {.from = RecordFrom::Changes, .merges = true, .keepsNext = true}));
    Pass(1s);
    EXPECT_THAT(Recorded(2000), ElementsAre("1:50", "2:50"));
    cue.label = "Dawn";
    EXPECT_TRUE(undoes(LastEdit::Recording));
    EXPECT_THAT(Recorded(1000), ElementsAre("1:50"));
    EXPECT_THAT(Recorded(2000), ElementsAre("2:50"));
    EXPECT_EQ(cue.label, "Dawn") << "what was changed since stays";
    Pass(1s);
    EXPECT_EQ(Level(1), 90) << "the stage stays";
    EXPECT_TRUE(IsHeld(1));
    // The undo left light 1 held at 90; Clear lets the cue's restored 50 through.
    Clear();
    Pass(0s);
    EXPECT_EQ(Level(1), 50);
    EXPECT_FALSE(undoes(LastEdit::Recording)) << "once";

    // Copied before the deletion, so that the later checks don't read the handle from a deleted
    // cue.
    const Handle deleted = cue.handle;
    list.DeleteCue(&session, 0, true);
    EXPECT_THAT(Recorded(2000), ElementsAre("1:50", "2:50")) << "the next cue carries the values on";
    Tick();
    CueClass& other = AddCue(1000, {});
    EXPECT_FALSE(undoes(LastEdit::Deletion)) << "its number is taken";
    // The refused undo hasn't used up the deletion: as soon as the number is free, it works and
    // returns the cue under its old handle.
    list.DeleteItemAt(other.position);
    EXPECT_TRUE(undoes(LastEdit::Deletion));
    EXPECT_EQ(list.GetItemHandle(0), deleted);
    EXPECT_THAT(Recorded(1000), ElementsAre("1:50"));
    EXPECT_THAT(Recorded(2000), ElementsAre("2:50"));

    // The list is released before this deletion, so the undo must bring the cue back without
    // starting the list.
    list.Release(0);
    Pass(0s);
    list.DeleteCue(&session, 0, false);
    EXPECT_TRUE(undoes(LastEdit::Deletion));
    Pass(1s);
    EXPECT_TRUE(list.run.isReleased) << "a dark stage stays dark";
    // Both calls delete index 0, first cue 1000 and then cue 2000. The second deletion replaces
    // the first as the one to take back, and cue 1000 leaves the pool.
    list.DeleteCue(&session, 0, false);
    list.DeleteCue(&session, 0, false);
    Tick();
    EXPECT_EQ(cuePool->Find(deleted), nullptr) << "only the last deletion is kept";
}

TEST_F(RecordTest, AnUndoTakesBackOnlyTheLastRecordingAlsoWhereThatStoredTheSame) {
    Set(1, 50);
    EXPECT_TRUE(Into(1000));
    // This stores the same again but counts as an edit of its own. If it didn't, the undo would
    // take back the first recording, and the cue would lose its value.
    EXPECT_TRUE(Into(1000));
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    EXPECT_THAT(Recorded(1000), ElementsAre("1:50"));
}

TEST_F(RecordTest, ALookStaysAtItsLevelWithItsNewValues) {
    const LookPageClass& page = *lookPagePool->CreateList("Memories");
    // The request is taken by value, because the list and the number are filled in here and other
    // tests use changes too. Clear follows each recording, so that the levels checked afterwards
    // come from the look alone.
    const auto record = [&](RecordRequest request) {
        request.list = page.handle;
        request.numbers = {1000};
        EXPECT_TRUE(Record(session, request));
        Clear();
        Tick(2);
    };
    Set(1, 100);
    record({.from = RecordFrom::Changes});
    LookClass& look = *page.GetItem(0);
    EXPECT_THAT(look.fixtures.cells(), ElementsAre(1)) << "its button selects them";
    // At this level 100 shows as 60, 50 as 30 and 20 as 12. The last recording has to keep the
    // look's own 100 and 50; storing the 60 and 30 from the stage would lower them each time.
    look.FadeLevel(60000, 0);
    Tick(2);
    EXPECT_THAT(Levels(), ElementsAre(60, 0, 0, 0));
    Set(2, 50);
    record(changes);
    EXPECT_THAT(Levels(), ElementsAre(60, 30, 0, 0));
    Set(3, 20);
    Tick();
    record({});
    EXPECT_THAT(Recorded(look), ElementsAre("1:100", "2:50", "3:20")) << "what shows of the look itself stays";
    EXPECT_THAT(Levels(), ElementsAre(60, 30, 12, 0));
}

TEST_F(RecordTest, WhatRefersToAPaletteFollowsIt) {
    LookPageClass& page = *lookPagePool->CreateList("Groups");
    page.filter = intensityFamily;
    const auto record = [&](int level) {
        Set(1, level);
        EXPECT_TRUE(Record(session, {.list = page.handle, .numbers = {1000}, .from = RecordFrom::Changes}));
        Clear();
    };
    record(50);
    // A cue can hold the handle of a palette in place of a level, and then shows what the palette
    // has for that light.
    const auto palette = static_cast<std::int32_t>(page.GetItemHandle(0).value());
    AddCue(list, 1000, {{Intensity(1), palette}});
    list.Go(nullptr);
    Pass(1s);
    EXPECT_EQ(Level(1), 50);
    record(80);
    Tick(2);
    EXPECT_EQ(Level(1), 80) << "also while the cue plays";
    // The palette has 50 again, but the light is held at 80 until the Clear below.
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Tick(2);
    EXPECT_EQ(Level(1), 80) << "no undo moves a light";
    Clear();
    Tick(2);
    EXPECT_EQ(Level(1), 50);
    record(80);
    Tick(2);
    // Two that refer to each other say nothing, and the cue goes on.
    LookClass& other = *page.FindOrCreateItem(2000);
    other.values.AddToRanges(Intensity(1).value(), std::uint32_t(palette));
    // The recording stores the handle of look 2000 in palette 1000, which closes the circle from
    // 1000 to 2000 and back. Following it has to end without a value, and the light keeps its 80.
    attributePool->Find(Intensity(1))->SetManualValue(liveBuffer, std::int32_t(other.handle.value()));
    EXPECT_TRUE(Record(session, {.list = page.handle, .numbers = {1000}, .from = RecordFrom::Changes}));
    Clear();
    Pass(1s);
    EXPECT_EQ(Level(1), 80);
}

TEST_F(RecordTest, WhatAReplacedPaletteNoLongerHasStaysInTheCues) {
    LookPageClass& page = *lookPagePool->CreateList("Groups");
    page.filter = intensityFamily;
    const auto record = [&] {
        EXPECT_TRUE(Record(session, {.list = page.handle, .numbers = {1000}, .from = RecordFrom::Changes}));
        Clear();
    };
    Set(1, 50);
    Set(2, 60);
    record();
    const auto palette = static_cast<std::int32_t>(page.GetItemHandle(0).value());
    AddCue(list, 1000, {{Intensity(1), palette}, {Intensity(2), palette}}).RebuildFixtureLinks();
    // The palette is now replaced with light 1 alone. The cue's reference for light 2 would lead
    // to nothing, so the last value, 60, has to stay in the cue.
    Set(1, 80);
    record();
    list.Go(nullptr);
    Pass(1s);
    EXPECT_EQ(Level(1), 80);
    EXPECT_EQ(Level(2), 60);
    // This time light 1 drops out of the palette. After the undo the cue has to lead it to 80
    // again.
    Set(2, 70);
    record();
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Clear();
    Pass(1s);
    EXPECT_EQ(Level(1), 80);
}

TEST_F(RecordTest, WhatWasRecordedBlindIntoACueThatIsUpWaitsForTheNextGo) {
    CueClass& first = AddCue(1000, {{1, 80}});
    AddCue(2000, {{1, 70}});
    AddCue(3000, {{3, 30}});
    first.Goto(0, 0);
    Pass(0s);
    // Discarding the blind buffer before the return to live keeps its levels out of later
    // recordings.
    const auto editBlind = [&](std::uint32_t light) {
        session.currentBuffer = blindBuffer;
        Set(light, 50);
        EXPECT_TRUE(Into(1000, changes));
        DiscardBuffer(session.handle);
        session.currentBuffer = liveBuffer;
    };
    editBlind(2);
    editBlind(4);
    // This takes light 4 out of cue 1000 again and leaves light 2 in it, not yet shown.
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(80, 0, 0, 0)) << "Undo takes back one edit, and shows no other";
    Set(3, 60);
    // Cue 1500 follows 1000 and takes the list along, so light 2 would track into it. What was
    // recorded blind has to go on waiting, while light 3, which was set live, shows.
    EXPECT_TRUE(Into(1500, {.from = RecordFrom::Changes}));
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(80, 0, 60, 0));
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Clear();
    // With 1500 gone, index 2 is cue 3000, which isn't on stage.
    list.DeleteCue(&session, 2, false);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(80, 0, 0, 0));
    // Go leads to cue 2000: light 1 takes its 70, and light 2 tracks from cue 1000 with the 50
    // that was waiting.
    list.Go(nullptr);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(70, 50, 0, 0));
}

TEST_F(RecordTest, AGroupRecordedBlindWaitsAlsoWhereAnotherOneLeadsToIt) {
    LookPageClass& groups = *lookPagePool->CreateList("Groups");
    groups.filter = intensityFamily;
    // The return type is spelled out, because the lambda would otherwise return by value and not
    // the look in the page.
    const auto addLook = [](LookPageClass& page, int number, std::int32_t value) -> LookClass& {
        RowTableClass values = RowTableClass::RangeList(1);
        for (const std::uint32_t light : {1u, 2u}) {
            values.AddToRanges(Intensity(light).value(), static_cast<RowTableClass::Cell>(value));
        }
        LookClass& look = *page.FindOrCreateItem(number);
        look.SetType(LookType::Additive);
        look.SetValues(std::move(values));
        look.RebuildFixtureLinks();
        return look;
    };
    const auto referTo = [](const LookClass& look) { return static_cast<std::int32_t>(look.handle.value()); };
    const LookClass& first = addLook(groups, 1000, 80000);
    const LookClass& second = addLook(groups, 2000, referTo(first));
    // The memory refers to group 2000 and that one to group 1000, while the cue refers to 2000 for
    // light 1. A change in 1000 could thus reach the stage by two paths, and both have to hold it
    // back.
    LookClass& memory = addLook(*lookPagePool->CreateList("Memories"), 1000, referTo(second));
    AddCue(list, 1000, {{Intensity(1), referTo(second)}}).Goto(0, 0);
    memory.FadeLevel(full, 0);
    Pass(0s);
    ASSERT_THAT(Levels(), ElementsAre(80, 80, 0, 0));

    session.currentBuffer = blindBuffer;
    for (const std::uint32_t light : {1u, 2u}) Set(light, 90);
    EXPECT_TRUE(Record(session, {.item = first.handle, .from = RecordFrom::Changes}));
    DiscardBuffer(session.handle);
    session.currentBuffer = liveBuffer;
    Set(3, 60);
    EXPECT_TRUE(Into(1000, changes));
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(80, 80, 60, 0));
    // With the memory down, light 2 has no source left, while the restarted cue follows the chain
    // to the new 90.
    memory.FadeLevel(0, 0);
    list.GetItem(0)->Goto(0, 0);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(90, 0, 60, 0));
}

TEST_F(RecordTest, ALevelThatWasRecordedBlindWaitsWhenTheLightMovesLive) {
    const AttributeClass& pan = Attribute(panId, 1);
    AddCue(1000, {{2, 60}}).Goto(0, 0);
    session.currentBuffer = blindBuffer;
    Set(1, 50);
    EXPECT_TRUE(Into(1000, changes));
    DiscardBuffer(session.handle);
    session.currentBuffer = liveBuffer;
    // The pan belongs to the same fixture as light 1. Recording it live must not bring up the 50
    // that waits in the cue for that fixture's level.
    attributePool->Find(pan.handle)->SetManualValue(liveBuffer, 30000);
    EXPECT_TRUE(Into(1000, changes));
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(0, 60, 0, 0));
    EXPECT_EQ(pan.finalValue, 30000);
    Set(1, 20);
    EXPECT_TRUE(Into(1000, changes));
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(20, 60, 0, 0)) << "what is then set live is the newer edit";
}

TEST_F(RecordTest, AMemoryThatIsUpShowsWhatWasRecordedBlindWhenItNextComesUp) {
    LookPageClass& page = *lookPagePool->CreateList("Memories");
    LookClass& look = RaiseMemory(page);
    // Without merges each round replaces what the memory holds, first by light 2 alone and then by
    // light 3 alone. The stage keeps the 80 of light 1, which the memory no longer has.
    for (const std::uint32_t light : {2u, 3u}) {
        session.currentBuffer = blindBuffer;
        Set(light, 50);
        EXPECT_TRUE(Record(session, {.item = look.handle, .from = RecordFrom::Changes}));
        DiscardBuffer(session.handle);
        session.currentBuffer = liveBuffer;
        Pass(100ms);
        EXPECT_THAT(Levels(), ElementsAre(80, 0, 0, 0));
    }
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Pass(100ms);
    EXPECT_THAT(Levels(), ElementsAre(80, 0, 0, 0));
    page.DeleteLook(&session, 0);
    Pass(1s);
    EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    Pass(100ms);
    EXPECT_THAT(Levels(), ElementsAre(80, 0, 0, 0)) << "it returns as it was up";

    Set(4, 60);
    // Light 4 joins light 2 in the memory. It was set live and shows at once; light 2 goes on
    // waiting.
    EXPECT_TRUE(Record(session, {.item = look.handle, .from = RecordFrom::Changes, .merges = true}));
    Clear();
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(80, 0, 0, 60)) << "an edit on stage shows at once, and brings nothing along";
    look.FadeLevel(0, 0);
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(0, 0, 0, 0));
    // Coming up anew, the memory shows what it holds by now: 50 for light 2 and 60 for light 4,
    // and nothing for light 1.
    look.FadeLevel(fullLevel, 0);
    Pass(0ms);
    EXPECT_THAT(Levels(), ElementsAre(0, 50, 0, 60));
}

TEST_F(RecordTest, ALevelThatWasSetInTheTickOfAMemorysUpdateStays) {
    const LookPageClass& page = *lookPagePool->CreateList("Memories");
    AddCue(1000, {{1, 30}}).Goto(0, 0);
    Set(2, 50);
    EXPECT_TRUE(Record(session, {.list = page.handle, .numbers = {1000}, .from = RecordFrom::Changes}));
    Pass(0ms);
    // No time passes before the update, so the stage hasn't shown this 10 yet. The update must not
    // let the light fall back to the cue's 30.
    Set(1, 10);
    EXPECT_TRUE(Record(session, {.item = page.GetItemHandle(0), .from = RecordFrom::Changes, .merges = true}));
    Pass(100ms);
    EXPECT_EQ(Level(1), 10);
}

TEST_F(RecordTest, AMemoryThatGoesDownDoesSoWithTheLightThatItHas) {
    LookPageClass& page = *lookPagePool->CreateList("Memories");
    LookClass& look = RaiseMemory(page);
    Set(2, 50);
    // The recording comes half way through this fade. Light 1 is bound for 0, so it isn't stored,
    // but it has to finish its way down in small steps instead of dropping from about 40.
    look.FadeLevel(0, 1000);
    Pass(500ms);
    EXPECT_TRUE(Record(session, {.item = look.handle}));
    EXPECT_LE(FindGreatestStep(1s), 8);
    EXPECT_THAT(Levels(), ElementsAre(0, 50, 0, 0));
    EXPECT_EQ(look.values.FindInRanges(Intensity(1).value()), -1) << "that it was on its way out with";
}

TEST_F(RecordTest, ADeletedCueThatReturnsShowsItsLightAgain) {
    AddCue(1000, {{1, 10}});
    CueClass& cue = AddCue(2000, {{2, 20}});
    AddCue(3000, {{3, 30}}).Goto(0, 0);
    Pass(0ms);
    EXPECT_TRUE(list.DeleteCue(&session, cue.position, false));
    // With cue 2000 gone, index 1 is cue 3000; after the undo it is index 2. Starting it again
    // lets it take up what tracks from the returned cue.
    list.GetItem(1)->Goto(0, 0);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(10, 0, 30, 0));
    EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    list.GetItem(2)->Goto(0, 0);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(10, 20, 30, 0));
}

TEST_F(RecordTest, ADeletedCueThatReturnsLightsNoneThatWasRecordedSince) {
    // 2500 lies between the deleted cue and cue 3000, while 8000 comes last, where light 3 could
    // track into it as well.
    for (const int number : {2500, 8000}) {
        AddCue(1000, {{1, 10}}).Goto(0, 0);
        AddCue(2000, {{2, 20}});
        AddCue(3000, {{3, 30}});
        Pass(0ms);
        EXPECT_TRUE(list.DeleteCue(&session, 1, false));
        EXPECT_TRUE(Into(number));
        Pass(1s);
        // The returned cue would track light 2 at 20 into the recorded one, which was made while
        // that light was dark. It has to stay dark there, also when that cue is started again.
        EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
        Pass(1s);
        EXPECT_THAT(Levels(), ElementsAre(10, 0, 0, 0)) << number;
        list.FindItemByNumber(3000)->Goto(0, 0);
        Pass(1s);
        EXPECT_THAT(Levels(), ElementsAre(10, 20, 30, 0)) << number;
        list.FindItemByNumber(number)->Goto(0, 0);
        Pass(1s);
        EXPECT_THAT(Levels(), ElementsAre(10, 0, 0, 0)) << number;
        EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
        EXPECT_EQ(list.FindItemByNumber(number), nullptr);
        while (list.GetItemCount() > 0) list.DeleteItemAt(0);
        Clear();
    }
}

TEST_F(RecordTest, AnUndoneRecordingLeavesDarkLightsToTheirCues) {
    AddCue(1000, {{1, 10}}).Goto(0, 0);
    AddCue(2000, {{2, 20}});
    Pass(0ms);
    Set(3, 30);
    // The new cue comes after 2000, whose 20 would track into it, so light 2 has to be kept out.
    // After the undo that must not remain as a hold, whereas light 3 stays held, as its cue is
    // gone.
    EXPECT_TRUE(Into(5000)) << "light 2 is dark in it";
    Pass(1s);
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(10, 0, 30, 0));
    EXPECT_FALSE(IsHeld(2));
    EXPECT_TRUE(IsHeld(3));
}

TEST_F(RecordTest, AnUndoneRecordingLightsNoLampThatWentOutWithIt) {
    AddCue(1000, {{1, 10}, {2, 20}}).Goto(0, 0);
    Pass(0ms);
    Set(3, 30);
    EXPECT_TRUE(Into(1000, {.from = RecordFrom::Changes})) << "in place of what the cue had";
    Pass(1s);
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(0, 0, 30, 0));
    // Lights 1 and 2 are still dark from the replacement, but that isn't a change made by hand.
    // Storing it would put them out in cue 2000 for good, and 10 and 20 couldn't track in from cue
    // 1000 after Clear.
    EXPECT_TRUE(Into(2000, {.from = RecordFrom::Changes}));
    EXPECT_THAT(Recorded(2000), ElementsAre("3:30")) << "nobody has set the others";
    Clear();
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(10, 20, 30, 0));
}

TEST_F(RecordTest, ARecordingIsTakenBackFromACueThatWasDeletedSince) {
    AddCue(1000, {{1, 10}}).Goto(0, 0);
    CueClass& cue = AddCue(2000, {{2, 20}});
    Pass(0ms);
    Set(3, 30);
    EXPECT_TRUE(Into(2000));
    EXPECT_TRUE(list.DeleteCue(&session, cue.position, false));
    // The recording is taken back first, although the deletion came later, so this works on a cue
    // that isn't in the list. When the cue returns, light 3 has to be gone from it.
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    EXPECT_THAT(Recorded(2000), ElementsAre("2:20"));
}
