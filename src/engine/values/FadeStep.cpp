#include <cstdlib>
#include <utility>

#include "core/ColorModel.h"
#include "core/EngineState.h"
#include "core/Level.h"
#include "core/LogFileClass.h"
#include "core/NumberText.h"
#include "core/Random.h"
#include "records/ShowSettings.h"
#include "values/AttributeClass.h"
#include "values/ColorMixing.h"
#include "values/CueListState.h"
#include "values/EffectRunner.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/RecordedItems.h"
#include "values/ValuePaths.h"

namespace {
bool MovesLook(const FadeMovement& movement) {
    return movement.item.kind() == HandleKind::Look || movement.item.kind() == HandleKind::LookPage;
}

bool IsHue(const FadeClass& fade) {
    return (fade.movement.endValue & colorModelMask) >= static_cast<std::int32_t>(ColorModel::Hsv) &&
           fade.attribute != nullptr && fade.attribute->GetAttributeIndex() == firstColorId;
}

/// The fixture's beam shall go straight across the floor.
bool WantsArc(const FadeClass& fade) {
    const AttributeClass* const mode = fade.attribute->fixture->GetAttribute(panTiltModeId);
    const auto wanted = mode == nullptr ? std::nullopt : mode->GetBufferValue(fade.buffer);
    return wanted && wanted->value == arcMode;
}

std::int32_t Between(std::int32_t from, std::int32_t to, std::int32_t percent) {
    return static_cast<std::int32_t>(from + (static_cast<std::int64_t>(to) - from) * percent / fullLevel);
}

/// A look lies over the cue's value, and may leave a share of the light to it.
bool IsUnderLook(const FadeClass& fade) {
    const AttributeClass& attribute = *fade.attribute;
    if ((attribute.lastFlags & ValueFlag::FromLook) == 0) return false;
    if (attribute.looks != nullptr && attribute.looks->entries.LieOver(attribute, RankOf(&fade))) return true;
    return attribute.IsLookAddingLight() && attribute.outputPriority < fade.cueList->priority;
}

/// The light of the cues with that of the looks that this cue will cover.
std::int32_t ValueUnderLooks(const FadeClass& fade) {
    const AttributeClass& attribute = *fade.attribute;
    const LayerRank cue = RankOf(attribute.chosenFade);
    const std::int32_t ofCues = attribute.showsEffects ? attribute.valueUnderLook : attribute.chosenValue;
    if (attribute.looks == nullptr) return fade.TakeOver(ofCues, cue.priority);  // an input shows
    const LayerRank own = RankOf(&fade);
    const AttributeLinkTable& looks = attribute.looks->entries;
    const LayerRank& merged = attribute.IsIntensity() ? cue : looks.rankOfCue();
    return fade.TakeOver(looks.GetValueOver(attribute, ofCues, merged, 0, &own), own.priority);
}

/// Where a cue begins while the programmer lets its light go. Looks may lie over the cue, so it begins between the
/// value underneath and the light on stage: where it gives that light together with them.
std::int32_t ValueUnderHand(const FadeClass& fade, std::int32_t onStage) {
    const AttributeClass& attribute = *fade.attribute;
    if (attribute.looks == nullptr || attribute.looks->entries.entries().empty()) return onStage;
    const AttributeLinkTable& looks = attribute.looks->entries;
    const auto withLooks = [&](std::int32_t value) {
        if (attribute.IsIntensity()) value = ScaleByLevel(value, fade.cueList->GetMasterLevel());
        return fade.TakeOver(looks.GetValueOver(attribute, value, RankOf(&fade), 0), looks.merged().priority);
    };
    const std::int32_t underneath = fade.TakeOver(attribute.chosenValue, RankOf(attribute.chosenFade).priority);
    if (!attribute.HasWayBetween(underneath, onStage)) return onStage;
    const std::int32_t least = withLooks(underneath);
    const std::int32_t most = withLooks(onStage);
    if (least == most) return onStage;
    const std::int64_t share = std::int64_t(onStage - least) * fullLevel / (most - least);
    return Between(underneath, onStage, static_cast<std::int32_t>(std::clamp<std::int64_t>(share, 0, fullLevel)));
}

/// The greater intensity of the two lists shows. Of two lists that add their light, one of a better priority hides the
/// other.
bool AddsLightTo(const CueListState& list, const CueListState& other) {
    return list.isHtp && other.isHtp ? list.priority == other.priority : list.isHtp || other.isHtp;
}

/// A fade that was covered starts from the light over it. Nobody saw its own effects, so they have no share in that.
void LeaveUnderneath(FadeClass& fade, std::optional<std::int32_t> shown) {
    if (!shown) return;
    fade.currentValue = *shown;
    for (FadeClass* effect : {fade.effectIn, fade.effectOut}) {
        if (effect != nullptr) effect->effectShare = 0;
    }
}

std::int32_t PercentOf(std::int64_t passedMs, std::int32_t fadeMs) {
    return static_cast<std::int32_t>(passedMs * fullLevel / fadeMs);
}
}  // namespace

