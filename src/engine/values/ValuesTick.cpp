/*
 * Runs the value steps of a tick and moves the grand masters. A master's level and its blackout
 * are two fades in the common pool: FadeGrandMaster and SetGrandMasterBlackout start them,
 * StepFades moves them, and FollowGrandMasters reads the one that counts into the show settings.
 * What touches the pools does nothing while one of them is missing. The first master's position is
 * also kept outside the show, so that KeepGrandMaster can apply it to the next one.
 */
#include "values/ValuesTick.h"

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/MessageLogClass.h"
#include "records/ShowSettings.h"
#include "values/AttributeClass.h"
#include "values/CueListState.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"

namespace {
constexpr Handle grandMasterSource(0x01002013);

/// A show brings the pools; while it opens and closes, some are missing.
bool HasPools() { return fadePool != nullptr && attributePool != nullptr && fixturePool != nullptr; }

/// The fade of a master, made when missing.
FadeClass& FindOrAddFade(Handle& handle) {
    // The handle may still lead to a fade that has been given back, so that one is replaced too.
    // The new fade rests at full, so that making it doesn't darken the stage, and its handle is
    // written back to the master.
    FadeClass* fade = fadePool->Find(handle);
    if (fade == nullptr || fade->isFree) {
        fade = fadePool->Allocate();
        fade->RestAt(fullLevel);
        handle = fade->handle;
    }
    return *fade;
}

int LevelOf(const GrandMaster& master) {
    if (master.kind == 0) return fullLevel;
    const FadeClass* const blackout = fadePool->Find(master.blackoutFade);
    // The blackout fade counts while blackout is on, and after that until it has arrived; then the
    // level fade takes over. A master without the fade in question lets everything through.
    const bool isBlackoutMoving = blackout != nullptr && (master.isBlackout || !blackout->IsComplete());
    const FadeClass* const fade = isBlackoutMoving ? blackout : fadePool->Find(master.levelFade);
    return fade == nullptr ? fullLevel : fade->GetValue();
}

void ReportBlackout(GrandMaster& master, bool isFirst) {
    // Called in each tick, but it writes to the console only when the state has changed.
    if (master.isBlackout == master.wasBlackout) return;
    master.wasBlackout = master.isBlackout;
    PostToConsole(QString("DBO%1 %2").arg(isFirst ? "" : " B", master.isBlackout ? "Active" : "Inactive"),
                  master.isBlackout ? MessageColour::Red : MessageColour::Green, true);
}
}  // namespace

void FollowGrandMasters() {
    if (showSettings == nullptr || !HasPools()) return;
    for (GrandMaster& master : showSettings->grandMasters) {
        const int level = LevelOf(master);
        if (level != master.level) RequestFullPasses(2);
        master.level = level;
        // Measured against another level than the one above, and only ever raised here: a level
        // that returns to its old place doesn't take the mark back.
        if (level != master.lastSeenLevel) master.isChanged = true;
        ReportBlackout(master, &master == &showSettings->grandMasters.front());
    }
}

void StepFades() {
    if (HasPools()) fadePool->StepActiveFades();
}

void EvaluateAttributes() {
    if (!HasPools()) return;
    attributePool->Evaluate();
    NoteShownMasters();
}

void FinishFades() {
    if (HasPools()) fadePool->FinishFades();
}

void CountFullPass() {
    if (fullPassCountdown > 0) --fullPassCountdown;
}

void KeepGrandMaster() {
    // This is a copy, as the calls below write to the position themselves. They reach the masters
    // only once the show settings and the pools are there. A master at full without blackout needs
    // neither call.
    const auto [level, isBlackout] = grandMasterPosition;
    if (level != fullLevel) FadeGrandMaster(0, level, 0);
    if (isBlackout) SetGrandMasterBlackout(0, true);
}

void FadeGrandMaster(int index, int level, int fadeMs) {
    // Kept before the check, so that a fader moved while no show is open still counts for the next
    // one.
    if (index == 0) grandMasterPosition.level = level;
    if (showSettings == nullptr || !HasPools()) return;
    GrandMaster& master = showSettings->grandMasters.at(static_cast<std::size_t>(index));
    FindOrAddFade(master.levelFade).Start({.item = grandMasterSource, .endValue = level, .fadeMs = fadeMs});
}

void SetGrandMasterBlackout(int index, bool isOn) {
    if (index == 0) grandMasterPosition.isBlackout = isOn;
    if (showSettings == nullptr || !HasPools()) return;
    GrandMaster& master = showSettings->grandMasters.at(static_cast<std::size_t>(index));
    master.isBlackout = isOn;
    // The way back ends where the level fade is now, so a master moved during blackout returns to
    // its new place: taken from full to half meanwhile, it comes back at half.
    const int level = isOn ? 0 : FindOrAddFade(master.levelFade).GetValue();
    FindOrAddFade(master.blackoutFade).Start({.item = grandMasterSource, .endValue = level});
}
