/*
 * Checks how manual values get into cues and looks, and what the stage does in the meantime and
 * afterwards. Values enter as manual fades in the session's buffer, go into an item through
 * RecordCue, RecordLook or UpdateFromProgrammer, and are then compared as stored text, as levels
 * sent to the four patched dimmers, or as holds that remain. The clock moves only through Tick and
 * Pass, so stored values can be read at once, but a level needs some ticks before it can follow.
 * TakeBack undoes an edit for the session that made it.
 */
#include "RunningCues.h"
#include "playback/ProgrammedValue.h"
#include "playback/Undo.h"
#include "playback/Updating.h"
#include "values/FixtureClass.h"
#include "values/IntensityCommands.h"
#include "values/Programmer.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;

// Both switches are on before a test body runs, so the holds and levels expected below are those
// for that combination.
struct RecordingTest : RunningCuesTest {
    RecordingTest() { settings.recordReassert = settings.recordReleaseFixtures = true; }

    /// The operator types a level, in percent.
    FadeClass& Set(std::uint32_t fixture, int level) { return SetValue(Intensity(fixture), level * 1000); }
    // Starts a manual fade without a time, so that the value counts in the same tick. The value is
    // raw: 80000 is 80 percent, but noValue or the handle of a look can go in as well. The fade is
    // returned so that a test can change its times, part or flags before it records.
    FadeClass& SetValue(Handle attribute, std::int32_t value) {
        FadeClass& fade = attributePool->Find(attribute)->FindOrCreateFade(session.GetOutputBuffer(), manualSource);
        fade.Start({.item = manualSource, .endValue = value});
        // Held is what IsHeld asks for. Changed makes the value count for the delta modes, and a
        // test that takes it away again gets it left out there.
        fade.state |= ValueFlag::Held | ValueFlag::Changed;
        return fade;
    }
    // Clearing goes in stages, so one call is not enough. No tick happens here; a level that was
    // held moves only after the next ones.
    void Clear() {
        for (int stage = 0; stage < 4; ++stage) ClearProgrammer(session);
    }
    CueClass& Record(int number, RecordOptions options = {}) { return *RecordCue(session, list, number, options); }
    /// What an item records of the dimmers, as "fixture:percent".
    static std::vector<std::string> Recorded(const RunItemWithAttributesClass& item) {
        std::vector<std::string> texts;
        item.values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row value) {
            // Only the first cell of a value is shown, and the division cuts off, so 49999 reads
            // as 49. A reference to a look comes out as a number that is no percentage.
            texts.push_back(std::to_string(Handle(attribute).fixtureNumber()) + ":" + std::to_string(value[0] / 1000));
        });
        return texts;
    }
    bool IsHeld(std::uint32_t fixture) const {
        return attributePool->Find(Intensity(fixture))->TestManualFadeFlags(session.GetOutputBuffer(), ValueFlag::Held);
    }
};
}  // namespace

TEST_F(RecordingTest, RecordsWhatWasSetInTheSameTick) {
    Set(1, 80);
    // The second Start comes before any tick, so the fade to 90 sets out from the stage's 0 and
    // not from 30. The clock has not moved when the cue is recorded, which makes the stored value
    // 0.
    Set(2, 30).Start({.item = manualSource, .endValue = 90000, .fadeMs = 2000});
    // Numbers count in thousandths: the next whole number of an empty list is 1000, which is cue
    // 1.
    CueClass& cue = Record(nextWholeNumber, {.label = "Start", .runsCue = true});
    EXPECT_EQ(cue.number, 1000);
    EXPECT_EQ(cue.label, "Start");
    EXPECT_THAT(Recorded(cue), ElementsAre("1:80", "2:0")) << "a timed fade counts as far as it is";
    // Even a Pass of no time makes three ticks, in which the recorded cue gets to play.
    Pass(0s);
    EXPECT_EQ(Level(1), 80) << "the list goes to what was recorded";
    EXPECT_FALSE(list.run.isReleased);
    EXPECT_FALSE(IsHeld(1)) << "and the programmer lets go";
    // Both rounds record cue 2000 with no tick between them. The position stays 1 because the
    // second round finds the cue again instead of adding another.
    for (const int level : {30, 10}) {
        Set(1, level);
        EXPECT_EQ(Record(2000, {.runsCue = true}).position, 1);
    }
    Pass(0s);
    EXPECT_EQ(Level(1), 10) << "also the second recording of one tick plays";
    EXPECT_FALSE(list.IsHalted());
    EXPECT_EQ(Record(nextWholeNumber).number, 3000);
    // After 4500 the next whole number is 5000, not 5500.
    AddCue(4500, {});
    EXPECT_EQ(Record(nextWholeNumber).number, 5000);
}

