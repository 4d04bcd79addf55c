/*
 * Runs the engine's two threads. One calls the tick in a plain loop until a flag ends it; the
 * other runs a Qt event loop, in which a timer calls the housekeeping until quit() ends it. Both
 * destructors block until run() has returned.
 */
#include "EngineThreads.h"

#include <QTimer>
#include <chrono>
#include <thread>

#include "EngineTick.h"
#include "Housekeeping.h"
#include "core/CrashHandler.h"
#include "core/EngineState.h"
#include "core/ThreadPriority.h"

EngineLoopThread::EngineLoopThread() { setObjectName("LOOP Thread"); }

EngineLoopThread::~EngineLoopThread() {
    isStopping_ = true;
    wait();
}

void EngineLoopThread::run() noexcept {
    using std::chrono::steady_clock;
    const CrashStack crashStack;
    GoFirst(ThreadPriority::Loop);
    constexpr std::chrono::milliseconds period(loopPeriodMs);
    loopIsRunning = true;
    steady_clock::time_point due = steady_clock::now();
    while (!isStopping_) {
        engineTick();
        // The beat is kept from start to start; after a long tick it begins anew instead of catching up.
        due += period;
        // With a period of 22 ms, a tick of 5 ms is followed by 17 ms of sleep; after one of 30 ms
        // the next starts 1 ms later.
        const auto earliest = steady_clock::now() + std::chrono::milliseconds(1);
        if (due < earliest) due = earliest;
        std::this_thread::sleep_until(due);
    }
    loopIsRunning = false;
}

BackgroundThreadClass::BackgroundThreadClass(PowerRequest requestPower) : requestPower_(std::move(requestPower)) {
    setObjectName("Housekeeping");
}

BackgroundThreadClass::~BackgroundThreadClass() {
    quit();
    wait();
}

void BackgroundThreadClass::run() noexcept {
    const CrashStack crashStack;
    Housekeeping housekeeping(requestPower_);
    // Made in run() and not in the constructor, so that it belongs to this thread and its event
    // loop serves it.
    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, [&] { housekeeping.BackgroundProcessing(); });
    timer.start(62);
    exec();
}
