#pragma once

#include <QTimer>

#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/panels/manual/EncoderSplitPanel.h"

class GraphicsButton;
class RunningEffectsToolStrip;
class ToolStripStack;

/// The effects page of a family. Its footer lists the effects that run, or, after "New Effect", the ready-made ones to
/// start on the selection. The encoders and the Stop button work on the one that was touched or started last.
class PanelManual_RunningEffectsTool : public EncoderSplitPanel, public FamilyPanel {
    Q_OBJECT

  public:
    PanelManual_RunningEffectsTool(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void setFamily(int family) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

  private:
    void buildStrips();
    void showNewEffects(bool isShown);

    int family_ = 0;
    RunningEffectsToolStrip* runningStrip_ = nullptr;
    ToolStripStack* newEffectStrips_ = nullptr;
    GraphicsButton* stopButton_ = nullptr;
    QTimer newEffectTimer_;  ///< lets the touched tool be seen before its strip goes
};
