/*
 * Plays cue lists against a clock that the tests move on themselves and checks which light reaches
 * the stage. A test builds cues, starts, halts or releases lists, lets time go by with Pass or
 * Tick, and then compares the levels of the first four dimmers, the position of the list or its
 * last message. Levels are read in percent, while attribute values and masters are set in
 * thousandths of a percent and cue numbers in thousandths, so 60000 is 60 percent and cue 1500 is
 * shown as 1.5. Hooks such as runStoredMacro and sendShowControl are replaced by lambdas without
 * captures, which reach the test's data through static variables or by a list's name.
 */
#include <random>
#include <ranges>

#include "outputs/CueSync.h"
#include "playback/PlaybackLinks.h"
#include "playback/RunningCues.h"
#include "playback/looks/LookPageClass.h"

namespace {
using testing::AllOf;
using testing::ElementsAre;
using testing::Ge;
using testing::Le;

struct CueListPlaybackTest : RunningCuesTest {
    // Reads the levels only after the given time, so a time shorter than the cue's fade shows the
    // stage in mid-fade.
    std::vector<int> Go(std::chrono::milliseconds time = 1s) {
        list.Go(nullptr);
        Pass(time);
        return Levels();
    }
    /// The positions at which the list stands after each of its steps.
    std::vector<int> Steps(int count) {
        // The starting position counts as the first entry, so a call with count 5 waits for four
        // changes.
        std::vector<int> positions = {list.GetCurrentIndex()};
        // The limit of 4000 ticks ends the wait when a list stands still. The result is then
        // shorter than count, which a test can use to prove that nothing more happened.
        for (int i = 0; i < 4000 && std::ssize(positions) < count; ++i) {
            Tick();
            // Positions are compared once a tick, so a cue that is entered and left within the
            // same tick doesn't appear, nor does a cue that is followed by itself.
            if (list.GetCurrentIndex() != positions.back()) positions.push_back(list.GetCurrentIndex());
        }
        return positions;
    }
    /// A second list, whose cue takes the first dimmer to a level in percent.
    CueListClass& AddList(const QString& name, int level) {
        CueListClass& other = *cueListPool->CreateList(name);
        AddCue(other, 1000, {{Intensity(1), level * 1000}});
        return other;
    }
};

// Allows for the tick at which a fade happens to be read: About(25) accepts 21 to 29.
auto About(int percent) { return AllOf(Ge(percent - 4), Le(percent + 4)); }
}  // namespace

TEST_F(CueListPlaybackTest, RunsFromCueToCue) {
    AddCue(1000, {{1, 100}, {2, 50}});
    AddCue(1500, {{2, 0}, {3, 30}}).label = "Dawn";
    EXPECT_EQ(list.run.status.state, CueListStatus::State::Released);
    // The first Go on a released list plays the cue at index 0 instead of moving on to index 1.
    EXPECT_THAT(Go(), ElementsAre(100, 50, 0, 0)) << "a released list begins where it stands";
    EXPECT_EQ(LastMessage(), "Go Main to 1 (assert cue list)");
    EXPECT_EQ(list.run.status.state, CueListStatus::State::Stopped);

    // The second cue is about half done: dimmer 2 on its way from 50 to 0 is near 25, dimmer 3 on
    // its way from 0 to 30 is near 15. Dimmer 1 isn't in this cue and keeps the 100 of the cue
    // before.
    EXPECT_THAT(Go(450ms), ElementsAre(100, About(25), About(15), 0));
    EXPECT_EQ(LastMessage(), "Go Main to 1.5 Dawn");
    EXPECT_EQ(list.run.status.state, CueListStatus::State::Running);
    Pass(600ms);
    EXPECT_THAT(Levels(), ElementsAre(100, 0, 30, 0));
    EXPECT_THAT(Go(), ElementsAre(100, 0, 30, 0)) << "the last cue stays";
    EXPECT_EQ(list.GetCurrentIndex(), 1);

    // The same key halts a list whose cue is running and goes back when the cue is complete. Here
    // the cue has ended, so it goes back.
    list.HaltOrBack();
    EXPECT_EQ(LastMessage(), "Back to Cue 1, Main");
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(100, 50, 0, 0));
    list.Release();
    EXPECT_EQ(LastMessage(), "Released Main at 1");
    Pass(2s);
    EXPECT_THAT(Levels(), ElementsAre(0, 0, 0, 0));
    // A level of 0 alone could also come from a fade that still exists. The empty chain shows that
    // the attribute was really given up.
    EXPECT_EQ(attributePool->Find(Intensity(1))->firstFade, nullptr) << "nothing is left behind";
}

// A cue stores only what it changes, so its look depends on the cues before it. The last look
// takes 20 from the third cue, the 0 of dimmer 2 from the second and the rest from the fourth. A
// jump has to arrive at the same sum as playing each cue in turn.
TEST_F(CueListPlaybackTest, LooksTheSameWhicheverWayACueIsReached) {
    AddCue(1000, {{1, 100}, {2, 50}});
    AddCue(2000, {{2, 0}, {3, 30}});
    AddCue(3000, {{1, 20}});
    AddCue(4000, {{4, 70}, {3, 0}});
    for (int i = 0; i < 4; ++i) Go();
    const std::vector<int> end = Levels();
    EXPECT_THAT(end, ElementsAre(20, 0, 0, 70));
    EXPECT_TRUE(list.GetItem(1)->Goto(0, 0));
    Pass(0s);
    // Going backwards has to undo later cues: dimmer 1 returns from 20 to 100, dimmer 3 gets its
    // 30 again, and dimmer 4, which first appears in the fourth cue, goes out.
    EXPECT_THAT(Levels(), ElementsAre(100, 0, 30, 0)) << "back to the second cue";
    EXPECT_TRUE(list.GetItem(3)->Goto(0, 0));
    Pass(0s);
    EXPECT_EQ(Levels(), end);
    list.Release(0);
    Pass(0s);
    // The release has taken all light away, so Go at the last cue must collect the values of the
    // earlier cues as well.
    list.SetCurrentIndex(3);
    EXPECT_EQ(Go(), end) << "from a dark stage";
}

