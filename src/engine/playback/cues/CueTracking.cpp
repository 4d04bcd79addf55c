/*
 * Keeps, for the attributes that cues touch, changes sorted by cue position, and works out from
 * them what holds at a position of the list. Update has to run first: it forgets cues that left or
 * changed order, takes in those marked out of date, then renews the block positions. A change
 * names its cue by a slot index that positions_ turns into the present position, so cues can shift
 * along without their changes being touched. The queries look backwards for the latest change with
 * a value, and blocking cues can force an intensity to 0. The searches and merges depend on
 * attributes_ staying sorted by handle.
 */
#include "playback/cues/CueTracking.h"

#include <algorithm>
#include <limits>
#include <ranges>

#include "core/LogFileClass.h"
#include "core/Prefetch.h"
#include "core/RangeCursor.h"
#include "core/RangeEdit.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/cues/ValueMarks.h"
#include "values/FixtureClass.h"

namespace {
// Stands in firstRecorded_ for a fixture that no cue gives a value; as the largest int it gives
// way to a real position in std::min.
constexpr int never = std::numeric_limits<int>::max();
/// How many attributes a walk asks the memory for before it gets there.
constexpr std::ptrdiff_t ahead = 12;

// The changed rows can go to SetValues as they are, while the gone ones carry no payload because
// they only tell where a value is withdrawn.
struct Difference {
    RowTableClass gone = RowTableClass::RangeList();
    RowTableClass changed = RowTableClass::RangeList(1);  ///< or new, with what they are now
};
// Walks both tables once, each against a cursor in the other. With A=10, B=20 before and B=25, C=5
// now, A is gone and both B=25 and C=5 are changed.
Difference Compare(const RowTableClass& before, const RowTableClass& now) {
    Difference difference;
    RangeCursor left(now);
    before.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row) {
        if (!left.Has(attribute)) difference.gone.AddToRanges(attribute);
    });
    RangeCursor earlier(before);
    now.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row value) {
        const auto known = earlier.Find(attribute);
        if (!known || !std::ranges::equal(*known, value)) difference.changed.AddToRanges(attribute, value);
    });
    return difference;
}

/// What the cue sets; leftToOthers stands in place of a value where its list lets go.
RowTableClass ChangesOf(const CueClass& cue) {
    RowTableClass changes = cue.values;
    {
        // The inner block ends the edit before the table is returned.
        RangeEdit edit(changes);
        FindLeftToOthers(cue).ForEachValue(
            [&](RowTableClass::Cell attribute, RowTableClass::Row) { edit.Set(attribute, {leftToOthers}); });
    }
    return changes;
}

constexpr auto hasValue = [](const auto& change) { return change.hasValue != 0; };
// Letting go is stored as a change with hasValue set, so it passes hasValue but not this test. A
// mark passes both.
constexpr auto givesValue = [](const auto& change) { return change.hasValue && change.value != leftToOthers; };
constexpr auto isMark = [](const auto& change) { return change.hasValue && change.value == valueOfLaterCue; };
}  // namespace

// Without an earlier value the attribute's default is the starting point: with a default of 0, a
// first value of 40 is Rising, while 40 after 60 is Falling. An attribute that isn't in the pool
// has no default to compare with and counts as Unmoved.
std::uint32_t DirectionOf(Handle handle, std::int32_t value, const std::optional<std::int32_t>& before) {
    std::int32_t from = before.value_or(0);
    if (!before) {
        const AttributeClass* const attribute = PtrMapClass::Find(attributePool, handle);
        if (attribute == nullptr) return ValueFlag::Unmoved;
        const HandleKind kind = Handle(static_cast<std::uint32_t>(value)).kind();
        const bool isOfLibrary = kind == HandleKind::LibraryColour || kind == HandleKind::LibraryGobo;
        // A reference into a library is a handle and not a level, so it must be resolved before it
        // can be measured against the default.
        if (isOfLibrary) value = attribute->ResolveValueReference(value).value;
        from = attribute->defaultValue;
    }
    if (value == from) return ValueFlag::Unmoved;
    return value < from ? ValueFlag::Falling : ValueFlag::Rising;
}

