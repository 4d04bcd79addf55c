#pragma once

#include "bramble_ui/frame/BasePanel.h"

/// Asks before all cues and memories are released, and offers to turn everything off at once.
class PanelManual_ConfirmReleaseDialog : public BasePanel {
    Q_OBJECT

  public:
    PanelManual_ConfirmReleaseDialog(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;

  signals:
    void releaseCancelled();
    void releaseConfirmed();

  private:
    void askForPanicRelease();
};
