#pragma once

#include "bramble_ui/frame/BaseSplitPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class PanelCommon_PageSelector;
class PanelPlayback_LowerView;
class PanelPlayback_MemorySliders;

/// The Play tab's mixed mode: twenty memories above the two playlists. Also while it is hidden it gets the Go, Back and
/// bump keys and the playlists' faders, and runs the show with them. Its pages are the blocks of twenty of the current
/// memory page. A memory or a cue is selected, never both.
class PanelPlayback : public BaseSplitPanel, public PageablePanel {
    Q_OBJECT

  public:
    PanelPlayback(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void buttonUp(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void sliderValue(QVariant fader, int value) override;
    void timerInterrupt() override;
    void timerWhileCovered() override;

    void pageForward(int pages) override;
    void pageBack(int pages) override { pageForward(-pages); }
    bool canPageForward() const override;
    bool canPageBack() const override;

  private:
    void lightKeys() const;
    void openSelector(int mode);
    void pageSelected(const QVariant& id);

    PanelPlayback_MemorySliders* memorySliders_ = nullptr;
    PanelPlayback_LowerView* lowerView_ = nullptr;
    PanelCommon_PageSelector* pageSelector_ = nullptr;
};
