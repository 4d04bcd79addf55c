#include <algorithm>
#include <limits>
#include <utility>

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/NumberText.h"
#include "records/ShowSettings.h"
#include "values/AttributeClass.h"
#include "values/AttributeRows.h"
#include "values/ChangedOutputs.h"
#include "values/ColorMixing.h"
#include "values/CueListState.h"
#include "values/EffectRunner.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"
#include "values/RecordedItems.h"
#include "values/SessionState.h"
#include "values/ValuePaths.h"

namespace {
/// Scripts and pictures mix their colour into sources of this priority and lower ones, which leaves out the programmer.
constexpr std::int8_t firstMixedPriority = 50;
/// What a lamp showed fades out in a second when the light changes hands between sources that stand still.
constexpr std::uint8_t mostHandOverTicks = 1000 / loopPeriodMs;
constexpr std::uint32_t markFlags = ValueFlag::Highlight | ValueFlag::Flash | ValueFlag::Lowlight;

std::int8_t PriorityByte(ValueSource source) { return static_cast<std::int8_t>(PriorityOf(source)); }

// --- The cues ---

/// The value that a cue's fade gives to its attribute.
struct CueValue {
    FadeClass* fade = nullptr;
    std::int32_t value = 0;
    std::int8_t priority = noPriority;
};

/// The best two of a set of fades.
struct BestCues {
    CueValue best;
    CueValue second;

    template <class IsBetter>
    void Add(const CueValue& candidate, const IsBetter& isBetter) {
        const auto beats = [&](const CueValue& other) {
            if (other.fade == nullptr) return true;
            if (candidate.priority != other.priority) return candidate.priority < other.priority;
            return isBetter(candidate, other);
        };
        if (beats(best)) {
            second = std::exchange(best, candidate);
        } else if (beats(second)) {
            second = candidate;
        }
    }
};

bool IsGreater(const CueValue& a, const CueValue& b) { return a.value > b.value; }
bool IsLater(const CueValue& a, const CueValue& b) { return a.fade->start > b.fade->start; }

/// Of two values being released: whether the second may show once the first is gone.
bool Covers(const FadeClass& upper, const FadeClass& lower) {
    if (upper.IsManual() || upper.cueList == nullptr) return true;
    if (upper.attribute->IsIntensity() && (upper.cueList->isHtp || lower.cueList->isHtp)) return true;
    if (upper.cueList->priority != lower.cueList->priority) return upper.cueList->priority < lower.cueList->priority;
    return upper.start != lower.start ? upper.start > lower.start : upper.handle < lower.handle;
}

/// An intensity under the master of its list. It may stand above full while the master is down, and the master may have
/// come up since. Where inhibitive looks still take their part, only the output is limited.
std::int32_t UnderMaster(const AttributeClass& attribute, std::int32_t intensity, std::int32_t master) {
    const std::int32_t value = master == fullLevel ? intensity : ScaleByLevel(intensity, master);
    const bool isHeldDown = attribute.looks != nullptr && !attribute.looks->masters.IsEmpty();
    return isHeldDown ? value : std::min(value, fullLevel);
}

CueValue ValueOfCue(FadeClass& fade, bool isIntensity, std::int32_t laterMs = 0) {
    const CueListState& list = *fade.cueList;
    const std::int32_t present = fade.hasEffects ? fade.GetValueUnderEffects() : fade.GetValue();
    const std::int32_t value = laterMs > 0 ? fade.GetValueAfter(laterMs) : present;
    return {&fade, isIntensity ? UnderMaster(*fade.attribute, value, list.GetMasterLevel(laterMs)) : value,
            list.priority};
}

/// Among cues, those of lists that add their light compete by level, the others by start time. Then the higher of the
/// two winners counts, whatever the priorities.
template <class IsCandidate, class GetValue>
BestCues ChooseCueBy(const AttributeClass& attribute, const IsCandidate& isCandidate, const GetValue& valueOf) {
    const bool isIntensity = attribute.IsIntensity();
    BestCues greatest;
    BestCues latest;
    for (FadeClass* fade = attribute.firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
        if (fade->buffer != liveBuffer || !fade->IsOfCue() || !isCandidate(*fade)) continue;
        if (isIntensity && fade->cueList->isHtp) {
            greatest.Add(valueOf(*fade), IsGreater);
        } else {
            latest.Add(valueOf(*fade), IsLater);
        }
    }
    if (greatest.best.fade == nullptr) return latest;
    if (latest.best.fade == nullptr) return greatest;
    const bool isGreatest = greatest.best.value > latest.best.value;
    const BestCues& winner = isGreatest ? greatest : latest;
    const BestCues& loser = isGreatest ? latest : greatest;
    const bool isOwnSecond = winner.second.fade != nullptr && winner.second.value > loser.best.value;
    return {winner.best, isOwnSecond ? winner.second : loser.best};
}

template <class IsCandidate>
BestCues ChooseCue(const AttributeClass& attribute, const IsCandidate& isCandidate, std::int32_t laterMs = 0) {
    return ChooseCueBy(attribute, isCandidate,
                       [&](FadeClass& fade) { return ValueOfCue(fade, attribute.IsIntensity(), laterMs); });
}

CueValue ChooseAmongCues(AttributeClass& attribute) {
    const BestCues cues = ChooseCue(attribute, [](const FadeClass& fade) { return fade.IsThere(); });
    attribute.secondValue = cues.second.value;
    return cues.best;
}

/// The quick way for an attribute with one cue's fade or none, as most have.
CueValue ValueOfOnlyCue(AttributeClass& attribute, FadeClass* fade) {
    attribute.secondValue = attribute.defaultValue;
    return fade == nullptr ? CueValue() : ValueOfCue(*fade, attribute.IsIntensity());
}

// --- Looks and inputs ---

/// The best of what looks and inputs ask for.
struct LookValue {
    Handle source;
    LookType type = LookType::None;
    std::int8_t priority = noPriority;
    std::int32_t value = 0;
    StartTime start;

