#pragma once

#include "bramble_ui/frame/BasePanel.h"

class GraphicsItem_IRGB;

/// Intensity, red, green and blue of the selected fixtures on four sliders and on the four encoders. The sliders follow
/// the first fixture.
class PanelManual_IRGB : public BasePanel {
    Q_OBJECT

  public:
    PanelManual_IRGB(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

  private:
    GraphicsItem_IRGB* sliders_ = nullptr;
};
