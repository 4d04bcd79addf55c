/*
 * Lights a block of elements that travels along each group, or opens and closes the group like a
 * blind. ComputeElement works out from the phase where the block or edge is, and puts the element
 * at the top or bottom of the swing. Bounce and blind go out in odd cycles and come back in even
 * ones; with mirror on, every second group runs them the other way.
 */
#include "effects/types/BuiltInTypes.h"
#include "effects/types/CommonParameters.h"
#include "effects/types/Swing.h"

using namespace Fx;

EffectsClass_LinearFunction::EffectsClass_LinearFunction() {
    const auto function = [](const char* name, Id option) {
        return EffectPreset{name, EffectPreset::Functions, {{LinearFunction, option}, {Apply, HardValue}}};
    };
    // clang-format off
    AddParameters({
        OptionParameter(LinearFunction, "Function",
                        {{BlockWrap, "Square Wave Wrap"}, {BlockBounce, "Square Wave Bounce"},
                         {BlockMove, "Square Wave Move"}, {VenetianBlind, "Venetian Blind"}}),
        NumericParameter(LinearBlockSize, "Block Size", 1000, InSteps(1000, 1000000),
                         When(LinearFunction, {BlockMove, BlockWrap, BlockBounce})),
    });
    // clang-format on
    pages = {MainPage("Linear FX MAIN"), {"Linear FX", {{1, LinearFunction}, {2, LinearBlockSize}}}};
    presets = {function("Square Wave Wrap", BlockWrap), function("Square Wave Bounce", BlockBounce),
               function("Venetian Blind", VenetianBlind)};
    addCommonEffectParameters("Linear", true);
}

void EffectsClass_LinearFunction::PrepareCycle(Data& data) const {
    constexpr double secondsAnElement = 0.25;
    // A longer group gets more time, so the pace from element to element stays the same: 8
    // elements make 2 seconds.
    data.basePeriod = data.elementsPerGroup * secondsAnElement;
}

bool EffectsClass_LinearFunction::ComputeElement(Data& data, const ElementStep& step) const {
    const int row = data.elementsPerGroup;
    const int block = data.parameters[LinearBlockSize] / 1000;
    const int own = step.index % row;
    const bool isMirrored = data.mirror && step.index / row % 2 == 1;
    const bool isWayBack = data.cycleCount % 2 == 0;  // the first cycle is number 1
    const bool isReversed = isWayBack != isMirrored;
    const auto along = [&](int places) { return static_cast<int>(step.phase / 360 * places); };
    // For a bounce with 8 elements and a block of 2, the start goes from 0 to 5 on the way out and
    // from 6 to 1 on the way back, so neither end shows twice.
    const auto backAndForth = [&](int places) { return isReversed ? row - along(places) - block : along(places); };
    const auto covers = [&](int start, int place) { return start <= place && place < start + block; };
    bool isOn = false;
    switch (data.parameters[LinearFunction]) {
        case BlockMove:
            isOn = covers(along(row - block + 1), own);
            break;
        case BlockWrap:
            // A block of 2 that starts at 7 in a row of 8 covers places 7 and 8; element 0 also
            // counts as place 8, so it is on too.
            isOn = covers(along(row), own) || covers(along(row), own + row);
            break;
        case BlockBounce:
            isOn = covers(backAndForth(row - block), own);
            break;
        case VenetianBlind: {
            // With 8 elements and a block of 1, the edge runs from 0 to 8 and back from 7 to -1,
            // which takes the row from all on to all off and back.
            const int edge = backAndForth(row - block + 2);
            isOn = isMirrored ? own <= edge : own >= edge;
            break;
        }
        default:
            return false;
    }
    SetWithinSwing(data, step, isOn ? 1 : -1);
    return true;
}
