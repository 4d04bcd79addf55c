#pragma once

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class GraphicsItemShapeControl;

/// Iris, zoom and edge of the selected fixtures on three sliders.
class PanelManual_CustomShape : public BasePanel, public GraphicalEditorControl {
    Q_OBJECT

  public:
    PanelManual_CustomShape(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void timerInterrupt() override;

    void setMode(int mode) override;

  private:
    GraphicsItemShapeControl* control_ = nullptr;
};
