/*
 * Keeps one change that can be taken back, as copies of a cue and the one behind it or as a
 * snapshot of look pages. Saving lets go of the former record first. A deleted cue stays in the
 * pool, so Undo can put the same object back into its list, and Clear is what finally removes it.
 */
#include "playback/UndoRecordClass.h"

#include <utility>

#include "core/ShowModified.h"
#include "playback/CueListClass.h"

UndoRecordClass::Contents UndoRecordClass::ContentsOf(const CueClass& cue) {
    return {cue.handle, cue, cue.parts, cue.partTable, cue.timingTable, cue.markTable, cueEffects->GetEffects(cue)};
}

// Moves most of the contents out, so they serve once; Undo calls it after the checks that can
// fail.
void UndoRecordClass::Restore(Contents& contents, CueClass& cue) {
    static_cast<RecordedData&>(cue) = std::move(contents.recorded);
    cue.parts = std::move(contents.parts);
    cue.partTable = std::move(contents.partTable);
    cue.timingTable = std::move(contents.timingTable);
    cue.markTable = std::move(contents.markTable);
    cueEffects->SetEffects(cue, contents.effects);
    cue.UpdateTotalTime();
    cue.SetChangedFlags();
}

void UndoRecordClass::SaveCueContents(const CueClass& cue) { Save(Kind::Contents, cue); }
void UndoRecordClass::SaveDeletedCue(const CueClass& cue) { Save(Kind::DeletedCue, cue); }

void UndoRecordClass::Save(Kind kind, const CueClass& cue) {
    Clear();
    const CueListClass* const list = cue.GetCueList();
    if (list == nullptr) return;
    kind_ = kind;
    list_ = list->handle;
    cueNumber_ = cue.number;
    saved_ = ContentsOf(cue);
    // Goes by the cue's row, so a deletion must be saved before the cue leaves its list;
    // afterwards position + 1 would miss the cue that moved up.
    if (const CueClass* const next = list->GetItem(cue.position + 1)) next_ = ContentsOf(*next);
}

void UndoRecordClass::SaveLookPages(std::initializer_list<Handle> pages) {
    Clear();
    kind_ = Kind::LookPages;
    lookPages_ = LookPagesSnapshot(pages);
}

void UndoRecordClass::SaveBeforeDeletion(Handle lookPage) {
    SaveLookPages({lookPage});
    // Set last, as saving resets the whole record.
    isDeletion = true;
}

bool UndoRecordClass::Undo() {
    if (kind_ == Kind::LookPages) {
        std::exchange(*this, {}).lookPages_.Restore();
        SetShowModified(true);
        return true;
    }
    CueListClass* const list = PtrMapClass::Find(cueListPool, list_);
    if (kind_ == Kind::Empty || list == nullptr || list->isFree) return false;
    CueClass* cue = list->FindItemByNumber(cueNumber_);
    if (kind_ == Kind::DeletedCue) {
        if (cue != nullptr) return false;
        // Finds the cue in the pool by its handle, contents and all, so it needs no Restore.
        cue = list->FindOrCreateItem(cueNumber_, saved_.cue);
        // The returning cue pushes later rows down: a current index of 4 becomes 5 when it comes
        // in at 2.
        if (list->GetCurrentIndex() >= cue->position) list->SetCurrentIndex(list->GetCurrentIndex() + 1);
        cue->SetChangedFlags();
    } else {
        if (cue == nullptr || cue->handle != saved_.cue) return false;
        Restore(saved_, *cue);
    }
    CueClass* const next = list->GetItem(cue->position + 1);
    if (next != nullptr && next->handle == next_.cue) Restore(next_, *next);
    *this = {};
    SetShowModified(true);
    list->ShowEdit(CueTime::Assert, CueTime::Assert);
    return true;
}

void UndoRecordClass::Clear() {
    // Undo doesn't call this after success, since the cue it brought back has to stay in the pool.
    if (kind_ == Kind::DeletedCue && cuePool != nullptr) cuePool->Remove(saved_.cue);
    *this = {};
}
