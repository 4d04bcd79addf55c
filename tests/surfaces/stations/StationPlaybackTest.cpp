/*
 * Plays memories from a wall station on the network and checks the lamp colours that the console
 * sends back. QuillnetGateway acts as the station: MoveControl changes a port's value, and Lamps
 * gives what it was last told to show. The fixture enters the station into networkSlidersButtons,
 * and the cases then alter its page, room, mute or node. As messages need time, results are
 * awaited with TickUntil, while a fixed Pass comes before checks that nothing has changed.
 */
#include <gmock/gmock.h>

#include "NetworkedConsole.h"
#include "QuillnetGateway.h"
#include "outputs/quillnet/StreamingDeviceQuillnetClass.h"
#include "playback/rooms/ThreeRooms.h"
#include "show/backup/TrackingStateClass.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"

using namespace MemoryControl;

namespace {
/// Memory m of the first page lights the fixture m + 1, up to 4. The station has a master, a fader for memory 1,
/// buttons for the memories 3 and 4, a switch, and a port that the show knows nothing of.
class WallStationTest : public NetworkedConsole {
  protected:
    WallStationTest() {
        QuillnetGateway::PutConsoleInDomain();
        StartNetwork();
        for (int memory = 0; memory < 4; ++memory) {
            LookClass& look = *FindPage(0)->FindOrCreateItem(LookNumberOf(memory));
            look.values.AddToRanges(Handle::Attribute(intensityId, static_cast<std::uint32_t>(memory) + 1).value(),
                                    100000);
            look.SetType(LookType::Additive);
        }
        wall.MoveControl(0, 255);
        // The announcement is repeated in each turn until the console lists the station as new.
        EXPECT_TRUE(TickUntil([&] {
            wall.Announce();
            return networkSlidersButtons->ListNewStations() == QStringList{"7,Foyer,FFBBSB"};
        }));
        NetworkStationClass& station = networkSlidersButtons->items.emplace_back();
        station.nodeId = 7;
        station.room = noRoom;
        station.layout = "FFBBS";
        // Counted from 1, so the master is control 0, whereas memories count from 0: control 2 as
        // the first button plays memory 3, which lights fixture 4.
        station.masterFader = 1;
        station.firstButtonMemory = 3;
    }
    ~WallStationTest() override { ClearSettings(); }

    static NetworkStationClass& Station() { return networkSlidersButtons->items.front(); }
    testing::AssertionResult Shows(const QString& lamps) {
        // The sixth port is not in the station's layout, so its lamp is expected dark in all
        // cases.
        if (TickUntil([&] { return wall.Lamps() == lamps + " 0,0,0"; })) return testing::AssertionSuccess();
        return testing::AssertionFailure() << wall.Lamps().toStdString();
    }

    QuillnetGateway wall{7, "Foyer", "FFBBSB"};
};
}  // namespace

TEST_F(WallStationTest, ControlsPlayMemoriesAndTheLampsAnswer) {
    EXPECT_THAT(networkSlidersButtons->ListNewStations(), testing::IsEmpty());
    EXPECT_TRUE(Shows("5,64,5 0,0,20 0,0,100 0,0,0 0,0,100"));
    wall.MoveControl(1, 128);
    // A button counts as pressed at a value of 1 already; a fader at 128 of 255 gives 50000 of
    // 100000.
    wall.MoveControl(2, 1);
    EXPECT_TRUE(Shows("5,64,5 64,49,67 200,170,205 0,0,0 0,0,100"));
    Pass(0ms);
    EXPECT_EQ(Value(2), 50000);
    EXPECT_EQ(Value(4), 100000);

    // A control at rest leaves its memory to the operator.
    wall.MoveControl(2, 0);
    wall.MoveControl(0, 128);
    SetMemoryLevel(0, 1, 0, 0);
    SetMemoryLevel(0, 2, 100000, 0);
    SetMemoryLevel(0, 3, 40000, 0);
    EXPECT_TRUE(Shows("127,64,5 0,0,20 0,127,0 0,0,0 200,170,205"));
    Pass(0ms);
    // Memory 2 is at full and the master at 128, so fixture 3 gets half.
    EXPECT_EQ(Value(3), 50000);

    NewShow();
    EXPECT_TRUE(Shows("0,0,0 0,0,0 0,0,0 0,0,0 0,0,0"));
}

