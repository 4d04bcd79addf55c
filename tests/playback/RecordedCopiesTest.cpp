/*
 * Copies or moves what fixtures have recorded onto other fixtures, and checks cues, looks,
 * intensity orders, times and the running output. In a cue list the target must afterwards do what
 * its source does in every cue, so values of its own also have to go where the source records
 * none. Looks don't track, and a look without the source is left alone.
 */
#include "outputs/StreamingDevicesClass.h"
#include "playback/RecordedCopies.h"
#include "playback/RunningCues.h"

namespace {
struct RecordedCopiesTest : RunningCuesTest {
    using RunningCuesTest::Levels;
    // This overload would hide the inherited Levels, hence the using above it. It reads recorded
    // values in percent, with one entry per fixture, so it suits items that record intensities
    // alone.
    static std::map<std::uint32_t, int> Levels(const RunItemWithAttributesClass& item) {
        std::map<std::uint32_t, int> levels;
        item.values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row value) {
            levels[Handle(attribute).fixtureNumber()] = static_cast<int>(value[0]) / 1000;
        });
        return levels;
    }
    using Map = std::map<std::uint32_t, int>;
};
}  // namespace

TEST_F(RecordedCopiesTest, AFixtureTakesOverWhatAnotherOneDoes) {
    const CueClass& first = AddCue(1000, {{1, 50}, {2, 20}});
    const CueClass& second = AddCue(2000, {{2, 30}});
    LookClass& look = *lookPagePool->CreateList("Looks")->FindOrCreateItem(1000);
    look.values.AddToRanges(Intensity(1).value(), 70000);
    look.intensityOrder = {Handle::Fixture(1), Handle::Fixture(3)};
    fixturePool->GetFixture(1)->libraryType = Handle(0x1B000001);

    const auto copy = [](std::initializer_list<FixtureCopy> copies, bool moves) {
        CopyFixtureRecordedValues({copies.begin(), copies.size()}, moves);
    };
    // A pair names the source first, then the target.
    copy({{1, 9}}, false);
    EXPECT_EQ(fixturePool->GetFixture(9)->libraryType, Handle(0x1B000001)) << "it was missing";
    EXPECT_EQ(Levels(first), (Map{{1, 50}, {2, 20}, {9, 50}}));
    EXPECT_EQ(Levels(look), (Map{{1, 70}, {9, 70}}));
    copy({{1, 2}}, true);
    EXPECT_EQ(Levels(first), (Map{{2, 50}, {9, 50}}));
    // Fixture 1 had nothing in cue 2, so the 30 of fixture 2 is removed there and the 50 from cue
    // 1 tracks through.
    EXPECT_EQ(Levels(second), Map()) << "there it goes on with the first cue, as its source did";
    // The copy had put 9 at the end of the order; the move then gives 2 the place that 1 had.
    EXPECT_THAT(look.intensityOrder, testing::ElementsAre(Handle::Fixture(2), Handle::Fixture(3), Handle::Fixture(9)));
    // A source that doesn't exist has nothing to give, so its target isn't created either.
    copy({{77, 5}}, true);
    EXPECT_EQ(fixturePool->GetFixture(5), nullptr);
    EXPECT_TRUE(list.CueStateHasFixture(9, -1)) << "the list knows";
    EXPECT_FALSE(list.CueStateHasFixture(1, -1));
}

