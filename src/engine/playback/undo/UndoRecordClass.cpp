#include "playback/undo/UndoRecordClass.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "core/NumberText.h"
#include "core/ShowModified.h"
#include "playback/recording/StoredValues.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/undo/HeldStage.h"
#include "playback/undo/UndoHistory.h"
#include "values/AttributeRows.h"

namespace {
RunItemListClass* FindList(Handle handle) {
    if (CueListClass* const list = PtrMapClass::Find(cueListPool, handle)) return list->isFree ? nullptr : list;
    LookPageClass* const page = PtrMapClass::Find(lookPagePool, handle);
    return page == nullptr || page->isFree ? nullptr : page;
}

bool IsIn(const RunItemListClass* list, Handle handle) {
    const RunItemClass* const item = list == nullptr ? nullptr : FindRunItem(handle);
    return item != nullptr && item->parentHandle == list->handle && list->GetItemHandle(item->position) == handle;
}

RunItemWithAttributesClass* FindListed(Handle handle) {
    RunItemWithAttributesClass* const item = FindRunItem(handle);
    return item != nullptr && !item->isFree && IsIn(item->GetList(), handle) ? item : nullptr;
}

std::optional<SavedList> SaveList(Handle handle) {
    RunItemListClass* const list = FindList(handle);
    if (list == nullptr) return {};
    if (handle.kind() == HandleKind::CueList) return SavedList(static_cast<const CueListClass&>(*list));
    return SavedList(static_cast<const LookPageClass&>(*list));
}

/// Whether the list's items stay in their order. Those that are newer than the operation must neither come to stand in
/// front of one that returns nor get the number 0, by which a playlist is released.
bool KeepsOrder(const SavedList& before, const std::map<int, Handle>& items) {
    const RunItemListClass* const list = FindList(before.handle);
    int last = -1;
    bool isBehindNewer = false;
    for (const auto& [number, item] : items) {
        const bool isNewer = !before.FindNumber(item);
        const bool isThere = IsIn(list, item);
        const int position = isThere ? FindRunItem(item)->position : last;
        if (position < last || (!isThere && isBehindNewer) || (isNewer && number == 0)) return false;
        last = position;
        isBehindNewer = isNewer;
    }
    return true;
}

FadeClass* FindPlayed(Handle handle, Handle list) {
    const AttributeClass* const attribute = attributePool->Find(handle);
    FadeClass* const fade = attribute == nullptr ? nullptr : attribute->FindFade(liveBuffer, list);
    return fade == nullptr || fade->isReleasing ? nullptr : fade;
}
}  // namespace

// --- The operation ---

void UndoRecordClass::Begin() {
    cueListPool->ForEach([this](const CueListClass& list) {
        if (!list.isFree) lists_.push_back({SavedList(list), {}});
    });
    // The rooms' copies of a page aren't saved: they are brought in line with it after the undo.
    lookPagePool->ForEach([this](const LookPageClass& page) {
        if (!page.isFree && !page.parentPage) lists_.push_back({SavedList(page), {}});
    });
}

void UndoRecordClass::Save(const RunItemWithAttributesClass& item) {
    if (!firstSaved_) firstSaved_ = item.handle;
    if (!items_.contains(item.handle) && WasThere(item.handle)) items_[item.handle].before.emplace(item);
}

void UndoRecordClass::SaveTurn(const FadeClass& fade) {
    const bool isPlayed = fade.movement.item.kind() == HandleKind::Cue && !fade.isReleasing;
    if (isPlayed) turns_.push_back({fade.attribute->handle, fade.movement.parent, fade.start});
}

bool UndoRecordClass::WasThere(Handle item) const {
    return std::ranges::any_of(lists_,
                               [=](const EditedList& list) { return list.before.FindNumber(item).has_value(); });
}

bool UndoRecordClass::End() {
    end_ = TakeStartTime();
    for (EditedList& list : lists_) {
        list.after = SaveList(list.before.handle);
        if (!list.after || list.after->numbers == list.before.numbers) continue;
        for (const auto& [item, number] : list.after->numbers) {
            if (!WasThere(item)) items_[item] = {{}, SavedItem(*FindRunItem(item))};
        }
    }
    for (auto& [handle, item] : items_) {
        const RunItemWithAttributesClass* const present = item.before ? FindListed(handle) : nullptr;
        if (present != nullptr) item.after.emplace(*present);
    }
    std::erase_if(lists_, [this](const EditedList& list) {
        const bool isSame = list.after && list.after->numbers == list.before.numbers;
        return isSame && std::ranges::none_of(
                             items_, [&](const auto& item) { return list.before.FindNumber(item.first).has_value(); });
    });
    return !lists_.empty();
}

