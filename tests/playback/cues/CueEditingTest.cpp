/*
 * Plays short cue lists and checks what editing, deleting, recording and stepping do to the light
 * and to the pan of dark lamps. The tests build cues with AddCue, start them with Go or Goto, let
 * time run with Pass or Tick, and then read levels, pans or what a cue records. Cues are addressed
 * by their index from 0, while their numbers count in thousandths, so index 1 is usually cue 2000.
 * Tests that loop bring the list, programmer and memories back themselves, because one fixture
 * object serves all rounds.
 */
#include <QElapsedTimer>

#include "playback/PlaybackLinks.h"
#include "playback/RunningCues.h"
#include "playback/recording/Recording.h"
#include "playback/undo/Undo.h"
#include "values/FixtureClass.h"
#include "values/IntensityCommands.h"
#include "values/Programmer.h"
#include "values/ValuesTick.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;

using CueEditingTest = RunningCuesTest;

/// Fixtures that also pan, and a list that lights the first one up in its third cue.
struct MoveInBlackTest : RunningCuesTest {
    // Leaves the list at cue 1, with lamp 1 dark, lamp 2 full and both pans at 10. Cue 2 says
    // nothing about these lamps, so lamp 1 stays dark until cue 3 lights it at pan 90: that is the
    // gap in which it can move unseen. Lamp 2 is lit in all three cues and has no such gap.
    MoveInBlackTest() {
        for (const std::uint32_t fixture : {1, 2}) Attribute(panId, fixture);
        AddCue(list, 1000, {{Intensity(1), 0}, {Intensity(2), full}, {Pan(1), 10000}, {Pan(2), 10000}});
        AddCue(2000, {{3, 50}});
        AddCue(list, 3000, {{Intensity(1), full}, {Intensity(2), 50000}, {Pan(1), 90000}, {Pan(2), 90000}});
        list.Go(nullptr);
        Pass(1s);
    }
    static Handle Pan(std::uint32_t fixture) { return Handle::Attribute(panId, fixture); }
    static int PanOf(std::uint32_t fixture) { return attributePool->Find(Pan(fixture))->finalValue / 1000; }
};
}  // namespace

TEST_F(CueEditingTest, BlockCuesRecordEverythingAndCanForgetItAgain) {
    AddCue(1000, {{1, 50}, {2, 20}});
    AddCue(2000, {{1, 60}});
    AddCue(3000, {});
    const auto all = [&] {
        return std::vector{Recorded(*list.GetItem(0)), Recorded(*list.GetItem(1)), Recorded(*list.GetItem(2))};
    };
    // Unblocking has to lead back to exactly this. The 1:60 of cue 2 is a change of its own and
    // stays, while the copies added by blocking merely repeat what is tracked.
    const auto before = all();
    list.MakeBlockCues(list.GetItemHandle(1), list.GetItemHandle(2), false);
    EXPECT_THAT(Recorded(*list.GetItem(1)), ElementsAre("1:60", "2:20"));
    EXPECT_THAT(Recorded(*list.GetItem(2)), ElementsAre("1:60", "2:20"));
    list.RemoveTrackedDuplicates(*list.GetItem(2));
    EXPECT_THAT(Recorded(*list.GetItem(2)), ElementsAre("1:60", "2:20"))
        << "block cues stay until they are none any more";
    list.UnblockCues(list.GetItemHandle(0), list.GetItemHandle(2), nullptr);
    EXPECT_EQ(all(), before);
    // An empty end handle means just this one cue, as cue 3 is still empty below. With true,
    // lights that no cue records get a 0 as well, so 3:0 and 4:0 appear here but not after the
    // first call.
    list.MakeBlockCues(list.GetItemHandle(1), {}, true);
    EXPECT_THAT(Recorded(*list.GetItem(1)), ElementsAre("1:60", "2:20", "3:0", "4:0"));
    list.MakeBlockCues(list.GetItemHandle(2), list.GetItemHandle(0), true);
    EXPECT_THAT(Recorded(*list.GetItem(2)), IsEmpty()) << "not backwards";
    AddCue(4000, {{3, 10}});
    // Even without true, lights 3 and 4 get a 0, because later cues use them: cue 4 records 3:10,
    // and cue 2 still holds 3:0 and 4:0 from its own blocking.
    list.MakeBlockCues(list.GetItemHandle(0), {}, false);
    EXPECT_THAT(Recorded(*list.GetItem(0)), ElementsAre("1:50", "2:20", "3:0", "4:0")) << "what later cues record too";
}

// In a plain cue 2, light 2 would track on at 100. A block cue sends it to 0 without recording a
// value for it.
TEST_F(CueEditingTest, BlockCuesFadeOutWhatTheyDontRecord) {
    AddCue(1000, {{1, 100}, {2, 100}});
    AddCue(2000, {{1, 80}}).recordMode = RecordMode::BlockList;
    AddCue(3000, {{2, 30}});
    for (int i = 0; i < 2; ++i) {
        list.Go(nullptr);
        Pass(1s);
    }
    EXPECT_THAT(Levels(), ElementsAre(80, 0, 0, 0));
    list.GetItem(2)->Goto(0, 0);
    Pass(0s);
    list.GetItem(1)->Goto(0, 0);
    Pass(0s);
    EXPECT_THAT(Levels(), ElementsAre(80, 0, 0, 0)) << "also when the list goes back to it";
}

