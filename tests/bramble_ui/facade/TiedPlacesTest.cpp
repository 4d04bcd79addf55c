/*
 * Checks that a network station, a contact, the DMX input and the wall station's lock, each tied
 * to a memory page by its index, keep meaning the same page while pages are added, deleted,
 * restored or imported. The fixture ties all four to page 2 of at least four. Two of the places
 * are read from the show and two from the console's settings; the latter have to fit again when
 * another show is opened. The helper that opens a show saves the current one first, so that its
 * deletions are in the file.
 */
#include "bramble_ui/facade/ImportApi.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "bramble_ui/facade/TiedPlaces.h"
#include "bramble_ui/facade/WallStationSettings.h"
#include "playback/looks/LookPageClass.h"
#include "playback/undo/Undo.h"
#include "programming/SessionClass.h"
#include "records/ShowSettings.h"
#include "show/ShowFiles.h"

using testing::Each;

namespace {
class TiedPlaces : public RunningFacade {
  protected:
    TiedPlaces() {
        while (MemoryApi::memoryPageCount() < 4) MemoryApi::addMemoryPage(MemoryApi::memoryPageCount(), "Page");
        RoomApi::addNetworkStation({.id = 7, .controls = "B", .page = 2});
        showSettings->contactMemories[1].page = 2;
        SettingsApi::setDMXInPage(2);
        LockWith(WallStationMode::Buttons, 2);
    }
    static void LockWith(WallStationMode mode, int page) {
        SetSetting(WallStationKey::mode, static_cast<int>(mode));
        SetSetting(WallStationKey::page, page);
    }
    static int LockedPage() { return tiedPlace(WallStationKey::page); }
    /// The pages of all that is tied to one.
    static std::vector<int> Pages() {
        return {RoomApi::networkStations()[0].page, showSettings->contactMemories[1].page, SettingsApi::dmxInPage(),
                LockedPage()};
    }
    static std::vector<int> PagesOfTheConsole() { return {SettingsApi::dmxInPage(), LockedPage()}; }
    static void OpenShow(const QString& name) {
        ShowApi::saveFile();
        ShowApi::openShowFile(ShowApi::pathOfShow(name));
        ASSERT_EQ(ShowApi::currentShowName(), name);
    }
};
}  // namespace

// Traced: deleting page 1 moves the tie from 2 to 1, a new page at 0 moves it back to 2, and
// deleting page 3 behind it changes nothing. Deleting page 2 itself leaves all four with an index
// at which no page is found.
TEST_F(TiedPlaces, StayWithTheirMemoryPage) {
    MemoryApi::deleteMemoryPage(1);
    EXPECT_THAT(Pages(), Each(1));
    MemoryApi::addMemoryPage(0, "New");
    EXPECT_THAT(Pages(), Each(2));
    MemoryApi::deleteMemoryPage(3);
    EXPECT_THAT(Pages(), Each(2));
    MemoryApi::deleteMemoryPage(2);
    for (const int page : Pages()) EXPECT_EQ(MemoryControl::FindPage(page), nullptr) << "nothing plays";
}

TEST_F(TiedPlaces, FindTheirPageAgainWhenItsDeletionIsTakenBack) {
    MemoryApi::deleteMemoryPage(2);
    ASSERT_EQ(TakeBack(ConsoleSession()->state, LastEdit::Deletion), UndoResult::Done);
    MemoryApi::followMemoryPages();
    EXPECT_THAT(Pages(), Each(2));
}

TEST_F(TiedPlaces, PlayNothingAfterARestartEitherWhenTheirPageIsDeleted) {
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("House"));
    MemoryApi::deleteMemoryPage(2);
    ASSERT_TRUE(ShowApi::saveFile());
    Start();
    // Another page stood behind the deleted one and has moved up to index 2; the tied places must
    // not fall to it, not even after the restart.
    for (const int page : Pages()) EXPECT_EQ(MemoryControl::FindPage(page), nullptr);
    const TestFolder stick;
    const QString other = stick.path("House.tsy");
    ASSERT_TRUE(QFile::copy(ShowApi::currentShowPath(), other));
    ShowApi::openShowFile(other);
    EXPECT_THAT(PagesOfTheConsole(), Each(2)) << "a show from elsewhere has the name now";
}

