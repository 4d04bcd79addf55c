/*
 * Builds four columns of a strip and a slider beside a bar, and turns touches on them into
 * signals. The strips report ticks and leave the display alone. A slider's move passes through
 * sliderValue(): intensity goes straight to the bar, while a colour channel is merged with the
 * other two from color_, shown again through setColor() and then announced.
 */
#include "bramble_ui/widgets/GraphicsItem_IRGB.h"

#include "bramble_ui/widgets/UiTheme.h"
#include "core/LogFileClass.h"

namespace {
enum Column { Intensity, Red, Green, Blue };
// Width kept free for the bar at the left; of a width of 440 the columns share 400, so each gets
// 100.
constexpr qreal barZone = 40;
}  // namespace

GraphicsItem_IRGB::GraphicsItem_IRGB(const QRectF& rect, QGraphicsItem* parent)
    : GraphicsItemRoundedRect(rect, parent),
      levelBar_(new GraphicsItemBargraph({1, 1, barZone - 2, rect.height() - 2}, this)) {
    setBrush(theme().backgroundColor);
    setPen(QPen(theme().upLook.middle, theme().penWidth));
    setRadius(theme().cornerRadius);
    setGlossVisible(false);

    const std::array<std::pair<QString, QColor>, 4> looks{
        {{tr("INT"), theme().intensityDark}, {tr("RED"), Qt::red}, {tr("GREEN"), Qt::green}, {tr("BLUE"), Qt::blue}}};
    QRectF place(barZone, 0, (width() - barZone) / 4, height());
    for (const auto& [label, color] : looks) {
        // The id is read before the column is added, so it equals the column's index in columns_,
        // which the setters rely on.
        const SliderColumn column = columns_.emplace_back(place, this, int(columns_.size()), label, color);
        connect(column.raiseLower, &GraphicsItemTouchRaiseLower::raise, this, &GraphicsItem_IRGB::encoderTick);
        // The strip reports a positive amount either way, so lowering by 2 goes out as -2.
        connect(column.raiseLower, &GraphicsItemTouchRaiseLower::lower, this,
                [this](int id, int delta) { emit encoderTick(id, -delta); });
        connect(column.slider, &GraphicsItemSlider::sliderValue, this, &GraphicsItem_IRGB::sliderValue);
        place.translate(place.width(), 0);
    }
}

void GraphicsItem_IRGB::setIntensity(qreal intensity) {
    columns_[Intensity].slider->setValue(intensity);
    levelBar_->setLevel(intensity);
}

void GraphicsItem_IRGB::setColor(const QColor& color) {
    color_ = color.isValid() ? color.toRgb() : QColor(Qt::black);
    columns_[Red].slider->setValue(color_.redF());
    columns_[Green].slider->setValue(color_.greenF());
    columns_[Blue].slider->setValue(color_.blueF());
    levelBar_->setColor(color_);
}

void GraphicsItem_IRGB::sliderValue(int column, qreal value) {
    if (column == Intensity) {
        levelBar_->setLevel(value);
        emit intChanged(value);
        return;
    }
    constexpr std::array names{"Red Slider ", "Green Slider ", "Blue Slider "};
    std::array parts{color_.redF(), color_.greenF(), color_.blueF()};
    const bool higher = value > std::exchange(parts[column - Red], float(value));
    engineLog.Write(QString(names[column - Red]) + (higher ? "higher" : "lower"), LogCode::Control);
    // The touched slider is held and ignores this write-back, so rounding in QColor can't move it
    // under the finger.
    setColor(QColor::fromRgbF(parts[0], parts[1], parts[2]));
    emit colorChanged(color_);
}
