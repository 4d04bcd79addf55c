#include <benchmark/benchmark.h>

#include "ConsoleObjects.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "show/ShowFiles.h"
#include "tarsel_ui/session/UISession.h"

/// A whole refresh of the widget window, of which the engine lock is held for a part: 200 lists of 50 cues, one of them
/// on show, and 2,048 outputs.
static void RefreshWidgetWindow(benchmark::State& state) {
    const ConsoleObjects console;
    NewShow();
    outputDevices->SetOutputCount(2048);
    outputDevices->PatchFixtureRange("1/2048", Handle(), 1, 1);
    Handle last;
    for (int number = 0; number < 200; ++number) {
        CueListClass& list = *cueListPool->CreateList(QString::number(number));
        for (int cue = 1; cue <= 50; ++cue) list.FindOrCreateItem(cue * 1000);
        last = list.handle;
    }
    UISession session(UISession::Refresh::Full);
    const auto shown = session.cuesOf(last);
    for (auto _ : state) session.refreshData();
    CloseShow();
}
BENCHMARK(RefreshWidgetWindow)->Unit(benchmark::kMillisecond);
