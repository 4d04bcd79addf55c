// What running effects cost a tick: each on 20 fixtures, a third each waves, circles and rainbows. 100 effects over
// 2,000 fixtures may take 1 ms, the evaluation of what they move included, and allocate nothing; stopped ones cost
// nothing.

#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "Connections.h"
#include "PlaybackShow.h"
#include "effects/EffectsClass.h"

namespace {
class Show : public PlaybackShow {
  public:
    explicit Show(std::uint32_t effectCount) {
        constexpr std::uint32_t fixturesEach = 20;
        constexpr EffectType types[] = {EffectType::Wave, EffectType::Circle, EffectType::Rainbow};
        effectPool = std::make_unique<MapEffectsClass>();
        for (std::uint32_t number = 1; number <= effectCount * fixturesEach; ++number) {
            FixtureClass& fixture = *fixturePool->AllocateFixture(Handle::Fixture(number));
            for (const std::uint32_t id : {panId, tiltId, firstColorId, firstColorId + 1, lastColorId}) {
                fixture.AddAttribute(id);
            }
            // By hand, so that each fixture has a level of its own beside what the effects do.
            fixture.intensity->SetManualValue(liveBuffer, 80000);
        }
        for (std::uint32_t i = 0; i < effectCount; ++i) {
            // Blocks that do not overlap: effect 0 gets "1/20", effect 1 "21/40". No two effects
            // are given the same fixture.
            const QString fixtures = QString("%1/%2").arg(i * fixturesEach + 1).arg((i + 1) * fixturesEach);
            // The types take turns: 10 effects are 4 waves, 3 circles and 3 rainbows.
            CreateProgrammerEffect(session_, {types[i % 3], intensityId, fixtures})->ApplySimpleDefaults();
        }
        Settle();
    }
    // Runs before the members and the base are destroyed, so the effects go while the session and
    // the connections still exist.
    ~Show() { effectPool.reset(); }

    void Settle() {
        for (int i = 0; i < 10; ++i) Tick();
    }

  private:
    const LayerConnections connections_;
    SessionState session_;
};

void RunEffects(benchmark::State& state, bool areStopped) {
    Show show(static_cast<std::uint32_t>(state.range(0)));
    if (areStopped) effectPool->StopAllEffects();
    // Ticks once more after a possible stop, so that what follows from stopping is not measured.
    // The allocation count is read only after this, which also leaves out the setup.
    show.Settle();
    const std::int64_t before = allocations;
    for (auto _ : state) show.Tick();
    const std::int64_t made = allocations - before;
    // A mean per tick, as a fraction: 5 allocations in 1,000 ticks show as 0.005 and are not
    // rounded away.
    state.counters["allocations"] = static_cast<double>(made) / static_cast<double>(state.iterations());
    state.counters["running"] = static_cast<double>(effectPool->runningEffects.size());
}
// The fixtures grow with the effects: 10 effects come with 200 fixtures, 400 with 8,000.
BENCHMARK_CAPTURE(RunEffects, Running, false)->Arg(10)->Arg(100)->Arg(400)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(RunEffects, Stopped, true)->Arg(100)->Unit(benchmark::kMicrosecond);
}  // namespace
