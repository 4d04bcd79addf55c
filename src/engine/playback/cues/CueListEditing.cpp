/*
 * Edits the cues of a list that may be playing: creates and deletes cues, turns them into block
 * cues and back, and writes or drops single values. A cue's own values lie in its value table,
 * while markTable tells of some attributes that they return to an origin or are left to others.
 * Code that changes a cue's values saves the cue for undo first and sets its changed flags
 * afterwards. Inserting and deleting also shift positions, so the list's current index is moved
 * along with them. Unblocking ends in a comparison with the cue before, which drops values that
 * merely repeat what tracks in.
 */
#include <algorithm>
#include <utility>

#include "core/EngineState.h"
#include "core/RangeEdit.h"
#include "core/ShowModified.h"
#include "playback/ItemReferences.h"
#include "playback/cues/CueListClass.h"
#include "playback/cues/EffectBarrier.h"
#include "playback/cues/KeptLook.h"
#include "playback/cues/ValueMarks.h"
#include "playback/recording/StoredValues.h"
#include "playback/undo/Undo.h"
#include "values/AttributeRows.h"
#include "values/FixtureClass.h"
#include "values/SessionState.h"

CueClass& CueListClass::InsertCue(int number) {
    const int count = GetItemCount();
    CueClass& cue = *FindOrCreateItem(number);
    // FindOrCreateItem may hand back a cue that exists already. Only a grown count shows that this
    // one is new; an existing cue keeps its own times.
    if (GetItemCount() > count) {
        // A new cue at or before the current position pushes the current cue up by one. With the
        // index at 3 and the new cue at 2, the cue that was at 3 is now at 4.
        if (cue.position <= GetCurrentIndex()) SetCurrentIndex(GetCurrentIndex() + 1);
        cue.mibWaitMs = showSettings->newCueMibWaitMs;
        cue.mibFadeMs = showSettings->newCueMibFadeMs;
    }
    cue.TouchChangeCounters();
    return cue;
}

// With fixtures null the whole cue goes; otherwise only the values of those fixtures go and the
// cue stays in the list. Returns false when there is no cue at the position.
bool CueListClass::DeleteCue(const SessionState* session, int position, bool carriesOn, const RowTableClass* fixtures) {
    CueClass* const cue = GetItem(position);
    if (cue == nullptr) return false;
    const UndoStep step(session, LastEdit::Deletion);
    const ValueFilter filter{fixtures};
    EndReferencesTo(cue->handle, filter);
    // Has to come before TakeOut, because it reads the cue's values and finds the next cue by the
    // position that this one still holds.
    if (carriesOn) CarryValuesOn(*cue, filter);
    // Both answers are needed later but must be taken now, as TakeOut may change run.currentIndex:
    // with the index at 4, deleting position 2 leaves it at 3.
    const bool isPlayed = run.currentIndex >= position;
    const bool isOnStage = !run.isReleased && run.currentIndex == position && fixtures == nullptr;
    if (fixtures == nullptr) {
        TakeOut(*cue, carriesOn);
    } else {
        SaveForUndo(*cue);
        // A copy, so that removing values from the cue doesn't change the table that is being
        // walked.
        const RowTableClass values = cue->values;
        values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row) {
            if (filter.IsForFixture(Handle(attribute).fixture())) cue->values.RemoveFromRanges(attribute);
        });
        // The order of intensities is kept apart from the value table, so the fixtures must be
        // taken out here as well.
        std::erase_if(cue->intensityOrder, [&](Handle fixture) { return filter.IsForFixture(fixture); });
        cue->SetChangedFlags();
    }
    if (isPlayed && consolePersonality == personality::asserting) {
        ShowEdit(CueTime::Assert, CueTime::Assert);
    } else if (isOnStage) {
        // GetIndexAt and Advance read this flag until a cue starts again. Since the index already
        // stands on a neighbour of the deleted cue, a step towards that side must not count it as
        // passed.
        run.isCueGone = true;
        // If TakeOut left the index in place, the cue behind has moved up into it. Deleting
        // current cue 2 of several gives index 1 and false without carrying on, but index 2 and
        // true with it. Deleting position 0 also gives true.
        run.isBehindGone = run.currentIndex == position;
        // The cue that has moved into its place has not been played, and Go must not pass it over.
        if (run.isBehindGone && FindCue(run.nextItem) == nullptr) SetNextItem(GetItemHandle(position));
    }
    NextSequenceNumber(changeStamp);
    SetShowModified(true);
    return true;
}

