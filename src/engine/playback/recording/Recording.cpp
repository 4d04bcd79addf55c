#include "playback/recording/Recording.h"

#include <algorithm>
#include <map>
#include <set>

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/NumberText.h"
#include "core/RangeEdit.h"
#include "core/ShowModified.h"
#include "playback/ItemReferences.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/EffectBarrier.h"
#include "playback/cues/KeptLook.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/AbsentParts.h"
#include "playback/recording/StoredValues.h"
#include "playback/recording/TakenValues.h"
#include "playback/undo/HeldStage.h"
#include "playback/undo/Undo.h"
#include "values/AttributeRows.h"
#include "values/FixtureClass.h"
#include "values/SessionState.h"

namespace {
using Outcome = RecordResult::Outcome;
using Effects = std::vector<StoredEffect>;

/// The numbers to record into. A request that names neither an item nor a number records behind the last item.
std::vector<int> ChooseNumbers(const RecordRequest& request, const RunItemListClass& list) {
    if (const RunItemClass* const item = FindRunItem(request.item)) return {item->number};
    if (!request.numbers.empty()) return request.numbers;
    const std::optional<int> next = FindNumberBehind(list.GetItem(list.GetItemCount() - 1));
    return next ? std::vector{*next} : std::vector<int>();
}

/// The items of these numbers, with all that refer to them.
template <class List>
std::vector<Handle> FindFollowersOf(const std::vector<int>& numbers, const List& list) {
    std::vector<Handle> found;
    for (const int number : numbers) {
        const auto* const item = list.FindItemByNumber(number);
        if (item != nullptr) std::ranges::copy(FindFollowers(item->handle), std::back_inserter(found));
    }
    return found;
}

/// While one lives, memories play as if their page masters were at full. A master will scale the new memory as well,
/// and must not count twice.
class WithoutMemoryMasters {
  public:
    WithoutMemoryMasters() {
        lookPagePool->ForEach([this](LookPageClass& page) {
            if (page.isFree || page.systemPage || page.GetMasterLevel() == fullLevel) return;
            mastered_.push_back(&page);
            for (int position = 0; position < page.GetItemCount(); ++position) {
                page.GetItem(position)->Evaluate(fullLevel);
            }
        });
    }
    ~WithoutMemoryMasters() {
        for (LookPageClass* page : mastered_) page->ApplyMaster();
    }
    WithoutMemoryMasters(const WithoutMemoryMasters&) = delete;
    WithoutMemoryMasters& operator=(const WithoutMemoryMasters&) = delete;

  private:
    std::vector<LookPageClass*> mastered_;
};

// --- One recording ---

/// What cues and looks have in common.
class Recorder {
  protected:
    Recorder(SessionState& session, const RecordRequest& request)
        : session_(session),
          request_(request),
          buffer_(session.GetOutputBuffer()),
          isOnStage_(IsOnStage(buffer_)),
          isPinned_(session.IsPinned()) {}

    bool IsPicture() const { return request_.from == RecordFrom::Picture; }
    TakeView ViewFor(CueListClass* list, const RunItemWithAttributesClass* item) const {
        return {.buffer = buffer_,
                .list = list,
                .item = item,
                .filter = {request_.fixtures, request_.families},
                .mode = request_.mode,
                .withMemories = request_.withMemories};
    }
    TakenValues Take(const TakeView& view) const;
    std::optional<Effects> TakeEffects(const RunItemWithAttributesClass* item, Handle list) const;
    void StoreValues(RunItemWithAttributesClass& item, const TakenValues& taken, bool merges) const;
    void StoreEffects(RunItemWithAttributesClass& item, const std::optional<Effects>& effects) const;

