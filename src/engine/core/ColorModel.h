#pragma once

/// How a colour triple is to be read; the value is the tag that colour components carry in bits 20 to 23. Every other
/// tag, 0 included, counts as Cmy.
enum class ColorModel : int {
    Cmy = 0x100000,
    Rgb = 0x200000,
    Hsl = 0x300000,
    TurnedHsl = 0x400000,  ///< HSL with the hue turned half a circle
    Hsv = 0x500000,
    HsvLongWay = 0x600000,  ///< HSV; fades go round the long way
};
inline constexpr int colorModelMask = 0xF00000;

struct ColorTriple {
    int a = 0, b = 0, c = 0;
    friend bool operator==(const ColorTriple&, const ColorTriple&) = default;
};

// Each converter divides by one scale and multiplies by the other; hue, saturation, lightness and value are fractions
// of the scale, a hue of the whole scale being one full turn.

ColorTriple rgbToHsl(int inScale, ColorTriple rgb, int outScale);
ColorTriple ConvertRgbToTurnedHsl(int inScale, ColorTriple rgb, int outScale);
ColorTriple ConvertRgbToHsv(int inScale, ColorTriple rgb, int outScale);
ColorTriple ConvertHslToRgb(int inScale, ColorTriple hsl, int outScale);
ColorTriple ConvertTurnedHslToRgb(int inScale, ColorTriple hsl, int outScale);
ColorTriple ConvertHsvToRgb(int inScale, ColorTriple hsv, int outScale);
/// Also converts CMY to RGB: the formula is its own reverse.
ColorTriple ConvertRgbToCmy(int inScale, ColorTriple rgb, int outScale);

/// Converts tagged components on the engine's scale of 100000; the result carries the new tag. Equal models change
/// nothing.
ColorTriple ConvertColorModel(ColorModel from, ColorModel to, ColorTriple colour);
