/*
 * Fills the strips that choose playlists, memory pages, playback views and record libraries, with
 * tools that each carry a StripCode. The playlist and memory page strips rebuild their main tools
 * from the facade on each refresh, and the base strip carries the active mark over by place. An
 * empty row counts as not yet filled: the refresh that fills it also reports a choice through
 * selectTool, while later ones only mark silently. The other three strips get fixed tools in their
 * constructors.
 */
#include "bramble_ui/frame/strips/PlaybackToolStrips.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"

namespace {
using Tool = ToolStripTool;
constexpr char moreIcon[] = ":/images/icons/more.png";

void logChoice(const QStringList& words) { engineLog.Write(words.join(' '), LogCode::Input); }

// The DMX test comes first, so the page of the DMX input keeps its own icon whichever way
// editionFlag is set.
QString memoryPageIcon(int page) {
    if (SettingsApi::dmxInProtocol() != 0 && page == SettingsApi::dmxInPage()) {
        return ":/images/icons/play_scenes_w_dmx.png";
    }
    return editionFlag ? ":/images/icons/buttons.png" : ":/images/icons/play_scenes_no_arrow.png";
}

// The order counts: PlaylistToolStrip::refresh takes the first entry whose flag is set, so a chase
// with both bounce and forward shows the bounce icon.
constexpr std::pair<int, const char*> directionIcons[] = {
    {ChaseFlag::bounce, ":/images/icons/chase_bounce.png"},
    {ChaseFlag::forward, ":/images/icons/chase_forward.png"},
    {ChaseFlag::reverse, ":/images/icons/chase_backwards.png"},
    {ChaseFlag::random, ":/images/icons/chase_random.png"},
};
}  // namespace

PlaylistSelectToolStrip::PlaylistSelectToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : ToolStrip(rect, parent, id) {
    setTitle(tr("Select Playlist"));
    addTool(Tool::sending(StripCode::morePlaylists, tr("More"), moreIcon), true);
}

// The trailing More tool takes one slot, so a strip of 10 slots has room for 9 playlists. With 12
// of them, the tools stand for the indexes 0 to 8, and the last one sends 0x810008.
void PlaylistSelectToolStrip::showPlaylists() {
    const int count = std::min(PlaylistApi::playlistCount(), freeSlots());
    Tools tools;
    for (int playlist = 0; playlist < count; ++playlist) {
        tools.push_back(Tool::sending(StripCode::firstPlaylist + playlist, PlaylistApi::playlistName(playlist),
                                      ":/images/icons/play_cues_no_arrow.png"));
    }
    setMainTools(std::move(tools));
    // Comes after setMainTools because a new row takes its marks from the old one, and on a first
    // fill there is no old one. Outside record mode the carried mark stands.
    if (isRecordMode_) markTool(playbackState().recordPlaylist());
}

void PlaylistSelectToolStrip::refresh() {
    // Has to be read before showPlaylists fills the row.
    const bool isFirstFill = mainTools().empty();
    showPlaylists();
    const Tool* const marked = activeTool();
    if (isRecordMode_ && marked != nullptr) logChoice({tr("Record Playlist Select"), title(), marked->label});
    // Later refreshes emit nothing. An invalid id makes selectTool take the first playlist;
    // without playlists it does nothing, and the next refresh counts as a first fill again.
    if (isFirstFill) selectTool(marked == nullptr ? QVariant() : marked->id);
}

// The tick leaves an empty row alone. If it filled the row, the next refresh would no longer see a
// first fill, and no playlist would be reported.
void PlaylistSelectToolStrip::timerInterrupt() {
    if (!mainTools().empty()) showPlaylists();
}

MemoryPageSelectToolStrip::MemoryPageSelectToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : ToolStrip(rect, parent, id) {
    setTitle(tr("Memory Page"));
    addTool(Tool::sending(StripCode::moreMemoryPages, tr("More"), moreIcon), true);
    // The signals leave the first fill to refresh, for the same reason as the tick of the playlist
    // strip does. A hidden strip waits for the refresh that it gets when it is shown.
    const auto follow = [this] {
        if (isVisible() && !mainTools().empty()) refresh();
    };
    connect(facadeCore, &FacadeCore::memoryPagesChanged, this, follow);
    connect(&playbackState(), &PlaybackStateClass::memoryPageChanged, this, follow);
}

