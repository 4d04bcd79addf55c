/*
 * Computes where an item belongs in its parent and puts it there. An Anchored remembers its anchor
 * and works the place out again at each place(), which has to be called when the parent's size
 * changes. A text first cuts itself to the room it has, since its width decides where it lies.
 */
#include "bramble_ui/widgets/Anchored.h"

#include <QFontMetricsF>
#include <QGraphicsScene>

#include "bramble_ui/widgets/GraphicsItemRoundedRect.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
// A rounded rectangle offers only its inner part. An item with neither parent nor scene gets an
// empty room, where fractions come to 0.
QRectF roomOf(const QGraphicsItem* item) {
    const QGraphicsItem* parent = item->parentItem();
    if (const auto* rounded = dynamic_cast<const GraphicsItemRoundedRect*>(parent)) return rounded->innerRect();
    if (parent) return parent->boundingRect();
    return item->scene() ? item->scene()->sceneRect() : QRectF();
}

// In a room 800 wide, 0.5 gives 400 and 12 stays 12. Exactly 1 is the far edge, not one pixel.
qreal inPixels(qreal number, qreal extent) { return std::abs(number) <= 1 ? number * extent : number; }
}  // namespace

void PlaceItemAnchored(QGraphicsItem* item, qreal x, qreal y, qreal dx, qreal dy, Qt::Alignment alignment) {
    const QRectF room = roomOf(item);
    const QSizeF size = item->boundingRect().size();
    QPointF place = room.topLeft() + QPointF(inPixels(x, room.width()) + inPixels(dx, room.width()),
                                             inPixels(y, room.height()) + inPixels(dy, room.height()));
    if (alignment & Qt::AlignHCenter) place.rx() -= size.width() / 2;
    if (alignment & Qt::AlignRight) place.rx() -= size.width();
    if (alignment & Qt::AlignVCenter) place.ry() -= size.height() / 2;
    if (alignment & Qt::AlignBottom) place.ry() -= size.height();
    // Rounded to whole pixels, as halving an odd size gives a half.
    item->setPos(place.toPoint());
}

void Anchored::setAnchor(QPointF point, Qt::Alignment alignment, QPointF offset) {
    point_ = point;
    alignment_ = alignment;
    offset_ = offset;
    anchored_ = true;
    place();
}

void Anchored::place() {
    if (anchored_) PlaceItemAnchored(item_, point_.x(), point_.y(), offset_.x(), offset_.y(), alignment_);
}

GraphicsItemText::GraphicsItemText(QGraphicsItem* parent, const QFont& font, const QString& text)
    : QGraphicsSimpleTextItem(parent), Anchored(this), text_(text) {
    setAcceptedMouseButtons(Qt::NoButton);
    setBrush(theme().valueColor);
    setFont(font);
}

void GraphicsItemText::setText(const QString& text) {
    // An unchanged text costs no new layout.
    if (std::exchange(text_, text) != text) place();
}

void GraphicsItemText::setFont(const QFont& font) {
    QGraphicsSimpleTextItem::setFont(font);
    place();
}

void GraphicsItemText::place() {
    const qreal room = roomOf(this).width();
    // Without any room yet the whole text is set; the next place() cuts it from text_, so nothing
    // is lost.
    QGraphicsSimpleTextItem::setText(room > 0 ? QFontMetricsF(font()).elidedText(text_, Qt::ElideRight, room) : text_);
    Anchored::place();
}
