/*
 * Shows the playlist of one side, runs it from that side's keys and fader, and edits its cues by
 * row. The panel stores no playlist index: playlist() asks playbackState() each time, so a new
 * choice there takes effect at the next call. Changes to the rows go to CueApi first, then
 * refreshList reads them back, and then chooseEntry selects a row and tells the owner. That order
 * matters, since the row to be selected may not be in the list before the refresh. Each tick
 * refreshes too, which brings in changes made elsewhere.
 */
#include "bramble_ui/panels/playback/PanelPlayback_Playlist.h"

#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/softkeys/SoftkeyList.h"
#include "bramble_ui/panels/common/DragItem.h"
#include "bramble_ui/panels/common/MemoryFaderBank.h"
#include "bramble_ui/panels/common/PanelCommon_Softkeys.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

namespace {
constexpr int titleHeight = 30;
constexpr int narrowRowHeight = 30;
constexpr int softkeyHeight = 60;
constexpr int softkeyCount = 4;
constexpr int scrollEncoder = 0;
constexpr int pixelsPerTick = 20;

void logCues(const QString& text) { engineLog.Write(text, LogCode::PlayCues); }

// Entries count from 0 and the log from 1: entry 0 is described as "Cue 1" and its name.
QString describeCue(int playlist, int entry) {
    return QString("Cue %1, ").arg(entry + 1) + CueApi::playlistEntryName(playlist, entry);
}
}  // namespace

PanelPlayback_Playlist::PanelPlayback_Playlist(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem,
                                               int side, bool withSoftkeys)
    : BasePanel(rootPanel, rect, parentItem), side_(side), withSoftkeys_(withSoftkeys) {}

void PanelPlayback_Playlist::build() {
    setHeaderHeight(showTitle_ ? titleHeight : 0);
    QRectF listArea = mainRegion()->rect();
    if (withSoftkeys_) {
        // The strip takes the bottom of the area: 400 high leaves 340 for the list, and the strip
        // is placed at the list's new lower edge.
        listArea.setHeight(listArea.height() - softkeyHeight);
        auto* const strip =
            new PanelCommon_Softkeys(1, softkeyCount, rootPanel(), QRectF(0, 0, listArea.width(), softkeyHeight),
                                     new PlaylistSoftkeys(side_, this), mainRegion());
        strip->build();
        strip->setPos(listArea.bottomLeft());
    }
    list_ = new GraphicsItemPlaylist(listArea, mainRegion(), !showTitle_);
    if (showTitle_) {
        list_->setRowHeight(narrowRowHeight);
        // The text stands until the first refreshList puts the playlist's name there. Without a
        // title titleButton_ stays null, which refreshList checks.
        titleButton_ = new GraphicsButton(headerRegion()->rect(), headerRegion(), tr("INFO"));
        titleButton_->setGlossVisible(false);
        titleButton_->setMode(GraphicsButton::Mode::Passive);
    }

    using Self = PanelPlayback_Playlist;
    connect(list_, &ScrollRows::itemSelected, this, &Self::chooseEntry);
    connect(list_, &ScrollRows::itemDoubleClicked, this, &Self::itemDoubleClicked);
    connect(list_, &ScrollRows::itemTripleClicked, this, &Self::itemTripleClicked);
    connect(list_, &ScrollRows::itemsDeleted, this, &Self::itemsDeleted);
    connect(list_, &ScrollRows::itemMoved, this, &Self::itemMoved);
    connect(list_, &ScrollRows::dropReceived, this, &Self::listDropReceived);
    connect(list_, &ScrollRows::itemDropReceived, this, &Self::listItemDropReceived);
    // Logs the playlist at the start; the rows come with the first refreshList.
    setCurrentPlaylist(playlist());
}

int PanelPlayback_Playlist::playlist() const { return playbackState().playlistIndex(side_ != 0); }

QString PanelPlayback_Playlist::sideName() const { return side_ == 0 ? "Left Playback" : "Right Playback"; }

// Writes the log and changes no state. To switch the playlist, set it in playbackState() and call
// refreshList.
void PanelPlayback_Playlist::setCurrentPlaylist(int playlist) {
    pageSelectionChanged(playlist);
    logCues(sideName() + QString(" Set Current Playlist: %1").arg(playlist + 1));
}

void PanelPlayback_Playlist::pageSelectionChanged(int playlist) {
    logCues(sideName() + QString(" page selection changed to %1").arg(playlist + 1));
}

void PanelPlayback_Playlist::refreshList() {
    const QList<PlaylistRowData> rows = CueApi::playlistRows(playlist());
    // The span points into rows, which lives only until this method returns.
    list_->showPlaylist(playlist(), std::span(rows.constData(), static_cast<std::size_t>(rows.size())));
    if (titleButton_ != nullptr) titleButton_->setText(PlaylistApi::playlistName(playlist()));
}

void PanelPlayback_Playlist::timerInterrupt() {
    refreshList();
    // In edit mode encoderTick ignores the encoder, so its lights are left alone as well.
    if (encoderLights_ && !list_->isEditMode()) lightScrollEncoder();
}

/// Encoder D is left to the panel beside the list.
void PanelPlayback_Playlist::lightScrollEncoder() const {
    for (int encoder = 0; encoder < consoleEncoderCount - 1; ++encoder) {
        // Lit while there are rows further down; the other encoders handled here are dimmed.
        const bool scrolls = encoder == scrollEncoder && list_->canScrollDown();
        consoleDisplay->setKeyColor(ConsoleKey::encoderA + encoder, scrolls ? theme().ledBlue : theme().ledDim);
        consoleDisplay->setEncoderColor(encoder, scrolls ? theme().encoderColors[encoder] : Qt::black);
    }
}