/// The guest deletes the page that the house's inputs play, or one before it.
TEST_F(TiedPlaces, OfTheConsoleOutliveAGuestsShow) {
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("House"));
    // Index 2 is the tied page itself; index 1 would shift the tie to 1 if the guest's change
    // counted for the house.
    for (const int deleted : {2, 1}) {
        ASSERT_TRUE(ShowApi::saveCurrentShowAs("Guest"));
        MemoryApi::deleteMemoryPage(deleted);
        OpenShow("House");
        EXPECT_THAT(PagesOfTheConsole(), Each(2)) << deleted;
    }
}

/// After a restart too, in a copy of the show, and when a guest was there.
TEST_F(TiedPlaces, OfTheConsoleStayWithThePagesOfTheirOwnShow) {
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("Guest"));
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("House"));
    MemoryApi::deleteMemoryPage(0);
    ASSERT_TRUE(ShowApi::saveFile() && ShowApi::saveCurrentShowAs("House 2"));
    Start();
    EXPECT_THAT(PagesOfTheConsole(), Each(1));
    // Guest was saved before page 0 went, so its page is still 2; House and its copy lost a page
    // in front of the tied one, which makes it 1.
    for (const auto& [show, page] : {std::pair("Guest", 2), {"House", 1}, {"House 2", 1}}) {
        OpenShow(show);
        EXPECT_THAT(PagesOfTheConsole(), Each(page)) << show;
    }
    tieToPlace(WallStationKey::page, 0);
    SettingsApi::setDMXInPage(0);
    OpenShow("House");
    EXPECT_THAT(PagesOfTheConsole(), Each(0)) << "a new choice holds for all";
}

TEST_F(TiedPlaces, OfAnImportedStationAreThoseOfItsOwnShow) {
    MemoryApi::renameMemoryPage(2, "Foyer");
    const Handle memory = MemoryControl::FindPage(2)->FindOrCreateItem(1000)->handle;
    ASSERT_TRUE(ShowApi::saveCurrentShowAs("House"));
    // Deleted from the back, so that the indexes still to come stay valid. The station's page is
    // gone then and has to arrive with the import.
    for (const int page : {3, 2, 1}) MemoryApi::deleteMemoryPage(page);
    ASSERT_EQ(ImportApi::importShowItems(ShowApi::pathOfShow("House"), {stationImportGroup.value(), memory.value()}),
              "");
    MemoryApi::followMemoryPages();
    EXPECT_EQ(MemoryApi::memoryPageName(RoomApi::networkStations()[0].page), "Foyer *");
}

TEST_F(TiedPlaces, FindAPageWhereEarlierProgramsLeftAHandleInTheSettings) {
    // The number lies far beyond the page indexes; after the restart both places read 0 instead.
    for (const char* const setting : {"DMXInPage", WallStationKey::page}) SetSetting(setting, 0x09000099);
    Start();
    EXPECT_THAT(PagesOfTheConsole(), Each(0));
}

TEST_F(TiedPlaces, OfALockedPlaylistFollowThePlaylists) {
    // In this mode the number is a playlist's index, so the deleted memory page leaves it at 1. A
    // playlist added in front makes it 2, removing index 1 makes it 1 again, and removing that one
    // leaves a place without a handle.
    LockWith(WallStationMode::Playlist, 1);
    MemoryApi::deleteMemoryPage(0);
    EXPECT_EQ(LockedPage(), 1);
    PlaylistApi::addPlaylist(0, "New");
    EXPECT_EQ(LockedPage(), 2);
    PlaylistApi::removePlaylist(1);
    EXPECT_EQ(LockedPage(), 1);
    PlaylistApi::removePlaylist(1);
    EXPECT_EQ(PlaylistApi::playlistHandle(LockedPage()), Handle());
}