// Deleting with true hands the values of the deleted cue on to the next. Without cue 2, cue 3 must
// therefore keep both light 1 at 80 and light 2 dark, or the 100 from cue 1 would track through.
// Without cue 1, cue 2 still does the blocking.
TEST_F(CueEditingTest, WhatABlockCuePutsOutStaysOutWhenACueGoes) {
    for (const int deleted : {0, 1}) {
        while (list.GetItemCount() > 0) list.DeleteItemAt(0);
        AddCue(1000, {{1, 100}, {2, 100}});
        AddCue(2000, {{1, 80}}).recordMode = RecordMode::BlockList;
        AddCue(3000, {{3, 30}});
        list.DeleteCue(nullptr, deleted, true);
        list.GetItem(1)->Goto(0, 0);
        Pass(0s);
        EXPECT_THAT(Levels(), ElementsAre(80, 0, 30, 0)) << "without cue " << deleted + 1;
    }
}

TEST_F(CueEditingTest, ASoloListLeavesToOthersWhatItsBlockCuePutOut) {
    AddCue(1000, {{1, 100}, {2, 100}});
    AddCue(2000, {{1, 80}}).recordMode = RecordMode::BlockList;
    AddCue(3000, {{3, 30}});
    list.chaseFlags = CueListData::PlaysLikeSoloChase;
    // Cue 3 inherits 1:80 from the deleted cue as in an ordinary list, but the darkness of light 2
    // isn't turned into a value.
    list.DeleteCue(nullptr, 1, true);
    EXPECT_THAT(Recorded(*list.GetItem(1)), ElementsAre("1:80", "3:30")) << "no 0 that would hold light 2 down";
}

TEST_F(CueEditingTest, AttributesThatBelongTogetherStayTogether) {
    AttributeClass& pan = Attribute(panId, 1);
    AttributeClass& tilt = Attribute(tiltId, 1);
    AddCue(list, 1000, {{pan.handle, 10000}, {tilt.handle, 20000}});
    CueClass& cue = AddCue(list, 2000, {{pan.handle, 10000}, {tilt.handle, 30000}});
    // The pan repeats its 10000 and would go if it stood alone. The tilt moves from 20000 to
    // 30000, and the pair is kept or dropped as one.
    list.RemoveTrackedDuplicates(cue);
    EXPECT_GE(cue.values.FindInRanges(pan.handle.value()), 0) << "the pan doesn't change, but the tilt does";
    EXPECT_GE(cue.values.FindInRanges(tilt.handle.value()), 0);
    SetValues(cue, {{pan.handle, 10000}, {tilt.handle, 20000}});
    list.RemoveTrackedDuplicates(cue);
    EXPECT_TRUE(cue.values.IsEmpty());
}

TEST_F(CueEditingTest, TheListStaysAtItsCueWhenOthersGo) {
    const auto fill = [&] {
        while (list.GetItemCount() > 0) list.DeleteItemAt(0);
        for (int number = 1; number <= 4; ++number) AddCue(number * 1000, {{1, number * 10}});
    };
    // Deleting an earlier cue shifts the index down by one, and deleting a later one leaves it.
    // When the current cue goes, the index falls back to the cue before, or with carriesOn stays
    // at 2, where the next cue has moved up. Both ends are bounded: 3 becomes 2, the new last cue,
    // and 0 stays 0.
    constexpr struct {
        int current, deleted;
        bool carriesOn;
        int afterwards;
    } cases[] = {{2, 0, false, 1}, {2, 3, false, 2}, {2, 2, false, 1},
                 {2, 2, true, 2},  {3, 3, true, 2},  {0, 0, false, 0}};
    for (const auto& [current, deleted, carriesOn, afterwards] : cases) {
        fill();
        list.SetCurrentIndex(current);
        EXPECT_TRUE(list.DeleteCue(nullptr, deleted, carriesOn));
        EXPECT_EQ(list.GetCurrentIndex(), afterwards) << current << " " << deleted << " " << carriesOn;
    }
    EXPECT_FALSE(list.DeleteCue(nullptr, 7, false));
    RowTableClass first = RowTableClass::RangeList();
    first.AddToRanges(Handle::Fixture(1).value());
    AddCue(5000, {{1, 5}, {2, 5}}).intensityOrder = {Handle::Fixture(1), Handle::Fixture(2)};
    // Given a set of fixtures, the cue stays in the list and loses just their values and their
    // places in its intensity order.
    EXPECT_TRUE(list.DeleteCue(nullptr, 3, false, &first));
    EXPECT_THAT(Recorded(*list.GetItem(3)), ElementsAre("2:5")) << "only what it records of a fixture";
    EXPECT_THAT(list.GetItem(3)->intensityOrder, ElementsAre(Handle::Fixture(2)));
}

