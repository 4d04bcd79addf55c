/*
 * Moves a running effect on by one tick. A Step is built for each call, while all that lasts
 * between ticks is kept in the effect and its elements. Run() lays out the elements if asked,
 * begins a new cycle when the last one is over, and releases elements whose time is up. Then it
 * sets the length and speed of the cycle, from which the sizes, idle times and phases follow, and
 * lets the type compute each element. The answer is false once the effect is over.
 */
#include "effects/EffectStep.h"

#include <algorithm>
#include <cmath>

#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/Random.h"
#include "effects/EffectTiming.h"
#include "playback/cues/CueListClass.h"

namespace {
using DurationMode = RunningEffectsDataClass::DurationMode;

constexpr double shortestPeriod = 0.1;
constexpr double longestMovingPeriod = 3600;
// TimeCycle() compares with exactly this value to recognise a rate of zero.
constexpr double periodAtRateZero = 315360000;  // ten years
constexpr double fullTurn = 360;

/// One step of one effect.
class Step {
  public:
    // The type is dereferenced here, so an effect may only be stepped while GetType() finds one.
    explicit Step(EffectsClass& effect) : effect_(effect), type_(*effect.GetType()), parameters_(effect.parameters) {}
    bool Run();

  private:
    bool IsDurationOver() const;
    bool FadeOutEndedElements();
    bool IsTakenOver() const;
    bool IsOrphan() const;
    void BeginCycle();
    void TimeCycle();
    double FindPeriod(double basePeriod);
    void SetIdleDelays();
    void SetSizes();
    void SetPhases();
    void ComputeElements();
    double Drawn(Fx::Id min, Fx::Id max) const;
    // The default argument is evaluated at the call, so the log names the place that met the
    // option.
    void LogUnknownOption(const char* text, const std::source_location& place = std::source_location::current()) const;

