/*
 * Tests when timed events run by placing the wall clock shortly before an event is due, letting
 * some time pass and asking what ran. The script of an event appends the event's name to the Lua
 * variable `fired`, so an expected text gives both the events and their order. Within a test the
 * events and what they remember carry over from one call of Fired to the next, so the order of
 * those calls matters. The cases cover days of the week, midnight, the two changes of summer time,
 * clocks set by hand, and the sun.
 */
#include <QTimeZone>

#include "AutomatedShow.h"
#include "records/ShowSettings.h"
#include "triggers/AstronomicalClock.h"
#include "triggers/TimeEventClass.h"

namespace {
class TimeEvents : public AutomatedShow {
  protected:
    // Appending to a variable that was never set is an error in Lua, so the text has to exist
    // before the first event runs.
    TimeEvents() { Run("fired = ''"); }

    // Tests keep the returned reference while they add more events, so an event must stay where it
    // is in memory when the page grows.
    TimeEventClass& Add(const QString& name, const QTime& time) {
        TimeEventClass& event = *events->CreateEvent();
        event.name = name;
        event.seconds = SecondsOfDay(time);
        event.action.script = "fired = fired .. KX.GetScriptSource('name') .. ' '";
        return event;
    }
    TimeEventClass& AddAfterSunset(int seconds) {
        TimeEventClass& event = Add("Sunset", {});
        event.kind = TimeEventClass::Kind::Sunset;
        event.relation = TimeEventClass::Relation::After;
        // For this kind the number is a distance from sunset, not a time of day, so it replaces
        // what Add made of the empty time.
        event.seconds = seconds;
        return event;
    }
    /// Sets the wall clock, lets some time pass, and tells which events ran.
    std::string Fired(const QDateTime& from, std::chrono::milliseconds time = 3s) {
        SetLocalTime(from);
        Pass(time);
        // Printing and emptying go together, so that the next result holds only what ran after
        // this one.
        return Run("print(fired) fired = ''");
    }
    /// A Monday, unless told otherwise.
    static QDateTime At(const QTime& time, int day = 8) { return QDateTime(QDate(2026, 6, day), time, Qt::UTC); }

    // Initialised after the base class and before the constructor's body, so the pool must exist
    // once AutomatedShow is built.
    TimeEventPageClass* const events = timeEventPagePool->CreatePage("Foyer");
};
}  // namespace

TEST_F(TimeEvents, FireOnceOnTheirDays) {
    // Bit 0 of the mask is Monday, so 31 means Monday to Friday, and Doors stays silent on
    // Saturday the 13th.
    Add("Doors", {8, 0}).dayMask = 31;
    Add("Bar", {8, 0}).disabled = 1;
    // The count is of runs after the first. With the interval left as it is, Bell runs at 7:59:59
    // and 8:59:59, but no longer at 9:59:59.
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
    // Bit 1 is Tuesday. The midnight that ends Monday the 8th already belongs to Tuesday, so the
    // event runs then and not one night later.
    Add("Midnight", {0, 0}).dayMask = 2;
    TimeEventClass& repeated = Add("Again", {0, 0});
    repeated.repeatCount = 1;
    repeated.repeatInterval = 1;
    EXPECT_EQ(Fired(At({23, 59, 58}), 5s), "Late Midnight Again Again ");
    EXPECT_EQ(Fired(At({23, 59, 58}, 9), 5s), "Late Again Again ");

    SetLocalTime(At({23, 59, 58}, 15));
    // This tick gives the schedule a time to go on from. The next one comes at 0:00:02, and what
    // was due in between must still run, in order.
    Tick();
    EXPECT_EQ(Fired(At({0, 0, 2}, 16)), "Late Midnight Again Again ") << "a tick took four seconds";
}

