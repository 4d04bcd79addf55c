#pragma once

#include <lauxlib.h>

#include <QString>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>

#include "core/EngineClock.h"
#include "core/Handle.h"

class TelnetSessionClass;

// What starts scripts besides the objects of the show.
inline constexpr Handle apiConnectionSource(0x01004004);
inline constexpr Handle triggerSourceA(0x01002003);
inline constexpr Handle triggerSourceB(0x01002004);

/// Describes an object that starts scripts, by the kind of its handle, to an operator whose script ran too long. Filled
/// at the system start for the objects of the higher layers.
inline std::map<HandleKind, std::function<QString(Handle)>> describeScriptSource;

/// The Lua interpreter that runs the show's scripts and the lines of API clients. All of them share its global
/// variables.
///
/// Any thread may call it: a run holds the engine lock from beginning to end, for scripts read and change engine
/// objects. So every run has a time limit, after which the script fails wherever it is, and the interpreter a limit of
/// memory. A script that fails changes nothing for the next one.
class LuaSessionClass {
  public:
    using Milliseconds = std::chrono::milliseconds;

    LuaSessionClass();
    ~LuaSessionClass();
    LuaSessionClass(const LuaSessionClass&) = delete;
    LuaSessionClass& operator=(const LuaSessionClass&) = delete;

    /// The session whose script calls a function of ours.
    static LuaSessionClass& Of(lua_State* state);

    /// Adds functions to a global table of that name, which is made when missing.
    void RegisterTable(const char* name, std::span<const luaL_Reg> functions);

    // A limit of 0 is the usual one, 100 ms. Scripts may run others: those have their own limit, and start with an
    // empty output.

    /// Runs a script and returns what it printed, with the message of its failure at the end.
    std::string Run(const std::string& script, Milliseconds limit = {});
    /// Runs a script whose results stay on the interpreter's stack. True when it failed; then there are none.
    bool RunChecked(const std::string& script, Milliseconds limit, int resultCount);
    /// As Run; the operator is told when this source's script ran too long.
    std::string RunScript(const std::string& script, Handle source, Milliseconds limit = {});
    /// Runs a file at the start of the engine; a failure is in the log.
    void DoFile(const QString& path);

    /// Gives the script that runs now the time back in which it could only wait for a disk.
    void ExtendLimit(Milliseconds by) { timing_.limit += by; }

    lua_State* state() const { return state_; }
    /// How long the script may take that runs now.
    Milliseconds limit() const { return timing_.limit; }
    /// What RunScript was told of the script that runs now.
    Handle currentSource() const { return currentSource_; }
    /// The path of the file that DoFile runs now; else empty.
    const QString& currentFile() const { return currentFile_; }

    int sessionNumber = 0;                               ///< as remote hardware names its session; only kept
    TelnetSessionClass* currentApiConnection = nullptr;  ///< whose line runs now

  private:
    struct Timing {
        EngineTime start;
        Milliseconds limit = Milliseconds::max();
    };

    static void* Allocate(void* session, void* block, std::size_t oldSize, std::size_t newSize);
    static void StopWhenLate(lua_State* state, lua_Debug*);
    static int Print(lua_State* state);
    void TakeError(const char* what);
    void ReportTimeLimit();

    std::size_t memoryUsed_ = 0;
    lua_State* state_;
    Timing timing_;
    Handle currentSource_;
    QString currentFile_;
    bool wasLate_ = false;
    std::string output_;
};

/// A text as a script writes it, whatever it holds.
std::string LuaQuoted(const QByteArray& text);

/// The engine's one session, from the system start to the shut-down.
inline std::unique_ptr<LuaSessionClass> luaSession;