TEST_F(CueListPlaybackTest, HaltsAndGoesOn) {
    AddCue(1000, {{1, 100}});
    Go(500ms);
    list.HaltOrBack();
    EXPECT_EQ(LastMessage(), "Halted at Cue 1, Main");
    const int halted = Level(1);
    EXPECT_THAT(halted, About(54));
    Pass(5s);
    EXPECT_EQ(Level(1), halted);
    EXPECT_EQ(list.run.status.state, CueListStatus::State::Halted);
    list.Go(nullptr);
    // Two ticks are long enough to reveal a jump to where the fade would be had it run on during
    // the five seconds of the halt.
    Tick(2);
    EXPECT_THAT(Level(1), About(halted + 4)) << "without a jump";
    Pass(500ms);
    EXPECT_EQ(Level(1), 100);
    // Go on a halted list completes the halted cue and doesn't move to the next.
    EXPECT_EQ(list.GetCurrentIndex(), 0);
}

TEST_F(CueListPlaybackTest, GivesTheStageBackWhileItIsHalted) {
    AddCue(1000, {{1, 100}, {2, 50}});
    AddCue(2000, {{2, 0}, {3, 30}});
    Go();
    Go(500ms);
    // At this moment dimmer 2 is fading from 50 to 0 and dimmer 3 from 0 to 30, and both are held.
    // The release has to take hold of the two as well as of dimmer 1, which is at rest.
    list.HaltOrBack();
    Tick();
    list.Release(1000);
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(0, 0, 0, 0)) << "also what was on its way out already";
    EXPECT_FALSE(list.run.releaseFade);
    // The release left the list at its second cue, so Go shows that cue's full look, with the 100
    // that comes from the first.
    EXPECT_THAT(Go(), ElementsAre(100, 0, 30, 0));
}

TEST_F(CueListPlaybackTest, PauseHoldsTheLightsThatGoOutToo) {
    using enum CueListData::ChaseFlag;
    // Going back takes a second here, so that half a second later dimmer 2 is still on its way out
    // when the pause comes.
    settings.defaultBackTimeMs = 1000;
    AddCue(1000, {{1, 100}});
    AddCue(2000, {{2, 100}});
    // Halts whatever is running, waits and expects no movement. The bounds of 20 and 80 make sure
    // that dimmer 2 was caught in mid-fade, as holding a light that is already at 0 or 100 would
    // prove nothing.
    const auto pause = [this] {
        list.HaltOrBack();
        Tick();
        const std::vector<int> held = Levels();
        Pass(2s);
        EXPECT_EQ(Levels(), held);
        EXPECT_THAT(held[1], testing::AllOf(testing::Gt(20), testing::Lt(80)));
    };
    for (const bool isReleased : {false, true}) {
        Go();
        Go();
        list.HaltOrBack();
        Pass(500ms);
        pause();
        // Both ways out of the pause must lead on from the held levels: Go finishes the way back
        // to the first cue, Release takes that cue's light out, too.
        isReleased ? list.Release(1000) : list.Go(nullptr);
        EXPECT_LE(FindGreatestStep(1s), 5);
        EXPECT_THAT(Levels(), ElementsAre(isReleased ? 0 : 100, 0, 0, 0));
        list.Release(0);
        Pass(0s);
    }
    list.chaseFlags = OrdinaryList | Chase | ChaseSolo | ChaseForward;
    // 12000 gives steps of 60000000 / 12000 = 5000 ms. Started at the second cue, the chase is two
    // seconds into its next step after seven, while dimmer 2 is going out.
    list.rate = 12000;
    list.SetCurrentIndex(1);
    list.Go(nullptr);
    Pass(7s);
    pause();
}

TEST_F(CueListPlaybackTest, BackThatIsHaltedAtOnceLeavesTheLightWhereItIs) {
    AddCue(1000, {{1, 100}});
    AddCue(2000, {{2, 100}});
    Go();
    list.Go(nullptr);
    Pass(500ms);
    // The first press halts the second cue, the next one goes back and the last one halts that at
    // once. No time passes between them, so dimmer 2 has to stay near the middle.
    for (int press = 0; press < 3; ++press) list.HaltOrBack();
    EXPECT_LE(FindGreatestStep(1s), 3);
    EXPECT_GT(Level(2), 40);
}

TEST_F(CueListPlaybackTest, LightOnItsWayOutGoesOnWhenItIsReleasedAgain) {
    AddCue(1000, {{1, 100}});
    Go();
    list.Release(1000);
    Pass(500ms);
    // The second release asks for the same second again but must not start the fade anew: the
    // light is gone 1000 ms after the first release, not after 1500.
    list.Release(1000);
    Pass(500ms);
    EXPECT_EQ(Level(1), 0);
    Go();
    list.Release(5000);
    Pass(500ms);
    // The shorter time wins: the light is out 1000 ms after the first release instead of 5000.
    list.Release(500);
    Pass(500ms);
    EXPECT_EQ(Level(1), 0) << "unless it is to be gone sooner";
}

