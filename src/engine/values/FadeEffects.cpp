#include <algorithm>
#include <utility>

#include "core/Level.h"
#include "core/NumberText.h"
#include "core/Random.h"
#include "values/AttributeClass.h"
#include "values/ColorMixing.h"
#include "values/CueListState.h"
#include "values/EffectRunner.h"
#include "values/FadeClass.h"
#include "values/ValuePaths.h"

// A value can carry two running effects: one that fades in or stays, and one that fades out. Each has a share of the
// light. It grows to all of it, or shrinks to nothing, in the time of the value's movement, from the share that it had
// when the movement began.

namespace {
/// How long a value takes to leave a chase, by the chase's parameters.
std::int32_t ChaseFadeMs(Handle chase, std::int32_t ownFadeMs) {
    enum Parameter : std::uint32_t {
        crossfadeStyle = 0x0A030206,
        snapToZero = 0x0A030208,
        release = 0x0A000601,
        releaseTime = 0x0A000602,
        randomRelease = 0x0A000603,
        shortestRelease = 0x0A000604,
        longestRelease = 0x0A000605,
    };
    const auto get = [chase](Parameter id) { return effectRunner->GetParameter(chase, id).value_or(0); };
    if (get(crossfadeStyle) == snapToZero) return 0;
    switch (get(release)) {
        case releaseTime:
            return get(releaseTime);
        case randomRelease:
            return RandomIntBetween(get(shortestRelease), get(longestRelease));
        default:
            return ownFadeMs;
    }
}

bool IsOf(const FadeClass* fade, Handle effect) { return fade != nullptr && fade->movement.item == effect; }
}  // namespace

void FadeClass::StepEffects() {
    for (FadeClass** own : {&effectIn, &effectOut}) {
        if (*own == nullptr) continue;
        EffectState* const effect = effectRunner->Find((*own)->movement.item);
        const bool hasGone = own == &effectOut && IsComplete();
        if (effect == nullptr || !effect->isRunning || hasGone) {
            DropEffect(*own);
            // The light stays where the effect left it, and the rest of the movement starts from there.
            if (attribute != nullptr && !IsComplete()) attribute->hasSetOut = true;
            continue;
        }
        ++effect->fadeCount;
        if (effect->isChase && own == &effectIn) FollowChase(*effect);
    }
}

/// When a chase has gone on to its next step and no longer drives the attribute, its value fades to what the attribute
/// shows.
void FadeClass::FollowChase(const EffectState& chase) {
    if (attribute == nullptr || chase.cycleCount == effectIn->effectStep) return;
    if (attribute->layerValue == effectIn->movement.endValue) return;
    effectIn->Start({.item = effectIn->movement.item,
                     .endValue = attribute->layerValue,
                     .fadeMs = ChaseFadeMs(effectIn->movement.item, movement.fadeMs),
                     .keepsWhileRunning = true});
}

void FadeClass::DropEffect(FadeClass*& effect) {
    if (effect != nullptr) fadePool->Remove(std::exchange(effect, nullptr)->handle);
}

/// Called before a new movement replaces the present one. Until it begins, the light stays as it is.
void FadeClass::SetOut() {
    if (attribute != nullptr) {
        const std::int32_t shown = hasEffects ? GetValueWithEffects() : 0;
        for (FadeClass* effect : {effectIn, effectOut}) {
            if (effect == nullptr) continue;
            const std::int32_t base = GetEffectBase(*effect);
            effect->effectShare = GetEffectShare(*effect);
            effect->effectBase = base;
        }
        if (hasEffects) LeadOnFrom(shown);
        attribute->hasSetOut |= buffer == liveBuffer;
        if (attribute->outputSource == this) attribute->handOverTicks = 0;
    }
    percentComplete = 0;
    hasHandedOver = false;
}

