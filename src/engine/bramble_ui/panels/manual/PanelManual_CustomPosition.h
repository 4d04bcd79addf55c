#pragma once

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class GraphicsItemPositionControl;

/// Pan and tilt of the selected fixtures under a finger: moved with a joystick, or put in a place on a bullseye.
class PanelManual_CustomPosition : public BasePanel, public GraphicalEditorControl {
    Q_OBJECT

  public:
    PanelManual_CustomPosition(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;

    void setMode(int mode) override;

  private:
    void showPosition();

    GraphicsItemPositionControl* control_ = nullptr;
};