void FadeClass::Step(EngineTime now) {
    const EngineTime stepBefore = std::exchange(lastStep, now);
    const bool isFirstOfTick = stepBefore != now;
    hasEffects = effectIn != nullptr || effectOut != nullptr;
    if (hasEffects) StepEffects();
    if (IsComplete()) return;
    if (cueList != nullptr && IsStandingStill(now)) return;

    if (hasPending && movement.elapsedMs > movement.TotalMs()) {
        isRunning = true;
        if (WaitIsOver(stepBefore)) BeginPending();
        return;
    }
    const std::int32_t before = movement.elapsedMs;
    const auto paused = wasPaused ? pausedTotal : std::chrono::milliseconds();
    movement.elapsedMs = static_cast<std::int32_t>((now - MomentOf(start) - paused).count());
    if (hasPending && WaitIsOver(stepBefore)) return BeginPending();
    const std::int32_t elapsed = movement.elapsedMs;
    if (elapsed < std::max(movement.delayMs, 0)) {
        if (attribute != nullptr) startValue = currentValue;
        return;
    }
    if (before <= movement.delayMs) {
        Begin();
        // A look's level moves from the first moment on. A movement without any time is at its end at once.
        if (elapsed < movement.TotalMs() && !MovesLook(movement)) return;
    }
    if (isFirstOfTick && MovesLook(movement)) previousValue = currentValue;
    if (elapsed < movement.TotalMs()) {
        if (isReleasing && !hasPending) FollowWhatRemains(before);
        Move();
    } else if (!Reach()) {
        return;
    }
    isRunning = true;
    if (!MovesLook(movement)) return;
    const bool isLevel = movement.item.kind() == HandleKind::Look;
    const bool hasEnded = isLevel && IsComplete();
    const bool staysThere = isLevel && startValue == movement.endValue && elapsed > 0;
    // Several steps of one tick may bring the level back to where it was.
    if (std::exchange(previousValue, currentValue) != currentValue || hasEnded || staysThere)
        recordedItems->LevelMoved(*this);
}

// --- Time ---

/// A halted cue list stops all its fades. That time doesn't count when they go on.
bool FadeClass::IsStandingStill(EngineTime now) {
    const HandleKind kind = movement.item.kind();
    if (kind != HandleKind::Cue && kind != HandleKind::CueList) return false;
    outrunsHalt &= cueList->isHalted;  // the next halt stops it
    if (outrunsHalt) return false;
    if (!wasPaused) {
        if (!cueList->isHalted) return false;
        wasPaused = true;
        pausedTotal = {};
        pausedSince = {};
    }
    if (cueList->isHalted) {
        if (pausedSince == EngineTime()) pausedSince = now;
    } else if (pausedSince != EngineTime()) {
        pausedTotal += now - std::exchange(pausedSince, {});
    }
    return cueList->isHalted;
}

