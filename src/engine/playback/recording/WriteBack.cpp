/*
 * Traces values changed in the programmer back to the looks and cues that they came from, and
 * records them there in one undoable step. FindUpdateSources lists the possible items, the caller
 * chooses among them, and WriteBack sorts each change into a chosen item or the cue. Both rely on
 * FindGiver, so that the list offered and the places used agree. Writing follows a fixed order:
 * collect values and effects, capture the looks to be kept, store into the items, restore those
 * looks, and only then let the programmer go.
 */
#include <algorithm>
#include <map>

#include "core/Level.h"
#include "core/ShowModified.h"
#include "playback/ItemReferences.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/KeptLook.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/AbsentParts.h"
#include "playback/recording/StoredValues.h"
#include "playback/recording/TakenValues.h"
#include "playback/undo/Undo.h"
#include "values/FixtureClass.h"
#include "values/RecordedItems.h"

// An update of several items at once: each changed value goes where it came from.

namespace {
using Outcome = RecordResult::Outcome;

bool Holds(const RunItemWithAttributesClass& item, Handle attribute) {
    return item.values.FindInRanges(attribute.value()) >= 0;
}

// An absent attribute also gives 0, so a caller that must tell the two apart asks Holds first.
std::int32_t ValueIn(const RunItemWithAttributesClass& item, Handle attribute) {
    const int row = item.values.FindInRanges(attribute.value());
    return row < 0 ? 0 : static_cast<std::int32_t>(item.values.GetPayload(row)[0]);
}

/// The cue only returns the attribute to its default. A colour and a place count whole, and in a lamp that the cue
/// lights, white and the middle are values like others.
bool IsReturnedBy(const CueClass& cue, const AttributeClass& attribute) {
    // One component away from its default is enough: if the cue sets red to its default but green
    // to another value, red isn't merely returned either.
    const auto isSet = [&](const AttributeClass* part) {
        const bool belongs = part == &attribute || AreOneValue(*part, attribute);
        return belongs && Holds(cue, part->handle) && ValueIn(cue, part->handle) != part->defaultValue;
    };
    if (std::ranges::any_of(attribute.fixture->attributes, isSet)) return false;
    const AttributeClass* const intensity = attribute.fixture->GetIntensityAttribute();
    // The intensity is looked up by tracking, so a light that an earlier cue turned on counts as
    // lit here too.
    const auto level =
        intensity == nullptr ? std::nullopt : cue.GetCueList()->GetTracking().Find(intensity->handle, cue.position);
    return !level || level->value == intensity->defaultValue;
}

/// The item that gives an attribute its value.
struct Giver {
    // When this is set, the two other members are empty.
    Handle look;      ///< at full
    CueClass* cue{};  ///< that holds it, or from which it tracks
    Handle named;     ///< the look or cue that the value there refers to
};

/// A room plays a copy, which follows its memory.
Handle FindOriginal(Handle handle) {
    // Where any step of the way finds nothing, as for a look on a page without a parent, the
    // handle is returned unchanged.
    const LookClass* const look = PtrMapClass::Find(lookPool, handle);
    const LookPageClass* const page = look == nullptr ? nullptr : look->GetPage();
    const LookPageClass* const parent = page == nullptr ? nullptr : PtrMapClass::Find(lookPagePool, page->parentPage);
    const LookClass* const original = parent == nullptr ? nullptr : parent->FindItemByNumber(look->number);
    return original == nullptr ? handle : original->handle;
}

/// The look at full that gives the attribute its value, or would without the value set by hand.
Handle FindShownLook(const AttributeClass& attribute) {
    const Handle look = attribute.looks == nullptr ? Handle() : attribute.looks->source;
    if (recordedItems->GetLookLevel(look) != fullLevel) return {};
    // For an intensity the higher value wins, and a tie goes to the cue: a look at 200 over a cue
    // at 100 gives the value, a look at 100 doesn't. For other attributes the look counts under
    // the programmer only if no fade was chosen.
    const bool beatsCues =
        attribute.chosenFade == nullptr || (attribute.IsIntensity() && attribute.lookValue > attribute.chosenValue);
    const bool isUnderProgrammer = attribute.layer == AttributeData::Layer::Programmer && beatsCues;
    return (attribute.lastFlags & ValueFlag::FromLook) != 0 || isUnderProgrammer ? FindOriginal(look) : Handle();
}

// On stage this reads what plays now, and a look goes before a cue. Away from the stage only the
// given cue and its tracking count, so no look is ever returned and without a cue the result is
// empty.
Giver FindGiver(const AttributeClass& attribute, Handle buffer, CueClass* cue) {
    if (IsOnStage(buffer)) {
        if (const Handle look = FindShownLook(attribute)) return {look, nullptr, {}};
        const FadeClass* const waiting = attribute.FindWaitingFade();
        const FadeClass* const chosen = waiting == nullptr ? attribute.chosenFade : waiting;
        if (chosen == nullptr) return {};
        // The light moves in black: the fade belongs to a later cue that isn't played yet.
        if ((chosen->state & ValueFlag::Marked) != 0 && chosen->IsOfLaterCue()) return {};
        return {{}, PtrMapClass::Find(cuePool, chosen->movement.item), chosen->referredItem};
    }
    CueListClass* const list = cue == nullptr ? nullptr : cue->GetCueList();
    if (list == nullptr) return {};
    const auto tracked = list->GetTracking().Find(attribute.handle, cue->position);
    // A value held by the cue itself goes before a tracked one. Otherwise the holder is the
    // earlier cue that the value tracks from.
    CueClass* const holder = Holds(*cue, attribute.handle) ? cue : tracked ? list->GetItem(tracked->source) : nullptr;
    if (holder == nullptr) return {};
    const Handle named(static_cast<std::uint32_t>(ValueIn(*holder, attribute.handle)));
    // The stored number may be a plain level or a reference. It counts as a name only if an item
    // with that handle is found.
    return {{}, holder, FindRunItem(named) == nullptr ? Handle() : named};
}

/// One update: finds the item for each changed value, and records them.
class WritingBack {
  public:
    WritingBack(SessionState& session, std::span<const UpdateSource> chosen, const RecordRequest& how);
    RecordResult Write();

