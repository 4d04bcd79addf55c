#pragma once

#include <algorithm>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "core/RowTableClass.h"
#include "values/ValueSources.h"

class CueClass;
class CueListClass;
enum class RecordMode : std::int32_t;

/// What an attribute is at a cue: cues record only what changes, and everything else stays as an earlier cue set it.
struct TrackedValue {
    Handle attribute;
    std::int32_t value = 0;
    /// When the cue itself sets the value, how it moves: Rising, Falling or Unmoved of ValueFlag; else 0.
    std::uint32_t direction = 0;
    std::int32_t source = -1;  ///< position of the cue that set the value last; -1 when none did and a cue blocks it
};

/// Ascending by attribute.
using CueState = std::vector<TrackedValue>;
const TrackedValue* FindTracked(const CueState& state, Handle attribute);

/// How a value moves an attribute that had another one, or none, before.
std::uint32_t DirectionOf(Handle attribute, std::int32_t value, const std::optional<std::int32_t>& before);
/// A range list of the attributes that the effects of a cue move, and whether visibly.
RowTableClass FindDrivenAttributes(const CueClass& cue);

/// Looks up one attribute after the other, quickest in their order.
class TrackedCursor {
  public:
    explicit TrackedCursor(std::span<const TrackedValue> state) : state_(state), next_(state.begin()) {}

    bool Has(Handle attribute) {
        if (next_ == state_.end() || next_->attribute != attribute) {
            next_ = std::ranges::lower_bound(state_, attribute, {}, &TrackedValue::attribute);
        }
        const bool isThere = next_ != state_.end() && next_->attribute == attribute;
        if (isThere) ++next_;
        return isThere;
    }

  private:
    const std::span<const TrackedValue> state_;
    std::span<const TrackedValue>::iterator next_;
};

/// Knows the value of every attribute at every cue of a list, and where it changes next. For each attribute it keeps
/// the cues that set it, in their order, and no table for each cue. So its size follows what the cues record, and a
/// changed cue can be taken in by itself.
///
/// Owned by its cue list; guarded by the engine lock. Positions count from 0.
class CueTracking {
  public:
    /// Takes in the cues up to a position that are new, changed or moved, at least one and as many more as mayGoOn
    /// allows. False when there was nothing to do.
    bool Update(CueListClass& list, int lastPosition, bool (*mayGoOn)());
    /// Some cue has changed.
    void SetOutOfDate() { isUpToDate_ = false; }

    // These answers hold for the cues that Update took in.

    CueState GetState(int position) const;
    /// Only what the cue itself records.
    CueState GetOwnState(int position) const;
    /// Only what lights don't have today.
    CueState GetAbsentState(int position) const;
    /// Nothing when no cue has touched the attribute so far.
    std::optional<TrackedValue> Find(Handle attribute, int position) const;

    struct NextValue {
        int position;
        std::int32_t value;
    };
    /// The first cue at or after a position that records the attribute.
    std::optional<NextValue> FindNext(Handle attribute, int position) const;
    /// The same without the marks for a later cue. A whole list may be marked, so one search passes over them all.
    std::optional<NextValue> FindNextUnmarked(Handle attribute, int position) const;
    /// As Find, without the marks that come last up to the position.
    std::optional<TrackedValue> FindUnderMarks(Handle attribute, int position) const;
    /// Some cue of the list records the attribute.
    bool Records(Handle attribute) const { return FindNext(attribute, 0).has_value(); }

    bool HasFixture(std::uint32_t number, int position) const;
    /// The last cue that records the attribute leaves it to others. A "Block Cue List" cue doesn't take it back.
    bool IsLeftToOthers(Handle attribute, int position) const;

  private:
    /// A cue sets an attribute. It may do so by an effect, without a value.
    struct Change {
        std::uint32_t cue : 30;  ///< index into cues_
        std::uint32_t hasValue : 1;
        std::uint32_t isMovedByEffect : 1;
        std::int32_t value;
    };
    struct Attribute {
        Handle handle;
        std::vector<Change> changes;  ///< in the order of the cues
    };
    struct KnownCue {
        Handle handle;
        // As they were when the cue was taken in.
        RowTableClass values = RowTableClass::RangeList(1);
        RowTableClass driven = RowTableClass::RangeList(1);  ///< attributes that its effects move, and whether visibly
        RecordMode recordMode{};
    };
    /// A cue that holds at zero the intensities that it does not record.
    struct Block {
        int position;
        bool isForAll;  ///< those of every fixture of the show; else of the fixtures that cues have recorded by then
    };

    void TakeOrder(const CueListClass& list);
    void TakeIn(const CueClass& cue);
    void TakeInChanges(const CueClass& cue, std::uint32_t index);
    void SetValues(std::uint32_t index, const RowTableClass& values);
    void Forget(std::uint32_t index);
    void AddMissing(const RowTableClass& table);
    void NoteBlocks();

    /// Visits the attributes of a table with their payload there; all of them must be known.
    template <class Attributes, class Visit>
    static void ForEachIn(Attributes& attributes, const RowTableClass& table, const Visit& visit);
    static void PrefetchChanges(const Attribute& attribute);
    const Attribute* FindAttribute(Handle handle) const;
    int PositionOf(Change change) const { return positions_[change.cue]; }
    template <class IsWanted>
    std::optional<NextValue> FindNextWhere(Handle attribute, int position, const IsWanted& isWanted) const;
    std::vector<Change>::iterator PlaceOf(std::uint32_t cue, Attribute& attribute) const;
    Change& ChangeBy(std::uint32_t cue, Attribute& attribute) const;
    std::span<const Change> ChangesUntil(const Attribute& attribute, int position) const;

    inline std::optional<std::int32_t> FindValue(Handle attribute, std::span<const Change> changes, int position) const;
    /// Writes the answer where it is to stay: a state has many thousands of them. False when there is none.
    inline bool Find(const Attribute& attribute, int position, TrackedValue& tracked) const;
    /// A cue after one position and up to another one blocks the attribute.
    bool IsBlocked(Handle attribute, int after, int until, bool isLeftToOthers = false) const;
    const std::vector<int>& FirstRecorded() const;

    bool isUpToDate_ = false;
    std::vector<Attribute> attributes_;  ///< ascending
    std::vector<KnownCue> cues_;
    std::vector<int> positions_;  ///< of cues_; -1 for a place that is free
    std::unordered_map<Handle, std::uint32_t> indices_;
    std::vector<RowTableClass::Cell> order_;  ///< the list's items when it was last looked at
    std::vector<Block> blocks_;
    mutable std::vector<int> firstRecorded_;  ///< what FirstRecorded worked out; empty after a change
};
