/*
 * Drives the attribute functions from Lua and reads the result as the value sent for a fixture or
 * as the byte on an output. Values are in thousandths, so 50 percent or 50 degrees is 50000. After
 * a call, time has to pass before the result can be read. Within a test the steps build on each
 * other, since levels, parked values and wheel positions stay from one call to the next.
 */
#include <gmock/gmock.h>

#include "RunningConsole.h"
#include "core/ColorModel.h"
#include "outputs/StreamingDevicesClass.h"
#include "programming/SessionClass.h"

namespace {
constexpr std::uint32_t spot = 201;  ///< a moving light
constexpr std::uint32_t led = 202;
constexpr std::uint32_t otherLed = 203;

struct AttributeFunctionsTest : RunningConsole {
    AttributeFunctionsTest() {
        // Only 201 gets outputs here, from 600 on. The two LED lights are checked by their values
        // until a test patches one.
        Run("KX.SetFixtureType(201, 'Generic', 'Moving Spot', '16 bit') KX.PatchFixture(201, 600)"
            "KX.SetFixtureType(202, 'Generic', 'Moving Wash LED', 'RGBW 8 bit')"
            "KX.SetFixtureType(203, 'Generic', 'Moving Wash LED', 'RGBW 8 bit')");
        Pass(0ms);
    }
};
}  // namespace

TEST_F(AttributeFunctionsTest, FadeAndPark) {
    struct Case {
        const char* call;
        const char* result;
        std::uint32_t fixture;
        std::uint32_t attribute;
        std::int32_t value;
    };
    // The order matters, as refused calls are checked against the value left by an earlier row. A
    // number after the fixture is the level when at most a time follows, as in (1, 20, 0), but the
    // attribute when two more numbers follow, as in (201, 2, 10, 0), where 2 is tilt. In the DMX
    // form 128 gives 128 / 255 = 50196, and a second byte of 128 adds half a step: 128.5 / 255 =
    // 50392. A parked fixture still accepts a fade: 30 is taken while 70 is sent, and appears
    // after unparking.
    for (const Case& c : {Case{"AttributeFade(1, 50)", "true", 1, intensityId, 50000},
                          {"AttributeFade(1, 20, 0)", "true", 1, intensityId, 20000},
                          {"AttributeFade(201, 'PAN', 20)", "true", spot, panId, 20000},
                          {"AttributeFade(201, 'tilt', -30.5, 0)", "true", spot, tiltId, -30500},
                          {"AttributeFade(201, 2, 10, 0)", "true", spot, tiltId, 10000},
                          {"AttributeFade(1, 'pan', 20)", "false", 1, intensityId, 20000},
                          {"AttributeFade(201, 'pans', 20)", "false", spot, panId, 20000},
                          {"AttributeFade(999, 1)", "false", 1, intensityId, 20000},
                          {"AttributeFade(1, 'intensity', 1, 2, 3)", "true", 1, intensityId, 0},
                          {"AttributeFadeDMX(201, 255)", "true", spot, intensityId, 100000},
                          {"AttributeFadeDMX(201, 128, 0)", "true", spot, intensityId, 50196},
                          {"AttributeFadeDMX(201, 'intensity', 128, 128)", "true", spot, intensityId, 50392},
                          {"AttributeFadeDMX(201, 'pan', 0, 0, 0)", "true", spot, panId, -270000},
                          {"AttributeFadeDMX(201, 'pan', 'x')", "false", spot, panId, -270000},
                          {"AttributePark(1, 70)", "true", 1, intensityId, 70000},
                          {"AttributeFade(1, 30)", "true", 1, intensityId, 70000},
                          {"FixtureUnPark('#1')", "true", 1, intensityId, 30000}}) {
        EXPECT_EQ(Call(c.call), c.result) << c.call;
        Pass(0ms);
        EXPECT_EQ(Value(c.fixture, c.attribute), c.value) << c.call;
    }
    Run("API.AttributeFade(1, 80, 2)");
    Pass(1s);
    // The fade starts at the 30000 left by the last row, so half of the way to 80000 is 55000. The
    // tolerance covers the time that Pass adds for settling.
    EXPECT_NEAR(Value(1), 55000, 4000);
    Pass(1s);
    EXPECT_EQ(Value(1), 80000);
}

TEST_F(AttributeFunctionsTest, SetAValueForEachFixture) {
    const auto levels = [] { return std::vector{Value(1) / 1000, Value(2) / 1000, Value(3) / 1000}; };
    struct Case {
        const char* arguments;
        std::vector<int> levels;
    };
    // Values are handed out in the order of the set, and the last one serves the fixtures that
    // remain: 10, 20 over 1/3 gives 10, 20, 20, while 1, 2, 3 over 3/1 gives fixture 3 the 1.
    // Among several values an 'x' skips its fixture, so fixture 2 keeps its 2; as the sole value
    // it takes the fixture to 0.
    for (const Case& c : std::initializer_list<Case>{{"'1/3', 'intensity', 10, 20", {10, 20, 20}},
                                                     {"'LIVE', '3/1', 'intensity', 1, 2, 3", {3, 2, 1}},
                                                     {"'1/3', 'intensity', 50, 'x', 60", {50, 2, 60}},
                                                     {"2, 'intensity', 'x'", {50, 0, 60}},
                                                     {"'1/3', 'nothing', 10", {50, 0, 60}},
                                                     {"'1/3', 'intensity'", {50, 0, 60}},
                                                     {"{}, 'intensity', 1", {50, 0, 60}},
                                                     {"'blind', '1/3', 'intensity', 99", {50, 0, 60}}}) {
        EXPECT_EQ(Run(std::string("KX.AttributeSetValue(") + c.arguments + ")"), "") << c.arguments;
        Pass(0ms);
        EXPECT_EQ(levels(), c.levels) << c.arguments;
    }
    // The blind value did not reach the outputs in the last row, but it is found under the handle
    // of the session.
    EXPECT_EQ(fixturePool->GetFixture(2)->GetIntensityLevel(ConsoleSession()->state.handle), 99000);
    Run("API.AttributeSetValue('1/3', 'FadeTime', 2, 'intensity', 100)");
    Pass(1s);
    // Fixture 2 was at 0 on the outputs, so one of two seconds brings it to about half of 100000.
    EXPECT_NEAR(Value(2), 50000, 5000);
}

