/*
 * Keeps the rooms of the show, the spaces that join rooms on one memory page, and the wall
 * stations that control them. Spaces live in the first space group, and each holds its rooms as
 * bits of a mask. When rooms or pages change, the helpers keep every room in some space and fade
 * the room's copy of a page to match its new neighbours, or to black. Changes to stations compare
 * the pages that have a master fader before and after, so that a page doesn't stay dimmed by a
 * fader that is gone. The Quillnet calls are passed on to the device, if there is one.
 */
#include "bramble_ui/facade/RoomApi.h"

#include <QCoreApplication>
#include <QRegularExpression>
#include <QScopedValueRollback>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/FixtureApi.h"
#include "core/Level.h"
#include "core/ShowModified.h"
#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/rooms/SystemRoomsClass.h"
#include "scripting/ConsoleActions.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"

using namespace MemoryControl;
// The header states the limit again for its own users. The two must agree, since room numbers are
// checked against it before they become bits of a mask.
static_assert(RoomApi::roomLimit == MemoryControl::roomLimit);

namespace {
// Two seconds for a room to take on or leave a look; matchRoom also uses it as the least time for
// buttons.
constexpr int roomChangeMs = 2000;

// Room 3 gives 8. A number outside the limit gives 0, so a test with it is false and a mask
// combined with it stays as it is; it also keeps the shift within 32 bits.
quint32 bitOf(int room) { return room >= 0 && room < roomLimit ? 1u << room : 0; }

// Only the first group is used. Without an engine or a group the span is empty, which callers
// treat as having no spaces.
std::span<Space> allSpaces(const EngineAccess& engine) {
    if (!engine || systemSpaceGroups->items.empty()) return {};
    return systemSpaceGroups->items.front().spaces;
}

Space* findSpace(const EngineAccess& engine, int index) {
    const std::span<Space> spaces = allSpaces(engine);
    return index >= 0 && index < std::ssize(spaces) ? &spaces[static_cast<std::size_t>(index)] : nullptr;
}

/// Brings a room's copy of a page to where the faders and buttons of another's are going, or without one to black.
void matchRoom(int page, int room, std::optional<int> model) {
    LookPageClass* const copy = FindPage(page, room);
    const LookPageClass* const modelCopy = model ? FindPage(page, *model) : nullptr;
    // Nothing changes if this room has no copy of the page, or if a model is named that has none.
    // Leaving out the model is different: it means black.
    if (copy == nullptr || (model && modelCopy == nullptr)) return;
    if (model) {
        // Takes the value that the model's master is fading to, not the one it has now, and full
        // light if it has no fade. When going to black the master is left alone and the memories
        // go down instead.
        copy->FadeMaster(modelCopy->masterFade ? modelCopy->masterFade->GetEndValue() : fullLevel, roomChangeMs);
    }
    // By position and anew each time: the macros of a button may change the page.
    for (int position = 0; position < copy->GetItemCount(); ++position) {
        LookClass& look = *copy->GetItem(position);
        // The counterpart is looked up by memory index, not by position in the page. If the model
        // doesn't have it, the level is 0 and the button counts as off.
        const LookClass* const other = model ? FindMemory(page, MemoryIndexOf(look), *model) : nullptr;
        const int level = other == nullptr ? 0 : other->GetTargetWithoutBump();
        // Leaves alone a memory that is already heading for the right level, so its fade isn't
        // started again.
        if (look.GetTargetWithoutBump() != level) look.FadeLevel(level, roomChangeMs);
        // The buttons of a wall station switch at once, but nobody pressed one here.
        const QScopedValueRollback onTime(look.bumpOnTime, std::max(look.bumpOnTime, roomChangeMs));
        // Raises a short time only: 500 becomes 2000, while 5000 stays. Both times are put back at
        // the end of each turn of the loop, so the memory keeps its own settings.
        const QScopedValueRollback offTime(look.bumpOffTime, std::max(look.bumpOffTime, roomChangeMs));
        if (other != nullptr && other->IsBumped() && look.bumpMode == BumpMode::TimedMomentary) {
            look.HandleBumpButton(true);  // so that it goes out by itself here too
        } else {
            // Without a model this is always false and switches the button off.
            look.Bump(other != nullptr && (other->IsBumpOn() || other->run.isActionOn));
        }
    }
}

void removeRoomFromSpace(int room, Space& space) {
    // Afterwards the room may belong to no space, so callers have to find it one.
    space.roomMask &= ~bitOf(room);
    matchRoom(MemoryPageIndex(space.lookPage), room, {});
}

/// Gives the rooms of a space the full light again that an earlier one has left down.
void raiseMaster(const Space& space) {
    for (const int room : RoomsOfSpace(space)) {
        if (LookPageClass* const copy = FindPage(MemoryPageIndex(space.lookPage), room))
            copy->FadeMaster(fullLevel, roomChangeMs);
    }
}

void addRoomToSpace(int room, Space& space) {
    // A room that is in the space already keeps its look and its master.
    if ((space.roomMask & bitOf(room)) != 0) return;
    // The exchange sets the new mask and returns the old one, which tells whether there is a
    // neighbour to match.
    const quint32 others = std::exchange(space.roomMask, space.roomMask | bitOf(room));
    // The model is the lowest room that was there before: an old mask of binary 0110 gives room 1.
    // An empty mask has no such room, hence the test.
    if (others != 0) matchRoom(MemoryPageIndex(space.lookPage), room, std::countr_zero(others));
    // The slider of a room that is alone now needn't have moved, and without one nothing else could raise it.
    if (others == 0 || space.masterFader == 0) raiseMaster(space);
}

/// No station could put out any more what the rooms of a space play when it goes, or turns to another page.
void darkenSpace(const Space& space) {
    // Reads the page and the rooms from the space, so it must run before either is changed or the
    // space is removed.
    for (const int room : RoomsOfSpace(space)) matchRoom(MemoryPageIndex(space.lookPage), room, {});
}

/// A room whose space has gone gets an empty one, its own if that is. There are as many spaces as rooms.
void houseRoom(int room, std::span<Space> spaces) {
    if (std::ranges::any_of(spaces, [room](const Space& space) { return space.roomMask & bitOf(room); })) return;
    // Needs at least room + 1 spaces, which keepOneSpacePerRoom ensures by resizing first.
    const auto own = spaces.begin() + room;
    // Prefers the space with the room's own number, then the first empty one. If none is empty,
    // the room joins its own space next to whoever is there.
    const auto empty = own->roomMask == 0 ? own : std::ranges::find(spaces, 0u, &Space::roomMask);
    addRoomToSpace(room, empty == spaces.end() ? *own : *empty);
}

// Fits the list of spaces to the number of rooms. Surplus spaces go, new ones start with the room
// of the same number, and rooms that lost their space are housed at the end.
void keepOneSpacePerRoom(int rooms) {
    std::vector<SpaceGroup>& groups = systemSpaceGroups->items;
    if (groups.empty()) groups.push_back({{}, "Snap 1"});
    std::vector<Space>& spaces = groups.front().spaces;
    const int kept = std::min(static_cast<int>(spaces.size()), rooms);
    // Before the resize, which destroys these spaces and with them the record of what their rooms
    // play.
    std::for_each(spaces.begin() + kept, spaces.end(), darkenSpace);
    spaces.resize(static_cast<std::size_t>(rooms));
    for (int index = 0; Space & space : spaces) {
        // Only spaces added just now: index 2 becomes "Space 3" and holds room 2 alone.
        if (index >= kept) {
            space.name = QCoreApplication::translate("RoomApi", "Space") + " " + QString::number(index + 1);
            space.roomMask = bitOf(index);
        }
        for (const int room : RoomsOfSpace(space)) {
            // A kept space may still hold rooms that no longer exist; these are faded to black and
            // struck from the mask.
            if (room >= rooms) removeRoomFromSpace(room, space);
        }
        ++index;
    }
    // Going from three rooms to two while room 0 sat in the third space leaves room 0 without one.
    // This loop gives it space 0 if that is empty.
    for (int room = 0; room < rooms; ++room) houseRoom(room, spaces);
}

std::span<NetworkStationClass> allStations(const EngineAccess& engine) {
    return engine ? std::span(networkSlidersButtons->items) : std::span<NetworkStationClass>();
}

NetworkStationClass* findStation(const EngineAccess& engine, quint32 id) {
    const std::span<NetworkStationClass> stations = allStations(engine);
    // The engine keeps node ids signed while callers use unsigned ones, so the id is converted for
    // the comparison.
    const auto found = std::ranges::find(stations, static_cast<qint32>(id), &NetworkStationClass::nodeId);
    return found == stations.end() ? nullptr : &*found;
}

bool isMuted(const NetworkStationClass& station) { return station.mute == NetworkStationClass::muted; }
}  // namespace

