#pragma once

#include "bramble_ui/panels/setup/SetupFormPage.h"

class PanelUtility_RoomCombine;

/// The rooms of the venue and the spaces into which they are joined: the matrix, with Add and Delete, or the form of
/// the room or space whose heading was touched.
class PanelSetup_Rooms : public SetupFormPage {
    Q_OBJECT

  public:
    using SetupFormPage::SetupFormPage;

    void build() override;
    void activate(QVariant context) override;
    void deactivate() override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;

  private:
    void addRoom();
    void editRoom(int room);
    void editSpace(int space);
    void openEditor(int index, bool isSpace);
    void setEditing(bool isEditing);
    void applyButton() override;
    void cancelButton() override { setEditing(false); }

    PanelUtility_RoomCombine* matrix_ = nullptr;
    GraphicsItemIconButton *delete_ = nullptr, *add_ = nullptr;
    int edited_ = 0;
    bool isSpaceEdited_ = false;
};