TEST_F(CueListPlaybackTest, TakesOverFromTheProgrammerWithoutAJump) {
    AddCue(1000, {{1, 50}, {2, 50}});
    AddCue(2000, {{1, 0}});
    Go();
    AttributeClass& intensity = *attributePool->Find(Intensity(1));
    // Puts a held manual value of 100 over the 50 of the cue, so that the lamp stands higher than
    // the list itself would have it.
    const auto hold = [&] {
        FadeClass& manual = intensity.FindOrCreateFade(liveBuffer, manualSource);
        manual.Start({.item = manualSource, .endValue = full});
        manual.state |= ValueFlag::Held;
        Pass(0s);
        EXPECT_EQ(Level(1), 100);
    };
    hold();
    intensity.ReleaseManualValue(liveBuffer, 0, 0, true);
    // The manual value and the list go in the same moment. The fade has to start from the visible
    // 100. Starting from the list's own 50 would show as a drop in the first ticks.
    list.Release(1000);
    Tick(2);
    EXPECT_THAT(Level(1), About(96)) << "what the programmer uncovers fades, too";
    Pass(1s);

    Go();
    hold();
    list.Go(nullptr);
    Tick(2);
    EXPECT_THAT(Level(1), About(96)) << "the cue leads on from where the lamp is";
    Pass(1s);
    EXPECT_EQ(Level(1), 0);
}

TEST_F(CueListPlaybackTest, LightGoesOutWithoutAStepWhateverIsReleasedMeanwhile) {
    AddCue(1000, {{1, 100}});
    CueListClass& other = AddList("Other", 60);
    Go();
    other.Go(nullptr);
    Pass(1s);
    other.Release(1000);
    // The light is now at about 92, on its way from 60 back to the 100 of the first list. That
    // goal vanishes when the first list is released as well, so the running fade must follow it
    // down to 0.
    Pass(800ms);
    list.Release(1000);
    EXPECT_LE(FindGreatestStep(1s), 4) << "what it was to go back to goes, too";
    EXPECT_EQ(Level(1), 0);

    Go();
    FadeClass& manual = attributePool->Find(Intensity(1))->FindOrCreateFade(liveBuffer, manualSource);
    manual.Start({.item = manualSource, .endValue = 60000});
    manual.state |= ValueFlag::Held;
    Pass(0s);
    list.Release(1000);
    manual.Release(1000, 0, manualSource, true);
    EXPECT_LE(FindGreatestStep(1s), 4) << "both at once";
    EXPECT_EQ(Level(1), 0);
}

TEST_F(CueListPlaybackTest, AnUnfinishedFadeGoesOnUntilTheNextCueBegins) {
    AddCue(1000, {{1, 100}});
    CueClass& later = AddCue(2000, {{1, 20}});
    // Changing the delay keeps the second cue waiting for two seconds, longer than the first cue
    // needs to finish its fade.
    later.parts.front().groups[RunItemPartClass::Up].delay = 2000;
    for (const bool isGoto : {false, true}) {
        list.GetItem(0)->Goto();
        Pass(300ms);
        // The conditional operator needs one type for both branches, hence the cast of the result
        // of Goto to void.
        isGoto ? void(later.Goto()) : list.Go(nullptr);
        Pass(1s);
        // The first cue was only 300 ms old when the second one was called. It still reaches 100,
        // because the second leaves the light alone during its delay.
        EXPECT_EQ(Level(1), 100) << isGoto;
        Pass(3s);
        EXPECT_EQ(Level(1), 20);
        list.Release(0);
        Tick(3);
    }
}

TEST_F(CueListPlaybackTest, ACueThatComesWhileTheOneBeforeWaitsLeadsOnFromTheMemorysLight) {
    LookClass& memory = *lookPagePool->CreateList("Stage")->FindOrCreateItem(1000);
    memory.values.AddToRanges(Intensity(1).value(), 100000);
    memory.SetType(LookType::Additive);
    memory.FadeLevel(90000, 0);
    Pass(0ms);
    CueClass& waiting = AddCue(1000, {{1, 50}});
    waiting.parts.front().groups[RunItemPartClass::Up].delay = 1500;
    // The second cue follows after 1000 ms, half a second before the first would begin to fade.
    // The first therefore never touches the light, and the second has to start from what the
    // memory gives at that time, about 45 on its way from 90 to 0.
    waiting.followTime = 1000;
    AddCue(2000, {{1, 60}});
    memory.FadeLevel(0, 2000);
    list.Go(nullptr);
    EXPECT_LE(FindGreatestStep(3s), 3);
    EXPECT_EQ(Level(1), 60);
}

TEST_F(CueListPlaybackTest, HaltsACueThatIsStartedTwiceAtOnce) {
    CueClass& cue = AddCue(1000, {{1, 100}});
    EXPECT_TRUE(cue.Goto());
    // The second call comes before any time has passed. It reports false and halts the cue instead
    // of starting it over.
    EXPECT_FALSE(cue.Goto());
    EXPECT_TRUE(list.IsHalted());
}