// The four dimmers differ in what a mode can see: 1 is held and changed, 2 is held but not
// changed, 3 comes from the playing cue alone, and 4 comes from it and is selected too.
TEST_F(RecordingTest, TakesWhatTheModeAsksFor) {
    AddCue(1000, {{3, 40}, {4, 20}});
    list.Go(nullptr);
    Pass(1s);
    fixturePool->GetFixture(4)->Select(liveBuffer);
    Set(1, 80);
    Set(2, 60).state &= ~ValueFlag::Changed;
    Tick(3);
    // Selected gives 4:20 although nobody set that level by hand: the value is the one that the
    // playing cue puts out.
    const struct {
        RecordMode mode;
        std::vector<std::string> recorded;
    } cases[] = {
        {RecordMode::Delta, {"1:80"}},
        {RecordMode::Captured, {"1:80", "2:60"}},
        {RecordMode::Selected, {"4:20"}},
        {RecordMode::CapturedOrSelected, {"1:80", "2:60", "4:20"}},
        {RecordMode::BlockAll, {"1:80", "2:60", "3:40", "4:20"}},
        {RecordMode::BlockList, {"1:80", "2:60", "3:40", "4:20"}},
        {RecordMode::State, {"1:80", "2:60", "3:40", "4:20"}},
        {RecordMode::Live, {"1:80", "2:60"}},
        {RecordMode::LiveDelta, {"1:80"}},
    };
    for (const auto& [mode, recorded] : cases) {
        const RecordOptions options{.mode = mode, .type = RecordType::Merge};
        CueClass& cue = Record(2000, options);
        EXPECT_EQ(Recorded(cue), recorded) << static_cast<int>(mode);
        // The type is Merge, so a cue left standing would hand the values of one mode on to the
        // next. Deleting it makes the next round start from an empty cue 2000.
        list.DeleteItemAt(1);
        Tick();
    }
    EXPECT_TRUE(IsHeld(1) && IsHeld(2)) << "merging this way leaves the programmer alone";
    Set(2, 0);
    LookPageClass& page = *lookPagePool->CreateList("Scenes");
    const LookClass& look = *RecordLook(session, page, nextWholeNumber, {.mode = RecordMode::BlockAll});
    EXPECT_THAT(Recorded(look), ElementsAre("1:80", "3:40", "4:20")) << "a look of all is one of what is lit";
}

// The steps build on one another: they work on the same cue 1000, and what is still held from one
// step takes part in the next.
TEST_F(RecordingTest, MergesReplacesAndRemoves) {
    const auto record = [&](RecordType type) { return Recorded(Record(1000, {.type = type})); };
    Set(1, 10);
    EXPECT_THAT(record(RecordType::Replace), ElementsAre("1:10"));
    Set(2, 20);
    EXPECT_THAT(record(RecordType::Merge), ElementsAre("1:10", "2:20"));
    // The captured 0 does not store a level. It takes the 1:10 of the first step out of the cue.
    Set(1, 0).state |= ValueFlag::Captured;
    EXPECT_THAT(record(RecordType::MergeAndRelease), ElementsAre("2:20")) << "captured: the cue is to say nothing";
    // A manual noValue removes the stored value on a merge, so 2:20 goes while 3:30 comes in.
    SetValue(Intensity(2), noValue);
    Set(3, 30);
    EXPECT_THAT(record(RecordType::Merge), ElementsAre("3:30"));
    // Remove takes out of the cue what is held, here fixture 3, and unlike a release it keeps the
    // hold.
    EXPECT_THAT(record(RecordType::Remove), IsEmpty());
    EXPECT_TRUE(IsHeld(3));
    // Fixture 3 is still held and would be merged too; the range list lets only fixture 4 through.
    // The options keep a pointer to the list, so it has to live until the recording is done.
    const RowTableClass only = [] {
        RowTableClass fixtures = RowTableClass::RangeList();
        fixtures.AddToRanges(Handle::Fixture(4).value());
        return fixtures;
    }();
    Set(4, 40);
    EXPECT_THAT(Recorded(Record(1000, {.type = RecordType::Merge, .fixtures = &only})), ElementsAre("4:40"));
}