RowTableClass FindDrivenAttributes(const CueClass& cue) {
    RowTableClass driven = RowTableClass::RangeList(1);
    for (const RowTableClass::Cell effect : cue.effects.cells()) {
        const EffectReach reach = cueEffects->GetReach(Handle(effect));
        for (const Handle attribute : reach.attributes) driven.AddToRanges(attribute.value(), reach.showsMovement);
    }
    return driven;
}

// Needs the state sorted by attribute. The result points into the state, so it lasts only until
// the state is changed or destroyed.
const TrackedValue* FindTracked(const CueState& state, Handle attribute) {
    const auto found = std::ranges::lower_bound(state, attribute, {}, &TrackedValue::attribute);
    return found == state.end() || found->attribute != attribute ? nullptr : &*found;
}

// --- Taking cues in ---

bool CueTracking::Update(CueListClass& list, int lastPosition, bool (*mayGoOn)()) {
    const bool hasMoved = order_ != list.items.cells();
    if (isUpToDate_ && !hasMoved) return false;
    if (hasMoved) TakeOrder(list);
    int taken = 0;
    // Assumed until the loop has to stop at a cue that still waits; then the next call carries on
    // from there.
    isUpToDate_ = true;
    for (int position = 0; position < list.GetItemCount(); ++position) {
        CueClass* const cue = list.GetItem(position);
        if (cue == nullptr || !cue->isStateOutOfDate) continue;
        // mayGoOn isn't asked before the first cue, so a call makes progress even when time is
        // short, provided a waiting cue lies within lastPosition.
        if (position > lastPosition || (taken > 0 && !mayGoOn())) {
            isUpToDate_ = false;
            break;
        }
        engineLog.Write("Cue List: " + list.name + " building state data for Cue " +
                            QString::number(cue->number / 1000.0) + "(" + cue->label + ")",
                        LogCode::Software);
        TakeIn(*cue);
        cue->isStateOutOfDate = false;
        ++taken;
    }
    // A mere move counts too: blocks_ and firstRecorded_ hold positions and not slots, so they go
    // stale when the order changes.
    if (taken > 0 || hasMoved) NoteBlocks();
    return taken > 0;
}

/// Compares the cues with those of the last time: forgets the ones that have left or changed places, and notes the
/// positions of the others. A cue that had left and is back is taken in again, though nobody has changed it.
void CueTracking::TakeOrder(const CueListClass& list) {
    // New positions are collected apart, because Forget still has to search the changes by the old
    // ones.
    std::vector<int> positions(cues_.size(), -1);
    int lastBefore = -1;
    for (int position = 0; position < list.GetItemCount(); ++position) {
        const auto known = indices_.find(list.GetItemHandle(position));
        const int before = known == indices_.end() ? -1 : positions_[known->second];
        // Only cues whose old positions keep rising may stay, as their changes then remain sorted
        // without being touched. If A, B, C becomes B, C, A, then B and C stay with old positions
        // 1 and 2, while A with 0 falls behind and is taken in again.
        if (before > lastBefore) {
            positions[known->second] = position;
            lastBefore = before;
        } else if (CueClass* const cue = list.GetItem(position)) {
            cue->isStateOutOfDate = true;
        }
    }
    for (std::uint32_t index = 0; index < cues_.size(); ++index) {
        // This covers cues that are no longer in the list and those found out of order. Slots that
        // were free before are passed over.
        if (positions[index] == -1 && positions_[index] != -1) Forget(index);
    }
    positions_ = std::move(positions);
    order_ = list.items.cells();
}