TEST_F(CueListPlaybackTest, SharesTheStageWithOtherLists) {
    AddCue(1000, {{1, 60}});
    CueListClass& other = AddList("Other", 40);
    // Releases and restarts both lists in the given order without fades, so that the second one is
    // the latest and nothing of an earlier call decides the result.
    const auto play = [&](CueListClass& first, CueListClass& second) {
        for (CueListClass* started : {&first, &second}) {
            started->Release(0);
            Pass(0s);
            started->GetItem(0)->Goto(0, 0);
            Pass(0s);
        }
        return Level(1);
    };
    EXPECT_EQ(play(list, other), 40) << "the latest takes precedence";
    EXPECT_EQ(play(other, list), 60);
    list.htp = other.htp = true;
    EXPECT_EQ(play(list, other), 60) << "the highest takes precedence";
    other.FadeMaster(Handle(), 100000, 0);
    // The list at 60 counts as 30 under a master of 50 percent, less than the 40 of the other
    // list.
    list.FadeMaster(Handle(), 50000, 0);
    Pass(0s);
    EXPECT_EQ(Level(1), 40) << "masters count";
    list.htp = other.htp = false;
    list.FadeMaster(Handle(), 100000, 0);
    other.priority = 60;
    EXPECT_EQ(play(other, list), 40) << "a better priority goes before the latest";
    other.Release(1000);
    Pass(500ms);
    // Halfway from the 40 of the released list to the 60 below it.
    EXPECT_THAT(Level(1), About(51)) << "on the way back to what the other list gives";
    Pass(500ms);
    EXPECT_EQ(Level(1), 60);
    cueListPool->DeleteList(list.handle);
    Pass(0s);
    EXPECT_EQ(Level(1), 0) << "a list that is deleted leaves no light behind";
}

/// Fades are used again, so that each attribute has those of its lists in an order of its own.
TEST_F(CueListPlaybackTest, OfListsThatStartInTheSameMomentTheLastOneHasAllLights) {
    // Static, as the lambdas below have no captures and can use only variables of static duration.
    static std::vector<CueListClass*> lists;
    lists = {&list, cueListPool->CreateList("Second"), cueListPool->CreateList("Third")};
    for (int i = 0; i < std::ssize(lists); ++i) {
        Values values;
        // The lists give 20, 40 and 60 percent on all four dimmers, so the level tells which list
        // is on top.
        for (std::uint32_t fixture = 1; fixture <= 4; ++fixture) values[Intensity(fixture)] = 20000 * (i + 1);
        AddCue(*lists[std::size_t(i)], 1000, values).cueMacro.message = "next";
    }
    static std::vector<std::size_t> order;
    static std::size_t started;
    // The counter is raised before Goto is called, since the action of the started cue comes back
    // here for the next list.
    static const auto startNext = [] { lists[order[started++]]->GetItem(0)->Goto(0, 0); };
    runStoredMacro = [](const StoredMacroClass&, Handle) {
        if (started < order.size()) startNext();
    };
    // The fixed seed gives the same rounds in every run, so a round that fails can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 50; ++round) {
        order = {0, 1, 2};
        std::ranges::shuffle(order, random);
        // At 0 the chain of actions starts all three lists. At order.size() the macro finds
        // nothing left to start, and the loop below starts them one by one.
        started = random() % 2 == 0 ? 0 : order.size();  // each by the action of the one before, or all by their keys
        if (started == 0) {
            startNext();
        } else {
            for (const std::size_t next : order) lists[next]->GetItem(0)->Goto(0, 0);
        }
        Pass(0s);
        const auto isLevelOf = [](std::size_t place) { return testing::Each(20 * int(place + 1)); };
        ASSERT_THAT(Levels(), isLevelOf(order[2])) << round;
        // Once the top list is gone, the one started just before it must show, not whichever
        // happens to have its fade next in the attribute.
        lists[order[2]]->Release(1000);
        Pass(1s);
        ASSERT_THAT(Levels(), isLevelOf(order[1])) << "released, in round " << round;
        for (const std::size_t other : {order[0], order[1]}) {
            // Leaves some lists running at random, so that the next round begins with fades old
            // and new in changing order.
            if (random() % 2 == 0) lists[other]->Release(0);
        }
        Pass(0s);
    }
    runStoredMacro = [](const StoredMacroClass&, Handle) {};
}

TEST_F(CueListPlaybackTest, ACueThatWaitsLeavesTheLightToAnotherListThatStartsInTheSameMoment) {
    AddCue(1000, {{1, 30}, {2, 30}});
    // Dimmer 3 is new in this cue, so the list has no earlier light there, while dimmers 1 and 2
    // still carry its 30. The wait must make no difference between them.
    AddCue(2000, {{1, 60}, {2, 60}, {3, 60}}).parts.front().groups[RunItemPartClass::Up].delay = 2500;
    CueListClass& other = *cueListPool->CreateList("Other");
    AddCue(other, 1000, {{Intensity(1), 90000}, {Intensity(2), 90000}, {Intensity(3), 90000}});
    list.Go(nullptr);
    Pass(1s);
    other.Go(nullptr);
    // The list is started last and would take precedence, but its delay of 2500 ms leaves the 90
    // of the other list on stage after two seconds. After four, delay and fade are over and the 60
    // shows.
    list.Go(nullptr);
    Pass(2s);
    EXPECT_THAT(Levels(), ElementsAre(90, 90, 90, 0));
    Pass(2s);
    EXPECT_THAT(Levels(), ElementsAre(60, 60, 60, 0));
}

TEST_F(CueListPlaybackTest, ReleasesSomeFixturesAndAtOnceWhatNobodySees) {
    AddCue(1000, {{1, 60}, {2, 80}, {3, 100}});
    Go(5s);
    CueListClass& other = AddList("Other", 40);
    other.GetItem(0)->Goto(0, 0);
    Pass(0s);
    RowTableClass fixtures = RowTableClass::RangeList();
    // Dimmer 1 is covered by the other list, dimmer 2 is visible, and dimmer 3 is left out of the
    // table and has to stay.
    for (const std::uint32_t number : {1, 2}) fixtures.AddToRanges(Handle::Fixture(number).value());
    list.Release(1000, false, {&fixtures});
    // The other list hides this value, so there is nothing to fade and it goes at once in spite of
    // the release time.
    EXPECT_EQ(attributePool->Find(Intensity(1))->FindFade(liveBuffer, list.handle), nullptr);
    Pass(500ms);
    EXPECT_THAT(Levels(), ElementsAre(40, About(40), 100, 0));
    Pass(1s);
    EXPECT_THAT(Levels(), ElementsAre(40, 0, 100, 0));
    // The list still holds dimmer 3, so releasing a part of its fixtures doesn't count as
    // releasing the list.
    EXPECT_FALSE(list.run.isReleased);
}