TEST_F(RecordingTest, LeavesOutWhatIsNoChange) {
    const auto record = [this](int level) {
        // Fixture 1 gets the same 50 in both rounds. In the second round the cue already plays it,
        // so only the 30 of fixture 2 counts as a change.
        SetIntensity(session, *fixturePool->GetFixture(1), 50000, LevelMode::Absolute);
        SetIntensity(session, *fixturePool->GetFixture(2), level * 1000, LevelMode::Absolute);
        Tick(2);
        const auto recorded = Recorded(Record(1000, {.runsCue = true}));
        // Lets the cue play what was just recorded, as the next round is measured against it. The
        // text is taken before, so the ticks cannot alter it.
        Pass(0s);
        return recorded;
    };
    EXPECT_THAT(record(20), ElementsAre("1:50", "2:20"));
    EXPECT_THAT(record(30), ElementsAre("2:30"));
}

TEST_F(RecordingTest, LeavesTheNextCueAsItWas) {
    AddCue(1000, {{1, 50}, {2, 50}});
    AddCue(3000, {{2, 0}});
    for (const std::uint32_t fixture : {1, 2, 3}) Set(fixture, 90);
    // Without keepsNext the new 90s would track on into cue 3000. Fixture 1 therefore gets the 50
    // it had from cue 1000, fixture 2 keeps its own 0, and fixture 3, which no cue had set, gets a
    // 0.
    Record(2000, {.type = RecordType::Merge, .keepsNext = true});
    EXPECT_THAT(Recorded(*list.GetItem(2)), ElementsAre("1:50", "2:0", "3:0")) << "also what is new to the list ends";
    EXPECT_THAT(Recorded(*list.GetItem(1)), ElementsAre("1:90", "2:90", "3:90"));
}

TEST_F(RecordingTest, ACueOnItsWayTakesAnUpdateAlong) {
    CueClass& cue = AddCue(1000, {{1, 50}});
    list.Go(nullptr);
    // The first round updates a cue that is still fading, the second one that was halted on its
    // way. Each takes a fresh fixture, so that the 40 can only come from its own update.
    for (const bool isHalted : {false, true}) {
        const std::uint32_t fixture = isHalted ? 3 : 2;
        Tick(10);
        if (isHalted) list.HaltOrBack();
        Set(fixture, 40);
        Tick(2);
        UpdateFromProgrammer(session, CollectUpdateSources(session, cue), cue, {.type = RecordType::MergeAndRelease});
        Tick(2);
        EXPECT_FALSE(IsHeld(fixture));
        EXPECT_EQ(Level(fixture), 40) << isHalted;
    }
    // Go lets the halted cue finish: fixture 1 reaches its 50, and the two levels taken along
    // stay.
    list.Go(nullptr);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(50, 40, 40, 0));
}

TEST_F(RecordingTest, ACueThatIsUpAndOnlyFadesDownPlaysNoUpdate) {
    CueClass& cue = AddCue(1000, {{1, 50}});
    // After two seconds the fade up is over, but the 30 seconds down keep the cue running. The
    // update is stored as 80, yet the light falls back to the 50 that had already arrived.
    cue.parts.front().groups[RunItemPartClass::Up].time = 1000;
    cue.parts.front().groups[RunItemPartClass::Down].time = 30000;
    // The times were written straight into the groups, so the total has to be worked out again.
    cue.UpdateTotalTime();
    list.Go(nullptr);
    Pass(2s);
    Set(1, 80);
    Tick(2);
    UpdateFromProgrammer(session, CollectUpdateSources(session, cue), cue, {.type = RecordType::MergeAndRelease});
    Tick(2);
    EXPECT_THAT(Recorded(cue), ElementsAre("1:80"));
    EXPECT_EQ(Level(1), 50);
}

