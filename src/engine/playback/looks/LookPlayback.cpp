#include <QScopedValueRollback>
#include <algorithm>
#include <cstdlib>

#include "core/Dmx.h"
#include "core/Level.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"
#include "core/NumberText.h"
#include "core/OutgoingGate.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueEffects.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "values/SessionState.h"

namespace {
/// How long a change of level takes when the whole way from zero to full takes wholeMs.
int TimeFor(int from, int to, int wholeMs) {
    return static_cast<int>(std::abs(std::int64_t(to) - from) * wholeMs / fullLevel);
}

/// While a bump goes out, the look's own level may move on. The bump ends where that is by then.
int LevelOfBump(const FadeClass& bump, int ownLevel) {
    if (!bump.isRemovedWhenDone || bump.hasPending) return bump.GetValue();
    return bump.GetValue() + ScaleByLevel(ownLevel - bump.GetEndValue(), bump.percentComplete);
}

/// Whether a change of level sets off the entry's macro.
bool IsTriggered(const MacroEntryClass& entry, int before, int level) {
    const std::int64_t threshold = std::int64_t(entry.level) * 1000;
    const auto isThere = [=](std::int64_t at) {
        constexpr int tolerance = 1000;
        return std::abs(at - threshold) <= tolerance;
    };
    const bool rises = before < threshold && threshold <= level;
    const bool falls = level <= threshold && threshold < before;
    const auto percent = [](int exact) { return (exact + 499) / 1000; };
    switch (entry.condition) {
        case 2:
            return isThere(level) && !isThere(before);
        case 3:
            return isThere(before) && !isThere(level);
        case 4:
            return rises;
        case 5:
            return falls;
        case 6:
            return rises || falls;
        case 7:
            return percent(before) != percent(level);
        default:
            return false;  // switched on, switched off: RunButtonMacros runs these
    }
}
}  // namespace

// --- The level ---

int LookClass::GetLevelWithoutBump() const { return run.levelFade ? run.levelFade->GetValue() : GetLevelAtRest(); }

int LookClass::LimitToChase(int bumpLevel, int ownLevel) const {
    if (!run.chaseLevel) return bumpLevel;
    const int rest = GetLevelAtRest();
    const int limited = rest + ScaleByLevel(bumpLevel - rest, *run.chaseLevel);
    return IsInhibitive() ? std::min(limited, ownLevel) : std::max(limited, ownLevel);
}

int LookClass::GetLevel() const {
    const int own = GetLevelWithoutBump();
    return run.bumpFade ? LimitToChase(LevelOfBump(*run.bumpFade.get(), own), own) : own;
}

int LookClass::GetTargetWithoutBump() const { return run.levelFade ? run.levelFade->GetEndValue() : GetLevelAtRest(); }

int LookClass::GetTargetLevel() const {
    const int own = GetTargetWithoutBump();
    return IsBumpOn() ? LimitToChase(run.bumpFade->GetLastEndValue(), own) : own;
}

void LookClass::FadeLevel(int level, int fadeMs, int delayMs, bool isFromFader) {
    level = std::clamp(level, 0, fullLevel);
    if (!run.levelFade && level == GetLevelAtRest() && type != LookType::Exclusive) {
        if (isFromFader) PickUp(level);
        return;
    }
    if (fadeMs == ownTime) fadeMs = TimeFor(GetLevel(), level, level < GetLevel() ? downTime : upTime);
    if (!(isFromFader ? PickUp(level) : StayAboveFader(level))) return;
    FadeClass& fade = run.levelFade.Get(GetLevelAtRest());
    fade.Start({.item = handle, .endValue = level, .fadeMs = fadeMs, .delayMs = delayMs});
    const bool endsAtNothing = type == LookType::Additive || type == LookType::Assertive;
    if (level == 0 && endsAtNothing) fade.RemoveWhenDone();
    run.faderMatches = run.faderPosition < 0 || level / 1000 == run.faderPosition / 1000;
}

/// For levels from a fader. False as long as the fader hasn't met the look's level. On its way down, the level stops at
/// the position of the console's own fader for the look.
bool LookClass::PickUp(int& level) {
    run.faderLevel = level;
    if (!run.isPickedUp) {
        run.isPickedUp = level >= GetTargetWithoutBump();
        return run.isPickedUp;
    }
    if (level >= run.faderPosition) return true;
    level = run.faderPosition;
    if (GetLevel() == level) return false;
    run.isPickedUp = false;
    return true;
}

/// For levels that don't come from a fader. On its way down, the level first stops where the fader stands; from there
/// the fader moves it too. False when the look is at that level already.
bool LookClass::StayAboveFader(int& level) {
    if (run.isPickedUp) {
        if (level >= GetTargetWithoutBump()) run.isPickedUp = false;
        return true;
    }
    if (level >= run.faderLevel) return true;
    level = run.faderLevel;
    if (GetLevel() == level) return false;
    run.isPickedUp = true;
    return true;
}

