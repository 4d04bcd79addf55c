#pragma once

#include <condition_variable>
#include <mutex>

#include "core/ThreadPriority.h"

/// The one lock of the engine: whoever reads or changes engine objects holds it. The tick holds it for its whole pass
/// and hands it over at its end.
///
/// It is recursive, and fair: whoever waits longest is next, so neither the tick nor the GUI can starve the other.
/// While the tick waits, the thread that it waits for runs with the tick's priority: a computer that is busy with other
/// programs can't stop it halfway, and the light with it.
/// Held together with others it is always taken first: engine lock, Lua session, pool, port. Nobody who holds it may
/// sleep, wait for a disk or a socket, or call the GUI.
class EngineLock {
  public:
    void lock();
    void unlock();

    /// For the thread that holds the lock: lets everyone who waits now have it in turn, then takes it back. Costs
    /// next to nothing while nobody waits.
    void HandOver();

    bool IsHeldByMe() const;

  private:
    struct Waiter {
        RankedThread thread;
        std::condition_variable turn;
        Waiter* next = nullptr;
        bool isMyTurn = false;
    };
    void WaitForTurn(std::unique_lock<std::mutex>& guard);
    void PassOn(std::unique_lock<std::mutex>& guard);
    void Own(const RankedThread& thread);
    void HurryOwnerFor(const RankedThread& waiter);

    mutable std::mutex mutex_;
    RankedThread owner_;
    ThreadPriority ownerRunsWith_ = ThreadPriority::Common;
    int depth_ = 0;
    Waiter* firstWaiter_ = nullptr;
    Waiter* lastWaiter_ = nullptr;
};

inline EngineLock engineLock;

/// Holds the engine lock to the end of the block.
class [[nodiscard]] EngineGuard {
  public:
    EngineGuard() { engineLock.lock(); }
    ~EngineGuard() { engineLock.unlock(); }
    EngineGuard(const EngineGuard&) = delete;
    EngineGuard& operator=(const EngineGuard&) = delete;
};
