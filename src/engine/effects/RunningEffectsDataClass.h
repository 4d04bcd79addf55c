#pragma once

#include <memory>
#include <vector>

#include "effects/EffectParameters.h"
#include "playback/cues/CueEffects.h"
#include "values/EffectRunner.h"

/// What an effect type keeps for one running effect.
struct EffectInstanceData {
    virtual ~EffectInstanceData() = default;
};

/// One fixture of a running effect. Times are in seconds, phases in degrees, and a size of 1 is full.
struct EffectElement {
    std::uint32_t fixture = 0;  ///< its number; it need not be patched
    int leader = 0;             ///< the element of the first group whose timing it has
    int computeCount = 0;       ///< how often it was computed in the present cycle
    bool isIdle = false;
    bool isLeftOut = false;  ///< its look has recorded the effect without the fixture, while it ran
    double size = 0;
    double phase = 0;     ///< 0 to 360
    double sizeDraw = 0;  ///< where between Low and High a random size lies, 0 to 1
    double randomOffset = 0;
    std::pair<double, double> leads{};  ///< of pan and tilt, for types in which each lamp has a figure of its own
    std::optional<double> hue{};        ///< around which a rainbow goes, in percent of the circle
    double colorMoved = 0;              ///< how much of its time the lamp's own colour had moved then, 0 to 1
    double idleDelay = 0;               ///< at the start of each cycle
    double duration = 0;
    double level = 1;  ///< falls to 0 while the element is released
    double releaseTime = 0;
    double releaseStart = -1;  ///< negative until then
};

/// What an effect is set to do and how far it is, as its type sees it. Times are seconds on the engine's clock.
struct RunningEffectsDataClass : StoredEffect, EffectState {
    enum class DurationMode { Continuous, Count, Time, CueTime, ActiveCue, PerElement };

    bool IsOfProgrammer() const { return !parentItem; }
    /// The cycle's length is given as a time, not as a rate.
    bool IsTimed() const { return parameters[Fx::Cycle] == Fx::Time || parameters[Fx::Cycle] == Fx::RandomTime; }
    /// The type's working data, made when missing.
    template <class Instance>
    Instance& GetInstance() {
        if (instanceData == nullptr) instanceData = std::make_unique<Instance>();
        return static_cast<Instance&>(*instanceData);
    }

    Handle effect;      ///< its own handle
    Handle parentItem;  ///< the cue or look that owns the effect; empty for one of the programmer's
    Handle source;      ///< whose values it moves: the programmer, or the list or page of that item
    EffectParameters parameters;
    std::unique_ptr<EffectInstanceData> instanceData;

    bool startPending = false;   ///< the next step finds the elements anew
    bool retimePending = false;  ///< the next step lays them out anew
    bool finished = false;       ///< the duration is over
    bool reverse = false;
    bool mirror = false;  ///< every second group runs the other way

    double startTime = 0;
    double basePeriod = 0;  ///< of a cycle at a rate of 100 %
    double cycleStart = 0;
    double cyclePeriod = 0;
    double idleMax = 0;
    double cycleLength = 0;  ///< the period with the longest idle time
    double cycleDraw = 0;    ///< where between Min and Max the present cycle's random rate or time lies, 0 to 1
    double speed = 0;        ///< 1 at a rate of 100 %; 0 freezes the effect
    int stepCount = 0;

    std::vector<EffectElement> elements;
    int elementsPerGroup = 1;
    DurationMode durationMode = DurationMode::Continuous;
};
