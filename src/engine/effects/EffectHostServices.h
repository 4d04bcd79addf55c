#pragma once

#include <optional>
#include <utility>

#include "effects/RunningEffectsDataClass.h"

class AttributeClass;
class FadeClass;
class RunItemListClass;

// What effect types may ask of the engine, under its lock.
//
// An effect never sets an attribute. It rides on a value that its source has there, the carrier: the programmer's fade,
// the fade of its cue's list, or the fade that an attribute keeps for the effects of looks. What the effect computes
// goes into the carrier's effectIn, or its effectOut while the effect is faded out, and the attribute's evaluation
// mixes that in. A cue's values bring their effects in themselves; on the other carriers the effect takes its place.

/// The value names a cue, a look or an entry of the library, and is no number to calculate with.
constexpr bool IsReference(std::int32_t value) { return value >= 0x70000000; }

/// One attribute of one fixture, as a running effect reaches it. It holds for the present step only: fades and fixtures
/// come and go between ticks.
class ElementValue {
  public:
    ElementValue(const RunningEffectsDataClass& data, std::uint32_t fixtureNumber, std::uint32_t attributeId);
    ElementValue(const RunningEffectsDataClass& data, AttributeClass* attribute);

    /// False when the fixture lacks the attribute, or nothing carries the effect there; the rest may then not be asked.
    explicit operator bool() const { return carrier_ != nullptr; }

    /// The value underneath the effect.
    std::int32_t GetBaseValue() const;
    /// Where that is on its way to, and how much of the time has passed, from 0 to 1.
    std::pair<std::int32_t, double> GetBaseMovement() const;
    struct Range {
        double low = 0;
        double high = 100;
    };
    /// What the fixture can do, in percent or degrees.
    Range GetRange() const;

    void Set(std::int32_t value, std::int32_t fadeMs, std::int32_t delayMs) const;
    /// In one time when the value rises, in the other when it falls.
    void SetRisingOrFalling(std::int32_t value, std::int32_t upMs, std::int32_t downMs) const;
    /// Puts the effect on the attribute's carrier, in place of any other; that of a look only where no other look gives
    /// the light. Until its first step it shows the value underneath.
    static void Claim(const RunningEffectsDataClass& data, AttributeClass& attribute);

  private:
    ElementValue(const RunningEffectsDataClass& data, AttributeClass* attribute, bool isClaiming);
    FadeClass* FindOwnFade() const;
    FadeClass& TakePlace() const;

    const RunningEffectsDataClass& data_;
    AttributeClass* attribute_;
    FadeClass* carrier_ = nullptr;
};

/// The items of a cue list or look page that a chase steps through.
struct ChaseItems {
    const RunItemListClass* list = nullptr;  ///< null when it is gone
    int first = 0;                           ///< a position there
    int count = 0;

    Handle At(int index) const;
};
/// By the effect's present parameters, or by those that it has stored.
ChaseItems FindChaseItems(const RunningEffectsDataClass& data, bool isStored = false);

/// How long a cue takes to come; a second for a look.
std::int32_t GetItemFadeTime(Handle item);
