#include "bramble_ui/facade/OutputApi.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "core/Dmx.h"
#include "core/EngineState.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/rooms/MemoryControl.h"
#include "records/ShowSettings.h"
#include "scripting/ConsoleActions.h"
#include "values/FadeClass.h"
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

int toLevel(double master) { return std::clamp(toThousandths(master * 100), 0, fullLevel); }

void routeOutputs() {
    constexpr int highestOffset = 0xFFFF;
    outputDevices->ClearAllRoutes();
    DeviceRouting& ports = *outputDevices->FindDevice(ProtocolType::ConsoleDmx);
    ports.AddRoute({1, universeSize, 1, RouteSource::Live, "DMX Port A"});
    ports.AddRoute({universeSize + 1, 4 * universeSize, universeSize + 1, RouteSource::Live, "DMX Port B"});
    for (const auto& [type, offset, notes] : protocols) {
        if (offset() < 0 || offset() > highestOffset) continue;
        // For all that is patched later too: only the universes of the patch are sent.
        outputDevices->FindDevice(type)->AddRoute(
            {1, maxOutputs, offset() * universeSize + 1, RouteSource::Live, notes});
    }
}

void routeInput() {
    const int choice = SettingsApi::dmxInProtocol();
    const bool isOn = choice >= 1 && choice <= std::ssize(protocols);
    outputDevices->SetInputProtocol(isOn ? protocols[choice - 1].type : ProtocolType());
    MemoryControl::SetDmxInputMemories({isOn, SettingsApi::dmxInUniverse(), SettingsApi::dmxInPage(),
                                        SettingsApi::dmxInOffset(), SettingsApi::dmxInMode() == 1});
}
}  // namespace

double OutputApi::grandMasterLevel() { return facadeState.grandMaster; }

void OutputApi::setGrandMaster(double level) {
    const EngineAccess engine;
    FadeGrandMaster(0, toLevel(level), 0);
    const double before = std::exchange(facadeState.grandMaster, double(toLevel(level)) / fullLevel);
    if (before != facadeState.grandMaster) engine.announce(&FacadeCore::grandMasterChanged);
}

bool OutputApi::isGrandMasterBlackout() { return facadeState.isGrandMasterBlackout; }

void OutputApi::setGrandMasterBlackout(bool isOn) {
    const EngineAccess engine;
    facadeState.isGrandMasterBlackout = isOn;
    if (engine && showSettings->grandMasters[0].isBlackout != isOn) SetGrandMasterBlackout(0, isOn);
}

double OutputApi::faderMasterLevel() {
    const EngineAccess engine;
    return double(MemoryControl::GetFaderMaster().level) / fullLevel;
}

void OutputApi::setFaderMaster(double level) {
    const EngineAccess engine;
    MemoryControl::SetFaderMaster(toLevel(level));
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
    const int faderMaster = MemoryControl::GetFaderMaster().level;
    if (std::exchange(facadeState.faderMaster, faderMaster) != faderMaster) {
        engine.announce(&FacadeCore::faderMasterChanged);
    }
    if (!engine || isShowNew) return;
    const GrandMaster& master = showSettings->grandMasters[0];
    facadeState.isGrandMasterBlackout = master.isBlackout;
    const FadeClass* const fade = fadePool->Find(master.levelFade);
    const double level = fade == nullptr ? 1 : double(fade->GetEndValue()) / fullLevel;
    if (std::exchange(facadeState.grandMaster, level) != level) engine.announce(&FacadeCore::grandMasterChanged);
}

bool OutputApi::outputsEnabled() { return ::outputsEnabled; }

void OutputApi::setOutputsEnable(bool isEnabled) { SetOutputsEnable(isEnabled); }

void OutputApi::rebuildOutputRouting() {
    const EngineAccess engine;
    if (!engine) return;
    routeOutputs();
    routeInput();
}
