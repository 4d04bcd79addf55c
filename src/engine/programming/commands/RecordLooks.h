#pragma once

#include <functional>

#include "playback/Recording.h"
#include "programming/commands/ParsedLine.h"

// What "Record Look 5" and "Look 5 Record" have in common.

/// Calls back to record each whole number of the ranges with the options. The session can undo all of them at once.
void RecordLookRanges(const SessionState& session, const ItemRanges& ranges, RecordOptions& options,
                      const std::function<void(int number)>& record);

/// When the look is a palette or a group, the programmer on stage refers to it from now on.
void ReferToPalette(SessionState& session, const LookClass& look, bool withUnselected);
