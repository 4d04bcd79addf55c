#pragma once

struct lua_State;

// Scripts at the keys of the console, as an operator would be. They work on the console's own session; what cannot be
// done returns nothing.

namespace script {
/// UIMacro(text[, text ...]): types the keys that the texts name, "1/5{@}50{enter}".
int UIMacro(lua_State* state);
/// ProcessKey(station, key, pressed, value, extra): a key of a console that is only the hardware of this one.
int ProcessKey(lua_State* state);
/// Wheel(wheel, steps) and Encoder(encoder, steps)
int Wheel(lua_State* state);
int Encoder(lua_State* state);
/// Trackball(axis, way): "H" or "X" across, "V" or "Y" up and down.
int Trackball(lua_State* state);

/// SoftkeyPress(row, key): "S" is the upper row, "M" the lower one; the keys count from 0.
int SoftkeyPress(lua_State* state);
/// GetSoftkeyText(row): what stands on the twelve keys of the row, with a tab between them.
int GetSoftkeyText(lua_State* state);

/// ButtonWingButtonPress(wing, button): both count from 1.
int ButtonWingButtonPress(lua_State* state);
/// ButtonWingPageUp(wing): the buttons show the next 25 looks of their page.
int ButtonWingPageUp(lua_State* state);
int ButtonWingPageDown(lua_State* state);
/// GetButtonWingPageName(wing): the name of the look page on the wing.
int GetButtonWingPageName(lua_State* state);
/// GetButtonWingButtons(wing): what its 25 buttons are labelled, with tabs between them.
int GetButtonWingButtons(lua_State* state);

/// GetPanelLedState(code[, panel]): what the lamps of that kind of control panel show, in two hexadecimal digits each;
/// empty for an unknown code.
int GetPanelLedState(lua_State* state);

/// GetCommandLineText(): the line as the operator reads it.
int GetCommandLineText(lua_State* state);
/// GetCurrentSelectionSet([separator[, onStage]]): the numbers of the selected fixtures, each with the separator behind
/// it, in the order of their selection; with two arguments those on stage, by number.
int GetCurrentSelectionSet(lua_State* state);
}  // namespace script
