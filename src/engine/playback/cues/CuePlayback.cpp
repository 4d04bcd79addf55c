/*
 * Starts cues and gets dark lamps ready for the cue that follows. Run, which Goto wraps, makes the
 * cue current, releases what its state no longer has, begins the fades and then looks at the next
 * cue. StartOnTop begins a cue's own values without that release. When a cue's timing ends, the
 * cue that may now prepare its lamps is put into cuesToMoveInBlack. Preparing goes through
 * MoveInBlack, which picks lamps by their intensity, and MoveFixtureInBlack, which starts their
 * other attributes and marks those fades.
 */
#include <algorithm>
#include <set>

#include "core/EngineState.h"
#include "core/NumberText.h"
#include "core/ShowModified.h"
#include "playback/PlaybackTick.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/cues/ValueMarks.h"
#include "playback/looks/LookPageClass.h"
#include "values/FixtureClass.h"

// --- Running ---

bool CueClass::Run(int time, int releaseTime, const ValueFilter& filter) {
    CueListClass* const list = GetCueList();
    if (list == nullptr) return false;
    // Has to be settled before the next line overwrites releaseTime, after which Same can no
    // longer be recognised.
    const Handle releasedBy = releaseTime == CueTime::Same ? handle : Handle();
    if (releaseTime == CueTime::Same) releaseTime = time;
    // A second start before the clock has passed the first one's start time halts the list instead
    // of beginning the fades again.
    if (HasJustStarted()) {
        list->Halt();
        return false;
    }
    // Go and Assert set both times from the list, so a release time passed along with them no
    // longer counts. The test for Own comes afterwards and so also sees a resolved time.
    if (time == CueTime::Go || time == CueTime::Assert) releaseTime = time = list->ResolveTime(time);
    if (releaseTime == CueTime::Own) {
        // The release needs one figure for all values, while time may stay Own: StartFades then
        // takes each value's own timing.
        releaseTime = list->IsChase() ? list->GetChaseFadeMs() : parts.front().groups[RunItemPartClass::Up].time;
    }
    list->run.followTimer.Drop();
    list->SetCurrentIndex(position);
    const bool isAlone = (list->chaseFlags & CueListData::PlaysCuesAlone) != 0;
    const std::optional<CueState> state = isAlone ? list->GetOwnState(position) : list->GetCueState(position);
    if (!state) return false;
    if (!isAlone && releaseTime != CueTime::KeepOthers) list->ReleaseFor(*state, releaseTime, releasedBy, filter);
    // StartFades notes this cue again, so after a full run the course begins with it. A run for
    // some fixtures only leaves the course as it was.
    if (filter.fixtures == nullptr) list->run.playedCues.clear();
    cueEffects->StopEffectsOf(handle, true);  // those that have ended start anew, the others go on
    StartFades(*state, time, filter);
    // Has to follow the fades of this cue, because the next one judges lamps by where their values
    // are now heading.
    if (CueClass* const next = list->PeekNextItem()) next->MoveInBlack(true, time);
    return true;
}

bool CueClass::Goto(int time, int releaseTime, const ValueFilter& filter) {
    const bool isRunning = Run(time, releaseTime, filter);
    // The list advances even if Run returned false.
    if (CueListClass* const list = GetCueList()) list->Advance(false);
    return isRunning;
}

bool CueClass::GotoWithMessage(int time, int releaseTime) {
    const bool isRunning = Goto(time, releaseTime);
    if (const CueListClass* const list = GetCueList()) list->PostAboutCue("Goto Cue ", MessageColour::Plain);
    return isRunning;
}

bool CueClass::HasJustStarted() const { return run.timingFade && run.timingFade->start >= nowMs.load(); }

void CueClass::LearnTimecode() {
    const int time = learnTimecode(*this);
    if (time == 0) return;
    // Clearing first leaves the learned time as the only one; a result of 0 has returned before
    // this and keeps the old times.
    smpteTimesMs.Clear();
    smpteTimesMs.SetKey(static_cast<RowTableClass::Cell>(time));
    TouchChangeCounters();
    SetShowModified(true);
}

