#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class GraphicsButton;

/// The pop-up with all groups of one kind, for when their strip is too short. A touch selects the group's lights and
/// closes it. Each kind keeps its page.
class PanelManual_GroupPage : public BaseGridPanel, public PageablePanel, public GroupSelectorPanel {
    Q_OBJECT

  public:
    enum GroupType : int { userGroups, typeGroups, recentGroups, groupTypeCount };

    PanelManual_GroupPage(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void setGroupType(int groupType) override { groupType_ = std::clamp(groupType, 0, groupTypeCount - 1); }
    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;

    void pageForward(int pages) override { turnPages(pages); }
    void pageBack(int pages) override { turnPages(-pages); }
    bool canPageForward() const override { return pages_[groupType_] < lastPage_; }
    bool canPageBack() const override { return pages_[groupType_] > 0; }

  signals:
    void groupSelectComplete();

  private:
    /// The id of the group in each place, on all pages.
    QList<int> groups() const;
    void turnPages(int pages);

    QList<GraphicsButton*> cells_;
    GraphicsButton *backButton_ = nullptr, *forwardButton_ = nullptr;
    std::array<int, groupTypeCount> pages_{};
    int groupType_ = userGroups;
    int lastPage_ = 0;
};
