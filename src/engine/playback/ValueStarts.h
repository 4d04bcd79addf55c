#pragma once

#include <map>
#include <optional>

#include "core/EngineClock.h"
#include "core/Handle.h"

/// What a cue records, or only its value for one attribute.
struct PlayedValue {
    Handle cue;
    Handle attribute = {};  ///< empty: all values that have no place of their own
    friend auto operator<=>(const PlayedValue&, const PlayedValue&) = default;
};

/// Since when the values of cues are on stage. A playlist that goes on leaves alone what tracks into its next cue, and
/// a recording what is on stage already: that stays under whatever else has come up in the meantime. All need the
/// engine lock.
using ValueStarts = std::map<PlayedValue, EngineTime>;

/// Since when each list has its place among the others: its present cue began, or was recorded anew.
using ListStarts = std::map<Handle, EngineTime>;
ListStarts FindListStarts();

/// Of all cues that have values on stage.
ValueStarts FindValueStarts();
/// Only of those for which it matters: another source has come up between such a value and the place of its list.
ValueStarts FindStartsUnderOthers(const ListStarts& lists);
/// Of one value; nothing when it isn't on stage.
std::optional<EngineTime> FindStart(const PlayedValue& value);
/// Gives the values these places among the other sources, and all that aren't named the place of their list's present
/// cue. What is on its way goes on.
void PlaceValues(const ValueStarts& starts);
