/*
 * Runs queued jobs one by one on a thread that the first Start creates, with asked_ and done_
 * counted under mutex_ so that others can tell when the work is through.
 */
#include "core/FileWorkerClass.h"

#include <utility>

#include "core/CrashHandler.h"
#include "core/EngineLock.h"
#include "core/LongWork.h"
#include "core/ThreadPriority.h"

void FileWorkerClass::Start(std::function<void()> job) {
    std::scoped_lock guard(mutex_);
    jobs_.push(std::move(job));
    ++asked_;
    if (!thread_.joinable()) {
        thread_ = std::jthread([this](const std::stop_token& stop) {
            const CrashStack crashStack;
            NameThread(threadName_);
            Work(stop);
        });
    }
    changed_.notify_all();
}

bool FileWorkerClass::IsIdle() {
    std::scoped_lock guard(mutex_);
    return done_ == asked_;
}

void FileWorkerClass::Finish() {
    constexpr std::chrono::milliseconds betweenLooks(5);
    std::unique_lock guard(mutex_);
    // Takes the count as it is now, so jobs added during the wait don't prolong it.
    const auto isDone = [this, last = asked_] { return done_ >= last; };
    if (!engineLock.IsHeldByMe()) return changed_.wait(guard, isDone);
    while (!changed_.wait_for(guard, betweenLooks, isDone)) {
        guard.unlock();
        keepLightMoving();
        guard.lock();
    }
}

void FileWorkerClass::Work(const std::stop_token& stop) {
    std::unique_lock guard(mutex_);
    // After a stop request the wait still returns true while jobs are queued, so the loop ends
    // only once the queue is empty.
    while (changed_.wait(guard, stop, [this] { return !jobs_.empty(); })) {
        std::function<void()> job = std::move(jobs_.front());
        jobs_.pop();
        guard.unlock();
        job();
        job = {};  // what it holds goes before anyone is told
        guard.lock();
        ++done_;
        changed_.notify_all();
    }
}
