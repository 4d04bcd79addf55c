/*
 * Moves tilt through its swing once a cycle while pan keeps its own value and intensity is full
 * for half of the cycle and 0 for the rest. A fixture that lacks one of the three is passed over.
 */
#include "core/Level.h"
#include "core/NumberText.h"
#include "effects/types/BuiltInTypes.h"
#include "effects/types/CommonParameters.h"
#include "effects/types/Swing.h"
#include "library/AttributeFamily.h"

using namespace Fx;

EffectsClass_ML_Bling::EffectsClass_ML_Bling() {
    drivenAttributes = {panId, tiltId, intensityId};
    AddParameters({OptionParameter(BlingFunction, "Function", {{Flyout, "Flyout"}})});
    pages = {MainPage("Bling MAIN"), {"Bling Effect", {{1, BlingFunction}}}};
    // clang-format off
    presets = {{"Flyout", EffectPreset::Shapes,
                {{BlingFunction, Flyout}, {Cycle, Rate}, {Rate, 100000}, {Size, Scale}, {Scale, 50000}, {Offset, Fan},
                 {Fan, 360000}}}};
    // clang-format on
    addCommonEffectParameters("Bling", true);
}

bool EffectsClass_ML_Bling::ComputeElement(Data& data, const ElementStep& step) const {
    if (data.parameters[BlingFunction] != Flyout) return false;
    const ElementValue pan(data, step.fixture, panId);
    const ElementValue tilt(data, step.fixture, tiltId);
    const ElementValue intensity(data, step.fixture, intensityId);
    if (!pan || !tilt || !intensity) return true;
    Swing swing{tilt.GetBaseValue() / 1000.0, 50 * step.size};
    if (!step.addsValue) {
        const ElementValue::Range across = pan.GetRange();
        const ElementValue::Range up = tilt.GetRange();
        // Hi/Lo gets the limits that pan and tilt have in common: 10 to 90 with 20 to 80 gives 20
        // to 80. The fallback centre uses tilt's range alone.
        swing = FindHiLoSwing(data, {std::max(across.low, up.low), std::min(across.high, up.high)})
                    .value_or(Swing{(up.low + up.high) / 2, swing.amplitude});
    }
    const double moment = step.phase / 360;
    pan.SetRisingOrFalling(pan.GetBaseValue(), step.upMs, step.downMs);
    // Goes from the top down: centre 50 with amplitude 25 gives 75 at the start, 50 halfway and 25
    // at the end. The next cycle starts at the top again.
    tilt.SetRisingOrFalling(Saturate(swing.At(1 - 2 * moment) * 1000), step.upMs, step.downMs);
    intensity.SetRisingOrFalling(IsSquareHigh(moment, 0.5) ? fullLevel : 0, step.upMs, step.downMs);
    return true;
}
