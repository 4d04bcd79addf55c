#pragma once

#include "bramble_ui/frame/BasePanel.h"

class GraphicsButton;
class GraphicsItemPlaylist;

/// Shows the playlist of the left or the right playback, and runs it: that side's Go and Back keys and fader end here,
/// and so do touches on its cues, drops, moves and deletions. It keeps no playlist of its own: every operation is for
/// the one that is on its side at that moment.
class PanelPlayback_Playlist : public BasePanel {
    Q_OBJECT

  public:
    /// Side 0 is the left one.
    PanelPlayback_Playlist(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem, int side,
                           bool withSoftkeys);

    // Both before build.
    void setEncoderLights(bool on) { encoderLights_ = on; }
    /// The playlist's name above narrow rows, and no page buttons: for a screen that is only looked at.
    void setShowTitle(bool on) { showTitle_ = on; }

    void build() override;
    /// Each press of Edit shows or hides the rows' handles.
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void sliderValue(QVariant fader, int value) override;
    void timerInterrupt() override;

    int playlist() const;
    GraphicsItemPlaylist* list() const { return list_; }
    void refreshList();
    /// Unless Shift is held, which keeps the selection that there is.
    void selectEntry(int entry);
    // These two only tell the log of the side's playlist.
    void setCurrentPlaylist(int playlist);
    void pageSelectionChanged(int playlist);

  signals:
    void selectedItemChanged(int playlist, int entry);

  private:
    void go();
    void haltBack();
    void release();

    void chooseEntry(int entry);
    void itemDoubleClicked(int entry);
    void itemTripleClicked(int entry);
    void itemsDeleted(const QList<int>& entries);
    void itemMoved(int from, int to);
    void listDropReceived(const QMimeData* data);
    void listItemDropReceived(int entry, const QMimeData* data);
    void lightScrollEncoder() const;
    QString sideName() const;

    const int side_;
    const bool withSoftkeys_;
    bool encoderLights_ = true;
    bool showTitle_ = false;
    GraphicsItemPlaylist* list_ = nullptr;
    GraphicsButton* titleButton_ = nullptr;
};
