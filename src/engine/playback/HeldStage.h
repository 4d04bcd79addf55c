#pragma once

#include <vector>

#include "core/Handle.h"

class AttributeClass;
struct SessionState;

/// What cues, memories and the programmer give the lights, while what these hold is changed behind them. Afterwards the
/// programmer holds whatever would be otherwise, so that no light moves, and Release shows the change. Guarded by the
/// engine lock.
class HeldStage {
  public:
    HeldStage();
    void GiveToProgrammer(SessionState& session) const;

  private:
    struct Value {
        Handle attribute;
        Handle source;  ///< the cue list, the memory, or the programmer itself
        std::int32_t value;
        std::int32_t leftMs;  ///< until the light is there
    };
    void HoldLook(AttributeClass& attribute);

    std::vector<Value> values_;
};
