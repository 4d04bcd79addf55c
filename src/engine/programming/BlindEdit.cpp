/*
 * Moves a session between the stage and a blind buffer, and asks about unstored changes before the
 * operator goes on. LeaveStage and ReturnToStage both discard the session's buffer and then switch
 * its mode; EditBlind builds on the first and loads an item. AsksToStoreEdit hides the handle of
 * the next item in its question, where FindNextBehindEdit finds it again.
 */
#include "programming/BlindEdit.h"

#include "core/NumberText.h"
#include "effects/EffectOperations.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/commands/ParsedLine.h"
#include "programming/line/EnablePredicates.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"

void LeaveStage(SessionClass& session, Handle item) {
    // The selection is read before SwitchMode, because GetOutputBuffer names another buffer
    // afterwards; the loop at the end selects the same fixtures there.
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
    // Asked for only after LeaveStage, so that the values go into the blind buffer and not into
    // the one the session has left.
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
    // Loading is no change by the operator. AsksToStoreEdit asks only once this flag is set again.
    session.state.isBlindEdited = false;
}

bool HoldsWholeItem(const SessionState& state, Handle item) {
    return state.blind.holdsWholeItem && state.blind.pickedItem == item;
}

void ReturnToStage(SessionClass& session) {
    DiscardBuffer(session.state.handle);
    DropHeldBackEffects();
    session.state.isBlindEdited = session.state.isPreview = session.blind.isItemLoaded = false;
    session.state.blind.pickedItem = {};
    session.SwitchMode(liveBuffer);
    session.state.blindItem = {};
}

bool AsksToStoreEdit(SessionClass& session, Handle next) {
    const Handle edited = session.state.blindItem;
    // An empty next handle, which means the live buffer, still gets the question; the item already
    // being edited does not.
    if (!edited || edited == next || !session.state.isBlindEdited) return false;
    CmdLineClass& line = session.GetProgrammer().commandLine;
    line.Clear();
    line.StartCommand(Key::Update);
    // Who has cleared all of its values since still means it.
    if (session.state.blind.pickedItem != edited) session.PickItem(edited);
    if (!line.HasEditedItem()) {
        Refuse(line, " >> DELETED MEANWHILE <<");
        // True here as well, although no question is open: the line shows the refusal instead.
        return true;
    }
    line.Confirm();
    const RunItemClass* const item = FindRunItem(next);
    const char* const kind = next.kind() == HandleKind::Cue ? "Cue " : "Look ";
    const QString name = item == nullptr ? "Live" : kind + FormatThousandths(item->number);
    TokenClass question = line.lines().back().tokens().front();
    question.text = " >> before " + name + "? << ";
    // FindNextBehindEdit reads this number back from the first token of the last line, so both
    // must use the same place.
    question.values[0] = static_cast<std::int32_t>(next.value());
    line.lines().back().SetToken(0, question);
    return true;
}

Handle FindNextBehindEdit(const CmdLineClass& line) {
    // The result is empty when no question is open and also when the stored number isn't positive,
    // so it can't tell these two apart.
    const std::int32_t next = IsQuestionOpen(line) ? line.lines().back().GetTokenValue(0) : 0;
    return next > 0 ? Handle(static_cast<std::uint32_t>(next)) : Handle();
}
