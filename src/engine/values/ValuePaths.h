#pragma once

#include <cstdint>
#include <cstdlib>

#include "core/Level.h"

// The ways from one value to another that are no straight lines in the value itself.

/// No way at all: more than any fade or hand at a fader moves a value in one tick.
inline bool IsLeap(std::int32_t from, std::int32_t to) { return std::abs(std::int64_t(to) - from) > fullLevel / 10; }

/// Around the circle of hues, which is 100000 long; the shorter way or the longer one, a part of it in thousandths of a
/// percent.
std::int32_t HueOnTheWay(std::int32_t from, std::int32_t to, std::int32_t percent, bool isLongWay);

// On the position path "Arc" the beam crosses the floor on a straight line: pan and tilt are worked out from the point
// where it meets a plane below the lamp. Angles are thousandths of a degree; the points are in the unit of the plane's
// distance.

/// The value of the attribute "Position Path" that asks for it.
inline constexpr std::int32_t arcMode = 0x7D015BA8;

/// How far below the lamps that plane is, as the show says; 0 without a show.
double PlaneDistance();

struct BeamPoint {
    double x = 0;
    double y = 0;
};

BeamPoint BeamPointOf(std::int32_t pan, std::int32_t tilt, double distance);
/// The point at a part of the way, in thousandths of a percent.
BeamPoint BetweenPoints(BeamPoint from, BeamPoint to, std::int32_t percent);
/// The pan for a point, of the two that reach it the one on the way from one pan to another.
std::int32_t PanOfPoint(BeamPoint point, std::int32_t fromPan, std::int32_t toPan, std::int32_t tolerance);
std::int32_t TiltOfPoint(BeamPoint point, std::int32_t pan, double distance);
/// The lamp can follow the line between two positions.
bool CanFollowArc(std::int32_t fromPan, std::int32_t toPan, std::int32_t fromTilt, std::int32_t toTilt);
