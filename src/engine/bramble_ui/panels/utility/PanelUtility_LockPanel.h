#pragma once

#include "bramble_ui/facade/WallStationSettings.h"
#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"
#include "core/EngineClock.h"

class GraphicsButton;
class PanelUtility_QWERTY;
class PanelUtility_SimplePlaylistControl;
class PanelUtility_Station;

/// The locked console. It shows the logo or the wall station that the settings ask for, and an Unlock button, which
/// wants the password if there is one. That the console is locked stands in the settings from the moment it is, until
/// it is really unlocked: neither a restart nor a crash opens it.
class PanelUtility_LockPanel : public BasePanel, public LockingPanel {
    Q_OBJECT

  public:
    PanelUtility_LockPanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void deactivate() override;

    void buttonDown(QVariant value) override;
    void buttonUp(QVariant value) override;
    void timerInterrupt() override;
    void askPasswordToEnd(std::function<void()> allowed) override;

  signals:
    /// With an empty text: unlocked.
    void dismissPanel(QVariant passcode);

  private:
    void loadLogo();
    void showLogo();
    void showStation();
    void turnToPage(int page);
    void askPassword(const QString& title, std::function<void()> allowed);
    void passwordEntered(const QString& password);

    WallStationMode mode_ = WallStationMode::Logo;
    bool isLocked_ = false;
    std::function<void()> allowed_;             ///< what the password is asked for
    std::optional<EngineTime> lastTypedToEnd_;  ///< while it is asked for to end the program
    QGraphicsPixmapItem* logo_ = nullptr;
    PanelUtility_Station* station_ = nullptr;
    PanelUtility_SimplePlaylistControl* playlistControl_ = nullptr;
    PanelUtility_QWERTY* keyboard_ = nullptr;
    GraphicsButton *pageDown_ = nullptr, *pageUp_ = nullptr;
};
