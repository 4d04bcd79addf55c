/*
 * Replays random situations from a seed and compares the runs. Begin seeds the generator, makes a
 * show and plays up to some moment; as a second Begin with the same seed draws the same numbers,
 * it arrives at the same moment, and the recording or edit is what sets the runs apart. The checks
 * then compare how the lights move tick by tick (Watch, CheckCourse), where they settle or swing
 * (FindBounds, CheckSight) and what the items hold (CollectLooks, Difference). The constructor
 * replaces two global hooks so that actions collects what cues set off, and the destructor puts
 * them back.
 */
#include <map>
#include <random>
#include <ranges>
#include <set>

#include "bramble_ui/facade/EffectApi.h"
#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "core/ShowModified.h"
#include "effects/EffectsClass.h"
#include "playback/PlaybackLinks.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/undo/Undo.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "values/ColorMixing.h"

// What holds for every recording, whatever the stage does. A seed makes a small show and a situation in it, in the
// middle of which something is recorded. The same without the recording tells what the lights do by themselves.
// TESSARY_SEEDS names another number of seeds, and TESSARY_SEED the first one.

namespace {
constexpr int lightCount = 8;
constexpr int moverCount = 3;
// How far compared values may lie apart. The difference between two lights gets twice this, since
// each of them may be off by as much.
constexpr int rounding = 1200;

// The order counts: comparisons such as way <= UpdateCue tell cues from memories, CheckEvening
// casts 0 to 2 to the three ways for cues, and Count is the bound for a random way.
enum class Way { NewCue, ReplaceCue, UpdateCue, NewMemory, ReplaceMemory, UpdateMemory, Count };

/// What happens in a seed besides levels and masters.
struct Matter {
    bool hasColours = false;
    bool hasEffects = false;
    bool isPinned = false;
    bool hasRooms = false;  ///< in which wall stations play the memories
    bool isOpened = false;  ///< from a file, before all that is played and after the recording
};

struct Shown {
    std::uint32_t fixture;
    std::uint32_t attribute;
};
/// The levels of the lights, then colours and positions of those that have them.
std::vector<Shown> ListShown(const Matter& matter) {
    // The levels come first and by light number, so the level of light n is at n - 1 in each
    // Sight; the checks look it up there to see whether a light is dark. With colours there are 8
    // + 3 * 4 = 20 entries, without them 8.
    std::vector<Shown> shown;
    for (std::uint32_t light = 1; light <= lightCount; ++light) shown.push_back({light, intensityId});
    for (std::uint32_t light = 1; matter.hasColours && light <= moverCount; ++light) {
        for (const std::uint32_t id : {panId, firstColorId, firstColorId + 1, lastColorId})
            shown.push_back({light, id});
    }
    return shown;
}

int Plain(std::uint32_t attribute, std::int32_t value) {
    return IsColorComponent(attribute) ? WithoutColorModel(value) : value;
}

using Sight = std::vector<int>;
using Course = std::vector<Sight>;
/// What an item looks like when it is played alone.
struct Look {
    std::map<Handle, int> values;
    std::vector<StoredEffect> effects;
    friend bool operator==(const Look&, const Look&) = default;
};
using Looks = std::map<Handle, Look>;

/// The cues whose actions ran, and those that show control told of.
std::vector<Handle> actions;

struct AnyRecording : RunningFacade {
    // Each hook is saved and replaced in one step. The replacements run nothing and just note the
    // handle; a cue number that isn't in the list is noted as a default Handle, so it shows up
    // when the actions are compared.
    AnyRecording()
        : run_(
              std::exchange(runStoredMacro, [](const StoredMacroClass&, Handle source) { actions.push_back(source); })),
          tell_(std::exchange(sendShowControl, [](ShowControl, int cue, const QString& list) {
              const CueClass* const told = cueListPool->FindListByName(list)->FindItemByNumber(cue);
              actions.push_back(told == nullptr ? Handle() : told->handle);
          })) {}
    // The hooks and the setting are global: left as they are, they would go on into the next test.
    ~AnyRecording() override {
        runStoredMacro = run_;
        sendShowControl = tell_;
        showSettings->console.recordIncludesSubs = false;  // outlives the show
    }

