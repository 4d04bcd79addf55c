/*
 * Reads records written out by hand as hex and compares what is written back byte for byte, which
 * pins their stored form. Damaged input shows how much survives: rooms and spaces keep what was
 * read before the damage, while the station list comes back empty. The records stand at the top,
 * Body puts the byte count in front and ReadAndWrite makes the round trip.
 */
#include <gmock/gmock.h>

#include "RecordSupport.h"
#include "playback/rooms/SystemRoomsClass.h"
#include "records/ShowFileStream.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"

namespace {
using testing::ElementsAre;
using testing::Field;

/// The fields of a record, behind their count of bytes.
QByteArray Body(const QByteArray& hex) {
    // fromHex skips the blanks, so they only group the fields. The count is copied in the byte
    // order of the machine, while the records are little-endian.
    const QByteArray contents = QByteArray::fromHex(hex);
    const auto size = static_cast<std::uint32_t>(contents.size());
    return QByteArray(reinterpret_cast<const char*>(&size), sizeof size) + contents;
}

const QByteArray foyer = "01000000 0a000000 46006f00790065007200 00000000 00900001";
const QByteArray bar = "01000000 06000000 420061007200 01000000 01900001";
const QByteArray space =
    "02000000 04000000 41003100 02000009 01000000 02000000 03000000 04000000 05000000 06000080 07000000 08000000"
    "09000000 0a000000";
const QByteArray station =
    "2a000000 01000000 04000000 4e003100 2a000000 ffffffff ffffffff 01000000 02000000 03000000 04000000"
    "06000000 460046004200 05000000 06000000 07000000 08000000 09000000";

template <class RecordClass>
QByteArray ReadAndWrite(const QByteArray& body) {
    RecordClass record;
    EXPECT_EQ(ReadBody(record, body), "");
    return WriteBody(record);
}
}  // namespace

TEST(SystemRecords, AreStoredInQtsStreamFormat) {
    for (const QByteArray& rooms : {Body("00000000"), Body("02000000" + foyer + bar)}) {
        EXPECT_EQ(ReadAndWrite<SystemRoomsClass>(rooms).toHex(), rooms.toHex());
    }
    const QByteArray groups = Body("01000000 01000000" + space + "ffffffff");
    EXPECT_EQ(ReadAndWrite<SystemSpaceGroupsClass>(groups).toHex(), groups.toHex());
    const QByteArray stations = Body("02000000" + station + station);
    EXPECT_EQ(ReadAndWrite<SystemNetworkSlidersButtonsClass>(stations).toHex(), stations.toHex());

    SystemRoomsClass rooms;
    ReadBody(rooms, Body("02000000" + foyer + bar));
    EXPECT_THAT(rooms.items, ElementsAre(Field(&Room::name, "Foyer"), Field(&Room::handle, Handle(0x01009001))));
}

TEST(SystemRecords, KeepWhatStandsBeforeADamage) {
    // Two hex digits are one byte, so version 1 becomes 2. The inputs announce ffffffff rooms, a
    // third room that ends after its version, and a third of version 2; each time two rooms are
    // written back.
    const QByteArray unknownVersion = "02" + foyer.mid(2);
    for (const QByteArray& damaged :
         {"ffffffff" + foyer + bar, "03000000" + foyer + bar + "01000000", "03000000" + foyer + bar + unknownVersion}) {
        EXPECT_EQ(ReadAndWrite<SystemRoomsClass>(Body(damaged)).toHex(), Body("02000000" + foyer + bar).toHex());
    }
    const QByteArray olderSpace = "01" + space.mid(2);
    // The second space falls to its version, so the count goes from 2 to 1. Reading ends there:
    // the closing 00000000 is not taken over and ffffffff is written.
    EXPECT_EQ(ReadAndWrite<SystemSpaceGroupsClass>(Body("01000000 02000000" + space + olderSpace + "00000000")).toHex(),
              Body("01000000 01000000" + space + "ffffffff").toHex());
}

TEST(SystemRecords, KeepAllStationsOrNone) {
    const QByteArray none = Body("00000000").toHex();
    // Three stations are announced with two present, then 7fffffff with one; not even the complete
    // ones are kept.
    for (const QByteArray& damaged : {"03000000" + station + station, "ffffff7f" + station}) {
        EXPECT_EQ(ReadAndWrite<SystemNetworkSlidersButtonsClass>(Body(damaged)).toHex(), none);
    }
}

TEST(SystemRecords, LeaveOtherVersionsAlone) {
    SystemNetworkSlidersButtonsClass stations;
    stations.items.emplace_back().nodeId = 5;
    ShowFileStream stream(Body("01000000" + station));
    stations.Read(stream, 0, nullptr);
    EXPECT_THAT(stations.items, ElementsAre(Field(&NetworkStationClass::nodeId, 5)));
}
