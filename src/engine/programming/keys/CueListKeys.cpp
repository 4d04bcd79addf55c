/*
 * Plays cue lists from keys and from surface buttons. PlayCueList finds a key in a table that
 * gives the list, the action and whether it acts at the press or when the key comes up; the
 * surface handlers find their list by the button's element. Both use actions that take a session
 * and a list, and several of these first make the list the one the session works with. The panel
 * driver's isReleaseDone links the two ways: a list button pressed with a Release key held
 * releases its own list, and the held key then does nothing more.
 */
#include <algorithm>

#include "playback/cues/CueListClass.h"
#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"
#include "programming/keys/SurfaceKeys.h"
#include "programming/panel/USBDriverClass.h"

namespace {
/// The cue list that the operator works with; else the first one.
constexpr int currentList = -1;

// The answer can be null, as when there is no pool yet, so callers have to check it.
CueListClass* FindList(const SessionClass& session, int index) {
    if (cueListPool == nullptr) return nullptr;
    return index == currentList ? session.GetCueList() : cueListPool->GetListByIndex(index);
}

// With Shift the current cue is asserted in place of starting the next move.
void Go(SessionClass& session, CueListClass& list) {
    session.WorkWith(list);
    session.isShiftHeld ? list.AssertCurrentCue(CueTime::Assert, CueTime::Assert) : list.Go(&session.state);
}
void HaltOrBack(SessionClass& session, CueListClass& list) {
    session.WorkWith(list);
    if (session.isShiftHeld) {
        // GetIndexAt gives a place in the list, but Step wants a distance: from index 4 back to 3
        // it gets -1.
        list.Step(list.GetIndexAt(-1) - list.GetCurrentIndex(), CueTime::Own, CueTime::Own);
    } else {
        list.HaltOrBack();
    }
}
void Release(SessionClass& session, CueListClass& list) {
    // With Shift all lists are released, whichever list the key belongs to.
    if (session.isShiftHeld) {
        cueListPool->ForEach([](CueListClass& other) { other.Release(CueTime::Release, true); });
    } else {
        list.Release(CueTime::Release, true);
    }
}
// The parameters aren't used; they are there so that the function fits the key table. PlayCueList
// still has to find a list before it calls this.
void ReleaseAll(SessionClass&, CueListClass&) {
    cueListPool->ForEach([](CueListClass& list) { list.Release(CueTime::Release, true); });
}

/// A released list only moves to another cue; one that plays goes there.
void StepTo(SessionClass& session, CueListClass& list, int index, const char* whileReleased, const char* whilePlaying) {
    session.WorkWith(list);
    list.ResetLoopCounters();
    // The inner max keeps the upper bound at 0 for an empty list, since clamp must not get a bound
    // below the lower one. In a released list of five, stepping to index 5 gives 4, so at the last
    // cue nothing moves and nothing is posted.
    const int wanted = std::clamp(index, 0, std::max(list.GetItemCount() - 1, 0));
    if (!list.run.isReleased) {
        list.Step(index - list.GetCurrentIndex());
        list.PostAboutCue(whilePlaying, MessageColour::Plain);
    } else if (wanted != list.GetCurrentIndex()) {
        list.SetCurrentIndex(wanted);
        list.PostAboutCue(whileReleased, MessageColour::Plain);
    }
}
void StepToFirst(SessionClass& session, CueListClass& list) {
    StepTo(session, list, 0, "Step to First Cue ", "Goto First Cue ");
}
void StepToLast(SessionClass& session, CueListClass& list) {
    StepTo(session, list, list.GetItemCount() - 1, "Step to Last Cue ", "Goto Last Cue ");
}
void StepBack(SessionClass& session, CueListClass& list) {
    // With Shift the step goes all the way to the first cue, as StepForward goes to the last.
    if (session.isShiftHeld) return StepToFirst(session, list);
    StepTo(session, list, list.GetIndexAt(-1), "Step Back to Cue ", "Back Goto Cue ");
}
void StepForward(SessionClass& session, CueListClass& list) {
    if (session.isShiftHeld) return StepToLast(session, list);
    StepTo(session, list, list.GetIndexAt(1), "Step Fwd to Cue ", "Fwd Goto Cue ");
}

// These are bits, so that Both (3) matches Down (1) as well as Up (2) when tested with &.
enum When { Down = 1, Up = 2, Both = 3 };

// A row without a fourth value acts at the press. Release and ReleaseAll act when the key comes
// up, which leaves time to press a list button while one of them is held. The list is an index
// from 0, or currentList.
constexpr struct {
    Key key;
    int list;
    void (*act)(SessionClass& session, CueListClass& list);
    When when = Down;
} keys[] = {
    {Key::HaltBackA, 0, HaltOrBack},
    {Key::GoA, 0, Go},
    {Key::HaltBackB, 1, HaltOrBack},
    {Key::GoB, 1, Go},
    {Key::ReleaseA, 0, Release, Both},
    {Key::ReleaseB, 1, Release},
    {Key::Release, currentList, Release, Up},
    {Key::ReleaseAll, currentList, ReleaseAll, Up},
    {Key::StepBack, currentList, StepBack},
    {Key::StepBackA, 0, StepBack},
    {Key::StepBackB, 1, StepBack},
    {Key::FirstCue, currentList, StepToFirst},
    {Key::StepForward, currentList, StepForward},
    {Key::StepForwardA, 0, StepForward},
    {Key::StepForwardB, 1, StepForward},
    {Key::LastCue, currentList, StepToLast},
};

bool IsReleaseKey(Key key) { return key == Key::Release || key == Key::ReleaseAll; }

/// The list becomes the one that the operator works with, also for what he has half typed, and the screen hears of it.
void Choose(const SurfaceKey& button, Key key, const CueListClass& list) {
    if (button.isPress()) {
        button.session.WorkWith(list);
        CmdLineClass& line = button.session.GetProgrammer().commandLine;
        // A line that was carried out already, or is empty, keeps its list; only unfinished input
        // moves to the new one.
        if (!line.IsEmptyOrExecuted()) line.lines().front().cueList = list.handle;
    }
    // The list is chosen at the press alone, but both events are queued. The handle's value
    // follows right behind its key, so the two have to stay together in this order.
    button.session.QueueKey(key, button.event);
    button.session.QueueKey(list.handle.value());
}

/// With a Release key held the list is released.
void ChooseOrRelease(const SurfaceKey& button, CueListClass& list) {
    constexpr Key firstChoice{0x14150000};
    if (std::ranges::none_of(button.session.heldKeys, IsReleaseKey)) {
        // Elements count from 1 here: element 1 gives firstChoice itself, element 3 the key two
        // further on.
        Choose(button, firstChoice + (button.element - 1), list);
    } else if (button.isPress()) {
        // Tells PlayCueList that the held Release key has done its work, so that its coming up
        // doesn't release the current list too.
        panelDriver->isReleaseDone = true;
        list.Release(CueTime::Release, true);
    }
}

/// The element 0 is the session's list.
CueListClass* FindList(const SurfaceKey& button) { return FindList(button.session, button.element - 1); }

// Acts at the press and ignores a button whose list doesn't exist. The answer is Key::None in
// either case.
Key ActOnPress(const SurfaceKey& button, void (*act)(SessionClass& session, CueListClass& list)) {
    CueListClass* const list = FindList(button);
    if (list != nullptr && button.isPress()) act(button.session, *list);
    return Key::None;
}
}  // namespace