TEST_F(WallStationTest, AStationThatHasNotToldItsValuesPlaysNothing) {
    const auto tell = [&](int type, const QByteArray& content) {
        // Sent as node 9 to all nodes, which lets a case choose exactly which values the station
        // has told.
        wall.SendRaw(QuillnetGateway::Header(9, 0xFFFFFFFF) + QuillnetGateway::Item(type, content));
    };
    Station().nodeId = 9;
    tell(0x0302, QByteArray::fromHex("00000009 0a656409 00030201"));
    tell(0x0223, QuillnetGateway::Item(2306, QByteArray::fromHex("02000000")) + QuillnetGateway::Item(2562, "Late"));
    ASSERT_TRUE(TickUntil([&] { return FindQuillnet()->ListDomainNames().contains("Late"); }));
    Tick();
    // The station is known by now but has told no value, and a missing value must not be taken for
    // a master at 0.
    EXPECT_EQ(PageMasterLevel(0), 100000);

    // One port after the other: the one that is still silent leaves its memory to the operator.
    SetMemoryLevel(0, 1, 70000, 0);
    // Port 1 is the master, and 0x80 is 128, hence 50000. Port 2, the fader of memory 1, is still
    // untold.
    tell(0x0228, QByteArray::fromHex("0001 0000") + QuillnetGateway::Item(2309, "\x80"));
    EXPECT_TRUE(TickUntil([&] { return PageMasterLevel(0) == 50000; }));
    EXPECT_EQ(MemoryLevel(0, 1), 70000);
    // The byte is built by count, because a literal "\0" would end as an empty string and tell no
    // value.
    tell(0x0228, QByteArray::fromHex("0002 0000") + QuillnetGateway::Item(2309, QByteArray(1, '\0')));
    EXPECT_TRUE(TickUntil([&] { return MemoryLevel(0, 1) == 0; })) << "now it has told where it stands";
}

TEST_F(WallStationTest, AfterARestartOnlyWhatMovedMeanwhileOrMovesThenPlays) {
    ASSERT_TRUE(Shows("5,64,5 0,0,20 0,0,100 0,0,0 0,0,100"));
    SetMemoryLevel(0, 1, 70000, 0);  // while the station's fader stands at 0
    const QByteArray state = TrackingStateClass::BuildTrackingState();
    const auto restart = [&] {
        // Forgets the inputs as a fresh start would; the saved state then brings back the memory
        // levels and the fader positions of that moment.
        lastInputs = LastInputs();
        ASSERT_EQ(TrackingStateClass().Apply(state, {}, 0), TrackingStateClass::Result::Applied);
        Pass(100ms);
    };
    // Set to 0 first, so that the 70000 after the restart can only come from the saved state.
    SetMemoryLevel(0, 1, 0, 0);
    restart();
    EXPECT_EQ(MemoryLevel(0, 1), 70000);
    wall.MoveControl(1, 128);
    EXPECT_TRUE(TickUntil([&] { return MemoryLevel(0, 1) == 50000; }));
    SetMemoryLevel(0, 1, 0, 0);
    restart();
    // The same state is applied again, but the fader now stands at 128 where the state has 0. That
    // difference counts as a movement, so it plays 50000 instead of the saved 70000.
    EXPECT_EQ(MemoryLevel(0, 1), 50000) << "the fader was at 0 before the power cut";
}

TEST_F(WallStationTest, AStationThatTheShowDropsOrGivesNoPageGoesDark) {
    // Returning to page 0 shows that the lamps come back after having been dark.
    for (const int page : {0, -1, 0}) {
        Station().page = page;
        EXPECT_TRUE(Shows(page < 0 ? "0,0,0 0,0,0 0,0,0 0,0,0 0,0,0" : "5,64,5 0,0,20 0,0,100 0,0,0 0,0,100"));
    }
    networkSlidersButtons->RemoveStation(7);
    EXPECT_TRUE(Shows("0,0,0 0,0,0 0,0,0 0,0,0 0,0,0"));
}

