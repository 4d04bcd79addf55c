/*
 * Drives the setup pages for the wall station mode, the rooms and the network stations by touch,
 * then checks what arrives in the settings, in RoomApi and in the levels of the memories. Edits
 * live in a page's form until Apply, so several tests leave by Cancel or by another page to see
 * them dropped. The room tests move rooms between spaces and wait out the fades before they read
 * levels. Tests that restart the console check what outlives it, and the last one needs a running
 * network thread and a simulated station that keeps announcing itself.
 */
#include "QuillnetGateway.h"
#include "bramble_ui/facade/ImportApi.h"
#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/facade/WallStationSettings.h"
#include "bramble_ui/panels/VenueScreen.h"
#include "core/PasswordHash.h"
#include "show/ShowFiles.h"

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {
// The destructor ends the network thread before the destructor of the base class runs, so the
// thread is gone before the base takes down what it owns.
class VenuePages : public VenueScreen {
  protected:
    ~VenuePages() override { networkThread.reset(); }

    /// Of the matrix: row and column 0 are the headings.
    static void TouchCell(int row, int column) {
        // Rooms and spaces are equal in number, so rows and columns share one count, with one more
        // for the headings. With two rooms the count is 3, and TouchCell(2, 1) lands on x = 180 +
        // 560 * 1.5 / 3 = 460 and y = 420 * 2.5 / 3 = 350. This holds only while the whole matrix
        // is on the screen.
        const qreal count = RoomApi::roomNames().size() + 1;
        TouchAt(QPointF(180 + 560 * (column + 0.5) / count, 420 * (row + 0.5) / count));
    }
    static void StartNetwork() {
        networkThread = std::make_unique<NetworkSupervisorThread>();
        networkThread->Start();
    }
};
}  // namespace

TEST_F(VenuePages, TheWallStationPageStoresWhatItsModeHasAndOnlyOnApply) {
    OpenSetup("Wall Station Mode");
    Enter(3, "secret");
    Turn(0, 2);
    Turn(1, -1);
    // Nine steps are more than the layout has: it stops at 3, the value that is expected below.
    Turn(2, 9);
    Turn(3, 1);
    Screenshot("setup-wall-station");
    EXPECT_FALSE(GetSetting(WallStationKey::mode).isValid());
    Touch("Apply");
    using namespace WallStationKey;
    // The page of -1 is a value of its own and has to be stored as such, not dropped as if nothing
    // were set.
    for (const auto& [key, value] : {std::pair<const char*, int>(mode, 2), {page, -1}, {layout, 3}, {showMaster, 1}}) {
        EXPECT_EQ(GetSetting(key).toInt(), value) << key;
    }
    const QByteArray hash = GetSetting(password).toByteArray();
    EXPECT_EQ(hash.size(), 32) << "a change of the mode keeps the password that was typed";

    Touch("EXIT");
    consoleDisplay->displayPopup(PanelId::Setup);
    // The reopened page has to start from the stored values, here the layout of 3.
    EXPECT_EQ(Form().propertyValue(2), 3);
    // One step takes the mode from 2 to 3. In that mode the page of -1 becomes 0 and the layout is
    // removed from the settings, while the password stays, as nothing was typed into its field.
    Turn(0, 1);
    Touch("Apply");
    EXPECT_EQ(GetSetting(page), 0);
    EXPECT_FALSE(GetSetting(layout).isValid());
    EXPECT_EQ(GetSetting(password).toByteArray(), hash);

    // With the salt overwritten the new password can't be stored. Apply has to say so and leave
    // the old hash in place, or the old password would be lost without a new one to replace it.
    SetMachineSetting("WallStationPasswordSalt", "");
    Enter(3, "other");
    Touch("Apply");
    EXPECT_THAT(Message().toStdString(), HasSubstr("could not be stored"));
    EXPECT_EQ(GetSetting(password).toByteArray(), hash);
    Touch("OK");
    Enter(3, "");
    Touch("Apply");
    EXPECT_EQ(GetSetting(password).toByteArray(), "");
}

