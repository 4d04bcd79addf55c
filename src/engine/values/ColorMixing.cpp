/*
 * Works on colours whose components carry their model as a tag in the upper bits, and on wheels
 * whose values count slots in thousands. Colours are changed by way of RGB: the tag is read, the
 * levels are computed without it and the tag is put back. Wheel values are carried over by what a
 * slot holds, through MapSlot, MapWheelValue and FindSlot, which falls back on the most similar
 * entry of the library. For fixtures with extra emitters, ColorTemperatureMix blends a colour with
 * a white from the tables. The library and the show settings are read as shared state.
 */
#include "values/ColorMixing.h"

#include <algorithm>
#include <span>

#include "core/Level.h"
#include "core/LogFileClass.h"
#include "core/NumberText.h"
#include "library/LibraryFileClass.h"
#include "records/ShowSettings.h"
#include "values/BufferValue.h"

namespace {
// Slots count from 1 and the last three digits are the way past a slot, so 3500 is slot 3 and a
// half.
constexpr std::int32_t firstSlot = 1000;

// An untagged component gives the model number 0; callers that want a default must test for it
// first.
ColorModel ModelOf(std::int32_t component) { return static_cast<ColorModel>(component & colorModelMask); }

ColorModel DefaultModel() {
    return showSettings == nullptr ? ColorModel::Cmy : static_cast<ColorModel>(showSettings->defaultColourModel);
}

// --- Wheels ---

/// A colour or gobo of the library; the last three digits of its handle say how far the wheel is past it.
bool IsSlotReference(std::int32_t value) {
    const HandleKind kind = Handle(static_cast<std::uint32_t>(value)).kind();
    return kind == HandleKind::LibraryColour || kind == HandleKind::LibraryGobo;
}

// Ranks two entries, with 0 for nothing in common, which includes different kinds and entries that
// the library lacks. The library must be loaded; FindSlot makes sure of it.
int Similarity(std::uint32_t a, std::uint32_t b) {
    if (Handle(a).kind() != Handle(b).kind()) return 0;
    if (const LibraryColorEntry* const color = fixtureLibrary->FindColorEntry(a)) {
        const LibraryColorEntry* const other = fixtureLibrary->FindColorEntry(b);
        return other == nullptr ? 0 : LibraryColorSimilarity(*color, *other);
    }
    const LibraryGoboEntry* const gobo = fixtureLibrary->FindGoboEntry(a);
    const LibraryGoboEntry* const other = fixtureLibrary->FindGoboEntry(b);
    return gobo == nullptr || other == nullptr ? 0 : LibraryGoboSimilarity(*gobo, *other);
}

/// What a wheel holds in the slot of a value; 0 when there is no such slot.
std::int32_t EntryAt(const AttributeClass& attribute, std::int32_t value) {
    const LibraryTypeAttribute* const wheel = attribute.GetLibraryDefinition();
    const std::int32_t slot = value / 1000;
    // The range test also turns away handles, whose thousandth part lies far beyond any wheel.
    const bool isThere =
        wheel != nullptr && wheel->mode == ValueMode::Wheel && slot >= 1 && slot <= std::ssize(wheel->modeIds);
    return isThere ? wheel->modeIds[static_cast<std::size_t>(slot - 1)] : 0;
}

/// The slot, in thousands, that holds the entry or what comes closest to it; the first when nothing does.
std::int32_t FindSlot(const std::vector<std::int32_t>& wheel, std::uint32_t entry) {
    // The loop runs just for an entry that the library knows; otherwise the first slot is the
    // answer. This also keeps Similarity from being called without a library.
    const bool isKnown = fixtureLibrary != nullptr && (fixtureLibrary->FindColorEntry(entry) != nullptr ||
                                                       fixtureLibrary->FindGoboEntry(entry) != nullptr);
    std::int32_t best = firstSlot;
    int bestSimilarity = 0;
    for (std::size_t i = 0; isKnown && i < wheel.size(); ++i) {
        const std::int32_t slot = static_cast<std::int32_t>(i + 1) * 1000;
        const auto held = static_cast<std::uint32_t>(wheel[i]);
        // The same entry wins at once, even over a similar one found earlier.
        if (held == entry) return slot;
        const int similarity = Similarity(entry, held);
        // With equal similarity the earlier slot stays, and a similarity of 0 can't replace the
        // first slot.
        if (similarity <= bestSimilarity) continue;
        bestSimilarity = similarity;
        best = slot;
    }
    return best;
}

// --- Colour temperature ---

struct WhitePoint {
    int kelvin;
    // Red, green, blue, amber and white, in this order, from 0 to 65535. ColorTemperatureMix turns
    // them into levels.
    EmitterLevels levels;
};

// This table and those below must rise in kelvin, as they are searched by halving. An emitter that
// the kind lacks stays at 0.
constexpr WhitePoint threeEmitters[] = {{2800, {62258, 36044, 9830, 0, 0}},
                                        {3200, {62258, 65535, 30801, 0, 0}},
                                        {5600, {49806, 65535, 50461, 0, 0}},
                                        {6000, {49151, 65535, 53738, 0, 0}},
                                        {9000, {49151, 65535, 65535, 0, 0}}};
constexpr WhitePoint withAmber[] = {{2800, {65535, 9830, 8510, 65535, 0}},
                                    {4000, {65535, 65535, 38010, 65535, 0}},
                                    {5600, {47840, 65535, 65535, 65535, 0}},
                                    {6000, {42597, 65535, 65535, 65535, 0}},
                                    {9000, {40000, 65535, 39321, 65535, 0}}};
constexpr WhitePoint withWhite[] = {{2800, {62913, 22937, 655, 0, 37354}},
                                    {3200, {58981, 22937, 655, 0, 37354}},
                                    {5600, {32767, 34774, 22282, 0, 65535}},
                                    {6000, {32767, 38665, 22937, 0, 65535}},
                                    {9000, {65535, 55049, 49806, 0, 65535}}};
constexpr WhitePoint ofKind5[] = {{3000, {62258, 35388, 0, 0, 52428}},
                                  {4000, {65535, 45219, 32112, 0, 57670}},
                                  {5600, {65535, 51117, 53083, 0, 64879}},
                                  {9000, {65535, 55061, 65535, 0, 65535}}};
constexpr WhitePoint withBoth[] = {{2800, {42598, 65535, 6554, 65535, 20971}},
                                   {3200, {41942, 65535, 15073, 65535, 65535}},
                                   {6000, {4587, 65535, 61603, 39976, 65535}},
                                   {9000, {2621, 65535, 65535, 12452, 65535}}};

std::span<const WhitePoint> WhitePointsOf(int emitterKind) {
    switch (emitterKind) {
        case 0:
            return threeEmitters;
        case 1:
            return withAmber;
        case 2:
        case 3:
            return withWhite;
        case 5:
            return ofKind5;
        // Also takes kind 4 and any number not listed above.
        default:
            return withBoth;
    }
}
}  // namespace

