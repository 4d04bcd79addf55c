/*
 * Lets scripts reach the program around the show: messages to the console, saving, restart and
 * shutdown, help, and the settings of their own Lua session. What belongs to the running script,
 * such as its source, its file or its connection, comes from LuaSessionClass::Of(state). Restart
 * and shutdown only raise a request and return, so the script goes on after the call. Functions
 * that need the console test it for null and then do nothing.
 */
#include "scripting/functions/SystemFunctions.h"

#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/ScreenLink.h"
#include "lua/LuaSessionClass.h"
#include "lua/TelnetSessionClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "scripting/functions/ScriptArguments.h"
#include "scripting/functions/ScriptSources.h"
#include "scripting/functions/VariableFunctions.h"
#include "show/ShowFileNames.h"
#include "show/ShowFiles.h"
#include "triggers/VariableClass.h"

namespace {
constexpr std::uint32_t shutDownKey = CodeOf(Key::ShutDown, KeyEvent::Press);

// Plain text for Help, with no link to the table that binds the functions, so a change there has
// to be repeated here by hand.
constexpr const char* apiCalls[] = {
    "API.AttributeFade(fixture[,attribute_name],value [,time])",
    "API.AttributeFadeCapture(fixture[,attribute_name],value [,time])",
    "API.Bump('page_name' | page_index , memory_number, bump_on )",
    "API.ButtonPress('page','name' or order)",
    "API.MemoryFade('page',memorynumber,value[,seconds])",
    "API.MemoryFadeRate('page',memorynumber,value[,seconds full scale])",
    "API.MemoryFadeStop('page',memorynumber)",
    "API.MemoryGetValue('page',memorynumber)",
    "API.MidiNoteOff(channel_1_to_16,key_1_to_128[,velocity_0_to127])",
    "API.MidiNoteOn(channel_1_to_16,key_1_to_128[,velocity_0_to127])",
    "API.MidiWrite(midi_byte[,midi_byte ...])",
    "API.OutputsEnable( true | false )",
    "API.PlaylistAssert('play list')",
    "API.PlaylistGo('play list')",
    "API.PlaylistGotoAndExecuteFollows('play list', cue)",
    "API.PlaylistGotoAndHalt('play list', cue)",
    "API.PlaylistHalt('play list')",
    "API.PlaylistHaltBack('play list')",
    "API.PlaylistRelease('play list'[,release_time])",
    "API.ReleaseAll()",
    "API.SerialClose(1 to 16)",
    "API.SerialOpen(1 to 16,'9600,N,8,1'[,'script'])",
    "API.SerialRead(1 to 16)",
    "API.SerialWrite(1 to 16,'output string' or binary_byte or table [,...])",
    "API.SetLevel('fixture_string', 'level_string' [,fade_time_seconds])",
};

// The key is queued before the flag is raised, so whoever sees the flag finds the key already
// waiting. Without a console the request is raised all the same.
void AskForSystemEnd(std::atomic<bool>& request) {
    if (SessionClass* const console = ConsoleSession()) console->QueueKey(shutDownKey);
    request = true;
}
}  // namespace