void UndoRecordClass::Clear() {
    for (const Handle cue : keptCues_) {
        if (FindListed(cue) == nullptr) cuePool->Remove(cue);
    }
    *this = {};
}

QString UndoRecordClass::Describe() const {
    const auto describe = [](const RunItemListClass* list, int first, int last) {
        if (list == nullptr) return QString();
        const QString kind = list->handle.kind() == HandleKind::CueList ? "Cue " : "Look ";
        const QString end = first == last ? QString() : " thru " + FormatThousandths(last);
        return kind + FormatThousandths(first) + end + ", " + list->name;
    };
    for (const auto& [before, after] : lists_) {
        std::set<int> numbers;
        for (const auto& [item, number] : before.numbers) {
            if (after && !after->FindNumber(item)) numbers.insert(number);
        }
        for (const auto& [item, number] : after ? after->numbers : before.numbers) {
            if (!before.FindNumber(item)) numbers.insert(number);
        }
        if (!numbers.empty()) return describe(FindList(before.handle), *numbers.begin(), *numbers.rbegin());
    }
    const RunItemClass* const item = FindRunItem(firstSaved_);
    return item == nullptr ? QString() : describe(item->GetList(), item->number, item->number);
}

// --- Taking it back ---

/// Whether an item that the operation made was recorded into again since. Then the undo must not delete it.
bool UndoRecordClass::HasNewWork(Handle handle) const {
    const auto made = items_.find(handle);
    const RunItemWithAttributesClass* const item = FindRunItem(handle);
    return made != items_.end() && item != nullptr && !made->second.before &&
           !SavedItem(*item).RecordsTheSame(*made->second.after);
}

/// Whether the operation has changed the values of an item that it left in its list.
bool UndoRecordClass::HasOtherValues(Handle handle) const {
    const auto edited = items_.find(handle);
    return edited != items_.end() && edited->second.before && edited->second.after &&
           edited->second.before->values != edited->second.after->values;
}

bool UndoRecordClass::CanReturn(Handle handle) const {
    if (const RunItemClass* const item = FindRunItem(handle); item != nullptr && !item->isFree) return true;
    const auto saved = items_.find(handle);
    return handle.kind() == HandleKind::Look && saved != items_.end() && saved->second.before && !saved->second.after;
}

std::optional<UndoRecordClass::Plan> UndoRecordClass::MakePlan(const EditedList& list, LastEdit kind) const {
    std::optional<Plan> plan = MakePlan(list, kind, true);
    const bool mayMoveItems = kind == LastEdit::Recording;
    const bool wasRenumbered = list.after && std::ranges::any_of(list.before.numbers, [&](const auto& item) {
                                   const std::optional<int> after = list.after->FindNumber(item.first);
                                   return after && *after != item.second;
                               });
    if (!wasRenumbered || (plan && (mayMoveItems || KeepsOrder(list.before, plan->items)))) return plan;
    // Newer cues have taken some of the old numbers, or cues would change places with them. So all keep their present
    // numbers, and cues that return get free ones between them.
    return MakePlan(list, kind, false);
}

/// Nothing when two items would have the same number.
std::optional<UndoRecordClass::Plan> UndoRecordClass::MakePlan(const EditedList& list, LastEdit kind,
                                                               bool restoresNumbers) const {
    Plan plan;
    const RunItemListClass* const present = FindList(list.before.handle);
    int shift = 0;  // by which newer items go along with the older one behind them
    for (int position = present == nullptr ? 0 : present->GetItemCount(); position-- > 0;) {
        const RunItemClass* const item = present->GetItem(position);
        if (item == nullptr) continue;
        const std::optional<int> before = list.before.FindNumber(item->handle);
        const std::optional<int> after = list.after ? list.after->FindNumber(item->handle) : std::nullopt;
        if (!before && after && !HasNewWork(item->handle)) continue;
        const bool isRenumbered = restoresNumbers && before && after && item->number == *after;
        if (before) shift = isRenumbered && kind == LastEdit::Deletion ? *before - *after : 0;
        if (!plan.Add(isRenumbered ? *before : item->number + shift, item->handle)) return {};
    }
    return Return(list, plan, restoresNumbers) ? std::optional(std::move(plan)) : std::nullopt;
}