    int Any(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    void Ticks(int count) {
        while (count-- > 0) Tick();
    }

    Sight Now() const {
        Sight stage;
        for (const Shown& shown : shown_) {
            stage.push_back(Plain(shown.attribute, Value(shown.fixture, shown.attribute)));
        }
        return stage;
    }
    void ReleaseAll() {
        ProgrammerApi::panicRelease();
        Ticks(5);
    }

    // Adds three cues to playlist 0, one to playlist 1, and memories 0 and 1, so that a place from
    // Any(3) names an existing cue. The release after each keeps its lights out of the next one.
    void MakeShow() {
        const auto light = [this](int count) {
            for (int i = 0; i < count; ++i) {
                // The facade counts fixtures from 0, while Shown and fixturePool count from 1:
                // fixture 0 here is light 1 there, and movers are fixtures 0 to 2 or lights 1 to
                // 3.
                const int fixture = Any(lightCount);
                ProgrammerApi::setFixtureIntensity(fixture, 10 + Any(10) * 10);
                if (matter_.hasColours && fixture < moverCount) SetColour(fixture);
            }
            Ticks(4);
        };
        for (const int playlist : {0, 0, 0, 1}) {
            light(3);
            if (matter_.hasEffects && Any(2) == 0) StartEffect();
            CueApi::addCueToPlaylist(playlist, -1, false, {}, "Cue");
            const int last = PlaylistApi::playlistEntryCount(playlist) - 1;
            CueApi::setCueFadeTime(playlist, last, 0, Any(3));
            // The macro, and show control for the lists below, make a cue leave a trace in actions
            // when it is played.
            StoredMacroClass curtain;
            curtain.message = "Curtain";
            CueApi::setPlaylistEntryActions(playlist, last, curtain);
            ReleaseAll();
        }
        cueListPool->ForEach([](CueListClass& list) { list.midiShowControl = true; });
        for (const int memory : {0, 1}) {
            light(2);
            if (matter_.hasEffects) StartEffect();
            MemoryApi::recordMemoryLook(0, memory, false);
            ReleaseAll();
        }
        if (matter_.hasRooms) MakeRooms();
    }
    /// The lights stand in two rooms by turns.
    void MakeRooms() {
        // Lights with odd numbers go to room 1 and even ones to room 0. Space 0 gets the mask 1
        // and space 1 the mask 2, so each space has one room.
        for (std::uint32_t light = 1; light <= lightCount; ++light)
            fixturePool->GetFixture(light)->room = int(MemoryControl::RoomHandle(int(light) % 2).value());
        RoomApi::setRoomNames({"Hall", "Foyer"});
        for (const int space : {0, 1}) RoomApi::setSpace(space, {.page = 0, .roomMask = 1u << space});
        Ticks(3);
    }

    void OpenAgain() {
        const QString path = QDir::home().filePath("Any.tsy");
        // A failed ASSERT leaves just this method, so the caller carries on; ForSeeds then stops
        // after the seed.
        ASSERT_EQ(SaveShow(path), "");
        ASSERT_EQ(OpenShow(path), "");
        EngineInterface::followEngine();
        Ticks(3);
    }
    void SetColour(int fixture) {
        SelectionApi::setFixtureSelected(fixture, true);
        ProgrammerApi::setSelectedColor(QColor::fromHsv(Any(6) * 60, 255, 255));
        ProgrammerApi::setSelectedPosition(Any(4) * 30, 0);
        SelectionApi::setFixtureSelected(fixture, false);
    }
    /// On a row of lights, in groups that run alike.
    void StartEffect() {
        // Up to four lights in a row, which end at the last light: from fixture 6 with three more,
        // 9 becomes 7.
        const int first = Any(lightCount);
        const int last = std::min(first + Any(4), lightCount - 1);
        for (int fixture = first; fixture <= last; ++fixture) SelectionApi::setFixtureSelected(fixture, true);
        EffectApi::startEffect(Family::intensity, EffectTool::wave);
        const std::vector<EffectSetting> groups{{Fx::Pattern, Fx::RepeatTimes}, {Fx::Repeat, 1000 + Any(2) * 1000}};
        FindRunningEffect(ConsoleSession()->state.effects.back())->SetParameters(groups);
        for (int fixture = first; fixture <= last; ++fixture) SelectionApi::setFixtureSelected(fixture, false);
        Ticks(3);
    }

    /// As the operator plays, up to a moment when anything may be on its way.
    void Play() {
        const std::function<void()> deeds[] = {
            [&] { PlaylistApi::playlistGo(0); },
            [&] { PlaylistApi::playlistGo(0); },
            [&] { PlaylistApi::playlistGo(1); },
            [&] { PlaylistApi::playlistPauseBack(0); },
            [&] { PlaylistApi::setPlaylistMaster(Any(2), 50000 + Any(2) * 50000, Any(2)); },
            [&] { MemoryApi::setMemoryLevel(0, Any(2), Any(3) * 50000, Any(2), matter_.hasRooms ? Any(3) - 1 : -1); },
            [&] { OutputApi::setGrandMaster(Any(3) / 2.0); },
            [&] {
                SelectionApi::setFixtureSelected(Any(lightCount), true);
                ProgrammerApi::setSelectedIntensity(Any(11) * 10, Any(3));
            },
            [&] { ProgrammerApi::setFixtureIntensity(Any(lightCount), Any(11) * 10); },
            [&] { matter_.hasColours ? SetColour(Any(moverCount)) : StartEffect(); },
        };
        // An effect that the programmer has on stage goes on there when the pin brings its lights other levels.
        const bool hasLast = matter_.hasColours || (matter_.hasEffects && !matter_.isPinned);
        // The last deed is the one that sets a colour or starts an effect. Without it, 9 of the 10
        // remain and Any gives 0 to 8.
        const auto kinds = std::ssize(deeds) - (hasLast ? 0 : 1);
        // Six to eleven deeds with 0 to 39 ticks after each, so that a fade can still be under way
        // when the next one begins.
        for (int deed = 6 + Any(6); deed > 0; --deed) {
            deeds[Any(static_cast<int>(kinds))]();
            Ticks(Any(40));
        }
        if (!matter_.isPinned) return;
        ProgrammerApi::setPinned(true);
        for (int i = Any(3); i > 0; --i) ProgrammerApi::setFixtureIntensity(Any(lightCount), Any(11) * 10);
        if (matter_.hasEffects && Any(3) > 0) StartEffect();
        Ticks(Any(20));
    }

    // place is where a new cue goes in, or the index of an existing one. For memories it is taken
    // modulo 2, as there are two, so place 2 is memory 0; a new one goes to index 5, away from
    // both. The answer says whether anything was stored, which CheckSeed holds against the show's
    // modified flag.
    static bool Record(Way way, int place) {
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

    /// The same by keys.
    void Type(Way way, int place, bool withMemories) {
        showSettings->console.recordIncludesSubs = withMemories;
        ConsoleSession()->WorkWith(*cueListPool->GetListByIndex(0));
        const bool isCue = way <= Way::UpdateCue;
        const bool isUpdate = way == Way::UpdateCue || way == Way::UpdateMemory;
        const int memory = way == Way::NewMemory ? 5 : place % 2;
        // Keys take numbers from 1, Record takes indexes from 0. Place 1 is thus cue 2, and a new
        // cue at place 1 is typed as 1.5, which lies between cues 1 and 2 and so at the same
        // index.
        const QString number =
            way == Way::NewCue ? QString("%1.5").arg(place) : QString::number((isCue ? place : memory) + 1);
        const QString line =
            "{clear}{clear}" + QString(isUpdate ? "{update}" : "{record}") + (isCue ? "{cue}" : "{look}") + number;
        Run(("KX.UIMacro('" + line + "{enter}{enter}')").toStdString());
        Ticks(5);
    }
    /// Where a way puts its cue or memory.
    static Handle FindItem(Way way, int place) {
        if (way <= Way::UpdateCue) return cueListPool->GetListByIndex(0)->GetItemHandle(place);
        const LookClass* const memory = MemoryControl::FindMemory(0, way == Way::NewMemory ? 5 : place % 2);
        return memory == nullptr ? Handle() : memory->handle;
    }

    static Looks CollectLooks() {
        Looks looks;
        cueListPool->ForEach([&](CueListClass& list) {
            for (int position = 0; position < list.GetItemCount(); ++position) {
                Look& look = looks[list.GetItemHandle(position)];
                const CueState state = *list.GetCueState(position);
                for (const auto& [attribute, value, direction, source] : state) {
                    const AttributeClass& shown = *attributePool->Find(attribute);
                    const std::uint32_t id = attribute.attributeId();
                    // The file names what stands on a wheel, in place of the slot.
                    const int resolved = shown.ResolveValueReference(value).value;
                    // What resolves to the default is left out, so a cue that holds a default and
                    // one that says nothing look alike. Kept is the value as stored, not what it
                    // resolves to.
                    if (Plain(id, resolved) != Plain(id, shown.defaultValue)) look.values[attribute] = value;
                }
                look.effects = cueEffects->GetEffects(*list.GetItem(position));
            }
        });
        const LookPageClass& page = *MemoryControl::FindPage(0);
        for (int position = 0; position < page.GetItemCount(); ++position) {
            Look& look = looks[page.GetItemHandle(position)];
            page.GetItem(position)->values.ForEachValue(
                [&](RowTableClass::Cell cell, RowTableClass::Row value) { look.values[Handle(cell)] = int(value[0]); });
            look.effects = cueEffects->GetEffects(*page.GetItem(position));
        }
        return looks;
    }

    static std::string Describe(const std::vector<StoredEffect>& effects) {
        std::string text;
        for (const StoredEffect& effect : effects) {
            text += effect.fixtureText.toStdString() + " (";
            for (int row = 0; row < effect.storedValues.RowCount(); ++row) {
                const RowTableClass::Cell id = effect.storedValues.KeyAt(row);
                text += std::to_string(id) + "=" + std::to_string(effect.storedValues.ValueByKey(id)) + " ";
            }
            text += ") ";
        }
        return text;
    }
    /// Nothing when they are equal; for whoever looks for the reason.
    static std::string Difference(Looks before, Looks after) {
        std::ostringstream text;
        const auto name = [](Handle item) { return NameOfRunItem(item).toStdString() + " "; };
        // Goes through the items of after, so one that has vanished isn't told; CheckUndo compares
        // the sizes for that. Both parameters are copies, since the comparison fills in what one
        // side lacks.
        for (auto& [item, look] : after) {
            if (!before.contains(item)) text << name(item) << "is new; ";
            Look& old = before[item];
            if (look.effects != old.effects)
                text << name(item) << "has other effects: " << Describe(old.effects) << "> " << Describe(look.effects)
                     << "; ";
            // A value that one side lacks counts as 0, so a light stored at 0 equals one that
            // isn't stored.
            for (const auto& [attribute, value] : look.values) old.values.try_emplace(attribute, 0);
            for (const auto& [attribute, value] : old.values) {
                const int now = look.values[attribute];
                const bool isRounded = std::max(now, value) <= fullLevel && std::abs(now - value) <= 1;
                // On the circle of the first colour component 0 and fullLevel are the same point.
                const bool isWholeCircle =
                    attribute.attributeId() == firstColorId && std::abs(now - value) == fullLevel;
                if (now == value || isRounded || isWholeCircle) continue;
                text << name(item) << "light " << attribute.fixtureNumber() << ", attribute " << attribute.attributeId()
                     << ": " << value << " > " << now << "; ";
            }
        }
        return text.str();
    }

    void Begin(unsigned seed, const Matter& matter = {}) {
        // Seeding comes first, since MakeShow and Play draw from the generator. The grand master
        // is set back because Play may have left it at 0 or a half, and actions is emptied last so
        // that it holds just what runs after this moment.
        random_.seed(seed);
        matter_ = matter;
        shown_ = ListShown(matter);
        OutputApi::setGrandMaster(1);
        NewShow();
        EngineInterface::followEngine();
        Ticks(3);
        if (matter.hasColours) PatchMovers();
        MakeShow();
        if (matter.isOpened) OpenAgain();
        Play();
        actions.clear();
    }
    Course Watch() {
        // The first sight is the present one, so 150 ticks give 151 sights and index 0 is the
        // moment before any tick.
        Course course{Now()};
        for (int tick = 0; tick < 150; ++tick) {
            Tick();
            course.push_back(Now());
        }
        return course;
    }

    /// Between which values the lights move, once all else has arrived, and then by how much each light is brighter
    /// than each other one.
    struct Bounds {
        Sight lowest;
        Sight highest;
    };
    // Behind the values of shown_ follow the differences, a row of 8 for each light. With 8 values
    // shown, light 2 less light 1 is at 8 + 1 * 8 + 1 - 1 = 16. NowWithDifferences must fill them
    // in this order.
    std::size_t DifferenceAt(std::uint32_t light, std::uint32_t other) const {
        return shown_.size() + (light - 1) * lightCount + other - 1;
    }
    Sight NowWithDifferences() const {
        Sight now = Now();
        for (std::size_t light = 0; light < lightCount; ++light) {
            for (std::size_t other = 0; other < lightCount; ++other) now.push_back(now[light] - now[other]);
        }
        return now;
    }
    Bounds FindBounds() {
        constexpr int cycle = 250;
        Bounds bounds{NowWithDifferences(), NowWithDifferences()};
        // Without effects the lights are taken to be at rest, so one sight gives both bounds and
        // no time passes. With effects the bounds widen over 250 ticks.
        for (int tick = 0; matter_.hasEffects && tick < cycle; ++tick) {
            Tick();
            const Sight now = NowWithDifferences();
            for (std::size_t i = 0; i < now.size(); ++i) {
                bounds.lowest[i] = std::min(bounds.lowest[i], now[i]);
                bounds.highest[i] = std::max(bounds.highest[i], now[i]);
            }
        }
        return bounds;
    }

    /// A halted playlist shows an effect in part, which no item can hold: it takes the whole effect or none.
    static bool HasPartOfEffect(std::uint32_t light, Handle recordedList) {
        AttributeClass& intensity = *fixturePool->GetFixtureAttribute(light, intensityId);
        const FadeClass* const fade =
            intensity.GetValueAtRest({.buffer = ConsoleSession()->state.GetOutputBuffer(), .list = recordedList}).fade;
        if (fade == nullptr || fade->cueList == nullptr) return false;
        // A fade that brings no effect can still leave part of one behind: while it releases, what
        // the light has running counts too. A complete fade doesn't count, even if its playlist is
        // halted.
        const bool hasEffects = fade->hasEffects || (fade->isReleasing && intensity.hasEffects);
        return hasEffects && fade->cueList->isHalted && !fade->IsComplete();
    }

    /// A lamp that will be dark, or a memory with its effects.
    static bool IsAnyGoingOut() {
        bool isAny = false;
        for (std::uint32_t light = 1; light <= lightCount; ++light) {
            AttributeClass& intensity = *fixturePool->GetFixtureAttribute(light, intensityId);
            const Handle buffer = ConsoleSession()->state.GetOutputBuffer();
            // Lit now, but 0 where its fade comes to rest: a recording now and one later needn't
            // hold the same.
            isAny |= intensity.layerValue != 0 && intensity.GetValueAtRest({.buffer = buffer, .list = {}}).value == 0;
        }
        lookPool->ForEach([&](const LookClass& memory) { isAny |= memory.IsGoingDown(); });
        return isAny;
    }

    void CheckSight(const Bounds& seen, const Bounds& now, const std::vector<StoredEffect>& effects) const;
    void CheckSeed(unsigned seed, const Matter& matter);
    void CheckRoads(unsigned seed, const Matter& matter);
    void CheckUndo(unsigned seed, const Matter& matter);
    void CheckEdit(unsigned seed, const Matter& matter);
    void CheckOtherLamps(unsigned seed);
    void CheckEvening(unsigned seed, const Matter& matter);
    void CheckCourse(const Course& alone, const Course& course, const Course& later = {}) const;

    std::mt19937 random_;
    Matter matter_;
    std::vector<Shown> shown_;
    std::set<std::uint32_t> underPartOfEffect_;  ///< lights, when the recording begins
    decltype(runStoredMacro) run_;
    decltype(sendShowControl) tell_;
};

/// Each light goes the way that it went without the recording, and no steeper than there or in what it goes back to.
void AnyRecording::CheckCourse(const Course& alone, const Course& course, const Course& later) const {
    constexpr std::size_t lostTicks = 4;  // by whoever takes a fade over
    // A running effect comes in straight, where a moving master has bent its way.
    const std::size_t gainedTicks = matter_.hasEffects ? 20 : 0;
    for (std::size_t i = 0; i < shown_.size(); ++i) {
        const auto stepAt = [i](const Course& lights, std::size_t tick) {
            return std::abs(lights[tick][i] - lights[tick - 1][i]);
        };
        // The steepest step that the light takes between two ticks without the recording, or in
        // later if there is one. An empty later adds nothing, as its loop doesn't run.
        int steepest = 0;
        for (const Course* const allowed : {&alone, &later}) {
            for (std::size_t tick = 1; tick < allowed->size(); ++tick) {
                steepest = std::max(steepest, stepAt(*allowed, tick));
            }
        }
        for (std::size_t tick = 1; tick < course.size(); ++tick) {
            // In the dark a lamp may get ready.
            const std::size_t light = shown_[i].fixture - 1;
            // The values at tick and light are levels, so this passes over colours and positions
            // while the light is dark in either course.
            if (shown_[i].attribute != intensityId && (alone[tick][light] == 0 || course[tick][light] == 0)) continue;
            if (underPartOfEffect_.contains(shown_[i].fixture)) {
                // Such a light may settle on the whole effect or none, so its way isn't compared,
                // just its steps: at most twice the steepest.
                constexpr int wholePerHalf = 2;
                ASSERT_LE(stepAt(course, tick), wholePerHalf * steepest + rounding)
                    << "light " << light + 1 << ", tick " << tick << " jumps";
                continue;
            }
            // Where a memory meets the fade, the way there is another one.
            int low = std::min(alone.front()[i], alone.back()[i]);
            int high = std::max(alone.front()[i], alone.back()[i]);
            // The window reaches 4 ticks back and, with effects, 20 ahead, cut off at the ends:
            // tick 2 looks at 0 to 22, tick 145 of 151 sights at 141 to 150. Since low and high
            // begin with both ends of the course alone, a fade from 20000 to 80000 may be anywhere
            // between; the window adds room where that course goes beyond its ends.
            const std::size_t first = tick - std::min(tick, lostTicks);
            const std::size_t last = std::min(tick + gainedTicks, alone.size() - 1);
            for (std::size_t near = first; near <= last; ++near) {
                low = std::min(low, alone[near][i]);
                high = std::max(high, alone[near][i]);
            }
            const auto where = [&] {
                return testing::Message()
                       << "light " << light + 1 << ", attribute " << shown_[i].attribute << ", tick " << tick;
            };
            ASSERT_GE(course[tick][i], low - rounding) << where() << " moves";
            ASSERT_LE(course[tick][i], high + rounding) << where() << " moves";
            // A fade that sets out anew, also when a recording is undone, stands for a tick, and makes up for it.
            const int ticksInOne = tick <= lostTicks || !later.empty() ? 2 : 1;
            ASSERT_LE(stepAt(course, tick), ticksInOne * steepest + rounding) << where() << " jumps";
        }
    }
}

/// The lights are as they were seen, and those of an effect follow each other as they did.
void AnyRecording::CheckSight(const Bounds& seen, const Bounds& now, const std::vector<StoredEffect>& effects) const {
    for (std::size_t i = 0; i < shown_.size(); ++i) {
        // At 0 for the whole time watched, so its colour and position don't matter.
        const bool isDark = seen.highest[shown_[i].fixture - 1] == 0;
        if (shown_[i].attribute != intensityId && isDark) continue;
        const auto where = [&] {
            return testing::Message() << "light " << shown_[i].fixture << ", attribute " << shown_[i].attribute
                                      << " is not as it was seen";
        };
        // The item holds the whole effect or none here, so it is enough that the light's highest
        // value lies within what was seen.
        if (underPartOfEffect_.contains(shown_[i].fixture)) {
            EXPECT_GE(now.highest[i], seen.lowest[i] - rounding) << where();
            EXPECT_LE(now.highest[i], seen.highest[i] + rounding) << where();
            continue;
        }
        EXPECT_NEAR(now.lowest[i], seen.lowest[i], rounding) << where();
        EXPECT_NEAR(now.highest[i], seen.highest[i], rounding) << where();
    }
    std::set<std::uint32_t> known = underPartOfEffect_;
    for (const StoredEffect& effect : effects | std::views::reverse) {  // the last one wins
        std::vector<std::uint32_t> lights = ParseFixtureNumbers(effect.fixtureText);
        // A light belongs to the last effect that names it. With effects on 1 2 3 and then on 3 4,
        // the second is looked at first and takes 3 and 4, which leaves 1 and 2 to the first.
        // Empty places and lights under part of an effect are dropped as well.
        std::erase_if(lights, [&](auto light) { return light == emptyPlace || !known.insert(light).second; });
        for (const std::uint32_t light : lights) {
            // Bounds alone would not notice two lights that swing out of step. Their greatest
            // difference does: in step it is 0, in opposition it is the whole swing.
            const std::size_t i = DifferenceAt(light, lights.front());
            EXPECT_NEAR(now.highest[i], seen.highest[i], 2 * rounding) << "lights " << light << ", " << lights[0];
        }
    }
}

// Two runs of one situation. The first goes by without a recording and gives the course, the
// actions and, with the masters up and the pin off, the sight. The second records, watches again,
// records once more, and finally plays the recorded item alone to compare it with that sight.
void AnyRecording::CheckSeed(unsigned seed, const Matter& matter) {
    Begin(seed, matter);
    const Way way = static_cast<Way>(Any(static_cast<int>(Way::Count)));
    const int place = Any(3);
    SCOPED_TRACE(testing::Message() << "TESSARY_SEED=" << seed << ", way " << int(way) << " at " << place);
    const bool isCue = way <= Way::UpdateCue;
    const bool isPicture = way != Way::UpdateCue && way != Way::UpdateMemory;
    // A light that comes under the playlist's fader may get darker, and one that a memory gets which is up brighter.
    const LookClass* const memory =
        way <= Way::NewMemory ? nullptr : lookPagePool->FindListByName("Main Page")->GetItem(place % 2);
    const bool isMemoryUp = memory != nullptr && (memory->run.level > 0 || memory->GetTargetLevel() > 0);
    const CueListClass& list = *cueListPool->GetListByIndex(0);
    // A fade of the master that will end below full counts as well, even if its level is still
    // full at the moment.
    const bool isMastered =
        list.GetMasterLevel() != fullLevel || (list.run.master && list.run.master->GetEndValue() != fullLevel);
    const bool mayMove = isCue ? isMastered : isMemoryUp;
    const Course alone = Watch();
    const std::vector<Handle> actionsAlone = actions;
    OutputApi::setGrandMaster(1);
    if (isCue) PlaylistApi::setPlaylistMaster(0, fullLevel, 0);
    if (matter.isPinned) ProgrammerApi::setPinned(false);
    Ticks(140);
    const Bounds seen = FindBounds();

    Begin(seed, matter);
    underPartOfEffect_.clear();
    for (std::uint32_t light = 1; light <= lightCount; ++light) {
        const Handle list = isCue ? cueListPool->GetListByIndex(0)->handle : Handle();
        if (HasPartOfEffect(light, list)) underPartOfEffect_.insert(light);
    }
    // Has to be asked before the recording, like the parts of effects above, as both depend on the
    // fades of this moment.
    const bool isGoingOut = IsAnyGoingOut();
    auto before = CollectLooks();
    SetShowModified(false);
    const bool isStored = Record(way, place);
    const auto after = CollectLooks();
    EXPECT_EQ(isStored, showModified.load()) << "the answer is true";
    std::set<Handle> changed;
    for (const auto& [item, look] : after) {
        if (!before.contains(item) || !(before[item] == look)) changed.insert(item);
    }
    EXPECT_LE(changed.size(), isStored ? 1u : 0u) << "nothing else changes: " << Difference(before, after);
    const Course course = Watch();
    if (!mayMove) CheckCourse(alone, course);
    // Only a cue to which the playlist goes runs its own.
    std::erase_if(actions, [&](Handle cue) { return changed.contains(cue) && isCue && isPicture; });
    EXPECT_EQ(actions, actionsAlone) << "nothing is played again";
    Record(way, place + (way == Way::NewCue ? 100 : 0));
    // Where an effect is stored as a steady level, that is the light of the moment. What was going out then is gone.
    const bool mayDiffer = way == Way::NewCue || !underPartOfEffect_.empty() || isGoingOut;
    if (!mayDiffer) EXPECT_EQ(Difference(after, CollectLooks()), "") << "twice is once";
    // An update needn't hold all that is seen, so playing it alone would prove nothing. A
    // recording that changed nothing ends here too, before changed.begin() is used.
    if (!isPicture || isMemoryUp || changed.empty()) return;

    const Handle item = *changed.begin();
    SCOPED_TRACE(Difference({}, {{item, after.at(item)}}));
    OutputApi::setGrandMaster(1);
    if (isCue) PlaylistApi::setPlaylistMaster(0, fullLevel, 0);
    if (matter.isPinned) {
        ProgrammerApi::setPinned(false);
        Ticks(140);
        // With the pin off and nothing played yet, the stage must already look as it did in the
        // first run at this point.
        CheckSight(seen, FindBounds(), after.at(item).effects);
        if (isCue) EXPECT_FALSE(CueApi::updateCue(1, 0)) << "the cue has taken all of it";
    }
    for (const int playlist : {0, 1}) PlaylistApi::setPlaylistMaster(playlist, fullLevel, 0);
    ReleaseAll();
    if (matter.isOpened) {
        const auto saved = CollectLooks();
        OpenAgain();
        EXPECT_EQ(Difference(saved, CollectLooks()), "") << "the file has it all";
    }
    if (CueClass* const cue = cuePool->Find(item)) {
        cue->Goto(0, 0);
    } else {
        lookPool->Find(item)->FadeLevel(fullLevel, 0);
    }
    Ticks(50);
    CheckSight(seen, FindBounds(), after.at(item).effects);
}

/// The same wish gives the same item.
void AnyRecording::CheckRoads(unsigned seed, const Matter& matter) {
    // Taken from the seed and not from Any, so they are known before the first Begin and the same
    // for each road. Seeds 1 to 18 meet each way three times: seed 17 gives 17 % 6 = 5,
    // UpdateMemory, and 17 / 7 % 3 = 2.
    const Way way = static_cast<Way>(seed % static_cast<unsigned>(Way::Count));
    const int place = static_cast<int>(seed / 7 % 3);
    SCOPED_TRACE(testing::Message() << "TESSARY_SEED=" << seed << ", way " << int(way) << " at " << place);
    const auto recordBy = [&](const std::function<void()>& road) {
        Begin(seed, matter);
        road();
        // The key is a default Handle, so that Difference compares contents even where the items
        // of two shows differ in handle.
        return Looks{{Handle(), CollectLooks()[FindItem(way, place)]}};
    };
    const Looks touched = recordBy([&] { Record(way, place); });
    EXPECT_EQ(Difference(touched, recordBy([&] { Type(way, place, true); })), "") << "by keys";

    if (way == Way::UpdateMemory) return;
    if (way > Way::UpdateCue) {
        const int memory = way == Way::NewMemory ? 6 : place % 2 + 1;
        const Looks scripted = recordBy([&] { Run("KX.RecordLook('Main Page', " + std::to_string(memory) + ")"); });
        // A script is held against keys without memories, whereas the touched recording above was
        // compared with memories included.
        EXPECT_EQ(Difference(recordBy([&] { Type(way, place, false); }), scripted), "") << "by a script";
        return;
    }
    const Looks changes = recordBy([&] {
        // KX.RecordCue is expected to store just what has changed, so the touched recording is
        // made with that setting, which is turned off again before anything else runs.
        SettingsApi::setRecordChangesOnly(true);
        Record(way, place);
        SettingsApi::setRecordChangesOnly(false);
    });
    const Looks scripted = recordBy([&] {
        const QString number = way == Way::NewCue ? QString("%1.5").arg(place) : QString::number(place + 1);
        const QString how = way == Way::UpdateCue ? "merge" : "replace";
        Run(("KX.RecordCue('Playlist 1', " + number + ", '" + how + "')").toStdString());
    });
    EXPECT_EQ(Difference(changes, scripted), "") << "by a script";
}

/// A recording that is undone moves no light, and the show goes on as if it had never been.
void AnyRecording::CheckUndo(unsigned seed, const Matter& matter) {
    struct Evening {
        Course course;
        std::vector<Bounds> later;
    };
    enum class Recording { None, Kept, Undone };
    testing::Message name;
    // The way, the place and the time are drawn in each run, also when nothing is recorded, so
    // that the three runs differ in nothing else.
    const auto play = [&](Recording recording) {
        Begin(seed, matter);
        const Way way = static_cast<Way>(Any(static_cast<int>(Way::Count)));
        const int place = Any(3);
        const int undoneAt = 10 + Any(3) * 20;
        if (recording == Recording::None) name << "TESSARY_SEED=" << seed << ", way " << int(way) << " at " << place;
        const Looks before = CollectLooks();
        // A recording that changed nothing leaves nothing to take back. For None the && stops
        // before Record.
        const bool isStored = recording != Recording::None && Record(way, place) && before != CollectLooks();
        Evening evening;
        for (int tick = 0; tick < 150; ++tick) {
            if (isStored && recording == Recording::Undone && tick == undoneAt) {
                EXPECT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Recording), UndoResult::Done) << name;
            }
            Tick();
            evening.course.push_back(Now());
        }
        // Of this run just the course is used, as what the undone one must follow up to its turn.
        if (recording == Recording::Kept) return evening;
        EXPECT_EQ(before.size(), CollectLooks().size()) << name;
        EXPECT_EQ(Difference(before, CollectLooks()), "") << name;
        if (matter.isPinned) ProgrammerApi::setPinned(false);
        const std::function<void()> deeds[] = {
            [] { PlaylistApi::playlistGo(0); },
            [] { PlaylistApi::playlistGo(1); },
            [] { MemoryApi::setMemoryLevel(0, 0, fullLevel, 0); },
            [] { MemoryApi::setMemoryLevel(0, 1, fullLevel, 0); },
        };
        for (const auto& deed : deeds) {
            ReleaseAll();
            deed();
            Ticks(150);
            evening.later.push_back(FindBounds());
        }
        return evening;
    };
    const Evening alone = play(Recording::None);
    const Evening recorded = play(Recording::Kept);
    const Evening undone = play(Recording::Undone);
    SCOPED_TRACE(name);
    // Up to the undoing the lights follow the recorded run, and then return to the one without a
    // recording, hence its course as later, which allows its steps.
    CheckCourse(recorded.course, undone.course, alone.course);
    for (std::size_t deed = 0; deed < alone.later.size(); ++deed) {
        for (std::size_t i = 0; i < shown_.size(); ++i) {
            const Bounds& expected = alone.later[deed];
            const Bounds& seen = undone.later[deed];
            if (shown_[i].attribute != intensityId && expected.highest[shown_[i].fixture - 1] == 0) continue;
            const auto where = [&] { return testing::Message() << "deed " << deed << ", light " << shown_[i].fixture; };
            EXPECT_NEAR(seen.lowest[i], expected.lowest[i], rounding) << where();
            EXPECT_NEAR(seen.highest[i], expected.highest[i], rounding) << where();
        }
    }
}

/// Whatever else changes cues moves no light either, and can be undone.
void AnyRecording::CheckEdit(unsigned seed, const Matter& matter) {
    struct Edit {
        std::string name;
        std::function<void()> make;
        LastEdit kind = LastEdit::Recording;
    };
    constexpr int cueCount = 3;
    int place = 0;
    int other = 0;
    // The edits are listed before a place is drawn. Therefore make holds place by reference and
    // reads it when it runs, while the texts, which end with this call, are copied.
    const auto typed = [&](const std::string& before, const std::string& after, LastEdit kind = LastEdit::Recording) {
        const auto make = [=, &place] {
            showSettings->console.recordIncludesSubs = true;
            ConsoleSession()->WorkWith(*cueListPool->GetListByIndex(0));
            Run("KX.UIMacro('{clear}{clear}" + before + std::to_string(place + 1) + after + "{enter}{enter}')");
        };
        return Edit{before + after, make, kind};
    };
    const auto cueOf = [](int playlist, int entry) { return RecordSource{RecordSource::cue, playlist, entry}; };
    const std::vector<Edit> edits = {
        {"update pop-up", [] { PaletteApi::applyUpdate(PaletteApi::updateSources(0)); }},
        {"its other playlist", [] { PaletteApi::applyUpdate(PaletteApi::updateSources(1)); }},
        {"other playlist", [] { CueApi::addCueToPlaylist(1, -1, false, {}, "New"); }},
        {"update there", [] { CueApi::updateCue(1, 0); }},
        {"move", [&] { CueApi::movePlaylistEntry(0, place, other); }},
        {"copy", [&] { CueApi::insertCueAfter(0, place, cueOf(0, other), "Copy"); }},
        {"copy to the other", [&] { CueApi::insertCueAfter(1, 0, cueOf(0, place), "Copy"); }},
        {"copy from the other", [&] { CueApi::insertCueAfter(0, place, cueOf(1, 0), "Copy"); }},
        {"delete", [&] { CueApi::removePlaylistEntry(0, place); }, LastEdit::Deletion},
        typed("{delete}{cue}", "", LastEdit::Deletion),
        typed("{record}{cue}", "/6"),
        typed("1/3{record}{cue}", ""),
        typed("{update}{cue}", "/3"),
        typed("{update}{cue}", ".5"),
        typed("{cue}", "{update}"),
    };
    const auto begin = [&]() -> const Edit& {
        Begin(seed, matter);
        place = Any(cueCount);
        // Adds 1 or 2 and wraps, so other differs from place: place 2 gives 0 or 1.
        other = (place + 1 + Any(cueCount - 1)) % cueCount;
        return edits[static_cast<std::size_t>(Any(static_cast<int>(edits.size())))];
    };
    const Edit& edit = begin();
    SCOPED_TRACE(testing::Message() << "TESSARY_SEED=" << seed << ", " << edit.name << " at " << place);
    // A light that is new to a playlist comes under its fader.
    const auto isMastered = [](int playlist) {
        const CueListClass& list = *cueListPool->GetListByIndex(playlist);
        return list.GetMasterLevel() != fullLevel || (list.run.master && list.run.master->GetEndValue() != fullLevel);
    };
    if (isMastered(0) || isMastered(1)) return;
    const Course alone = Watch();
    // The same seed draws the same place, other and edit again, so edit stays the one that is made
    // below.
    begin();
    underPartOfEffect_.clear();
    for (std::uint32_t light = 1; light <= lightCount; ++light) {
        if (HasPartOfEffect(light, {})) underPartOfEffect_.insert(light);
    }
    const Looks before = CollectLooks();
    edit.make();
    const bool isChanged = before != CollectLooks();
    CheckCourse(alone, Watch());
    if (!isChanged) return;
    EXPECT_EQ(TakeBack(ConsoleSession()->state, edit.kind), UndoResult::Done);
    EXPECT_EQ(Difference(before, CollectLooks()), "");
}

/// What lights can't do today stays in every cue and memory, whatever is recorded meanwhile.
void AnyRecording::CheckOtherLamps(unsigned seed) {
    Begin(seed, {.hasColours = true});
    ReleaseAll();
    CueListClass& list = *cueListPool->GetListByIndex(0);
    list.GetItem(Any(3))->Goto(0, 0);
    // Selects fixtures 0 up to at most 2, which are movers and can therefore hold a position
    // effect.
    for (int i = Any(3); i >= 0; --i) SelectionApi::setFixtureSelected(i, true);
    EffectApi::startEffect(Family::position, EffectTool::circle);
    Ticks(3);
    EXPECT_TRUE(CueApi::updateCue(0, list.GetCurrentIndex()));
    ReleaseAll();
    Looks before = CollectLooks();

    const Handle mover = fixturePool->GetFixture(1)->libraryType;
    // Lends the movers another type or gives them their own back. BindFixtures follows, as the
    // types are set directly in the pool.
    const auto give = [&](Handle type) {
        for (std::uint32_t light = 1; light <= moverCount; ++light) fixturePool->GetFixture(light)->libraryType = type;
        StreamingDevicesClass::BindFixtures();
        Ticks(3);
    };
    // Light 4 is the first that isn't a mover, so for a while the three can do no more than it
    // can.
    give(fixturePool->GetFixture(moverCount + 1)->libraryType);
    const Way way = static_cast<Way>(Any(int(Way::Count)));
    const int place = Any(3);
    const bool isTyped = Any(2) == 0;
    SCOPED_TRACE(testing::Message() << "TESSARY_SEED=" << seed << ", way " << int(way) << " at " << place);
    list.GetItem(Any(3))->Goto(0, 0);
    Ticks(3);
    ProgrammerApi::setFixtureIntensity(Any(lightCount), 45);
    isTyped ? Type(way, place, true) : void(Record(way, place));
    ReleaseAll();
    give(mover);
    Looks after = CollectLooks();
    std::erase_if(after, [&](const auto& item) { return !before.contains(item.first); });
    for (Looks* const looks : {&before, &after}) {
        for (auto& [item, look] : *looks) {
            // Levels are left out, as these lamps have them under both types and the recording may
            // change them.
            std::erase_if(look.values, [](const auto& value) { return value.first.attributeId() == intensityId; });
        }
    }
    EXPECT_EQ(Difference(before, after), "");
}

/// The evening after a recording is like the one before it, but for the cue that was recorded: also where the other
/// playlist and the memories light the same lamps, before it or after it.
void AnyRecording::CheckEvening(unsigned seed, const Matter& matter) {
    Begin(seed, matter);
    ReleaseAll();
    OutputApi::setGrandMaster(1);
    for (const int playlist : {0, 1}) PlaylistApi::setPlaylistMaster(playlist, fullLevel, 0);
    // Both go in after entry 0, the later one ahead of the earlier, so playlist 1 then has its own
    // cue, cue 0 and cue 1 of playlist 0.
    for (const int shared : {1, 0}) CueApi::insertCueAfter(1, 0, {RecordSource::cue, 0, shared}, "Shared");
    const auto listOf = [](int playlist) -> CueListClass& { return *cueListPool->GetListByIndex(playlist); };
    for (const int playlist : {0, 1}) {
        CueListClass& list = listOf(playlist);
        list.htp = Any(5) == 0;
        for (int position = 0; position < list.GetItemCount(); ++position) {
            const int delayMs = Any(3) * 200;
            for (TimingGroup& group : list.GetItem(position)->parts.front().groups) group.delay = delayMs;
        }
    }
    struct Deed {
        int playlist = 0;  ///< that goes on to the cue, or from its last one to its first; without one a memory moves
        Handle cue;
        bool jumps = false;  ///< there, over the cues between
    };
    std::vector<Deed> evening;
    std::array<int, 2> played{};
    while (evening.size() < 12) {
        const int playlist = Any(2);
        Handle cue;
        // Four of five deeds on average take the playlist's next cue, and start over after the
        // last: with three cues the fourth deed gets the first again. The cue is held by handle,
        // so it stays the same when a recording shifts positions. Without a cue, playlist is the
        // index of the memory to move.
        if (Any(5) > 0) cue = listOf(playlist).GetItemHandle(played[playlist]++ % listOf(playlist).GetItemCount());
        evening.push_back({playlist, cue, Any(4) == 0});
    }
    const auto make = [&](const Deed& deed) {
        if (!deed.cue) {
            const bool isUp = MemoryControl::FindMemory(0, deed.playlist)->run.level > 0;
            return MemoryApi::setMemoryLevel(0, deed.playlist, isUp ? 0 : fullLevel, 0);
        }
        const CueListClass& list = listOf(deed.playlist);
        CueClass& cue = *list.FindCue(deed.cue);
        // Goto also serves where go can't lead: from a released list, or back to an earlier cue.
        // The loop below otherwise goes through the cues between, a new one included.
        if (deed.jumps || list.run.isReleased || list.GetCurrentIndex() > cue.position) return void(cue.Goto(0, 0));
        for (; list.GetCurrentIndex() < cue.position; Ticks(5)) PlaylistApi::playlistGo(deed.playlist);
    };
    const auto play = [&](std::size_t count) {
        ReleaseAll();
        std::vector<Sight> sights;
        for (const Deed& deed : evening | std::views::take(count)) {
            make(deed);
            Ticks(150);
            sights.push_back(Now());
        }
        return sights;
    };
    const std::vector<Sight> before = play(evening.size());
    // Stops after 2 to 11 of the 12 deeds, so that the recording finds the stage in use.
    play(static_cast<std::size_t>(2 + Any(10)));
    for (int i = Any(3); i >= 0; --i) ProgrammerApi::setFixtureIntensity(Any(lightCount), Any(4) * 30);
    Ticks(3);
    const int way = Any(4);
    const int place = Any(3);
    SCOPED_TRACE(testing::Message() << "TESSARY_SEED=" << seed << ", way " << way << " at " << place);
    if (way < 3) {
        Record(static_cast<Way>(way), place);
    } else {
        // Inserted after place - 1, it stands at place, like what the other ways record, so one
        // lookup finds the recorded cue.
        CueApi::insertCueAfter(0, place - 1, {RecordSource::memory, 0, Any(2)}, "Memory");
    }
    const Handle recorded = listOf(0).GetItemHandle(place);
    if (seed % 4 == 0) OpenAgain();
    const std::vector<Sight> after = play(evening.size());
    Handle present;
    for (std::size_t deed = 0; deed < evening.size(); ++deed) {
        // The last cue of playlist 0 that the evening went to. While that is the recorded one, the
        // lights may differ; deeds of memories and of playlist 1 don't change it.
        if (evening[deed].cue && evening[deed].playlist == 0) present = evening[deed].cue;
        if (present == recorded) continue;
        for (std::size_t i = 0; i < shown_.size(); ++i) {
            const std::size_t light = shown_[i].fixture - 1;
            if (shown_[i].attribute != intensityId && before[deed][light] == 0) continue;
            EXPECT_NEAR(after[deed][i], before[deed][i], rounding)
                << "deed " << deed << ", light " << light + 1 << ", attribute " << shown_[i].attribute;
        }
    }
}

int NumberOf(const char* variable, int usual) {
    // An unset variable and one that isn't a number read as 0, so the usual count stands in, as it
    // does for a negative one.
    const int given = qEnvironmentVariableIntValue(variable);
    return given > 0 ? given : usual;
}
/// From the first seed to the first that fails.
template <class Check>
void ForSeeds(int usualCount, const Check& check) {
    const int first = NumberOf("TESSARY_SEED", 1);
    // One past the end: from seed 5 with 3 seeds it is 8, and 5, 6 and 7 run.
    const int last = first + NumberOf("TESSARY_SEEDS", usualCount);
    for (int seed = first; seed < last && !testing::Test::HasFailure(); ++seed) check(static_cast<unsigned>(seed));
}
}  // namespace

