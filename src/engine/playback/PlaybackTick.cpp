/*
 * Carries out the steps that cue lists and looks take in a tick, and prepares cue data between
 * ticks. Other code fills the queues of cues to move, timed bumps and pending macros; the steps
 * here empty them. Since macros can close the show, pools are checked again after such calls.
 */
#include "playback/PlaybackTick.h"

#include "core/EngineState.h"
#include "outputs/CueSync.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookClass.h"

void FollowLookInputs() {
    if (lookPool != nullptr && outputDevices != nullptr) lookPool->FollowInputs();
}

void RunCueLists() {
    if (cueListPool == nullptr) return;
    outgoingGate.Obey(CueLink::CueSync, [] {
        for (const CueSync& sync : receivedCueSyncs.Take()) {
            if (cueListPool != nullptr) cueListPool->FollowRemoteList(sync.cueNumber, sync.listName);
        }
    });
    if (cueListPool == nullptr) return;  // a macro closed the show
    // A cue's macro may change the order.
    for (std::size_t i = 0; i < cueListPool->orderedLists.size(); ++i) {
        if (CueListClass* const list = cueListPool->GetListByIndex(static_cast<int>(i))) list->Tick();
    }
}

void MoveInBlack() {
    // Each cue is taken off before it moves, so cues that are added meanwhile are handled in the
    // same call.
    while (!cuesToMoveInBlack.empty()) {
        const Handle next = cuesToMoveInBlack.back();
        cuesToMoveInBlack.pop_back();
        if (CueClass* const cue = PtrMapClass::Find(cuePool, next)) cue->MoveInBlack(false);
    }
}

void RunLooks() {
    if (lookPool == nullptr) return;
    // The whole queue is taken out first: bumps added during the loop wait for the next call and
    // can't disturb it.
    for (const Handle handle : std::exchange(lookPool->timedBumps, {})) {
        if (LookClass* const look = PtrMapClass::Find(lookPool, handle)) look->CheckTimedBump();
    }
    if (lookPool == nullptr) return;  // a macro closed the show
    for (const auto& [look, macro] : std::exchange(lookPool->pendingMacros, {})) runStoredMacro(macro, look);
}

void BuildStateDataInBackground() {
    if (cueListPool == nullptr) return;
    for (const Handle handle : cueListPool->orderedLists) {
        // Looked at before each list; the next call starts again from the first.
        if (tickWaitingForShowLock) break;
        if (CueListClass* const list = cueListPool->Find(handle)) list->BuildStateDataInBackground();
    }
}