/// Adds the items that the operation took out of the list.
bool UndoRecordClass::Return(const EditedList& list, Plan& plan, bool restoresNumbers) const {
    constexpr int whole = 1000;
    const RunItemListClass* const present = FindList(list.before.handle);
    std::vector<std::pair<int, Handle>> before;
    for (const auto& [item, number] : list.before.numbers) before.emplace_back(number, item);
    std::ranges::sort(before);
    int previous = 0;  ///< the number that the item before has now
    for (const auto& [number, item] : before) {
        if (const auto planned = plan.numbers.find(item); planned != plan.numbers.end()) {
            previous = planned->second;
            continue;
        }
        const bool hasLeft = !list.after || !list.after->FindNumber(item);
        if (!hasLeft || IsIn(present, item) || !CanReturn(item)) continue;
        int free = number;
        if (!restoresNumbers) {
            const auto next = plan.items.upper_bound(previous);
            free = next == plan.items.end() ? previous + whole : previous + (next->first - previous) / 2;
        }
        if (!plan.Add(free, item)) return false;
        previous = free;
    }
    return true;
}

/// Those of attributes that their list hasn't begun to drive again since. The oldest come last, and so count.
std::vector<UndoRecordClass::Turn> UndoRecordClass::FindLastingTurns() const {
    std::vector<Turn> lasting;
    std::ranges::copy_if(std::views::reverse(turns_), std::back_inserter(lasting), [this](const Turn& turn) {
        const FadeClass* const fade = FindPlayed(turn.attribute, turn.list);
        return fade != nullptr && fade->start > turn.start && fade->start < end_;
    });
    return lasting;
}

/// The values of a deleted cue that returns would track into those that were recorded since, which never had them. So
/// these are to look as they do now, before it returns, and so are the older ones behind them from that on which has
/// taken its values over. Other older ones are to look as they do afterwards.
UndoRecordClass::Looks UndoRecordClass::FindLooks(const std::vector<Plan>& plans, bool asNow) const {
    Looks looks;
    for (std::size_t i = 0; i < lists_.size(); ++i) {
        const auto& [before, after] = lists_[i];
        CueListClass* const list = PtrMapClass::Find(cueListPool, before.handle);
        if (list == nullptr || !after) continue;
        bool isBehindReturned = false;
        bool wasNew = false;
        bool hasTakenOver = false;
        for (const auto& [number, handle] : plans[i].items) {
            const bool wasThere = before.FindNumber(handle).has_value();
            const bool hasStayed = after->FindNumber(handle).has_value();
            const bool isNew = !wasThere && !hasStayed;
            isBehindReturned |= wasThere && !hasStayed;
            // What follows in the same row tracks from this one.
            const bool isFirst = isBehindReturned && isNew != std::exchange(wasNew, isNew);
            hasTakenOver |= isFirst && HasOtherValues(handle);
            const bool looksAsNow = isNew || (hasTakenOver && hasStayed);
            if (!isFirst || looksAsNow != asNow) continue;
            CueClass* const cue = cuePool->Find(handle);
            looks.emplace_back(cue, KeptLook(*list, cue->position));
        }
    }
    return looks;
}

void UndoRecordClass::KeepLooks(Looks looks) {
    std::ranges::sort(looks, {}, [](const auto& look) { return look.first->position; });
    for (const auto& [cue, look] : looks) {
        const SavedItem before(*cue);
        cue->GetCueList()->StoreChangedValues(cue->position, look, nullptr);
        for (auto& [owner, record] : cuePool->undoHistory().records) record.Follow(before, *cue);
    }
}

/// The undo of another operation has changed the cue. That is no new work, which this one would leave alone.
void UndoRecordClass::Follow(const SavedItem& before, const CueClass& cue) {
    const auto edited = items_.find(cue.handle);
    const bool isSame = edited != items_.end() && edited->second.after && before.RecordsTheSame(*edited->second.after);
    if (isSame) edited->second.after.emplace(cue);
}