/// Copies the cue's values into the next cue, except where that has its own, and the effects that go on there. The
/// lights that one of them puts out as a block cue stay out.
void CueListClass::CarryValuesOn(const CueClass& cue, const ValueFilter& filter) {
    constexpr RowTableClass::Cell out = 0;
    CueClass* const next = GetItem(cue.position + 1);
    // Behind the last cue there is nothing to carry to, so its values just go.
    if (next == nullptr) return;
    SaveForUndo(*next);
    // Effects go along only when the whole cue is deleted, not when some fixtures are taken out of
    // it.
    if (filter.fixtures == nullptr) KeepEffectsOf(cue, *next);
    cue.values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row value) {
        const bool isWanted = filter.IsForFixture(Handle(attribute).fixture());
        if (!isWanted || next->values.FindInRanges(attribute) >= 0) return;
        // Looked up before the block rule, because a value that is left to others goes along with
        // its mark even into a block cue.
        const bool isLeft = IsLeftToOthers(cue, Handle(attribute));
        if (IsBlock(next->recordMode) && !isLeft && Handle(attribute).attributeId() == intensityId) {
            next->values.AddToRanges(attribute, out);
            return;
        }
        next->values.AddToRanges(attribute, value);
        // The mark must go along with the value, or the next cue would hold it as a plain value of
        // its own and lose the origin to which it returns.
        if (const Handle origin = FindReturning(cue, Handle(attribute))) {
            next->markTable.AddToRanges(attribute, origin.value());
        }
        if (isLeft) next->markTable.AddToRanges(attribute, leftToOthers);
    });
    // A solo list lets go of them by itself.
    const bool endsBlock =
        IsBlock(cue.recordMode) && !IsBlock(next->recordMode) && filter.fixtures == nullptr && !IsSolo();
    // A block cue keeps earlier lights from tracking past it. If it goes and the next cue is no
    // block cue, a lamp lit in the cue before would come back there. So each lit intensity for
    // which the next cue has no value, even after the copying above, gets 0. Without a state the
    // loop has nothing to do.
    const std::optional<CueState> before = endsBlock ? GetCueState(cue.position - 1) : std::nullopt;
    for (const TrackedValue& value : before.value_or(CueState())) {
        const RowTableClass::Cell attribute = value.attribute.value();
        const bool isLit = value.attribute.attributeId() == intensityId && value.value != 0;
        if (isLit && next->values.FindInRanges(attribute) < 0) next->values.AddToRanges(attribute, out);
    }
    next->SetChangedFlags();
}

// Takes the cue out of the list and the pool and corrects the current index. The position is
// copied first, since the cue isn't read again once it has left the pool.
void CueListClass::TakeOut(CueClass& cue, bool hasCarriedOn) {
    const int position = cue.position;
    if (cue.run.timingFade) cue.TimingEnded();
    cuePool->Remove(RemoveItemAt(position));
    int& current = run.currentIndex;
    const bool standsForDeleted = hasCarriedOn && current == position;
    if (current >= GetItemCount()) {
        // The last cue was current and is gone, so the list stands on the new last one, or on 0
        // when it is empty.
        current = std::max(GetItemCount() - 1, 0);
    } else if (current >= position && current > 0 && !standsForDeleted) {
        // Cues behind the deleted one move up, so the index follows them. If the current cue
        // itself went, this steps to the one before it, unless its values were carried on: then
        // the next cue stands for it and the index stays.
        --current;
    }
}

CueListClass* MapCueListClass::CreateImportedCueList(const QString& name, Handle handle, int order) {
    constexpr std::size_t firstOfSecondGroup = 3;
    CueListClass* const list = CreateList(name, handle, order);
    // Checked after CreateList, so it is the list that brings the number to three that starts the
    // second group.
    if (orderedLists.size() == firstOfSecondGroup) list->groupStart = 1;
    if (showSettings != nullptr) list->mibSuppress = showSettings->newListsSuppressMib;
    RenumberLists();
    return list;
}

void MapCueListClass::DeleteList(Handle handle) {
    CueListClass* const list = Find(handle);
    // A list that still plays is released while it exists. The empty cue state means that no fade
    // is kept for a following cue to take over.
    if (list != nullptr && !list->run.isReleased) list->ReleaseFor({}, 0, {}, {});
    MapRelatedListsClass::DeleteList(handle);
}