/// Chooses the value so that, together with the effects' shares, it gives the light that shows.
void FadeClass::LeadOnFrom(std::int32_t shown) {
    attribute->hasSetOut |= buffer == liveBuffer;
    constexpr std::int32_t least = fullLevel / 100;  // with a smaller share, rounding alone would move the value
    std::int32_t left = fullLevel;
    std::int64_t own = std::int64_t(shown) * fullLevel;
    for (const FadeClass* effect : {effectIn, effectOut}) {
        if (effect == nullptr) continue;
        if (!attribute->HasWayBetween(effect->GetValue(), shown)) return;
        own -= std::int64_t(effect->GetValue()) * effect->effectShare;
        left -= effect->effectShare;
    }
    if (left < least) return;
    const auto value = static_cast<std::int32_t>(own / left);
    // Under a master that is down, the value of a bright light lies above full.
    const bool isMastered = attribute->IsIntensity() && cueList != nullptr;
    startValue = currentValue =
        isMastered ? std::clamp(value, 0, cueList->AboveMaster(fullLevel)) : attribute->KeepInRange(value, shown);
}

/// The effect that the movement wants fades in, or goes on; the present one fades out. The lamp can show two: a third
/// one ends at once.
void FadeClass::HandOverEffects(bool takesOver) {
    if (takesOver) attribute->hasSetOut = true;
    isWaiting = false;
    if (!hasEffects && !movement.effect) return;
    const std::int32_t shown = GetValueWithEffects();
    // An effect of the programmer stays until its value is released or gets another effect.
    const bool keepsOwn = IsManual() && !isReleasing && !movement.effect;
    if (keepsOwn ? effectIn == nullptr : IsOf(effectOut, movement.effect)) std::swap(effectIn, effectOut);
    for (FadeClass** effect : {&effectIn, &effectOut}) {
        if (*effect == nullptr) continue;
        if (takesOver) (*effect)->effectShare = 0;  // another source covered it
        const bool isWanted = effect == &effectIn && (keepsOwn || IsOf(effectIn, movement.effect));
        if (!isWanted && (*effect)->effectShare == 0) DropEffect(*effect);
    }
    if (!keepsOwn && effectIn != nullptr && !IsOf(effectIn, movement.effect)) {
        DropEffect(effectOut);
        effectOut = std::exchange(effectIn, nullptr);
    }
    if (movement.effect && effectIn == nullptr) {
        effectIn = fadePool->Allocate();
        effectIn->Start({.item = movement.effect, .endValue = startValue});
        effectIn->effectBase = beginEndValue;
        fadePool->StartEffect(movement.effect);
    }
    hasEffects = effectIn != nullptr || effectOut != nullptr;
    if (!takesOver) LeadOnFrom(shown);
}

FadeClass& FadeClass::BringIn(Handle effect, std::int32_t value) {
    DropEffect(effectIn);
    effectIn = fadePool->Allocate();
    effectIn->SetSource(effect, {});
    effectIn->RestAt(value);
    effectIn->effectShare = fullLevel;
    effectIn->effectBase = startValue;
    hasEffects = true;
    // An attribute whose fade carries an effect is evaluated in every tick.
    fadePool->Activate(*this);
    return *effectIn;
}

void FadeClass::LeadOnWithEffect(const FadeClass& other) {
    const auto takeOver = [&](std::int32_t value, std::int32_t laterMs) {
        if (attribute->IsIntensity()) value = ScaleByLevel(value, other.cueList->GetMasterLevel(laterMs));
        return TakeOver(value, other.cueList->priority, laterMs);
    };
    // Masters may be on their way too. The effect has the size that they leave it in the end.
    const std::int32_t untilThere = GetLeftMs();
    const FadeClass& running = *other.effectIn;
    FadeClass& effect = BringIn(movement.effect, takeOver(running.GetValue(), untilThere));
    effect.effectShare = other.GetEffectShare(running);
    effect.effectBase = takeOver(other.GetEffectBase(running), untilThere);
    LeadOnFrom(takeOver(other.GetValueWithEffects(), 0));
    movement.elapsedMs = 1;  // it doesn't begin again
}

