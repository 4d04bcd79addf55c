#pragma once

#include "bramble_ui/frame/BasePanel.h"

class GraphicsButton;

/// What a locked console offers of one playlist: Release, Go and Pause under its current cue. The left Go and Back keys
/// work as Go and Pause.
class PanelUtility_SimplePlaylistControl : public BasePanel {
    Q_OBJECT

  public:
    PanelUtility_SimplePlaylistControl(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void setPlaylist(int playlist);

    void buttonDown(QVariant value) override;
    void timerInterrupt() override;

  private:
    int playlist_ = 0;
    GraphicsButton *title_ = nullptr, *status_ = nullptr;
};
