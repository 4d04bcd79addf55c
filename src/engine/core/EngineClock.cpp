/*
 * Answers what time it is from one of three sources: a moment fixed for the calling thread by
 * OneAfterTheOther, the value held by HeldClock, or the steady clock. The fixed moment goes before
 * the held one and concerns engine time only. heldMs also switches the local time over, so
 * HeldClock fills heldLocal before it sets heldMs.
 */
#include "core/EngineClock.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <optional>

#include "core/OneAfterTheOther.h"
#include "core/StartTime.h"

namespace {
constexpr std::int64_t running = -1;
std::atomic<std::int64_t> heldMs = running;
std::mutex heldLocalMutex;
QDateTime heldLocal;
thread_local std::optional<StartTime> standing;
}  // namespace

EngineTime GetEngineTimeMs() {
    if (standing) return MomentOf(*standing);
    using std::chrono::steady_clock;
    static const steady_clock::time_point start = steady_clock::now();
    const std::int64_t held = heldMs.load(std::memory_order_relaxed);
    if (held != running) return EngineTime(std::chrono::milliseconds(held));
    return EngineTime(std::chrono::duration_cast<std::chrono::milliseconds>(steady_clock::now() - start));
}

StartTime TakeStartTime() {
    constexpr std::chrono::nanoseconds next(1);
    if (standing) return *standing += next;
    static StartTime last;
    const EngineTime now = GetEngineTimeMs();
    // Calls within one millisecond stay apart by a nanosecond each: at 500 ms the results are 500
    // ms, then 500 ms + 1 ns, then 500 ms + 2 ns.
    return last = MomentOf(last) == now ? last + next : now;
}

// With a count of 3 at 1000 ms, places 0, 1 and 2 stand at 997, 998 and 999 ms, all before the
// present.
OneAfterTheOther::OneAfterTheOther(std::size_t count) : first_(GetEngineTimeMs() - std::chrono::milliseconds(count)) {
    standing = first_;
}
OneAfterTheOther::~OneAfterTheOther() { standing.reset(); }
void OneAfterTheOther::MoveTo(std::size_t place) { standing = first_ + std::chrono::milliseconds(place); }

QDateTime GetLocalTime() {
    if (heldMs.load(std::memory_order_relaxed) == running) return QDateTime::currentDateTime();
    std::scoped_lock guard(heldLocalMutex);
    return heldLocal;
}

HeldClock::HeldClock(const QDateTime& localTime) {
    SetLocalTime(localTime);
    heldMs = GetEngineTimeMs().time_since_epoch().count();
}

HeldClock::~HeldClock() { heldMs = running; }

void HeldClock::Advance(std::chrono::milliseconds by) {
    std::scoped_lock guard(heldLocalMutex);
    heldLocal = heldLocal.addMSecs(by.count());
    heldMs += by.count();
}

void HeldClock::SetLocalTime(const QDateTime& localTime) {
    std::scoped_lock guard(heldLocalMutex);
    heldLocal = localTime;
}

// 2026-06-01 gives 0x07EA0601, so packed dates compare in calendar order.
int PackDate(const QDate& date) { return date.year() << 16 | date.month() << 8 | date.day(); }

int SecondsOfDay(const QTime& time) { return time.hour() * 3600 + time.minute() * 60 + time.second(); }
