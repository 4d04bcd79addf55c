/*
 * Tests how outputs, devices and routes are kept, mostly as text through the OutputsTest helpers.
 * Patch changes go either straight to the stage or into an edit copy, which reaches the stage on
 * commit or is dropped on discard. Some tests depend on productMode, which decides about default
 * routes and Quillnet ids.
 */
#include <gmock/gmock.h>

#include "Support.h"
#include "core/SettingsStore.h"
#include "outputs/OutputsTest.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"

using testing::ElementsAre;

namespace {
// Builds a new device for each call, because the id is settled when the device is made.
std::uint32_t NewQuillnetId() { return StreamingDeviceQuillnetClass(1).deviceId; }
}  // namespace

TEST_F(OutputsTest, EveryProtocolHasItsDevice) {
    for (const int type : {1, 2, 3, 4, 5, 6, 9}) {
        const DeviceRouting* const device = outputDevices->FindDevice(ProtocolType(type));
        ASSERT_NE(device, nullptr) << type;
        EXPECT_EQ(device->type, ProtocolType(type));
    }
    // Console DMX input has no device of its own and shares that of the output, while type 8 has
    // none at all.
    EXPECT_EQ(outputDevices->FindDevice(ProtocolType::ConsoleDmxInput)->type, ProtocolType::ConsoleDmx);
    EXPECT_EQ(outputDevices->FindDevice(ProtocolType(8)), nullptr);
}

TEST_F(OutputsTest, RoutesStandInTheOrderOfTheirOutputs) {
    DeviceRouting& device = *outputDevices->FindDevice(ProtocolType::ArtNet);
    // Outputs and channels count from 1 and a range can't run backwards, so none of these three
    // may become a route.
    for (const RouteEntry& nonsense : {RouteEntry{0, 5, 1}, RouteEntry{5, 4, 1}, RouteEntry{1, 5, 0}}) {
        device.AddRoute(nonsense);
    }
    device.AddRoute({513, 1024, 1});
    device.AddRoute({1, 512, 1, RouteSource::Blind});
    device.AddRoute({513, 600, 1, RouteSource::Live, "again", 77});
    // Routes are sorted by first output. The two that begin at 513 overlap, which is allowed, and
    // keep the order in which they were added.
    EXPECT_THAT(Routes(), ElementsAre("4: 1-512 to 1, 2, ", "4: 513-1024 to 1, 1, ", "4: 513-600 to 1, 1, again"));
    EXPECT_EQ(device.routes()[1].id, 9);
    const int stamp = patchStamp;
    device.RemoveRoute(9);
    EXPECT_EQ(patchStamp, stamp + 1);
    // The route is already gone, so nothing changes and the stamp must stand still.
    device.RemoveRoute(9);
    EXPECT_EQ(patchStamp, stamp + 1);
    EXPECT_EQ(device.routes()[1].id, 77);
}

TEST_F(OutputsTest, ANewPatchHasTheUsualRoutes) {
    outputDevices->SetOutputCount(512);
    EXPECT_THAT(Routes(), ElementsAre("1: 1-512 to 1, 1, DMX Port A", "1: 513-1024 to 513, 0, DMX Port B",
                                      "1: 1025-1536 to 1025, 0, DMX Port C", "1: 1537-2048 to 1537, 0, DMX Port D",
                                      "3: 1-2048 to 1, 0, NetDMX 4 Universes"));
    productMode = true;
    // The release builds the default patch anew, this time under productMode, which has other
    // routes and no outputs.
    outputDevices->OnRelease();
    EXPECT_EQ(outputDevices->GetOutputCount(), 0);
    EXPECT_EQ(outputDevices->GetCurrentPatch().name, "Default Patch");
    EXPECT_THAT(Routes(), ElementsAre("1: 1-512 to 1, 1, DMX Port A", "1: 513-2048 to 513, 1, DMX Port B",
                                      "5: 1-2048 to 1, 1, E1.31 2 Universes", "2: 1-2048 to 1, 1, Quillnet 2 Universes",
                                      "4: 1-2048 to 1, 1, Artnet 2 Universes"));
}

TEST_F(OutputsTest, AnEditBringsOnlyItsOwnChanges) {
    Patch(1);
    Patch(2);
    outputDevices->PatchOutput(1, {1, 1, 1});
    outputDevices->PatchOutput(2, {1, 1, 1});
    outputDevices->PatchOutput(1, {2, 1, 1}, false, PatchCopy::Edit);
    outputDevices->UnpatchOutput(2, PatchCopy::Edit);
    EXPECT_THAT(Patched(), ElementsAre("1: 1.1.1", "2: 1.1.1")) << "the edit is not on stage yet";

    // Meanwhile an output is parked, and another one patched for which the patch must grow.
    outputDevices->ParkOutput(1, 50000, 1);
    // The edit copy was made before output 600 existed, so the commit must not cut the patch back
    // to its size.
    outputDevices->PatchOutput(600, {1, 1, 1});
    // What both changed is as the edit has it.
    const auto setFlags = [](std::uint32_t flags) { return [=](OutputEntry& entry) { entry.flags = flags; }; };
    outputDevices->ChangeOutput(3, setFlags(OutputEntry::hasMinimum | 1), PatchCopy::Edit);
    outputDevices->ChangeOutput(3, setFlags(OutputEntry::hasMinimum | OutputEntry::isCaptured | 2));
    outputDevices->CommitEditPatch();
    // The edit never touched isCaptured, so the stage keeps it; the low number was changed on both
    // sides, and the 1 of the edit wins over the 2.
    EXPECT_EQ(Output(3).flags, OutputEntry::hasMinimum | OutputEntry::isCaptured | 1);
    EXPECT_THAT(Patched(), ElementsAre("1: 2.1.1", "600: 1.1.1"));
    EXPECT_EQ(Output(1).flags, 1U);
    EXPECT_EQ(Output(1).parkLevel, 50000);

    outputDevices->UnpatchOutput(1, PatchCopy::Edit);
    outputDevices->DiscardEditPatch();
    // After a discard there is nothing to commit, so output 1 stays with fixture 2.
    outputDevices->CommitEditPatch();
    EXPECT_EQ(Output(1).source.fixture, 2);
}

TEST(StreamingDeviceQuillnetClass, HasAnIdOfItsOwn) {
    EXPECT_EQ(NewQuillnetId() >> 24, 0x29U);
    productMode = true;
    EXPECT_LT(NewQuillnetId(), 0xFFFFFFU);
    EXPECT_NE(NewQuillnetId(), NewQuillnetId());
    SetSettingUInt("QuillnetID", 1234);
    EXPECT_EQ(NewQuillnetId(), 1234U);
    RemoveSetting("QuillnetID");
    // There is no fixture here to reset the mode, so the test does it, as it does with the
    // setting.
    productMode = false;
}
