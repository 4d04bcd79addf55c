#pragma once

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class GraphicsButton;

/// The advanced page of a family: desk and tech locks, defaults, release, knockout, and pan and tilt invert, all for
/// the selected fixtures. Its toggles show the first of them. On the intensity page, tech lock and release take in
/// every family.
class PanelManual_ParkHoldHome : public BasePanel, public FamilyPanel {
    Q_OBJECT

  public:
    PanelManual_ParkHoldHome(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void timerInterrupt() override { refreshButtonStates(); }
    void setFamily(int family) override;

  private:
    GraphicsButton* addColumn(int column, const QString& title = {});
    GraphicsButton* addButton(GraphicsButton* column, int row, const QString& name, const QString& icon = {});
    GraphicsButton* addToggle(GraphicsButton* column, int row, const QString& name, const QString& icon,
                              const std::function<void(bool isDown)>& toggled);
    void refreshButtonStates();
    int familyOrAll() const;

    int family_ = 0;
    struct {
        GraphicsButton *deskLock, *deskLockLight, *invert, *techLock, *defaults, *release;
    } columns_{};
    struct {
        GraphicsButton *deskLock, *deskLockLight, *invertPan, *invertTilt, *techLock, *home, *knockout, *knockoutLight;
    } buttons_{};
};
