/*
 * Plays random shows and checks two things: that no light jumps or stays on, and that a cue looks
 * the same however it is reached. A PlayedShow is a complete test fixture made by hand inside a
 * plain TEST, so one test can run many seeds, each on a fresh show. The constructor builds the
 * show from the seed, and then the test draws actions, pauses and jumps from the same generator.
 * The order of the draws is therefore part of what a seed means.
 */
#include <random>

#include "RunningCues.h"
#include "playback/looks/LookPageClass.h"
#include "values/FixtureClass.h"
#include "values/IntensityCommands.h"
#include "values/Programmer.h"

namespace {
/// Somebody plays at random with cue lists, looks and the programmer, and gives everything its time. The same seed
/// makes the same show and plays the same.
struct PlayedShow : RunningCuesTest {
    // No time may be shorter, because the allowed step per tick rests on it: 100 percent in 2000
    // ms at 1 percent a tick.
    static constexpr int shortestMs = 2000;
    static constexpr int fixtureCount = 3;

    // MakeShow runs in the body, when the generator and the vectors declared further down exist.
    explicit PlayedShow(int seed) : random(static_cast<unsigned>(seed)) { MakeShow(); }
    // GoogleTest leaves TestBody abstract, so without this no show could be constructed directly.
    void TestBody() override {}

    // Gives 0 to count - 1, and count must be above 0. The plain remainder keeps a seed
    // repeatable, since the standard fixes the numbers of mt19937 but not those of its
    // distributions.
    int Pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    int PickTime() { return shortestMs + 500 * Pick(3); }
    // From 0 to 100000 in steps of 10 percent.
    int PickLevel() { return 10000 * Pick(11); }
    template <class Items>
    auto& PickOne(const Items& items) {
        return *items[static_cast<std::size_t>(Pick(static_cast<int>(items.size())))];
    }
    Values PickValues() {
        Values values;
        for (std::uint32_t fixture = 1; fixture <= fixtureCount; ++fixture) {
            // About half of the fixtures are left out, so that values track from cue to cue. A cue
            // may even record nothing.
            if (Pick(2) == 0) values[Intensity(fixture)] = PickLevel();
        }
        return values;
    }

    void MakeShow() {
        // Go, Goto without times and HaltOrBack are given no duration by their callers, so the
        // defaults must keep to the shortest time as well.
        settings.defaultItemTimeMs = settings.defaultReleaseTimeMs = settings.defaultBackTimeMs = shortestMs;
        lists = {&list, cueListPool->CreateList("Second"), cueListPool->CreateList("Third")};
        for (CueListClass* const each : lists) {
            for (int number = 1; number <= 4; ++number) AddCue(*each, number * 1000, PickValues());
        }
        LookPageClass& page = *lookPagePool->CreateList("Memories");
        for (const LookType type : {LookType::Additive, LookType::Assertive, LookType::Inhibitive}) {
            LookClass& look = *page.FindOrCreateItem(static_cast<int>(type) * 1000);
            look.SetType(type);
            RowTableClass values = RowTableClass::RangeList(1);
            for (const auto& [attribute, value] : PickValues()) {
                values.AddToRanges(attribute.value(), static_cast<std::uint32_t>(value));
            }
            look.SetValues(values);
            looks.push_back(&look);
        }
        Tick();
    }
    void PlaySomething() {
        CueListClass& played = PickOne(lists);
        FixtureClass& fixture = PickOne(fixturePool->fixtures());
        // The manual time is set for commands such as ClearProgrammer that are given none. List,
        // fixture and time are drawn even if the action ignores them; dropping a draw would change
        // the rest of the show for every seed.
        const int time = session.manualFadeMs = PickTime();
        switch (Pick(11)) {
            case 0:
                return played.Go(nullptr);
            case 1:
                return played.HaltOrBack();
            case 2:
                played.GetItem(Pick(played.GetItemCount()))->Goto(time, time);
                return;
            case 3:
                return played.AssertCurrentCue(time, time);
            case 4:
                return played.Release(time);
            case 5:  // A list at nothing would take its lamps to nothing at once.
                return played.FadeMaster(Handle(), std::max(PickLevel(), 30000), time);
            case 6:
                return SetIntensity(session, fixture, PickLevel(), LevelMode::Absolute, {.fadeMs = time});
            case 7:
                return fixture.ReleaseManualValues(liveBuffer, time, 0);
            case 8:
                return ClearProgrammer(session);
            case 9:
                fixture.Select(liveBuffer);
                return;
            case 10:
                return PickOne(looks).FadeLevel(PickLevel(), time);
        }
    }
    void ReleaseEverything() {
        session.manualFadeMs = shortestMs;
        for (CueListClass* const each : lists) each->Release(shortestMs);
        // An inhibitive look holds light back when it is down, so its resting place is full, not
        // 0.
        for (LookClass* const look : looks) look->FadeLevel(look->IsInhibitive() ? full : 0, shortestMs);
        for (int stage = 0; stage < 4; ++stage) ClearProgrammer(session);
    }
    std::mt19937 random;
    std::vector<CueListClass*> lists;
    std::vector<LookClass*> looks;
};

/// TESSARY_OPERATOR_SEEDS=1000 plays so many shows.
int CountShows(int usual) { return std::max(qEnvironmentVariableIntValue("TESSARY_OPERATOR_SEEDS"), usual); }
}  // namespace