UndoResult UndoRecordClass::TakeBack(SessionState& session, LastEdit kind, bool returnsAll) {
    std::vector<Plan> plans;
    std::vector<Handle> current;
    for (const EditedList& list : lists_) {
        const CueListClass* const cues = PtrMapClass::Find(cueListPool, list.before.handle);
        if (cues != nullptr && cues->editLock) return UndoResult::Locked;
        const bool canReturn = !list.after && list.before.handle.kind() == HandleKind::LookPage;
        if (FindList(list.before.handle) == nullptr && !canReturn) return UndoResult::Nothing;
        std::optional<Plan> plan = MakePlan(list, kind);
        if (!plan) return UndoResult::NoPlace;
        plans.push_back(std::move(*plan));
        const std::optional<SavedList> present = SaveList(list.before.handle);
        current.push_back(present ? present->currentCue : Handle());
    }
    std::optional<HeldStage> stage;
    if (kind == LastEdit::Recording) {
        stage.emplace();
        RestoreChanges();  // so that no cue takes them over
        LoadNewBumpChases(session);
    }
    const std::vector<Turn> turns = FindLastingTurns();
    Looks looks = kind == LastEdit::Deletion ? FindLooks(plans, true) : Looks();
    Arrange(plans);
    RestoreContents();
    if (!looks.empty()) {
        std::ranges::copy(FindLooks(plans, false), std::back_inserter(looks));
        KeepLooks(std::move(looks));
    }
    for (std::size_t i = 0; i < lists_.size(); ++i) RestorePlace(lists_[i], current[i], kind);
    for (const auto& [attribute, list, start] : turns) {
        FadeClass* const fade = FindPlayed(attribute, list);
        if (fade == nullptr || !fade->IsComplete()) continue;
        fade->start = start;
        attributePool->AddToActiveList(*fade->attribute);
    }
    if (stage) {
        stage->GiveToProgrammer(session);
        if (returnsAll && !session.IsBlind()) ReturnChanges();
        RestoreChanges();
        RestoreEdit(session);
    }
    lookPool->MarkInputsChanged();
    SetShowModified(true);
    return UndoResult::Done;
}

/// The programmer also holds again what it has put into the item, but has let go of since, for the stage has it anyway.
void UndoRecordClass::ReturnChanges() const {
    const auto edited = items_.find(firstSaved_);
    if (edited == items_.end() || !edited->second.before || !edited->second.after) return;
    const auto& [before, after] = edited->second;
    const auto valueIn = [](const SavedItem& item, Handle attribute) {
        const int row = item.values.FindInRanges(attribute.value());
        return row < 0 ? std::nullopt : std::optional(static_cast<std::int32_t>(item.values.GetPayload(row)[0]));
    };
    for (const Handle handle : changes_) {
        AttributeClass* const attribute = PtrMapClass::Find(attributePool, handle);
        const std::optional<std::int32_t> value = valueIn(*after, handle);
        if (attribute == nullptr || !value || value == valueIn(*before, handle)) continue;
        const FadeClass* const present = attribute->FindFade(liveBuffer, manualSource);
        if (present != nullptr && !present->isReleasing && (present->state & ValueFlag::Held) != 0) continue;
        FadeClass& manual = attribute->FindOrCreateFade(liveBuffer, manualSource);
        manual.Start({.item = manualSource, .endValue = *value});
        manual.state |= ValueFlag::Held | ValueFlag::Stored;
    }
}

/// What the programmer holds of its changes from before the recording is to be recorded again, also where it has come
/// on stage from behind the pin since.
void UndoRecordClass::RestoreChanges() const {
    for (const Handle handle : changes_) {
        if (handle.kind() == HandleKind::Effect) cueEffects->CountAsChanged(handle);
        const AttributeClass* const attribute = attributePool->Find(handle);
        FadeClass* fade = attribute == nullptr ? nullptr : attribute->firstFade;
        for (; fade != nullptr; fade = fade->nextOfAttribute) {
            if (!fade->IsManual() || (fade->state & ValueFlag::Stored) == 0) continue;
            fade->state = (fade->state & ~ValueFlag::Stored) | ValueFlag::Changed;
            cueEffects->CountAsChanged(fade->GetEffectAtRest());
        }
    }
}

/// Whoever edits the item blind still has before him what it has lost, and may store it there or elsewhere.
void UndoRecordClass::RestoreEdit(const SessionState& session) const {
    if (!items_.contains(session.blindItem)) return;
    constexpr std::uint32_t isLookedAt = ValueFlag::Direction | ValueFlag::Stored;
    for (const Handle handle : changes_) {
        const AttributeClass* const attribute = attributePool->Find(handle);
        FadeClass* const shown = attribute == nullptr ? nullptr : attribute->FindFade(session.handle, manualSource);
        if (shown == nullptr || !shown->IsManual() || (shown->state & ValueFlag::OnlyLookedUp) != 0) continue;
        shown->state = (shown->state & ~isLookedAt) | ValueFlag::Held | ValueFlag::Changed;
    }
}

/// Bump chases that play only because of the recording go on in the programmer. Other effects do so with the values
/// that they move.
void UndoRecordClass::LoadNewBumpChases(SessionState& session) const {
    for (const EditedList& list : lists_) {
        const CueListClass* const playing = PtrMapClass::Find(cueListPool, list.before.handle);
        const CueClass* const cue = playing == nullptr || playing->run.isReleased ? nullptr : playing->GetCurrentItem();
        const auto edited = cue == nullptr ? items_.end() : items_.find(cue->handle);
        if (edited == items_.end() || session.IsBlind()) continue;
        const std::optional<SavedItem>& before = edited->second.before;
        const bool wasPlayed = list.before.currentCue == cue->handle && !list.before.isReleased;
        const RowTableClass effects = cue->effects;  // loading one may change the cue's
        for (const RowTableClass::Cell effect : effects.cells()) {
            const bool isNew = !before || !wasPlayed || before->effects.FindKey(effect) < 0;
            if (isNew && cueEffects->GetReach(Handle(effect)).movesNoValues)
                cueEffects->LoadIntoProgrammer(Handle(effect), session);
        }
    }
}

