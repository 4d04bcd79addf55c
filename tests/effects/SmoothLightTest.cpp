/*
 * Looks for jumps of light: it moves playlists, memories and hands over running effects and
 * measures the greatest change of any value from one tick to the next. A fixture class records the
 * same cues each time and remembers the last look, against which the next tick is measured. One
 * group of tests plays random commands and shortens a failing row to what is needed. Another plays
 * a table of fixed scenes. The rest run a show twice, with and without something that shouldn't be
 * seen, and compare the ends. Each run builds its own console, so nothing carries over.
 */
#include <numeric>
#include <random>

#include "RunningEffects.h"
#include "values/ColorMixing.h"
#include "values/FullPass.h"

namespace {
using namespace Fx;

/// Two playlists with effects and a hand share four dimmers and a moving light. Every fade takes 100 ticks, and every
/// effect is a sine that takes as long or longer. In a tick, a fade then moves a value by 1 % of its range, a sine over
/// the whole range by 3.14 %, and a mixture of them by no more than their sum.
struct SmoothLight : RunningEffects {
    // A fade over the full range moves 100000 / 100 = 1000 a tick. A full sine over 100 ticks
    // moves at most 50000 * 2π / 100, about 3140. Together that is 4140, and the limit below
    // leaves some 1360 for rounding and the late start of a fade.
    static constexpr int fadeTicks = 100;
    static constexpr int fadeMs = fadeTicks * loopPeriodMs;
    /// With what rounding does, and with the tick for which a fade stands before it moves.
    static constexpr std::int32_t greatestStep = 5500;
    static constexpr std::uint32_t lights = 4;
    static constexpr int here = 137;  ///< ticks after which cue 1 is there, and its lights are at different places

    // The scenes rely on these cues. List a has a wave with a circle, then steady lights at 80, a
    // slower wave, and steady lights at 30. List b takes just the first two lights: steady at 60,
    // a wave at 90, and steady at 20. Both also hold positions. Changing a level or the order
    // changes what many scenes test.
    SmoothLight() {
        PatchWash();
        // Going back and releasing without a time of their own then fade as slowly as everything
        // else. A shorter default would exceed the step limit without any mistake in the mixing.
        showSettings->defaultBackTimeMs = showSettings->defaultReleaseTimeMs = fadeMs;
        ProgramWave(lights, 100, 100);
        ProgramCircle();
        RecordIn(a);
        SetLevels(lights, 80);
        MovePosition(20000, -10000);
        RecordIn(a);
        ProgramWave(lights, 100, 170);
        RecordIn(a);
        SetLevels(lights, 30);
        MovePosition(-20000, 10000);
        RecordIn(a);

        SetLevels(2, 60);
        MovePosition(10000, 20000);
        RecordIn(b);
        ProgramWave(2, 90, 130);
        RecordIn(b);
        SetLevels(2, 20);
        RecordIn(b);
        shown = Look();
    }
    // The test base class is abstract until this exists. With it, tests can create the fixture as
    // a local variable, as often as they need a fresh console, and the next line lets them call
    // Ticks from outside.
    void TestBody() override {}
    using RunningEffects::Ticks;

    void ProgramWave(std::uint32_t last, int percent, int ticks) {
        // The level is set before the wave starts, so that it is recorded together with the effect
        // that works on it.
        SetLevels(last, percent);
        Start(EffectType::WaveFunction, QString("1/%1").arg(last), {{Apply, HardValue}, timed, Lasts(ticks)});
    }
    void ProgramCircle() {
        MovePosition(0, 0);
        Start(EffectType::Position, QString::number(wash), {timed, Lasts(120)}, panId);
    }
    /// The tilt stays whose it is.
    static void MovePan(std::int32_t pan) {
        // Pan gets a value and tilt is let go, so the cue recorded next holds pan alone.
        fixturePool->GetFixtureAttribute(wash, panId)->SetManualValue(liveBuffer, pan);
        fixturePool->GetFixtureAttribute(wash, tiltId)->ReleaseManualValue(liveBuffer, 0, 0, false);
    }
    static void MovePosition(std::int32_t pan, std::int32_t tilt, int ms = 0) {
        fixturePool->GetFixtureAttribute(wash, panId)->SetManualValue(liveBuffer, pan, {ms});
        fixturePool->GetFixtureAttribute(wash, tiltId)->SetManualValue(liveBuffer, tilt, {ms});
    }
    /// The first Go plays the list's first cue.
    void RecordIn(CueListClass& list) {
        // Appends the cue behind the last one and gives it the fade of 100 ticks. A call of Go
        // after this plays from the top, however many cues have been recorded.
        Record(list, list.GetItemCount() + 1, fadeMs);
        list.SetCurrentIndex(0);
    }

    /// More playlists, at the level on which the wave of cue 1 works.
    void PlayMany() {
        // Each of the five lists has one cue at full level and is started straight away, so they
        // come in one above the other.
        for (int i = 0; i < 5; ++i) {
            CueListClass& list = *cueListPool->CreateList("Many");
            SetLevels(lights, 100);
            RecordIn(list);
            list.Go(nullptr);
        }
    }

    /// A wave on all lights or some, in a memory that is up.
    void RaiseMemory(int percent = 80, std::uint32_t lastMoving = lights) {
        // The lights above lastMoving get a level but no effect. With RaiseMemory(80, 2), lights 1
        // and 2 move while 3 and 4 stand at 80.
        ProgramWave(lastMoving, percent, 100);
        SetLevels(lights, percent);
        // The pointer moves on to the newest memory. An earlier one stays up as it was, but can no
        // longer be reached through it.
        memory = &Record(*lookPagePool->CreateList("Memories"), 1);
        memory->FadeLevel(fullLevel, 0);
    }

    static void Highlight(bool isOn) {
        // The flag is set directly on the fixtures, so full passes have to be asked for. Otherwise
        // a light whose value doesn't change might not be worked out again.
        for (FixtureClass* fixture : fixturePool->fixtures()) fixture->isHighlighted = isOn;
        RequestFullPasses(2);
    }

    /// A steady memory that crosses over what lies underneath.
    void CrossOver(int percent) {
        SetLevels(lights, 60);
        LookClass& look = Record(*lookPagePool->CreateList("Steady"), 1);
        look.SetType(LookType::Assertive);
        memory = &look;
        // Recording has disturbed the lights, so they get 137 ticks to settle, and the look after
        // that becomes the new measure. A scene that calls this is therefore 137 ticks further on
        // than its own numbers say.
        Ticks(here);
        shown = Look();
        look.FadeLevel(percent * 1000, fadeMs);
    }

