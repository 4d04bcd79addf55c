/*
 * Draws random numbers by scaling one whole draw to the range asked for.
 */
#include "core/Random.h"

#include <QRandomGenerator>
#include <algorithm>

int RandomIntBetween(int a, int b) {
    constexpr int top = 32767;
    if (a > b) std::swap(a, b);
    const int drawn = static_cast<int>(QRandomGenerator::global()->bounded(top + 1));
    const double steps = static_cast<double>(b) - a + 1;
    // The top draw, 32767, scales to about b + 1, such as 7 for 1 to 6; the clamp brings it back.
    return static_cast<int>(std::clamp<double>(a + static_cast<qint64>(drawn / (top / steps)), a, b));
}

double RandomRealBetween(double a, double b) {
    return RandomIntBetween(static_cast<int>(a * 1000), static_cast<int>(b * 1000)) / 1000.0;
}
