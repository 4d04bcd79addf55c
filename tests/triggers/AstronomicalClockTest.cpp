/*
 * Checks the computed dawn, sunrise, sunset and dusk, given in hours of local time, against known
 * values for four cities, for polar days and for an offset with a half hour.
 */
#include <gtest/gtest.h>

#include "triggers/AstronomicalClock.h"

namespace {
QDateTime Day(int year, int month, int day, double hoursEast) {
    return QDateTime(QDate(year, month, day), QTime(12, 0), Qt::OffsetFromUTC, static_cast<int>(hoursEast * 3600));
}
constexpr double threeMinutes = 0.05;
}  // namespace

TEST(SunTimes, AgreeWithAnAlmanac) {
    const struct {
        QDateTime day;
        // East and north are positive. Times are decimal hours, so 8.06 is about 8:04.
        double longitude, latitude;
        SunDay expected;
    } cases[] = {
        {Day(2026, 12, 21, 0), -0.1167, 51.5, {5.98, 8.06, 15.89, 17.97}},     // London
        {Day(2026, 3, 1, -5), -73.9942, 40.7517, {5.01, 6.53, 17.77, 19.29}},  // New York
        {Day(2026, 10, 15, 11), 151.2, -33.87, {4.80, 6.24, 19.12, 20.56}},    // Sydney
        {Day(2026, 6, 1, -7), -118.241, 34.0542, {4.01, 5.71, 19.97, 21.67}},  // Los Angeles
    };
    for (const auto& [day, longitude, latitude, expected] : cases) {
        const SunDay sun = SunTimes(day, longitude, latitude);
        EXPECT_NEAR(sun.dawn, expected.dawn, threeMinutes);
        EXPECT_NEAR(sun.sunrise, expected.sunrise, threeMinutes);
        EXPECT_NEAR(sun.sunset, expected.sunset, threeMinutes);
        EXPECT_NEAR(sun.dusk, expected.dusk, threeMinutes);
    }
}

TEST(SunTimes, AreThoseOfMidnightOrNoonWhereTheSunStaysUpOrDown) {
    const SunDay summer = SunTimes(Day(2026, 6, 21, 0), 0, 80);
    // Sundial and clock differ by about two minutes on these two days, so at longitude 0 solar
    // midnight falls near 0:02 and solar noon near 11:58.
    EXPECT_NEAR(summer.sunrise, 0.03, threeMinutes);
    EXPECT_NEAR(summer.sunset, 0.03, threeMinutes);
    const SunDay winter = SunTimes(Day(2026, 12, 21, 0), 0, 80);
    EXPECT_NEAR(winter.sunrise, 11.97, threeMinutes);
    EXPECT_NEAR(winter.sunset, 11.97, threeMinutes);
}

TEST(SunTimes, FollowTheExactOffsetOfLocalTime) {
    const double sunset = SunTimes(Day(2026, 6, 1, 5), 77.2, 28.6).sunset;
    // The two noons are different instants, yet the sunset must move by exactly the half hour of
    // the offset. Reckoning from the instant, or rounding the offset to hours, would fail here.
    EXPECT_DOUBLE_EQ(SunTimes(Day(2026, 6, 1, 5.5), 77.2, 28.6).sunset, sunset + 0.5);
}
