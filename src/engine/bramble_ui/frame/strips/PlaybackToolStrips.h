#pragma once

#include "bramble_ui/frame/strips/StripCode.h"
#include "bramble_ui/frame/strips/ToolStrip.h"

// The strips of the Record and Play tabs. Each of their tools sends a StripCode to the shown panel.

/// A tool for each of the first playlists. Its first refresh chooses the first of them.
class PlaylistSelectToolStrip : public ToolStrip {
    Q_OBJECT

  public:
    PlaylistSelectToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id);

    /// Then it marks the playlist to record into.
    void setRecordMode(bool isOn) { isRecordMode_ = isOn; }
    void refresh() override;
    /// Playlists are named, added and deleted on the panel above.
    void timerInterrupt() override;

  private:
    void showPlaylists();

    bool isRecordMode_ = false;
};

/// A tool for each of the first memory pages, the one that plays marked. Its first refresh chooses the first of them.
class MemoryPageSelectToolStrip : public ToolStrip {
    Q_OBJECT

  public:
    MemoryPageSelectToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id);

    /// Then it marks the page to record into.
    void setRecordMode(bool isOn) { isRecordMode_ = isOn; }
    void refresh() override;

  private:
    bool isRecordMode_ = false;
};

/// The views of one playback, under the name of its playlist; a chase has other ones than a list of cues.
class PlaylistToolStrip : public ToolStrip {
    Q_OBJECT

  public:
    PlaylistToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id);

    /// Side 0 is the left one.
    void setPlaybackSide(int side);
    void refresh() override;
    /// The playlist is chosen, and made a chase, on the panel above.
    void timerInterrupt() override { refresh(); }

  private:
    int side_ = 0;
};

/// Chooses the playlists of the two playbacks, and the memory page.
class MixedModePlayToolStrip : public ToolStrip {
    Q_OBJECT

  public:
    MixedModePlayToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id);

    void refresh() override;
};

/// Chooses among the libraries to record into.
class LibraryPageSelectToolStrip : public ToolStrip {
    Q_OBJECT

  public:
    LibraryPageSelectToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id);

    void refresh() override;
};