/// The time for which the list was halted doesn't count.
bool FadeClass::WaitIsOver(EngineTime stepBefore) {
    const std::int32_t before = pending.elapsedMs;
    pending.elapsedMs += static_cast<std::int32_t>((lastStep - std::max(stepBefore, MomentOf(pendingStart))).count());
    return before <= pending.delayMs && pending.delayMs <= pending.elapsedMs;
}

/// The pending movement replaces the present one. It has its whole time, from where the fade stands.
void FadeClass::BeginPending() {
    SetOut();
    movement = pending;
    movement.elapsedMs = std::min(movement.elapsedMs, movement.delayMs);
    CountFromPending();
    hasPending = isRunning = false;
    SetSource(movement.item, movement.parent);
    if (attribute != nullptr) LeaveUnderneath(*this, ValueUnderneath());
    startValue = currentValue;
}

// --- Beginning ---

/// The value from which this fade starts when the light comes from elsewhere; nothing when it starts from its own.
std::optional<std::int32_t> FadeClass::ValueUnderneath() const {
    const FadeClass* const shown = attribute->outputSource;
    if (buffer != liveBuffer || shown == this) return {};
    if (attribute->layer == AttributeData::Layer::Highlight) {  // the light is the one that shows afterwards
        if (isReleasing || attribute->chosenFade == this) return {};
        const std::int32_t later = TakeOver(attribute->GetPresentValue(this), RankOf(this).priority);
        return IsInOtherModel(later) ? std::nullopt : std::optional(later);
    }
    const bool isLook = (attribute->lastFlags & ValueFlag::FromLook) != 0;
    const std::int32_t onStage = attribute->showsEffects ? TakeOver(attribute->shownValue, attribute->shownPriority)
                                                         : TakeOver(attribute->layerValue, attribute->outputPriority);
    if (shown == nullptr && !isLook) {
        // The source of that value may have ended since the last tick.
        return IsInOtherModel(onStage) ? std::nullopt : std::optional(onStage);
    }
    if (isReleasing) return {};
    return movement.item.kind() == HandleKind::Cue && cueList != nullptr ? ValueForCue(onStage) : onStage;
}

/// A cue takes over from a look, or from a cue of another list, at the value that the lamp shows. Where light is added,
/// each source keeps its own value.
std::optional<std::int32_t> FadeClass::ValueForCue(std::int32_t onStage) const {
    const bool isLook = (attribute->lastFlags & ValueFlag::FromLook) != 0;
    const bool isUnderLook = IsUnderLook(*this);
    // A colour can't lead on from a part of one in another model.
    const auto underLooks = [&] {
        const std::int32_t value = ValueUnderLooks(*this);
        if (!IsInOtherModel(value)) return value;
        return IsInOtherModel(onStage) ? currentValue : onStage;
    };
    const FadeClass* const chosen = attribute->chosenFade;
    const bool isIntensity = attribute->IsIntensity();
    const bool isOther = chosen != nullptr && chosen != this && chosen->cueList != nullptr;
    const bool addsLight = isIntensity && isOther && AddsLightTo(*cueList, *chosen->cueList);
    if (isLook && !isUnderLook) {
        const bool isOverLook = attribute->outputPriority > cueList->priority;
        // A cue that leads below the light of the others never covers the look. Nobody sees its way there.
        const bool staysBelow =
            isOverLook && addsLight && movement.endValue < TakeOver(attribute->chosenValue, chosen->cueList->priority);
        if (staysBelow) return movement.endValue;
        if (isOverLook || !attribute->IsLookAddingLight()) return onStage;
    }
    // A value of the programmer that is being released will soon show the cue's own.
    const FadeClass* const shown = attribute->outputSource;
    const bool isOnlyCovered = shown != nullptr && shown->IsManual() && shown->isReleasing;
    if (isOnlyCovered && !(isIntensity && cueList->isHtp)) return ValueUnderHand(*this, onStage);
    if (chosen == this) {
        const bool isHigher = isUnderLook && !isIntensity && attribute->looks->entries.rankOfCue() != RankOf(this);
        return isHigher ? std::optional(underLooks()) : std::nullopt;
    }
    if (chosen == nullptr || chosen->cueList == nullptr) {
        if (isUnderLook) return underLooks();
        // The value of a cue that waited is that of its Go, and the memory may have moved since.
        return isWaiting ? std::optional(onStage) : std::nullopt;
    }
    if (chosen == shown && !addsLight) return onStage;
    const std::int32_t ofOthers =
        isUnderLook ? underLooks() : TakeOver(attribute->chosenValue, chosen->cueList->priority);
    return addsLight && currentValue < ofOthers ? std::nullopt : std::optional(ofOthers);
}

