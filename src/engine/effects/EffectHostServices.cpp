/*
 * Lets a running effect read and move an attribute through the fade that carries it, and finds the
 * items and times that chases step through. Constructing an ElementValue chooses the carrier and
 * drops it again where the effect has no place, so the object must be tested before use. Set then
 * writes to the effect's own fade on that carrier and brings one in if there is none. The fades
 * come from shared pools and belong to the attributes, not to the ElementValue.
 */
#include "effects/EffectHostServices.h"

#include <utility>

#include "core/ColorModel.h"
#include "core/EngineState.h"
#include "core/Level.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "values/FixtureClass.h"

namespace {
bool IsOf(const FadeClass* fade, Handle effect) { return fade != nullptr && fade->movement.item == effect; }

// The fade is made at the first need and stays with the attribute, so effects of several looks
// share this one carrier.
FadeClass& FindOrAddLookFade(AttributeClass& attribute) {
    if (attribute.lookEffectFade == nullptr) {
        attribute.lookEffectFade = fadePool->Allocate();
        attribute.lookEffectFade->RestAt(0);
        attribute.lookEffectFade->attribute = &attribute;
    }
    return *attribute.lookEffectFade;
}

/// The value of the effect's source. While one that has the effect goes, the source may have another one there already.
FadeClass* FindCarrier(const AttributeClass& attribute, const RunningEffectsDataClass& data) {
    FadeClass* const present = attribute.FindFade(liveBuffer, data.source);
    if (present == nullptr || present->isReleasing || IsOf(present->effectIn, data.effect)) return present;
    // The present value lacks this effect. A releasing one from the same source that still has it,
    // coming in or going out, goes first, so that the effect keeps moving the value it was on.
    for (FadeClass* fade = attribute.firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
        const bool isGoing = fade->isReleasing && fade->releasedParent == data.source;
        if (isGoing && (IsOf(fade->effectIn, data.effect) || IsOf(fade->effectOut, data.effect))) return fade;
    }
    return present;
}
}  // namespace

ElementValue::ElementValue(const RunningEffectsDataClass& data, std::uint32_t fixtureNumber, std::uint32_t attributeId)
    : ElementValue(data, fixturePool->GetFixtureAttribute(fixtureNumber, attributeId)) {}

ElementValue::ElementValue(const RunningEffectsDataClass& data, AttributeClass* attribute)
    : ElementValue(data, attribute, false) {}

ElementValue::ElementValue(const RunningEffectsDataClass& data, AttributeClass* attribute, bool isClaiming)
    : data_(data), attribute_(attribute) {
    // Without an attribute or a source the carrier stays null, and the object tests false.
    if (attribute == nullptr || !data.source) return;
    const bool isOfLook = data.parentItem.kind() == HandleKind::Look;
    carrier_ = isOfLook ? &FindOrAddLookFade(*attribute) : FindCarrier(*attribute, data);
    if (carrier_ == nullptr) return;
    const bool isHeld = carrier_->IsManual() && !carrier_->isReleasing && (carrier_->state & ValueFlag::Held) != 0;
    const bool isShownLook = attribute->looks != nullptr && attribute->looks->source == data.parentItem;
    const bool isFree = carrier_->effectIn == nullptr;
    const bool isClaimed = data.IsOfProgrammer() && isHeld && (isFree || isClaiming);
    // An effect that already has a fade here may always go on. A new one of a look needs a free
    // carrier or the look that is shown; one of the programmer needs a held value, and only Claim
    // may push another effect out. Any other effect can't enter here: its value must have brought
    // it in.
    const bool mayTakePlace = isOfLook ? isFree || isShownLook : isClaimed;
    if (FindOwnFade() == nullptr && !mayTakePlace) carrier_ = nullptr;
}

void ElementValue::Claim(const RunningEffectsDataClass& data, AttributeClass& attribute) {
    const ElementValue value(data, &attribute, true);
    if (!value) return;
    // An effect that is here already keeps its fade and the value in it; only its step count
    // begins again.
    FadeClass* const own = value.FindOwnFade();
    (own == nullptr ? value.TakePlace() : *own).effectStep = 0;  // no step has moved it yet
}

// Needs a carrier. Null means that the effect has no fade there yet, neither coming in nor going
// out.
FadeClass* ElementValue::FindOwnFade() const {
    if (IsOf(carrier_->effectIn, data_.effect)) return carrier_->effectIn;
    return IsOf(carrier_->effectOut, data_.effect) ? carrier_->effectOut : nullptr;
}

FadeClass& ElementValue::TakePlace() const { return carrier_->BringIn(data_.effect, GetBaseValue()); }

std::int32_t ElementValue::GetBaseValue() const {
    if (data_.parentItem.kind() != HandleKind::Look) {
        const FadeClass* const own = FindOwnFade();
        // Before the effect has its own fade, the carrier's value is the base; afterwards the
        // carrier is asked for the base of that fade.
        return own == nullptr ? carrier_->GetValue() : carrier_->GetEffectBase(*own);
    }
    const LookClass* const look = lookPool->Find(data_.parentItem);
    // Looks share their carrier, so the base comes from the look's own record. If the look is gone
    // or doesn't hold the attribute, the layer value stands in.
    const int row = look == nullptr ? -1 : look->GetShownValues().FindInRanges(attribute_->handle.value());
    if (row < 0) return attribute_->layerValue;
    const auto recorded = static_cast<std::int32_t>(look->GetShownValues().GetPayload(row)[0]);
    if (!IsReference(recorded)) return recorded;
    const ResolvedValue resolved = attribute_->ResolveValueReference(recorded);
    // A reference can't be calculated with; one that leads nowhere gives way to the attribute's
    // default.
    return resolved.isResolved ? resolved.value : attribute_->defaultValue;
}

