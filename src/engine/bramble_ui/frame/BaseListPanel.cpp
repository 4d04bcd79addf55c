/*
 * Rows hang under one content item, so scrolling moves that item alone while the main region clips
 * whatever sticks out.
 */
#include "bramble_ui/frame/BaseListPanel.h"

void BaseListPanel::build() {
    mainRegion()->setFlag(ItemClipsChildrenToShape);
    if (content_ == nullptr) content_ = new GraphicsItemRoundedRect(mainRegion()->rect(), mainRegion());
}

void BaseListPanel::appendItem(GraphicsItemRoundedRect* row) {
    row->setParentItem(content_);
    row->setRect(QRectF(0, static_cast<qreal>(rows_.size() * rowPitch), content_->width(), rowHeight));
    rows_.append(row);
}

void BaseListPanel::clearItems() {
    // One of them may be the sender of the signal that led here.
    for (GraphicsItemRoundedRect* row : std::exchange(rows_, {})) {
        row->hide();
        row->deleteLater();
    }
    if (content_ != nullptr) content_->setY(0);
}

void BaseListPanel::encoderTick(QVariant, int ticks) {
    // With 10 rows in a region 300 pixels high, 300 / 60 = 5 fit and 5 stay hidden, so the
    // content's y runs from -300 to 0.
    const qsizetype hiddenRows = rows_.size() - mainHeight() / rowPitch;
    if (hiddenRows <= 0) return;
    content_->setY(std::clamp<qreal>(content_->y() - rowPitch * ticks, static_cast<qreal>(-hiddenRows * rowPitch), 0));
}
