/*
 * Sets up the fader's range and steps, remembers the value before the last change, and draws the
 * channel picture beneath what QSlider paints.
 */
#include "bramble_ui/frame/surface/SimulationSlider.h"

#include <QPainter>

#include "bramble_ui/widgets/Resources.h"
#include "core/Level.h"

SimulationSlider::SimulationSlider(QWidget* parent, ConsoleFaderId id) : QSlider(Qt::Vertical, parent), id_(id) {
    setRange(0, fullLevel);
    setSingleStep(fullLevel / 100);
    setPageStep(fullLevel / 10);
    setContentsMargins(5, 5, 5, 5);
    setFocusPolicy(Qt::NoFocus);
}

void SimulationSlider::sliderChange(SliderChange change) {
    // This runs before valueChanged is emitted, and also while signals are blocked. After 0, 50
    // and 80, valueBefore_ is 50.
    if (change == SliderValueChange) valueBefore_ = std::exchange(lastValue_, value());
    QSlider::sliderChange(change);
}

void SimulationSlider::paintEvent(QPaintEvent* event) {
    {
        // The inner block ends this painter before QSlider opens its own on the same widget.
        QPainter painter(this);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        painter.drawPixmap(rect(), ui::icon(":/images/controlsurface/transparent/SliderChannelClean.png"));
    }
    QSlider::paintEvent(event);
}