/// Gives each list the items of its plan. Items that are in no plan are deleted.
void UndoRecordClass::Arrange(const std::vector<Plan>& plans) const {
    std::vector<Handle> leaving;
    for (std::size_t i = 0; i < lists_.size(); ++i) {
        const RunItemListClass* const list = FindList(lists_[i].before.handle);
        if (list == nullptr) lists_[i].before.RecreatePage();
        for (int position = 0; list != nullptr && position < list->GetItemCount(); ++position) {
            const Handle item = list->GetItemHandle(position);
            if (!plans[i].numbers.contains(item)) leaving.push_back(item);
        }
    }
    for (const Handle item : leaving) {
        if (CueClass* const cue = PtrMapClass::Find(cuePool, item); cue != nullptr && cue->run.timingFade) {
            cue->TimingEnded();
        } else if (LookClass* const look = PtrMapClass::Find(lookPool, item)) {
            look->LeaveStage();
        }
    }
    for (std::size_t i = 0; i < lists_.size(); ++i) {
        RunItemListClass& list = *FindList(lists_[i].before.handle);
        list.items.Clear();
        for (const auto& [number, handle] : plans[i].items) {
            const RunItemClass* const present = FindRunItem(handle);
            if (present == nullptr || present->isFree) items_.at(handle).before->RecreateLook();
            RunItemClass& item = *FindRunItem(handle);
            item.number = number;
            item.parentHandle = list.handle;
            list.items.AppendRow({handle.value()});
        }
        list.UpdatePositions();
        NextSequenceNumber(list.changeStamp);
    }
    for (const Handle item : leaving) {
        if (RunItemWithAttributesClass* const back = FindListed(item)) {
            ShowRecorded(*back);
        } else {
            item.kind() == HandleKind::Cue ? cuePool->Remove(item) : lookPool->Remove(item);
        }
    }
}

void UndoRecordClass::RestoreContents() const {
    for (const auto& [handle, edited] : items_) {
        // A cue that was deleted since can still come back, by the undo of that deletion. It must then be as it was
        // before this operation.
        const bool mayReturn = handle.kind() == HandleKind::Cue && edited.after;
        RunItemWithAttributesClass* const item = mayReturn ? FindRunItem(handle) : FindListed(handle);
        if (item == nullptr || item->isFree || !edited.before) continue;
        edited.before->TakeBackFrom(edited.after ? *edited.after : SavedItem(*item), *item);
    }
    MemoryControl::SyncRoomMemoryPages(true);
    for (const auto& [handle, edited] : items_) {
        const bool hasReturned = handle.kind() == HandleKind::Look && edited.before && !edited.after;
        if (hasReturned && FindListed(handle) != nullptr) edited.before->BringUpLook();
    }
}

/// The list returns to the cue on which it stood before the operation, unless it was moved to another one since.
void UndoRecordClass::RestorePlace(const EditedList& edited, Handle current, LastEdit kind) const {
    CueListClass* const list = PtrMapClass::Find(cueListPool, edited.before.handle);
    if (list == nullptr || !edited.after) return;
    const auto& [before, after] = edited;
    const bool stayed = current == after->currentCue && list->run.isReleased == after->isReleased &&
                        list->run.isCueGone == after->isCueGone;
    if (stayed) {
        list->run.isCueGone = before.isCueGone;
        list->run.isBehindGone = before.isBehindGone;
    }
    const CueClass* const place = list->FindCue(stayed ? before.currentCue : current);
    const int last = std::max(list->GetItemCount() - 1, 0);
    list->run.currentIndex = place == nullptr ? std::min(list->GetCurrentIndex(), last) : place->position;
    if (list->run.nextItem == after->nextCue) list->SetNextItem(before.nextCue);
    if (stayed && before.isReleased && !after->isReleased) return list->ReleaseFor({}, 0, {}, {});
    const int time = kind == LastEdit::Recording ? 0 : int{CueTime::Assert};
    if (stayed && !before.isReleased && after->isReleased && place != nullptr) {
        list->AssertCurrentCue(time, time);
    } else {
        list->ShowEdit(time, time);
    }
}