bool SpaceData::holds(int room) const { return (roomMask & bitOf(room)) != 0; }

// Reads "id,name,controls", where the name itself may contain commas. "12,Foyer, left,ssbb,GANGS2"
// gives id 12, the controls "SSBB" and the name "Foyer, left".
std::optional<NetworkStationData> NetworkStationData::fromLine(const QString& line) {
    static const QRegularExpression gangs(R"(\AGANGS\d+\z)");
    QStringList fields = line.split(',');
    // The GANGS field is dropped only if three fields remain without it; otherwise it is taken for
    // the controls.
    if (fields.size() > 3 && gangs.match(fields.back()).hasMatch()) fields.removeLast();
    if (fields.size() < 3) return {};
    NetworkStationData station{.id = fields.takeFirst().toUInt(), .controls = fields.takeLast().toUpper()};
    // Id and controls have been taken off the two ends by now, so what is left is the name, and
    // joining restores its commas.
    station.name = fields.join(',');
    // The sliders begin with the memory after those of the buttons, so that the two don't share
    // any.
    station.sliderOffset = station.buttonCount();
    return station;
}

// --- Rooms and spaces ---

QStringList RoomApi::roomNames() {
    const EngineAccess engine;
    QStringList names;
    if (engine) std::ranges::transform(systemRooms->items, std::back_inserter(names), &Room::name);
    return names;
}

