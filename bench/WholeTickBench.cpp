// The whole tick of a show with everything on. With 2,000 lights it may take 2 ms.

#include <benchmark/benchmark.h>

#include "ConsoleObjects.h"
#include "EngineTick.h"
#include "FullShow.h"
#include "core/EngineState.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "show/ShowFiles.h"

namespace {
void WholeTick(benchmark::State& state) {
    HeldClock clock;
    const ConsoleObjects console;
    networkThread = std::make_unique<NetworkSupervisorThread>();  // takes the frames; not started, so nothing is sent
    NewShow();
    RunFullShow(static_cast<int>(state.range(0)));
    const auto tick = [&] {
        clock.Advance(std::chrono::milliseconds(loopPeriodMs));
        engineTick();
    };
    for (int i = 0; i < 50; ++i) tick();
    for (auto _ : state) tick();
    state.counters["fades"] = fadePool->activeCount();
    state.counters["effects"] = static_cast<double>(effectPool->runningEffects.size());
    state.counters["outputs"] = outputDevices->GetOutputCount();
    CloseShow();
    networkThread.reset();
}
BENCHMARK(WholeTick)->Arg(200)->Arg(2000)->Arg(4000)->Iterations(1000)->Unit(benchmark::kMillisecond);
}  // namespace
