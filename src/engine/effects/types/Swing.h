#pragma once

#include "effects/EffectHostServices.h"
#include "effects/EffectsDLLBaseClass.h"

/// How far an effect moves a value to either side of a centre; in percent, or in degrees.
struct Swing {
    double centre = 0;
    double amplitude = 0;

    /// From -1, the bottom, to 1.
    double At(double place) const { return centre + amplitude * place; }
};

/// Between the effect's Low and High as far as the range allows; nothing unless its size is given so.
std::optional<Swing> FindHiLoSwing(const RunningEffectsDataClass& data, ElementValue::Range range);
/// Moves the attribute that the effect names to a place in its swing, which lies above the value underneath or below.
void SetWithinSwing(const RunningEffectsDataClass& data, const ElementStep& step, double place);

// Shapes over a cycle that runs from 0 to 1; they lie between -1 and 1.

double SineOfDegrees(double degrees);
/// From the centre to the bottom at one moment, to the top at another, and back to the centre.
double Slope(double moment, double bottomAt = 0.25, double topAt = 0.75);
/// A square wave is low for its duty cycle, and for the last moment.
bool IsSquareHigh(double moment, double dutyCycle);
