/*
 * Fills the globals that outlive any show and empties them again. The hooks are connected before
 * the constructor's body runs, as a member, and put back after the destructor's body, so both
 * bodies work with connected layers.
 */
#include "ConsoleObjects.h"

#include "playback/rooms/SystemRoomsClass.h"
#include "programming/EngineSocketClass.h"
#include "scripting/functions/ScriptTables.h"
#include "show/ShowRecords.h"
#include "surfaces/panel/HardwareLinkClass.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"
#include "triggers/timecode/TimecodeClocksClass.h"
#include "values/ValuesTick.h"

ConsoleObjects::ConsoleObjects(ScreenLink& screen) : connections_(screen) {
    // The venue's rooms and wall stations live as long as the console; each show brings its own.
    networkSlidersButtons = std::make_unique<SystemNetworkSlidersButtonsClass>();
    systemRooms = std::make_unique<SystemRoomsClass>();
    systemSpaceGroups = std::make_unique<SystemSpaceGroupsClass>();
    systemRecords = {networkSlidersButtons.get(), systemRooms.get(), systemSpaceGroups.get()};
    consoleSessionOwner = std::make_unique<EngineSocketClass>();
    consoleSessionOwner->CreateSession();
    // Takes a reference to the console's session, so it comes after CreateSession; the destructor
    // lets go of it before the session's owner.
    hardwareLink = std::make_unique<HardwareLinkClass>(*ConsoleSession());
    timecodeClocks.Reset();
    grandMasterPosition = {};
    luaSession = registerLuaTables();
}

ConsoleObjects::~ConsoleObjects() {
    luaSession.reset();
    // The list holds bare pointers to the three objects deleted next, so it is emptied first.
    systemRecords.clear();
    networkSlidersButtons.reset();
    systemRooms.reset();
    systemSpaceGroups.reset();
    hardwareLink.reset();
    consoleSessionOwner.reset();
}
