#include <benchmark/benchmark.h>

#include "EngineTick.h"
#include "show/ShowFiles.h"

namespace {
/// The tick of a new show in which nothing moves. Aim: under 20 microseconds.
void EmptyTick(benchmark::State& state) {
    NewShow();
    for (auto _ : state) engineTick();
    CloseShow();
}
BENCHMARK(EmptyTick);
}  // namespace
