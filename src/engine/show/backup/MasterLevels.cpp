#include "show/backup/MasterLevels.h"

#include <algorithm>

#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "values/ValuesTick.h"

namespace {
// In the place of a list's or page's handle. A blackout has a level of its own, which is 0 while it is on.
constexpr Handle grandMaster(1);
constexpr Handle grandBlackout(2);
constexpr Handle memoryMaster(3);
constexpr Handle memoryBlackout(4);

// A list or page that has no master fade counts as full and so gets no entry.
int LevelOf(const OwnFade& master) { return master ? master->GetValue() : fullLevel; }
int LevelOfBlackout(bool isOn) { return isOn ? 0 : fullLevel; }
}  // namespace

MasterLevels FindMasterLevels() {
    MasterLevels levels;
    const auto add = [&](Handle master, int level) {
        if (level != fullLevel) levels.emplace_back(master, level);
    };
    add(grandMaster, grandMasterPosition.level);
    add(grandBlackout, LevelOfBlackout(grandMasterPosition.isBlackout));
    add(memoryMaster, MemoryControl::GetFaderMaster().level);
    add(memoryBlackout, LevelOfBlackout(MemoryControl::GetFaderMaster().isBlackout));
    cueListPool->ForEach([&](const CueListClass& list) { add(list.handle, LevelOf(list.run.master)); });
    lookPagePool->ForEach([&](const LookPageClass& page) { add(page.handle, LevelOf(page.masterFade)); });
    std::ranges::sort(levels);  // two consoles may keep their lists in another order
    return levels;
}

void SetMasterLevels(const MasterLevels& levels) {
    // Compares entry by entry, so a list in another order passes on to the steps below, which find
    // each master by handle.
    if (levels == FindMasterLevels()) return;
    const auto levelOf = [&](Handle master) {
        const auto found = std::ranges::find(levels, master, &MasterLevels::value_type::first);
        // Levels out of range are clamped: -5 becomes 0.
        return found == levels.end() ? fullLevel : std::clamp(found->second, 0, fullLevel);
    };
    FadeGrandMaster(0, levelOf(grandMaster), 0);
    // A blackout that is off has no entry, so it reads as full here, and only 0 turns it on.
    SetGrandMasterBlackout(0, levelOf(grandBlackout) == 0);
    MemoryControl::SetFaderMaster(levelOf(memoryMaster));
    MemoryControl::SetFaderMasterBlackout(levelOf(memoryBlackout) == 0);
    cueListPool->ForEach([&](CueListClass& list) {
        const int level = levelOf(list.handle);
        // A master that already stands at its level is left alone.
        if (level != LevelOf(list.run.master)) list.FadeMaster({}, level, 0);
    });
    lookPagePool->ForEach([&](LookPageClass& page) {
        const int level = levelOf(page.handle);
        if (level != LevelOf(page.masterFade)) page.FadeMaster(level, 0);
    });
}