TEST_F(RecordingTest, RecordsTimesAndPartsOfTheirOwn) {
    FadeClass& first = Set(1, 50);
    first.valueDelayMs = 500;
    first.valueTimeMs = 1500;
    // Naming a part that the cue does not have yet makes the recording add it, which gives two
    // parts.
    Set(2, 60).timingPart = 3;
    CueClass& cue = Record(1000, {.families = allFamilies | withTimes, .runsCue = true});
    // Asks the cue anew at each call, so a time changed in a part shows at once for the fixtures
    // in it.
    const auto timing = [&](std::uint32_t fixture) {
        const AttributeClass& attribute = *attributePool->Find(Intensity(fixture));
        return cue.GetAttributeTiming(attribute, cue.GetPartId(attribute.handle), false);
    };
    EXPECT_EQ(timing(1).delay, 500);
    EXPECT_EQ(timing(1).time, 1500);
    ASSERT_EQ(cue.parts.size(), 2u);
    cue.parts[1].groups[RunItemPartClass::Up].time = 4000;
    EXPECT_EQ(timing(2).time, 4000);
    // Fixture 1 ends after 500 + 1500 = 2000, so the part with 4000 decides.
    EXPECT_EQ(cue.UpdateTotalTime(), 4000);
    Set(2, 60);
    Record(1000, {.type = RecordType::MergeAndRelease});
    EXPECT_EQ(timing(2).time, 4000) << "a new level is no new part";

    list.Release(0);
    Pass(0s);
    cue.Goto();
    Pass(1s);
    // Of the second that passed, 500 ms were delay, and 500 of 1500 ms take fixture 1 a third of
    // the way to 50, about 17. Fixture 2 is a quarter of the way to 60, about 15. The bounds leave
    // room for the extra ticks.
    EXPECT_THAT(Level(1), testing::AllOf(testing::Ge(12), testing::Le(22))) << "half a second later, and slower";
    EXPECT_THAT(Level(2), testing::AllOf(testing::Ge(13), testing::Le(18)));
    cue.values.RemoveFromRanges(Intensity(2).value());
    cue.Recompute(true);
    EXPECT_EQ(cue.parts.size(), 1u) << "a part goes with its last fixture";
    for (const std::uint8_t part : {3, 0}) {
        Set(2, 60).timingPart = part;
        Record(1000);
        EXPECT_EQ(cue.parts.size(), part == 0 ? 1u : 2u) << "a cue that is recorded anew keeps no parts";
    }
}

TEST_F(RecordingTest, NewValuesKeepTheTimesThatTheyHaveInTheCue) {
    CueClass& cue = AddCue(1000, {{1, 50}, {2, 50}});
    for (const std::uint32_t fixture : {1, 2}) {
        // A delay of 100 and a time of 200 for both fixtures. The new values bring no times of
        // their own, and recording with withTimes must not wipe these entries.
        cue.timingTable.AddToRanges(Intensity(fixture).value(), std::array<RowTableClass::Cell, 2>{100, 200});
    }
    list.Go(nullptr);
    Pass(1s);
    SetIntensity(session, *fixturePool->GetFixture(1), 80000, LevelMode::Absolute);
    // Five steps up from 50 make 55, so the two fixtures test two ways of setting a level.
    attributePool->Find(Intensity(2))->AdjustValue(session, liveBuffer, {.steps = 5});
    Record(1000, {.type = RecordType::MergeAndRelease, .families = allFamilies | withTimes});
    EXPECT_THAT(Recorded(cue), ElementsAre("1:80", "2:55"));
    for (const std::uint32_t fixture : {1, 2}) {
        EXPECT_GE(cue.timingTable.FindInRanges(Intensity(fixture).value()), 0) << fixture;
    }
}

// No new level is set after the first cue has played: ProtectValues and ForceDelta alone bring the
// repeated 50s into cue 2000. Only the protected one then outlasts the removal of duplicates.
TEST_F(RecordingTest, ProtectedValuesStayThoughTheyRepeatWhatTracksIn) {
    Set(1, 50);
    Set(2, 50);
    const CueClass& first = Record(1000, {.runsCue = true});
    Pass(0s);
    const auto select = [](std::uint32_t fixture) { fixturePool->GetFixture(fixture)->Select(liveBuffer); };
    select(1);
    ProtectValues(session, {intensityFamily, intensityId});
    select(2);
    ForceDelta(session, {.families = intensityFamily});
    const CueClass& second = Record(2000);
    EXPECT_THAT(Recorded(second), ElementsAre("1:50", "2:50"));
    list.RemoveTrackedDuplicates(false, first.handle, second.handle, nullptr);
    EXPECT_THAT(Recorded(second), ElementsAre("1:50"));

    AddCue(3000, {{1, 70}});
    // Goes one cue on and records the live stage into cue 9000, whose marks tell whether
    // protection came along. The first call reaches cue 2000, the second cue 3000 with its own 70.
    const auto isProtectedAfterGo = [&] {
        list.Go(nullptr);
        Pass(2s);
        return !Record(9000, {.mode = RecordMode::Live}).markTable.IsEmpty();
    };
    EXPECT_TRUE(isProtectedAfterGo());
    EXPECT_FALSE(isProtectedAfterGo()) << "the next cue has a value of its own";
}