    SessionState& session_;
    const RecordRequest& request_;
    const Handle buffer_;
    const bool isOnStage_;
    const bool isPinned_;
};

TakenValues Recorder::Take(const TakeView& view) const {
    if (view.mode == RecordMode::Captured || view.mode == RecordMode::CapturedOrSelected) return TakeHeld(view);
    if (IsPicture()) return TakePicture(view);
    if (request_.from != RecordFrom::Changes) return TakeSelection(view);
    TakenValues changes = TakeChanges(view);
    std::erase_if(changes, [this](const TakenValue& value) {
        return request_.without != nullptr && request_.without->FindInRanges(value.attribute->handle.value()) >= 0;
    });
    return changes;
}

/// The effects to record; nothing when the item keeps those that it has.
std::optional<Effects> Recorder::TakeEffects(const RunItemWithAttributesClass* item, Handle list) const {
    const bool isWanted = (request_.families & withEffects) != 0 && request_.mode == RecordMode::None;
    if (!isWanted || (!isOnStage_ && !isPinned_)) return {};
    if (IsPicture()) {
        // A whole picture has every light of the cue, so none of them keeps an effect that it didn't show.
        const bool isWhole =
            list.kind() == HandleKind::CueList && request_.fixtures == nullptr && HasAllFamilies(request_.families);
        return cueEffects->CollectShownEffects(request_.merges && !isWhole ? item : nullptr,
                                               {buffer_, list, request_.withMemories});
    }
    return isOnStage_ ? cueEffects->CollectChangedEffects(item, list, ChangedEffects::OfList) : std::nullopt;
}

/// Lights may record values for attributes that they don't have today.
bool HasAbsentValues(const RunItemWithAttributesClass& item) {
    bool isAnyAbsent = false;
    item.values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row) {
        isAnyAbsent = isAnyAbsent || attributePool->Find(Handle(attribute)) == nullptr;
    });
    return isAnyAbsent;
}

/// Removes all but those.
void RemovePresentValues(RunItemWithAttributesClass& item) {
    RowTableClass present = RowTableClass::RangeList();
    ForEachAttributeIn(item.values, [&](const AttributeClass& attribute, RowTableClass::Row) {
        present.AddToRanges(attribute.handle.value());
    });
    RemoveValues(item, present);
}

void RemovePartsWithoutValues(CueClass& cue) {
    RangeEdit parts(cue.partTable);
    cue.partTable.ForEachValue([&](RowTableClass::Cell member, RowTableClass::Row) {
        if (cue.values.FindInRanges(member) < 0) parts.Remove(member);
    });
}

void Recorder::StoreValues(RunItemWithAttributesClass& item, const TakenValues& taken, bool merges) const {
    const AbsentParts absent(item, taken);
    CueClass* const cue = item.handle.kind() == HandleKind::Cue ? static_cast<CueClass*>(&item) : nullptr;
    // What lights can't do today nobody saw on stage, nor could the programmer take it in. The item keeps it.
    if (!merges && (request_.isLoaded || HasAbsentValues(item))) {
        RemovePresentValues(item);
        if (cue != nullptr && !request_.isLoaded) RemovePartsWithoutValues(*cue);
    } else if (!merges) {
        for (RowTableClass* table : {&item.values, &item.timingTable, &item.markTable}) table->Clear();
        if (cue != nullptr) cue->partTable.Clear();
        item.intensityOrder.clear();
    }
    if (!merges || IsBlock(request_.mode)) {
        const RecordMode usual = !IsPicture()     ? RecordMode::Delta
                                 : cue != nullptr ? RecordMode::Live
                                                  : RecordMode::State;
        item.recordMode = request_.mode == RecordMode::None ? usual : request_.mode;
    }
    ::StoreValues(item, taken, (request_.families & withTimes) != 0);
    item.NormalizeValues();
    if (!request_.label.isNull()) item.label = request_.label;
    item.TouchChangeCounters();
}

void Recorder::StoreEffects(RunItemWithAttributesClass& item, const std::optional<Effects>& effects) const {
    const bool isReplaced = !request_.merges && request_.mode == RecordMode::None;
    if (effects || (isReplaced && !request_.isLoaded)) {
        cueEffects->RecordEffects(item, effects.value_or(Effects()), isOnStage_);
    }
    if (request_.isLoaded) {
        cueEffects->RecordHeldBackEffects(item, HeldBackEffects::InPlaceOfOwn);
    } else if (isPinned_) {
        cueEffects->RecordHeldBackEffects(item, IsPicture() ? HeldBackEffects::All : HeldBackEffects::Changed);
    }
}