// Writes the full state of each cue in the range into the cue itself, so that it no longer depends
// on what tracks in. A null last cue means the first one alone.
void CueListClass::MakeBlockCues(Handle first, Handle last, bool allFixtures) {
    const auto [from, to] = FindRange(first, last);
    for (int position = from; position <= to; ++position) {
        CueClass* const cue = GetItem(position);
        if (cue == nullptr) continue;
        SaveForUndo(*cue);
        const CueTracking& tracking = GetTracking();
        // Worked out before the cue gets new values. It holds what tracks in as well as what the
        // cue records.
        const CueState state = tracking.GetState(position);
        for (const FixtureClass* fixture : fixturePool->fixtures()) {
            for (const AttributeClass* attribute : fixture->attributes) {
                const Handle handle = attribute->handle;
                if (attribute->GetAttributeId() == colorModelId) continue;
                // A list block takes in only the attributes that the list records; with
                // allFixtures every fixture's attributes are written, apart from the colour model.
                if (!allFixtures && !tracking.Records(handle)) continue;
                const TrackedValue* const tracked = FindTracked(state, handle);
                // An attribute that no cue has set so far gets its default, so that the block is
                // complete.
                const std::int32_t value = tracked == nullptr ? attribute->defaultValue : tracked->value;
                const bool isMarked = IsLeftToOthers(*cue, handle) || FindReturning(*cue, handle);
                // The value is now the cue's own, so a mark that hands the attribute to others or
                // back to an origin must go.
                if (isMarked) cue->markTable.RemoveFromRanges(handle.value());
                cue->values.AddToRanges(handle.value(), static_cast<RowTableClass::Cell>(value));
            }
        }
        cue->recordMode = allFixtures ? RecordMode::BlockAll : RecordMode::BlockList;
        cue->SetChangedFlags();
        cue->TouchChangeCounters();
    }
    if (from > to) return;
    // Only if the current cue lies in the range does the stage need the edit, and then without any
    // fade.
    if (run.currentIndex >= from && run.currentIndex <= to) ShowEdit(0, 0);
    SetShowModified(true);
}

void CueListClass::UnblockCues(Handle first, Handle last, const RowTableClass* fixtures) {
    const auto [from, to] = FindRange(first, last);
    // Nothing tracks into the first cue.
    for (int position = std::max(from, 1); position <= to; ++position) {
        CueClass* const cue = GetItem(position);
        if (cue == nullptr || cue->values.IsEmpty()) continue;
        SaveForUndo(*cue);
        // The mode has to change first, because RemoveTrackedDuplicates returns at once for a
        // block cue.
        if (IsBlock(cue->recordMode)) {
            cue->recordMode = RecordMode::Live;
            cue->SetChangedFlags();
        }
        RemoveTrackedDuplicates(*cue, fixtures);
        cue->TouchChangeCounters();
    }
    if (from <= to) SetShowModified(true);
}

