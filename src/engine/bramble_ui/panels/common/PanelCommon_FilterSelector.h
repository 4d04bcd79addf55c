/*
 * Carries a room and a filter from the owner through a form and radio buttons and back to the
 * owner by signal.
 */
#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class FieldEditor;
class GraphicsButton;
class GraphicsItemEditForm;

/// The pop-up that chooses what the fixture grid shows: the lights of which room, and by which filter.
class PanelCommon_FilterSelector : public BaseGridPanel, public FilterSelectorPanel {
    Q_OBJECT

  public:
    PanelCommon_FilterSelector(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void setFilterNames(const QStringList& names) override;
    void setSelection(int fenceRoom, int filterIndex) override;

  signals:
    void fenceAndFilterSelected(qint32 fenceRoomHandle, int filterIndex, bool isFenced);
    void fenceAndFilterSelectionCancelled();

  private:
    // 0 when no room fences the grid. The form row holds a position instead, so the two are
    // converted both ways.
    int fenceRoom_ = 0;
    int filterIndex_ = 0;
    // This and editor_ are null until build, which must therefore come before activate and
    // encoderTick.
    GraphicsItemEditForm* form_ = nullptr;
    FieldEditor* editor_ = nullptr;
    QList<GraphicsButton*> filterButtons_;
};