    bool IsInput() const { return source == inputSource; }
};

void AddLookLevel(LookValue& best, const LookLevel& look, StartTime start, std::uint32_t fixtureNumber) {
    const auto take = [&] { best = {look.look, look.type, look.priority, look.level, start}; };
    const bool isGreater = look.level > best.value;
    if (best.priority == noPriority ? isGreater || look.type == LookType::Exclusive
                                    : look.priority < best.priority || (look.priority == best.priority && isGreater)) {
        take();
    }
    // A look at level zero may have an effect that moves a light which is dark otherwise.
    const bool isEffectAlone = look.priority <= best.priority && look.level == 0 && best.value <= 0;
    if (isEffectAlone && recordedItems->HasIntensityEffect(look.look, fixtureNumber)) take();
}

/// Without looks only the inputs count.
LookValue ChooseLook(AttributeClass& attribute, StartTime cueStart, std::int32_t laterMs = 0, bool withLooks = true) {
    // The inputs that the fixed look pages bring reach the console's first fixtures only.
    constexpr std::uint32_t lastInputFixture = 144;
    LookValue best;
    best.value = attribute.defaultValue;
    if (attribute.looks != nullptr && withLooks) {
        // The other parts of a colour or a position may be chosen after this one, so it is evaluated again.
        if (attribute.looks->entries.Update(attribute)) attributePool->AddToActiveList(attribute);
        const AttributeLinkTable::Merged& merged = attribute.looks->entries.merged();
        if (merged.look) best = {merged.look, merged.type, merged.priority, merged.value, merged.start};
    }
    if (!attribute.IsIntensity()) return best;
    const std::int8_t inputPriority = PriorityByte(ValueSource::InputLevel);
    const auto takeInput = [&](std::int32_t level) {
        best = {inputSource, LookType::None, inputPriority, level, cueStart};
    };
    const std::uint32_t number = attribute.handle.fixtureNumber();
    if (attribute.looks != nullptr) {
        for (LookLevel look : attribute.looks->levels) {
            if (!withLooks) break;
            if (laterMs > 0) look.level = look.course.LevelAfter(laterMs, look.level);
            AddLookLevel(best, look, cueStart, number);
        }
        const std::int32_t input = std::ranges::max(attribute.looks->inputLevels);
        if (number <= lastInputFixture && input > best.value && inputPriority < best.priority) takeInput(input);
    }
    if (attribute.fixture->inputLevel > best.value) takeInput(attribute.fixture->inputLevel);
    return best;
}

bool IsLookCrossingOver(const AttributeClass& attribute) {
    const LookLayerData* const looks = attribute.looks.get();
    return looks != nullptr && looks->source && looks->source == looks->entries.merged().look;
}

bool LookWins(const LookValue& look, const CueValue& cue, bool isIntensity) {
    if (!look.source || cue.fade == nullptr) return bool(look.source);
    const bool liesOver = LayerRank{look.priority, look.start}.LiesOver(RankOf(cue.fade));
    if (look.priority != cue.priority) return liesOver && (!look.IsInput() || look.value >= cue.value);
    if (!isIntensity) return liesOver;
    const bool addsLight = look.IsInput() || look.type == LookType::Exclusive || look.type == LookType::Additive;
    return addsLight ? look.value > cue.value : look.type == LookType::Assertive && liesOver;
}

/// Cues or looks ask for something else at once, not in a fade. Called while the attribute still has its last output.
bool HasLeapt(const AttributeClass& attribute, std::int32_t cueValueBefore, const LookValue& look, bool didCrossOver) {
    // The value of a look that crosses over follows the light underneath. When its level leaps, that is known already.
    const bool crossesOver = didCrossOver || IsLookCrossingOver(attribute);
    if (!crossesOver && IsLeap(attribute.lookValue, look.value)) return true;
    // A new movement begins at what the lamp shows, which may be far from the value before, and a released value ends
    // at what it leaves behind.
    const auto isMoving = [](const FadeClass* fade) { return fade != nullptr && !fade->IsComplete(); };
    const FadeClass* const source = attribute.outputSource;
    const bool isSettingOut = attribute.hasSetOut && (isMoving(attribute.chosenFade) || isMoving(source));
    const bool hasGone = source != nullptr && source->isReleasing && source->IsComplete();
    return !isSettingOut && !hasGone && IsLeap(cueValueBefore, attribute.chosenValue);
}
}  // namespace

