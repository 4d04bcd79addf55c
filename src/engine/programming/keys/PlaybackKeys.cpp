/*
 * Carries the playback controls of the surface straight to what they play: looks, cue list
 * masters, the grand master and the trigger inputs. StepCueListGroupPage changes
 * session.playbackGroup, and that group decides which cue list a playback fader moves.
 */
#include "playback/cues/CueListClass.h"
#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"
#include "programming/keys/SurfaceKeys.h"
#include "programming/panel/FixedPages.h"
#include "programming/panel/USBDriverClass.h"
#include "triggers/TriggerInputs.h"
#include "values/ValuesTick.h"

// The faders, buttons and contacts of the surface that play the show.

Key BumpFixedLook(const SurfaceKey& button) {
    LookPageClass* const page = PtrMapClass::Find(lookPagePool, FixedLookPageAt(button.GetPagePlace()));
    if (page != nullptr) page->BumpLookByNumber(button.element * 1000, button.isPress());
    return Key::None;
}

Key MovePlaybackFader(const SurfaceKey& fader) {
    if (cueListPool == nullptr) return Key::None;
    // With this setting the playback faders are page faders, and the cue lists are left alone.
    if (showSettings->console.playbacksAsLookmasters) return MovePageFader(fader);
    if (CueListClass* const list = cueListPool->GetListInGroup(fader.session.playbackGroup, fader.element - 1)) {
        list->FadeMaster(SourceOfPlayback(fader.element), LevelOfFader(fader.value), faderFadeMs);
    }
    return Key::None;
}

Key MoveGrandMaster(const SurfaceKey& fader) {
    // Elements 1 and 2 stand for masters 0 and 1; others are ignored.
    if (fader.element == 1 || fader.element == 2)
        FadeGrandMaster(fader.element - 1, LevelOfFader(fader.value), faderFadeMs);
    return Key::None;
}

Key SetTriggerInput(const SurfaceKey& contact) {
    if (contact.element == 1) triggerInputs.SetInput(TriggerInputs::A, contact.isPress());
    if (contact.element == 2) triggerInputs.SetInput(TriggerInputs::B, contact.isPress());
    return Key::None;
}

KeyStroke StepCueListGroupPage(const KeyPress& press) {
    const int count = cueListPool == nullptr ? 0 : cueListPool->CountGroups();
    // Without a group the modulo below would divide by zero.
    if (!press.isPress || count < 1) return Key::None;
    int& group = press.session.playbackGroup;
    // Adding count first keeps the sum from going negative. With 4 groups, a step back from 0
    // gives (4 + 0 - 1) % 4 = 3, and a step on from 3 gives 8 % 4 = 0.
    group = (count + group + (press.key == Key::NextListGroup ? 1 : -1)) % count;
    // Each list gets a new stamp although none was edited, since the playbacks now stand for other
    // lists.
    cueListPool->ForEach([](CueListClass& list) { NextSequenceNumber(list.changeStamp); });
    return Key::None;
}
