/*
 * Times how fast attribute values become DMX bytes. The setup fills the global pools with as many
 * fixtures of one library type as fit into 512 channels and looks up the rows of each channel in
 * advance, so that the timed loop calls nothing but ChannelDmxByte. One iteration goes through all
 * channels once.
 */
#include <benchmark/benchmark.h>

#include "library/LibraryChoice.h"
#include "library/LibraryFileClass.h"
#include "values/ChannelConversion.h"
#include "values/SessionState.h"

namespace {
/// Computes every channel of a universe's worth of fixtures of one type.
void ConvertUniverse(benchmark::State& state, const char* model, const char* mode) {
    fixturePool = std::make_unique<MapFixturesClass>();
    attributePool = std::make_unique<MapAttributesClass>();
    openFixtureLibrary(FindFixtureLibrary({}));
    const LibraryFixtureClass& type = *libraryFixturePool->FindByNames("", model, mode);
    // Rounds down, so that the fixtures stay within 512 channels: a type with 5 channels gives 102
    // fixtures, and 2 channels are left over.
    const int count = 512 / type.channelCount;
    // Owns nothing: the fixture pointer leads into fixturePool, so the entries must not be used
    // once the pools are reset.
    struct Channel {
        const FixtureClass* fixture;
        std::span<const LibraryChannel> rows;
    };
    std::vector<Channel> channels;
    for (int number = 1; number <= count; ++number) {
        FixtureClass& fixture = *fixturePool->AllocateFixture(Handle::Fixture(static_cast<std::uint32_t>(number)));
        fixture.libraryType = type.handle;
        fixture.ApplyLibraryType();
        // No engine tick runs here, so sentValue is filled by hand.
        for (AttributeClass* attribute : fixture.attributes) attribute->sentValue = attribute->defaultValue;
        for (int channel = 1; channel <= type.partChannels[0].last; ++channel) {
            channels.push_back({&fixture, fixture.FindChannelRows(1, channel)});
        }
    }
    for (auto _ : state) {
        for (const auto& [fixture, rows] : channels) {
            benchmark::DoNotOptimize(ChannelDmxByte(rows, *fixture, liveBuffer, 0));
        }
    }
    // Counts channels instead of passes, so that types of different size compare per channel.
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(channels.size()));
    fixturePool.reset();
    attributePool.reset();
    fixtureLibrary.reset();
    libraryFixturePool.reset();
}
BENCHMARK_CAPTURE(ConvertUniverse, Dimmers, "Dimmer", "8 bit");
BENCHMARK_CAPTURE(ConvertUniverse, LedRgbw, "LED RGBW", "16 bit");
BENCHMARK_CAPTURE(ConvertUniverse, MovingSpots, "Moving Spot", "16 bit");
}  // namespace
