#pragma once

#include "core/RowTableClass.h"
#include "values/ValueSources.h"

class CueClass;

/// In the mark table of a cue: an attribute that its list lets go of there, for the cue never had it, but an earlier
/// one has taken it since. The value beside it is the default.
inline constexpr std::int32_t leftToOthers = 0x01005003;

/// The cue leaves the attribute to other lists and memories.
bool IsLeftToOthers(const CueClass& cue, Handle attribute);
