#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"

class GraphicsButton;

/// Rooms in rows, spaces in columns: a cell moves its room into its space, a heading mutes its stations. It reads the
/// show when it is activated. In edit mode, on the set-up page, it has no Done button, and a heading asks for its
/// editor unless Shift is held.
class PanelUtility_RoomCombine : public BaseGridPanel {
    Q_OBJECT

  public:
    PanelUtility_RoomCombine(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    /// Before build.
    void setEditMode(bool isOn) { isEditMode_ = isOn; }
    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;

  signals:
    void dismiss(QVariant reason);
    void editRoom(int room);
    void editSpace(int space);

  private:
    bool isDense() const;
    GraphicsButton* addButton(const QString& text = {});
    void addHeading(const QString& kind, const QString& text, int index, bool isMuted,
                    void (PanelUtility_RoomCombine::*edit)(int), bool (*toggleMute)(int));

    bool isEditMode_ = false;
};