// The current index alone doesn't tell what Go must run after a deletion. With carriesOn it
// already points at the following cue, which hasn't been played, and after deleting the first cue
// it is 0 either way. Simply adding one would skip a cue.
TEST_F(CueEditingTest, GoPassesNoCueOverWhenTheOneOnStageWasDeleted) {
    constexpr struct {
        int deleted;
        bool carriesOn;
    } cases[] = {{0, false}, {0, true}, {1, false}, {1, true}};
    for (const auto& [deleted, carriesOn] : cases) {
        while (list.GetItemCount() > 0) list.DeleteItemAt(0);
        // Each cue lights the lamp of its own number, which shows what was really run. Six are
        // needed, since two get deleted and the last Go must still find a cue at index 3.
        for (int number = 1; number <= 6; ++number) AddCue(number * 1000, {{std::uint32_t(number), 50}});
        list.GetItem(deleted)->Goto(0, 0);
        Pass(0s);
        const CueClass* const next = list.GetItem(deleted + 1);
        list.DeleteCue(nullptr, deleted, carriesOn);
        list.Go(nullptr);
        EXPECT_EQ(list.GetCurrentItem(), next) << deleted << " " << carriesOn;
        Pass(1s);
        EXPECT_EQ(Level(std::uint32_t(deleted + 2)), 50) << deleted << " " << carriesOn;
        list.Go(nullptr);
        Pass(0s);
        list.DeleteCue(nullptr, list.GetCurrentIndex(), carriesOn);
        list.GetItem(2)->Goto();
        Pass(0s);
        list.Go(nullptr);
        EXPECT_EQ(list.GetCurrentIndex(), 3) << "it goes on from the cue that was run since";
    }
}

// Back has to run the cue before the deleted one, wherever the deletion left the index, and the
// deleted cue's lamp then goes out. If the first cue was deleted, there is nothing to go back to
// and its lamp keeps its 50.
TEST_F(CueEditingTest, BackPassesNoCueOverWhenTheOneOnStageWasDeleted) {
    constexpr struct {
        int deleted;
        bool carriesOn;
    } cases[] = {{0, false}, {0, true}, {1, false}, {2, false}, {2, true}, {3, false}, {3, true}};
    for (const auto& [deleted, carriesOn] : cases) {
        while (list.GetItemCount() > 0) list.DeleteItemAt(0);
        for (int number = 1; number <= 4; ++number) AddCue(number * 1000, {{std::uint32_t(number), 50}});
        list.GetItem(deleted)->Goto(0, 0);
        Pass(0s);
        const CueClass* const before = list.GetItem(std::max(deleted - 1, 0));
        list.DeleteCue(nullptr, deleted, carriesOn);
        list.HaltOrBack();
        // For the first cue, before is the deleted cue itself, so there is nothing to compare.
        if (deleted > 0) EXPECT_EQ(list.GetCurrentItem(), before) << deleted << " " << carriesOn;
        Pass(1s);
        EXPECT_EQ(Level(std::uint32_t(deleted + 1)), deleted > 0 ? 0 : 50) << deleted << " " << carriesOn;
    }
}

TEST_F(CueEditingTest, BackAfterADeletionGoesBackWhateverWasChosenToComeNext) {
    const auto deleteOnStage = [this](int position, bool carriesOn) {
        while (list.GetItemCount() > 0) list.DeleteItemAt(0);
        for (int number = 1; number <= 4; ++number) AddCue(number * 1000, {{std::uint32_t(number), 50}});
        list.GetItem(position)->Goto(0, 0);
        Pass(0s);
        list.DeleteCue(nullptr, position, carriesOn);
    };
    deleteOnStage(1, true);
    // Cues 1, 3 and 4 are left and cue 4 is chosen for the next Go. Back must ignore that choice
    // and run cue 1.
    list.SetNextItem(list.GetItemHandle(2));
    list.HaltOrBack();
    EXPECT_EQ(list.GetCurrentItem()->number, 1000);
    deleteOnStage(1, true);
    // Passing the session lets TakeBack undo this deletion. Cue 3 goes and returns, and the place
    // of the cue deleted on stage must survive both.
    list.DeleteCue(&session, 1, false);
    EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    list.HaltOrBack();
    EXPECT_EQ(list.GetCurrentItem()->number, 1000);
    deleteOnStage(0, false);
    list.SetNextItem(list.GetItemHandle(2));
    list.HaltOrBack();
    Pass(1s);
    EXPECT_EQ(Level(2), 0) << "there is no cue before it";
    deleteOnStage(2, false);
    list.SetNextItem(list.GetItemHandle(1));
    list.HaltOrBack();
    EXPECT_EQ(list.GetCurrentItem()->number, 2000);
    deleteOnStage(2, false);
    // Without the release, Back would run cue 2 here, as in the case before.
    list.resetOnRelease = true;
    list.Release(0, true);
    Pass(1s);
    list.HaltOrBack();
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(0, 0, 0, 0)) << "a released list stands at its first cue";
}

