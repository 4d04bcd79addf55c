/*
 * Shows three beam attributes as columns of controls beside a sketch of the beam. The table of
 * attributes sets the order of the columns, and the sketch and showAttribute both find a column by
 * its place in that table. User input leaves as signals with the attribute's id, while values from
 * outside come in through showAttribute; the sliders themselves hold the values that the sketch is
 * drawn from.
 */
#include "bramble_ui/widgets/GraphicsItemShapeControl.h"

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
struct BeamAttribute {
    int id;  ///< the library's
    const char* label;
};
// Indices into the table below and so into the columns: both must keep the same order.
enum { Iris, Zoom, Edge };
constexpr std::array<BeamAttribute, 3> attributes{{
    {27, QT_TRANSLATE_NOOP("GraphicsItemShapeControl", "IRIS")},
    {9, QT_TRANSLATE_NOOP("GraphicsItemShapeControl", "ZOOM")},
    {22, QT_TRANSLATE_NOOP("GraphicsItemShapeControl", "EDGE")},
}};
}  // namespace

GraphicsItemShapeControl::GraphicsItemShapeControl(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : GraphicsItemRoundedRect(rect, parent) {
    setId(id);
    setBrush(theme().backgroundColor);
    setGlossVisible(false);
    // The columns share what the sketch leaves: at a width of 300 it ends at 103, and each column
    // gets a third of 197.
    QRectF place(beamArea().right(), 0, (width() - beamArea().right()) / attributes.size(), height());
    for (const BeamAttribute& attribute : attributes) {
        const SliderColumn column =
            columns_.emplace_back(place, this, attribute.id, tr(attribute.label), theme().shapeColor);
        connect(column.slider, &GraphicsItemSlider::sliderValue, this, [this] { update(beamArea()); });
        connect(column.slider, &GraphicsItemSlider::sliderValue, this, &GraphicsItemShapeControl::attributeMoved);
        connect(column.raiseLower, &GraphicsItemTouchRaiseLower::raise, this,
                &GraphicsItemShapeControl::attributeStepped);
        // Both directions share one signal: a lower by 2 goes out as -2.
        connect(column.raiseLower, &GraphicsItemTouchRaiseLower::lower, this,
                [this](int attribute, int delta) { emit attributeStepped(attribute, -delta); });
        place.translate(place.width(), 0);
    }
}

QList<int> GraphicsItemShapeControl::attributeIds() {
    QList<int> ids;
    for (const BeamAttribute& attribute : attributes) ids << attribute.id;
    return ids;
}

void GraphicsItemShapeControl::showAttribute(int attribute, std::optional<qreal> share) {
    const qsizetype index = attributeIds().indexOf(attribute);
    if (index < 0) return;
    const auto [raiseLower, slider] = columns_[index];
    // Comparing what the slider holds before and after spares the sketch a repaint when the value
    // stays the same.
    const qreal before = slider->value();
    slider->setValue(share.value_or(0));
    if (slider->value() != before) update(beamArea());
    for (QGraphicsItem* item : std::array<QGraphicsItem*, 2>{raiseLower, slider}) {
        item->setEnabled(share.has_value());
        item->setOpacity(share ? 1 : 0.3);
    }
}

QRectF GraphicsItemShapeControl::beamArea() const { return {3, 3, std::round(width() / 3), height() - 6}; }

void GraphicsItemShapeControl::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    const UiTheme& look = theme();
    paintFace(painter);
    const QRectF area = beamArea();
    ui::drawFace(painter, area, look.controlLook.middle, QPen(look.shapeDark, look.penWidth), look.controlRadius);

    const auto value = [this](int column) { return columns_[column].slider->value(); };
    const qreal widest = std::min(area.width(), area.height()) / 2 - 2 * look.padding;
    // Zoom sets the cone and iris the lit part of it. If the widest radius is 100 and both are at
    // 0.5, the cone is 67.5 and the spot 57.5% of that, about 38.8.
    const qreal cone = widest * std::lerp(0.35, 1.0, value(Zoom));
    const qreal spot = cone * std::lerp(0.15, 1.0, value(Iris));
    QRadialGradient beam(area.center(), spot);
    // At edge 0 the light stays full up to 98% of the spot and ends sharply; at 1 it fades from
    // 30% on. The last colour is that of the panel and continues past the spot, so the rest of the
    // cone looks empty inside its dashed outline.
    beam.setStops(
        {{0, look.captionColor}, {std::lerp(0.98, 0.3, value(Edge)), look.captionColor}, {1, look.controlLook.middle}});

    const ui::PainterScope scope(painter);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(QPen(look.scaleColor, look.penWidth, Qt::DashLine));
    painter->setBrush(beam);
    painter->drawEllipse(area.center(), cone, cone);
}
