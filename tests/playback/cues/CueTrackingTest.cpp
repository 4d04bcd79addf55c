/*
 * Checks what a cue list holds at a cue once the values that earlier cues set are carried along.
 * StateAt() turns the state at a position into short texts, and the tests compare these after
 * adding, changing, removing and moving cues and after switching a cue to a block mode. A cue
 * edited directly has to be followed by SetChangedFlags() before its state is read again. The last
 * test drives the background build, which gives way when the tick waits for the show lock.
 */
#include "playback/RunningCues.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;

struct CueTrackingTest : RunningCuesTest {
    /// What the list says of the dimmers at a cue, as "fixture:percent", with a mark for the cues that set it: +
    /// rising,
    /// - falling, = unmoved, and the position of the cue that it comes from.
    std::vector<std::string> StateAt(int position) {
        std::vector<std::string> texts;
        const auto state = list.GetCueState(position);
        // A position without a cue gives "none", which keeps it apart from a cue whose state is
        // empty and gives no texts.
        if (!state) return {"none"};
        for (const TrackedValue& value : *state) {
            const char* const mark = value.direction == ValueFlag::Rising    ? "+"
                                     : value.direction == ValueFlag::Falling ? "-"
                                     : value.direction == ValueFlag::Unmoved ? "="
                                                                             : "";
            // Values count in thousandths of a percent and the division cuts off, so 50000 reads
            // as 50.
            texts.push_back(std::to_string(value.attribute.fixtureNumber()) + ":" + std::to_string(value.value / 1000) +
                            mark + "@" + std::to_string(value.source));
        }
        return texts;
    }
};
}  // namespace

TEST_F(CueTrackingTest, KeepsWhatLaterCuesDontSay) {
    AddCue(1000, {{1, 100}, {2, 0}});
    AddCue(2000, {{1, 50}, {3, 20}});
    AddCue(3000, {});
    AddCue(4000, {{1, 50}, {2, 10}});
    // Lamp 2 is set to 0, where it was already, hence "=" and not a fall.
    EXPECT_THAT(StateAt(0), ElementsAre("1:100+@0", "2:0=@0"));
    // Lamp 2 has no mark here because cue 1 doesn't set it: its 0 still comes from position 0.
    EXPECT_THAT(StateAt(1), ElementsAre("1:50-@1", "2:0@0", "3:20+@1"));
    EXPECT_THAT(StateAt(2), ElementsAre("1:50@1", "2:0@0", "3:20@1"));
    EXPECT_THAT(StateAt(3), ElementsAre("1:50=@3", "2:10+@3", "3:20@1"));
    EXPECT_THAT(StateAt(4), ElementsAre("none"));
    EXPECT_THAT(StateAt(-1), ElementsAre("none"));

    // The search starts after the given position: cue 2 is empty, so the next value for lamp 2 is
    // the 10 % at position 3.
    const auto next = list.GetTracking().FindNext(Intensity(2), 1);
    EXPECT_EQ(next->position, 3);
    EXPECT_EQ(next->value, 10000);
    EXPECT_FALSE(list.GetTracking().FindNext(Intensity(3), 2));
    EXPECT_EQ(list.GetValueBeforeCue(3, *attributePool->Find(Intensity(1))), 50000);
    EXPECT_EQ(list.GetValueBeforeCue(0, *attributePool->Find(Intensity(1))), 0) << "where the lamp rests";
    EXPECT_EQ(list.GetValueBeforeCue(1, *attributePool->Find(Intensity(2))), std::nullopt) << "the cue doesn't set it";
    EXPECT_TRUE(list.CueStateHasFixture(3, 1));
    EXPECT_FALSE(list.CueStateHasFixture(3, 0));
    EXPECT_TRUE(list.CueStateHasFixture(3, -1));
}

TEST_F(CueTrackingTest, FollowsEveryEditOfTheList) {
    CueClass& first = AddCue(1000, {{1, 10}});
    CueClass& last = AddCue(3000, {{2, 30}});
    EXPECT_THAT(StateAt(1), ElementsAre("1:10@0", "2:30+@1"));
    // The new cue goes between the two by its number, so the later one moves to position 2 and its
    // source has to move along.
    AddCue(2000, {{1, 20}});
    EXPECT_THAT(StateAt(2), ElementsAre("1:20@1", "2:30+@2"));
    // The new values replace the old ones, so lamp 1 is gone from the first cue. Lamp 2 now comes
    // from 40 %, which turns the later cue's 30 % from a rise into a fall.
    SetValues(first, {{Intensity(2), 40000}});
    EXPECT_THAT(StateAt(2), ElementsAre("1:20@1", "2:30-@2"));
    list.DeleteItemAt(1);
    EXPECT_THAT(StateAt(1), ElementsAre("2:30-@1"));
    // The cue is taken out but not deleted: its handle puts it back under number 4000, behind cue
    // 3000, so its 40 % now rises from 30 %.
    const Handle moved = list.RemoveItemAt(0);
    list.FindOrCreateItem(4000, moved);
    EXPECT_THAT(StateAt(1), ElementsAre("2:40+@1"));
    last.values.Clear();
    last.SetChangedFlags();
    EXPECT_THAT(StateAt(0), IsEmpty());
    EXPECT_THAT(StateAt(1), ElementsAre("2:40+@1"));
}

TEST_F(CueTrackingTest, BlockCuesKeepIntensitiesOut) {
    AddCue(1000, {{1, 100}, {2, 100}});
    CueClass& block = AddCue(2000, {{1, 60}});
    AddCue(3000, {});
    AddCue(4000, {{2, 70}, {3, 5}});
    block.recordMode = RecordMode::BlockList;
    block.SetChangedFlags();
    // The block cue sets lamp 2, which it doesn't name itself, to 0. The entry keeps position 0 as
    // its source, where the lamp was last set.
    EXPECT_THAT(StateAt(1), ElementsAre("1:60-@1", "2:0=@0"));
    EXPECT_THAT(StateAt(2), ElementsAre("1:60@1", "2:0@0"));
    EXPECT_THAT(StateAt(3), ElementsAre("1:60@1", "2:70+@3", "3:5+@3"));
    block.recordMode = RecordMode::BlockAll;
    block.SetChangedFlags();
    // BlockAll also lists lamps that no cue up to here has set; they have the source -1.
    EXPECT_THAT(StateAt(1), ElementsAre("1:60-@1", "2:0=@0", "3:0=@-1", "4:0=@-1"));
}

TEST_F(CueTrackingTest, MakesRoomForTheTick) {
    for (int number = 1; number <= 3; ++number) AddCue(number * 1000, {{1, number}});
    tickWaitingForShowLock = true;
    // While the tick waits, the build stops after one cue and returns true, as there is more to
    // do. The second call does the rest and still returns true; the third finds no work.
    EXPECT_TRUE(list.BuildStateDataInBackground());
    EXPECT_FALSE(list.GetItem(0)->isStateOutOfDate);
    EXPECT_TRUE(list.GetItem(1)->isStateOutOfDate) << "one cue at a time";
    tickWaitingForShowLock = false;
    EXPECT_TRUE(list.BuildStateDataInBackground());
    EXPECT_FALSE(list.BuildStateDataInBackground()) << "nothing left to do";
    EXPECT_THAT(StateAt(2), ElementsAre("1:3+@2"));
}
