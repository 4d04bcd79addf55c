/*
 * Records levels that are set by hand into cues, and checks which values, times and parts the cues
 * hold afterwards. A test sets lights, lets the output run where playback matters, records through
 * Into, and then reads the cue back or plays it and reads the levels. Into and Recorded(int) take
 * a cue's number, such as 2000, while GetItem and DeleteItemAt take its position in the list,
 * counted from 0. The tests share the list and the session, so what one step leaves held or stored
 * decides what the next one records.
 */
#include "RecordTest.h"
#include "values/IntensityCommands.h"

// Which values a recording stores, and what goes with them.

namespace {
using testing::ElementsAre;
using testing::IsEmpty;
using TakenValuesTest = RecordTest;

// A table with one fixture in it, to narrow a recording. A request keeps only a pointer to such a
// table, so the caller has to hold it in a variable until the recording is done.
RowTableClass Only(std::uint32_t fixture) {
    RowTableClass fixtures = RowTableClass::RangeList();
    fixtures.AddToRanges(Handle::Fixture(fixture).value());
    return fixtures;
}
}  // namespace

TEST_F(TakenValuesTest, EachWayTakesItsLights) {
    // While this is on, the list goes to what it records. Off, it stays in cue 1000, and light 2
    // is still held when the cases below are recorded.
    settings.recordReassert = false;
    AddCue(1000, {{3, 40}, {4, 20}}).Goto(0, 0);
    AddCue(9000, {});
    Pass(0s);
    fixturePool->GetFixture(4)->Select(liveBuffer);
    Set(2, 60);
    // This sets light 2 apart from light 1: it is still held, so the default request takes it, but
    // it is stored already, so a recording of changes leaves it out.
    ASSERT_TRUE(Into(9000, changes)) << "light 2 is held, and stored";
    const struct {
        RecordRequest request;
        std::vector<std::string> recorded;
    } cases[] = {
        {{}, {"1:80", "2:60"}},
        {{.from = RecordFrom::Changes}, {"1:80"}},
        {{.mode = RecordMode::Captured}, {"1:80", "2:60"}},
        {{.mode = RecordMode::Moving}, {"1:80", "2:60", "3:40", "4:20"}},
        {{.mode = RecordMode::Selected}, {"4:20"}},
        {{.mode = RecordMode::BlockAll}, {"1:80", "2:60", "3:40", "4:20"}},
        {{.mode = RecordMode::BlockList}, {"1:80", "2:60", "3:40", "4:20"}},
    };
    // Each case has to start alike. Light 1 is set anew to be a change again, and cue 2000, at
    // position 1 between 1000 and 9000, is deleted so that nothing of the last case remains.
    for (const auto& [request, recorded] : cases) {
        Set(1, 80);
        Tick();
        EXPECT_TRUE(Into(2000, request));
        EXPECT_EQ(Recorded(2000), recorded) << static_cast<int>(request.mode);
        list.DeleteItemAt(1);
        Tick();
    }
    // Light 2 is held at zero now. The look leaves it out, although BlockAll took each of the four
    // lights into a cue above.
    Set(2, 0);
    Tick();
    const LookPageClass& page = *lookPagePool->CreateList("Scenes");
    EXPECT_TRUE(Record(session, {.list = page.handle, .mode = RecordMode::BlockAll}));
    EXPECT_THAT(Recorded(*page.GetItem(0)), ElementsAre("1:80", "3:40", "4:20"))
        << "a look of all is one of what is lit";
}

TEST_F(TakenValuesTest, ChangesMergeReplaceOrLeave) {
    // Each call records into the same cue, so an expected list builds on what the calls before it
    // have left there.
    const auto recorded = [this](const RecordRequest& request) {
        EXPECT_TRUE(Into(1000, request));
        return Recorded(1000);
    };
    Set(1, 10);
    EXPECT_THAT(recorded(changes), ElementsAre("1:10"));
    Set(2, 20);
    EXPECT_THAT(recorded(changes), ElementsAre("1:10", "2:20"));
    Set(1, 0).state |= ValueFlag::Captured;
    EXPECT_THAT(recorded(changes), ElementsAre("2:20")) << "knocked out: the cue is to say nothing";
    Set(3, 30);
    Set(4, 40);
    // Light 3 is set too but isn't in the table. It stays an unstored change, which is why the
    // last recording finds it, and finds it alone: light 4 was stored by this one.
    const RowTableClass fourth = Only(4);
    RecordRequest ofFourth = changes;
    ofFourth.fixtures = &fourth;
    EXPECT_THAT(recorded(ofFourth), ElementsAre("2:20", "4:40"));
    EXPECT_THAT(recorded({.from = RecordFrom::Changes}), ElementsAre("3:30")) << "replaced";
}

