#include <QRandomGenerator>
#include <algorithm>
#include <numeric>

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/LogFileClass.h"
#include "core/MessageLogClass.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/PlaybackLinks.h"
#include "playback/cues/CueListClass.h"
#include "values/AttributeRows.h"
#include "values/CueListState.h"
#include "values/FullPass.h"
#include "values/SessionState.h"

namespace {
/// What Go does while the list repeats some of its cues.
enum class LoopAction { JumpOut = 1, FallOut = 2, RunNext = 3, Restart = 4 };

QString Describe(const CueClass& cue) {
    return FormatThousandths(cue.number) + (cue.label.isEmpty() ? "" : " " + cue.label);
}

/// While a list's master fades, every tick evaluates all attributes.
void EvaluateWhileFading(int fadeMs) { RequestFullPasses(static_cast<int>(fadeMs * 2LL / loopPeriodMs + 2)); }

int OrDefault(int own, std::int32_t ShowSettings::*usual) {
    return own != -1 || showSettings == nullptr ? own : showSettings->*usual;
}

LoopAction LoopActionOf(const CueListClass& list) {
    return static_cast<LoopAction>(OrDefault(list.loopGoAction, &ShowSettings::defaultLoopAction));
}

int SecondsLeft(const OwnFade& fade) { return fade ? fade->GetRemainingFadeMs() / 1000 : -1; }

/// When a timer was over; the tick that finds it so comes later.
EngineTime EndOf(const FadeClass& timer) {
    const auto paused = timer.wasPaused ? timer.pausedTotal : std::chrono::milliseconds();
    return MomentOf(timer.start) + paused + std::chrono::milliseconds(timer.movement.TotalMs());
}

/// A chase is on the beat when each step counts from the moment at which it was due. What it has missed while the
/// engine was busy it doesn't make up for.
void KeepBeat(CueListClass& chase, EngineTime due) {
    const int stepMs = chase.run.followTimer->movement.TotalMs();
    const auto lateMs = (GetEngineTimeMs() - due).count();
    chase.run.followTimer.Begin(chase.handle, static_cast<int>(stepMs - lateMs % stepMs));
}
}  // namespace

// --- The operator's keys ---

void CueListClass::Go(const SessionState* session) {
    const std::size_t stillRunning = run.activeCues.size();
    const QString detail = GoOn();
    CueClass* const current = GetCurrentItem();
    const bool isLearning = session != nullptr && session->isLearningTimecode && smpteSource != 0 && !editLock;
    if (isLearning && current != nullptr && current->HasJustStarted()) current->LearnTimecode();
    QString text = "Go " + name;
    if (current != nullptr) text += " to " + Describe(*current);
    if (!detail.isEmpty()) text += " (" + detail + ")";
    if (isMoveInBlackOff) text += " MIB Off";
    if (stillRunning > 0) text += QString(" [%1 Still Running] ").arg(stillRunning);
    PostToConsole(text, MessageColour::Green);
}

/// Carries out Go: assert, resume, leave a loop or run the next cue. Returns a note for the message line.
QString CueListClass::GoOn() {
    CueClass* const current = GetCurrentItem();
    if (run.isReleased) {
        if (current != nullptr) current->Goto(CueTime::Own, IsSolo() ? CueTime::KeepOthers : CueTime::Own);
        return "assert cue list";
    }
    if (IsHalted()) {
        state_->isHalted = false;
        SendShowControl(ShowControl::Resume);
        return {};
    }
    if (CueClass* const loop = FindRunningLoop()) return GoInLoop(*loop);
    Advance(true);
    return {};
}

/// The cue at the end of the loop in which the current cue stands, if that goes on by itself and the loop has begun;
/// else null. Only the first link ahead counts: Go leaves no outer loop from within, and a link that leads on is none.
CueClass* CueListClass::FindRunningLoop() const {
    const CueClass* const current = GetCurrentItem();
    if (current == nullptr || current->followTime == -1) return nullptr;
    for (int position = run.currentIndex; position < GetItemCount(); ++position) {
        CueClass* const cue = GetItem(position);
        if (cue == nullptr || !cue->loopTarget) continue;
        const CueClass* const target = FindCue(cue->loopTarget);
        const bool isAround = target != nullptr && target->position <= run.currentIndex;
        return isAround && cue->loopCounter >= 1 ? cue : nullptr;
    }
    return nullptr;
}

