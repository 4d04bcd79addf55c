#include "programming/BlindEdit.h"

#include "effects/EffectOperations.h"
#include "playback/CueListClass.h"
#include "playback/LookPageClass.h"
#include "programming/SessionClass.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"

void LeaveStage(SessionClass& session, Handle item) {
    const std::vector<FixtureClass*> selected = GetSelectedFixtures(session.state.GetOutputBuffer());
    DiscardBuffer(session.state.handle);
    DropHeldBackEffects();
    const bool isSelectionFinished = session.GetProgrammer().isSelectionFinished;
    session.state.blindItem = item;
    session.SwitchMode(item.kind() == HandleKind::Look ? blindBuffer2 : blindBuffer);
    session.GetProgrammer().isSelectionFinished = isSelectionFinished;
    for (FixtureClass* fixture : selected) fixture->Select(session.state.GetOutputBuffer());
}

void EditBlind(SessionClass& session, RunItemWithAttributesClass& item) {
    LeaveStage(session, item.handle);
    const Handle buffer = session.state.GetOutputBuffer();
    if (item.handle.kind() == HandleKind::Cue) {
        static_cast<CueClass&>(item).LoadIntoProgrammer(buffer, {.isLookedAt = true, .withTracked = true});
    } else {
        static_cast<LookClass&>(item).LoadIntoProgrammer(buffer, {});
        session.editedLook = item.handle;
        session.lookEditPage = item.parentHandle;
    }
    HoldBackEffectsOf(item, session.state);
    session.PickItem(item.handle, true);
    session.blind.isItemLoaded = true;
    session.state.isBlindEdited = false;
}