void CueTracking::TakeIn(const CueClass& cue) {
    RowTableClass driven = FindDrivenAttributes(cue);
    if (const auto known = indices_.find(cue.handle); known != indices_.end()) {
        // With the same driven attributes the slot stays and only differing values are written;
        // otherwise the cue is forgotten and built anew.
        if (cues_[known->second].driven == driven) return TakeInChanges(cue, known->second);
        Forget(known->second);
    }
    // A position of -1 marks a free slot, which is used again before the vectors grow. Both
    // vectors grow together, since one index serves both.
    const auto place = std::ranges::find(positions_, -1);
    const auto index = static_cast<std::uint32_t>(place - positions_.begin());
    if (place == positions_.end()) {
        positions_.emplace_back();
        cues_.emplace_back();
    }
    indices_[cue.handle] = index;
    // Must be set before the changes are written, as PlaceOf reads it to find where they belong.
    positions_[index] = cue.position;
    KnownCue& taken = cues_[index] = {cue.handle, ChangesOf(cue), std::move(driven), cue.recordMode};
    // SetValues and ForEachIn take it for granted that each attribute of the table has an entry,
    // so both tables are added first.
    AddMissing(taken.values);
    AddMissing(taken.driven);
    SetValues(index, taken.values);
    ForEachIn(attributes_, taken.driven, [&](Attribute& attribute, RowTableClass::Row isMoved) {
        ChangeBy(index, attribute).isMovedByEffect = isMoved[0] != 0;
    });
}

/// Most edits change few of a cue's values, and none of what its effects move.
void CueTracking::TakeInChanges(const CueClass& cue, std::uint32_t index) {
    KnownCue& taken = cues_[index];
    RowTableClass values = ChangesOf(cue);
    const auto [gone, changed] = Compare(taken.values, values);
    // Only new or changed attributes can lack an entry; the gone ones got theirs when the cue was
    // taken in earlier.
    AddMissing(changed);
    SetValues(index, changed);
    ForEachIn(attributes_, gone, [&](Attribute& attribute, RowTableClass::Row) {
        // The change is sure to exist, because the attribute was among the values taken in last
        // time.
        const auto change = PlaceOf(index, attribute);
        change->hasValue = false;
        // If an effect of the cue still drives the attribute, the change stays without a value to
        // carry that movement.
        if (taken.driven.FindInRanges(attribute.handle.value()) < 0) attribute.changes.erase(change);
    });
    taken.values = std::move(values);
    taken.recordMode = cue.recordMode;
}

// Leaves isMovedByEffect as it is, so values and effects can be written independently into the
// same change.
void CueTracking::SetValues(std::uint32_t index, const RowTableClass& values) {
    ForEachIn(attributes_, values, [&](Attribute& attribute, RowTableClass::Row value) {
        Change& change = ChangeBy(index, attribute);
        change.hasValue = true;
        change.value = static_cast<std::int32_t>(value[0]);
    });
}

void CueTracking::Forget(std::uint32_t index) {
    const auto forget = [&](Attribute& attribute, RowTableClass::Row) {
        const auto change = PlaceOf(index, attribute);
        // An attribute can be in both tables, and then the first pass has already erased its
        // change. PlaceOf then gives the end or a later cue's change, which mustn't be erased.
        if (change != attribute.changes.end() && change->cue == index) attribute.changes.erase(change);
    };
    KnownCue& cue = cues_[index];
    ForEachIn(attributes_, cue.values, forget);
    ForEachIn(attributes_, cue.driven, forget);
    indices_.erase(cue.handle);
    // Comes after the erasing, which still needs the position, and frees the slot for TakeIn.
    positions_[index] = -1;
    cue = {};
}

void CueTracking::AddMissing(const RowTableClass& table) {
    // Collected apart so that next stays valid during the walk; inserting into attributes_ at once
    // could move its elements.
    std::vector<Attribute> missing;
    auto next = attributes_.begin();
    table.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row) {
        const Handle handle(cell);
        if (next == attributes_.end() || next->handle != handle) {
            next = std::ranges::lower_bound(attributes_, handle, {}, &Attribute::handle);
        }
        const bool isKnown = next != attributes_.end() && next->handle == handle;
        isKnown ? void(++next) : missing.push_back({handle, {}});
    });
    if (missing.empty()) return;
    const auto middle = attributes_.insert(attributes_.end(), std::make_move_iterator(missing.begin()),
                                           std::make_move_iterator(missing.end()));
    // The merge needs both parts in ascending order, so it relies on the table giving its
    // attributes that way.
    std::ranges::inplace_merge(attributes_, middle, {}, &Attribute::handle);
}