bool CueListClass::IsReachedByGo(const CueClass& cue) const {
    const bool isNext = cue.position == run.currentIndex + 1 || cue.handle == run.nextItem;
    if (!isNext || run.isReleased || IsHalted()) return false;
    const CueClass* const loop = FindRunningLoop();
    const LoopAction action = loop == nullptr ? LoopAction::RunNext : LoopActionOf(*this);
    if (action == LoopAction::RunNext) return PeekNextItem() == &cue;
    return action != LoopAction::Restart && cue.position == loop->position + 1;
}

QString CueListClass::GoInLoop(CueClass& loop) {
    CueClass* const behind = GetItem(loop.position + 1);
    switch (LoopActionOf(*this)) {
        case LoopAction::JumpOut:
            if (behind == nullptr) {
                Advance(true);
            } else {
                loop.loopCounter = 0;
                behind->Goto(CueTime::Own, CueTime::KeepOthers);
            }
            return "jump out of loop";
        case LoopAction::FallOut:
            loop.loopCounter = 1;
            return "fall out of loop";
        case LoopAction::Restart:
            loop.loopCounter = loop.loopCount;
            FindCue(loop.loopTarget)->Goto(CueTime::Own, CueTime::KeepOthers);
            return "restart loop";
        case LoopAction::RunNext:
            break;
    }
    Advance(true);
    return {};
}

void CueListClass::HaltOrBack() {
    if (!IsHaltedOrIdle()) {
        state_->isHalted = true;
        SendShowControl(ShowControl::Stop);
        PostAboutCue("Halted at Cue ", MessageColour::Red);
        return;
    }
    if (const int before = GetIndexAt(-1); before >= 0) {
        SetCurrentIndex(before);
        const int time = OrDefault(backTimeMs, &ShowSettings::defaultBackTimeMs);
        if (CueClass* const cue = GetCurrentItem()) cue->Run(time, time);
        PostAboutCue("Back to Cue ", MessageColour::Red);
    }
    ResetLoopCounters();
}

void CueListClass::AssertCurrentCue(int time, int releaseTime, const ValueFilter& filter) {
    CueClass* const cue = GetCurrentItem();
    if (cue == nullptr) return Release();
    cue->Run(time, releaseTime, filter);
    PostAboutCue("Assert Cue ", MessageColour::Green);
}

void CueListClass::ShowEdit(int time, int releaseTime, const ValueFilter& filter) {
    if (run.isReleased || run.isCueGone) return;
    ValueFilter shown = filter;
    shown.without = &run.waiting;
    CueClass* const cue = GetCurrentItem();
    cue == nullptr ? Release() : cue->ShowEdit(time, releaseTime, shown);
}

void CueListClass::NoteEdited(const CueClass& cue, const RowTableClass& attributes, bool isOnStage) {
    if (!isOnStage && (run.isReleased || cue.position > GetCurrentIndex())) return;
    attributes.ForEachValue([=, this](RowTableClass::Cell attribute, RowTableClass::Row) {
        isOnStage ? run.waiting.RemoveFromRanges(attribute) : run.waiting.AddToRanges(attribute);
    });
}

bool CueListClass::Step(int step, int goTime, int releaseTime) {
    if (goTime == CueTime::Release) goTime = ResolveTime(CueTime::Go);
    releaseTime = ResolveTime(releaseTime);
    const bool isRunning = !run.releaseFade && !run.activeCues.empty();
    if (step == 1 && isRunning) {
        // While a cue runs, the first step only finishes it.
        CueClass* const cue = GetCurrentItem();
        if (cue == nullptr) return false;
        cue->Run(goTime, goTime);
        return Advance(false, goTime);
    }
    const std::int64_t wanted = std::int64_t(run.currentIndex) + step;
    CueClass* const cue =
        GetItem(static_cast<int>(std::clamp<std::int64_t>(wanted, 0, std::max(GetItemCount() - 1, 0))));
    return cue != nullptr && cue->Run(goTime, releaseTime);
}

