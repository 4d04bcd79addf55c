/*
 * Pins integer colour conversions to known results, first the single functions with the range of
 * their input and output, then ConvertColorModel, which marks its results with a tag above the
 * value bits.
 */
#include <gtest/gtest.h>

#include "core/ColorModel.h"

namespace {
constexpr int scale = 100000;
constexpr ColorTriple red{scale, 0, 0};
void ExpectEqual(ColorTriple colour, ColorTriple expected) {
    EXPECT_EQ(colour.a, expected.a);
    EXPECT_EQ(colour.b, expected.b);
    EXPECT_EQ(colour.c, expected.c);
}
}  // namespace

TEST(ColorModel, ConvertsAsTheFormulasSay) {
    ExpectEqual(rgbToHsl(scale, red, scale), {0, scale, 50000});
    ExpectEqual(ConvertRgbToTurnedHsl(scale, red, scale), {50000, scale, 50000});
    // Input runs to 255, output to 100000: blue's hue is 240 of 360 degrees, 66666.67, cut to
    // 66666.
    ExpectEqual(ConvertRgbToHsv(255, {0, 0, 255}, scale), {66666, scale, scale});
    ExpectEqual(ConvertHslToRgb(scale, {0, 0, 50000}, scale), {50000, 50000, 50000});
    ExpectEqual(ConvertTurnedHslToRgb(scale, {50000, scale, 50000}, scale), red);
    // A hue of full scale is a whole turn and so red again, like hue 0.
    ExpectEqual(ConvertHsvToRgb(scale, {scale, scale, scale}, scale), red);
    ExpectEqual(ConvertRgbToCmy(scale, {scale, 50000, 0}, scale), {0, 50000, scale});
}

TEST(ColorModel, TagsWhatItConverts) {
    const int cmy = 0x100000;
    ExpectEqual(ConvertColorModel(ColorModel::Rgb, ColorModel::Cmy, {scale | 0x200000, 0x200000, 0x200000}),
                {cmy, scale | cmy, scale | cmy});
    // With the same model on both sides even untagged parts come back untouched.
    const ColorTriple tagged{5 | 0x500000, 6, 7};
    ExpectEqual(ConvertColorModel(ColorModel::Hsv, ColorModel::Hsv, tagged), tagged);
    // A value without a tag counts as CMY.
    ExpectEqual(ConvertColorModel(static_cast<ColorModel>(0), ColorModel::Rgb, {0, scale, scale}),
                {scale | 0x200000, 0x200000, 0x200000});
}