TEST_F(VenuePages, ALogoComesFromTheStickAndAFailureKeepsTheOldOne) {
    const QString stick = consolePaths.media + "/sda1";
    QDir().mkpath(stick);
    // The name holds markup on purpose: the list has to show it letter by letter.
    WriteWholeFile(stick + "/<b>logo.png", "new");
    // Without the directory of the memory card the page has no button to add a logo. The page
    // looks for it when it is built, which is why the test goes to Software and back after making
    // the directory.
    QDir().rmdir(consolePaths.memoryCard);
    OpenSetup("Wall Station Mode");
    EXPECT_EQ(Find("add_custom"), nullptr) << "a PC has no place for it";
    QDir().mkpath(consolePaths.memoryCard);
    Touch("Software");
    Touch("Wall Station Mode");
    EXPECT_EQ(Find("del_custom"), nullptr);
    Touch("add_custom");
    EXPECT_THAT(Text(), HasSubstr("<b>logo.png ( "));
    Screenshot("setup-logo");
    Touch("ok");
    EXPECT_EQ(ReadWholeFile(consolePaths.customLogo()), "new");

    Touch("add_custom");
    // The stick vanishes between the choice of the file and the import. The logo of before must
    // still be whole, so it can't be removed until the new one has been read.
    QDir(stick).removeRecursively();
    Touch("ok");
    EXPECT_THAT(Message().toStdString(), HasSubstr("could not be imported"));
    EXPECT_EQ(ReadWholeFile(consolePaths.customLogo()), "new");
    Touch("OK");
    Touch("del_custom");
    Touch("Yes");
    EXPECT_FALSE(QFile::exists(consolePaths.customLogo()));
}

TEST_F(VenuePages, RoomsAreAddedNamedAndJoinedAndOutliveARestart) {
    OpenSetup("Rooms");
    Screenshot("setup-rooms-none");
    // Four rooms less the deleted one leave three, each with a space. The touches below use the
    // cells of a matrix of four by four.
    for (int room = 0; room < 4; ++room) Touch("ADD");
    Touch("DELETE");
    TouchCell(2, 0);
    Enter(0, "Bar");
    Touch("Apply");
    // Row 0 holds the headings of the spaces, so this opens the form of space 0. Two steps take
    // its page from -1 to 1, and the button offset of 999 ends at 394, as the values after the
    // restart show.
    TouchCell(0, 1);
    Turn(0, 2);
    Enter(2, "999");
    Screenshot("setup-space");
    Form().selectColumn(1);
    const QRectF sensor = Form().mapRectToScene(Form().propertyRect(5));
    // The touch goes a quarter of the width to the right of the centre, into the right half of the
    // field, which sets the sensor mode to 1.
    TouchAt(sensor.center() + QPointF(sensor.width() / 4, 0));
    Touch("Apply");
    // Space 1 is edited twice and never applied, once left by Cancel and once by going to another
    // page. Its page must therefore still be -1 after the restart.
    TouchCell(0, 2);
    Turn(0, 1);
    Touch("Cancel");
    TouchCell(0, 2);
    Turn(0, 1);
    Touch("Network");
    Touch("Rooms");
    EXPECT_EQ(Find("Apply"), nullptr) << "who leaves the page gives up what he has edited";

    MemoryApi::setMemoryLevel(1, 0, 60000, 0, 0);
    MemoryApi::triggerMemory(1, 2, true, 0);
    Wait(100ms);
    // Room 1 moves into space 0, where room 0 already plays two memories of page 1, and has to
    // take on both.
    TouchCell(2, 1);
    Wait(3s);
    EXPECT_EQ(MemoryApi::memoryData(1, 0, 1).level, 60000) << "a room takes on the light of those that it joins";
    EXPECT_TRUE(MemoryApi::memoryData(1, 2, 1).isOn);
    Screenshot("setup-rooms");
    // Room 0 now leaves for space 2. Its own levels fall to 0, but room 1 stays behind in space 0
    // and keeps its 60000.
    TouchCell(1, 3);
    Wait(3s);
    for (const int memory : {0, 2})
        EXPECT_EQ(MemoryApi::memoryData(1, memory, 0).level, 0) << "and leaves that of its old space";
    EXPECT_EQ(MemoryApi::memoryData(1, 0, 1).level, 60000);

    Restart();
    EXPECT_THAT(RoomApi::roomNames(), testing::ElementsAre("New Room 1", "Bar", "New Room 3"));
    const QList<SpaceData> spaces = RoomApi::spaces();
    ASSERT_EQ(spaces.size(), 3);
    EXPECT_EQ(std::tuple(spaces[0].page, spaces[0].buttonOffset, spaces[0].sensorMode), std::tuple(1, 394, 1));
    EXPECT_EQ(spaces[1].page, -1);
    // Bit n of a mask stands for room n: space 0 holds room 1, space 1 is empty, and space 2 holds
    // rooms 0 and 2.
    EXPECT_EQ(std::tuple(spaces[0].roomMask, spaces[1].roomMask, spaces[2].roomMask), std::tuple(0b010u, 0u, 0b101u));
}

