#include "bramble_ui/facade/TiedPlaces.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/facade/WallStationSettings.h"
#include "core/SettingsStore.h"
#include "records/ShowSettings.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"

namespace {
/// How a list has changed.
struct Change {
    const std::vector<Handle>& before;
    const std::vector<Handle>& now;

    int placeOf(int tied) const {
        const bool wasListed = tied >= 0 && tied < std::ssize(before);
        const Handle wanted(wasListed ? before.begin()[tied].value() : static_cast<std::uint32_t>(tied));
        const auto found = std::ranges::find(now, wanted);
        return found == now.end() ? static_cast<int>(wanted.value()) : static_cast<int>(found - now.begin());
    }
    void followIn(const char* setting) const {
        const int tied = GetSetting(setting).toInt();
        if (placeOf(tied) != tied) SetSetting(setting, placeOf(tied));
    }
};

bool isPlaylistLocked() {
    return WallStationMode(GetSetting(WallStationKey::mode).toInt()) == WallStationMode::Playlist;
}
}  // namespace

void followTiedPages(const std::vector<Handle>& before, const std::vector<Handle>& now) {
    const Change change{before, now};
    if (!isPlaylistLocked()) change.followIn(WallStationKey::page);
    change.followIn(WallStationKey::lastPage);
    const EngineAccess engine;
    if (!engine) return;
    SettingsApi::followDMXInPage(change.placeOf(SettingsApi::dmxInPage()));
    for (auto& contact : showSettings->contactMemories) contact.page = change.placeOf(contact.page);
    for (NetworkStationClass& station : networkSlidersButtons->items) station.page = change.placeOf(station.page);
}

void followTiedPlaylists(const std::vector<Handle>& before, const std::vector<Handle>& now) {
    if (isPlaylistLocked()) Change{before, now}.followIn(WallStationKey::page);
}
