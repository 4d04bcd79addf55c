#include "values/FadeClass.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "core/ColorModel.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "records/ShowSettings.h"
#include "values/AttributeClass.h"
#include "values/AttributeRows.h"
#include "values/CueListState.h"
#include "values/EffectRunner.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"
#include "values/RecordedItems.h"

namespace {
/// A light that is turned on by hand waits this long, while its lamp still moves to its place in the dark.
constexpr std::int32_t moveInBlackMs = 1000;
/// A light that a cue takes from the programmer is with a memory that covers the cue after this time, however long the
/// cue takes: on its way there it obeys no fader and no release.
constexpr std::int32_t longestWayToOthersMs = 1000;
/// The longest delay and the longest fade, about eleven days: their sum still fits into 32 bits.
constexpr std::int32_t longestMs = 1000000000;

bool IsLibraryMode(std::int32_t value) {
    return Handle(static_cast<std::uint32_t>(value)).kind() == HandleKind::LibraryMode;
}

/// The programmer's value that gives way when a cue takes the attribute: one that it only holds, and also one that was
/// changed by hand if the console is set so. Null when there is none.
FadeClass* FindValueThatGivesWay(const AttributeClass& attribute, Handle buffer) {
    FadeClass* const manual = attribute.FindFade(buffer, manualSource);
    if (showSettings == nullptr || manual == nullptr || !manual->IsManual()) return nullptr;
    const bool isChanged = (manual->state & ValueFlag::Changed) != 0;
    const bool isHeld = (manual->state & ValueFlag::Held) != 0;
    return (isChanged ? showSettings->console.cuesOverrideCaptured : isHeld) ? manual : nullptr;
}

/// Another playlist's cue has started over this value, perhaps since the last output.
bool IsOvertaken(const FadeClass& fade) {
    if (!fade.IsOfCue()) return false;
    const LayerRank own = RankOf(&fade);
    for (const FadeClass* other = fade.attribute->firstFade; other != nullptr; other = other->nextOfAttribute) {
        if (other == &fade || other->buffer != liveBuffer || !other->IsOfCue() || !other->IsThere()) continue;
        const bool addsLight = fade.attribute->IsIntensity() && (fade.cueList->isHtp || other->cueList->isHtp);
        const LayerRank its = RankOf(other);
        if (!addsLight && its != own && its.LiesOver(own)) return true;
    }
    return false;
}

bool AddsLight(const FadeClass& fade) { return fade.cueList != nullptr && fade.cueList->isHtp; }
}  // namespace

void FadeClass::OnAllocate() {
    const bool wasActive = isActive;
    static_cast<FadeData&>(*this) = {};
    isActive = wasActive;
}

void FadeClass::OnRelease() {
    // While the pool itself goes, the objects around it may be gone already.
    if (fadePool != nullptr) {
        if (attribute != nullptr) attribute->DropFade(*this);
        for (const FadeClass* fade : {effectIn, effectOut}) {
            if (fade != nullptr) fadePool->Remove(fade->handle);
        }
    }
    OnAllocate();
}

// --- Starting ---

bool FadeClass::Start(const FadeRequest& wanted) {
    if (IsKept(wanted)) return false;
    FadeRequest request = wanted;
    const bool isAwaited = waitsForLamp && IsFresh();
    if (attribute != nullptr && !PrepareForAttribute(request)) return false;
    const bool isManual = request.item == manualSource;
    if (isManual) {
        if (preManualValue != request.endValue) preManualValue = isAwaited ? movement.endValue : currentValue;
        state &= ~ValueFlag::Stored;
    } else {
        timingPart = 0;
    }
    state &= ~ValueFlag::OnlyLookedUp;
    // Below a look, the lamp doesn't lead on by itself from the effects that showed through.
    const bool isUnderLook = attribute != nullptr && (attribute->lastFlags & ValueFlag::FromLook) != 0;
    if (isReleasing && (request.delayMs > 0 || (isUnderLook && !request.isRelease))) StayUntilNextMovement();
    if (attribute != nullptr) effectShare = GetShareUnder();
    isReleasing = request.isRelease;
    isRemovedWhenDone = false;
    hasStateOverride = request.direction != 0;
    stateOverride = request.direction;

    const StartTime moment = request.start ? *request.start : TakeStartTime();
    Take(request, moment);
    if (attribute != nullptr && request.item.kind() == HandleKind::Cue) GiveWayToCue();
    isRunning = isRunning && hasPending;
    // A halted cue list doesn't begin the movement yet, so the value stays where it is.
    if (attribute != nullptr && !isRunning) startValue = currentValue;
    Step(MomentOf(moment));
    fadePool->Activate(*this);
    if (attribute != nullptr) attributePool->AddToActiveList(*attribute);
    return true;
}

