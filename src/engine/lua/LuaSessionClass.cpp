#include "lua/LuaSessionClass.h"

#include <lualib.h>

#include <QFile>
#include <cstdlib>
#include <utility>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"

namespace {
using namespace std::chrono_literals;

constexpr auto usualLimit = 100ms;
constexpr auto fileLimit = 10s;
constexpr std::size_t memoryLimit = 256 << 20;
constexpr std::size_t outputLimit = 16 << 20;
constexpr int loggedLength = 10000;  // of the output of a script that failed; its end tells why

// Loops may stand on one line, so time is looked at between lines and every so many instructions.
constexpr int hookEvents = LUA_MASKLINE | LUA_MASKCOUNT;
constexpr int instructionsBetweenLooks = 1000;
constexpr char lateMessage[] = "Script time limit exceeded";

/// The time limit is the interpreter's only hook, and no hook is called while one raises an error. So a script's own
/// handler of errors, which might never end, doesn't hear of this one.
constexpr char keepTimeLimit[] = R"(
    debug.sethook = nil
    local late, call = ..., xpcall
    function xpcall(f, handler, ...)
        return call(f, function(e) return e == late and e or handler(e) end, ...)
    end
)";

std::string_view TextAt(lua_State* state, int index) {
    std::size_t length = 0;
    const char* const text = lua_tolstring(state, index, &length);
    return {text, length};
}

void PushText(lua_State* state, std::string_view text) { lua_pushlstring(state, text.data(), text.size()); }

/// Makes a text of any error value, while that may still fail.
int DescribeError(lua_State* state) {
    luaL_tolstring(state, 1, nullptr);
    return 1;
}

/// os.exit would tear the program down under its running threads; this asks for the end in good order.
int ExitInOrder(lua_State* state) {
    RequestEngineExit();
    return luaL_error(state, "the program ends");
}

/// SplitString(text, separator): a table of the pieces.
int SplitString(lua_State* state) {
    const bool fits = lua_gettop(state) == 2 && lua_isstring(state, 1) && lua_isstring(state, 2);
    lua_newtable(state);
    if (!fits) return 1;
    std::string_view rest = TextAt(state, 1);
    const std::string_view separator = TextAt(state, 2);
    for (int piece = 1;; ++piece) {
        const std::size_t end = separator.empty() ? std::string_view::npos : rest.find(separator);
        PushText(state, rest.substr(0, end));
        lua_rawseti(state, -2, piece);
        if (end == std::string_view::npos) return 1;
        rest.remove_prefix(end + separator.size());
    }
}

/// The value on top of the stack as ToString shows it; nothing for values without a text form.
std::string_view PlainText(lua_State* state) {
    if (lua_isstring(state, -1)) return TextAt(state, -1);
    return lua_isboolean(state, -1) && lua_toboolean(state, -1) ? "1" : "";
}

/// ToString(value[, separator]): the text of a value, of a table the joined texts of its values.
int ToString(lua_State* state) {
    lua_settop(state, 2);
    const std::string_view separator = lua_isstring(state, 2) ? TextAt(state, 2) : "";
    std::string text;
    if (lua_istable(state, 1)) {
        for (lua_pushnil(state); lua_next(state, 1) != 0; lua_pop(state, 1)) {
            if (!text.empty()) text += separator;
            text += PlainText(state);
        }
    } else if (lua_isnil(state, 1) || lua_isboolean(state, 1) || lua_isstring(state, 1)) {
        lua_pushvalue(state, 1);
        text = PlainText(state);
    } else {
        lua_pushnil(state);
        return 1;
    }
    PushText(state, text);
    return 1;
}

QString SourceText(Handle source) {
    if (source == apiConnectionSource) return "Telnet Connection";
    if (source == triggerSourceA) return "Trigger A";
    if (source == triggerSourceB) return "Trigger B";
    const auto describe = describeScriptSource.find(source.kind());
    return describe == describeScriptSource.end() ? "an unknown source" : describe->second(source);
}
}  // namespace

LuaSessionClass::LuaSessionClass() : state_(lua_newstate(Allocate, this)) {
    luaL_openlibs(state_);
    lua_register(state_, "print", Print);
    lua_register(state_, "SplitString", SplitString);
    lua_register(state_, "ToString", ToString);
    static constexpr luaL_Reg safeExit[] = {{"exit", ExitInOrder}};
    RegisterTable("os", safeExit);
    luaL_loadstring(state_, keepTimeLimit);
    lua_pushstring(state_, lateMessage);
    lua_call(state_, 1, 0);
}

LuaSessionClass::~LuaSessionClass() {
    EngineGuard guard;
    lua_close(state_);
}

LuaSessionClass& LuaSessionClass::Of(lua_State* state) {
    void* session = nullptr;
    lua_getallocf(state, &session);
    return *static_cast<LuaSessionClass*>(session);
}

