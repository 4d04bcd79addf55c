// What a recording, an Undo or another edit costs with 2,000 moving lights on stage, with all that belongs to it: the
// Undo copy, the neighbours, and the stage that is handed over. Nothing may take longer than a tick.

#include <benchmark/benchmark.h>

#include "ConsoleObjects.h"
#include "EngineTick.h"
#include "FullShow.h"
#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/EngineInterface.h"
#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/Recording.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/undo/Undo.h"
#include "show/ShowFiles.h"

namespace {
/// On stage are all lights, each with a value of its own.
class Show {
  public:
    // Builds cues 1000, 2000 and 3000 in the first list, each recorded from different levels, and
    // a second list for the edits that go to another playlist. The members are constructed before
    // this body runs, so the console objects exist when NewShow is called; the destructor closes
    // the show while they are still alive.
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
        CueListClass& other = *cueListPool->CreateList("Other");
        for (const int number : {1000, 2000}) {
            CueClass& cue = other.InsertCue(number);
            // Written straight into the cue, past Record, so the cue has to be flagged as changed
            // by hand below.
            cue.values.AddToRanges(Handle::Attribute(intensityId, 1).value(), RowTableClass::Cell(number));
            cue.SetChangedFlags();
        }
        Tick();
    }
    ~Show() { CloseShow(); }
    Show(const Show&) = delete;
    Show& operator=(const Show&) = delete;

    void Tick() {
        for (int i = 0; i < 4; ++i) {
            // Time moves only here, so what the engine does in a tick does not depend on how long
            // a measured edit took.
            clock_.Advance(std::chrono::milliseconds(loopPeriodMs));
            engineTick();
        }
    }
    /// By hand, differently each time.
    void Light(int seed, Handle buffer = liveBuffer) {
        for (const FixtureClass* fixture : fixturePool->fixtures()) {
            for (const std::uint32_t id : {intensityId, panId, tiltId}) {
                // The sum is wrapped to 100 steps and lifted by one, so values run from 1000 to
                // 100000 and are never 0: a sum of 250 gives 51000. The next seed adds 13 to the
                // sum, so every value differs from the round before.
                const int level = static_cast<int>(fixture->number() * 7 + id * 3) + seed * 13;
                fixture->GetAttribute(id)->SetManualValue(buffer, level % 100 * 1000 + 1000);
            }
        }
        Tick();
    }
    static void Record(const RecordRequest& request) {
        // The global Record needs its :: because this method hides it. A refused recording ends
        // the program, as it would otherwise count as a very fast one.
        if (!::Record(*consoleSessionState, request)) std::abort();
    }

    Handle list;

  private:
    HeldClock clock_;
    const ConsoleObjects console_;
    const EngineInterface facade_{nullptr, true};
};

// One kind of edit to measure. In each round Recording sets the lights, then calls prepare, take
// and takeBack in this order, and only take is timed. An empty prepare or takeBack is skipped.
struct Way {
    const char* name;
    std::function<void(Show&)> take;          ///< is measured
    std::function<void(Show&)> prepare = {};  ///< once the lights are newly set by hand
    // Takes away what the edit has added, so that the lists are no longer in the last round than
    // in the first. Edits that replace something can do without.
    std::function<void(Show&)> takeBack = {};
};

Handle MemoryPage() { return MemoryControl::FindPage(0)->handle; }
void UndoRecording(const Show&) { TakeBack(*consoleSessionState, LastEdit::Recording); }
void UndoDeletion(const Show&) { TakeBack(*consoleSessionState, LastEdit::Deletion); }
void DeleteCue(const Show&) { CueApi::removePlaylistEntry(0, 1); }
void RecordPalette(const Show&) { PaletteApi::recordPalette(Family::position, 0, "Left"); }

