#pragma once

#include "bramble_ui/frame/BasePanel.h"

/// The base of the two pop-ups that test the console's hardware. The show is closed while one of them is open, so that
/// the DMX outputs are the test's alone. When the show can't be saved it stays open, and the test doesn't begin.
class ServiceTestPanel : public BasePanel {
    Q_OBJECT

  public:
    using BasePanel::BasePanel;

    void activate(QVariant context) final;

  signals:
    void dismiss();

  protected:
    virtual void beginTest() {}
    /// Opens the show again and closes the pop-up.
    void endTest();
    static void setHardwareTestActive(bool isActive);
};