std::int8_t ProgrammerPriority() { return PriorityByte(ValueSource::Programmer); }

// --- First pass ---

void AttributeClass::ChooseSources() {
    using enum Layer;
    flags = 0;
    manualFade = nullptr;
    hasColorMix = false;
    hasEffects = looks != nullptr && lookEffectFade != nullptr;
    FadeClass* cueFade = nullptr;
    bool hasSeveralCues = false;
    for (FadeClass* fade = firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
        if (fade->buffer != liveBuffer) {
            hasColorMix |= fade->buffer == colorMixBuffer;
            continue;
        }
        hasEffects |= fade->hasEffects;
        if (fade->IsOfCue()) {
            if (!fade->IsThere()) continue;
            hasSeveralCues |= cueFade != nullptr;
            cueFade = fade;
        } else if (fade->IsManual()) {
            flags |= fade->state & ValueFlag::Selected;
            if ((fade->state & ValueFlag::Held) == 0) continue;
            flags |= ValueFlag::HasOverride | (fade->state & ValueFlag::OfProgrammer);
            overrideValue = fade->GetValue();
            if (fade->IsThere()) manualFade = fade;
        }
    }
    const CueValue cue = hasSeveralCues ? ChooseAmongCues(*this) : ValueOfOnlyCue(*this, cueFade);
    chosenFade = cue.fade;
    const std::int32_t cueValue = std::exchange(chosenValue, cue.fade == nullptr ? defaultValue : cue.value);
    StartTime cueStart;
    if (chosenFade != nullptr) {
        flags |= ValueFlag::FromCue | (chosenFade->state & (ValueFlag::Direction | ValueFlag::Marked));
        if (IsIntensity() && chosenFade->cueList->GetMasterLevel() / 1000 != 100) flags |= ValueFlag::UnderListMaster;
        cueStart = chosenFade->start;
    }

    LookValue look;
    look.value = defaultValue;
    const bool didCrossOver = IsLookCrossingOver(*this);
    if (looks != nullptr || (IsIntensity() && fixture->inputLevel >= 0)) look = ChooseLook(*this, cueStart);
    if (looks != nullptr) looks->source = look.source;
    hasLeapt |= showsEffects && HasLeapt(*this, cueValue, look, didCrossOver);
    lookValue = look.value;

    layer = cue.fade == nullptr ? None : Cue;
    outputPriority = cue.priority;
    StartTime layerStart = cueStart;
    if (LookWins(look, cue, IsIntensity())) {
        layer = look.IsInput() ? Input : Look;
        outputPriority = look.priority;
        layerStart = look.start;
    }
    ApplyMarks();
    if ((flags & markFlags) != 0) {
        layer = Highlight;
        outputPriority = ProgrammerPriority();
    } else if (manualFade != nullptr) {
        const std::int8_t own = ProgrammerPriority();
        const bool wins =
            layer == None || own < outputPriority || (own == outputPriority && manualFade->start > layerStart);
        // An input that a cue covered shows again when the programmer goes below its level.
        const bool isOutshone =
            look.IsInput() && (look.priority < own || (look.priority == own && lookValue > overrideValue));
        if (wins) {
            layer = isOutshone ? Input : Programmer;
            outputPriority = isOutshone ? look.priority : own;
            return;
        }
    }
    // Masters treat an input like a look that adds light.
    if (layer == Input) outputPriority = PriorityByte(ValueSource::HtpLook);
}

/// The fade that makes the output; null when looks, inputs or the marks of operators do.
FadeClass* AttributeClass::GetSource() const {
    return layer == Layer::Cue ? chosenFade : layer == Layer::Programmer ? manualFade : nullptr;
}

FadeClass* AttributeClass::FindWaitingFade() const {
    const FadeClass* any = firstFade;
    while (any != nullptr && !any->isWaiting) any = any->nextOfAttribute;
    if (any == nullptr) return nullptr;
    FadeClass* const best = ChooseCue(*this, [](const FadeClass&) { return true; }).best.fade;
    return best != nullptr && best->isWaiting ? best : nullptr;
}

