#pragma once

#include "bramble_ui/frame/BaseGridPanel.h"

class GraphicsButton;

/// Rooms in rows, spaces in columns: a cell moves its room into its space, a heading mutes its stations. It reads the
/// show when it is activated. A large matrix is shown in parts: the arrows in its corner turn the rooms and the spaces.
/// In edit mode, on the set-up page, it has no Done button, and a heading asks for its editor unless Shift is held.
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
    /// Those in sight of the rooms, or of the spaces.
    struct Section {
        int first = 0, end = 0, all = 0;

        int size() const { return end - first; }
        void show(int from, qsizetype of);
        /// After the last come the first ones again.
        void turn() { end == all ? show(0, all) : show(end, all); }
    };

    bool isDense() const;
    void addArrow(Section& section, const QString& name, const QString& icon, qreal left);
    GraphicsButton* addButton(const QString& text = {});
    void addHeading(const QString& kind, const QString& text, int index, bool isMuted,
                    void (PanelUtility_RoomCombine::*edit)(int), bool (*toggleMute)(int));

    bool isEditMode_ = false;
    Section rooms_, spaces_;
};
