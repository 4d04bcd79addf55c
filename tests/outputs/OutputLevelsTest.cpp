/*
 * Checks the way from a dimmer's sentValue to the byte that an output sends. OutputLevelsTest
 * writes sentValue itself, in thousandths of a percent, and reads bytes after SendOutputs(): 80000
 * gives 204 of 255. A new sentValue has no effect until its output is in changedOutputs or a full
 * pass is requested, while patching and output settings take effect without that. TypedOutputsTest
 * starts earlier, with values that the tick computes, and also turns incoming levels back into
 * values.
 */
#include <gmock/gmock.h>

#include "library/LibrarySupport.h"
#include "outputs/OutputsTest.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "values/ChangedOutputs.h"
#include "values/FullPass.h"
#include "values/SessionState.h"
#include "values/ValuesSupport.h"

using testing::ElementsAre;

namespace {
constexpr Handle halfProfile(0x0D000900);

/// Dimmers at the first outputs, all at 80 percent.
struct OutputLevelsTest : OutputsTest {
    OutputLevelsTest() {
        outputDevices->SetOutputCount(1024);
        outputDevices->PatchFixtureRange("1/10", Handle(), 1, 1);
        for (FixtureClass* fixture : fixturePool->fixtures()) fixture->GetIntensityAttribute()->sentValue = 80000;
        profilePool->Allocate(halfProfile)->SetPoints({{0, 0, {}}, {100, 50, {}}});
        Level(1);
        fullPassCountdown = 0;
    }
    /// What output 1 or another sends after a tick.
    static int Level(int output) {
        outputDevices->SendOutputs();
        return outputDevices->GetOutputValue(output - 1);
    }
};
}  // namespace

TEST_F(OutputLevelsTest, ComputesWhatChanged) {
    EXPECT_EQ(Level(1), 204);
    AttributeClass& intensity = *fixturePool->GetFixture(1)->GetIntensityAttribute();
    intensity.sentValue = 50000;
    EXPECT_EQ(Level(1), 204) << "nobody said that it changed";
    // These indexes count from 0: 0 is output 1, and 5000 lies beyond the 1024 outputs and must do
    // no harm.
    changedOutputs.Add(0);
    changedOutputs.Add(5000);
    EXPECT_EQ(Level(1), 127);
    intensity.sentValue = 100000;
    RequestFullPasses(1);
    EXPECT_EQ(Level(1), 255);
    fullPassCountdown = 0;

    outputDevices->PatchOutput(1, {});
    EXPECT_EQ(Level(1), 0);
    outputDevices->PatchOutput(600, {1, 1, 1});
    EXPECT_EQ(Level(600), 255);
    outputDevices->DeleteFixture(1, true);
    Purge();
    EXPECT_EQ(Level(600), 0);
    EXPECT_EQ(outputDevices->GetOutputValue(1024), 0);
}

TEST_F(OutputLevelsTest, AppliesWhatIsSetForAnOutput) {
    using Entry = OutputEntry;
    constexpr std::uint32_t bounds = Entry::hasMinimum | Entry::hasMaximum;
    struct Case {
        const char* name;
        Entry entry;
        int level;
    };
    // Numbers without their flag count for nothing. Proportion and profile both apply: half of 80
    // percent is 40, the profile halves that to 20, and 51 is sent. Twice 80 stops at 255, a
    // missing profile changes nothing, and a highlight is held by the maximum, which a capture
    // goes past.
    for (const Case& c : {
             Case{"nothing", {.proportion = 0, .minimumLevel = 100000, .maximumLevel = 0}, 204},
             {"proportion", {.flags = Entry::hasProportion, .proportion = 50000}, 102},
             {"more than there is", {.flags = Entry::hasProportion, .proportion = 200000}, 255},
             {"profile", {.profile = halfProfile}, 102},
             {"missing profile", {.profile = Handle(0x0D000999)}, 204},
             {"proportion, then profile",
              {.profile = halfProfile, .flags = Entry::hasProportion, .proportion = 50000},
              51},
             {"minimum", {.flags = bounds, .minimumLevel = 90000}, 229},
             {"maximum", {.flags = bounds, .maximumLevel = 50000}, 127},
             {"highlight", {.flags = bounds | Entry::isHighlighted, .maximumLevel = 50000}, 127},
             {"capture", {.flags = bounds | Entry::isCaptured, .maximumLevel = 50000, .captureLevel = 100000}, 255},
         }) {
        outputDevices->ChangeOutput(2, [&](Entry& entry) {
            // The whole entry is replaced so that nothing stays from the case before. Without its
            // old source the output would no longer follow its dimmer.
            const FixtureChannel source = entry.source;
            entry = c.entry;
            entry.source = source;
        });
        EXPECT_EQ(Level(2), c.level) << c.name;
    }
    EXPECT_EQ(Level(1), 204);
}