AttributeClass::ValueUnder AttributeClass::GetValueUnder(FadeClass& going) {
    const std::int32_t leftMs = going.GetLeftMs() + loopPeriodMs;
    const auto remains = [&](const FadeClass& fade) {
        if (&fade == &going || fade.isLifted || fade.isWaiting) return false;
        return !fade.isReleasing || (Covers(going, fade) && fade.GetLeftMs() > going.GetLeftMs());
    };
    CueValue cue = ChooseCue(*this, remains, leftMs).best;
    if (cue.fade == nullptr) cue.value = defaultValue;
    const bool hasInput = IsIntensity() && fixture != nullptr && fixture->inputLevel >= 0;
    if (fixture == nullptr || (looks == nullptr && !hasInput)) return {cue.value, cue.priority, cue.fade};
    LookValue look = ChooseLook(*this, cue.fade == nullptr ? StartTime() : cue.fade->start, leftMs);
    if (looks != nullptr && look.source && look.source == looks->entries.merged().look) {
        look.value = looks->entries.GetValueOver(*this, cue.value, RankOf(cue.fade), leftMs);
    }
    // A value whose list was deleted while it was being released counts as one without a list.
    const bool isOfNoList = going.IsManual() || going.cueList == nullptr;
    const auto isUnderLook = [&] {
        if (looks != nullptr && looks->entries.LieOver(*this, RankOf(&going))) return true;
        LookValue present = look;  // which may only later be the brighter one
        present.value = lookValue;
        return LookWins(present, ValueOfCue(going, IsIntensity()), IsIntensity());
    };
    const bool isOverLook = isOfNoList || !isUnderLook();
    if (isOverLook && LookWins(look, cue, IsIntensity())) return {look.value, look.priority, nullptr, true};
    if (isOverLook || looks == nullptr) return {cue.value, cue.priority, cue.fade};
    const LayerRank own = RankOf(&going);  // looks that it covered show again
    return {looks->entries.GetValueOver(*this, cue.value, RankOf(cue.fade), leftMs, &own), own.priority, cue.fade};
}

AttributeClass::ValueAtRest AttributeClass::FindValue(const RestView& view, bool isAtRest, const FadeClass* without) {
    const std::int32_t laterMs = isAtRest ? std::numeric_limits<std::int32_t>::max() : 0;
    const auto endOf = [&](const FadeClass& fade) {
        if (!isAtRest) return fade.GetValue();
        if (fade.IsHalted()) return fade.GetHaltedValue();
        return fade.GetLastEndValue();
    };
    // Also what a halted list was letting go.
    const auto stays = [&](const FadeClass& fade) {
        if (!isAtRest) return fade.IsThere() && &fade != without;
        return (!fade.isReleasing && !fade.isRemovedWhenDone) || (fade.IsHalted() && !fade.IsComplete());
    };
    const CueValue cue = ChooseCueBy(*this, stays, [&](FadeClass& fade) -> CueValue {
                             const CueListState& cues = *fade.cueList;
                             const bool isMastered = cues.handle != view.list;
                             const std::int32_t master = isMastered ? cues.GetMasterLevel(laterMs) : fullLevel;
                             const std::int32_t end = endOf(fade);
                             const std::int32_t value =
                                 IsIntensity() ? std::min(UnderMaster(*this, end, master), fullLevel) : end;
                             return {&fade, value, cues.priority};
                         }).best;
    ValueAtRest rest{cue.fade == nullptr ? defaultValue : cue.value, cue.fade, {}, nullptr};
    std::int8_t priority = cue.priority;
    StartTime start = cue.fade == nullptr ? StartTime() : cue.fade->start;
    LookValue look;
    if (looks != nullptr || (IsIntensity() && fixture->inputLevel >= 0)) {
        look = ChooseLook(*this, start, laterMs, view.withLooks);
    }
    const FadeClass* under = nullptr;
    if (isAtRest && look.source && looks != nullptr && look.source == looks->entries.merged().look) {
        look.source = looks->entries.FindLookAtRest();
        look.value = looks->entries.GetValueOver(*this, rest.value, RankOf(cue.fade), laterMs);
        if (!looks->entries.HidesCueAtRest(*this, RankOf(cue.fade))) under = cue.fade;
    }
    if (LookWins(look, cue, IsIntensity())) {
        rest = {look.value, nullptr, look.source, under};
        priority = look.priority;
        start = look.start;
    }
    const FadeClass* const manual = FindFade(view.buffer, manualSource);
    const bool isHeld = manual != nullptr && manual->IsManual() && stays(*manual) &&
                        (manual->state & ValueFlag::Held) != 0 && (manual->state & ValueFlag::Captured) == 0;
    const std::int8_t own = ProgrammerPriority();
    if (!isHeld || (priority != noPriority && own > priority)) return rest;
    const bool isOlder = own == priority && manual->start <= start;
    return isOlder ? rest : ValueAtRest{endOf(*manual), manual, {}, nullptr};
}

const FadeClass* AttributeClass::FindNewSource() {
    const auto isNew = [now = nowMs.load()](const FadeClass* fade) {
        return fade == nullptr || fade->isWaiting || fade->start >= now;
    };
    const FadeClass* fade = firstFade;
    while (!isNew(fade)) fade = fade->nextOfAttribute;
    if (fade != nullptr) fade = GetValueAtRest({}).fade;
    return isNew(fade) ? fade : nullptr;
}

std::int32_t AttributeClass::MasteredAs(std::int32_t value, std::int8_t from, std::int8_t to,
                                        std::int32_t laterMs) const {
    if (from == to || looks == nullptr || looks->masters.IsEmpty()) return value;
    const auto level = [&](std::int8_t priority) {
        std::int32_t scaled = fullLevel;
        for (const LookLevel& master : looks->masters) {
            if (master.priority > priority) continue;
            scaled = ScaleByLevel(scaled, master.course.LevelAfter(laterMs, master.level));
        }
        return scaled;
    };
    const std::int32_t own = level(to);
    return own == 0 ? value : Saturate(static_cast<double>(value) * level(from) / own);
}

