#pragma once

#include <QStringList>

struct lua_State;

// What scripts may ask of the system itself.

/// What the scripts of the open show say of their own functions: for each "<file>:<text>", 0x02 and the text again.
inline QStringList userFunctionDescriptions;

namespace script {
/// Status(text): a line in the console's message window.
int Status(lua_State* state);
/// MessageBox(title[, text]): a message box on the touch screen. Without a text it tells what started the script.
int MessageBox(lua_State* state);
/// SaveShow(): saves the open show to its file; returns what went wrong, or an empty text.
int SaveShow(lua_State* state);
/// ScreenShot(): a picture of the main window is saved in the home folder.
int ScreenShot(lua_State* state);
/// SetLuaSession(number): remote hardware names its session.
int SetLuaSession(lua_State* state);
/// SetXferState(name, key ...): the cue lists, looks and variables whose state "xfer state:saved" gives on the API
/// connection that runs the script. A key names the look or variable of a page.
int SetXferState(lua_State* state);
/// SystemShutdown(): the computer is to shut down.
int SystemShutdown(lua_State* state);
/// SystemRestart([keep]): the computer is to start again, with "keep" to where the show stands now.
int SystemRestart(lua_State* state);
/// Help(): prints how the functions of the table API are called.
int Help(lua_State* state);
/// AddUserFunctionDescription(text)
int AddUserFunctionDescription(lua_State* state);

/// For names that the scripts of old shows still call, though they no longer do anything.
int Retired(lua_State* state);
/// For names that once made the program fail, as a test; anyone on the network could stop a show with them.
int RefuseToFail(lua_State* state);
}  // namespace script
