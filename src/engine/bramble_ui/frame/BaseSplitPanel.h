#pragma once

#include <vector>

#include "bramble_ui/frame/BasePanel.h"

/// Divides its main region among a number of child panels, stacked or side by side, each by its weight. Weights and
/// gap take effect at the next build or relayout; while the weights add up to nothing, the parts stay as they are.
class BaseSplitPanel : public BasePanel {
    Q_OBJECT

  public:
    BaseSplitPanel(BasePanel* rootPanel, BasePanel* parentPanel, const QRectF& rect, int partCount,
                   QGraphicsItem* parentItem, bool vertical);

    /// Makes the parts that are missing, as plain panels to be filled.
    void build() override;
    /// Gives the parts whole pixels; together they may fall a little short of the region.
    void relayout() override;

    void setWeight(int index, int weight);
    void setGap(int pixels) { gap_ = pixels; }
    /// Null when there is no such part.
    BasePanel* part(int index) const { return parts_.value(index); }
    const QList<BasePanel*>& parts() const { return parts_; }
    /// A child panel of the caller's own as the next part, in place of a plain one.
    void appendPart(BasePanel* part) { parts_.append(part); }
    /// Puts two parts in each other's place, each with its weight.
    void swapParts(int a, int b);

  private:
    int partCount() const { return static_cast<int>(weights_.size()); }
    qreal pixelsPerWeight() const;
    /// Where the parts lie when one unit of weight has so many pixels.
    std::vector<QRectF> partRects(qreal unit) const;

    QList<int> weights_;
    QList<BasePanel*> parts_;
    int gap_ = 0;
    bool isVertical_;
};