bool IsValidColorComponent(std::int32_t value) {
    constexpr std::int32_t lastModel = static_cast<std::int32_t>(ColorModel::HsvLongWay);
    // Numbers from 0x1000000 on carry a handle kind in their top byte, so they are references and
    // no levels.
    return value >= 0 && value < 0x1000000 && (value & colorModelMask) <= lastModel &&
           WithoutColorModel(value) <= fullLevel;
}

std::int32_t ColorModelToLibraryValue(std::int32_t component) {
    constexpr std::int32_t firstMode = 0x7D000000 + 80000;
    const std::int32_t tag = (component & colorModelMask) >> 20;
    // Tag 3 gives 83000 in the low part. Tags outside 2 to 6, and none at all, give the first
    // mode.
    return firstMode + 1000 * (tag >= 2 && tag <= 6 ? tag : 1);
}

QRgb ToRgb(ColorTriple components) {
    const ColorTriple rgb = ConvertColorModel(ModelOf(components.a), ColorModel::Rgb, components);
    // The clamp holds levels outside the range within a byte; 50000 gives 127.
    const auto byte = [](int level) { return std::clamp(WithoutColorModel(level) * 255 / 100000, 0, 255); };
    return qRgb(byte(rgb.a), byte(rgb.b), byte(rgb.c));
}

ColorAttributes GetColorAttributes(const FixtureClass& fixture) {
    // The three ids follow one another. A fixture may lack some of them, so the result has to be
    // tested before its pointers are used.
    return {fixture.GetAttribute(firstColorId), fixture.GetAttribute(firstColorId + 1),
            fixture.GetAttribute(lastColorId)};
}

