#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"

class GraphicsItemIconButton;

/// A whole memory page at a glance: one button for each block of faders, with a small picture of their levels. A touch
/// chooses a block and closes the view. Each tick reads and paints one block.
class PanelPlayback_AerialMemoryView : public BaseGridPanel {
    Q_OBJECT

  public:
    using BaseGridPanel::BaseGridPanel;

    /// As many memories as this edition has faders.
    static int blockSize();

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void timerInterrupt() override;

  signals:
    void pageSelected(int block);

  private:
    void paintRow(int block);

    QList<GraphicsItemIconButton*> cells_;
    int paintCursor_ = 0;
};