namespace {
/// Dark lamps that the cue lights may have got ready for another list's next cue. What got ready gives way to all other
/// values that the lamp has. Where the cue's own list gives the value then, it counts as the later one: a stand-by
/// console would have it below what got ready there.
void TakeReadyLampsBack(const CueState& state, Handle list) {
    const StartTime moment = TakeStartTime();
    for (const TrackedValue& value : state) {
        const AttributeClass* const intensity = attributePool->Find(value.attribute);
        const bool isLighting = intensity != nullptr && intensity->IsIntensity() && value.value != 0;
        // Only lamps whose intensity layer is still at zero matter here; one that is already lit
        // is left alone.
        if (!isLighting || intensity->fixture == nullptr || intensity->layerValue != 0) continue;
        for (AttributeClass* attribute : intensity->fixture->attributes) {
            bool wasReady = false;
            for (FadeClass* fade = attribute->firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
                if (!fade->IsOfLaterCue() || fade->movement.parent == list) continue;
                // An empty start time puts the prepared value behind those that have a real one.
                fade->MoveStart({});
                wasReady = true;
            }
            FadeClass* const own = wasReady ? attribute->FindFade(liveBuffer, list) : nullptr;
            if (own == nullptr || own->isReleasing) continue;
            // The list's own fade moves up only if the attribute already shows its value, so the
            // new order makes no jump in the light.
            if (attribute->GetPresentValue() == own->GetValue()) own->MoveStart(moment);
        }
    }
}
}  // namespace

void CueClass::StartOnTop() {
    CueListClass* const list = GetCueList();
    const std::optional<CueState> state = list == nullptr ? std::nullopt : list->GetOwnState(position);
    if (!state) return;
    // What cues have left on stage that were deleted since goes with this one, or becomes what it is without them.
    RowTableClass left = RowTableClass::RangeList();
    Handle present;  // most values have their source in common with the one before
    list->ForEachFade({}, [&](FadeClass& fade) {
        fade.MarkUnchanged(list->handle);
        const Handle source = fade.movement.item;
        if (source == present || source.kind() != HandleKind::Cue || fade.isReleasing) return;
        if (list->FindCue(source) != nullptr) {
            present = source;
        } else if (values.FindInRanges(fade.attribute->handle.value()) < 0) {
            // Attributes that this cue has a value for are left out, since StartFades below starts
            // them anyway.
            left.AddToRanges(fade.attribute->handle.value());
        }
    });
    if (!left.IsEmpty()) {
        const int time = list->ScaleTime(parts.front().groups[RunItemPartClass::Up].time);
        // The filter limits the edit to the leftovers, so the other values of the list aren't
        // touched before the cue itself starts.
        ShowEdit(time, time, {.attributes = &left});
    }
    TakeReadyLampsBack(*state, parentHandle);
    // Nothing is released here and playedCues isn't cleared, unlike in Run: the cue is added to
    // those played before it.
    StartFades(*state, CueTime::Own, {});
}

void CueClass::TimingEnded() {
    // Resets only this cue's run; the percentage read below belongs to the current cue, which is
    // another one in that branch.
    run = {};
    CueListClass* const list = GetCueList();
    if (list == nullptr) return;
    list->RemoveActiveCue(handle);
    const CueClass* const current = list->GetCurrentItem();
    if (current == this) {
        if (const CueClass* const next = list->PeekNextItem()) cuesToMoveInBlack.push_back(next->handle);
    } else if (current != nullptr && position + 1 == current->position) {
        const OwnFade& timing = current->run.timingFade;
        // The cue after this one is current but still at 0 percent, so it can use the end of this
        // cue to get its own lamps ready.
        if (timing && timing->percentComplete == 0) cuesToMoveInBlack.push_back(current->handle);
    }
}

// --- Moving in black ---

namespace {
// Looks at this moment only. A list fade from 80 to 0 that has reached 30 fails here but can pass
// StaysDark; one that waits at 0 to go to 80 can pass here but fails there.
bool IsDarkNow(const AttributeClass& intensity, const FadeClass* ofList) {
    const bool isLeft = ofList == nullptr || ofList->GetValue() == 0;
    return isLeft && intensity.layerValue == 0 && intensity.finalValue == 0;
}

/// Nothing that has begun lights the lamp, be it after a delay. One that only a master, a blackout or the operator's
/// hand holds down comes up again in the present cue.
bool StaysDark(AttributeClass& intensity, const FadeClass* ofList) {
    const bool isLeft = ofList == nullptr || ofList->GetEndValue() == 0;
    return isLeft && intensity.GetValueAtRest({}).value == 0;
}

/// Memories that are called, and have waited or hardly left zero so far: nothing of them is on stage yet.
std::vector<const LookClass*> FindMemoriesToCome() {
    std::vector<const LookClass*> memories;
    lookPool->ForEach([&](const LookClass& look) {
        // In whole numbers a target level of 999 gives 0 and doesn't count as called, while 1000
        // gives 1 and does.
        const bool isCalled = !look.run.isOnStage && !look.IsInhibitive() && look.GetTargetLevel() / 1000 > 0;
        if (isCalled) memories.push_back(&look);
    });
    return memories;
}

bool IsLitBy(const LookClass& memory, const AttributeClass& intensity) {
    const LookPageClass* const page = memory.GetPage();
    const int row = memory.values.FindInRanges(intensity.handle.value());
    // The intensity must have a fixture, which MoveInBlack checks before it asks.
    return row >= 0 && memory.values.GetPayload(row)[0] != 0 && page != nullptr && page->Reaches(*intensity.fixture);
}

/// The numbers of the fixtures that a cue's effects move.
std::set<std::uint32_t> FixturesUnderEffects(const CueClass* cue) {
    std::set<std::uint32_t> numbers;
    // The first cue of a list has none before it, and then no fixture is excluded.
    if (cue == nullptr) return numbers;
    for (const RowTableClass::Cell effect : cue->effects.cells()) {
        for (const Handle attribute : cueEffects->GetReach(Handle(effect)).attributes) {
            numbers.insert(attribute.fixtureNumber());
        }
    }
    return numbers;
}

bool HasEffects(const FadeClass* fade) { return fade != nullptr && fade->hasEffects; }
}  // namespace

