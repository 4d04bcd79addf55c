#include <QTimeZone>

#include "AutomatedShow.h"
#include "records/ShowSettings.h"
#include "triggers/AstronomicalClock.h"
#include "triggers/TimeEventClass.h"

namespace {
class TimeEvents : public AutomatedShow {
  protected:
    TimeEvents() { Run("fired = ''"); }

    TimeEventClass& Add(const QString& name, const QTime& time) {
        TimeEventClass& event = *events->CreateEvent();
        event.name = name;
        event.seconds = SecondsOfDay(time);
        event.action.script = "fired = fired .. KX.GetScriptSource('name') .. ' '";
        return event;
    }
    /// Due at a time of the evening or of the night behind it, so long after that day's sunset.
    static void TieToSunset(TimeEventClass& event, const QDateTime& noon, const QTime& time) {
        constexpr double unitsPerDegree = 10000;
        const SunDay sun =
            SunTimes(noon, showSettings->longitude / unitsPerDegree, showSettings->latitude / unitsPerDegree);
        event.kind = TimeEventClass::Kind::Sunset;
        event.relation = TimeEventClass::Relation::After;
        event.seconds = SecondsOfDay(time) - static_cast<int>(sun.sunset * 3600);
        if (time < noon.time()) event.seconds += 24 * 3600;
    }
    /// Sets the wall clock, lets some time pass, and tells which events ran.
    std::string Fired(const QDateTime& from, std::chrono::milliseconds time = 3s) {
        SetLocalTime(from);
        Pass(time);
        return Run("print(fired) fired = ''");
    }
    /// A Monday, unless told otherwise.
    static QDateTime At(const QTime& time, int day = 8) { return QDateTime(QDate(2026, 6, day), time, Qt::UTC); }

    TimeEventPageClass* const events = timeEventPagePool->CreatePage("Foyer");
};
}  // namespace

TEST_F(TimeEvents, FireOnceOnTheirDays) {
    Add("Doors", {8, 0}).dayMask = 31;
    Add("Bar", {8, 0}).disabled = 1;
    Add("Bell", {7, 59, 59}).repeatCount = 1;
    EXPECT_EQ(Fired(At({7, 59, 58})), "Bell Doors ");
    EXPECT_EQ(CountMessages("Time Event Doors occurred"), 1);
    EXPECT_EQ(CountMessages("Time Event Bar skipped"), 1);
    EXPECT_EQ(Fired(At({8, 59, 58})), "Bell ");
    EXPECT_EQ(Fired(At({9, 59, 58})), "");
    EXPECT_EQ(Fired(At({7, 59, 58}, 13)), "Bell ") << "Saturday";
}

TEST_F(TimeEvents, FireAcrossMidnight) {
    Add("Late", {23, 59, 59});
    Add("Midnight", {0, 0}).dayMask = 2;
    TimeEventClass& repeated = Add("Again", {0, 0});
    repeated.repeatCount = 1;
    repeated.repeatInterval = 1;
    EXPECT_EQ(Fired(At({23, 59, 58}), 5s), "Late Midnight Again Again ");
    EXPECT_EQ(Fired(At({23, 59, 58}, 9), 5s), "Late Again Again ");

    SetLocalTime(At({23, 59, 58}, 15));
    Tick();
    EXPECT_EQ(Fired(At({0, 0, 2}, 16)), "Late Midnight Again Again ") << "a tick took four seconds";
}

TEST_F(TimeEvents, FireInTheNightWhenSummerTimeBegins) {
    Add("Off", {2, 30});
    TimeEventClass& bell = Add("Bell", {1, 0});
    bell.repeatCount = 10;
    bell.repeatInterval = 900;
    Add("Due", {3, 0});
    const auto inBerlin = [](const QTime& time, int day = 29) {
        return QDateTime(QDate(2026, 3, day), time, QTimeZone("Europe/Berlin"));
    };
    showSettings->latitude = 525000;
    showSettings->longitude = 134000;
    TimeEventClass& sun = Add("Sun", {});
    sun.kind = TimeEventClass::Kind::Sunrise;
    sun.relation = TimeEventClass::Relation::Before;
    sun.seconds = static_cast<int>(SunTimes(inBerlin({12, 0}), 13.4, 52.5).sunrise * 3600) - SecondsOfDay({3, 30});
    EXPECT_EQ(Fired(inBerlin({1, 59, 58})), "Bell Off Due ");
    EXPECT_EQ(Fired(inBerlin({3, 29, 58})), "Bell Sun ") << "the sun doesn't know of summer time";
    EXPECT_EQ(Fired(inBerlin({1, 59, 58}, 30)), "Bell ");
    EXPECT_EQ(Fired(inBerlin({2, 59, 58}, 30)), "Bell Due ") << "set forward by hand: what lies between is left out";
}