// Lamp 3 keeps its 50 although its cue is gone. The next Go has to find that value and take it
// out, even though no remaining cue mentions the lamp.
TEST_F(CueEditingTest, TheNextGoTakesOutWhatADeletedCueLeftOnStage) {
    for (const bool carriesOn : {false, true}) {
        while (list.GetItemCount() > 0) list.DeleteItemAt(0);
        for (int number = 1; number <= 3; ++number) AddCue(number * 1000, {{std::uint32_t(number), 50}});
        list.GetItem(2)->Goto(0, 0);
        Pass(0s);
        list.DeleteCue(nullptr, 2, carriesOn);
        Pass(0s);
        EXPECT_THAT(Levels(), ElementsAre(50, 50, 50, 0)) << "the deletion itself changes nothing on stage";
        AddCue(5000, {{4, 70}});
        list.Go(nullptr);
        Pass(1s);
        EXPECT_THAT(Levels(), ElementsAre(50, 50, 0, 70));
    }
}

TEST_F(CueEditingTest, TheNextGoTakesOutWhatADeletedEarlierCueLeftOnStage) {
    AddCue(1000, {{1, 50}, {2, 40}});
    AddCue(2000, {{2, 80}, {3, 60}});
    AddCue(3000, {{4, 10}});
    AddCue(4000, {{4, 20}});
    list.GetItem(2)->Goto(0, 0);
    Pass(0s);
    CueListClass& other = *cueListPool->CreateList("Other");
    AddCue(other, 1000, {{Intensity(1), 90000}});
    other.Go(nullptr);
    Pass(1s);
    list.DeleteCue(nullptr, 1, false);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(90, 80, 60, 10)) << "the deletion itself changes nothing on stage";
    // Without cue 2, lamp 2 falls back to the 40 of cue 1 and lamp 3 has no value left. Both must
    // fade and not jump, which the limit on the greatest step checks. Lamp 1 belongs to the other
    // list by now and stays at 90.
    list.Go(nullptr);
    EXPECT_LE(FindGreatestStep(1s), 3);
    EXPECT_THAT(Levels(), ElementsAre(90, 40, 0, 20)) << "and the light of the other list stays there";
}

// Light 1 must end at 20 after each edit: cue 2 holds it, or hands it on to cue 3 when deleted
// with true. Light 3 is set to 55 by hand and outlives the clearing of the programmer just where
// it was recorded into cue 1, from which it tracks on.
TEST_F(CueEditingTest, TheNextGoStartsOnlyItsOwnValuesAfterEditsOfWhatWasPlayed) {
    const std::function<void()> edits[] = {
        [this] { list.DeleteCue(nullptr, 0, false); },
        [this] { list.DeleteCue(nullptr, 1, true); },
        [this] {
            Record(session, {.list = list.handle, .numbers = {1000}, .from = RecordFrom::Changes, .merges = true});
        },
    };
    // Taken by reference, since the checks work out the number of the edit from its address.
    for (const auto& edit : edits) {
        while (list.GetItemCount() > 0) list.DeleteItemAt(0);
        AddCue(1000, {{1, 100}});
        AddCue(2000, {{1, 20}});
        AddCue(3000, {{2, 30}});
        AddCue(4000, {{4, 70}});
        list.GetItem(1)->Goto(0, 0);
        Pass(0s);
        FadeClass& manual = attributePool->Find(Intensity(3))->FindOrCreateFade(liveBuffer, manualSource);
        manual.Start({.item = manualSource, .endValue = 55000});
        manual.state |= ValueFlag::Held | ValueFlag::Changed;
        Tick(2);
        edit();
        for (int stage = 0; stage < 4; ++stage) ClearProgrammer(session);
        list.Go(nullptr);
        Pass(1s);
        EXPECT_EQ(Level(1), 20) << "after edit " << &edit - edits;
        EXPECT_EQ(Level(3), &edit == &edits[2] ? 55 : 0) << "after edit " << &edit - edits;
        list.Release(0);
        Pass(0s);
    }
}

TEST_F(CueEditingTest, CuesLoadIntoTheProgrammer) {
    AddCue(1000, {{1, 50}, {2, 20}});
    CueClass& cue = AddCue(2000, {{1, 60}});
    const auto isHeld = [&](std::uint32_t fixture) {
        return attributePool->Find(Intensity(fixture))
            ->TestManualFadeFlags(session.GetOutputBuffer(), ValueFlag::Changed);
    };
    EXPECT_TRUE(cue.LoadIntoProgrammer(liveBuffer, {}));
    EXPECT_EQ(LastMessage(), "Load Cue 2, Main");
    Tick(3);
    EXPECT_THAT(Levels(), ElementsAre(60, 0, 0, 0));
    EXPECT_TRUE(isHeld(1));
    // Light 2 now comes along at 20, the value of cue 1 that is still in force in cue 2.
    EXPECT_TRUE(cue.LoadIntoProgrammer(liveBuffer, {.withTracked = true}));
    Tick(3);
    EXPECT_THAT(Levels(), ElementsAre(60, 20, 0, 0));
    session.currentBuffer = blindBuffer;
    EXPECT_TRUE(cue.LoadIntoProgrammer(session.handle, {.isLookedAt = true, .withTracked = true}));
    EXPECT_FALSE(isHeld(1)) << "what is looked at isn't changed";
    EXPECT_EQ(attributePool->Find(Intensity(2))->GetBufferFlags(session.handle) & ValueFlag::Direction,
              static_cast<std::uint32_t>(ValueFlag::Tracked));
}

