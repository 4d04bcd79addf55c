#pragma once

#include "bramble_ui/frame/BaseSplitPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "bramble_ui/panels/common/HeldBumps.h"
#include "bramble_ui/prompts/FormRows.h"

class FieldEditor;
class GraphicsButton;
class MemoryFaderBank;
class MemoryForm;
class PanelCommon_PageSelector;
class PanelPlayback_AerialMemoryView;

/// The editor of the memory pages: a fader for each of the console's, and the form of the selected memory. That is
/// the one on the selected fader, so the form follows every change of page. The compact editions have eight faders,
/// each with a bump button, and show the form in their place while editing. Shown or not, this panel takes the
/// console's memory faders and the Hold key.
class PanelPlayback_Scenes : public BaseSplitPanel,
                             public PageablePanel,
                             public AerialViewPanel,
                             public EditablePanel,
                             public MemoryFaderPanel {
    Q_OBJECT

  public:
    PanelPlayback_Scenes(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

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

    void showAerialView() override;
    void hideAerialView() override;
    bool isAerialViewShown() const override;

    QColor editKeyColor() const override;
    quint32 editKeyBlinkPattern() const override;
    bool cancelsByRelease() const override { return editMode_; }

    void syncFaderHandles() override;
    bool isEditing() const override { return editMode_; }

  signals:
    void blindModeEntered();

  private:
    static constexpr int noFader = -1;

    void buildFaders();
    void buildButtons();

    /// -1 while no fader is selected.
    int selectedMemory() const;
    bool hasMemory() const;
    int lastOffset() const;
    void select(int fader);
    void selectPage(int page);
    void moveTo(int offset);
    void showOtherMemories();

    void keyPressed(int key);
    void buttonPressed(const QString& button);
    void toggleHold();
    void askToDelete();
    void setEditMode(bool on);
    /// False when there is none.
    bool showSelectedMemory();
    void applyEdits();
    /// Says whether the edited memory was gone.
    bool endLostEdit();
    void followMemory();
    void loadSelectedMemory();

    const bool isCompact_;
    MemoryFaderBank* bank_ = nullptr;
    QList<GraphicsButton*> bumpButtons_;
    HeldBumps bumpKeys_, bumpTouches_;
    GraphicsItemEditForm* form_ = nullptr;
    FieldEditor* editor_ = nullptr;
    MemoryForm* memoryForm_ = nullptr;
    DoneAndCancel buttons_;
    QList<GraphicsItemIconButton*> editButtons_;
    GraphicsItemIconButton* blindButton_ = nullptr;
    PanelCommon_PageSelector* pageSelector_ = nullptr;
    PanelPlayback_AerialMemoryView* aerialView_ = nullptr;
    Handle shownMemory_;  ///< in the form
    int selectedFader_ = 0;
    bool editMode_ = false;
};
