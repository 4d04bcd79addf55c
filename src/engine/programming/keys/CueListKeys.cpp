#include "programming/keys/CueListKeys.h"

#include <algorithm>

#include "playback/CueListClass.h"
#include "programming/SessionClass.h"

namespace {
/// The cue list that the operator works with; else the first one.
constexpr int currentList = -1;

CueListClass* FindList(const SessionClass& session, int index) {
    CueListClass* const current =
        index == currentList ? PtrMapClass::Find(cueListPool, session.currentCueList) : nullptr;
    return current != nullptr ? current : cueListPool->GetListByIndex(std::max(index, 0));
}

void Go(const SessionClass& session, CueListClass& list) {
    session.isShiftHeld ? list.AssertCurrentCue(CueTime::Assert, CueTime::Assert) : list.Go(&session.state);
}
void HaltOrBack(const SessionClass& session, CueListClass& list) {
    if (session.isShiftHeld) {
        list.Step(-1, CueTime::Own, CueTime::Own);
    } else {
        list.HaltOrBack();
    }
}
void Release(const SessionClass& session, CueListClass& list) {
    if (session.isShiftHeld) {
        cueListPool->ForEach([](CueListClass& other) { other.Release(CueTime::Release, true); });
    } else {
        list.Release(CueTime::Release, true);
    }
}
void ReleaseAll(const SessionClass&, CueListClass&) {
    cueListPool->ForEach([](CueListClass& list) { list.Release(CueTime::Release, true); });
}

/// A released list only moves to another cue; one that plays goes there.
void StepTo(CueListClass& list, int index, const char* whileReleased, const char* whilePlaying) {
    list.ResetLoopCounters();
    const int wanted = std::clamp(index, 0, std::max(list.GetItemCount() - 1, 0));
    if (!list.run.isReleased) {
        list.Step(index - list.GetCurrentIndex());
        list.PostAboutCue(whilePlaying, MessageColour::Plain);
    } else if (wanted != list.GetCurrentIndex()) {
        list.SetCurrentIndex(wanted);
        list.PostAboutCue(whileReleased, MessageColour::Plain);
    }
}
void StepToFirst(const SessionClass&, CueListClass& list) { StepTo(list, 0, "Step to First Cue ", "Goto First Cue "); }
void StepToLast(const SessionClass&, CueListClass& list) {
    StepTo(list, list.GetItemCount() - 1, "Step to Last Cue ", "Goto Last Cue ");
}
void StepBack(const SessionClass& session, CueListClass& list) {
    if (session.isShiftHeld) return StepToFirst(session, list);
    StepTo(list, list.GetCurrentIndex() - 1, "Step Back to Cue ", "Back Goto Cue ");
}
void StepForward(const SessionClass& session, CueListClass& list) {
    if (session.isShiftHeld) return StepToLast(session, list);
    StepTo(list, list.GetCurrentIndex() + 1, "Step Fwd to Cue ", "Fwd Goto Cue ");
}

enum When { Down = 1, Up = 2, Both = 3 };

constexpr struct {
    std::uint32_t key;
    int list;
    void (*act)(const SessionClass& session, CueListClass& list);
    When when = Down;
} keys[] = {
    {0x1412002C, 0, HaltOrBack},
    {0x1412002D, 0, Go},
    {0x1412002F, 1, HaltOrBack},
    {0x14120030, 1, Go},
    {0x14300017, 0, Release, Both},
    {0x14300018, 1, Release},
    {0x14120015, currentList, Release, Up},
    {0x143000CD, currentList, ReleaseAll, Up},
    {0x14120017, currentList, StepBack},
    {0x14300019, 0, StepBack},
    {0x1430001A, 1, StepBack},
    {0x1430009A, currentList, StepToFirst},
    {0x14120018, currentList, StepForward},
    {0x1430001B, 0, StepForward},
    {0x1430001C, 1, StepForward},
    {0x1430009B, currentList, StepToLast},
};
}  // namespace

void HandleCueListKey(SessionClass& session, Key key, KeyEvent event) {
    const auto* const row = std::ranges::find(keys, ValueOf(key), [](const auto& entry) { return entry.key; });
    const When when = event == KeyEvent::Press ? Down : Up;
    if (row == std::end(keys) || (row->when & when) == 0 || cueListPool == nullptr) return;
    if (CueListClass* const list = FindList(session, row->list)) row->act(session, *list);
}