TEST_F(MoveInBlackTest, DarkFixturesGetReady) {
    EXPECT_EQ(PanOf(1), 10);
    list.Go(nullptr);
    Pass(1s);
    EXPECT_EQ(PanOf(1), 90) << "the next cue lights it up";
    EXPECT_EQ(PanOf(2), 10) << "one that is lit stays";
    list.Go(nullptr);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(100, 50, 50, 0));
    EXPECT_EQ(PanOf(2), 90);

    list.GetItem(1)->Goto();
    Tick(10);
    list.Release(0);
    Pass(1s);
    EXPECT_EQ(attributePool->Find(Pan(1))->firstFade, nullptr) << "not for a list that is released";
}

TEST_F(MoveInBlackTest, NobodyMovesWhoIsNotTo) {
    // Three switches, each enough alone: a general one, one on the cue that will light the lamp,
    // and one on the list. The cue's flag is read from cue 3, the destination, not from cue 2,
    // where the move would happen.
    const std::function<void()> reasons[] = {
        [] { isMoveInBlackOff = true; },
        [this] { list.GetItem(2)->mibSuppress = true; },
        [this] { list.mibSuppress = true; },
    };
    for (const auto& forbid : reasons) {
        forbid();
        list.GetItem(1)->Goto(0, 0);
        Pass(1s);
        EXPECT_EQ(PanOf(1), 10);
        isMoveInBlackOff = list.mibSuppress = list.GetItem(2)->mibSuppress = false;
        // Puts pan 1 at 10 again, so that the next round starts from a lamp that hasn't moved.
        list.GetItem(0)->Goto(0, 0);
        Pass(0s);
    }
    list.mibSuppress = list.GetItem(2)->mibForceOn = true;
    list.GetItem(1)->Goto(0, 0);
    Pass(1s);
    EXPECT_EQ(PanOf(1), 90) << "unless the cue insists";
}

TEST_F(MoveInBlackTest, ALampStaysThatTheAudienceWillSeeInThePresentCue) {
    const auto setByHand = [this](std::uint32_t lamp, int level) {
        SetIntensity(session, *fixturePool->GetFixture(lamp), level, LevelMode::Absolute);
    };
    // The first two make lamp 2 dark although cue 2 keeps it at full, so it may come back at any
    // moment. The third lights lamp 1 by hand although cue 2 leaves it dark. The array lamps names
    // the lamp to check in each case and must stay in step.
    const std::function<void()> masks[] = {
        [] { SetGrandMasterBlackout(0, true); },
        [&] { setByHand(2, 0); },
        [&] { setByHand(1, 70000); },
    };
    const std::uint32_t lamps[] = {2, 2, 1};
    for (int i = 0; i < 3; ++i) {
        masks[i]();
        Pass(0s);
        list.GetItem(1)->Goto(0, 0);
        Pass(1s);
        EXPECT_EQ(PanOf(lamps[i]), 10) << "case " << i;
        SetGrandMasterBlackout(0, false);
        EmptyProgrammer(session);
        list.GetItem(0)->Goto(0, 0);
        Pass(0s);
    }
}

TEST_F(MoveInBlackTest, ALampStaysThatAnEarlierCueStillLightsAfterItsDelay) {
    // The Go to cue 2 comes while this cue's light is still waiting out its 3 s. After 2 s lamp 1
    // is dark but due to come on, and after 4 s it is at 70, so a move to 90 would have put it in
    // the wrong place.
    CueClass& late = AddCue(1500, {{1, 70}});
    late.parts.front().groups[RunItemPartClass::Up].delay = 3000;
    // The delay was written straight into the part, so the total time has to be worked out anew.
    late.UpdateTotalTime();
    list.Go(nullptr);
    Tick(2);
    list.Go(nullptr);
    Pass(2s);
    EXPECT_EQ(Level(1), 0);
    EXPECT_EQ(PanOf(1), 10);
    Pass(2s);
    EXPECT_EQ(Level(1), 70);
    EXPECT_EQ(PanOf(1), 10) << "not where the next cue wants it";
}

TEST_F(MoveInBlackTest, ARecordingLeavesALampInPlaceWhileItFadesOut) {
    CueListClass& other = *cueListPool->CreateList("Other");
    AddCue(other, 1000, {{Intensity(1), full}});
    // The other list comes first, because recording 2500 into the main list puts that cue at index
    // 2, where the loop expects cue 3.
    for (CueListClass* recorded : {&other, &list}) {
        list.GetItem(2)->Goto(0, 0);
        Pass(0s);
        // The slow fade keeps the lamp visible at pan 90 during the recording. Cue 2 itself tracks
        // the 10 of cue 1, and applying that now would swing a visible lamp.
        list.GetItem(1)->Goto(1000, 1000);
        Tick(10);
        ASSERT_EQ(PanOf(1), 90) << "the next cue lights it there again";
        ASSERT_TRUE(Record(session, {.list = recorded->handle, .numbers = {2500}}));
        Tick(2);
        EXPECT_GT(Level(1), 0);
        EXPECT_EQ(PanOf(1), 90) << recorded->name.toStdString();
        recorded->Release(0);
        Pass(0s);
    }
}

