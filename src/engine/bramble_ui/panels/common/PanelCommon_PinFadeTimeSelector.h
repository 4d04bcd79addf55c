#pragma once

#include "bramble_ui/frame/BasePanel.h"

class FieldEditor;
class GraphicsItemEditForm;

/// The pop-up for the time in which unpinning fades to the new look. Edit is its Ok, Release its Cancel.
class PanelCommon_PinFadeTimeSelector : public BasePanel {
    Q_OBJECT

  public:
    PanelCommon_PinFadeTimeSelector(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;

  signals:
    void doneOrCancel();

  private:
    GraphicsItemEditForm* form_ = nullptr;
    FieldEditor* fields_ = nullptr;
};