// --- Cues ---

/// Adds what the cue's effects move.
void AddMovedBy(const CueClass& cue, RowTableClass& moved) {
    for (const RowTableClass::Cell effect : cue.effects.cells()) {
        for (const Handle attribute : cueEffects->GetReach(Handle(effect)).attributes) {
            moved.AddToRanges(attribute.value());
        }
    }
}

/// Of the attributes that were or are moved, those of the fixtures that have other effects now than before.
RowTableClass FindOtherwiseMoved(const RowTableClass& moved, const Effects& before, const Effects& after) {
    using Fixtures = std::set<int>;
    const auto split = [](Effects effects) {
        std::vector<std::pair<StoredEffect, Fixtures>> parts;
        for (StoredEffect& effect : effects) {
            Fixtures fixtures;
            ForEachNumberInList(std::exchange(effect.fixtureText, {}),
                                [&](int number) { return fixtures.insert(number), true; });
            parts.emplace_back(std::move(effect), std::move(fixtures));
        }
        return parts;
    };
    std::set<int> changed;
    const auto addMissing = [&](const auto& effects, const auto& others) {
        for (const auto& [effect, fixtures] : effects) {
            for (const int number : fixtures) {
                const bool isThere = std::ranges::any_of(
                    others, [&](const auto& other) { return other.second.contains(number) && other.first == effect; });
                if (!isThere) changed.insert(number);
            }
        }
    };
    const auto parts = std::pair(split(before), split(after));
    addMissing(parts.first, parts.second);
    addMissing(parts.second, parts.first);
    RowTableClass found = RowTableClass::RangeList();
    moved.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row) {
        if (changed.contains(static_cast<int>(Handle(attribute).fixtureNumber()))) found.AddToRanges(attribute);
    });
    return found;
}

class CueRecorder : Recorder {
  public:
    CueRecorder(SessionState& session, const RecordRequest& request, CueListClass& list)
        : Recorder(session, request), list_(list) {}
    RecordResult Record();

  private:
    void Store(const std::vector<CueClass*>& cues, const TakenValues& taken, const std::optional<Effects>& effects);
    void Show(const CueClass& first, CueClass& last, const TakenValues& taken, bool hasEffects) const;
    bool GoesTo(const CueClass& cue) const;

    CueListClass& list_;
    bool isNew_ = false;  ///< the last of the cues didn't exist before
};

RecordResult CueRecorder::Record() {
    const std::vector<int> numbers = ChooseNumbers(request_, list_);
    if (numbers.empty()) return {Outcome::NoPlace};
    CueClass* const present = list_.FindItemByNumber(numbers.front());
    TakeView view = ViewFor(&list_, present);
    view.leadBack = FindFollowersOf(numbers, list_);
    const TakenValues taken = Take(view);
    const std::optional<Effects> effects = TakeEffects(present, list_.handle);
    // A dark stage has no values to take, and is recorded all the same: as a blackout.
    const bool isDarkStage = IsPicture() && !request_.merges;
    if (present != nullptr && taken.empty() && !isDarkStage && (IsPicture() || !effects) && !request_.isLoaded) {
        return {Outcome::NothingToStore};
    }
    const UndoStep step(&session_, LastEdit::Recording);
    std::vector<CueClass*> cues;
    for (const int number : numbers) {
        CueClass* const cue = list_.FindItemByNumber(number);
        isNew_ = cue == nullptr;
        cues.push_back(isNew_ ? &list_.InsertCue(number) : cue);
    }
    for (const CueClass* cue : cues) SaveForUndo(*cue);
    // Seldom does anything wait, and a picture of the whole stage has very many attributes.
    const bool mayWait = !isOnStage_ || !list_.run.waiting.IsEmpty();
    if (mayWait) list_.NoteEdited(*cues.front(), AttributesOf(taken), isOnStage_);
    Store(cues, taken, effects);
    if (list_.GetItemCount() == 1) list_.SetCurrentIndex(0);
    SetShowModified(true);
    RecordResult result;
    std::ranges::transform(cues, std::back_inserter(result.items), &CueClass::handle);
    Show(*cues.front(), *cues.back(), taken, effects.has_value());
    return result;
}

