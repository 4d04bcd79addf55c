#include "core/ShowModified.h"
#include "playback/cues/CueEffects.h"
#include "playback/recording/StoredValues.h"
#include "playback/undo/Undo.h"
#include "programming/commands/ItemActions.h"
#include "programming/commands/ParsedLine.h"
#include "values/AttributeRows.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"

// Update without a target: the cue or look that was loaded takes the programmer's values.

namespace {
/// The operator loaded the whole item. What he has released since leaves it. Marks were never loaded, and stay.
void RemoveReleased(SessionState& session, RunItemWithAttributesClass& item) {
    SaveForUndo(item);
    RowTableClass released = RowTableClass::RangeList();
    ForEachAttributeIn(item.values, [&](const AttributeClass& attribute, RowTableClass::Row payload) {
        const auto value = static_cast<std::int32_t>(payload[0]);
        const bool wasLoaded = value != valueOfLaterCue && attribute.ResolveValueReference(value).isResolved;
        const bool wasReleased = session.GetProgrammer().released.FindInRanges(attribute.handle.value()) >= 0;
        const bool isHeld = attribute.TestManualFadeFlags(session.GetOutputBuffer(), ValueFlag::Held);
        if (wasLoaded && wasReleased && !isHeld) released.AddToRanges(attribute.handle.value());
    });
    RemoveValues(item, released);
    if (!session.IsBlind()) cueEffects->RecordEffects(item, {}, true);
}

/// What the cue has from earlier ones, and nobody has changed since it was loaded, goes on to track.
void LeaveTracked(const SessionState& session, const CueClass& cue) {
    const CueState state = *cue.GetCueList()->GetCueState(cue.position);
    for (const TrackedValue& tracked : state) {
        const AttributeClass* const attribute = attributePool->Find(tracked.attribute);
        FadeClass* const manual =
            attribute == nullptr ? nullptr : attribute->FindFade(session.GetOutputBuffer(), manualSource);
        if (manual == nullptr || tracked.source == cue.position || manual->GetDisplayValue() != tracked.value) continue;
        manual->state = (manual->state & ~ValueFlag::Changed) | ValueFlag::Stored;
    }
}

/// The item takes what was changed since it was loaded.
void StoreChanges(SessionClass& session, RunItemWithAttributesClass& item) {
    const ProgrammerBlock& programmer = session.GetProgrammer();
    const UndoStep step(&session.state, LastEdit::Recording);
    if (session.state.GetProgrammer().holdsWholeItem && !programmer.isItemLoaded) RemoveReleased(session.state, item);
    if (programmer.holdsTracked) LeaveTracked(session.state, static_cast<const CueClass&>(item));
    const RowTableClass heldBefore = programmer.heldBefore.FindUntouched(session.state.GetOutputBuffer());
    Record(session.state, {.item = item.handle,
                           .from = RecordFrom::Changes,
                           .merges = true,
                           .families = item.GetList()->filter,
                           .without = &heldBefore});
    item.TouchChangeCounters();
    session.NoteRecording();
}

void PostAboutLook(SessionClass& session, const LookClass& look) {
    PostAboutItem(session, "Update Look ", look, " delta ,exclude look masters");
}

void UpdateLookBlind(SessionClass& session, LookClass& look) {
    StoreChanges(session, look);
    PostAboutLook(session, look);
    if (session.state.IsPinned()) return;
    DeselectAllFixtures(session.state.handle);
    EmptyProgrammer(session.state);
    look.LoadIntoProgrammer(session.state.handle, {.isLookedAt = session.blind.isItemLoaded});
    session.PickItem(look.handle, !session.blind.isItemLoaded);
}

/// False when the cue's list is locked.
bool UpdateCue(SessionClass& session, CueClass& cue) {
    CueListClass& list = *cue.GetCueList();
    PostAboutItem(session, "Update Cue ", cue, list.editLock ? lockedText : " delta, exclude look masters");
    CmdLineClass& line = session.GetProgrammer().commandLine;
    if (list.editLock && !line.IsEmpty()) Refuse(line, lockedText);  // a key of its own types no line
    if (list.editLock) return false;
    StoreChanges(session, cue);
    return true;
}

/// Null too for one that was deleted since it was loaded. On stage it is over when another item was recorded, or when
/// another cue has come up since an update: the evening's correction isn't for the afternoon's cue.
RunItemWithAttributesClass* FindEditedItem(SessionClass& session) {
    RunItemWithAttributesClass* const item = FindRunItem(session.state.GetProgrammer().pickedItem);
    const RunItemListClass* const list = item == nullptr ? nullptr : item->GetList();
    if (list == nullptr || list->GetItem(item->position) != item) return nullptr;
    const ProgrammerBlock& live = session.live;
    const bool isOver = live.recordedItem || (live.cueAtUpdate && live.cueAtUpdate != cueListPool->FindCueOnStage());
    return isOver && !session.state.IsBlind() ? nullptr : item;
}
}  // namespace

bool CmdLineClass::HasEditedItem() const { return FindEditedItem(session_) != nullptr; }

LastRecording CmdLineClass::GetLastRecording() const {
    const SessionState& state = session_.state;
    return {FindEditTime(state, LastEdit::Recording), state.IsBlind() ? Handle() : cueListPool->FindCueOnStage()};
}

void CmdLineClass::UpdateEditedItem() {
    RunItemWithAttributesClass* const item = FindEditedItem(session_);
    const bool isBlind = session_.state.IsBlind();
    if (item == nullptr) {
        session_.PickItem({});
        if (isBlind) return;
        // The screen asks what is to be updated.
        session_.QueueKey(Key::Update, KeyEvent::Press);
        session_.QueueKey(Key::Update, KeyEvent::Release);
        return;
    }
    if (item->handle.kind() == HandleKind::Look) {
        LookClass& look = static_cast<LookClass&>(*item);
        if (isBlind) return UpdateLookBlind(session_, look);
        StoreChanges(session_, look);
        PostAboutLook(session_, look);
    } else {
        if (isBlind) return session_.QueueKey(Key::UpdateBlindCue, KeyEvent::Press);
        if (!UpdateCue(session_, static_cast<CueClass&>(*item))) return;
    }
    // What nothing else plays stays up by hand until it is released, and can be updated again.
    if (!HasAllFamilies(item->GetList()->filter)) return session_.PickItem({});
    session_.live.cueAtUpdate = cueListPool->FindCueOnStage();
}
