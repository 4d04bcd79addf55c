#pragma once

#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "core/EngineClock.h"
#include "playback/cues/KeptLook.h"
#include "playback/undo/SavedItems.h"
#include "playback/undo/Undo.h"
#include "values/FadeClass.h"

/// What one operation has changed in the show's cues and looks, and how to undo it. Guarded by the engine lock.
class UndoRecordClass {
  public:
    /// Saves which items each list has, and which cue it is on.
    void Begin();
    void Save(const RunItemWithAttributesClass& item);
    void Keep(Handle cue) { keptCues_.push_back(cue); }
    void SaveTurn(const FadeClass& fade);
    void SaveChange(Handle changed) { changes_.push_back(changed); }
    /// The operation is over; false when it has stored nothing.
    bool End();
    EngineTime GetEnd() const { return MomentOf(end_); }

    /// All changes, or only those that the stage would lose, return to the programmer.
    UndoResult TakeBack(SessionState& session, LastEdit kind, bool returnsAll);
    /// The items that it made or deleted, or else the one that it changed first: others only follow from that.
    QString Describe() const;
    /// Deletes the kept cues that were not brought back, and forgets the rest.
    void Clear();
    template <class Visit>
    void ForEachSavedValues(const Visit& visit) {
        for (auto& [handle, item] : items_) {
            if (item.before) visit(item.before->values);
        }
    }

  private:
    struct EditedList {
        SavedList before;
        std::optional<SavedList> after;  ///< nothing for one that was deleted
    };
    struct EditedItem {
        std::optional<SavedItem> before;  ///< nothing for one that the operation made
        std::optional<SavedItem> after;   ///< nothing for one that it deleted
    };
    /// When a cue list had begun to drive an attribute. The list that began last wins, so an undo restores this order
    /// too.
    struct Turn {
        Handle attribute;
        Handle list;
        StartTime start;
    };
    /// The items and numbers that a list will have after the undo.
    struct Plan {
        /// False when the number is taken, or is none.
        bool Add(int number, Handle item) {
            return number >= 0 && items.emplace(number, item).second && numbers.emplace(item, number).second;
        }

        std::map<int, Handle> items;
        std::map<Handle, int> numbers;
    };

    using Looks = std::vector<std::pair<CueClass*, KeptLook>>;

    bool WasThere(Handle item) const;
    bool HasNewWork(Handle item) const;
    bool HasOtherValues(Handle item) const;
    bool CanReturn(Handle item) const;
    bool Return(const EditedList& list, Plan& plan, bool restoresNumbers) const;
    std::optional<Plan> MakePlan(const EditedList& list, LastEdit kind) const;
    std::optional<Plan> MakePlan(const EditedList& list, LastEdit kind, bool restoresNumbers) const;
    std::vector<Turn> FindLastingTurns() const;
    Looks FindLooks(const std::vector<Plan>& plans, bool asNow) const;
    static void KeepLooks(Looks looks);
    void Follow(const SavedItem& before, const CueClass& cue);
    void ReturnChanges() const;
    void RestoreChanges() const;
    void RestoreEdit(const SessionState& session) const;
    void LoadNewBumpChases(SessionState& session) const;
    void Arrange(const std::vector<Plan>& plans) const;
    void RestoreContents() const;
    void RestorePlace(const EditedList& edited, Handle current, LastEdit kind) const;

    std::vector<EditedList> lists_;
    std::map<Handle, EditedItem> items_;
    Handle firstSaved_;
    std::vector<Handle> keptCues_;
    std::vector<Turn> turns_;      ///< before each change by the operation
    std::vector<Handle> changes_;  ///< attributes and effects that it took over from the programmer
    StartTime end_;                ///< later than all that the operation started
};
