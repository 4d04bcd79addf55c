/*
 * Turns a started effect into elements with a place and timing of their own. BindElements reads
 * the fixture list, lets go of what the effect moved before and ties the attributes to it;
 * LayOutElements then forms groups and spreads offsets, durations and release times over them.
 * Binding sets retimePending and laying out clears it, so binding comes first. Groups have to
 * exist before any spread, because an element of a later group copies the number of its leader in
 * the first one. The results stay in the effect's own data until the next start or retiming.
 */
#include "effects/EffectTiming.h"

#include <algorithm>

#include "core/LogFileClass.h"
#include "core/Random.h"
#include "effects/EffectHostServices.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"

namespace {
using DurationMode = RunningEffectsDataClass::DurationMode;

// A manual value that is already releasing is held where it stands before it is captured;
// otherwise the capture would meet a value on its way out.
void HoldInProgrammer(AttributeClass& attribute, bool isChange) {
    const FadeClass* const manual = attribute.FindFade(liveBuffer, manualSource);
    if (manual != nullptr && manual->isReleasing) attribute.HoldPresentValue(liveBuffer);
    attribute.CaptureValue(liveBuffer, isChange, nullptr, true);
}

/// Makes an attribute's value carry the effect.
void Bind(const EffectsClass& effect, AttributeClass* attribute) {
    // A fixture that the show lacks, or that has no such attribute, is passed over here, but its
    // element stays in the list and keeps its place in the cycle.
    if (attribute == nullptr || attribute->fixture == nullptr) return;
    // One that was recorded behind the pin comes on stage with values that were recorded too.
    if (effect.IsOfProgrammer()) HoldInProgrammer(*attribute, effect.changed);
    ElementValue::Claim(effect, *attribute);
}

// Each element gets as leader the index in the first group whose numbers it shares. Ten elements
// repeated 3 times make groups of 10 / 3 = 3, and the tenth starts a fourth group with leader 0.
// Mirrored blocks of 4 give the leaders 0 1 2 3, 3 2 1 0, 0 1.
void FormGroups(EffectsClass& effect) {
    const int count = static_cast<int>(effect.elements.size());
    // These parameters are kept in thousandths. The result lies between 1 and the number of
    // elements, so it can serve as a divisor even when there are none.
    const auto upToCount = [&](Fx::Id id) { return std::max(std::min(effect.parameters[id] / 1000, count), 1); };
    const std::int32_t pattern = effect.parameters[Fx::Pattern];
    int perGroup = count;
    if (pattern == Fx::RepeatTimes || pattern == Fx::MirrorTimes) perGroup = count / upToCount(Fx::Repeat);
    if (pattern == Fx::Blocks || pattern == Fx::MirrorBlocks) perGroup = upToCount(Fx::BlockSize);
    effect.elementsPerGroup = perGroup = std::max(perGroup, 1);
    effect.mirror = pattern == Fx::MirrorTimes || pattern == Fx::MirrorBlocks;
    for (int i = 0; EffectElement & element : effect.elements) {
        const bool isMirrored = effect.mirror && i / perGroup % 2 == 1;
        element.leader = isMirrored ? perGroup - 1 - i % perGroup : i % perGroup;
        ++i;
    }
}

// The five spread options also fill each element's duration, for which the groups must be formed
// already. The others leave the durations alone and just name the mode.
DurationMode SetDurations(EffectsClass& effect) {
    const auto spread = [&](Spread how) {
        SpreadOverElements(effect, &EffectElement::duration, how, effect.parameters.InUnits(Fx::DurationMin),
                           effect.parameters.InUnits(Fx::DurationMax));
        return DurationMode::PerElement;
    };
    // clang-format off
    switch (effect.parameters[Fx::Duration]) {
        case Fx::Count: return DurationMode::Count;
        case Fx::DurationTime: return DurationMode::Time;
        case Fx::CueTime: return DurationMode::CueTime;
        case Fx::ActiveCue: return DurationMode::ActiveCue;
        case Fx::DurationIncrease: return spread(Spread::Increase);
        case Fx::DurationDecrease: return spread(Spread::Decrease);
        case Fx::DurationHill: return spread(Spread::Hill);
        case Fx::DurationValley: return spread(Spread::Valley);
        case Fx::DurationRandom: return spread(Spread::Random);
        default: return DurationMode::Continuous;
    }
    // clang-format on
}

void SetReleaseTimes(EffectsClass& effect) {
    const EffectParameters& parameters = effect.parameters;
    const double shortest = parameters.InUnits(Fx::ReleaseMin);
    const double longest = parameters.InUnits(Fx::ReleaseMax);
    SetAllElements(effect, &EffectElement::releaseStart, -1);
    // Fx::ReleaseTime is used both as an option of Fx::Release and as the parameter that holds the
    // time.
    if (parameters[Fx::Release] == Fx::ReleaseTime) {
        SetAllElements(effect, &EffectElement::releaseTime, parameters.InUnits(Fx::ReleaseTime));
    } else if (parameters[Fx::Release] == Fx::ReleaseRandom && (shortest > 0 || longest > 0)) {
        SpreadOverElements(effect, &EffectElement::releaseTime, Spread::Random, shortest, longest);
    } else {
        // Reached by any other option, and by a random release with neither bound above zero. It
        // is logged, and a release time of 1 lets the effect go on.
        engineLog.Write("do effects" + SourcePlace(), LogCode::CriticalSoftware);
        SetAllElements(effect, &EffectElement::releaseTime, 1);
    }
}

void StartCounting(EffectsClass& effect, double now) {
    effect.cycleCount = 0;
    effect.startTime = now;
    effect.finished = false;
}
}  // namespace

