/*
 * Converts colours between models by way of RGB. The converters with two scales divide their
 * integers by the first, work on fractions and multiply by the second, so they expect components
 * without a tag. ConvertColorModel takes tagged ones: it strips the tags, goes through ToRgb and
 * FromRgb on the engine's scale and puts the new tag on. Results are cut or rounded to whole
 * numbers at each step, so a round trip need not return exactly the same components.
 */
#include "core/ColorModel.h"

#include <algorithm>

#include "core/NumberText.h"

namespace {
constexpr int engineScale = 100000;

struct Fractions {
    double a, b, c;
};

Fractions Divide(ColorTriple colour, int scale) {
    const double s = scale;
    return {colour.a / s, colour.b / s, colour.c / s};
}

ColorTriple Truncate(Fractions colour, int scale, double rounding = 0) {
    const auto convert = [&](double value) { return Saturate(value * scale + rounding); };
    return {convert(colour.a), convert(colour.b), convert(colour.c)};
}

// The result stays within 0 to 1: 0.75 becomes 0.25 and 0.25 becomes 0.75. A hue of 0.5 becomes 1
// rather than 0, which is the same red.
double HalfTurn(double hue) { return hue + 0.5 > 1 ? hue - 0.5 : hue + 0.5; }

// The range must not be 0, since part divides by it; callers deal with greys first. The largest
// component picks the third of the circle, and the other two shift the hue from there. Magenta, 1
// 0 1, is taken as red: 0.5 - 0.667 = -0.167, which the wrap at the end turns into 0.833.
double Hue(Fractions rgb, double max, double range) {
    const auto part = [&](double component) { return (range / 2 + (max - component) / 6) / range; };
    double hue = 0;
    if (rgb.a == max) {
        hue = part(rgb.c) - part(rgb.b);
    } else if (rgb.b == max) {
        hue = 1.0 / 3 + part(rgb.a) - part(rgb.c);
    } else {
        hue = 2.0 / 3 + part(rgb.b) - part(rgb.a);
    }
    if (hue < 0) hue += 1;
    if (hue > 1) hue -= 1;
    return hue;
}

Fractions RgbToHsl(Fractions rgb) {
    const auto [min, max] = std::minmax({rgb.a, rgb.b, rgb.c});
    const double range = max - min;
    const double lightness = (max + min) / 2;
    // Besides other greys this catches black and white, for which the divisor of the saturation
    // would be 0.
    if (range == 0) return {0, 0, lightness};
    const double saturation = range / (lightness < 0.5 ? max + min : 2 - max - min);
    return {Hue(rgb, max, range), saturation, lightness};
}

// The caller shifts the hue by up to a third of a turn, so one wrap is enough for a hue between 0
// and 1. The component climbs from p to q in the first sixth, stays at q until one half, falls
// back until two thirds and then rests at p.
double HueToComponent(double p, double q, double hue) {
    if (hue < 0) hue += 1;
    if (hue > 1) hue -= 1;
    if (6 * hue < 1) return p + (q - p) * 6 * hue;
    if (2 * hue < 1) return q;
    if (3 * hue < 2) return p + (q - p) * (2.0 / 3 - hue) * 6;
    return p;
}

/// A grey is cut, a colour rounded, unless the caller says otherwise.
ColorTriple HslToRgb(Fractions hsl, int outScale) {
    const auto [hue, saturation, lightness] = hsl;
    if (saturation == 0) return Truncate({lightness, lightness, lightness}, outScale);
    const double q = lightness < 0.5 ? lightness * (1 + saturation) : (lightness + saturation) - saturation * lightness;
    const double p = 2 * lightness - q;
    return Truncate(
        {HueToComponent(p, q, hue + 1.0 / 3), HueToComponent(p, q, hue), HueToComponent(p, q, hue - 1.0 / 3)}, outScale,
        0.5);
}

ColorTriple ToRgb(ColorModel from, ColorTriple colour) {
    switch (from) {
        case ColorModel::Rgb:
            return colour;
        case ColorModel::Hsl:
            return ConvertHslToRgb(engineScale, colour, engineScale);
        case ColorModel::TurnedHsl:
            return ConvertTurnedHslToRgb(engineScale, colour, engineScale);
        case ColorModel::Hsv:
        case ColorModel::HsvLongWay:
            return ConvertHsvToRgb(engineScale, colour, engineScale);
        default:
            return ConvertRgbToCmy(engineScale, colour, engineScale);
    }
}

ColorTriple FromRgb(ColorModel to, ColorTriple rgb) {
    switch (to) {
        case ColorModel::Rgb:
            return rgb;
        case ColorModel::Hsl:
            return rgbToHsl(engineScale, rgb, engineScale);
        case ColorModel::TurnedHsl:
            return ConvertRgbToTurnedHsl(engineScale, rgb, engineScale);
        case ColorModel::Hsv:
        case ColorModel::HsvLongWay:
            return ConvertRgbToHsv(engineScale, rgb, engineScale);
        default:
            return ConvertRgbToCmy(engineScale, rgb, engineScale);
    }
}
}  // namespace

