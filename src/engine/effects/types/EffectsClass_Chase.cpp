/*
 * Plays the recorded values of a chase's cues or looks on the fixtures. The order and the count of
 * items come from the ChaseOrder kept in the running effect's data, and an element's phase picks
 * an item from it. For the attributes that the item has, FindValue works out the target from the
 * value underneath and the size, and FindTimes the fade and delay. Values are set at the first
 * step of a cycle and left to fade from there.
 */
#include <cmath>

#include "core/Level.h"
#include "core/NumberText.h"
#include "effects/EffectHostServices.h"
#include "effects/types/BuiltInTypes.h"
#include "effects/types/CommonParameters.h"
#include "playback/cues/CueClass.h"
#include "values/ColorMixing.h"

using namespace Fx;

namespace {
// Empty for a null attribute, for one that the item doesn't hold, for a value left to a later cue
// and for a reference that can't be resolved, so callers need a single test.
std::optional<std::int32_t> FindRecorded(const RunItemWithAttributesClass& item, const AttributeClass* attribute) {
    const int row = attribute == nullptr ? -1 : item.values.FindInRanges(attribute->handle.value());
    if (row < 0) return {};
    const auto recorded = static_cast<std::int32_t>(item.values.GetPayload(row)[0]);
    if (recorded == valueOfLaterCue) return {};
    const ResolvedValue resolved = attribute->ResolveValueReference(recorded);
    return resolved.isResolved ? std::optional(resolved.value) : std::nullopt;
}

/// A component of the item's colour in the model of the value underneath, without the tag. Nothing when that takes
/// components which the item lacks.
std::optional<std::int32_t> ComponentInModel(const RunItemWithAttributesClass& item, const AttributeClass& attribute,
                                             std::int32_t value, std::int32_t base) {
    const auto modelOf = [](std::int32_t tagged) {
        return (tagged & colorModelMask) == 0 ? ColorModel::Cmy : static_cast<ColorModel>(tagged & colorModelMask);
    };
    const ColorModel from = modelOf(value);
    const ColorModel to = modelOf(base);
    if (from == to) return WithoutColorModel(value);
    // CMY and RGB are each other's complement, so one component is enough here: 30000 becomes
    // fullLevel - 30000. Other pairs of models mix the components, and need all three from the
    // item.
    if (std::max(from, to) == ColorModel::Rgb) return fullLevel - WithoutColorModel(value);
    const ColorAttributes colors = GetColorAttributes(*attribute.fixture);
    const auto a = FindRecorded(item, colors.a), b = FindRecorded(item, colors.b), c = FindRecorded(item, colors.c);
    if (!a || !b || !c) return {};
    const ColorTriple colour = ConvertColorModel(from, to, {*a, *b, *c});
    return WithoutColorModel(&attribute == colors.a ? colour.a : &attribute == colors.b ? colour.b : colour.c);
}

/// What the item has for an attribute, as far from the value underneath as the size says.
std::optional<std::int32_t> FindValue(const RunItemWithAttributesClass& item, const AttributeClass& attribute,
                                      std::int32_t base, double size) {
    // A size of 0.5 between 20000 and 80000 gives 50000, and a size of 1 gives the recorded value
    // itself.
    const auto between = [size](std::int32_t from, std::int32_t to) { return Saturate(std::lerp(from, to, size)); };
    const auto value = FindRecorded(item, &attribute);
    // When either side is a reference there is no number to blend, so the recorded value is passed
    // on whatever the size.
    if (!value || IsReference(*value) || IsReference(base)) return value;
    if (!IsColorComponent(attribute.GetAttributeIndex())) return between(base, *value);
    const auto component = ComponentInModel(item, attribute, *value, base);
    if (!component) return {};
    // The tag is made of bits within the value and would spoil the arithmetic, so the blend runs
    // without it and base's tag is put back last.
    return between(WithoutColorModel(base), *component) | (base & colorModelMask);
}

ValueTimes FindTimes(const RunningEffectsDataClass& data, Handle item, const AttributeClass& attribute,
                     bool isFalling) {
    const std::int32_t style = data.parameters[XfadeStyle];
    const double share = style == SnapInZero ? 0 : style == XfadeScale ? data.parameters.AsFactor(XfadeScale) : 1;
    // A timed chase fades over its own cycle, so recorded times and delays don't count: a
    // cyclePeriod of 2 seconds with a share of 0.5 gives 1000 ms.
    if (data.IsTimed()) return {Saturate(data.cyclePeriod * 1000 * share)};
    AttributeTiming timing{.time = GetItemFadeTime(item)};
    if (const CueClass* const cue = cuePool->Find(item)) {
        timing = cue->GetAttributeTiming(attribute, cue->GetPartId(attribute.handle), isFalling);
    }
    // Time and delay shrink alike as the speed grows, whichever its sign: a share of 0.5 at speed
    // 2 turns 4000 ms into 1000.
    const double scale = share / std::abs(data.speed);
    return {Saturate(timing.time * scale), Saturate(timing.delay * scale)};
}
}  // namespace