namespace script {
int Status(lua_State* state) {
    SessionClass* const console = ConsoleSession();
    if (console == nullptr || lua_gettop(state) != 1 || !lua_isstring(state, 1)) return Return(state, false);
    console->messageLog.Post(TextArgument(state, 1));
    return Return(state, true);
}

int MessageBox(lua_State* state) {
    SessionClass* const console = ConsoleSession();
    if (console == nullptr || !lua_isstring(state, 1)) return 0;
    // A second argument that is neither text nor number is replaced by a description of what
    // started the script.
    const QString text = lua_isstring(state, 2)
                             ? TextArgument(state, 2)
                             : DescribeSourceInMessageBox(LuaSessionClass::Of(state).currentSource());
    console->messageLog.OpenBox(TextArgument(state, 1), text);
    return 0;
}

int SetXferState(lua_State* state) {
    TelnetSessionClass* const connection = LuaSessionClass::Of(state).currentApiConnection;
    // engineReady must be tested before the loop, which uses the pools without checking them for
    // null.
    if (connection == nullptr || !engineReady) return 0;
    // Each call replaces the earlier selection; a call without arguments just empties it.
    connection->xferHandles.clear();
    const auto add = [&](const HandleObjectClass* object) {
        if (object != nullptr) connection->xferHandles.push_back(object->handle);
    };
    // Arguments come in pairs of a name and a key: with ("Main", 1, "Wash", 3) the names are at 1
    // and 3, the keys at 2 and 4. A name at the very end without a key is ignored.
    for (int index = 1; index < lua_gettop(state); ++index) {
        if (lua_type(state, index) != LUA_TSTRING) continue;
        const QString name = TextArgument(state, index);
        const int key = ++index;
        // The first kind that has the name wins, cue lists before look pages before variable
        // pages. A cue list needs no key, but its place is still used up.
        if (const CueListClass* const list = cueListPool->FindListByName(name)) {
            add(list);
        } else if (const LookPageClass* const looks = lookPagePool->FindListByName(name)) {
            if (lua_isnumber(state, key)) add(looks->FindItemByNumber(ThousandthsArgument(state, key)));
        } else if (const VariablePageClass* const variables = variablePagePool->FindPageByName(name)) {
            add(VariableArgument(state, key, variables));
        } else {
            // An unknown name still takes a place, with an empty handle.
            connection->xferHandles.emplace_back();
        }
    }
    return 0;
}

int SaveShow(lua_State* state) {
    const EngineTime start = GetEngineTimeMs();
    // The leading colons are needed: without them the function would name itself.
    const QString error = ::SaveShow();
    // A save that takes 800 ms gives the script 800 ms more, so the wait isn't counted against its
    // limit.
    LuaSessionClass::Of(state).ExtendLimit(GetEngineTimeMs() - start);
    lua_pushstring(state, error.toUtf8().constData());
    return 1;
}

int ScreenShot(lua_State*) {
    screenLink->RequestScreenShot();
    return 0;
}

int SetLuaSession(lua_State* state) {
    // Any other call is ignored and leaves the session number alone.
    if (lua_gettop(state) == 1 && lua_isnumber(state, 1)) {
        LuaSessionClass::Of(state).sessionNumber = static_cast<int>(lua_tointeger(state, 1));
    }
    return 0;
}

int SystemShutdown(lua_State*) {
    AskForSystemEnd(shutdownRequested);
    return 0;
}

int SystemRestart(lua_State* state) {
    if (lua_gettop(state) > 0) {
        const bool isYes = lua_isstring(state, 1) && TextArgument(state, 1).compare("true", Qt::CaseInsensitive) == 0;
        const bool isOn = lua_isboolean(state, 1) && lua_toboolean(state, 1);
        // True for the text "true" in any letter case, for the boolean, and for a number other
        // than 0, also as a text. It must be set before the restart is requested. Without an
        // argument it keeps its value.
        keepRecoveryData = isYes || isOn || lua_tonumber(state, 1) != 0;
    }
    AskForSystemEnd(restartRequested);
    return 0;
}

int Help(lua_State* state) {
    std::string text;
    for (const char* call : apiCalls) text.append(call).append("\r\n");
    lua_getglobal(state, "print");
    // Puts print below the arguments and the text above them, so Help("x") calls print("x", text).
    lua_insert(state, 1);
    lua_pushlstring(state, text.data(), text.size());
    lua_call(state, lua_gettop(state) - 1, 0);
    return 0;
}

int AddUserFunctionDescription(lua_State* state) {
    if (!lua_isstring(state, 1)) return Return(state, false);
    const QString file = FileNameOfPath(LuaSessionClass::Of(state).currentFile());
    const QString text = TextArgument(state, 1);
    // An entry is the file's name or "User", a colon, the text, the character 2 and the text
    // again.
    userFunctionDescriptions += (file.isEmpty() ? "User" : file) + ":" + text + u'\2' + text;
    return Return(state, true);
}

// Returns no values, so a script that uses the result gets nil.
int Retired(lua_State*) { return 0; }

int RefuseToFail(lua_State*) {
    engineLog.Write("A script asked the program to hang or crash", LogCode::Lua);
    return 0;
}
}  // namespace script
