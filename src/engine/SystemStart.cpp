#include "SystemStart.h"

#include <QDir>
#include <QNetworkInterface>

#include "core/Edition.h"
#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"
#include "core/SettingsStore.h"
#include "library/LibraryAttribute.h"
#include "lua/LuaSessionClass.h"
#include "lua/TelnetServerClass.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/RunItemWithAttributesClass.h"
#include "programming/EngineSocketClass.h"
#include "records/ShowSettings.h"
#include "scripting/ScriptTables.h"
#include "scripting/StoredMacroRunner.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "show/ShowRecords.h"
#include "show/ShowSetup.h"
#include "surfaces/SystemNetworkSlidersButtonsClass.h"
#include "surfaces/SystemRoomsClass.h"

namespace {
constexpr int apiPorts[] = {23, 11123};
constexpr const char* lightKeys[] = {"ConsoleLight-0", "ConsoleLight-1"};

std::unique_ptr<BackgroundThreadClass> housekeepingThread;

/// Runs the Lua files of a folder, in the order of its listing.
void RunLuaFiles(const QString& folder, const QString& kind) {
    const auto files = QDir(folder).entryInfoList({"*.lua", "*.LUA"},
                                                  QDir::Files | QDir::Hidden | QDir::NoSymLinks | QDir::CaseSensitive);
    for (const QFileInfo& file : files) {
        luaSession->DoFile(file.absoluteFilePath());
        PostToConsole("Opened " + kind + " lua file " + file.absoluteFilePath());
    }
}

/// Scripts and the API follow the show that opens.
class ScriptsFollowShow : public ShowListener {
    void PrepareShow() override {
        apiServer->CloseQzmSessions();
        apiServer->OpenQzmSerialSession(showSettings->console.corlithPort);
    }
    void ShowStarted() override {
        if (currentShowPath.contains('\\')) RunLuaFiles(FolderOfPath(currentShowPath).replace('\\', '/'), "user");
        RunLuaFiles(applicationDir, "system");
    }
} scriptsFollowShow;

void ApplyConsolePersonality(int personality) {
    consolePersonality = personality;
    britishSpelling = personality == 101 || personality == 103;
}

void ReadStartSettings() {
    unsigned value = 0;
    for (std::size_t light = 0; light < consoleLights.size(); ++light) {
        if (GetSettingUInt(lightKeys[light], value)) consoleLights[light] = static_cast<int>(value);
    }
    GetSettingUInt("ConsolePersonality", value);
    ApplyConsolePersonality(value >= 101 && value <= 104 ? static_cast<int>(value) : 104);
    // The mark of a run that did not end in good order, or of one that is to come back as it was: the stage stays dark
    // until somebody wants light.
    const bool wasCutShort = GetSettingUInt("EngineState", value);
    outputsEnabled = !wasCutShort && (!GetSettingUInt("OutputsCurrentlyEnabled", value) || value != 0);
    SetSettingUInt("EngineState", 1);
}

void StartApi() {
    apiServer = std::make_unique<TelnetServerClass>();
    bool isAllowed = true;
    if (!GetSettingBool("AllowEthernetAPIConnections", isAllowed)) isAllowed = true;
    apiServer->SetNetworkAccess(isAllowed);
    for (const int port : apiPorts) apiServer->Listen(port);
}

/// The venue's rooms and wall stations live as long as the console; each show brings its own.
void CreateSystemRecords() {
    networkSlidersButtons = std::make_unique<SystemNetworkSlidersButtonsClass>();
    systemRooms = std::make_unique<SystemRoomsClass>();
    systemSpaceGroups = std::make_unique<SystemSpaceGroupsClass>();
    systemRecords = {networkSlidersButtons.get(), systemRooms.get(), systemSpaceGroups.get()};
}

void DeleteSystemRecords() {
    systemRecords.clear();
    networkSlidersButtons.reset();
    systemRooms.reset();
    systemSpaceGroups.reset();
}

/// Tells whoever reads the log which networks the console was on.
void ScanNetworkInterfaces() {
    for (const QNetworkInterface& network : QNetworkInterface::allInterfaces()) {
        const auto flags = network.flags();
        if (!network.isValid() || flags.testFlag(QNetworkInterface::IsLoopBack)) continue;
        if (!flags.testFlag(QNetworkInterface::IsUp) || !flags.testFlag(QNetworkInterface::IsRunning)) continue;
        QString line =
            "Found Network Interface: " + network.humanReadableName() + QString(" Index %1 ").arg(network.index());
        for (const QNetworkAddressEntry& address : network.addressEntries()) line += " " + address.ip().toString();
        engineLog.Write(line + " MAC " + network.hardwareAddress(), LogCode::Hardware);
    }
}
}  // namespace

void SystemStart(const BackgroundThreadClass::PowerRequest& requestPower) {
    engineLog.Write("System Started", LogCode::Software);
    engineLog.Write(
        "Starting Engine:" + (productMode ? BuildDateText() + " SVN " + BuildRevision() : EngineVersionText()),
        LogCode::Software);
    ReadStartSettings();
    nameOfRunItem = NameOfRunItem;
    CreateSystemRecords();
    consoleSessionOwner = std::make_unique<EngineSocketClass>();
    consoleSessionOwner->CreateSession();
    luaSession = registerLuaTables();
    runStoredMacro = RunStoredMacro;
    networkThread = std::make_unique<NetworkSupervisorThread>();
    StartApi();
    showListeners.push_back(&scriptsFollowShow);
    housekeepingThread = std::make_unique<BackgroundThreadClass>(requestPower);
    housekeepingThread->start();
    ScanNetworkInterfaces();
}

void SystemShutdown() {
    // Those who read logs look for every step's line, also where a console has nothing to take down.
    const auto log = [](const char* step, LogCode code = LogCode::Software) { engineLog.Write(step, code); };
    SetSettingUInt("OutputsCurrentlyEnabled", remoteHardware || outputsEnabled ? 1 : 0);
    log("Shutting Down");
    outputsEnabled = false;
    {
        EngineGuard guard;  // behind a housekeeping pass that may be running a script just now
        shuttingDown = true;
    }
    for (std::size_t light = 0; light < consoleLights.size(); ++light) {
        SetSettingUInt(lightKeys[light], static_cast<unsigned>(consoleLights[light]));
    }
    log("Turning off DMX", LogCode::Hardware);
    log("Clearing Interrupts");
    apiServer.reset();
    log("Killing LUA");
    luaSession.reset();
    log("Shutting down Sessions");
    log("Signaling shutdown");
    log("Signaling USB shutdown", LogCode::Hardware);
    log("Shutting down server");
    log("Shutting Down Media Player");
    log("Destroying globals");
    housekeepingThread.reset();
    log("Cleaning up Show data");
    CloseShow();
    std::erase(showListeners, &scriptsFollowShow);
    log("Destroying show globals");
    DeleteSystemRecords();
    consoleSessionOwner.reset();
    log("Shutting down network", LogCode::Hardware);
    networkThread.reset();
    log("Program Exited, closing log file");
    engineLog.Close();
    if (!keepRecoveryData) RemoveSetting("EngineState");
}