    static void Dim(std::uint32_t fixture, int percent) {
        fixturePool->GetFixture(fixture)->intensity->SetManualValue(liveBuffer, percent * 1000, {fadeMs});
    }
    /// A value that was recorded, and that the next cue takes from the hand.
    static void Store(std::uint32_t fixture) {
        // There has to be a manual value on the light already, because the fade found here is used
        // without a check. Call Dim first.
        fixturePool->GetFixture(fixture)->intensity->FindFade(liveBuffer, manualSource)->state &= ~ValueFlag::Changed;
    }
    static void LetGo(std::uint32_t fixture) {
        fixturePool->GetFixture(fixture)->ReleaseManualValues(liveBuffer, fadeMs, 0);
    }
    static void LetPositionGo() { LetGo(wash); }

    static std::vector<std::int32_t> Look() {
        // The order is pan, tilt, then lights 1 to 4. Index 2 is light 1 and index 3 is light 2,
        // which later tests read directly.
        std::vector<std::int32_t> values{Value(wash, panId), Value(wash, tiltId)};
        for (std::uint32_t light = 1; light <= lights; ++light) values.push_back(Value(light));
        return values;
    }
    /// The greatest change from one tick to the next, of all values.
    std::int32_t FindGreatestStep(int ticks) {
        // Measures against the last look, which has to be from the tick just before. Ticks doesn't
        // keep it up to date, so after calling that, set it with Look() or old movement counts as
        // one step. Equal steps don't replace each other, so the place named is the first one.
        std::int32_t greatest = 0;
        for (int tick = 0; tick < ticks; ++tick) {
            Tick();
            const std::vector<std::int32_t> before = std::exchange(shown, Look());
            for (std::size_t i = 0; i < shown.size(); ++i) {
                const std::int32_t step = std::abs(shown[i] - before[i]);
                if (step <= greatest) continue;
                greatest = step;
                place = "value " + std::to_string(i) + " in tick " + std::to_string(tick + 1);
            }
        }
        return greatest;
    }

    // The lists are made before the constructor's body records into them, although they stand
    // below it.
    CueListClass& a = *cueListPool->CreateList("A");
    CueListClass& b = *cueListPool->CreateList("B");
    LookClass* memory = nullptr;
    std::vector<std::int32_t> shown;
    std::string place;  ///< where the greatest step was: pan, tilt and the lights are counted from 0
};

/// Plays at random; the same seed plays the same. Some cues have a delay, and one of three playlists is a chase.
struct RandomPlayer : SmoothLight {
    explicit RandomPlayer(unsigned seed) : random(seed) {
        // The third list gets three steady cues with different positions: 70 gives pan 14000 and
        // tilt -7000. They are recorded before the list becomes a chase.
        for (const int percent : {70, 20, 100}) {
            SetLevels(3, percent);
            MovePosition(200 * percent, -100 * percent);
            RecordIn(chase);
        }
        chase.chaseFlags = CueListData::Chase | CueListData::ChaseForward;
        // All choices come from one generator, so the order of these draws belongs to what a seed
        // means. An extra draw here changes every later choice in the setup.
        chase.chaseFlags |= Pick(2) == 0 ? CueListData::ChaseSolo : CueListData::ChaseBuild;
        chase.rate = 15000;
        for (CueListClass* list : {&a, &b, &chase}) {
            for (int i = 0; i < list->GetItemCount(); ++i) {
                CueClass& cue = *list->GetItem(i);
                TimingGroup& up = cue.parts.front().groups[RunItemPartClass::Up];
                // About one cue in three waits 500, 1000 or 1500 ms, which makes cues wait above
                // others that still move.
                if (Pick(3) == 0) up.delay = 500 * (1 + Pick(3));
                cue.UpdateTotalTime();
            }
        }
        shown = Look();
    }

    // Gives 0 to count - 1, and count must not be 0. The generator's numbers are laid down by the
    // standard, while those of the standard distributions are not, so the remainder keeps a seed
    // the same with every library.
    int Pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    /// Does something, and says what.
    std::string PlaySomething() {
        // List and light are both drawn before the choice of command, also where the command needs
        // just one of them. This keeps the draws in a fixed order.
        CueListClass& list = *std::array{&a, &b, &chase}[static_cast<std::size_t>(Pick(3))];
        const std::string name = list.name.toStdString();
        const auto light = static_cast<std::uint32_t>(1 + Pick(lights));
        switch (Pick(8)) {
            case 0: {
                const int cue = Pick(list.GetItemCount());
                list.GetItem(cue)->Goto();
                return "Goto " + name + std::to_string(cue + 1);
            }
            case 1:
                list.Go(nullptr);
                return "Go " + name + std::to_string(list.GetCurrentIndex() + 1);
            case 2:
                list.Release(fadeMs);
                return "Release " + name;
            case 3:
                list.HaltOrBack();
                // The same button pauses a running list or goes back from a paused one. The list's
                // state after the press tells which of them happened.
                return (list.IsHalted() ? "Pause " : "Back ") + name + std::to_string(list.GetCurrentIndex() + 1);
            case 4:
                // A released list has no current cue to assert, so nothing happens then. The
                // command still counts and gets its ticks.
                if (!list.run.isReleased) list.AssertCurrentCue(fadeMs, fadeMs);
                return "Assert " + name;
            case 5: {
                const int percent = 10 * Pick(11);
                Dim(light, percent);
                return "Light " + std::to_string(light) + " at " + std::to_string(percent);
            }
            case 6:
                LetGo(light);
                return "Release light " + std::to_string(light);
            default:
                if (Pick(2) == 0) {
                    LetGo(wash);
                    return "Release position";
                }
                // Pan and tilt each go to a whole percent from -20 to 20, so even the longest way
                // of 40 % over 100 ticks is 400 a tick.
                MovePosition(1000 * (Pick(41) - 20), 1000 * (Pick(41) - 20), fadeMs);
                return "Position";
        }
    }
    std::mt19937 random;
    CueListClass& chase = *cueListPool->CreateList("C");
};

/// Plays playlists and memories without effects over each other. One playlist adds its light, as one memory does; the
/// others are positions that cross over.
struct MixingPlayer : RandomPlayer {
    explicit MixingPlayer(unsigned seed) : RandomPlayer(seed) {
        // The base class has already recorded its own playlists, but only these three lists and
        // the memories are played here.
        for (CueListClass* list : lists) {
            for (int cue = 0; cue < 3; ++cue) {
                for (std::uint32_t light = 1; light <= lights; ++light) {
                    // One light in four is left out of a cue on average. What lies underneath then
                    // shows through, and the cue hands it over or takes it back.
                    if (Pick(4) > 0) SetLevels(light, 10 * Pick(11), light);
                }
                SetLevels(wash, 100, wash);
                MovePosition(1000 * (Pick(41) - 20), 1000 * (Pick(41) - 20));
                RecordIn(*list);
                list->GetItem(cue)->parts.front().groups[RunItemPartClass::Up].delay = 500 * Pick(4);
            }
        }
        lists[0]->htp = true;
        for (int memory = 0; memory < 3; ++memory) {
            // The first memory holds the lights at 70. The other two hold positions, 9 and -15 for
            // one and 18 and -30 for the next.
            memory == 0 ? SetLevels(lights, 70) : MovePosition(9000 * memory, -15000 * memory);
            memories.push_back(&Record(*lookPagePool->CreateList("Memories"), 1));
        }
        SetLevels(wash, 100, wash);  // a dark lamp moves at once
        Ticks(3);
        shown = Look();
    }

