#pragma once

#include <functional>

#include "core/Handle.h"

class CueClass;
class RowTableClass;
class RunItemWithAttributesClass;
struct SessionState;

// What an operator can take back of the changes to cues and looks. Guarded by the engine lock.

/// Each session can take back the last one of both.
enum class LastEdit { Recording, Deletion };

enum class UndoResult {
    Done,
    Nothing,  ///< there is nothing to take back, or its list has gone
    Locked,   ///< a playlist that it would change is
    NoPlace,  ///< a cue that would return finds its number taken
};

/// One operation on cues and looks that the session can take back as a whole, however many of them it changes, makes
/// and deletes, and by whatever road it comes. Lives as long as the operation does; a step inside another one is part
/// of that. One that changes nothing leaves the step before it to be taken back.
class [[nodiscard]] UndoStep {
  public:
    /// Null: nobody can take it back.
    UndoStep(const SessionState* session, LastEdit kind);
    ~UndoStep();
    UndoStep(const UndoStep&) = delete;
    UndoStep& operator=(const UndoStep&) = delete;

  private:
    const Handle session_;
    const LastEdit kind_;
    const bool isOutermost_;
};

/// To be called before a change of what a cue or look holds; which of them there are, and in which order, the step
/// notes by itself. The first call in a step counts, and outside a step nothing happens.
void SaveForUndo(const RunItemWithAttributesClass& item);

/// Takes the session's last recording or deletion back: all of it, but for what was changed since. What the stage has
/// from a recording goes into the programmer, so that no light moves. Unless it is done, nothing has changed, and it
/// can be tried again.
UndoResult TakeBack(SessionState& session, LastEdit which);

// --- For those who own cues and looks ---

/// A cue that is deleted in a step stays in its pool while it may come back. False when nobody can bring it back.
bool KeepForUndo(const CueClass& cue);
/// The values that may come back, for a change that reaches all there are.
void ForEachSavedValues(const std::function<void(RowTableClass& values)>& visit);
