/*
 * Times finding and allocating objects in a handle pool that already holds 1,000 to 100,000 of
 * them. Finding goes round a shuffled list of all handles; allocating adds batches on top and
 * removes them again with the timer paused, so that they do not pile up.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "core/PtrMapClass.h"

namespace {
struct Item : HandleObjectClass {
    int value = 0;
};

/// A pool with so many objects, and their handles in no order.
struct FullPool {
    explicit FullPool(std::int64_t size) {
        for (std::int64_t i = 0; i < size; ++i) handles.push_back(pool.Allocate()->handle);
        // The fixed seed repeats the order from run to run, and the disorder keeps lookups from
        // simply following the order of allocation.
        std::ranges::shuffle(handles, std::mt19937(1));
    }
    PoolOf<Item> pool{1000, Handle(0x0F000001)};
    std::vector<Handle> handles;
};

/// Aim: under 3 ns.
void FindHandle(benchmark::State& state) {
    const FullPool full(state.range());
    std::size_t next = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(full.pool.Find(full.handles[next]));
        if (++next == full.handles.size()) next = 0;
    }
}
BENCHMARK(FindHandle)->RangeMultiplier(10)->Range(1000, 100000);

/// Aim: under 50 ns.
void Allocate(benchmark::State& state) {
    constexpr int batch = 1000;
    FullPool full(state.range());
    std::vector<Handle> taken(batch);
    // Each pass counts as 1,000 iterations, so the result is per allocation and the timer is
    // paused once per batch.
    while (state.KeepRunningBatch(batch)) {
        for (Handle& handle : taken) handle = full.pool.Allocate()->handle;
        state.PauseTiming();
        for (const Handle handle : taken) full.pool.Remove(handle);
        full.pool.PurgeDeleted();
        state.ResumeTiming();
    }
}
BENCHMARK(Allocate)->RangeMultiplier(10)->Range(1000, 100000);
}  // namespace
