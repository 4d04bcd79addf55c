/*
 * Tests a pool that gives out objects under handles. Allocate puts an object in use, Remove only
 * marks it free while Find still returns it, and PurgeDeleted releases it and makes it ready for
 * reuse. A handle cache looks anew when the global patchStamp moves, and the pool itself can be
 * found by the kind of its handles.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QFile>

#include "Support.h"
#include "core/LogFileClass.h"
#include "core/PtrMapClass.h"

namespace {
using testing::ElementsAre;

// Shows the tests which hooks ran: label is reset on allocation, releases counts, and onRelease
// lets a test act in the middle of a purge.
struct Cue : HandleObjectClass {
    void OnAllocate() override { label = "new"; }
    void OnRelease() override {
        ++releases;
        if (onRelease) onRelease();
    }
    std::string label;
    int releases = 0;
    std::function<void()> onRelease;
};

constexpr std::uint32_t first = 0x7F000001;

struct PoolTest : testing::Test {
    std::unique_ptr<PoolOf<Cue>> pool = std::make_unique<PoolOf<Cue>>(50, Handle(first));
};
}  // namespace

TEST_F(PoolTest, GivesOutHandlesInTurnAndFindsThem) {
    Cue* const a = pool->Allocate();
    Cue* const b = pool->Allocate();
    EXPECT_EQ(a->handle, Handle(first));
    EXPECT_EQ(b->handle, Handle(first + 1));
    EXPECT_EQ(pool->Find(b->handle), b);
    EXPECT_EQ(pool->size(), 2);
    EXPECT_FALSE(a->isFree);
    EXPECT_EQ(pool->Find(Handle()), nullptr);
    EXPECT_EQ(PtrMapClass::Find(std::unique_ptr<PoolOf<Cue>>(), a->handle), nullptr);
}

TEST_F(PoolTest, KeepsARemovedObjectUntilThePurge) {
    TestFolder folder;
    engineLog.Open(folder.path("System"));
    Cue* const cue = pool->Allocate();
    cue->label = "Intro";
    pool->Remove(cue->handle);
    pool->Remove(cue->handle);
    EXPECT_EQ(pool->Find(cue->handle), cue);
    EXPECT_TRUE(cue->isFree);

    EXPECT_EQ(pool->Allocate(Handle(first))->handle, Handle(first + 1)) << "a handle in use is never given twice";
    engineLog.Close();
    EXPECT_TRUE(ReadWholeFile(folder.path("System-1.log")).contains("Attempted to allocate existing handle"));

    pool->PurgeDeleted();
    EXPECT_EQ(pool->Find(Handle(first)), nullptr);
    EXPECT_EQ(cue->releases, 1);
    EXPECT_EQ(pool->Allocate(), cue) << "the last object put back is the first taken";
    EXPECT_EQ(cue->handle, Handle(first)) << "under its old handle";
    EXPECT_EQ(cue->label, "new");
}

TEST_F(PoolTest, TakesAHandleBackBeforeThePurge) {
    Cue* const cue = pool->Allocate();
    cue->label = "Intro";
    pool->Remove(cue->handle);
    // The object is still marked for the purge; taking it afresh must lift the mark, or the next
    // PurgeDeleted would release an object in use.
    EXPECT_EQ(pool->AllocateAfresh(cue->handle), cue);
    EXPECT_EQ(cue->label, "new");
    pool->PurgeDeleted();
    EXPECT_EQ(pool->Find(Handle(first)), cue);
    EXPECT_FALSE(cue->isFree);
    EXPECT_EQ(pool->AllocateAfresh(Handle(first + 7))->handle, Handle(first + 7));
}

TEST_F(PoolTest, PurgesWhatAnObjectRemovesWhenItGoes) {
    Cue* const parent = pool->Allocate();
    Cue* const child = pool->Allocate();
    parent->onRelease = [&] { pool->Remove(child->handle); };
    pool->Remove(parent->handle);
    // The parent's release removes the child during this purge, and the same call must take the
    // child too.
    pool->PurgeDeleted();
    EXPECT_EQ(pool->size(), 0);
}

TEST_F(PoolTest, WrapsItsCounterInsideTheKind) {
    PoolOf<Cue> late(10, Handle(0x7FFFFFFF));
    EXPECT_EQ(late.Allocate()->handle, Handle(0x7FFFFFFF));
    // One past 0x7FFFFFFF would be 0x80000000, with another top byte, so only the lower 24 bits
    // turn over.
    EXPECT_EQ(late.Allocate()->handle, Handle(0x7F000000));
}

TEST_F(PoolTest, WalksInHandleOrderWhileObjectsComeAndGo) {
    // Out of order on purpose; compared as signed numbers, 0x80100002 would come before
    // 0x7F000002.
    for (const std::uint32_t handle : {0x81C00001U, 0x7F000005U, 0x80100002U, 0x7F000002U})
        pool->Allocate(Handle(handle));
    std::vector<std::uint32_t> seen;
    pool->ForEach([&](Cue& cue) {
        seen.push_back(cue.handle.value());
        pool->Remove(cue.handle);
        // Purges the very object being visited, and the walk must still reach the rest.
        pool->PurgeDeleted();
    });
    EXPECT_THAT(seen, ElementsAre(0x7F000002U, 0x7F000005U, 0x80100002U, 0x81C00001U));
    pool->PurgeDeleted();
    EXPECT_EQ(pool->size(), 0);
}

TEST_F(PoolTest, IsFoundByItsKindWhileItLives) {
    EXPECT_EQ(FindPool(HandleKind::Cue), pool.get());
    pool.reset();
    EXPECT_EQ(FindPool(HandleKind::Cue), nullptr);
}

TEST_F(PoolTest, CacheHoldsUntilThePatchMoves) {
    HandleCacheClass cache(pool);
    Cue* const cue = pool->Allocate();
    EXPECT_EQ(cache.Find(cue->handle), nullptr) << "no show, no objects";
    NextSequenceNumber(patchStamp = 0);
    EXPECT_EQ(cache.Find(cue->handle), cue);
    pool->Remove(cue->handle);
    pool->PurgeDeleted();
    // The stamp has not moved, so the cache answers with the purged object; the pointer still
    // works because the pool keeps its objects for reuse.
    EXPECT_EQ(cache.Find(Handle(first)), cue);
    NextSequenceNumber(patchStamp);
    EXPECT_EQ(cache.Find(Handle(first)), nullptr);
    // Global, so it goes back to the value that means no show.
    patchStamp = -1;
}

TEST(Handle, NamesAttributesByFixture) {
    const Handle pan = Handle::Attribute(1, 7);
    // 0x80000000 + attribute 1 * 0x100000 + fixture 7 gives 0x80100007.
    EXPECT_EQ(pan.value(), 0x80100007U);
    EXPECT_EQ(pan.fixture(), Handle::Fixture(7));
    EXPECT_EQ(pan.attributeId(), 1U);
    EXPECT_EQ(Handle(0x08000001).kind(), HandleKind::CueList);
}
