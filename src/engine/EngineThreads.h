#pragma once

#include <QThread>
#include <atomic>
#include <functional>

/// Starts a tick every 22 ms, whatever else the machine does. Deleting it waits for the tick to end: never do so with
/// the engine lock held.
class EngineLoopThread : public QThread {
  public:
    EngineLoopThread();
    ~EngineLoopThread() override;

  protected:
    void run() noexcept override;

  private:
    std::atomic<bool> isStopping_ = false;
};

/// The engine's slow housekeeping, every 62 ms, so that the tick stays short. Deleting it waits for its pass to end:
/// never do so with the engine lock held.
class BackgroundThreadClass : public QThread {
  public:
    /// Called when a restart or shut-down of the computer is due, on the housekeeping thread.
    using PowerRequest = std::function<void(bool isRestart)>;

    explicit BackgroundThreadClass(PowerRequest requestPower);
    ~BackgroundThreadClass() override;

  protected:
    void run() noexcept override;

  private:
    const PowerRequest requestPower_;
};