void FadeClass::RestUnder(Handle effect) {
    if (IsOf(effectOut, effect)) std::swap(effectIn, effectOut);
    DropEffect(effectOut);
    const std::int32_t shown = IsOf(effectIn, effect) ? effectIn->GetValue() : GetValue();
    DropEffect(effectIn);
    hasEffects = false;
    hasHandedOver = true;
    movement.effect = effect;
    if (!effect) return;
    BringIn(effect, shown);
    fadePool->StartEffect(effect);
}

std::int32_t FadeClass::GetEffectShare(const FadeClass& effect) const {
    return InterpolateLevel(&effect == effectIn ? fullLevel : 0, effect.effectShare, percentComplete);
}

std::int32_t FadeClass::GetShareUnder() const {
    return isReleasing ? InterpolateLevel(fullLevel, effectShare, percentComplete) : 0;
}

std::int32_t FadeClass::GetEffectBase(const FadeClass& effect) const {
    if (&effect == effectOut) return effect.effectBase;
    // When both began together, the effect follows the value, whatever way that takes.
    if (effect.effectBase == startValue) return GetValue();
    if (!attribute->HasWayBetween(effect.effectBase, beginEndValue)) return beginEndValue;
    return InterpolateLevel(beginEndValue, effect.effectBase, percentComplete);
}

std::int32_t FadeClass::GetValueWithEffects() const {
    return Mix([](const FadeClass& effect) { return effect.GetValue(); });
}

std::int32_t FadeClass::GetValueUnderEffects() const {
    return Mix([this](const FadeClass& effect) { return GetEffectBase(effect); });
}

std::int32_t FadeClass::GetHaltedValue() const {
    return GetEffectAtRest() ? GetValueUnderEffects() : GetValueWithEffects();
}

/// The fade's own value and those of its effects, each by its share.
template <class ValueOf>
std::int32_t FadeClass::Mix(const ValueOf& valueOf) const {
    const std::int32_t in = effectIn == nullptr ? 0 : GetEffectShare(*effectIn);
    const std::int32_t out = effectOut == nullptr ? 0 : GetEffectShare(*effectOut);
    if (in == fullLevel) return valueOf(*effectIn);
    const bool isIntensity = attribute->IsIntensity();
    // An intensity that an effect brings in doesn't rise by itself too.
    const std::int32_t own = isIntensity && effectIn != nullptr ? startValue : GetValue();
    if (effectIn != nullptr && !attribute->HasWayBetween(valueOf(*effectIn), own)) return valueOf(*effectIn);
    if (effectOut != nullptr && !attribute->HasWayBetween(valueOf(*effectOut), own)) return own;
    std::int64_t sum = std::int64_t(own) * (fullLevel - in - out);
    if (effectIn != nullptr) sum += std::int64_t(valueOf(*effectIn)) * in;
    if (effectOut != nullptr) sum += std::int64_t(valueOf(*effectOut)) * out;
    // When an effect ends without another one, the light goes straight to the new level.
    if (isIntensity && effectIn == nullptr && effectOut != nullptr) {
        sum += std::int64_t(beginEndValue - own) * (effectOut->effectShare - out);
    }
    return static_cast<std::int32_t>(sum / fullLevel);
}

Handle FadeClass::GetEffectAtRest() const {
    if (IsHalted() && !IsComplete()) {
        for (const FadeClass* effect : {effectIn, effectOut}) {
            if (effect != nullptr && GetEffectShare(*effect) >= fullLevel / 2) return effect->movement.item;
        }
        return {};
    }
    if (hasPending) return pending.effect;
    if (!hasHandedOver) return movement.effect;
    return effectIn == nullptr ? Handle() : effectIn->movement.item;
}
