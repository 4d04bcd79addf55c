#pragma once

#include <array>

#include "bramble_ui/panels/utility/ServiceTestPanel.h"
#include "core/ConsoleControls.h"

class GraphicsButton;
class GraphicsItemBargraph;

/// A picture of the console's surface in which every key, fader and encoder shows what is done with it. Each action
/// gives all lamps the next colour, and each fader drives its channel on both DMX outputs. The operator is the judge.
class PanelUtility_UserTest : public ServiceTestPanel {
    Q_OBJECT

  public:
    using ServiceTestPanel::ServiceTestPanel;

    void build() override;
    void buttonDown(QVariant key) override;
    void buttonUp(QVariant key) override;
    void encoderTick(QVariant encoder, int ticks) override;
    void sliderValue(QVariant fader, int value) override;
    void timerInterrupt() override;

  private:
    void beginTest() override;
    void addKey(ConsoleKeyCode key, qreal x, qreal y);
    void showKey(int key, bool isDown);
    void stepColour(int steps);

    int colourStep_ = 0;
    std::array<GraphicsButton*, ConsoleKey::count> keys_{};
    std::array<GraphicsItemBargraph*, ConsoleFader::count> faders_{};
    std::array<GraphicsItemBargraph*, consoleEncoderCount> encoders_{};
    QByteArray levels_ = QByteArray(512, 0);
};
