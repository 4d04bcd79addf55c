/*
 * Brings the program up and takes it down again, in an order on which the pieces depend. The
 * settings are read first, then come the console's objects, the network with its parts, the API
 * and at last the housekeeping. A remote console stops after its objects, so the shutdown meets
 * empty pointers there, and resetting those does nothing. On the way down the housekeeping thread
 * ends before the show, the network and the console's objects go, since its passes use them.
 */
#include "SystemStart.h"

#include <QNetworkInterface>

#include "ConsoleObjects.h"
#include "core/Edition.h"
#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/SettingKeys.h"
#include "lua/LuaSessionClass.h"
#include "lua/TelnetServerClass.h"
#include "outputs/DataLog.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "show/ShowFiles.h"
#include "show/backup/TelnetClientDataClass.h"
#include "surfaces/hardware/HardwareInterface.h"
#include "surfaces/stations/IoModulesClass.h"
#include "surfaces/stations/SystemStateProtocolClass.h"

namespace {
constexpr int apiPorts[] = {23, 11123};

std::unique_ptr<ConsoleObjects> consoleObjects;
std::unique_ptr<BackgroundThreadClass> housekeepingThread;

void ApplyConsolePersonality(int personality) {
    consolePersonality = personality;
    britishSpelling = personality == personality::british || personality == personality::britishAlternate;
}

void ReadStartSettings() {
    for (std::size_t light = 0; light < consoleLights.size(); ++light) {
        consoleLights[light] = ReadSetting(SettingKeys::consoleLights[light]);
    }
    const int stored = ReadSetting(SettingKeys::personality);
    // Takes any number between the two bounds, both included; anything else in the settings
    // becomes the standard personality.
    const bool isStorable = stored >= personality::british && stored <= personality::standard;
    ApplyConsolePersonality(isStorable ? stored : personality::standard);
    // The mark of a run that did not end in good order, or of one that is to come back as it was: the stage stays dark
    // until somebody wants light.
    const bool wasCutShort = GetSetting(SettingKeys::runMark.name).isValid();
    outputsEnabled = !wasCutShort && ReadSetting(SettingKeys::outputsEnabled) != 0;
    // Set only after it was read above, or every start would count as cut short.
    WriteSetting(SettingKeys::runMark, 1);
}

void StartIoModules() {
    auto modules = std::make_unique<IoModulesClass>();
    // The network thread takes over the modules and this global only borrows them, so the shutdown
    // clears it before that thread is deleted.
    ioModules = modules.get();
    networkThread->AddPart(std::move(modules));
}

void StartApi() {
    apiServer = std::make_unique<TelnetServerClass>();
    apiServer->SetNetworkAccess(ReadSetting(SettingKeys::networkApi));
    for (const int port : apiPorts) {
        // A port that can't be opened is logged and passed over, and the next one is tried all the
        // same.
        if (apiServer->Listen(port)) continue;
        engineLog.Write(QString("API port %1 is taken by another program, or not allowed").arg(port),
                        LogCode::Software);
    }
    if (productMode) apiServer->OpenSerialSession(0, TelnetSessionClass::Mode::Text);
}

/// Tells whoever reads the log which networks the console was on.
void ScanNetworkInterfaces() {
    for (const QNetworkInterface& network : QNetworkInterface::allInterfaces()) {
        const auto flags = network.flags();
        if (!network.isValid() || flags.testFlag(QNetworkInterface::IsLoopBack)) continue;
        // Only interfaces that are both up and running are logged; one that is switched on but has
        // no link is left out.
        if (!flags.testFlag(QNetworkInterface::IsUp) || !flags.testFlag(QNetworkInterface::IsRunning)) continue;
        QString line =
            "Found Network Interface: " + network.humanReadableName() + QString(" Index %1 ").arg(network.index());
        for (const QNetworkAddressEntry& address : network.addressEntries()) line += " " + address.ip().toString();
        engineLog.Write(line + " MAC " + network.hardwareAddress(), LogCode::Hardware);
    }
}
}  // namespace

void SystemStart(ScreenLink& screen, const BackgroundThreadClass::PowerRequest& requestPower) {
    engineLog.Write("System Started", LogCode::Software);
    engineLog.Write(
        "Starting Engine:" + (productMode ? BuildDateText() + " SVN " + BuildRevision() : EngineVersionText()),
        LogCode::Software);
    ReadStartSettings();
    consoleObjects = std::make_unique<ConsoleObjects>(screen);
    if (remoteHardware) return;  // the lights, the ports and the show are the main console's
    trackingBackup = TelnetClientDataClass::FromSettings();
    networkThread = std::make_unique<NetworkSupervisorThread>();
    StartIoModules();
    StartStationState();
    hardwareInterface = std::make_unique<HardwareInterface>();
    networkThread->Start();
    StartApi();
    // Started only once networkThread is set: every pass reads that pointer, and nothing here
    // holds the engine lock while it is assigned.
    housekeepingThread = std::make_unique<BackgroundThreadClass>(requestPower);
    housekeepingThread->start();
    ScanNetworkInterfaces();
}

void SystemShutdown() {
    // Those who read logs look for every step's line, also where a console has nothing to take down.
    const auto log = [](const char* step, LogCode code = LogCode::Software) { engineLog.Write(step, code); };
    // Stored before outputsEnabled is cleared below, or the next start would find the outputs off
    // every time. A remote console stores 1 whatever its own state is.
    WriteSetting(SettingKeys::outputsEnabled, remoteHardware || outputsEnabled ? 1 : 0);
    log("Shutting Down");
    outputsEnabled = false;
    {
        EngineGuard guard;  // behind a housekeeping pass that may be running a script just now
        // Set under the lock, so a housekeeping pass or a tick has either ended by now or sees the
        // flag and does no more work.
        shuttingDown = true;
    }
    for (std::size_t light = 0; light < consoleLights.size(); ++light) {
        WriteSetting(SettingKeys::consoleLights[light], consoleLights[light]);
    }
    log("Turning off DMX", LogCode::Hardware);
    dataLog.Stop();
    log("Clearing Interrupts");
    apiServer.reset();
    log("Killing LUA");
    // The housekeeping thread still runs here, but its passes now return before they come to the
    // macros.
    luaSession.reset();
    log("Shutting down Sessions");
    log("Signaling shutdown");
    log("Signaling USB shutdown", LogCode::Hardware);
    log("Shutting down server");
    log("Shutting Down Media Player");
    log("Destroying globals");
    // Waits for the pass under way. Holding the engine lock here would block for good, as that
    // pass may be waiting for it.
    housekeepingThread.reset();
    log("Cleaning up Show data");
    CloseShow();
    log("Destroying show globals");
    log("Shutting down network", LogCode::Hardware);
    hardwareInterface.reset();
    ioModules = nullptr;
    networkThread.reset();
    trackingBackup.reset();  // only now, for the outputs of a stand-by must not send their last levels
    consoleObjects.reset();
    log("Program Exited, closing log file");
    engineLog.Close();
    // Comes last, so that a run which ends anywhere above leaves the mark and the next start keeps
    // the stage dark. With keepRecoveryData set, the mark stays on purpose.
    if (!keepRecoveryData) RemoveSetting(SettingKeys::runMark.name);
}
