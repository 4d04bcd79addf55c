#pragma once

#include <QTimer>

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/frame/PanelInterfaces.h"

class GraphicsButton;

/// The pop-up of the Power key: ends the program after a countdown, switches the outputs, and leads to set-up, the
/// user guide and the lock screen. Showing it saves the show. Above the lock screen it only offers to exit.
class PanelUtility_Power : public BasePanel, public ExitPanel {
    Q_OBJECT

  public:
    PanelUtility_Power(const QRectF& rect, QGraphicsItem* parentItem);

    void build() override;
    void activate(QVariant context) override;
    void buttonDown(QVariant value) override;
    void timerInterrupt() override;
    void countDownTo(std::function<void()> end) override;
    bool isCountingDown() const override { return countdown_.isActive(); }

  signals:
    void cancelPowerPanel();
    void displaySetup();
    void displayHelp();
    void displayLockPanel();

  private:
    void startCountdown();
    void shutdownTimerTick();
    void switchConsoleOff();
    void showButtons();

    QTimer countdown_;
    int remainingSeconds_ = 0;
    std::function<void()> end_;     ///< of a countdown that somebody else has asked for
    bool leavesConsoleOn_ = false;  ///< Shift was held when the countdown started
    bool isAboveLock_ = false;
    QGraphicsSimpleTextItem *showText_ = nullptr, *countdownText_ = nullptr;
    GraphicsButton *exit_ = nullptr, *setup_ = nullptr, *outputs_ = nullptr, *cancel_ = nullptr;
    GraphicsButton *done_ = nullptr, *help_ = nullptr, *lock_ = nullptr;
};
