/*
 * Times SendOutputs alone while a chosen share of the dimmers changes. Stage fills the global
 * pools and sends once, so that the first build stays out of the figures. In each round Move
 * changes levels and enters them in changedOutputs, then the loop times the send by hand. As the
 * pools are global, only one Stage may live at a time.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "library/ProfileClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "values/ChangedOutputs.h"
#include "values/FadeClass.h"
#include "values/FullPass.h"

// The build of the universes in a tick, for shows of several sizes and for changes of several extents. Each output is a
// dimmer of its own.

namespace {
class Stage {
  public:
    explicit Stage(int universes) {
        fixturePool = std::make_unique<MapFixturesClass>();
        attributePool = std::make_unique<MapAttributesClass>();
        fadePool = std::make_unique<MapFadesClass>();
        profilePool = std::make_unique<MapProfileClass>();
        libraryFixturePool = std::make_unique<MapLibraryFixturesClass>();
        patchStamp = 1;
        outputDevices = std::make_unique<StreamingDevicesClass>();
        const int outputs = universes * universeSize;
        outputDevices->SetOutputCount(outputs);
        outputDevices->PatchFixtureRange(QString("1/%1").arg(outputs), Handle(), 1, 1);
        outputDevices->SendOutputs();
        fullPassCountdown = 0;
    }
    // Takes down in the reverse order of the constructor, the devices before the pools that hold
    // the fixtures patched to them.
    ~Stage() {
        outputDevices.reset();
        patchStamp = -1;
        libraryFixturePool.reset();
        profilePool.reset();
        fadePool.reset();
        attributePool.reset();
        fixturePool.reset();
    }

    /// Moves every so many-th dimmer, as the evaluation of values does.
    void Move(int step) {
        // The level flips on each call, so the dimmers that move get another value than the last
        // time.
        level_ = level_ == 0 ? 100000 : 0;
        const auto fixtures = fixturePool->fixtures();
        for (std::size_t i = 0; i < fixtures.size(); i += static_cast<std::size_t>(step)) {
            fixtures[i]->GetIntensityAttribute()->sentValue = level_;
            // The fixture's index doubles as its output's index, which holds as long as the
            // constructor patches one output per fixture from the first on.
            changedOutputs.Add(static_cast<int>(i));
        }
    }

  private:
    int level_ = 0;
};

void BuildUniverses(benchmark::State& state) {
    const int universes = static_cast<int>(state.range(0));
    const int outputs = universes * universeSize;
    const int moving = static_cast<int>(state.range(1));
    Stage stage(universes);
    for (auto _ : state) {
        // A step as large as the number of outputs ends Move's loop after index 0; a step of 10
        // moves 0, 10, 20 and so on.
        stage.Move(moving == 0 ? outputs : moving);
        const auto start = std::chrono::steady_clock::now();
        outputDevices->SendOutputs();
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}
// 0: one output; otherwise every so many-th.
BENCHMARK(BuildUniverses)
    ->ArgNames({"universes", "every"})
    ->ArgsProduct({{64, 256, 512}, {0, 10, 1}})
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);
}  // namespace