std::pair<std::int32_t, double> ElementValue::GetBaseMovement() const {
    // Effects of looks, a carrier at rest and an effect on its way out get the base value with 1,
    // as if the movement had arrived.
    const bool isMoving = data_.parentItem.kind() != HandleKind::Look && carrier_->isRunning &&
                          !carrier_->IsComplete() && FindOwnFade() != carrier_->effectOut;
    if (!isMoving) return {GetBaseValue(), 1};
    return {carrier_->GetEndValue(), static_cast<double>(carrier_->percentComplete) / fullLevel};
}

ElementValue::Range ElementValue::GetRange() const {
    const LibraryTypeAttribute* const definition =
        attribute_->IsIntensity() ? nullptr : attribute_->GetLibraryDefinition();
    // Intensity, a missing definition, an empty or reversed range and a reference as maximum all
    // get the default of 0 to 100.
    if (definition == nullptr || definition->minValue >= definition->maxValue || IsReference(definition->maxValue)) {
        return {};
    }
    // Limits of colour components lose the bits of the colour model before they are used as
    // numbers. Limits are in thousandths: -270000 and 270000 give -270 to 270.
    const std::int32_t mask = IsColorComponent(attribute_->GetAttributeId()) ? ~colorModelMask : ~0;
    const auto [low, high] = std::minmax({definition->minValue & mask, definition->maxValue & mask});
    return {low / 1000.0, high / 1000.0};
}

void ElementValue::Set(std::int32_t value, std::int32_t fadeMs, std::int32_t delayMs) const {
    FadeClass* const found = FindOwnFade();
    FadeClass& own = found == nullptr ? TakePlace() : *found;
    own.effectStep = data_.cycleCount;
    // Where no values lie between the two, the fade is dropped and the value jumps, though still
    // after its delay.
    if (fadeMs > 0 && !attribute_->HasWayBetween(own.GetValue(), value)) fadeMs = 0;
    if (fadeMs <= 0 && delayMs <= 0) return own.RestAt(value);
    const bool isStarted = own.Start({.item = data_.effect,
                                      .endValue = value,
                                      .fadeMs = fadeMs,
                                      .delayMs = delayMs,
                                      .start = nowMs.load(),
                                      .keepsWhileRunning = true,
                                      .keepsWhenDone = true});
    // A fade uses its first tick to begin. Without this, one that gets a new end in every tick would never move.
    if (isStarted && delayMs <= 0 && !own.IsComplete()) own.movement.elapsedMs = 1;
}

void ElementValue::SetRisingOrFalling(std::int32_t value, std::int32_t upMs, std::int32_t downMs) const {
    // Equal times need no look at the direction. Without a fade of its own the effect takes the up
    // time; from 80000 to 20000 it takes the down time.
    const FadeClass* const own = upMs == downMs ? nullptr : FindOwnFade();
    Set(value, own != nullptr && own->GetValue() > value ? downMs : upMs, 0);
}

// The index counts from the start of the range and isn't checked: with first 4, index 2 is
// position 6. The list must not be null.
Handle ChaseItems::At(int index) const { return list->GetItemHandle(first + index); }

ChaseItems FindChaseItems(const RunningEffectsDataClass& data, bool isStored) {
    const auto get = [&](Fx::Id id) {
        return isStored ? static_cast<std::int32_t>(data.storedValues.ValueByKey(id)) : data.parameters[id];
    };
    const auto handle = [&](Fx::Id id) { return Handle(static_cast<std::uint32_t>(get(id))); };
    const RunItemListClass* list = nullptr;
    if (get(Fx::Source) == Fx::FromCueList) list = cueListPool->Find(handle(Fx::CueList));
    if (get(Fx::Source) == Fx::FromLookPage) list = lookPagePool->Find(handle(Fx::LookPage));
    if (list == nullptr) return {};
    if (get(Fx::Items) != Fx::ItemRange) return {list, 0, list->GetItemCount()};
    const int first = list->FindIndexOrInsertPos(get(Fx::FirstItem));
    const int last = list->FindIndexAtOrBefore(get(Fx::LastItem));
    // Both ends count, so positions 3 to 7 are 5 items. A range without items has count 0 but
    // keeps its list, which tells it from a list that is gone.
    return {list, first, first < 0 || last < first ? 0 : last - first + 1};
}

std::int32_t GetItemFadeTime(Handle item) {
    constexpr std::int32_t lookFadeMs = 1000;
    if (item.kind() != HandleKind::Cue) return lookFadeMs;
    const CueClass* const cue = cuePool->Find(item);
    // The up time of the first part counts; a negative one becomes 0, as does that of a cue that
    // is gone.
    return cue == nullptr ? 0 : std::max(cue->parts.front().groups[RunItemPartClass::Up].time, 0);
}
