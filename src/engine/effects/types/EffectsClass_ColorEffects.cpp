/*
 * Changes the hue of each fixture's colour, as a rainbow or as a jump between two hues.
 * ComputeElement reads the three colour components, converts them to HSL, finds the new hue and
 * writes them back in the model they came in. The swing holds the centre and reach of the hue in
 * percent of the circle. A full-size rainbow that adds to the colour takes its centre from
 * FollowHue, which keeps the hue and the progress of a fade in the element between steps.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "core/ColorModel.h"
#include "core/Level.h"
#include "core/NumberText.h"
#include "effects/types/BuiltInTypes.h"
#include "effects/types/CommonParameters.h"
#include "effects/types/Swing.h"
#include "library/AttributeFamily.h"

using namespace Fx;

namespace {
/// The hue of the lamp's own colour, in percent. One that fades to white would keep its hue until it has none, and then
/// leap. So the hue moves by itself, the short way round, in the time of the fade.
double FollowHue(EffectElement& element, std::initializer_list<const ElementValue*> parts, double present) {
    constexpr double circle = 100;
    std::array<std::int32_t, 3> end{};
    double moved = 1;
    std::ranges::transform(parts, end.begin(), [&](const ElementValue* part) {
        const auto [value, ownMoved] = part->GetBaseMovement();
        // The component that is least far along speaks for the colour, so the fade counts as over
        // only when all three have arrived.
        moved = std::min(moved, ownMoved);
        return value;
    });
    // Storing 0 for a finished fade lets the next one start with nothing done.
    const double before = std::exchange(element.colorMoved, moved < 1 ? moved : 0);
    if (moved == 1 || !element.hue) return element.hue.emplace(present);
    const ColorTriple colour{end[0], end[1], end[2]};
    const auto model = static_cast<ColorModel>(colour.a & colorModelMask);
    const std::int32_t hue = ConvertColorModel(model, ColorModel::Hsl, colour).a & ~colorModelMask;
    const double done = before <= moved ? before : 0;  // another fade has begun
    // Each step covers its part of what is left, which makes the motion even. From hue 10 towards
    // 90 the short way is -20: at moved 0.25 the hue is 5, and at 0.5 it goes on by -15 * 0.25 /
    // 0.75 to 0. It may leave the span of 0 to 100; ComputeElement wraps it.
    return *element.hue += std::remainder(hue / 1000.0 - *element.hue, circle) * (moved - done) / (1 - done);
}
}  // namespace

EffectsClass_ColorEffects::EffectsClass_ColorEffects() {
    const auto rainbow = [](const char* name, std::int32_t low, std::initializer_list<EffectSetting> offset) {
        EffectPreset preset{
            name,
            EffectPreset::Rainbows,
            {{ColorFunction, Rainbow}, {Cycle, Rate}, {Rate, 100000}, {Size, HiLo}, {Low, low}, {High, 100000}}};
        preset.settings.insert(preset.settings.end(), offset);
        return preset;
    };
    drivenAttributes = {firstColorId, firstColorId + 1, lastColorId};
    AddParameters({
        OptionParameter(ColorFunction, "Function", {{Rainbow, "Rainbow"}}),
        NumericParameter(Saturation, "Saturation", 100000, upToFull),
        NumericParameter(Luminance, "Luminance", 50000, upToFull),
    });
    pages = {MainPage("Color FX MAIN"), {"Color FX", {{1, ColorFunction}, {2, Saturation}, {3, Luminance}}}};
    presets = {
        rainbow("Rainbow Synced", 5000, {{Offset, Span}, {Span, 0}}),
        rainbow("Rainbow Chasing", 5000, {{Offset, Span}, {Span, 6000}}),
        rainbow("Rainbow Random", 0, {{Offset, OffsetRandomAtStart}, {OffsetMin, 0}, {OffsetMax, 360000}}),
    };
    addCommonEffectParameters("Color FX", true);
}

bool EffectsClass_ColorEffects::ComputeElement(Data& data, const ElementStep& step) const {
    const std::int32_t function = data.parameters[ColorFunction];
    // ColorStep isn't among the options above, but the ready-made Color Step effect sets it as a
    // default.
    if (function != Rainbow && function != ColorStep) return false;
    const ElementValue a(data, step.fixture, firstColorId);
    const ElementValue b(data, step.fixture, firstColorId + 1);
    const ElementValue c(data, step.fixture, lastColorId);
    if (!a || !b || !c) return true;
    const ColorTriple base{a.GetBaseValue(), b.GetBaseValue(), c.GetBaseValue()};
    const std::int32_t tag = base.a & colorModelMask;
    const auto model = static_cast<ColorModel>(tag);
    ColorTriple hsl = ConvertColorModel(model, ColorModel::Hsl, base);

    Swing swing{(hsl.a & ~colorModelMask) / 1000.0, 50 * step.size};
    const bool isWholeRainbow = function == Rainbow && step.size == 1;
    if (step.addsValue && isWholeRainbow) {
        EffectElement& element = data.elements[static_cast<std::size_t>(step.index)];
        swing.centre = FollowHue(element, {&a, &b, &c}, swing.centre);
    } else if (!step.addsValue) {
        const ElementValue::Range range = a.GetRange();
        // When the effect doesn't add, the fixture's own hue is no centre: the swing comes from
        // Hi/Lo, or else lies around the middle of the range, 50 for 0 to 100.
        swing = FindHiLoSwing(data, range).value_or(Swing{(range.low + range.high) / 2, swing.amplitude});
    }
    const double moment = step.phase / 360;
    double hue = swing.At(Slope(moment));
    std::int32_t shortestMs = 0;
    if (function == ColorStep) {
        shortestMs = 80;
        // At size 0.65 the high part of the cycle lies at 50 - 65 = -15 from the centre, and at
        // size 1 straight across the circle.
        hue = swing.centre + (IsSquareHigh(moment, data.parameters.AsFactor(DutyCycle)) ? 50 - step.size * 100 : 0);
    } else if (isWholeRainbow) {
        // At full size the hue goes all the way round, in a colour of its own: white has none to turn.
        hue = swing.At(2 * moment - 1);
        hsl.b = data.parameters[Saturation];
        hsl.c = data.parameters[Luminance];
    }
    const std::int32_t unwrapped = Saturate(hue * 1000);
    // The remainder of a negative number is negative or zero, so fullLevel is added: with the
    // circle at 100000, -15000 becomes 85000, while 115000 becomes 15000. 0 turns into fullLevel,
    // which is the same hue.
    hsl.a = unwrapped > 0 ? unwrapped % fullLevel : fullLevel + unwrapped % fullLevel;

    const ColorTriple colour = ConvertColorModel(ColorModel::Hsl, model, hsl);
    for (const auto& [value, level] : {std::pair(&a, colour.a), std::pair(&b, colour.b), std::pair(&c, colour.c)}) {
        value->SetRisingOrFalling((level & ~colorModelMask) | tag, std::max(step.upMs, shortestMs),
                                  std::max(step.downMs, shortestMs));
    }
    return true;
}
