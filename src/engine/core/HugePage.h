#pragma once

#include <sys/mman.h>

#include <cstddef>
#include <memory>
#include <new>
#include <span>

/// Objects that fill one huge page of memory. Walks over many thousands of objects run into the processor's few entries
/// for small pages long before they run out of cache.
template <class Object>
class HugePage {
  public:
    static constexpr std::size_t size = std::size_t(2) << 20;
    static constexpr std::size_t capacity = size / sizeof(Object);

    HugePage() : objects_(static_cast<Object*>(::operator new(size, alignment))) {
        // Where the system has no huge pages, the memory is as good as any.
        madvise(objects_, size, MADV_HUGEPAGE);
        std::uninitialized_default_construct_n(objects_, capacity);
    }
    ~HugePage() {
        std::destroy_n(objects_, capacity);
        ::operator delete(objects_, size, alignment);
    }
    HugePage(const HugePage&) = delete;
    HugePage& operator=(const HugePage&) = delete;

    std::span<Object> objects() const { return {objects_, capacity}; }

  private:
    static constexpr std::align_val_t alignment{size};

    Object* objects_;
};
