#pragma once

#include "bramble_ui/panels/setup/LocationTable.h"
#include "bramble_ui/panels/setup/SetupFormPage.h"

/// The console's name, languages and place on earth, the number of lights, and how sliders and recording work. Nothing
/// counts before Apply.
class PanelSetup_System : public SetupFormPage {
    Q_OBJECT

  public:
    using SetupFormPage::SetupFormPage;

    void build() override;
    void activate(QVariant context) override;
    void encoderTick(QVariant encoder, int ticks) override;

  private:
    void applyButton() override;
    void editFormPropertyEdited(const QVariant& id, const QVariant& value) override;

    void loadLocation();
    void applyNumberOfLights();
    void applyLocation();
    LocationTable::Path shownPath() const;
    void showPath(const LocationTable::Path& path, bool isEdited);
    void showCoordinates(LocationTable::Coordinates place, bool isEdited);

    LocationTable locations_;
};