bool AttributeClass::IsLookAddingLight() const {
    return IsIntensity() && (looks == nullptr || looks->source != looks->entries.merged().look);
}

/// What operators do to find a lamp: light it up, dim the others, let it flash.
void AttributeClass::ApplyMarks() {
    using enum SessionState::HighlightMode;
    const SessionState* const session = consoleSessionState;
    const auto mark = [this](std::int32_t value, std::uint32_t flag) {
        overrideValue = value;
        flags |= ValueFlag::HasOverride | flag;
    };
    const auto mode = session == nullptr ? Off : session->highlightMode;
    const bool isSelected = mode != Off && fixture->TestSelectFlags(liveBuffer, ValueFlag::Selected);
    if (session != nullptr && (fixture->isHighlighted || (mode == Highlight && isSelected))) {
        // A highlight keeps the position, and the shape of the beam.
        const bool isBeam = family == beamFamily && fixture->GetType() != nullptr;
        const std::uint32_t id = GetAttributeId();
        if (!IsPositionComponent(id) && !isBeam) mark(highlightValue, ValueFlag::Highlight);
    }
    if (!IsIntensity()) return;
    constexpr std::int32_t dimmed = 20000;
    constexpr std::int32_t flashLevel = 80000;
    if (mode == Lowlight) {
        if (isSelected) {
            mark(fullLevel, ValueFlag::Lowlight);
        } else if (productMode && chosenFade != nullptr && chosenValue > dimmed) {
            mark(dimmed, ValueFlag::Lowlight);
        }
    }
    if (!fixture->isFlashing) return;
    mark(session != nullptr && session->doFlashesBlink && !blinkPhase ? 0 : flashLevel, ValueFlag::Flash);
    attributePool->AddToActiveList(*this);  // so that it is evaluated when the blinking changes
}

// --- Second pass ---

namespace {
/// Interpolates two values. Colour components do so without their model; the result gets that of one side.
std::int32_t Blend(const AttributeClass& attribute, std::int32_t to, std::int32_t from, std::int32_t percent,
                   std::int32_t model) {
    if (!IsColorComponent(attribute.GetAttributeId())) return InterpolateLevel(to, from, percent);
    return InterpolateLevel(WithoutColorModel(to), WithoutColorModel(from), percent) | (model & colorModelMask);
}

/// A fixture's intensity under the grand masters.
std::int32_t ApplyGrandMasters(const FixtureClass& fixture, std::int8_t priority, std::int32_t value) {
    enum Kind { Nothing, Everything, StillLights, MovingLights, EverythingToo };
    if (showSettings == nullptr) return value;
    std::int32_t limited = value;
    for (const ValueSource source : {ValueSource::GrandMasterA, ValueSource::GrandMasterB}) {
        const GrandMaster& master = showSettings->grandMasters[source == ValueSource::GrandMasterB];
        if (master.kind == Nothing || master.level / 1000 >= 100 || priority < PriorityByte(source)) continue;
        if (master.kind == StillLights && fixture.hasPan) continue;
        if (master.kind == MovingLights && !fixture.hasPan) continue;
        limited = std::min(limited, ScaleByLevel(value, master.level));
    }
    return limited;
}
}  // namespace

bool AttributeClass::HasWayBetween(std::int32_t a, std::int32_t b) const {
    constexpr std::int32_t firstReference = 0x70000000;
    if (static_cast<ValueMode>(valueMode) != ValueMode::Plain) return false;
    if (IsColorComponent(GetAttributeId())) return ((a ^ b) & colorModelMask) == 0;
    return std::max(a, b) < firstReference;
}

std::int32_t AttributeClass::KeepInRange(std::int32_t value, std::int32_t other) const {
    const bool isColour = IsColorComponent(GetAttributeId());
    if (!isColour && !IsIntensity()) return value;
    const std::int32_t model = isColour ? other & colorModelMask : 0;
    return std::clamp(value - model, 0, fullLevel) | model;
}

/// The value of a fade with the effects that it carries, under the master of its cue list.
std::int32_t AttributeClass::GetOwnValue(const FadeClass& source) const {
    const std::int32_t value = source.GetValueWithEffects();
    return IsIntensity() && source.IsOfCue() ? UnderMaster(*this, value, source.cueList->GetMasterLevel()) : value;
}

std::int32_t AttributeClass::GetValueWithEffects(FadeClass& source, std::int32_t more) {
    const std::int32_t value = GetOwnValue(source);
    more += GetEffectsUnder(source);
    return more == 0 ? value : KeepInRange(value + more, value);
}

