#pragma once

#include "bramble_ui/widgets/ScrollRows.h"

/// A row of three texts: a title, a description under it, and a status at the right.
class GraphicsItemListItem : public ScrollRow {
    Q_OBJECT

  public:
    struct Contents {
        QString title{}, description{}, status{};
        quint32 handle = 0;   ///< of what the row stands for; 0: nothing
        bool marked = false;  ///< shows the running mark
        QColor fill{}, outline{};
        bool operator==(const Contents&) const = default;
    };

    explicit GraphicsItemListItem(ScrollRows& list) : ScrollRow(list) { applyLook(); }

    const Contents& contents() const { return contents_; }
    void setContents(const Contents& contents);
    bool isCurrent() const { return current_; }
    void setCurrent(bool current);

  protected:
    void paintContents(QPainter* painter, QRectF area) const override;

  private:
    void applyLook();

    Contents contents_;
    bool current_ = false;
};

/// A scrolling list of text rows, of which one is current. Its panel says how many there are and fills each.
class GraphicsItemList : public ScrollRows {
    Q_OBJECT

  public:
    GraphicsItemList(const QRectF& rect, QGraphicsItem* parent);

    /// Null outside the rows.
    GraphicsItemListItem* itemAt(int row) const { return static_cast<GraphicsItemListItem*>(rowAt(row)); }
    /// Without colours the row is grey.
    void setItem(int row, const QString& title, const QString& description = {}, const QString& status = {},
                 quint32 handle = 0, bool marked = false, const QColor& fill = {}, const QColor& outline = {});
    /// One outside the rows leaves none current.
    void setCurrentItem(int row);

  protected:
    std::unique_ptr<ScrollRow> makeRow() override { return std::make_unique<GraphicsItemListItem>(*this); }
    void rowClicked(int row) override { setCurrentItem(row); }
    void rowLanded(int row) override { setCurrentItem(row); }
};
