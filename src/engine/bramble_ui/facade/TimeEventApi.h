#pragma once

#include <QList>
#include <QStringList>
#include <QTime>
#include <optional>

#include "core/Handle.h"
#include "records/StoredMacroClass.h"

/// The timings that the screen offers. The engine knows more, dawn and dusk: they read as none.
enum class TimeEventType { none, atTime, atSunrise, atSunset, beforeSunrise, afterSunrise, beforeSunset, afterSunset };

/// What becomes of an event today.
enum class TimeEventStatus { notToday = 1, next, skippingNext, ran, skipped, missed };

/// All that the list and the form show of a time event.
struct TimeEventRow {
    Handle event{};
    QString name{};
    TimeEventType type = TimeEventType::none;
    QTime time{};  ///< of the day; or how long before or after the sun's
    int days = 0;  ///< bit 0 Monday to bit 6 Sunday
    TimeEventStatus status = TimeEventStatus::notToday;
    QTime timeToday{};             ///< the next, or else the last
    bool isAfterMidnight = false;  ///< that time is tomorrow's

    bool hasOffset() const { return type >= TimeEventType::beforeSunrise; }
};

/// The time events of all pages as one list. Its order is the operator's for as long as the show is open; files have
/// no place for it. Every change is in the day's schedule at once.
class TimeEventApi {
  public:
    static QList<TimeEventRow> timeEvents();
    static int timeEventCount();
    /// By TimeEventType.
    static QStringList timeEventTypeNames();
    /// Whether the screen's language counts the hours of the day so.
    static bool hasTwelveHours();
    static QString timeOfDayText(QTime time);
    /// "After Sunset 00:30:00 (-M-----)".
    static QString timeEventText(const TimeEventRow& event);

    /// Returns its position, the last; -1 without a show.
    static int addTimeEvent(const QString& name, QTime time, TimeEventType type, int days);
    static void deleteTimeEvent(int index);
    static void moveTimeEvent(int from, int to);

    static void setTimeEventName(int index, const QString& name);
    static void setTimeEventTime(int index, QTime time);
    static void setTimeEventType(int index, TimeEventType type);
    static void setTimeEventDays(int index, int days);
    static void setTimeEventEnabled(int index, bool isEnabled);

    static std::optional<StoredMacroClass> timeEventMacro(int index);
    static void setTimeEventMacro(int index, const StoredMacroClass& macro);
    /// Now, and without touching the schedule.
    static void runTimeEventMacro(int index);
};
