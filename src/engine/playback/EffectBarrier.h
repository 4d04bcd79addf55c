#pragma once

#include <initializer_list>
#include <vector>

#include "core/Handle.h"

class CueClass;

// An effect goes on until a cue has a value of its own for what it moves, even the same value. These give cues such
// values. The caller holds the engine lock.

/// No effect of an earlier cue reaches the cue any more.
void EndEarlierEffects(CueClass& cue);

/// Whatever is done to their list to the end of the block, no effect comes to move a value of these cues that none of
/// an earlier cue moved before.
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