namespace {
/// Whether two attributes of a fixture belong together, as the components of a colour do.
bool IsPartner(const AttributeClass& attribute, const AttributeClass& other) {
    constexpr std::uint32_t frameIds[] = {15, 16, 26};
    const std::uint32_t id = attribute.GetAttributeId();
    const std::uint32_t otherId = other.GetAttributeId();
    // Attributes of different families never belong together. Below, the first attribute's id
    // decides which rule applies, so swapping the two arguments can change the answer.
    if (attribute.family != other.family) return false;
    switch (attribute.family) {
        case positionFamily:
            if (id == panTiltModeId) return false;
            // Pan and tilt need only each other. Other attributes of this family go with whatever
            // else in it moves.
            return id == panId ? otherId == tiltId : id == tiltId ? otherId == panId : true;
        case colorFamily:
            return IsColorComponent(id);
        case beamFamily:
            return std::ranges::count(frameIds, id) > 0 && std::ranges::count(frameIds, otherId) > 0;
        default:
            return false;
    }
}

/// The programmer holds the attribute over another source than the list, which has another value.
bool IsHeldOverOthers(AttributeClass& attribute, Handle list) {
    // With a single fade and no looks, nothing can lie under the programmer's value.
    const bool hasSeveral = attribute.firstFade != nullptr && attribute.firstFade->nextOfAttribute != nullptr;
    if (!hasSeveral && attribute.looks == nullptr) return false;
    FadeClass* const manual = attribute.FindFade(liveBuffer, manualSource);
    const bool isHeld = manual != nullptr && (manual->state & ValueFlag::Held) != 0;
    if (!isHeld) return false;
    // The end value counts, so a fade still under way doesn't change the answer.
    const std::int32_t held = manual->GetLastEndValue();
    AttributeClass::ValueUnder under = attribute.GetValueUnder(*manual);
    // Decided at once if the value beneath equals the held one or doesn't come from this list.
    if (under.value == held || under.fade == nullptr || under.fade->movement.parent != list) return under.value != held;
    under = attribute.GetValueUnder(*under.fade);  // the list itself may hide others
    // The list's own value differs, so what lies below it decides. With 80 held over the list's
    // 50, a source at 30 beneath gives true; one at 80, or none, gives false.
    return (under.fade != nullptr || under.isOfLook) && under.value != held;
}

/// The colour or place of a lamp that the cue lights.
bool IsLookOfLitLamp(const AttributeClass& attribute, const CueClass& cue) {
    if ((attribute.family & (colorFamily | positionFamily)) == 0) return false;
    const Handle intensity = Handle::Attribute(intensityId, attribute.handle.fixtureNumber());
    // A negative row means that the cue doesn't record the lamp's intensity. Such a lamp counts as
    // unlit, as does one recorded at 0.
    const int row = cue.values.FindInRanges(intensity.value());
    return row >= 0 && cue.values.GetPayload(row)[0] != 0;
}

/// A value that a cue records anew. What mostly decides about it is at hand, for the attributes lie far apart in
/// memory.
struct RepeatedValue {
    const AttributeClass* attribute;
    Handle handle;
    AttributeFamily family;
};

/// What a cue moves of what tracks into it.
class MovedAttributes {
  public:
    void Add(const AttributeClass& attribute) {
        const std::size_t number = attribute.handle.fixtureNumber();
        if (number >= fixtures_.size()) fixtures_.resize(number + 1);
        OfFixture& fixture = fixtures_[number];
        fixture.families |= attribute.family;
        // Chains the entries of a fixture through their indices. If fixture 7 is added, then 9,
        // then 7 again, the entries 0, 1 and 2 have -1, -1 and 0 as before, and a walk for fixture
        // 7 visits 2, then 0.
        moved_.push_back({&attribute, std::exchange(fixture.last, std::ssize(moved_))});
    }
    /// The attribute itself, or one that can't be recorded without it, such as the rest of a colour.
    bool HasPartOf(const RepeatedValue& value) const {
        const std::size_t number = value.handle.fixtureNumber();
        // The collected family bits rule out most values without following the chain.
        if (number >= fixtures_.size() || (fixtures_[number].families & value.family) == 0) return false;
        std::ptrdiff_t next = fixtures_[number].last;
        for (; next != none; next = moved_[static_cast<std::size_t>(next)].before) {
            const AttributeClass* const other = moved_[static_cast<std::size_t>(next)].attribute;
            if (other == value.attribute || IsPartner(*value.attribute, *other)) return true;
        }
        return false;
    }

  private:
    static constexpr std::ptrdiff_t none = -1;
    struct Moved {
        const AttributeClass* attribute;
        std::ptrdiff_t before;  ///< of the same fixture
    };
    struct OfFixture {
        std::uint32_t families = 0;
        std::ptrdiff_t last = none;
    };
    std::vector<OfFixture> fixtures_;  ///< by number
    std::vector<Moved> moved_;
};
}  // namespace

