#include <algorithm>

#include "core/Level.h"
#include "playback/CueListClass.h"
#include "playback/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/keys/KeyHandlers.h"
#include "programming/keys/SurfaceKeys.h"
#include "triggers/TriggerInputs.h"
#include "values/ValuesTick.h"

// The faders, buttons and contacts of the surface that play the show.

namespace {
constexpr int faderFadeMs = 200;  ///< smooths the steps of a fader

std::int32_t GetKeyValue(const SurfaceKey& key) { return key.session.GetProgrammer().commandLine.valueX; }

int GetFaderLevel(const SurfaceKey& fader) {
    constexpr int top = 255;
    return std::clamp(GetKeyValue(fader), 0, top) * fullLevel / top;
}
}  // namespace

Key BumpFixedLook(const SurfaceKey& button) {
    const Handle handle(channelLookPage.value() + (static_cast<std::uint32_t>(GetKeyValue(button)) >> 8 & 0xFF));
    LookPageClass* const page = handle <= lastSceneLookPage ? PtrMapClass::Find(lookPagePool, handle) : nullptr;
    if (page != nullptr) page->BumpLookByNumber(button.element * 1000, button.isPress());
    return Key::None;
}

Key MovePlaybackFader(const SurfaceKey& fader) {
    constexpr std::uint32_t sourceBeforeFirstFader = 0x09000014;
    if (cueListPool == nullptr) return Key::None;
    if (CueListClass* const list = cueListPool->GetListInGroup(fader.session.playbackGroup, fader.element - 1)) {
        const Handle source(sourceBeforeFirstFader + static_cast<std::uint32_t>(fader.element));
        list->FadeMaster(source, GetFaderLevel(fader), faderFadeMs);
    }
    return Key::None;
}

Key MoveGrandMaster(const SurfaceKey& fader) {
    if (fader.element == 1 || fader.element == 2) FadeGrandMaster(fader.element - 1, GetFaderLevel(fader), faderFadeMs);
    return Key::None;
}

Key SetTriggerInput(const SurfaceKey& contact) {
    if (contact.element == 1) triggerInputs.SetInput(TriggerInputs::A, contact.isPress());
    if (contact.element == 2) triggerInputs.SetInput(TriggerInputs::B, contact.isPress());
    return Key::None;
}

Key StepCueListGroupPage(const KeyPress& press) {
    const int count = cueListPool == nullptr ? 0 : cueListPool->CountGroups();
    if (!press.isPress || count < 1) return Key::None;
    int& group = press.session.playbackGroup;
    group = (count + group + (press.key == Key::NextListGroup ? 1 : -1)) % count;
    cueListPool->ForEach([](CueListClass& list) { NextSequenceNumber(list.changeStamp); });
    return Key::None;
}
