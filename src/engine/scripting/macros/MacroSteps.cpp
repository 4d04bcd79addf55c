/*
 * Carries out macro steps by passing each one on to the part of the engine that does the work: cue
 * lists, looks, masters, timecode clocks, MIDI, serial lines or the screen. The functions are
 * reached through the catalogue's table, which has checked the number of arguments, so they index
 * them directly. Steps on a cue list, cue or look first turn the stored handle into an object and
 * do nothing when it is gone. On/off arguments count as on for values other than 0.
 */
#include "scripting/macros/MacroSteps.h"

#include "core/EngineState.h"
#include "core/ScreenLink.h"
#include "lua/TelnetServerClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookClass.h"
#include "playback/rooms/MemoryControl.h"
#include "scripting/ConsoleActions.h"
#include "triggers/QzmLinkClass.h"
#include "triggers/midi/MidiOutput.h"
#include "triggers/timecode/TimecodeClocksClass.h"
#include "values/EffectRunner.h"
#include "values/ValuesTick.h"

namespace macro {
namespace {
/// The object that the first argument names, or null.
auto* Find(const auto& pool, Arguments arguments) {
    auto* const object = pool->Find(HandleOf(arguments[0]));
    // A place in the pool that is marked free counts as no object, so a step whose target was
    // deleted has no effect.
    return object == nullptr || object->isFree ? nullptr : object;
}

/// A deleted cue stays in its pool for as long as Undo can bring it back.
CueClass* FindCue(Arguments cue) {
    const Handle handle = HandleOf(cue[0]);
    const CueListClass* const list = GetCueListOfCue(handle);
    // Asks the list and not the pool, so a cue that only Undo still knows isn't run.
    return list == nullptr ? nullptr : list->FindCue(handle);
}
}  // namespace

// --- Playback ---

void Go(Arguments cueList) {
    if (CueListClass* const list = Find(cueListPool, cueList)) list->Go(nullptr);
}

void HaltBack(Arguments cueList) {
    if (CueListClass* const list = Find(cueListPool, cueList)) list->HaltOrBack();
}

void Halt(Arguments cueList) {
    CueListClass* const list = Find(cueListPool, cueList);
    // HaltOrBack steps back when the list is already halted, so without this test a second Halt
    // would move the list to another cue.
    if (list != nullptr && !list->IsHaltedOrIdle()) list->HaltOrBack();
}

void ReleaseCueList(Arguments cueList) {
    if (CueListClass* const list = Find(cueListPool, cueList)) list->Release(CueTime::Release, true);
}

void AssertCueList(Arguments cueList) {
    if (CueListClass* const list = Find(cueListPool, cueList)) list->AssertCurrentCue(CueTime::Assert, CueTime::Assert);
}

void GotoCue(Arguments cue) {
    if (CueClass* const found = FindCue(cue)) found->Run(CueTime::Assert, CueTime::Own);
}

void GotoCueAndRun(Arguments cue) {
    if (CueClass* const found = FindCue(cue)) found->Goto();
}

void BumpLookUp(Arguments look) {
    // Passes the momentary mode whatever bumpMode the look itself has.
    if (LookClass* const found = Find(lookPool, look)) found->HandleBumpButton(false, BumpMode::BumpMomentary);
}

void BumpLookDown(Arguments look) {
    LookClass* const found = Find(lookPool, look);
    if (found == nullptr) return;
    // Looks of other modes get a plain press. For these two the press goes in as a toggle, which
    // holds without a release, and only if the look isn't bumped yet, since a second toggle press
    // would end the bump.
    if (found->bumpMode != BumpMode::BumpMomentary && found->bumpMode != BumpMode::BumpToggle) {
        found->HandleBumpButton(true);
    } else if (!found->IsBumped()) {
        found->HandleBumpButton(true, BumpMode::BumpToggle);
    }
}

void BumpLook(Arguments lookAndDown) {
    // Only 1 means down. BumpLookUp reads the first argument alone, so the whole span can be
    // handed on.
    if (lookAndDown[1].value != 1) return BumpLookUp(lookAndDown);
    if (LookClass* const found = Find(lookPool, lookAndDown)) found->HandleBumpButton(true, BumpMode::BumpToggle);
}

// --- The whole stage ---

void DBO(Arguments on) { SetGrandMasterBlackout(0, on[0].value != 0); }

void DBOOfMaster(Arguments masterAndOn) {
    // 16785420 and 16785421 in the catalogue's choices. Subtracting masterA gives the master's
    // index, 0 or 1; other values are ignored.
    constexpr std::int32_t masterA = 0x0100200C, masterB = 0x0100200D;
    const std::int32_t master = masterAndOn[0].value;
    if (master == masterA || master == masterB) SetGrandMasterBlackout(master - masterA, masterAndOn[1].value != 0);
}

// The leading :: in the body reaches the engine's function; without it the name would mean this
// one.
void ReleaseAllPlaylists(Arguments) {
    ::ReleaseAllPlaylists();
    screenLink->PlaylistsReleased();
}

void MemoryMaster(Arguments on) { MemoryControl::SetFaderMasterBlackout(on[0].value != 0); }
void ReleaseAll(Arguments) { ReleaseProgrammer(); }
void ReleaseAllMemories(Arguments) { MemoryControl::ReleaseAllMemories(); }
void ReleaseDLTL(Arguments) { ReleaseDeskAndTechLocks(); }
void StopAllEffects(Arguments) { effectRunner->StopAll(); }
void OutputDisableEnable(Arguments enable) { SetOutputsEnable(enable[0].value != 0); }
void StationMute(Arguments roomAndMute) { SetRoomStationsMuted(roomAndMute[0].value, roomAndMute[1].value != 0); }
// The catalogue's limits, 1 to 200, fit into the eight bits.
void sACNPriority(Arguments priority) { SetsACNPriority(static_cast<std::uint8_t>(priority[0].value)); }

// --- Timecode ---

void StartInternalTimecode(Arguments clock) { timecodeClocks.Start(ClockId::FromMacro(clock[0].value)); }
void StopInternalTimecode(Arguments clock) { timecodeClocks.Stop(ClockId::FromMacro(clock[0].value)); }

void ResetInternalTimecode(Arguments arguments) {
    const ClockId clock = ClockId::FromMacro(arguments[0].value);
    timecodeClocks.SetTime(clock, arguments[2].value);
    // Only a clock that is already running is started again after its time is set; a stopped one
    // gets the new time and stays stopped.
    if (timecodeClocks.IsRunning(clock)) timecodeClocks.Start(clock);
}

// --- The console and its devices ---

void SetConsoleLights(Arguments tenths) { SetBothConsoleLights(tenths[0].value); }
void QZMSetScene(Arguments deviceAndScene) { qzmLink.SetScene(deviceAndScene[0].value, deviceAndScene[1].value); }
void QZMLockCommand(Arguments deviceAndLock) { qzmLink.SetLock(deviceAndLock[0].value, deviceAndLock[1].value); }
void SerialOpen(Arguments portAndSettings) { OpenSerialLine(portAndSettings[0].value, false); }

void SerialWrite(Arguments portAndText) {
    // Without an API server the text is dropped. It goes out as UTF-8, so a character beyond ASCII
    // takes more than one byte.
    if (apiServer != nullptr) apiServer->WriteSerial(portAndText[0].value, portAndText[1].text.toStdString());
}

void SendMidi(Arguments text) {
    QByteArray bytes;
    for (const QString& piece : text[0].text.split(' ')) {
        bool isNumber = false;
        // Base 0 goes by the prefix as C does: 0x90 is 144, 010 is 8 and 10 is ten. Pieces that
        // are no number, such as the empty ones between double blanks, are left out.
        const int number = piece.toInt(&isNumber, 0);
        if (isNumber) bytes += static_cast<char>(number);
    }
    ::SendMidi(bytes);
}

void FixtureCheckForward(Arguments) { StepFixtureCheck(true); }
void FixtureCheckBack(Arguments) { StepFixtureCheck(false); }
// Only raises a flag, so the macro's step returns before the restart takes place.
void Reboot(Arguments) { restartRequested = true; }
// Opens the panel on the screen and doesn't cut the power itself.
void Poweroff(Arguments) { screenLink->ShowPowerPanel(); }
}  // namespace macro
