#pragma once

#include "core/RowTableClass.h"
#include "values/ValueSources.h"

class CueClass;

// Each cue shows what it showed before an earlier one was edited. Lights that it didn't have then, and that would track
// in from there now, its list lets go of: another list or a memory may have lit them.

/// Marks such an attribute in the cue's mark table. The value beside it is the default, for programs that don't know
/// the mark.
inline constexpr std::int32_t leftToOthers = 0x01005003;

bool IsLeftToOthers(const CueClass& cue, Handle attribute);
/// A range list.
RowTableClass FindLeftToOthers(const CueClass& cue);
