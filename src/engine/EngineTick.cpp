#include "EngineTick.h"

#include <QScopedValueRollback>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/LoopStatistics.h"
#include "core/PtrMapClass.h"
#include "lua/TelnetServerClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/FadeSources.h"
#include "playback/PlaybackTick.h"
#include "playback/rooms/MemoryControl.h"
#include "show/ShowFiles.h"
#include "show/backup/TelnetClientDataClass.h"
#include "show/backup/TrackingStateFileClass.h"
#include "surfaces/hardware/HardwareLines.h"
#include "surfaces/panel/HardwareLinkClass.h"
#include "surfaces/stations/IoModulesClass.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"
#include "surfaces/stations/SystemStateProtocolClass.h"
#include "triggers/TriggersTick.h"
#include "values/ValuesTick.h"

namespace {
void PurgePools() {
    for (PtrMapClass* pool : poolRegistry) pool->PurgeDeleted();
}

void ServeApi() {
    if (apiServer != nullptr) apiServer->Poll();
}

void KeepStateFile() { trackingStateFile.Update(); }

void ApplyInput() {
    if (outputDevices != nullptr) outputDevices->ApplyInput();
}

void SendOutputs() {
    if (outputSendHold > 0) {
        --outputSendHold;
    } else if (outputDevices != nullptr) {
        outputDevices->SendOutputs();
    }
}

void LetOthersIn() { engineLock.HandOver(); }

/// What a tick does, in its order. A part of the engine that has something to do in every tick has a row here.
// clang-format off
constexpr void (*passes[])() = {
    ApplyInput,
    FollowHardware,
    FollowLookInputs,
    MemoryControl::FollowDmxInput,
    FollowGrandMasters,
    ApplyVariables,
    FollowIoModules,
    RunTimecode,
    StepFades,
    RunCueLists,
    EvaluateAttributes,
    FinishFades,
    MoveInBlack,
    FollowWallStations,
    SendOutputs,
    SendStationState,
    CountFullPass,
    RunLooks,
    MemoryControl::FollowMemoryPages,
    PurgePools,
    RefreshFadeOwners,
    FollowPanels,
    RunTimeEvents,
    KeepCheckpoints,
    ServeApi,
    KeepStateFile,
    LetOthersIn,
};
// clang-format on

/// Those of them that only move the light.
constexpr void (*lightPasses[])() = {StepFades, EvaluateAttributes, FinishFades, SendOutputs, CountFullPass};
bool isMovingLight = false;  ///< one of these runs; it may have started the script that asks

void RunPass(void (*pass)()) {
    const QScopedValueRollback moving(isMovingLight, std::ranges::count(lightPasses, pass) > 0);
    pass();
}
}  // namespace

void engineTick() {
    if (remoteHardware && hardwareLink != nullptr) hardwareLink->ServeRemoteLink();
    if (trackingBackup != nullptr) trackingBackup->Poll();  // also while no show is open
    tickWaitingForShowLock = true;
    EngineGuard guard;
    tickWaitingForShowLock = false;
    nowMs = GetEngineTimeMs();
    loopStatistics.AddTick(nowMs);
    if (!engineReady) DropHardwareInput();
    for (const auto pass : passes) {
        // A script may close the show in the middle of a tick.
        if (!engineReady || shuttingDown) break;
        RunPass(pass);
    }
    loopStatistics.AddDuration(GetEngineTimeMs() - nowMs.load());
}

void KeepLightMoving() {
    const EngineTime now = GetEngineTimeMs();
    if (isMovingLight || !engineReady || now - nowMs.load() < std::chrono::milliseconds(loopPeriodMs)) return;
    nowMs = now;
    for (const auto pass : lightPasses) RunPass(pass);
    if (apiServer != nullptr) apiServer->PollTransfers();  // a stand-by that hears nothing would take over
}
