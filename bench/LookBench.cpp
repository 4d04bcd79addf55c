// What looks cost a tick while their faders move: 720 looks, each on all of 200 fixtures. A tick may take 4 ms with 20
// faders moving at once; faders at rest cost nothing. Looks of intensity are all up, of others those that move.

#include <benchmark/benchmark.h>

#include "PlaybackShow.h"

namespace {
constexpr int lookCount = 720;
constexpr std::uint32_t fixtureCount = 200;

class Show : public PlaybackShow {
  public:
    Show(std::uint32_t attributeId, int levelAtRest) {
        for (std::uint32_t number = 1; number <= fixtureCount; ++number) {
            fixturePool->AllocateFixture(Handle::Fixture(number))->AddAttribute(attributeId);
        }
        LookPageClass& page = *lookPagePool->CreateList("Looks");
        for (int i = 0; i < lookCount; ++i) {
            LookClass& look = *page.FindOrCreateItem(1000 * (i + 1));
            look.SetType(LookType::Additive);
            for (std::uint32_t number = 1; number <= fixtureCount; ++number) {
                const std::uint32_t level = (number * 7 + static_cast<std::uint32_t>(i) * 13) % 100 * 1000;
                look.values.AddToRanges(Handle::Attribute(attributeId, number).value(), level);
            }
            look.FadeLevel(levelAtRest, 0);
            looks.push_back(&look);
        }
        for (int i = 0; i < 3; ++i) Tick();
    }

    std::vector<LookClass*> looks;
};

void MoveFaders(benchmark::State& state, std::uint32_t attributeId) {
    Show show(attributeId, attributeId == intensityId ? 50000 : 0);
    int level = 0;
    for (auto _ : state) {
        level = (level + 1000) % 50000;
        for (std::int64_t i = 0; i < state.range(0); ++i) {
            show.looks[static_cast<std::size_t>(i * 31)]->FadeLevel(50000 + level, 0);
        }
        show.Tick();
    }
}
BENCHMARK_CAPTURE(MoveFaders, Intensity, intensityId)->Arg(0)->Arg(1)->Arg(20)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(MoveFaders, Zoom, zoomId)->Arg(0)->Arg(1)->Arg(20)->Unit(benchmark::kMicrosecond);
}  // namespace
