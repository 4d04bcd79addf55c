/*
 * Keeps the looks of a page together: stores them in show files, passes the page's master on to
 * them, and deletes or copies them. The pool of pages builds on this, making the gel pages from
 * the fixture library and giving each room its own copy of chosen pages. A sync goes from
 * SyncRoomPages through DuplicatePage to CopyLooksInto, which deletes, creates or updates single
 * looks. Most changing methods report whether they changed something, so that a sync without
 * effect can be told from a real one.
 */
#include "playback/looks/LookPageClass.h"

#include <bit>
#include <limits>

#include "core/EngineState.h"
#include "core/ShowModified.h"
#include "library/LibraryFileClass.h"
#include "playback/ItemReferences.h"
#include "playback/cues/CueClass.h"
#include "playback/undo/Undo.h"
#include "records/ShowFileStream.h"
#include "records/ShowSettings.h"

namespace {
// The handles are fixed, so IsSystemLookPage recognises these pages even before CreateGelPages has
// made them. One page can gather several makers.
constexpr struct {
    Handle handle;
    const char* name;
    std::initializer_list<const char*> makers;
} gelPages[] = {
    {Handle(0x09F00005), "Rosco", {"Roscolux", "Roscolene"}},
    {Handle(0x09F00001), "Gam", {"Gam"}},
    {Handle(0x09F00002), "Lee", {"Lee"}},
    {Handle(0x09F00006), "Apollo", {"Apollo"}},
};
constexpr std::uint32_t firstGelLook = 0x7EF00000;
constexpr std::uint8_t colourKind = 4;

/// Adds a look for each gel of the makers. Its handle comes from the gel's id, so it stays the same in every version of
/// the library.
void AddGelLooks(LookPageClass& page, std::initializer_list<const char*> makers) {
    for (const auto& [id, gel] : fixtureLibrary->colors) {
        const auto isMaker = [&](const char* maker) { return gel.maker.compare(maker, Qt::CaseInsensitive) == 0; };
        if (std::ranges::none_of(makers, isMaker)) continue;
        // Only the low 24 bits of the id count, in steps of 1000: 25000 gives 0x7EF00000 + 25.
        // Gels need masked ids in different thousands to get looks of their own.
        const Handle handle(firstGelLook + (id & 0xFFFFFF) / 1000);
        // The search covers all looks, so a gel that has its look already is refreshed in place
        // and keeps its number. A new one goes to the end: with three looks on the page it gets
        // number 4000.
        LookClass* look = lookPool->Find(handle);
        if (look == nullptr) look = page.FindOrCreateItem((page.GetItemCount() + 1) * 1000, handle);
        look->label = gel.maker.left(1) + gel.code + " " + gel.name;
        look->swatch = gel.ToRgb();
        look->swatchSet = true;
    }
}
}  // namespace

bool IsSystemLookPage(Handle page) {
    return (page >= channelLookPage && page <= lastSceneLookPage) ||
           std::ranges::find(gelPages, page, [](const auto& gelPage) { return gelPage.handle; }) != std::end(gelPages);
}

LookPageClass* GetCurrentLookPage() {
    return showSettings == nullptr ? nullptr : PtrMapClass::Find(lookPagePool, showSettings->currentLookPage);
}

// Assigning a default LookPageData resets that whole base at once, so a field added there is
// covered too. The fade lies outside it and is cleared by itself.
void LookPageClass::OnAllocate() {
    RunItemListClass::OnAllocate();
    static_cast<LookPageData&>(*this) = {};
    masterFade = {};
}

QString LookPageClass::Read(ShowFileStream& stream, int version, ShowObjectList* list) {
    // Has to come first: the list entry below needs the name and parentPage that this reads.
    const QString error = Transfer(stream, version);
    if (list != nullptr && !IsSystemLookPage(handle) && !parentPage) {
        list->push_back({handle, handle, 0, ShowObjectInfoClass::Kind::Group, "Memory Page: " + name, name});
    }
    return error;
}

QString LookPageClass::Write(ShowFileStream& stream) { return Transfer(stream, recordVersion); }

// Serves reading and writing alike, so the order of the fields here is the file format.
QString LookPageClass::Transfer(ShowFileStream& stream, int version) {
    TransferBody(stream, version);
    stream(systemPage, parentPage, roomIndex, Zeros{120});
    return stream.ErrorFor("look page " + name);
}