TEST_F(CueListPlaybackTest, OfManyListsThatGoOutTogetherOnlyAFewFadeUnseen) {
    std::vector<CueListClass*> lists;
    for (int level = 40; level < 80; ++level) lists.push_back(&AddList(QString("Song %1").arg(level), level));
    // Started from 79 down to 40, so that the list with 40 is the latest and on top, followed by
    // the one with 41.
    for (CueListClass* song : std::views::reverse(lists)) {
        song->releaseTimeMs = 1000;
        song->Go(nullptr);
        Pass(1s);
    }
    lists[1]->releaseTimeMs = 3000;
    for (CueListClass* song : lists) song->Release();
    // Forty lists fade the same attribute. Those deeper down that can't be seen have to go at once
    // instead of all being computed until their second is over.
    EXPECT_LE(attributePool->Find(Intensity(1))->fadeCount, 6) << "many would hold up all light";
    Pass(500ms);
    // The slow list has gone from 41 to about 34 after 500 of its 3000 ms. The top list is halfway
    // from 40 to that, near 37. After 1500 ms the slow list alone is left, at about 20.
    EXPECT_THAT(Levels()[0], About(37)) << "on the way to the one that goes out more slowly";
    Pass(1s);
    EXPECT_THAT(Levels()[0], About(20));
}

TEST_F(CueListPlaybackTest, CuesFollowByThemselves) {
    AddCue(1000, {{1, 100}}).followTime = 2000;
    // A follow time of -2 waits for the end of the cue, while 0 lets the next cue come at once.
    AddCue(2000, {{1, 50}}).followTime = -2;
    AddCue(3000, {{1, 20}}).followTime = 0;
    AddCue(4000, {{1, 10}});
    // The list runs at 200 percent, which halves the follow time of 2000 ms.
    list.cueListRatePercent = 200000;
    list.Go(nullptr);
    Pass(900ms);
    EXPECT_EQ(list.GetCurrentIndex(), 0) << "twice as fast, the second cue comes after a second";
    Pass(100ms);
    EXPECT_EQ(list.GetCurrentIndex(), 1);
    Pass(300ms);
    EXPECT_EQ(list.GetCurrentIndex(), 1);
    Pass(300ms);
    EXPECT_EQ(list.GetCurrentIndex(), 3) << "after the end of the second cue, and at once after the third";
    Pass(500ms);
    EXPECT_EQ(Level(1), 10);
    // The last cue has no follow time, so no timer may be left running.
    EXPECT_FALSE(list.run.followTimer);
}

TEST_F(CueListPlaybackTest, WhatACuesActionDidToItsListStays) {
    runStoredMacro = [](const StoredMacroClass& macro, Handle) {
        CueListClass& list = *cueListPool->FindListByName("Main");
        if (macro.message == "Release") list.Release();
        if (macro.message == "Halt") list.Halt();
        if (macro.message == "Go") list.Go(nullptr);
        if (macro.message == "Goto") list.GetItem(0)->Goto();
    };
    for (int number = 1; number <= 4; ++number) AddCue(number * 1000, {{1, number * 10}});
    // The second cue leads on after half a second unless its action has done something else to the
    // list, which must then cancel this timer.
    list.GetItem(1)->followTime = 500;
    CueListClass& follower = AddList("Follower", 30);
    // The follower has the same cue numbers as its leader, so both stand at the same index when
    // they agree.
    for (int number = 2; number <= 4; ++number) AddCue(follower, number * 1000, {{Intensity(2), number * 1000}});
    list.cueListSyncHandle = static_cast<std::int32_t>(CueListSync::LeadsHere);
    follower.cueListSyncHandle = static_cast<std::int32_t>(list.handle.value());
    const struct {
        QString action;
        int index;
        bool isReleased;
    } cases[] = {{"", 2, false}, {"Release", 1, true}, {"Halt", 1, false}, {"Go", 2, false}, {"Goto", 0, false}};
    for (const auto& [action, index, isReleased] : cases) {
        for (const bool isByGo : {true, false}) {
            list.GetItem(1)->cueMacro.message = action;
            list.GetItem(0)->Goto();
            Pass(1s);
            isByGo ? list.Go(nullptr) : void(list.GetItem(1)->Goto());
            Pass(2s);
            EXPECT_EQ(list.GetCurrentIndex(), index) << action.toStdString() << isByGo;
            EXPECT_EQ(list.run.isReleased, isReleased) << action.toStdString() << isByGo;
            EXPECT_EQ(follower.GetCurrentIndex(), index) << action.toStdString() << isByGo;
        }
    }
    runStoredMacro = [](const StoredMacroClass&, Handle) {};
}

TEST_F(CueListPlaybackTest, CuesMayTakeForEver) {
    CueClass& cue = AddCue(1000, {{1, 100}});
    AddCue(2000, {{1, 50}});
    // The two numbers add up to more than 32 bits can hold. The cue must still count as running,
    // or its follow time of -2 would bring the next cue at once.
    cue.parts[0].groups[RunItemPartClass::Up] = {100, std::numeric_limits<std::int32_t>::max()};
    cue.followTime = -2;
    cue.UpdateTotalTime();
    list.Go(nullptr);
    Pass(1s);
    EXPECT_EQ(list.GetCurrentIndex(), 0);
    EXPECT_EQ(Level(1), 0);
    EXPECT_EQ(list.run.status.state, CueListStatus::State::Running);
}

