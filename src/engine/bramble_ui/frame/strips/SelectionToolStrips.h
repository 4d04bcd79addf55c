#pragma once

#include "bramble_ui/frame/strips/ToolStrip.h"

/// The tools of a family, or the light settings, which its maker adds. A refresh enables those whose hint value is a
/// tool code of the selection, and reports the active one again if it is among them.
class FamilyToolStrip : public ToolStrip {
    Q_OBJECT

  public:
    using ToolStrip::ToolStrip;

    void refresh() override;
};

namespace GroupType {
inline constexpr int user = 0, fixtureType = 1, recent = 2, dynamic = 3;
}

/// The groups of one GroupType, each of which selects its lights at a touch. Where there are more than slots, the last
/// slot asks for all of them.
class GroupSelectToolStrip : public ToolStrip {
    Q_OBJECT

  public:
    GroupSelectToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id);

    void setGroupType(int type);
    void refresh() override;
    /// Groups are recorded and renamed by keys, too.
    void timerInterrupt() override { refresh(); }

  signals:
    void showMoreGroups(int groupType);

  private:
    Tools groups() const;
    void doToolAction(const QVariant& stripId, const QVariant& toolId);

    int groupType_ = GroupType::user;
};
