#pragma once

#include <vector>

#include "core/RowTableClass.h"
#include "playback/CueTracking.h"

class CueClass;

// Each cue shows what it showed before an earlier one was edited. Lights that it didn't have then, and that would track
// in from there now, its list lets go of: another list or a memory may have lit them. The same goes for lights that it
// only had from cues before that one: they come back with the place among the other sources that they had.

/// Marks such an attribute in the cue's mark table. The value beside it is the default, for programs that don't know
/// the mark.
inline constexpr std::int32_t leftToOthers = 0x01005003;

bool IsLeftToOthers(const CueClass& cue, Handle attribute);
/// A range list.
RowTableClass FindLeftToOthers(const CueClass& cue);

/// The earlier cue that such a value comes back from, which is its mark in the cue's mark table; empty for any other
/// value, and when that cue has left or moved behind this one since.
Handle FindReturning(const CueClass& cue, Handle attribute);
/// Some value comes back in the cue.
bool HasReturning(const CueClass& cue);
/// For a cue that is about to go: what comes back from it does so from its neighbour.
void EndReturnsFrom(const CueClass& cue);
/// Finds the cue since which a list has a value that tracks into another one; empty for a value of that cue's own. Most
/// values come from the same cue as the one before.
class OriginFinder {
  public:
    explicit OriginFinder(const CueListClass& list) : list_(list) {}
    Handle Find(const TrackedValue& value);

  private:
    const CueListClass& list_;
    int position_ = -1;
    const CueClass* source_ = nullptr;  ///< the cue there
};

/// What a cue shows before others are edited.
struct KeptLook {
    KeptLook() = default;
    KeptLook(CueListClass& list, int position);

    CueState values;
    /// Of each value. One that an effect moves has none: an own value would end the effect.
    std::vector<Handle> origins;
};