/// What running effects add to the value underneath. The further a fade has been released, the more of them shows.
std::int32_t AttributeClass::GetEffectsUnder(FadeClass& upper) {
    if (!upper.isReleasing || upper.hasPending) return 0;
    ValueUnder under = GetValueUnder(upper);
    std::int32_t plain = 0;
    std::int32_t moved = 0;
    upper.isLifted = true;  // a look underneath would look for its light in this one
    if (under.fade != nullptr) {
        under.priority = RankOf(under.fade).priority;
        plain = under.fade->GetValue();  // the upper one heads for this, whatever effects it carries
        if (IsIntensity()) plain = UnderMaster(*this, plain, under.fade->cueList->GetMasterLevel());
        moved = GetValueWithEffects(*under.fade);
    } else if (under.isOfLook) {
        plain = lookValue;
        moved = ApplyLookEffects();
    }
    upper.isLifted = false;
    if (plain == moved || !HasWayBetween(plain, moved)) return 0;
    return ScaleByLevel(MasteredAs(moved - plain, under.priority, outputPriority), upper.GetShareUnder());
}

/// How much is left of what the lamp showed beyond its source's value.
std::int32_t AttributeClass::GetShareOfSurplus(const FadeClass* source) const {
    const bool isMoving = source != nullptr && !source->IsComplete();
    const std::int32_t ownShare = handOverTicks * fullLevel / mostHandOverTicks;
    return std::max(isMoving ? fullLevel - source->percentComplete : 0, ownShare);
}

/// The source's value with its own effects and with what is left on the lamp of those before.
std::int32_t AttributeClass::ApplySurplus() {
    FadeClass* const source = GetSource();
    std::int32_t left = 0;
    if (surplus != 0) {
        left = ScaleByLevel(surplus, GetShareOfSurplus(source));
        if (left == 0) surplus = 0;
        attributePool->AddToActiveList(*this);  // the source may stand still
    }
    handOverTicks -= handOverTicks > 0;
    if (source == nullptr) return left == 0 ? liveValue : KeepInRange(liveValue + left, liveValue);
    if (IsIntensity() && source->IsOfCue()) left = ScaleByLevel(left, source->cueList->GetMasterLevel());
    return GetValueWithEffects(*source, left);
}

std::int32_t AttributeClass::GetChangeByMaster(const FadeClass& source) const {
    if (!IsIntensity() || !source.IsOfCue()) return 0;
    const std::int32_t value = source.GetValueWithEffects() + ScaleByLevel(surplus, GetShareOfSurplus(&source));
    return UnderMaster(*this, value, source.cueList->GetMasterLevel()) -
           UnderMaster(*this, value, source.cueList->shownMaster);
}

void AttributeClass::LeadOn(FadeClass* source, std::int32_t changeByMaster) {
    surplus = 0;
    if (!showsEffects) return;
    const std::int32_t shown = MasteredAs(shownValue, shownPriority, outputPriority) + changeByMaster;
    const std::int32_t present = source == nullptr ? liveValue : GetOwnValue(*source) + GetEffectsUnder(*source);
    const std::int32_t left = GetShareOfSurplus(source);
    if (left <= 0 || !HasWayBetween(shown, present)) return;
    surplus = Saturate(static_cast<double>(shown - present) * fullLevel / left);
    if (IsIntensity() && source != nullptr && source->IsOfCue()) surplus = source->cueList->AboveMaster(surplus);
}

/// A cue and a look, or two of either, may change places while their values cross. With effects the lamp can be far
/// from there, so it leads on from what it shows. What is done without a fade, such as the press of a look's button,
/// changes it at once.
void AttributeClass::FollowSource(const FadeClass* before) {
    FadeClass* const source = GetSource();
    // The effects of a look also show through a value that is being released over it.
    const bool isOverLook =
        looks != nullptr && source != nullptr && source->isReleasing && GetValueUnder(*source).isOfLook;
    const Handle look = layer == Layer::Input                ? inputSource
                        : layer == Layer::Look || isOverLook ? looks->source
                                                             : Handle();
    const Handle lookBefore = std::exchange(shownLook, look);
    const bool isSame = source == before && look == lookBefore;
    const bool isMovingAnew = hasSetOut && source != nullptr && !source->IsComplete();
    if (!isSame) {
        const bool hadCue = before != nullptr && before->IsOfCue();
        // A value was set or released without a fade.
        const auto isCut = [](const FadeClass* fade) {
            return fade != nullptr && fade->movement.TotalMs() <= 1 && fade->lastStep == nowMs.load();
        };
        hasLeapt |= hasSetOut && (isCut(source) || isCut(before));
        const bool isCrossing = (hadCue || lookBefore) && (layer == Layer::Cue || look) && !hasLeapt;
        const bool hasOwnTime = isMovingAnew && source->percentComplete == 0;
        handOverTicks = isCrossing && !hasOwnTime ? mostHandOverTicks : 0;
        surplus = 0;
        if (isCrossing) return LeadOn(source);
    }
    if (isMovingAnew) LeadOn(source);
}

