/*
 * Works out hues and positions part of the way between two values. For the arc, CanFollowArc tells
 * whether a move qualifies; BeamPointOf turns both ends into points on the plane, BetweenPoints
 * picks one on the line, and PanOfPoint and then TiltOfPoint turn it back into angles. The tilt
 * comes last because its sign depends on the pan that was chosen.
 */
#include "values/ValuePaths.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "core/NumberText.h"
#include "records/ShowSettings.h"

namespace {
// Slightly off, but shows were recorded with it.
constexpr double pi = 3.14159269;
constexpr std::int32_t halfTurn = 180000;

double ToRadians(std::int32_t angle) { return angle / 1000.0 * pi / 180; }
double ToDegrees(double radians) { return radians * 180 / pi; }
}  // namespace

std::int32_t HueOnTheWay(std::int32_t from, std::int32_t to, std::int32_t percent, bool isLongWay) {
    constexpr std::int32_t circle = 100000;
    const std::int32_t distance = to - from;
    // Moving the target by a full circle reverses the direction: the short way from 90000 to 10000
    // heads for 110000. Hues exactly half a circle apart go straight in both modes, and equal hues
    // stay put.
    const bool goesRound =
        isLongWay ? distance != 0 && std::abs(distance) < circle / 2 : std::abs(distance) > circle / 2;
    if (goesRound) to += distance > 0 ? -circle : circle;
    const std::int32_t hue = from + ScaleByLevel(to - from, percent);
    // Brings the hue back onto the circle: 105000 becomes 5000, and -5000 becomes 95000. Exactly
    // 100000 stays as it is, so a fade that ends there doesn't jump to 0.
    if (hue > circle) return (hue - circle - 1) % circle + 1;
    return hue < 0 ? circle - 1 - (-hue - 1) % circle : hue;
}

double PlaneDistance() { return showSettings == nullptr ? 0 : showSettings->arcPlaneDistance / 1000.0; }

BeamPoint BeamPointOf(std::int32_t pan, std::int32_t tilt, double distance) {
    const double a = ToRadians(pan);
    const double b = ToRadians(tilt);
    // This is the distance times the tangent of the tilt, so 45 degrees gives a radius as long as
    // the distance. A negative tilt makes it negative, which puts the point opposite the pan.
    const double radius = distance / std::cos(b) * std::sin(b);
    return {radius * std::cos(a), radius * std::sin(a)};
}

BeamPoint BetweenPoints(BeamPoint from, BeamPoint to, std::int32_t percent) {
    const double part = percent / 1000.0;
    return {(to.x - from.x) * part / 100 + from.x, (to.y - from.y) * part / 100 + from.y};
}

std::int32_t PanOfPoint(BeamPoint point, std::int32_t fromPan, std::int32_t toPan, std::int32_t tolerance) {
    const std::int32_t low = std::min(fromPan, toPan);
    const std::int32_t high = std::max(fromPan, toPan);
    // The arc tangent can't tell a point from its opposite, so half turns are added or taken away:
    // for a way from 100000 to 200000 with no tolerance, about -30000 becomes 150000. The upper
    // limit is applied last and wins.
    auto pan = static_cast<std::int32_t>(ToDegrees(std::atan(point.y / point.x)) * 1000);
    while (pan - low < tolerance) pan += halfTurn;
    while (pan - high > tolerance) pan -= halfTurn;
    return pan;
}

std::int32_t TiltOfPoint(BeamPoint point, std::int32_t pan, double distance) {
    const double reach = std::sqrt(point.x * point.x + point.y * point.y + distance * distance);
    // The arc cosine gives no side, so the sign is chosen below; whole turns of the pan don't
    // count there.
    const double tilt = ToDegrees(std::acos(distance / reach));
    // The pan may look away from the point; then the lamp tilts over its back.
    const double off = std::remainder(pan / 1000.0 - ToDegrees(std::atan2(point.y, point.x)), 360.0);
    return static_cast<std::int32_t>((std::abs(off) > 0.01 ? -tilt : tilt) * 1000);
}

bool CanFollowArc(std::int32_t fromPan, std::int32_t toPan, std::int32_t fromTilt, std::int32_t toTilt) {
    constexpr std::int32_t horizontal = 90000;
    // At tilt 0 every pan meets the same point, and beyond it the beam is on the other side. A way
    // that only starts or ends at 0 is allowed.
    const bool crossesZero = (fromTilt < 0 && toTilt > 0) || (fromTilt > 0 && toTilt < 0);
    return std::abs(fromTilt) < horizontal && std::abs(toTilt) < horizontal && std::abs(fromPan - toPan) <= halfTurn &&
           !crossesZero;
}
