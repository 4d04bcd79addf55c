/*
 * Turns one colour into a row of colours by shifting its hue or saturation with the place in the
 * row, while the brightness stays.
 */
#include "bramble_ui/panels/manual/ColorSpread.h"

#include <cmath>

QList<QColor> spreadColor(const QColor& color, GraphicsItemColorControl::Mode mode, qreal amount, int count) {
    using enum GraphicsItemColorControl::Mode;
    QList<QColor> colors(count, color);
    // A single fixture would make the divisor count - 1 below 0.
    if (count < 2 || mode == SingleColor) return colors;
    const int span = static_cast<int>(amount * 360);
    const int paling = static_cast<int>(amount * 100);
    // Greys have hue -1 in Qt and are counted as 0.
    const int middleHue = std::max(color.hsvHue(), 0);
    for (int index = 0; index < count; ++index) {
        const double along = index / (count - 1.0);
        // For five fixtures this runs 1, 0.5, 0, 0.5, 1, while along runs from 0 to 1.
        const double offCentre = std::abs(2 * index - (count - 1)) / (count - 1.0);
        double hue = middleHue, saturation = color.hsvSaturation();
        if (mode == Rainbow) hue += along * span - span * 0.5 + 360;
        if (mode == RainbowMirrorLeft) hue -= offCentre * span;
        if (mode == RainbowMirrorRight) hue += offCentre * span;
        if (mode == Spread) saturation *= 1 - offCentre * paling / 100;
        // Hues below 0 wrap round: -90 becomes 270.
        colors[index] = QColor::fromHsv((static_cast<int>(hue) + 360) % 360,
                                        std::clamp(static_cast<int>(saturation), 0, 255), color.value());
    }
    return colors;
}