  private:
    bool IsChosen(Handle item, std::uint32_t role) const;
    Handle ChoosePlace(const TakenValue& value);
    void TakeEffects();
    void StoreInto(RunItemWithAttributesClass& item, const TakenValues& values) const;
    void LetGo(const TakenValues& taken) const;

    SessionState& session_;
    // This and the request below are only borrowed, so the object must not outlive the call that
    // made it.
    const std::span<const UpdateSource> chosen_;
    const RecordRequest& how_;
    const Handle buffer_;
    // Stays null when the cue wasn't chosen; values that find no other place are then not
    // recorded.
    CueClass* cue_ = nullptr;
    std::map<Handle, TakenValues> values_;  ///< by item
    std::map<Handle, std::vector<StoredEffect>> effects_;
    // Each list is entered once, and LetGo shows all of them anew.
    std::vector<CueListClass*> lists_;  ///< that play what was written
};

WritingBack::WritingBack(SessionState& session, std::span<const UpdateSource> chosen, const RecordRequest& how)
    : session_(session), chosen_(chosen), how_(how), buffer_(session.GetOutputBuffer()) {
    for (const UpdateSource& source : chosen) {
        const bool isCue = (source.roles & UpdateRole::TheCue) != 0 && CheckPlace(source.item) == Outcome::Stored;
        if (isCue) cue_ = PtrMapClass::Find(cuePool, source.item);
    }
}

// One matching role bit is enough. Asking for NamedByTheCue | NamedByPlayingCue, which is 0xA0000,
// accepts a source that has either. The place is checked again here, as the caller's choice may
// have been made some time ago.
bool WritingBack::IsChosen(Handle item, std::uint32_t roles) const {
    const auto isIt = [&](const UpdateSource& source) { return source.item == item && (source.roles & roles) != 0; };
    return item && std::ranges::any_of(chosen_, isIt) && CheckPlace(item) == Outcome::Stored;
}

/// The item that gets the value; empty when none was chosen for it.
Handle WritingBack::ChoosePlace(const TakenValue& value) {
    using namespace UpdateRole;
    // The request's item still serves to trace the values when the cue itself wasn't chosen; it
    // then receives nothing.
    CueClass* const cue = cue_ == nullptr ? PtrMapClass::Find(cuePool, how_.item) : cue_;
    const Giver giver = FindGiver(*value.attribute, buffer_, cue);
    // The places are tried from the most specific to the most general: the look that shows, the
    // item that the value refers to, the cue that plays it, and last the cue of the update.
    if (IsChosen(giver.look, ShownLook)) return giver.look;
    CueListClass* const list = giver.cue == nullptr ? nullptr : giver.cue->GetCueList();
    // The list is noted even if the value ends up in another item, because it has to be shown anew
    // once the programmer lets go.
    if (list != nullptr && std::ranges::find(lists_, list) == lists_.end()) lists_.push_back(list);
    const RunItemWithAttributesClass* const named = FindRunItem(giver.named);
    // A change that is itself a reference isn't written into the item that the old value named. It
    // replaces the reference in the cue instead.
    const bool isNumber = !RefersToItem(value.value);
    if (isNumber && named != nullptr && Holds(*named, value.attribute->handle) &&
        IsChosen(giver.named, NamedByTheCue | NamedByPlayingCue)) {
        return giver.named;
    }
    const bool isOther = giver.cue != nullptr && giver.cue != cue_ && Holds(*giver.cue, value.attribute->handle);
    // What that cue only returns to its default belongs to the current one, if that was chosen, too.
    const bool isItsPlace = isOther && IsChosen(giver.cue->handle, PlayingCue);
    // Without a cue to fall back on, even a value that is only returned to its default stays with
    // the cue that plays it.
    if (isItsPlace && (cue_ == nullptr || !IsReturnedBy(*giver.cue, *value.attribute))) return giver.cue->handle;
    return cue_ == nullptr ? Handle() : cue_->handle;
}

/// A changed effect goes to the item that has it. New effects, and those of items that weren't chosen, go to the cue.
void WritingBack::TakeEffects() {
    if (!IsOnStage(buffer_) || (how_.families & withEffects) == 0) return;
    const auto take = [&](const RunItemWithAttributesClass& item, ChangedEffects which) {
        if (auto effects = cueEffects->CollectChangedEffects(&item, item.parentHandle, which)) {
            effects_[item.handle] = std::move(*effects);
            cueEffects->KeepChangedEffects(item, which);
        }
    };
    // The other items take their own effects first. The cue comes last and is asked for those of
    // its list.
    for (const UpdateSource& source : chosen_) {
        const RunItemWithAttributesClass* const item = FindRunItem(source.item);
        if (item != nullptr && item != cue_ && CheckPlace(source.item) == Outcome::Stored) {
            take(*item, ChangedEffects::Own);
        }
    }
    if (cue_ != nullptr) take(*cue_, ChangedEffects::OfList);
}

RecordResult WritingBack::Write() {
    const TakenValues changes = TakeChanges({.buffer = buffer_, .filter = {how_.fixtures, how_.families}});
    TakenValues taken;
    // The changes come ascending by attribute, and appending keeps that order within each item.
    // Values without a place are left out of taken, so they stay in the programmer as unrecorded
    // changes.
    for (const TakenValue& value : changes) {
        const Handle place = ChoosePlace(value);
        if (!place) continue;
        values_[place].push_back(value);
        taken.push_back(value);
    }
    TakeEffects();
    RecordResult result;
    for (const auto& [item, values] : values_) result.items.push_back(item);
    for (const auto& [item, effects] : effects_) {
        if (!values_.contains(item)) result.items.push_back(item);
    }
    // Nothing has been stored up to here, and no undo step has been opened.
    if (result.items.empty()) return {Outcome::NothingToStore};

    // Lives until the end of the function, so that storing, the kept looks and the release in the
    // programmer fall into one step.
    const UndoStep step(&session_, LastEdit::Recording);
    std::vector<std::pair<CueClass*, KeptLook>> kept;
    for (const Handle handle : result.items) {
        CueClass* const cue = PtrMapClass::Find(cuePool, handle);
        if (cue == nullptr) continue;
        CueListClass& list = *cue->GetCueList();
        if (std::ranges::find(lists_, &list) == lists_.end()) lists_.push_back(&list);
        // The look to keep is that of the cue behind both the recorded and the current one. With
        // the recorded cue at position 3 and the list at 5, it is the one at 6; if the list is
        // released, the one at 4.
        const int last = std::max(cue->position, list.run.isReleased ? 0 : list.GetCurrentIndex());
        CueClass* const next = how_.keepsNext ? list.GetItem(last + 1) : nullptr;
        if (next != nullptr) kept.emplace_back(next, KeptLook(list, next->position));
    }
    // All kept looks were captured above, before the first store, since storing into one cue
    // changes what tracks into those behind it. For an item with effects only, the lookup adds an
    // empty set of values.
    for (const Handle handle : result.items) StoreInto(*FindRunItem(handle), values_[handle]);
    for (const auto& [next, look] : kept) next->GetCueList()->StoreChangedValues(next->position, look, nullptr);
    LetGo(taken);
    SetShowModified(true);
    return result;
}

// The item is saved before anything in it changes, and for an edit away from the stage it is also
// held there first. Values and effects go in next, and then what is derived from them is computed
// anew: flags, total time and change counters.
void WritingBack::StoreInto(RunItemWithAttributesClass& item, const TakenValues& values) const {
    SaveForUndo(item);
    const bool isOnStage = IsOnStage(buffer_);
    if (!isOnStage) HoldOnStage(item.handle);
    CueClass* const cue = item.handle.kind() == HandleKind::Cue ? static_cast<CueClass*>(&item) : nullptr;
    {
        const AbsentParts absent(item, values);
        StoreValues(item, values, (how_.families & withTimes) != 0);
    }
    if (const auto effects = effects_.find(item.handle); effects != effects_.end()) {
        cueEffects->SetEffects(item, effects->second);
    }
    if (cue != nullptr) {
        cue->SetChangedFlags();
        cue->Recompute(false);
    }
    item.UpdateTotalTime();
    item.TouchChangeCounters();
    const RowTableClass touched = FixturesOf(values);
    if (cue != nullptr) cue->GetCueList()->NoteEdited(*cue, AttributesOf(values), isOnStage);
    // Away from the stage only the links are rebuilt, so nothing that plays follows the edit.
    isOnStage ? ShowRecorded(item, {&touched}) : item.RebuildFixtureLinks();
}

/// The light stays as it is when the programmer lets go of it: no brighter cue lies under it, and no effect ends.
bool WouldShowAlike(FadeClass& manual) {
    const AttributeClass::ValueUnder under = manual.attribute->GetValueUnder(manual);
    return !manual.hasEffects && manual.TakeOver(under.value, under.priority) == manual.GetLastEndValue();
}

/// The programmer releases the recorded values, and the items give them to the stage.
void WritingBack::LetGo(const TakenValues& taken) const {
    // The marks are set for edits away from the stage too; only the release below needs the stage.
    MarkAsStored(taken, session_);
    if (!IsOnStage(buffer_)) return;
    const RowTableClass touched = FixturesOf(taken);
    // Recorded effects may reach lights whose values weren't touched, so with effects the lists
    // are shown without a fixture filter.
    for (CueListClass* list : lists_) list->ShowEdit(0, 0, {effects_.empty() ? &touched : nullptr});
    for (const auto& [item, values] : values_) {
        // Cues were handled through their lists above. A look has no list, so its values are
        // released one by one.
        if (item.kind() != HandleKind::Look) continue;
        for (const TakenValue& value : values) {
            // A cue that is shown anew may have ended the programmer's value.
            FadeClass* const manual = value.attribute->FindFade(liveBuffer, manualSource);
            if (manual == nullptr || !manual->IsManual()) continue;
            // FindShownLook gives the original of a copy, and the values were filed under that
            // same handle, so the comparison also holds when a room's copy is up.
            if (FindShownLook(*value.attribute) == item && WouldShowAlike(*manual)) {
                value.attribute->ReleaseManualValue(liveBuffer, manual->GetLeftMs(), 0, true);
            }
        }
    }
}
}  // namespace

