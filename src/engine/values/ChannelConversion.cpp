/*
 * Turns the attribute values of a fixture into the byte that one DMX channel sends. ChannelDmxByte
 * picks the first row whose conditions hold and hands it to ComputeChannelByte, which reads the
 * driving attribute and sends its value down one path: a curve, a colour mix, an emitter mix, a
 * turned axis, an angled blade or a colour changer. Values are read through a Conversion, so the
 * paths work alike for the live buffer and a blind one. An empty optional means that there is
 * nothing to send; it travels up to ChannelDmxByte, which then keeps the byte before.
 */
#include "values/ChannelConversion.h"

#include <algorithm>
#include <cmath>

#include "core/Level.h"
#include "core/LogFileClass.h"
#include "core/NumberText.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"

namespace {
constexpr double pi = 3.1415927;

/// Values are kept in whole thousandths. What rounding down took from a byte is added again here, or a byte that came
/// in as DMX would go out one lower. However steep the curve, at most half a step is added.
constexpr double mostCutOff = 0.5;
constexpr double inexact = 0.0001;  // of the computing itself
// Takes the slope of the curve, since a lost thousandth costs that much DMX. A byte of 128 is kept
// as 50196; times 0.00255 that is 127.9998, and the added 0.00265 lifts it back over 128.
double CutOff(double dmxPerThousandth) { return std::min(std::abs(dmxPerThousandth) + inexact, mostCutOff); }
constexpr double byteOfLevel = 255.0 / fullLevel;

// Clamped before the cast, which would otherwise wrap: 256 would be sent as 0.
std::uint8_t ToByte(double value) { return static_cast<std::uint8_t>(std::clamp(Saturate(value), 0, 255)); }
int ToWord(double value) { return std::clamp(Saturate(value), 0, 65535); }

/// A row, the fixture that it is asked for, and the buffer whose values count.
struct Conversion {
    // Both are borrowed, so a Conversion must not outlive the call that builds it.
    const LibraryChannel& row;
    const FixtureClass& fixture;
    Handle buffer;

