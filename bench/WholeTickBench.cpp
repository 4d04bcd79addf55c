// The whole tick of a show with everything on: moving lights that are patched and routed to sACN, five fades each, an
// effect on every twenty of them, and a running timecode. With 2,000 lights it may take 2 ms.

#include <benchmark/benchmark.h>

#include "ConsoleObjects.h"
#include "EngineTick.h"
#include "core/EngineState.h"
#include "effects/EffectsClass.h"
#include "lua/LuaSessionClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/CueListClass.h"
#include "show/ShowFiles.h"
#include "triggers/timecode/TimecodeClocksClass.h"
#include "values/FixtureClass.h"

namespace {
void PatchMovingLights(int count) {
    luaSession->Run("KX.SetFixtureType(1, 'Generic', 'Moving Spot', '16 bit')");
    const FixtureClass& first = *fixturePool->GetFixture(1);
    const int outputs = count * first.CountChannels();
    outputDevices->SetOutputCount(outputs);
    outputDevices->PatchFixtureRange(QString("1/%1").arg(count), first.libraryType, 1, 1);
    outputDevices->ClearAllRoutes();
    RouteEntry route;
    route.firstOutput = route.deviceStart = 1;
    route.lastOutput = outputs;
    route.source = RouteSource::Live;
    outputDevices->FindDevice(ProtocolType::Sacn)->AddRoute(route);
}

void RunLongCue() {
    constexpr int fadesEach = 5;
    CueListClass& list = *cueListPool->CreateList("Evening");
    CueClass& cue = *list.FindOrCreateItem(1000);
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        for (const AttributeClass* attribute : fixture->attributes | std::views::take(fadesEach)) {
            cue.values.AddToRanges(attribute->handle.value(), 70000U);
        }
    }
    cue.parts[0].groups[RunItemPartClass::Up].time = 600'000;
    cue.SetChangedFlags();
    cue.Recompute(false);
    list.Go(nullptr);
}

void WholeTick(benchmark::State& state) {
    constexpr int lightsPerEffect = 20;
    const int lights = static_cast<int>(state.range(0));
    HeldClock clock;
    const ConsoleObjects console;
    networkThread = std::make_unique<NetworkSupervisorThread>();  // takes the frames; not started, so nothing is sent
    NewShow();
    PatchMovingLights(lights);
    RunLongCue();
    for (int first = 1; first <= lights; first += lightsPerEffect) {
        const QString fixtures = QString("%1/%2").arg(first).arg(first + lightsPerEffect - 1);
        CreateProgrammerEffect(*consoleSessionState, {EffectType::Wave, intensityId, fixtures})->ApplySimpleDefaults();
    }
    timecodeClocks.Start(ClockId::Internal(0));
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
