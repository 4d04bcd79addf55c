#pragma once

#include <vector>

#include "core/Handle.h"

class AttributeClass;
struct SessionState;

/// Keeps the light still while cues and memories are changed. Whatever would look different afterwards is held by the
/// programmer, so that Release shows the change. That goes for dark lamps too. Guarded by the engine lock.
class HeldStage {
  public:
    HeldStage();
    void GiveToProgrammer(SessionState& session) const;

  private:
    struct Value {
        Handle attribute;
        Handle source;  ///< the cue list, the memory or the programmer; empty when nothing drives the attribute
        std::int32_t value;
        std::int32_t leftMs;  ///< until the light is there
        bool hasEffect;       ///< of a cue or the programmer
    };
    Value Find(const AttributeClass& attribute) const;

    std::vector<Value> values_;  ///< ascending by attribute
};