/// Three rooms, each in a space of its own that plays the first page.
class ThreeRooms : public VenuePages {
  protected:
    // The rooms are named before their spaces are set, since the spaces come with the rooms.
    // Memory 1 gets a timed bump with an off delay, which JoinedRoomsEndUpAlike waits for.
    void SetUp() override {
        VenuePages::SetUp();
        MemoryApi::setMemoryBumpMode(0, 1, MemoryBump::timed);
        MemoryApi::setMemoryBumpOffDelay(0, 1, 5);
        RoomApi::setRoomNames({"East", "West", "Bar"});
        for (const int space : {0, 1, 2}) RoomApi::setSpace(space, {.page = 0});
    }
    /// Of a memory of the first page in each room, in percent, once rooms have had the time to change.
    std::vector<int> Levels(int memory) {
        // The wait has to outlast the fade that follows a change of rooms, or the levels would be
        // read halfway. A level of 60000 is returned as 60, and the division drops the fraction.
        Wait(2500ms);
        std::vector<int> levels;
        for (int room = 0; room < RoomApi::roomNames().size(); ++room)
            levels.push_back(MemoryApi::memoryData(0, memory, room).level / 1000);
        return levels;
    }
};

TEST_F(ThreeRooms, JoinedRoomsEndUpAlike) {
    for (const int room : {1, 2}) MemoryApi::setMemoryLevel(0, 0, 60000, 0, room);
    Wait(100ms);
    // Room 0 starts from dark and is still fading when room 1, already at 60, joins the same space
    // half a second later. Neither may end up at another level than room 2.
    RoomApi::moveRoomToSpace(0, 2);
    Wait(500ms);
    RoomApi::moveRoomToSpace(1, 2);
    EXPECT_THAT(Levels(0), Each(60)) << "one was at the level before, and another still on its way";

    RoomApi::moveRoomToSpace(1, 1);
    MemoryApi::triggerMemory(0, 1, true, 0, true);
    Wait(500ms);
    RoomApi::moveRoomToSpace(1, 2);
    // This reads the levels about 3 seconds after the trigger, within the off delay of 5. The next
    // look comes about 8.5 seconds after it, when room 1 must have gone dark along with the rooms
    // that had the memory first.
    EXPECT_THAT(Levels(1), Each(100));
    Wait(3s);
    EXPECT_THAT(Levels(1), Each(0)) << "a timed memory goes out in the room that came later too";

    RoomApi::moveRoomToSpace(1, 1);
    // Space 2 now has a master slider, and its page is pulled down to 0.25 through room 0. Room 1
    // has to take on that master level with the page when it joins.
    RoomApi::setSpace(2, {.page = 0, .masterSlider = 1});
    MemoryApi::setMemoryPageMasterLevel(0, 0.25, 0, true);
    Wait(100ms);
    RoomApi::moveRoomToSpace(1, 2);
    Wait(3s);
    EXPECT_EQ(MemoryApi::memoryPageMasterLevel(0, 1), 0.25);
    // Back in its own space, room 1 has to return to a master level of 1, both without a slider
    // there and with one that nobody has moved. Otherwise it would stay dim with no control to
    // bring it up.
    for (const int ownSlider : {0, 1}) {
        RoomApi::setSpace(1, {.page = 0, .masterSlider = ownSlider});
        RoomApi::moveRoomToSpace(1, 2);
        Wait(2500ms);
        EXPECT_EQ(MemoryApi::memoryPageMasterLevel(0, 1), 0.25);
        RoomApi::moveRoomToSpace(1, 1);
        Wait(2500ms);
        EXPECT_EQ(MemoryApi::memoryPageMasterLevel(0, 1), 1) << "nobody has moved its slider, or it has none";
    }
    MemoryApi::setMemoryPageMasterLevel(0, 0.5, 1, true);
    RoomApi::moveRoomToSpace(1, 1);
    Wait(2500ms);
    EXPECT_EQ(MemoryApi::memoryPageMasterLevel(0, 1), 0.5) << "it was there already";
}

