// What the triggers add to a tick in which none is due: 1,000 variables whose values wait, 1,000 time events and 10,000
// timecode triggers on a running clock. The aim is under 0.05 ms. The schedule's rebuild, once a minute, is measured
// apart.

#include <benchmark/benchmark.h>

#include "PlaybackShow.h"
#include "triggers/TimeEventClass.h"
#include "triggers/TriggersTick.h"
#include "triggers/VariableClass.h"
#include "triggers/timecode/TimecodeClocksClass.h"
#include "triggers/timecode/TimecodeTriggerTableClass.h"

namespace {
class Show : public PlaybackShow {
  public:
    Show() {
        variablePool = std::make_unique<MapVariablesClass>(100, Handle(0x0B000001));
        variablePagePool = std::make_unique<MapVariablePageClass>(10, Handle(0x0C000001));
        timeEventPool = std::make_unique<MapTimeEventsClass>(100, Handle(0x05000001));
        timeEventPagePool = std::make_unique<MapTimeEventPageClass>(10, Handle(0x06000001));
        VariablePageClass& variables = *variablePagePool->CreatePage("Variables");
        TimeEventPageClass& events = *timeEventPagePool->CreatePage("Time Events");
        CueListClass& list = *cueListPool->CreateList("Tape");
        list.smpteSource = 101;
        for (int i = 1; i <= 1000; ++i) {
            variables.CreateVariable()->SetValue("1", VariableSource::Script, timecodeDay + i);
            events.CreateEvent()->seconds = 23 * 3600 + i;
            RowTableClass& times = list.FindOrCreateItem(i * 1000)->smpteTimesMs;
            for (int k = 0; k < 10; ++k) times.SetKey(static_cast<std::uint32_t>(TimecodeMs(10 + k, 0, i)));
        }
        PrepareTriggers();
    }
    ~Show() {
        ForgetTriggers();
        timecodeClocks.Reset();
        timeEventPagePool.reset();
        timeEventPool.reset();
        variablePagePool.reset();
        variablePool.reset();
    }
};

void TriggersAtRest(benchmark::State& state) {
    const Show show;
    int time = 0;
    for (auto _ : state) {
        time = (time + loopPeriodMs) % TimecodeMs(9, 0, 0);
        timecodeClocks.StartAt(ClockId::Internal(0), time);
        ApplyVariables();
        RunTimecode();
        RunTimeEvents();
        benchmark::DoNotOptimize(QDateTime::currentDateTime());  // what the held clock spares
    }
}
BENCHMARK(TriggersAtRest)->Unit(benchmark::kMicrosecond);

void ScheduleRebuild(benchmark::State& state) {
    const Show show;
    for (auto _ : state) timeEventPagePool->RebuildSchedule();
}
BENCHMARK(ScheduleRebuild)->Unit(benchmark::kMicrosecond);
}  // namespace
