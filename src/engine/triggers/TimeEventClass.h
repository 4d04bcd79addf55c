#pragma once

#include <QDateTime>

#include "core/EngineClock.h"
#include "records/StoredMacroClass.h"
#include "triggers/PagePool.h"

/// When a time event comes due, and what it then does.
struct TimeEventData {
    enum class Kind : std::int32_t { Never, FixedTime, Dawn, Sunrise, Sunset, Dusk };
    enum class Relation : std::int32_t { At = 1, Before, After };
    enum class State {
        NotToday = 1,
        Pending,
        PendingDisabled,  ///< comes due, and will be skipped
        Ran,
        Skipped,
        Passed,  ///< without coming due
    };
    /// A second of the day. Where an offset or a repetition leads beyond midnight it is a later one than the day has.
    struct Occurrence {
        std::int64_t time = -1;
        State state = State::NotToday;
        friend bool operator==(const Occurrence&, const Occurrence&) = default;
    };

    Handle page;
    QString name = "New Time Event";
    Kind kind = Kind::FixedTime;
    Relation relation = Relation::At;    ///< to the sun's time
    std::int32_t seconds = 8 * 3600;     ///< the second of the day; how long before or after the sun's time
    std::int32_t dayMask = 127;          ///< bit 0 Monday to bit 6 Sunday
    std::int32_t disabled = 0;           ///< when not 0 the event comes due, but runs nothing
    std::int32_t repeatInterval = 3600;  ///< in seconds
    std::int32_t repeatCount = 0;        ///< occurrences of a day after the first
    std::int32_t dateStep = 1;           ///< in days
    std::int32_t dateRepeatCount = 0;    ///< repetitions of each date, within its month
    std::vector<std::int32_t> dates;     ///< packed, 0 standing for any day, month or year; none: every date
    std::vector<std::int32_t> excludedDates;
    StoredMacroClass action;

    // Not kept in files.
    Occurrence next;       ///< as last scheduled
    QDateTime fired;       ///< when the event last came due
    EngineTime firedAt{};  ///< the same on the engine's clock, which nobody sets
    int firedTime = -1;    ///< the second of that day for which it stood in the schedule
    bool hasRun = false;   ///< the action ran then; otherwise it was skipped
};

/// An action that runs by itself at a time of day. Owned by its pool; it belongs to a page. Guarded by the engine lock.
class TimeEventClass : public FileObjectClass, public TimeEventData {
  public:
    TimeEventClass() : FileObjectClass("!TEV", 0) {}

    /// The next time of today's, or of those that yesterday's event still has after midnight; or else today's last one
    /// and what became of it.
    Occurrence ComputeNextOccurrence(const QDateTime& now) const;

    /// The event has come due, for that second of the day.
    void Fire(const QDateTime& now, int second);
    /// Another timing: whatever ran by the old one says nothing of it.
    void ForgetRun() { fired = {}; }

    void OnRelease() override { static_cast<TimeEventData&>(*this) = {}; }
    QString Read(ShowFileStream& stream, int, ShowObjectList*) override { return Transfer(stream); }
    QString Write(ShowFileStream& stream) override { return Transfer(stream); }

  private:
    QString Transfer(ShowFileStream& stream);
    /// The next occurrence of one day's event, as seen from the beginning of that day.
    Occurrence FindOccurrenceOfDay(const QDateTime& now, int daysAgo) const;
    bool IsOnDate(const QDate& date) const;
    /// Whether times that come before the last run are about to pass once more, as at the end of summer time or when
    /// the clock was set right. Who sets it back by more than minutes wants the day's events again.
    bool IsTimeRepeated(const QDateTime& now) const;
    bool IsRepeatedOn(int today, int start) const;
    std::optional<std::int64_t> FirstTimeOfDay(const QDateTime& day) const;
};

class MapTimeEventsClass : public PoolOf<TimeEventClass> {
  public:
    using PoolOf::PoolOf;
    /// Takes an event off its page and deletes it; false when there is none.
    bool DeleteEvent(Handle event);
};
inline std::unique_ptr<MapTimeEventsClass> timeEventPool;

/// Holds time events in their order; they go with it.
class TimeEventPageClass : public ItemPageClass {
  public:
    TimeEventPageClass() : ItemPageClass("!TEP", 0) {}

    TimeEventClass* CreateEvent(Handle requested = {}) { return CreateItem(timeEventPool, requested); }

    void OnRelease() override { Release(timeEventPool); }
    QString Read(ShowFileStream& stream, int, ShowObjectList*) override { return Transfer(stream); }
    QString Write(ShowFileStream& stream) override { return Transfer(stream); }

  private:
    QString Transfer(ShowFileStream& stream);
};

/// The pages, and the schedule of what is still to come today.
class MapTimeEventPageClass : public PagePoolOf<TimeEventPageClass> {
  public:
    using PagePoolOf::PagePoolOf;

    /// Belongs after every change of an event. Moves the change stamp of each page that looks different then.
    void RebuildSchedule();
    /// Called once a tick: fires the events whose second has come, unless it is more than five seconds ago, and keeps
    /// the schedule up with the time.
    void RunDueEvents(const QDateTime& now);

    struct DueEvent {
        std::int64_t time;  ///< second of the day
        Handle event;
        friend auto operator<=>(const DueEvent&, const DueEvent&) = default;
    };
    std::vector<DueEvent> schedule;  ///< ascending

  private:
    /// Of the day of that moment.
    void RunDueEventsOfDay(const QDateTime& now);
    void RebuildSchedule(const QDateTime& now);

    QDateTime lastRun_;  ///< up to when events have been fired
    int lastMinute_ = -1;
};
inline std::unique_ptr<MapTimeEventPageClass> timeEventPagePool;
