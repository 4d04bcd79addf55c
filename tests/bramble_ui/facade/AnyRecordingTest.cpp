#include <map>
#include <random>
#include <set>

#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "core/ShowModified.h"
#include "playback/CueListClass.h"
#include "playback/LookPageClass.h"

// What holds for every recording, whatever the stage does. A seed makes a small show and a situation in it, in the
// middle of which something is recorded. The same without the recording tells what the lights do by themselves.
// TESSARY_SEEDS names another number of seeds, and TESSARY_SEED the first one.

namespace {
constexpr int lightCount = 8;
using Lights = std::array<int, lightCount>;

enum class Way { NewCue, ReplaceCue, UpdateCue, NewMemory, ReplaceMemory, UpdateMemory, Count };

struct AnyRecording : RunningFacade {
    int Any(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }

    Lights Now() const {
        Lights lights;
        for (int i = 0; i < lightCount; ++i) lights[i] = Value(static_cast<std::uint32_t>(i + 1));
        return lights;
    }
    void ReleaseAll() {
        ProgrammerApi::fullReleaseAllItems();
        Pass(1s);
        MemoryControl::ReleaseAllMemories();
        Pass(3s);
    }

    void MakeShow() {
        const auto light = [this](int count) {
            for (int i = 0; i < count; ++i) Light(Any(lightCount), 10 + Any(10) * 10);
        };
        for (const int playlist : {0, 0, 0, 1}) {
            light(3);
            CueApi::addCueToPlaylist(playlist, -1, false, {}, "Cue");
            CueApi::setCueFadeTime(playlist, PlaylistApi::playlistEntryCount(playlist) - 1, 0, Any(3));
            ReleaseAll();
        }
        for (const int memory : {0, 1}) {
            light(2);
            MemoryApi::recordMemoryLook(0, memory, false);
            ReleaseAll();
        }
    }

    /// As the operator plays, up to a moment when anything may be on its way.
    void Play() {
        const std::function<void()> deeds[] = {
            [&] { PlaylistApi::playlistGo(0); },
            [&] { PlaylistApi::playlistGo(0); },
            [&] { PlaylistApi::playlistGo(1); },
            [&] { PlaylistApi::playlistPauseBack(0); },
            [&] { PlaylistApi::setPlaylistMaster(Any(2), 50000 + Any(2) * 50000, Any(2)); },
            [&] { MemoryApi::setMemoryLevel(0, Any(2), Any(3) * 50000, Any(2)); },
            [&] { OutputApi::setGrandMaster(Any(3) / 2.0); },
            [&] {
                SelectionApi::setFixtureSelected(Any(lightCount), true);
                ProgrammerApi::setSelectedIntensity(Any(11) * 10, Any(3));
            },
            [&] { ProgrammerApi::setFixtureIntensity(Any(lightCount), Any(11) * 10); },
        };
        for (int deed = 6 + Any(6); deed > 0; --deed) {
            deeds[Any(std::ssize(deeds))]();
            for (int ticks = Any(40); ticks > 0; --ticks) Tick();
        }
    }

    bool Record(Way way, int place) {
        switch (way) {
            case Way::NewCue:
                return CueApi::addCueToPlaylist(0, place, false, {}, "New");
            case Way::ReplaceCue:
                return CueApi::addCueToPlaylist(0, place, true, {}, {});
            case Way::UpdateCue:
                return CueApi::updateCue(0, place);
            case Way::NewMemory:
                return MemoryApi::recordMemoryLook(0, 5, false);
            case Way::ReplaceMemory:
                return MemoryApi::recordMemoryLook(0, place % 2, false);
            default:
                return MemoryApi::recordMemoryLook(0, place % 2, true);
        }
    }

    /// What each cue and memory looks like, played alone.
    static std::map<Handle, std::map<Handle, int>> Looks() {
        std::map<Handle, std::map<Handle, int>> looks;
        cueListPool->ForEach([&](CueListClass& list) {
            for (int position = 0; position < list.GetItemCount(); ++position) {
                auto& look = looks[list.GetItemHandle(position)];
                const CueState state = *list.GetCueState(position);
                for (const TrackedValue& tracked : state) {
                    if (tracked.value != 0) look[tracked.attribute] = tracked.value;
                }
            }
        });
        const LookPageClass& page = *MemoryControl::FindPage(0);
        for (int position = 0; position < page.GetItemCount(); ++position) {
            auto& look = looks[page.GetItemHandle(position)];
            page.GetItem(position)->values.ForEachValue(
                [&](RowTableClass::Cell cell, RowTableClass::Row value) { look[Handle(cell)] = int(value[0]); });
        }
        return looks;
    }