std::vector<UpdateSource> FindUpdateSources(const SessionState& session, Handle handle) {
    using namespace UpdateRole;
    const Handle buffer = session.GetOutputBuffer();
    CueClass* const cue = PtrMapClass::Find(cuePool, handle);
    std::vector<UpdateSource> sources;
    // An item found several times keeps its first place and gathers its roles: a cue that plays
    // one attribute and is named by another ends with 0x40000 | 0x80000 = 0xC0000. Items that
    // refuse recordings are dropped here.
    const auto add = [&](Handle item, std::uint32_t role) {
        if (!item || CheckPlace(item) != Outcome::Stored) return;
        const auto found = std::ranges::find(sources, item, &UpdateSource::item);
        found == sources.end() ? sources.push_back({item, role}) : void(found->roles |= role);
    };
    if (cue != nullptr) add(handle, TheCue);
    // The filter lets everything through, whatever the later request narrows down.
    for (const TakenValue& value : TakeChanges({.buffer = buffer, .filter = {nullptr, everything}})) {
        const Giver giver = FindGiver(*value.attribute, buffer, cue);
        add(giver.look, ShownLook);
        if (giver.cue == nullptr) continue;
        const bool isTheCue = giver.cue == cue;
        if (!isTheCue) add(giver.cue->handle, PlayingCue);
        const RunItemWithAttributesClass* const named = FindRunItem(giver.named);
        if (named != nullptr) add(giver.named, isTheCue ? NamedByTheCue : NamedByPlayingCue);
    }
    if (!IsOnStage(buffer)) return sources;
    for (const Handle item : cueEffects->FindItemsWithChangedEffects()) {
        // Items whose effects alone changed are found only here. The given cue is skipped, as it
        // is already listed if it can be recorded into.
        if (item != handle) add(item, item.kind() == HandleKind::Look ? ShownLook : PlayingCue);
    }
    return sources;
}

RecordResult WriteBack(SessionState& session, std::span<const UpdateSource> chosen, const RecordRequest& how) {
    return WritingBack(session, chosen, how).Write();
}