void AttributeClass::ComputeOutput() {
    if (GetAttributeIndex() == colorModelId && fixture->GetAttribute(firstColorId) != nullptr) {
        // It follows the colour itself: see ShowColorModel.
        outputSource = layer == Layer::Programmer ? manualFade : nullptr;
        TakeFlags();
        return;
    }
    const std::int32_t finalBefore = finalValue;
    const std::int32_t sentBefore = sentValue;
    const FadeClass* const sourceBefore = std::exchange(outputSource, nullptr);
    layerValue = defaultValue;
    switch (layer) {
        case Layer::None:
            liveValue = defaultValue;
            break;
        case Layer::Cue:
            outputSource = chosenFade;
            layerValue = liveValue = chosenValue;
            break;
        case Layer::Look:
            flags |= ValueFlag::FromLook;
            layerValue = lookValue;
            liveValue = ApplyLookEffects();
            break;
        case Layer::Input:
            flags |= ValueFlag::FromLook | ValueFlag::FromInput;
            layerValue = liveValue = lookValue;
            break;
        case Layer::Programmer:
        case Layer::Highlight:
            outputSource = manualFade;
            layerValue = liveValue = overrideValue;
            break;
    }
    if (layer == Layer::Highlight) {
        // Beneath it the light goes on as it is, until something new begins there.
        if (hasSetOut || hasLeapt) surplus = handOverTicks = 0;
        handOverTicks -= handOverTicks > 0;
    } else if (hasEffects || showsEffects) {
        const bool wasMarked = (lastFlags & markFlags) != 0;
        hasLeapt |= wasMarked;
        FollowSource(wasMarked ? GetSource() : sourceBefore);
        liveValue = ApplySurplus();
        showsEffects = hasEffects || surplus != 0;
        shownValue = liveValue;
        shownPriority = outputPriority;
    }
    hasSetOut = hasLeapt = false;
    std::int32_t value = liveValue;
    if (IsIntensity()) {
        if (looks != nullptr) value = liveValue = std::min(ApplyLookMasters(), fullLevel);
        value = ApplyGrandMasters(*fixture, outputPriority, liveValue);
        if (value != liveValue) flags |= ValueFlag::UnderGrandMaster;
    } else if (hasColorMix && outputPriority >= firstMixedPriority) {
        value = MixInColor();
    }
    finalValue = sentValue = value;
    if (options != nullptr) ApplyOptions(sentBefore);
    if ((flags & ValueFlag::HasOverride) == 0) overrideValue = layerValue;
    const bool hasMoved = finalValue != finalBefore || sentValue != sentBefore;
    TakeFlags();
    if (GetAttributeIndex() == firstColorId) ShowColorModel();
    if (hasMoved) MarkChanged();
}

/// A look that crosses over leaves its share to the effects of the cue underneath.
std::int32_t AttributeClass::GetLookValueOverEffects() {
    valueUnderLook = chosenValue;
    if (!hasEffects || chosenFade == nullptr || chosenFade->isLifted) return lookValue;
    const std::int32_t moved = GetValueWithEffects(*chosenFade);
    if (moved == chosenValue || !HasWayBetween(moved, chosenValue)) return lookValue;
    valueUnderLook = moved;
    if (!IsLookCrossingOver(*this)) return lookValue;
    return looks->entries.GetValueOver(*this, moved, RankOf(chosenFade), 0);
}

std::int32_t AttributeClass::ApplyLookEffects() {
    const std::int32_t underneath = GetLookValueOverEffects();
    const FadeClass* const effect = lookEffectFade == nullptr ? nullptr : lookEffectFade->effectIn;
    const auto level =
        effect == nullptr ? std::nullopt : recordedItems->GetEffectLevel(looks->source, effect->movement.item, family);
    if (!level) return underneath;
    const std::int32_t value = effect->GetValue();
    if (!IsIntensity()) return Blend(*this, value, underneath, *level, value);
    if (IsLookAddingLight()) return ScaleByLevel(value, *level);
    return InterpolateLevel(value, looks->entries.GetValueUnderMerged(*this, valueUnderLook, RankOf(chosenFade)),
                            *level);
}

std::int32_t AttributeClass::ApplyLookMasters() {
    std::int32_t value = liveValue;
    // A wave may give light where the value underneath has none.
    if (outputPriority == noPriority || std::max(layerValue, value) <= 0) return value;
    for (const LookLevel& master : looks->masters) {
        if (master.priority > outputPriority) continue;
        value = ScaleByLevel(value, master.level);
        flags |= ValueFlag::UnderLookMaster;
    }
    return value;
}

/// Lays the colour that scripts and pictures send over the one that the lamp has.
std::int32_t AttributeClass::MixInColor() {
    const auto mixed = MixAlpha(*fixture);
    if (!mixed || !IsColorComponent(GetAttributeIndex())) return liveValue;
    return std::array{mixed->a, mixed->b, mixed->c}[GetAttributeIndex() - firstColorId];
}

/// Parks the attribute, or sends what somebody asked for in its place.
void AttributeClass::ApplyOptions(std::int32_t sentBefore) {
    enum ParkMode : std::uint32_t { Free = 0, AtTop = 1, AtBottom = 2, AtDefault = 3, AtParkValue = 4 };
    const std::uint32_t mode = options->flags & AttributeOptionRecord::parkMode;
    if (mode != Free) flags |= ValueFlag::Parked;
    switch (mode) {
        case Free:
            if ((options->flags & AttributeOptionRecord::hasOutputOverride) == 0) return;
            sentValue = options->outputOverride;
            flags |= ValueFlag::OutputOverride;
            return;
        case AtTop:
        case AtBottom:
            sentValue = 0;
            return;
        case AtDefault:
            sentValue = defaultValue;
            return;
        case AtParkValue:
            sentValue = options->parkValue;
            return;
        default:
            sentValue = sentBefore;
    }
}

