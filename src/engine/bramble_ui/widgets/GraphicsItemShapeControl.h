#pragma once

#include <vector>

#include "bramble_ui/widgets/LevelControls.h"

/// Iris, zoom and edge of the selected lights, each with a raise/lower strip and a slider, beside a sketch of the
/// beam that they make. Its three modes look alike.
class GraphicsItemShapeControl : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    GraphicsItemShapeControl(const QRectF& rect, QGraphicsItem* parent, const QVariant& id = {});

    int mode() const { return mode_; }
    void setMode(int mode) { mode_ = mode; }

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  private:
    QRectF beamArea() const;

    std::vector<SliderColumn> columns_;
    int mode_ = 0;
};
