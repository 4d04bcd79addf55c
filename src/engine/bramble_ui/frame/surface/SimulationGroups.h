#pragma once

#include "bramble_ui/frame/surface/SimulationButton.h"

class SimulationEncoder;
class SimulationSlider;

// How the controls of the simulated surface stand together.

/// A fader between two keys.
class SimulationSliderButtonGroup : public QWidget {
  public:
    /// The code 0 leaves that key out.
    SimulationSliderButtonGroup(QWidget* parent, ConsoleFaderId fader, ConsoleKeyCode topKey, ConsoleKeyCode bottomKey);

    QSize sizeHint() const override { return {55, 160}; }
};

/// An encoder with its key at the upper corner that faces the screen.
class SimulationEncoderButtonGroup : public QWidget {
  public:
    SimulationEncoderButtonGroup(QWidget* parent, bool isLeftHanded, int index);

    QSize sizeHint() const override { return {80, 80}; }

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    SimulationEncoder* encoder_;
    SimulationButton* key_;
    bool isLeftHanded_;
};

/// A column of keys; the places beyond the last key stay empty.
class SimulationButtonGroup : public QWidget {
  public:
    struct Place {
        ConsoleKeyCode code;
        SimulationButton::Cap cap = SimulationButton::Cap::Frown;
    };

    SimulationButtonGroup(QWidget* parent, int placeCount, std::initializer_list<Place> keys);

    QSize sizeHint() const override { return {50, 160}; }
};

/// The plate that carries the controls. A turn of the wheel ends here.
class sim_base_widget : public QWidget {
  public:
    using QWidget::QWidget;

  protected:
    void wheelEvent(QWheelEvent* event) override;
};