// Goes through the intensities that the cue lights and passes on the fixtures that nothing else
// needs in the meantime. With isNext the lamp may still be fading out; otherwise it must be dark
// already.
void CueClass::MoveInBlack(bool isNext, int time) {
    constexpr int reserveMs = 100;
    const CueListClass* const list = GetCueList();
    if (isMoveInBlackOff || values.IsEmpty() || list == nullptr) return;
    if (list->run.isReleased || list->GetMasterLevel() == 0) return;
    // If the list suppresses moves, only cues that force them go on; if it doesn't, all go on
    // except those that suppress their own.
    if (list->mibSuppress ? !mibForceOn : mibSuppress) return;
    const std::vector<const LookClass*> memoriesToCome = FindMemoriesToCome();
    const bool isWaiting = !isNext && list->GetCurrentItem() == this;  // it lights them itself, after its delay
    const std::set<std::uint32_t> underEffects = FixturesUnderEffects(list->GetItem(position - 1));
    const FadeRequest request{.item = handle, .fadeMs = mibFadeMs, .delayMs = mibWaitMs, .start = TakeStartTime()};
    values.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row value) {
        if (value[0] == 0 || DefinitionOf(Handle(cell).attributeId()) != intensityId) return;
        AttributeClass* const intensity = attributePool->Find(Handle(cell));
        if (intensity == nullptr || intensity->fixture == nullptr) return;
        const FadeClass* const ofList = intensity->FindFade(liveBuffer, list->handle);
        if (!isNext && !IsDarkNow(*intensity, ofList)) return;
        // A waiting cue would fail this test through its own fade, which is already bound for
        // light.
        if (!isWaiting && !StaysDark(*intensity, ofList)) return;
        const auto lightsIt = [&](const LookClass* memory) { return IsLitBy(*memory, *intensity); };
        if (!isWaiting && std::ranges::any_of(memoriesToCome, lightsIt)) return;
        if (GetPartId(intensity->handle) == RunItemPartClass::markPartId) return;
        if (HasEffects(intensity->FindFade(liveBuffer, manualSource)) || HasEffects(intensity->chosenFade)) return;
        if (underEffects.contains(intensity->handle.fixtureNumber())) return;
        FadeRequest own = request;
        if (isNext && (time >= 0 || ofList != nullptr)) {
            // A given time of 2000 makes a move of 2100 ms without delay. With a negative time the
            // move lasts as long as the list's fade still needs, and with no such fade either, the
            // cue's mibFadeMs and mibWaitMs stay in force.
            own.fadeMs = time >= 0 ? Saturate(double(time) + reserveMs) : ofList->GetRemainingFadeMs();
            own.delayMs = 0;
        }
        MoveFixtureInBlack(*intensity, own, isNext);
    });
}

void CueClass::TakeUpReady(const AttributeClass& intensity) {
    // Passing false for isNext keeps attributes that are already marked as they are.
    MoveFixtureInBlack(intensity, {.item = handle, .start = TakeStartTime()}, false);
}

void CueClass::MoveFixtureInBlack(const AttributeClass& intensity, FadeRequest request, bool isNext) {
    for (AttributeClass* attribute : intensity.fixture->attributes) {
        const int row = values.FindInRanges(attribute->handle.value());
        // Intensity is left out so that the lamp stays dark while its other attributes move.
        if (row < 0 || attribute->family == intensityFamily || IsLeftToOthers(*this, attribute->handle)) continue;
        FadeClass& fade = attribute->FindOrCreateFade(liveBuffer, parentHandle);
        // A prepared value isn't begun anew, unless the cue is being prepared as the next one,
        // which may replace an earlier mark.
        if (!isNext && (fade.state & ValueFlag::Marked) != 0) continue;
        request.endValue = static_cast<std::int32_t>(values.GetPayload(row)[0]);
        fade.Start(request);
        // The mark is what KeepsMove looks for when a later start or edit decides whether the lamp
        // may stay where it got ready.
        fade.state |= ValueFlag::Marked;
        fade.markCue = fade.markedForCue = handle;
    }
}
