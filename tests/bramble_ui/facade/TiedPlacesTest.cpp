#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/RoomApi.h"
#include "bramble_ui/facade/RunningFacade.h"
#include "bramble_ui/facade/WallStationSettings.h"
#include "playback/Undo.h"
#include "programming/SessionClass.h"
#include "records/ShowSettings.h"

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
    static int LockedPage() { return GetSetting(WallStationKey::page).toInt(); }
    /// The pages of all that is tied to one.
    static std::vector<int> Pages() {
        return {RoomApi::networkStations()[0].page, showSettings->contactMemories[1].page, SettingsApi::dmxInPage(),
                GetSetting("DMXInPage").toInt(), LockedPage()};
    }
};
}  // namespace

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

TEST_F(TiedPlaces, OfALockedPlaylistFollowThePlaylists) {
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
