/*
 * Random walks check that what an item has recorded doesn't shrink: the cells of each cue and
 * memory before a step must be among its cells after it. For a seed, BuildShow makes three cues
 * and two memories, and up to eight steps of LoadAndUpdate follow, with Recorded called before and
 * after each. One generator, seeded in BuildShow, decides the show and the steps, so a failure's
 * seed and story lead back to the same course.
 */
#include <map>
#include <random>
#include <set>

#include "RunningFacade.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "values/ValueCommands.h"

// Cues and memories are loaded and updated, and anything that releases nothing comes between. Then none of them may
// lose a light. TESSARY_SEEDS names another number of seeds, and TESSARY_SEED the first one.

namespace {
constexpr int lightCount = 6;

class AnyLoad : public RunningFacade {
  protected:
    using Lights = std::map<Handle, std::set<std::uint32_t>>;

    // Gives 0 to count - 1; count must be above zero.
    int Any(int count) { return static_cast<int>(random_() % static_cast<unsigned>(count)); }
    void SetLight() { Light(Any(lightCount), 10 + 10 * Any(10)); }
    static void Type(const std::string& keys) {
        Run("KX.UIMacro('" + keys + "{enter}')");
        EngineInterface::followEngine();
    }
    /// What each cue and memory has recorded.
    static Lights Recorded() {
        Lights lights;
        const auto add = [&](const RunItemWithAttributesClass* item) {
            // An item without values gets an empty set here, so its absence afterwards counts as a
            // loss too. The levels are left out: they may change.
            std::set<std::uint32_t>& own = lights[item->handle];
            item->values.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row) { own.insert(cell); });
        };
        const CueListClass& list = *cueListPool->GetListByIndex(0);
        for (int i = 0; i < list.GetItemCount(); ++i) add(list.GetItem(i));
        for (int memory = 0; memory < 2; ++memory) add(MemoryControl::FindMemory(0, memory));
        return lights;
    }
    void BuildShow(unsigned seed);
    std::string LoadAndUpdate();

    std::mt19937 random_;
};

void AnyLoad::BuildShow(unsigned seed) {
    random_.seed(seed);
    ShowApi::newShowFromTemplate("Load", "");
    // n = 0 to 2 become cues 0 to 2, n = 3 and 4 memories 0 and 1. What was set is cleared after
    // each, or it would go into the next one as well.
    for (int n = 0; n < 5; ++n) {
        SetLight();
        SetLight();
        n < 3 ? void(CueApi::addCueToPlaylist(0, n, false, {}, {}))
              : void(MemoryApi::recordMemoryLook(0, n - 3, false));
        ClearProgrammer();
    }
}

/// Loads something, lets up to two things come between, and updates it.
std::string AnyLoad::LoadAndUpdate() {
    const int cue = Any(3);
    const int memory = Any(2);
    const std::string number = std::to_string(cue + 1);
    const std::string memoryNumber = std::to_string(memory + 1);
    struct Deed {
        std::string name;
        std::function<void()> act;
    };
    const std::vector<Deed> loads = {
        {"load cue " + number, [&] { Type("{load}{cue}" + number); }},
        {"load memory " + memoryNumber, [&] { Type("{load}{look}" + memoryNumber); }},
        {"edit memory blind " + memoryNumber, [&] { ProgrammerApi::editMemoryInBlind(0, memory); }},
    };
    const std::vector<Deed> others = {
        {"light", [&] { SetLight(); }},
        {"update", [&] { Type("{update}"); }},
        {"load cue", [&] { Type("{load}{cue}1"); }},
        {"new cue", [&] { CueApi::addCueToPlaylist(0, -1, false, {}, {}); }},
        {"update cue", [&] { CueApi::updateCue(0, Any(3)); }},
        {"update memory", [&] { MemoryApi::recordMemoryLook(0, Any(2), true); }},
        {"write back", [&] { PaletteApi::applyUpdate(PaletteApi::updateSources(0)); }},
        {"go", [&] { PlaylistApi::playlistGo(0); }},
        {"go that takes the lights from the hand",
         [&] {
             // Holds for this go and the two seconds after it; left on, it would change what later
             // deeds do.
             showSettings->console.cuesOverrideCaptured = true;
             PlaylistApi::playlistGo(0);
             Pass(2s);
             showSettings->console.cuesOverrideCaptured = false;
         }},
        {"pin and back",
         [&] {
             ProgrammerApi::setPinned(true);
             ProgrammerApi::setPinned(false);
         }},
        {"park",
         [&] {
             Select({Any(lightCount)});
             ParkValues(ConsoleSession()->state, {intensityFamily});
         }},
    };
    std::string story;
    const auto doAnyOf = [&](const std::vector<Deed>& deeds) {
        const Deed& deed = deeds[static_cast<std::size_t>(Any(static_cast<int>(deeds.size())))];
        deed.act();
        Pass(2s);
        story += ", " + deed.name;
    };
    doAnyOf(loads);
    for (int n = Any(3); n > 0; --n) doAnyOf(others);
    SetLight();
    // Asked now and not derived from the load, as a deed in between may have changed the mode.
    ProgrammerApi::isBlindMode() ? ProgrammerApi::blindModeUpdateItem() : Type("{update}");
    ClearProgrammer();
    return story;
}
}  // namespace

TEST_F(AnyLoad, TakesNoLightFromACueOrMemory) {
    // An unset variable reads as 0, which becomes seed 1 and 40 seeds. With TESSARY_SEED=7 and
    // TESSARY_SEEDS=1 just seed 7 runs.
    const int first = std::max(qEnvironmentVariableIntValue("TESSARY_SEED"), 1);
    const int given = qEnvironmentVariableIntValue("TESSARY_SEEDS");
    for (int seed = first; seed < first + (given > 0 ? given : 40) && !HasFailure(); ++seed) {
        BuildShow(static_cast<unsigned>(seed));
        std::string story = "TESSARY_SEED=" + std::to_string(seed) + ":";
        for (int step = 0; step < 8 && !HasFailure(); ++step) {
            const Lights before = Recorded();
            story += LoadAndUpdate();
            const Lights after = Recorded();
            // Goes through the items of before, so a cue that a deed has added is first held to
            // this in the next step. std::ranges::includes needs sorted ranges, which std::set
            // gives.
            for (const auto& [item, lights] : before) {
                const auto now = after.find(item);
                const bool keepsAll = now != after.end() && std::ranges::includes(now->second, lights);
                EXPECT_TRUE(keepsAll) << NameOfRunItem(item).toStdString() << " after " << story;
            }
        }
    }
}
