#pragma once

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/frame/RootPanel.h"

/// The set-up screen: a column of buttons chooses one of its pages, which gets the encoders and the tick but no keys.
/// It opens again on the page on which it was left. A page may put its buttons beside itself, into the right column.
class PanelSetup : public BasePanel, public RootPanel {
    Q_OBJECT

  public:
    PanelSetup(const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void setPanelVisible(bool visible) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override { currentPage()->encoderTick(encoder, ticks); }
    void timerInterrupt() override { currentPage()->timerInterrupt(); }

    BasePanel* currentPage() const { return pages_[currentPage_]; }
    /// Lock and Exit make way while a page needs the whole right column.
    void showOwnButtons(bool shown);

  signals:
    void setupDismissed();

  private:
    void showPage(std::size_t page);
    // No hints are shown here.
    void hideHintOverlay() override {}
    void showHintOverlay(const QString&) override {}

    std::vector<BasePanel*> pages_;
    std::size_t currentPage_ = 0;
};
