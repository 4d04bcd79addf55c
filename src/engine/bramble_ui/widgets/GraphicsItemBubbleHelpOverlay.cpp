/*
 * Draws its help pictures over one another in the order they were added and fades them by
 * animating the item's opacity. Fading out doesn't hide or remove the item.
 */
#include "bramble_ui/widgets/GraphicsItemBubbleHelpOverlay.h"

#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/Painting.h"

namespace {
constexpr int fadeMs = 250;
}  // namespace

GraphicsItemBubbleHelpOverlay::GraphicsItemBubbleHelpOverlay(const QRectF& rect, const QVariant& id,
                                                             QGraphicsItem* parent)
    : GraphicsItemRect(rect, parent, id) {
    setAcceptedMouseButtons(Qt::NoButton);
    setCacheMode(DeviceCoordinateCache);  // else all that moves beneath it would scale the pictures again
    fade_.setDuration(fadeMs);
}

void GraphicsItemBubbleHelpOverlay::addImage(const QString& path) {
    images_ << QPixmap(path);
    update();
}

void GraphicsItemBubbleHelpOverlay::clearImages() {
    images_.clear();
    update();
}

// Starts from the present opacity, so turning round halfway doesn't jump. The stop is needed
// because start() does nothing on a running animation.
void GraphicsItemBubbleHelpOverlay::fadeTo(qreal target) {
    fade_.stop();
    fade_.setStartValue(opacity());
    fade_.setEndValue(target);
    fade_.start();
}

void GraphicsItemBubbleHelpOverlay::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    const ui::PainterScope scope(painter);
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    for (const QPixmap& image : images_) painter->drawPixmap(rect(), image, image.rect());
}

// Refusing mouse buttons doesn't cover the wheel; ignoring the event lets it reach the item
// beneath.
void GraphicsItemBubbleHelpOverlay::wheelEvent(QGraphicsSceneWheelEvent* event) { event->ignore(); }
