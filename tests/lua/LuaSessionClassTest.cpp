/*
 * Runs Lua scripts in a LuaSessionClass and checks their output, their errors and the limits on
 * time, memory and printing. Run returns what was printed with an error behind it, RunChecked
 * leaves results on the Lua stack, and RunScript reports a script that ran too long to the
 * console's log. A session keeps its variables between runs, so a second script can show that a
 * stopped one did no lasting harm. The log pointer, the describers of sources and exitRequested
 * are global, and the tests that use them reset them.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "Support.h"
#include "core/EngineState.h"
#include "core/MessageLogClass.h"
#include "lua/LuaSessionClass.h"

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;
using namespace std::chrono_literals;

TEST(LuaSession, ReturnsWhatAScriptPrints) {
    struct Case {
        const char* script;
        const char* output;
    };
    // "Load error" means that the script never started, "Call error" that it failed on the way,
    // after what it had printed. ToString sets its separator only once there is text: {'', 'b'}
    // gives "b", but an unprintable piece after 'a' still leaves its gap in "a--1-b".
    const Case cases[] = {
        {"print(1, 'a', true, nil)", "1atruenil"},
        {"print(", " Load error:[string \"\"]:1: unexpected symbol near <eof>"},
        {"\x1BLua", " Load error:attempt to load a binary chunk (mode is 't')"},
        {"print('so far') error('no')", "so far Call error:[string \"\"]:1: no"},
        {"error(setmetatable({}, {__tostring = function() return 'own' end}))", " Call error:own"},
        {"error()", " Call error:nil"},
        {"tostring = function() end print(1)",
         " Call error:[string \"\"]:1: 'tostring' must return a string to 'print'"},

        {"for _, piece in ipairs(SplitString('a,,b,', ',')) do print('<', piece, '>') end", "<a><><b><>"},
        {"print(#SplitString('a,b', ';'), #SplitString('a,b', ''), #SplitString('a,b'), #SplitString(nil, ','))",
         "1100"},
        {"print(SplitString('a--b--c', '--')[3])", "c"},

        {"print(ToString({'a', 'b', 3}, '-'), ToString({'', 'b'}, '-'))", "a-b-3b"},
        {"print('<', ToString({'a', {}, true, 'b'}, '-'), '>')", "<a--1-b>"},
        {"print(ToString({1, 2}, {}), ToString(true), '<', ToString(false), ToString(), ToString(nil), '>')", "121<>"},
        {"print(ToString(1.5), type(ToString(print)))", "1.5nil"},
    };
    // A new session for each case, as one of them replaces tostring.
    for (const Case& c : cases) EXPECT_EQ(LuaSessionClass().Run(c.script), c.output) << c.script;
}

TEST(LuaSession, KeepsVariablesAndForgetsFailures) {
    LuaSessionClass session;
    // What was assigned before the error stays.
    session.Run("x = 5 error('no')");
    EXPECT_EQ(session.Run("print(x)"), "5");
    // True means failure, and the stack is empty then. On success the two results asked for lie on
    // it, for the caller to take.
    EXPECT_TRUE(session.RunChecked("return 1 +", {}, 2));
    EXPECT_EQ(lua_gettop(session.state()), 0);
    EXPECT_FALSE(session.RunChecked("return 1, 2", {}, 2));
    EXPECT_EQ(lua_tointeger(session.state(), 1) + lua_tointeger(session.state(), 2), 3);
    EXPECT_EQ(lua_gettop(session.state()), 2);
}

TEST(LuaSession, StopsEveryScriptAtItsLimit) {
    // Apart from plain loops, these scripts catch the error of the limit with pcall, a coroutine
    // or an error handler, or try to switch off the debug hook. The limit must end them too.
    const char* const endless[] = {
        "while true do end",
        "while true do pcall(function() while true do end end) end",
        "while true do pcall(coroutine.wrap(function() while true do end end)) end",
        "while true do xpcall(function() while true do end end, function() while true do end end) end",
        "while true do xpcall(error, function() while true do end end) end",
        "pcall(debug.sethook) while true do end",
        "while true do\nlocal until_later = 1\nend",
    };
    for (const char* script : endless) {
        LuaSessionClass session;
        EXPECT_THAT(session.Run(script, 20ms), EndsWith(" Call error:Script time limit exceeded")) << script;
        // Loops for a while, so that a limit left over from the stopped script would show.
        EXPECT_EQ(session.Run("for i = 1, 5000 do end print('next')"), "next");
    }
}

TEST(LuaSession, MeasuresAScriptOnAfterAScriptInside) {
    LuaSessionClass session;
    // Starts a script from within a script, in the same session and with a longer limit of its
    // own. Of() also finds the session from the state of a coroutine, as the second run shows.
    static constexpr luaL_Reg functions[] = {{"Run", [](lua_State* state) {
                                                  LuaSessionClass::Of(state).Run(lua_tostring(state, 1), 10s);
                                                  return 0;
                                              }}};
    session.RegisterTable("Inner", functions);
    EXPECT_EQ(session.Run("Inner.Run('x = 1') print(x)"), "1");
    EXPECT_EQ(session.Run("coroutine.wrap(function() Inner.Run('x = 2') end)() print(x)"), "2");
    // The inner script fails and had 10 seconds; the outer one must still end by its own 20
    // milliseconds.
    EXPECT_THAT(session.Run("Inner.Run('error()') while true do end", 20ms), EndsWith("Script time limit exceeded"));
    EXPECT_EQ(session.Run("print(require('Inner') == Inner)"), "true");
}

TEST(LuaSession, TellsTheOperatorWhoseScriptRanTooLong) {
    MessageLogClass log(100);
    // Points to a local object, so it has to be null again before the log goes.
    consoleMessageLog = &log;
    // Only cues get a describer. Handle 0x7F000003 becomes "Cue 3" through it, and the empty
    // handle is called an unknown source.
    describeScriptSource[HandleKind::Cue] = [](Handle cue) { return "Cue " + QString::number(cue.serial()); };
    LuaSessionClass session;
    for (const Handle source : {apiConnectionSource, triggerSourceB, Handle(0x7F000003), Handle()}) {
        session.RunScript("while true do end", source, 1ms);
        // A script that keeps its limit logs nothing, so eight runs make four messages.
        session.RunScript("x = 1", source);
    }
    consoleMessageLog = nullptr;
    describeScriptSource.clear();
    QStringList messages;
    for (const MessageLogClass::Entry& entry : log.entries()) {
        EXPECT_TRUE(entry.bold && entry.colour == MessageColour::Red);
        messages << entry.text;
    }
    EXPECT_EQ(messages, QStringList({"Script started from Telnet Connection time limit exceeded",
                                     "Script started from Trigger B time limit exceeded",
                                     "Script started from Cue 3 time limit exceeded",
                                     "Script started from an unknown source time limit exceeded"}));
}

TEST(LuaSession, LimitsWhatAScriptTakesFromTheConsole) {
    LuaSessionClass session;
    EXPECT_THAT(session.Run("x = ('x'):rep(2^31 - 1)"), HasSubstr("not enough memory"));
    // Each step keeps another string of a million characters. The long time limit makes sure that
    // memory runs out first.
    EXPECT_THAT(session.Run("x = {} y = ('x'):rep(1e6) for i = 1, 1e9 do x[i] = y .. i end", 60s),
                HasSubstr("not enough memory"));
    // y is still there from the failed run, and x = y lets go of the large table, which makes room
    // to print.
    const std::string output = session.Run("x = y while true do print(x) end", 60s);
    // Looks only at the end of a very long output. It has to have 100 characters at least, or
    // substr would throw.
    EXPECT_THAT(output.substr(output.size() - 100), HasSubstr("prints too much"));
    EXPECT_EQ(session.Run("print('next')"), "next");
}

TEST(LuaSession, EndsTheProgramInGoodOrder) {
    // os.exit only stops the script, as an error, and leaves a request behind; print is not
    // reached.
    EXPECT_THAT(LuaSessionClass().Run("os.exit() print('on')"), StartsWith(" Call error:"));
    // Reads the request and clears it in one step, so that later tests don't find it set.
    EXPECT_TRUE(exitRequested.exchange(false));
}

TEST(LuaSession, RunsFilesWhateverTheirNames) {
    TestFolder folder;
    // A quote, a backslash and a line break would end or change a Lua string if the path were
    // pasted into one.
    for (const char* name : {"start.lua", "Bühne') error('.lua", "back\\slash\nline.LUA"}) {
        WriteWholeFile(folder.path(name), "ran = (ran or 0) + 1");
        LuaSessionClass session;
        session.DoFile(folder.path(name));
        // The file counts its runs, so "1" says that it ran exactly once.
        EXPECT_EQ(session.Run("print(ran)"), "1") << name;
    }
}