TEST_F(OutputLevelsTest, ParksByGroups) {
    // Groups are bits: 2 is the second one, and 3 is the first and second together.
    outputDevices->ParkOutput(1, 10000, 2);
    outputDevices->ParkOutput(2, 20000, 3);
    EXPECT_EQ(Level(1), 25);
    EXPECT_EQ(Level(2), 51);
    outputDevices->SetParkGroupActive(2, false);
    EXPECT_FALSE(outputDevices->IsParkGroupActive(2));
    EXPECT_EQ(Level(1), 204);
    outputDevices->SetParkGroupActive(7, true);
    EXPECT_EQ(Level(1), 25);
    // Output 0 stands for all of them. Output 1 stays parked because its group 2 shares no bit
    // with group 1.
    outputDevices->UnparkOutput(0, 1);
    EXPECT_EQ(Level(1), 25);
    EXPECT_EQ(Level(2), 204) << "group 3 has all bits of group 1";
    outputDevices->CaptureOutput(1, 0);
    EXPECT_EQ(Level(1), 0);
    // A capture lies over parking, so both have to go before the dimmer's own 80 percent return.
    outputDevices->ReleaseOutput(0);
    outputDevices->UnparkOutput(1, 7);
    EXPECT_EQ(Level(1), 204);
}

TEST_F(OutputLevelsTest, ShowsWhichLampItIs) {
    SessionState session;
    consoleSessionState = &session;
    fixturePool->GetFixture(1)->GetIntensityAttribute()->sentValue = 0;
    outputDevices->FlashOutput(1);
    session.doFlashesBlink = true;
    for (const bool phase : {true, false, true}) {
        blinkPhase = phase;
        EXPECT_EQ(Level(1), phase ? 204 : 0);
    }
    session.doFlashesBlink = false;
    blinkPhase = false;
    EXPECT_EQ(Level(1), 204);
    outputDevices->FlashOutput(0);
    EXPECT_EQ(Level(1), 0);
    // The session lives on this function's stack, so the pointer must not outlast it.
    consoleSessionState = nullptr;

    outputDevices->SelectOutput(700);
    // Selecting output 1 takes the highlight away from 700. Selecting 0 leaves none, which reads
    // back as -1.
    outputDevices->SelectOutput(1);
    EXPECT_EQ(Level(700), 0);
    EXPECT_EQ(Level(1), 204);
    EXPECT_EQ(outputDevices->highlightedOutput(), 1);
    outputDevices->SelectOutput(0);
    EXPECT_EQ(Level(1), 0);
    EXPECT_EQ(outputDevices->highlightedOutput(), -1);
}

namespace {
/// A moving light whose values run all the way from its fades to the outputs, from output 11 on.
struct TypedOutputsTest : testing::Test, RunningShow {
    const TestLibrary library{
        "type 5 Generic Spot A\n1+2 Pan -270 270\n3 \"Color Wheel\"\nat 0-9 Open\nat 10-19 Red\n"
        "4 Red\n5 Green\n6 Blue\n"};

    TypedOutputsTest() {
        outputDevices = std::make_unique<StreamingDevicesClass>();
        outputDevices->PatchFixtureRange("1", Handle(0x1B000005), 11, 1);
        outputDevices->PatchFixtureRange("2", Handle(), 20, 1);
    }
    /// What the moving light gets after a tick.
    std::vector<int> Levels() {
        Tick();
        outputDevices->SendOutputs();
        // Outputs 11 to 16: two bytes of pan, the color wheel, then red, green and blue.
        const auto levels = outputDevices->GetOutputLevels().subspan(10, 6);
        return {levels.begin(), levels.end()};
    }
    static AttributeClass& Attribute(std::uint32_t id) { return *fixturePool->GetFixtureAttribute(1, id); }
};
}  // namespace

