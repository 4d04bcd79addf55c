/*
 * Passes the two masters over the stage between the interface and the engine, and rebuilds the
 * console's output routes and DMX input from its settings. Levels are fractions outside and whole
 * steps up to fullLevel inside. Both level setters end in followMasters, which compares the
 * engine's levels with those last announced in facadeState, so a move made elsewhere takes the
 * same way to the interface. An EngineAccess may be taken while the caller holds one, as
 * followMasters does here.
 */
#include "bramble_ui/facade/OutputApi.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "core/Dmx.h"
#include "core/EngineState.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/rooms/MemoryControl.h"
#include "scripting/ConsoleActions.h"
#include "values/ValuesTick.h"

namespace {
/// In the order in which the DMX input setting counts them, from 1.
constexpr struct {
    ProtocolType type;
    int (*offset)();
    const char* notes;
} protocols[] = {
    {ProtocolType::Quillnet, SettingsApi::quillnetOffset, "Quillnet"},
    {ProtocolType::ArtNet, SettingsApi::artnetOffset, "Artnet"},
    {ProtocolType::Sacn, SettingsApi::e131Offset, "E1.31"},
    {ProtocolType::SecuredSacn, SettingsApi::securesACNOffset, "Brindle ssACN"},
};

// A fraction that overshoots is held between 0 and fullLevel, which the getters divide by on the
// way back.
int toLevel(double master) { return std::clamp(toThousandths(master * 100), 0, fullLevel); }

// Clearing first keeps a rebuild from adding the same routes a second time.
void routeOutputs() {
    constexpr int highestOffset = 0xFFFF;
    outputDevices->ClearAllRoutes();
    DeviceRouting& ports = *outputDevices->FindDevice(ProtocolType::ConsoleDmx);
    ports.AddRoute({1, universeSize, 1, RouteSource::Live, "DMX Port A"});
    ports.AddRoute({universeSize + 1, 4 * universeSize, universeSize + 1, RouteSource::Live, "DMX Port B"});
    for (const auto& [type, offset, notes] : protocols) {
        // An offset out of range gives the protocol no route. With universes of 512, offset 2 puts
        // output 1 at 2 * 512 + 1 = 1025.
        if (offset() < 0 || offset() > highestOffset) continue;
        // For all that is patched later too: only the universes of the patch are sent.
        outputDevices->FindDevice(type)->AddRoute(
            {1, maxOutputs, offset() * universeSize + 1, RouteSource::Live, notes});
    }
}

// The setting counts from 1, so 2 picks protocols[1]; any number outside the table turns the input
// off. The memories are told in both cases, or they would keep following the old input.
void routeInput() {
    const int choice = SettingsApi::dmxInProtocol();
    const bool isOn = choice >= 1 && choice <= std::ssize(protocols);
    outputDevices->SetInputProtocol(isOn ? protocols[choice - 1].type : ProtocolType());
    MemoryControl::SetDmxInputMemories({isOn, SettingsApi::dmxInUniverse(), SettingsApi::dmxInPage(),
                                        SettingsApi::dmxInOffset(), SettingsApi::dmxInMode() == 1});
}
}  // namespace

double OutputApi::grandMasterLevel() {
    const EngineAccess engine;
    return double(grandMasterPosition.level) / fullLevel;
}

void OutputApi::setGrandMaster(double level, int fadeMs) {
    const EngineAccess engine;
    FadeGrandMaster(0, toLevel(level), fadeMs);
    followMasters();
}

bool OutputApi::isGrandMasterBlackout() {
    const EngineAccess engine;
    return grandMasterPosition.isBlackout;
}

void OutputApi::setGrandMasterBlackout(bool isOn) {
    const EngineAccess engine;
    if (grandMasterPosition.isBlackout != isOn) SetGrandMasterBlackout(0, isOn);
}

double OutputApi::faderMasterLevel() {
    const EngineAccess engine;
    return double(MemoryControl::GetFaderMaster().level) / fullLevel;
}

void OutputApi::setFaderMaster(double level, int fadeMs) {
    const EngineAccess engine;
    MemoryControl::SetFaderMaster(toLevel(level), fadeMs);
    followMasters();
}

bool OutputApi::isFaderMasterBlackout() {
    const EngineAccess engine;
    return MemoryControl::GetFaderMaster().isBlackout;
}

void OutputApi::setFaderMasterBlackout(bool isOn) {
    const EngineAccess engine;
    MemoryControl::SetFaderMasterBlackout(isOn);
}

void OutputApi::followMasters() {
    const EngineAccess engine;
    // The exchange stores the new level before the comparison, so a change is signalled once: the
    // next call finds both equal.
    const auto follow = [&engine](int& announced, int level, void (FacadeCore::*signal)()) {
        if (std::exchange(announced, level) != level) engine.announce(signal);
    };
    follow(facadeState.grandMaster, grandMasterPosition.level, &FacadeCore::grandMasterChanged);
    follow(facadeState.faderMaster, MemoryControl::GetFaderMaster().level, &FacadeCore::faderMasterChanged);
}

// The leading colons reach the engine's variable; without them the name would mean this method.
bool OutputApi::outputsEnabled() { return ::outputsEnabled; }

bool OutputApi::isSending() { return ::outputsEnabled && !backupFollowerFlag; }

void OutputApi::setOutputsEnable(bool isEnabled) { SetOutputsEnable(isEnabled); }

void OutputApi::rebuildOutputRouting() {
    const EngineAccess engine;
    if (!engine) return;
    routeOutputs();
    routeInput();
}
