#pragma once

#include "bramble_ui/frame/BasePanel.h"

class GraphicsItemBargraph;

/// Buttons that fade the selected fixtures to a level in a second, four of them also on the encoders' keys, beside a
/// raise/lower strip and a bar that shows the first fixture.
class PanelManual_CustomIntensity : public BasePanel {
    Q_OBJECT

  public:
    PanelManual_CustomIntensity(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    /// A level in percent, or the key of an encoder.
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

  private:
    void addLevelButton(int percent, const QString& text, const QRectF& place);

    GraphicsItemBargraph* levelBar_ = nullptr;
};
