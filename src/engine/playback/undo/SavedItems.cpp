/*
 * Takes value copies of cues, looks and their lists, and brings them back from these. An undo can
 * hold an item twice, as it was before and after the operation: TakeBackFrom sets back only what
 * still equals the later copy. A deleted look returns in steps: RecreatePage if its page is gone
 * too, then RecreateLook, then its row in the list, and BringUpLook last.
 */
#include "playback/undo/SavedItems.h"

#include <algorithm>
#include <tuple>

#include "core/Level.h"
#include "playback/recording/StoredValues.h"
#include "playback/rooms/MemoryControl.h"

namespace {
/// What an operation may change in a cue or look, in groups that can only be set back together. The first group is what
/// recordings are about.
auto GroupsOf(auto& item, auto& cue, auto& look) {
    // The ties hold references: assigning to a group writes into the item itself. A field in no
    // group is neither set back nor compared, except for the effects, which go by storedEffects.
    return std::tuple(
        std::tie(item.values, item.intensityOrder, item.recordMode, item.timingTable, item.markTable, cue.partTable),
        std::tie(item.parts), std::tie(item.label), std::tie(item.notes), std::tie(item.level),
        std::tie(item.followTime), std::tie(item.loopTarget, item.loopCount), std::tie(cue.smpteTimesMs),
        std::tie(cue.mibSuppress, cue.mibForceOn, cue.mibFadeMs, cue.mibWaitMs), std::tie(look.type, look.priority),
        std::tie(look.groupModes), std::tie(look.swatch, look.swatchSet), std::tie(look.inputAddress));
}
auto GroupsOf(const SavedItem& saved) { return GroupsOf(saved, saved.cue, saved.look); }

// Each group is decided alone. A label that the operation changed from A to B returns to A while
// it is still B; if it has become C since, it stays C.
template <class Now, class Saved>
void TakeBackGroups(Now now, const Saved& before, const Saved& after) {
    const auto takeBack = [](auto group, const auto& was, const auto& became) {
        if (group == became) group = was;
    };
    [&]<std::size_t... i>(std::index_sequence<i...>) {
        (takeBack(std::get<i>(now), std::get<i>(before), std::get<i>(after)), ...);
    }
    (std::make_index_sequence<std::tuple_size_v<Now>>());
}

template <class List>
std::vector<std::pair<Handle, int>> NumbersOf(const List& list) {
    std::vector<std::pair<Handle, int>> numbers;
    numbers.reserve(static_cast<std::size_t>(list.GetItemCount()));
    for (int position = 0; position < list.GetItemCount(); ++position) {
        if (const auto* const item = list.GetItem(position)) numbers.emplace_back(item->handle, item->number);
    }
    // FindNumber searches by halves and needs this order. It also makes two such vectors equal
    // whenever the same items have the same numbers.
    std::ranges::sort(numbers);
    return numbers;
}
}  // namespace

SavedItem::SavedItem(const RunItemWithAttributesClass& item)
    : RunItemData(item), RecordedData(item), handle(item.handle), storedEffects(cueEffects->GetEffects(item)) {
    if (handle.kind() == HandleKind::Cue) {
        cue = static_cast<const CueClass&>(item);
    } else {
        const LookClass& saved = static_cast<const LookClass&>(item);
        look = saved;
        // One entry for the look itself and one for its copy in each page derived from its own.
        // Copies are found by number; a page without one adds nothing.
        lookPagePool->ForEach([&](const LookPageClass& page) {
            const bool isOwn = page.handle == parentHandle;
            if (!isOwn && page.parentPage != parentHandle) return;
            const LookClass* const played = isOwn ? &saved : page.FindItemByNumber(number);
            if (played == nullptr) return;
            const int room = isOwn ? MemoryControl::noRoom : page.roomIndex;
            const bool isBumpOn = played->IsBumpOn() && !played->run.chaseLevel;
            playedLooks.push_back({room, played->GetTargetWithoutBump(), isBumpOn, played->run.shownValues});
        });
    }
}

