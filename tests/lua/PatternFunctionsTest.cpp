/*
 * Runs one Lua script that calls the registered pattern functions and the interpreter's own side
 * by side with equal arguments, and stops at the first difference. Both sets live in one state:
 * the built-in functions are copied to a table before the new ones take their places in string.
 * Results and errors alike go through pcall and are flattened to text, and these texts are
 * compared. Random cases come first, then fixed ones about pattern length, the number of captures
 * and missing or numeric arguments.
 */
#include <gtest/gtest.h>
#include <lauxlib.h>
#include <lualib.h>

#include <memory>

#include "lua/PatternFunctions.h"

/// Random patterns, most of them sound and some malformed, on random texts: results and errors are the interpreter's.
TEST(PatternFunctions, AnswerAsTheInterpretersOwn) {
    const std::unique_ptr<lua_State, decltype(&lua_close)> state(luaL_newstate(), lua_close);
    luaL_openlibs(state.get());
    // The copy has to precede the registration, which replaces entries of the string table;
    // afterwards the built-in functions could no longer be reached by name.
    ASSERT_EQ(luaL_dostring(state.get(), "plain = {} for name, f in pairs(string) do plain[name] = f end"), 0);
    RegisterPatternFunctions(state.get());
    // The seed is fixed, so a failure comes back in the next run. Starts from -11 to 11 reach past
    // both ends of a text of at most nine bytes. An error raised by a built-in function may name
    // it as plain.find, hence the substitution before comparing. A find that returns 2 and 3 is
    // shown as "true|2|3|" and counts as a match, while "true|nil|" doesn't; the final count
    // proves that the random patterns weren't mostly failures.
    const char* const compare = R"(
        assert(plain.find ~= string.find)
        local pieces = {'a', 'b', '.', '%a', '%D', '%s', '%w', '%x', '%P', '%z', '%%', '[ab]', '[^a]', '[a-c%d]', '[]x]', '[a-]',
                        '(', ')', '()', '(a', 'b)', '(.-)', '(%w+)', '%1', '%2', '%0', '%bab', '%b()', '%f[%a]', '%f[%z]',
                        '$', '^', '%', '[', '[^', '%b', '%f', '\0', '\228', '*', '+', '-', '?', '*', '+', '-', '?'}
        local letters = {'a', 'b', 'a', 'b', 'c', '1', ' ', '(', ')', ']', '-', '%', '\0', '\228', 'X'}
        local replacements = {'', '<%0>', '%1-%2', '%', '%x', '%%', 7, true, {a = 'A', b = false, ab = 3, c = {}},
                              function(...) return select('#', ...) > 1 and table.concat({...}, ',') or nil end}
        local function some(list, most)
            local text = ''
            for _ = 1, math.random(0, most) do text = text .. list[math.random(#list)] end
            return text
        end
        local function show(...)
            local text = ''
            for i = 1, select('#', ...) do text = text .. tostring((select(i, ...))) .. '|' end
            return text
        end
        local function all(gmatch, text, pattern)
            local found = ''
            for a, b, c in gmatch(text, pattern) do found = found .. show(a, b, c) .. ';' end
            return found
        end
        local matches = 0
        local function same(what, own, ours, ...)
            local expected, result = (plain.gsub(show(pcall(own, ...)), 'plain%.', 'string.')), show(pcall(ours, ...))
            if expected ~= result then error(what .. ' ' .. show(...) .. ': ' .. result .. ' for ' .. expected) end
            if expected:sub(1, 5) == 'true|' and expected ~= 'true|nil|' then matches = matches + 1 end
        end
        math.randomseed(1)
        for _ = 1, 20000 do
            local text, pattern, start = some(letters, 9), some(pieces, 5), math.random(-11, 11)
            same('find', plain.find, string.find, text, pattern, start, math.random(5) == 1)
            same('match', plain.match, string.match, text, pattern, start)
            same('gmatch', function(...) return all(plain.gmatch, ...) end, function(...) return all(string.gmatch, ...) end,
                 text, pattern)
            same('gsub', plain.gsub, string.gsub, text, pattern, replacements[math.random(#replacements)],
                 math.random(3) == 1 and math.random(-1, 3) or nil)
        end
        assert(matches > 20000, matches)
        for _, pattern in ipairs{('b*'):rep(300), ('a?'):rep(300), ('a*'):rep(198), ('a*'):rep(199), ('a*'):rep(200), ('()'):rep(32), ('()'):rep(33)} do
            same('find', plain.find, string.find, 'a', pattern)
        end
        same('find', plain.find, string.find)
        same('gsub', plain.gsub, string.gsub, 'a', 'b')
        same('match', plain.match, string.match, 12345, 34)
    )";
    // A failed assertion leaves its message on top of the stack, where it is read for the report.
    EXPECT_EQ(luaL_dostring(state.get(), compare), 0) << lua_tostring(state.get(), -1);
}
