/*
 * Checks how colours become what a fixture can show: a slot on a wheel, a component in a colour
 * model, an overlay with transparency and the levels for a colour temperature. The tests with a
 * fixture patch it on a small library of two types, set values on its attributes by hand and call
 * the mixing functions directly, with no tick in between. The colour temperature test needs
 * neither library nor pools.
 */
#include <gmock/gmock.h>

#include "library/LibrarySupport.h"
#include "values/ColorMixing.h"
#include "values/FadeClass.h"
#include "values/SessionState.h"
#include "values/ShowPools.h"

namespace {
using testing::ElementsAre;

struct ColorTest : testing::Test, ShowPools {
    const TestLibrary library{
        "type 5 Generic RGB A\n1 Red\n2 Green\n3 Blue\n"
        "type 6 Generic Wheel A\n1 \"Color Wheel\"\nat 0 Open\nat 20 Red\nat 40 Blue\n2 Gobo\nat 0 Open\nat 9 Stars\n"};
    static FixtureClass& PatchType(std::uint32_t number, std::uint32_t type) {
        FixtureClass& fixture = Patch(number);
        fixture.libraryType = Handle(0x1B000000 + type);
        // The type must be set before this call, because the tests fetch the attributes that come
        // from it and dereference them without a check.
        fixture.ApplyLibraryType();
        return fixture;
    }
};
}  // namespace

TEST_F(ColorTest, WheelsTurnToWhatComesClosest) {
    const FixtureClass& fixture = PatchType(1, 6);
    const AttributeClass& wheel = *fixture.GetAttribute(colorWheelId);
    constexpr std::int32_t colors = 0x7B000000, gobos = 0x7C000000;
    EXPECT_EQ(MapWheelValue(wheel, 2500), 2500) << "a slot that it has";
    // Slots count in thousands and the rest is the place within the slot: Blue is the third, so
    // 3000, and the 250 is carried over.
    EXPECT_EQ(MapWheelValue(wheel, colors + 12000 + 250), 3250) << "the very colour, and a quarter past it";
    EXPECT_EQ(MapWheelValue(wheel, colors + 2106000), 2000) << "a gel that is nearly red";
    EXPECT_EQ(MapWheelValue(wheel, colors + 999000), 1000) << "a colour that nobody knows";
    EXPECT_EQ(MapWheelValue(wheel, gobos + 2000), 1000) << "no colour at all";
    EXPECT_EQ(MapWheelValue(wheel, 9500), 9500);
    const AttributeClass& gobo = *fixture.GetAttribute(goboWheelId);
    EXPECT_EQ(MapWheelValue(gobo, gobos + 2000), 2000) << "dots are more like stars than like nothing";
    EXPECT_EQ(MapWheelValue(*fixture.GetIntensityAttribute(), colors + 12000), colors + 12000);
}

TEST_F(ColorTest, ComponentsSpeakTheModelOfTheirFixture) {
    const FixtureClass& fixture = PatchType(1, 5);
    const ColorTriple orange{100000, 50196, 0};
    const auto componentOf = [&](std::uint32_t id, std::int32_t present) {
        // The present value carries the tag of the model. Both attributes get it, so the result
        // doesn't depend on which of the two is asked.
        fixture.GetAttribute(firstColorId)->finalValue = present;
        fixture.GetAttribute(id)->finalValue = present;
        return ComponentFromRgb(*fixture.GetAttribute(id), liveBuffer, orange);
    };
    EXPECT_EQ(componentOf(12, 0x200000), 0x200000 | 50196);
    // This model counts the other way round: a green of 50196 becomes 49804.
    EXPECT_EQ(componentOf(12, 0x100000), 0x100000 | (100000 - 50196));
    EXPECT_EQ(componentOf(12, 0), 0x100000 | (100000 - 50196)) << "the model of the show";
    EXPECT_EQ(componentOf(12, 0x500000), 0x500000 | 100000) << "full saturation";
    EXPECT_EQ(ComponentFromRgb(*fixture.GetIntensityAttribute(), liveBuffer, orange), std::nullopt);

    EXPECT_TRUE(IsValidColorComponent(0x600000 | 100000));
    // The level ends at 100000 and the tag sits above it in steps of 0x100000, so one level too
    // many fails just as an unknown tag does.
    for (const std::int32_t value : {0x700000, 0x100000 | 100001, -1, 0x1000000}) {
        EXPECT_FALSE(IsValidColorComponent(value)) << value;
    }
}

TEST_F(ColorTest, AlphaLaysAColourOverTheLiveOne) {
    const FixtureClass& fixture = PatchType(1, 5);
    const std::pair<std::uint32_t, std::int32_t> mix[] = {{alphaId, 50000}, {11, 0}, {12, 0}, {13, 100000}};
    const std::int32_t live[] = {100000, 0, 0};
    for (std::uint32_t i = 0; i < 3; ++i) fixture.GetAttribute(firstColorId + i)->liveValue = live[i] | 0x200000;
    for (const auto& [id, value] : mix) {
        EXPECT_EQ(MixAlpha(fixture), std::nullopt) << "until all four are there";
        FadeClass& fade = *fadePool->Allocate();
        fade.buffer = Handle(0x01003101);
        fade.currentValue = value;
        fixture.GetAttribute(id)->AddFade(fade);
    }
    // At an alpha of 50000 each side gives half: red keeps 50000 of its 100000 and blue gains
    // 50000.
    EXPECT_EQ(MixAlpha(fixture), (ColorTriple{0x200000 | 50000, 0x200000, 0x200000 | 50000}));
}

TEST(ColorTemperature, LiesBetweenTheKnownWhites) {
    EXPECT_THAT(*ColorTemperatureLevels(0, 4400), ElementsAre(56032, 65535, 40631, 0, 0));
    EXPECT_THAT(*ColorTemperatureLevels(5, 2000), ElementsAre(62258, 35388, 0, 0, 52428));
    EXPECT_EQ(ColorTemperatureLevels(1, 9001), std::nullopt);
    EXPECT_THAT(ColorTemperatureMix(1, 4000, {100000, 100000, 100000}), ElementsAre(100000, 100000, 57999, 100000, 0));
    EXPECT_THAT(ColorTemperatureMix(1, 4000, {0, 80000, 0}), ElementsAre(0, 80000, 0, 0, 0)) << "pure green";
}
