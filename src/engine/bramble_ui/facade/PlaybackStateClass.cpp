/*
 * Keeps track of which playlists, memory pages and memories the console's faders work on, and
 * decides when a memory fader may move its memory. Fader moves come in through setFaderLevel and
 * go out as sliderValue once the fader has picked up; the engine's level comes back through
 * setMemoryLevel, which checks whether the memory still follows. The pin is held both in the
 * show's state and in the sliders, so it has to change through setMemoryPin. Chosen sides and
 * pages are written to the settings, while keepWithin narrows them only here, which lets beginShow
 * read the operator's choice again.
 */
#include "bramble_ui/facade/PlaybackStateClass.h"

#include <algorithm>
#include <cmath>

#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "core/Level.h"
#include "core/LogFileClass.h"
#include "core/SettingKeys.h"

namespace {
using SettingKeys::memoryPage;
using SettingKeys::playlists;

// A negative number in the settings gives the key's fallback. The upper limit depends on the show
// and comes with keepWithin.
int storedIndex(const SettingKey<int>& key) {
    const int index = ReadSetting(key);
    return index >= 0 ? index : key.fallback;
}

/// A fader has fewer steps than a level.
bool meet(double fader, double memory) { return std::abs(fader - memory) <= 0.01; }

/// Where a list or a page is after another has come or gone. For the one that went, the next stands in.
int movedIndex(int index, int place, int step) { return index >= place + (step < 0) ? index + step : index; }
}  // namespace

// --- MemorySliderStateClass ---

void MemorySliderStateClass::setFaderLevel(double level) {
    // Compared before faderLevel_ is overwritten, as both ends of the move are needed. With the
    // memory at 0.5, a move from 0.2 to 0.7 picks it up, though no step came within 0.01 of it.
    const bool crosses = (faderLevel_ < memoryLevel_) != (level < memoryLevel_);
    faderLevel_ = level;
    if (isSuppressed_) preparedLevel_ = level;
    way_ = {std::min(way_.first, level), std::max(way_.second, level)};
    // A pinned memory stays behind, wherever its fader goes.
    isPickedUp_ = meet(level, memoryLevel_) || (!isSuppressed_ && (isPickedUp_ || crosses));
    if (isPickedUp_ && isActive_ && !isSuppressed_) emit sliderValue(id_, level);
    emit sliderChanged();
}

void MemorySliderStateClass::setMemoryLevel(double level) {
    level = std::clamp(level, 0.0, 1.0);
    if (!isActive_) return;
    // The engine is a tick behind: anywhere on the way that the fader has come, the memory is only following it.
    const bool follows = level >= way_.first && level <= way_.second;
    // The way starts afresh from this report, even if the level is unchanged. After a picked-up
    // move from 0.2 to 0.8, a report of 0.6 lies on the way and leaves 0.6 to 0.8; a later 0.3
    // lies off it, and the fader loses its memory.
    way_ = std::minmax(level, faderLevel_);
    if (level == memoryLevel_) return;
    isPickedUp_ = meet(faderLevel_, level) || (isPickedUp_ && follows);
    memoryLevel_ = level;
    emit sliderChanged();
}

// Only a real change places the fader anew; a repeated call keeps a pick-up that was gained by
// crossing.
void MemorySliderStateClass::setActive(bool isActive) {
    if (std::exchange(isActive_, isActive) != isActive) placeFader(faderLevel_);  // it was moved without a memory
}

// Judges the pick-up by meeting alone, as a placed fader has crossed nothing, and emits no
// sliderValue.
void MemorySliderStateClass::placeFader(double level) {
    faderLevel_ = level;
    way_ = std::minmax(level, memoryLevel_);
    isPickedUp_ = meet(level, memoryLevel_);
    emit sliderChanged();
}

// --- PlaybackStateClass ---

PlaybackStateClass::PlaybackStateClass()
    : playlists_{storedIndex(playlists[0]), storedIndex(playlists[1])}, memoryPage_(storedIndex(memoryPage)) {
    // The id is the slider's place in the array and its distance from ConsoleFader::memory1.
    int id = 0;
    for (MemorySliderStateClass& slider : sliders_) slider.id_ = id++;
}

// Also makes the playlist the current one, which followPlaylists has to undo.
void PlaybackStateClass::setPlaylist(bool right, int playlist) {
    playlists_[right] = currentPlaylist_ = playlist;
    WriteSetting(playlists[right], playlist);
}

void PlaybackStateClass::selectRecordPlaylist(int playlist) {
    show_.recordPlaylist = currentPlaylist_ = playlist;
    engineLog.Write(QString("Playlist %1 selected").arg(playlist + 1), LogCode::Record);
}

void PlaybackStateClass::setMemoryPage(int page) {
    engineLog.Write(QString("Memory page %1 selected").arg(page + 1), LogCode::PlayMemory);
    storeMemoryPage(page);
}

// The page changes before the signal, so that a receiver asking for the offset gets that of the
// new page. Prepared levels were meant for the old page's memories.
void PlaybackStateClass::storeMemoryPage(int page) {
    memoryPage_ = page;
    forgetPreparedLevels();
    WriteSetting(memoryPage, page);
    emit memoryPageChanged(page);
}

void PlaybackStateClass::selectRecordMemoryPage(int page) {
    show_.recordMemoryPage = page;
    engineLog.Write(QString("Memory page %1 selected").arg(page + 1), LogCode::Record);
}

