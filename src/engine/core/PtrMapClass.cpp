/*
 * Recycles engine objects under handles. Allocate takes a spare, or has CreateObjects make a
 * batch, gives it a handle and enters it in the tree that Find reads. Remove only marks and queues
 * the object; PurgeDeleted later empties its slot in the tree and puts it back among the spares,
 * where it keeps its handle for the next use. A pool stands in poolRegistry while it lives, and
 * FindPool looks it up there by kind.
 */
#include "core/PtrMapClass.h"

#include <algorithm>
#include <cassert>
#include <utility>

#include "core/EngineLock.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"

namespace {
constexpr int smallestBatch = 10;
constexpr std::uint32_t typeMask = 0xFF000000;
constexpr std::uint32_t serialMask = 0x00FFFFFF;
}  // namespace

void HandleTree::Set(Handle handle, HandleObjectClass* object) {
    // The top 12 bits choose the branch, the next 10 the leaf, the last 10 the slot: 0x01000403
    // goes to branch 16, leaf 1, slot 3.
    auto& branch = root_[handle.value() >> 20];
    if (branch == nullptr) branch = std::make_unique<Branch>();
    auto& leaf = (*branch)[handle.value() >> 10 & 1023];
    if (leaf == nullptr) leaf = std::make_unique<Leaf>();
    HandleObjectClass*& slot = (*leaf)[handle.value() & 1023];
    size_ += (object != nullptr) - (slot != nullptr);
    slot = object;
}

PtrMapClass::PtrMapClass(int sizeHint, Handle firstHandle)
    : batchSize_(std::max(smallestBatch, sizeHint / 20)),
      typeBits_(firstHandle.value() & typeMask),
      nextHandle_(firstHandle) {
    poolRegistry.push_back(this);
}

PtrMapClass::~PtrMapClass() {
    std::erase(poolRegistry, this);
    PurgeDeleted();
    objects_.ForEach([](HandleObjectClass& object) { object.OnRelease(); });
}

HandleObjectClass* PtrMapClass::Allocate(Handle requested) {
    assert(!loopIsRunning || engineLock.IsHeldByMe());
    HandleObjectClass* const object = TakeSpare();
    object->handle = ChooseHandle(*object, requested);
    objects_.Set(object->handle, object);
    object->OnAllocate();
    object->isFree = false;
    return object;
}

HandleObjectClass* PtrMapClass::AllocateAfresh(Handle handle) {
    HandleObjectClass* const object = Find(handle);
    if (object == nullptr) return Allocate(handle);
    object->OnRelease();
    object->OnAllocate();
    // Takes back an earlier Remove: the object may still be queued, and PurgeDeleted passes over
    // those that aren't free.
    object->isFree = false;
    return object;
}

/// The handle asked for; else the one that the object had before; else the next of the counter, which stays on it.
Handle PtrMapClass::ChooseHandle(const HandleObjectClass& object, Handle requested) {
    if (!requested) {
        if (object.handle && Find(object.handle) == nullptr) return object.handle;
        while (nextHandle_ && Find(nextHandle_) != nullptr) nextHandle_ = After(nextHandle_);
        return nextHandle_;
    }
    while (Find(requested) != nullptr) {
        requested = After(requested);
        engineLog.Write("Attempted to allocate existing handle", LogCode::Software);
    }
    return requested;
}

// The serial wraps within its 24 bits and the type stays: after 0x01FFFFFF comes 0x01000000.
Handle PtrMapClass::After(Handle handle) const { return Handle(((handle.value() + 1) & serialMask) | typeBits_); }

void PtrMapClass::Remove(Handle handle) {
    assert(!loopIsRunning || engineLock.IsHeldByMe());
    HandleObjectClass* const object = Find(handle);
    if (object == nullptr) return;
    object->isFree = true;
    pendingRemoval_.push_back(object);
}

void PtrMapClass::PurgeDeleted() {
    if (walks_ > 0) return;
    // An object that is released may remove others, which are then purged in the next round.
    while (!pendingRemoval_.empty()) {
        auto removed = std::exchange(pendingRemoval_, {});
        // Those that were taken back meanwhile stay.
        std::erase_if(removed, [](const HandleObjectClass* object) { return !object->isFree; });
        // All slots of the round are emptied before the first OnRelease, so that none of them
        // finds another object that is going too.
        for (const HandleObjectClass* object : removed) objects_.Set(object->handle, nullptr);
        for (HandleObjectClass* object : removed) PutBack(*object);
    }
}

HandleObjectClass* PtrMapClass::TakeSpare() {
    if (spare_.empty()) {
        owned_.push_back(CreateObjects(batchSize_, spare_));
        // Spares are taken from the back, so this hands them out in the order in which they were
        // made.
        std::ranges::reverse(spare_);
    }
    HandleObjectClass* const object = spare_.back();
    spare_.pop_back();
    object->isSpare_ = false;
    return object;
}

void PtrMapClass::PutBack(HandleObjectClass& object) {
    // An object removed twice before the purge is queued twice. Without this check it would be
    // spare twice and go to two users.
    if (object.isSpare_) return;
    object.OnRelease();
    object.isSpare_ = true;
    spare_.push_back(&object);
}

PtrMapClass* FindPool(HandleKind kind) {
    const auto found = std::ranges::find(poolRegistry, kind, &PtrMapClass::kind);
    return found == poolRegistry.end() ? nullptr : *found;
}