void LookPageClass::FadeMaster(int level, int fadeMs) {
    masterFade.Get(GetMasterLevel()).Start({.item = handle, .endValue = level, .fadeMs = fadeMs});
}

void LookPageClass::ApplyMaster() {
    // Read once, so that all looks are evaluated with the same master even if it is fading.
    const int master = GetMasterLevel();
    for (int position = 0; position < GetItemCount(); ++position) {
        LookClass& look = *GetItem(position);
        look.HoldIfExclusive();
        look.Evaluate(master);
    }
}

void LookPageClass::BumpLookByNumber(int number, bool isPressed) {
    LookClass* const look = FindItemByNumber(number);
    if (look == nullptr) return;
    look->HandleBumpButton(isPressed);
    NextSequenceNumber(changeStamp);
}

bool LookPageClass::DeleteLook(const SessionState* session, int position, const RowTableClass* fixtures) {
    LookClass* const look = GetItem(position);
    if (look == nullptr) return false;
    const UndoStep step(session, LastEdit::Deletion);
    const ValueFilter filter{fixtures};
    // References end while the look still exists, before either kind of deletion below.
    EndReferencesTo(look->handle, filter);
    // The remaining values are gathered in a table of their own, because the look's values can't
    // change while they are being walked through. When the whole look goes, this table is not
    // used.
    RowTableClass kept = RowTableClass::RangeList(1);
    look->values.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row value) {
        if (!filter.IsForFixture(Handle(cell).fixture())) kept.AddToRanges(cell, value);
    });
    SetShowModified(true);
    if (fixtures == nullptr) return DeleteItemAt(position);
    look->SetValues(std::move(kept));
    std::erase_if(look->intensityOrder, [&](Handle fixture) { return filter.IsForFixture(fixture); });
    return true;
}

// Walks both pages in step and relies on looks being in ascending order of number. With 1000, 3000
// here and 1000, 2000, 4000 in the target, 2000 is deleted at position 1, 3000 is created there,
// and 4000 goes as surplus at the end.
bool LookPageClass::CopyLooksInto(LookPageClass& target, bool copiesValues) const {
    bool hasChanged = false;
    const auto numberAt = [](const LookPageClass& page, int position) {
        const LookClass* const look = page.GetItem(position);
        // Past the end counts as the highest number, which stops the deletion below and marks the
        // look as lacking in the target.
        return look == nullptr ? std::numeric_limits<int>::max() : look->number;
    };
    for (int position = 0; position < GetItemCount(); ++position) {
        const LookClass& look = *GetItem(position);
        while (numberAt(target, position) < look.number) hasChanged |= target.DeleteLook(nullptr, position);
        // Must be asked before the next line creates the look, after which the numbers match.
        hasChanged |= numberAt(target, position) > look.number;
        hasChanged |= target.FindOrCreateItem(look.number)->SyncFrom(look, copiesValues);
    }
    while (target.GetItemCount() > GetItemCount()) hasChanged |= target.DeleteLook(nullptr, GetItemCount());
    return hasChanged;
}

// A single look with a target above zero makes this false, even if its level is still 0. A page
// that is wholly dark, or empty, also gives false, so SyncRoomPages deletes it at once.
bool LookPageClass::IsGoingOut() const {
    bool isUp = false;
    for (int position = 0; position < GetItemCount(); ++position) {
        const LookClass& look = *GetItem(position);
        if (look.GetTargetLevel() != 0) return false;
        isUp |= look.GetLevel() != 0;
    }
    return isUp;
}

void LookPageClass::UpdateSwatches() {
    if (alwaysListed) return;
    for (int position = 0; position < GetItemCount(); ++position) GetItem(position)->UpdateSwatchFromValues();
}

std::vector<Handle> MapLookPageClass::CollectPagesByMask(std::uint8_t mask) const {
    // Bits 2 to 32, without the one for groups. For mask 4, pages with filters 255, 4 and 6 count
    // 5, 1 and 2 kinds, so they come out as 4, 6, 255; equal counts keep the order of the pages.
    constexpr unsigned specialKinds = 0x3E;
    std::vector<Handle> pages;
    ForEachInOrder([&](const LookPageClass& page) {
        const bool isForOperator = !page.systemPage && (shadowVisible || !page.parentPage);
        if ((isForOperator || page.alwaysListed) && (page.filter & mask) != 0) pages.push_back(page.handle);
    });
    std::ranges::stable_sort(pages, {}, [&](Handle page) { return std::popcount(Find(page)->filter & specialKinds); });
    return pages;
}

