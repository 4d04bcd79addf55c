#pragma once

#include <memory>

#include "records/SystemListClass.h"

struct Room {
    QString name;
    qint32 index = 0;  ///< its place in the list
    Handle handle;     ///< 0x01009000 + index

    void Transfer(QtFieldStream& fields) {
        fields.Version(1);
        fields(name, index, handle);
    }
};

/// Rooms that are joined, and what the stations in them play.
struct Space {
    QString name;
    Handle lookPage;
    qint32 firstButtonMemory = 0;
    std::array<qint32, 2> spareA = {};
    qint32 firstFaderMemory = 0;
    qint32 masterFader = 0;  ///< the fader, counted from 1, that is the page's master; 0 none
    quint32 roomMask = 0;    ///< bit 0 for the first room
    qint32 sensorMode = 0;   ///< off, occupancy, vacancy
    qint32 photocellMode = 0;
    std::array<qint32, 2> spareB = {};
    bool isMuted = false;  ///< its stations do nothing; not kept in files

    void Transfer(QtFieldStream& fields) {
        fields.Version(2);
        fields(name, lookPage, firstButtonMemory, spareA, firstFaderMemory, masterFader, roomMask, sensorMode,
               photocellMode, spareB);
    }
};

struct SpaceGroup {
    std::vector<Space> spaces;
    QString name;

    void Transfer(QtFieldStream& fields) { fields(spaces, name); }
};

/// The rooms of the venue.
class SystemRoomsClass : public SystemListClass<Room> {
  public:
    SystemRoomsClass() : SystemListClass("!RMX", 0) {}
};
inline std::unique_ptr<SystemRoomsClass> systemRooms;

/// The ways in which the rooms are joined; only the first group is in use.
class SystemSpaceGroupsClass : public SystemListClass<SpaceGroup> {
  public:
    SystemSpaceGroupsClass() : SystemListClass("!SGX", 0) {}
};
inline std::unique_ptr<SystemSpaceGroupsClass> systemSpaceGroups;