std::int32_t FadeClass::TakeOver(std::int32_t shown, std::int8_t priority, std::int32_t laterMs) const {
    if (!attribute->IsIntensity()) return shown;
    if (IsManual()) return attribute->MasteredAs(shown, priority, ProgrammerPriority(), laterMs);
    if (cueList == nullptr) return shown;
    return cueList->AboveMaster(attribute->MasteredAs(shown, priority, cueList->priority, laterMs), laterMs);
}

void FadeClass::Begin() {
    if (attribute != nullptr) {
        if (attribute->fixture == nullptr) {
            engineLog.Write("can't find fixture" + SourcePlace(), LogCode::CriticalSoftware);
            return;
        }
        BeginOnAttribute();
        const std::optional<std::int32_t> takenOver = ValueUnderneath();
        startValue = takenOver.value_or(currentValue);
        beginEndValue = movement.endValue;
        // The movement may begin twice, at the very start and once time has passed; effects change hands once.
        if (!hasHandedOver) HandOverEffects(takenOver.has_value() || isWaiting);
        hasHandedOver = true;
    } else if (movement.parent.kind() != HandleKind::Look) {
        startValue = currentValue;
    }
    currentValue = startValue;
    if (attribute != nullptr) FindArc();
    ShowDirection();
    if (markCue != movement.item) state &= ~ValueFlag::Marked;
}

void FadeClass::BeginOnAttribute() {
    const std::uint32_t id = attribute->GetAttributeIndex();
    const std::int32_t showModel = showSettings == nullptr ? 0 : showSettings->defaultColourModel;
    if (IsColorComponent(id)) {
        if ((movement.endValue & colorModelMask) == 0) movement.endValue |= showModel;
        ConvertColourTriple(static_cast<ColorModel>(movement.endValue & colorModelMask));
    } else if (id == colorModelId) {
        const std::int32_t named = (movement.endValue & 0xFFFFFF) / 1000 - 80;
        ConvertColourTriple(static_cast<ColorModel>(named >= 1 && named <= 6 ? named << 20 : showModel));
    }
}

