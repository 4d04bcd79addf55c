/*
 * Moves pan and tilt together along a figure: a round shape, an eight, a swing on one axis or a
 * random path. The constructor offers the shapes by the same ids that ComputeElement switches on,
 * and its presets choose among them. PrepareCycle stores random leads in the shared elements, and
 * a Ballyhoo needs them there before ComputeElement runs. ComputeElement turns an element's phase
 * into one place for pan and one for tilt, and moves both away from their base values.
 */
#include "core/NumberText.h"
#include "core/Random.h"
#include "effects/types/BuiltInTypes.h"
#include "effects/types/CommonParameters.h"
#include "effects/types/Swing.h"
#include "library/AttributeFamily.h"

using namespace Fx;

EffectsClass_Position::EffectsClass_Position() {
    // An id can be an option and a parameter at once: Cycle is set to Rate, and Rate then gets a
    // value of its own. The offset settings differ between shapes, so they are appended.
    const auto shape = [](const char* name, Id option, std::int32_t size, std::initializer_list<EffectSetting> offset) {
        EffectPreset preset{
            name, EffectPreset::Shapes, {{Shape, option}, {Cycle, Rate}, {Rate, 100000}, {Size, Scale}, {Scale, size}}};
        preset.settings.insert(preset.settings.end(), offset);
        return preset;
    };
    drivenAttributes = {panId, tiltId};
    // clang-format off
    AddParameters({
        OptionParameter(Shape, "Shape",
                        {{Circle, "Circle"}, {Ellipse, "Ellipse"}, {Ballyhoo, "Ballyhoo"}, {CanCan, "Can-Can"},
                         {PanCan, "Pan-Can"}, {HorizontalEight, "Horiz. Figure-8"},
                         {VerticalEight, "Vertical Figure-8"}}),
        NumericParameter(EllipsePan, "Pan", 100000, InSteps(0, 100000), When(Shape, {Ellipse})),
        NumericParameter(EllipseTilt, "Tilt", 100000, InSteps(0, 100000), When(Shape, {Ellipse})),
    });
    pages = {MainPage("Position MAIN"), {"Position Effect", {{1, Shape}, {2, EllipseTilt, EllipsePan}}}};
    presets = {
        shape("Circle", Circle, 50000, {{Offset, Fan}, {Fan, 360000}}),
        {"Ellipse", EffectPreset::Shapes,
         {{Shape, Ellipse}, {Ellipse, 200000}, {Cycle, Rate}, {Rate, 100000}, {Size, Scale}, {Scale, 50000},
          {Offset, Fan}, {Fan, 360000}}},
        {"Ballyhoo", EffectPreset::Shapes, {{Shape, Ballyhoo}, {Cycle, Rate}, {Rate, 100000}}},
        shape("Can-Can", CanCan, 70000, {{Span, 60000}}),
        shape("Pan-Can", PanCan, 70000, {{Span, 60000}}),
        shape("Horiz. Figure-8", HorizontalEight, 70000, {{Span, 0}}),
        shape("Vertical Figure-8", VerticalEight, 70000, {{Span, 0}}),
    };
    // clang-format on
    addCommonEffectParameters("Position", false);
}

void EffectsClass_Position::PrepareCycle(Data& data) const {
    const auto phase = [] { return RandomRealBetween(0, 359); };
    const auto factor = [] { return RandomRealBetween(0.7, 2.5); };
    // Leads are degrees added to the phase, and may pass 360 because a sine repeats: a factor of 2
    // and a phase of 100 give pan a lead of 200. Each call draws anew, so pan and tilt do not
    // share a number.
    for (EffectElement& element : data.elements) element.leads = {factor() * phase(), phase() + 1 / factor()};
}

bool EffectsClass_Position::ComputeElement(Data& data, const ElementStep& step) const {
    const ElementValue pan(data, step.fixture, panId);
    const ElementValue tilt(data, step.fixture, tiltId);
    // An element without both attributes is left alone and still counts as done; false is kept for
    // an unknown shape.
    if (!pan || !tilt) return true;
    const auto wave = [&](double lead = 0) { return SineOfDegrees(step.phase + lead); };
    const auto moveBy = [&](double across, double up) {
        for (const auto& [value, place] : {std::pair(&pan, across), std::pair(&tilt, up)}) {
            const Swing swing{value->GetBaseValue() / 1000.0, 50 * step.size};
            value->SetRisingOrFalling(Saturate(swing.At(place) * 1000), step.upMs, step.downMs);
        }
        return true;
    };
    // The round shapes grow with the square of the size.
    switch (data.parameters[Shape]) {
        case Circle:
            // At size 0.5 and phase 90, pan's place is 0.5 and its amplitude 25, so it moves 12.5
            // from its base. Tilt runs a quarter turn ahead, which makes the path round.
            return moveBy(wave() * step.size, wave(90) * step.size);
        case Ellipse:
            return moveBy(wave() * step.size * data.parameters.AsFactor(EllipsePan),
                          wave(90) * step.size * data.parameters.AsFactor(EllipseTilt));
        case Ballyhoo: {
            const auto [pans, tilts] = data.elements[static_cast<std::size_t>(step.index)].leads;
            return moveBy(wave(pans) * step.size, wave(tilts) * step.size);
        }
        case CanCan:
            return moveBy(0, wave());
        case PanCan:
            return moveBy(wave(), 0);
        case HorizontalEight:
            // The phase is added to itself, so tilt swings twice while pan swings once, and the
            // path crosses itself in the centre: phase 45 gives 0.71 and 0.33, phase 135 gives
            // 0.71 and -0.33.
            return moveBy(wave(), wave(step.phase) / 3);
        case VerticalEight:
            return moveBy(wave(step.phase) / 2, wave());
        default:
            return false;
    }
}
