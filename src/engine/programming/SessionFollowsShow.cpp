#include "programming/SessionFollowsShow.h"

#include "playback/CueListClass.h"
#include "programming/EngineSocketClass.h"
#include "triggers/TimeEventClass.h"
#include "triggers/VariableClass.h"

namespace {
Handle FirstOf(const std::vector<Handle>& handles) { return handles.empty() ? Handle() : handles.front(); }
}  // namespace

void SessionFollowsShow::PrepareShow() {
    SessionClass* const session = ConsoleSession();
    if (session == nullptr) return;
    session->currentCueList = FirstOf(cueListPool->orderedLists);
    session->currentVariablePage = FirstOf(variablePagePool->orderedPages);
    session->currentTimeEventPage = FirstOf(timeEventPagePool->orderedPages);
    session->selectedCue = session->editedLook = session->currentVariable = session->currentTimeEvent = {};
    session->state.live.pickedItem = session->state.blind.pickedItem = {};
    session->playbackGroup = 0;
    for (ProgrammerBlock* const programmer : {&session->live, &session->blind}) {
        programmer->loadedCue = {};
        programmer->isItemLoaded = false;
        // An answer that is still to come would be about another show.
        if (!session->isLocked) programmer->commandLine.Clear();
    }
    if (session->IsEditingLook()) session->SwitchMode(liveBuffer);
    session->CreateSoftKeys();
}
