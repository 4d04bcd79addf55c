#pragma once

#include <vector>

#include "core/Handle.h"

struct SessionState;

/// What cues and the programmer give the lights, while cues and palettes are changed behind them. Afterwards the
/// programmer holds whatever would be otherwise, so that no light moves, and Release shows the change. A light that a
/// memory holds up is left to that. Guarded by the engine lock.
class HeldStage {
  public:
    HeldStage();
    void GiveToProgrammer(SessionState& session) const;

  private:
    struct Value {
        Handle attribute;
        Handle source;  ///< the cue list, or the programmer itself
        std::int32_t value;
        std::int32_t leftMs;  ///< until the light is there
    };
    std::vector<Value> values_;
};
