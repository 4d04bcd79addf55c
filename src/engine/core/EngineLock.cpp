#include "core/EngineLock.h"

void EngineLock::lock() {
    std::unique_lock guard(mutex_);
    if (owner_ == std::this_thread::get_id()) {
        ++depth_;
        return;
    }
    if (depth_ > 0) {
        WaitForTurn(guard);
        return;
    }
    owner_ = std::this_thread::get_id();
    depth_ = 1;
}

void EngineLock::unlock() {
    std::scoped_lock guard(mutex_);
    if (--depth_ == 0) PassOn();
}

void EngineLock::HandOver() {
    std::unique_lock guard(mutex_);
    if (firstWaiter_ == nullptr) return;
    const int depth = depth_;
    PassOn();
    WaitForTurn(guard);
    depth_ = depth;
}

bool EngineLock::IsHeldByMe() const {
    std::scoped_lock guard(mutex_);
    return owner_ == std::this_thread::get_id();
}

/// Queues the calling thread; PassOn makes it the owner before it wakes.
void EngineLock::WaitForTurn(std::unique_lock<std::mutex>& guard) {
    Waiter me;
    me.thread = std::this_thread::get_id();
    (lastWaiter_ != nullptr ? lastWaiter_->next : firstWaiter_) = &me;
    lastWaiter_ = &me;
    me.turn.wait(guard, [&] { return me.isMyTurn; });
}

void EngineLock::PassOn() {
    Waiter* const next = firstWaiter_;
    if (next == nullptr) {
        owner_ = {};
        depth_ = 0;
        return;
    }
    firstWaiter_ = next->next;
    if (firstWaiter_ == nullptr) lastWaiter_ = nullptr;
    owner_ = next->thread;
    depth_ = 1;
    next->isMyTurn = true;
    next->turn.notify_one();
}
