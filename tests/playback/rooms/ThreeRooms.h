#pragma once

#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "playback/rooms/SystemRoomsClass.h"

/// Three rooms, the first two of them joined. Gives back their spaces, which play the first memory page.
inline std::vector<Space>& MakeThreeRooms() {
    systemRooms->items.resize(3);
    std::vector<Space>& spaces = systemSpaceGroups->items.emplace_back().spaces;
    spaces.resize(2);
    spaces[0].roomMask = 0b011;
    spaces[1].roomMask = 0b100;
    for (Space& space : spaces) space.lookPage = MemoryControl::FindPage(0)->handle;
    return spaces;
}