KeyStroke PlayCueList(const KeyPress& press) {
    const auto* const row = std::ranges::find(keys, press.key, [](const auto& entry) { return entry.key; });
    const When when = press.isPress ? Down : Up;
    // The flag is read and cleared in one step, so it holds back a single event of a Release key.
    // The key is tested first, so that other keys leave the flag alone.
    if (IsReleaseKey(press.key) && panelDriver != nullptr && std::exchange(panelDriver->isReleaseDone, false))
        return Key::None;
    // An unknown key, or an event that the row doesn't ask for, does nothing.
    if (row == std::end(keys) || (row->when & when) == 0) return Key::None;
    if (CueListClass* const list = FindList(press.session, row->list)) row->act(press.session, *list);
    return Key::None;
}

Key CollectListKey(const SurfaceKey& button) {
    if (const CueListClass* const list = FindList(button)) {
        Choose(button, button.element == 1 ? Key::ChooseListA : Key::ChooseListB, *list);
    }
    return Key::None;
}

// Element 0, the session's list, has no Go here; the other elements start their own list.
Key PressListGo(const SurfaceKey& button) { return button.element == 0 ? Key::None : ActOnPress(button, Go); }
Key PressListBack(const SurfaceKey& button) {
    // Unlike the action of the same name above, this one takes no notice of Shift.
    return ActOnPress(button, [](SessionClass& session, CueListClass& list) {
        session.WorkWith(list);
        list.HaltOrBack();
    });
}
Key PressListStepForward(const SurfaceKey& button) { return ActOnPress(button, StepForward); }
Key PressListStepBack(const SurfaceKey& button) { return ActOnPress(button, StepBack); }

Key PressListRelease(const SurfaceKey& button) {
    SessionClass& session = button.session;
    // Without a modifier the button releases its own list. For element 0, or with a modifier held,
    // the session's list is meant, and with Shift Release goes on to all lists.
    if (button.element != 0 && !session.isShiftHeld && !session.isSecondModifierHeld)
        return ActOnPress(button, Release);
    if (CueListClass* const list = FindList(session, currentList)) Release(session, *list);
    return Key::None;
}

// Flash and Choose need both the press and the release of the button; the other two rows act at
// the press alone.
void PlayListByButton(const SurfaceKey& button, PlaybackRow row, CueListClass& list) {
    switch (row) {
        case PlaybackRow::Flash:
            // The list is held at full while the button is down. The button's element goes into
            // the source of the override, and letting go clears it.
            button.isPress() ? list.SetOverride(SourceOfPlayback(button.element), fullLevel, 0) : list.ClearOverride();
            break;
        case PlaybackRow::Choose:
            ChooseOrRelease(button, list);
            break;
        case PlaybackRow::HaltOrBack:
            if (button.isPress()) HaltOrBack(button.session, list);
            break;
        case PlaybackRow::Go:
            if (button.isPress()) Go(button.session, list);
            break;
    }
}