void CueListClass::ApplyShowDefaults() {
    if (BGColor == showSettings->defaultListBackground && FGColor == showSettings->defaultListTextColour)
        BGColor = FGColor = -1;
    if (autoRun && run.isReleased) Go(nullptr);  // after a restart the list may be playing again already
}

CueListClass* MapCueListClass::FindLastRun() const {
    CueListClass* last = nullptr;
    ForEachInOrder([&](CueListClass& list) {
        const bool isLater = last == nullptr || list.run.runTime > last->run.runTime;
        if (!list.run.isReleased && isLater) last = &list;
    });
    return last;
}

Handle MapCueListClass::FindCueOnStage() const {
    const CueListClass* const list = FindLastRun();
    const CueClass* const cue = list == nullptr ? nullptr : list->GetCurrentItem();
    return cue == nullptr ? Handle() : cue->handle;
}

// --- Releasing ---

void CueListClass::Release(int time, bool reset, const ValueFilter& filter) {
    ReleaseValues(time, {}, filter, {});
    if (filter.fixtures != nullptr) return;
    PostToConsole("Released " + name + LeavePosition(reset), MessageColour::Red);
    ResetLoopCounters();
    SendShowControl(ShowControl::Go, 0);
}

void CueListClass::ReleaseFor(const CueState& next, int time, Handle source, const ValueFilter& filter) {
    // In a chase all values start to fade out, and the next step takes over those that it needs.
    std::span<const TrackedValue> takenOver;
    if (!IsChase() && !IsSolo()) takenOver = next;
    // The fades out belong to the list that starts the cue, so that halting it halts them too.
    ReleaseValues(time, source ? source : handle, filter, takenOver);
    if (filter.fixtures == nullptr) SendShowControl(ShowControl::Go, 0);
}

void CueListClass::ReleaseValues(int time, Handle source, const ValueFilter& filter,
                                 std::span<const TrackedValue> takenOver) {
    const int fadeMs = std::max(ResolveTime(time), 1);
    TrackedCursor next(takenOver);
    std::vector<FadeClass*> fades;
    ForEachFade(filter, [&](FadeClass& fade) { fades.push_back(&fade); });
    CrowdPrefetch crowds;
    for (std::size_t i = 0; i < fades.size(); ++i) {
        FadeClass& fade = *fades[i];
        if (fade.isFree) continue;
        crowds.Before(fades, i, &FadeClass::attribute);
        if (next.Has(fade.attribute->handle)) {
            // The next cue starts this fade again. If it doesn't, the fade is removed. What has begun goes on while the
            // cue waits.
            if (fade.isWaiting) fade.Finish();
            fade.RemoveWhenDone();
        } else {
            // A value that is covered by another source goes at once.
            const bool isCovered = fade.IsCovered();
            const bool isLost = !isCovered && fade.IsLostAmongMany(fadeMs);
            // Its effects may show through the value above, so the lamp leads on from there.
            fade.attribute->hasSetOut |= isLost;
            fade.Release(isCovered || isLost ? 0 : fadeMs, 0, source, false);
        }
    }
    if (filter.fixtures != nullptr) return;
    run.releaseFade.Begin(handle, fadeMs).RemoveWhenDone();
    run.followTimer.Drop();
    while (!run.activeCues.empty()) RemoveActiveCue(run.activeCues.back());
    run.isReleased = true;
    run.playedCues.clear();
    run.waiting.Clear();
    state_->isHalted = false;
}

