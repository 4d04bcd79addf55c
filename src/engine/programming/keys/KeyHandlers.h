#pragma once

#include "core/Handle.h"
#include "programming/keys/KeyCode.h"

class CmdLineClass;
class SessionClass;

// What the keys do that act by themselves; the tables in OwnKeys.cpp say which key calls which. Each returns the key
// that the command line goes on with, None when there is nothing left to do.

struct KeyPress {
    CmdLineClass& line;
    SessionClass& session;
    Key key;
    bool isPress;
    std::int32_t value;  ///< that came with the key

    /// For keys that mean something only when they go down.
    KeyStroke GoOn() const { return isPress ? KeyStroke(key, value) : KeyStroke(); }
};

/// Completes the value that is being typed, and lets the key go on.
KeyStroke FinishFirst(const KeyPress& press);

// --- Cue lists, in CueListKeys.cpp ---

/// Go, back, step and release. The keys that release hear of the key going up.
KeyStroke PlayCueList(const KeyPress& press);
/// The playback faders get the lists of another group; in PlaybackKeys.cpp.
KeyStroke StepCueListGroupPage(const KeyPress& press);

// --- The selection, in SelectionKeys.cpp ---

/// Selects the next fixture that has a type, alone.
KeyStroke SelectNeighbour(const KeyPress& press);
/// The next fixture or output takes the place of the last one on the line, or follows a plus.
KeyStroke TypeNeighbour(const KeyPress& press);
KeyStroke PressHighlight(const KeyPress& press);
/// Pressed twice at once, it also dims the lights that the current cue list leaves alone.
KeyStroke DimRest(const KeyPress& press);

// --- Values, encoders and tools, in ValueKeys.cpp ---

KeyStroke PressBlackout(const KeyPress& press);
/// The second key of an encoder brings its attribute home, with Shift.
KeyStroke PressEncoder(const KeyPress& press);
KeyStroke UseTool(const KeyPress& press);
/// The screen lets the operator choose a look or cue in place of a level.
KeyStroke ChooseOnScreen(const KeyPress& press);
KeyStroke PressChoosePalette(const KeyPress& press);
/// Back from the patch, or from a cue or memory that was shown blind.
KeyStroke ShowLive(const KeyPress& press);
/// The attributes of the family come to the encoders. Behind "At" it is the values of one of its palettes.
KeyStroke PressFamily(const KeyPress& press);
/// The first page of the family that came with the key.
KeyStroke FindPalettePage(const KeyPress& press);
/// Releases the values that the line is about. Where it names none, clears the programmer step by step.
KeyStroke PressClearValues(const KeyPress& press);

// --- Effects, in EffectKeys.cpp ---

/// Asks the screen for effects when there are none to modify yet, and always when pressed twice at once.
KeyStroke ModifyEffects(const KeyPress& press);

// --- Variables, in VariableKeys.cpp ---

/// A variable of the session's page is on while its key is down. Shift with a digit is such a key too.
KeyStroke PressVariable(const KeyPress& press);
/// A digit that went down with Shift stays a variable's key until it comes up, also when Shift is let go first.
KeyStroke PressDigit(const KeyPress& press);

// --- Looks on the button wings, in WingKeys.cpp ---

KeyStroke TurnWingPage(const KeyPress& press);
/// The hundred buttons of the wings; each row runs across all four. The screen hears of them too.
KeyStroke PressLookButton(const KeyPress& press);
/// Names a look to a command that waits for one.
void TypeLook(CmdLineClass& line, Handle page, int number);

// --- The panels for looks, in PanelKeys.cpp ---

/// Which looks the panel's faders move.
KeyStroke ChooseFaderUse(const KeyPress& press);

// --- Recording and taking back, in RecordKeys.cpp ---

KeyStroke PressRecord(const KeyPress& press);
/// Types its keyword, or updates the cue or look that was loaded.
KeyStroke PressUpdate(const KeyPress& press);
/// Answers no to a question.
KeyStroke RefuseQuestion(const KeyPress& press);
KeyStroke PressUndo(const KeyPress& press);
KeyStroke PressRedo(const KeyPress& press);