void MemoryPageSelectToolStrip::refresh() {
    const bool isFirstFill = mainTools().empty();
    const int count = std::min(MemoryApi::memoryPageCount(), freeSlots());
    Tools tools;
    for (int page = 0; page < count; ++page) {
        tools.push_back(
            Tool::sending(StripCode::firstMemoryPage + page, MemoryApi::memoryPageName(page), memoryPageIcon(page)));
    }
    setMainTools(std::move(tools));
    // Set from the playback state each time, so after a touch the mark shows the page in use
    // there, not simply the slot touched. A page beyond the free slots leaves no tool marked.
    markTool(isRecordMode_ ? playbackState().selectedMemoryPage() : playbackState().memoryPageIndex());
    const Tool* const marked = activeTool();
    if (marked != nullptr) logChoice({tr("Memory Page Select"), title(), marked->label});
    // Without pages the row stays empty, so the next refresh is still a first fill.
    if (!isFirstFill || count == 0) return;
    logChoice({tr("Memory Page Select"), title()});
    // The page of last time stays: the faders play it already.
    selectTool(marked == nullptr ? QVariant() : marked->id);
}

PlaylistToolStrip::PlaylistToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : ToolStrip(rect, parent, id) {
    setTitle(tr("Select Playlist"));
    setIcon(":/images/icons/go.png");
    // Trailing tools fill the strip from the right: this one takes the last slot, Edit in Blind
    // the one to its left.
    addTool(Tool::sending(StripCode::morePlaylists, tr("Select") + '\n' + tr("Playlist"), moreIcon), true);
    addTool(Tool::sending(StripCode::editInBlind, tr("Edit in Blind"), ":/images/icons/blind.png"), true);
    addTool(Tool::sending(StripCode::transport, tr("Transport"), ":/images/icons/transport.png"));
    addTool(Tool::sending(StripCode::options, tr("Options"), ":/images/icons/wrench.png"));
    addTool(Tool::sending(StripCode::timecode, tr("Timecode"), ":/images/icons/smpte_tools.png"));
    addTool(Tool::sending(StripCode::rate, tr("Rate"), ":/images/icons/play_time_events.png"));
    addTool(Tool::sending(StripCode::chase, tr("Chase"), ":/images/icons/chase_forward.png"));
    // Transport starts as the active view, but silently: listeners get no toolActivated from here.
    markTool(0);
}

void PlaylistToolStrip::setPlaybackSide(int side) {
    side_ = side;
    refresh();
}

// Runs at each tick too, so it changes states in place and builds no new row. Timecode excludes
// Rate and Chase. A tool that gets disabled ignores touches but keeps its active mark.
void PlaylistToolStrip::refresh() {
    const PlaylistStatus playlist = PlaylistApi::playlistStatus(playbackState().playlistIndex(side_ == 1));
    setTitle(playlist.name);
    const bool isChase = (playlist.chaseFlags & ChaseFlag::chase) != 0;
    setToolEnabled(StripCode::editInBlind, !playlist.locked && playlist.entryCount > 0);
    setToolEnabled(StripCode::timecode, !isChase);
    setToolEnabled(StripCode::rate, isChase);
    setToolEnabled(StripCode::chase, isChase);
    if (!isChase) return setIcon(":/images/icons/go.png");
    // A chase with none of these flags passes through the loop without a call, so the icon stays
    // what it was.
    for (const auto& [direction, icon] : directionIcons) {
        if ((playlist.chaseFlags & direction) != 0) return setIcon(icon);
    }
}

MixedModePlayToolStrip::MixedModePlayToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : ToolStrip(rect, parent, id) {
    // Momentary, so a touch sends its code even when the same tool was the last one used.
    setSelectionMode(SelectionMode::Momentary);
    setTitle(tr("Mixed Mode"));
    addTool(Tool::sending(StripCode::leftPlaylist, tr("L Playlist"), ":/images/icons/play_cues.png"));
    addTool(Tool::sending(StripCode::rightPlaylist, tr("R Playlist"), ":/images/icons/play_cues.png"));
    addTool(Tool::sending(StripCode::moreMemoryPages, editionFlag ? tr("Button\nPage") : tr("Memory\nPage"),
                          editionFlag ? ":/images/icons/play_buttons.png" : ":/images/icons/play_scenes.png"));
}

// The tools are fixed, so there is nothing to bring up to date. A touch logs here at the press and
// again at the release.
void MixedModePlayToolStrip::refresh() { logChoice({tr("Mixed Mode"), title()}); }

LibraryPageSelectToolStrip::LibraryPageSelectToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : ToolStrip(rect, parent, id) {
    setTitle(tr("Select Library Page"));
    addTool(Tool::sending(StripCode::colorLibrary, tr("Color"), ":/images/icons/library_color.png"));
    addTool(Tool::sending(StripCode::positionLibrary, tr("Position"), ":/images/icons/library_position.png"));
    addTool(Tool::sending(StripCode::shapeLibrary, tr("Shape"), ":/images/icons/library_shape.png"));
    markTool(0);
}

void LibraryPageSelectToolStrip::refresh() { logChoice({tr("Library Page Select"), title()}); }
