/*
 * Plays memories in the ways a console offers, by faders, buttons, contacts, room stations and DMX
 * input, and reads the levels that the fixtures then have. Pages, memories and rooms are named by
 * their index from 0, and levels are in thousandths of a percent, so 40000 is read back as 40.
 * Pages, rooms, masters and inputs are global, so the steps of a test build on each other, and
 * many changes show only after a pass.
 */
#include <gmock/gmock.h>

#include "RunningConsole.h"
#include "outputs/StreamingDevicesClass.h"
#include "outputs/protocols/NetworkSupervisorThread.h"
#include "playback/cues/CueListClass.h"
#include "playback/recording/Recording.h"
#include "playback/rooms/ThreeRooms.h"
#include "playback/undo/Undo.h"
#include "programming/SessionClass.h"
#include "values/FixtureClass.h"

using namespace MemoryControl;
using testing::ElementsAre;

namespace {
/// Memory m of the first page lights the fixture m + 1; the last one lights 4 to 6, which stand in three rooms.
struct MemoryControlTest : RunningConsole {
    static constexpr int foyer = 3;

    MemoryControlTest() {
        for (std::uint32_t fixture = 1; fixture <= 6; ++fixture) {
            // The cap puts the last fixtures together: fixture 3 goes to memory 2, and 4, 5 and 6
            // all go to memory 3.
            const int memory = std::min(static_cast<int>(fixture) - 1, foyer);
            LookClass& look = *FindPage(0)->FindOrCreateItem(LookNumberOf(memory));
            look.values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), 100000);
            look.SetType(LookType::Additive);
        }
    }
    // Takes back what a test may leave behind in the globals: a master at 50 %, a DMX input that
    // is on, and a running network thread.
    ~MemoryControlTest() override {
        SetFaderMaster(100000);
        SetDmxInputMemories({});
        networkThread.reset();
    }

    static void MakeRooms() {
        // The position among the spaces isn't the index that the control functions take. The room
        // changed here is the one that RoomStationLayout finds at index 2.
        MakeThreeRooms()[1].firstFaderMemory = 7;
        for (int room = 0; room < 3; ++room) {
            fixturePool->GetFixtureAt(foyer + room)->room = static_cast<std::int32_t>(RoomHandle(room).value());
        }
    }
    // Lets the output catch up before it reads three fixtures in a row, so each call also moves
    // the time on by 250 ms.
    std::vector<int> Percents(std::uint32_t first) {
        Pass(250ms);
        return {Value(first) / 1000, Value(first + 1) / 1000, Value(first + 2) / 1000};
    }
};
}  // namespace

TEST_F(MemoryControlTest, FadersButtonsAndContactsPlayMemories) {
    // Each kind of control has a light of its own: the fader moves light 1, the button light 2 and
    // the contact light 3.
    SetMemoryLevel(0, 0, 40000, 0);
    TriggerMemory(0, 1, true);
    TriggerContact(2, true);
    EXPECT_THAT(Percents(1), ElementsAre(40, 100, 100));
    TriggerContact(2, false);
    EXPECT_THAT(Percents(1), ElementsAre(40, 100, 0));
    showSettings->contactMemories[2].page = 0x09000777;
    TriggerContact(2, true);
    EXPECT_THAT(Percents(1), ElementsAre(40, 100, 100)) << "its page was deleted, so the first one plays";
    TriggerContact(2, false);
    ReleaseAllMemories();
    EXPECT_THAT(Percents(1), ElementsAre(0, 0, 0));
}

TEST_F(MemoryControlTest, WhatNamesNoMemoryDoesNothing) {
    EXPECT_EQ(ListPages().size(), 3u) << "palettes and the console's own pages hold no memories";
    // Each row is wrong in one respect: a page after the last of the three, a negative page, a
    // memory below and one far above the range, and a room that doesn't exist.
    for (const auto [page, memory, room] :
         {std::array{3, 0, -1}, {-2, 0, -1}, {0, -1, -1}, {0, INT_MAX, -1}, {0, 0, 5}}) {
        SetMemoryLevel(page, memory, 100000, 0, room, true);
        TriggerMemory(page, memory, true, room, true);
        EXPECT_FALSE(IsMemoryRecorded(page, memory, room));
    }
    EXPECT_THAT(Percents(1), ElementsAre(0, 0, 0));
}