    void Begin(unsigned seed) {
        random_.seed(seed);
        OutputApi::setGrandMaster(1);
        Start(true);
        MakeShow();
        Play();
    }
    std::vector<Lights> Watch() {
        std::vector<Lights> course;
        for (int tick = 0; tick < 150; ++tick) {
            Tick();
            course.push_back(Now());
        }
        return course;
    }

    std::mt19937 random_;
};

int NumberOf(const char* variable, int usual) {
    const int given = qEnvironmentVariableIntValue(variable);
    return given > 0 ? given : usual;
}
}  // namespace

TEST_F(AnyRecording, StoresWhatWasSeenAndMovesNoLight) {
    constexpr int rounding = 1200;
    const int first = NumberOf("TESSARY_SEED", 1);
    for (int seed = first; seed < first + NumberOf("TESSARY_SEEDS", 6) && !HasFailure(); ++seed) {
        Begin(static_cast<unsigned>(seed));
        const Way way = static_cast<Way>(Any(static_cast<int>(Way::Count)));
        const int place = Any(3);
        SCOPED_TRACE(testing::Message() << "TESSARY_SEED=" << seed << ", way " << int(way) << " at " << place);
        const bool isCue = way <= Way::UpdateCue;
        const bool isPicture = way != Way::UpdateCue && way != Way::UpdateMemory;
        // A light that comes under the playlist's fader may get darker, and one that a memory gets which is up
        // brighter.
        const bool isMemoryUp = !isCue && way != Way::NewMemory && MemoryApi::memoryData(0, place % 2).level > 0;
        const bool mayMove = isCue ? cueListPool->GetListByIndex(0)->GetMasterLevel() != fullLevel : isMemoryUp;
        const std::vector<Lights> alone = Watch();
        OutputApi::setGrandMaster(1);
        if (isCue) PlaylistApi::setPlaylistMaster(0, fullLevel, 0);
        Pass(3s);
        const Lights seen = Now();

        Begin(static_cast<unsigned>(seed));
        auto before = Looks();
        SetShowModified(false);
        const bool isStored = Record(way, place);
        auto after = Looks();
        EXPECT_EQ(isStored, showModified.load()) << "the answer is true";
        std::set<Handle> changed;
        for (const auto& [item, look] : after) {
            if (!before.contains(item) || before[item] != look) changed.insert(item);
        }
        EXPECT_LE(changed.size(), isStored ? 1u : 0u) << "nothing else changes";
        const std::vector<Lights> course = Watch();
        // Where a memory meets the fade, the way there is another one.
        constexpr std::size_t lostTicks = 4;  // by whoever takes a fade over
        for (std::size_t light = 0; light < lightCount && !mayMove; ++light) {
            const auto stepAt = [light](const std::vector<Lights>& lights, std::size_t tick) {
                return std::abs(lights[tick][light] - lights[tick - 1][light]);
            };
            int steepest = 0;
            for (std::size_t tick = 1; tick < alone.size(); ++tick) steepest = std::max(steepest, stepAt(alone, tick));
            for (std::size_t tick = lostTicks; tick < course.size(); ++tick) {
                const auto [low, high] = std::minmax(
                    {alone.front()[light], alone[tick - lostTicks][light], alone[tick][light], alone.back()[light]});
                ASSERT_GE(course[tick][light], low - rounding) << "light " << light + 1 << " moves at tick " << tick;
                ASSERT_LE(course[tick][light], high + rounding) << "light " << light + 1 << " moves at tick " << tick;
                ASSERT_LE(stepAt(course, tick), steepest + rounding) << "light " << light + 1 << " jumps at " << tick;
            }
        }
        const auto stored = Looks();
        Record(way, place + (way == Way::NewCue ? 100 : 0));
        if (way != Way::NewCue) EXPECT_EQ(Looks(), stored) << "twice is once";
        if (!isPicture || isMemoryUp || changed.empty()) continue;

        OutputApi::setGrandMaster(1);
        for (const int playlist : {0, 1}) PlaylistApi::setPlaylistMaster(playlist, fullLevel, 0);
        ReleaseAll();
        if (CueClass* const cue = cuePool->Find(*changed.begin())) {
            cue->Goto(0, 0);
        } else {
            lookPool->Find(*changed.begin())->FadeLevel(fullLevel, 0);
        }
        Pass(1s);
        for (std::size_t light = 0; light < lightCount; ++light) {
            EXPECT_NEAR(Now()[light], seen[light], rounding) << "light " << light + 1 << " is not as it was seen";
        }
    }
}