bool BindElements(EffectsClass& effect, const EffectsDLLBaseClass& type, double now) {
    StartCounting(effect, now);
    effect.startPending = false;
    effect.retimePending = true;
    // A chase that was given another list goes on from where it is, and releases the values that only the one before
    // moved.
    const std::vector<Handle> moved = effect.isChase ? effect.CollectChaseAttributes(false) : std::vector<Handle>();
    // This walks the elements of the previous start, so it must come before they are cleared
    // below. For an effect that isn't a chase, moved is empty and no carrier is spared.
    effect.LeaveCarriers(effect.isChase, moved);

    std::vector<std::uint32_t> numbers = effect.ParseReachedFixtures();
    effect.elements.clear();
    for (const std::uint32_t number : numbers) effect.elements.push_back({.fixture = number});
    // The elements have taken their order from the text by now; just this second list is sorted,
    // for searching.
    std::ranges::sort(numbers);
    effect.sortedFixtures = std::move(numbers);

    // Set before the driven attributes are asked for, since they may be read from attributeId.
    if (type.StepsThroughItems()) effect.attributeId = intensityId;
    if (type.typeId == EffectType::BumpChase) return true;  // values of the programmer would only hide its looks
    if (effect.isChase) {
        for (const Handle attribute : moved) Bind(effect, attributePool->Find(attribute));
    } else {
        for (const EffectElement& element : effect.elements) {
            for (const std::uint32_t id : effect.GetDrivenAttributes()) {
                Bind(effect, fixturePool->GetFixtureAttribute(element.fixture, id));
            }
        }
    }
    return !effect.elements.empty();
}

void LayOutElements(EffectsClass& effect, const EffectsDLLBaseClass& type, double now) {
    effect.retimePending = false;
    FormGroups(effect);
    // The number is drawn once, before the call, so all elements share it.
    SetAllElements(effect, &EffectElement::sizeDraw, RandomRealBetween(0, 1));
    DrawOffsets(effect);
    effect.durationMode = SetDurations(effect);
    SetReleaseTimes(effect);
    effect.cycleStart = effect.cyclePeriod = effect.idleMax = effect.cycleLength = 0;
    effect.stepCount = 0;
    // A programmer effect counts its cycles anew after each change of timing; one of a cue or look
    // keeps its count and start time.
    if (effect.IsOfProgrammer()) StartCounting(effect, now);
    effect.basePeriod = type.basePeriod;
    type.PrepareCycle(effect);
}

void DrawOffsets(RunningEffectsDataClass& data) {
    SpreadOverElements(data, &EffectElement::randomOffset, Spread::Random, data.parameters.InUnits(Fx::OffsetMin),
                       data.parameters.InUnits(Fx::OffsetMax));
}

// The steps run over all elements, not over one group: from 0 to 9 over ten elements in two groups
// of five, Increase gives 0 1 2 3 4 and then the same again. Hill over five elements from 0 to 1
// gives 0, 0.5, 1, 0.5, 0; over six, the two in the middle share the peak.
void SpreadOverElements(RunningEffectsDataClass& data, double EffectElement::*field, Spread spread, double low,
                        double high) {
    // Also keeps a single element away from the division by steps, which would be zero for it.
    if (data.elementsPerGroup == 1 && spread != Spread::Random) return SetAllElements(data, field, low);
    const int count = static_cast<int>(data.elements.size());
    const bool hasPeak = (spread == Spread::Hill || spread == Spread::Valley) && count > 2;
    const int steps = hasPeak ? (count - 1) / 2 : count - 1;
    // With its bounds exchanged, a decrease is computed as an increase and a valley as a hill.
    if (spread == Spread::Decrease || spread == Spread::Valley) std::swap(low, high);
    for (int i = 0; EffectElement & element : data.elements) {
        // A leader always stands earlier in the list than those that follow it, so its number is
        // there to be copied when this loop runs in order.
        if (element.leader != i) {
            element.*field = data.elements[static_cast<std::size_t>(element.leader)].*field;
        } else if (spread == Spread::Random) {
            element.*field = RandomRealBetween(low, high);
        } else {
            element.*field = low + (high - low) * (hasPeak && i >= count / 2 ? count - i - 1 : i) / steps;
        }
        ++i;
    }
}

void SetAllElements(RunningEffectsDataClass& data, double EffectElement::*field, double value) {
    for (EffectElement& element : data.elements) element.*field = value;
}