TEST_F(TypedOutputsTest, ValuesOfAFixtureReachItsChannels) {
    constexpr int rgb = static_cast<int>(ColorModel::Rgb);
    Tick(3);
    // Pan 0 is the middle of -270 to 270, half of 65535 or 0x7FFF, hence 127 and 255. The 135
    // degrees set next are three quarters of the way, 0xBFFF, hence 191 and 255.
    EXPECT_THAT(Levels(), ElementsAre(127, 255, 0, 0, 0, 0));
    SetByHand(Attribute(panId), 135000);
    SetByHand(Attribute(firstColorId), 100000 | rgb);
    SetByHand(Attribute(firstColorId + 1), 50000 | rgb);
    SetByHand(Attribute(lastColorId), rgb);
    EXPECT_THAT(Levels(), ElementsAre(191, 255, 0, 0, 0, 0)) << "no colour without light";
    // The type has no dimmer channel, so the colours carry the intensity: halfway, green is half
    // of a half, 63.
    SetByHand(Attribute(intensityId), 100000, 2200);
    // Levels() ticks once more, which brings the 1078 ms to about the middle of the fade of 2200.
    Wait(1078ms);
    EXPECT_THAT(Levels(), ElementsAre(191, 255, 0, 127, 63, 0)) << "halfway";
    Wait(2s);
    EXPECT_THAT(Levels(), ElementsAre(191, 255, 0, 255, 127, 0));
}

TEST_F(TypedOutputsTest, LevelsThatComeInAreReadAsValues) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    networkThread->Start();
    DmxInput& input = networkThread->FindDevice(ProtocolType::ArtNet)->input;
    input.SetWanted(UniverseMask().set());
    QByteArray levels(universeSize, '\0');
    // ffff is pan at its end, 270 degrees. Red is 0x80, 128 of 255 or 50196 thousandths of a
    // percent, and so is the dimmer at output 20.
    levels.replace(10, 6, QByteArray::fromHex("ffff 0f 8000ff"));
    levels[19] = static_cast<char>(128);
    input.Store({0, levels});

    RowTableClass values = RowTableClass::RangeList(1);
    int answers = 0;
    // The answer can come as late as in ApplyInput(), so the variables it writes to must live
    // until then.
    const auto snapshot = [&](ProtocolType type) {
        outputDevices->SnapshotInput({fixturePool->fixtures().begin(), fixturePool->fixtures().end()}, type,
                                     [&](const RowTableClass& taken) {
                                         values = taken;
                                         ++answers;
                                     });
    };
    snapshot(ProtocolType::ArtNet);
    EXPECT_EQ(answers, 1);
    const auto value = [&](std::uint32_t attribute, std::uint32_t fixture) {
        const int row = values.FindInRanges(Handle::Attribute(attribute, fixture).value());
        return row < 0 ? -1 : static_cast<int>(values.GetPayload(row)[0]);
    };
    EXPECT_EQ(value(panId, 1), 270000);
    EXPECT_EQ(value(firstColorId, 1), 50196 | static_cast<int>(ColorModel::Rgb));
    EXPECT_EQ(value(intensityId, 2), 50196);
    EXPECT_EQ(value(intensityId, 3), -1);

    const auto listen = [&](std::chrono::milliseconds time) {
        Wait(time);
        outputDevices->ApplyInput();
    };
    // With no levels there yet, the snapshot waits. Two seconds are too few for it to give up, and
    // after three it answers with an empty table.
    snapshot(ProtocolType::KiNet);
    listen(2s);
    EXPECT_EQ(answers, 1) << "somebody may still send";
    listen(1s);
    EXPECT_EQ(answers, 2);
    EXPECT_TRUE(values.IsEmpty()) << "what nobody sends is not dark";
    snapshot(ProtocolType::Sacn);
    DmxInput& late = networkThread->FindDevice(ProtocolType::Sacn)->input;
    EXPECT_TRUE(late.IsWanted(0)) << "the console begins to listen";
    late.Store({0, levels});
    listen(50ms);
    EXPECT_EQ(value(intensityId, 2), 50196);
    networkThread.reset();
}