// Once its level is stored, lamp 1 is lit in cue 2 and has no reason to get ready for cue 3. Cue 2
// tracks the pan of 10 from cue 1, but this may take effect only when the cue is played again.
TEST_F(MoveInBlackTest, AnUpdateLeavesALampInPlaceThatWasLitThereByHand) {
    list.GetItem(2)->Goto(0, 0);
    Pass(0s);
    list.GetItem(1)->Goto(1000, 1000);
    Tick(10);
    SetIntensity(session, *fixturePool->GetFixture(1), 70000, LevelMode::Absolute);
    Pass(1s);
    ASSERT_EQ(PanOf(1), 90);
    EXPECT_TRUE(Record(session, {.item = list.GetItemHandle(1), .from = RecordFrom::Changes, .merges = true}));
    Pass(1s);
    EXPECT_EQ(Level(1), 70);
    EXPECT_EQ(PanOf(1), 90) << "until the cue is played again";
    list.GetItem(1)->Goto(0, 0);
    Pass(0s);
    EXPECT_EQ(PanOf(1), 10);
}

TEST_F(MoveInBlackTest, ALampThatWasBroughtBackAndStoredStaysWhenTheProgrammerIsReleased) {
    Attribute(panId, 4);  // no cue has a place for this one before it is lit
    AddCue(list, 3000, {{Intensity(1), full}, {Pan(1), 90000}, {Intensity(4), full}, {Pan(4), 90000}});
    for (const std::uint32_t number : {1, 4}) {
        FixtureClass& lamp = *fixturePool->GetFixture(number);
        lamp.libraryType = libraryFixturePool->Allocate(Handle(0x1B000001 + number))->handle;
        // Where the lamp stands in cue 2: lamp 1 tracks the 10 of cue 1, while lamp 4 has no pan
        // before cue 3 and rests at 0.
        const int place = number == 1 ? 10 : 0;
        // The storing round has to come second. It writes the light into cue 2, where the lamp is
        // then no longer dark and wouldn't go ahead to 90.
        for (const bool isStored : {false, true}) {
            list.GetItem(0)->Goto(0, 0);
            Pass(0s);
            list.Go(nullptr);
            Pass(1s);
            ASSERT_EQ(PanOf(number), 90) << "ready for the next cue";
            SetIntensity(session, lamp, 70000, LevelMode::Absolute);
            Pass(2s);
            ASSERT_EQ(PanOf(number), place);
            if (isStored) {
                ASSERT_TRUE(
                    Record(session, {.item = list.GetItemHandle(1), .from = RecordFrom::Changes, .merges = true}));
            } else {
                list.ShowEdit(0, 0);
            }
            EmptyProgrammer(session);
            Pass(1s);
            EXPECT_EQ(Level(number), isStored ? 70 : 0);
            EXPECT_EQ(PanOf(number), isStored ? place : 90);
        }
    }
}

// What counts is whether the lamp is dark when it is raised, not when it was selected. In the
// first round it is selected while lit by cue 3, then goes dark, and is brought back to 10. In the
// second it is selected dark, then lit by the memory, so it stays at 90.
TEST_F(MoveInBlackTest, ASelectedLampIsBroughtBackWhenItIsDarkByNow) {
    FixtureClass& lamp = *fixturePool->GetFixture(1);
    lamp.libraryType = libraryFixturePool->Allocate(Handle(0x1B000001))->handle;
    LookClass& memory = *lookPagePool->CreateList("Memories")->FindOrCreateItem(1000);
    memory.SetType(LookType::Additive);
    memory.values.AddToRanges(Intensity(1).value(), full);
    for (const bool isLitByNow : {false, true}) {
        list.GetItem(isLitByNow ? 0 : 2)->Goto(0, 0);
        Pass(0s);
        lamp.Select(liveBuffer);
        list.GetItem(1)->Goto(0, 0);
        Pass(1s);
        ASSERT_EQ(PanOf(1), 90) << "ready for the next cue";
        if (isLitByNow) memory.FadeLevel(full, 0);
        SetHighlight(session, SessionState::HighlightMode::Highlight);
        Pass(0s);
        SetIntensity(session, lamp, 70000, LevelMode::Absolute);
        Pass(2s);
        EXPECT_EQ(PanOf(1), isLitByNow ? 90 : 10);
        SetHighlight(session, SessionState::HighlightMode::Off);
        lamp.GetIntensityAttribute()->RestorePreManualValue(liveBuffer);
        Pass(0s);
        EXPECT_EQ(Level(1), isLitByNow ? 100 : 0);
        EmptyProgrammer(session);
        Pass(0s);
    }
}