    // Hides the function of the base class and doesn't override it. That works because Play knows
    // the exact type of its player. Half of the commands move a memory, a third start a cue and a
    // sixth release a list.
    std::string PlaySomething() {
        if (Pick(2) == 0) {
            const int memory = Pick(static_cast<int>(memories.size()));
            const int percent = 10 * Pick(11);
            memories[static_cast<std::size_t>(memory)]->FadeLevel(percent * 1000, fadeMs);
            return "Memory " + std::to_string(memory) + " at " + std::to_string(percent);
        }
        CueListClass& list = *lists[static_cast<std::size_t>(Pick(static_cast<int>(lists.size())))];
        const std::string name = list.name.toStdString();
        if (Pick(3) == 0) {
            list.Release(fadeMs);
            return "Release " + name;
        }
        const int cue = Pick(list.GetItemCount());
        list.GetItem(cue)->Goto();
        return "Goto " + name + std::to_string(cue + 1);
    }

    std::array<CueListClass*, 3> lists{cueListPool->CreateList("Adding"), cueListPool->CreateList("D"),
                                       cueListPool->CreateList("E")};
    std::vector<LookClass*> memories;
};

/// What came of some of a seed's commands.
struct Played {
    bool HasJumped() const { return step > SmoothLight::greatestStep; }

