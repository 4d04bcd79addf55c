#pragma once

#include <vector>

#include "bramble_ui/widgets/LevelControls.h"

/// Intensity, red, green and blue (columns 0 to 3), each with a raise/lower strip and a slider, beside a bar that
/// shows the result. The setters only show: the signals come from touches alone.
class GraphicsItem_IRGB : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    GraphicsItem_IRGB(const QRectF& rect, QGraphicsItem* parent);

    /// 0 to 1.
    void setIntensity(qreal intensity);
    QColor color() const { return color_; }
    void setColor(const QColor& color);

  signals:
    void encoderTick(int column, int ticks);
    void colorChanged(QColor color);
    void intChanged(qreal intensity);

  private:
    void sliderValue(int column, qreal value);

    std::vector<SliderColumn> columns_;
    GraphicsItemBargraph* levelBar_;
    QColor color_ = Qt::black;
};
