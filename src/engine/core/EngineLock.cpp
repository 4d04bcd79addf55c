/*
 * Hands ownership from thread to thread through a queue of Waiter records that lie on the waiting
 * threads' own stacks. A call of lock deepens the caller's hold, takes a free lock or queues;
 * unlock and HandOver go through PassOn, which names the next owner itself. mutex_ guards this
 * bookkeeping only and is not kept while the engine lock is held.
 */
#include "core/EngineLock.h"

void EngineLock::lock() {
    const RankedThread& me = RankedThread::Current();
    std::unique_lock guard(mutex_);
    if (owner_.id == me.id) {
        ++depth_;
    } else if (depth_ > 0) {
        WaitForTurn(guard);
    } else {
        Own(me);
    }
}

void EngineLock::unlock() {
    std::unique_lock guard(mutex_);
    if (--depth_ == 0) PassOn(guard);
}

void EngineLock::HandOver() {
    std::unique_lock guard(mutex_);
    if (firstWaiter_ == nullptr) return;
    // lock comes back with a depth of 1, so without the saved value a thread that held the lock
    // twice would lose it at its first unlock.
    const int depth = depth_;
    PassOn(guard);
    lock();
    guard.lock();
    depth_ = depth;
}

bool EngineLock::IsHeldByMe() const {
    std::scoped_lock guard(mutex_);
    return owner_.id == RankedThread::Current().id;
}

void EngineLock::Own(const RankedThread& thread) {
    owner_ = thread;
    ownerRunsWith_ = thread.priority;
    depth_ = 1;
}

/// Queues the calling thread; PassOn makes it the owner before it wakes.
void EngineLock::WaitForTurn(std::unique_lock<std::mutex>& guard) {
    Waiter me;
    me.thread = RankedThread::Current();
    (lastWaiter_ != nullptr ? lastWaiter_->next : firstWaiter_) = &me;
    lastWaiter_ = &me;
    HurryOwnerFor(me.thread);
    me.turn.wait(guard, [&] { return me.isMyTurn; });
}

void EngineLock::HurryOwnerFor(const RankedThread& waiter) {
    if (waiter.priority <= ownerRunsWith_) return;
    ownerRunsWith_ = waiter.priority;
    owner_.RunWith(ownerRunsWith_);
}

/// Ends the calling thread's ownership. It gives back what it was lent last of all, when nobody needs it any more.
void EngineLock::PassOn(std::unique_lock<std::mutex>& guard) {
    const RankedThread me = owner_;
    const bool wasHurried = ownerRunsWith_ != me.priority;
    if (Waiter* const next = firstWaiter_; next != nullptr) {
        firstWaiter_ = next->next;
        if (firstWaiter_ == nullptr) lastWaiter_ = nullptr;
        Own(next->thread);
        // Own has reset the priority to the new owner's, so those still queued must lend theirs
        // again.
        for (const Waiter* other = firstWaiter_; other != nullptr; other = other->next) HurryOwnerFor(other->thread);
        next->isMyTurn = true;
        // Still under mutex_: once that is free, the woken thread can return and its Waiter is
        // gone.
        next->turn.notify_one();
    } else {
        owner_ = {};
    }
    guard.unlock();
    if (wasHurried) me.RunWith(me.priority);
}
