/*
 * Tests how fades hang on their attribute, how a small text cache forgets, and how an attribute
 * finds fades and resolves values that refer to items. The first tests need nothing but the pools
 * and link fades by hand, with a purge where removed objects have to be gone. The later ones build
 * on a running show, where cues and manual values make the fades and a tick turns them into a
 * final value.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Support.h"
#include "values/AttributeClass.h"
#include "values/ValuesSupport.h"

namespace {
// Walks the list that starts at firstFade and goes on through nextOfAttribute, so a test sees the
// links themselves and their order, not what the pool still holds.
struct AttributeTest : testing::Test, ShowPools {
    static std::vector<const FadeClass*> Fades(const AttributeClass& attribute) {
        std::vector<const FadeClass*> fades;
        for (const FadeClass* fade = attribute.firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
            fades.push_back(fade);
        }
        return fades;
    }
};
}  // namespace

TEST_F(AttributeTest, FadesComeAndGoWithTheirAttribute) {
    AttributeClass& intensity = *Patch(1).GetIntensityAttribute();
    FadeClass* const first = fadePool->Allocate();
    FadeClass* const second = fadePool->Allocate();
    FadeClass* const third = fadePool->Allocate();
    // The fades go in as second, third, first, but the list has them in the order of their
    // allocation. The order of the calls to AddFade must not show.
    for (FadeClass* fade : {second, third, first}) intensity.AddFade(*fade);
    EXPECT_THAT(Fades(intensity), testing::ElementsAre(first, second, third));

    // A fade that hangs on effectIn is not in the attribute's list. It belongs to the fade that
    // points to it, so four fades are allocated here and removing the second takes two of them.
    second->effectIn = fadePool->Allocate();
    fadePool->Remove(second->handle);
    EXPECT_THAT(Fades(intensity), testing::ElementsAre(first, third)) << "at once, not with the purge";
    Purge();
    EXPECT_EQ(fadePool->size(), 2) << "the fade of its effect went too";

    // Removing the fixture has to reach its attributes and through them the two fades that are
    // left, so the pool is empty after the purge.
    fixturePool->Remove(Handle::Fixture(1));
    Purge();
    EXPECT_EQ(fadePool->size(), 0);
}

// Has no expectations: it passes when nothing breaks while the pools go. In each round one pool
// goes first, with a fade still linked to an attribute, and the end of the scope takes the others.
TEST(ShowPools, MayGoInAnyOrder) {
    for (const int goesFirst : {0, 1, 2}) {
        ShowPools pools;
        ShowPools::Patch(1).GetIntensityAttribute()->AddFade(*fadePool->Allocate());
        if (goesFirst == 0) fixturePool.reset();
        if (goesFirst == 1) attributePool.reset();
        if (goesFirst == 2) fadePool.reset();
    }
}

TEST(ValueTextCache, ForgetsTheTextThatNobodyAskedFor) {
    const auto key = [](int value) { return ValueTextCache::Key{value, linearProfile, {1, 0}}; };
    ValueTextCache cache;
    for (int value = 0; value < 5; ++value) cache.Insert(key(value), QString::number(value));
    // This lookup also makes key 0 the one used last. That leaves key 1 as the oldest, so
    // inserting key 5 pushes out 1 and not 0.
    EXPECT_EQ(*cache.Find(key(0)), "0");
    // The last part of the key differs, {1, 1} and not {1, 0}, so the same value and profile must
    // not hit.
    EXPECT_EQ(cache.Find({0, linearProfile, {1, 1}}), nullptr);
    cache.Insert(key(5), "5");
    EXPECT_EQ(*cache.Find(key(0)), "0");
    EXPECT_EQ(cache.Find(key(1)), nullptr);
}

namespace {
// The order of the members matters: intensity is taken from fixture, and both need the show that
// the base has set up before them.
struct AttributeValues : testing::Test, RunningShow {
    FixtureClass& fixture = Patch(1);
    AttributeClass& intensity = *fixture.GetIntensityAttribute();
};
}  // namespace

TEST_F(AttributeValues, FindTheProgrammersFadeBeforeOthers) {
    FadeClass& ofCue = RunCue(intensity, 50000);
    // An empty source asks for a fade of whatever source. It gives the cue's fade while that is
    // alone, and the manual one as soon as there is one.
    EXPECT_EQ(intensity.FindFade(liveBuffer, {}), &ofCue);
    FadeClass& manual = SetByHand(intensity, 60000);
    EXPECT_EQ(intensity.FindFade(liveBuffer, {}), &manual);
    EXPECT_EQ(intensity.FindFade(lookEditBuffer, manualSource), &manual);
    EXPECT_EQ(intensity.FindFade(liveBuffer, cueList), &ofCue);
    // A named source finds its own fade or nothing: there is no falling back to the fade of
    // another list.
    EXPECT_EQ(intensity.FindFade(liveBuffer, otherList), nullptr);
    EXPECT_EQ(intensity.FindFade(session.handle, {}), nullptr);
    EXPECT_EQ(&intensity.FindOrCreateFade(liveBuffer, cueList), &ofCue);
}

TEST_F(AttributeValues, AColourHasItsFadesTogether) {
    for (const std::uint32_t id : {11, 12, 13, 45}) fixture.AddAttribute(id);
    // A fade for one component makes fades for 11, 12, 13 and 45 together, with the same buffer
    // and source. The intensity of the same fixture gets none.
    fixture.GetAttribute(12)->FindOrCreateFade(session.handle, manualSource);
    for (const std::uint32_t id : {11, 12, 13, 45}) {
        EXPECT_NE(fixture.GetAttribute(id)->FindFade(session.handle, manualSource), nullptr) << id;
    }
    EXPECT_EQ(intensity.firstFade, nullptr);
}

TEST_F(AttributeValues, FollowReferencesTenSteps) {
    const auto item = [](std::uint32_t i) { return Handle(0x7E000001 + i); };
    const auto reference = [&](std::uint32_t i) { return static_cast<std::int32_t>(item(i).value()); };
    // Builds a chain in which item 0 refers to item 1 and so on up to item 10, which holds the
    // number 70000. A reference is the handle of an item, stored as a signed value.
    for (std::uint32_t i = 0; i < 11; ++i) items.values[item(i)][intensity.handle] = i == 10 ? 70000 : reference(i + 1);
    // From item 1 the way leads over items 1 to 10, which is just ten. From item 0 it is eleven,
    // and the result stays unresolved. The item reported is the one where the way began, not the
    // one that held the number.
    const ResolvedValue reached = intensity.ResolveValueReference(reference(1));
    EXPECT_TRUE(reached.isResolved);
    EXPECT_EQ(reached.value, 70000);
    EXPECT_EQ(reached.item, item(1));
    EXPECT_FALSE(intensity.ResolveValueReference(reference(0)).isResolved) << "eleven are too many";
    // Item 50 has no values, so a reference that leads nowhere is unresolved too.
    EXPECT_FALSE(intensity.ResolveValueReference(reference(50)).isResolved);

    // The value shows where it comes from until something else changes it.
    SetByHand(intensity, reference(5));
    Tick();
    EXPECT_EQ(intensity.finalValue, 70000);
    EXPECT_EQ(intensity.GetBufferValue(liveBuffer)->value, reference(5));
    EXPECT_EQ(intensity.GetBufferValue(liveBuffer, true)->value, 70000);
}

TEST_F(AttributeValues, TakeTheColourOfALook) {
    for (const std::uint32_t id : {11, 12, 13, 45}) fixture.AddAttribute(id);
    constexpr Handle palette(0x7E000001);
    items.values[palette];
    items.colours[palette] = qRgb(255, 128, 0);
    for (const std::uint32_t id : {11, 12, 13})
        RunCue(*fixture.GetAttribute(id), static_cast<std::int32_t>(palette.value()));
    Tick(2);
    // Green is 128 of 255, which is 50196 of 100000. The result is in the subtractive model, so
    // magenta is the rest, 49804, with the tag of the model in the bits above it.
    EXPECT_EQ(fixture.GetAttribute(12)->finalValue, (100000 - 50196) | static_cast<std::int32_t>(ColorModel::Cmy));
}
