/*
 * Paints one output cell from the values its setters stored. The face and the address are always
 * drawn; level, light, attribute and bar only for a patched output, and the two marks come last so
 * that they lie on top.
 */
#include "bramble_ui/widgets/GraphicsItemOutput.h"

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

GraphicsItemOutput::GraphicsItemOutput(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : GraphicsItemRoundedRect(rect, parent) {
    setId(id);
    setBrush(theme().controlLook.middle);
    setRadius(theme().controlRadius);
    setMargins({1, 1, 1, 1});
}

void GraphicsItemOutput::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    constexpr qreal line = 15, barHeight = 3, cornerMark = 14;
    const UiTheme& look = theme();
    // A cell starts with fixture_ 0 and so looks unpatched until it gets a light.
    const bool patched = fixture_ >= 1;
    const QRectF face = innerRect().toRect();
    const QPen outline(patched ? look.controlLook.border : look.upLook.middle, look.penWidth);
    ui::drawFace(painter, face, brush(), selected_ ? look.highlightPen() : outline, radius());

    const QRectF area = ui::inset(face, look.padding);
    const QRectF top(area.left(), area.top(), area.width() / 2, line);
    // The middle is what the top line, the attribute line and the bar leave: 27 of an area 60
    // high, after 15 above and 18 below.
    const QRectF middle = area.adjusted(0, line, 0, -line - barHeight);
    ui::drawNumber(painter, top, QString::number(output_ + 1), look.font14px,
                   patched ? look.valueColor : look.captionColor, Qt::AlignLeft | Qt::AlignVCenter);
    if (patched) {
        ui::drawNumber(painter, top.translated(top.width(), 0), QString::number(level_), look.font12px,
                       look.captionColor, Qt::AlignRight | Qt::AlignVCenter);
        ui::drawNumber(painter, middle, QString::number(fixture_), look.font18px, look.valueColor);
        ui::drawLine(painter, {middle.bottomLeft() - QPointF(0, 1), QSizeF(area.width(), line)}, attribute_,
                     look.font12px, look.captionColor);
        QRectF bar(area.left(), area.bottom() - barHeight + 1, area.width(), barHeight);
        painter->fillRect(bar, look.bubbleColor);
        // The width is a qreal, so the division doesn't truncate: a level of 51 fills a fifth. The
        // clamp keeps the bar inside the cell, while the number above shows the level as it was
        // set.
        bar.setWidth(bar.width() * std::clamp(level_, 0, 255) / 255);
        painter->fillRect(bar, look.intensityColor);
    }

    const ui::PainterScope scope(painter);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(Qt::NoPen);
    // Both marks stand outside the patched branch, so an output that has lost its light can still
    // show that it was modified.
    if (flagged_) {
        painter->setBrush(look.valueColor);
        painter->drawEllipse(QPointF(middle.left() + 5, middle.center().y()), 3, 3);
    }
    if (modified_) {
        const QPointF corner = ui::inset(face, 1).bottomRight();
        painter->setBrush(look.levelTextOrange);
        painter->drawPolygon(QPolygonF({corner, corner - QPointF(cornerMark, 0), corner - QPointF(0, cornerMark)}));
    }
}