TEST_F(AnyRecording, StoresWhatWasSeenAndMovesNoLight) {
    ForSeeds(30, [this](unsigned seed) { CheckSeed(seed, {}); });
}
TEST_F(AnyRecording, OfRooms) {
    ForSeeds(10, [this](unsigned seed) { CheckSeed(seed, {.hasEffects = seed % 2 == 0, .hasRooms = true}); });
}
TEST_F(AnyRecording, OfMovingLights) {
    ForSeeds(10, [this](unsigned seed) { CheckSeed(seed, {.hasColours = true}); });
}
TEST_F(AnyRecording, OfEffects) {
    ForSeeds(10, [this](unsigned seed) { CheckSeed(seed, {.hasEffects = true}); });
}
TEST_F(AnyRecording, BehindThePin) {
    ForSeeds(10, [this](unsigned seed) { CheckSeed(seed, {.isPinned = true}); });
}
TEST_F(AnyRecording, OfEffectsBehindThePin) {
    ForSeeds(10, [this](unsigned seed) { CheckSeed(seed, {.hasEffects = true, .isPinned = true}); });
}
TEST_F(AnyRecording, WithOtherLamps) {
    ForSeeds(20, [this](unsigned seed) { CheckOtherLamps(seed); });
}
TEST_F(AnyRecording, InAnOpenedShow) {
    ForSeeds(10, [this](unsigned seed) { CheckSeed(seed, {.hasColours = true, .isOpened = true}); });
}
TEST_F(AnyRecording, ChangesNoOtherCueOfTheEvening) {
    ForSeeds(20, [this](unsigned seed) { CheckEvening(seed, {.hasColours = seed % 2 == 0}); });
}
TEST_F(AnyRecording, IsTheSameByEveryRoad) {
    ForSeeds(18, [this](unsigned seed) {
        // Colours change after six seeds, once round all ways of CheckRoads, so shows with and
        // without them meet each way; the effects of each fifth and the pin of each seventh seed
        // come on top.
        CheckRoads(seed, {.hasColours = seed / 6 % 2 == 0, .hasEffects = seed % 5 == 0, .isPinned = seed % 7 == 0});
    });
}
TEST_F(AnyRecording, IsUndoneAsAWhole) {
    ForSeeds(10, [this](unsigned seed) {
        // By turns a plain show, one with colours and one with effects; in the usual ten seeds
        // just the seventh has the pin, and it has colours.
        CheckUndo(seed, {.hasColours = seed % 3 == 1, .hasEffects = seed % 3 == 2, .isPinned = seed % 7 == 0});
    });
}
TEST_F(AnyRecording, OrOtherEditMovesNoLight) {
    ForSeeds(40,
             [this](unsigned seed) { CheckEdit(seed, {.hasColours = seed % 3 == 1, .hasEffects = seed % 3 == 2}); });
}
