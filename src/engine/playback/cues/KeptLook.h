#pragma once

#include <vector>

#include "playback/cues/CueTracking.h"

class CueClass;

/// What a cue shows before an earlier one is edited, for CueListClass::StoreChangedValues, by which it shows the same
/// again. Lights that it didn't have then, and that would track in from there now, its list lets go of: another list or
/// a memory may have lit them. Those that it only had from cues before the edited one come back with the place among
/// the other sources that they had.
struct KeptLook {
    KeptLook() = default;
    KeptLook(CueListClass& list, int position);

    CueState values;
    /// Of each value, the cue since which the list has it. One that an effect moves has none: an own value would end
    /// the effect.
    std::vector<Handle> origins;
};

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