    EffectsClass& effect_;
    const EffectsDLLBaseClass& type_;
    const EffectParameters& parameters_;
    // Read once in seconds, so that all elements of a step share the same time.
    const double now_ = std::chrono::duration<double>(nowMs.load().time_since_epoch()).count();
    bool isNewCycle_ = false;
};

bool Step::Run() {
    if (effect_.startPending && !BindElements(effect_, type_, now_)) return false;
    if (effect_.retimePending) LayOutElements(effect_, type_, now_);
    constexpr double rounding = 1e-6;
    // cycleStart is recalculated in every tick and gathers small errors. Without the tolerance, a
    // cycle that ends a hair after this tick would last one tick longer.
    isNewCycle_ = now_ - effect_.cycleStart >= effect_.cycleLength - rounding;
    if (isNewCycle_) {
        ++effect_.cycleCount;
        effect_.cycleStart = now_;
    }
    if (FadeOutEndedElements()) {
        if (!effect_.IsOfProgrammer()) return false;
        // The effect stays, in case the operator gives it a longer duration.
        if (type_.endMode == EffectsDLLBaseClass::EndMode::WhenFaded) {
            // The count goes to 0, so the carriers are left once and not again in each later tick.
            // If the effect goes on, it also gets its first steps again before IsOrphan() judges
            // it.
            if (std::exchange(effect_.stepCount, 0) > 0) effect_.LeaveCarriers();
            return true;
        }
    }
    // IsOrphan() reads the fadeCount and stepCount of before, so it has to run ahead of the next
    // two lines.
    if (IsOrphan()) return false;
    effect_.fadeCount = 0;
    // Only three states matter: 0 before the first step, 1 during it, which lets a log line
    // through, and 2 from then on.
    effect_.stepCount = std::min(effect_.stepCount + 1, 2);

    if (isNewCycle_) BeginCycle();
    TimeCycle();
    // A frozen effect computes nothing, and its elements keep their last phases.
    if (effect_.speed == 0) return true;
    if (type_.typeId == EffectType::BumpChase) {
        // This type is called once for the whole effect with an empty step, not once for each
        // element.
        type_.ComputeElement(effect_, {});
        return true;
    }
    SetSizes();
    SetPhases();
    ComputeElements();
    return true;
}

// --- The end ---

bool Step::IsDurationOver() const {
    const CueListClass* const list = GetCueListOfCue(effect_.playedBy);
    switch (effect_.durationMode) {
        case DurationMode::Count:
            // A new cycle is counted as it begins. With Count at 3000 the effect is over when
            // cycleCount reaches 4, after three full cycles.
            return std::cmp_greater(effect_.cycleCount, parameters_[Fx::Count] / 1000);
        case DurationMode::Time:
            return !effect_.IsOfProgrammer() && now_ - effect_.startTime >= parameters_.InUnits(Fx::DurationTime);
        case DurationMode::CueTime:
            // The effect lasts while its cue is active in the list, even when another one has
            // become the current cue.
            return list != nullptr && list->FindActiveCue(effect_.playedBy) == nullptr;
        case DurationMode::ActiveCue:
            // Here it is over as soon as the list's current cue is another one.
            return list != nullptr && list->GetItemHandle(list->GetCurrentIndex()) != effect_.playedBy;
        default:
            return false;
    }
}

/// Releases the elements whose time is over. True when the effect has ended and none is left.
bool Step::FadeOutEndedElements() {
    constexpr double faded = 0.01;
    const bool isOver = IsDurationOver();
    // Once set, this stays, even if IsDurationOver() later says otherwise.
    effect_.finished |= isOver;
    bool isAnyLeft = false;
    for (EffectElement& element : effect_.elements) {
        const bool isOwnOver =
            effect_.durationMode == DurationMode::PerElement && now_ - effect_.startTime >= element.duration;
        // A negative releaseStart means not yet released. It is set once, so the release runs from
        // the first tick after the end.
        if (element.releaseStart < 0 && (isOver || isOwnOver)) {
            element.releaseStart = now_;
            effect_.finished = true;
        }
        if (element.releaseStart < 0) {
            element.level = 1;
        } else {
            const double passed = now_ - element.releaseStart;
            // The comparison comes first, so a release time of 0 gives level 0 without a division.
            // With 2 s, the level is 0.75 after half a second.
            element.level = passed >= element.releaseTime ? 0 : 1 - passed / element.releaseTime;
        }
        isAnyLeft |= element.level > faded;
    }
    // One element whose own time is up already sets finished, so the others have to fade out too
    // before the effect is over.
    return effect_.finished && !isAnyLeft;
}

/// The programmer's effect was recorded, and a cue on stage plays it.
bool Step::IsTakenOver() const {
    // With changes by hand it differs from what was recorded, so it isn't given up for the cue's
    // effect.
    if (!effect_.IsOfProgrammer() || effect_.changed) return false;
    return std::ranges::any_of(effectPool->runningEffects, [this](Handle handle) {
        const EffectsClass* const other = FindRunningEffect(handle);
        return other != nullptr && other->parentItem.kind() == HandleKind::Cue && effect_.RunsOnLightsOf(*other);
    });
}

/// No value carries the effect any more.
bool Step::IsOrphan() const {
    // The count is raised after this check, so an effect has two steps behind it before missing
    // carriers can end it.
    if (effect_.stepCount < 2 || effect_.fadeCount > 0) return false;
    if (effect_.parentItem.kind() == HandleKind::Look) return false;
    if (type_.typeId == EffectType::BumpChase && !effect_.IsOfProgrammer()) {
        // A bump chase moves no values, and lives as long as its cue is on stage.
        const CueListClass* const list = GetCueListOfCue(effect_.playedBy);
        return list == nullptr || list->run.isReleased ||
               list->GetItemHandle(list->GetCurrentIndex()) != effect_.playedBy;
    }
    // From here on nothing carries the effect. One of a cue ends at once, one of the programmer if
    // a cue has taken it over.
    if (!effect_.IsOfProgrammer() || IsTakenOver()) return true;
    const bool isLimited = effect_.durationMode == DurationMode::Count || effect_.durationMode == DurationMode::Time;
    // The programmer's effect stays while a count or time limits it, while it is frozen, or when
    // its type steps through items. The speed is that of the last step, as TimeCycle() runs later.
    return !isLimited && effect_.speed != 0 && !type_.StepsThroughItems();
}

// --- The cycle ---

void Step::BeginCycle() {
    // An element's next computation then counts as its first of the cycle, even if its idle time
    // delays it.
    for (EffectElement& element : effect_.elements) element.computeCount = 0;
    // One draw serves the whole cycle. Drawing in each tick would make a random time or rate
    // jitter.
    effect_.cycleDraw = RandomRealBetween(0, 1);
    if (parameters_[Fx::Size] == Fx::SizeRandomEachCycle) {
        SpreadOverElements(effect_, &EffectElement::sizeDraw, Spread::Random, 0, 1);
    }
    if (parameters_[Fx::Offset] == Fx::OffsetRandomEachCycle) DrawOffsets(effect_);
    // The type comes last, so it finds the new draws in place.
    type_.BeginCycle(effect_);
}

double Step::Drawn(Fx::Id min, Fx::Id max) const {
    // With limits of 1 s and 3 s, a draw of 0.25 gives 1.5 s.
    return std::lerp(parameters_.InUnits(min), parameters_.InUnits(max), effect_.cycleDraw);
}

/// Also tells the effect its direction.
double Step::FindPeriod(double basePeriod) {
    // A cycle of 2 s takes 4 s at 50 %, and at -200 % it takes 1 s and runs backwards. Zero gets a
    // very long period instead of a division by zero.
    const auto atRate = [&](double percent) {
        effect_.reverse = percent < 0;
        return percent == 0 ? periodAtRateZero : basePeriod * 100 / std::abs(percent);
    };
    // Cleared first, because the modes that give a time don't set a direction.
    effect_.reverse = false;
    switch (parameters_[Fx::Cycle]) {
        case Fx::Time:
            return parameters_.InUnits(Fx::Time);
        case Fx::RandomTime:
            return Drawn(Fx::TimeMin, Fx::TimeMax);
        case Fx::Rate:
            return atRate(parameters_.InUnits(Fx::Rate));
        case Fx::RandomRate:
            return atRate(Drawn(Fx::RateMin, Fx::RateMax));
        default:
            LogUnknownOption(!type_.StepsThroughItems() ? "do effects cycle"
                             : effect_.isChase          ? "chase override cycle"
                                                        : "bump chase override cycle");
            return 1;
    }
}

/// Sets the length of the cycle. With another period or direction the effect stays at its place in the cycle.
void Step::TimeCycle() {
    // This needs the old cycleLength, so it is read before that is replaced below.
    double position = isNewCycle_ ? 0 : (now_ - effect_.cycleStart) / effect_.cycleLength;
    const bool wasReverse = effect_.reverse;
    const std::optional<double> ownPeriod = type_.OverrideCycle(effect_);
    const double basePeriod = ownPeriod.value_or(effect_.basePeriod);
    const double period = FindPeriod(basePeriod);
    // The period is a divisor further on, so it must not be 0.
    effect_.cyclePeriod = period > 0 ? period : shortestPeriod;
    // Idle times stay fixed within a cycle, unless the type gives its own period, which may differ
    // in each tick. They depend on cyclePeriod, and cycleLength depends on them.
    if (isNewCycle_ || ownPeriod) SetIdleDelays();
    effect_.cycleLength = effect_.cyclePeriod + effect_.idleMax;
    // The phase is negated in reverse, so the place is mirrored to avoid a jump. Without idle
    // times, 0.3 is 108 degrees; mirrored to 0.7 it is 252, negated -252, which wraps to 108
    // again.
    if (effect_.reverse != wasReverse && !isNewCycle_) position = 1 - position;
    // The start is moved to suit the new length: at place 0.25 of 8 s, the cycle began 2 s ago.
    effect_.cycleStart = now_ - position * effect_.cycleLength;

    const bool isFrozen = ownPeriod ? period == periodAtRateZero : period > longestMovingPeriod;
    // Speed is relative to the base period: 2 s stretched to 4 s gives 0.5. When a time replaces
    // the type's own period, the speed is 1.
    const double speed = ownPeriod && (effect_.IsTimed() || period <= 0) ? 1 : basePeriod / effect_.cyclePeriod;
    effect_.speed = isFrozen ? 0 : effect_.reverse ? -speed : speed;
}

void Step::SetIdleDelays() {
    const bool isTimed = effect_.IsTimed();
    // A frozen effect has an endless period. With idle times made from that, it would not move for years afterwards.
    const double period = effect_.cyclePeriod > longestMovingPeriod ? 0 : effect_.cyclePeriod;
    const auto seconds = [&](Fx::Id time, Fx::Id rate) {
        // Either a time in seconds or a share of the period: 50 % of 4 s is 2 s.
        return isTimed ? parameters_.InUnits(time) : parameters_.AsFactor(rate) * period;
    };
    const auto setAll = [&](double delay) {
        // The longest delay is added to the cycle, so that the element that waits longest still
        // completes its own.
        effect_.idleMax = delay;
        SetAllElements(effect_, &EffectElement::idleDelay, delay);
    };
    const auto spread = [&](Spread how) {
        const double low = seconds(Fx::IdleTimeMin, Fx::IdleRateMin);
        const double high = seconds(Fx::IdleTimeMax, Fx::IdleRateMax);
        effect_.idleMax = std::max(low, high);
        // In the first cycle of a random spread no element waits, but idleMax still lengthens that
        // cycle as usual.
        const bool startsAtOnce = how == Spread::Random && effect_.cycleCount == 1;
        SpreadOverElements(effect_, &EffectElement::idleDelay, how, startsAtOnce ? 0 : low, startsAtOnce ? 0 : high);
    };
    switch (parameters_[Fx::Idle]) {
        case Fx::IdleValue:
            return setAll(seconds(Fx::IdleTime, Fx::IdleRate));
        case Fx::IdleFan: {
            const double each = parameters_.AsFactor(Fx::IdleRate) * period;
            // With 25 % of 4 s and groups of 4, the elements wait 0, 1, 2 and 3 s, so idleMax is 3
            // s. This mode uses the rate even when the cycle is timed.
            effect_.idleMax = each * (effect_.elementsPerGroup - 1);
            for (EffectElement& element : effect_.elements) element.idleDelay = each * element.leader;
            return;
        }
        // clang-format off
        case Fx::IdleIncrease: return spread(Spread::Increase);
        case Fx::IdleDecrease: return spread(Spread::Decrease);
        // Odd cycles run one way and even ones the other.
        case Fx::IdleBounce: return spread(effect_.cycleCount % 2 == 1 ? Spread::Increase : Spread::Decrease);
        case Fx::IdleHill: return spread(Spread::Hill);
        case Fx::IdleValley: return spread(Spread::Valley);
        case Fx::IdleRandom: return spread(Spread::Random);
        default: return setAll(0);
            // clang-format on
    }
}

// --- The elements ---

void Step::SetSizes() {
    const double low = parameters_.AsFactor(Fx::Low);
    const double high = parameters_.AsFactor(Fx::High);
    const auto spread = [&](Spread how) { SpreadOverElements(effect_, &EffectElement::size, how, low, high); };
    switch (parameters_[Fx::Size]) {
        case Fx::Scale:
            return SetAllElements(effect_, &EffectElement::size, parameters_.AsFactor(Fx::Scale));
        case Fx::SizeRandomAtStart:
        case Fx::SizeRandomEachCycle:
            // The draw is kept as a share from 0 to 1, so new limits take effect at once without
            // another draw. Between 20 % and 80 %, a draw of 0.5 gives 50 %.
            for (EffectElement& element : effect_.elements) element.size = std::lerp(low, high, element.sizeDraw);
            return;
        // clang-format off
        case Fx::SizeIncrease: return spread(Spread::Increase);
        case Fx::SizeDecrease: return spread(Spread::Decrease);
        case Fx::SizeHill: return spread(Spread::Hill);
        case Fx::SizeValley: return spread(Spread::Valley);
        case Fx::HiLo: break;  // the type keeps between the two
        default: LogUnknownOption("do effects");
            // clang-format on
    }
    // Reached for HiLo and for an unknown option, which both leave the elements at full size.
    SetAllElements(effect_, &EffectElement::size, 1);
}

void Step::SetPhases() {
    const std::int32_t mode = parameters_[Fx::Offset];
    const bool isRandom = mode == Fx::OffsetRandomAtStart || mode == Fx::OffsetRandomEachCycle;
    const bool isRegular = mode == Fx::Span || mode == Fx::Fan;
    if (!isRandom && !isRegular) LogUnknownOption("do effects offset");
    const double start = isRegular ? parameters_.InUnits(Fx::OffsetStart) : 0;
    // Span is the distance from one element to the next, while Fan is divided among a group: 360
    // degrees over 4 elements gives 90 each.
    const double spacing = mode == Fx::Span  ? parameters_.InUnits(Fx::Span)
                           : mode == Fx::Fan ? parameters_.InUnits(Fx::Fan) / effect_.elementsPerGroup
                                             : 0;
    const double time = now_ - effect_.cycleStart;
    const double period = effect_.cyclePeriod;
    // In its last ticks before an idle time, an element goes to the very end of its cycle, where it waits.
    const double lastMoments = effect_.idleMax > 0 ? 3.0 * loopPeriodMs / (1000 * period) : 0;
    for (EffectElement& element : effect_.elements) {
        const double own = time - element.idleDelay;
        // An element without a delay is never idle; it stays at the end of its turn while the
        // others finish.
        element.isIdle = element.idleDelay != 0 && (own < 0 || own > period);
        // For a chase the phase only tells how far ahead an element is.
        double phase = effect_.isChase ? 0 : own + lastMoments >= period ? fullTurn : fullTurn * own / period;
        // Only the part that comes from time is reversed; the offsets are added afterwards and
        // keep their direction.
        if (effect_.reverse) phase = -phase;
        phase += isRandom ? element.randomOffset : start - element.leader * spacing;
        // Exactly 360 stays 360, so the end of a cycle doesn't jump to its start. 370 becomes 10,
        // and 720 becomes 360.
        if (phase > fullTurn) phase -= fullTurn * std::ceil(phase / fullTurn - 1);
        // -90 becomes 270, and -360 becomes 0, so the phase ends up from 0 to 360 with both ends
        // included.
        if (phase < 0) phase += fullTurn * std::ceil(-phase / fullTurn);
        element.phase = phase;
    }
}

void Step::ComputeElements() {
    ElementStep step{.addsValue = parameters_[Fx::Apply] == Fx::AddValue,
                     .upMs = parameters_[Fx::UpFade],
                     .downMs = parameters_[Fx::DownFade]};
    for (EffectElement& element : effect_.elements) {
        if (!element.isIdle && !element.isLeftOut) {
            step.fixture = element.fixture;
            // The level falls during a release, so the movement shrinks until it is gone.
            step.size = element.size * element.level;
            step.phase = element.phase;
            step.isFirstOfCycle = element.computeCount++ == 0;
            // A type that answers false ends the loop, and the remaining elements are not computed
            // in this step.
            if (!type_.ComputeElement(effect_, step)) return;
        }
        // Idle and left-out elements are counted too, so the index of the others doesn't shift.
        ++step.index;
    }
}

/// Writes the line once for each start, not in every tick.
void Step::LogUnknownOption(const char* text, const std::source_location& place) const {
    // Run() has already raised the count to 1 when the first step gets here.
    if (effect_.stepCount == 1) engineLog.Write(text + SourcePlace(place), LogCode::CriticalSoftware);
}
}  // namespace

bool stepEffect(EffectsClass& effect) { return Step(effect).Run(); }
