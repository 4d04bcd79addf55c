#pragma once

#include <QSlider>

#include "core/ConsoleControls.h"

/// A fader of the simulated surface, from 0 to fullLevel. The style sheet draws its groove and its handle.
class SimulationSlider : public QSlider {
    Q_OBJECT

  public:
    SimulationSlider(QWidget* parent, ConsoleFaderId id);

    ConsoleFaderId sliderId() const { return id_; }
    /// Where it stood before its last move, also if nobody was told of that.
    int valueBefore() const { return valueBefore_; }
    /// What the fader controls; not drawn.
    QString label() const { return accessibleName(); }
    void setLabel(const QString& label) { setAccessibleName(label); }

    QSize sizeHint() const override { return {50, 160}; }

  protected:
    void sliderChange(SliderChange change) override;
    void paintEvent(QPaintEvent* event) override;

  private:
    const ConsoleFaderId id_;
    int lastValue_ = 0;
    int valueBefore_ = 0;
};
