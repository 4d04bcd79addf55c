/*
 * Provides the shapes of a cycle and turns a place on them into an attribute's value.
 * SetWithinSwing takes its swing from FindHiLoSwing if the size is given as Low and High, and
 * otherwise scales one from the value underneath.
 */
#include "effects/types/Swing.h"

#include <cmath>

#include "core/ColorModel.h"
#include "core/NumberText.h"
#include "library/AttributeFamily.h"

std::optional<Swing> FindHiLoSwing(const RunningEffectsDataClass& data, ElementValue::Range range) {
    if (data.parameters[Fx::Size] != Fx::HiLo) return {};
    // Low and High may be entered in either order: 90 and 10 in a range of 20 to 100 give a swing
    // from 20 to 90, so centre 55 and amplitude 35.
    const auto [low, high] = std::minmax({data.parameters.InUnits(Fx::Low), data.parameters.InUnits(Fx::High)});
    const double bottom = std::max(low, range.low);
    const double top = std::min(high, range.high);
    return Swing{(bottom + top) / 2, (top - bottom) / 2};
}

void SetWithinSwing(const RunningEffectsDataClass& data, const ElementStep& step, double place) {
    const ElementValue element(data, step.fixture, data.attributeId);
    if (!element) return;
    const std::int32_t underneath = element.GetBaseValue();
    // A reference is no number that could be swung, so it stays as it is.
    if (IsReference(underneath)) return;
    // A colour component carries its colour model in some of its bits. They are taken out before
    // the arithmetic and put back at the end.
    const std::int32_t model = IsColorComponent(DefinitionOf(data.attributeId)) ? underneath & colorModelMask : 0;
    const double base = (underneath & ~model) / 1000.0;
    const auto [low, high] = element.GetRange();
    const double half = (step.addsValue ? high - base : base + low) / 2;
    // Adding from base 40 towards 100 at size 0.5 gives centre 55 and amplitude 15, so 40 to 70.
    // Taking away from base 80 with a low end of 0 gives centre 60 and amplitude 20, so 40 to 80.
    const Swing scaled{step.addsValue ? base + half * step.size : half * (2 - step.size), half * step.size};
    const Swing swing = FindHiLoSwing(data, {step.addsValue ? std::max(low, base) : low, high}).value_or(scaled);
    const std::int32_t value = Saturate(std::clamp(swing.At(place), low, high) * 1000);
    element.SetRisingOrFalling(value | model, step.upMs, step.downMs);
}

double SineOfDegrees(double degrees) {
    constexpr double halfTurn = 3.14159269;
    return std::sin(degrees * halfTurn / 180);
}

double Slope(double moment, double bottomAt, double topAt) {
    // A bottom at 0 starts the cycle there and avoids dividing by zero; the last line does the
    // same for a top at 1. With 0.25 and 0.75, moment 0.125 gives -0.5, 0.5 gives 0 and 0.875
    // gives 0.5.
    if (moment <= bottomAt) return bottomAt == 0 ? -1 : -moment / bottomAt;
    if (moment < topAt) return 2 * (moment - bottomAt) / (topAt - bottomAt) - 1;
    return topAt == 1 ? 1 : 1 - (moment - topAt) / (1 - topAt);
}

// The low at the end gives even a duty cycle of 0 a dip in each cycle.
bool IsSquareHigh(double moment, double dutyCycle) { return moment >= dutyCycle && moment < 0.99; }