TEST_F(MemoryControlTest, TheFixturePageBumpsTheFirst144Fixtures) {
    // Both fixtures are patched, so the zero of 145 comes from the end of the page and not from a
    // fixture that is missing. Memory 143 is fixture 144, the last one.
    outputDevices->PatchFixtureRange("144/145", Handle(), 144, 1);
    for (const int memory : {143, 144}) TriggerMemory(fixturePage, memory, true);
    Pass(0ms);
    EXPECT_EQ(Value(144), 100000);
    EXPECT_EQ(Value(145), 0);
}

TEST_F(MemoryControlTest, AFaderMovedInABlackoutCountsAfterIt) {
    SetMemoryLevel(0, 0, 100000, 0);
    SetFaderMasterBlackout(true);
    // The blackout keeps the output at zero, but the new position is kept and counts as soon as
    // the blackout ends.
    SetFaderMaster(50000);
    EXPECT_EQ(Percents(1)[0], 0);
    SetFaderMasterBlackout(false);
    EXPECT_EQ(Percents(1)[0], 50);
}

TEST_F(MemoryControlTest, TheLightUnderAnInhibitiveMemoryIsNotTheMemoriesOwn) {
    LookClass& submaster = *FindMemory(0, 1);
    // An inhibitive memory holds back the light that the cue gives and adds none. Light 2
    // therefore belongs to the cue, and the blackout of the memories leaves it at 80 %.
    submaster.SetType(LookType::Inhibitive);
    CueClass& cue = *cueListPool->CreateList("Evening")->FindOrCreateItem(1000);
    cue.values.AddToRanges(Handle::Attribute(intensityId, 2).value(), 80000);
    cue.Goto();
    SetMemoryLevel(0, 0, 100000, 0);
    Pass(3s);
    EXPECT_THAT(Percents(1), ElementsAre(100, 80, 0));
    SetFaderMasterBlackout(true);
    EXPECT_THAT(Percents(1), ElementsAre(0, 80, 0));
    SetFaderMasterBlackout(false);
    // Half of the cue's 80 % is 40 %. The release below gives the full 80 % back, while light 1,
    // which has only its memory, goes out.
    submaster.FadeLevel(50000, 0);
    EXPECT_THAT(Percents(1), ElementsAre(100, 40, 0));
    ReleaseAllMemories();
    EXPECT_THAT(Percents(1), ElementsAre(0, 80, 0)) << "it lets go of them";
}

TEST_F(MemoryControlTest, ARoomPlaysItsOwnLightsAndThoseOfRoomsJoinedWithIt) {
    MakeRooms();
    EXPECT_TRUE(SyncRoomMemoryPages(true));
    EXPECT_EQ(ListPages().size(), 3u) << "the rooms' copies are no pages of their own";
    SetMemoryLevel(0, foyer, 30000, 0, 1);
    EXPECT_THAT(Percents(4), ElementsAre(0, 30, 0));
    // The last argument takes in the rooms that are joined with this one, here room 0. With the
    // page master at 50 %, the 80 % becomes 40 % in both, while room 2 isn't joined and reaches
    // 100 %.
    SetMemoryLevel(0, foyer, 80000, 0, 1, true);
    SetPageMasterLevel(0, 50000, 0, true);
    // A room can also be given by the value of its handle in place of its index.
    TriggerMemory(0, foyer, true, static_cast<int>(RoomHandle(2).value()), true);
    EXPECT_THAT(Percents(4), ElementsAre(40, 40, 100));
    EXPECT_EQ(MemoryLevel(0, foyer), 0);
    EXPECT_EQ(RoomStationLayout(2)->firstFaderMemory, 7);
    EXPECT_FALSE(RoomStationLayout(3));

    // Typed commands and scripts know nothing of rooms.
    FindPage(0)->DeleteLook(nullptr, 0);
    // The room plays a copy, which outlives the deleted memory until the next pass brings the
    // copies in line.
    EXPECT_TRUE(IsMemoryRecorded(0, 0, 1));
    Pass(0ms);
    EXPECT_FALSE(IsMemoryRecorded(0, 0, 1));
}

