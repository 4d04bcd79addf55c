/*
 * Paints two flat items: a plain face over the whole rectangle, and a close mark built on it. Both
 * replace the base class's painting, so neither draws a gloss, while touches still go through the
 * base class to its signals.
 */
#include "bramble_ui/widgets/GraphicsItemRect.h"

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

GraphicsItemRect::GraphicsItemRect(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : GraphicsItemRoundedRect(rect, parent), Anchored(this) {
    setId(id);
    setGlossVisible(false);
}

void GraphicsItemRect::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    ui::drawFace(painter, rect(), brush(), pen(), radius());
}

GraphicsItemDismissButton::GraphicsItemDismissButton(const QRectF& rect, const QVariant& id, QGraphicsItem* parent)
    : GraphicsItemRect(rect, parent, id) {
    setColor(theme().valueColor);
}

// The brush set through setColor is used only as the colour of the lines. The ring comes first,
// since its fill would cover the cross; everything scales with the shorter side.
void GraphicsItemDismissButton::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    const qreal side = std::min(width(), height());
    const QRectF cross = ui::squareAt(rect().center(), side * 0.3);
    const ui::PainterScope scope(painter);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(QPen(color(), side / 14, Qt::SolidLine, Qt::RoundCap));
    painter->setBrush(theme().backgroundColor);
    painter->drawEllipse(ui::squareAt(rect().center(), side * 0.8));
    painter->drawLine(cross.topLeft(), cross.bottomRight());
    painter->drawLine(cross.topRight(), cross.bottomLeft());
}