void CueRecorder::Store(const std::vector<CueClass*>& cues, const TakenValues& taken,
                        const std::optional<Effects>& effects) {
    CueClass* const next = request_.keepsNext ? list_.GetItem(cues.back()->position + 1) : nullptr;
    const bool keepsOwnLook = request_.keepsNext && request_.merges;
    const EffectBarrier barrier({next, keepsOwnLook ? cues.front() : nullptr});
    const std::optional<KeptLook> nextLook =
        next == nullptr ? std::nullopt : std::optional<KeptLook>(std::in_place, list_, next->position);
    if (next != nullptr && !request_.merges) {
        for (const CueClass* cue : cues) KeepEffectsOf(*cue, *next);
    }
    // Cues that are merged into keep their own effects.
    std::map<const CueClass*, std::optional<Effects>> ofEach;
    for (const CueClass* cue : cues) {
        ofEach[cue] = cue == cues.front() || !request_.merges ? effects : TakeEffects(cue, list_.handle);
    }
    // Nothing tracks through a block cue: it keeps out what it doesn't record.
    const auto isFilled = [&](const CueClass* cue) {
        return cue == cues.front() || request_.fillsEach || IsBlock(cue->recordMode);
    };
    for (CueClass* cue : cues) {
        if (isFilled(cue)) {
            // A block cue without values keeps all lights out, and goes on to do so.
            StoreValues(*cue, taken, request_.merges && (!cue->values.IsEmpty() || IsBlock(cue->recordMode)));
        } else {
            const AbsentParts absent(*cue, {});
            RemoveValues(*cue, AttributesOf(taken));
        }
        cue->SetChangedFlags();
    }
    MarkAsStored(taken, session_);
    for (CueClass* cue : cues) {
        if (isFilled(cue)) {
            const Effects before = cueEffects->GetEffects(*cue);
            RowTableClass moved = RowTableClass::RangeList();
            AddMovedBy(*cue, moved);
            StoreEffects(*cue, ofEach[cue]);
            AddMovedBy(*cue, moved);
            list_.NoteEdited(*cue, FindOtherwiseMoved(moved, before, cueEffects->GetEffects(*cue)), isOnStage_);
        } else if (effects && IsPicture()) {
            // Those of the first cue track through this one too. What runs from here goes over to it, or would begin
            // anew.
            const bool isPlayed = !list_.run.isReleased && cue->position <= list_.GetCurrentIndex();
            if (isOnStage_ && isPlayed && !cue->effects.IsEmpty()) {
                for (const RowTableClass::Cell effect : cues.front()->effects.cells()) {
                    cueEffects->ContinueRunning(Handle(effect), 0);
                }
            }
            cueEffects->RecordEffects(*cue, {}, isOnStage_);
        }
        cue->SetChangedFlags();
        const bool isWholeLook = IsPicture() && request_.mode == RecordMode::None;
        if (isWholeLook && !list_.IsSolo()) list_.RemoveTrackedDuplicates(*cue);
        cue->Recompute(false);
        // The cue has recorded every effect that runs, so none may track in from earlier cues.
        if (isWholeLook && cue == cues.front()) EndEarlierEffects(*cue);
        isOnStage_ ? ShowRecorded(*cue) : cue->RebuildFixtureLinks();
    }
    if (effects && isOnStage_) cueEffects->KeepChangedEffects(*cues.front(), ChangedEffects::OfList);
    if (isPinned_) cueEffects->KeepHeldBackEffects();
    if (nextLook) list_.StoreChangedValues(next->position, *nextLook, request_.fixtures);
}

bool CueRecorder::GoesTo(const CueClass& cue) const {
    // A cue that records only changes also shows what tracks in from the cues before it. So it looks like the stage
    // only if it is new and directly follows the current cue. A halted one stays halted.
    const int next = list_.run.isReleased ? 0 : list_.GetCurrentIndex() + 1;
    const bool isMerging = request_.merges && !IsPicture() && !(isNew_ && cue.position == next && !list_.IsHalted());
    if (isMerging || request_.mode == RecordMode::Selected) return false;
    return list_.gotoCueOnRecord == -1 ? showSettings->recordReassert : list_.gotoCueOnRecord == 1;
}