/// Sets the cue on which a released list stands. Returns the end of the message about it.
QString CueListClass::LeavePosition(bool reset) {
    const auto at = [this] {
        const CueClass* const cue = GetCurrentItem();
        return cue == nullptr ? QString() : " at " + Describe(*cue);
    };
    CueClass* const next = FindCue(std::exchange(run.nextItem, {}));
    if (reset && resetOnRelease) {
        SetCurrentIndex(0);
        return at() + " (reset to start)";
    }
    if (next == nullptr) return at();
    const QString text = at() + " overriding to " + Describe(*next);
    SetCurrentIndex(next->position);
    return text;
}

// --- The position ---

void CueListClass::SetCurrentIndex(int index) {
    if (index < 0 || index >= GetItemCount()) return;
    run.currentIndex = index;
    run.positionTime = TakeStartTime();
}

int CueListClass::GetIndexAt(int steps) const {
    // The current cue is already the one before a deleted one, or the one behind it.
    const bool isOneOfThem = run.isCueGone && !run.isReleased && (steps > 0) == run.isBehindGone;
    return run.currentIndex + steps - (isOneOfThem ? (steps > 0) - (steps < 0) : 0);
}

CueClass* CueListClass::PeekNextItem() const {
    if (CueClass* const next = FindCue(run.nextItem)) return next;
    if (const CueClass* const current = GetCurrentItem()) {
        CueClass* const target = FindCue(current->loopTarget);
        if (current->loopCount > 0 && current->loopCounter != 1 && target != nullptr) return target;
    }
    return GetItem(run.currentIndex + 1);
}

bool CueListClass::Advance(bool runs, int followTime) {
    if (!runs) return StartFollow(GetCurrentItem(), followTime);
    if (!IsChase()) run.followTimer.Drop();
    if (GetCurrentItem() == nullptr) SetCurrentIndex(GetItemCount() - 1);
    CueClass* const current = GetCurrentItem();
    if (current == nullptr) return false;
    if (CueClass* const target = TakeJump(*current)) {
        SetCurrentIndex(target->position);
        return target->Run() && StartFollow(target, followTime);
    }
    if (run.currentIndex >= GetItemCount() - 1) return false;
    SetCurrentIndex(run.currentIndex + 1);
    CueClass* const next = GetCurrentItem();
    if (next == nullptr) return false;
    if (run.isCueGone) {
        next->Run();  // which also takes out what the deleted cue left on stage
    } else {
        next->StartOnTop();
    }
    return StartFollow(next, followTime);
}

/// The cue that runs in place of the following one: the one chosen as next, or the first of a loop that isn't over.
/// Null when there is neither. Counts the loop's rounds.
CueClass* CueListClass::TakeJump(CueClass& from) {
    if (CueClass* const next = FindCue(run.nextItem)) {
        run.nextItem = {};
        return next;
    }
    if (from.loopCount < 1) return nullptr;
    int& counter = from.loopCounter;
    if (counter == 1) {
        counter = 0;
        return nullptr;
    }
    counter = counter == 0 ? from.loopCount : counter - 1;
    return FindCue(from.loopTarget);
}

/// Starts the timer that runs the next cue. False when the next cue waits for Go.
bool CueListClass::StartFollow(const CueClass* cue, int time) {
    constexpr int atOnce = 0;
    constexpr int afterCue = -2;
    constexpr int immediately = -3;
    constexpr int restMs = 50;
    // An action of the cue may have released the list, or taken it to another cue.
    if (cue == nullptr || cue != GetCurrentItem() || run.isReleased) return false;
    int follow = IsChase() ? GetChaseStepMs() : cue->followTime;
    if (follow == -1) return false;
    if (time != CueTime::Own) {
        follow = std::max(time, 0);
    } else if (follow == afterCue) {
        follow = Saturate(double(cue->totalTime) + restMs);
    } else if (follow == immediately) {
        follow = atOnce;
    }
    if (follow < 0) return false;
    if (!IsChase()) follow = ScaleTime(follow);
    if (follow == atOnce) follow = 3 * loopPeriodMs - 1;
    run.followTimer.Begin(handle, follow);
    return true;
}