// Brings a value into the range of the attribute's own wheel. A slot that exists is kept; a
// library handle is looked up; anything else is replaced by the default when that names a colour
// or gobo.
std::int32_t MapWheelValue(const AttributeClass& attribute, std::int32_t value) {
    const auto mode = static_cast<ValueMode>(attribute.valueMode);
    // A switch can't resolve a reference, so it takes the first position.
    if (mode == ValueMode::Switch) return IsValueReference(value) ? firstSlot : value;
    if (mode != ValueMode::Wheel) return value;

    const LibraryTypeAttribute* const wheel = attribute.GetLibraryDefinition();
    const auto slotCount = wheel == nullptr ? 0 : static_cast<std::int32_t>(wheel->modeIds.size());
    if (value / 1000 >= 1 && value / 1000 <= slotCount) return value;
    std::int32_t reference = value;
    if (!IsSlotReference(value) || wheel == nullptr) {
        reference = attribute.defaultValue;
        if (!IsSlotReference(reference)) {
            const auto isMode = [](std::int32_t v) { return v >> 24 == static_cast<int>(HandleKind::LibraryMode); };
            const bool isPicture = attribute.family == colorFamily || attribute.family == goboFamily;
            // A default that is a library mode replaces the value on colour and gobo wheels,
            // unless the value is a mode itself.
            return isMode(reference) && isPicture && !isMode(value) ? reference : value;
        }
    }
    // The digits are taken from the low 24 bits, because the kind in the top byte would shift
    // them. A low part of 12345 splits into the entry 12000 and the fraction 345; found in slot 3,
    // it becomes 3345.
    const std::int32_t fraction = (value & 0xFFFFFF) % 1000;
    const std::int32_t entry = reference - (reference & 0xFFFFFF) % 1000;
    if (wheel == nullptr) return firstSlot + fraction;
    return FindSlot(wheel->modeIds, static_cast<std::uint32_t>(entry)) + fraction;
}

// Carries a slot from one wheel to another by its content. The number stays when both wheels hold
// the same entry there, or when the first holds no colour or gobo.
std::int32_t MapSlot(const AttributeClass& from, const AttributeClass& to, std::int32_t value) {
    const std::int32_t entry = EntryAt(from, value);
    return IsSlotReference(entry) && EntryAt(to, value) != entry ? MapWheelValue(to, entry) : value;
}

std::optional<std::int32_t> ComponentFromRgb(const AttributeClass& attribute, Handle buffer, ColorTriple rgb) {
    // Unsigned, so an id below the first colour wraps to a huge number and one comparison covers
    // both sides.
    const std::uint32_t component = attribute.GetAttributeId() - firstColorId;
    if (component > lastColorId - firstColorId) return {};
    if (attribute.fixture == nullptr) {
        engineLog.Write("can't find fixture" + SourcePlace(), LogCode::CriticalSoftware);
        return {};
    }
    const ColorAttributes colors = GetColorAttributes(*attribute.fixture);
    if (!colors) {
        engineLog.Write("can't find color attributes" + SourcePlace(), LogCode::CriticalSoftware);
        return {};
    }
    const auto modelOf = [&](const AttributeClass& own) {
        const std::int32_t value = ValueInBuffer(own, buffer);
        // An untagged value takes the model of the show settings.
        return (value & colorModelMask) == 0 ? DefaultModel() : ModelOf(value);
    };
    ColorModel model = modelOf(attribute);
    const int level = WithoutColorModel(std::array{rgb.a, rgb.b, rgb.c}[component]);
    // In RGB and CMY each component stands for itself, so the attribute's own tag is enough. Red
    // at 30000 becomes 30000 or, as cyan, 70000.
    if (model == ColorModel::Rgb) return level | static_cast<int>(model);
    if (model == ColorModel::Cmy) return (fullLevel - level) | static_cast<int>(model);
    // The components of other models mean nothing alone: all follow the first.
    model = modelOf(*colors.a);
    const ColorTriple colour = ConvertColorModel(ColorModel::Rgb, model, rgb);
    return std::array{colour.a, colour.b, colour.c}[component] | static_cast<int>(model);
}

