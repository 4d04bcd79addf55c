#pragma once

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/panels/common/HeldBumps.h"

class MemoryFaderBank;

/// Twenty touch faders for the memories that lie on the console's faders. It plays them from those touch faders and
/// from the bump keys, lets a touch select one, and records what is dropped on an empty one.
class PanelPlayback_MemorySliders : public BasePanel {
    Q_OBJECT

  public:
    using BasePanel::BasePanel;

    /// Off for a second instance, which leaves the console's lamps and faders alone. Before build.
    void setOnConsole(bool on) { isOnConsole_ = on; }

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void buttonUp(QVariant value) override;
    void timerInterrupt() override;

    /// After a change of the page or its offset.
    void showOtherMemories();
    void clearSelectedMemory();

  signals:
    void selectedMemoryChanged(int page, int memory);

  private:
    void select(int fader);

    MemoryFaderBank* bank_ = nullptr;
    HeldBumps bumps_;
    bool hasSelection_ = true;
    bool isOnConsole_ = true;
};
