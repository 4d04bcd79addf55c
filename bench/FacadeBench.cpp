#include <benchmark/benchmark.h>

#include <numeric>

#include "ConsoleObjects.h"
#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "show/ShowFiles.h"
#include "values/FixtureClass.h"

/// All that the touch screen reads for one refresh, nearly all of it under the engine lock: 100 cells of so many
/// fixtures, a playlist of 200 cues, 20 memories, and what the keys' lamps ask. The budget is 0.5 ms.
static void ReadForTouchScreen(benchmark::State& state) {
    const ConsoleObjects console;
    NewShow();
    outputDevices->SetOutputCount(2048);
    outputDevices->PatchFixtureRange(QString("1/%1").arg(state.range()), defaultFixtureType, 1, 1);
    for (int cue = 1; cue <= 200; ++cue) cueListPool->GetListByIndex(0)->FindOrCreateItem(cue * 1000)->label = "Scene";
    for (int memory = 1; memory <= 20; ++memory) MemoryControl::FindPage(0)->FindOrCreateItem(memory * 1000);
    for (int fixture = 0; fixture < 50; ++fixture) SelectionApi::setFixtureSelected(fixture, true, false);
    QList<int> shown(100);
    std::iota(shown.begin(), shown.end(), 0);
    for (auto _ : state) {
        benchmark::DoNotOptimize(FixtureApi::filteredFixtures());
        benchmark::DoNotOptimize(FixtureApi::fixtureCells(shown));
        benchmark::DoNotOptimize(CueApi::playlistRows(0));
        benchmark::DoNotOptimize(PlaylistApi::playlistStatus(0));
        benchmark::DoNotOptimize(MemoryApi::memories(0, 0, 20));
        benchmark::DoNotOptimize(SelectionApi::selectedFixtureCount());
        benchmark::DoNotOptimize(ProgrammerApi::hasProgrammerValues(false));
    }
    CloseShow();
}
BENCHMARK(ReadForTouchScreen)->Arg(100)->Arg(2000)->Unit(benchmark::kMillisecond);

/// What the mixed mode reads for one refresh, and the second display as much again: two running playlists of 1,000
/// cues and 20 memories. What cues without a name cost more is spent outside the lock. The budget is 0.5 ms.
static void ReadForPlayback(benchmark::State& state) {
    const ConsoleObjects console;
    NewShow();
    cueListPool->CreateList("Right");
    for (const int side : {0, 1}) {
        CueListClass& list = *cueListPool->GetListByIndex(side);
        for (int cue = 1; cue <= 1000; ++cue) list.FindOrCreateItem(cue * 1000)->label = state.range() ? "Scene" : "";
        list.Go(nullptr);
    }
    for (int memory = 1; memory <= 20; ++memory) MemoryControl::FindPage(0)->FindOrCreateItem(memory * 1000);
    for (auto _ : state) {
        for (const int side : {0, 1}) benchmark::DoNotOptimize(CueApi::playlistRows(side));
        benchmark::DoNotOptimize(MemoryApi::memories(0, 0, 20));
    }
    CloseShow();
}
BENCHMARK(ReadForPlayback)->ArgName("named")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
