// What the page buttons add to a tick when all of them have a look. The aim is a small part of 0.01 ms.

#include <benchmark/benchmark.h>

#include "PlaybackShow.h"
#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/panel/USBDriverClass.h"

namespace {
void PageButtonsAtRest(benchmark::State& state) {
    const PlaybackShow show;
    LookPageClass& page = *lookPagePool->CreateList("Memories");
    for (int number = 1; number <= 500; ++number) page.FindOrCreateItem(number * 1000);
    SessionClass session(Handle(0x18000001));
    USBDriverClass driver(session);
    for (auto _ : state) driver.RefreshPageButtons();
}
BENCHMARK(PageButtonsAtRest)->Unit(benchmark::kMicrosecond);
}  // namespace
