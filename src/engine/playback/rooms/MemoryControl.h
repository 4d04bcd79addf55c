#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "core/Handle.h"
#include "core/OfShow.h"

class LookClass;
class LookPageClass;
struct Space;

/// What wall stations, DMX input, contacts, macros and the touch screen do with memories. It needs no screen; whoever
/// calls holds the engine lock. What names no page, memory or room, or is asked while no show is open, does nothing and
/// answers 0 or false.
///
/// A memory page is a look page of the operator's for all kinds of values. Pages count from 0 in the show's order, and
/// memory m is the look of the number m + 1. Each room plays its own copy of the page of its space.
namespace MemoryControl {

inline constexpr int memoriesOnPage = 400;
inline constexpr int roomLimit = 32;
/// In place of a room: the page itself.
inline constexpr int noRoom = -1;
/// In place of a page, for TriggerMemory alone: memory m bumps the fixture of the number m + 1.
inline constexpr int fixturePage = -1;

// --- Pages and their memories ---

bool IsMemoryPage(const LookPageClass& page);
std::vector<LookPageClass*> ListPages();
/// With a room its copy of the page. Null when there is none.
LookPageClass* FindPage(int page, int room = noRoom);
/// -1 for what is no memory page.
int MemoryPageIndex(Handle lookPage);
LookClass* FindMemory(int page, int memory, int room = noRoom);

constexpr int LookNumberOf(int memory) { return (memory + 1) * 1000; }
/// -1 for a look between two whole numbers.
int MemoryIndexOf(const LookClass& look);

bool IsMemoryRecorded(int page, int memory, int room = noRoom);
int MemoryLevel(int page, int memory, int room = noRoom);

// With roomIsGroup the next three reach every room that is joined with the one named.

void SetMemoryLevel(int page, int memory, int level, int fadeMs, int room = noRoom, bool roomIsGroup = false);
/// Presses or releases the memory's button, which acts in its own mode.
void TriggerMemory(int page, int memory, bool isDown, int room = noRoom, bool roomIsGroup = false);
void SetPageMasterLevel(int page, int level, int room = noRoom, bool roomIsGroup = false);
int PageMasterLevel(int page, int room = noRoom);
/// The page's master fades back to where the master over all pages stands.
void EndPageMaster(int page);

/// Every look of every page lets go of its bump and goes out at once.
void ReleaseAllMemories();

// --- The master over all memory pages; it outlives the show ---

struct FaderMaster {
    int level = 100000;
    bool isBlackout = false;
};
const FaderMaster& GetFaderMaster();
void SetFaderMaster(int level, int fadeMs = 0);
void SetFaderMasterBlackout(bool isOn);
/// Holds down the pages that came since. Those that have a level of their own keep it while the master is at full.
void KeepFaderMaster();

// --- Rooms ---

/// A room is named by its place in the list or by its handle; noRoom for everything else.
int RoomIndex(int room);
Handle RoomHandle(int index);
int RoomCount();
std::vector<int> RoomsOfSpace(const Space& space);
/// The rooms of the space that holds a room; the room alone when none does.
std::vector<int> JoinedRooms(int room);

/// What the stations of a room play, as its space says.
struct StationLayout {
    int page = -1;
    int firstButtonMemory = 0;
    int firstFaderMemory = 0;
    int masterFader = 0;  ///< counted from 1; 0 none
    bool isMuted = false;
};
/// Nothing when no space holds the room.
std::optional<StationLayout> RoomStationLayout(int room);

/// Gives every room its copies of the pages that spaces play. True when that changed the show.
bool SyncRoomMemoryPages(bool copiesValues);
/// Does so when the show has changed, by whatever road. Called once a tick.
void FollowMemoryPages();

// --- Inputs ---

/// The open show was brought back to how it stood. Its memories may have been moved from elsewhere since their controls
/// were, so where a control is found to stand at first moves none, unless it is known how it stood before.
inline OfShow<bool> isTakenUp;

/// How the inputs were last heard to stand. A show that is taken up again has this from before: what was switched
/// during a power cut has moved.
struct LastInputs {
    static constexpr std::size_t contacts = 3;
    /// Of the contacts, and behind them the channels of the DMX input.
    std::array<std::optional<std::uint8_t>, contacts + memoriesOnPage> values;
    using Controls = std::vector<std::optional<std::uint8_t>>;
    std::map<std::uint32_t, Controls> stations;  ///< by the nodes of the wall stations
};
inline OfShow<LastInputs> lastInputs;

/// One of the console's three contacts, from 0, is closed or open: it is the button of the memory that the show assigns
/// to it. Only a change counts.
void TriggerContact(int contact, bool isClosed);

/// The channels of one universe of the input protocol play the memories of a page, from one of them on.
struct DmxInputMemories {
    bool isOn = false;
    int universe = 0;
    int page = 0;
    int firstMemory = 0;
    bool asButtons = false;  ///< a channel presses the button from half of its range on; else it is the fader

    bool operator==(const DmxInputMemories&) const = default;
};
/// Another input than before puts its memories where the channels stand.
void SetDmxInputMemories(const DmxInputMemories& input);
/// The page has another place in the list now; none of its memories moves.
void FollowDmxInputPage(int place);
/// Called once a tick. Only channels that moved count, so that the operator can play the memories too.
void FollowDmxInput();

}  // namespace MemoryControl