// The benchmark's argument is the index into this table, so a row put in the middle shifts the
// numbers of those after it.
const Way ways[] = {
    {"new cue", [](const Show& show) { Show::Record({.list = show.list}); }, {}, UndoRecording},
    {"replaced cue", [](const Show& show) { Show::Record({.list = show.list, .numbers = {2000}}); }},
    {"updated cue",
     [](const Show& show) {
         // Differs from the merged cue below in its source, RecordFrom::Changes, and in keepsNext;
         // both go to cue 2000.
         Show::Record(
             {.list = show.list, .numbers = {2000}, .from = RecordFrom::Changes, .merges = true, .keepsNext = true});
     }},
    {"merged cue", [](const Show& show) { Show::Record({.list = show.list, .numbers = {2000}, .merges = true}); }},
    {"range",
     [](const Show& show) {
         // The show has cues 1000 to 3000, so these three are all new, and a single UndoRecording
         // follows them.
         Show::Record({.list = show.list, .numbers = {5000, 6000, 7000}});
     },
     {},
     UndoRecording},
    {"new memory", [](const Show&) { Show::Record({.list = MemoryPage()}); }, {}, UndoRecording},
    {"replaced memory", [](const Show&) { Show::Record({.list = MemoryPage(), .numbers = {1000}}); }},
    {"undone recording", UndoRecording, [](const Show& show) { Show::Record({.list = show.list}); }},
    {"palette", RecordPalette},
    {"update pop-up", [](const Show&) { PaletteApi::applyUpdate(PaletteApi::updateSources(0)); }},
    {"cue by touch", [](const Show&) { CueApi::addCueToPlaylist(0, 1, false, {}, "New"); }, {}, UndoRecording},
    {"cue of another playlist", [](const Show&) { CueApi::insertCueAfter(1, 0, {}, "New"); }, {}, UndoRecording},
    {"deleted cue", DeleteCue, {}, UndoDeletion},
    {"undone deletion", UndoDeletion, DeleteCue},
    {"moved cue", [](const Show&) { CueApi::movePlaylistEntry(0, 0, 1); }},
    {"copied cue",
     [](const Show&) {
         CueApi::insertCueAfter(0, 0, {RecordSource::cue, 0, 2}, "Copy");
     },
     {},
     UndoRecording},
    {"begun blind edit",
     [](const Show&) { ProgrammerApi::editCueInBlind(0, 1); },
     {},
     [](const Show&) { ProgrammerApi::blindModeUpdateItemCancelled(); }},
    {"blind edit", [](const Show&) { ProgrammerApi::blindModeUpdateItem(); },
     [](Show& show) {
         // The edit has to begin first: the output buffer is asked for afterwards, so the new
         // levels go to the buffer that the session uses by then.
         ProgrammerApi::editCueInBlind(0, 1);
         show.Light(7, consoleSessionState->GetOutputBuffer());
     }},
};

/// Of this thread. The machine may have other work.
double GetCpuMs() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    // Milliseconds: 1 s and 500,000,000 ns give 1500.
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

void Recording(benchmark::State& state) {
    Show show;
    const Way& way = ways[state.range(0)];
    state.SetLabel(way.name);
    // The constructor has used seeds 0 to 2, so the first round already differs from what cue 3000
    // recorded. Twenty rounds use 3 to 22.
    int seed = 3;
    double least = 1000;
    for (auto _ : state) {
        state.PauseTiming();
        show.Light(seed++);
        if (way.prepare) way.prepare(show);
        state.ResumeTiming();
        // Read after the timer resumes and again before it pauses, so the least time holds the
        // edit alone, without the cost of switching the timer.
        const double start = GetCpuMs();
        way.take(show);
        least = std::min(least, GetCpuMs() - start);
        state.PauseTiming();
        if (way.takeBack) way.takeBack(show);
        state.ResumeTiming();
    }
    state.counters["least"] = least;
    state.counters["attributes"] = attributePool->size();
}
// The number of rounds is fixed because each one sets thousands of values and ticks the engine
// outside the measured time.
BENCHMARK(Recording)->DenseRange(0, std::ssize(ways) - 1)->Iterations(20)->Unit(benchmark::kMillisecond);
}  // namespace