EffectsClass_Chase::EffectsClass_Chase() {
    AddParameters(SomeCommonParameters({Offset, OffsetStart, OffsetMin, OffsetMax}));
    // clang-format off
    AddParameters({
        OptionParameter(XfadeStyle, "Xfade Style",
                        {{RecordedTime, "Recorded Time"}, {SnapInZero, "Snap in Zero"}, {XfadeScale, "Scaled Time"}}),
        NumericParameter(XfadeScale, "Xfade Scale", 50000, InSteps(0, 10000000, "%"), When(XfadeStyle, {XfadeScale})),
        NumericParameter(Span, "Span", 0, InSteps(0, 360000, "deg"), When(Offset, {Span})),
        NumericParameter(Fan, "Fan", 360000, InSteps(0, 3600000, "deg"), When(Offset, {Fan})),
    });
    pages.push_back({"Chase Offset", {{1, Offset}, {2, Span, OffsetStart}, {2, Fan, OffsetStart},
                                      {2, OffsetMax, OffsetMin}, {3, XfadeStyle}, {4, XfadeScale}}});
    // clang-format on
    pages.push_back(DurationPage());
    presets = {{"Cue List Chase", EffectPreset::Always, {{Source, FromCueList}}},
               {"Look Page Chase", EffectPreset::Always, {{Source, FromLookPage}}}};
}

bool EffectsClass_Chase::ComputeElement(Data& data, const ElementStep& step) const {
    const ChaseOrder& chase = data.GetInstance<ChaseOrder>();
    if (chase.order.empty()) return false;
    if (!step.isFirstOfCycle) return true;
    if (IsHalted(data)) return false;
    constexpr double rounding = 1e-9;
    // With 4 items, a phase of 90 degrees means one item ahead. The rounding keeps a product of
    // 0.9999999999 from falling back to 0, and the limit keeps a phase of 360 from pointing past
    // the last item.
    const int ahead = std::min(static_cast<int>(step.phase / 360 * chase.count + rounding), chase.count - 1);
    const RunItemWithAttributesClass* const item = FindRunItem(chase.ItemAt(static_cast<std::size_t>(ahead)));
    const FixtureClass* const fixture = fixturePool->GetFixture(step.fixture);
    if (item == nullptr || fixture == nullptr) return true;
    for (AttributeClass* attribute : fixture->attributes) {
        if (item->values.FindInRanges(attribute->handle.value()) < 0) continue;
        const ElementValue element(data, attribute);
        const auto value = element ? FindValue(*item, *attribute, element.GetBaseValue(), step.size) : std::nullopt;
        if (!value) continue;
        // Only intensity can count as falling, and it is judged against its live value, not
        // against the one underneath.
        const bool isFalling = attribute->IsIntensity() && *value < attribute->liveValue;
        const ValueTimes times = FindTimes(data, item->handle, *attribute, isFalling);
        element.Set(*value, times.fadeMs, times.delayMs);
    }
    return true;
}
