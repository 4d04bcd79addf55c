/*
 * Copies or moves a cue or a look into a cue list or a look page, at a given number, and replaces
 * what had that number. CopyOrMoveRunItem finds out what the two handles are and calls the
 * function for that pair. Where a cue list is the target, the work has a fixed order: the look of
 * the following cue is kept first, then cues are taken out and put in, then the following cue
 * stores what it needs to look as before, and at the end the list shows the result. A cue moved
 * between lists and a look moved between pages stay the same object under the same handle; a move
 * from one kind to the other makes a new item and removes the old one.
 */
#include "playback/CopyingItems.h"

#include <algorithm>

#include "core/RangeEdit.h"
#include "core/ShowModified.h"
#include "playback/ItemReferences.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/cues/EffectBarrier.h"
#include "playback/cues/KeptLook.h"
#include "playback/cues/ValueMarks.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/StoredValues.h"
#include "playback/undo/Undo.h"

namespace {
void CopyRecorded(const RunItemWithAttributesClass& from, RunItemWithAttributesClass& to) {
    to.values = from.values;
    to.intensityOrder = from.intensityOrder;
    to.RebuildFixtureLinks();
}

/// A cue list while cues come and go: it stays at its current cue, and shows what became of it in the end.
class EditedList {
  public:
    // The current cue is remembered by its handle, since positions shift while cues come and go.
    // The object must therefore be made before the first change to the list.
    explicit EditedList(CueListClass& list) : list_(list), current_(list.GetItemHandle(list.GetCurrentIndex())) {}
    /// Takes a cue out; it stays in its pool.
    Handle TakeOut(CueClass& cue) {
        // A fade still under way is ended while the cue has its place in the list.
        if (cue.run.timingFade) cue.TimingEnded();
        return list_.RemoveItemAt(cue.position);
    }
    /// A new cue, in place of the one that had the number.
    CueClass& Replace(int number, Handle handle = {}) {
        // The old cue has to be gone from the list before FindOrCreateItem runs, which would
        // otherwise find it instead of making a new one. With a handle given, the item of that
        // handle gets the number; this is how a moved cue comes in.
        CueClass* const old = list_.FindItemByNumber(number);
        if (old != nullptr) EndReferencesTo(old->handle);
        const Handle removed = old == nullptr ? Handle() : TakeOut(*old);
        cuePool->Remove(removed);
        CueClass& cue = *list_.FindOrCreateItem(number, handle);
        // If the replaced cue was the current one, its successor takes over. The first test
        // matters when nothing was removed: an empty handle could otherwise match an empty
        // current_.
        if (removed && removed == current_) current_ = cue.handle;
        return cue;
    }
    void Show(int time, int releaseTime) {
        const CueClass* const current = list_.FindCue(current_);
        const int last = std::max(list_.GetItemCount() - 1, 0);
        // When the current cue is gone, the index stays where it was but within the list: index 4
        // with three cues left becomes 2.
        list_.SetCurrentIndex(current == nullptr ? std::min(list_.GetCurrentIndex(), last) : current->position);
        list_.ShowEdit(time, releaseTime);
    }

