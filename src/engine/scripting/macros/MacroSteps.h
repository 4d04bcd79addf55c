#pragma once

#include <span>

#include "records/StoredMacroClass.h"
#include "triggers/PowerPoint.h"

// What the steps of macros do. The catalogue calls each with as many arguments as its row asks for, under the engine
// lock and while a show is open.

namespace macro {
using Arguments = std::span<const StoredMacroClass::Argument>;

inline Handle HandleOf(const StoredMacroClass::Argument& argument) {
    return Handle(static_cast<std::uint32_t>(argument.value));
}

// --- Playback ---
void Go(Arguments cueList);
void HaltBack(Arguments cueList);
void Halt(Arguments cueList);
void ReleaseCueList(Arguments cueList);
void AssertCueList(Arguments cueList);
void GotoCue(Arguments cue);
void GotoCueAndRun(Arguments cue);
void BumpLookUp(Arguments look);
/// The bump stays on, also where the look's button holds it only while it is down.
void BumpLookDown(Arguments look);
void BumpLook(Arguments lookAndDown);

// --- The whole stage ---
void DBO(Arguments on);
void DBOOfMaster(Arguments masterAndOn);
void MemoryMaster(Arguments on);
void ReleaseAll(Arguments);
void ReleaseAllMemories(Arguments);
void ReleaseAllPlaylists(Arguments);
void ReleaseDLTL(Arguments);
void StopAllEffects(Arguments);
void OutputDisableEnable(Arguments enable);
void StationMute(Arguments roomAndMute);
void sACNPriority(Arguments priority);

// --- Timecode ---
void StartInternalTimecode(Arguments clock);
void StopInternalTimecode(Arguments clock);
/// The clock stands first, the time in ms third.
void ResetInternalTimecode(Arguments arguments);

// --- The console and its devices ---
template <SlideCommand command>
void PowerPoint(Arguments machineAndSlide) {
    SendPowerPointCommand(machineAndSlide[0].value, command, machineAndSlide.size() > 1 ? machineAndSlide[1].value : 0);
}
void SetConsoleLights(Arguments tenths);
void QZMSetScene(Arguments deviceAndScene);
void QZMLockCommand(Arguments deviceAndLock);
void SerialOpen(Arguments portAndSettings);
void SerialWrite(Arguments portAndText);
/// The text holds the bytes as C writes numbers, with blanks between them.
void SendMidi(Arguments text);
void FixtureCheckForward(Arguments);
void FixtureCheckBack(Arguments);
void Reboot(Arguments);
void Poweroff(Arguments);

/// For kinds that shows still hold, though the console has nothing to do for them.
inline void Retired(Arguments) {}
}  // namespace macro
