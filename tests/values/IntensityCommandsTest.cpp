/*
 * Sends level commands to five patched fixtures and reads the intensities after a tick. A command
 * names its fixtures by text or works on the current selection, and may set a level, shift it,
 * fade to it, scale a look, dim the rest or park. Cues run underneath, so the tests also show
 * which value a command starts from and what is left when the programmer lets go.
 */
#include <gtest/gtest.h>

#include "values/IntensityCommands.h"
#include "values/Programmer.h"
#include "values/ValuesSupport.h"

namespace {
struct IntensityCommandsTest : testing::Test, RunningShow {
    IntensityCommandsTest() {
        for (std::uint32_t number = 1; number <= 5; ++number) Patch(number);
    }
    static AttributeClass& Intensity(std::uint32_t number) {
        return *fixturePool->GetFixture(number)->GetIntensityAttribute();
    }
    // Works on fixture 1 and reads the value after one tick, so with a fade time the result is
    // where the fade begins, not where it ends.
    std::int32_t LevelAfter(const QString& text, std::int32_t fadeMs = 0) {
        EXPECT_TRUE(ApplyLevelText(session, "1", text, fadeMs)) << text.toStdString();
        Tick();
        return Intensity(1).finalValue;
    }
};
}  // namespace

TEST_F(IntensityCommandsTest, LevelsAreReadAsScriptsWriteThem) {
    struct Case {
        const char* text;
        std::int32_t level;
    };
    // The cases build on each other, because a sign shifts the level that the case before left.
    // 128 of 255 is 50196, +10% makes 60196, and L51 is 51 of 255 or 20000, which leads down to
    // 40196. Results stop at 0 and 100000, even for a number too large for 32 bits.
    for (const Case& c : {Case{"50%", 50000},
                          {"128", 50196},
                          {"X80", 50196},
                          {"+10%", 60196},
                          {"-L51", 40196},
                          {"-99%", 0},
                          {"XfF", 100000},
                          {"-", 100000},
                          {"", 0},
                          {"4294967296", 100000},
                          {"101%", 100000}}) {
        EXPECT_EQ(LevelAfter(c.text), c.level) << c.text;
    }
    // A refused text must not select its fixture either, which is why 2 is missing from the
    // selection afterwards.
    for (const char* text : {"x80", "50%%", "5 0", "F", "+-5", "XG"}) {
        EXPECT_FALSE(ApplyLevelText(session, "2", text, 0)) << text;
    }
    EXPECT_EQ(FormatSelectionAsText(liveBuffer), "1");
    // These fixtures join 1 in the selection. The empty text below then means the whole selection,
    // so three lamps at 30000 add up to 90000.
    ApplyLevelText(session, "3/4", "20%", 0);
    ApplyLevelText(session, "", "30%", 0);
    Tick();
    EXPECT_EQ(Intensity(1).finalValue + Intensity(3).finalValue + Intensity(4).finalValue, 90000);
}

TEST_F(IntensityCommandsTest, LevelsFadeFromWhereTheLampIs) {
    RunCue(Intensity(1), 50000);
    Tick();
    fixturePool->GetFixture(1)->Select(liveBuffer);
    Tick(3);
    RunCue(Intensity(1), 40000);
    Tick(3);
    EXPECT_EQ(LevelAfter("100%", 1100), 40000);
    Tick(24);
    EXPECT_EQ(Intensity(1).finalValue, 70000);
    // The first fade ran from 40000 to 100000 and is half way at 70000. The new one starts from
    // there and not from the level that was aimed at.
    EXPECT_EQ(LevelAfter("20%", 1100), 70000);
    Wait(1200ms);
    EXPECT_EQ(Intensity(1).finalValue, 20000);
}

TEST_F(IntensityCommandsTest, ALookKeepsItsBalance) {
    constexpr Handle look(0x7E000001);
    // The level given by the command scales the one in the look: 50% of 40000 is 20000. The
    // proportional command then halves that again to 10000.
    items.values[look] = {{Intensity(1).handle, 40000}, {Intensity(2).handle, 0}};
    for (const std::uint32_t number : {1u, 2u, 3u}) {
        fixturePool->GetFixture(number)->Select(liveBuffer);
        fixturePool->GetFixture(number)->selectGroup = look.value();
    }
    SetSelectedIntensity(session, 50000, LevelMode::Absolute);
    Tick();
    EXPECT_EQ(Intensity(1).finalValue, 20000);
    EXPECT_EQ(Intensity(2).finalValue, 50000) << "0 in a look means that it leaves the level open";
    EXPECT_FALSE(Intensity(3).TestManualFadeFlags(liveBuffer, ValueFlag::Held)) << "not in the look";
    SetSelectedIntensity(session, 50000, LevelMode::Proportional);
    Tick();
    EXPECT_EQ(Intensity(1).finalValue, 10000);
}

TEST_F(IntensityCommandsTest, RemDimLeavesTheSelectedAlone) {
    const std::int32_t levels[] = {0, 30000, 4000, 6000, 60000};
    for (std::uint32_t number = 1; number <= 4; ++number) RunCue(Intensity(number), levels[number - 1]);
    RunCue(Intensity(5), levels[4], 0, otherCue);
    fixturePool->GetFixture(1)->Select(liveBuffer);
    fixturePool->GetFixture(2)->Select(liveBuffer);
    Tick();
    const auto total = [&] {
        Tick();
        std::vector<std::int32_t> shown;
        for (std::uint32_t number = 1; number <= 5; ++number) shown.push_back(Intensity(number).finalValue);
        return shown;
    };
    // A selected fixture at 0 comes up to 80000, while the one at 30000 keeps its level. Of the
    // others, 4000 is low enough to stay and 6000 goes out. Fixture 5 belongs to another cue list,
    // so it goes out with the second call, which names no list.
    RemDim(session, liveBuffer, cueList);
    EXPECT_EQ(total(), std::vector({80000, 30000, 4000, 0, 60000}));
    RemDim(session, liveBuffer);
    EXPECT_EQ(total(), std::vector({80000, 30000, 4000, 0, 0}));
}

TEST_F(IntensityCommandsTest, AParkedLevelOutlivesTheProgrammer) {
    ApplyLevelText(session, "1/2", "50%", 0);
    fixturePool->GetFixture(2)->Deselect(liveBuffer);
    // Parking works on the selection, so 2 keeps its 50000. It also lets go of the value and the
    // selection of 1, and the parked level shows in what is sent but not in finalValue.
    ParkIntensityAt(session, 30000);
    Tick(2);
    EXPECT_EQ(Intensity(1).sentValue, 30000);
    EXPECT_EQ(Intensity(1).finalValue, 0) << "the programmer let it go";
    EXPECT_EQ(Intensity(2).sentValue, 50000);
    EXPECT_EQ(FormatSelectionAsText(liveBuffer), "");
}