/// A value that was going stays at the light that it gives, be it from effects underneath. Under a fader that is down
/// it gives none, and keeps its own for when the fader comes up.
void FadeClass::StayUntilNextMovement() {
    const bool isDark =
        attribute != nullptr && attribute->IsIntensity() && cueList != nullptr && cueList->GetMasterLevel() == 0;
    if (attribute != nullptr && buffer == liveBuffer && !isDark && attribute->IsUnderEffects()) {
        const std::int32_t shown = attribute->GetValueWithEffects(*this);
        LeadOnFrom(attribute->IsIntensity() && cueList != nullptr ? cueList->AboveMaster(shown) : shown);
    }
    Finish();
}

/// The fade has the wanted value already, or will have it no later than asked.
bool FadeClass::IsKept(const FadeRequest& request) const {
    if (hasPending || request.direction != 0 || request.effect || request.endValue != movement.endValue) return false;
    if (IsComplete()) return request.keepsWhenDone;
    return request.keepsWhileRunning && !isRemovedWhenDone &&
           std::int64_t(request.fadeMs) + request.delayMs >= movement.fadeMs - movement.elapsedMs;
}

/// Resolves references and marks to the value that is meant, and adapts the times to what the attribute can do.
bool FadeClass::PrepareForAttribute(FadeRequest& request) {
    const bool isManual = request.item == manualSource;
    if (attribute->GetAttributeIndex() == colorModelId && !isManual) return false;
    Handle referred;
    if (request.endValue == valueOfLaterCue) {
        if (!FindMark(request)) return false;
    } else {
        const ResolvedValue resolved = attribute->ResolveValueReference(request.endValue);
        if (!resolved.isResolved) return false;
        request.endValue = resolved.value;
        referred = resolved.item;
        markCue = markedForCue = {};
    }
    referredItem = referred;

    // A fade that only marks the fixture as selected still has the value from that moment.
    const bool isMark = isManual && (state & ValueFlag::OfProgrammer) == ValueFlag::Selected;
    if (isMark && buffer == liveBuffer) SetValueNow(TakeOver(attribute->GetPresentValue(), attribute->outputPriority));

    const bool isSnap = IsLibraryMode(request.endValue) || IsLibraryMode(currentValue) || attribute->valueMode == 2;
    if (isSnap) request.fadeMs = 0;
    const bool isLighting = isManual && attribute->IsIntensity() && request.endValue > 0 && GetValue() == 0;
    const bool hasLamp = isLighting && attribute->fixture != nullptr;
    const std::int32_t lampMs = hasLamp ? attribute->fixture->HoldMarkedValues(buffer, moveInBlackMs) : 0;
    if (lampMs > 0) Finish();  // an encoder sets many levels meanwhile: each takes the place of the last
    waitsForLamp = lampMs > 0 && request.delayMs == 0 && request.fadeMs <= 1;
    request.delayMs = std::max(request.delayMs, lampMs);
    return true;
}

/// Looks up the value of the later cue for which a dark lamp gets ready.
bool FadeClass::FindMark(FadeRequest& request) {
    if (attribute->IsIntensity() || request.item.kind() != HandleKind::Cue || attribute->fixture == nullptr)
        return false;
    const AttributeClass* const intensity = attribute->fixture->GetIntensityAttribute();
    if (intensity == nullptr || !intensity->HasPlainDefault()) return false;
    const auto mark = recordedItems->FindMark(request.item, *attribute, {{}, 0, request.delayMs, request.fadeMs});
    if (!mark) return false;
    const ResolvedValue resolved = attribute->ResolveValueReference(mark->value);
    if (!resolved.isResolved) return false;
    request.endValue = resolved.value;
    request.delayMs = mark->delayMs;
    request.fadeMs = mark->fadeMs;
    state |= ValueFlag::Marked;
    markCue = request.item;
    markedForCue = mark->laterCue;
    return true;
}