/// Converts all three components of the fixture's colour, as this fade's source has them, into one model, so that they
/// fade together.
void FadeClass::ConvertColourTriple(ColorModel model) {
    const ColorAttributes colors = GetColorAttributes(*attribute->fixture);
    if (!colors) return;
    const std::array parts = {colors.a, colors.b, colors.c};
    std::array<FadeClass*, 3> fades{};
    std::ranges::transform(parts, fades.begin(), [&](auto* part) { return FindPartner(*part); });
    if (std::ranges::find(fades, nullptr) != fades.end()) return;

    // Components that the programmer doesn't hold yet start from what the lamp shows.
    bool hasJumped = false;
    for (FadeClass* fade : fades) {
        const bool isUntouched = fade != this && (fade->state & ValueFlag::Held) == 0;
        if (buffer != liveBuffer || !IsManual() || !isUntouched) continue;
        if (fade->GetValue() == fade->attribute->finalValue) continue;
        fade->SetValueNow(fade->attribute->finalValue);
        hasJumped = true;
    }
    if (AttributeClass* const named = attribute->fixture->GetAttribute(colorModelId)) {
        ForceColorMixMode(*named, model, buffer, movement.parent);
    }
    const auto isInModel = [&](const FadeClass* fade) {
        return (fade->currentValue & colorModelMask) == static_cast<std::int32_t>(model);
    };
    const auto convert = [&](auto&& component) {
        const auto own = static_cast<ColorModel>(component(0) & colorModelMask);
        if (own == model) return;
        const ColorTriple colour = ConvertColorModel(own, model, {component(0), component(1), component(2)});
        component(0) = colour.a;
        component(1) = colour.b;
        component(2) = colour.c;
    };
    const bool showsEffects = std::ranges::all_of(parts, [](const auto* part) { return part->showsEffects; });
    if (buffer == liveBuffer && showsEffects) {
        convert([&](std::size_t i) -> std::int32_t& { return parts[i]->shownValue; });
    }
    const bool isConverted = !std::ranges::all_of(fades, isInModel);
    if (isConverted) {
        const std::int32_t present = currentValue;
        convert([&](std::size_t i) -> std::int32_t& { return fades[i]->currentValue; });
        convert([&](std::size_t i) -> std::int32_t& { return fades[i]->startValue; });
        // The end of this fade is given in the new model already, and so are those of the others after a common delay.
        const auto leadsToOtherModel = [&](const FadeClass* fade) {
            return fade != this && (fade->movement.endValue & colorModelMask) != static_cast<std::int32_t>(model);
        };
        if (std::ranges::any_of(fades, leadsToOtherModel)) {
            const std::int32_t end = std::exchange(movement.endValue, present);
            convert([&](std::size_t i) -> std::int32_t& { return fades[i]->movement.endValue; });
            movement.endValue = end;
        }
        if (buffer == liveBuffer) {
            convert([&](std::size_t i) -> std::int32_t& { return parts[i]->overrideValue; });
            convert([&](std::size_t i) -> std::int32_t& { return parts[i]->layerValue; });
        }
    }
    const bool isHeld = hasJumped || (isConverted && (IsManual() || buffer != liveBuffer));
    for (FadeClass* fade : fades) {
        if (isHeld) fade->state |= ValueFlag::Held | ValueFlag::Changed;
        if (!isConverted) continue;
        fadePool->Activate(*fade);
        attributePool->AddToActiveList(*fade->attribute);
    }
}

void FadeClass::ShowDirection() {
    std::uint32_t direction = stateOverride & ValueFlag::Direction;
    if (!hasStateOverride) {
        if (startValue == movement.endValue) {
            if ((state & ValueFlag::Marked) != 0) return;
            // An effect, or what it left on the lamp, needs the time to fade in or out. What lies under a value that is
            // being released may still be on its way, and lamps to a look that is there already.
            const bool isLevel = movement.item.kind() == HandleKind::Look;
            const bool needsTime = attribute == nullptr ? isLevel : attribute->IsUnderEffects();
            if (!isReleasing && !hasEffects && !needsTime) movement.fadeMs = 0;
            direction = ValueFlag::Unmoved;
        } else {
            direction = startValue > movement.endValue ? ValueFlag::Falling : ValueFlag::Rising;
        }
    }
    state = (state & ~ValueFlag::Direction) | direction;
}

// --- Moving ---

void FadeClass::Move() {
    const std::int32_t passed = movement.elapsedMs - movement.delayMs;
    percentComplete = static_cast<std::int32_t>(static_cast<double>(passed) / movement.fadeMs * fullLevel);
    if (movement.fadeMs - passed < loopPeriodMs) {
        percentComplete = fullLevel;
        currentValue = movement.endValue;
        return;
    }
    const std::int32_t percent = FollowProfile(percentComplete);
    if (hasArc && WantsArc(*this) && MoveOnArc(percent)) return;
    if (IsHue(*this) && movement.item != manualSource && MoveHue(percent)) return;
    currentValue = Between(startValue, movement.endValue, percent);
}