void RoomApi::setRoomNames(const QStringList& names) {
    const EngineAccess engine;
    if (!engine) return;
    systemRooms->items.clear();
    // Names beyond roomLimit are dropped, since a mask has no bit for their rooms.
    for (int index = 0; const QString& name : names.mid(0, roomLimit)) {
        systemRooms->items.push_back({name, index, RoomHandle(index)});
        ++index;
    }
    // Needs the new list of rooms, because it works from RoomCount().
    keepOneSpacePerRoom(RoomCount());
    SyncRoomMemoryPages(true);
    // Nobody could work behind a fence whose room has gone.
    const bool isFenceGone = RoomIndex(static_cast<int>(FixtureApi::fixtureFenceRoom().value())) >= RoomCount();
    // Only the fence is lifted; the present filter index is passed back in, so the filter itself
    // stays.
    if (isFenceGone) FixtureApi::setFixtureFilter({}, FixtureApi::fixtureFilterIndex());
    SetShowModified(true);
}

void RoomApi::renameRoom(int room, const QString& name) {
    const EngineAccess engine;
    if (!engine || room < 0 || room >= RoomCount()) return;
    systemRooms->items[static_cast<std::size_t>(room)].name = name;
    SetShowModified(true);
}

QList<SpaceData> RoomApi::spaces() {
    const EngineAccess engine;
    QList<SpaceData> spaces;
    for (const Space& space : allSpaces(engine)) {
        spaces.append({space.name, MemoryPageIndex(space.lookPage), space.firstButtonMemory, space.firstFaderMemory,
                       space.masterFader, space.sensorMode, space.photocellMode, space.roomMask, space.isMuted});
    }
    return spaces;
}

// Takes over everything but the rooms and the mute, which have their own methods, moveRoomToSpace
// and toggleSpaceMute.
void RoomApi::setSpace(int index, const SpaceData& data) {
    const EngineAccess engine;
    Space* const space = findSpace(engine, index);
    if (space == nullptr) return;
    const LookPageClass* const page = FindPage(data.page);
    // Has to come before lookPage is overwritten: darkenSpace finds the memories to fade out
    // through the old page.
    if (data.page != MemoryPageIndex(space->lookPage)) darkenSpace(*space);
    space->name = data.name;
    // A page that isn't found leaves the space without one.
    space->lookPage = page == nullptr ? Handle() : page->handle;
    space->firstButtonMemory = data.buttonOffset;
    space->firstFaderMemory = data.sliderOffset;
    space->masterFader = data.masterSlider;
    space->sensorMode = data.sensorMode;
    space->photocellMode = data.photocellMode;
    SyncRoomMemoryPages(true);
    // After the sync and with the new page in place. Without a master fader, nothing at a station
    // could bring the rooms up again.
    if (space->masterFader == 0) raiseMaster(*space);
    SetShowModified(true);
}

void RoomApi::moveRoomToSpace(int room, int index) {
    const EngineAccess engine;
    Space* const target = findSpace(engine, index);
    if (target == nullptr || room < 0 || room >= RoomCount()) return;
    // Leaving comes before joining. If both spaces play the same page, the other order would fade
    // out the look that the room has just taken over.
    for (Space& space : allSpaces(engine)) {
        if (&space != target && (space.roomMask & bitOf(room)) != 0) removeRoomFromSpace(room, space);
    }
    addRoomToSpace(room, *target);
    SetShowModified(true);
}

bool RoomApi::toggleSpaceMute(int index) {
    const EngineAccess engine;
    Space* const space = findSpace(engine, index);
    if (space == nullptr) return false;
    // Returns the new state; an unknown space gives false above.
    space->isMuted = !space->isMuted;
    return space->isMuted;
}

bool RoomApi::toggleRoomStationsMute(int room) {
    const EngineAccess engine;
    const std::span<NetworkStationClass> stations = allStations(engine);
    const auto first = std::ranges::find(stations, room, &NetworkStationClass::room);
    if (first == stations.end()) return false;
    // The room's first station decides for all of them. If it is muted, all are unmuted, even
    // where the others differ, so that they agree afterwards.
    SetRoomStationsMuted(room, !isMuted(*first));
    SetShowModified(true);
    return isMuted(*first);
}

