#pragma once

#include "bramble_ui/facade/PaletteApi.h"
#include "bramble_ui/frame/BasePanel.h"

class GraphicsButton;

/// The pop-up that writes the programmer's changes back to where they came from. It lists the cues, palettes and
/// memories that they could go to, with the first one chosen.
class PanelRecord_UpdatePanel : public BasePanel {
    Q_OBJECT

  public:
    PanelRecord_UpdatePanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;

  signals:
    void updatePanelOKCancel();

  private:
    QList<UpdateTargetEntry> targets_;
    QList<GraphicsButton*> targetButtons_;
};
