// What the state text costs the tick that builds it, once a second: 2,000 running objects, of them 100 cue lists, 1,400
// looks and 500 variables. The aim is under 1 ms.

#include <benchmark/benchmark.h>

#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "show/ShowFiles.h"
#include "show/backup/TrackingStateClass.h"
#include "triggers/VariableClass.h"

namespace {
void BuildTrackingState(benchmark::State& state) {
    NewShow();
    for (int i = 1; i <= 100; ++i) cueListPool->CreateList("List")->FindOrCreateItem(i * 1000)->Goto();
    LookPageClass& looks = *lookPagePool->CreateList("Looks");
    for (int i = 1; i <= 1400; ++i) looks.FindOrCreateItem(i * 1000)->run.levelFade.Get(i);
    VariablePageClass& variables = *variablePagePool->CreatePage("Variables");
    for (int i = 1; i <= 500; ++i) variables.CreateVariable()->Apply(QString::number(i / 2.0), VariableSource::Script);
    for (auto _ : state) benchmark::DoNotOptimize(TrackingStateClass::BuildTrackingState());
    state.counters["characters"] = static_cast<double>(TrackingStateClass::BuildTrackingState().size());
    CloseShow();
}
BENCHMARK(BuildTrackingState)->Unit(benchmark::kMillisecond);
}  // namespace
