#pragma once

#include <QDateTime>
#include <chrono>
#include <cstdint>

/// The engine's one clock: steady milliseconds since the program first asked for the time, and the local date and
/// time beside them. Every thread may read it. A test holds it still and moves it with HeldClock.
struct EngineClock {
    using duration = std::chrono::milliseconds;
    using rep = duration::rep;
    using period = duration::period;
    using time_point = std::chrono::time_point<EngineClock>;
    static constexpr bool is_steady = true;
};

/// A moment on the engine's clock. It has 64 bits here and is cut to 32 only in files and on the wire.
using EngineTime = EngineClock::time_point;

EngineTime GetEngineTimeMs();
QDateTime GetLocalTime();

/// While one lives, the clock stands still at the local time given and moves only by Advance.
class HeldClock {
  public:
    explicit HeldClock(const QDateTime& localTime = QDateTime(QDate(2026, 6, 1), QTime(20, 0)));
    ~HeldClock();
    HeldClock(const HeldClock&) = delete;
    HeldClock& operator=(const HeldClock&) = delete;

    void Advance(std::chrono::milliseconds by);
    void SetLocalTime(const QDateTime& localTime);
};

/// A day as the engine stores it: year, month and day in the bytes from bit 16, 8 and 0.
int PackDate(const QDate& date);
int SecondsOfDay(const QTime& time);