void CueTracking::NoteBlocks() {
    firstRecorded_.clear();
    blocks_.clear();
    // Slots are in no particular order of position, hence the sort at the end, which IsBlocked
    // needs for its early stop.
    for (std::size_t index = 0; index < cues_.size(); ++index) {
        const RecordMode mode = cues_[index].recordMode;
        if (positions_[index] != -1 && IsBlock(mode))
            blocks_.push_back({positions_[index], mode == RecordMode::BlockAll});
    }
    std::ranges::sort(blocks_, {}, &Block::position);
}

template <class Attributes, class Visit>
void CueTracking::ForEachIn(Attributes& attributes, const RowTableClass& table, const Visit& visit) {
    auto next = attributes.begin();
    table.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row payload) {
        // Attributes that are neighbours in the table are nearly always neighbours here too.
        const Handle handle(cell);
        // The search is skipped when the next entry already fits. There is no check for an
        // attribute without an entry: the visitor would then get a wrong one or the end.
        if (next == attributes.end() || next->handle != handle) {
            next = std::ranges::lower_bound(attributes, handle, {}, &Attribute::handle);
        }
        if (attributes.end() - next > ahead) PrefetchChanges(next[ahead]);
        visit(*next++, payload);
    });
}

void CueTracking::PrefetchChanges(const Attribute& attribute) {
    // The last change is the one ChangesUntil looks at first. An empty list has no back to ask
    // for.
    if (!attribute.changes.empty()) Prefetch<1>(&attribute.changes.back());
}

const CueTracking::Attribute* CueTracking::FindAttribute(Handle handle) const {
    const auto found = std::ranges::lower_bound(attributes_, handle, {}, &Attribute::handle);
    return found == attributes_.end() || found->handle != handle ? nullptr : &*found;
}

/// Where the change by a cue stands, or belongs.
std::vector<CueTracking::Change>::iterator CueTracking::PlaceOf(std::uint32_t cue, Attribute& attribute) const {
    // Gives the first change at or after the cue's position, so callers that can't be sure the cue
    // has one must compare its cue index.
    return std::ranges::lower_bound(attribute.changes, positions_[cue], {}, [this](Change c) { return PositionOf(c); });
}

// Inserts an empty change where the cue has none yet, which keeps the list sorted. A later
// insertion into the same attribute can invalidate the reference.
CueTracking::Change& CueTracking::ChangeBy(std::uint32_t cue, Attribute& attribute) const {
    const auto place = PlaceOf(cue, attribute);
    if (place != attribute.changes.end() && place->cue == cue) return *place;
    return *attribute.changes.insert(place, {cue, false, false, 0});
}

// --- Answers ---

std::span<const CueTracking::Change> CueTracking::ChangesUntil(const Attribute& attribute, int position) const {
    // Most lists are played and edited near their ends, so the search begins there.
    const std::vector<Change>& changes = attribute.changes;
    if (changes.empty() || PositionOf(changes.back()) <= position) return changes;
    const auto end = std::ranges::upper_bound(changes, position, {}, [this](Change c) { return PositionOf(c); });
    return {changes.begin(), end};
}

/// The value that some changes give an attribute, at a position before the next change; nothing when there are none and
/// no cue blocks the attribute.
std::optional<std::int32_t> CueTracking::FindValue(Handle attribute, std::span<const Change> changes,
                                                   int position) const {
    // Changes that come from effects alone are passed over, so a value set earlier goes on through
    // them.
    const auto last = std::ranges::find_if(changes | std::views::reverse, hasValue);
    const bool isSet = last != changes.rend();
    const bool isLeft = isSet && last->value == leftToOthers;
    // Only blocks after the last value count. A value at 3 with an effective block at 5 gives 0 at
    // position 7, but a value recorded at 5 itself stands.
    if (IsBlocked(attribute, isSet ? PositionOf(*last) : -1, position, isLeft)) return 0;
    if (isSet && !isLeft) return last->value;
    // Reaching this with an older or no value found means that the newest change is an effect
    // alone.
    if (last == changes.rbegin()) return {};  // no cue has set it, or the last one leaves it to others
    // An effect without a value moves the attribute around its default.
    const AttributeClass* const resting = PtrMapClass::Find(attributePool, attribute);
    return resting == nullptr ? 0 : resting->defaultValue;
}

