/*
 * Prepares the Lua side for a show and runs its scripts. PrepareShow drops the old function
 * descriptions and renews the serial session, ShowStarted runs the user's files and then the
 * system's, and ShowEnded clears the registered reports.
 */
#include "scripting/ScriptsFollowShow.h"

#include <QDir>

#include "core/EngineState.h"
#include "core/MessageLogClass.h"
#include "lua/LuaSessionClass.h"
#include "lua/RegisteredReports.h"
#include "lua/TelnetServerClass.h"
#include "records/ShowSettings.h"
#include "scripting/functions/SystemFunctions.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"

namespace {
/// Runs the Lua files of a folder, in the order of its listing.
void RunLuaFiles(const QString& folder, const QString& kind) {
    if (folder.isEmpty()) return;
    // Hidden files run too, links do not. Both spellings are listed because the match is case
    // sensitive, so "a.Lua" is left out.
    const auto files = QDir(folder).entryInfoList({"*.lua", "*.LUA"},
                                                  QDir::Files | QDir::Hidden | QDir::NoSymLinks | QDir::CaseSensitive);
    for (const QFileInfo& file : files) {
        luaSession->DoFile(file.absoluteFilePath());
        PostToConsole("Opened " + kind + " lua file " + file.absoluteFilePath());
    }
}
}  // namespace

void ScriptsFollowShow::PrepareShow() {
    userFunctionDescriptions.clear();
    if (apiServer == nullptr) return;
    apiServer->CloseQzmSessions();
    apiServer->OpenQzmSerialSession(showSettings->console.corlithPort);
}

void ScriptsFollowShow::ShowStarted() {
    if (luaSession == nullptr) return;
    // A folder equal to the whole path is no folder of its own, so no user files run.
    if (const QString folder = FolderOfPath(currentShowPath); folder != currentShowPath) RunLuaFiles(folder, "user");
    RunLuaFiles(applicationDir, "system");
}

void ScriptsFollowShow::ShowEnded() { registeredReports.clear(); }
