#pragma once

#include <QWidget>
#include <optional>

/// An encoder of the simulated surface: a knob in its lit ring, turned by dragging round it or by the mouse wheel.
class SimulationEncoder : public QWidget {
    Q_OBJECT

  public:
    static constexpr int stepsPerTurn = 24;

    SimulationEncoder(QWidget* parent, int index) : QWidget(parent), index_(index) {}

    int index() const { return index_; }
    /// Emits the ticks, positive clockwise, and turns the knob by them.
    void rotate(int ticks);
    int position() const { return position_; }
    QColor color() const { return color_; }
    void setColor(const QColor& color);
    /// What the encoder controls, and its value; not drawn.
    void setName(const QString& name) { setAccessibleName(name); }
    void setValueText(const QString& text) { setAccessibleDescription(text); }

    QSize sizeHint() const override { return {60, 60}; }

  signals:
    void encoderTick(int ticks);

  protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

  private:
    const int index_;
    QColor color_ = Qt::blue;
    std::optional<QPoint> dragOrigin_;
    int position_ = 0;
    int wheelRemainder_ = 0;
};
