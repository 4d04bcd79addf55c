/*
 * Checks that a full mailbox refuses new mail and keeps the old.
 */
#include <gtest/gtest.h>

#include "core/Mailbox.h"

TEST(Mailbox, KeepsTheOldestInOrderAndLeavesLaterMailForTheNextCall) {
    Mailbox<int> box(2);
    EXPECT_TRUE(box.Post(1) && box.Post(2));
    EXPECT_FALSE(box.Post(3));
    std::vector<int> read;
    const auto answer = [&](int value) {
        read.push_back(value);
        // Posts during a Drain, so 10 and 20 must wait for the next one.
        box.Post(value * 10);
    };
    box.Drain(answer);
    EXPECT_EQ(read, (std::vector{1, 2}));
    box.Drain(answer);
    EXPECT_EQ(read, (std::vector{1, 2, 10, 20}));
}