void LookClass::FadeEnded(const FadeClass& fade) {
    OwnFade& own = &fade == run.bumpFade.get() ? run.bumpFade : run.levelFade;
    if (own.get() != &fade) return;
    own.Drop();
    if (!run.bumpFade) run.chaseLevel.reset();
    Evaluate();
}

void LookClass::LevelChanged(int before) {
    outgoingGate.Pass([&] {
        for (const MacroEntryClass& entry : buttonMacros) {
            if (IsTriggered(entry, before, run.level)) lookPool->pendingMacros.push_back({handle, entry.macro});
        }
    });
    if (effects.IsEmpty() || (before > 0) == (run.level > 0)) return;
    if (run.level > 0) {
        for (const RowTableClass::Cell effect : effects.cells()) fadePool->StartEffect(Handle(effect));
    } else {
        cueEffects->StopEffectsOf(handle);
    }
    engineLog.Write(run.level > 0 ? "Start effect " : "Stop effect ", LogCode::PlayMemory);
}

// --- The button ---

void LookClass::Bump(bool isOn, std::optional<int> chaseLevel) {
    const bool wasOn = IsBumpOn();
    const bool isTakenFromChase = isOn && run.chaseLevel && !chaseLevel;
    if (isOn == wasOn && !isTakenFromChase) return;
    // While a bump goes out the look is where its own level leads.
    if (isTakenFromChase || (isOn && run.bumpFade && !run.chaseLevel)) run.bumpFade->SetValueNow(GetLevel());
    if (isOn) run.chaseLevel = chaseLevel;
    StartBumpFade(isOn);
    if (isOn != wasOn) RunButtonMacros(isOn);
}

void LookClass::BumpBriefly(std::optional<int> chaseLevel) {
    run.isTimedBump = true;
    lookPool->timedBumps.push_back(handle);
    Bump(true, chaseLevel);
}

BumpCourse LookClass::GetBumpCourse() const {
    return {.isOn = IsBumpOn(), .endsByItself = IsBumpOn() && run.isTimedBump, .leftMs = run.bumpFade->GetLastLeftMs()};
}

void LookClass::TakeUpBump(const BumpCourse& course) {
    const int lit = std::clamp(bumpLevel, 0, fullLevel);
    const int begin = course.isOn ? GetLevelWithoutBump() : lit;
    const int end = course.isOn ? lit : GetLevelWithoutBump();
    const int wholeMs = TimeFor(begin, end, course.isOn ? bumpOnTime : bumpOffTime);
    const int fadeMs = std::min(course.leftMs, wholeMs);
    const int left = fadeMs < wholeMs ? static_cast<int>(std::int64_t(begin - end) * fadeMs / wholeMs) : begin - end;
    run.chaseLevel.reset();
    FadeClass& fade = run.bumpFade.Get(GetLevel());
    fade.Start({.item = handle, .endValue = course.leftMs > 0 ? end + left : end});
    fade.Start({.item = handle, .endValue = end, .fadeMs = fadeMs, .delayMs = course.leftMs - fadeMs});
    if (!course.isOn) fade.RemoveWhenDone();
    run.isTimedBump = course.endsByItself;
    if (run.isTimedBump) lookPool->timedBumps.push_back(handle);
    Evaluate();
}

void LookClass::FollowChase(int level) {
    if (!run.chaseLevel || std::exchange(run.chaseLevel, level) == level) return;
    Evaluate();
}

void LookClass::StartBumpFade(bool isOn) {
    const int target = isOn ? std::clamp(bumpLevel, 0, fullLevel) : GetLevelWithoutBump();
    const int wholeMs = isOn ? bumpOnTime : bumpOffTime;
    // Lamps that others of the group light have the whole way before them, wherever this look stands.
    const bool isOfGroup = bumpMode == BumpMode::BumpRadio;
    const int timeMs = isOfGroup ? TimeFor(GetLevelAtRest(), std::clamp(bumpLevel, 0, fullLevel), wholeMs)
                                 : TimeFor(GetLevel(), target, wholeMs);
    const bool waits = bumpMode == BumpMode::TimedMomentary || run.isTimedBump;
    const int delayMs = isOn ? bumpOnDelay : waits ? bumpOffWait : 0;
    if (isOn && isOfGroup) run.upSince = TakeStartTime();
    FadeClass& fade = run.bumpFade.Get(GetLevel());
    fade.Start({.item = handle, .endValue = target, .fadeMs = timeMs, .delayMs = delayMs});
    if (!isOn) fade.RemoveWhenDone();
    Evaluate();
    LookPageClass* const page = GetPage();
    if (page == nullptr) return;
    NextSequenceNumber(page->changeStamp);
    if (consoleMessageLog == nullptr) return;
    consoleMessageLog->PostCueMessage(isOn ? "Bump Look " : "..Off Look ", {number, label, page->name});
}

void LookClass::SetAction(bool isOn) {
    if (std::exchange(run.isActionOn, isOn) != isOn) RunButtonMacros(isOn);
}

