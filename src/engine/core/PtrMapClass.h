#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <memory>
#include <type_traits>
#include <vector>

#include "core/Handle.h"
#include "core/HugePage.h"

/// What a pool asks of the objects that it recycles.
class PoolItemClass {
  public:
    virtual ~PoolItemClass() = default;
    /// Resets the object to its defaults; it has its handle and is in its pool when this is called.
    virtual void OnAllocate() {}
    /// Lets go of what the object holds, before it waits for its next use.
    virtual void OnRelease() {}
};

/// An object that the engine knows by a handle.
class HandleObjectClass : public PoolItemClass {
  public:
    Handle handle;       ///< kept while the object is spare: it gets the same one again if it can
    bool isFree = true;  ///< spare, or removed and waiting to be purged

  private:
    friend class PtrMapClass;
    bool isSpare_ = true;
};

/// Finds objects by handle in three steps down a tree that the handle's bits name, and walks them in ascending order.
class HandleTree {
  public:
    HandleObjectClass* Find(Handle handle) const {
        const Branch* const branch = root_[handle.value() >> 20].get();
        if (branch == nullptr) return nullptr;
        const Leaf* const leaf = (*branch)[handle.value() >> 10 & 1023].get();
        return leaf == nullptr ? nullptr : (*leaf)[handle.value() & 1023];
    }
    void Set(Handle handle, HandleObjectClass* object);
    int size() const { return size_; }

    template <class Visit>
    void ForEach(Visit&& visit) const {
        for (const auto& branch : root_) {
            if (branch == nullptr) continue;
            for (const auto& leaf : *branch) {
                if (leaf == nullptr) continue;
                for (HandleObjectClass* object : *leaf) {
                    if (object != nullptr) visit(*object);
                }
            }
        }
    }

  private:
    using Leaf = std::array<HandleObjectClass*, 1024>;
    using Branch = std::array<std::unique_ptr<Leaf>, 1024>;
    std::array<std::unique_ptr<Branch>, 4096> root_;
    int size_ = 0;
};

/// A pool: it owns the engine objects of one kind, hands out their handles, and recycles them instead of deleting
/// them, so that a running show allocates nothing.
///
/// Removing takes two steps: Remove only marks the object, which stays findable until the tick purges it, so nothing
/// vanishes in the middle of a tick. Guarded by the engine lock. An object may be allocated or removed during a walk;
/// purging waits until the walk is over.
class PtrMapClass {
  public:
    /// The size hint decides how many objects are made at once when none is spare; it is no limit.
    PtrMapClass(int sizeHint, Handle firstHandle);
    virtual ~PtrMapClass();
    PtrMapClass(const PtrMapClass&) = delete;
    PtrMapClass& operator=(const PtrMapClass&) = delete;

    HandleObjectClass* Find(Handle handle) const { return objects_.Find(handle); }
    /// The object of a pool that may not exist.
    template <class Pool>
    static auto Find(const std::unique_ptr<Pool>& pool, Handle handle) -> decltype(pool->Find(handle)) {
        return pool == nullptr ? nullptr : pool->Find(handle);
    }

    /// Takes an object into use, under the given handle if it is free and else under the pool's next one.
    HandleObjectClass* Allocate(Handle requested = {});
    /// Takes the object of exactly this handle into use as a new one, whether it is spare, in use or about to be
    /// purged.
    HandleObjectClass* AllocateAfresh(Handle handle);
    virtual void Remove(Handle handle);
    void PurgeDeleted();

    template <class Visit>
    void ForEach(Visit&& visit) {
        ++walks_;
        objects_.ForEach(visit);
        --walks_;
    }

    int size() const { return objects_.size(); }
    HandleKind kind() const { return Handle(typeBits_).kind(); }
    /// Where the search for the next free handle begins; show files keep it.
    Handle nextHandle() const { return nextHandle_; }
    /// Moves that place one on, for callers that give out the handle in between.
    void SkipHandle() { nextHandle_ = After(nextHandle_); }

  protected:
    /// Makes objects that lie side by side, for the walks over a pool, and adds them; the result owns them all.
    virtual std::shared_ptr<void> CreateObjects(int count, std::vector<HandleObjectClass*>& objects) = 0;

  private:
    HandleObjectClass* TakeSpare();
    void PutBack(HandleObjectClass& object);
    Handle After(Handle handle) const;
    Handle ChooseHandle(const HandleObjectClass& object, Handle requested);

    const int batchSize_;
    const std::uint32_t typeBits_;
    Handle nextHandle_;
    int walks_ = 0;
    HandleTree objects_;
    std::vector<HandleObjectClass*> spare_;
    std::deque<HandleObjectClass*> pendingRemoval_;
    std::vector<std::shared_ptr<void>> owned_;
};

/// Every living pool, in the order of their making; the tick purges them in this order.
inline std::vector<PtrMapClass*> poolRegistry;

/// The pool that gives out handles of a kind, for code whose layer doesn't know the objects; null when there is none.
PtrMapClass* FindPool(HandleKind kind);

/// A pool of one class of objects. The pools of the open show are global pointers beside their classes, owned there
/// and made and deleted with the show.
template <class ObjectClass>
class PoolOf : public PtrMapClass {
  public:
    using Object = ObjectClass;
    using PtrMapClass::PtrMapClass;

    Object* Find(Handle handle) const { return static_cast<Object*>(PtrMapClass::Find(handle)); }
    Object* Allocate(Handle requested = {}) { return static_cast<Object*>(PtrMapClass::Allocate(requested)); }
    Object* AllocateAfresh(Handle handle) { return static_cast<Object*>(PtrMapClass::AllocateAfresh(handle)); }
    template <class Visit>
    void ForEach(Visit&& visit) {
        PtrMapClass::ForEach([&](HandleObjectClass& object) { visit(static_cast<Object&>(object)); });
    }

  protected:
    std::shared_ptr<void> CreateObjects(int count, std::vector<HandleObjectClass*>& objects) override {
        if (static_cast<std::size_t>(size()) >= HugePage<Object>::capacity / 4) {  // so many will want more
            const auto page = std::make_shared<HugePage<Object>>();
            for (Object& object : page->objects()) objects.push_back(&object);
            return page;
        }
        const std::shared_ptr<Object[]> made(new Object[static_cast<std::size_t>(count)]);
        for (int i = 0; i < count; ++i) objects.push_back(&made[i]);
        return made;
    }
};

/// Advances a change stamp: 1 to 0xFFFFFF and round again, never 0.
inline int NextSequenceNumber(int& stamp) { return stamp = stamp % 0xFFFFFF + 1; }

/// Moves whenever patched fixtures, outputs or the objects behind handles change; -1 while there are no output
/// devices, that is, no show.
inline int patchStamp = -1;

/// Remembers the last object found, for code that asks for the same handle again and again. Holds until the patch
/// stamp moves.
template <class Pool>
class HandleCacheClass {
  public:
    explicit HandleCacheClass(const std::unique_ptr<Pool>& pool) : pool_(pool) {}

    typename Pool::Object* Find(Handle handle) {
        if (handle == handle_ && stamp_ == patchStamp) return object_;
        handle_ = handle;
        stamp_ = patchStamp;
        object_ = patchStamp == -1 ? nullptr : PtrMapClass::Find(pool_, handle);
        return object_;
    }

  private:
    const std::unique_ptr<Pool>& pool_;
    Handle handle_;
    int stamp_ = -1;
    typename Pool::Object* object_ = nullptr;
};
