#include <benchmark/benchmark.h>

#include "core/EngineState.h"
#include "programming/EngineSocketClass.h"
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
    void Press(Key key) { ConsoleSession()->GetProgrammer().commandLine.ProcessKey(key, KeyEvent::Press); }
    void Type(int number) {
        for (const QChar digit : QString::number(number)) Press(Key::Digit0 + digit.digitValue());
    }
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
        person.Press(Key{0x14300091});
        person.Press(Key::Clear);
        for (PtrMapClass* pool : poolRegistry) pool->PurgeDeleted();
        state.ResumeTiming();
    }
}
BENCHMARK(TypeThousandKeys)->Arg(2000)->Arg(20000)->Unit(benchmark::kMillisecond);
}  // namespace
