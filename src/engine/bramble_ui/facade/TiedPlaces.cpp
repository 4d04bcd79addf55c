/*
 * Keeps settings, contacts and stations with the page or playlist they name when the list around
 * it changes. A setting keeps its chosen place, and under a key for the open show the handle of
 * what stood there, written at the first change that moves it; from then on the place is looked up
 * from the handle. Contacts and stations have one number for both: a place while the page is
 * listed, else its handle.
 */
#include "bramble_ui/facade/TiedPlaces.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/facade/ShowApi.h"
#include "bramble_ui/facade/WallStationSettings.h"
#include "core/SettingKeys.h"
#include "core/SettingsStore.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/rooms/MemoryControl.h"
#include "records/ShowSettings.h"
#include "surfaces/stations/SystemNetworkSlidersButtonsClass.h"

namespace {
constexpr const char* tiedSettings[] = {SettingKeys::dmxInPage.name, WallStationKey::page, WallStationKey::lastPage};

// Only the page setting can mean a playlist, and only in Playlist mode; the same number is a
// memory page in the other modes.
HandleKind kindOf(const QString& setting) {
    const bool isPlaylist = setting == WallStationKey::page &&
                            WallStationMode(GetSetting(WallStationKey::mode).toInt()) == WallStationMode::Playlist;
    return isPlaylist ? HandleKind::CueList : HandleKind::LookPage;
}

/// Where a list has an object now; its handle when it has gone.
int placeIn(const std::vector<Handle>& list, Handle wanted) {
    // With the list A, B, C, wanting C gives 2; once B is deleted C gives 1, and B gives the value
    // of its own handle, by which it can be found again later.
    const auto found = std::ranges::find(list, wanted);
    return static_cast<int>(found == list.end() ? wanted.value() : found - list.begin());
}

/// When the page was deleted, earlier programs put its handle there, which no other show knows.
int chosenPlace(const QString& setting) {
    // A number that reads as a handle of some kind is no place, so the first place is taken
    // instead. Negative numbers pass unchanged, since they have a meaning of their own.
    const int place = GetSetting(setting).toInt();
    return place >= 0 && Handle(static_cast<std::uint32_t>(place)).kind() != HandleKind::None ? 0 : place;
}

// The parent of the keys of all shows, as in WallStationPage/InShow/ and then the show's name.
QString keyOfShows(const QString& setting) { return setting + "/InShow"; }

QString keyOfShow(const QString& setting, const QString& show = ShowApi::currentShowName()) {
    return keyOfShows(setting) + '/' + show;
}

/// What the setting is tied to in the open show; empty while the chosen place counts there.
Handle tieOf(const QString& setting) {
    // A tie of the other kind is left from before the mode was changed, and doesn't count while
    // the present mode lasts.
    const Handle tied(GetSetting(keyOfShow(setting)).toUInt());
    return tied.kind() == kindOf(setting) ? tied : Handle();
}

// Returns a copy, so the list can be searched after the engine is released.
std::vector<Handle> openList(HandleKind kind) {
    const EngineAccess engine;
    if (!engine) return {};
    if (kind == HandleKind::CueList) return cueListPool->orderedLists;
    std::vector<Handle> pages;
    for (const LookPageClass* page : MemoryControl::ListPages()) pages.push_back(page->handle);
    return pages;
}

void followInSettings(HandleKind kind, const std::vector<Handle>& before, const std::vector<Handle>& now) {
    for (const char* const setting : tiedSettings) {
        const int place = chosenPlace(setting);
        // A setting that is tied already needs nothing, because its handle doesn't change with the
        // list. A place outside the former list has no object to be tied to.
        if (kindOf(setting) != kind || tieOf(setting) || place < 0 || place >= std::ssize(before)) continue;
        const Handle tied = before.begin()[place];
        // If place 2 of A, B, C was chosen and A is deleted, C moves to 1 and its handle is stored
        // for this show. The chosen 2 stays as it is for other shows.
        if (placeIn(now, tied) != place) SetSetting(keyOfShow(setting), tied.value());
    }
}
}  // namespace

void followTiedPages(const std::vector<Handle>& before, const std::vector<Handle>& now) {
    followInSettings(HandleKind::LookPage, before, now);
    SettingsApi::followDMXInPage();
    const EngineAccess engine;
    if (!engine) return;
    const auto follow = [&](std::int32_t& page) {
        // A number outside the former list is taken as the handle of a page that had gone. If an
        // undo has brought the page back, the number becomes its place again.
        const bool wasListed = page >= 0 && page < std::ssize(before);
        page = placeIn(now, wasListed ? before.begin()[page] : Handle(static_cast<std::uint32_t>(page)));
    };
    for (auto& contact : showSettings->contactMemories) follow(contact.page);
    for (NetworkStationClass& station : networkSlidersButtons->items) follow(station.page);
}

void followTiedPlaylists(const std::vector<Handle>& before, const std::vector<Handle>& now) {
    followInSettings(HandleKind::CueList, before, now);
}

void tieImportedStations(const std::vector<Handle>& pages) {
    const EngineAccess engine;
    for (NetworkStationClass& station : networkSlidersButtons->items) {
        // The number counts in the imported show's order, so it goes through the handle to the
        // page's index in the open show. A station whose page isn't found keeps its number.
        const bool wasListed = station.page >= 0 && station.page < std::ssize(pages);
        const int page = wasListed ? MemoryControl::MemoryPageIndex(pages[station.page]) : -1;
        if (page >= 0) station.page = page;
    }
}

int tiedPlace(const char* setting) {
    const Handle tied = tieOf(setting);
    return tied ? placeIn(openList(tied.kind()), tied) : chosenPlace(setting);
}

void tieToPlace(const char* setting, int place) {
    // Choosing the place where the tied object already stands keeps the tie, and with it those of
    // other shows.
    if (tieOf(setting) && place == tiedPlace(setting)) return;
    SetSetting(setting, place);
    RemoveSetting(keyOfShows(setting));
}

void forgetGonePlaces() {
    for (const char* const setting : tiedSettings) {
        const Handle tied = tieOf(setting);
        // With the tie removed, the chosen place counts again in this show.
        if (tied && std::ranges::count(openList(tied.kind()), tied) == 0) RemoveSetting(keyOfShow(setting));
    }
}

void keepTiedPlaces(const QString& formerName) {
    for (const char* const setting : tiedSettings) {
        const QVariant tied = GetSetting(keyOfShow(setting, formerName));
        // The tie is copied to the new name. If there was none, one left by an earlier show of the
        // new name must go, or it would count for this show.
        tied.isValid() ? SetSetting(keyOfShow(setting), tied) : RemoveSetting(keyOfShow(setting));
    }
}
