#pragma once

#include <span>

#include "bramble_ui/facade/DisplayValues.h"
#include "bramble_ui/widgets/ScrollRows.h"

class GraphicsItemPlaylist;

/// One cue of a playlist: run mark, number, name, marks for effects and actions, and times, in its run state's look.
class GraphicsItemPlaylistItem : public ScrollRow {
    Q_OBJECT

  public:
    explicit GraphicsItemPlaylistItem(GraphicsItemPlaylist& playlist);

    const PlaylistRowData& entry() const { return entry_; }
    void setEntry(const PlaylistRowData& entry);
    QString label() const { return entry_.name; }
    bool isSelected() const { return selected_; }
    void setSelected(bool selected);
    /// "PlaylistItem:name:playlist:row".
    QString dragText() const;

  protected:
    void paintContents(QPainter* painter, QRectF area) const override;
    QString dragOutText() const override;
    void touched(QPointF place) override;

  private:
    void applyLook();
    bool showsAddArrows() const;
    QRectF addArrowRect(bool after) const;
    void paintAddArrows(QPainter* painter) const;
    QString timingText() const;

    GraphicsItemPlaylist& playlist_;
    PlaylistRowData entry_;
    bool selected_ = false;
};

/// The cues of one playlist. It follows the current cue while its scroll lock is on, as it is at first. Several rows
/// can be selected with Shift, and a selected row can ask for a new cue before or after it.
class GraphicsItemPlaylist : public ScrollRows {
    Q_OBJECT

  public:
    GraphicsItemPlaylist(const QRectF& rect, QGraphicsItem* parent, bool showButtons);

    /// The console display tells all playlists of the Shift keys.
    static void setShiftHeld(bool held) { shiftHeld_ = held; }

    /// Another playlist is shown from its top, until its current cue says otherwise.
    void setPlaylistObject(int playlist);
    /// Only rows that differ repaint.
    void showPlaylist(int playlist, std::span<const PlaylistRowData> entries);
    /// Null outside the rows.
    GraphicsItemPlaylistItem* itemAt(int row) const { return static_cast<GraphicsItemPlaylistItem*>(rowAt(row)); }

    /// Without Shift this row alone, and it is the anchor. With Shift: from the anchor to it while one row is
    /// selected; while several are, this one is added or taken away.
    void selectItem(int row);
    void clearSelection();
    int selectedCount() const { return int(selectedRows().size()); }
    QList<int> selectedRows() const;
    /// The first selected row from `row` on, that one included; -1 if there is none.
    int nextSelected(int row) const;

    /// Rows can be dragged sideways out of the list.
    void setRowDragEnabled(bool enabled) { rowDragEnabled_ = enabled; }
    /// The selected row shows buttons for a new cue before and after it.
    void setAddCueArrowsVisible(bool visible);

  public slots:
    // Each marks the place in the list and emits its signal.
    void playlistItemAddBefore(const QVariant& row);
    void playlistItemAddAfter(const QVariant& row);
    void playlistItemAddNone();

  signals:
    void itemAddBefore(int row);
    void itemAddAfter(int row);
    void itemAddNone();

  protected:
    std::unique_ptr<ScrollRow> makeRow() override { return std::make_unique<GraphicsItemPlaylistItem>(*this); }
    void rowClicked(int row) override;
    void rowLanded(int row) override { selectItem(row); }
    bool jumpsToEnds() const override { return shiftHeld_; }

  private:
    friend class GraphicsItemPlaylistItem;

    void markInsertion(int aboveRow);

    static inline bool shiftHeld_ = false;

    int playlist_ = 0;
    int anchor_ = -1;
    int insertAbove_ = -1;  ///< the row above which the new cue would go; -1: none is asked for
    bool rowDragEnabled_ = false;
    bool addArrowsVisible_ = false;
};
