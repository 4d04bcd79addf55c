#pragma once

#include "bramble_ui/frame/BaseSplitPanel.h"

class PanelPlayback_Playlist;

/// The left and the right playlist side by side, each with its soft keys. Both get every input but the Edit key; only
/// one of them has a selected cue at a time.
class PanelPlayback_LowerView : public BaseSplitPanel {
    Q_OBJECT

  public:
    PanelPlayback_LowerView(BasePanel* screen, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void sliderValue(QVariant fader, int value) override;
    void timerInterrupt() override;

    void clearSelection();

  signals:
    void selectedItemChanged(int side, int playlist, int entry);

  private:
    std::array<PanelPlayback_Playlist*, 2> sides_{};
};
