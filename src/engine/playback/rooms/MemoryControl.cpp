/*
 * Resolves a page's place, a memory and a room to looks and acts on them, and turns contacts and
 * DMX channels into the same kind of action. FindPage finds the page or a room's copy of it,
 * FindOn the look on it, and ForEachPlayedPage repeats this over joined rooms. Input readings pass
 * through NoteInput, which keeps the last one for the show, so that a steady input leaves the
 * looks alone. The master and the DMX assignment are held here, apart from the show.
 */
#include "playback/rooms/MemoryControl.h"

#include <algorithm>
#include <array>
#include <utility>

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/SystemRoomsClass.h"
#include "records/ShowSettings.h"

namespace MemoryControl {
namespace {
constexpr std::uint32_t firstRoomHandle = 0x01009000;

FaderMaster faderMaster;
DmxInputMemories dmxInput;

// Takes a null page, so callers can pass on what FindPage returns unchecked. Memory 4 is looked up
// as number 5000; anything outside 0 to 399 gives null.
LookClass* FindOn(const LookPageClass* page, int memory) {
    const bool isInside = page != nullptr && memory >= 0 && memory < memoriesOnPage;
    return isInside ? page->FindItemByNumber(LookNumberOf(memory)) : nullptr;
}

std::span<const Space> Spaces() {
    if (systemSpaceGroups == nullptr || systemSpaceGroups->items.empty()) return {};
    return systemSpaceGroups->items.front().spaces;
}

const Space* FindSpace(int room) {
    const int index = RoomIndex(room);
    for (const Space& space : Spaces()) {
        // The test for noRoom has to come before the shift, since shifting by -1 is undefined.
        // Where two spaces name the same room, the first one wins.
        if (index != noRoom && (space.roomMask >> index & 1) != 0) return &space;
    }
    return nullptr;
}

template <class Visit>
void ForEachPlayedPage(int page, int room, bool roomIsGroup, const Visit& visit) {
    // Without a room the group flag has no effect and the page itself is visited. Rooms that have
    // no copy of the page are passed over.
    for (const int one : roomIsGroup&& room != noRoom ? JoinedRooms(room) : std::vector{room}) {
        if (LookPageClass* const played = FindPage(page, one)) visit(*played);
    }
}

/// Notes how an input stands, and tells how it stood before. On a stand-by, what is heard for the first time has stood
/// there already; the light is that of the main console.
std::uint8_t NoteInput(std::size_t place, std::uint8_t value) {
    // A contact first heard closed normally gives 0 here, so the caller sees 0 against 1 and
    // presses. On a stand-by with a show taken up it gives 1, and nothing moves.
    return std::exchange(lastInputs.values[place], value).value_or(isTakenUp && backupFollowerFlag ? value : 0);
}

/// The page of the channels has a look for each of the first fixtures.
void BumpFixture(int index, bool isDown) {
    LookPageClass* const page = PtrMapClass::Find(lookPagePool, channelLookPage);
    // A look is found only on a page that exists, so page needs no check of its own.
    if (const LookClass* const look = FindOn(page, index)) page->BumpLookByNumber(look->number, isDown);
}

// Blackout sends 0 but leaves the stored level alone, which is how the level comes back
// afterwards.
void FollowFaderMaster(LookPageClass& page, int fadeMs) {
    page.FadeMaster(faderMaster.isBlackout ? 0 : faderMaster.level, fadeMs);
}

void ApplyFaderMaster(int fadeMs) {
    for (LookPageClass* page : ListPages()) FollowFaderMaster(*page, fadeMs);
}
}  // namespace

// --- Pages and their memories ---

bool IsMemoryPage(const LookPageClass& page) {
    // ListPages and FindPage both count by this test, so a change here renumbers the pages for
    // every caller that names them by place. Pages with a parent count only while shadowVisible is
    // set.
    return !page.systemPage && HasAllFamilies(page.filter) && (!page.parentPage || shadowVisible);
}

std::vector<LookPageClass*> ListPages() {
    std::vector<LookPageClass*> pages;
    if (lookPagePool == nullptr) return pages;
    for (const Handle handle : lookPagePool->orderedLists) {
        LookPageClass* const page = lookPagePool->Find(handle);
        if (page != nullptr && IsMemoryPage(*page)) pages.push_back(page);
    }
    return pages;
}

LookPageClass* FindPage(int page, int room) {
    if (lookPagePool == nullptr || page < 0) return nullptr;
    for (const Handle handle : lookPagePool->orderedLists) {
        LookPageClass* const found = lookPagePool->Find(handle);
        // The countdown comes last in the condition, so only memory pages use it up. For place 1
        // in a list of memory page, system page, memory page, it goes from 1 to 0 at the first,
        // skips the second and stops at the third.
        if (found == nullptr || !IsMemoryPage(*found) || page-- != 0) continue;
        return room == noRoom ? found : lookPagePool->FindRoomPage(handle, RoomIndex(room));
    }
    return nullptr;
}

int MemoryPageIndex(Handle lookPage) {
    const std::vector<LookPageClass*> pages = ListPages();
    // The inverse of FindPage without a room: both walk the same list with the same test.
    const auto found = std::ranges::find(pages, lookPage, &LookPageClass::handle);
    return found == pages.end() ? -1 : static_cast<int>(found - pages.begin());
}

LookClass* FindMemory(int page, int memory, int room) { return FindOn(FindPage(page, room), memory); }

// 5000 gives 4, 5500 gives -1, and so does 0. The upper end isn't checked here; FindOn refuses
// what lies beyond the page.
int MemoryIndexOf(const LookClass& look) { return look.number % 1000 == 0 ? look.number / 1000 - 1 : -1; }

bool IsMemoryRecorded(int page, int memory, int room) { return FindMemory(page, memory, room) != nullptr; }

// A memory that isn't recorded reads 0, just like one that is down; IsMemoryRecorded tells them
// apart.
int MemoryLevel(int page, int memory, int room) {
    const LookClass* const look = FindMemory(page, memory, room);
    return look == nullptr ? 0 : look->GetLevel();
}

void SetMemoryLevel(int page, int memory, int level, int fadeMs, int room, bool roomIsGroup) {
    ForEachPlayedPage(page, room, roomIsGroup, [&](const LookPageClass& played) {
        if (LookClass* const look = FindOn(&played, memory)) look->FadeLevel(level, std::max(fadeMs, 0));
    });
}

void TriggerMemory(int page, int memory, bool isDown, int room, bool roomIsGroup) {
    // This must come before the search for a page, because FindPage refuses negative places and
    // the bump would be lost. The room plays no part for fixtures.
    if (page == fixturePage) return BumpFixture(memory, isDown);
    ForEachPlayedPage(page, room, roomIsGroup, [&](LookPageClass& played) {
        if (const LookClass* const look = FindOn(&played, memory)) played.BumpLookByNumber(look->number, isDown);
    });
}

void SetPageMasterLevel(int page, int level, int room, bool roomIsGroup) {
    ForEachPlayedPage(page, room, roomIsGroup,
                      [&](LookPageClass& played) { played.FadeMaster(std::clamp(level, 0, fullLevel), 0); });
}

int PageMasterLevel(int page, int room) {
    const LookPageClass* const found = FindPage(page, room);
    return found == nullptr ? 0 : found->GetMasterLevel();
}

void EndPageMaster(int page) {
    constexpr int fadeMs = 1000;
    // No room is given, so the page itself fades, not the copies in the rooms. During a blackout
    // it fades to 0.
    if (LookPageClass* const found = FindPage(page)) FollowFaderMaster(*found, fadeMs);
}

void ReleaseAllMemories() {
    if (lookPool == nullptr) return;
    // Walks the pool and not the pages, so looks on pages that IsMemoryPage turns away are
    // released too.
    lookPool->ForEach([](LookClass& look) {
        if (look.isFree) return;
        look.Bump(false);
        look.FadeLevel(look.GetLevelAtRest(), 0);
    });
}

// --- The master over all memory pages ---

const FaderMaster& GetFaderMaster() { return faderMaster; }

void SetFaderMaster(int level, int fadeMs) {
    faderMaster.level = std::clamp(level, 0, fullLevel);
    // During a blackout the level is only stored. Set to half meanwhile, the pages stay dark and
    // come back at half when SetFaderMasterBlackout ends it.
    if (!faderMaster.isBlackout) ApplyFaderMaster(fadeMs);
}

void SetFaderMasterBlackout(bool isOn) {
    constexpr int blackoutMs = 200;
    faderMaster.isBlackout = isOn;
    ApplyFaderMaster(isOn ? blackoutMs : 0);
}

void KeepFaderMaster() {
    // Applying a full master would overwrite the levels that pages have of their own, so nothing
    // is sent then.
    if (faderMaster.isBlackout || faderMaster.level != fullLevel) ApplyFaderMaster(0);
}

// --- Rooms ---

int RoomIndex(int room) {
    // As an unsigned number -1 becomes so large that it stays far above roomLimit even after the
    // subtraction, so one comparison refuses negatives too. 0x01009005 and 5 both give 5; 40 gives
    // noRoom.
    const auto number = static_cast<std::uint32_t>(room);
    const std::uint32_t index = number >= firstRoomHandle ? number - firstRoomHandle : number;
    return index < roomLimit ? static_cast<int>(index) : noRoom;
}

Handle RoomHandle(int index) { return Handle(firstRoomHandle + static_cast<std::uint32_t>(index)); }

int RoomCount() { return systemRooms == nullptr ? 0 : static_cast<int>(systemRooms->items.size()); }

std::vector<int> RoomsOfSpace(const Space& space) {
    std::vector<int> rooms;
    for (int index = 0; index < roomLimit; ++index) {
        // The mask has 32 bits and roomLimit is 32, so the shift stays within its width; a higher
        // limit would need a wider mask. A mask of 10 gives rooms 1 and 3.
        if ((space.roomMask >> index & 1) != 0) rooms.push_back(index);
    }
    return rooms;
}

std::vector<int> JoinedRooms(int room) {
    const Space* const space = FindSpace(room);
    // Without a space the argument goes back as it came, perhaps a handle, while a space yields
    // indexes. FindPage takes either.
    return space == nullptr ? std::vector{room} : RoomsOfSpace(*space);
}

std::optional<StationLayout> RoomStationLayout(int room) {
    const Space* const space = FindSpace(room);
    if (space == nullptr) return {};
    // The page is -1 when the space names none that is listed, while the other fields still hold.
    return StationLayout{MemoryPageIndex(space->lookPage), space->firstButtonMemory, space->firstFaderMemory,
                         space->masterFader, space->isMuted};
}

bool SyncRoomMemoryPages(bool copiesValues) {
    if (lookPagePool == nullptr) return false;
    std::vector<Handle> pages;
    std::ranges::transform(Spaces(), std::back_inserter(pages), &Space::lookPage);
    const bool hasChanged = lookPagePool->SyncRoomPages(std::min(RoomCount(), roomLimit), pages, copiesValues);
    if (hasChanged) SetShowModified(true);
    return hasChanged;
}

void FollowMemoryPages() {
    if (systemSpaceGroups == nullptr) return;
    static unsigned followed = 0;
    const unsigned changes = showChangeCount;
    // The count is stored before the sync runs. Should the sync raise it, the next call syncs once
    // more and settles when nothing is left to change.
    if (std::exchange(followed, changes) != changes) SyncRoomMemoryPages(true);
}

// --- Inputs ---

void TriggerContact(int contact, bool isClosed) {
    if (showSettings == nullptr || contact < 0 || contact >= std::ssize(showSettings->contactMemories)) return;
    const auto place = static_cast<std::size_t>(contact);
    const auto [page, memory] = showSettings->contactMemories[place];
    const std::uint8_t state = isClosed ? 1 : 0;
    // The state is noted first, even for a contact without a memory, so that one assigned later
    // starts from how the contact really stands. Here fixturePage means no memory, so it must not
    // reach TriggerMemory, which would bump a fixture.
    if (NoteInput(place, state) == state || page == fixturePage) return;
    // No screen gives a contact another page, so where its own was deleted it takes the first one that is left.
    const bool isDeleted = Handle(static_cast<std::uint32_t>(page)).kind() == HandleKind::LookPage;
    TriggerMemory(isDeleted ? 0 : page, memory, isClosed);
}

void SetDmxInputMemories(const DmxInputMemories& input) {
    // Forgetting the channels makes their next readings count as first ones, measured against 0,
    // so each channel above 0 moves its memory. The contacts in front of them are kept. A show
    // that is taken up keeps its channel readings as well, to compare with.
    const bool isOther = std::exchange(dmxInput, input) != input;
    if (isOther && !isTakenUp)
        std::fill(lastInputs.values.begin() + LastInputs::contacts, lastInputs.values.end(), std::nullopt);
}

// Goes past SetDmxInputMemories on purpose of the readings: that would forget them, and channels
// standing above 0 would count as moved.
void FollowDmxInputPage(int place) { dmxInput.page = place; }

void FollowDmxInput() {
    constexpr int half = 128;
    if (!dmxInput.isOn || outputDevices == nullptr || !outputDevices->HasNewInput()) return;
    const LookPageClass* const page = FindPage(dmxInput.page);
    const auto protocol = static_cast<std::uint32_t>(outputDevices->GetInputProtocol());
    // Universes count from 0 and channels from 1, running on across universes: with 512 to a
    // universe, universe 1 begins at 513.
    const auto firstChannel = static_cast<std::uint32_t>(dmxInput.universe) * universeSize + 1;
    for (std::uint32_t channel = 0; channel < memoriesOnPage; ++channel) {
        // With a first memory of 10, channel offset 390 asks for memory 400, which FindOn refuses,
        // so the surplus channels do nothing.
        LookClass* const look = FindOn(page, dmxInput.firstMemory + static_cast<int>(channel));
        // Skipped before its reading is noted, so a channel whose memory is recorded later is then
        // compared with an older reading or with none.
        if (look == nullptr) continue;
        // The protocol sits in the top eight bits, the running channel number below them.
        const std::uint32_t address = protocol << 24 | (firstChannel + channel);
        const std::optional<std::uint8_t> value = StreamingDevicesClass::ReadInputChannel(address);
        if (!value) continue;
        const std::uint8_t before = NoteInput(LastInputs::contacts + channel, *value);
        if (!dmxInput.asButtons && value != before) look->FadeLevel(ByteToLevel(*value), 0);
        // Only crossing the middle counts: 127 to 128 presses, 128 to 127 releases, and 130 to 200
        // does nothing.
        if (dmxInput.asButtons && (value >= half) != (before >= half)) look->HandleBumpButton(value >= half);
    }
}

}  // namespace MemoryControl
