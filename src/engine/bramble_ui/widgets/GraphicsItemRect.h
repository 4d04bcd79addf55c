#pragma once

#include "bramble_ui/widgets/Anchored.h"
#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

/// A flat rectangle that can be anchored in its parent. Its fill covers all of it: its margins only keep anchored
/// children away from the edges.
class GraphicsItemRect : public GraphicsItemRoundedRect, public Anchored {
    Q_OBJECT

  public:
    explicit GraphicsItemRect(const QRectF& rect, QGraphicsItem* parent = nullptr, const QVariant& id = {});

    QColor color() const { return brush().color(); }
    void setColor(const QColor& color) { setBrush(color); }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;
};

/// The close mark of an overlay or pop-up, a ring with a cross in its colour; a touch emits buttonPress.
class GraphicsItemDismissButton : public GraphicsItemRect {
    Q_OBJECT

  public:
    GraphicsItemDismissButton(const QRectF& rect, const QVariant& id, QGraphicsItem* parent);

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;
};