bool CueTracking::Find(const Attribute& attribute, int position, TrackedValue& tracked) const {
    const std::span changes = ChangesUntil(attribute, position);
    const std::optional<std::int32_t> value = FindValue(attribute.handle, changes, position);
    if (!value) return false;
    tracked.attribute = attribute.handle;
    tracked.value = *value;
    // The source is the newest change even if it has no value, so a cue that only moves the
    // attribute by an effect becomes its source.
    if (!changes.empty()) tracked.source = PositionOf(changes.back());
    if (tracked.source == position) {
        const Change& own = changes.back();
        const std::span before = changes.first(changes.size() - 1);
        tracked.direction = ValueFlag::Unmoved;
        if (own.hasValue) {
            // The own change is left out and the search ends one position earlier, so a block in
            // this very cue doesn't alter what was there before.
            tracked.direction =
                DirectionOf(attribute.handle, *value, FindValue(attribute.handle, before, position - 1));
        }
        // Comes last because movement by an effect outweighs the direction of the value.
        if (own.isMovedByEffect) tracked.direction = ValueFlag::Rising;
    } else if (IsBlocked(attribute.handle, position - 1, position)) {
        tracked.direction = ValueFlag::Unmoved;
    }
    return true;
}

std::optional<TrackedValue> CueTracking::Find(Handle attribute, int position) const {
    const Attribute* const known = FindAttribute(attribute);
    // An attribute without changes still goes through the full search, since a block can give its
    // intensity a value of 0.
    const Attribute unknown{attribute, {}};
    TrackedValue tracked;
    if (!Find(known == nullptr ? unknown : *known, position, tracked)) return {};
    return tracked;
}

CueState CueTracking::GetState(int position) const {
    CueState state;
    state.reserve(attributes_.size());
    for (auto attribute = attributes_.begin(); attribute != attributes_.end(); ++attribute) {
        if (attributes_.end() - attribute > ahead) PrefetchChanges(attribute[ahead]);
        // The entry is filled in place and taken off again when the attribute has no value here.
        if (!Find(*attribute, position, state.emplace_back())) state.pop_back();
    }
    // blocks_ is sorted, so if its first lies beyond the position, none applies.
    if (blocks_.empty() || blocks_.front().position > position || fixturePool == nullptr) return state;
    // Then the blocked intensities that no cue records.
    const auto known = static_cast<std::ptrdiff_t>(state.size());
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        const Handle intensity = Handle::Attribute(intensityId, fixture->number());
        // Attributes with an entry were dealt with by the loop above; adding them again would make
        // duplicates.
        if (FindAttribute(intensity) != nullptr) continue;
        if (const auto tracked = Find(intensity, position)) state.push_back(*tracked);
    }
    // FindTracked searches by attribute, so the added intensities have to be merged into order.
    std::ranges::inplace_merge(state, state.begin() + known, {}, &TrackedValue::attribute);
    return state;
}

CueState CueTracking::GetOwnState(int position) const {
    CueState state;
    const auto place = std::ranges::find(positions_, position);
    if (place == positions_.end()) return state;
    const KnownCue& cue = cues_[static_cast<std::size_t>(place - positions_.begin())];
    // Goes by the recorded values alone: what only an effect drives isn't included, and what the
    // cue lets go drops out because Find gives nothing for it.
    ForEachIn(attributes_, cue.values, [&](const Attribute& attribute, RowTableClass::Row) {
        if (!Find(attribute, position, state.emplace_back())) state.pop_back();
    });
    return state;
}

// Collects values for attributes that are not in the pool, though cues still hold changes for
// them.
CueState CueTracking::GetAbsentState(int position) const {
    CueState state;
    for (const Attribute& attribute : attributes_) {
        if (PtrMapClass::Find(attributePool, attribute.handle) != nullptr) continue;
        if (!Find(attribute, position, state.emplace_back())) state.pop_back();
    }
    return state;
}

