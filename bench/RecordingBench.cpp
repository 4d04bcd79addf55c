// What a recording of 2,000 moving lights costs the engine, with all that belongs to it: the Undo copy, the neighbours,
// and the stage that is handed over. Nothing may take longer than a tick.

#include <benchmark/benchmark.h>

#include "ConsoleObjects.h"
#include "EngineTick.h"
#include "FullShow.h"
#include "playback/LookPageClass.h"
#include "playback/Undo.h"
#include "playback/recording/Recording.h"
#include "playback/rooms/MemoryControl.h"
#include "show/ShowFiles.h"

namespace {
/// On stage are all lights, each with a value of its own.
class Show {
  public:
    Show() {
        NewShow();
        PatchMovingLights(2000);
        list = cueListPool->GetListByIndex(0)->handle;
        Light(0);
        Tick();
        Record({.list = list, .numbers = {1000}});
        Light(1);
        Record({.list = list, .numbers = {2000}});
        Light(2);
        Record({.list = list, .numbers = {3000}});
        Tick();
    }
    ~Show() { CloseShow(); }
    Show(const Show&) = delete;
    Show& operator=(const Show&) = delete;

    void Tick() {
        for (int i = 0; i < 4; ++i) {
            clock_.Advance(std::chrono::milliseconds(loopPeriodMs));
            engineTick();
        }
    }
    /// By hand, differently each time.
    void Light(int seed) {
        for (const FixtureClass* fixture : fixturePool->fixtures()) {
            for (const std::uint32_t id : {intensityId, panId, tiltId}) {
                const int level = static_cast<int>(fixture->number() * 7 + id * 3) + seed * 13;
                fixture->GetAttribute(id)->SetManualValue(liveBuffer, level % 100 * 1000 + 1000);
            }
        }
        Tick();
    }
    static void Record(const RecordRequest& request) {
        if (!::Record(*consoleSessionState, request)) std::abort();
    }

    Handle list;

  private:
    HeldClock clock_;
    const ConsoleObjects console_;
};

enum What { NewCue, ReplacedCue, UpdatedCue, MergedCue, Range, NewMemory, ReplacedMemory, Undo, Count };
constexpr const char* names[] = {"new cue", "replaced cue", "updated cue",     "merged cue",
                                 "range",   "new memory",   "replaced memory", "undo"};

/// Of this thread. The machine may have other work.
double GetCpuMs() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

void Recording(benchmark::State& state) {
    Show show;
    const auto what = static_cast<What>(state.range(0));
    state.SetLabel(names[what]);
    const Handle memories = MemoryControl::FindPage(0)->handle;
    const RecordRequest requests[] = {
        {.list = show.list},
        {.list = show.list, .numbers = {2000}},
        {.list = show.list, .numbers = {2000}, .from = RecordFrom::Changes, .merges = true, .keepsNext = true},
        {.list = show.list, .numbers = {2000}, .merges = true},
        {.list = show.list, .numbers = {5000, 6000, 7000}},
        {.list = memories},
        {.list = memories, .numbers = {1000}},
        {.list = show.list},
    };
    if (what == ReplacedMemory) Show::Record(requests[what]);
    int seed = 3;
    double least = 1000;
    for (auto _ : state) {
        state.PauseTiming();
        show.Light(seed++);
        if (what == Undo) Show::Record(requests[what]);
        state.ResumeTiming();
        const double start = GetCpuMs();
        if (what == Undo) {
            TakeBack(*consoleSessionState, LastEdit::Recording);
        } else {
            Show::Record(requests[what]);
        }
        least = std::min(least, GetCpuMs() - start);
        state.PauseTiming();
        if (what == NewCue || what == Range || what == NewMemory) {
            TakeBack(*consoleSessionState, LastEdit::Recording);
        }
        state.ResumeTiming();
    }
    state.counters["least"] = least;
    state.counters["attributes"] = attributePool->size();
}
BENCHMARK(Recording)->DenseRange(0, Count - 1)->Iterations(20)->Unit(benchmark::kMillisecond);
}  // namespace
