/*
 * Shows the state of one playlist and sends it commands from three buttons or the left Go and Back
 * keys. Both ways end in buttonDown(), which acts on playlist_, and the display follows separately
 * when timerInterrupt() reads the status again. Nothing is cached between these reads except the
 * playlist number. build() has to come before setPlaylist() and timerInterrupt(), since they write
 * to the title and status buttons it creates.
 */
#include "bramble_ui/panels/utility/PanelUtility_SimplePlaylistControl.h"

#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/frame/KeyLights.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

PanelUtility_SimplePlaylistControl::PanelUtility_SimplePlaylistControl(BasePanel* rootPanel, const QRectF& rect,
                                                                       QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHeaderHeight(60);
}

void PanelUtility_SimplePlaylistControl::build() {
    const QSizeF third(mainWidth() / 3, mainHeight() / 3);
    const auto addCommand = [&](int place, const char* value, const QString& text, const char* icon) {
        // The commands fill the bottom third with a gap of one pixel: at a width of 300 they start
        // at 0, 101 and 202. The status takes the two thirds above.
        const QRectF cell(QPointF(place * (third.width() + 1), 2 * third.height()), third);
        auto* const button = new GraphicsButton(cell, mainRegion(), text, value);
        button->setPixmap(ui::icon(icon));
        connect(button, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
    };
    addCommand(0, "release", tr("Release"), ":/images/icons/release_big.png");
    addCommand(1, "go", tr("Go"), ":/images/icons/play_big.png");
    addCommand(2, "pause", tr("Pause"), ":/images/icons/pause_big.png");

    status_ = new GraphicsButton(QRectF(0, 0, mainWidth(), 2 * third.height()), mainRegion(), {}, {}, "Status");
    status_->setMode(GraphicsButton::Mode::Passive);
    status_->setGlossVisible(false);
    status_->setTextFont(theme().font22px);
    title_ = new GraphicsButton(headerRegion()->rect(), headerRegion());
    title_->setMode(GraphicsButton::Mode::Passive);
}

void PanelUtility_SimplePlaylistControl::setPlaylist(int playlist) {
    playlist_ = playlist;
    // Refreshes at once, so the previous playlist isn't shown until the next timer call.
    timerInterrupt();
}

void PanelUtility_SimplePlaylistControl::buttonDown(QVariant value) {
    // Shift turns Go into an assert and Pause into a release; the Release button does the same
    // with or without it.
    const bool isShifted = consoleDisplay->shiftState();
    if (value == "go" || value == ConsoleKey::leftGo) {
        isShifted ? PlaylistApi::playlistAssert(playlist_) : PlaylistApi::playlistGo(playlist_);
    } else if (value == "pause" || value == ConsoleKey::leftBack) {
        isShifted ? PlaylistApi::playlistRelease(playlist_) : PlaylistApi::playlistPauseBack(playlist_);
    } else if (value == "release") {
        PlaylistApi::playlistRelease(playlist_);
    }
}

void PanelUtility_SimplePlaylistControl::timerInterrupt() {
    const PlaylistStatus playlist = PlaylistApi::playlistStatus(playlist_);
    const int current = playlist.currentEntry;
    // Outside the list the name is replaced by dashes. For entry 0 of 5 the top corner shows
    // "---", the bottom right one names entry 1, and the count reads "Cue 1 of 5", as entries are
    // numbered from 0.
    const auto neighbour = [&](int entry) {
        return entry >= 0 && entry < playlist.entryCount ? CueApi::playlistEntryName(playlist_, entry) : "---";
    };
    // The colours follow the run state of the current entry, whereas the key lights below follow
    // that of the playlist as a whole.
    const int state = CueApi::playlistEntryRunState(playlist_, current);
    title_->setText(playlist.name);
    status_->setBrushUp(theme().playlistLook(state).middle);
    status_->setPenUp(theme().playlistPen(state));
    status_->setText(playlist.currentEntryName);
    status_->setTopRightText(neighbour(current - 1));
    status_->setBottomRightText(neighbour(current + 1));
    status_->setBottomLeftText(tr("Cue %1 of %2").arg(current + 1).arg(playlist.entryCount));
    lightGoAndBackKeys(false, playlist.runState);
}