/// Callers must not use the look afterwards: a macro may delete it, or close the show.
void LookClass::RunButtonMacros(bool isOn) const {
    // Macros that press each other's buttons in a circle stop at this depth, and go on in the next tick.
    constexpr int deepest = 8;
    static int depth = 0;
    const QScopedValueRollback nested(depth, depth + 1);
    const Handle source = handle;
    for (const MacroEntryClass& entry : std::vector(buttonMacros)) {
        if (entry.condition != int(isOn) || lookPool == nullptr) continue;
        if (depth <= deepest && !lookPool->areMacrosDeferred) {
            runStoredMacro(entry.macro, source);
        } else {
            lookPool->pendingMacros.push_back({source, entry.macro});
        }
    }
}

void LookClass::SetBumpMode(BumpMode mode) {
    bumpMode = mode;
    if (mode != BumpMode::Disabled) return;
    Bump(false);
    SetAction(false);
}

void LookClass::HandleBumpButton(bool isPressed, std::optional<BumpMode> givenMode) {
    using enum BumpMode;
    const BumpMode mode = givenMode.value_or(bumpMode);
    const bool isShifted = consoleSessionState != nullptr && consoleSessionState->IsShifted();
    const bool isAction = mode == ActionMomentary || mode == ActionToggle || mode == ActionRadio;
    const auto isOn = [=](const LookClass& look) { return isAction ? look.run.isActionOn : look.IsBumpOn(); };
    const auto set = [=](LookClass& look, bool on) { isAction ? look.SetAction(on) : look.Bump(on); };
    switch (mode) {
        case Disabled:
            break;
        case BumpMomentary:
        case ActionMomentary:
        case BumpToggle:
        case ActionToggle: {
            // Shift turns a momentary button into a toggle, and a toggle into a momentary one.
            // How it was pressed counts: with both hands on the console, Shift comes and goes while a button is held.
            bool toggles = (mode == BumpToggle || mode == ActionToggle) != isShifted;
            if (!givenMode && !isPressed) toggles = run.pressToggles.value_or(toggles);
            if (!givenMode) run.pressToggles = isPressed ? std::optional(toggles) : std::nullopt;
            if (!toggles || isPressed) set(*this, toggles ? !isOn(*this) : isPressed);
            break;
        }
        case BumpRadio:
        case ActionRadio: {
            if (!isPressed) break;
            if (isOn(*this)) {
                if (isShifted) set(*this, false);
                break;
            }
            std::vector<Handle> others;
            const LookPageClass* const page = GetPage();
            for (int i = 0; page != nullptr && i < page->GetItemCount(); ++i) {
                LookClass* const other = page->GetItem(i);
                if (other == this || other->bumpMode != mode || other->groupName != groupName) continue;
                others.push_back(other->handle);
            }
            set(*this, true);
            for (const Handle other : others) {
                if (LookClass* const look = PtrMapClass::Find(lookPool, other)) set(*look, false);
            }
            break;
        }
        case TimedMomentary:
            if (isPressed) BumpBriefly();
            break;
    }
}

void LookClass::CheckTimedBump() {
    if (!run.isTimedBump) return;
    if (run.bumpFade && !run.bumpFade->IsComplete()) {
        lookPool->timedBumps.push_back(handle);
        return;
    }
    const bool wasOn = IsBumpOn();
    if (wasOn) StartBumpFade(false);
    run.isTimedBump = false;
    if (wasOn) RunButtonMacros(false);
}

// --- DMX inputs ---

void MapLooksClass::CollectInputs() {
    constexpr std::uint32_t channelBits = 0xFFFFFF;
    inputLooks_.clear();
    outputDevices->lookInputs.clear();
    ForEach([this](const LookClass& look) {
        if ((look.inputAddress & channelBits) == 0 || look.isFree) return;
        inputLooks_.push_back(look.handle);
        outputDevices->lookInputs.push_back(look.inputAddress);
    });
}

void MapLooksClass::FollowInputs() {
    if (std::exchange(areInputsOutOfDate_, false)) CollectInputs();
    for (const Handle handle : inputLooks_) {
        LookClass* const look = Find(handle);
        if (look == nullptr || look->GetType() == LookType::None) continue;
        const bool begins = look->run.followedInput != look->inputAddress;
        if (!begins && !outputDevices->HasNewInput()) continue;
        const auto input = StreamingDevicesClass::ReadInputChannel(look->inputAddress);
        if (!input) continue;
        look->run.followedInput = look->inputAddress;
        // The console's own input tells only what changes, so a look begins with what stands there.
        const bool isOwn = static_cast<ProtocolType>(look->inputAddress >> 24) == ProtocolType::ConsoleDmxInput;
        if (!outputDevices->HasNewInput() && (!isOwn || MemoryControl::isTakenUp)) continue;
        // An input that agrees with the look's level already doesn't start a fade.
        const int present = (look->GetLevel() * 255 / 100 + 499) / 1000;
        if (*input != present) look->FadeLevel(ByteToLevel(*input), 0, 0, true);
    }
}