template <class IsWanted>
std::optional<CueTracking::NextValue> CueTracking::FindNextWhere(Handle attribute, int position,
                                                                 const IsWanted& isWanted) const {
    const Attribute* const known = FindAttribute(attribute);
    if (known == nullptr) return {};
    // Skips what lies before the position, so a change at the position itself counts as next.
    const std::span later = std::span(known->changes).subspan(ChangesUntil(*known, position - 1).size());
    const auto next = std::ranges::find_if(later, isWanted);
    if (next == later.end()) return {};
    return NextValue{PositionOf(*next), next->value};
}

// May return a mark as the value; FindNextUnmarked goes past those.
std::optional<CueTracking::NextValue> CueTracking::FindNext(Handle attribute, int position) const {
    return FindNextWhere(attribute, position, givesValue);
}

std::optional<CueTracking::NextValue> CueTracking::FindNextUnmarked(Handle attribute, int position) const {
    return FindNextWhere(attribute, position, [](Change change) { return givesValue(change) && !isMark(change); });
}

std::optional<TrackedValue> CueTracking::FindUnderMarks(Handle attribute, int position) const {
    const Attribute* const known = FindAttribute(attribute);
    if (known == nullptr) return {};
    for (const Change change : ChangesUntil(*known, position) | std::views::reverse) {
        if (isMark(change)) {
            // Steps to just before the mark. With 50 at position 2 and marks at 4 and 5, a query
            // at 6 goes to 4, then to 3, stops at the real value and finds 50.
            position = PositionOf(change) - 1;
        } else if (change.hasValue) {
            break;
        }
    }
    return Find(attribute, position);
}

/// By fixture number the first cue that records the fixture.
const std::vector<int>& CueTracking::FirstRecorded() const {
    if (!firstRecorded_.empty()) return firstRecorded_;
    // Keeps the vector from being empty, so that it counts as built even if no cue records
    // anything. NoteBlocks clears it to have it built again.
    firstRecorded_.push_back(never);
    for (const Attribute& attribute : attributes_) {
        // The changes are sorted by position, so the first match is the attribute's earliest; the
        // minimum is then taken over the fixture's attributes.
        const auto first = std::ranges::find_if(attribute.changes, givesValue);
        if (first == attribute.changes.end()) continue;
        const std::size_t number = attribute.handle.fixtureNumber();
        if (number >= firstRecorded_.size()) firstRecorded_.resize(number + 1, never);
        firstRecorded_[number] = std::min(firstRecorded_[number], PositionOf(*first));
    }
    return firstRecorded_;
}

bool CueTracking::HasFixture(std::uint32_t number, int position) const {
    return number < FirstRecorded().size() && FirstRecorded()[number] <= position;
}

// Looks only at the last change with a value and takes no account of blocks, unlike FindValue.
bool CueTracking::IsLeftToOthers(Handle attribute, int position) const {
    const Attribute* const known = FindAttribute(attribute);
    if (known == nullptr) return false;
    const std::span changes = ChangesUntil(*known, position);
    const auto last = std::ranges::find_if(changes | std::views::reverse, hasValue);
    return last != changes.rend() && last->value == leftToOthers;
}

// Looks for a block after the one position and up to the other, newest first. With blocks at 2 and
// 8, a range after 3 until 7 skips 8 and stops at 2, so nothing blocks.
bool CueTracking::IsBlocked(Handle attribute, int after, int until, bool isLeftToOthers) const {
    if (blocks_.empty() || attribute.attributeId() != intensityId) return false;
    for (const Block& block : blocks_ | std::views::reverse) {
        if (block.position <= after) break;
        if (block.position > until) continue;
        if (block.isForAll) return true;
        // A block that isn't for all spares an intensity that was let go, and fixtures that no cue
        // has recorded up to the block.
        if (!isLeftToOthers && HasFixture(attribute.fixtureNumber(), block.position)) return true;
    }
    return false;
}
