#pragma once

#include "core/Handle.h"

struct SessionState;

struct CopyOptions {
    bool moves = false;      ///< the source is deleted
    bool tracks = false;     ///< into a cue: all that shows there, with what tracks into it
    bool keepsNext = false;  ///< the cue behind the new one keeps its look, and so does the one behind a moved one
    bool withEffects = false;
    bool withTimes = false;  ///< the own times of attributes, from cue to cue
};

/// Copies or moves a cue or look to a number of a cue list or look page, in place of what has the number there. A cue
/// becomes a look on a page, and a look a cue in a list. False when there is nothing to do: something is missing, or
/// the item is there already.
/// The session can take it back.
bool CopyOrMoveRunItem(const SessionState* session, Handle source, Handle targetList, int number,
                       const CopyOptions& options);
