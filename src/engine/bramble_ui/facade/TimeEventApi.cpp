/*
 * Presents the events of all time event pages as one list and edits them by their position in it.
 * The order is shared state in facadeState and is brought up to date at each lookup, so a position
 * is good only until events come or go. The setters go through editEvent, which finds the event,
 * changes it, rebuilds the schedule and marks the show as modified. Methods here take EngineAccess
 * while a caller already holds it, so it must allow nesting.
 */
#include "bramble_ui/facade/TimeEventApi.h"

#include <QLocale>
#include <algorithm>

#include "bramble_ui/facade/EngineAccess.h"
#include "core/EngineClock.h"
#include "core/ShowModified.h"
#include "triggers/TimeEventClass.h"

namespace {
using Kind = TimeEventData::Kind;
using Relation = TimeEventData::Relation;

/// By TimeEventType.
constexpr struct Timing {
    Kind kind;
    Relation relation;
} timings[] = {
    {Kind::Never, Relation::At},      {Kind::FixedTime, Relation::At},   {Kind::Sunrise, Relation::At},
    {Kind::Sunset, Relation::At},     {Kind::Sunrise, Relation::Before}, {Kind::Sunrise, Relation::After},
    {Kind::Sunset, Relation::Before}, {Kind::Sunset, Relation::After},
};

/// What files hold for an event that is switched off.
constexpr std::int32_t disabledForEver = 0x0BFFFFFF;

// A relation other than Before or After is looked up as At. Pairs that the table lacks, such as a
// fixed time with an offset, read as none.
TimeEventType typeOf(const TimeEventClass& event) {
    const bool hasOffset = event.relation == Relation::Before || event.relation == Relation::After;
    const auto timing = std::ranges::find_if(timings, [&](const Timing& candidate) {
        return candidate.kind == event.kind && candidate.relation == (hasOffset ? event.relation : Relation::At);
    });
    // The row number is the enum's value: Sunset with Before stands in row 6, which is
    // beforeSunset. The table and the enum must therefore keep the same order.
    return timing == std::end(timings) ? TimeEventType::none : static_cast<TimeEventType>(timing - timings);
}

constexpr std::int64_t secondsOfDay = 24 * 3600;
// Seconds past midnight wrap into the next day: 90000 leaves 3600 and gives 01:00.
QTime timeOf(std::int64_t seconds) { return QTime(0, 0).addSecs(static_cast<int>(seconds % secondsOfDay)); }

/// The operator's order, brought up to date: scripts may have added and deleted events.
std::vector<Handle>& listedEvents(const EngineAccess& engine) {
    // This is the stored order itself and not a copy, so callers that hold the engine may change
    // it in place.
    std::vector<Handle>& order = facadeState.show.timeEventOrder;
    // Without a show every handle is dropped.
    std::erase_if(order, [&](Handle event) { return !engine || timeEventPool->Find(event) == nullptr; });
    if (!engine) return order;
    for (const Handle pageHandle : timeEventPagePool->orderedPages) {
        const TimeEventPageClass* const page = timeEventPagePool->Find(pageHandle);
        if (page == nullptr) continue;
        for (const Handle event : page->items) {
            // Events that aren't in the order yet go to its end, so those already there keep their
            // relative positions.
            if (timeEventPool->Find(event) != nullptr && std::ranges::find(order, event) == order.end())
                order.push_back(event);
        }
    }
    return order;
}

TimeEventClass* findEvent(const EngineAccess& engine, int index) {
    const std::vector<Handle>& order = listedEvents(engine);
    return index < 0 || index >= std::ssize(order) ? nullptr : timeEventPool->Find(order[std::size_t(index)]);
}

// An index outside the list changes nothing and doesn't mark the show as modified. The edit may
// delete the event, so the event must not be used after the call.
void editEvent(int index, const std::function<void(TimeEventClass&)>& edit) {
    const EngineAccess engine;
    TimeEventClass* const event = findEvent(engine, index);
    if (event == nullptr) return;
    edit(*event);
    timeEventPagePool->RebuildSchedule();
    SetShowModified(true);
}
}  // namespace