    std::int32_t step = 0;
    std::string place;
    std::string commands;
};

template <class Player>
Played Play(int seed, const std::vector<int>& commands) {
    // A new player means a new console with freshly recorded shows, so a row of commands always
    // begins from the same state.
    Player player(static_cast<unsigned>(seed));
    Played played;
    for (const int command : commands) {
        // Each command has its own seed: command 5 of seed 1 gets 1005. With fewer than 1000
        // commands no two seeds share one.
        player.random.seed(static_cast<unsigned>(seed * 1000 + command));  // the same, whatever is left out before it
        // A command gets 2, 32, 62 or 92 ticks. All are shorter than the fade of 100, so the next
        // command regularly comes in the middle of one.
        const int ticks = 2 + std::array{0, 30, 60, 90}[static_cast<std::size_t>(player.Pick(4))];
        played.commands += player.PlaySomething() + ", " + std::to_string(ticks) + "; ";
        // Holds the step of the latest command alone. The loop ends at the first jump, so after a
        // jump it is the step that was too great, and the text of commands ends with the one that
        // caused it.
        played.step = player.FindGreatestStep(ticks);
        played.place = player.place;
        if (played.HasJumped()) break;
    }
    return played;
}

/// Leaves out whatever the jump doesn't need.
template <class Player>
Played Shorten(int seed, std::vector<int> commands) {
    // The commands have to lead to a jump already, or the result doesn't show one either.
    Played shortest = Play<Player>(seed, commands);
    // Tries to leave out large blocks first and then smaller ones. From 200 commands the sizes are
    // 100, 50, 25, 12, 6, 3 and 1. Each try plays the show again from the start, so dropping much
    // early saves the most time.
    for (std::size_t count = commands.size() / 2; count > 0; count /= 2) {
        for (std::size_t first = 0; first < commands.size();) {
            std::vector<int> fewer = commands;
            const auto begin = fewer.begin() + static_cast<std::ptrdiff_t>(first);
            // The last block may be shorter than the others, so no more is taken out than is left.
            fewer.erase(begin, begin + static_cast<std::ptrdiff_t>(std::min(count, fewer.size() - first)));
            const Played played = Play<Player>(seed, fewer);
            if (played.HasJumped()) {
                // The block wasn't needed and stays out. The position isn't moved, because the
                // commands after it have slid into its place. If the jump had gone, the block
                // would be kept and the next one tried.
                commands = fewer;
                shortest = played;
            } else {
                first += count;
            }
        }
    }
    return shortest;
}

/// TESSARY_LIGHT_SEEDS=1000 plays so many shows, which takes minutes; TESSARY_LIGHT_FIRST_SEED begins elsewhere.
template <class Player>
void PlayAtRandom() {
    // A variable that isn't set reads as 0, so the defaults are seed 1 and five shows. Fewer than
    // five can't be asked for.
    const int first = std::max(qEnvironmentVariableIntValue("TESSARY_LIGHT_FIRST_SEED"), 1);
    const int seeds = std::max(qEnvironmentVariableIntValue("TESSARY_LIGHT_SEEDS"), 5);
    std::vector<int> commands(200);
    // Commands are just the numbers 0 to 199. What each does comes from its number and the seed,
    // so it does the same draws when others are left out.
    std::iota(commands.begin(), commands.end(), 0);
    for (int seed = first; seed < first + seeds; ++seed) {
        // Shortening is done for failing seeds alone, since it plays the show many times.
        if (!Play<Player>(seed, commands).HasJumped()) continue;
        const Played played = Shorten<Player>(seed, commands);
        ADD_FAILURE() << "seed " << seed << ": a step of " << played.step << ", " << played.place << ": "
                      << played.commands;
    }
}

/// Open: of 100,000 commands about one makes a step of 6 to 9 %.
TEST(SmoothLightTest, NoLightJumpsWhateverIsPlayed) { PlayAtRandom<RandomPlayer>(); }
TEST(SmoothLightTest, NoLightJumpsWherePlaylistsAndMemoriesMix) { PlayAtRandom<MixingPlayer>(); }

/// What is played first, each with the ticks that it gets, and the command after which nothing may jump.
struct Scene {
    using Command = std::function<void(SmoothLight&)>;
    // Names that begin with "and" go on from the scene above them. The steps before the command
    // only lead up to it and aren't checked themselves.
    const char* name;
    std::vector<std::pair<Command, int>> before;
    Command command;
};

constexpr auto go = [](SmoothLight& s) { s.a.Go(nullptr); };
constexpr auto pauseOrBack = [](SmoothLight& s) { s.a.HaltOrBack(); };
constexpr auto other = [](SmoothLight& s) { s.b.Go(nullptr); };
// Cues are counted from 1 here, as they are recorded, while GetItem counts from 0.
Scene::Command Goto(int cue) {
    return [cue](SmoothLight& s) { s.a.GetItem(cue - 1)->Goto(); };
}
Scene::Command Assert(int ms) {
    return [ms](SmoothLight& s) { s.a.AssertCurrentCue(ms, ms); };
}
/// A cue takes two of the lights, after half a second.
constexpr auto otherLater = [](SmoothLight& s) {
    // The delay is put on the list's first cue, whichever cue Go then starts.
    s.b.GetItem(0)->parts.front().groups[RunItemPartClass::Up].delay = 500;
    s.b.Go(nullptr);
};

/// The next cue of the first list begins later.
Scene::Command GoLater(int ms) {
    return [ms](SmoothLight& s) {
        // Needs a list that has a cue after its current one. The delay stays on that cue for the
        // rest of the scene.
        s.a.GetItem(s.a.GetCurrentIndex() + 1)->parts.front().groups[RunItemPartClass::Up].delay = ms;
        s.a.Go(nullptr);
    };
}

constexpr int here = SmoothLight::here;

constexpr auto raiseWave = [](SmoothLight& s) { s.RaiseMemory(50); };
constexpr auto raisePartlyMoving = [](SmoothLight& s) { s.RaiseMemory(80, 2); };
constexpr auto raiseSteady = [](SmoothLight& s) {
    // Records the memory with CrossOver, which also lets 137 ticks pass, and then makes it add its
    // light of 60 and brings it up at once. Its fade down to 0 is replaced by that.
    s.CrossOver(0);
    s.memory->SetType(LookType::Additive);
    s.memory->FadeLevel(fullLevel, 0);
};

constexpr auto release = [](SmoothLight& s) { s.a.Release(s.fadeMs); };
constexpr auto recordSteady = [](SmoothLight& s) {
    raiseSteady(s);
    s.memory->FadeLevel(0, 0);
};
constexpr auto memoryUp = [](SmoothLight& s) { s.memory->FadeLevel(fullLevel, s.fadeMs); };
constexpr auto memoryHalf = [](SmoothLight& s) { s.memory->FadeLevel(50000, 0); };
constexpr auto memoryDown = [](SmoothLight& s) { s.memory->FadeLevel(0, s.fadeMs); };
constexpr auto releaseOther = [](SmoothLight& s) { s.b.Release(s.fadeMs); };
/// The button of a group brings the memory in.
constexpr auto pressInGroup = [](SmoothLight& s) {
    // Coming in over 200 ticks moves the memory by half a percent a tick, so the scenes can
    // interrupt it on its way.
    s.memory->bumpMode = BumpMode::BumpRadio;
    s.memory->bumpOnTime = 2 * s.fadeMs;
    s.memory->Bump(true);
};
constexpr auto recordWave = [](SmoothLight& s) {
    raiseWave(s);
    s.memory->FadeLevel(0, 0);
};

/// The playlists' priority lies between those of the two memories.
const std::vector<std::pair<Scene::Command, int>> addAndCrossOver{{[](SmoothLight& s) {
                                                                       // The order matters, because s.memory means the
                                                                       // first memory until CrossOver records the second.
                                                                       // The first one, which adds its light, ends up 5
                                                                       // behind the playlists in number, and the one that
                                                                       // crosses over 5 before them. A lower number ranks
                                                                       // higher.
                                                                       raiseSteady(s);
                                                                       s.memory->priority = s.b.priority + 5;
                                                                       s.CrossOver(40);
                                                                       s.memory->priority = s.b.priority - 5;
                                                                   },
                                                                   here}};

// Most steps last 137 ticks: the fade of 100 is over by then, and a wave of 100 ticks is at 37 of
// its second round, well away from its start. Shorter times such as 45 put the next command in the
// middle of a fade, and 94 or 99 put it just before the end.
const Scene scenes[] = {
    {"another playlist takes two of the lights", {{go, here}}, other},
    {"and gives them back", {{go, here}, {other, here}}, [](SmoothLight& s) { s.b.Release(s.fadeMs); }},
    {"a hand takes one", {{go, here}}, [](SmoothLight& s) { s.Dim(2, 50); }},
    {"and gives it back", {{go, here}, {[](auto& s) { s.Dim(2, 50); }, here}}, [](SmoothLight& s) { s.LetGo(2); }},
    {"an effect of the programmer goes with its value",
     {{[](SmoothLight& s) { s.ProgramWave(2, 80, 100); }, here}},
     [](SmoothLight& s) { s.LetGo(2); }},
    {"a level moves under it",
     {{[](SmoothLight& s) { s.ProgramWave(2, 80, 100); }, here}},
     [](SmoothLight& s) { s.Dim(2, 20); }},
    {"the next cue is steady", {{go, here}}, go},
    {"back on the way there", {{go, here}, {go, 30}, {pauseOrBack, 5}}, pauseOrBack},
    {"on while the effect comes in", {{go, 45}}, go},
    {"to another wave", {{go, here}}, Goto(3)},
    {"and at once to a third cue", {{go, here}, {Goto(3), 45}}, Goto(4)},
    {"assert", {{go, here}}, Assert(SmoothLight::fadeMs)},
    {"assert at once", {{go, here}}, Assert(0)},
    {"release while the effect comes in", {{go, 45}}, [](SmoothLight& s) { s.a.Release(s.fadeMs); }},
    {"a cue with a delay takes a light", {{go, here}}, otherLater},
    {"a cue waits nearly as long as its fade takes, while the one before still moves", {{go, 5}}, GoLater(2000)},
    {"the cue underneath begins while another one waits over it", {{go, 10}, {GoLater(500), 2}}, otherLater},
    {"what a hand gives back is about to go on to another cue",
     {{[](SmoothLight& s) { s.Dim(2, 40); }, 60}, {[](SmoothLight& s) { s.LetGo(2); }, 2}, {Goto(3), 62}},
     GoLater(1500)},
    {"a cue with a delay takes a stored light from the hand, while the one underneath still moves",
     {{[](SmoothLight& s) { s.Dim(2, 20); }, here}, {Goto(2), 50}, {[](SmoothLight& s) { s.Store(2); }, 2}},
     GoLater(500)},
    {"and where a memory makes it darker, which the cue doesn't cover",
     {{[](SmoothLight& s) { s.CrossOver(100); }, here},
      {[](SmoothLight& s) { s.Dim(2, 100); }, here},
      {[](SmoothLight& s) { s.Store(2); }, 2}},
     Goto(2)},
    {"and one that waits until the hand has let go, below a part of a memory",
     {{[](SmoothLight& s) { s.CrossOver(50); }, here},
      {Goto(2), here},
      {[](SmoothLight& s) { s.Dim(2, 0); }, here},
      {[](SmoothLight& s) { s.Store(2); }, 2}},
     GoLater(1000)},
    {"and where a playlist that adds its light is brighter",
     {{[](SmoothLight& s) { s.a.htp = true; }, 1},
      {Goto(2), here},
      {[](SmoothLight& s) { s.Dim(2, 20); }, here},
      {[](SmoothLight& s) { s.Store(2); }, 2}},
     other},
    {"a playlist that adds its light begins while the hand lets go, and will cover only later what rises underneath",
     {{[](SmoothLight& s) { s.b.htp = true; }, 1},
      {[](SmoothLight& s) { s.Dim(2, 0); }, here},
      {Goto(4), 85},
      {[](SmoothLight& s) { s.Store(2), s.LetGo(2); }, 5}},
     other},
    {"a released value comes to its end in the tick in which another cue begins",
     {{go, here}, {[](SmoothLight& s) { s.Dim(2, 20); }, here}, {[](SmoothLight& s) { s.LetGo(2); }, 99}},
     other},
    {"and one that is going", {{go, here}, {[](SmoothLight& s) { s.a.Release(2 * s.fadeMs); }, 10}}, otherLater},
    {"the wave under a hand's last moments is released as well",
     {{go, here}, {[](SmoothLight& s) { s.Dim(2, 20); }, 165}, {[](SmoothLight& s) { s.LetGo(2); }, 94}},
     [](SmoothLight& s) { s.a.Release(s.fadeMs); }},
    {"one of many playlists goes with its wave, below another one that goes",
     {{[](SmoothLight& s) { s.PlayMany(); }, here},
      {go, here},
      {other, here},
      {[](SmoothLight& s) { s.b.Release(2 * s.fadeMs); }, 90}},
     release},
    {"a list goes under a hand that goes, and waits for its next cue",
     {{go, here},
      {other, here},
      {[](SmoothLight& s) { s.Dim(2, 50); }, here},
      {[](SmoothLight& s) { s.LetGo(2), s.b.Release(s.fadeMs); }, 94}},
     otherLater},
    {"a paused list goes on that waits for a moving light",
     {{Goto(2), 5}, {otherLater, 10}, {[](SmoothLight& s) { s.b.HaltOrBack(); }, 60}},
     other},
    {"the light goes for which a cue waits",
     {{go, here}, {otherLater, 5}},
     [](SmoothLight& s) { s.a.Release(s.fadeMs); }},
    {"a hand goes from a moving light, and another cue waits for that",
     {{go, here},
      {[](SmoothLight& s) { s.MovePosition(10000, 10000, s.fadeMs); }, here},
      {[](SmoothLight& s) { s.LetPositionGo(); }, 90}},
     otherLater},
    {"a bump goes out while the memory's fader comes up",
     {{[](SmoothLight& s) {
           // The memory's fader is at 0 and its button holds it up. When the command then raises
           // the fader and lets go of the button, both moves take 100 ticks and begin together,
           // and the light may not dip or rise in between.
           s.CrossOver(0);
           s.memory->bumpOffTime = SmoothLight::fadeMs;
           s.memory->Bump(true);
       },
       here}},
     [](SmoothLight& s) {
         s.memory->FadeLevel(fullLevel, SmoothLight::fadeMs);
         s.memory->Bump(false);
     }},
    {"a memory crosses over a wave", {{go, here}}, [](SmoothLight& s) { s.CrossOver(70); }},
    {"a covered wave ends below a memory, where the next cue takes the light back",
     {{go, here}, {[](SmoothLight& s) { s.CrossOver(25); }, here}, {other, here}},
     GoLater(500)},
    {"a cue below a memory with a wave", {{[](SmoothLight& s) { s.RaiseMemory(); }, here}}, Goto(4)},
    {"a cue that leads below the light of another playlist leaves the memory over both alone",
     {{[](SmoothLight& s) {
           s.CrossOver(0);
           s.memory->SetType(LookType::Additive);
           s.memory->FadeLevel(fullLevel, 0);
           s.a.htp = true;
           s.b.priority = s.memory->priority - 5;
       },
       5},
      {Goto(4), here}},
     [](SmoothLight& s) { s.b.GetItem(2)->Goto(); }},
    {"a playlist plays on that was giving its lights back to a wave, below a part of a memory",
     {{go, here},
      {other, here},
      {[](SmoothLight& s) { s.CrossOver(30); }, here},
      {[](SmoothLight& s) { s.b.Release(s.fadeMs); }, 80}},
     other},
    {"a memory with a wave crosses over a steady cue",
     {{raiseWave, 1},
      {[](SmoothLight& s) {
           // The memory is taken down before its type changes, so it crosses over the steady cue
           // from nothing when the command raises it.
           s.memory->FadeLevel(0, 0);
           s.memory->SetType(LookType::Assertive);
           s.a.GetItem(1)->Goto();
       },
       here}},
     [](SmoothLight& s) { s.memory->FadeLevel(fullLevel, s.fadeMs); }},
    {"the next cue has a wave too, below a part of such a memory",
     {{raiseWave, 1},
      {[](SmoothLight& s) {
           s.memory->SetType(LookType::Assertive);
           s.memory->FadeLevel(0, 0);
           s.a.GetItem(0)->Goto();
       },
       here},
      {[](SmoothLight& s) { s.memory->FadeLevel(10000, 0); }, 20}},
     Goto(3)},
    {"a memory holds a playlist down that goes while its wave comes in",
     {{raiseSteady, 1},
      {[](SmoothLight& s) {
           // An inhibitive memory limits what the playlist gives. It is at 10 % here before the
           // cue starts, so the wave comes in under it from the beginning.
           s.memory->SetType(LookType::Inhibitive);
           s.memory->FadeLevel(10000, 0);
       },
       5},
      {Goto(1), 60}},
     [](SmoothLight& s) { s.a.Release(s.fadeMs); }},
    {"a memory comes up where a playlist is giving a wave back",
     {{recordSteady, 1}, {go, here}, {release, 20}},
     memoryUp},
    {"and one with a wave sinks there below a steady one",
     {{raiseSteady, 1}, {memoryHalf, 1}, {raiseWave, 1}, {Goto(2), here}, {release, 30}},
     memoryDown},
    {"a playlist goes with its wave, below one that is going already",
     {{Goto(3), 2}, {other, 2}, {releaseOther, 94}},
     release},
    {"a memory with a wave goes below a playlist that is giving its own back",
     {{other, here}, {[](SmoothLight& s) { s.RaiseMemory(); }, 92}, {Goto(1), 62}, {release, 32}},
     memoryDown},
    {"a group goes on to a memory with a wave",
     {{recordSteady, 1}, {pressInGroup, here}, {recordWave, 1}},
     pressInGroup},
    {"a playlist is released while a memory of a group comes in",
     {{recordSteady, 1}, {Goto(2), here}, {pressInGroup, 20}},
     release},
    {"a cue begins while a memory of a group comes in over an ordinary one",
     {{raiseSteady, 1}, {memoryHalf, 1}, {recordSteady, 1}, {pressInGroup, 70}},
     Goto(4)},
    {"a cue rises above a memory with a wave", {{raiseWave, here}, {Goto(4), here}}, Goto(2)},
    {"and sinks below it again", {{raiseWave, here}, {Goto(2), 80}}, Goto(4)},
    {"a steady memory rises above one with a wave",
     {{raiseWave, here}, {raiseSteady, 1}, {[](SmoothLight& s) { s.memory->FadeLevel(0, 0); }, here}},
     [](SmoothLight& s) { s.memory->FadeLevel(fullLevel, s.fadeMs); }},
    {"and sinks below it again",
     {{raiseWave, here}, {raiseSteady, here}},
     [](SmoothLight& s) { s.memory->FadeLevel(0, s.fadeMs); }},
    {"a second memory with a wave comes up below one that moves some of the lights",
     {{raisePartlyMoving, here}, {raiseWave, 1}, {[](SmoothLight& s) { s.memory->FadeLevel(0, 0); }, here}},
     [](SmoothLight& s) { s.memory->FadeLevel(fullLevel, s.fadeMs); }},
    {"another playlist takes a light that is darker at that moment than a memory",
     {{raiseSteady, 1}, {go, 175}},
     other},
    {"a playlist with a wave rises above another one, and both add their light",
     {{[](SmoothLight& s) { s.a.htp = s.b.htp = true; }, 1}, {Goto(4), here}, {other, 160}},
     Goto(1)},
    {"a cue begins below a memory that the button of a group brings in",
     {{[](SmoothLight& s) {
           // The button brings the memory in over 100 ticks. After 50 of them it is half way when
           // the cue begins below it.
           s.CrossOver(0);
           s.memory->SetType(LookType::Additive);
           s.memory->bumpMode = BumpMode::BumpRadio;
           s.memory->bumpOnTime = SmoothLight::fadeMs;
           s.memory->Bump(true);
       },
       50}},
     Goto(4)},
    {"of two playlists that add their light, the better one takes over later from the other, which still moves",
     {{[](SmoothLight& s) {
           // The list with the lower number ranks higher, so b stands above a by 10, although both
           // add their light. It starts with a delay, so a still leads while it waits.
           s.a.htp = s.b.htp = true;
           s.b.priority = s.a.priority - 10;
       },
       5},
      {Goto(2), 5}},
     otherLater},
    {"a playlist begins between a memory that adds light and one that crosses over both", addAndCrossOver, other},
    {"and goes again", {addAndCrossOver[0], {other, here}}, [](SmoothLight& s) { s.b.Release(s.fadeMs); }},
    {"a playlist that a memory holds down takes over from one that it doesn't reach",
     {{[](SmoothLight& s) {
           // CrossOver leaves a fade running. Setting the level to 20 % without time puts an end
           // to it before the other list starts.
           s.CrossOver(20);
           s.memory->SetType(LookType::Inhibitive);
           s.memory->FadeLevel(20000, 0);
           s.a.htp = true;
           s.b.priority = s.memory->priority - 5;
       },
       5},
      {other, here}},
     Goto(2)},
};

TEST(SmoothLightTest, LeadsOnFromWhatTheLampShows) {
    for (const Scene& scene : scenes) {
        // Each scene gets its own console, because scenes change cue delays, priorities and types
        // that would otherwise reach the next one.
        SmoothLight light;
        for (const auto& [command, ticks] : scene.before) {
            command(light);
            // Called for the ticks and for keeping the last look current. What it returns is
            // dropped, since only the last command is checked.
            light.FindGreatestStep(ticks);
        }
        scene.command(light);
        // 130 ticks cover the fade of 100 and the moment after it, when a value that was led on is
        // handed over to its own source.
        EXPECT_LE(light.FindGreatestStep(130), SmoothLight::greatestStep) << scene.name << ": " << light.place;
    }
}

/// A memory or playlist comes and goes without a fade, over one that moves the lights near the same value.
TEST(SmoothLightTest, WithoutAFadeTheLightChangesAtOnce) {
    struct Flash {
        const char* name;
        Scene::Command underneath, on, off;
    };
    const Flash flashes[] = {
        {"a memory", raiseWave, [](SmoothLight& s) { s.memory->FadeLevel(fullLevel, 0); },
         [](SmoothLight& s) { s.memory->FadeLevel(0, 0); }},
        {"a playlist", Goto(1), [](SmoothLight& s) { s.b.GetItem(0)->Run(0, 0); },
         [](SmoothLight& s) { s.b.Release(0); }},
    };
    for (const Flash& flash : flashes) {
        // Both runs take exactly the same ticks, so the wave underneath is in the same phase at
        // the end. The only difference is the memory or playlist that came and went.
        const auto play = [&](bool isFlashed) {
            SmoothLight light;
            flash.underneath(light);
            light.Ticks(160);
            raiseSteady(light);
            // The steady memory is recorded in both runs but goes down again at once, so it exists
            // without giving light until the flash raises it.
            light.memory->FadeLevel(0, 0);
            light.Ticks(60);
            if (isFlashed) flash.on(light);
            light.Ticks(3);
            const std::int32_t first = SmoothLight::Look()[2];
            light.Ticks(17);
            // Three ticks after it comes, light 1 has to stand still for the next 17. A change
            // would mean that the light still fades or that the wave shows through.
            if (isFlashed) EXPECT_EQ(first, SmoothLight::Look()[2]) << flash.name << " comes";
            if (isFlashed) flash.off(light);
            light.Ticks(3);
            return SmoothLight::Look();
        };
        EXPECT_EQ(play(true), play(false)) << flash.name << " goes";
    }
}

TEST(SmoothLightTest, AFaderDimsAtOnceWhatItsPlaylistIsGivingBackToAWave) {
    SmoothLight light;
    light.a.Go(nullptr);
    light.Ticks(SmoothLight::here);
    light.b.GetItem(0)->Goto();
    light.Ticks(SmoothLight::here);
    // The release takes 5000 ticks. After the few that pass here, less than one percent of the
    // light has gone back to the wave, so the playlist's 60 still decides.
    light.b.Release(50 * SmoothLight::fadeMs);
    light.Ticks(5);
    light.b.FadeMaster({}, 20000, 0);
    light.Ticks(2);
    // Index 3 is light 2. The playlist's 60 at a master of 20 % gives 12, and it has to show
    // within two ticks and not with the long release.
    EXPECT_NEAR(SmoothLight::Look()[3], 12000, 1000);
}

TEST(SmoothLightTest, AFaderThatComesUpShowsAtOnceTheLightOfAPlaylistThatPlaysOn) {
    for (const bool isBelowMemory : {false, true}) {
        SmoothLight light;
        light.a.Go(nullptr);
        light.Ticks(SmoothLight::here);
        light.b.GetItem(0)->Goto();
        light.Ticks(SmoothLight::here);
        if (isBelowMemory) light.CrossOver(50);
        light.Ticks(SmoothLight::here);
        // The master is put down before the release, so the playlist goes on unseen. It is started
        // again after 40 of the 100 release ticks, in the middle of going.
        light.b.FadeMaster({}, 0, 0);
        light.b.Release(SmoothLight::fadeMs);
        light.Ticks(40);
        if (!isBelowMemory) light.b.GetItem(0)->parts.front().groups[0].delay = 10 * loopPeriodMs;
        light.b.GetItem(0)->Goto();
        light.Ticks(20);
        light.b.FadeMaster({}, fullLevel, 0);
        light.Ticks(3);
        // The cue holds light 2 at 60. Three ticks after the master is up nearly all of that must
        // show, whatever the restarted cue's own fade has reached.
        EXPECT_GT(SmoothLight::Look()[3], 58000) << isBelowMemory;
    }
}

/// Nobody sees that a cue waits for its time: what happens meanwhile looks as it would without it.
TEST(SmoothLightTest, WhileACueWaitsTheStageIsAsWithoutIt) {
    constexpr auto giveBack = [](SmoothLight& s) { s.b.Release(s.fadeMs); };
    struct Case {
        const char* name;
        std::vector<Scene::Command> before;
        Scene::Command meanwhile;
    };
    const Case cases[] = {
        {"another playlist gives its lights back", {Goto(2), other}, giveBack},
        {"and those below have a wave", {Goto(1), other}, giveBack},
        {"the light goes for which the cue waits", {other}, giveBack},
        {"a hand lets go, and nothing is underneath", {[](auto& s) { s.Dim(2, 50); }}, [](auto& s) { s.LetGo(2); }},
        {"a memory goes",
         {Goto(2), [](auto& s) { s.CrossOver(70); }},
         [](auto& s) { s.memory->FadeLevel(0, s.fadeMs); }},
    };
    for (const Case& scene : cases) {
        const auto play = [&](bool waits) {
            SmoothLight light;
            CueClass& last = *light.a.GetItem(3);
            // The last cue waits for 2000 ticks, and a run ends long before that. The delay is set
            // in both runs, which differ only in whether the cue is started.
            last.parts.front().groups[RunItemPartClass::Up].delay = 20 * SmoothLight::fadeMs;
            for (const Scene::Command& command : scene.before) {
                command(light);
                light.Ticks(here);
            }
            if (waits) last.Goto();
            light.Ticks(5);
            scene.meanwhile(light);
            std::vector<std::int32_t> shown;
            for (int i = 0; i < 5; ++i) {
                // Takes five looks, 30 ticks apart, with six values each. They cover the 100 ticks
                // of the fade and the time after it, so a difference on the way is found as well
                // as one at the end.
                light.Ticks(30);
                std::ranges::copy(SmoothLight::Look(), std::back_inserter(shown));
            }
            return shown;
        };
        const auto isNear = testing::Truly([](const auto& pair) {
            // The two runs may be a tick apart, and in a tick a value may move by the greatest
            // step, so no closer match can be asked for.
            return std::abs(std::get<0>(pair) - std::get<1>(pair)) <= SmoothLight::greatestStep;  // a tick late
        });
        EXPECT_THAT(play(true), testing::Pointwise(isNear, play(false))) << scene.name;
    }
}

TEST(SmoothLightTest, WhatBeginsUnderAHighlightComesOutOfTheLightBeneathIt) {
    const std::vector<std::vector<Scene::Command>> shows{
        {Goto(4)}, {Goto(4), other}, {other, Goto(2)}, {Goto(4), Goto(2)}};
    for (const std::vector<Scene::Command>& commands : shows) {
        const auto play = [&](bool isHighlighted) {
            SmoothLight light;
            for (const Scene::Command& command : commands) {
                light.Ticks(SmoothLight::here);
                // Called in the other run too, with false, so that both ask for the same full
                // passes and differ by the highlight alone.
                SmoothLight::Highlight(isHighlighted);
                light.Ticks(2);
                command(light);
                // The highlight goes off after 20 ticks, while the fade still has most of its way
                // ahead. If the fade had started from the highlight's light, the difference would
                // still be there to see.
                light.Ticks(20);
                SmoothLight::Highlight(false);
            }
            light.Ticks(2);
            return SmoothLight::Look();
        };
        // The values have to be equal to the last thousandth, since a highlight may not leave a
        // trace in what lies beneath it.
        EXPECT_EQ(play(true), play(false)) << commands.size() << " commands";
    }
}

TEST(SmoothLightTest, AFadeOutOfAWaveGoesOnUnderAHighlight) {
    // The first command is turned into a Scene::Command by name, because all entries of such a
    // list need the same type.
    for (const Scene::Command& command : {Scene::Command(go), Assert(SmoothLight::fadeMs), Goto(3)}) {
        const auto play = [&](bool isHighlighted) {
            SmoothLight light;
            go(light);
            light.Ticks(SmoothLight::here);
            command(light);
            // Ten ticks into the fade the old wave still gives most of the light. It has to move
            // on during the five ticks under the highlight, or the light would be late afterwards.
            light.Ticks(10);
            SmoothLight::Highlight(isHighlighted);
            light.Ticks(5);
            SmoothLight::Highlight(false);
            light.Ticks(2);
            return SmoothLight::Look();
        };
        EXPECT_EQ(play(true), play(false));
    }
}

TEST(SmoothLightTest, AMemoryThatGoesLeavesTheLampsPlaceWithItsLevelWhereAnotherLightsTheLamp) {
    struct Places : SmoothLight {
        LookClass& RecordWash(LookType type) {
            SetLevels(wash, 80, wash);
            // Both looks light the lamp at 80, but only the additive one holds a place. When it
            // goes, the other look keeps the lamp lit while the place has to move back slowly.
            if (type == LookType::Additive) MovePosition(20000, 20000);
            LookClass& look = Record(*lookPagePool->CreateList("Wash"), 1);
            look.SetType(type);
            look.groupModes.fill(0);  // the place comes and goes with the level
            return look;
        }
    } light;
    LookClass& place = light.RecordWash(LookType::Additive);
    LookClass& other = light.RecordWash(LookType::Assertive);
    place.FadeLevel(fullLevel, 0);
    light.Ticks(5);
    place.FadeLevel(0, SmoothLight::fadeMs);
    light.Ticks(30);
    other.FadeLevel(fullLevel, SmoothLight::fadeMs);
    // Ticks has passed since the last look was taken, so it is renewed here. The check would
    // otherwise count the whole way so far as one step.
    light.shown = SmoothLight::Look();
    EXPECT_LE(light.FindGreatestStep(130), SmoothLight::greatestStep) << light.place;
}

TEST(SmoothLightTest, AssertLeavesTheWaveInItsPhase) {
    const auto play = [](bool isAsserted) {
        SmoothLight light;
        light.a.Go(nullptr);
        light.FindGreatestStep(here);
        // An assert without time puts the cue in place again at once. A wave started anew by it
        // would be at another level 10 ticks later, and the exact comparison would fail.
        if (isAsserted) light.a.AssertCurrentCue(0, 0);
        light.FindGreatestStep(10);
        return light.shown;
    };
    EXPECT_EQ(play(true), play(false));
}

TEST(SmoothLightTest, ALampThatLosesItsPanPointsWhereItWasRecorded) {
    // The circle takes 120 ticks, so these three times catch the lamp at about 17, 30 and 57 ticks
    // of its second round, with pan and tilt at different places.
    for (const int ticks : {here, here + 13, here + 40}) {
        for (const bool isJump : {false, true}) {
            SmoothLight light;
            CueListClass& list = *cueListPool->CreateList("Position");
            light.ProgramCircle();
            light.RecordIn(list);
            light.MovePan(30000);
            light.RecordIn(list);
            list.GetItem(0)->Goto();
            light.FindGreatestStep(ticks);
            // Both ways of starting the second cue are tried. The cast makes the two sides of the
            // choice the same type.
            isJump ? void(list.GetItem(1)->Goto()) : list.Go(nullptr);
            EXPECT_LE(light.FindGreatestStep(130), SmoothLight::greatestStep);
            // The second cue holds pan alone, so pan goes to its 30. Tilt falls back to the 0
            // recorded under the circle, and not to where the circle happened to be.
            EXPECT_EQ(light.shown[0], 30000);
            EXPECT_EQ(light.shown[1], 0);
        }
    }
}

/// Where the light under a hand goes down while a rainbow comes in there, less than nothing would be left of a part.
TEST(SmoothLightTest, NoColourFlashesWhenAHandLetsGoOverAnIncomingRainbow) {
    struct Painter : SmoothLight {
        static void Paint(std::int32_t level) {
            for (std::uint32_t id = firstColorId; id <= lastColorId; ++id) {
                // The colour model is or-ed into each level, as the console expects for colour
                // values.
                const std::int32_t value = level | static_cast<std::int32_t>(ColorModel::Cmy);
                fixturePool->GetFixtureAttribute(wash, id)->SetManualValue(liveBuffer, value);
            }
        }
        Painter() {
            CueListClass& list = *cueListPool->CreateList("Colours");
            Paint(fullLevel);
            RecordIn(list);
            Paint(0);
            Start(EffectType::Rainbow, QString::number(wash), {{Apply, HardValue}, timed, Lasts(600)}, firstColorId);
            RecordIn(list);
            list.GetItem(0)->Goto(0, 0);
            Ticks(5);
            // The hand covers the first cue's full level with 0. The rainbow then starts unseen
            // below it, and 20 ticks into its fade of 100 the hand lets go over another 100.
            Paint(0);
            Ticks(5);
            list.Go(nullptr);
            Ticks(20);
            LetGo(wash);
        }
        std::int32_t FindGreatestColourStep() {
            std::int32_t greatest = 0;
            // Starts from 0, which is what the hand shows when the counting begins. Any other
            // starting colour would count as a step in the first tick.
            std::array<std::int32_t, 3> before{};
            for (int tick = 0; tick < 130; ++tick) {
                Tick();
                for (std::uint32_t i = 0; i < before.size(); ++i) {
                    // The model is taken out before the values are compared, because a change of
                    // model would otherwise count as a change of level.
                    const std::int32_t now = WithoutColorModel(Value(wash, firstColorId + i));
                    greatest = std::max(greatest, std::abs(now - std::exchange(before[i], now)));
                }
            }
            return greatest;
        }
    } painter;
    EXPECT_LE(painter.FindGreatestColourStep(), SmoothLight::greatestStep);
}

TEST(SmoothLightTest, BelowAMemoryOrAHighlightACueLeadsOnToAColourOfAnotherModel) {
    // Builds the same layers each time: a list that goes from CMY at 20 to RGB at 70, a memory
    // with CMY at 50 half over it, and on request another list with RGB at 30. The change of model
    // so happens below something that has a model of its own.
    struct Painter : SmoothLight {
        static void Paint(ColorModel model, std::int32_t level) {
            for (std::uint32_t id = firstColorId; id <= lastColorId; ++id) {
                const std::int32_t value = level | static_cast<std::int32_t>(model);
                fixturePool->GetFixtureAttribute(wash, id)->SetManualValue(liveBuffer, value);
            }
        }
        explicit Painter(bool hasOther) {
            SetLevels(wash, 100, wash);
            Paint(ColorModel::Cmy, 20000);
            RecordIn(list);
            Paint(ColorModel::Rgb, 70000);
            RecordIn(list);
            Paint(ColorModel::Cmy, 50000);
            memory = &Record(*lookPagePool->CreateList("Colour"), 1);
            memory->SetType(LookType::Assertive);
            // Five lower in number puts the memory above the list, so it covers half of what the
            // list shows.
            memory->priority = list.priority - 5;
            // The second cue waits 300 ms, so what is underneath goes on for a while before the
            // change of colour begins.
            list.GetItem(1)->parts.front().groups[RunItemPartClass::Up].delay = 300;
            Paint(ColorModel::Rgb, 30000);
            RecordIn(other);
            list.GetItem(0)->Goto(0, 0);
            Ticks(5);
            memory->FadeLevel(50000, 0);
            Ticks(5);
            if (hasOther) other.GetItem(0)->Goto(0, 0);
            Ticks(5);
        }
        std::array<std::int32_t, 3> WatchColour() {
            Tick();
            std::array<std::int32_t, 3> parts{};
            for (std::uint32_t i = 0; i < parts.size(); ++i) {
                parts[i] = WithoutColorModel(Value(wash, firstColorId + i));
            }
            return parts;
        }
        CueListClass& list = *cueListPool->CreateList("Colours");
        CueListClass& other = *cueListPool->CreateList("Others");
    };
    const auto expectWayTo = [](Painter& painter, std::int32_t colour) {
        for (int tick = 0; tick < SmoothLight::here; ++tick) {
            for (const std::int32_t value : painter.WatchColour()) {
                // A level read in the wrong model can come out below 0 or above full when two are
                // mixed, so the range is checked on every tick. The check leaves just this
                // function, and the test itself goes on.
                ASSERT_TRUE(value >= 0 && value <= fullLevel) << value << " in tick " << tick;
            }
        }
        // The wait of 300 ms and the fade of 100 ticks are both over after 137 ticks, so all three
        // parts have to stand at the target exactly.
        EXPECT_THAT(painter.WatchColour(), testing::Each(colour));
    };
    for (const bool hasOther : {false, true}) {
        Painter painter(hasOther);
        painter.list.Go(nullptr);
        // The memory goes in half the time that the cue's fade takes, so for the second half of
        // the way the list is seen alone.
        painter.memory->FadeLevel(0, SmoothLight::fadeMs / 2);
        expectWayTo(painter, 70000);
    }
    Painter painter(true);  // and from another playlist's, under a highlight
    // The memory is taken out first, so the other list's RGB at 30 lies directly above the list
    // that is about to start.
    painter.memory->FadeLevel(0, 0);
    SmoothLight::Highlight(true);
    painter.WatchColour();
    painter.list.GetItem(0)->Goto();
    // Twenty ticks of the fade from RGB to CMY pass under the highlight. When it goes off, the
    // colour has to be on its way in one model and to end at the first cue's 20.
    for (int tick = 0; tick < 20; ++tick) painter.WatchColour();
    SmoothLight::Highlight(false);
    expectWayTo(painter, 20000);
}
}  // namespace