TEST_F(TimeEvents, OfLastEveningsSunFireOnceWhenSummerTimeBegins) {
    showSettings->latitude = 525000;
    showSettings->longitude = 134000;
    const auto inBerlin = [](const QTime& time, int day = 28) {
        return QDateTime(QDate(2027, 3, day), time, QTimeZone("Europe/Berlin"));
    };
    const std::pair<const char*, QTime> events[] = {{"Bar", {2, 0}}, {"Foyer", {2, 45}}, {"Hall", {3, 15}}};
    for (const auto& [name, time] : events) TieToSunset(Add(name, {}), inBerlin({12, 0}, 27), time);
    EXPECT_EQ(Fired(inBerlin({1, 59, 58})), "Bar Foyer ");
    EXPECT_EQ(Fired(inBerlin({3, 14, 58})), "Hall ");
    EXPECT_EQ(Fired(inBerlin({3, 44, 58})), "");
}

TEST_F(TimeEvents, OfLastEveningsSunGoByThatEveningsClock) {
    TimeEventClass& bar = Add("Bar", {});
    TimeEventClass& hall = Add("Hall", {});
    const struct {
        const char* zone;
        QDate evening;
        int minutesToHall;  ///< from midnight; Cairo's clock skips the hour
    } nights[] = {{"Africa/Cairo", {2027, 4, 29}, 0},
                  {"Europe/Berlin", {2027, 3, 28}, 30},
                  {"Europe/Berlin", {2027, 10, 31}, 30}};
    for (const auto& [zone, evening, minutesToHall] : nights) {
        const QDateTime noon(evening, {12, 0}, QTimeZone(zone));
        TieToSunset(bar, noon, {23, 30});
        TieToSunset(hall, noon, {0, 30});
        const QDateTime midnight = noon.addSecs(12 * 3600);
        EXPECT_EQ(Fired(midnight.addSecs(-30 * 60 - 2)), "Bar ") << zone;
        EXPECT_EQ(Fired(midnight.addSecs(minutesToHall * 60 - 2)), "Hall ") << zone;
    }
}

TEST_F(TimeEvents, FireAlsoWhereSummerTimeBeginsAtMidnightOrIsTheUsualTime) {
    Add("Off", {0, 30});
    Add("Due", {1, 0});
    Add("Later", {1, 30});
    EXPECT_EQ(Fired({QDate(2026, 4, 23), {23, 59, 58}, QTimeZone("Africa/Cairo")}), "Off Due ");
    EXPECT_EQ(Fired({QDate(2026, 3, 29), {0, 59, 58}, QTimeZone("Europe/Dublin")}), "Due Later ");
}

TEST_F(TimeEvents, FireOnceWhereTheClockGoesBack) {
    Add("Doors", {2, 30});
    TimeEventClass& bell = Add("Bell", {2, 29, 59});
    bell.repeatCount = 2;
    bell.repeatInterval = 3600;
    const auto inBerlin = [](const QTime& utc) {
        return QDateTime(QDate(2026, 10, 25), utc, Qt::UTC).toTimeZone(QTimeZone("Europe/Berlin"));
    };
    EXPECT_EQ(Fired(inBerlin({0, 29, 58})), "Bell Doors ");
    clock().Advance(1h - 3s);
    EXPECT_EQ(Fired(inBerlin({1, 29, 58})), "") << "summer time ends at three";
    clock().Advance(1h - 3s);
    EXPECT_EQ(Fired(inBerlin({2, 29, 58})), "Bell ");

    EXPECT_EQ(Fired(At({2, 29, 58})), "Bell Doors ");
    EXPECT_EQ(Fired(At({2, 29, 57}), 5s), "") << "set right by some seconds";
    clock().Advance(10min);
    EXPECT_EQ(Fired(At({2, 29, 58})), "Bell Doors ") << "set back by hand";

    TimeEventClass& late = Add("Late", {23, 59, 59});
    late.repeatCount = 1;
    late.repeatInterval = 2;
    EXPECT_EQ(Fired(At({23, 59, 58}), 5s), "Late Late ");
    EXPECT_EQ(Fired(At({23, 59, 58}), 5s), "") << "set right across midnight";
}

TEST_F(TimeEvents, SurviveAnEditInTheirSecond) {
    Add("Doors", {8, 0});
    SetLocalTime(At({7, 59, 59, 970}));
    Tick();
    SetLocalTime(At({8, 0, 0, 5}));
    timeEventPagePool->RebuildSchedule();
    EXPECT_EQ(Fired(At({8, 0, 0, 5})), "Doors ");
}

TEST_F(TimeEvents, FollowTheSun) {
    showSettings->longitude = 772000;  // Delhi, where the sun sets at 19:18 on that day
    showSettings->latitude = 286000;
    Add("Foyer", {}).kind = TimeEventClass::Kind::Sunset;
    const auto inDelhi = [](const QTime& time) { return QDateTime(QDate(2026, 6, 8), time, Qt::OffsetFromUTC, 19800); };
    EXPECT_EQ(Fired(inDelhi({19, 15}), 60s), "");
    EXPECT_EQ(Fired(inDelhi({19, 16}), 180s), "Foyer ");
}
