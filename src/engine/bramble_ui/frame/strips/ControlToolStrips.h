#pragma once

#include <array>

#include "bramble_ui/frame/strips/ToolStrip.h"
#include "core/ConsoleControls.h"

// The strips that panels of the Control tab have within them.

/// The encoder banks of the console display's family, each a tool with the bank's id. It remembers a bank for each
/// family, and the family's key steps through them. A refresh reports the active bank only when that is another one
/// than it reported last, or the selection has changed since.
class EncoderPageSelectToolStrip : public ToolStrip {
    Q_OBJECT

  public:
    EncoderPageSelectToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id = {});

    void refresh() override;
    void buttonDown(QVariant key) override;

  private:
    void bankReported(const QVariant& stripId, const QVariant& bank);

    std::array<int, ConsoleKey::familyCount> selectedBanks_{};
    int reportedBank_ = 0;
    int loggedBank_ = 0;
};

/// The effects that run on one family, each a tool with the value of the effect's handle as its id, and a tool that
/// asks for a new one.
class RunningEffectsToolStrip : public ToolStrip {
    Q_OBJECT

  public:
    static constexpr int newEffect = -1;

    RunningEffectsToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id = {});

    void setFamily(int family);
    void refresh() override;

  private:
    int family_ = 0;
};