void CueRecorder::Show(const CueClass& first, CueClass& last, const TakenValues& taken, bool hasEffects) const {
    if (!isOnStage_) return;
    if (GoesTo(last) && last.handle != list_.GetPlayedCue()) return last.TakeOverStage();
    if (list_.run.isReleased || first.position > list_.GetCurrentIndex()) return;
    if (!request_.merges || hasEffects) return list_.ShowEdit(0, 0);
    const RowTableClass touched = FixturesOf(taken);
    list_.ShowEdit(0, 0, {&touched});
}

// --- Memories, palettes and groups ---

class LookRecorder : Recorder {
  public:
    LookRecorder(SessionState& session, const RecordRequest& request, LookPageClass& page)
        : Recorder(session, request), page_(page) {}
    RecordResult Record();

  private:
    bool IsForMemories() const { return HasAllFamilies(page_.filter); }
    bool IsForGroups() const { return (page_.filter & allFamilies) == intensityFamily; }
    TakenValues TakeValues(const std::vector<int>& numbers) const;
    TakenValues TakeForPalette(TakeView view) const;
    TakenValues TakeForGroup(const TakeView& view) const;
    bool IsUp(int number) const;
    void SetUp(LookClass& look) const;
    void Show(LookClass& look, const TakenValues& taken) const;
    void ReferTo(const LookClass& palette, const TakenValues& taken) const;

    LookPageClass& page_;
};

/// The attributes that a look loses with a recording: what was knocked out and, unless it merges, what wasn't taken. A
/// colour counts as one: a light with a new one loses nothing of the old. Only a group loses what lights can't do
/// today.
RowTableClass AttributesLostBy(const LookClass& look, const TakenValues& taken, bool merges, bool isNewGroup) {
    RowTableClass kept = merges ? look.values : RowTableClass::RangeList();
    RowTableClass colored = RowTableClass::RangeList();
    for (const auto& [attribute, value, manual] : taken) {
        if (value == noValue) {
            kept.RemoveFromRanges(attribute->handle.value());
        } else if (!merges) {
            kept.AddToRanges(attribute->handle.value());
            if (attribute->family == colorFamily) colored.AddToRanges(attribute->handle.fixture().value());
        }
    }
    RowTableClass lost = RowTableClass::RangeList();
    look.values.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row) {
        const AttributeClass* const attribute = attributePool->Find(Handle(cell));
        if (attribute == nullptr && !isNewGroup) return;
        const bool isRecolored = attribute != nullptr && attribute->family == colorFamily &&
                                 colored.FindInRanges(Handle(cell).fixture().value()) >= 0;
        if (!isRecolored && kept.FindInRanges(cell) < 0) lost.AddToRanges(cell);
    });
    return lost;
}

RecordResult LookRecorder::Record() {
    const std::vector<int> numbers = ChooseNumbers(request_, page_);
    if (numbers.empty()) return {Outcome::NoPlace};
    const LookClass* const present = page_.FindItemByNumber(numbers.front());
    const TakenValues taken = TakeValues(numbers);
    std::optional<Effects> effects;
    if (IsForMemories()) effects = TakeEffects(present, page_.handle);
    // A new memory may be empty: some only run actions.
    const bool isNothing = taken.empty() && (!effects || effects->empty()) && !request_.isLoaded;
    if (isNothing && (present != nullptr || !IsForMemories())) return {Outcome::NothingToStore};
    const UndoStep step(&session_, LastEdit::Recording);
    // A memory that is up may lose values; the programmer then holds their light.
    std::optional<HeldStage> stage;
    const bool isAnyUp = std::ranges::any_of(numbers, [this](int number) { return IsUp(number); });
    if (IsForMemories() && isOnStage_ && isAnyUp) stage.emplace();
    RecordResult result;
    for (const int number : numbers) {
        const bool isNew = page_.FindItemByNumber(number) == nullptr;
        LookClass& look = *page_.FindOrCreateItem(number);
        SaveForUndo(look);
        if (!isOnStage_) HoldOnStage(look.handle);
        // What a palette has no more stays as it made it, in every cue.
        const bool isNewGroup = IsForGroups() && !request_.merges;  // of just the lights that were chosen
        const RowTableClass lost = AttributesLostBy(look, taken, request_.merges, isNewGroup);
        if (!lost.IsEmpty()) EndReferencesTo(look.handle, {.attributes = &lost});
        if (isNewGroup) look.values.Clear();
        StoreValues(look, taken, request_.merges);
        if (IsForMemories()) StoreEffects(look, effects);
        look.UpdateTotalTime();
        if (isNew) SetUp(look);
        if ((page_.filter & allFamilies) == colorFamily) look.UpdateSwatchFromValues();
        Show(look, taken);
        result.items.push_back(look.handle);
    }
    if (!IsForMemories() && !IsForGroups()) ReferTo(*lookPool->Find(result.items.back()), taken);
    if (!session_.IsBlind()) lookPagePool->ApplyAllMasters();
    if (stage) stage->GiveToProgrammer(session_);
    SetShowModified(true);
    return result;
}

