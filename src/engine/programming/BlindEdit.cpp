#include "programming/BlindEdit.h"

#include "core/NumberText.h"
#include "effects/EffectOperations.h"
#include "playback/CueListClass.h"
#include "playback/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/line/EnablePredicates.h"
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

bool AsksToStoreEdit(SessionClass& session, Handle next) {
    const Handle edited = session.state.blindItem;
    if (!session.state.IsBlind() || !edited || edited == next || !session.state.isBlindEdited) return false;
    // Who has cleared all of its values since still means it.
    if (session.state.blind.pickedItem != edited) session.PickItem(edited);
    if (!session.GetProgrammer().commandLine.HasEditedItem()) return false;
    const RunItemClass* const item = FindRunItem(next);
    const char* const kind = next.kind() == HandleKind::Cue ? "Cue " : "Look ";
    CmdLineClass& line = session.GetProgrammer().commandLine;
    line.Clear();
    if (line.StartCommand(Key::Update) == nullptr) return false;
    line.Confirm();
    TokenClass question = line.lines().back().tokens().front();
    question.text = " >> before " + (item == nullptr ? "Live" : kind + FormatThousandths(item->number)) + "? << ";
    question.values[3] = static_cast<std::int32_t>(next.value());
    line.lines().back().SetToken(0, question);
    return true;
}

Handle FindNextBehindEdit(const CmdLineClass& line) {
    const bool isAsked = IsQuestionOpen(line) && line.lines().back().GetTokenValue(0, 3) > 0;
    return isAsked ? Handle(static_cast<std::uint32_t>(line.lines().back().GetTokenValue(0, 3))) : Handle();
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