void PlaybackStateClass::setMemoryOffset(int offset) {
    show_.memoryOffsets[memoryPage_] = offset;
    forgetPreparedLevels();
    emit memoryOffsetChanged(offset);
}

// Pinning and unpinning both drop the prepared levels, so a writeSliders after unpinning puts the
// faders back to their memories.
void PlaybackStateClass::setMemoryPin(bool isPinned) {
    show_.isPinned = isPinned;
    for (MemorySliderStateClass& slider : sliders_) slider.isSuppressed_ = isPinned;
    forgetPreparedLevels();
}

bool PlaybackStateClass::areMemoriesOnConsole() const {
    return SettingsApi::slidersRunMemories() || ProgrammerApi::isPreview();
}

bool PlaybackStateClass::isHoldKeyForMemories() const { return areMemoriesOnConsole() && !ProgrammerApi::isPinned(); }

void PlaybackStateClass::forgetPreparedLevels() {
    for (MemorySliderStateClass& slider : sliders_) slider.preparedLevel_.reset();
}

MemorySliderStateClass* PlaybackStateClass::sliderState(int fader) {
    return fader >= 0 && fader < std::ssize(sliders_) ? &sliders_[static_cast<std::size_t>(fader)] : nullptr;
}

// Scales the surface's levels to 0 to 1. Placing the faders keeps the reading from moving a
// memory.
void PlaybackStateClass::readSliders() {
    if (!faders_.read) return;
    for (MemorySliderStateClass& slider : sliders_) {
        slider.placeFader(double(faders_.read(ConsoleFader::memory1 + slider.id_)) / fullLevel);
    }
}

// A prepared level goes before the memory's own, and a fader without a memory goes to 0.
void PlaybackStateClass::writeSliders() {
    if (!faders_.write) return;
    for (const MemorySliderStateClass& slider : sliders_) {
        const double level = slider.preparedLevel_.value_or(slider.memoryLevel_);
        faders_.write(ConsoleFader::memory1 + slider.id_, slider.isActive_ ? qRound(level * fullLevel) : 0);
    }
}

void PlaybackStateClass::beginShow(int playlistCount, int memoryPageCount) {
    show_ = {};
    // The sliders have their own copy of the pin, which clearing show_ doesn't reach.
    setMemoryPin(false);
    // Read again because keepWithin may have cut the indexes for the last show without telling the
    // settings.
    playlists_ = {storedIndex(playlists[0]), storedIndex(playlists[1])};
    memoryPage_ = storedIndex(memoryPage);
    const QSignalBlocker quiet(this);  // whoever opens the show tells of the page
    keepWithin(playlistCount, memoryPageCount);
}

void PlaybackStateClass::applyPlaylistFaders() const {
    if (!faders_.read) return;
    int left = faders_.read(ConsoleFader::leftPlayback);
    int right = faders_.read(ConsoleFader::rightPlayback);
    // Both calls below would reach the same list, and the right fader would override the left: 200
    // and 50 would end as 50.
    if (playlists_[false] == playlists_[true]) left = right = std::max(left, right);
    PlaylistApi::setPlaylistMaster(playlists_[false], left, 0);
    PlaylistApi::setPlaylistMaster(playlists_[true], right, 0);
}

// Index 5 of 3 playlists becomes 2; with a count of 0 it becomes 0, so users of an index must
// still expect that nothing is there.
void PlaybackStateClass::keepWithin(int playlistCount, int memoryPageCount) {
    const auto within = [](int index, int count) { return std::clamp(index, 0, std::max(count - 1, 0)); };
    for (int& playlist : playlists_) playlist = within(playlist, playlistCount);
    currentPlaylist_ = within(currentPlaylist_, playlistCount);
    show_.recordPlaylist = within(show_.recordPlaylist, playlistCount);
    show_.recordMemoryPage = within(show_.recordMemoryPage, memoryPageCount);
    const int page = within(memoryPage_, memoryPageCount);
    if (std::exchange(memoryPage_, page) != page) emit memoryPageChanged(page);
}

void PlaybackStateClass::followPlaylists(int place, int step) {
    // Worked out first, because setPlaylist makes its own playlist the current one; the last line
    // puts this back.
    const int current = movedIndex(currentPlaylist_, place, step);
    show_.recordPlaylist = movedIndex(show_.recordPlaylist, place, step);
    for (const bool right : {false, true}) {
        const int playlist = movedIndex(playlists_[right], place, step);
        if (playlist != playlists_[right]) setPlaylist(right, playlist);
    }
    currentPlaylist_ = current;
}

void PlaybackStateClass::followMemoryPages(int place, int step) {
    // Otherwise the removed page and the one behind it would both land on this place. With page 2
    // removed, the offset of page 3 moves to 2.
    if (step < 0) show_.memoryOffsets.remove(place);
    const QHash<int, int> offsets = std::exchange(show_.memoryOffsets, {});
    for (const int page : offsets.keys()) show_.memoryOffsets[movedIndex(page, place, step)] = offsets[page];
    show_.recordMemoryPage = movedIndex(show_.recordMemoryPage, place, step);
    if (const int page = movedIndex(memoryPage_, place, step); page != memoryPage_) storeMemoryPage(page);
}
