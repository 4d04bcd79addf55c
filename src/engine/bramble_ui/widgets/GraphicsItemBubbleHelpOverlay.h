#pragma once

#include <QPixmap>
#include <QPropertyAnimation>

#include "bramble_ui/widgets/GraphicsItemRect.h"

/// A clear layer over a panel that shows help pictures, each stretched over all of it. Touches and the wheel pass
/// through it, so the operator can try what the picture says; a GraphicsItemDismissButton above it closes it.
class GraphicsItemBubbleHelpOverlay : public GraphicsItemRect {
    Q_OBJECT

  public:
    GraphicsItemBubbleHelpOverlay(const QRectF& rect, const QVariant& id, QGraphicsItem* parent);

    /// A picture that can't be loaded draws nothing.
    void addImage(const QString& path);
    void clearImages();
    void fadeIn() { fadeTo(1); }
    void fadeOut() { fadeTo(0); }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  protected:
    void wheelEvent(QGraphicsSceneWheelEvent* event) override;

  private:
    void fadeTo(qreal opacity);

    QList<QPixmap> images_;
    QPropertyAnimation fade_{this, "opacity"};
};
