#pragma once

#include <QPushButton>

#include "core/ConsoleControls.h"

/// A key of the simulated surface: a dark cap whose legend is lit by the key's lamp. It keeps the lamp's colour and
/// blink pattern for the real key too, and never takes the keyboard's focus.
class SimulationButton : public QPushButton {
    Q_OBJECT

  public:
    enum class Cap { Smile, Frown, EncoderLeft, EncoderRight };

    SimulationButton(QWidget* parent, ConsoleKeyCode code, Cap cap = Cap::Smile);

    ConsoleKeyCode code() const { return code_; }
    QColor ledColor() const { return ledColor_; }
    void setLedColor(const QColor& color);
    quint32 blinkPattern() const { return pattern_; }
    void setBlinkPattern(quint32 pattern) { pattern_ = pattern; }
    /// Without a legend the button's text is drawn.
    void setLegendIcon(const QString& path);

    /// With `notify` it emits pressed or released, as under the mouse.
    void setPressed(bool down, bool notify);
    QSize sizeHint() const override { return {51, 30}; }
    QSize minimumSizeHint() const override { return {17, 10}; }

  public slots:
    /// One step of the blink pattern.
    void flashTimer();

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    void paintCap(QPainter& painter, const QRect& area) const;
    void paintLegend(QPainter& painter, const QRect& area) const;

    const ConsoleKeyCode code_;
    const QString capPath_;
    QString legendPath_;
    QColor ledColor_;
    quint32 pattern_ = Blink::steady;
    int phase_ = 0;
    bool isLit_ = true;
};