// Lays the colour of the mix buffer over the live one, as strongly as alpha says, and returns it
// in the live colour's model. Nothing is written to the attributes.
std::optional<ColorTriple> MixAlpha(const FixtureClass& fixture) {
    const ColorAttributes colors = GetColorAttributes(fixture);
    const AttributeClass* const alpha = fixture.GetAttribute(alphaId);
    if (!colors || alpha == nullptr) return {};
    const std::array parts = {colors.a, colors.b, colors.c};
    const FadeClass* const alphaFade = FindBlindFade(*alpha, colorMixBuffer);
    std::array<const FadeClass*, 3> mixFades{};
    std::ranges::transform(parts, mixFades.begin(),
                           [](const auto* part) { return FindBlindFade(*part, colorMixBuffer); });
    // Alpha and all three colours need a fade in the mix buffer; a colour with a part missing is
    // not mixed.
    if (alphaFade == nullptr || std::ranges::find(mixFades, nullptr) != mixFades.end()) return {};

    const auto percent = [](std::int32_t value) { return std::clamp(WithoutColorModel(value) / 1000.0, 0.0, 100.0); };
    const double amount = percent(alphaFade->currentValue) / 100;
    const auto mix = [&](std::int32_t present, const FadeClass& fade) {
        const double from = percent(present);
        // From 20 percent towards 60 with alpha at 25 gives 30 percent, so 30000. The mix buffer's
        // values are taken as RGB levels.
        return std::clamp(Saturate((from + amount * (percent(fade.currentValue) - from)) * 1000), 0, fullLevel);
    };
    const ColorModel model = ModelOf(colors.a->liveValue);
    const ColorTriple live = {colors.a->liveValue, colors.b->liveValue, colors.c->liveValue};
    // The live colour goes to RGB before the mix and back after it, since a blend of hues would
    // pass through other colours.
    const ColorTriple rgb = ConvertColorModel(model, ColorModel::Rgb, live);
    const ColorTriple mixed = {mix(rgb.a, *mixFades[0]), mix(rgb.b, *mixFades[1]), mix(rgb.c, *mixFades[2])};
    const ColorTriple result = ConvertColorModel(ColorModel::Rgb, model, mixed);
    const int tag = static_cast<int>(model);
    return ColorTriple{result.a | tag, result.b | tag, result.c | tag};
}

void ForceColorMixMode(AttributeClass& attribute, ColorModel model, Handle buffer, Handle source) {
    if (attribute.GetAttributeId() != colorModelId) {
        engineLog.Write("can't force color mix mode" + SourcePlace(), LogCode::CriticalSoftware);
        return;
    }
    FadeClass* fade = attribute.FindFade(buffer, source);
    // The manual fade is the second choice; when there is none either, nothing is created.
    if (fade == nullptr) fade = attribute.FindFade(buffer, manualSource);
    if (fade == nullptr) return;
    fade->currentValue = ColorModelToLibraryValue(static_cast<std::int32_t>(model));
    // The end is set along with the present value, or a movement under way would lead back to the
    // former mode.
    fade->movement.endValue = fade->currentValue;
}

// Interpolates between the two entries around the temperature. Below the table the first entry
// answers, above it there is no result.
std::optional<EmitterLevels> ColorTemperatureLevels(int emitterKind, int kelvin) {
    const auto points = WhitePointsOf(emitterKind);
    const auto next = std::ranges::lower_bound(points, kelvin, {}, &WhitePoint::kelvin);
    if (next == points.end()) return {};
    // Leaves before the step back to the previous entry, which the first one doesn't have.
    if (next == points.begin() || next->kelvin == kelvin) return next->levels;
    const WhitePoint& before = *(next - 1);
    const double way = double(kelvin - before.kelvin) / (next->kelvin - before.kelvin);
    EmitterLevels levels{};
    for (std::size_t i = 0; i < levels.size(); ++i) {
        // Kind 0 at 3000 kelvin lies halfway between 2800 and 3200, so green is 36044 + 14745 =
        // 50789.
        levels[i] = before.levels[i] + static_cast<int>(way * (next->levels[i] - before.levels[i]));
    }
    return levels;
}

EmitterLevels ColorTemperatureMix(int emitterKind, int kelvin, ColorTriple rgb) {
    constexpr int most = 65535;
    // Above the hottest entry its levels are used.
    const EmitterLevels white =
        ColorTemperatureLevels(emitterKind, kelvin).value_or(WhitePointsOf(emitterKind).back().levels);
    const auto [least, greatest] = std::minmax({rgb.a, rgb.b, rgb.c});
    // Black counts as saturated: that avoids a division by zero and leaves red, green and blue at
    // 0.
    const double saturation = greatest > 0 ? double(greatest - least) / greatest : 1;
    // The paler the colour, the more the emitter follows the white of the table; a fully saturated
    // colour keeps its own component.
    const auto tint = [&](int level, int component) {
        return Saturate((1 - saturation) * level * fullLevel / most + saturation * component);
    };
    const auto add = [&](int level, int share) {
        // Widened to 64 bits, as 65535 times a full level is more than 32 bits can hold.
        return ScaleByLevel(static_cast<int>(std::int64_t(level) * fullLevel / most), share);
    };
    // Amber follows what red and green have in common, white what all three share. A colour of
    // 80000, 50000 and 20000 scales amber by 50000 and white by 20000.
    return {tint(white[0], rgb.a), tint(white[1], rgb.b), tint(white[2], rgb.c), add(white[3], std::min(rgb.a, rgb.b)),
            add(white[4], least)};
}