  private:
    CueListClass& list_;
    Handle current_;
};

/// The cue that follows a number, other than the one that is about to leave, with what it shows. The effects of the
/// cue of that number, which is about to go, stay there.
struct NextCue {
    NextCue() = default;
    // Has to run before the list is edited, because the look is taken as the cue shows it now. Of
    // cues 10, 20 and 30, number 20 finds 30, and the effects of 20 are kept there. If 30 is the
    // one leaving, the search goes on behind it. With no cue left to find, cue stays null and
    // KeepLooking does nothing.
    NextCue(CueListClass& list, int number, Handle leaving) {
        for (int position = 0; position < list.GetItemCount(); ++position) {
            CueClass* const next = list.GetItem(position);
            if (next->number <= number || next->handle == leaving) continue;
            if (const CueClass* const going = list.FindItemByNumber(number)) KeepEffectsOf(*going, *next);
            cue = next;
            look = KeptLook(list, position);
            return;
        }
    }
    CueClass* cue = nullptr;
    KeptLook look;
};

/// What tracks into the cue and isn't wanted there is left to others.
void EndTracked(CueListClass& list, CueClass& cue, const CueState& wanted) {
    // Copied, because the edits below change the cue that this state is taken from.
    const CueState present = *list.GetCueState(cue.position);
    {
        // The inner block closes both edits before SetChangedFlags looks at the cue.
        RangeEdit edit(cue.values);
        RangeEdit marks(cue.markTable);
        TrackedCursor kept(wanted);
        for (const TrackedValue& tracked : present) {
            const AttributeClass* const attribute = attributePool->Find(tracked.attribute);
            // Attributes that are wanted stay as they are. The others get their default value and
            // the mark leftToOthers, so that the value from an earlier cue stops here.
            if (attribute == nullptr || kept.Has(tracked.attribute)) continue;
            edit.Set(tracked.attribute.value(), {static_cast<RowTableClass::Cell>(attribute->defaultValue)});
            marks.Set(tracked.attribute.value(), {leftToOthers});
        }
    }
    cue.SetChangedFlags();
}

/// The cue records all that it shows, takes it from others, and nothing else reaches it.
void RecordState(CueListClass& list, CueClass& cue, const CueState& state) {
    SaveForUndo(cue);
    {
        RangeEdit edit(cue.values);
        RangeEdit marks(cue.markTable);
        for (const TrackedValue& value : state) {
            const RowTableClass::Cell attribute = value.attribute.value();
            edit.Set(attribute, {static_cast<RowTableClass::Cell>(value.value)});
            // The value is recorded now, so a mark that would give the attribute back must go.
            if (FindReturning(cue, value.attribute)) marks.Remove(attribute);
        }
    }
    cue.SetChangedFlags();
    // The loop above wrote what is in state; this ends what tracks in beyond it.
    EndTracked(list, cue, state);
}

void KeepLooking(CueListClass& list, const NextCue& next) {
    // The position is read from the cue at this moment, since it may have shifted since the look
    // was kept.
    if (next.cue != nullptr) list.StoreChangedValues(next.cue->position, next.look, nullptr);
}

// --- Into a cue list ---

bool CueIntoList(CueClass& source, CueListClass& target, int number, const CopyOptions& options) {
    CueListClass* const from = source.GetCueList();
    // A cue can't replace itself: Replace would remove the source while it is still being copied.
    if (from == nullptr || (from == &target && source.number == number)) return false;
    // Taken as a copy before the edits, because the source may soon be out of its list, and
    // RecordState needs what it showed there.
    const CueState shown = *from->GetCueState(source.position);
    const Handle leaving = options.moves ? source.handle : Handle();
    NextCue next = options.keepsNext ? NextCue(target, number, leaving) : NextCue();
    const bool keepsLeftBehind = options.keepsNext && options.moves;
    const NextCue leftBehind = keepsLeftBehind ? NextCue(*from, source.number, source.handle) : NextCue();
    if (leftBehind.cue != nullptr) {  // which has the values of the moved cue from now on
        std::ranges::replace(next.look.origins, source.handle, leftBehind.cue->handle);
    }
    EditedList targetEdit(target);
    EditedList sourceEdit(*from);
    // Out of its old place first, so that Replace can put the same cue in under its own handle.
    if (options.moves) sourceEdit.TakeOut(source);
    CueClass& cue = targetEdit.Replace(number, options.moves ? source.handle : Handle());
    // A moved cue is the same object and still has all this. A copy starts empty and gets it field
    // by field; times and effects come along only on request.
    if (!options.moves) {
        CopyRecorded(source, cue);
        cue.label = source.label;
        cue.notes = source.notes;
        cue.level = source.level;
        cue.markTable = source.markTable;
        cue.partTable = source.partTable;
        cue.parts = source.parts;
        cue.followTime = source.followTime;
        cue.loopTarget = source.loopTarget;
        cue.loopCount = source.loopCount;
        cue.smpteTimesMs = source.smpteTimesMs;
        cue.cueMacro = source.cueMacro;
        if (options.withTimes) cue.timingTable = source.timingTable;
        if (options.withEffects) cueEffects->CopyEffects(source, cue);
    }
    cue.SetChangedFlags();
    // After the copying, so that the values shown at the source are written over those merely
    // recorded there.
    if (options.tracks) RecordState(target, cue, shown);
    KeepLooking(target, next);
    if (leftBehind.cue != nullptr && from->FindCue(leftBehind.cue->handle) != nullptr) {
        from->StoreChangedValues(leftBehind.cue->position, leftBehind.look, nullptr);
    }
    cue.UpdateTotalTime();
    // Within one list both edits are of the same list, and the Show below is enough.
    if (options.moves && from != &target) sourceEdit.Show(CueTime::Assert, CueTime::Assert);
    targetEdit.Show(0, CueTime::Own);
    return true;
}

bool LookIntoList(LookClass& source, CueListClass& target, int number, const CopyOptions& options) {
    const NextCue next = options.keepsNext ? NextCue(target, number, {}) : NextCue();
    EditedList edit(target);
    CueClass& cue = edit.Replace(number);
    CopyRecorded(source, cue);
    cue.label = source.label;
    // A cue has room for one macro, so the first button macro of the look is taken and the others
    // are left out.
    if (!source.buttonMacros.empty()) cue.cueMacro = source.buttonMacros.front().macro;
    if (options.withEffects) cueEffects->CopyEffects(source, cue);
    cue.SetChangedFlags();
    // A look has nothing tracking into it. The cue's own state is the wanted one, and whatever
    // comes from earlier cues is ended.
    if (options.tracks) EndTracked(target, cue, *target.GetOwnState(cue.position));
    KeepLooking(target, next);
    cue.UpdateTotalTime();
    LookPageClass* const page = source.GetPage();
    // Deleted only now, as values, label, macro and effects were read from it above.
    if (options.moves && page != nullptr) page->DeleteLook(nullptr, source.position);
    edit.Show(0, CueTime::Own);
    return true;
}

// --- Into a look page ---

LookClass& ReplaceLook(LookPageClass& page, int number, Handle handle = {}) {
    // The old look goes first, or FindOrCreateItem would return it with its old contents.
    if (const LookClass* const old = page.FindItemByNumber(number)) page.DeleteLook(nullptr, old->position);
    return *page.FindOrCreateItem(number, handle);
}

bool LookIntoPage(LookClass& source, LookPageClass& target, int number, const CopyOptions& options) {
    LookPageClass* const from = source.GetPage();
    if (from == nullptr || (from == &target && source.number == number)) return false;
    if (options.moves) {
        // The look leaves the stage while it is still on its old page. It then keeps its handle
        // and contents, which is why the options for copying don't matter here, and is evaluated
        // anew at its new place.
        source.LeaveStage();
        from->RemoveItemAt(source.position);
        ReplaceLook(target, number, source.handle).Evaluate();
        return true;
    }
    LookClass& look = ReplaceLook(target, number);
    CopyRecorded(source, look);
    look.label = source.label;
    look.notes = source.notes;
    look.SetType(source.GetType());
    look.priority = source.priority;
    look.bumpLevel = source.bumpLevel;
    look.buttonMacros = source.buttonMacros;
    if (options.withEffects) cueEffects->CopyEffects(source, look);
    return true;
}

bool CueIntoPage(CueClass& source, LookPageClass& target, int number, const CopyOptions& options) {
    CueListClass* const from = source.GetCueList();
    if (from == nullptr) return false;
    LookClass& look = ReplaceLook(target, number);
    CopyRecorded(source, look);
    // The cue holds default values for attributes that it leaves to others. In a look they would
    // count as recorded, so they are removed, and the fixture links, which CopyRecorded built with
    // them, are rebuilt.
    RemoveValues(look, FindLeftToOthers(source));
    look.RebuildFixtureLinks();
    look.label = source.label;
    look.notes = source.notes;
    constexpr int switchedOn = 1;
    if (!source.cueMacro.IsEmpty()) look.buttonMacros.push_back({.condition = switchedOn, .macro = source.cueMacro});
    if (options.withEffects) cueEffects->CopyEffects(source, look);
    if (!options.moves) return true;
    // A cue can't turn into a look, so a move is a copy followed by removal. References to the cue
    // end before it leaves its list and its pool.
    EditedList edit(*from);
    EndReferencesTo(source.handle);
    cuePool->Remove(edit.TakeOut(source));
    edit.Show(CueTime::Assert, CueTime::Assert);
    return true;
}
}  // namespace

