/*
 * Patches fixtures to outputs, singly and by ranges, deletes them again, and reads the result back
 * as lines of "output: fixture.part.channel", with outputs counted from 1. The tests change the
 * global outputDevices and fixturePool. Later steps build on what earlier ones left patched, so
 * the order within a test matters.
 */
#include <gmock/gmock.h>

#include "Support.h"
#include "outputs/OutputsTest.h"

using testing::ElementsAre;

namespace {
constexpr Handle movingLight(0x1B000007);

struct PatchingTest : OutputsTest {
    /// Five channels and, patched apart, three of a dimmer.
    PatchingTest() {
        LibraryFixtureClass* const type = libraryFixturePool->Allocate(movingLight);
        type->channelCount = 8;
        type->hasPan = true;
        type->partFamilies = {positionFamily, intensityFamily, 0, 0};
        // Channels count from 1 in each part: 7.1.5 is the last of the first part and 7.2.3 the
        // last of the second.
        type->partChannels = {{{1, 5}, {1, 3}, {}, {}}};
    }
};
}  // namespace

TEST_F(PatchingTest, PatchesWholePartsAndSingleChannels) {
    FixtureClass& fixture = Patch(7);
    fixture.libraryType = movingLight;
    outputDevices->PatchOutput(10, {7, 1, 1});
    EXPECT_TRUE(showModified);
    const int stamp = patchStamp;
    SetShowModified(false);
    outputDevices->PatchOutput(10, {7, 1, 1});
    EXPECT_EQ(patchStamp, stamp);
    EXPECT_FALSE(showModified);
    EXPECT_THAT(Patched(), ElementsAre("10: 7.1.1", "11: 7.1.2", "12: 7.1.3", "13: 7.1.4", "14: 7.1.5"));

    outputDevices->UnpatchFixture(7, 1);
    // Channel 3 takes output 20 alone. Channel 1 brings its whole part along, 30 to 32, unless the
    // last argument holds it to one output, as at 21.
    outputDevices->PatchOutput(20, {7, 2, 3});
    outputDevices->PatchOutput(21, {7, 2, 1}, true);
    outputDevices->PatchOutput(30, {7, 2, 1});
    // None of these sources exists: channel 6 of five, a part without channels, parts 5 and 0, and
    // a fixture nobody made. Output 40 stays empty.
    for (const FixtureChannel& wrong : {FixtureChannel{7, 1, 6}, {7, 3, 1}, {7, 5, 1}, {7, 0, 1}, {8, 1, 1}}) {
        outputDevices->PatchOutput(40, wrong);
    }
    EXPECT_THAT(Patched(), ElementsAre("20: 7.2.3", "21: 7.2.1", "30: 7.2.1", "31: 7.2.2", "32: 7.2.3"));
    EXPECT_EQ(fixture.GetPatchText(PatchPart::Intensity), "21+30");
    outputDevices->PatchOutput(30, {});
    EXPECT_EQ(fixture.GetPatchText(PatchPart::Intensity), "21");
    outputDevices->SetOutputPriority(21, 150);
    outputDevices->ParkOutput(21, 50000, 1);
    outputDevices->UnpatchFixture(7);
    EXPECT_TRUE(Patched().isEmpty());
    // The priority belongs to the output and outlives the patch, while parking goes with it.
    EXPECT_EQ(Output(21).priority, 150);
    EXPECT_EQ(Output(21).flags, 0U);
}

TEST_F(PatchingTest, GrowsByUniversesUpToALimit) {
    Patch(1);
    outputDevices->GetCurrentPatch();
    // The cases run on from one another: 513 grows the patch to two universes, and the numbers out
    // of range that follow must leave it at those 1024.
    const std::pair<int, int> cases[] = {{511, 512},
                                         {512, 512},
                                         {513, 1024},
                                         {1024, 1024},
                                         {maxOutputs + 1, 1024},
                                         {INT_MAX, 1024},
                                         {INT_MIN, 1024},
                                         {maxOutputs, maxOutputs}};
    for (const auto& [output, count] : cases) {
        outputDevices->PatchOutput(output, {1, 1, 1});
        EXPECT_EQ(outputDevices->GetOutputCount(), count) << output;
    }
    EXPECT_EQ(Output(maxOutputs).source.fixture, 1);
    outputDevices->PatchOutput(maxOutputs, {1, 2, 1});
    outputDevices->SetOutputCount(700);
    EXPECT_EQ(outputDevices->GetOutputCount(), 1024);
}