TEST_F(TimeEvents, FireInTheNightWhenSummerTimeBegins) {
    // In Berlin the clock goes from 2:00 to 3:00 in this night, so 2:30 doesn't exist. Off must
    // run at the jump, before Due.
    Add("Off", {2, 30});
    TimeEventClass& bell = Add("Bell", {1, 0});
    bell.repeatCount = 10;
    bell.repeatInterval = 900;
    Add("Due", {3, 0});
    const auto inBerlin = [](const QTime& time, int day = 29) {
        return QDateTime(QDate(2026, 3, day), time, QTimeZone("Europe/Berlin"));
    };
    // The settings hold ten-thousandths of a degree: 525000 is the 52.5 that is passed to SunTimes
    // below.
    showSettings->latitude = 525000;
    showSettings->longitude = 134000;
    TimeEventClass& sun = Add("Sun", {});
    sun.kind = TimeEventClass::Kind::Sunrise;
    sun.relation = TimeEventClass::Relation::Before;
    // Puts the event at 3:30 by choosing the distance from sunrise to match. Were sunrise at 6:45,
    // the distance would be 11700 seconds.
    sun.seconds = static_cast<int>(SunTimes(inBerlin({12, 0}), 13.4, 52.5).sunrise * 3600) - SecondsOfDay({3, 30});
    EXPECT_EQ(Fired(inBerlin({1, 59, 58})), "Bell Off Due ");
    EXPECT_EQ(Fired(inBerlin({3, 29, 58})), "Bell Sun ") << "the sun doesn't know of summer time";
    EXPECT_EQ(Fired(inBerlin({1, 59, 58}, 30)), "Bell ");
    EXPECT_EQ(Fired(inBerlin({2, 59, 58}, 30)), "Bell Due ") << "set forward by hand: what lies between is left out";
}

TEST_F(TimeEvents, FireOnceADayWhateverTheClockDoes) {
    constexpr int day = 24 * 3600, halfAnHour = 1800;
    std::vector<TimeEventClass*> all;
    for (int time = 0; time < day; time += halfAnHour) all.push_back(&Add("Clock", QTime(0, 0).addSecs(time)));
    // Offsets end at 14:30 hours. Sunset at the equator is near 18:00, so the latest event comes
    // about 8:30 the next morning, well before the span watched below ends at 11:59.
    for (int offset = 0; offset < 15 * 3600; offset += halfAnHour) all.push_back(&AddAfterSunset(offset));
    TimeEventClass& atChange = *all.back();
    showSettings->latitude = 0;
    for (const char* const id : {"Europe/Berlin", "Africa/Cairo", "America/Nuuk", "Australia/Lord_Howe"}) {
        const QTimeZone zone(id);
        for (const QTimeZone::OffsetData& change : zone.transitions(At({0, 0}), At({0, 0}).addYears(1))) {
            // Noon before the change. When Berlin goes back to 2:00 on 25 October, twelve hours
            // earlier is 14:00 on the 24th, so noon of the 24th is taken.
            const QDateTime noon(change.atUtc.toTimeZone(zone).addSecs(-day / 2).date(), {12, 0}, zone);
            // The sun moves one degree in 240 seconds, so this longitude puts the sun's noon close
            // to noon on the clock: an offset of 3600 seconds gives 15 degrees.
            const double longitude = noon.offsetFromUtc() / 240.0;
            showSettings->longitude = static_cast<int>(longitude * 10000);
            const double sunset = SunTimes(noon, longitude, 0).sunset * 3600;
            // Moves the last sunset event onto the very moment of the change. If that is 14 hours
            // after noon and sunset is at 18:00, the result is 14 + 12 - 18 = 8 hours.
            atChange.seconds = static_cast<int>(noon.secsTo(change.atUtc) + day / 2 - sunset);
            std::map<TimeEventClass*, std::vector<QDateTime>> runs;
            SetLocalTime(noon.addSecs(-60));
            // Runs from 11:59 to 11:59 two days later by the clock, which may be more or less than
            // 48 hours. Each time of day comes up on two days, and noon isn't met a third time.
            for (auto left = GetLocalTime().secsTo(noon.addDays(2)) - 60; left > 0; left -= 5) {
                clock().Advance(5s);
                timeEventPagePool->RunDueEvents(GetLocalTime());
                for (TimeEventClass* const event : all) {
                    // An event that ran in this step bears the engine's present time, which
                    // differs from step to step because the clock was advanced first.
                    if (event->firedAt == GetEngineTimeMs()) runs[event].push_back(GetLocalTime());
                }
            }
            for (TimeEventClass* const event : all) {
                const std::vector<QDateTime>& times = runs[event];
                const std::string which = event->name.toStdString() + " " + std::to_string(event->seconds) + " " + id;
                ASSERT_EQ(times.size(), 2) << which;
                const bool isOfSun = event->kind == TimeEventClass::Kind::Sunset;
                // Events of the sun keep a day's distance in real time, also across a change;
                // those of the clock may shift with it.
                if (isOfSun) EXPECT_NEAR(times[0].secsTo(times[1]), day, 60) << which;
            }
        }
    }
}