std::int32_t FadeClass::FollowProfile(std::int32_t percent) const {
    if (movement.profile == linearProfile) return percent;
    const ProfileClass* const profile = PtrMapClass::Find(profilePool, movement.profile);
    return profile == nullptr ? percent : profile->MapPercent(percent);
}

std::int32_t FadeClass::GetValueAfter(std::int32_t ms) const {
    const bool isStanding = IsComplete() || IsHalted();
    // Arcs and hue fades can't be predicted.
    if (isStanding || IsHue(*this) || (hasArc && WantsArc(*this))) return GetValue();
    const std::int32_t beforePending = hasPending ? std::max(pending.delayMs - pending.elapsedMs, 0) : ms;
    const std::int64_t passed = std::int64_t(movement.elapsedMs) + std::min(ms, beforePending) - movement.delayMs;
    const bool isAtRest = passed <= 0 || movement.elapsedMs > movement.TotalMs();
    const std::int32_t value = isAtRest                    ? GetValue()
                               : passed >= movement.fadeMs ? movement.endValue
                                                           : Between(startValue, movement.endValue,
                                                                     FollowProfile(PercentOf(passed, movement.fadeMs)));
    if (ms <= beforePending) return value;
    const std::int32_t later = ms - beforePending;
    return later >= pending.fadeMs ? pending.endValue
                                   : Between(value, pending.endValue, PercentOf(later, pending.fadeMs));
}

/// While a value is being released, the value underneath may change. The rest of the fade then heads for the new one,
/// from the value of the last tick.
void FadeClass::FollowWhatRemains(std::int32_t elapsedBefore) {
    const std::int32_t value = ValueToReturnTo();
    if (value == movement.endValue || IsInOtherModel(value) || elapsedBefore < movement.delayMs) return;
    // The lamp leads on right here: by its next output it may have another source, which leads on by itself.
    const bool wasSetOut = attribute->hasSetOut;
    const std::int32_t byMaster = attribute->GetChangeByMaster(*this);
    effectShare = GetShareUnder();
    SetOut();
    startValue = currentValue;
    movement.endValue = beginEndValue = value;
    movement.fadeMs = movement.TotalMs() - elapsedBefore;
    movement.delayMs = elapsedBefore;
    if (attribute->outputSource == this) attribute->LeadOn(this, byMaster);
    attribute->hasSetOut = wasSetOut;
}

/// The fades of a fixture's pan and tilt that belong to one source.
struct FadeClass::PositionFades {
    FadeClass* pan = nullptr;
    FadeClass* tilt = nullptr;

    explicit operator bool() const { return pan != nullptr && tilt != nullptr; }
    /// The beam is to go straight across the floor, and can do so. Then the pan moves the tilt too.
    bool FollowArc() const;
    void MoveTilt(std::int32_t value) const {
        tilt->currentValue = value;
        attributePool->AddToActiveList(*tilt->attribute);
    }
};

bool FadeClass::PositionFades::FollowArc() const {
    if (!*this || pan->IsComplete() || pan->movement.item == manualSource || PlaneDistance() == 0) return false;
    return WantsArc(*pan) && pan->startValue != pan->movement.endValue &&
           CanFollowArc(pan->startValue, pan->movement.endValue, tilt->startValue, tilt->movement.endValue);
}

/// The fade that moves another part of the same colour or position. While this one goes, its source may have others
/// below.
FadeClass* FadeClass::FindPartner(const AttributeClass& part) const {
    if (!isReleasing) return part.FindFade(buffer, movement.parent);
    const auto isPartner = [this](const FadeClass& fade) {
        return fade.isReleasing && fade.buffer == buffer && fade.movement.parent == movement.parent;
    };
    FadeClass* fade = part.firstFade;
    while (fade != nullptr && !isPartner(*fade)) fade = fade->nextOfAttribute;
    return fade == nullptr ? part.FindFade(buffer, movement.parent) : fade;
}

