#pragma once

#include <QBrush>
#include <QGraphicsObject>
#include <QMarginsF>
#include <QMimeData>
#include <QPen>
#include <QVariant>

/// Equal ids: numbers are compared as numbers and texts as texts, never one with the other.
bool sameId(const QVariant& a, const QVariant& b);

/// The rounded rectangle from which every region, button and widget of the touch screen derives. It draws a face and
/// its gloss, and turns touches, the wheel and drops into signals that carry its id; what touches it goes no further.
/// Its own rectangle always begins at (0, 0): where it lies is its position. The parent item owns it. Setters repaint
/// only on a change and never emit. GUI thread only, as is the whole kit.
class GraphicsItemRoundedRect : public QGraphicsObject {
    Q_OBJECT

  public:
    /// Without fill and outline at first; the gloss shows once there is a fill.
    explicit GraphicsItemRoundedRect(const QRectF& rect, QGraphicsItem* parent = nullptr);

    QVariant id() const { return id_; }
    void setId(const QVariant& id) { id_ = id; }

    QRectF rect() const { return {{}, size_}; }
    /// The rectangle in the parent's coordinates.
    QRectF geometry() const { return {pos(), size_}; }
    qreal width() const { return size_.width(); }
    qreal height() const { return size_.height(); }
    /// Moves the item to the rectangle's corner and gives it its size.
    void setRect(const QRectF& rect);
    void setSize(const QSizeF& size) { setRect(QRectF(pos(), size)); }

    QBrush brush() const { return brush_; }
    void setBrush(const QBrush& brush) { change(brush_, brush); }
    QPen pen() const { return pen_; }
    void setPen(const QPen& pen) { change(pen_, pen); }
    qreal radius() const { return radius_; }
    void setRadius(qreal radius) { change(radius_, radius); }
    void setGlossVisible(bool visible) { change(glossVisible_, visible); }

    /// Room left free around the face; it still takes touches.
    void setMargins(const QMarginsF& margins);
    QRectF innerRect() const { return rect().marginsRemoved(margins_); }
    /// Runs by itself whenever the size or the margins change.
    void placeAnchoredChildren();

    QRectF boundingRect() const override { return rect(); }
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    void buttonPress(QVariant id);
    /// Follows the second press of a quick pair.
    void doubleClick(QVariant id);
    void tripleClick(QVariant id);
    void dropReceived(const QMimeData* data);
    void mouseWheel(QVariant id, int ticks);

  protected:
    static constexpr int wheelNotch = 120;

    /// Stores and repaints if the value is another; says whether it was.
    template <class T>
    bool change(T& member, const T& value) {
        if (member == value) return false;
        member = value;
        update();
        return true;
    }
    bool change(QPixmap& member, const QPixmap& picture);
    /// Adds a wheel's turn to `remainder` and takes the whole ticks out of it.
    static int takeWheelTicks(int& remainder, const QGraphicsSceneWheelEvent* event, int deltaPerTick = wheelNotch);

    /// Whether the finger lifts where it came down. One that has moved on was a swipe.
    static bool isTap(const QGraphicsSceneMouseEvent* release);

    /// Carries a picture of the item and `text` under the finger until it is dropped, and returns then.
    void startDrag(const QGraphicsSceneMouseEvent* event, const QString& text);

    /// Called after the size has changed, for items that lay out children.
    virtual void resized() {}
    /// The face and its gloss.
    void paintFace(QPainter* painter) const;

    void mousePressEvent(QGraphicsSceneMouseEvent* event) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override;
    void wheelEvent(QGraphicsSceneWheelEvent* event) override;
    void dropEvent(QGraphicsSceneDragDropEvent* event) override;
    /// The finger has lifted, or the item has lost it by being hidden or disabled: stop whatever a touch keeps going.
    virtual void touchEnded() {}
    bool sceneEvent(QEvent* event) override;

  private:
    QVariant id_;
    QSizeF size_;
    QBrush brush_;
    QPen pen_{Qt::NoPen};
    QMarginsF margins_;
    qreal radius_ = 0;
    int wheelRemainder_ = 0;
    bool glossVisible_ = true;
};
