#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"

class GraphicsButton;
class SoftkeyList;

/// A grid of buttons, at first for the first keys of a soft-key list, which outlives it. In edit mode the keys do
/// nothing, and a touch marks the position that is to get another one.
class PanelCommon_Softkeys : public BaseGridPanel {
    Q_OBJECT

  public:
    PanelCommon_Softkeys(int rows, int columns, BasePanel* rootPanel, const QRectF& rect, SoftkeyList* softkeys,
                         QGraphicsItem* parentItem);

    void build() override;
    void buttonDown(QVariant value) override;
    void setEditMode(bool on);

  public slots:
    /// Gives the marked position that key of the list; a negative index gives every position its first key back.
    void softkeyDefinitionSelected(int definition);
    void clearEditIndex();

  signals:
    void editIndexChanged(int position);

  private:
    void bind(int position, int definition);
    void showEditIndex();

    SoftkeyList& softkeys_;
    QList<GraphicsButton*> buttons_;
    QList<int> definitions_;  ///< by position
    int editIndex_ = -1;
    bool editMode_ = false;
};
