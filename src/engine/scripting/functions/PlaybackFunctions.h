#pragma once

struct lua_State;

// How scripts run cue lists and record. A cue list is named by the beginning of its name; letter case doesn't count.

namespace script {
int CueListGo(lua_State* state);
int CueListHaltBack(lua_State* state);
int CueListHalt(lua_State* state);
/// CueListRelease(list[, seconds]), or "*" for all lists.
int CueListRelease(lua_State* state);
int CueListAssert(lua_State* state);
int CueListGotoAndHalt(lua_State* state);
int CueListGotoAndExecuteFollows(lua_State* state);
/// ReleaseAll(): empties the console's programmer.
int ReleaseAll(lua_State* state);
/// RecordCue(list, number[, option ...]): "merge" or "replace", the letters of what to record, a time, a label.
int RecordCue(lua_State* state);
/// RecordLook(page, number[, option ...]): the same without the time.
int RecordLook(lua_State* state);

// Looks are named by their page, letter for letter, and their number; levels are in percent.

/// LookFade(page, look, level[, seconds])
int LookFade(lua_State* state);
/// The same, with the time that the whole way from nothing to full would take.
int LookFadeRate(lua_State* state);
int LookFadeStop(lua_State* state);
/// The level; -1 when there is no such look.
int LookGetValue(lua_State* state);
/// Bump(page, look[, isPressed]): without the last, the look comes up and goes by itself. A number names the page by
/// its place, from 0.
int Bump(lua_State* state);
}  // namespace script