void SavedItem::TakeBackFrom(const SavedItem& after, RunItemWithAttributesClass& item) const {
    if (cueEffects->GetEffects(item) == after.storedEffects) cueEffects->SetEffects(item, storedEffects);
    if (handle.kind() == HandleKind::Cue) {
        CueClass& present = static_cast<CueClass&>(item);
        // The groups of a look need something to work on for a cue too. What is written here is
        // dropped.
        LookData none;
        TakeBackGroups(GroupsOf(present, present, none), GroupsOf(*this), GroupsOf(after));
        present.SetChangedFlags();
        present.UpdateTotalTime();
    } else {
        LookClass& present = static_cast<LookClass&>(item);
        CueData none;
        // What was recorded away from the stage never got there.
        const bool isShown = present.GetShownValues() == present.values;
        // Must come before the values are set back, so that the look leaves with those it has now.
        present.LeaveStage();
        TakeBackGroups(GroupsOf(present, none, present), GroupsOf(*this), GroupsOf(after));
        present.TouchChangeCounters();
        if (!isShown) {
            present.RebuildFixtureLinks();
            return present.Evaluate();
        }
    }
    ShowRecorded(item);
}

// Fills only the entry in the pool. Arrange then sets number and parent and adds the row to the
// page.
void SavedItem::RecreateLook() const {
    LookClass& made = *lookPool->AllocateAfresh(handle);
    static_cast<RunItemData&>(made) = *this;
    static_cast<RecordedData&>(made) = *this;
    static_cast<LookData&>(made) = look;
    made.run.followedInput = look.inputAddress;  // it doesn't begin anew
    // The copied data brought effects along; SetEffects is to start from none and use
    // storedEffects alone.
    made.effects.Clear();
    cueEffects->SetEffects(made, storedEffects);
}

// The look must be listed in its page and the rooms' pages synced before this, as each copy is
// looked up there.
void SavedItem::BringUpLook() const {
    using namespace MemoryControl;
    const LookClass& original = *lookPool->Find(handle);
    const int pageIndex = MemoryPageIndex(original.parentHandle);
    for (const auto& [room, level, isBumpOn, shownValues] : playedLooks) {
        const auto layout = RoomStationLayout(room);
        if (room != noRoom && (!layout || layout->page != pageIndex)) continue;  // no station could put it out
        const LookPageClass* const page =
            room == noRoom ? original.GetPage() : lookPagePool->FindRoomPage(original.parentHandle, room);
        LookClass* const look = page == nullptr ? nullptr : page->FindItemByNumber(original.number);
        if (look == nullptr) continue;
        look->FadeLevel(level, 0);
        // Without its actions: nobody presses the button.
        if (isBumpOn) look->run.bumpFade.Get(std::clamp(look->bumpLevel, 0, fullLevel));
        look->Evaluate();
        if (look->run.shownValues && shownValues) look->ShowValues(*shownValues);
    }
}

// Only the first group and the effects count. So a cue that was merely renamed after a recording
// made it is no new work, and the undo still deletes it.
bool SavedItem::RecordsTheSame(const SavedItem& other) const {
    return std::get<0>(GroupsOf(*this)) == std::get<0>(GroupsOf(other)) && storedEffects == other.storedEffects;
}

bool SavedItem::operator==(const SavedItem& other) const {
    return GroupsOf(*this) == GroupsOf(other) && storedEffects == other.storedEffects;
}

SavedList::SavedList(const CueListClass& list)
    : handle(list.handle),
      numbers(NumbersOf(list)),
      currentCue(list.GetItemHandle(list.GetCurrentIndex())),
      nextCue(list.run.nextItem),
      isReleased(list.run.isReleased),
      isCueGone(list.run.isCueGone),
      isBehindGone(list.run.isBehindGone) {}

SavedList::SavedList(const LookPageClass& page)
    : handle(page.handle), numbers(NumbersOf(page)), listData(page), pageData(page) {}

// The search stops at the first handle that isn't smaller: with 3 and 7 stored, 5 stops at 7 and
// gives nothing.
std::optional<int> SavedList::FindNumber(Handle item) const {
    const auto found = std::ranges::lower_bound(numbers, item, {}, &std::pair<Handle, int>::first);
    return found == numbers.end() || found->first != item ? std::nullopt : std::optional(found->second);
}

void SavedList::RecreatePage() const {
    LookPageClass& page = *lookPagePool->CreateList(listData.name, handle, listData.index);
    static_cast<RunItemListData&>(page) = listData;
    static_cast<LookPageData&>(page) = pageData;
    // The page starts without rows; Arrange appends each look once it exists.
    page.items.Clear();
    lookPagePool->RenumberLists();
}
