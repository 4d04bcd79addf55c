#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <string>

#include "core/EngineLock.h"

namespace {
void WaitUntil(const std::atomic<int>& count, int value) {
    while (count < value) std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::milliseconds(20));  // from the count to the lock is a short way
}
}  // namespace

TEST(EngineLock, IsRecursiveAndExcludesOthers) {
    EngineLock lock;
    lock.lock();
    EXPECT_TRUE(lock.try_lock());
    lock.unlock();
    EXPECT_TRUE(lock.IsHeldByMe());
    std::thread([&] {
        EXPECT_FALSE(lock.try_lock());
        EXPECT_FALSE(lock.IsHeldByMe());
    }).join();
    lock.unlock();
    std::thread([&] {
        EXPECT_TRUE(lock.try_lock());
        lock.unlock();
    }).join();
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
        WaitUntil(arrived, static_cast<int>(waiters.size()));
    }
    lock.HandOver();
    order += '|';
    lock.HandOver();
    EXPECT_EQ(order, "abc|");
    lock.unlock();
    EXPECT_TRUE(lock.IsHeldByMe()) << "as deep as before";
    lock.unlock();
    for (std::thread& waiter : waiters) waiter.join();
}