TEST_F(CueListPlaybackTest, GoLeavesNoLoopThatTheListIsNotIn) {
    for (int number = 1; number <= 6; ++number) AddCue(number * 1000, {{1, number * 10}});
    list.GetItem(0)->followTime = 60000;
    for (const int target : {4, 1}) {  // a link that leads on, and a loop that begins behind the first cue
        list.GetItem(2)->loopTarget = list.GetItemHandle(target);
        list.GetItem(2)->loopCount = 1000;
        // The second pass shows that nothing remains of the loop from the first, in which the list
        // had already jumped.
        for (int pass = 1; pass <= 2; ++pass) {
            list.GetItem(0)->Goto(0, 0);
            Tick();
            for (const int expected : {1, 2, target}) {
                list.Go(nullptr);
                Tick();
                EXPECT_EQ(list.GetCurrentIndex(), expected) << target << " in pass " << pass;
            }
        }
    }
}

TEST_F(CueListPlaybackTest, GoBeforeAnInnerLoopRunsTheNextCueInEveryRoundOfTheOuterOne) {
    for (int number = 1; number <= 5; ++number) AddCue(number * 1000, {{1, number * 10}}).followTime = 60000;
    // The inner loop goes from the third cue to the second, the outer one from the fourth to the
    // first, and each jumps once.
    for (const auto& [end, target] : {std::pair(2, 1), std::pair(3, 0)}) {
        list.GetItem(end)->loopTarget = list.GetItemHandle(target);
        list.GetItem(end)->loopCount = 1;
    }
    list.GetItem(0)->Goto(0, 0);
    // The inner loop uses its jump in 1, 2, 1, 2. Then the fourth cue follows and the outer loop
    // leads back to 0.
    for (const int expected : {1, 2, 1, 2, 3, 0}) {
        list.Advance(true);  // as by itself
        Tick();
        ASSERT_EQ(list.GetCurrentIndex(), expected);
    }
    list.Go(nullptr);
    // The second outer round has the inner loop still ahead. Go must enter it at index 1 and not
    // skip it because it was completed in the round before.
    EXPECT_EQ(list.GetCurrentIndex(), 1);
}

TEST_F(CueListPlaybackTest, LoopsAndGoesOutOfLoops) {
    for (int number = 1; number <= 3; ++number) AddCue(number * 1000, {{1, number * 10}}).followTime = 100;
    CueClass& loop = *list.GetItem(1);
    loop.loopTarget = list.GetItemHandle(0);
    loop.loopCount = 2;
    list.GetItem(2)->followTime = -1;
    list.Go(nullptr);
    // A loopCount of 2 means two jumps back and therefore three passes. The counter is then 0
    // again, ready for the next time.
    EXPECT_THAT(Steps(7), ElementsAre(0, 1, 0, 1, 0, 1, 2));
    EXPECT_EQ(loop.loopCounter, 0);

    // One row for each loopGoAction, with the position right after Go and the steps that follow.
    // The steps come from functions because a constexpr object can't keep the memory of a vector.
    constexpr struct {
        int action;
        const char* detail;
        int position;
        std::vector<int> (*rest)();
    } cases[] = {
        {1, " (jump out of loop)", 2, [] { return std::vector{2}; }},
        {2, " (fall out of loop)", 0,
         [] {
             // The list starts the pass over but gives up the remaining jump, so it runs straight
             // through to the third cue.
             return std::vector{0, 1, 2};
         }},
        {3, "", 1,
         [] {
             // An ordinary step to the next cue: one of the two jumps is used, so the loop still
             // goes back once.
             return std::vector{1, 0, 1, 2};
         }},
        {4, " (restart loop)", 0,
         [] {
             // The pass begins again and the jump already used stays used, so one more jump
             // follows before the third cue.
             return std::vector{0, 1, 0, 1, 2};
         }},
    };
    for (const auto& [action, detail, position, rest] : cases) {
        list.Release(0);
        Pass(0s);
        list.SetCurrentIndex(0);
        list.loopGoAction = action;
        list.Go(nullptr);
        // Positions 0, 1, 0: the list has just jumped back for the first time and has one jump
        // left.
        Steps(3);
        ASSERT_EQ(list.GetCurrentIndex(), 0) << "in the first pass of the loop";
        Tick();
        list.Go(nullptr);
        EXPECT_TRUE(LastMessage().contains(detail)) << LastMessage().toStdString();
        EXPECT_EQ(list.GetCurrentIndex(), position) << action;
        EXPECT_EQ(Steps(static_cast<int>(rest().size())), rest()) << action;
    }

    // The cue with the loop is now the last one. Leaving the loop has no cue to go to, so the list
    // steps to index 1 and stays there, and Steps ends at its limit of ticks with a single entry.
    list.DeleteItemAt(2);
    list.Release(0);
    Pass(0s);
    list.SetCurrentIndex(0);
    list.loopGoAction = 1;
    loop.loopCount = 1;
    list.Go(nullptr);
    Steps(3);
    Tick();
    list.Go(nullptr);
    EXPECT_THAT(Steps(3), ElementsAre(1)) << "where nothing follows the loop, it doesn't begin anew";
}

