#pragma once

#include <optional>

#include "values/AttributeClass.h"
#include "values/IntensityCommands.h"

// Values and times that are spread over the selected fixtures, in the order of their selection. Guarded by the engine
// lock.

/// What the first and the last fixture get; those between them get what lies between, in even steps.
struct ValueFan {
    std::int32_t first = 0;
    std::int32_t last = 0;

    /// The share of one of some fixtures, counted from 0. A fixture alone is the first.
    std::int32_t At(std::size_t index, std::size_t count) const;
    /// The same in steps that are all alike, so that the last one may stay short of the end.
    std::int32_t AtEvenStep(std::size_t index, std::size_t count) const;
};
struct TimeFans {
    ValueFan fadeMs;
    ValueFan delayMs;
};

/// As SetSelectedIntensity does with one level.
void FanIntensity(SessionState& session, const ValueFan& level, LevelMode mode, const TimeFans& times = {});
/// Sets one attribute, by its id.
void FanAttributeValue(SessionState& session, std::uint32_t attributeId, const ValueFan& value,
                       ValueAdjustment::How how, const TimeFans& times = {});

/// The times that travel with the values into a cue; those not given stay.
struct TimingFans {
    std::optional<ValueFan> timeMs = {};  ///< with ManualTiming::reset first the values have no times of their own
    std::optional<ValueFan> delayMs = {};
    ValueAdjustment::How how = ValueAdjustment::How::Absolute;
};
void FanProgrammerTiming(SessionState& session, const ValueTarget& target, const TimingFans& timing);

/// Lets go of the fixtures' values, each in its own time. They stay selected.
void ReleaseFixtureValues(SessionState& session, const TimeFans& times);