TEST_F(RecordedCopiesTest, ACopiedFixtureDoesTheSameInEveryCueFromNowOn) {
    const Handle pan = Handle::Attribute(panId, 1);  // recorded when the fixture had another type
    AddCue(list, 1000, {{Intensity(1), full}, {pan, 30000}, {Intensity(2), 20000}});
    AddCue(2000, {{2, 80}});
    AddCue(3000, {{3, 50}});
    AddCue(4000, {{1, 10}, {2, 70}});
    CueClass& last = AddCue(5000, {{2, 90}});
    last.timingTable.AddToRanges(Intensity(2).value(), std::array{100U, 200U});
    LookClass& ofTarget = *lookPagePool->CreateList("Looks")->FindOrCreateItem(1000);
    ofTarget.values.AddToRanges(Intensity(2).value(), 70000);
    list.GetItem(1)->Goto();
    Pass(1s);
    ASSERT_EQ(Levels(), (std::vector{100, 80, 0, 0}));

    CopyFixtureRecordedValues(std::array{FixtureCopy{1, 2}, FixtureCopy{1, 4}}, false);
    Pass(5s);
    // Cue 2 is still running: its own 80 for fixture 2 is gone, and the full level of fixture 1
    // from cue 1 now holds for all three.
    EXPECT_EQ(Levels(), (std::vector{100, 100, 0, 100}));
    EXPECT_EQ(Levels(ofTarget), (Map{{2, 70}})) << "its source has no part in that look";
    // Cue 5 records nothing for the source, so the target loses its times there along with its 90.
    EXPECT_TRUE(last.timingTable.IsEmpty());
    for (int position = 0; position < list.GetItemCount(); ++position) {
        const CueState state = *list.GetCueState(position);
        EXPECT_EQ(FindTracked(state, Handle::Attribute(panId, 2))->value, 30000) << position;
        EXPECT_EQ(FindTracked(state, Intensity(2))->value, FindTracked(state, Intensity(1))->value) << position;
    }
    // These are cues 3 to 5. The last two look alike because cue 5 has no values left and cue 4
    // tracks through.
    for (const std::vector<int>& levels : {std::vector{100, 100, 50, 100}, {10, 10, 50, 10}, {10, 10, 50, 10}}) {
        list.Go(&session);
        Pass(1s);
        EXPECT_EQ(Levels(), levels);
    }
}

// Sources have to be read as they were before the first pair is applied. In the first case
// fixtures 3, 4 and 5 get 20, 30 and 40; pair by pair, the 20 would run through to 5. The third
// case is a swap. In the last one, a copy, targets 2 and 3 give up their old places in the order
// and follow at its end.
TEST_F(RecordedCopiesTest, ListsThatOverlapLoseNothing) {
    const struct {
        std::vector<FixtureCopy> copies;
        bool moves;
        Map levels;
        std::vector<std::uint32_t> order;
    } cases[] = {
        {{{2, 3}, {3, 4}, {4, 5}}, true, {{1, 10}, {3, 20}, {4, 30}, {5, 40}}, {5, 4, 3, 1}},
        {{{4, 3}, {3, 2}}, true, {{1, 10}, {2, 30}, {3, 40}}, {3, 2, 1}},
        {{{1, 2}, {2, 1}}, true, {{1, 20}, {2, 10}, {3, 30}, {4, 40}}, {4, 3, 1, 2}},
        {{{1, 2}, {2, 3}}, false, {{1, 10}, {2, 10}, {3, 20}, {4, 40}}, {4, 1, 2, 3}},
    };
    for (const auto& [copies, moves, levels, order] : cases) {
        CueClass& cue = AddCue(1000, {{1, 10}, {2, 20}, {3, 30}, {4, 40}});
        // The cue number is the same in every round, so the order and times of the round before
        // are cleared first.
        cue.intensityOrder.clear();
        for (const std::uint32_t number : {4, 3, 2, 1}) cue.intensityOrder.push_back(Handle::Fixture(number));
        const std::uint32_t times[] = {100, 200};
        cue.timingTable.Clear();
        // Just the first source gets times, and they must turn up at the first target even if that
        // is itself a source.
        cue.timingTable.AddToRanges(Intensity(copies[0].source).value(), times);
        CopyFixtureRecordedValues(copies, moves);
        EXPECT_EQ(Levels(cue), levels);
        std::vector<std::uint32_t> numbers;
        for (const Handle fixture : cue.intensityOrder) numbers.push_back(fixture.fixtureNumber());
        EXPECT_EQ(numbers, order);
        EXPECT_GE(cue.timingTable.FindInRanges(Intensity(copies[0].target).value()), 0) << "with its times";
    }
}