TEST_F(AttributeFunctionsTest, BytesOnAWheelTakeTheModeThatTheyNeed) {
    constexpr std::uint32_t gobo = 4, spin = 5, rotate = 8;
    constexpr int goboChannel = 613, indexChannel = 614;
    // Channels are counted from 1 as in the patch, the output values from 0.
    const auto level = [](int channel) { return int(outputDevices->GetOutputValue(channel - 1)); };
    EXPECT_EQ(Call("AttributeFadeDMX(201, 'gobo', 20)"), "true");
    Pass(50ms);
    EXPECT_EQ(Value(spot, gobo), 3000);
    EXPECT_EQ(level(goboChannel), 20);
    EXPECT_EQ(Call("AttributeFadeDMX(201, 'gobo rotate', 200)"), "true");
    Pass(50ms);
    EXPECT_EQ(level(indexChannel), 200);
    EXPECT_EQ(Call("AttributeFadeDMX(201, 'gobo', 30)"), "true");
    Pass(50ms);
    EXPECT_EQ(level(indexChannel), 200) << "a gobo that turns may be another one";
    EXPECT_EQ(Call("AttributeFadeDMX(201, 'gobo spin', 200)"), "true");
    Pass(50ms);
    // The spin goes out on the same channel as the gobo. Byte 200 there belongs to the spin, which
    // is why the next call, asking for it as a gobo, is refused.
    EXPECT_EQ(level(goboChannel), 200);
    EXPECT_EQ(Call("AttributeFadeDMX(201, 'gobo', 200)"), "false") << "that is no gobo";
    EXPECT_NE(Value(spot, spin), 0);
    EXPECT_NE(Value(spot, rotate), 0);
}

TEST_F(AttributeFunctionsTest, AComponentKeepsTheModelOfItsColourAndEndsAtFull) {
    Run("API.AttributeSetValue(202, 'argb', 0xFFFF0000) API.PatchFixture(202, 301) API.SetLevel(202, '100%')");
    const auto colour = [this] {
        Pass(50ms);
        // With the light patched at 301, the indexes 304 to 306 are its fifth to seventh channels.
        return std::vector<int>{outputDevices->GetOutputValue(304), outputDevices->GetOutputValue(305),
                                outputDevices->GetOutputValue(306)};
    };
    // The first colour component also carries the bits of the colour model. If a call replaced
    // them, or let 150 run past full, the output would no longer be pure red. Bytes 255 and 255
    // would likewise come to slightly more than 100 percent.
    for (const char* call :
         {"AttributePark(202, 'color a', 100)", "AttributePark(202, 'color a', 150)", "FixtureUnPark('#202')",
          "AttributeFade(202, 'color a', 150)", "AttributeFadeDMX(202, 'color a', 255, 255)"}) {
        Run(std::string("API.") + call);
        EXPECT_THAT(colour(), testing::ElementsAre(255, 0, 0)) << call;
    }
}

TEST_F(AttributeFunctionsTest, AColourIsRedGreenAndBlue) {
    const auto color = [](std::uint32_t fixture) {
        const auto part = [=](std::uint32_t id) { return Value(fixture, id); };
        const std::int32_t a = part(11);
        // The model is read from the first component; the expected values below carry its bits in
        // each of the three.
        return ConvertColorModel(static_cast<ColorModel>(a & colorModelMask), ColorModel::Rgb, {a, part(12), part(13)});
    };
    constexpr int rgb = static_cast<int>(ColorModel::Rgb);
    // Both texts mean the same 32 bits, once unsigned and once signed. The green byte 0x80 is 128
    // / 255, hence 50196. Setting 0 first keeps the second round from passing on the colour of the
    // first.
    for (const char* value : {"0xFFFF8000", "-32768"}) {
        Run(std::string("API.AttributeSetValue(202, 'argb', 0) API.AttributeSetValue(202, 'argb', ") + value + ")");
        Pass(0ms);
        EXPECT_EQ(color(led), (ColorTriple{rgb | 100000, rgb | 50196, rgb})) << value;
    }
    Run("API.AttributeSetValue('pixelmapper', 203, 'argb', 0x800000FF)");
    Pass(0ms);
    // The alpha byte 0x80 covers 128 / 255 of the white, so red and green keep about 49.8 percent
    // and blue stays full.
    EXPECT_EQ(color(otherLed), (ColorTriple{rgb | 49805, rgb | 49805, rgb | 100000})) << "half blue over white";
}