    // The row holds positions in the fixture's attribute list, which saves a search by id. The
    // result can be null, and callers test it.
    AttributeClass* AttributeOf(int number) const {
        return fixture.AttributeAt(row.places[static_cast<std::size_t>(number)]);
    }
    std::int32_t ValueOf(const AttributeClass& attribute) const {
        // The live buffer has its value in the attribute itself; in other buffers it sits in a
        // fade, and an attribute without one counts as 0.
        if (buffer == liveBuffer) return attribute.sentValue;
        const FadeClass* const fade = FindBlindFade(attribute, buffer);
        return fade == nullptr ? 0 : fade->currentValue;
    }
    // Takes the first attribute as the intensity, so the list must not be empty and its order
    // matters.
    std::int32_t Intensity() const { return ValueOf(*fixture.attributes.front()); }
    /// A number that the row holds.
    double Setting(std::size_t index) const { return row.values[index] / 1000.0; }
    // Whole division keeps the sign, which AngledPositionByte uses: -2000 gives -2.
    int Choice(std::size_t index) const { return row.values[index] / 1000; }
    // What an index of the values means depends on the kind of row. Index 4 tells the halves apart
    // in a ColorMix row, but is a factor of the offset in an AngledPosition row.
    bool IsFineByte() const { return Choice(4) == 1; }
    ColorTriple ToModel(ColorModel model, const ColorAttributes& colors) const;
};

/// The colour of a fixture in plain levels of another model.
ColorTriple Conversion::ToModel(ColorModel model, const ColorAttributes& colors) const {
    // A parked value can be any number.
    const auto component = [this](const AttributeClass* attribute) {
        return std::clamp(ValueOf(*attribute), 0, 0xFFFFFF);
    };
    const ColorTriple values = {component(colors.a), component(colors.b), component(colors.c)};
    // The tag of the first component speaks for all three; an untagged colour counts as CMY.
    const int tag = values.a & colorModelMask;
    const ColorModel own = tag == 0 ? ColorModel::Cmy : static_cast<ColorModel>(tag);
    // The two models are complements, so a subtraction replaces the full conversion: red at 30000
    // is cyan at 70000.
    if (own == ColorModel::Rgb && model == ColorModel::Cmy) {  // most lamps most of the time
        return {fullLevel - WithoutColorModel(values.a), fullLevel - WithoutColorModel(values.b),
                fullLevel - WithoutColorModel(values.c)};
    }
    const ColorTriple converted = ConvertColorModel(own, model, values);
    return {WithoutColorModel(converted.a), WithoutColorModel(converted.b), WithoutColorModel(converted.c)};
}

int Component(const ColorTriple& colour, int number) {
    return number == 0 ? colour.a : number == 1 ? colour.b : colour.c;
}

// --- Position ---

/// Swaps and inverts pan and tilt as the patch says.
std::optional<double> TurnAxis(const Conversion& conversion, const AttributeClass* axis, double value) {
    const FixtureClass& fixture = conversion.fixture;
    std::uint32_t id = axis->GetAttributeId();
    if ((fixture.panTiltFlags & FixtureData::swapPanTilt) != 0) {
        // With swapped axes the value is read anew from the other attribute, in the same buffer. A
        // fixture without that attribute gets no byte.
        id = id == panId ? tiltId : panId;
        axis = fixture.GetAttribute(id);
        if (axis == nullptr) return {};
        value = conversion.ValueOf(*axis);
    }
    // After a swap the id names the attribute that gives the value, so a pan channel that carries
    // tilt follows invertTilt.
    const std::uint32_t flag = id == panId ? FixtureData::invertPan : FixtureData::invertTilt;
    // The two sources of inversion are joined by "or": when both are set, the axis is still turned
    // once and they don't cancel out.
    const bool isInverted =
        (fixture.panTiltFlags & flag) != 0 ||
        (axis->options != nullptr && (axis->options->flags & AttributeOptionRecord::isInverted) != 0);
    return isInverted ? -value : value;
}

/// The channels at the two ends of a blade share its position; its angle moves them apart.
std::optional<std::uint8_t> AngledPositionByte(const Conversion& conversion, double position) {
    // The size of the number picks one of the first four places of the row, its sign the
    // direction: -2 means the second place, reversed.
    int angleNumber = conversion.Choice(1);
    bool isReversed = angleNumber < 0;
    angleNumber = std::abs(angleNumber);
    if (angleNumber < 1 || angleNumber > 4) return {};
    const AttributeClass* const angleAttribute = conversion.AttributeOf(angleNumber - 1);
    if (angleAttribute == nullptr) return {};
    double angle = conversion.ValueOf(*angleAttribute) / 1000.0;
    // The tangent has no bound towards 90 degrees and changes its sign beyond.
    if (angle <= -90 || angle >= 90) return {};
    // Folding the sign of the angle into the direction lets a reversed row and a negative angle
    // cancel each other.
    if (angle < 0) {
        angle = -angle;
        isReversed = !isReversed;
    }
    const double a = conversion.Setting(2);
    const double b = conversion.Setting(3);
    const double c = conversion.Setting(4);
    // The blade travels from (fromPosition, fromDmx) to (toPosition, toDmx), all in percent.
    const double fromDmx = a > 0 ? a : 0;
    // The sign of a setting tells which axis it lies on. A positive a is the DMX at position 0, a
    // negative one the position where DMX is still 0; b does the same for the far end. The two
    // positions must differ, as their distance is a divisor below.
    const double fromPosition = a > 0 ? 0 : -a;
    const double toPosition = b > 0 ? b : 100;
    const double toDmx = b > 0 ? 100 : -b;
    const double base = fromDmx + (position - fromPosition) * (toDmx - fromDmx) / (toPosition - fromPosition);
    // Half of the DMX that a full travel of 100 percent would cover at the far end's scale: 50 for
    // b = 100, 100 for b = 50, 40 for b = -80.
    const double reach = b > 0 ? 100 / (2 * b / 100) : -b / (2 * 100 / 100);
    const double offset = std::tan(angle * pi / 180) * reach * c;
    // With a = 0, b = 100, c = 1, position 50 and an angle of 45 degrees, the offset is about 50,
    // so one end goes to 100 percent and the reversed one to 0.
    const double percent = isReversed ? base - offset : base + offset;
    // The sixth value is optional, so the size is tested before it is read.
    const bool isFine = conversion.row.values.size() >= 6 && conversion.row.values[5] != 0;
    // The cast keeps the low eight bits: 50 percent is the word 32767, whose fine byte is 255.
    if (isFine) return static_cast<std::uint8_t>(ToWord(percent * 65535 / 100));
    return ToByte(percent * 255 / 100);
}

// --- Curves ---

struct CurvePlace {
    double dmx;
    // DMX steps for one thousandth of the value. It stays 0 beyond the ends of a curve, where a
    // lost fraction changes nothing.
    double slope = 0;
};

// Needs at least one point, and the points in rising order of value. Values beyond the ends get
// the DMX of the nearest end.
CurvePlace MapCurve(std::span<const ChannelPoint> points, double value) {
    const ChannelPoint* before = &points.front();
    for (const ChannelPoint& point : points.subspan(1)) {
        // Past this test the value lies above the point before, so the divisor below is greater
        // than zero. Two points with the same value make a jump: that value gets the DMX of the
        // first, and what lies above it starts from the second.
        if (value <= before->value) return {before->dmx};
        if (value <= point.value) {
            const double slope = (point.dmx - before->dmx) / (point.value - before->value);
            return {before->dmx + (value - before->value) * slope, slope};
        }
        before = &point;
    }
    return {before->dmx};
}

/// The share of its byte that a row sends at the present intensity; none for rows that don't follow it.
std::optional<double> DimmedShare(const Conversion& conversion) {
    // Relies on the order of ChannelKind: the dimmed kinds must not be placed before DimmedByte.
    if (conversion.row.kind < ChannelKind::DimmedByte) return {};
    const double share = double(conversion.Intensity()) / fullLevel;
    switch (conversion.row.kind) {
        case ChannelKind::DimmedByte:
        case ChannelKind::DimmedCoarse:
        case ChannelKind::DimmedFine:
            return share;
        case ChannelKind::InverseDimmedByte:
        case ChannelKind::InverseDimmedCoarse:
        case ChannelKind::InverseDimmedFine:
            // A channel that closes as the light grows: at an intensity of 25000 it sends 0.75 of
            // its curve.
            return 1 - share;
        default:
            return {};
    }
}

std::uint8_t UpperByte(int word) { return static_cast<std::uint8_t>(word >> 8); }
std::uint8_t LowerByte(int word) { return static_cast<std::uint8_t>(word); }

// For a 16-bit row the points of the curve count in words, up to 65535, and the row's kind says
// which half is sent. Both halves come from the same computation, so they belong to one word.
std::uint8_t CurveByte(const Conversion& conversion, double value) {
    const CurvePlace place = MapCurve(conversion.row.points, value);
    const std::optional<double> share = DimmedShare(conversion);
    const double dmx = place.dmx * share.value_or(1);
    const double cutOff = CutOff(place.slope);
    // One step of a level is more than one step of a 16-bit channel.
    const int word = ToWord(dmx + (cutOff < mostCutOff ? cutOff : inexact));
    switch (HalfOf(conversion.row.kind)) {
        case WordHalf::Upper:
            return UpperByte(word);
        case WordHalf::Lower:
            return LowerByte(word);
        default:
            // A dimmed row multiplies two rounded values, so the intensity gets its lost
            // thousandth back as well. A full curve at an intensity of 50196 gives 127.9998 and is
            // lifted to 128.
            return ToByte(dmx + cutOff + (share ? byteOfLevel : 0));
    }
}

// --- Colour ---

std::optional<std::uint8_t> ColorMixByte(const Conversion& conversion) {
    const LibraryChannel& row = conversion.row;
    // A ColorMix row must hold the three colour attributes in places 1 to 3.
    const ColorAttributes colors = {conversion.AttributeOf(1), conversion.AttributeOf(2), conversion.AttributeOf(3)};
    if (!colors) return {};
    constexpr int hue = 5, saturation = 6, dimmedValue = 7;
    constexpr int fourth = 3;
    int component = 0;
    // A hue mode asks for one component of HSV; without it, drivers 0 to 2 ask for cyan, magenta
    // or yellow. The fourth driver has no component here.
    if (row.hueMode != 0) {
        const int number = row.hueMode == hue ? 0 : row.hueMode == saturation ? 1 : 2;
        component = Component(conversion.ToModel(ColorModel::Hsv, colors), number);
    } else if (row.driver != fourth) {
        component = Component(conversion.ToModel(ColorModel::Cmy, colors), row.driver);
    }
    const double from = conversion.Setting(2);
    const double to = conversion.Setting(3);
    const bool isEmpty = row.hueMode == 0 && row.driver == fourth;
    // Swapped ends turn a subtractive component into an additive one: from 255 to 0, cyan at 30000
    // gives 178.5, the light of the red emitter.
    double dmx = isEmpty ? 0 : from + (to - from) * component / fullLevel;

    const double intensity = conversion.Intensity() / 1000.0;
    const int dimming = conversion.Choice(1);
    if (row.hueMode == dimmedValue || (row.hueMode == 0 && dimming == 1)) {
        dmx = intensity / 100 * dmx;
    } else if (row.hueMode == 0 && dimming == 2) {
        // Dims towards 255, for channels that are dark when full: 55 at 25 percent intensity
        // becomes 205.
        dmx = 255 - (255 - dmx) * intensity / 100;
    } else if (row.driver == fourth && dimming != 1 && dimming != 2 && intensity == 0) {
        dmx = 0;
    }
    // The two halves of a 16-bit colour are cut from one number, or they would not change in the same moment.
    const int word = dmx >= 255 ? 65535 : ToWord((dmx + CutOff(byteOfLevel)) * 256);
    return conversion.IsFineByte() ? LowerByte(word) : UpperByte(word);
}

/// The ways in which the console itself can add white and amber light to a colour, for fixtures with more than three
/// emitters.
enum class EmitterMix : int { Off = 0, Mixed = 423, WarmDimmed = 587 };

// Decides whether the usual conversion of a row is replaced. Rows whose driver has nothing to do
// with colour get Off, so they keep their own path while the fixture mixes. The fixture must be
// bound to a type.
EmitterMix FindEmitterMix(const Conversion& conversion, const AttributeClass& driver) {
    const LibraryFixtureClass& type = *conversion.fixture.boundType;
    if (type.mixModeAttribute == 0) return EmitterMix::Off;
    const std::uint32_t id = driver.GetAttributeIndex();
    const bool isEmitter = IsColorComponent(id) || id == colorModelId || id == type.amberAttribute ||
                           id == type.whiteAttribute || id == type.mixModeAttribute;
    const AttributeClass* const mode = isEmitter ? conversion.fixture.GetAttribute(type.mixModeAttribute) : nullptr;
    if (mode == nullptr) return EmitterMix::Off;
    // The division drops the last three digits, so 423000 to 423999 all mean 423. Any other number
    // falls back to Off below.
    const auto mix = static_cast<EmitterMix>((conversion.ValueOf(*mode) & 0xFFFFF) / 1000);
    return mix == EmitterMix::Mixed || mix == EmitterMix::WarmDimmed ? mix : EmitterMix::Off;
}

/// The colour temperature of the white in a colour. Like a filament's, it can grow warmer as the light goes down.
int FindColorTemperature(const Conversion& conversion, EmitterMix mix) {
    constexpr int warmest = 2800, coldest = 9000, warmestDimmed = 1700000;
    const AttributeClass* const attribute = conversion.fixture.GetAttribute(colorTemperatureId);
    int kelvin = attribute == nullptr ? warmest : conversion.ValueOf(*attribute) / 1000;
    kelvin = std::clamp(kelvin, warmest, coldest);
    // Taken off after the clamp, so the result may fall below the warmest: up to 1700 kelvin go at
    // intensity 0, and 5600 becomes 4750 at half. ColorTemperatureLevels answers what lies below
    // its table with the first entry.
    if (mix == EmitterMix::WarmDimmed) kelvin -= ScaleByLevel(warmestDimmed, fullLevel - conversion.Intensity()) / 1000;
    return kelvin;
}

// Takes red, green, blue, amber and white from ColorTemperatureMix, picks the one that the row
// feeds, dims it and cuts the byte out of a word. The driver's own value is used where the row
// feeds none of them.
std::optional<std::uint8_t> EmitterByte(const Conversion& conversion, EmitterMix mix, double driverValue) {
    const ColorAttributes colors = GetColorAttributes(conversion.fixture);
    if (!colors) return {};
    const LibraryFixtureClass& type = *conversion.fixture.boundType;
    const LibraryChannel& row = conversion.row;
    const EmitterLevels levels = ColorTemperatureMix(type.emitterKind, FindColorTemperature(conversion, mix),
                                                     conversion.ToModel(ColorModel::Rgb, colors));
    const int own = Saturate(driverValue);
    const int intensity = conversion.Intensity();
    const auto toWord = [](int level) { return ToWord(65535.0 * level / fullLevel); };
    if (row.kind == ChannelKind::ColorMix) {
        constexpr int fourth = 3;
        int level = row.driver == fourth ? own : levels[static_cast<std::size_t>(row.driver)];
        const int dimming = conversion.Choice(1);
        if (dimming == 1) {
            level = ScaleByLevel(level, intensity);
        } else if (dimming == 2) {
            // Dims the distance from full: 20000 at an intensity of 25000 rises to 80000.
            level = fullLevel - ScaleByLevel(fullLevel - level, intensity);
        } else if (intensity == 0) {
            level = 0;
        }
        return conversion.IsFineByte() ? LowerByte(toWord(level)) : UpperByte(toWord(level));
    }
    constexpr std::size_t amber = 3, white = 4;
    // Rows of other kinds are told apart by their first attribute id, not by the driver number.
    const int level = row.attributeIds[0] == type.amberAttribute   ? levels[amber]
                      : row.attributeIds[0] == type.whiteAttribute ? levels[white]
                                                                   : own;
    // A row that doesn't follow the intensity still goes dark when the intensity is 0.
    const int word = toWord(Saturate(level * DimmedShare(conversion).value_or(intensity == 0 ? 0 : 1)));
    // An 8-bit row also takes the upper half, which is the word at 8-bit precision.
    return HalfOf(row.kind) == WordHalf::Lower ? LowerByte(word) : UpperByte(word);
}

// --- Colour changers ---

enum class Amount { Any, None, Some };

/// A colour changer moves two scrolls of gel past each other. What they show together follows no common rule; each
/// model has its own, by the cyan, magenta and yellow that remain when the grey is taken out of a colour.
struct ScrollRule {
    const char* model;
    ChangerPart part;
    Amount cyan, magenta, yellow;
    // DMX of the scroll when the chosen component is 0.
    int start;
    int component;  ///< which of the three moves the scroll from there
    int way;        ///< for 100 percent
    // Limits of the result. They can cut into the start too: 5 percent magenta on the second
    // Cascade scroll gives 112.85 and is raised to 115.
    int least, most;
};
// For each model and scroll listed here the conditions exclude each other and leave no gap, so one
// rule fits whatever the colour is. A new rule has to keep that, or the order begins to matter.
constexpr ScrollRule scrollRules[] = {
    {"CXI", ChangerPart::FirstScroll, Amount::None, Amount::Any, Amount::Any, 125, 1, 117, 125, 242},
    {"CXI", ChangerPart::FirstScroll, Amount::Some, Amount::Any, Amount::Any, 125, 0, -125, 0, 125},
    {"CXI", ChangerPart::SecondScroll, Amount::Any, Amount::Any, Amount::Some, 115, 2, 127, 115, 242},
    {"CXI", ChangerPart::SecondScroll, Amount::None, Amount::Any, Amount::None, 115, 0, 0, 115, 115},
    {"CXI", ChangerPart::SecondScroll, Amount::Some, Amount::Any, Amount::None, 115, 1, -115, 0, 115},
    {"Cascade", ChangerPart::FirstScroll, Amount::Some, Amount::Any, Amount::Any, 122, 0, 133, 122, 255},
    {"Cascade", ChangerPart::FirstScroll, Amount::None, Amount::Any, Amount::Any, 122, 2, -122, 0, 122},
    {"Cascade", ChangerPart::SecondScroll, Amount::Any, Amount::Some, Amount::Any, 107, 1, 117, 115, 224},
    {"Cascade", ChangerPart::SecondScroll, Amount::None, Amount::None, Amount::Any, 107, 0, 0, 107, 107},
    {"Cascade", ChangerPart::SecondScroll, Amount::Some, Amount::None, Amount::Any, 107, 2, -107, 0, 107},
    {"MXR", ChangerPart::FirstScroll, Amount::None, Amount::None, Amount::Any, 175, 0, 0, 175, 175},
    {"MXR", ChangerPart::FirstScroll, Amount::Some, Amount::None, Amount::Any, 175, 2, 69, 175, 244},
    {"MXR", ChangerPart::FirstScroll, Amount::Any, Amount::Some, Amount::Any, 175, 1, -158, 17, 175},
    {"MXR", ChangerPart::SecondScroll, Amount::Some, Amount::Any, Amount::Any, 117, 0, 130, 117, 247},
    {"MXR", ChangerPart::SecondScroll, Amount::None, Amount::Any, Amount::Any, 117, 2, -108, 9, 117},
};

bool Fits(Amount amount, int percent) { return amount == Amount::Any || (amount == Amount::Some) == (percent != 0); }

/// None for what has no rule: the channel then stays as it is.
std::optional<std::uint8_t> ColorChangerByte(const Conversion& conversion) {
    const ColorAttributes colors = GetColorAttributes(conversion.fixture);
    const LibraryFixtureClass& type = *conversion.fixture.boundType;
    if (!colors || (type.model == "MXR" && type.modeName != "CMY")) return {};
    const ColorTriple cmy = conversion.ToModel(ColorModel::Cmy, colors);
    // Counted in whole percent. Cyan 60, magenta 20 and yellow 30 have a grey of 20 and leave 40,
    // 0 and 10 for the scrolls.
    const int grey = std::min({cmy.a / 1000, cmy.b / 1000, cmy.c / 1000});
    const std::array rest = {cmy.a / 1000 - grey, cmy.b / 1000 - grey, cmy.c / 1000 - grey};

    const auto isModel = [&](const ScrollRule& rule) { return type.model == rule.model; };
    // Tested before the intensity, so the intensity channel of a model without rules is left alone
    // too.
    if (std::ranges::none_of(scrollRules, isModel)) return {};
    if (conversion.row.changerPart == ChangerPart::Intensity) {
        // The grey that the scrolls don't show is taken from the light instead: intensity 80 with
        // grey 20 sends 60 percent, which is 153. More grey than intensity gives 0.
        return ToByte(std::clamp(conversion.Intensity() / 1000 - grey, 0, 100) * 255 / 100);
    }
    const auto rule = std::ranges::find_if(scrollRules, [&](const ScrollRule& candidate) {
        return isModel(candidate) && conversion.row.changerPart == candidate.part && Fits(candidate.cyan, rest[0]) &&
               Fits(candidate.magenta, rest[1]) && Fits(candidate.yellow, rest[2]);
    });
    if (rule == std::end(scrollRules)) return {};
    // On the first CXI scroll, 40 percent cyan moves from 125 by -50 to 75.
    const double way = rest[static_cast<std::size_t>(rule->component)] * rule->way / 100.0;
    return ToByte(std::clamp<double>(rule->start + way, rule->least, rule->most));
}
}  // namespace

