/*
 * The shared behaviour of the kit's items: size and position, painting of the face, and the way
 * from scene events to signals. A change of size or margins places the anchored children again.
 * Presses, double clicks, wheel turns and drops are emitted from the event handlers, while the end
 * of a touch reaches derived classes through touchEnded, whichever way the mouse grab was lost.
 */
#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"

#include <QApplication>
#include <QDrag>
#include <QGraphicsSceneEvent>
#include <QWidget>

#include "bramble_ui/widgets/Anchored.h"
#include "bramble_ui/widgets/Painting.h"

// The numbers 5 and 5.0 match, but 5 and the text "5" don't, because only one of them is a string.
bool sameId(const QVariant& a, const QVariant& b) {
    return (a.typeId() == QMetaType::QString) == (b.typeId() == QMetaType::QString) && a == b;
}

GraphicsItemRoundedRect::GraphicsItemRoundedRect(const QRectF& rect, QGraphicsItem* parent)
    : QGraphicsObject(parent), size_(rect.size()) {
    setPos(rect.topLeft());
}

void GraphicsItemRoundedRect::setRect(const QRectF& rect) {
    setPos(rect.topLeft());
    if (size_ == rect.size()) return;
    // The scene must hear of the change while boundingRect still gives the old size. A mere move
    // has returned by now, since children move along with their parent.
    prepareGeometryChange();
    size_ = rect.size();
    placeAnchoredChildren();
    resized();
    update();
}

void GraphicsItemRoundedRect::setMargins(const QMarginsF& margins) {
    if (change(margins_, margins)) placeAnchoredChildren();
}

void GraphicsItemRoundedRect::placeAnchoredChildren() {
    for (QGraphicsItem* child : childItems()) {
        if (auto* anchored = dynamic_cast<Anchored*>(child)) anchored->place();
    }
}

// Pixmaps can't be compared with ==, so the cache key decides: a copy counts as the same picture,
// a separately made one with equal pixels as another.
bool GraphicsItemRoundedRect::change(QPixmap& member, const QPixmap& picture) {
    if (member.cacheKey() == picture.cacheKey()) return false;
    member = picture;
    update();
    return true;
}

int GraphicsItemRoundedRect::takeWheelTicks(int& remainder, const QGraphicsSceneWheelEvent* event, int deltaPerTick) {
    if (event->orientation() != Qt::Vertical) return 0;
    // At 120 a tick, three turns of 50 give 0, 0 and 1 tick and leave 30. Division cuts towards
    // zero, so backward turns keep a negative remainder.
    const int turned = remainder + event->delta();
    remainder = turned % deltaPerTick;
    return turned / deltaPerTick;
}

bool GraphicsItemRoundedRect::isTap(const QGraphicsSceneMouseEvent* release) {
    // Scene coordinates, so that an item which moves under a resting finger doesn't count as a
    // swipe.
    const QPointF way = release->scenePos() - release->buttonDownScenePos(Qt::LeftButton);
    return way.manhattanLength() <= QApplication::startDragDistance();
}

void GraphicsItemRoundedRect::startDrag(const QGraphicsSceneMouseEvent* event, const QString& text) {
    if (!event->widget()) return;
    const qreal ratio = event->widget()->devicePixelRatioF();
    QPixmap picture((size_ * ratio).toSize());
    picture.setDevicePixelRatio(ratio);
    picture.fill(Qt::transparent);
    {
        QPainter painter(&picture);
        painter.setOpacity(0.7);
        // Derived paint methods are called here without option and widget, so they must not rely
        // on either.
        paint(&painter, nullptr, nullptr);
    }
    auto data = std::make_unique<QMimeData>();
    data->setText(text);
    auto* drag = new QDrag(event->widget());
    drag->setMimeData(data.release());
    drag->setPixmap(picture);
    drag->setHotSpot(event->buttonDownPos(Qt::LeftButton).toPoint());
    // This also brings the UngrabMouse event, so touchEnded runs before the drag starts; exec
    // returns only after the drop.
    ungrabMouse();  // the drag swallows the release
    drag->exec(Qt::CopyAction);
}

void GraphicsItemRoundedRect::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    paintFace(painter);
}

void GraphicsItemRoundedRect::paintFace(QPainter* painter) const {
    ui::drawFace(painter, innerRect(), brush_, pen_, radius_);
    if (!glossVisible_ || brush_.style() == Qt::NoBrush) return;
    // The gloss stays inside the outline. A pen of width 0 still draws a line one pixel wide,
    // hence at least 1.
    ui::drawGloss(painter, ui::inset(innerRect(), pen_.style() == Qt::NoPen ? 0 : std::max(1.0, pen_.widthF())),
                  radius_);
}

// The base handler isn't called because it would ignore the press, and the item would then get no
// moves and no release.
void GraphicsItemRoundedRect::mousePressEvent(QGraphicsSceneMouseEvent*) { emit buttonPress(id_); }

void GraphicsItemRoundedRect::mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) {
    mousePressEvent(event);  // who taps quickly still means every tap
    emit doubleClick(id_);
}

void GraphicsItemRoundedRect::wheelEvent(QGraphicsSceneWheelEvent* event) {
    if (const int ticks = takeWheelTicks(wheelRemainder_, event)) emit mouseWheel(id_, ticks);
}

void GraphicsItemRoundedRect::dropEvent(QGraphicsSceneDragDropEvent* event) { emit dropReceived(event->mimeData()); }

bool GraphicsItemRoundedRect::sceneEvent(QEvent* event) {
    if (event->type() == QEvent::UngrabMouse) touchEnded();
    return QGraphicsObject::sceneEvent(event);
}