/// Restarts the fade with the request. A fade that still moves goes on until the request's delay has passed.
void FadeClass::Take(const FadeRequest& request, StartTime moment) {
    Handle parent = movement.parent;
    if (request.item.kind() == HandleKind::Look || request.item.kind() == HandleKind::Cue) {
        parent = recordedItems->GetParentList(request.item);
    }
    const FadeMovement wanted{.endValue = request.endValue,
                              .delayMs = std::min(request.delayMs, longestMs),
                              .fadeMs = std::min(request.fadeMs, longestMs),
                              .elapsedMs = 0,
                              .item = request.item,
                              .parent = parent,
                              .profile = request.profile,
                              .effect = request.effect};
    // A light that the cue takes from the programmer waits where it is: nobody saw what moves underneath.
    const auto takesFromHand = [&] {
        return attribute != nullptr && request.item.kind() == HandleKind::Cue && attribute->outputSource != nullptr &&
               attribute->outputSource == FindValueThatGivesWay(*attribute, buffer);
    };
    hasPending = request.delayMs > 0 && (!IsComplete() || IsCoveredAtRest()) && !takesFromHand();
    outrunsHalt = false;
    if (hasPending) {
        pending = wanted;
        pendingStart = moment;
    } else {
        SetOut();
        isWaiting |= wanted.delayMs > 0 && !HasLight();  // until it begins
        movement = wanted;
        if (request.item.kind() == HandleKind::Look) startValue = recordedItems->GetLookLevel(request.item);
        CountFrom(moment);
        SetSource(request.item, parent);
        for (FadeClass* effect : {effectIn, effectOut}) {
            if (isWaiting && effect != nullptr) effect->effectShare = 0;  // nobody saw it
        }
    }
}

bool FadeClass::HasLight() const {
    if (attribute == nullptr || buffer != liveBuffer) return true;
    const FadeClass* const shown = attribute->outputSource;
    const bool hadLight = shown == this || (shown != nullptr && shown->IsManual() && attribute->chosenFade == this);
    return hadLight && !IsOvertaken(*this);
}

bool FadeClass::IsCoveredAtRest() const {
    const bool isNew = movement.item.kind() != HandleKind::Cue && !releasedParent;
    return !isNew && !isWaiting && !HasLight();
}

/// Starts the time of a movement. A value that is being released keeps its start, and so its rank among the others.
void FadeClass::CountFrom(StartTime moment) {
    wasPaused = isReleasing;
    pausedSince = {};
    if (isReleasing) {
        pausedTotal = MomentOf(moment) - MomentOf(start);
    } else {
        start = moment;
    }
}

/// The pending movement has its own time already.
void FadeClass::CountFromPending() {
    CountFrom(pendingStart);
    if (!wasPaused) pausedTotal = {};
    wasPaused = true;
    pausedTotal += lastStep - MomentOf(pendingStart) - std::chrono::milliseconds(pending.elapsedMs);
}

/// When a cue takes the attribute, the programmer loses its value. The fixture stays selected.
void FadeClass::GiveWayToCue() {
    FadeClass* const manual = FindValueThatGivesWay(*attribute, buffer);
    if (manual == nullptr) return;
    if (manual == attribute->outputSource) {
        // The cue leads on from what the lamp shows.
        const std::int32_t shown = manual->GetValue();
        if (!IsInOtherModel(shown)) startValue = currentValue = TakeOver(shown, ProgrammerPriority());
        isWaiting = false;  // what lies underneath doesn't show
        // A memory or playlist that the cue doesn't cover would show at once, so the light goes there gently. One that
        // the cue will cover may do so at first.
        const auto isCovered = [&] {
            constexpr std::int32_t visible = 1000;
            const AttributeClass::ValueUnder under = attribute->GetValueUnder(*manual);
            const bool isCoveredNow =
                under.isOfLook || under.fade != this || std::abs(attribute->GetPresentValue(manual) - shown) > visible;
            return isCoveredNow && !IsInOtherModel(under.value);
        };
        if (movement.TotalMs() > 0 && isCovered()) {
            manual->Release(std::min(movement.TotalMs(), longestWayToOthersMs), 0, manualSource, false);
            return;
        }
    }
    attribute->RemoveFade(*manual, false);
}

void FadeClass::SetSource(Handle item, Handle parent) {
    movement.item = item;
    movement.parent = parent;
    // What drives the list itself, such as its master, stops with it too.
    const bool isOfList = parent.kind() == HandleKind::CueList;
    cueList = isOfList || item.kind() == HandleKind::CueList ? FindCueListState(isOfList ? parent : item) : nullptr;
    const bool isManual = (parent ? parent : item) == manualSource;
    source = isManual ? Source::Programmer : isOfList && cueList != nullptr ? Source::Cue : Source::Other;
}

// --- Ending ---