/// Also makes the table a loaded module, so that require finds it.
void LuaSessionClass::RegisterTable(const char* name, std::span<const luaL_Reg> functions) {
    EngineGuard guard;
    luaL_getsubtable(state_, LUA_REGISTRYINDEX, "_LOADED");
    luaL_getsubtable(state_, -1, name);
    for (const luaL_Reg& function : functions) {
        lua_pushcfunction(state_, function.func);
        lua_setfield(state_, -2, function.name);
    }
    lua_setglobal(state_, name);
    lua_pop(state_, 1);
}

std::string LuaSessionClass::Run(const std::string& script, Milliseconds limit) {
    EngineGuard guard;
    RunChecked(script, limit, 0);
    return output_;
}

bool LuaSessionClass::RunChecked(const std::string& script, Milliseconds limit, int resultCount) {
    EngineGuard guard;
    const Timing outerRun = std::exchange(timing_, {GetEngineTimeMs(), limit == 0ms ? usualLimit : limit});
    wasLate_ = false;
    output_.clear();
    lua_sethook(state_, StopWhenLate, hookEvents, instructionsBetweenLooks);
    lua_pushcfunction(state_, DescribeError);
    const int errorHandler = lua_gettop(state_);
    const bool isLoaded = luaL_loadbufferx(state_, script.data(), script.size(), "", "t") == LUA_OK;
    const bool hasFailed = !isLoaded || lua_pcall(state_, 0, resultCount, errorHandler) != LUA_OK;
    if (hasFailed) TakeError(isLoaded ? " Call error:" : " Load error:");
    lua_remove(state_, errorHandler);
    timing_ = outerRun;
    return hasFailed;
}

std::string LuaSessionClass::RunScript(const std::string& script, Handle source, Milliseconds limit) {
    EngineGuard guard;
    const Handle outerSource = std::exchange(currentSource_, source);
    std::string output = Run(script, limit);
    ReportTimeLimit();
    currentSource_ = outerSource;
    return output;
}

std::string LuaQuoted(const QByteArray& text) {
    std::string quoted = "'";
    for (const char character : text) {
        if (std::string_view("\\'\r\n").find(character) != std::string_view::npos) quoted += '\\';
        quoted += character;
    }
    return quoted + "'";
}

void LuaSessionClass::DoFile(const QString& path) {
    currentFile_ = path;
    Run("dofile(" + LuaQuoted(QFile::encodeName(path)) + ")", fileLimit);
    currentFile_.clear();
}

void* LuaSessionClass::Allocate(void* session, void* block, std::size_t oldSize, std::size_t newSize) {
    std::size_t& used = static_cast<LuaSessionClass*>(session)->memoryUsed_;
    if (block == nullptr) oldSize = 0;  // the interpreter then tells something else with it
    if (newSize == 0) {
        std::free(block);
        used -= oldSize;
        return nullptr;
    }
    if (newSize > oldSize && used + (newSize - oldSize) > memoryLimit) return nullptr;
    void* const result = std::realloc(block, newSize);
    if (result != nullptr) used += newSize - oldSize;
    return result;
}

/// The interpreter's hook. A script may catch the error that it raises, so from then on every instruction is a look.
void LuaSessionClass::StopWhenLate(lua_State* state, lua_Debug*) {
    LuaSessionClass& session = Of(state);
    if (GetEngineTimeMs() - session.timing_.start <= session.timing_.limit) return;
    session.wasLate_ = true;
    engineLog.Write(lateMessage, LogCode::Lua);
    lua_sethook(state, StopWhenLate, hookEvents, 1);
    lua_pushstring(state, lateMessage);
    lua_error(state);
}

/// print(...): the texts of all values, one right after the other.
int LuaSessionClass::Print(lua_State* state) {
    std::string& output = Of(state).output_;
    const int count = lua_gettop(state);
    lua_getglobal(state, "tostring");
    for (int i = 1; i <= count; ++i) {
        lua_pushvalue(state, -1);
        lua_pushvalue(state, i);
        lua_call(state, 1, 1);
        if (!lua_isstring(state, -1)) return luaL_error(state, "'tostring' must return a string to 'print'");
        const std::string_view text = TextAt(state, -1);
        if (output.size() + text.size() > outputLimit) return luaL_error(state, "the script prints too much");
        output += text;
        lua_pop(state, 1);
    }
    return 0;
}

/// Moves the error message from the stack to the output.
void LuaSessionClass::TakeError(const char* what) {
    output_ += what;
    output_ += TextAt(state_, -1);
    lua_pop(state_, 1);
    engineLog.Write(QString::fromStdString(output_).right(loggedLength), LogCode::Lua);
}

void LuaSessionClass::ReportTimeLimit() {
    if (!std::exchange(wasLate_, false) || consoleMessageLog == nullptr) return;
    const QString report = "Script started from " + SourceText(currentSource_) + " time limit exceeded";
    engineLog.Write(report, LogCode::Lua);
    PostToConsole(report, MessageColour::Red, true);
}