std::optional<std::uint8_t> ComputeChannelByte(const LibraryChannel& row, const FixtureClass& fixture, Handle buffer) {
    // Comes before the lookup, because nowhere is no valid place in the row.
    if (row.driver == nowhere) return {};
    const Conversion conversion{row, fixture, buffer};
    // A fixed row reads no attribute: 200000 sends 200.
    if (row.kind == ChannelKind::Fixed) return ToByte(conversion.Choice(1));
    const AttributeClass* const driver = conversion.AttributeOf(row.driver);
    if (driver == nullptr) return {};
    const std::int32_t driverValue = conversion.ValueOf(*driver);
    double value = driverValue;
    // The offset is for plain numbers; added to a reference, it would point to something else.
    if (driver->options != nullptr && !IsValueReference(driverValue)) value += driver->options->offset;

    // A simple row skips the emitter mix and the turning of axes, so a row that may need either
    // must not be marked as simple.
    if (row.isSimple) return CurveByte(conversion, value);

    const EmitterMix mix = FindEmitterMix(conversion, *driver);
    if (mix != EmitterMix::Off) return EmitterByte(conversion, mix, value);
    if (driver->GetAttributeId() == panId || driver->GetAttributeId() == tiltId) {
        const std::optional<double> turned = TurnAxis(conversion, driver, value);
        if (!turned) return {};
        value = *turned;
    }
    switch (row.kind) {
        case ChannelKind::ColorMix:
            return ColorMixByte(conversion);
        case ChannelKind::AngledPosition:
            return AngledPositionByte(conversion, value / 1000);
        case ChannelKind::ColorChanger:
            return ColorChangerByte(conversion);
        default:
            // Relies on the order of ChannelKind again: a number outside this run has no
            // conversion.
            if (row.kind < ChannelKind::Fixed || row.kind > ChannelKind::ColorChanger) return {};
            return CurveByte(conversion, value);
    }
}

// Asks just the first row that applies. When that row has no byte, the later ones are not tried.
std::uint8_t ChannelDmxByte(std::span<const LibraryChannel> rows, const FixtureClass& fixture, Handle buffer,
                            std::uint8_t byteBefore) {
    const auto row = std::ranges::find_if(rows, [&](const LibraryChannel& candidate) {
        return !candidate.hasConditions || fixture.Meets(candidate.conditions, buffer);
    });
    return row == rows.end() ? byteBefore : ComputeChannelByte(*row, fixture, buffer).value_or(byteBefore);
}
