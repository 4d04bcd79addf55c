#pragma once

#include "bramble_ui/facade/FamilyTimeApi.h"
#include "bramble_ui/panels/manual/EncoderSplitPanel.h"

/// Gives the selected lights a delay and a fade time of their own for the encoders' family: all the same, or with
/// "Fan Time" spread from a first pair to a last one.
class PanelManual_SplitEncoderFamilyTime : public EncoderSplitPanel {
    Q_OBJECT

  public:
    PanelManual_SplitEncoderFamilyTime(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void buttonUp(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

  private:
    bool isSplit() const;
    /// The encoders of the first pair are idle while the times are not split.
    bool isInUse(int encoder) const;
    void loadTimes();
    void applyTimes();
    void showTimes();
    void fixtureSelectionChanged();
    void encoderBubbleHome(int key) override;

    std::optional<FamilyTimeFan> times_;  ///< none: the lights take the times of their cue
    int family_ = -1;                     ///< for which they were loaded
    GraphicsItemIconButton* fanTimeButton_ = nullptr;
};
