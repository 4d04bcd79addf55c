#include <benchmark/benchmark.h>

#include "Connections.h"
#include "EngineTick.h"
#include "core/EngineState.h"
#include "core/Level.h"
#include "playback/cues/CueListClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "show/ShowFiles.h"
#include "values/FixtureClass.h"

namespace {
/// An operator at a show of so many fixtures.
struct Operator {
    explicit Operator(std::int64_t fixtureCount) {
        NewShow();
        for (std::int64_t number = 1; number <= fixtureCount; ++number) {
            fixturePool->AllocateFixture(Handle::Fixture(static_cast<std::uint32_t>(number)));
        }
        consoleSessionOwner = std::make_unique<EngineSocketClass>();
        consoleSessionOwner->CreateSession();
    }
    ~Operator() {
        consoleSessionOwner.reset();
        CloseShow();
    }
    void Press(Key key) { ConsoleSession()->GetProgrammer().commandLine.ProcessKey(key); }
    void Type(int number) {
        for (const QChar digit : QString::number(number)) Press(Key::Digit0 + digit.digitValue());
    }
    void Tick() {
        clock.Advance(std::chrono::milliseconds(loopPeriodMs));
        engineTick();
    }

    HeldClock clock;
};

/// A digit in the middle of a long list. Aim: under 10 microseconds.
void TypeDigit(benchmark::State& state) {
    Operator person(state.range());
    person.Press(Key::Digit0 + 1);
    int digits = 0;
    for (auto _ : state) {
        person.Press(Key::Digit0 + 2);
        if (++digits % 6 != 0) continue;
        state.PauseTiming();
        for (int i = 0; i < 6; ++i) person.Press(Key::Clear);
        state.ResumeTiming();
    }
}
BENCHMARK(TypeDigit)->Arg(200)->Arg(2000)->Arg(20000);

/// The whole show selected from the first key to Enter. Aim: under 2 ms for 2,000 fixtures.
void SelectAll(benchmark::State& state) {
    Operator person(state.range());
    for (auto _ : state) {
        person.Press(Key::Digit0 + 1);
        person.Press(Key::Thru);
        person.Type(static_cast<int>(state.range()));
        person.Press(Key::Enter);
        state.PauseTiming();
        person.Press(Key::Clear);
        for (PtrMapClass* pool : poolRegistry) pool->PurgeDeleted();
        state.ResumeTiming();
    }
}
BENCHMARK(SelectAll)->Arg(200)->Arg(2000)->Arg(20000)->Unit(benchmark::kMicrosecond);

/// Every light of the show to another level, from At to Enter. Aim: under 2 ms for 2,000 fixtures.
void SetAllLevels(benchmark::State& state) {
    Operator person(state.range());
    person.Press(Key::Digit0 + 1);
    person.Press(Key::Thru);
    person.Type(static_cast<int>(state.range()));
    person.Press(Key::Enter);
    int level = 10;
    for (auto _ : state) {
        person.Press(Key::At);
        person.Type(level);
        person.Press(Key::Enter);
        level = level == 99 ? 10 : level + 1;
    }
}
BENCHMARK(SetAllLevels)->Arg(200)->Arg(2000)->Arg(20000)->Unit(benchmark::kMicrosecond);

/// A thousand keys that name every third fixture. Aim: inside one tick, 22 ms.
void TypeThousandKeys(benchmark::State& state) {
    Operator person(state.range());
    for (auto _ : state) {
        int keys = 0;
        for (int number = 100; keys < 1000; number += 3) {
            person.Type(number);
            person.Press(Key::Plus);
            keys += 4;
        }
        state.PauseTiming();
        person.Press(Key::ClearLine);
        person.Press(Key::Clear);
        for (PtrMapClass* pool : poolRegistry) pool->PurgeDeleted();
        state.ResumeTiming();
    }
}
BENCHMARK(TypeThousandKeys)->Arg(2000)->Arg(20000)->Unit(benchmark::kMillisecond);

/// Ten attributes of every fixture, all changed, into a cue that exists: from the command's key to the last Enter. Aim:
/// inside one tick, 22 ms, for 2,000 fixtures.
void RecordOrUpdate(benchmark::State& state, Key command) {
    constexpr std::uint32_t attributesBesideIntensity = 9;
    const LayerConnections connections;
    Operator person(state.range());
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        for (std::uint32_t id = 1; id <= attributesBesideIntensity; ++id) fixture->AddAttribute(id);
    }
    person.Press(Key::Record);
    person.Press(Key::Enter);
    std::int32_t value = 0;
    for (auto _ : state) {
        state.PauseTiming();
        attributePool->ForEach([&](AttributeClass& attribute) {
            attribute.SetManualValue(liveBuffer, value = (value + 1001) % fullLevel);
        });
        for (int tick = 0; tick < 3; ++tick) person.Tick();
        state.ResumeTiming();
        person.Press(command);
        person.Type(1);
        person.Press(Key::Enter);
        if (command == Key::Record) person.Press(Key::Enter);
    }
    int values = 0;
    ConsoleSession()->GetCueList()->GetItem(0)->values.ForEachValue([&](auto, auto) { ++values; });
    state.counters["values"] = values;
}
BENCHMARK_CAPTURE(RecordOrUpdate, Record, Key::Record)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(RecordOrUpdate, Update, Key::Update)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);
}  // namespace
