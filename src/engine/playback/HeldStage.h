#pragma once

#include <vector>

#include "core/Handle.h"

class AttributeClass;
struct SessionState;

/// Keeps the light still while cues and memories are changed. Whatever would look different afterwards is held by the
/// programmer, dark lamps too, until Release or a cue ends that. No update takes such values, for nobody has set them.
/// Guarded by the engine lock.
class HeldStage {
  public:
    HeldStage();
    void GiveToProgrammer(SessionState& session) const;

  private:
    struct Value {
        /// Nobody sees it when the other value takes the place of this one.
        bool GoesOnAs(const Value& other) const;

        Handle attribute;
        Handle source;  ///< the cue list, the memory or the programmer; empty when nothing drives the attribute
        std::int32_t present;
        std::int32_t value;   ///< to which it leads
        std::int32_t leftMs;  ///< until the light is there
        bool hasEffect;       ///< of a cue or the programmer
    };
    static Value FindPresent(AttributeClass& attribute);
    Value FindBefore(const AttributeClass& attribute) const;
    void Hold(AttributeClass& attribute, SessionState& session) const;

    std::vector<Value> values_;  ///< ascending by attribute
};
