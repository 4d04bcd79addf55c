#include "programming/SessionFollowsShow.h"

#include "playback/cues/CueListClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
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
    // What is being typed would be about another show; on a locked console it is the code that unlocks it.
    if (!session->isLocked) {
        session->live.commandLine.Clear();
        session->blind.commandLine.Clear();
    }
    session->softKeys.Restart();
}
