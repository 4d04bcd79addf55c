#pragma once

#include "core/RowTableClass.h"
#include "values/ValueSources.h"

class CueClass;

// Some values of a cue or look have a mark beside them, in the item's mark table. It is one of these two, or the handle
// of an earlier cue: see FindReturning. A program that doesn't know a mark plays the value as the cue's own.

/// The value stays in the item even where it changes nothing.
inline constexpr std::int32_t specialValueMark = 0x01005002;
/// The list lets go of the attribute, for another list or a memory may have lit it. The value is the default.
inline constexpr std::int32_t leftToOthers = 0x01005003;

bool IsLeftToOthers(const CueClass& cue, Handle attribute);
/// A range list.
RowTableClass FindLeftToOthers(const CueClass& cue);

/// The earlier cue whose value comes back in this one, with the place among the other sources that it had there. Empty
/// for any other value, and when that cue has left or moved behind this one since.
Handle FindReturning(const CueClass& cue, Handle attribute);
/// Some value comes back in the cue.
bool HasReturning(const CueClass& cue);
/// For a cue that is about to go: what comes back from it does so from its neighbour.
void EndReturnsFrom(const CueClass& cue);
