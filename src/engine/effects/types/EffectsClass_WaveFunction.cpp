/*
 * Runs a single attribute up and down along a wave that the operator picks. The constructor offers
 * the functions with the parameters that belong to them, and presets that combine these with
 * timing, size and offset. ComputeElement reduces the chosen function to a place between -1, the
 * bottom, and 1, the top. SetWithinSwing then turns that place into a value, so the functions here
 * need to know nothing of sizes, ranges or the value underneath.
 */
#include "core/EngineState.h"
#include "core/Random.h"
#include "effects/types/BuiltInTypes.h"
#include "effects/types/CommonParameters.h"
#include "effects/types/Swing.h"

using namespace Fx;

EffectsClass_WaveFunction::EffectsClass_WaveFunction() {
    constexpr auto hertz = InSteps(1000, 100000, "Hz");
    constexpr auto level = InSteps(1000, 100000, "%");
    // These presets settle the function and how it is applied, and leave timing, size and offset
    // out of their settings.
    const auto function = [](const char* name, Id option) {
        return EffectPreset{name, EffectPreset::Functions, {{WaveFunction, option}, {Apply, HardValue}}};
    };
    // clang-format off
    AddParameters({
        OptionParameter(WaveFunction, "Function",
                        {{Sine, "Sine"}, {Sawtooth, "Sawtooth"}, {Square, "Square"}, {RampUp, "Ramp Up"},
                         {RampDown, "Ramp Down"}, {RandomLevel, "Random"}, {VariableSlope, "Variable Slope"},
                         {VariableSlope, "Variable One Shot"}}),
        DutyCycleParameter(),
        NumericParameter(SlopeMin, "Min", 25000, upToFull, When(WaveFunction, {VariableSlope})),
        NumericParameter(SlopeMax, "Max", 75000, upToFull, When(WaveFunction, {VariableSlope})),
        NumericParameter(FrequencyMin, "Min", 1000, hertz, When(WaveFunction, {Steady})),
        NumericParameter(FrequencyMax, "Max", 3000, hertz, When(WaveFunction, {Steady})),
        NumericParameter(RandomLevelMin, "Min", 0, level, When(WaveFunction, {RandomLevel})),
        NumericParameter(RandomLevelMax, "Max", 100000, level, When(WaveFunction, {RandomLevel})),
    });
    pages = {
        productMode ? PageWithCycle("Wave", 1, {{2, Scale}, {2, High, Low}, {3, Fan}, {4, Repeat}, {4, BlockSize}})
                    : MainPage("Wave MAIN"),
        {"Wave Effect", {{1, WaveFunction}, {2, DutyCycle}, {2, SlopeMax, SlopeMin}, {2, FrequencyMax, FrequencyMin},
                         {2, RandomLevelMax, RandomLevelMin}}},
    };
    presets = {
        {"Twinkle", EffectPreset::Flickers,
         {{WaveFunction, Square}, {DutyCycle, 30000}, {Cycle, RandomTime}, {TimeMin, 500}, {TimeMax, 1000},
          {Idle, IdleRandom}, {IdleTimeMin, 0}, {IdleTimeMax, 300}, {Size, SizeRandomEachCycle}, {Low, 10000},
          {High, 90000}, {Apply, HardValue}, {UpFade, 200}, {DownFade, 200}, {Offset, OffsetRandomEachCycle},
          {OffsetMin, 0}, {OffsetMax, 360000}}},
        {"Flicker", EffectPreset::Flickers,
         {{WaveFunction, RandomLevel}, {RandomLevelMin, 0}, {RandomLevelMax, 90000}, {Cycle, Time}, {Time, 1000},
          {Idle, IdleNone}, {Size, Scale}, {Scale, 100000}, {Apply, HardValue}, {DownFade, 0}, {UpFade, 1000},
          {Offset, Span}, {OffsetStart, 0}, {Span, 0}}},
        {"Random Strobe", EffectPreset::Flickers,
         {{WaveFunction, Square}, {Apply, HardValue}, {Offset, OffsetRandomEachCycle}, {OffsetMin, 0},
          {OffsetMax, 360000}, {DutyCycle, 75000}}},
        function("Sine", Sine),
        function("Sawtooth", Sawtooth),
        function("Square Wave", Square),
        function("Ramp Up", RampUp),
        function("Ramp Down", RampDown),
        function("Random", RandomLevel),
        function("Variable Slope", VariableSlope),
    };
    // clang-format on
    addCommonEffectParameters("Wave", true);
}

QString EffectsClass_WaveFunction::GetTypeName(const Data& data, const QString& attributeName) const {
    // The option is called just "Square", so the word "Wave" is added for it; the other functions
    // go straight on to the attribute's name.
    const bool isSquare = data.parameters[WaveFunction] == Square;
    return NameOfOption(data, WaveFunction, (isSquare ? " Wave on " : " on ") + attributeName);
}

bool EffectsClass_WaveFunction::ComputeElement(Data& data, const ElementStep& step) const {
    const EffectParameters& parameters = data.parameters;
    // The sine takes degrees, but the other shapes count a cycle from 0 to 1: phase 90 is moment
    // 0.25.
    const double moment = step.phase / 360;
    double place = 0;
    switch (parameters[WaveFunction]) {
        case Sine:
            place = SineOfDegrees(step.phase);
            break;
        case Sawtooth:
            // With the default turning points the sawtooth sinks first, to the bottom at 0.25, and
            // reaches the top at 0.75. The sine starts upwards instead.
            place = Slope(moment);
            break;
        case VariableSlope: {
            // Slope needs the bottom to come before the top, whichever way round the two were
            // entered. The braces matter: with a list minmax returns copies, while its
            // two-argument form would return references to temporaries that are gone by the next
            // line.
            const auto [bottomAt, topAt] = std::minmax({parameters.AsFactor(SlopeMin), parameters.AsFactor(SlopeMax)});
            place = Slope(moment, bottomAt, topAt);
            break;
        }
        case Square:
            // There is nothing between the two levels. With a duty cycle of 0.3 the place is -1 up
            // to moment 0.3 and 1 after it, until the short low at the end of the cycle.
            place = IsSquareHigh(moment, parameters.AsFactor(DutyCycle)) ? 1 : -1;
            break;
        case RampUp:
            // Maps 0 to 1 onto -1 to 1, so a quarter of the way through the place is -0.5. The
            // ramp down is its mirror image, 0.5 at that moment.
            place = 2 * moment - 1;
            break;
        case RampDown:
            place = 1 - 2 * moment;
            break;
        case RandomLevel:
            // One level is drawn for a whole cycle. Later steps return before SetWithinSwing,
            // since a new draw at each of them would make the level jump all the time.
            if (!step.isFirstOfCycle) return true;
            // Levels are in percent, and 50 is the centre: 0 becomes -1, 75 becomes 0.5 and 100
            // becomes 1.
            place = RandomRealBetween(parameters.InUnits(RandomLevelMin), parameters.InUnits(RandomLevelMax)) / 50 - 1;
            break;
        case Steady:
            // The place stays 0, which holds the centre of the swing.
            break;
        default:
            return false;
    }
    SetWithinSwing(data, step, place);
    return true;
}
