#include "triggers/TimeEventClass.h"

#include <QTimeZone>
#include <algorithm>

#include "core/MessageLogClass.h"
#include "records/ShowFileStream.h"
#include "records/ShowSettings.h"
#include "triggers/AstronomicalClock.h"

using namespace std::chrono_literals;

namespace {
constexpr std::int64_t secondsOfDay = 24 * 3600;
constexpr int latestSeconds = 5;  ///< what came due longer ago isn't run any more

/// A stored date whose open parts are taken from today.
int FillIn(int date, int today) {
    for (const int part : {0xFF, 0xFF00, ~0xFFFF}) {
        if ((date & part) == 0) date |= today & part;
    }
    return date;
}
}  // namespace

QString TimeEventClass::Transfer(ShowFileStream& stream) {
    stream(page, name, kind, relation, seconds, dayMask, disabled, repeatInterval, repeatCount, dateStep,
           dateRepeatCount, dates, excludedDates, action, Zeros{64});
    return stream.ErrorFor("time event");
}

TimeEventClass::Occurrence TimeEventClass::ComputeNextOccurrence(const QDateTime& now) const {
    const auto isPending = [](const Occurrence& occurrence) {
        return occurrence.state == State::Pending || occurrence.state == State::PendingDisabled;
    };
    Occurrence late = FindOccurrenceOfDay(now, 1);
    late.time -= secondsOfDay;
    const Occurrence today = FindOccurrenceOfDay(now, 0);
    return isPending(late) && (!isPending(today) || late.time < today.time) ? late : today;
}

TimeEventClass::Occurrence TimeEventClass::FindOccurrenceOfDay(const QDateTime& now, int daysAgo) const {
    // The sun knows nothing of summer time, so today's clock tells its times of an earlier day, too.
    const QDateTime day = now.toOffsetFromUtc(now.offsetFromUtc()).addDays(-daysAgo);
    const std::optional<std::int64_t> first = FirstTimeOfDay(day);
    if (!first || !IsOnDate(day.date())) return {};
    std::int64_t time = *first;
    std::int64_t timeNow = SecondsOfDay(now.time()) + daysAgo * secondsOfDay;
    std::optional<std::int64_t> lastRun;
    if (fired.isValid()) lastRun = firedTime + (daysAgo + now.date().daysTo(fired.date())) * secondsOfDay;
    const auto hasFired = [&] { return lastRun == time; };
    if (lastRun && IsTimeRepeated(now)) timeNow = std::max(timeNow, *lastRun);
    std::int64_t repeats = 0;
    if (timeNow >= time && repeatInterval > 0 && repeatCount > 0) {
        repeats = std::min<std::int64_t>(repeatCount, (timeNow - time) / repeatInterval);
        time += repeats * repeatInterval;
    }
    // The first schedule of a day is made in the very second of midnight: what is due then is still to come.
    const bool isDueAtMidnight = time == timeNow && time % secondsOfDay == 0 && !hasFired();
    if (!isDueAtMidnight && timeNow >= time && repeats < repeatCount && repeatInterval > 0) time += repeatInterval;
    if (timeNow < time || isDueAtMidnight) return {time, disabled == 0 ? State::Pending : State::PendingDisabled};
    if (!hasFired()) return {time, State::Passed};
    return {time, hasRun ? State::Ran : State::Skipped};
}

bool TimeEventClass::IsTimeRepeated(const QDateTime& now) const {
    constexpr auto longestCorrection = 5min;
    constexpr auto longestRepetition = 3h;  // later it is another time zone
    const auto passed = GetEngineTimeMs() - firedAt;
    return passed < longestRepetition && passed - std::chrono::milliseconds(fired.msecsTo(now)) < longestCorrection;
}

void TimeEventClass::Fire(const QDateTime& now, int second) {
    fired = now;
    firedAt = GetEngineTimeMs();
    firedTime = second;
    hasRun = disabled == 0;
    if (hasRun) runStoredMacro(action, handle);
    PostToConsole("Time Event " + name + (hasRun ? " occurred" : " skipped"));
}

bool TimeEventClass::IsOnDate(const QDate& date) const {
    if ((dayMask >> (date.dayOfWeek() - 1) & 1) == 0) return false;
    const int today = PackDate(date);
    const auto isToday = [&](int listed) { return FillIn(listed, today) == today; };
    if (std::ranges::any_of(excludedDates, isToday)) return false;
    return dates.empty() ||
           std::ranges::any_of(dates, [&](int listed) { return IsRepeatedOn(today, FillIn(listed, today)); });
}

/// Repetitions of a date stay in its month.
bool TimeEventClass::IsRepeatedOn(int today, int start) const {
    if (start == today) return true;
    const int days = (today & 0xFF) - (start & 0xFF);
    if (start >> 8 != today >> 8 || dateStep == 0 || days % dateStep != 0) return false;
    return days / dateStep > 0 && days / dateStep <= dateRepeatCount;
}