LookPageClass* MapLookPageClass::FindFirstPage() const {
    return FindFirst([](const LookPageClass& page) { return !page.systemPage; });
}

void MapLookPageClass::CreateGelPages() {
    for (const auto& [handle, name, makers] : gelPages) {
        LookPageClass* page = Find(handle);
        if (page == nullptr) page = CreateList(name, handle);
        if (fixtureLibrary != nullptr) AddGelLooks(*page, makers);
        // Set on existing pages too, since alwaysListed is not read from files.
        page->systemPage = true;
        page->alwaysListed = true;
        page->filter = colourKind;
        NextSequenceNumber(page->changeStamp);
    }
}

void MapLookPageClass::ApplyAllMasters() {
    ForEachInOrder([](LookPageClass& page) { page.ApplyMaster(); });
}

// --- Copies ---

void MapLookPageClass::DeletePage(const SessionState& session, Handle page) {
    const UndoStep step(&session, LastEdit::Deletion);
    // The handles are collected before DeleteList, as the page's items are the source for them.
    std::vector<Handle> looks;
    if (const LookPageClass* const leaving = Find(page)) {
        for (const RowTableClass::Cell look : leaving->items.cells()) looks.push_back(Handle(look));
    }
    EndReferencesTo(looks);
    DeleteList(page);
    SetShowModified(true);
}

// parentPage, roomIndex and alwaysListed are not taken over, so the duplicate of a room's copy is
// a page of its own.
LookPageClass* MapLookPageClass::DuplicatePage(Handle source, const QString& name, bool copiesValues) {
    const LookPageClass* const original = Find(source);
    if (original == nullptr) return nullptr;
    LookPageClass* const copy = CreateList(name);
    copy->notes = original->notes;
    copy->BGColor = original->BGColor;
    copy->FGColor = original->FGColor;
    copy->colour = original->colour;
    copy->filter = original->filter;
    copy->systemPage = original->systemPage;
    original->CopyLooksInto(*copy, copiesValues);
    SetShowModified(true);
    return copy;
}

LookPageClass* MapLookPageClass::FindRoomPage(Handle page, int room) const {
    return FindFirst([=](const LookPageClass& copy) { return copy.parentPage == page && copy.roomIndex == room; });
}

bool MapLookPageClass::SyncRoomPages(int roomCount, std::span<const Handle> pagesOfRooms, bool copiesValues) {
    const auto isOfRooms = [=](Handle page) { return std::ranges::find(pagesOfRooms, page) != pagesOfRooms.end(); };
    bool hasChanged = false;
    // A copy of the list, because the loops below delete and create pages. The second loop
    // therefore doesn't meet the pages that it makes.
    const std::vector<Handle> pages = orderedLists;
    for (const Handle handle : pages) {
        LookPageClass* const copy = Find(handle);
        if (copy == nullptr || !copy->parentPage || isOfRooms(handle)) continue;
        const LookPageClass* const original = Find(copy->parentPage);
        // Rooms count from 0: with a roomCount of 2, the copies for 0 and 1 stay and one for 2 has
        // to go.
        if (original != nullptr && isOfRooms(copy->parentPage) && copy->roomIndex < roomCount) {
            hasChanged |= original->CopyLooksInto(*copy, copiesValues);
        } else if (!copy->IsGoingOut()) {  // else it goes with the show's next change
            DeleteList(handle);
            hasChanged = true;
        }
    }
    // The first loop passed over the pages of rooms, so their handles still find them here. A page
    // "Front" gets "Front_#0" for its first room.
    for (const Handle handle : pages) {
        if (!isOfRooms(handle)) continue;
        for (int room = 0; room < roomCount; ++room) {
            if (FindRoomPage(handle, room) != nullptr) continue;
            LookPageClass* const copy =
                DuplicatePage(handle, QString("%1_#%2").arg(Find(handle)->name).arg(room), copiesValues);
            // Until this is set, Reaches lets the copy act on fixtures in any room, and
            // FindRoomPage can't find it.
            copy->parentPage = handle;
            copy->roomIndex = room;
            hasChanged = true;
        }
    }
    return hasChanged;
}