void CueListClass::ResetLoopCounters() {
    for (int position = 0; position < GetItemCount(); ++position) {
        if (CueClass* const cue = GetItem(position)) cue->loopCounter = 0;
    }
}

// --- Chases ---

void CueListClass::ChooseNextOfChase() {
    if (!IsChase() || GetItemCount() == 0) return;
    const int last = GetItemCount() - 1;
    const int present = run.currentIndex;
    int next = 0;
    if ((chaseFlags & ChaseReverse) != 0) {
        next = present > 0 ? present - 1 : last;
    } else if ((chaseFlags & ChaseForward) != 0) {
        next = present < last ? present + 1 : 0;
    } else if ((chaseFlags & ChaseBounce) != 0) {
        if (present >= last) run.isBouncingBack = true;
        if (present <= 0) run.isBouncingBack = false;
        next = std::clamp(run.isBouncingBack ? present - 1 : present + 1, 0, last);
    } else if ((chaseFlags & ChaseRandom) != 0) {
        next = TakeRandomPosition();
    }
    run.nextItem = GetItemHandle(next);
}

/// Plays every cue once before the order is shuffled again, and none twice in a row.
int CueListClass::TakeRandomPosition() {
    constexpr int mostMisses = 50;
    std::vector<int>& order = run.randomOrder;
    if (std::ssize(order) != GetItemCount() || run.randomPosition >= order.size()) {
        order.resize(static_cast<std::size_t>(GetItemCount()));
        std::iota(order.begin(), order.end(), 0);
        std::ranges::shuffle(order, *QRandomGenerator::global());
        for (int miss = 0; miss < mostMisses && order.size() > 1 && order.front() == run.currentIndex; ++miss) {
            engineLog.Write("Randomize Playlist Miss", LogCode::Software);
            std::ranges::shuffle(order, *QRandomGenerator::global());
        }
        run.randomPosition = 0;
    }
    return order[run.randomPosition++];
}

// --- Cues that run ---

CueClass* CueListClass::FindCue(Handle cue) const {
    CueClass* const found = PtrMapClass::Find(cuePool, cue);
    return found != nullptr && found->parentHandle == handle && GetItem(found->position) == found ? found : nullptr;
}

CueClass* CueListClass::FindActiveCue(Handle cue) const {
    return std::ranges::find(run.activeCues, cue) == run.activeCues.end() ? nullptr : PtrMapClass::Find(cuePool, cue);
}

void CueListClass::StartRunning(const CueClass& cue) {
    if (midiShowControl) sendShowControl(ShowControl::Go, cue.number, name);
    if (run.isCueGone) run.nextItem = {};  // the cue that was to come in place of the deleted one
    run.isReleased = run.isCueGone = false;
    run.runTime = TakeStartTime();
    run.startedBy = outgoingGate.obeyed();
    state_->isHalted = false;
    if (std::ranges::find(run.activeCues, cue.handle) == run.activeCues.end()) run.activeCues.push_back(cue.handle);
}

std::optional<StartTime> CueListClass::FindTurn(Handle cue) const {
    if (run.playedCues.empty()) return {};
    // The first one took up all that tracked into it.
    const auto played = std::ranges::find(run.playedCues, cue, &CueListRun::Played::cue);
    return played == run.playedCues.end() ? run.playedCues.front().start : played->start;
}

void CueListClass::RemoveActiveCue(Handle cue) {
    if (std::erase(run.activeCues, cue) == 0) return;
    CueClass* const ended = PtrMapClass::Find(cuePool, cue);
    if (ended != nullptr && ended->run.timingFade) ended->run.timingFade->Finish();
}

// --- Masters ---

void CueListClass::FadeMaster(Handle source, int level, int fadeMs) {
    state_->master = &run.master.Get(fullLevel);
    state_->master->Start({.item = source, .endValue = level, .fadeMs = fadeMs, .keepsWhileRunning = true});
    EvaluateWhileFading(fadeMs);
}

