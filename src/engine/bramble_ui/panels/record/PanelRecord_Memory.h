#pragma once

#include "bramble_ui/frame/BaseSplitPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "core/Handle.h"

class ExistsDialog;
class FieldEditor;
class GraphicsItemEditForm;
class GraphicsItemMemorySlider;
class PanelCommon_PageSelector;

/// Records the programmer as a memory. One screen of the page's faders says where, the form below with which name and
/// button. It stands on the first free fader; a bump key chooses its fader and records at once.
class PanelRecord_Memory : public BaseSplitPanel, public PageablePanel, public RecordPanel {
    Q_OBJECT

  public:
    PanelRecord_Memory(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void deactivate() override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;
    void timerWhileCovered() override;
    void resetRecordState() override;

    void pageForward(int pages) override { turnScreens(pages); }
    void pageBack(int pages) override { turnScreens(-pages); }
    bool canPageForward() const override;
    bool canPageBack() const override { return offset() > 0; }

  signals:
    void recordOperationComplete();
    void selectedMemoryPageChanged(int page);
    void selectedOffsetChanged(int offset);

  private:
    void buildForm();
    void buildSliders();
    void keyDown(int code);
    void choosePage(int page);
    void setPage(int page);
    /// Its screen comes with it.
    void selectMemory(int memory);
    void selectFirstFree();
    void turnScreens(int screens);
    int offset() const { return memory_ - memory_ % slotsPerScreen_; }
    /// The memory and its page may be renamed at any time.
    void refreshForm();
    void confirm();
    /// Aims at the memory that was asked about. False when it has gone.
    bool findAsked();
    /// Stays open when nothing was stored.
    void applyRecord();
    void finish();

    const int slotsPerScreen_;
    QList<GraphicsItemMemorySlider*> sliders_;
    GraphicsItemEditForm* editForm_ = nullptr;
    FieldEditor* editor_ = nullptr;
    PanelCommon_PageSelector* selector_ = nullptr;
    ExistsDialog* existsDialog_ = nullptr;
    Handle asked_;  ///< the memory that the question is about
    int page_ = 0;
    int memory_ = 0;
    /// The memory that the operator chose, none for a free fader. The Record key asks before it touches another one.
    Handle meant_;
    bool updateExisting_ = false;  ///< the last answer; the Record key goes by it without asking
};
