#pragma once

#include <QFont>
#include <QGraphicsItem>

/// Puts `item` at (x + dx, y + dy) in its parent. A number between -1 and 1 is a fraction of the parent's inner
/// rectangle (of the scene, for an item without a parent), any other is in pixels. `alignment` says which point of the
/// item lies there: its top left unless told otherwise.
void PlaceItemAnchored(QGraphicsItem* item, qreal x, qreal y, qreal dx, qreal dy, Qt::Alignment alignment);

/// An item that keeps its place in its parent, by the rule of PlaceItemAnchored, when the parent or the item itself
/// changes its size. Until it is given an anchor it stays wherever it was put.
class Anchored {
  public:
    virtual ~Anchored() = default;

    void setAnchor(QPointF point, Qt::Alignment alignment, QPointF offset = {});
    /// The middle of the item in the middle of its parent.
    void centreInParent() { setAnchor({0.5, 0.5}, Qt::AlignCenter); }
    virtual void place();

  protected:
    explicit Anchored(QGraphicsItem* item) : item_(item) {}

  private:
    QGraphicsItem* item_;
    QPointF point_, offset_;
    Qt::Alignment alignment_;
    bool anchored_ = false;
};

/// One line of text, white at first, cut to its parent's width. It takes no touches.
class GraphicsItemText : public QGraphicsSimpleTextItem, public Anchored {
  public:
    GraphicsItemText(QGraphicsItem* parent, const QFont& font, const QString& text = {});

    /// The whole text, also when only its beginning is shown.
    QString text() const { return text_; }
    void setText(const QString& text);
    void setFont(const QFont& font);
    void place() override;

  private:
    QString text_;
};