TEST_F(RecordingTest, UndoBringsBackWhatWasThere) {
    const auto undoesRecording = [this] { return TakeBack(session, LastEdit::Recording) == UndoResult::Done; };
    const auto undoesDeletion = [this] { return TakeBack(session, LastEdit::Deletion) == UndoResult::Done; };
    EXPECT_FALSE(undoesRecording());
    CueClass& cue = AddCue(1000, {{1, 50}});
    AddCue(2000, {{2, 50}});
    cue.Goto(0, 0);
    Pass(0s);
    Set(1, 90);
    // Because of keepsNext this one recording changes two cues: the next one gets 1:50. The undo
    // below has to put both back.
    Record(1000, {.type = RecordType::MergeAndRelease, .keepsNext = true});
    Pass(1s);
    EXPECT_THAT(Recorded(*list.GetItem(1)), ElementsAre("1:50", "2:50"));
    cue.label = "Dawn";
    EXPECT_TRUE(undoesRecording());
    EXPECT_THAT(Recorded(*list.GetItem(0)), ElementsAre("1:50"));
    EXPECT_THAT(Recorded(*list.GetItem(1)), ElementsAre("2:50"));
    EXPECT_EQ(cue.label, "Dawn") << "what was changed since stays";
    Pass(1s);
    // Undo changes the cue but not the light: the 90 stays held by hand, and only clearing brings
    // out the restored 50.
    EXPECT_EQ(Level(1), 90) << "the stage stays";
    EXPECT_TRUE(IsHeld(1));
    Clear();
    Pass(0s);
    EXPECT_EQ(Level(1), 50);
    EXPECT_FALSE(undoesRecording()) << "once";

    const Handle deleted = cue.handle;
    list.DeleteCue(&session, 0, true);
    EXPECT_THAT(Recorded(*list.GetItem(0)), ElementsAre("1:50", "2:50")) << "the next cue carries the values on";
    Tick();
    CueClass& other = AddCue(1000, {});
    // The failed attempt does not use up the deletion. Once the other cue is out of the way, the
    // same undo succeeds and brings back the old handle.
    EXPECT_FALSE(undoesDeletion()) << "its number is taken";
    list.DeleteItemAt(other.position);
    EXPECT_TRUE(undoesDeletion());
    EXPECT_EQ(list.GetItemHandle(0), deleted);
    EXPECT_THAT(Recorded(*list.GetItem(0)), ElementsAre("1:50"));
    EXPECT_THAT(Recorded(*list.GetItem(1)), ElementsAre("2:50"));

    list.Release(0);
    Pass(0s);
    list.DeleteCue(&session, 0, false);
    EXPECT_TRUE(undoesDeletion());
    Pass(1s);
    EXPECT_TRUE(list.run.isReleased) << "a dark stage stays dark";
    // After the first deletion the next cue moves up to position 0, so these are two different
    // cues. The second deletion takes the place of the first, which can then no longer be undone.
    list.DeleteCue(&session, 0, false);
    list.DeleteCue(&session, 0, false);
    Tick();
    EXPECT_EQ(cuePool->Find(deleted), nullptr) << "only the last deletion is kept";
}

TEST_F(RecordingTest, WorksBlindWithoutTouchingTheStage) {
    AddCue(1000, {{1, 50}}).Goto(0, 0);
    Pass(0s);
    // From here Set writes into the blind buffer, so the 90 can be recorded while the output stays
    // at 50.
    session.currentBuffer = blindBuffer;
    Set(1, 90);
    Tick(2);
    EXPECT_EQ(Level(1), 50);
    EXPECT_THAT(Recorded(Record(1000, {.type = RecordType::MergeSilently})), ElementsAre("1:90"));
    AddCue(2000, {{2, 10}});
    Pass(1s);
    EXPECT_EQ(Level(1), 50);
    // Cue 2000 says nothing about fixture 1. It still moves to 90, because the cue before it was
    // changed blind and this Go makes up for it.
    list.Go(nullptr);
    Pass(1s);
    EXPECT_EQ(Level(1), 90) << "the next Go catches up";
    EXPECT_EQ(Level(2), 10);
    // What can be undone belongs to a session: another one finds nothing and does not use it up.
    SessionState other;
    EXPECT_EQ(TakeBack(other, LastEdit::Recording), UndoResult::Nothing);
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
}

