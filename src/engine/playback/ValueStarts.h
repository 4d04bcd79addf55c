#pragma once

#include <map>

#include "core/EngineClock.h"
#include "core/Handle.h"

/// Since when the values of cues are on stage, by the cue that records them. A playlist that goes on leaves alone what
/// tracks into its next cue: that stays under whatever else has come up in the meantime. All need the engine lock.
using ValueStarts = std::map<Handle, EngineTime>;

/// Of all cues that have values on stage.
ValueStarts FindValueStarts();
/// Only of those for which it matters: another source has come up between such a value and the present cue of its list.
ValueStarts FindStartsUnderOthers();
/// Gives the values these places among the other sources, and all that aren't named the place of their list's present
/// cue. What is on its way goes on.
void PlaceValues(const ValueStarts& starts);
