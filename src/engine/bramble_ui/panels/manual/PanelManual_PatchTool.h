#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class GraphicsButton;
class GraphicsItemOutput;

/// Gives the selected lights their DMX addresses: a touch on an output patches them there, one behind the other. The
/// stage knows nothing of it before Apply; Cancel, or leaving the tool, drops what was done.
class PanelManual_PatchTool : public BaseGridPanel, public PageablePanel {
    Q_OBJECT

  public:
    PanelManual_PatchTool(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void deactivate() override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override { refreshOutputs(); }

    void pageForward(int pages) override { scrollBy(pages * cellCount()); }
    void pageBack(int pages) override { scrollBy(-pages * cellCount()); }
    bool canPageForward() const override { return firstOutput_ < lastFirstOutput(); }
    bool canPageBack() const override { return firstOutput_ > 0; }

  signals:
    void patchApplied();
    void patchCancelled();

  private:
    int cellCount() const { return static_cast<int>(outputs_.size()); }
    int lastFirstOutput() const;
    void scrollBy(int outputs);
    void refreshOutputs();
    void buildPartChooser();
    void outputPressed(int cell);
    /// Without a part, all of each light.
    void patchSelection(int output, std::optional<int> part = {});

    QList<GraphicsItemOutput*> outputs_;
    GraphicsItemRoundedRect* partChooser_ = nullptr;
    QList<GraphicsButton*> partButtons_;
    int firstOutput_ = 0;
    int chosenOutput_ = 0;  ///< from 1: where the part goes that is being asked for
};
