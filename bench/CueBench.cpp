// What cue lists cost the engine: a Go, a jump to the end of a long list, and an edit whose consequences the list has
// to learn. Three lengths of the list show how the cost grows.

#include <benchmark/benchmark.h>

#include <algorithm>

#include "PlaybackShow.h"

namespace {
constexpr std::uint32_t fixtureCount = 2000;
constexpr std::uint32_t attributeIds[] = {intensityId, panId, tiltId, 4, zoomId, 11, 12, 13, 27, 29};

/// A show of 2,000 fixtures with a cue list, in which each cue changes every attribute of every tenth fixture; the
/// first cue and the last record them all.
class Show : public PlaybackShow {
  public:
    Show(int cueCount, std::size_t attributeCount) {
        const std::span ids = std::span(attributeIds).first(attributeCount);
        for (std::uint32_t number = 1; number <= fixtureCount; ++number) {
            FixtureClass& fixture = *fixturePool->AllocateFixture(Handle::Fixture(number));
            for (const std::uint32_t id : ids) fixture.AddAttribute(id);
        }
        list = cueListPool->CreateList("Main");
        for (int i = 0; i < cueCount; ++i) {
            CueClass& cue = *list->FindOrCreateItem(1000 * (i + 1));
            const bool isWhole = i == 0 || i == cueCount - 1;
            Record(cue, ids, isWhole ? 1 : 10, static_cast<std::uint32_t>(i));
        }
        for (int i = 0; i < 3; ++i) Tick();
    }

    CueListClass* list = nullptr;

  private:
    static void Record(CueClass& cue, std::span<const std::uint32_t> ids, std::uint32_t step, std::uint32_t seed) {
        std::vector<std::uint32_t> sorted(ids.begin(), ids.end());
        std::ranges::sort(sorted);
        for (const std::uint32_t id : sorted) {
            for (std::uint32_t number = 1 + seed % step; number <= fixtureCount; number += step) {
                cue.values.AddToRanges(Handle::Attribute(id, number).value(), (number * 7 + seed * 13) % 100 * 1000);
            }
        }
        cue.SetChangedFlags();
    }
};

/// The operator presses Go, and the cue records all fixtures.
void Go(benchmark::State& state) {
    Show show(static_cast<int>(state.range(0)), static_cast<std::size_t>(state.range(1)));
    const int last = show.list->GetItemCount() - 1;
    show.list->BuildStateData();
    for (auto _ : state) {
        state.PauseTiming();
        show.list->GetItem(last - 1)->Run(0, 0);
        for (int i = 0; i < 4; ++i) show.Tick();
        state.ResumeTiming();
        show.list->Go(nullptr);
    }
}

/// Straight to the last cue, from anywhere.
void Jump(benchmark::State& state) {
    Show show(static_cast<int>(state.range(0)), static_cast<std::size_t>(state.range(1)));
    const int last = show.list->GetItemCount() - 1;
    show.list->BuildStateData();
    for (auto _ : state) {
        state.PauseTiming();
        show.list->GetItem(0)->Run(0, 0);
        for (int i = 0; i < 4; ++i) show.Tick();
        state.ResumeTiming();
        show.list->GetItem(last)->Goto();
    }
}

/// The list learns what a cue in its middle records now.
void LearnEdit(benchmark::State& state) {
    Show show(static_cast<int>(state.range(0)), static_cast<std::size_t>(state.range(1)));
    CueClass* const cue = show.list->GetItem(show.list->GetItemCount() / 2);
    show.list->BuildStateData();
    for (auto _ : state) {
        cue->SetChangedFlags();
        show.list->BuildStateData();
    }
}

double Least(const std::vector<double>& times) { return *std::min_element(times.begin(), times.end()); }

void Sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->ComputeStatistics("least", Least)
        ->ArgNames({"cues", "attributes"})
        ->ArgsProduct({{10, 100, 1000}, {1, 10}})
        ->Unit(benchmark::kMicrosecond);
}
BENCHMARK(Go)->Apply(Sizes);
BENCHMARK(Jump)->Apply(Sizes);
BENCHMARK(LearnEdit)->Apply(Sizes);
}  // namespace