// Cue 1000 already gives light 1 its 50 %, so a comparison with the stage would find no change and
// leave the 10 % in cue 2000. The command itself has to count.
TEST_F(TakenValuesTest, ALevelCountsThoughTheStageHadIt) {
    AddCue(1000, {{1, 50}}).Goto(0, 0);
    AddCue(2000, {{1, 10}});
    Pass(0s);
    SetIntensity(session, *fixturePool->GetFixture(1), 50000, LevelMode::Absolute);
    Tick(2);
    EXPECT_TRUE(Into(2000, changes));
    EXPECT_THAT(Recorded(2000), ElementsAre("1:50"));
}

TEST_F(TakenValuesTest, TheNextCueGoesOnToLookAsItDoes) {
    AddCue(1000, {{1, 50}, {2, 50}});
    AddCue(3000, {{2, 0}});
    for (const std::uint32_t fixture : {1, 2, 3}) Set(fixture, 90);
    // Cue 2000 goes in between the two others, and its 90 % would track on into cue 3000. That cue
    // therefore gets 1:50, which it had from cue 1000, and 3:0, as no cue before it used light 3.
    // Its own 2:0 stays.
    EXPECT_TRUE(Into(2000, {.from = RecordFrom::Changes, .merges = true, .keepsNext = true}));
    EXPECT_THAT(Recorded(3000), ElementsAre("1:50", "2:0", "3:0")) << "also what is new to the list ends";
    EXPECT_THAT(Recorded(2000), ElementsAre("1:90", "2:90", "3:90"));
}

TEST_F(TakenValuesTest, ValuesBringTimesAndPartsOfTheirOwn) {
    FadeClass& first = Set(1, 50);
    first.valueDelayMs = 500;
    first.valueTimeMs = 1500;
    Set(2, 60).timingPart = 3;
    EXPECT_TRUE(Into(1000));
    CueClass& cue = *list.GetItem(0);
    // Looks the time up through the part that the light has in the cue, so a time that is set on
    // the part shows here as well.
    const auto timing = [&](std::uint32_t fixture) {
        const AttributeClass& attribute = *attributePool->Find(Intensity(fixture));
        return cue.GetAttributeTiming(attribute, cue.GetPartId(attribute.handle), false);
    };
    EXPECT_EQ(timing(1).delay, 500);
    EXPECT_EQ(timing(1).time, 1500);
    ASSERT_EQ(cue.parts.size(), 2u);
    // The time is put on the part and not on light 2. The total becomes 4000, since light 1 is
    // done earlier, after 500 + 1500 = 2000 ms.
    cue.parts[1].groups[RunItemPartClass::Up].time = 4000;
    EXPECT_EQ(timing(2).time, 4000);
    EXPECT_EQ(cue.UpdateTotalTime(), 4000);
    Set(2, 60);
    EXPECT_TRUE(Into(1000, changes));
    EXPECT_EQ(timing(2).time, 4000) << "a new level is no new part";

    list.Release(0);
    Pass(0s);
    cue.Goto();
    Pass(1s);
    // After 1 s light 1 has faded for 500 of its 1500 ms, which is about 17 of 50 %. Light 2 has
    // done 1000 of 4000 ms, or 15 of 60 %. The ranges leave room for the timing of the passes.
    EXPECT_THAT(Level(1), testing::AllOf(testing::Ge(12), testing::Le(22))) << "half a second later, and slower";
    EXPECT_THAT(Level(2), testing::AllOf(testing::Ge(13), testing::Le(18)));
    cue.values.RemoveFromRanges(Intensity(2).value());
    cue.Recompute(true);
    EXPECT_EQ(cue.parts.size(), 1u) << "a part goes with its last fixture";
    // The order matters: part 3 makes a second part first, so that the recording with part 0 can
    // show that it is dropped again.
    for (const std::uint8_t part : {3, 0}) {
        Set(2, 60).timingPart = part;
        EXPECT_TRUE(Into(1000, {.from = RecordFrom::Changes}));
        EXPECT_EQ(cue.parts.size(), part == 0 ? 1u : 2u) << "a cue that is recorded anew keeps no parts";
    }
}

TEST_F(TakenValuesTest, NewValuesKeepTheTimesThatTheyHaveInTheCue) {
    CueClass& cue = AddCue(1000, {{1, 50}, {2, 50}});
    for (const std::uint32_t fixture : {1, 2}) {
        // The second cell is the time that a light set by hand takes over, as the 200 at the end
        // shows.
        cue.timingTable.AddToRanges(Intensity(fixture).value(), std::array<RowTableClass::Cell, 2>{100, 200});
    }
    list.Go(nullptr);
    Pass(1s);
    SetIntensity(session, *fixturePool->GetFixture(1), 80000, LevelMode::Absolute);
    attributePool->Find(Intensity(2))->AdjustValue(session, liveBuffer, {.steps = 5});
    EXPECT_TRUE(Into(1000, changes));
    EXPECT_THAT(Recorded(cue), ElementsAre("1:80", "2:55"));
    for (const std::uint32_t fixture : {1, 2}) {
        EXPECT_GE(cue.timingTable.FindInRanges(Intensity(fixture).value()), 0) << fixture;
    }
    // Cue 2000 stores light 3 only. Light 1 still has its value from cue 1000, and with it the
    // time of 200.
    Set(3, 40);
    EXPECT_TRUE(Into(2000, changes));
    EXPECT_EQ(Set(1, 30).valueTimeMs, 200) << "the next cue has it from there";
}

