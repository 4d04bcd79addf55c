/*
 * Pairs the two playlists and hands them the input, which each sorts by its own side. A selection
 * on one side clears the other and is passed on with its side number, 0 for left and 1 for right.
 * Nothing is emitted by clearSelection itself, which the owner calls when something outside the
 * playlists is selected.
 */
#include "bramble_ui/panels/playback/PanelPlayback_LowerView.h"

#include "bramble_ui/panels/playback/PanelPlayback_Playlist.h"
#include "bramble_ui/widgets/GraphicsItemPlaylist.h"
#include "core/ConsoleControls.h"

PanelPlayback_LowerView::PanelPlayback_LowerView(BasePanel* screen, const QRectF& rect, QGraphicsItem* parentItem)
    : BaseSplitPanel(screen, rect, 2, parentItem, false) {}

void PanelPlayback_LowerView::build() {
    BaseSplitPanel::build();
    for (const int side : {0, 1}) {
        auto* const panel = sides_[side] =
            new PanelPlayback_Playlist(rootPanel(), part(side)->rect(), part(side), side, true);
        panel->build();
        panel->list()->setRowDragEnabled(true);
        connect(panel, &PanelPlayback_Playlist::selectedItemChanged, this, [this, side](int playlist, int entry) {
            // The other side is looked up when the signal arrives, since on the first pass
            // sides_[1] is still null.
            sides_[1 - side]->list()->clearSelection();
            emit selectedItemChanged(side, playlist, entry);
        });
    }
}

void PanelPlayback_LowerView::activate(QVariant context) {
    BaseSplitPanel::activate(context);
    for (PanelPlayback_Playlist* panel : sides_) {
        panel->setCurrentPlaylist(panel->playlist());
        // This reads the rows anew; setCurrentPlaylist only writes the log.
        panel->refreshList();
    }
}

void PanelPlayback_LowerView::buttonDown(QVariant value) {
    // A playlist does not check its side for Edit, so both would switch their edit mode at once.
    if (value.toInt() == ConsoleKey::edit) return;
    for (PanelPlayback_Playlist* panel : sides_) panel->buttonDown(value);
}

void PanelPlayback_LowerView::encoderTick(QVariant encoder, int ticks) {
    // The encoder belongs to no side: both lists scroll together.
    for (PanelPlayback_Playlist* panel : sides_) panel->encoderTick(encoder, ticks);
}

void PanelPlayback_LowerView::sliderValue(QVariant fader, int value) {
    for (PanelPlayback_Playlist* panel : sides_) panel->sliderValue(fader, value);
}

void PanelPlayback_LowerView::timerInterrupt() {
    for (PanelPlayback_Playlist* panel : sides_) panel->timerInterrupt();
}

void PanelPlayback_LowerView::clearSelection() {
    for (PanelPlayback_Playlist* panel : sides_) panel->list()->clearSelection();
}