TEST_F(MoveInBlackTest, ARecordingSendsNoLampOnThatWasHaltedBeforeItMoved) {
    Attribute(panId, 4);
    // The wait of 5 s keeps the move pending while the list is halted, the lamp lit by hand and
    // the cue recorded, which takes 2 s. The 6 s that follow go past the end of the wait.
    AddCue(list, 3000, {{Intensity(4), full}, {Pan(4), 90000}}).mibWaitMs = 5000;
    list.gotoCueOnRecord = 1;
    for (const RecordFrom from : {RecordFrom::Changes, RecordFrom::Picture}) {
        list.GetItem(1)->Goto();
        Pass(1s);
        list.Halt();
        SetIntensity(session, *fixturePool->GetFixture(4), 70000, LevelMode::Absolute);
        Pass(1s);
        ASSERT_NE(attributePool->Find(Pan(4))->firstFade, nullptr) << "it is to move";
        ASSERT_TRUE(Record(session, {.list = list.handle, .numbers = {2500}, .from = from}));
        EXPECT_EQ(list.GetCurrentIndex(), 2);
        Pass(6s);
        EXPECT_EQ(Level(4), 70);
        EXPECT_EQ(PanOf(4), 0) << "the lamp is lit";
        // Brings cue 3 back to index 2 for the second round.
        list.DeleteCue(nullptr, 2, false);
        EmptyProgrammer(session);
        list.Release(0);
        Pass(0s);
    }
}

TEST_F(MoveInBlackTest, ALevelCountsBeforeTheLampIsBack) {
    FixtureClass& lamp = *fixturePool->GetFixture(1);
    lamp.libraryType = libraryFixturePool->Allocate(Handle(0x1B000001))->handle;
    list.Go(nullptr);
    Pass(1s);
    // While the lamp travels back, the output stays at 0 whatever level is asked for. The
    // recording must take the last level asked for, 70, and not the 0 on stage.
    for (const int level : {20000, 0, 70000}) {
        SetIntensity(session, lamp, level, LevelMode::Absolute);
        Tick(10);
        EXPECT_EQ(Level(1), 0) << "nobody is to see it come back";
    }
    ASSERT_TRUE(Record(session, {.list = list.handle, .numbers = {2500}, .from = RecordFrom::Changes}));
    EXPECT_THAT(Recorded(*list.FindItemByNumber(2500)), ElementsAre("1:70"));
}

TEST_F(MoveInBlackTest, ALampThatIsLitBeforeItMovesStays) {
    FixtureClass& lamp = *fixturePool->GetFixture(4);
    Attribute(panId, 4);
    lamp.libraryType = libraryFixturePool->Allocate(Handle(0x1B000001))->handle;
    AddCue(list, 3000, {{Intensity(4), full}, {Pan(4), 90000}}).mibWaitMs = 5000;
    CueListClass& other = *cueListPool->CreateList("Other");
    AddCue(other, 1000, {{Pan(4), 40000}});
    // In the first round nothing has set the pan, so it stays 0. The other list, started at the
    // end of that round, leaves it at 40 for the second. Neither may become 90 after the 5 s,
    // since the lamp was lit before.
    for (const int pan : {0, 40}) {
        list.GetItem(1)->Goto();
        Pass(1s);
        SetIntensity(session, lamp, 70000, LevelMode::Absolute);
        Pass(100ms);
        EXPECT_EQ(Level(4), 70) << "a lamp that stands needn't be waited for";
        Pass(6s);
        EXPECT_EQ(PanOf(4), pan);
        EmptyProgrammer(session);
        list.Release(0);
        other.Go(nullptr);
        Pass(1s);
    }
}

TEST_F(MoveInBlackTest, AMemoryThatWaitsLeavesItsLampsToTheCuesThatStartMeanwhile) {
    LookClass& memory = *lookPagePool->CreateList("Memories")->FindOrCreateItem(1000);
    memory.SetType(LookType::Assertive);
    memory.values.AddToRanges(Intensity(1).value(), full);
    memory.values.AddToRanges(Pan(1).value(), 30000);
    for (const bool isRecorded : {false, true}) {
        // The memory waits 10 s before it starts. At 6 s cue 3 has the pan at 90, and at 11 s the
        // memory brings its own 30. Recording during the wait must not change this.
        memory.FadeLevel(full, 0, 10000);
        if (isRecorded) {
            SetIntensity(session, *fixturePool->GetFixture(4), 70000, LevelMode::Absolute);
            Tick();
            ASSERT_TRUE(Record(session, {.item = list.GetItemHandle(2), .from = RecordFrom::Changes, .merges = true}));
        }
        list.GetItem(1)->Goto();
        Pass(1s);
        list.Go(nullptr);
        Pass(5s);
        EXPECT_EQ(PanOf(1), 90) << isRecorded;
        Pass(5s);
        EXPECT_EQ(PanOf(1), 30);
        memory.FadeLevel(0, 0);
        list.GetItem(0)->Goto();
        Pass(1s);
    }
}

