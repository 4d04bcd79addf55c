#pragma once

#include <QDateTime>

/// When the sun passes the marks of a day, in hours of local time from 0 to 24.
struct SunDay {
    double dawn;  ///< astronomical: the sun is 18 degrees below the horizon
    double sunrise;
    double sunset;
    double dusk;
};

/// The sun's day at a place, to a minute or two, from the date and the offset of local time. The place is given in
/// degrees, east and north positive. Where the sun doesn't rise, or doesn't set, that day, both times are those of
/// noon, or of midnight.
SunDay SunTimes(const QDateTime& localTime, double longitude, double latitude);
