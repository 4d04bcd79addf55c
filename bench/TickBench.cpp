// What a tick costs the values of a show: fades, the choice among sources, the outputs that change. Three sizes show
// whether the cost grows in step with what moves, and not with what exists.

#include <benchmark/benchmark.h>

#include <QScopedValueRollback>
#include <algorithm>
#include <cstdlib>
#include <new>

#include "Allocations.h"
#include "EngineTick.h"
#include "core/EngineState.h"
#include "outputs/StreamingDevicesClass.h"
#include "show/ShowFiles.h"
#include "values/ChangedOutputs.h"
#include "values/CueListState.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"
#include "values/RecordedItems.h"
#include "values/ShowPools.h"

namespace {
constexpr Handle cueList(0x08000101);
constexpr Handle cue(0x7F000001);
constexpr std::uint32_t attributeIds[] = {intensityId, panId, tiltId, 4, zoomId, 11, 12, 13, 27, 29};

struct OneCue : RecordedItems {
    Handle GetParentList(Handle) override { return cueList; }
};

/// A show of fixtures with ten attributes each, some of them in a fade that doesn't end.
class Show : ShowPools {
  public:
    Show(std::int64_t fixtures, std::int64_t percentMoving) {
        outputDevices.reset();  // the bench takes the outputs that changed
        engineReady = true;
        AddCueListState(cueList);
        for (std::int64_t number = 1; number <= fixtures; ++number) Patch(static_cast<std::uint32_t>(number));
        // A cue starts its fades in the order of its values: attribute by attribute.
        for (const std::uint32_t id : attributeIds) {
            for (const FixtureClass* fixture : fixturePool->fixtures()) {
                if (static_cast<std::int64_t>(fixture->number() % 100) < percentMoving) StartFade(*fixture, id);
            }
        }
        RequestFullPasses(3);
        for (int i = 0; i < 5; ++i) Tick();
    }
    ~Show() { RemoveCueListState(cueList); }

    void Tick() {
        clock_.Advance(std::chrono::milliseconds(loopPeriodMs));
        engineTick();
        changedOutputs.Take();
    }
    /// Turns every fade round, as a cue does that changes everything.
    void RunCue(std::int32_t value) {
        for (const std::uint32_t id : attributeIds) {
            for (const FixtureClass* fixture : fixturePool->fixtures()) {
                fixture->GetAttribute(id)
                    ->FindOrCreateFade(liveBuffer, cueList)
                    .Start({.item = cue, .endValue = value, .fadeMs = 1000, .keepsWhileRunning = true});
            }
        }
    }
    int moving() const { return moving_; }

  private:
    void Patch(std::uint32_t number) {
        FixtureClass& fixture = *fixturePool->AllocateFixture(Handle::Fixture(number));
        for (const std::uint32_t id : attributeIds) fixture.AddAttribute(id)->FeedOutput(output_++);
    }
    void StartFade(const FixtureClass& fixture, std::uint32_t id) {
        constexpr std::int32_t aDayMs = 86'400'000;
        FadeClass& fade = fixture.GetAttribute(id)->FindOrCreateFade(liveBuffer, cueList);
        fade.Start({.item = cue, .endValue = 100000, .fadeMs = aDayMs});
        ++moving_;
    }

    HeldClock clock_;
    OneCue items_;
    QScopedValueRollback<RecordedItems*> answering_{recordedItems, &items_};
    int output_ = 0;
    int moving_ = 0;
};

void RunTicks(benchmark::State& state, bool isFullPass) {
    Show show(state.range(0), state.range(1));
    const std::int64_t before = allocations;
    for (auto _ : state) {
        if (isFullPass) RequestFullPasses(1);
        show.Tick();
    }
    state.counters["allocations"] = static_cast<double>(allocations - before) / static_cast<double>(state.iterations());
    using benchmark::Counter;
    if (show.moving() > 0) {
        state.counters["per_moving"] = Counter(show.moving(), Counter::kIsIterationInvariantRate | Counter::kInvert);
    }
}

/// The whole tick of a new show in which nothing moves. Aim: under 20 microseconds.
void EmptyTick(benchmark::State& state) {
    NewShow();
    for (auto _ : state) engineTick();
    CloseShow();
}
BENCHMARK(EmptyTick);

void BM_Tick(benchmark::State& state) { RunTicks(state, false); }
void BM_FullPass(benchmark::State& state) { RunTicks(state, true); }

void BM_StartCue(benchmark::State& state) {
    Show show(state.range(0), 100);
    std::int32_t value = 0;
    for (auto _ : state) {
        show.RunCue(value = 100000 - value);
        state.PauseTiming();
        show.Tick();
        show.Tick();
        state.ResumeTiming();
    }
    state.counters["per_fade"] =
        benchmark::Counter(show.moving(), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
}  // namespace

void* operator new(std::size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

/// Other programs only ever add to the time.
double Least(const std::vector<double>& times) { return *std::min_element(times.begin(), times.end()); }

BENCHMARK(BM_Tick)
    ->ComputeStatistics("least", Least)
    ->ArgNames({"fixtures", "moving"})
    ->ArgsProduct({{200, 2000, 20000}, {0, 10, 100}})
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(BM_FullPass)
    ->ComputeStatistics("least", Least)
    ->ArgNames({"fixtures", "moving"})
    ->ArgsProduct({{200, 2000, 20000}, {0, 10, 50, 100}})
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(BM_StartCue)
    ->ComputeStatistics("least", Least)
    ->ArgName("fixtures")
    ->Arg(200)
    ->Arg(2000)
    ->Unit(benchmark::kMicrosecond);
