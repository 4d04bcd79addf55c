#pragma once

struct lua_State;

// The table KXReport. A report is a global Lua table whose methods RunReport calls page by page. One runs at a time;
// without one, the functions that print and measure do nothing.
namespace script {
/// RegisterReport(object name, title): offers it on the soft keys.
int RegisterReport(lua_State* state);
/// RunReport(object name, file[, options]): a file without a folder lies beside the show.
int RunReport(lua_State* state);
/// PrintLine(text or texts[, column or columns][, space before])
int PrintLine(lua_State* state);
int NumLinesLeftOnPage(lua_State* state);
int CurrentPageNumber(lua_State* state);
}  // namespace script