TEST_F(CueListPlaybackTest, ChasesStepInTheirOrder) {
    using enum CueListData::ChaseFlag;
    for (int number = 1; number <= 3; ++number) AddCue(number * 1000, {{std::uint32_t(number), 100}});
    list.rate = 240000;
    const auto run = [&](std::uint32_t flags, int count) {
        list.Release(0);
        list.chaseFlags = OrdinaryList | Chase | ChaseSolo | flags;
        list.SetCurrentIndex(0);
        Pass(0s);
        list.Go(nullptr);
        return Steps(count);
    };
    EXPECT_THAT(run(ChaseForward, 5), ElementsAre(0, 1, 2, 0, 1));
    EXPECT_THAT(run(ChaseReverse, 5), ElementsAre(0, 2, 1, 0, 2));
    EXPECT_THAT(run(ChaseBounce, 6), ElementsAre(0, 1, 2, 1, 0, 1));
    const std::vector<int> random = run(ChaseRandom, 7);
    // After the first cue, each group of three steps holds every cue once. As Steps notes only
    // changes, a cue that followed itself where two rounds meet would shift the groups and fail,
    // too.
    EXPECT_THAT(std::vector(random.begin() + 1, random.begin() + 4), testing::UnorderedElementsAre(0, 1, 2));
    EXPECT_THAT(std::vector(random.begin() + 4, random.end()), testing::UnorderedElementsAre(0, 1, 2));

    productMode = true;
    run(ChaseForward, 3);
    Pass(150ms);
    productMode = false;
    EXPECT_THAT(Levels(), ElementsAre(0, testing::Lt(30), testing::Gt(70), 0)) << "a solo step ends the one before";
    const auto start = GetEngineTimeMs();
    Steps(5);
    // Five positions are four changes. The current step is already 150 ms old, so the average of
    // 250 ms steps comes out near (100 + 3 * 250) / 4 = 212 ms, which the lower bound leaves room
    // for.
    const auto step = (GetEngineTimeMs() - start) / 4;
    EXPECT_GE(step, 190ms);
    EXPECT_LE(step, 310ms) << "four steps a second";
    constexpr struct {
        int rate, factor, ms;
    } speeds[] = {{60000, 1000, 1000}, {60000, 2000, 500}, {60000, 0, 1000}, {0, 1000, 60000000}, {1, 1, 2147483647}};
    for (const auto& [rate, factor, ms] : speeds) {
        list.rate = rate;
        list.rateFactor = factor;
        EXPECT_EQ(list.GetChaseStepMs(), ms) << rate << " " << factor;
    }
}

TEST_F(CueListPlaybackTest, AChaseStaysOnTheBeat) {
    using enum CueListData::ChaseFlag;
    for (int number = 1; number <= 4; ++number) AddCue(number * 1000, {{std::uint32_t(number), 100}});
    list.chaseFlags = OrdinaryList | Chase | ChaseSolo | ChaseForward;
    // 128 steps a minute are 468.75 ms each, which fits no whole number of milliseconds. Rounding
    // every step up to a tick would add up and lose steps within the minute.
    list.rate = 128000;
    list.Go(nullptr);
    const auto countSteps = [this](std::chrono::milliseconds time) {
        int steps = 0;
        for (const EngineTime end = GetEngineTimeMs() + time; GetEngineTimeMs() < end;) {
            const int before = list.GetCurrentIndex();
            Tick();
            steps += list.GetCurrentIndex() != before;
        }
        return steps;
    };
    EXPECT_EQ(countSteps(60s + 2 * tick), 128);
    // The clock jumps without a tick, over five beats. Only one step is made up for; the next
    // falls on the old grid at 62812.5 ms and not a full step after the late one.
    clock.Advance(2500ms);
    EXPECT_EQ(countSteps(440ms), 2) << "the one that was due meanwhile, and the next one on the beat";
    EXPECT_EQ(countSteps(4700ms), 10);
}

TEST_F(CueListPlaybackTest, ALightGoesOutWhenTheSoloChasesThatShareItHaveGoneOn) {
    using enum CueListData::ChaseFlag;
    CueListClass& other = *cueListPool->CreateList("Other");
    for (CueListClass* const chase : {&list, &other}) {
        chase->chaseFlags = OrdinaryList | Chase | ChaseSolo | ChaseForward;
        // One step lasts 30 seconds, so within this test the chases move only by Go.
        chase->rate = 2000;
        chase->crossfade = 0;
        for (const std::uint32_t lamp : {1, chase == &list ? 2 : 3, 4}) {
            AddCue(*chase, chase->GetItemCount() * 1000 + 1000, {{Intensity(lamp), full}});
        }
    }
    // Both chases light lamp 1 first. The first to go on must leave it to the other, and the
    // second must not bring back the first one's value when it leaves. Lamps 3 and 2 remain, one
    // from each chase.
    for (CueListClass* const chase : {&other, &list, &other, &list}) {
        chase->Go(nullptr);
        Pass(1s);
    }
    EXPECT_THAT(Levels(), ElementsAre(0, 100, 100, 0));
}