std::optional<std::int64_t> TimeEventClass::FirstTimeOfDay(const QDateTime& day) const {
    if (kind == Kind::FixedTime) return seconds;
    if (kind < Kind::Dawn || kind > Kind::Dusk) return {};
    constexpr double SunDay::*marks[] = {&SunDay::dawn, &SunDay::sunrise, &SunDay::sunset, &SunDay::dusk};
    constexpr double unitsPerDegree = 10000;
    const SunDay sun = SunTimes(day, showSettings->longitude / unitsPerDegree, showSettings->latitude / unitsPerDegree);
    const double hours = sun.*marks[static_cast<int>(kind) - static_cast<int>(Kind::Dawn)];
    const auto time = static_cast<std::int64_t>(hours * 3600);
    return relation == Relation::Before ? time - seconds : relation == Relation::After ? time + seconds : time;
}

bool MapTimeEventsClass::DeleteEvent(Handle event) { return timeEventPagePool->DeleteItem(*this, event); }

QString TimeEventPageClass::Transfer(ShowFileStream& stream) {
    stream(name, items, reservedValue, Zeros{100});
    return stream.ErrorFor("time event");
}

void MapTimeEventPageClass::RunDueEvents(const QDateTime& now) {
    // A schedule is for one day. In the first tick of a day the end of the old one is still due, and then midnight.
    if (lastRun_.isValid() && lastRun_.date() < now.date() && lastRun_.secsTo(now) <= latestSeconds) {
        const auto midnightBy = [&](const QDateTime& clock) {
            return QDateTime(now.date(), QTime(0, 0), QTimeZone(clock.offsetFromUtc()));
        };
        // Summer time may skip the first hour of a day, and then midnight was by the old clock. Or it skips the last.
        const QDateTime byOldClock = midnightBy(lastRun_);
        const QDateTime midnight = byOldClock <= now ? byOldClock : midnightBy(now);
        for (const QDateTime& missed : {midnight.addMSecs(-1), midnight}) {
            if (lastRun_ <= missed) RunDueEventsOfDay(missed);
        }
    }
    RunDueEventsOfDay(now);
}

void MapTimeEventPageClass::RunDueEventsOfDay(const QDateTime& now) {
    const int second = SecondsOfDay(now.time());
    const QDateTime last = std::exchange(lastRun_, now);
    // When summer time begins, the clock skips an hour. The house doesn't: its events run at the end of it. Those that
    // follow the sun are still to come. Ireland calls its winter the daylight time, so the distance to UTC tells.
    const auto skippedSeconds = [&] {
        const bool runsOn = last.isValid() && last <= now && last.secsTo(now) <= latestSeconds;
        return runsOn ? std::max(now.offsetFromUtc() - last.offsetFromUtc(), 0) : 0;
    };
    if (last.date() != now.date()) {
        RebuildSchedule(now);
    } else if (now.time() < last.time()) {  // what follows the sun may be due in this very second
        RebuildSchedule(last.toOffsetFromUtc(now.offsetFromUtc()));
    }
    const bool isNewMinute = std::exchange(lastMinute_, second / 60) != second / 60 || now < last;
    // A copy, for an action may change the schedule.
    const std::vector due(schedule.begin(), std::ranges::upper_bound(schedule, second, {}, &DueEvent::time));
    for (const auto& [time, handle] : due) {
        TimeEventClass* const event = timeEventPool->Find(handle);
        const int skipped = skippedSeconds();
        const bool isTooLate = second - time > latestSeconds && skipped == 0;
        if (event == nullptr || event->isFree || isTooLate) continue;
        const bool isToCome = event->kind != TimeEventClass::Kind::FixedTime && time > second - skipped;
        if (!isToCome) event->Fire(now, static_cast<int>(time));
    }
    if (isNewMinute || !due.empty()) RebuildSchedule(now);
}

void MapTimeEventPageClass::RebuildSchedule() {
    // A second that has begun since the last tick is still to come: an edit must not make its events pass unfired.
    const QDateTime now = GetLocalTime();
    const bool isJustAfterTick = lastRun_.isValid() && lastRun_ <= now && lastRun_.msecsTo(now) < 1000;
    RebuildSchedule(isJustAfterTick ? lastRun_ : now);
}

void MapTimeEventPageClass::RebuildSchedule(const QDateTime& now) {
    schedule.clear();
    timeEventPool->ForEach([&](TimeEventClass& event) {
        if (event.isFree) return;
        const TimeEventClass::Occurrence next = event.ComputeNextOccurrence(now);
        if (event.next != next) {
            event.next = next;
            if (TimeEventPageClass* const page = Find(event.page)) NextSequenceNumber(page->changeStamp);
        }
        using State = TimeEventClass::State;
        if (next.state == State::Pending || next.state == State::PendingDisabled) {
            schedule.push_back({next.time, event.handle});
        }
    });
    std::ranges::sort(schedule);
}