TEST(OperatorTest, NoLightEverJumpsAndAllGoesOutInTheEnd) {
    // The fastest fade moves a lamp by 1 % a tick. Several may move the same one, as a cue, its master and a look do.
    constexpr int greatestStep = 5;
    const int shows = CountShows(20);
    for (int seed = 1; seed <= shows; ++seed) {
        PlayedShow show(seed);
        for (int action = 1; action <= 40; ++action) {
            show.PlaySomething();
            // A pause is 0 in at least a third of the cases, so that actions meet in the same
            // tick. Others stay below 3 s and often cut into fades that are still running.
            const int pauseMs = show.Pick(3) == 0 ? 0 : show.Pick(3000);
            ASSERT_LE(show.FindGreatestStep(std::chrono::milliseconds(pauseMs)), greatestStep)
                << "seed " << seed << ", action " << action;
        }
        show.ReleaseEverything();
        // Twice the release time of 2 s, so that everything has ended before the levels must be 0.
        ASSERT_LE(show.FindGreatestStep(4s), greatestStep) << "seed " << seed << ", at the end";
        ASSERT_THAT(show.Levels(), testing::Each(0)) << "seed " << seed;
    }
}

TEST(OperatorTest, ACueLooksTheSameWhicheverWayItIsReached) {
    const int shows = CountShows(10);
    for (int seed = 1; seed <= shows; ++seed) {
        PlayedShow show(seed);
        std::vector<std::vector<int>> reachedByGo;
        for (int cue = 0; cue < show.list.GetItemCount(); ++cue) {
            // First the list is played in order, and what stands after the default time of 2 s is
            // the measure for the jumps.
            show.list.Go(nullptr);
            show.Pass(2s);
            reachedByGo.push_back(show.Levels());
        }
        for (int jump = 0; jump < 6; ++jump) {
            const int cue = show.Pick(show.list.GetItemCount());
            if (show.Pick(3) == 0) show.list.Release(show.PickTime());
            // Less than a second, while a release takes at least two, so the jump catches the list
            // half released.
            show.Pass(std::chrono::milliseconds(show.Pick(1000)));
            show.list.GetItem(cue)->Goto();
            show.Pass(2s);
            ASSERT_EQ(show.Levels(), reachedByGo[static_cast<std::size_t>(cue)])
                << "seed " << seed << ", jump " << jump;
        }
    }
}
