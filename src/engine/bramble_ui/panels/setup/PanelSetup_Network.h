#pragma once

#include "bramble_ui/panels/setup/SetupFormPage.h"

/// Shows the console's address in the network of the stage. Nothing can be changed here.
class PanelSetup_Network : public SetupFormPage {
    Q_OBJECT

  public:
    using SetupFormPage::SetupFormPage;

    void build() override;
    void activate(QVariant context) override;
};
