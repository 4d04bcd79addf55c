/*
 * Checks with real threads that EngineLock counts its owner's calls, hands itself to waiters in
 * their order and lends a waiting thread's priority to the holder. Each waiter raises arrived just
 * before it calls lock, and the test waits for that count before it goes on, as the outcomes
 * depend on who queued first.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sched.h>

#include <atomic>
#include <string>
#include <thread>

#include "core/EngineLock.h"

namespace {
void WaitUntil(const std::atomic<int>& count, int value) {
    while (count < value) std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));  // from the count to the lock is a short way
}
}  // namespace

TEST(EngineLock, IsRecursiveAndExcludesOthers) {
    EngineLock lock;
    std::atomic<int> arrived = 0;
    std::atomic<bool> isIn = false;
    lock.lock();
    lock.lock();
    std::thread other([&] {
        EXPECT_FALSE(lock.IsHeldByMe());
        ++arrived;
        lock.lock();
        isIn = true;
        lock.unlock();
    });
    WaitUntil(arrived, 1);
    lock.unlock();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_TRUE(lock.IsHeldByMe());
    EXPECT_FALSE(isIn) << "it was taken twice, so it is given back twice";
    lock.unlock();
    other.join();
    EXPECT_TRUE(isIn);
    EXPECT_FALSE(lock.IsHeldByMe());
}

TEST(EngineLock, HandsOverToEveryWaiterInTheirOrder) {
    EngineLock lock;
    std::string order;
    std::atomic<int> arrived = 0;
    std::vector<std::thread> waiters;
    lock.lock();
    lock.lock();
    for (const char name : {'a', 'b', 'c'}) {
        waiters.emplace_back([&, name] {
            ++arrived;
            lock.lock();
            order += name;
            lock.unlock();
        });
        // Waiting after each start fixes the queue as a, b, c; order needs no guard of its own,
        // since only the lock's holder writes it.
        WaitUntil(arrived, static_cast<int>(waiters.size()));
    }
    lock.HandOver();
    order += '|';
    // Nobody waits now, so this must return by itself and keep the depth of two.
    lock.HandOver();
    EXPECT_EQ(order, "abc|");
    lock.unlock();
    EXPECT_TRUE(lock.IsHeldByMe()) << "as deep as before";
    lock.unlock();
    for (std::thread& waiter : waiters) waiter.join();
}

TEST(EngineLock, TheTickLendsItsPriorityToTheThreadThatItWaitsFor) {
    // 0 asks about the calling thread; the kernel may add the reset flag to the policy, so it is
    // masked out.
    const auto goesFirst = [] { return (sched_getscheduler(0) & ~SCHED_RESET_ON_FORK) == SCHED_FIFO; };
    EngineLock lock;
    std::atomic<int> arrived = 0;
    bool mayGoFirst = false;
    lock.lock();
    std::thread other([&] {
        ++arrived;
        lock.lock();
        // This thread queued before the tick, so it holds the lock while the tick waits and runs
        // with the lent priority until its unlock.
        EXPECT_EQ(goesFirst(), mayGoFirst) << "the tick stands behind this one";
        lock.unlock();
        EXPECT_FALSE(goesFirst());
    });
    WaitUntil(arrived, 1);
    EXPECT_FALSE(goesFirst());
    std::thread tick([&] {
        GoFirst(ThreadPriority::Loop);
        mayGoFirst = goesFirst();
        ++arrived;
        lock.lock();
        lock.unlock();
        EXPECT_EQ(goesFirst(), mayGoFirst);
    });
    WaitUntil(arrived, 2);
    EXPECT_EQ(goesFirst(), mayGoFirst);
    lock.unlock();
    EXPECT_FALSE(goesFirst());
    tick.join();
    other.join();
    // Where the system refuses, mayGoFirst stayed false and the checks above only showed that
    // nothing was raised.
    if (!mayGoFirst) GTEST_SKIP() << "the system lets no thread go first here";
}
