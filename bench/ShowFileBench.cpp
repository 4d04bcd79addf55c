#include <benchmark/benchmark.h>

#include <QTemporaryDir>

#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "show/ShowFileClass.h"
#include "show/ShowFiles.h"
#include "show/ShowRecords.h"

// How long a show takes to be saved and opened. The tour is the largest that should take less than a second each: 2,000
// fixtures and 20 lists with 2,000 cues of 200 values; the others have a tenth and ten times as many cues.

namespace {
constexpr int listCount = 20;
constexpr int fixtureCount = 2000;
constexpr int valuesOfCue = 200;

/// Every cue records other fixtures at other levels, so that the file doesn't shrink to nothing.
void RecordCue(CueListClass& list, int number) {
    CueClass& cue = *list.FindOrCreateItem(number * 1000);
    std::uint32_t seed = cue.handle.value();
    for (std::uint32_t i = 0; i < valuesOfCue; ++i) {
        seed = seed * 1664525 + 1013904223;
        const std::uint32_t fixture = 1 + i * (fixtureCount / valuesOfCue) + (seed >> 16) % 5;
        cue.values.AddToRanges(Handle::Attribute(1, fixture).value(), (seed >> 8) % 101 * 1000);
    }
}

void MakeShow(int cueCount) {
    static const QTemporaryDir settings;  // a show that closes writes the console's settings
    qputenv("XDG_CONFIG_HOME", settings.path().toLocal8Bit());
    NewShow();
    outputDevices->PatchFixtureRange(QString("1/%1").arg(fixtureCount), defaultFixtureType, 1, 1);
    for (int i = 0; i < listCount; ++i) {
        CueListClass& list = *cueListPool->CreateList(QString("List %1").arg(i));
        for (int number = 1; number <= cueCount / listCount; ++number) RecordCue(list, number);
    }
}

/// The show of that many cues, in a file.
class ShowFile {
  public:
    explicit ShowFile(benchmark::State& state) {
        MakeShow(static_cast<int>(state.range(0)));
        if (!SaveShow(path).isEmpty()) state.SkipWithError("the show could not be saved");
        state.counters["MB"] = static_cast<double>(WriteShowRecords().size()) / 1e6;
    }
    ~ShowFile() { CloseShow(); }

    const QTemporaryDir folder;
    const QString path = folder.filePath("Tour.tsy");
};

void SaveTheShow(benchmark::State& state) {
    const ShowFile file(state);
    for (auto _ : state) benchmark::DoNotOptimize(SaveShow());
}

void OpenTheShow(benchmark::State& state) {
    const ShowFile file(state);
    for (auto _ : state) benchmark::DoNotOptimize(OpenShow(file.path));
}

/// What a checkpoint costs the tick.
void CopyTheShow(benchmark::State& state) {
    const ShowFile file(state);
    for (auto _ : state) benchmark::DoNotOptimize(WriteShowRecords());
}

void Sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Arg(200)->Arg(2000)->Arg(20000)->Unit(benchmark::kMillisecond)->UseRealTime();
}
BENCHMARK(SaveTheShow)->Apply(Sizes);
BENCHMARK(OpenTheShow)->Apply(Sizes);
BENCHMARK(CopyTheShow)->Apply(Sizes);
}  // namespace