TEST_F(TakenValuesTest, NewValuesGetNoTimesThatTheyDontHaveInTheCue) {
    using Times = std::array<RowTableClass::Cell, 2>;
    // Light 1 gets no times here and light 2 gets 300, while cue 3000 has 200 for both. Cue 2000
    // holds neither light, so in it their values and times are those of cue 1000.
    AddCue(1000, {{1, 50}, {2, 50}}).timingTable.AddToRanges(Intensity(2).value(), Times{100, 300});
    CueClass& tracking = AddCue(2000, {{3, 50}});
    CueClass& timed = AddCue(3000, {{1, 80}, {2, 80}});
    for (const std::uint32_t fixture : {1, 2}) {
        timed.timingTable.AddToRanges(Intensity(fixture).value(), Times{100, 200});
    }
    for (CueClass* const cue : {&timed, &tracking}) {
        cue->Goto(0, 0);
        Pass(1s);
    }
    EXPECT_EQ(Set(1, 30).valueTimeMs, -1) << "after a jump from a cue that has some";
    EXPECT_EQ(Set(2, 30).valueTimeMs, 300) << "its value is from a cue that has others";
    Clear();
    timed.Goto(0, 0);
    Pass(1s);
    // No level is set after the Clear, so this recording has only the reset of the times to take
    // into cue 3000.
    attributePool->Find(Intensity(1))->SetManualTiming(session, {.timeMs = ManualTiming::reset});
    EXPECT_TRUE(Into(3000, changes));
    Clear();
    EXPECT_EQ(Set(1, 30).valueTimeMs, -1) << "after they were taken out";
}

TEST_F(TakenValuesTest, ProtectedValuesStayThoughTheyRepeatWhatTracksIn) {
    Set(1, 50);
    Set(2, 50);
    EXPECT_TRUE(Into(1000));
    Pass(0s);
    const auto select = [](std::uint32_t fixture) { fixturePool->GetFixture(fixture)->Select(liveBuffer); };
    select(1);
    ProtectValues(session, {intensityFamily, intensityId});
    select(2);
    // Both ways make cue 2000 store a level that it would get from cue 1000 anyway. They differ
    // when duplicates are removed: light 1 is protected and stays, light 2 goes.
    ForceDelta(session, {.families = intensityFamily});
    EXPECT_TRUE(Into(2000, {.from = RecordFrom::Changes}));
    EXPECT_THAT(Recorded(2000), ElementsAre("1:50", "2:50"));
    list.RemoveTrackedDuplicates(*list.GetItem(1));
    EXPECT_THAT(Recorded(2000), ElementsAre("1:50"));

    AddCue(3000, {{1, 70}});
    // Goes one cue on, records the stage into cue 9000 and tells whether that cue got any marks.
    // With recordReassert off the list stays where it is, so the second call goes from cue 2000 to
    // 3000, where light 1 has its own 70 %.
    const auto isProtectedAfterGo = [&] {
        list.Go(nullptr);
        Pass(2s);
        settings.recordReassert = false;
        EXPECT_TRUE(Into(9000));
        return !list.FindItemByNumber(9000)->markTable.IsEmpty();
    };
    list.GetItem(0)->Goto(0, 0);
    EXPECT_TRUE(isProtectedAfterGo());
    EXPECT_FALSE(isProtectedAfterGo()) << "the next cue has a value of its own";
}

TEST_F(TakenValuesTest, ABlockCueKeepsOutWhatIsMergedInBefore) {
    AddCue(1000, {{1, 10}});
    AddCue(2000, {{1, 20}});
    list.MakeBlockCues(list.GetItemHandle(1), {}, false);
    AddCue(3000, {{1, 30}}).Goto(0, 0);
    Pass(0s);
    Set(2, 50);
    Tick(2);
    // Light 2 is new in cue 1000 and would track on to the end of the list. The block at cue 2000
    // stops it, so cue 3000 still shows light 1 alone.
    EXPECT_TRUE(Into(1000, changes));
    Clear();
    Tick(3);
    EXPECT_THAT(Levels(), ElementsAre(30, 0, 0, 0));
}

TEST_F(TakenValuesTest, ABlackoutCueThatGetsALightKeepsOutTheOthers) {
    AddCue(1000, {{1, 10}});
    AddCue(2000, {}).recordMode = RecordMode::BlockList;  // of an older show
    Set(2, 50);
    // The merge adds light 2 and must leave the cue a block. Otherwise the 10 % of light 1 would
    // track in from cue 1000.
    EXPECT_TRUE(Into(2000, changes));
    Clear();
    list.GetItem(1)->Goto(0, 0);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(0, 50, 0, 0));
}