/// The attribute that names the colour model gets it from the first colour component, for each kind of value.
void AttributeClass::ShowColorModel() {
    AttributeClass* const model = fixture->GetAttribute(colorModelId);
    if (model == nullptr) return;
    const std::int32_t before = model->finalValue;
    for (const auto value : {&AttributeData::chosenValue, &AttributeData::secondValue, &AttributeData::lookValue,
                             &AttributeData::overrideValue, &AttributeData::layerValue, &AttributeData::liveValue,
                             &AttributeData::finalValue, &AttributeData::sentValue}) {
        model->*value = ColorModelToLibraryValue(this->*value);
    }
    if (model->finalValue != before) model->MarkChanged();
}

/// Publishes the flags, at the end of an evaluation.
void AttributeClass::TakeFlags() {
    if (flags == lastFlags) return;
    attributePool->changed_.push_back(this);
    lastFlags = flags;
}

void AttributeClass::MarkChanged() {
    attributePool->changed_.push_back(this);
    if (nearOutputs.areTooFar) {
        for (const int output : outputs) changedOutputs.Add(output);
    } else {
        for (std::uint32_t mask = nearOutputs.mask; mask != 0; mask &= mask - 1) {
            changedOutputs.Add(nearOutputs.first + std::countr_zero(mask));
        }
    }
}

// --- The pool ---

void MapAttributesClass::AddToActiveList(AttributeClass& attribute, bool twice) {
    active_.push_back(&attribute);
    if (twice) again_.push_back(&attribute);
}

/// Nothing drives the attribute, and its output has its default.
static bool IsAtRest(const AttributeClass& attribute) {
    return attribute.firstFade == nullptr && attribute.looks == nullptr && attribute.options == nullptr &&
           attribute.lastFlags == 0 && attribute.finalValue == attribute.defaultValue &&
           attribute.sentValue == attribute.defaultValue;
}

/// Adds the attributes that a full pass evaluates besides those on the active list.
void MapAttributesClass::CollectDriven() {
    using enum SessionState::HighlightMode;
    evaluated_.insert(evaluated_.end(), driven_.begin(), driven_.end());
    driven_.clear();
    // Lamps that nothing drives can still be highlighted, flashed or parked.
    const bool isHighlighting = consoleSessionState != nullptr && consoleSessionState->highlightMode != Off;
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        const bool isMarked = fixture->isFlashing || fixture->isHighlighted || !fixture->optionRecords.empty();
        if (!isHighlighting && !isMarked) continue;
        evaluated_.insert(evaluated_.end(), fixture->attributes.begin(), fixture->attributes.end());
    }
}

/// A colour that is mixed in changes the colour components too.
void MapAttributesClass::AddMixedColor(const FixtureClass& fixture) {
    const ColorAttributes colors = GetColorAttributes(fixture);
    if (colors) evaluated_.insert(evaluated_.end(), {colors.a, colors.b, colors.c});
}

void MapAttributesClass::Evaluate() {
    // How many attributes the memory is asked ahead of their turn, and later for the fades that they point at.
    constexpr std::size_t far = 8;
    constexpr std::size_t near = 4;
    changed_.clear();
    evaluated_.swap(active_);
    active_.swap(again_);
    const bool isFullPass = fullPassCountdown > 0;
    if (isFullPass) CollectDriven();
    std::size_t count = 0;
    CrowdPrefetch crowds;
    for (std::size_t i = 0; i < evaluated_.size(); ++i) {
        if (i + far < evaluated_.size()) {
            Prefetch<2>(evaluated_[i + far]);
            Prefetch<1>(evaluated_[i + near]->firstFade);
        }
        AttributeClass* const attribute = evaluated_[i];
        // Some are listed more than once, and those that went with their fixture may still be there.
        if (attribute->isBeingEvaluated || attribute->fixture == nullptr) continue;
        attribute->isBeingEvaluated = true;
        if (attribute->GetAttributeIndex() == alphaId) AddMixedColor(*attribute->fixture);
        evaluated_[count++] = attribute;
        crowds.Before(evaluated_, i);
        attribute->ChooseSources();
    }
    evaluated_.resize(count);
    effectRunner->StepAll();
    for (std::size_t i = 0; i < count; ++i) {
        if (i + far < count) Prefetch<2>(evaluated_[i + far]);
        AttributeClass* const attribute = evaluated_[i];
        attribute->isBeingEvaluated = false;
        if (attribute->fixture == nullptr) continue;
        attribute->ComputeOutput();
        // A full pass makes the list of driven attributes anew.
        const bool wasListed = attribute->isDriven && !isFullPass;
        attribute->isDriven = wasListed || !IsAtRest(*attribute);
        if (attribute->isDriven && !wasListed) driven_.push_back(attribute);
    }
    evaluated_.clear();
}