FadeClass::PositionFades FadeClass::FindPositionFades() const {
    const auto find = [this](std::uint32_t id) {
        const AttributeClass* const part = attribute->fixture->GetAttribute(id);
        return part == nullptr ? nullptr : FindPartner(*part);
    };
    return {find(panId), find(tiltId)};
}

/// Notes where the beam meets the floor at both ends of a movement of pan or tilt, for fixtures that can go straight
/// between them.
void FadeClass::FindArc() {
    const std::uint32_t id = attribute->GetAttributeIndex();
    if (!IsPositionComponent(id)) return;
    if (attribute->fixture->GetAttribute(panTiltModeId) == nullptr) return;
    const PositionFades fades = FindPositionFades();
    if (!fades) return;
    const auto& [pan, tilt] = fades;
    const BeamPoint from = BeamPointOf(pan->currentValue, tilt->currentValue, PlaneDistance());
    const BeamPoint to = BeamPointOf(pan->movement.endValue, tilt->movement.endValue, PlaneDistance());
    pan->arcStart = from.x;
    pan->arcEnd = to.x;
    tilt->arcStart = from.y;
    tilt->arcEnd = to.y;
    pan->hasArc = tilt->hasArc = true;
}

/// False when pan and tilt move on their own.
bool FadeClass::MoveOnArc(std::int32_t percent) {
    constexpr std::int32_t tolerance = 100;
    const PositionFades fades = FindPositionFades();
    if (!fades.FollowArc()) return false;
    if (fades.pan != this) return true;
    const BeamPoint point = BetweenPoints({arcStart, fades.tilt->arcStart}, {arcEnd, fades.tilt->arcEnd}, percent);
    const bool isClose = std::abs(startValue - movement.endValue) < tolerance;
    currentValue =
        point.x == 0 || isClose ? movement.endValue : PanOfPoint(point, startValue, movement.endValue, tolerance);
    fades.MoveTilt(TiltOfPoint(point, currentValue, PlaneDistance()));
    return true;
}

/// Fades along the circle of hues, the short way or the long one as the fixture's colour model says; false for models
/// without a hue.
bool FadeClass::MoveHue(std::int32_t percent) {
    const AttributeClass* const named = attribute->fixture->GetAttribute(colorModelId);
    const auto model = named == nullptr ? std::nullopt : named->GetBufferValue(buffer);
    const bool isShortWay = model && model->value == ColorModelToLibraryValue(static_cast<int>(ColorModel::Hsv));
    const bool isLongWay = model && model->value == ColorModelToLibraryValue(static_cast<int>(ColorModel::HsvLongWay));
    if (!isShortWay && !isLongWay) return false;
    const std::int32_t from = WithoutColorModel(startValue);
    const std::int32_t hue = HueOnTheWay(from, WithoutColorModel(movement.endValue), percent, isLongWay);
    currentValue = (movement.endValue & colorModelMask) | hue;
    return true;
}

/// Ends the movement. False when a pending one starts from here.
bool FadeClass::Reach() {
    currentValue = movement.endValue;
    percentComplete = fullLevel;
    DropEffect(effectOut);
    if (hasArc) {
        const PositionFades fades = FindPositionFades();
        if (fades.pan == this && fades.FollowArc()) fades.MoveTilt(fades.tilt->movement.endValue);
    }
    if (!hasPending) {
        Finish();
        return true;
    }
    const Handle profile = movement.profile;
    if (IsCoveredAtRest()) {
        movement.elapsedMs = movement.TotalMs() + 1;
        return true;
    }
    BeginPending();
    movement.profile = profile;
    return false;
}