/// Compares the cue with the one before it. The list hasn't learnt of its values yet, and needn't of those that go.
void CueListClass::RemoveTrackedDuplicates(CueClass& cue, const RowTableClass* fixtures) {
    // The first cue has nothing before it to repeat, and a block cue holds repeated values on
    // purpose.
    if (cue.position == 0 || cue.values.IsEmpty() || IsBlock(cue.recordMode)) return;
    const ValueFilter filter{fixtures};
    const CueState before = *GetCueState(cue.position - 1);
    auto next = before.begin();  // both ascend
    std::vector<RepeatedValue> repeated;
    MovedAttributes moved;
    ForEachAttributeIn(cue.values, [&](AttributeClass& attribute, RowTableClass::Row payload) {
        while (next != before.end() && next->attribute < attribute.handle) ++next;
        const bool tracksIn = next != before.end() && next->attribute == attribute.handle;
        const auto present = tracksIn ? std::optional(next->value) : std::nullopt;
        const auto value = static_cast<std::int32_t>(payload[0]);
        // Noted ahead of the fixture filter, since whatever the cue moves can make other values
        // necessary.
        if (DirectionOf(attribute.handle, value, present) != ValueFlag::Unmoved) return moved.Add(attribute);
        if (attribute.fixture == nullptr || !filter.IsFor(attribute)) return;
        // Without its own value the cue would leave the attribute to others that the operator has overruled. What no
        // earlier cue has, the list would also let go of, or leave to those that had the lamp ready in the dark.
        const auto isNeeded = [&] {
            const bool isNew = !tracksIn;
            return (isNew && (IsLookOfLitLamp(attribute, cue) || attribute.FindFade(liveBuffer, handle))) ||
                   IsHeldOverOthers(attribute, handle);
        };
        // Only a candidate so far: a partner that moves may come later in the walk, so the
        // decision waits until all moves are collected.
        if (!isNeeded()) repeated.push_back({&attribute, attribute.handle, attribute.family});
    });
    ForEachAttributeIn(FindDrivenAttributes(cue), [&](const AttributeClass& attribute, RowTableClass::Row isMoved) {
        // An attribute that the cue's effects move counts as moved too, even if its recorded value
        // repeats.
        if (isMoved[0] != 0) moved.Add(attribute);
    });
    RowTableClass gone = RowTableClass::RangeList();
    for (const RepeatedValue& value : repeated) {
        const RowTableClass::Cell cell = value.handle.value();
        // When a cue changes one component of a colour and repeats the others, the others stay. A
        // marked value stays as well, because its mark says more than the number does.
        if (!moved.HasPartOf(value) && cue.markTable.FindInRanges(cell) < 0) gone.AddToRanges(cell);
    }
    // Leaves before SaveForUndo, so a cue without repeats is neither saved nor changed.
    if (gone.IsEmpty()) return;
    SaveForUndo(cue);
    RemoveValues(cue, gone);
    cue.SetChangedFlags();
    cue.Recompute(true);
}

// Makes the cue at the position give the wanted look, writing only what differs from its present
// state. Both sequences ascend by attribute and are merged in one pass.
void CueListClass::StoreChangedValues(int position, const KeptLook& look, const RowTableClass* fixtures) {
    const std::optional<CueState> present = GetCueState(position);
    if (!present) return;
    CueClass& cue = *GetItem(position);
    SaveForUndo(cue);
    const ValueFilter filter{fixtures};
    {
        RangeEdit edit(cue.values);
        RangeEdit marks(cue.markTable);
        OriginFinder finder(*this);
        auto wanted = look.values.begin();
        // Runs in step with look.values, so it may advance only when a wanted value is used up.
        auto origin = look.origins.begin();
        auto tracked = present->begin();
        while (wanted != look.values.end() || tracked != present->end()) {
            // The smaller handle goes first; with equal handles both sides are used up in the same
            // round.
            const bool isTracked =
                tracked != present->end() && (wanted == look.values.end() || tracked->attribute <= wanted->attribute);
            const Handle handle = isTracked ? tracked->attribute : wanted->attribute;
            const bool isWanted = wanted != look.values.end() && wanted->attribute == handle;
            const AttributeClass* const attribute = isWanted ? nullptr : attributePool->Find(handle);
            const TrackedValue now = isTracked ? *tracked++ : TrackedValue();
            if (!isWanted && attribute == nullptr) continue;
            // What tracks in but isn't in the look gets its default and is marked as left to
            // others. With A at 10 and B at 20 present, and B at 20 and C at 5 wanted, A is handed
            // over, B is normally skipped and C is written.
            const std::int32_t value = isWanted ? (wanted++)->value : attribute->defaultValue;
            const Handle mark = isWanted ? *origin++ : Handle(leftToOthers);
            // An edited cue may take the attribute from others, though with the value that the list had.
            const bool hasTurn = !mark || finder.Find(now) == mark;
            const bool isSame = isTracked && isWanted && now.value == value && hasTurn;
            // Skipping is possible here because the iterators have already moved on.
            if (isSame || !filter.IsForFixture(handle.fixture())) continue;
            edit.Set(handle.value(), {static_cast<RowTableClass::Cell>(value)});
            // Without a new mark an old one must go, or the value just written would still count
            // as belonging to its origin.
            mark ? marks.Set(handle.value(), {mark.value()}) : marks.Remove(handle.value());
        }
    }
    cue.SetChangedFlags();
}

/// The positions from one cue to another; none when a cue is missing or they stand the wrong way round.
std::pair<int, int> CueListClass::FindRange(Handle first, Handle last) const {
    const CueClass* const from = FindCue(first);
    const CueClass* const to = last ? FindCue(last) : from;
    // This pair makes the callers' loops run zero times and fails their test of from against to,
    // so the show isn't set as modified. Cues in the wrong order, such as 5 and 2, have the same
    // effect.
    if (from == nullptr || to == nullptr) return {0, -1};
    return {from->position, to->position};
}
