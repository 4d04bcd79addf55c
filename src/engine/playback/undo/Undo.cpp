/*
 * Gathers what one operation changes and keeps it for an undo. The outermost UndoStep opens the
 * record in present, the Save functions add to it while it is open, and the step's end files it
 * under session and kind. TakeBack looks it up there, and each new record replaces the one before
 * it under the same key.
 */
#include "playback/undo/Undo.h"

#include <utility>

#include "playback/cues/CueClass.h"
#include "playback/undo/UndoHistory.h"
#include "values/SessionState.h"

namespace {
/// The operation that is under way, if it can be undone.
std::optional<UndoRecordClass> present;
}  // namespace

// A step that is still open when the show closes finds no record at its end and stores nothing.
UndoHistory::~UndoHistory() { present.reset(); }

UndoStep::UndoStep(const SessionState* session, LastEdit kind)
    : session_(session == nullptr ? Handle() : session->handle),
      kind_(kind),
      isOutermost_(session != nullptr && cuePool != nullptr && !present) {
    if (isOutermost_) present.emplace().Begin();
}

UndoStep::~UndoStep() {
    if (!isOutermost_ || !present) return;
    UndoRecordClass record = std::move(*present);
    // Emptied before any Clear, so that KeepForUndo answers false when Clear removes cues for
    // good.
    present.reset();
    // The swap leaves the replaced record in the local one, or an empty one if there was none.
    // Clear then drops the cues kept for it, or for the new record if End found nothing to store.
    if (record.End()) std::swap(record, cuePool->undoHistory().records[{session_, kind_}]);
    record.Clear();
}

void SaveForUndo(const RunItemWithAttributesClass& item) {
    if (present) present->Save(item);
}

void SaveTurn(const FadeClass& fade) {
    if (present) present->SaveTurn(fade);
}

void SaveChange(Handle changed) {
    if (present) present->SaveChange(changed);
}

bool KeepForUndo(const CueClass& cue) {
    if (present) present->Keep(cue.handle);
    return present.has_value();
}

namespace {
UndoResult TakeBack(SessionState& session, LastEdit which, bool returnsAll) {
    if (cuePool == nullptr) return UndoResult::Nothing;
    auto& records = cuePool->undoHistory().records;
    const auto found = records.find({session.handle, which});
    if (found == records.end()) return UndoResult::Nothing;
    const UndoResult result = found->second.TakeBack(session, which, returnsAll);
    if (result != UndoResult::Done) return result;
    // Only a finished undo gets here. Clear removes the kept cues that haven't come back into a
    // list.
    found->second.Clear();
    records.erase(found);
    return result;
}
}  // namespace

UndoResult TakeBack(SessionState& session, LastEdit which) { return TakeBack(session, which, false); }
UndoResult TakeBackToMove(SessionState& session) { return TakeBack(session, LastEdit::Recording, true); }

std::optional<EngineTime> FindEditTime(const SessionState& session, LastEdit which) {
    if (cuePool == nullptr) return {};
    const auto& records = cuePool->undoHistory().records;
    const auto found = records.find({session.handle, which});
    return found == records.end() ? std::nullopt : std::optional(found->second.GetEnd());
}

QString DescribeEdit(const SessionState& session, LastEdit which) {
    if (cuePool == nullptr) return {};
    const auto& records = cuePool->undoHistory().records;
    const auto found = records.find({session.handle, which});
    return found == records.end() ? QString() : found->second.Describe();
}

void ForEachSavedValues(const std::function<void(RowTableClass& values)>& visit) {
    for (auto& [owner, record] : cuePool->undoHistory().records) record.ForEachSavedValues(visit);
}
