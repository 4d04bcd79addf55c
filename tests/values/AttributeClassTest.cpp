#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Support.h"
#include "values/AttributeClass.h"
#include "values/ShowPools.h"

namespace {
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
    for (FadeClass* fade : {second, third, first}) intensity.AddFade(*fade);
    EXPECT_THAT(Fades(intensity), testing::ElementsAre(first, second, third));

    second->effectIn = fadePool->Allocate();
    fadePool->Remove(second->handle);
    EXPECT_THAT(Fades(intensity), testing::ElementsAre(first, third)) << "at once, not with the purge";
    Purge();
    EXPECT_EQ(fadePool->size(), 2) << "the fade of its effect went too";

    fixturePool->Remove(Handle::Fixture(1));
    Purge();
    EXPECT_EQ(fadePool->size(), 0);
}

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
    EXPECT_EQ(*cache.Find(key(0)), "0");
    EXPECT_EQ(cache.Find({0, linearProfile, {1, 1}}), nullptr);
    cache.Insert(key(5), "5");
    EXPECT_EQ(*cache.Find(key(0)), "0");
    EXPECT_EQ(cache.Find(key(1)), nullptr);
}
