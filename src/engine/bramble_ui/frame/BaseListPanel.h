#pragma once

#include "bramble_ui/frame/BasePanel.h"

/// Stacks rows of one height in its main region, which cuts them off; any encoder scrolls them, a row a tick.
class BaseListPanel : public BasePanel {
    Q_OBJECT

  public:
    static constexpr int rowPitch = 60;
    static constexpr int rowHeight = 58;

    using BasePanel::BasePanel;

    void build() override;
    /// After build. The list takes the row over, and gives it its size and place.
    void appendItem(GraphicsItemRoundedRect* row);
    /// Deletes the rows and scrolls back to the top.
    void clearItems();
    const QList<GraphicsItemRoundedRect*>& items() const { return rows_; }
    /// The parent of the rows, which scrolling moves.
    GraphicsItemRoundedRect* contentItem() const { return content_; }

    void encoderTick(QVariant encoder, int ticks) override;

  private:
    GraphicsItemRoundedRect* content_ = nullptr;
    QList<GraphicsItemRoundedRect*> rows_;
};
