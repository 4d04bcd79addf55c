#pragma once

#include "bramble_ui/facade/WallStationSettings.h"
#include "bramble_ui/panels/setup/SetupFormPage.h"

class GraphicsButton;
class PanelUtility_FileChooser;

/// What the console shows while it is locked, and the password that unlocks it. Nothing is stored before Apply, and of
/// the password only its hash. The page also brings a logo from a USB stick to the console's memory card.
class PanelSetup_WallStation : public SetupFormPage {
    Q_OBJECT

  public:
    using SetupFormPage::SetupFormPage;

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void timerInterrupt() override;

  private:
    void showRowsOf(WallStationMode mode);
    void addChoiceRow(int row, int encoder, const QString& section, const QString& label, const QStringList& options);
    void showPassword();
    void applyButton() override;
    void applyPassword();
    void editFormPropertyEdited(const QVariant& id, const QVariant& value) override;

    void showLogoButtons();
    void logoFileChosen(const QString& path);

    std::optional<WallStationMode> shownMode_;
    int ticks_ = 0;
    GraphicsButton *import_ = nullptr, *delete_ = nullptr;
    PanelUtility_FileChooser* chooser_ = nullptr;
};