TEST_F(ThreeRooms, NoLightStaysOnThatNoStationReaches) {
    // Room 1 is a guest in space 2 and room 0 sits in space 1, so the removal of the third room
    // takes away the space of room 1 while its own is occupied. It then goes to the empty space 0
    // and gives up its light.
    RoomApi::moveRoomToSpace(1, 2);
    RoomApi::moveRoomToSpace(0, 1);
    for (const int room : {0, 2}) MemoryApi::setMemoryLevel(0, 0, 60000, 0, room, true);
    EXPECT_THAT(Levels(0), Each(60));
    RoomApi::setRoomNames({"East", "West"});
    EXPECT_THAT(Levels(0), ElementsAre(60, 0));
    EXPECT_EQ(RoomApi::spaces()[0].roomMask, 0b10u) << "its space has gone, and its own is taken";
    // A new name leaves the light of the space alone, whereas a change of its page puts out what
    // the old page played.
    RoomApi::setSpace(1, {.name = "Renamed", .page = 0});
    EXPECT_THAT(Levels(0), ElementsAre(60, 0));
    RoomApi::setSpace(1, {.page = 1});
    EXPECT_THAT(Levels(0), Each(0));
}

TEST_F(VenuePages, APageIsBrightAgainWhenAStationIsItsMasterNoMore) {
    const QString other = QDir::homePath() + "/other.tsy";
    // This copy is made before a station exists, so importing its station group later removes
    // station 7.
    ASSERT_TRUE(ShowApi::saveFile() && QFile::copy(ShowApi::currentShowPath(), other));
    // Each change starts from station 7 as the master of page 1 at 0.25, and then gets 1.5 seconds
    // for the level to return to 1 if the page has lost its last master.
    const auto levelAfter = [&](const auto& change) {
        RoomApi::addNetworkStation({.id = 7, .controls = "F", .page = 1, .masterSlider = 1});
        MemoryApi::setMemoryPageMasterLevel(1, 0.25);
        change();
        Wait(1500ms);
        return MemoryApi::memoryPageMasterLevel(1);
    };
    const auto levelWith = [&](const NetworkStationData& changed) {
        return levelAfter([&] { RoomApi::changeNetworkStation(changed); });
    };
    EXPECT_EQ(levelWith({.id = 7, .name = "Foyer", .controls = "F", .page = 1, .masterSlider = 1}), 0.25);
    EXPECT_EQ(levelWith({.id = 7, .controls = "F", .page = 1}), 1);
    // With a room of its own the station no longer masters the page as it does without one, so the
    // level that is read without a room has to rise.
    EXPECT_EQ(levelWith({.id = 7, .controls = "F", .room = 0, .page = 1, .masterSlider = 1}), 1);
    EXPECT_EQ(levelAfter([] { RoomApi::removeNetworkStation(7); }), 1);
    EXPECT_EQ(levelAfter([&] { ImportApi::importShowItems(other, {stationImportGroup.value()}); }), 1);
    RoomApi::addNetworkStation({.id = 8, .controls = "F", .page = 1, .masterSlider = 1});
    EXPECT_EQ(levelAfter([] { RoomApi::removeNetworkStation(7); }), 0.25) << "the other door's slider is down";
}

TEST_F(VenuePages, HeadingsMuteAndThereIsNoThirtyThirdRoom) {
    RoomApi::setRoomNames({"Hall", "Bar"});
    RoomApi::addNetworkStation({.id = 7, .controls = "B", .room = 1});
    consoleDisplay->displayPopup(PanelId::RoomCombine);
    Touch("Bar");
    Touch("Space 1\n---");
    EXPECT_TRUE(RoomApi::roomStationsMuted(1) && RoomApi::spaces()[0].isMuted);
    Screenshot("room-combine");
    Touch("Done");
    OpenSetup("Rooms");
    // Shift makes a touch on a heading mute on this page, since without it the touch opens the
    // form. On the panel before, a plain touch was enough.
    KeyDown(ConsoleKey::leftShift);
    Touch("Bar");
    KeyUp(ConsoleKey::leftShift);
    EXPECT_FALSE(RoomApi::roomStationsMuted(1));

    // From 31 rooms the first ADD reaches 32 and the second is refused. The last room has index 31
    // and takes the highest bit of a 32-bit mask, so there is no bit left for another.
    RoomApi::setRoomNames(QStringList(31, "Room"));
    Touch("ADD");
    Touch("ADD");
    EXPECT_THAT(Message().toStdString(), HasSubstr("32 rooms"));
    EXPECT_EQ(RoomApi::spaces().back().roomMask, 1u << 31);
}