QList<TimeEventRow> TimeEventApi::timeEvents() {
    const EngineAccess engine;
    const QDateTime now = GetLocalTime();
    // The engine's clock gives the time that it has run, and now less that time is when it
    // started.
    const QDateTime programStart = now.addMSecs(-GetEngineTimeMs().time_since_epoch().count());
    QList<TimeEventRow> rows;
    for (const Handle handle : listedEvents(engine)) {
        // listedEvents has just removed the handles that the pool doesn't know, and the engine is
        // still held, so Find can't return null here.
        const TimeEventClass& event = *timeEventPool->Find(handle);
        const auto [second, state] = event.ComputeNextOccurrence(now);
        // The numbers of TimeEventStatus must match the states that the engine returns.
        auto status = static_cast<TimeEventStatus>(state);
        // What became of it before the program ran nobody knows.
        const bool isKnown = now.date().startOfDay().addSecs(second) >= programStart;
        // If the program started at 14:00, an event of 09:00 that the engine calls missed is shown
        // as notToday; one of 15:00 stays missed.
        if (status == TimeEventStatus::missed && !isKnown) status = TimeEventStatus::notToday;
        rows.append({handle, event.name, typeOf(event), timeOf(event.seconds), event.dayMask, status, timeOf(second),
                     second >= secondsOfDay});
    }
    return rows;
}

int TimeEventApi::timeEventCount() {
    const EngineAccess engine;
    return static_cast<int>(listedEvents(engine).size());
}

QStringList TimeEventApi::timeEventTypeNames() {
    // The texts stand in the order of TimeEventType, whose value timeEventText uses as the index.
    return {FacadeCore::tr("None"),          FacadeCore::tr("At Time"),        FacadeCore::tr("At Sunrise"),
            FacadeCore::tr("At Sunset"),     FacadeCore::tr("Before Sunrise"), FacadeCore::tr("After Sunrise"),
            FacadeCore::tr("Before Sunset"), FacadeCore::tr("After Sunset")};
}

bool TimeEventApi::hasTwelveHours() {
    // Qt writes the AM/PM marker as a or ap in either case, as in "h:mm AP"; a format such as
    // "HH:mm" has none.
    return QLocale().timeFormat(QLocale::ShortFormat).contains('a', Qt::CaseInsensitive);
}

QString TimeEventApi::timeOfDayText(QTime time) { return time.toString(hasTwelveHours() ? "h:mm:ss ap" : "hh:mm:ss"); }

QString TimeEventApi::timeEventText(const TimeEventRow& event) {
    QString text = event.type == TimeEventType::none ? "---" : timeEventTypeNames()[static_cast<int>(event.type)];
    if (event.type == TimeEventType::atTime) text += ' ' + timeOfDayText(event.time);
    if (event.hasOffset()) text += event.time.toString(" hh:mm:ss");
    QString days;
    // The text begins with Sunday though bit 0 is Monday. Qt numbers Monday 1 to Sunday 7, so
    // Sunday tests bit 6. A mask of 1 gives (-M-----), and a mask of 0 gives seven dashes without
    // brackets.
    for (const int day : {Qt::Sunday, Qt::Monday, Qt::Tuesday, Qt::Wednesday, Qt::Thursday, Qt::Friday, Qt::Saturday}) {
        days += event.days & 1 << (day - Qt::Monday) ? QLocale().dayName(day, QLocale::ShortFormat).left(1) : "-";
    }
    return text + " " + (event.days == 0 ? days : "(" + days + ")");
}

