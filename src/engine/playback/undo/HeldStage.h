#pragma once

#include <map>
#include <memory>
#include <vector>

#include "playback/cues/CueEffects.h"

/// The time that the light of a fade still needs, also when only its playlist's master moves it. None for a halted
/// playlist, which stays where it is.
ValueTimes TimesLeft(const FadeClass* fade);

/// Keeps the light still while cues and memories are changed. Whatever would look different afterwards is held by the
/// programmer, dark lamps too, until Release or a cue ends that. No update takes such values, for nobody has set them.
/// Guarded by the engine lock.
class HeldStage {
  public:
    HeldStage();
    void GiveToProgrammer(SessionState& session) const;

  private:
    /// An effect that moves a value, or is just coming in.
    struct Effect {
        Handle handle;
        std::int32_t share;   ///< of the light
        std::int32_t value;   ///< that it gives now
        std::int32_t base;    ///< on which it works
        std::int32_t steady;  ///< gives the rest of the light
    };
    struct Value {
        Handle attribute;
        Handle source;  ///< the cue list, the memory or the programmer; empty when nothing drives the attribute
        std::int32_t present;
        std::int32_t value;   ///< to which it leads
        std::int32_t leftMs;  ///< until the light is there
        Effect effect;
    };
    static Effect FindEffect(const AttributeClass::ValueAtRest& shown, const AttributeClass& attribute);
    static Value FindPresent(AttributeClass& attribute);
    Value FindBefore(const AttributeClass& attribute) const;
    bool LooksLike(const Value& before, const Value& present) const;
    /// The light doesn't go on by itself.
    bool IsLost(AttributeClass& attribute, const Value& before) const;
    static void Hold(AttributeClass& attribute, const Value& before);
    static void Carry(const Value& before, Handle effect);

    std::vector<Value> values_;  ///< ascending by attribute
    std::map<Handle, std::unique_ptr<RememberedEffect>> effects_;
};