TEST_F(TimeEvents, FireAlsoWhereSummerTimeBeginsAtMidnightOrIsTheUsualTime) {
    Add("Off", {0, 30});
    Add("Due", {1, 0});
    Add("Later", {1, 30});
    EXPECT_EQ(Fired({QDate(2026, 4, 23), {23, 59, 58}, QTimeZone("Africa/Cairo")}), "Off Due ");
    // Here the clock goes from 1:00 to 2:00, so both times lie in the missing hour and Earlier is
    // expected to stay out: Off at 0:30 is long past.
    EXPECT_EQ(Fired({QDate(2026, 3, 29), {0, 59, 58}, QTimeZone("Europe/Dublin")}), "Due Later ");
}

TEST_F(TimeEvents, FireOnceWhereTheClockGoesBack) {
    Add("Doors", {2, 30});
    TimeEventClass& bell = Add("Bell", {2, 29, 59});
    bell.repeatCount = 2;
    bell.repeatInterval = 3600;
    // Takes UTC because 2:29:58 comes twice in this night: 0:29:58 and 1:29:58 UTC both show it.
    const auto inBerlin = [](const QTime& utc) {
        return QDateTime(QDate(2026, 10, 25), utc, Qt::UTC).toTimeZone(QTimeZone("Europe/Berlin"));
    };
    EXPECT_EQ(Fired(inBerlin({0, 29, 58})), "Bell Doors ");
    // Together with the three seconds of Fired this makes one hour, as much as the wall clock's
    // UTC moves, so the step doesn't look like a clock set by hand.
    clock().Advance(1h - 3s);
    EXPECT_EQ(Fired(inBerlin({1, 29, 58})), "") << "summer time ends at three";
    clock().Advance(1h - 3s);
    EXPECT_EQ(Fired(inBerlin({2, 29, 58})), "Bell ");

    EXPECT_EQ(Fired(At({2, 29, 58})), "Bell Doors ");
    EXPECT_EQ(Fired(At({2, 29, 57}), 5s), "") << "set right by some seconds";
    // After a correction of some seconds nothing may run twice. Ten minutes are too much for that,
    // so the same times count as new.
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
    // The second of Doors has begun, but no tick has seen it yet. A schedule that started afresh
    // from the present time would lose the event.
    timeEventPagePool->RebuildSchedule();
    EXPECT_EQ(Fired(At({8, 0, 0, 5})), "Doors ");
}

TEST_F(TimeEvents, FollowTheSun) {
    showSettings->longitude = 772000;  // Delhi, where the sun sets at 19:18 on that day
    showSettings->latitude = 286000;
    Add("Foyer", {}).kind = TimeEventClass::Kind::Sunset;
    const auto inDelhi = [](const QTime& time) { return QDateTime(QDate(2026, 6, 8), time, Qt::OffsetFromUTC, 19800); };
    // The two spans pin sunset down to between 19:16 and 19:19.
    EXPECT_EQ(Fired(inDelhi({19, 15}), 60s), "");
    EXPECT_EQ(Fired(inDelhi({19, 16}), 180s), "Foyer ");
}
