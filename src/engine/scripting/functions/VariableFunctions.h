#pragma once

struct lua_State;
class VariableClass;
class VariablePageClass;

// How scripts read and set the show's variables. They name a page by its name, and a variable by its name or else by
// an entry of its match list.

/// Null when there is none.
VariableClass* VariableArgument(lua_State* state, int index, const VariablePageClass* page);

namespace script {
/// VariableGet(page, variable): a number where the value is only digits, else the text.
int VariableGet(lua_State* state);
/// VariableSet(page, variable or "1+3/4", value): with the next tick.
int VariableSet(lua_State* state);
/// VariableSetDelayed(page, variable, value, seconds): 0 seconds is at once.
int VariableSetDelayed(lua_State* state);
/// VariablePagePatchSet(page, patch text)
int VariablePagePatchSet(lua_State* state);
/// ButtonPress(page, variable): a plain variable is on for a moment, a toggle changes over, a radio one goes on.
int ButtonPress(lua_State* state);
}  // namespace script
