#pragma once

#include <vector>

#include "core/Handle.h"
#include "core/OfShow.h"

// What cue lists and looks do in a tick.

/// Brings the looks to the levels that came in for them.
void FollowLookInputs();
/// Runs the cues that follow by themselves, once the fades have moved.
void RunCueLists();
/// Lets dark fixtures get ready for the cues that come next, once the fades that are done have gone.
void MoveInBlack();
/// Ends the bumps that end by themselves, and runs the macros that levels and buttons of looks set off.
void RunLooks();

/// Takes in what cue lists don't know yet of their cues, so that no Go has to wait for it; stops when the tick waits.
/// Housekeeping calls this.
void BuildStateDataInBackground();

/// Cues for which a fixture may have to get ready, as the fades of those before them have ended.
inline OfShow<std::vector<Handle>> cuesToMoveInBlack;
