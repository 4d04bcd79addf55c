#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <queue>
#include <thread>

/// Writes files beside the engine: job after job in the order asked for, on a thread of its own, so that a slow disk
/// never holds up the tick.
///
/// Every thread may give it jobs and wait for them, also while it holds the engine lock; a job must therefore never
/// take that lock. What was asked for is still done when the program ends.
class FileWorkerClass {
  public:
    explicit FileWorkerClass(const char* threadName) : threadName_(threadName) {}
    void Start(std::function<void()> job);
    bool IsIdle();
    /// Waits until everything asked for so far is done. For whoever holds the engine lock the light moves on meanwhile.
    void Finish();

  private:
    void Work(const std::stop_token& stop);

    const char* threadName_;
    std::mutex mutex_;
    std::condition_variable_any changed_;
    std::queue<std::function<void()>> jobs_;
    std::uint64_t asked_ = 0;  ///< jobs since the start
    std::uint64_t done_ = 0;
    std::jthread thread_;  // last, so that it ends first
};

/// For the show's files.
inline FileWorkerClass fileWorker("Files");
