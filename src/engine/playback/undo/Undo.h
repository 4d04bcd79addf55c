#pragma once

#include <QString>
#include <functional>
#include <optional>

#include "core/EngineClock.h"
#include "core/Handle.h"

class CueClass;
class FadeClass;
class RowTableClass;
class RunItemWithAttributesClass;
struct SessionState;

// Undo for cues and looks. Guarded by the engine lock.

/// A session can undo its last recording and its last deletion.
enum class LastEdit { Recording, Deletion };

enum class UndoResult {
    Done,
    Nothing,  ///< there is nothing to undo, or its list was deleted
    Locked,   ///< a playlist that it would change is locked
    NoPlace,  ///< a deleted cue can't return, as its number is taken
};

/// Makes one operation on cues and looks undoable as a whole, however many of them it changes, makes and deletes.
/// Create it before the first change and keep it until the last one. A step inside another one is part of that. A step
/// in which nothing is stored doesn't replace the one before it.
class [[nodiscard]] UndoStep {
  public:
    /// With a null session the operation can't be undone.
    UndoStep(const SessionState* session, LastEdit kind);
    ~UndoStep();
    UndoStep(const UndoStep&) = delete;
    UndoStep& operator=(const UndoStep&) = delete;

  private:
    const Handle session_;
    const LastEdit kind_;
    const bool isOutermost_;
};

/// Call this before the contents of a cue or look change. What is made, deleted or moved the step finds out by itself.
/// Only the first call for an item counts, and outside a step nothing happens.
void SaveForUndo(const RunItemWithAttributesClass& item);

/// Call this before a cue list starts to drive an attribute that it may drive already: it then wins over other lists.
void SaveTurn(const FadeClass& fade);

/// Call this before a cue takes over a change from the programmer, that of an attribute or an effect: an undo makes it
/// a change again.
void SaveChange(Handle changed);

/// Undoes the session's last recording or deletion, except for what was changed again since. No light moves when a
/// recording is undone: what the stage has from it goes into the programmer. Unless the result is Done, nothing has
/// changed, and the undo can be tried again.
UndoResult TakeBack(SessionState& session, LastEdit which);
/// The same for a recording that is to be made elsewhere at once: the programmer gets back all that was set by hand,
/// also where another cue has the same light.
UndoResult TakeBackToMove(SessionState& session);
/// When that was done; nothing when there is nothing to undo.
std::optional<EngineTime> FindEditTime(const SessionState& session, LastEdit which);
/// What that would take back, such as "Cue 8, Main Cue List"; empty when there is nothing.
QString DescribeEdit(const SessionState& session, LastEdit which);

// --- For those who own cues and looks ---

/// Keeps a deleted cue in its pool for as long as the present step can be undone. False outside a step: then the cue
/// can't come back.
bool KeepForUndo(const CueClass& cue);
/// The recorded values that an undo would bring back. A change to all stored values must reach them too.
void ForEachSavedValues(const std::function<void(RowTableClass& values)>& visit);
