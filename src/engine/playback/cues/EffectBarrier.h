#pragma once

#include <initializer_list>
#include <vector>

#include "core/Handle.h"

class CueClass;

// An effect goes on through the following cues until one has a value for the attributes that it moves, even the same
// value. These give cues such values. The caller holds the engine lock.

/// The attributes of the cue that effects of earlier ones still move, ascending.
std::vector<Handle> FindReachedByEffects(const CueClass& cue);

/// No effect of an earlier cue reaches the cue any more, as far as its lights can do it at present.
void EndEarlierEffects(CueClass& cue);

/// The effects that go on from one cue into a later one become that one's own, for the first is about to go.
void KeepEffectsOf(const CueClass& going, CueClass& cue);

/// Until the end of the block, whatever is done to the cue list, no further effect of an earlier cue comes to move the
/// values of these cues.
class [[nodiscard]] EffectBarrier {
  public:
    /// Null stands for no cue.
    explicit EffectBarrier(std::initializer_list<CueClass*> cues);
    ~EffectBarrier();
    EffectBarrier(const EffectBarrier&) = delete;
    EffectBarrier& operator=(const EffectBarrier&) = delete;

  private:
    struct Guarded {
        Handle cue;
        std::vector<Handle> reached;  ///< the attributes, ascending
    };
    std::vector<Guarded> guarded_;
};
