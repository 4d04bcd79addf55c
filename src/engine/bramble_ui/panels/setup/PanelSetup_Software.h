#pragma once

#include "bramble_ui/frame/BasePanel.h"

/// What software the console runs, and with Shift held what hardware; installs a fixture library and saves the logs.
class PanelSetup_Software : public BasePanel {
    Q_OBJECT

  public:
    using BasePanel::BasePanel;

    void build() override;
    void activate(QVariant context) override;

  private:
    static QStringList hardwareLines();
    void showVersions();
    void updateFixtures();
    void saveLogs();

    QGraphicsTextItem* versionText_ = nullptr;
};
