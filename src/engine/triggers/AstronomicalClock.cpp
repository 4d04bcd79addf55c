/*
 * Computes the dawn, sunrise, sunset and dusk of a date from an approximate orbit of the sun.
 * SunTimes runs SunRiseSet twice, for the sun's upper edge at the horizon and for its centre at
 * twilight, and moves the hours from UT to local time. SunRiseSet takes the sun's position once,
 * at local noon, and lays rise and set evenly around its passage through the south. No state is
 * kept between calls.
 */
#include "triggers/AstronomicalClock.h"

#include <algorithm>
#include <cmath>
#include <numbers>

// Angles are in degrees throughout, and days are counted from the start of the year 2000.

namespace {
constexpr double degreesPerHour = 15;
constexpr double refractionAtHorizon = -35.0 / 60;
constexpr double sunRadiusAtUnitDistance = 0.2666;
constexpr double astronomicalTwilight = -18;

double Sin(double degrees) { return std::sin(degrees * std::numbers::pi / 180); }
double Cos(double degrees) { return std::cos(degrees * std::numbers::pi / 180); }
double Degrees(double radians) { return radians * 180 / std::numbers::pi; }
double Normalise(double degrees) { return degrees - 360 * std::floor(degrees / 360); }
// Gives -180 up to 180, so that 350 becomes -10.
double NormaliseAround0(double degrees) { return degrees - 360 * std::floor(degrees / 360 + 0.5); }

struct Position {
    double longitude;  ///< along the ecliptic
    double distance;
};

Position SunPosition(double day) {
    const double meanAnomaly = Normalise(356.047 + 0.9856002585 * day);
    const double perihelion = 282.9404 + 4.70935e-5 * day;
    const double eccentricity = 0.016709 - 1.151e-9 * day;
    // One step towards solving Kepler's equation, enough for so small an eccentricity. Degrees(1)
    // turns the correction from radians into degrees.
    const double anomaly =
        meanAnomaly + eccentricity * Degrees(1) * Sin(meanAnomaly) * (1 + eccentricity * Cos(meanAnomaly));
    const double x = Cos(anomaly) - eccentricity;
    const double y = std::sqrt(1 - eccentricity * eccentricity) * Sin(anomaly);
    return {Degrees(std::atan2(y, x)) + perihelion, std::hypot(x, y)};
}

struct Equatorial {
    double rightAscension;
    double declination;
    double distance;
};

Equatorial SunRaDec(double day) {
    const Position sun = SunPosition(day);
    const double obliquity = 23.4393 - 3.563e-7 * day;
    const double x = sun.distance * Cos(sun.longitude);
    const double inPlane = sun.distance * Sin(sun.longitude);
    const double y = inPlane * Cos(obliquity);
    const double z = inPlane * Sin(obliquity);
    return {Degrees(std::atan2(y, x)), Degrees(std::atan2(z, std::hypot(x, y))), sun.distance};
}

// The divisions must stay in integers, as they count leap days and month lengths. 1 January 2000
// gives 734000 - 3500 + 30 + 1 - 730530 = 1.
int DayNumber(const QDate& date) {
    const int year = date.year();
    const int month = date.month();
    return 367 * year - 7 * (year + (month + 9) / 12) / 4 + 275 * month / 9 + date.day() - 730530;
}

/// The hours, in UT, at which the sun crosses an altitude going up and going down.
struct Crossings {
    double rise;
    double set;
};

Crossings SunRiseSet(const QDate& date, double longitude, double latitude, double altitude, bool byUpperLimb) {
    const double localNoon = DayNumber(date) + 0.5 - longitude / 360;
    const double siderealTime = Normalise(818.9874 + 0.985647352 * localNoon + 180 + longitude);
    const Equatorial sun = SunRaDec(localNoon);
    // At 90 degrees east the difference is about 90 degrees, so the sun stands in the south near
    // 12 - 6 = 6 UT. Unless taken around 0, a difference of -10 could count as 350 and shift the
    // result by a day.
    const double south = 12 - NormaliseAround0(siderealTime - sun.rightAscension) / degreesPerHour;
    if (byUpperLimb) altitude -= sunRadiusAtUnitDistance / sun.distance;
    const double cosine =
        (Sin(altitude) - Sin(latitude) * Sin(sun.declination)) / (Cos(latitude) * Cos(sun.declination));
    // Beyond -1 and 1 the sun never crosses the altitude, and acos would give no number. The clamp
    // makes the half arc 0 or 12 hours instead.
    const double halfArc = Degrees(std::acos(std::clamp(cosine, -1.0, 1.0))) / degreesPerHour;
    return {south - halfArc, south + halfArc};
}
}  // namespace

SunDay SunTimes(const QDateTime& localTime, double longitude, double latitude) {
    const QDate date = localTime.date();
    const Crossings sun = SunRiseSet(date, longitude, latitude, refractionAtHorizon, true);
    const Crossings twilight = SunRiseSet(date, longitude, latitude, astronomicalTwilight, false);
    const double hoursEast = localTime.offsetFromUtc() / 3600.0;
    // Far from Greenwich an hour in UT may belong to a neighbouring day: -2.5 with an offset of 1
    // becomes -1.5, then 22.5.
    const auto toLocal = [&](double hour) {
        hour += hoursEast;
        while (hour < 0) hour += 24;
        while (hour > 24) hour -= 24;
        return hour;
    };
    return {toLocal(twilight.rise), toLocal(sun.rise), toLocal(sun.set), toLocal(twilight.set)};
}