// --- Keys, encoder and fader ---

void PanelPlayback_Playlist::buttonDown(QVariant value) {
    const ConsoleKeyCode key = value.toInt();
    const bool shift = consoleDisplay->shiftState();
    if (key == ConsoleKey::edit) {
        list_->setEditMode(!list_->isEditMode());
    } else if (key == ConsoleKey::leftGo + side_) {
        // Shift turns Go into an assert and, below, Back into a release.
        shift ? PlaylistApi::playlistAssert(playlist()) : go();
    } else if (key == ConsoleKey::leftBack + side_) {
        shift ? release() : haltBack();
    }
}

void PanelPlayback_Playlist::go() {
    PlaylistApi::playlistGo(playlist());
    logCues("Playlist " + PlaylistApi::playlistName(playlist()) + " go ");
}

// A playlist that is already released is moved one step back instead; in other run states the call
// is left to playlistPauseBack.
void PanelPlayback_Playlist::haltBack() {
    if (PlaylistApi::playlistRunState(playlist()) == RunState::released) {
        return PlaylistApi::playlistStep(playlist(), -1);
    }
    PlaylistApi::playlistPauseBack(playlist());
}

void PanelPlayback_Playlist::release() {
    PlaylistApi::playlistRelease(playlist());
    logCues(QString("Playlist %1 released ").arg(playlist()));
}

void PanelPlayback_Playlist::encoderTick(QVariant encoder, int ticks) {
    if (list_->isEditMode() || encoder.toInt() != scrollEncoder) return;
    // 3 ticks scroll by 60 pixels, and -2 by 40 the other way. With Shift, the direction alone
    // counts and the list jumps to an end.
    if (!consoleDisplay->shiftState()) return list_->scrollBy(ticks * pixelsPerTick);
    ticks < 0 ? list_->scrollToTop() : list_->scrollToBottom();
}

void PanelPlayback_Playlist::sliderValue(QVariant fader, int value) {
    if (fader.toInt() != ConsoleFader::leftPlayback + side_) return;
    PlaylistApi::setPlaylistMaster(playlist(), value, MemoryFaderBank::faderFadeSeconds);
}

// --- The rows ---

void PanelPlayback_Playlist::selectEntry(int entry) {
    if (!consoleDisplay->shiftState()) list_->selectItem(entry);
}

/// The row is selected first: whoever hears of it may ask the list for its selection.
void PanelPlayback_Playlist::chooseEntry(int entry) {
    selectEntry(entry);
    emit selectedItemChanged(playlist(), entry);
}

void PanelPlayback_Playlist::itemDoubleClicked(int entry) {
    PlaylistApi::setPlaylistNextEntry(playlist(), entry);
    logCues(describeCue(playlist(), entry) + " double clicked");
}

void PanelPlayback_Playlist::itemTripleClicked(int entry) {
    // Replaces a next entry that itemDoubleClicked may have set, so that it does not outlast the
    // jump.
    PlaylistApi::setPlaylistNextEntry(playlist(), -1);
    PlaylistApi::playlistGotoEntry(playlist(), entry, false);
    logCues(describeCue(playlist(), entry) + " triple clicked");
}

// The entries have to come in ascending order. For rows 2 and 4, row 4 goes first; were 2 removed
// first, the old row 4 would have moved to 3 and the wrong cue would go. The empty list is turned
// away early because std::ranges::min needs at least one element.
void PanelPlayback_Playlist::itemsDeleted(const QList<int>& entries) {
    if (entries.isEmpty()) return;
    // From the last one on, so that the others keep their places.
    for (auto entry = entries.crbegin(); entry != entries.crend(); ++entry) {
        CueApi::removePlaylistEntry(playlist(), *entry);
        logCues(QString("Cue %1 deleted ").arg(*entry));
    }
    refreshList();
    // The row before the first deleted one: 1 after deleting 2 and 4, and 0 rather than -1 after
    // deleting row 0.
    chooseEntry(std::max(std::ranges::min(entries) - 1, 0));
}

void PanelPlayback_Playlist::itemMoved(int from, int to) {
    CueApi::movePlaylistEntry(playlist(), from, to);
    logCues(QString("Cue %1 moved to: %2").arg(from).arg(to + 1));
    refreshList();
    chooseEntry(to);
}

// A drop on the list rather than on a row appends: with 5 cues the new one goes to index 5, which
// is the last row after the refresh. Data that holds no DragItem, or a cue that CueApi turns down,
// leaves list and selection untouched.
void PanelPlayback_Playlist::listDropReceived(const QMimeData* data) {
    const std::optional<DragItem> item = DragItem::read(data);
    if (!item) return;
    const int end = PlaylistApi::playlistEntryCount(playlist());
    if (!CueApi::addCueToPlaylist(playlist(), end, false, item->source, item->name)) return;
    refreshList();
    chooseEntry(list_->itemCount() - 1);
}

// The dropped item goes directly behind the row it fell on: a drop on row 2 becomes row 3.
void PanelPlayback_Playlist::listItemDropReceived(int entry, const QMimeData* data) {
    const std::optional<DragItem> item = DragItem::read(data);
    if (!item) return;
    const RecordSource& source = item->source;
    // List and item both have to match, so the same row number from another playlist still counts
    // as a different cue. A cue dropped on itself is ignored, as after a drag that went nowhere,
    // unless Shift is held; then it is added behind itself.
    const bool isItself = source.kind == RecordSource::cue && source.list == playlist() && source.item == entry;
    if (isItself && !consoleDisplay->shiftState()) return;
    if (!CueApi::addCueToPlaylist(playlist(), entry + 1, false, source, item->name)) return;
    refreshList();
    chooseEntry(entry + 1);
}
