#pragma once

#include "bramble_ui/facade/FacadeCore.h"
#include "bramble_ui/frame/BaseGridPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/panels/record/RecordPanelParts.h"

class GraphicsButton;
class GraphicsItemEditForm;

/// Records what the programmer holds of a family as a palette, or the selection as a group, into a slot of the
/// operator's own library. Each family keeps its screen and its slot; after every job that is the first free one.
class PanelRecord_Palette : public BaseGridPanel, public PageablePanel {
    Q_OBJECT

  public:
    PanelRecord_Palette(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    /// The tools of the families no longer count.
    void setFixedFamily(int family);

    void build() override;
    void activate(QVariant context) override;
    void deactivate() override;
    void buttonDown(QVariant value) override;
    void timerInterrupt() override;

    void pageForward(int) override { turnPage(1); }
    void pageBack(int) override { turnPage(-1); }
    bool canPageForward() const override;
    bool canPageBack() const override { return places_[family_].page > 0; }

    RecordedMemoryKeys memoryKeys;

  signals:
    void recordOperationComplete();

  private:
    struct Place {
        int page = 0;
        int slot = 0;
        bool isTouched = false;
    };

    int cellCount() const { return static_cast<int>(cells_.size()); }
    int slot() const { return places_[family_].slot; }
    void turnPage(int pages);
    void selectFirstFreeSlot(int family);
    void refreshCells();
    void keyDown(int code);
    void finish();

    QList<GraphicsButton*> cells_;
    GraphicsItemEditForm* editForm_ = nullptr;
    ExistsDialog* existsDialog_ = nullptr;
    std::array<Place, Family::count> places_{};
    int family_ = Family::color;
    bool isFamilyLocked_ = false;
};