TEST_F(MoveInBlackTest, ALampStaysThatAMemoryHasJustBegunToLight) {
    Attribute(panId, 4);
    AddCue(list, 3000, {{Intensity(4), full}, {Pan(4), 90000}});
    LookClass& memory = *lookPagePool->CreateList("Memories")->FindOrCreateItem(1000);
    memory.SetType(LookType::Additive);
    memory.values.AddToRanges(Intensity(4).value(), full);
    // Two ticks into a fade of 60 s the lamp is practically dark, but it is on its way up. Judging
    // by the present level alone would send it off to 90 while it brightens.
    memory.FadeLevel(full, 60000);
    Tick(2);
    list.GetItem(1)->Goto();
    Pass(30s);
    EXPECT_EQ(Level(4), 50);
    EXPECT_EQ(PanOf(4), 0);
}

TEST_F(MoveInBlackTest, AnUpdateLeavesTheLaterCueAlone) {
    list.Go(nullptr);
    Pass(1s);
    // The pan already stands at the 90 of cue 3, because lamp 1 is getting ready. The manual 30
    // must still be written to cue 2 and leave cue 3 at 90000.
    FadeClass& manual = attributePool->Find(Pan(1))->FindOrCreateFade(liveBuffer, manualSource);
    manual.Start({.item = manualSource, .endValue = 30000});
    manual.state |= ValueFlag::Held | ValueFlag::Changed;
    Tick(2);
    EXPECT_TRUE(WriteBack(session, FindUpdateSources(session, list.GetItemHandle(1))));
    EXPECT_EQ(list.GetTracking().Find(Pan(1), 1)->value, 30000);
    EXPECT_EQ(list.GetTracking().Find(Pan(1), 2)->value, 90000);
}

TEST_F(MoveInBlackTest, AMemoryTakesNothingFromALampThatOnlyGetsReady) {
    Attribute(panId, 4);
    AddCue(list, 3000, {{Intensity(4), full}, {Pan(4), 90000}});
    list.Go(nullptr);
    Pass(1s);
    // A manual 0 gives the recording a light value for lamp 4 while the lamp stays dark. Its pan
    // of 90 is mere preparation for cue 3 and must stay out.
    SetIntensity(session, *fixturePool->GetFixture(4), 0, LevelMode::Absolute);
    Tick(2);
    ASSERT_EQ(PanOf(4), 90);
    const LookPageClass& page = *lookPagePool->CreateList("Memories");
    ASSERT_TRUE(Record(session, {.list = page.handle}));
    EXPECT_GE(page.GetItem(0)->values.FindInRanges(Intensity(4).value()), 0);
    EXPECT_LT(page.GetItem(0)->values.FindInRanges(Pan(4).value()), 0);
}

TEST_F(MoveInBlackTest, MarksTakeTheValueOfALaterCue) {
    // With the automatic moves off, a move seen here comes from the mark.
    isMoveInBlackOff = true;
    CueClass& marking = *list.GetItem(1);
    RowTableClass fixtures = RowTableClass::RangeList();
    fixtures.AddToRanges(Handle::Fixture(1).value());
    settings.newCueMibWaitMs = 500;
    marking.AddMarkValues(positionFamily, &fixtures);
    ASSERT_EQ(marking.parts.size(), 2u);
    EXPECT_EQ(marking.FindMarkTiming(positionFamily)->time, 500);
    list.Go(nullptr);
    Pass(250ms);
    // Half of the 500 ms has gone, when a straight move from 10 to 90 would be at 50. The bounds
    // leave room around that.
    EXPECT_THAT(PanOf(1), testing::AllOf(testing::Gt(40), testing::Lt(75)));
    Pass(250ms);
    EXPECT_EQ(PanOf(1), 90);
    EXPECT_EQ(PanOf(2), 10);
    EXPECT_EQ(attributePool->Find(Pan(1))->chosenFade->markedForCue, list.GetItemHandle(2));

    list.DeleteCue(nullptr, 2, false);
    for (const int position : {0, 1}) {
        list.GetItem(position)->Goto(0, 0);
        Pass(0s);
        EXPECT_EQ(PanOf(1), 10) << "without a later cue the lamp stays where it is";
    }
}

TEST_F(MoveInBlackTest, AListThatIsMarkedThroughoutPlaysWithoutAPause) {
    constexpr int cues = 2000;
    // Cues 4 to 2000 ask for the value of a later cue, and none has one, so the pan keeps the 90
    // of cue 3. Searching forward from each of these 1997 marks would take about two million
    // steps.
    for (int number = 4; number <= cues; ++number) AddCue(list, number * 1000, {{Pan(1), valueOfLaterCue}});
    // Called before the clock starts, so that its work isn't measured.
    list.GetTracking();
    QElapsedTimer time;
    time.start();
    list.GetItem(cues - 1)->Goto(0, 0);
    EXPECT_LT(time.elapsed(), 300) << "a search through all later cues for each mark takes seconds";
    Pass(0s);
    EXPECT_EQ(PanOf(1), 90);
}