TEST_F(WallStationTest, AStandByLeavesTheLampsToTheMainConsole) {
    ASSERT_TRUE(Shows("5,64,5 0,0,20 0,0,100 0,0,0 0,0,100"));
    backupFollowerFlag = true;
    SetMemoryLevel(0, 1, 100000, 0);
    // Shows succeeds at the first match and the old lamps match at once, so a wrong update needs
    // this time to appear.
    Pass(200ms);
    EXPECT_TRUE(Shows("5,64,5 0,0,20 0,0,100 0,0,0 0,0,100"));
    backupFollowerFlag = false;
    EXPECT_TRUE(Shows("5,64,5 64,49,67 0,0,100 0,0,0 0,0,100"));
}

TEST_F(WallStationTest, AMutedStationIsDarkAndCatchesUpAfterwards) {
    ASSERT_TRUE(Shows("5,64,5 0,0,20 0,0,100 0,0,0 0,0,100"));
    Station().mute = NetworkStationClass::muted;
    wall.MoveControl(1, 255);
    EXPECT_TRUE(Shows("0,0,0 0,0,0 0,0,0 0,0,0 0,0,0"));
    Pass(200ms);
    EXPECT_EQ(Value(2), 0);
    Station().mute = 0;
    // The fader is not moved again; the value it took while muted has to be played now.
    EXPECT_TRUE(TickUntil([&] { return Value(2) == 100000; }));
}

TEST_F(WallStationTest, InARoomItPlaysWhatTheSpaceSaysInAllJoinedRooms) {
    MakeThreeRooms()[0].firstFaderMemory = 2;
    SyncRoomMemoryPages(true);
    Station().room = 1;

    // The first fader has stood at full since the setup and plays memory 2 as soon as the room
    // applies. Rooms 0 and 1 are joined and get it; room 2 and the level without a room stay at 0.
    EXPECT_TRUE(Shows("64,49,67 0,0,20 0,0,100 0,0,100 0,0,100"));
    EXPECT_EQ(MemoryLevel(0, 2, 0), 100000);
    EXPECT_EQ(MemoryLevel(0, 2, 1), 100000);
    EXPECT_EQ(MemoryLevel(0, 2, 2), 0);
    EXPECT_EQ(MemoryLevel(0, 2), 0);
}

TEST_F(WallStationTest, ARoomThatPlayedNothingBringsNoSliderPositionsToThoseItJoins) {
    std::vector<Space>& spaces = MakeThreeRooms();
    spaces[1].lookPage = {};
    SyncRoomMemoryPages(true);
    Station().room = 2;
    ASSERT_TRUE(Shows("0,0,0 0,0,0 0,0,0 0,0,0 0,0,0"));
    // Space 0 takes in all three rooms, so the station's room now has a page to play, with its
    // first slider already at full.
    spaces[0].roomMask = 0b111;
    spaces[1].roomMask = 0;
    Pass(200ms);
    EXPECT_EQ(MemoryLevel(0, 0, 0), 0) << "the first slider stands at full, but nobody has moved it";
}

TEST_F(WallStationTest, AButtonThatIsHeldWhileItsRoomIsPartedLetsGoOfTheOthers) {
    std::vector<Space>& spaces = MakeThreeRooms();
    spaces[0].firstButtonMemory = 3;
    SyncRoomMemoryPages(true);
    Station().room = 1;
    wall.MoveControl(2, 255);
    EXPECT_TRUE(TickUntil([] { return MemoryLevel(0, 3, 0) == 100000 && MemoryLevel(0, 3, 1) == 100000; }));
    // Room 1, where the station is, moves from space 0 to space 1 while the button is down. The
    // release has to reach room 0 as well, or memory 3 would stay at full there.
    spaces[0].roomMask = 0b001;
    spaces[1].roomMask = 0b110;
    wall.MoveControl(2, 0);
    EXPECT_TRUE(TickUntil([] { return MemoryLevel(0, 3, 0) == 0; }));
}
