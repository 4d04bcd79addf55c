/*
 * Turns dragging and wheel movement into whole ticks, and draws the knob at the resulting
 * position. Both kinds of input end in rotate, which emits the ticks before it moves the knob, so
 * a directly connected slot still reads the old position.
 */
#include "bramble_ui/frame/surface/SimulationEncoder.h"

#include <QMouseEvent>
#include <QPainter>

#include "bramble_ui/widgets/Resources.h"

namespace {
constexpr int pixelsPerTick = 6;
}

void SimulationEncoder::rotate(int ticks) {
    emit encoderTick(ticks);
    // Adding a whole turn keeps the result within 0 to 23 for turns to the left: from 2, -5 ticks
    // give 21.
    position_ = (position_ + ticks % stepsPerTurn + stepsPerTurn) % stepsPerTurn;
    update();
}

void SimulationEncoder::setColor(const QColor& color) {
    if (std::exchange(color_, color) != color) update();
}

void SimulationEncoder::paintEvent(QPaintEvent*) {
    const int radius = (std::min(width(), height()) - 2) / 2;
    if (radius < 2) return;
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter.translate(QRectF(rect()).center());
    painter.setBrush(color_);
    painter.setPen(QPen(Qt::black, 2));
    painter.drawEllipse(QPointF(), radius - 1.5, radius - 1.5);
    // Only the picture drawn after this turns, by 15 degrees a step.
    painter.rotate(position_ * 360.0 / stepsPerTurn);
    const QRect knob(-radius, -radius, 2 * radius, 2 * radius);
    painter.drawPixmap(knob, ui::icon(":/images/controlsurface/transparent/encoder3.png", knob.size()));
}

void SimulationEncoder::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) dragOrigin_ = event->pos();
}

void SimulationEncoder::mouseReleaseEvent(QMouseEvent*) { dragOrigin_.reset(); }

void SimulationEncoder::mouseMoveEvent(QMouseEvent* event) {
    if (!dragOrigin_) return;
    const QPoint pointer = event->pos();
    const QPoint moved = pointer - *dragOrigin_;
    // Clockwise is to the right along the top, and downwards along the right side.
    const int across = (pointer.y() <= height() / 2 ? moved.x() : -moved.x()) / pixelsPerTick;
    const int along = (pointer.x() <= width() / 2 ? -moved.y() : moved.y()) / pixelsPerTick;
    // An axis keeps its origin until it has yielded a tick, so slow movements of less than 6
    // pixels add up.
    if (across != 0) dragOrigin_->setX(pointer.x());
    if (along != 0) dragOrigin_->setY(pointer.y());
    if (across + along != 0) rotate(across + along);
}

void SimulationEncoder::wheelEvent(QWheelEvent* event) {
    if (event->angleDelta().y() == 0) return event->ignore();
    // A wheel may send parts of a notch: three events of 50 give one tick and leave 30.
    wheelRemainder_ += event->angleDelta().y();
    const int notches = wheelRemainder_ / QWheelEvent::DefaultDeltasPerStep;
    wheelRemainder_ %= QWheelEvent::DefaultDeltasPerStep;
    if (notches != 0) rotate(notches);
}
