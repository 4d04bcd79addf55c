/*
 * Carries out actions on the whole console, either by changing engine state directly or by handing
 * them to the session, pool or server concerned. Functions that depend on such an object test its
 * pointer first and do nothing without it; those with a result then return false.
 */
#include "scripting/ConsoleActions.h"

#include "core/EngineState.h"
#include "core/FileWorkerClass.h"
#include "core/LogFileClass.h"
#include "core/SettingKeys.h"
#include "core/ShowModified.h"
#include "lua/TelnetServerClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/protocols/StreamingDeviceE131Class.h"
#include "playback/cues/CueListClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"
#include "values/FixtureClass.h"
#include "values/Programmer.h"

bool ReleaseProgrammer() {
    SessionClass* const console = ConsoleSession();
    if (console == nullptr || attributePool == nullptr) return false;
    EmptyProgrammer(console->state);
    return true;
}

void ReleaseAllPlaylists() {
    if (cueListPool != nullptr) cueListPool->ForEach([](CueListClass& list) { list.Release(CueTime::Release, true); });
}

void ReleaseDeskAndTechLocks() {
    if (attributePool == nullptr || outputDevices == nullptr) return;
    constexpr std::uint32_t locks = AttributeOptionRecord::parkMode | AttributeOptionRecord::hasOutputOverride;
    attributePool->ForEach([](AttributeClass& attribute) {
        // Attributes without a lock are passed over, so the show counts as modified only when a
        // lock was really removed. Other flags stay as they are.
        if (attribute.options == nullptr || (attribute.options->flags & locks) == 0) return;
        attribute.options->flags &= ~locks;
        attributePool->AddToActiveList(attribute);
        SetShowModified(true);
    });
    outputDevices->UnparkOutput(0, StreamingDevicesClass::everyParkGroup);
}

void SetOutputsEnable(bool isEnabled) {
    engineLog.Write(isEnabled ? "Outputs Enabled By User" : "Outputs Disabled By User", LogCode::UserSoftware);
    outputsEnabled = isEnabled;
}

void SetRoomStationsMuted(int room, bool isMuted) {
    if (networkSlidersButtons == nullptr) return;
    for (NetworkStationClass& station : networkSlidersButtons->items) {
        if (station.room == room) station.mute = isMuted ? -1 : 0;
    }
}

void SetsACNPriority(std::uint8_t priority) {
    // The exchange stores the new value and yields the old one in a single step; an unchanged
    // priority causes no write.
    if (sacnPriority.exchange(priority) == priority) return;
    fileWorker.Start(
        [priority] { WriteSetting(SettingKeys::sacnPriority, priority); });  // the tick must not wait for a disk
}

bool StepFixtureCheck(bool isForward) {
    constexpr Handle fixtureCheckMode(0x01003007);
    SessionClass* const console = ConsoleSession();
    if (console == nullptr || console->state.currentBuffer != fixtureCheckMode) return false;
    // Steps by way of the soft keys 7 and 5 places behind UpperSoftKey1, so this depends on the
    // order of Key.
    const Key key = Key::UpperSoftKey1 + (isForward ? 7 : 5);
    console->QueueKey(key, KeyEvent::Press);
    // Without the release the key would stay held. True means that the presses are queued, not
    // that the step is done.
    console->QueueKey(key, KeyEvent::Release);
    return true;
}

void SetBothConsoleLights(int level) {
    // Clamped before scaling: 7 gives 70, 12 gives 100, -3 gives 0.
    for (std::atomic<int>& light : consoleLights) light = std::clamp(level, 0, 10) * 10;
}

bool OpenSerialLine(int port, bool takesApiLines) {
    if (apiServer == nullptr || port < 1 || port > TelnetServerClass::lastScriptPort) return false;
    using Mode = TelnetSessionClass::Mode;
    apiServer->OpenSerialSession(port, takesApiLines ? Mode::Text : Mode::RawSerial);
    return true;
}