TEST_F(PatchingTest, PatchesARangeOfNewFixtures) {
    // Counts down: fixture 3 gets 10, 2 gets 18 and 1 gets 26, eight outputs apart as channelCount
    // says, though just the five of the first part are patched.
    outputDevices->PatchFixtureRange("3/1", movingLight, 10, 1);
    EXPECT_EQ(fixturePool->GetFixture(3)->GetPatchText(PatchPart::Second), "10");
    EXPECT_EQ(fixturePool->GetFixture(1)->GetPatchText(PatchPart::Second), "26");
    EXPECT_TRUE(fixturePool->GetFixture(2)->hasPan);
    outputDevices->PatchFixtureRange("1/2+9", Handle(), 1, 2);
    EXPECT_THAT(Patched(), ElementsAre("1: 1.1.1", "3: 2.1.1", "5: 9.1.1", "10: 3.1.1", "11: 3.1.2", "12: 3.1.3",
                                       "13: 3.1.4", "14: 3.1.5"));
    EXPECT_EQ(fixturePool->GetFixture(9)->listIndex, 3);
    // Output 0 patches fixture 3 nowhere: its five outputs fall away from the eight, and three
    // stay.
    outputDevices->PatchFixtureRange("3", Handle(), 0, 0);
    EXPECT_EQ(Patched().size(), 3);
}

TEST_F(PatchingTest, CollectsTheFixturesOnARangeOfOutputs) {
    // Output n holds fixture 21 - n, so 9, 10 and 11 hold 12, 11 and 10.
    outputDevices->PatchFixtureRange("20/10", Handle(), 1, 1);
    outputDevices->PatchFixtureRange("5", movingLight, 12, 1);
    outputDevices->PatchOutput(512, {10, 1, 1});
    struct Case {
        int first, last;
        bool all;
        std::vector<int> numbers;
    };
    // The ends may come in either order, and what lies beyond the last output is ignored, but a
    // range from 0 finds nothing although outputs 1 to 5 are patched.
    for (const Case& wanted : {Case{13, 9, true, {5, 10, 11, 12}},
                               {9, 13, false, {5}},
                               {7, 7, true, {14}},
                               {512, 512, true, {10}},
                               {500, 600, true, {10}},
                               {600, 600, true, {}},
                               {0, 5, true, {}}}) {
        EXPECT_EQ(outputDevices->CollectPatchedFixtures(wanted.first, wanted.last, wanted.all), wanted.numbers)
            << wanted.first << " to " << wanted.last;
    }
}

TEST_F(PatchingTest, ADeletedFixtureLeavesItsOutputs) {
    outputDevices->PatchFixtureRange("1/2", Handle(), 1, 1);
    outputDevices->DeleteFixture(1, true);
    EXPECT_THAT(Patched(), ElementsAre("2: 2.1.1"));
    EXPECT_EQ(fixturePool->GetFixture(2)->listIndex, 0);
    // The same number can be patched again before the tick has purged the old fixture.
    EXPECT_NE(outputDevices->GetOrCreateFixture(1, true), nullptr);
    Purge();
    // The purge must take the old fixture alone and not the new one with the same number.
    outputDevices->PatchOutput(5, {1, 1, 1});
    EXPECT_EQ(fixturePool->GetFixture(1)->GetPatchText(PatchPart::Intensity), "5");
    EXPECT_EQ(outputDevices->GetOrCreateFixture(0, true), nullptr);
    EXPECT_EQ(outputDevices->GetOrCreateFixture(0x100000, true), nullptr);
}