bool CopyOrMoveRunItem(const SessionState* session, Handle source, Handle targetList, int number,
                       const CopyOptions& options) {
    const CueListClass* const from = GetCueListOfCue(source);
    // The source is looked up both as a cue and as a look, the target both as a list and as a
    // page; what a handle isn't comes out null. If no pair fits, nothing is copied and the result
    // is false.
    CueClass* const cue = from == nullptr ? nullptr : from->FindCue(source);
    LookClass* const look = PtrMapClass::Find(lookPool, source);
    CueListClass* const list = PtrMapClass::Find(cueListPool, targetList);
    LookPageClass* const page = PtrMapClass::Find(lookPagePool, targetList);
    // Opened before the first change and held until the function returns, so that the whole copy
    // or move falls within one step.
    const UndoStep step(session, LastEdit::Recording);
    bool isDone = false;
    if (cue != nullptr && list != nullptr) isDone = CueIntoList(*cue, *list, number, options);
    if (cue != nullptr && page != nullptr) isDone = CueIntoPage(*cue, *page, number, options);
    if (look != nullptr && list != nullptr) isDone = LookIntoList(*look, *list, number, options);
    if (look != nullptr && page != nullptr) isDone = LookIntoPage(*look, *page, number, options);
    if (isDone) SetShowModified(true);
    return isDone;
}