int TimeEventApi::addTimeEvent(const QString& name, QTime time, TimeEventType type, int days) {
    const EngineAccess engine;
    if (!engine) return -1;
    const std::vector<Handle>& pages = timeEventPagePool->orderedPages;
    // New events go to the first page, which is created if the show has none.
    TimeEventPageClass* const page =
        pages.empty() ? timeEventPagePool->CreatePage("Time Events") : timeEventPagePool->Find(pages.front());
    // The order is brought up to date before the event is created. The new handle is then pushed
    // once and stands last, and the setters below find it by that index while the engine stays
    // held.
    std::vector<Handle>& order = listedEvents(engine);
    order.push_back(page->CreateEvent()->handle);
    const int index = static_cast<int>(order.size()) - 1;
    setTimeEventName(index, name);
    setTimeEventTime(index, time);
    setTimeEventType(index, type);
    setTimeEventDays(index, days);
    return index;
}

void TimeEventApi::deleteTimeEvent(int index) {
    editEvent(index, [](const TimeEventClass& event) {
        // The handle is taken out of the order first, because the event it is read from is gone
        // after DeleteEvent.
        std::erase(facadeState.show.timeEventOrder, event.handle);
        timeEventPool->DeleteEvent(event.handle);
    });
}

void TimeEventApi::moveTimeEvent(int from, int to) {
    // The engine is released again after this count, so the list may be shorter by the time the
    // edit runs; hence the limit at the insertion.
    if (from == to || to < 0 || to >= timeEventCount()) return;
    editEvent(from, [to](const TimeEventClass& event) {
        std::vector<Handle>& order = facadeState.show.timeEventOrder;
        std::erase(order, event.handle);
        // The target is the position in the finished list: moving A in A, B, C from 0 to 2 first
        // leaves B, C and then gives B, C, A.
        order.insert(order.begin() + std::min<std::ptrdiff_t>(to, std::ssize(order)), event.handle);
    });
}

void TimeEventApi::setTimeEventName(int index, const QString& name) {
    editEvent(index, [&](TimeEventClass& event) { event.name = name; });
}

void TimeEventApi::setTimeEventTime(int index, QTime time) {
    editEvent(index, [&](TimeEventClass& event) {
        if (std::exchange(event.seconds, QTime(0, 0).secsTo(time)) != event.seconds) event.ForgetRun();
    });
}

void TimeEventApi::setTimeEventType(int index, TimeEventType type) {
    const auto row = static_cast<std::size_t>(type);
    // A type outside the table is treated as none, so the event never falls due.
    const Timing timing = timings[row < std::size(timings) ? row : 0];
    editEvent(index, [&](TimeEventClass& event) {
        event.kind = timing.kind;
        event.relation = timing.relation;
        // This is called even if the type is the one that the event already had.
        event.ForgetRun();
    });
}

void TimeEventApi::setTimeEventDays(int index, int days) {
    editEvent(index, [&](TimeEventClass& event) { event.dayMask = days; });
}

void TimeEventApi::setTimeEventEnabled(int index, bool isEnabled) {
    // Zero means switched on, so switching on clears whatever value was there.
    editEvent(index, [&](TimeEventClass& event) { event.disabled = isEnabled ? 0 : disabledForEver; });
}

std::optional<StoredMacroClass> TimeEventApi::timeEventMacro(int index) {
    const EngineAccess engine;
    const TimeEventClass* const event = findEvent(engine, index);
    // The caller gets a copy, which stays valid after the engine is released; it is empty if the
    // index has no event.
    return event == nullptr ? std::nullopt : std::optional(event->action);
}

void TimeEventApi::setTimeEventMacro(int index, const StoredMacroClass& macro) {
    editEvent(index, [&](TimeEventClass& event) { event.action = macro; });
}

void TimeEventApi::runTimeEventMacro(int index) {
    const EngineAccess engine;
    // A copy runs, for a script may delete its own event.
    if (const TimeEventClass* const event = findEvent(engine, index))
        runStoredMacro(StoredMacroClass(event->action), event->handle);
}
