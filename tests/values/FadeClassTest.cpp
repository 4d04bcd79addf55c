/*
 * Runs a small show tick by tick and compares what an attribute has on stage with what its fades
 * should give at that time. A test starts a fade through a cue or by hand, lets ticks pass and
 * reads finalValue, which stays as it was until the next tick. A tick is 22 ms, so times such as
 * 220 or 1100 ms are whole ticks and can be checked to the unit, while other times need a
 * tolerance. Several fades may lie on one attribute, one for each source, and many tests are about
 * which of them shows and how one hands over to the next.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QDir>

#include "Support.h"
#include "values/Programmer.h"
#include "values/ValuesSupport.h"

namespace {
using testing::ElementsAre;

struct FadeTest : testing::Test, RunningShow {
    AttributeClass& intensity = *Patch(1).GetIntensityAttribute();

    /// The values on stage, one for each tick.
    std::vector<std::int32_t> Watch(int ticks) {
        std::vector<std::int32_t> values;
        for (int i = 0; i < ticks; ++i) {
            Tick();
            values.push_back(intensity.finalValue);
        }
        return values;
    }
};
}  // namespace

TEST_F(FadeTest, MovesInTimeAndEndsInItsLastTick) {
    // 110 ms are five ticks of 20000 each. The first tick still shows the start but its time
    // counts, so the second is at 40000 already.
    const FadeClass& fade = RunCue(intensity, 100000, 110);
    // The first tick finds out where the value stands. With less than a tick to go the value is there.
    EXPECT_THAT(Watch(5), ElementsAre(0, 40000, 60000, 80000, 100000));
    EXPECT_TRUE(fade.IsComplete());
    // The fade stays active in the tick in which it arrives and is dropped from the active ones in
    // the next, so code that counts them sees it one tick longer.
    EXPECT_EQ(fadePool->activeCount(), 1);
    Tick();
    EXPECT_EQ(fadePool->activeCount(), 0) << "a fade that stands costs nothing";
    EXPECT_EQ(intensity.finalValue, 100000);
}

TEST_F(FadeTest, WithoutTimeJumpsInTheNextTick) {
    RunCue(intensity, 30000);
    EXPECT_THAT(Watch(2), ElementsAre(30000, 30000));
    SetByHand(intensity, 60000);
    EXPECT_THAT(Watch(2), ElementsAre(60000, 60000));
}

TEST_F(FadeTest, TakesAsLongAsItIsAskedToEvenForEver) {
    constexpr int longest = std::numeric_limits<std::int32_t>::max();
    FadeClass& fade = SetByHand(intensity, 0);
    Tick(2);
    // Four ticks of some 25 days move the value by far less than 1, so it must stay at exactly 0.
    // A product of time and distance that overflowed would show here.
    fade.Start({.item = manualSource, .endValue = 60000, .fadeMs = longest, .delayMs = 22});
    EXPECT_THAT(Watch(4), ElementsAre(0, 0, 0, 0));
    fade.Finish();
    EXPECT_TRUE(fade.IsComplete());
}

TEST_F(FadeTest, TurnsRoundFromWhereItStands) {
    FadeClass& fade = RunCue(intensity, 100000, 1000);
    Wait(500ms);
    const std::int32_t before = intensity.finalValue;
    // 500 ms aren't whole ticks, so the tolerance is one tick of movement, 2200.
    ASSERT_NEAR(before, 50000, 2200);
    RunCue(intensity, 0, 1000);
    // The turn starts at the value on stage, not at the old target: its first tick repeats that
    // value and the second may fall by less than 5000.
    EXPECT_THAT(Watch(2), ElementsAre(before, testing::AllOf(testing::Lt(before), testing::Gt(before - 5000))));
    // Together with the two ticks watched above these make 25, or 550 ms, so 45 percent of the way
    // down is left.
    Tick(23);
    EXPECT_NEAR(intensity.finalValue, before * 0.45, 2) << "550 of 1000 ms";

    // Asked again for what it does already, it goes on undisturbed, unless it shall be there sooner.
    const FadeRequest same{.item = cue, .endValue = 0, .fadeMs = 1000, .keepsWhileRunning = true};
    EXPECT_FALSE(fade.Start(same));
    FadeRequest sooner = same;
    sooner.fadeMs = 100;
    // The end is the same, but 100 ms is sooner than what is left of the running fade, so the
    // request counts in spite of keepsWhileRunning.
    EXPECT_TRUE(fade.Start(sooner));
    Wait(132ms);
    EXPECT_EQ(intensity.finalValue, 0);
}

TEST_F(FadeTest, WaitsForItsDelay) {
    RunCue(intensity, 20000);
    Tick();
    // Ten ticks of delay hold 20000. Halfway through the 440 ms the value is 20000 + 80000 / 2 =
    // 60000.
    intensity.FindFade(liveBuffer, cueList)->Start({.item = cue, .endValue = 100000, .fadeMs = 440, .delayMs = 220});
    Wait(220ms);
    EXPECT_EQ(intensity.finalValue, 20000);
    Wait(220ms);
    EXPECT_EQ(intensity.finalValue, 60000);
    Wait(220ms);
    EXPECT_EQ(intensity.finalValue, 100000);
}

TEST_F(FadeTest, ADelayedTurnLetsTheMovementGoOn) {
    FadeClass& fade = RunCue(intensity, 100000, 2200);
    Tick(10);
    fade.Start({.item = cue, .endValue = 0, .fadeMs = 1100, .delayMs = 440});
    // The movement makes 1000 a tick and the delay is 20 ticks. In the last of these the turn
    // takes over at the value already shown, so the peak is 29000 and not 30000.
    Tick(20);
    const std::int32_t peak = intensity.finalValue;
    EXPECT_NEAR(peak, 29000, 1) << "the old movement went on";
    const std::vector<std::int32_t> turn = Watch(3);
    EXPECT_TRUE(std::ranges::all_of(turn, [peak](std::int32_t value) { return std::abs(value - peak) < 4000; }));
    // Then the new one has its whole time, from where the light was.
    Tick(22);
    EXPECT_NEAR(intensity.finalValue, peak / 2, 1);
    Tick(25);
    EXPECT_EQ(intensity.finalValue, 0);
}

TEST_F(FadeTest, AMovementThatWaitsBeginsAlthoughALaterOneIsToFollow) {
    FadeClass& fade = RunCue(intensity, 0);
    Tick(2);
    fade.Start({.item = cue, .endValue = 100000, .fadeMs = 2200, .delayMs = 220});
    Tick(2);
    // Two movements wait at once now. The second must not replace the first: that one begins after
    // 220 ms and has run for about 820 of its 2200 ms when the value is checked, which gives some
    // 38000.
    fade.Start({.item = cue, .endValue = 0, .fadeMs = 2200, .delayMs = 1100});
    Wait(1000ms);
    EXPECT_NEAR(intensity.finalValue, 38000, 3000);
    Wait(2400ms);
    EXPECT_EQ(intensity.finalValue, 0);
}

TEST_F(FadeTest, WhatWaitsTakesOverWhenTheMovementEnds) {
    FadeClass& fade = RunCue(intensity, 50000, 220);
    Tick(5);
    fade.Start({.item = cue, .endValue = 100000, .fadeMs = 440, .delayMs = 440});
    // The first movement has ended and the second still waits, so the value stands at 50000.
    // Eleven ticks later 660 ms have passed since the request, 220 of them in the new fade, and
    // the value is halfway to 100000.
    Tick(19);
    EXPECT_EQ(intensity.finalValue, 50000);
    Tick(11);
    EXPECT_EQ(intensity.finalValue, 75000);
    // A request without a delay counts at once, and no older one comes after it.
    fade.Start({.item = cue, .endValue = 0, .fadeMs = 22, .delayMs = 440});
    // This request drops the one that waits. Were it kept, the value would fall to 0 within the
    // second that follows.
    fade.Start({.item = cue, .endValue = 80000});
    Wait(1s);
    EXPECT_EQ(intensity.finalValue, 80000);
}

TEST_F(FadeTest, StandsStillWhileItsListIsHalted) {
    RunCue(intensity, 100000, 1100);
    Tick(25);
    ASSERT_EQ(intensity.finalValue, 50000);
    for (int halt = 0; halt < 2; ++halt) {
        FindCueListState(cueList)->isHalted = true;
        const std::int32_t before = intensity.finalValue;
        // Five seconds are longer than the whole fade, so time that went on counting during the
        // halt would bring the value to its end.
        Wait(5s);
        EXPECT_EQ(intensity.finalValue, before);
        FindCueListState(cueList)->isHalted = false;
        Tick(5);
        // Five ticks of 50 make 10000. The tolerance allows for one tick, 2000, that may be lost
        // or gained when the list goes on.
        EXPECT_NEAR(intensity.finalValue, before + 10000, 2100) << "and goes on without a jump";
    }
}

TEST_F(FadeTest, FollowsAProfileToTheExactEnd) {
    ProfileClass& profile = *profilePool->Allocate();
    // Half the time gives 10 percent of the way. The last point stands at 90, yet the value must
    // end at 100000, so the end of a fade doesn't come from the profile.
    profile.SetPoints({{0, 0, {}}, {50, 10, {}}, {100, 90, {}}});
    intensity.FindOrCreateFade(liveBuffer, cueList)
        .Start({.item = cue, .endValue = 100000, .fadeMs = 1100, .profile = profile.handle});
    Tick(25);
    EXPECT_EQ(intensity.finalValue, 10000);
    Tick(25);
    EXPECT_EQ(intensity.finalValue, 100000);
}

TEST_F(FadeTest, MovesUnderTheMasterOfItsList) {
    FadeClass& master = *fadePool->Allocate();
    master.RestAt(50000);
    FindCueListState(cueList)->master = &master;
    RunCue(intensity, 100000);
    Tick();
    EXPECT_EQ(intensity.finalValue, 50000);
    EXPECT_NE(intensity.lastFlags & ValueFlag::UnderListMaster, 0u);

    // Another list takes over from what shows, and so does this one when it comes back.
    RunCue(intensity, 80000, 1100, otherCue);
    // The new list starts from 50000, the value after the master, and not from the 100000 of the
    // cue. Its own 80000 isn't scaled, so halfway is 65000.
    EXPECT_THAT(Watch(1), ElementsAre(50000));
    Tick(24);
    EXPECT_EQ(intensity.finalValue, 65000);
    Wait(1100ms);
    RunCue(intensity, 40000, 1100);
    EXPECT_THAT(Watch(1), ElementsAre(80000));
    Wait(1100ms);
    EXPECT_EQ(intensity.finalValue, 20000);
    FindCueListState(cueList)->master = nullptr;
}

TEST_F(FadeTest, GoesBackToWhatLiesUnderneath) {
    RunCue(intensity, 40000);
    Tick();
    FadeClass& manual = SetByHand(intensity, 100000);
    Tick();
    // The handle is copied before the release because the fade leaves the pool when it has
    // arrived, and the reference can't be used after that.
    const Handle handle = manual.handle;
    manual.Release(1100, 0, manualSource, true);
    Tick(25);
    // Halfway between the 100000 set by hand and the 40000 of the cue underneath.
    EXPECT_EQ(intensity.finalValue, 70000);
    // The cue moves meanwhile; the value still arrives there without a step.
    RunCue(intensity, 0);
    std::int32_t last = intensity.finalValue;
    for (int i = 0; i < 30; ++i) {
        Tick();
        EXPECT_LE(intensity.finalValue, last);
        last = intensity.finalValue;
    }
    EXPECT_EQ(last, 0);
    EXPECT_EQ(fadePool->Find(handle), nullptr);
    EXPECT_THAT(items.ended, ElementsAre(handle));
}

TEST_F(FadeTest, AReleasedListLeavesWhatTheOthersHave) {
    AttributeClass& zoom = *fixturePool->GetFixture(1)->AddAttribute(zoomId);
    AttributeClass& hidden = *Patch(2).GetIntensityAttribute();
    RunCue(intensity, 20000, 0, otherCue);
    RunCue(hidden, 60000);
    Tick();
    for (AttributeClass* attribute : {&intensity, &zoom}) RunCue(*attribute, 100000);
    // The order of the cues decides what shows: on intensity the released list lies on top of
    // 20000, on hidden it lies under 40000, and zoom has no other list at all.
    RunCue(hidden, 40000, 0, otherCue);
    Tick();
    const auto release = [](Handle list, std::initializer_list<AttributeClass*> attributes) {
        for (AttributeClass* attribute : attributes)
            attribute->FindFade(liveBuffer, list)->Release(1100, 0, list, false);
    };
    EXPECT_TRUE(hidden.FindFade(liveBuffer, cueList)->IsCovered());
    EXPECT_FALSE(intensity.FindFade(liveBuffer, cueList)->IsCovered());

    release(cueList, {&intensity, &zoom, &hidden});
    Tick(25);
    // Intensity is halfway from 100000 to the 20000 of the other list. Zoom has nothing underneath
    // and is on its way to 0.
    EXPECT_EQ(intensity.finalValue, 60000);
    EXPECT_EQ(zoom.finalValue, 50000);
    // All go: what was to stay goes too, without a step.
    release(otherList, {&intensity, &hidden});
    std::int32_t last = intensity.finalValue;
    for (int i = 0; i < 60; ++i) {
        Tick();
        // A fade over the full range in 1100 ms makes 2000 a tick, so a larger fall than 3000
        // would be a step.
        EXPECT_LE(last - intensity.finalValue, 3000);
        last = intensity.finalValue;
    }
    EXPECT_EQ(last, 0);
    EXPECT_EQ(zoom.finalValue, 0);
    EXPECT_EQ(fadePool->size(), 0);
}

TEST_F(FadeTest, TakesTheHueTheWayThatTheColourModelSays) {
    FixtureClass& fixture = *fixturePool->GetFixture(1);
    for (const std::uint32_t id : {11, 12, 13, 45}) fixture.AddAttribute(id);
    AttributeClass& hue = *fixture.GetAttribute(11);
    const auto colour = [&](ColorModel model, std::int32_t value, std::int32_t fadeMs) {
        const auto tag = static_cast<std::int32_t>(model);
        for (const std::uint32_t id : {11, 12, 13}) {
            RunCue(*fixture.GetAttribute(id), tag | (id == 11 ? value : 100000), fadeMs);
        }
    };
    // Hue is a circle of 100000. From 90000 to 10000 the short way is 20000 over the top, with its
    // middle at 100000; the long way is 80000 down through 50000.
    for (const auto& [model, middle] : {std::pair(ColorModel::Hsv, 100000), std::pair(ColorModel::HsvLongWay, 50000)}) {
        colour(model, 90000, 0);
        Tick(2);
        colour(model, 10000, 1100);
        Tick(25);
        EXPECT_EQ(hue.finalValue & ~colorModelMask, middle);
        Wait(600ms);
        EXPECT_EQ(hue.finalValue, static_cast<std::int32_t>(model) | 10000);
        EXPECT_EQ(fixture.GetAttribute(45)->finalValue, model == ColorModel::Hsv ? 0x7D014C08 : 0x7D014FF0);
    }
    // Red in another model is still red on the way.
    colour(ColorModel::Rgb, 100000, 0);
    Tick(2);
    EXPECT_EQ(hue.finalValue, 0x200000 | 100000);
    // One component alone, whichever it is, brings the others along.
    RunCue(*fixture.GetAttribute(13), 0x100000 | 30000);
    Tick(2);
    // The components were all full in the RGB model. This model counts the other way round, so the
    // hue attribute comes to level 0 under the new tag.
    EXPECT_EQ(hue.finalValue, 0x100000);
    EXPECT_EQ(fixture.GetAttribute(13)->finalValue, 0x100000 | 30000);
}

TEST_F(FadeTest, LeadsTheBeamStraightAcrossTheFloor) {
    FixtureClass& fixture = *fixturePool->GetFixture(1);
    AttributeClass& pan = *fixture.AddAttribute(panId);
    AttributeClass& tilt = *fixture.AddAttribute(tiltId);
    AttributeClass& mode = *fixture.AddAttribute(panTiltModeId);
    RunCue(tilt, 45000);
    for (const bool isStraight : {true, false}) {
        RunCue(mode, isStraight ? 0x7D015BA8 : 0);
        RunCue(pan, 0);
        Tick(2);
        RunCue(pan, 90000, 1100);
        RunCue(tilt, 45000, 1100);
        Tick(25);
        EXPECT_EQ(pan.finalValue, 45000);
        // At a tilt of 45 degrees the beam lands one height away from the lamp. Halfway along the
        // line between the two ends it is 0.7071 away, and the arc tangent of that is 35.264
        // degrees. Without the mode the tilt has nothing to move and stays at 45000.
        EXPECT_EQ(tilt.finalValue, isStraight ? 35264 : 45000);
        Wait(600ms);
        EXPECT_EQ(pan.finalValue, 90000);
        EXPECT_EQ(tilt.finalValue, 45000);
    }
    // With the pan at rest there is no line to follow.
    RunCue(mode, 0x7D015BA8);
    RunCue(tilt, 25000, 1100);
    Tick(25);
    // The pan stands at 90000, so the tilt simply fades: halfway from 45000 to 25000.
    EXPECT_EQ(tilt.finalValue, 35000);
}

TEST_F(FadeTest, RefusesWhatLeadsNowhere) {
    AttributeClass& pan = *fixturePool->GetFixture(1)->AddAttribute(panId);
    FadeClass& fade = RunCue(pan, 50000);
    Tick(2);
    constexpr Handle lostLook(0x7E000009);
    // A refused request returns false and must leave the fade alone, which the unchanged 50000
    // below proves.
    EXPECT_FALSE(fade.Start({.item = cue, .endValue = static_cast<std::int32_t>(lostLook.value())}));
    EXPECT_FALSE(fade.Start({.item = cue, .endValue = valueOfLaterCue})) << "no later cue has a value";
    Tick(2);
    EXPECT_EQ(pan.finalValue, 50000);

    // Getting ready for a later cue, and back when the programmer lights the lamp.
    items.mark = 70000;
    // The same request that was refused above is accepted now that a mark gives it a value to go
    // to.
    EXPECT_TRUE(fade.Start({.item = cue, .endValue = valueOfLaterCue}));
    Tick(2);
    EXPECT_EQ(pan.finalValue, 70000);
    EXPECT_NE(pan.lastFlags & ValueFlag::Marked, 0u);
}
