#pragma once

#include "bramble_ui/panels/setup/SetupFormPage.h"

/// Chooses the security domain whose stations the console sees, and takes its password. Only the hash of that leaves
/// the page, and the page forgets it when it closes.
class PanelSetup_DomainPassword : public SetupFormPage {
    Q_OBJECT

  public:
    using SetupFormPage::SetupFormPage;

    void build() override;
    /// Loads the rows anew.
    void activate(QVariant context) override;

    static QString storedDomain();

  signals:
    void done();

  private:
    void applyButton() override;
    void cancelButton() override;
};
