/*
 * Lets Lua scripts read, set, delay and press the variables of the open show. Each script function
 * passes its arguments through PageArgument, which checks their count and kind and finds the page,
 * and most go on to VariableArgument to find the variable on that page. A call that finds no page
 * or variable changes nothing and returns false, or an empty text in the case of VariableGet.
 */
#include "scripting/functions/VariableFunctions.h"

#include <map>

#include "core/ShowModified.h"
#include "scripting/functions/ScriptArguments.h"
#include "triggers/VariableClass.h"

namespace {
// An empty text passes, since it has no character that could fail.
bool HasOnly(const QString& text, QStringView characters) {
    return std::ranges::all_of(text, [&](QChar character) { return characters.contains(character); });
}

/// The page of a call that has so many arguments, all of them texts or numbers.
VariablePageClass* PageArgument(lua_State* state, int count) {
    if (lua_gettop(state) != count || variablePagePool == nullptr) return nullptr;
    for (int index = 1; index <= count; ++index) {
        // Lua counts a number as a string here, so a variable may be given as 3 as well as "3",
        // while nil, a boolean or a table makes the whole call fail.
        if (!lua_isstring(state, index)) return nullptr;
    }
    return variablePagePool->FindPageByName(TextArgument(state, 1));
}

/// The variables that answer to the numbers of a list such as "1+3/4", however wide its ranges are.
std::vector<VariableClass*> FindNumbered(const VariablePageClass& page, const QString& list) {
    if (!HasOnly(list, u"0123456789+/")) return {};
    const std::map<int, VariableClass*> numbered = page.GetNumberedVariables();
    std::vector<VariableClass*> found;
    for (const QString& field : list.split('+')) {
        qsizetype at = 0;
        const std::optional<NumberRange> range = TakeNumberRange(field, at);
        if (!range) continue;
        // Walks the variables that exist, not the numbers of the range: for 3/4 on a page with the
        // variables 3 and 7 it starts at 3 and stops at 7.
        for (auto next = numbered.lower_bound(range->first); next != numbered.end() && next->first <= range->last;
             ++next) {
            found.push_back(next->second);
        }
    }
    return found;
}
}  // namespace

VariableClass* VariableArgument(lua_State* state, int index, const VariablePageClass* page) {
    // Lets callers hand over the result of PageArgument without a check of their own.
    if (page == nullptr) return nullptr;
    const QString text = TextArgument(state, index);
    VariableClass* const named = page->FindVariableByName(text);
    return named != nullptr ? named : page->FindVariableMatching(text);
}

namespace script {
int VariableGet(lua_State* state) {
    const VariableClass* const variable = VariableArgument(state, 2, PageArgument(state, 2));
    if (variable == nullptr) return ReturnText(state, {});
    // Only bare digits become a number: 007 reaches the script as 7, but -5 and 1.5 stay texts.
    if (!HasOnly(variable->value, u"0123456789")) return ReturnText(state, variable->value);
    lua_pushnumber(state, variable->value.toDouble());
    return 1;
}

int VariableSet(lua_State* state) {
    const VariablePageClass* const page = PageArgument(state, 3);
    if (page == nullptr) return Return(state, false);
    VariableClass* const named = VariableArgument(state, 2, page);
    // The list of numbers is tried last, so a variable named 3 goes before the one numbered 3.
    const auto variables = named != nullptr ? std::vector{named} : FindNumbered(*page, TextArgument(state, 2));
    for (VariableClass* variable : variables) variable->SetValue(TextArgument(state, 3));
    return Return(state, !variables.empty());
}

int VariableSetDelayed(lua_State* state) {
    VariableClass* const variable = VariableArgument(state, 2, PageArgument(state, 4));
    if (variable == nullptr || !lua_isnumber(state, 4)) return Return(state, false);
    variable->SetValue(TextArgument(state, 3), VariableSource::Script, ThousandthsArgument(state, 4));
    return Return(state, true);
}

int VariablePagePatchSet(lua_State* state) {
    VariablePageClass* const page = PageArgument(state, 2);
    if (page == nullptr) return Return(state, false);
    const QString text = TextArgument(state, 2);
    // The comparison has to come before SetPatchText, which would make both texts equal.
    if (text != page->patchText) SetShowModified(true);  // scripts that run at every opening set the same again
    page->SetPatchText(text);
    return Return(state, true);
}

int ButtonPress(lua_State* state) {
    constexpr int momentMs = 250;
    VariableClass* const variable = VariableArgument(state, 2, PageArgument(state, 2));
    if (variable == nullptr) return Return(state, false);
    if (variable->type == VariableClass::Type::Plain) {
        variable->Switch(true, VariableSource::Script, VariableClass::atOnce);
        // Set 250 ms ahead, so the script goes on without waiting for the button to come up.
        variable->Switch(false, VariableSource::Script, momentMs);
    } else {
        // A toggle at 0 goes on and at another value goes off; the remaining types are switched on
        // whatever their value.
        variable->Switch(variable->type != VariableClass::Type::Toggle || variable->numericValue == 0);
    }
    return Return(state, true);
}
}  // namespace script