ColorTriple rgbToHsl(int inScale, ColorTriple rgb, int outScale) {
    return Truncate(RgbToHsl(Divide(rgb, inScale)), outScale);
}

ColorTriple ConvertRgbToTurnedHsl(int inScale, ColorTriple rgb, int outScale) {
    Fractions hsl = RgbToHsl(Divide(rgb, inScale));
    // A grey, whose hue RgbToHsl sets to 0, gets 0.5 here.
    hsl.a = HalfTurn(hsl.a);
    return Truncate(hsl, outScale);
}

ColorTriple ConvertRgbToHsv(int inScale, ColorTriple rgb, int outScale) {
    const Fractions in = Divide(rgb, inScale);
    const auto [min, max] = std::minmax({in.a, in.b, in.c});
    const double range = max - min;
    // Leaving early also keeps black from dividing by a max of 0.
    if (range == 0) return Truncate({0, 0, max}, outScale);
    return Truncate({Hue(in, max, range), range / max, max}, outScale);
}

ColorTriple ConvertHslToRgb(int inScale, ColorTriple hsl, int outScale) {
    return HslToRgb(Divide(hsl, inScale), outScale);
}

ColorTriple ConvertTurnedHslToRgb(int inScale, ColorTriple hsl, int outScale) {
    Fractions in = Divide(hsl, inScale);
    in.a = HalfTurn(in.a);
    return HslToRgb(in, outScale);
}

ColorTriple ConvertHsvToRgb(int inScale, ColorTriple hsv, int outScale) {
    const auto [hue, saturation, value] = Divide(hsv, inScale);
    if (saturation == 0) return Truncate({value, value, value}, outScale);
    // A hue of 1 gives sector 6, which the remainder below folds onto 0, the same red as hue 0.
    // With a hue of 0.25 and full saturation and value, the sector is 1, f and q are 0.5 and p is
    // 0, so the result is 0.5, 1, 0.
    const int sector = static_cast<int>(hue * 6);
    const double f = hue * 6 - sector;
    const double p = value * (1 - saturation);
    const double q = value * (1 - saturation * f);
    const double t = value * (1 - saturation * (1 - f));
    switch (sector % 6) {
        case 0:
            return Truncate({value, t, p}, outScale);
        case 1:
            return Truncate({q, value, p}, outScale);
        case 2:
            return Truncate({p, value, t}, outScale);
        case 3:
            return Truncate({p, q, value}, outScale);
        case 4:
            return Truncate({t, p, value}, outScale);
        default:
            return Truncate({value, p, q}, outScale);
    }
}

ColorTriple ConvertRgbToCmy(int inScale, ColorTriple rgb, int outScale) {
    const Fractions in = Divide(rgb, inScale);
    return Truncate({1 - in.a, 1 - in.b, 1 - in.c}, outScale);
}

ColorTriple ConvertColorModel(ColorModel from, ColorModel to, ColorTriple colour) {
    if (from == to) return colour;
    const auto untagged = [](int value) { return value & ~colorModelMask; };
    const ColorTriple plain{untagged(colour.a), untagged(colour.b), untagged(colour.c)};
    const ColorTriple out = FromRgb(to, ToRgb(from, plain));
    const int tag = static_cast<int>(to);
    // The tag can be joined by OR because components within the scale of 100000 stay below
    // 0x100000, or 1048576, where the tag bits begin.
    return {out.a | tag, out.b | tag, out.c | tag};
}
