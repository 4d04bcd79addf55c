#pragma once

#include <QTimer>

#include "bramble_ui/panels/utility/FactoryTest.h"
#include "bramble_ui/panels/utility/ServiceTestPanel.h"

/// The factory's test: when the squares have proved the touch screen, it runs the FactoryTest. The console's keys,
/// encoders and faders do nothing here.
class PanelUtility_HardwareTest : public ServiceTestPanel {
    Q_OBJECT

  public:
    using ServiceTestPanel::ServiceTestPanel;

    void build() override;
    void buttonDown(QVariant value) override;
    void testTimer();
    bool isRunning() const { return timer_.isActive(); }
    const FactoryTest& sequence() const { return *sequence_; }

  private:
    void startFactoryTest();

    GraphicsItemHardwareTest* board_ = nullptr;
    std::optional<FactoryTest> sequence_;
    QTimer timer_;
};
