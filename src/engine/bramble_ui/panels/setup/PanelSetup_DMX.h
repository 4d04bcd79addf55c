#pragma once

#include "bramble_ui/panels/setup/SetupFormPage.h"

/// Where the console's universes go in each network protocol, and which memories incoming DMX plays. Nothing counts
/// before Apply.
class PanelSetup_DMX : public SetupFormPage {
    Q_OBJECT

  public:
    using SetupFormPage::SetupFormPage;

    void build() override;
    void activate(QVariant context) override;

  private:
    bool isInReach(int row, int typed);
    void applyButton() override;
    void editFormPropertyEdited(const QVariant& id, const QVariant& value) override;
};