bool FadeClass::Release(std::int32_t fadeMs, std::int32_t delayMs, Handle item, bool toChosenValue) {
    if (attribute == nullptr) {
        engineLog.Write("can't find attribute" + SourcePlace(), LogCode::CriticalSoftware);
        return false;
    }
    const bool hasTime = fadeMs != 0 || delayMs != 0;
    const bool isAtOnce = !hasTime || isWaiting || attribute->GetAttributeIndex() == colorModelId;
    // With running effects, equal values don't mean equal light.
    const bool isUnderEffects = attribute->IsUnderEffects();
    const bool isThere = toChosenValue && !isUnderEffects && ValueToReturnTo() == attribute->liveValue;
    if (isAtOnce || isThere) {
        attribute->RemoveFade(*this, toChosenValue);
        return false;
    }
    const bool isGoing = isReleasing && !hasPending && !IsComplete();
    if (isGoing && std::int64_t(fadeMs) + delayMs >= GetLeftMs()) return false;
    releasedParent = movement.parent;
    // A halted movement would never end.
    const bool isMoving = !IsHalted();
    const bool isStarted = Start({.item = item,
                                  .endValue = ValueToReturnTo(),
                                  .fadeMs = fadeMs,
                                  .delayMs = delayMs,
                                  .keepsWhileRunning = isMoving && !isUnderEffects,
                                  .isRelease = true});
    isReleasing = true;
    RemoveWhenDone();
    return isStarted;
}

/// What the attribute shows once the fade is gone.
std::int32_t FadeClass::ValueToReturnTo() {
    const AttributeClass::ValueUnder under = attribute->GetValueUnder(*this);
    return TakeOver(under.value, under.priority, GetLeftMs());
}

bool FadeClass::IsInOtherModel(std::int32_t value) const {
    return IsColorComponent(attribute->GetAttributeId()) && ((value ^ movement.endValue) & colorModelMask) != 0;
}

/// Tells everybody who knows the fade to forget it, and returns it to the pool.
void FadeClass::End() {
    recordedItems->FadeEnded(*this);
    if (isFree) return;
    if (attribute != nullptr) {
        attribute->RemoveFade(*this, false);
    } else {
        fadePool->Remove(handle);
    }
}

void FadeClass::Finish() {
    hasPending = false;
    movement.elapsedMs = movement.TotalMs() + 1;
    isRunning = true;
    if (isRemovedWhenDone) fadePool->done_.push_back(this);
}

void FadeClass::RemoveWhenDone() {
    isRemovedWhenDone = true;
    if (IsComplete()) fadePool->done_.push_back(this);
}

void FadeClass::MoveStart(StartTime moment) {
    if (moment == start) return;
    if (!wasPaused) pausedTotal = {};
    wasPaused = true;
    pausedTotal += MomentOf(start) - MomentOf(moment);
    start = moment;
    attributePool->AddToActiveList(*attribute);
}

void FadeClass::ReduceToMark() {
    for (const FadeClass* effect : {effectIn, effectOut}) {
        if (effect != nullptr) fadePool->Remove(effect->handle);
    }
    FadeData mark;
    mark.attribute = attribute;
    mark.nextOfAttribute = nextOfAttribute;
    mark.buffer = buffer;
    mark.state = ValueFlag::Selected;
    mark.isRemovedWhenDone = false;
    mark.currentValue = mark.startValue = mark.movement.endValue = GetValue();
    static_cast<FadeData&>(*this) = mark;
    SetSource(manualSource, manualSource);
}

void FadeClass::GoOnWhileHalted() {
    outrunsHalt = true;
    pausedSince = {};
}

void FadeClass::SetValueNow(std::int32_t value) {
    startValue = currentValue = movement.endValue = beginEndValue = value;
    isRunning = true;
}

void FadeClass::RestAt(std::int32_t value) {
    const ResolvedValue resolved =
        attribute == nullptr ? ResolvedValue{value, {}, true} : attribute->ResolveValueReference(value);
    referredItem = resolved.isResolved ? resolved.item : Handle();
    movement.delayMs = movement.fadeMs = 0;
    movement.elapsedMs = 1;
    percentComplete = fullLevel;
    hasPending = isReleasing = isRemovedWhenDone = isWaiting = false;
    SetValueNow(resolved.value);
}

// --- Answers ---

std::int32_t FadeClass::GetRemainingFadeMs() const {
    return movement.elapsedMs > movement.delayMs ? movement.TotalMs() - movement.elapsedMs : movement.fadeMs;
}