TEST_F(CueListPlaybackTest, ListsOfOldShowsShowTheirCuesAsTheyDid) {
    using enum CueListData::ChaseFlag;
    for (int number = 1; number <= 3; ++number) AddCue(number * 1000, {{std::uint32_t(number), 100}});
    list.rate = 30000;
    list.crossfade = 50000;
    const struct {
        std::uint32_t flags;
        std::vector<int> levels;  ///< at the third cue
    } lists[] = {
        {OrdinaryList, {100, 100, 100, 0}},
        {PlaysLikeSoloChase, {0, 0, 100, 0}},
        {PlaysCuesAlone, {100, 100, 100, 0}},
        {ChaseSolo | ChaseForward | Chase | OrdinaryList, {0, 0, 100, 0}},
        {ChaseBuild | ChaseForward | Chase | OrdinaryList, {100, 100, 100, 0}},
        {ChaseSolo | ChaseForward | Chase | PlaysCuesAlone, {100, 100, 100, 0}},
    };
    for (const auto& [flags, levels] : lists) {
        list.Release(0);
        list.chaseFlags = flags;
        list.SetCurrentIndex(0);
        // Clears a next cue that may be set, as it would decide where the following Go leads.
        list.SetNextItem({});
        Pass(0s);
        Go();
        // A chase goes on by itself and is only watched, while the other lists need a Go for each
        // cue.
        if (list.IsChase()) {
            Steps(3);
        } else {
            Go();
            Go();
        }
        EXPECT_EQ(list.GetCurrentIndex(), 2) << flags;
        Pass(1s);
        EXPECT_EQ(Levels(), levels) << flags;
    }
    EXPECT_TRUE(list.GetItem(0)->Goto(0, 0));
    Pass(0s);
    EXPECT_THAT(Levels(), ElementsAre(100, 100, 100, 0)) << "a cue that plays alone ends nothing";
}

TEST_F(CueListPlaybackTest, LeadsOtherLists) {
    CueListClass& local = AddList("Local", 30);
    CueListClass& remote = AddList("Remote", 50);
    AddCue(1000, {{2, 10}});
    local.cueListSyncHandle = static_cast<std::int32_t>(list.handle.value());
    remote.cueListSyncHandle = static_cast<std::int32_t>(CueListSync::FollowsRemote);
    remote.remoteMasterCueListName = "Pit";
    Go();
    EXPECT_TRUE(local.run.isReleased) << "the list doesn't lead yet";
    list.cueListSyncHandle = static_cast<std::int32_t>(CueListSync::LeadsHere);
    // Leading takes effect when a cue is asserted. The change of the handle alone doesn't start
    // the follower.
    list.AssertCurrentCue(0, 0);
    EXPECT_FALSE(local.run.isReleased);
    // Cue 1000 exists in the remote list, but the message comes from a list of another name and
    // must be ignored. The name \"PIT\" below matches \"Pit\" regardless of case.
    receivedCueSyncs.Add({1000, "Other"});
    Tick();
    EXPECT_TRUE(remote.run.isReleased);
    receivedCueSyncs.Add({1000, "PIT"});
    Tick();
    EXPECT_FALSE(remote.run.isReleased);
}

TEST_F(CueListPlaybackTest, SpeaksShowControlAndLearnsTimecode) {
    static std::vector<std::pair<ShowControl, int>> sent;
    sent.clear();
    // The hooks in use are kept and put back at the end, so that the replacements don't outlast
    // the test.
    const auto sendBefore = std::exchange(
        sendShowControl, [](ShowControl command, int cue, const QString&) { sent.emplace_back(command, cue); });
    const auto learnBefore = std::exchange(learnTimecode, [](const CueClass& cue) { return cue.number * 5; });
    AddCue(1000, {{1, 100}});
    CueClass& second = AddCue(2000, {{1, 50}});
    // The old time must be gone after learning: the second cue gets 2000 * 5 = 10000 in place of
    // 77.
    second.smpteTimesMs.SetKey(77);
    list.smpteSource = 1;
    Go(100ms);
    list.HaltOrBack();
    list.Go(nullptr);
    session.isLearningTimecode = true;
    list.Go(&session);
    Tick();
    list.Release();
    using Sent = std::pair<ShowControl, int>;
    // Cue 0 is sent before the first cue of the released list and again on its release. A halted
    // cue is answered with Resume, not with another Go.
    EXPECT_THAT(sent,
                ElementsAre(Sent(ShowControl::Go, 0), Sent(ShowControl::Go, 1000), Sent(ShowControl::Stop, 1000),
                            Sent(ShowControl::Resume, 1000), Sent(ShowControl::Go, 2000), Sent(ShowControl::Go, 0)));
    EXPECT_THAT(second.smpteTimesMs.cells(), ElementsAre(10000u));
    // The first cue was started without the learning session and keeps no time.
    EXPECT_TRUE(list.GetItem(0)->smpteTimesMs.IsEmpty());
    sent.clear();
    list.midiShowControl = false;
    Go();
    EXPECT_TRUE(sent.empty());
    sendShowControl = sendBefore;
    learnTimecode = learnBefore;
}

TEST_F(CueListPlaybackTest, StepsAndStartsOver) {
    for (int number = 1; number <= 3; ++number) AddCue(number * 1000, {{1, number * 10}});
    // Steps count from the current position and end at the first or last cue, so 1000000 leads to
    // index 2 and -1000000 back to 0.
    constexpr struct { int step, position; } cases[] = {{1, 1}, {-1, 0}, {1000000, 2}, {-1000000, 0}, {2, 2}};
    for (const auto& [step, position] : cases) {
        EXPECT_TRUE(list.Step(step, 0, 0));
        Pass(0s);
        EXPECT_EQ(list.GetCurrentIndex(), position) << step;
        EXPECT_EQ(Level(1), (position + 1) * 10);
    }
    list.SetNextItem(list.GetItemHandle(1));
    list.Release(0);
    EXPECT_EQ(LastMessage(), "Released Main at 3 overriding to 2");
    // The release moves the list to the chosen next cue, from where the next Go will start.
    EXPECT_EQ(list.GetCurrentIndex(), 1);
    list.resetOnRelease = true;
    list.Release(0, true);
    EXPECT_EQ(LastMessage(), "Released Main at 1 (reset to start)");
}