bool RoomApi::roomStationsMuted(int room) {
    const EngineAccess engine;
    // One muted station is enough here, whereas toggleRoomStationsMute goes by the first.
    return std::ranges::any_of(allStations(engine), [room](const NetworkStationClass& station) {
        return station.room == room && isMuted(station);
    });
}

// --- Stations ---

QList<NetworkStationData> RoomApi::networkStations() {
    const EngineAccess engine;
    QList<NetworkStationData> stations;
    for (const NetworkStationClass& station : allStations(engine)) {
        stations.append({static_cast<quint32>(station.nodeId), station.name, station.layout, station.room, station.page,
                         station.firstButtonMemory, station.firstFaderMemory, station.masterFader, isMuted(station)});
    }
    return stations;
}

// Pages whose master is on a fader of a station that belongs to no room. It is called before and
// after a change to the stations, to see which pages have lost theirs.
std::set<int> RoomApi::masteredPages() {
    const EngineAccess engine;
    std::set<int> pages;
    for (const NetworkStationClass& station : allStations(engine)) {
        if (station.room < 0 && station.masterFader > 0) pages.insert(station.page);  // a room's is up to its space
    }
    return pages;
}

// Expects the set from before the change and must run after it. With pages 1 and 4 before and only
// 4 now, the master of page 1 is ended; a page that another station still masters is left alone.
void RoomApi::raiseUnmasteredPages(const std::set<int>& before) {
    const EngineAccess engine;
    const std::set<int> now = masteredPages();
    for (const int page : before) {
        if (!now.contains(page)) EndPageMaster(page);
    }
}

void RoomApi::addNetworkStation(const NetworkStationData& station) {
    const EngineAccess engine;
    if (engine && findStation(engine, station.id) == nullptr) {
        // Only the id is set here; changeNetworkStation then finds the new entry by it and fills
        // in the rest. If the id exists already, adding amounts to changing.
        networkSlidersButtons->items.emplace_back().nodeId = static_cast<qint32>(station.id);
    }
    changeNetworkStation(station);
}

void RoomApi::changeNetworkStation(const NetworkStationData& data) {
    const EngineAccess engine;
    NetworkStationClass* const station = findStation(engine, data.id);
    if (station == nullptr) return;
    // Taken before the fields are overwritten, since room, page and master fader together decide
    // which pages are mastered.
    const std::set<int> mastered = masteredPages();
    station->name = data.name;
    station->layout = data.controls.toUpper();
    station->room = data.room;
    station->page = data.page;
    station->firstButtonMemory = data.buttonOffset;
    station->firstFaderMemory = data.sliderOffset;
    station->masterFader = data.masterSlider;
    station->mute = data.isMuted ? NetworkStationClass::muted : 0;
    raiseUnmasteredPages(mastered);
    SetShowModified(true);
}

void RoomApi::removeNetworkStation(quint32 id) {
    const EngineAccess engine;
    // An unknown id returns here, so the show isn't marked as modified for nothing.
    if (findStation(engine, id) == nullptr) return;
    const std::set<int> mastered = masteredPages();
    networkSlidersButtons->RemoveStation(static_cast<qint32>(id));
    raiseUnmasteredPages(mastered);
    SetShowModified(true);
}

void RoomApi::identifyStation(quint32 id, bool isOn) {
    SystemNetworkSlidersButtonsClass::IdentifyStation(static_cast<qint32>(id), isOn);
}

void RoomApi::renameQuillnetDevice(quint32 id, const QString& name) {
    // Without a Quillnet device this does nothing. The queries below likewise answer with an empty
    // list or false.
    if (auto* const quillnet = FindQuillnet()) quillnet->RenameNode(id, name);
}

QStringList RoomApi::discoveredNetworkStations() {
    const EngineAccess engine;
    return engine ? networkSlidersButtons->ListNewStations() : QStringList();
}

QStringList RoomApi::networkDeviceList() {
    const auto* const quillnet = FindQuillnet();
    return quillnet == nullptr ? QStringList() : quillnet->ListConsoles();
}

QStringList RoomApi::knownQuillnetDomains() {
    const auto* const quillnet = FindQuillnet();
    return quillnet == nullptr ? QStringList() : quillnet->ListDomainNames();
}

bool RoomApi::needsDomainPassword() {
    const auto* const quillnet = FindQuillnet();
    return quillnet != nullptr && quillnet->NeedsPassword();
}

void RoomApi::setQuillnetDomainPassword(const QByteArray& hash) {
    if (auto* const quillnet = FindQuillnet()) quillnet->SetUserKey(hash);
}
