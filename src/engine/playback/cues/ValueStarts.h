#pragma once

#include <map>
#include <set>

#include "core/Handle.h"
#include "core/RowTableClass.h"
#include "core/StartTime.h"

/// What a cue records, or only its value for one attribute.
struct PlayedValue {
    Handle cue;
    Handle attribute = {};  ///< empty: all values that have no place of their own
    friend auto operator<=>(const PlayedValue&, const PlayedValue&) = default;
};

/// Since when the values of cues are on stage. A playlist that goes on leaves alone what tracks into its next cue, and
/// a recording what is on stage already: that stays under whatever else has come up in the meantime. All need the
/// engine lock.
using ValueStarts = std::map<PlayedValue, StartTime>;

/// Since when each list has its place among the others: its present cue began, or was recorded anew.
using ListStarts = std::map<Handle, StartTime>;
ListStarts FindListStarts();

/// Since when most values of each cue are on stage.
using CueStarts = std::map<Handle, StartTime>;
CueStarts FindCueStarts();
/// These attributes, a range list, have got values of cues that were up before: each takes the place of its cue.
void PlaceNewValues(const RowTableClass& attributes, const CueStarts& cues);

/// Of all cues that have values on stage, or by which a list came to its present one. These single ones don't count for
/// their cues, but for themselves.
ValueStarts FindValueStarts(const std::set<PlayedValue>& single);
/// Only of those for which it matters: another source has come up between such a value and the place of its list, or a
/// later cue gives values the place back.
ValueStarts FindStartsUnderOthers(const ListStarts& lists);
/// Gives the values these places among the other sources, and all that aren't named the place of their list's present
/// cue. What is on its way goes on.
void PlaceValues(const ValueStarts& starts);
