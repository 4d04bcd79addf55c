/*
 * Looks up looks, cue lists, soft-key labels and session state for the code that builds lamp
 * images. FindLookAt returns null for a missing page and IsPlaying takes null as not playing, so
 * callers can chain the two without a check between them.
 */
#include "surfaces/panel/LampSources.h"

#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/panel/USBDriverClass.h"

const LookClass* FindLookAt(Handle page, int index) {
    const LookPageClass* const found = PtrMapClass::Find(lookPagePool, page);
    // The numbers asked for go in steps of 1000: index 0 asks for 1000, index 4 for 5000.
    return found == nullptr ? nullptr : found->FindItemByNumber((index + 1) * 1000);
}

bool IsPlaying(const LookClass* look) { return look != nullptr && (look->IsBumped() || look->GetLevel() > 0); }

Lamp GetPageButtonLamp(int index) {
    // Without a look pool the lamp stays dark even if there is a driver.
    return panelDriver == nullptr || lookPool == nullptr ? Lamp::Off : panelDriver->GetPageButtonState(index);
}

const CueListClass* FindCueListAt(int index) {
    return cueListPool == nullptr ? nullptr : cueListPool->GetListByIndex(index);
}

bool IsLiveOrBlind(const SessionClass& session) {
    return session.state.currentBuffer == liveBuffer || session.state.currentBuffer == blindBuffer;
}

bool IsSelected(const SessionClass& session, const CueListClass& list) {
    return IsLiveOrBlind(session) && session.GetCueList() == &list;
}

Lamp GetSoftKeyLamp(const SessionClass& session, SoftKeysClass::Row row, int key) {
    return OnIf(!session.softKeys.GetKeyLabel(row, key).isEmpty());
}

Lamp GetToolLamp(const SessionClass& session) {
    const bool isHighlighting = session.state.highlightMode != SessionState::HighlightMode::Off;
    return OnIf(session.isFanning || isHighlighting || session.state.isLearningTimecode, Lamp::FastBlink);
}
