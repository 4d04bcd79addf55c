#pragma once

#include <QTimer>

#include "bramble_ui/frame/BasePanel.h"

class GraphicsButton;

/// Calibrates the touch screen: it saves the show, counts down so that nothing touches the glass, runs the system's
/// tool and ends the program, which starts again with the new calibration. Where the tool can't be started it says so
/// and the console runs on.
class PanelUtility_Calibrate : public BasePanel {
    Q_OBJECT

  public:
    PanelUtility_Calibrate(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    /// Release cancels; every other key starts the countdown.
    void buttonDown(QVariant value) override;
    /// One second of the countdown.
    void tickTimer();

  signals:
    void calibrateComplete();

  private:
    void showText(const QString& heading, const QStringList& lines = {});
    void startCalibration();
    void fail(const QString& reason);

    int countdown_ = 0;
    QTimer timer_;
    QGraphicsTextItem* text_ = nullptr;
    GraphicsButton *calibrate_ = nullptr, *cancel_ = nullptr;
};
