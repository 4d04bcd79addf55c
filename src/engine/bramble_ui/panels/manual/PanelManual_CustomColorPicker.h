#pragma once

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class GraphicsItemColorControl;

/// Gives the selected fixtures one colour, or spreads it over them in the order of their selection. It keeps its mode
/// and amount between showings, and begins with the colour of the first fixture, also when another becomes the first.
class PanelManual_CustomColorPicker : public BasePanel, public GraphicalEditorControl {
    Q_OBJECT

  public:
    PanelManual_CustomColorPicker(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

  private:
    void showLight();
    void colorChanged();
    void showEncoderTexts();

    GraphicsItemColorControl* picker_ = nullptr;
    int shownLight_ = -1;
};