TakenValues LookRecorder::TakeValues(const std::vector<int>& numbers) const {
    TakeView view = ViewFor(nullptr, page_.FindItemByNumber(numbers.front()));
    view.leadBack = FindFollowersOf(numbers, page_);
    view.filter.families &= page_.filter;
    if (IsForGroups()) return TakeForGroup(view);
    if (!IsForMemories()) return TakeForPalette(view);
    const WithoutMemoryMasters masters;
    return Take(view);
}

/// The values of the palette's family that were set by hand; if there are none, what the selected lights show.
TakenValues LookRecorder::TakeForPalette(TakeView view) const {
    if (view.mode != RecordMode::Selected) {
        TakenValues held = TakeHeld(view);
        if (!held.empty()) return held;
    }
    view.mode = RecordMode::Selected;
    view.withLightsAtRest = true;
    return TakePicture(view);
}

/// Lights with a changed level, at that level, or the selected ones at full.
TakenValues LookRecorder::TakeForGroup(const TakeView& view) const {
    TakenValues selected = TakeSelection(view);
    if (request_.from == RecordFrom::Selection) return selected;
    TakenValues changed = TakeChanges(view);
    const auto isSelected = [this](const TakenValue& value) {
        return value.attribute->fixture->TestSelectFlags(buffer_, ValueFlag::Selected);
    };
    // None of the selected lights was changed, so the changed levels are older than the selection and don't belong to
    // the group.
    const bool isOther = IsPicture() && !selected.empty() && std::ranges::none_of(changed, isSelected);
    return changed.empty() || isOther ? selected : changed;
}

/// On stage, be it in a room.
bool LookRecorder::IsUp(int number) const {
    bool isUp = false;
    lookPagePool->ForEach([&](const LookPageClass& page) {
        if (&page != &page_ && page.parentPage != page_.handle) return;
        const LookClass* const look = page.FindItemByNumber(number);
        isUp |= look != nullptr && look->run.isOnStage;
    });
    return isUp;
}

/// A new look is additive. A memory with levels sets colours and positions at once when it comes up, instead of fading
/// them along with its level.
void LookRecorder::SetUp(LookClass& look) const {
    constexpr std::int32_t atStart = 1;
    look.SetType(LookType::Additive);
    if (!IsForMemories()) return;
    if (look.HasIntensityValues() && look.HasNonIntensityValues()) {
        std::fill(look.groupModes.begin() + 1, look.groupModes.end(), atStart);
    }
}

/// What was recorded blind shows when the memory next comes up. A memory that is fading out keeps its old light until
/// it is down.
void LookRecorder::Show(LookClass& look, const TakenValues& taken) const {
    if (!isOnStage_ || look.IsGoingDown()) return look.RebuildFixtureLinks();
    if (!request_.merges) return ShowRecorded(look);
    const RowTableClass touched = FixturesOf(taken);
    ShowRecorded(look, {&touched});
}