void CueListClass::SetOverride(Handle source, int level, int fadeMs) {
    FadeClass& fade = run.overridingMaster.Get(0);
    if (fadeMs > 0) fade.RestAt(run.master ? run.master->GetValue() : fullLevel);
    fade.Start({.item = source, .endValue = level, .fadeMs = fadeMs});
    state_->overridingMaster = &fade;
    state_->isMasterOverridden = true;
    EvaluateWhileFading(fadeMs);
}

void CueListClass::ClearOverride() {
    state_->isMasterOverridden = false;
    RequestFullPasses(2);
}

// --- What happens by itself ---

void CueListClass::Tick() {
    state_->priority = static_cast<std::int8_t>(priority);
    state_->isHtp = htp;
    if (run.followTimer && run.followTimer->IsComplete()) {
        // If another console started this cue, it runs the next one by itself and must not be told of it.
        outgoingGate.Pass([this] {
            const EngineTime due = EndOf(*run.followTimer.get());
            run.followTimer.Drop();
            outgoingGate.Obey(run.startedBy, [this, due] {
                if (Advance(true) && IsChase()) KeepBeat(*this, due);
            });
        });
    }
    state_->currentCue = GetItemHandle(run.currentIndex);
    UpdateStatus();
}

void CueListClass::UpdateStatus() {
    using enum CueListStatus::State;
    const CueClass* const current = GetCurrentItem();
    const CueClass* const next = PeekNextItem();
    CueListStatus status;
    if (current != nullptr) {
        status.remainingSeconds = SecondsLeft(current->run.timingFade);
        status.currentCue = current->handle;
    }
    const bool isSame = status.currentCue == run.status.currentCue;
    status.previousCue = isSame ? run.status.previousCue : run.status.currentCue;
    if (next != nullptr) status.nextCue = next->handle;
    if (!run.isReleased) status.state = run.activeCues.empty() ? Stopped : IsHalted() ? Halted : Running;
    run.status = status;
}

// --- Lists that follow others ---

void CueListClass::LeadOthers(const CueClass& cue) const {
    const auto leadership = static_cast<CueListSync>(cueListSyncHandle);
    if (leadership != CueListSync::LeadsHere && leadership != CueListSync::LeadsEverywhere) return;
    cueListPool->ForEach([&](CueListClass& list) {
        if (Handle(static_cast<std::uint32_t>(list.cueListSyncHandle)) == handle) list.FollowTo(cue.number);
    });
    if (leadership == CueListSync::LeadsEverywhere && networkThread != nullptr) {
        networkThread->BroadcastCueSync({cue.number, name});
    }
}

void CueListClass::FollowTo(int cueNumber) {
    if (CueClass* const cue = FindItemByNumber(cueNumber)) cue->Goto();
}

void MapCueListClass::FollowRemoteList(int cueNumber, const QString& listName) {
    ForEach([&](CueListClass& list) {
        const QString& leader = list.remoteMasterCueListName;
        const bool isLed = leader.isEmpty() || leader.compare(listName, Qt::CaseInsensitive) == 0;
        if (list.cueListSyncHandle != static_cast<std::int32_t>(CueListSync::FollowsRemote) || !isLed) return;
        const CueClass* const cue = list.FindItemByNumber(cueNumber);
        if (cue != nullptr && !list.HasJustGoneTo(*cue)) list.FollowTo(cueNumber);
    });
}

// --- The operator and others hear of it ---

void CueListClass::PostAboutCue(const QString& prefix, MessageColour colour) const {
    const CueClass* const cue = GetCurrentItem();
    if (cue == nullptr || consoleMessageLog == nullptr) return;
    consoleMessageLog->PostCueMessage(prefix, {cue->number, cue->label, name}, colour);
}

void CueListClass::SendShowControl(ShowControl command) const {
    if (const CueClass* const cue = GetCurrentItem()) SendShowControl(command, cue->number);
}

void CueListClass::SendShowControl(ShowControl command, int cueNumber) const {
    if (midiShowControl) sendShowControl(command, cueNumber, name);
}
