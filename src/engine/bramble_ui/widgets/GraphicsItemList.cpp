/*
 * Colours and paints the rows of a scrolling list and keeps one of them current. The setters of a
 * row call applyLook only when change reports a difference, and applyLook leaves its choice in the
 * brush and the pen. paintContents takes its ink from that brush, so text stays readable on
 * whatever fill a row was given. Clicked and landed rows both end in setCurrentItem.
 */
#include "bramble_ui/widgets/GraphicsItemList.h"

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

void GraphicsItemListItem::setContents(const Contents& contents) {
    if (change(contents_, contents)) applyLook();
}

void GraphicsItemListItem::setCurrent(bool current) {
    if (change(current_, current)) applyLook();
}

void GraphicsItemListItem::applyLook() {
    // The highlight covers a row's own outline only while it is current; contents_ keeps the
    // colour, so the outline comes back afterwards.
    const QPen own = contents_.outline.isValid() ? QPen(contents_.outline, theme().penWidth) : QPen(Qt::NoPen);
    setBrush(contents_.fill.isValid() ? contents_.fill : theme().upLook.middle);
    setPen(current_ ? theme().highlightPen() : own);
}

void GraphicsItemListItem::paintContents(QPainter* painter, QRectF area) const {
    constexpr qreal markSide = 20;
    const UiTheme& look = theme();
    const QColor ink = ui::textColorOn(brush().color());
    // Only a fill lighter than the theme's grey turns the small texts to full ink. A row without a
    // fill equals that grey and keeps the caption colour.
    const QColor faint = brush().color().lightness() > look.upLook.middle.lightness() ? ink : look.captionColor;
    area.adjust(look.gap, look.padding, -look.gap, -look.padding);
    if (contents_.marked) {
        ui::drawIcon(painter, QRectF(area.topLeft(), QSizeF(markSide, area.height())),
                     ":/images/icons/go_high_contrast.png");
        area.adjust(markSide + look.gap, 0, 0, 0);
    }

    const Qt::Alignment left = Qt::AlignLeft | Qt::AlignVCenter;
    QRectF upper = area;
    if (!contents_.description.isEmpty()) upper.setHeight(area.height() / 2);
    // Without a description, upper is the whole area, and this rectangle has no height left.
    ui::drawNumber(painter, area.adjusted(0, upper.height(), 0, 0), contents_.description, look.font12px, faint, left);

    // Between the handles there is room for one of them, and it is the title that tells what would be deleted.
    const QString status = isEditMode() ? QString() : contents_.status;
    const qreal besideTitle = area.width() - ui::textWidth(contents_.title, look.font14px) - 2 * look.padding;
    // The status may take what the title leaves, or 60% of the width if that is more. In an area
    // of 200 with a title of 150 and a padding of 4, besideTitle is 42 and the limit 120: a status
    // of 100 gets its 100, and the title keeps 96.
    const qreal statusWidth = std::min(ui::textWidth(status, look.font10px), std::max(besideTitle, area.width() * 0.6));
    ui::drawLine(painter, upper.adjusted(upper.width() - statusWidth - 1, 0, 0, 0), status, look.font10px, faint,
                 Qt::AlignRight | Qt::AlignVCenter);
    ui::drawLine(painter, upper.adjusted(0, 0, -statusWidth - look.padding, 0), contents_.title, look.font14px, ink,
                 left);
}

GraphicsItemList::GraphicsItemList(const QRectF& rect, QGraphicsItem* parent)
    : ScrollRows(rect, parent, /*showButtons=*/true, /*scrollLocked=*/false) {}

void GraphicsItemList::setItem(int row, const QString& title, const QString& description, const QString& status,
                               quint32 handle, bool marked, const QColor& fill, const QColor& outline) {
    if (auto* item = itemAt(row)) item->setContents({title, description, status, handle, marked, fill, outline});
}

void GraphicsItemList::setCurrentItem(int row) {
    for (int index = 0; index < itemCount(); ++index) itemAt(index)->setCurrent(index == row);
    // For a row that doesn't exist the loop has cleared every mark, and the locked row stays where
    // it was.
    if (itemAt(row)) setLockedRow(row);
}