TEST_F(RecordingTest, UpdatesGoWhereTheValuesCameFrom) {
    LookPageClass& page = *lookPagePool->CreateList("Levels");
    LookClass& look = *page.FindOrCreateItem(1000);
    look.values.AddToRanges(Intensity(1).value(), 30000);
    // A value can also be the handle of a look, and the look then supplies the level.
    const auto named = static_cast<std::int32_t>(look.handle.value());
    CueClass& first = AddCue(list, 1000, {{Intensity(1), named}, {Intensity(2), 20000}});
    CueClass& second = AddCue(2000, {{3, 40}});
    first.Goto(0, 0);
    Pass(0s);
    EXPECT_EQ(Level(1), 30) << "a cue may refer to a look";
    list.Go(nullptr);
    Pass(1s);
    // The four fixtures have four origins: the look named by the first cue, the first cue itself,
    // the second cue, and none.
    for (const std::uint32_t fixture : {1, 2, 3, 4}) Set(fixture, 77);
    Tick(3);
    const UpdateSources all = CollectUpdateSources(session, second);
    EXPECT_TRUE(all.Has(second.handle, UpdateRole::TheCue));
    EXPECT_TRUE(all.Has(first.handle, UpdateRole::PlayingCue));
    EXPECT_TRUE(all.Has(look.handle, UpdateRole::NamedByPlayingCue));
    EXPECT_EQ(all.all().size(), 3u);

    UpdateFromProgrammer(session, all, second, {.type = RecordType::MergeAndRelease});
    EXPECT_THAT(Recorded(look), ElementsAre("1:77"));
    EXPECT_EQ(first.values.GetPayload(0)[0], look.handle.value()) << "the cue goes on to refer to it";
    EXPECT_THAT(Recorded(first), ElementsAre(testing::_, "2:77"));
    EXPECT_THAT(Recorded(second), ElementsAre("3:77", "4:77")) << "and what came from nowhere goes here";
    Tick(3);
    EXPECT_FALSE(IsHeld(1) || IsHeld(4));
    // Only fixture 1 follows at once, because its cue refers to the look. The 77s stored in the
    // two cues wait until the list is asserted.
    EXPECT_THAT(Levels(), ElementsAre(77, 20, 40, 0)) << "cues that have arrived are not played again";
    list.AssertCurrentCue(0, 0);
    Pass(0s);
    EXPECT_THAT(Levels(), ElementsAre(77, 77, 77, 77));

    Set(2, 88);
    Tick(3);
    // With only this cue as a source, the 88 goes here although fixture 2 has its value from the
    // first cue.
    UpdateSources onlyHere;
    onlyHere.Add(second.handle, UpdateRole::TheCue);
    UpdateFromScreen(onlyHere, &second, allFamilies);
    EXPECT_THAT(Recorded(second), ElementsAre("2:88", "3:77", "4:77"));
}

TEST_F(RecordingTest, WhatGoesIntoAnEarlierCueShowsWhenTheListIsAsserted) {
    AddCue(1000, {{1, 10}, {2, 10}, {3, 10}});
    CueClass& second = AddCue(2000, {{3, 20}});
    AddCue(3000, {{4, 30}});
    for (int cue = 0; cue < 2; ++cue) {
        list.Go(nullptr);
        Pass(1s);
    }
    const auto set = [this](std::uint32_t fixture, int level) {
        Set(fixture, level);
        Tick(2);
    };
    set(1, 50);
    // Fixture 1 has its level from cue 1000, so the update goes there and not into the second cue.
    UpdateFromProgrammer(session, CollectUpdateSources(session, second), second, {.type = RecordType::MergeAndRelease});
    set(2, 60);
    set(3, 70);
    Record(1000, {.type = RecordType::MergeAndRelease});
    Tick(3);
    EXPECT_THAT(Levels(), ElementsAre(10, 10, 20, 0));
    list.Go(nullptr);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(10, 10, 20, 30)) << "a Go starts only its cue's own values";
    // Asserting brings out the stored 50 and 60. The 70 for fixture 3 stays covered by the 20 of
    // cue 2000.
    list.AssertCurrentCue(0, 0);
    Pass(0s);
    EXPECT_THAT(Levels(), ElementsAre(50, 60, 20, 30)) << "the second cue has its own say";
}