/// Makes the programmer's values refer to the palette just recorded, so that a cue recorded next follows its changes.
void LookRecorder::ReferTo(const LookClass& palette, const TakenValues& taken) const {
    const auto reference = static_cast<std::int32_t>(palette.handle.value());
    for (const TakenValue& value : taken) {
        AttributeClass& attribute = *value.attribute;
        FadeClass* const manual = attribute.FindFade(buffer_, manualSource);
        if (manual != nullptr && manual->IsManual() && (manual->state & ValueFlag::Held) != 0) {
            manual->referredItem = palette.handle;
            manual->state = (manual->state | ValueFlag::Changed) & ~ValueFlag::Stored;
        } else {
            attribute.SetManualValue(buffer_, reference);
        }
        session_.NoteChange(attribute.handle, attribute.family);
    }
}

/// The cue list or look page of an item; empty when it was deleted.
Handle FindPlaceOf(Handle handle) {
    const RunItemClass* const item = FindRunItem(handle);
    const RunItemListClass* const list = item == nullptr ? nullptr : item->GetList();
    return list != nullptr && list->GetItem(item->position) == item ? list->handle : Handle();
}

/// A recording counts with memories that still wait for their delay. They leave the lamps alone until it is over.
void TakeWaitingMemoriesOut() {
    if (lookPool == nullptr) return;  // a cue's macro closed the show
    lookPool->ForEach([](LookClass& look) {
        if (!look.run.isOnStage || !look.run.expectedAt || look.run.level / 1000 > 0) return;
        look.run.expectedAt.reset();
        look.Evaluate();
    });
}
}  // namespace

std::optional<int> FindNumberBehind(const RunItemClass* item) {
    constexpr int whole = 1000;
    const std::int64_t next = item == nullptr ? whole : (std::int64_t(item->number) / whole + 1) * whole;
    return next > std::numeric_limits<int>::max() ? std::nullopt : std::optional(static_cast<int>(next));
}

Outcome CheckPlace(Handle listOrItem) {
    const bool isList = PtrMapClass::Find(cueListPool, listOrItem) || PtrMapClass::Find(lookPagePool, listOrItem);
    const Handle place = isList ? listOrItem : FindPlaceOf(listOrItem);
    if (const CueListClass* const list = PtrMapClass::Find(cueListPool, place)) {
        return list->editLock ? Outcome::Locked : Outcome::Stored;
    }
    const LookPageClass* const page = PtrMapClass::Find(lookPagePool, place);
    if (page == nullptr) return Outcome::NoPlace;
    return page->systemPage ? Outcome::Locked : Outcome::Stored;
}

RecordResult Record(SessionState& session, const RecordRequest& request) {
    const Handle place = request.item ? FindPlaceOf(request.item) : request.list;
    if (!place) return {request.item ? Outcome::Gone : Outcome::NoPlace};
    const Outcome refused = CheckPlace(place);
    if (refused != Outcome::Stored) return {refused};
    // The lights were named, and have been deselected since.
    if (request.fixtures != nullptr && request.fixtures->IsEmpty()) return {Outcome::NothingToStore};
    lookPool->ForEach([](LookClass& look) { look.ExpectLevel(); });
    CueListClass* const list = PtrMapClass::Find(cueListPool, place);
    const RecordResult result = list != nullptr ? CueRecorder(session, request, *list).Record()
                                                : LookRecorder(session, request, *lookPagePool->Find(place)).Record();
    TakeWaitingMemoriesOut();
    return result;
}

QString GetRecordTypeText(RecordMode mode, bool isLook, Handle buffer) {
    const char* const shown = buffer == blindBuffer || buffer == blindBuffer2 ? "Blind" : "Live";
    switch (mode) {
        case RecordMode::Delta:
            return "Delta";
        case RecordMode::State:
            return isLook ? shown : "State";
        case RecordMode::Selected:
            return "Selected";
        case RecordMode::BlockAll:
            return "Block All";
        case RecordMode::Captured:
            return "Captured";
        case RecordMode::CapturedOrSelected:
            return "Captured+Selected";
        case RecordMode::Live:
        case RecordMode::LiveDelta:
            return shown;
        case RecordMode::BlockList:
            return "Block Cue List";
        default:
            return {};
    }
}
