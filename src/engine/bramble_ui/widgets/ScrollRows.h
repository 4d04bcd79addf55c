#pragma once

#include <QElapsedTimer>
#include <QTimer>
#include <QVariantAnimation>
#include <vector>

#include "bramble_ui/widgets/GraphicsItemRect.h"
#include "bramble_ui/widgets/Transition.h"

class GraphicsButton;
class ScrollRows;

/// A row of a list or playlist; its id is its index. A touch counts when the finger leaves it, since until then it may
/// become a swipe, which only scrolls the list. Quick touches count up to a double and a triple click. In edit mode the
/// badge at its left uncovers a "Delete" button and the grip at its right moves it. The list owns it.
class ScrollRow : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    int index() const { return id().toInt(); }
    bool isEditMode() const { return edit_.isOn(); }
    /// Also covers the "Delete" button.
    void setEditMode(bool on);
    bool isDeleteShown() const { return delete_.isOn(); }
    void hideDelete() { delete_.glideTo(false, 0); }
    void touchEnded() override;

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  protected:
    explicit ScrollRow(ScrollRows& list);

    /// `area` is what the edit handles leave free.
    virtual void paintContents(QPainter* painter, QRectF area) const = 0;
    /// What the row carries when it is dragged out of its list; empty if it may not leave.
    virtual QString dragOutText() const { return {}; }
    /// The finger has left the row where it came down.
    virtual void touched(QPointF place);

    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override { mousePressEvent(event); }
    void mouseMoveEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent* event) override;
    void wheelEvent(QGraphicsSceneWheelEvent* event) override;

  private:
    enum class Gesture { None, Touch, Swipe, Move };

    ScrollRows& list_;
    Transition edit_{this}, delete_{this};
    QElapsedTimer sinceLastClick_;
    int clickCount_ = 0;
    Gesture gesture_ = Gesture::None;
    QPointF finger_;  ///< in the list's coordinates, which stand still while the rows scroll
};

/// What the list and the playlist share: rows of one height that scroll by swipe, wheel and a strip of page buttons,
/// a lock that keeps one row in view, and an edit mode for moving and deleting. It owns no data and never reorders
/// its rows: it reports indexes, and its panel changes the data and fills the rows again.
class ScrollRows : public GraphicsItemRect {
    Q_OBJECT

  public:
    int itemCount() const { return count_; }
    /// Rows are made as they are needed, and hidden, not deleted, when there are fewer.
    void setItemCount(int count);
    int rowHeight() const { return pitch_; }
    /// From one row's top to the next; 50 at first.
    void setRowHeight(int pitch);
    bool isEditMode() const { return editMode_; }
    void setEditMode(bool on);

    /// How far the rows have moved up.
    qreal scrollOffset() const { return offset_; }
    /// At once, towards the end for a positive distance, and no further than until the last row is in the middle.
    void scrollBy(qreal distance);
    void scrollToTop() { scrollTo(0); }
    void scrollToBottom();
    bool canScrollDown() const;
    bool isScrollLocked() const;
    /// With the lock on, the list glides to it if it is another than before, or wanted anew; after an edit, if one goes
    /// on.
    void setLockedRow(int row, bool isWantedAnew = false);
    void scrollToLockedRow();
    /// In edit mode: glides there if the row is out of view. After the edit a list with the lock on glides back.
    void showEditedRow(int row);
    /// Dims the page buttons that have nowhere to go; with Shift they jump to the ends, and show it.
    void updatePageButtons();

  signals:
    void itemSelected(int row);
    void itemDoubleClicked(int row);
    void itemTripleClicked(int row);
    /// Every row whose "Delete" button showed, in order.
    void itemsDeleted(QList<int> rows);
    void itemMoved(int from, int to);
    void itemDropReceived(int row, const QMimeData* data);
    /// A touch below the last row; a drop there is dropReceived.
    void playlistClicked();

  protected:
    ScrollRows(const QRectF& rect, QGraphicsItem* parent, bool showButtons, bool scrollLocked);

    virtual std::unique_ptr<ScrollRow> makeRow() = 0;
    /// A row was touched; itemSelected follows.
    virtual void rowClicked(int row) = 0;
    /// A moved row was let go here; itemMoved came before.
    virtual void rowLanded(int row) = 0;
    virtual bool jumpsToEnds() const { return false; }
    /// Null for a row that is not shown.
    ScrollRow* rowAt(int row) const { return row >= 0 && row < count_ ? rows_[row] : nullptr; }
    /// The red line above `row`; none for a negative one.
    void showInsertMarker(int row);

    void resized() override;
    void wheelEvent(QGraphicsSceneWheelEvent* event) override;

  private:
    friend class ScrollRow;

    void addRow();
    void placeRows();
    void scrollTo(qreal offset);
    void glideTo(qreal offset);
    void glideToRow(int row);
    void setOffset(qreal offset);
    void page();
    void deleteMarkedRows();
    void floatRow(ScrollRow& row, qreal fingerY);
    void dropRow(bool accepted);
    void followFinger();
    int landingRow() const;

    GraphicsItemRect* sliding_;
    GraphicsItemRect* insertMarker_;
    GraphicsButton *pageUp_, *pageDown_, *lock_;
    std::vector<ScrollRow*> rows_;
    QVariantAnimation glide_;
    QTimer pageTimer_, edgeTimer_;
    ScrollRow* floating_ = nullptr;  ///< the row that is being moved
    qreal fingerY_ = 0, grip_ = 0;   ///< where it is held: in the list, and in the row
    qreal offset_ = 0;
    int pageDirection_ = 0;
    int count_ = 0;
    int pitch_ = 50;
    int lockedRow_ = 0;
    bool hasMoved_ = false;  ///< away from the locked row, during an edit
    bool showButtons_;
    bool editMode_ = false;
};