TEST_F(RecordingTest, ABlockCueKeepsOutWhatIsMergedInBefore) {
    AddCue(1000, {{1, 10}});
    AddCue(2000, {{1, 20}});
    // The block cue stands between cue 1000 and the one on stage, so the 50 merged in below may
    // not track past it, and fixture 2 drops to 0 once it is let go.
    list.MakeBlockCues(list.GetItemHandle(1), {}, false);
    AddCue(3000, {{1, 30}}).Goto(0, 0);
    Pass(0s);
    Set(2, 50);
    Tick(2);
    Record(1000, {.type = RecordType::MergeAndRelease});
    Tick(3);
    EXPECT_THAT(Levels(), ElementsAre(30, 0, 0, 0));
}

TEST_F(RecordingTest, ALookStaysAtItsLevelWithItsNewValues) {
    LookPageClass& page = *lookPagePool->CreateList("Memories");
    Set(1, 100);
    LookClass& look = *RecordLook(session, page, nextWholeNumber, {});
    EXPECT_THAT(look.fixtures.cells(), ElementsAre(1)) << "its button selects them";
    look.SetType(LookType::Additive);
    Clear();
    // The look scales what it holds: 100 at a level of 60 percent gives 60, and the 50 recorded
    // next gives 30.
    look.FadeLevel(60000, 0);
    Tick(2);
    EXPECT_THAT(Levels(), ElementsAre(60, 0, 0, 0));
    Set(2, 50);
    RecordLook(session, page, look.number, {});
    Clear();
    Tick(2);
    EXPECT_THAT(Levels(), ElementsAre(0, 30, 0, 0));
    // Nothing is held now, so the 30 on stage is the look's own. Were it recorded as a value, the
    // look would scale it again, to 18.
    RecordLook(session, page, look.number, {.mode = RecordMode::State});
    Tick(2);
    EXPECT_THAT(Levels(), ElementsAre(0, 30, 0, 0)) << "what shows of the look itself is no new value";

    for (const auto& [mode, recorded] : {std::pair(RecordMode::BlockAll, std::vector<std::string>{"2:50", "3:20"}),
                                         {RecordMode::Live, {"1:0", "2:50", "3:20", "4:0"}}}) {
        Set(3, 20);
        Tick();
        RecordLook(session, page, look.number, {.mode = mode});
        Clear();
        EXPECT_EQ(Recorded(look), recorded) << "what shows of the look itself stays";
    }

    RecordLook(session, page, nextWholeNumber, {});
    EXPECT_EQ(page.GetItemCount(), 2);
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    EXPECT_EQ(page.GetItemCount(), 1);
}

TEST_F(RecordingTest, WhatRefersToAPaletteFollowsIt) {
    LookPageClass& page = *lookPagePool->CreateList("Groups");
    // Returns the handle as a value, ready to be put into a cue in place of a level.
    const auto record = [&](int number, int level) {
        Set(1, level);
        LookClass& look = *RecordLook(session, page, number, {});
        Clear();
        return static_cast<std::int32_t>(look.handle.value());
    };
    const std::int32_t palette = record(1000, 50);
    AddCue(list, 1000, {{Intensity(1), palette}});
    list.Go(nullptr);
    Pass(1s);
    EXPECT_EQ(Level(1), 50);
    record(1000, 80);
    Tick(2);
    EXPECT_EQ(Level(1), 80) << "also while the cue plays";
    // The palette is back at 50, but the light stays at 80 until the programmer is cleared.
    EXPECT_EQ(TakeBack(session, LastEdit::Recording), UndoResult::Done);
    Tick(2);
    EXPECT_EQ(Level(1), 80) << "no undo moves a light";
    Clear();
    Tick(2);
    EXPECT_EQ(Level(1), 50);
    record(1000, 80);
    Tick(2);
    // Two that refer to each other say nothing, and the cue goes on.
    LookClass& other = *page.FindOrCreateItem(2000);
    // The second look takes its value from the palette, and the palette is then recorded to take
    // its value from that look. The ring yields no level, so the cue must stay at its last 80.
    other.values.AddToRanges(Intensity(1).value(), std::uint32_t(palette));
    Set(1, 0);
    SetValue(Intensity(1), std::int32_t(other.handle.value()));
    RecordLook(session, page, 1000, {});
    Clear();
    Pass(1s);
    EXPECT_EQ(Level(1), 80);
}