TEST_F(MemoryControlTest, ADeletedMemoryThatComesBackIsUpInTheSameRooms) {
    MakeRooms();
    SyncRoomMemoryPages(true);
    SetMemoryLevel(0, foyer, 30000, 0, 1);
    SetMemoryLevel(0, foyer, 80000, 0, 2);
    EXPECT_THAT(Percents(4), ElementsAre(0, 30, 80));
    SessionState& session = ConsoleSession()->state;
    LookPageClass& page = *FindPage(0);
    // Deletes the memory alone first, then its whole page. Taking either back has to restore the
    // level in each room too, and not just the memory.
    for (const bool isWholePage : {false, true}) {
        isWholePage ? lookPagePool->DeletePage(session, page.handle) : void(page.DeleteLook(&session, foyer));
        EXPECT_THAT(Percents(4), ElementsAre(0, 0, 0));
        EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
        EXPECT_THAT(Percents(4), ElementsAre(0, 30, 80));
    }

    // The stations of a room that plays another page now could never put it out.
    FindPage(0)->DeleteLook(&session, foyer);
    Pass(0ms);
    // This is the room at index 2, the one with light 6. It has to change its page before the
    // deletion is taken back, so that its 80 % stays down while room 1 gets its 30 % again.
    systemSpaceGroups->items.front().spaces[1].lookPage = FindPage(1)->handle;
    EXPECT_EQ(TakeBack(session, LastEdit::Deletion), UndoResult::Done);
    EXPECT_THAT(Percents(4), ElementsAre(0, 30, 0));
}

TEST_F(MemoryControlTest, AnUpdateOfWhatARoomPlaysReachesItsMemory) {
    MakeRooms();
    SyncRoomMemoryPages(true);
    SetMemoryLevel(0, foyer, 100000, 0, 1);
    EXPECT_THAT(Percents(4), ElementsAre(0, 100, 0));
    SessionState& session = ConsoleSession()->state;
    AttributeClass& light = *fixturePool->GetFixture(5)->GetIntensityAttribute();
    light.SetManualValue(liveBuffer, 40000);
    Pass(0ms);
    const std::vector<UpdateSource> sources = FindUpdateSources(session, {});
    ASSERT_EQ(sources.size(), 1u);
    // The room plays its copy, but the source has to be the memory on the page itself, since the
    // copies are made to follow that one.
    EXPECT_EQ(sources.front().item, FindMemory(0, foyer)->handle);
    EXPECT_TRUE(WriteBack(session, sources));
    EXPECT_FALSE(light.TestManualFadeFlags(liveBuffer, ValueFlag::Held));
    EXPECT_THAT(Percents(4), ElementsAre(0, 40, 0));
}

TEST_F(MemoryControlTest, DmxInputMovesOnlyTheMemoriesWhoseChannelsMove) {
    networkThread = std::make_unique<NetworkSupervisorThread>();
    outputDevices->SetInputProtocol(ProtocolType::ArtNet);
    // Fills the levels up with zeros to 512 channels, so a shorter string also means that the
    // channels after it are at zero.
    const auto receive = [&](const QByteArray& levels) {
        Pass(0ms);
        networkThread->FindDevice(ProtocolType::ArtNet)->input.Store({universeSize, levels.leftJustified(512, 0)});
        dmxInputReceived = true;
        return Percents(1);
    };
    SetDmxInputMemories({.isOn = true, .universe = 1, .firstMemory = 1});
    // The first channel goes to memory 1, which is light 2. 0x33 is 51 of 255, or 20 %.
    EXPECT_THAT(receive("\x33\xFF"), ElementsAre(0, 20, 100));
    SetMemoryLevel(0, 1, 70000, 0);
    // The first channel is still at 0x33, so the 70 % set by hand stays. The second has dropped
    // from 0xFF to zero and takes light 3 down.
    EXPECT_THAT(receive("\x33"), ElementsAre(0, 70, 0));
    SetDmxInputMemories({.isOn = true, .universe = 1, .firstMemory = 1});
    EXPECT_THAT(receive("\x33"), ElementsAre(0, 70, 0)) << "only the outputs were routed anew";
    SetDmxInputMemories({.isOn = true, .universe = 1, .asButtons = true});
    // As buttons, the channels switch at half: 0x80 turns memory 0 on, and 0x7F turns it off.
    EXPECT_THAT(receive("\x80"), ElementsAre(100, 70, 0));
    EXPECT_THAT(receive("\x7F"), ElementsAre(0, 70, 0));

    // On a stand-by a channel that is heard for the first time leaves its memory alone.
    isTakenUp = backupFollowerFlag = true;
    // Forgets the levels received so far, so that the next ones count as heard for the first time.
    // After that only the second channel moves, to 128 of 255, and light 2 follows to 50 %, while
    // the 0xFF on the first still does nothing.
    lastInputs = LastInputs();
    SetDmxInputMemories({.isOn = true, .universe = 1});
    EXPECT_THAT(receive("\xFF\x33"), ElementsAre(0, 70, 0));
    EXPECT_THAT(receive("\xFF\x80"), ElementsAre(0, 50, 0));
    backupFollowerFlag = false;
}
