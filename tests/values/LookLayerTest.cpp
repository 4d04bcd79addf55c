/*
 * Lays entries of looks over the values that cues give to an attribute, and checks the result tick
 * by tick. An entry crosses over from what lies beneath to its own value as its level moves from
 * the first to the last. Several entries stack by priority and start time. Dark lamps, pan and
 * tilt, colours and radio buttons each follow rules of their own, which the later tests cover one
 * at a time.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "values/ValuesSupport.h"

namespace {
using testing::ElementsAre;

struct LookLayerTest : testing::Test, RunningShow {
    static constexpr Handle look{0x7E000001};
    static constexpr Handle otherLook{0x7E000002};
    static constexpr std::int32_t full = 100000;

    // The order of these members matters, since the attributes are added to the fixture that is
    // patched first.
    FixtureClass& fixture = Patch(1);
    AttributeClass& zoom = *fixture.AddAttribute(zoomId);
    AttributeClass& pan = *fixture.AddAttribute(panId);
    AttributeClass& tilt = *fixture.AddAttribute(tiltId);

    LookLayerTest() {
        // The lamp has to be lit, because a dark one takes the value of a look at once and would
        // show no crossing over.
        RunCue(*fixture.GetIntensityAttribute(), full);
        RunCue(zoom, 20000);
        Tick();
    }
    /// A look on its way from nothing to full.
    static LookEntry Entry(std::int32_t value, std::int32_t level) {
        return {.look = look, .priority = 60, .value = value, .level = level, .lastLevel = full};
    }
    // Setting an entry replaces the one that the same look already has on this attribute. The
    // attribute then goes on the active list, so that the tick works it out anew.
    std::int32_t Show(AttributeClass& attribute, const LookEntry& entry) {
        attribute.GetLooks().entries.Set(attribute, entry);
        attributePool->AddToActiveList(attribute);
        Tick();
        return attribute.finalValue;
    }
};
}  // namespace

TEST_F(LookLayerTest, CrossesOverBetweenTwoLevels) {
    LookEntry entry = Entry(80000, 0);
    entry.firstLevel = 40000;
    // The way from 40000 to 100000 counts as the whole crossing. At 70000 it is half done, which
    // puts the zoom half way between the cue at 20000 and the look at 80000.
    for (const auto& [level, value] : {std::pair(40000, 20000), std::pair(70000, 50000), std::pair(full, 80000)}) {
        entry.level = level;
        EXPECT_EQ(Show(zoom, entry), value);
    }
    // What it works over may move too.
    entry.level = 70000;
    Show(zoom, entry);
    // Half way between the new 60000 and 80000 is 70000.
    RunCue(zoom, 60000);
    Tick(2);
    EXPECT_EQ(zoom.finalValue, 70000);

    zoom.GetLooks().entries.Remove(look);
    attributePool->AddToActiveList(zoom);
    Tick();
    EXPECT_EQ(zoom.finalValue, 60000);
}

TEST_F(LookLayerTest, TheBestPriorityLiesOnTopAndAmongItsLooksTheLatest) {
    EXPECT_EQ(Show(zoom, Entry(80000, 50000)), 50000);
    // The later start puts this look on top: half way from 50000 to 0 is 25000.
    LookEntry other = Entry(0, 50000);
    other.look = otherLook;
    other.start = TakeStartTime();
    EXPECT_EQ(Show(zoom, other), 25000);
    zoom.GetLooks().entries.Remove(otherLook);
    // A smaller number is the better priority, so this look stays on top without a start time.
    // Lying beneath, it would give 10000 first and 45000 in the end.
    other.priority = 50;
    other.start = {};
    EXPECT_EQ(Show(zoom, other), 25000) << "no light leaps when it comes up";
    other.level = 0;
    EXPECT_EQ(Show(zoom, other), 50000) << "at nothing it is gone";
    EXPECT_EQ(zoom.looks->entries.entries().size(), 1u);
}

TEST_F(LookLayerTest, InTheDarkTheLampGetsReadyAtOnce) {
    FixtureClass& dark = Patch(2);
    AttributeClass& gobo = *dark.AddAttribute(goboWheelId);
    // At a level of just 1000 the gobo already has its full value, as there is no light in which
    // the change could be seen.
    EXPECT_EQ(Show(gobo, Entry(80000, 1000)), 80000);
    // Lit by this look alone, it stays as it is until the light is gone.
    dark.GetIntensityAttribute()->GetLooks().levels.Set({look, LookType::Additive, 70, 50000});
    attributePool->AddToActiveList(*dark.GetIntensityAttribute());
    Tick();
    LookEntry falling = Entry(10000, 30000);
    falling.firstLevel = 50000;
    falling.lastLevel = 0;
    EXPECT_EQ(Show(gobo, falling), 80000);
}

TEST_F(LookLayerTest, WhatADarkLampTookAtOnceLeavesWithTheLookWhenOthersLightIt) {
    FixtureClass& dark = Patch(2);
    AttributeClass& gobo = *dark.AddAttribute(goboWheelId);
    LookEntry entry = Entry(80000, 50000);
    EXPECT_EQ(Show(gobo, entry), 80000);
    RunCue(*dark.GetIntensityAttribute(), full);
    Tick(2);
    // Taken out and set again with no tick between, the entry still knows that its value was taken
    // whole.
    gobo.looks->entries.Remove(look);
    EXPECT_EQ(Show(gobo, entry), 80000) << "an edit or an import only takes it out for a moment";

    entry.firstLevel = 60000;
    entry.lastLevel = 0;
    entry.level = 50000;
    entry.course = {50000, 0};
    EXPECT_EQ(Show(gobo, entry), 80000) << "a memory that is only turned down leaves the lamp as it is";

    entry.course = {0, 1000};
    // Leaving is measured from the level where it began, 50000, and not from firstLevel. 49000 is
    // 98% of that, so 98% of 80000 is left, which is 78400.
    for (const auto& [level, value] : {std::pair(49000, 78400), std::pair(25000, 40000)}) {
        entry.level = level;
        EXPECT_EQ(Show(gobo, entry), value) << "on its way out";
    }
    entry.firstLevel = 0;
    entry.lastLevel = full;
    entry.course = {full, 1000};
    // Coming back starts from what is shown, 40000 at a level of 25000. Half of the remaining way,
    // at 62500, gives 60000.
    for (const auto& [level, value] : {std::pair(25000, 40000), std::pair(62500, 60000), std::pair(full, 80000)}) {
        entry.level = level;
        EXPECT_EQ(Show(gobo, entry), value) << "and up again";
    }
}

TEST_F(LookLayerTest, LeadsTheBeamStraightWhenAsked) {
    fixture.AddAttribute(panTiltModeId);
    RunCue(tilt, 45000);
    Tick();
    for (const bool isStraight : {true, false}) {
        LookEntry entry = Entry(90000, 50000);
        // Both attributes need the whole target, because a straight beam bends the tilt as well.
        // Half way between two directions 90 degrees of pan apart, both tilted by 45, the shortest
        // path has a tilt of 35.264 degrees. Without it tilt simply stays at 45000.
        entry.components = {90000, 45000, isStraight ? 0x7D015BA8 : 0};
        EXPECT_EQ(Show(pan, entry), 45000);
        entry.value = 45000;
        EXPECT_EQ(Show(tilt, entry), isStraight ? 35264 : 45000);
    }
}

TEST_F(LookLayerTest, MixesColoursInTheModelOfTheLook) {
    std::array<AttributeClass*, 3> colour{};
    const auto rgb = static_cast<std::int32_t>(ColorModel::Rgb);
    for (std::uint32_t i = 0; i < 3; ++i) {
        colour[i] = fixture.AddAttribute(firstColorId + i);
        RunCue(*colour[i], rgb | (i == 0 ? full : 0));
    }
    Tick(2);
    const auto show = [&](ColorModel model, const std::array<std::int32_t, 3>& to, std::int32_t level) {
        std::array<std::int32_t, 3> shown{};
        LookEntry entry = Entry(0, level);
        // The model sits in bits above the level, so it can be joined with or and masked off again
        // below.
        for (std::size_t i = 0; i < 3; ++i) entry.components[i] = static_cast<std::int32_t>(model) | to[i];
        for (std::size_t i = 0; i < 3; ++i) {
            entry.value = entry.components[i];
            Show(*colour[i], entry);
        }
        // Read once the three attributes have their entries, so that no result of the step before
        // slips in.
        for (std::size_t i = 0; i < 3; ++i) shown[i] = colour[i]->finalValue & ~colorModelMask;
        return shown;
    };
    for (const std::int32_t level : {25000, 50000, 25000}) {
        EXPECT_THAT(show(ColorModel::Rgb, {0, 0, full}, level), ElementsAre(full - level, 0, level))
            << "there and back the same way";
    }
    // From red to blue the short way is over magenta.
    EXPECT_THAT(show(ColorModel::Hsv, {66666, full, full}, 50000), ElementsAre(83333, full, full));
    // The hue goes round in 100000. From 0 back to 66666 is 33334, and half of that lands on
    // 83333; the long way goes forward and has 33333 in the middle.
    EXPECT_THAT(show(ColorModel::HsvLongWay, {66666, full, full}, 50000), ElementsAre(33333, full, full));
}

TEST_F(LookLayerTest, ARadioButtonLeadsOnFromTheLightThatTheOneBeforeGave) {
    LookEntry before = Entry(80000, 50000);
    before.radio = RadioButton::On;
    EXPECT_EQ(Show(zoom, before), 50000);
    LookEntry after = Entry(40000, 0);
    after.look = otherLook;
    after.radio = RadioButton::On;
    after.start = TakeStartTime();
    after.fadeMs = 1000;
    // With 2000 ms left and a fade of 1000 ms, the first half is delay and the light has to stay
    // at 50000.
    after.course = {full, 2000};
    EXPECT_EQ(Show(zoom, after), 50000);
    before.radio = RadioButton::Off;
    before.level = 0;
    Show(zoom, before);
    for (const auto& [leftMs, value] : {std::pair(1000, 50000), {500, 45000}, {0, 40000}}) {
        after.course.leftMs = leftMs;
        // The level follows from the time left: 500 ms give 50000, which is half way from 50000 to
        // 40000. The start stays at the light taken over, although the first look is already off.
        after.level = full - 100 * leftMs;
        EXPECT_EQ(Show(zoom, after), value) << "after its delay, whatever the other one does";
    }
    EXPECT_EQ(zoom.looks->entries.entries().size(), 1u);
}
