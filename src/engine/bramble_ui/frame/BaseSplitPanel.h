#pragma once

#include <vector>

#include "bramble_ui/frame/BasePanel.h"

/// Divides its main region among a number of child panels, stacked or side by side, each by its weight. Weights
/// take effect at the next build or relayout; while the weights add up to nothing, the parts stay as they are.
class BaseSplitPanel : public BasePanel {
    Q_OBJECT

  public:
    BaseSplitPanel(BasePanel* rootPanel, const QRectF& rect, int partCount, QGraphicsItem* parentItem, bool vertical);

    /// Makes the parts that are missing, as plain panels to be filled.
    void build() override;
    /// Gives the parts whole pixels; together they may fall a little short of the region.
    void relayout() override;

    void setWeight(int index, int weight);
    /// Null when there is no such part.
    BasePanel* part(int index) const { return parts_.value(index); }

  private:
    int partCount() const { return static_cast<int>(weights_.size()); }
    qreal pixelsPerWeight() const;
    /// Where the parts lie when one unit of weight has so many pixels.
    std::vector<QRectF> partRects(qreal unit) const;

    QList<int> weights_;
    QList<BasePanel*> parts_;
    bool isVertical_;
};