std::int32_t FadeClass::GetRemainingDelayMs() const { return std::max(movement.delayMs - movement.elapsedMs, 0); }

bool FadeClass::IsFresh() const {
    return waitsForLamp ? !IsComplete() : movement.TotalMs() <= 1 && start >= nowMs.load();
}

bool FadeClass::IsHalted() const { return cueList != nullptr && cueList->isHalted && !outrunsHalt; }

bool FadeClass::IsCovered() const {
    const FadeClass* const shown = attribute->outputSource;
    if (isWaiting || shown == nullptr || shown == this || shown->isReleasing) return false;
    // Below a playlist that adds its light, the latest value keeps brighter ones of others from showing.
    return !attribute->IsIntensity() || !AddsLight(*shown) || AddsLight(*this);
}

bool FadeClass::IsLostAmongMany(std::int32_t fadeMs) const {
    const FadeClass* const best = attribute->chosenFade;
    if (!attribute->isCrowded || best == nullptr || best == this) return false;
    if (attribute->IsIntensity() && (AddsLight(*best) || AddsLight(*this))) return false;
    return !best->isReleasing || best->GetLeftMs() >= fadeMs;
}

void FadeClass::CopyValueTiming(const AttributeClass& other, Handle otherBuffer) {
    const FadeClass* from = nullptr;
    if (IsOnStage(otherBuffer)) {
        const FadeClass* const manual = other.FindFade(otherBuffer, manualSource);
        const bool isHeld = manual != nullptr && manual->IsManual() && (manual->state & ValueFlag::Held) != 0;
        from = isHeld ? manual : other.chosenFade;
    } else {
        from = other.FindFade(otherBuffer, {});
    }
    valueDelayMs = from == nullptr ? -1 : from->valueDelayMs;
    valueTimeMs = from == nullptr ? -1 : from->valueTimeMs;
}

void FadeClass::MarkUnchanged(Handle list) {
    const bool isOfList = movement.item.kind() == HandleKind::Cue && movement.parent == list;
    if (!isOfList || currentValue != movement.endValue) return;
    state = (state & ~ValueFlag::Direction) | ValueFlag::Tracked;
    timingPart = 0;
    valueDelayMs = valueTimeMs = -1;
}

// --- Pool ---

void MapFadesClass::Remove(Handle handle) {
    if (FadeClass* const fade = Find(handle)) fade->OnRelease();
    PtrMapClass::Remove(handle);
}

void MapFadesClass::Activate(FadeClass& fade) {
    if (!fade.isActive) active_.push_back(&fade);
    fade.isActive = true;
}

void MapFadesClass::StepActiveFades() {
    constexpr std::size_t ahead = 8;  // so many fades before its turn the memory is asked for one
    isStepping_ = true;
    const EngineTime now = nowMs;
    // A full pass evaluates the attributes of moving fades anyway.
    const bool isFullPass = fullPassCountdown > 0;
    // Fades that start meanwhile are stepped by their start.
    const std::size_t count = active_.size();
    std::size_t kept = 0;
    CrowdPrefetch crowds;
    for (std::size_t i = 0; i < count; ++i) {
        if (i + ahead < count) Prefetch<2>(active_[i + ahead]);
        FadeClass& fade = *active_[i];
        if (fade.isReleasing) crowds.Before(active_, i, &FadeClass::attribute);
        const bool isGoingOn = !fade.isFree && fade.NeedsSteps();
        if (!fade.isFree) {
            if (!isFullPass && fade.attribute != nullptr) attributePool->AddToActiveList(*fade.attribute);
            fade.Step(now);
        }
        if (isGoingOn) {
            active_[kept++] = &fade;
        } else {
            fade.isActive = false;
        }
    }
    active_.erase(active_.begin() + static_cast<std::ptrdiff_t>(kept),
                  active_.begin() + static_cast<std::ptrdiff_t>(count));
    isStepping_ = false;
    for (std::size_t i = 0; i < effectsToStart_.size(); ++i) effectRunner->Start(effectsToStart_[i]);
    effectsToStart_.clear();
}

void MapFadesClass::StartEffect(Handle effect) {
    if (isStepping_) {
        effectsToStart_.push_back(effect);
    } else {
        effectRunner->Start(effect);
    }
}

void MapFadesClass::FinishFades() {
    for (std::size_t i = 0; i < done_.size(); ++i) {
        FadeClass& fade = *done_[i];
        if (!fade.isFree && fade.isRemovedWhenDone && fade.IsComplete()) fade.End();
    }
    done_.clear();
}
