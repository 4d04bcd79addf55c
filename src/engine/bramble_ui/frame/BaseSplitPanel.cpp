/*
 * Turns the weights into a strip of rectangles along one axis, then makes parts for them or fits
 * the existing parts to them. Building uses the exact quotient and relayout whole pixels, so the
 * first relayout can shift parts slightly.
 */
#include "bramble_ui/frame/BaseSplitPanel.h"

// Each part starts with weight 1; a negative count gives no parts.
BaseSplitPanel::BaseSplitPanel(BasePanel* rootPanel, const QRectF& rect, int partCount, QGraphicsItem* parentItem,
                               bool vertical)
    : BasePanel(rootPanel, rect, parentItem), weights_(std::max(partCount, 0), 1), isVertical_(vertical) {}

void BaseSplitPanel::setWeight(int index, int weight) {
    if (index >= 0 && index < partCount()) weights_[index] = weight;
}

qreal BaseSplitPanel::pixelsPerWeight() const {
    const int total = std::accumulate(weights_.begin(), weights_.end(), 0);
    const qreal length = isVertical_ ? mainRegion()->height() : mainRegion()->width();
    return total > 0 ? length / total : 0;
}

std::vector<QRectF> BaseSplitPanel::partRects(qreal unit) const {
    std::vector<QRectF> rects;
    qreal start = 0;
    for (const int weight : weights_) {
        const qreal length = unit * weight;
        rects.push_back(isVertical_ ? QRectF(0, start, mainRegion()->width(), length)
                                    : QRectF(start, 0, length, mainRegion()->height()));
        start += length;
    }
    return rects;
}

void BaseSplitPanel::build() {
    const std::vector<QRectF> places = partRects(pixelsPerWeight());
    while (parts_.size() < partCount()) {
        const QRectF& place = places[parts_.size()];
        parts_.append(new BasePanel(rootPanel(), QRectF({}, place.size()), this));
        parts_.last()->setPos(place.topLeft());
    }
}

void BaseSplitPanel::relayout() {
    BasePanel::relayout();
    // Weights 1 and 2 in 400 pixels give 133.33, cut to 133: the parts get 133 and 266, and one
    // pixel stays free.
    const qreal unit = std::trunc(pixelsPerWeight());
    // Before build there are no parts to index, and a unit below one pixel is cut to 0.
    if (parts_.size() < partCount() || unit <= 0) return;
    for (int index = 0; const QRectF& place : partRects(unit)) {
        BasePanel* const part = parts_[index++];
        part->setRect(QRectF({}, place.size()));
        part->setPos(place.topLeft());
    }
}