TEST_F(VenuePages, ALargeMatrixIsTurnedByItsArrows) {
    QStringList names;
    for (int room = 1; room <= 12; ++room) names += QString("New Room %1").arg(room);
    RoomApi::setRoomNames(names);
    OpenSetup("Rooms");
    Screenshot("rooms-many");
    EXPECT_FALSE(Find("New Room 12\n(Space 12)"));
    Touch("Next Rooms");
    Touch("New Room 12\n(Space 12)");
    EXPECT_EQ(Form().propertyValue(0), "New Room 12");
    Touch("settings_cancel");
    const auto* const heading = Find("New Room 12\n(Space 12)");
    const auto* const column = Find("Space 2\n---");
    ASSERT_TRUE(heading != nullptr && column != nullptr);
    EXPECT_GE(heading->height(), 40);
    // TouchCell reckons with the whole matrix on the screen, which doesn't hold here, so the cell
    // is found where the column of space 2 crosses the row of room 12. That room has index 11 in
    // the mask.
    TouchAt({PlaceOf(column).x(), PlaceOf(heading).y()});
    EXPECT_TRUE(RoomApi::spaces()[1].holds(11));
    EXPECT_TRUE(Find("New Room 12\n(Space 2)"));
    // From the last rooms the arrow leads round to the first ones again.
    Touch("Next Rooms");
    EXPECT_TRUE(Find("New Room 1\n(Space 1)"));
}

TEST_F(VenuePages, AStationJoinsTheShowWithTheDomainsPasswordAndPlaysWhatItIsGiven) {
    StartNetwork();
    QuillnetGateway wall(7, "Bar, <left>", "BBF", HashPassword("open1"), 2);
    // The station announces itself again before every check, so a condition can't fail just
    // because a single announcement came too early.
    const auto hears = [&](const auto& condition) {
        return WaitFor([&] {
            wall.Announce();
            Tick();
            return condition();
        });
    };
    OpenSetup("NSB");
    EXPECT_THAT(Text(), HasSubstr("Unsecured"));
    Screenshot("setup-stations-none");
    ASSERT_TRUE(hears([] { return !RoomApi::knownQuillnetDomains().isEmpty(); }));
    Touch("PASSWORD");
    Enter(1, "open1");
    Touch("Apply");
    EXPECT_FALSE(GetSetting("QuillnetDomainName").isValid()) << "no domain is chosen yet";
    Turn(0, 1);
    Screenshot("setup-domain");
    Touch("Apply");
    ASSERT_TRUE(hears([] { return RoomApi::discoveredNetworkStations().value(0).endsWith("BBF,GANGS2"); }));

    Touch("ADD");
    EXPECT_THAT(Text(), HasSubstr("Discovered 1 Station in Brindle Security Domain Theatre"));
    Screenshot("setup-stations-discovered");
    Touch("Apply");
    // The controls BBF are counted by kind as 2B1F. The name with a comma and angle brackets has
    // to come through the announcement and onto the screen unchanged.
    EXPECT_THAT(Text(), HasSubstr("Bar, <left> 2B1F Global Hall 1:3"));
    Touch("EDIT");
    Enter(0, "Hatch");
    // The name Hatch was not applied, so it is gone once another page has been opened.
    Touch("Network");
    Touch("NSB");
    EXPECT_THAT(Text(), HasSubstr("Bar, <left> 2B1F Global Hall 1:3"));
    Touch("EDIT");
    Enter(0, "Door");
    Turn(1, 1);
    Turn(2, 1);
    Screenshot("setup-station");
    Touch("Apply");
    EXPECT_TRUE(hears([&] { return wall.Property(1025).startsWith("Door"); }));
    wall.MoveControl(0, 1);
    EXPECT_TRUE(hears([] { return Value(12) == fullLevel; }));

    constexpr int identify = 1157;
    Touch("IDENTIFY");
    EXPECT_TRUE(hears([&] { return wall.Property(identify) == QByteArray(1, 1); }));
    Touch("MUTE");
    EXPECT_THAT(Text(), HasSubstr("Door 2B1F Global Foyer 2:3 --MUTED--"));
    Screenshot("setup-stations");
    // The show is saved while it still has the station. The empty list after the restart therefore
    // shows that the deletion itself was kept, too.
    ShowApi::saveFile();
    Touch("DELETE");
    // A station that is deleted while it identifies itself has to be told to stop, as nobody could
    // reach it from this page afterwards.
    EXPECT_TRUE(hears([&] { return wall.Property(identify) == QByteArray(1, 0); }));
    Restart();
    EXPECT_THAT(RoomApi::networkStations(), testing::IsEmpty());
    StartNetwork();
    OpenSetup("NSB");
    EXPECT_THAT(Text(), HasSubstr("Enter the domain's password"));
}
