#pragma once

#include "bramble_ui/frame/surface/SimulatedControls.h"
#include "bramble_ui/frame/surface/SimulationGroups.h"

/// The model of the console's front: twenty faders along the top, and below them the masters, encoders and key
/// columns on both sides of the place where the touch screen goes.
class SimulatedSurface : public sim_base_widget {
  public:
    explicit SimulatedSurface(QWidget* parent);

    const SimulatedControls& controls() const { return controls_; }
    /// On a low screen the faders may be shorter than usual.
    void fitInto(int height);
    /// Spreads the controls over a window of that size, round the display, which keeps its own size.
    void layoutSurface(QSize window, QWidget& display);

  private:
    void collectControls();

    SimulatedControls controls_;
    std::array<QWidget*, ConsoleFader::count> faderGroups_{};
    std::array<QWidget*, consoleEncoderCount> encoderGroups_{};
    QWidget *centreKeys_, *leftKeys_, *rightKeys_;
};
