#pragma once

#include <vector>

#include "bramble_ui/widgets/LevelControls.h"

/// Iris, zoom and edge of the selected lights, each with a raise/lower strip and a slider, beside a sketch of the
/// beam that they make. Its three modes look alike. Attributes are named by the library's ids; a share is 0 to 1 of
/// an attribute's range.
class GraphicsItemShapeControl : public GraphicsItemRoundedRect {
    Q_OBJECT

  public:
    GraphicsItemShapeControl(const QRectF& rect, QGraphicsItem* parent, const QVariant& id = {});

    int mode() const { return mode_; }
    void setMode(int mode) { mode_ = mode; }
    static QList<int> attributeIds();
    /// Without a share the selection lacks the attribute: its column is dimmed and takes no touches.
    void showAttribute(int attribute, std::optional<qreal> share);

    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

  signals:
    void attributeStepped(int attribute, int ticks);
    void attributeMoved(int attribute, qreal share);

  private:
    QRectF beamArea() const;

    std::vector<SliderColumn> columns_;
    int mode_ = 0;
};
