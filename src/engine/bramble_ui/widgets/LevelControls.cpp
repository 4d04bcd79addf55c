/*
 * Draws and runs the touch controls for a level: bar, fader, raise/lower strip and drum. A press
 * sets the state of a drag or a hold, moves or timer ticks work from it and emit signals, and
 * touchEnded() clears it for the fader and the strip. Setters change what is shown without
 * emitting, so a caller can feed back a value it was just sent. SliderColumn pairs a strip with a
 * fader under one id, so that both report the same column.
 */
#include "bramble_ui/widgets/LevelControls.h"

#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr qreal widestControl = 60;
constexpr qreal handleHeight = 50;
// The pause before the first repeat is longer, so that a short tap makes a single step.
constexpr int firstRepeatMs = 400, repeatMs = 80;
constexpr int repeatsPerLargerStep = 12, largestStep = 4;
}  // namespace

GraphicsItemBargraph::GraphicsItemBargraph(const QRectF& rect, QGraphicsItem* parent)
    : GraphicsItemRoundedRect(rect, parent) {
    setBrush(theme().backgroundColor);
    setGlossVisible(false);
}

void GraphicsItemBargraph::setColor(const QColor& color) {
    const QColor shown = color.isValid() ? color : Qt::white;  // a dimmer has none
    // valueF() is the largest of the three channels. Something like 10, 5, 0 out of 255 comes to
    // 0.04 and is shown as grey, so that the bar's level can still be seen.
    change(color_, shown.valueF() >= 0.05f ? shown : QColor::fromRgbF(0.2f, 0.2f, 0.2f));
}

void GraphicsItemBargraph::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    paintFace(painter);
    const QRectF frame = ui::inset(rect(), std::round(width() / 10));
    ui::drawFace(painter, frame, theme().controlLook.middle, QPen(theme().scaleColor, theme().penWidth), 4);
    ui::drawBar(painter, ui::inset(frame, 3), level_, color_);
}

GraphicsItemSlider::GraphicsItemSlider(const QRectF& rect, QGraphicsItem* parent, const QString& topText,
                                       const QString& bottomText, qreal value)
    : GraphicsItemRoundedRect(rect, parent),
      topText_(topText),
      bottomText_(bottomText),
      fillColor_(theme().faderColor),
      value_(std::clamp(value, 0.0, 1.0)) {
    setPen(QPen(theme().controlLook.border, theme().penWidth));
    setBrush(theme().controlLook.gradient);
    setRadius(theme().cornerRadius);
    setGlossVisible(false);
}

void GraphicsItemSlider::setValue(qreal value) {
    // A value that arrives during a hold is dropped, not kept for later; the next call after the
    // release shows again.
    if (!grip_) change(value_, std::clamp(value, 0.0, 1.0));
}

QRectF GraphicsItemSlider::handleRect() const {
    const qreal handleWidth = std::min(width(), widestControl);
    // The handle's top edge travels over the height less the handle's own: at a height of 300 it
    // runs from 250 for value 0 up to 0 for value 1, and 0.25 puts it at 187.5.
    return {(width() - handleWidth) / 2, (1 - value_) * (height() - handleHeight), handleWidth, handleHeight};
}

void GraphicsItemSlider::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    const qreal onHandle = event->pos().y() - handleRect().top();
    // A touch on the handle keeps its distance from the top edge, so nothing jumps; any other
    // touch takes the handle by its middle.
    change(grip_, {onHandle >= 0 && onHandle <= handleHeight ? onHandle : handleHeight / 2});
    // Only a touch beside the handle moves it at once. At a height of 300 and value 0, a touch at
    // 100 is held at 25, which gives 1 - (100 - 25) / 250 = 0.7.
    if (*grip_ != onHandle) mouseMoveEvent(event);
}

void GraphicsItemSlider::mouseMoveEvent(QGraphicsSceneMouseEvent* event) {
    const qreal travel = height() - handleHeight;
    // Without a press there is no grip to measure from, and a slider no taller than its handle
    // would divide by zero or run backwards.
    if (!grip_ || travel <= 0) return;
    if (change(value_, std::clamp(1 - (event->pos().y() - *grip_) / travel, 0.0, 1.0))) {
        emit sliderValue(sliderId_, value_);
    }
}

void GraphicsItemSlider::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    const UiTheme& look = theme();
    paintFace(painter);
    // The track stops half a handle short of either end, so that the top of the bar meets the
    // handle's middle: at a height of 300 and value 0.25 both lie at 212.5.
    const QRectF track = rect().adjusted(width() / 2 - 5, handleHeight / 2, 5 - width() / 2, -handleHeight / 2);
    for (int tenth = 0; tenth <= 10; ++tenth) {
        // The marks at 0, 5 and 10 tenths are longer than the rest; a narrow slider shortens them
        // to stay within its padding.
        const qreal reach = std::min(width() / 2 - look.padding, tenth % 5 ? 14.0 : 20.0);
        const qreal y = std::round(track.top() + track.height() * tenth / 10);
        painter->fillRect(QRectF(width() / 2 - reach, y, 2 * reach, 1), look.scaleColor);
    }
    // Two pixels larger than the track and filled to the top, this makes the rim and the empty
    // part of the bar.
    ui::drawBar(painter, ui::inset(track, -2), 1, look.bubbleColor);
    ui::drawBar(painter, track, value_, fillColor_);
    const QRectF texts = ui::inset(rect(), look.gap);
    ui::drawLine(painter, texts, topText_, look.font12px, look.captionColor, Qt::AlignHCenter | Qt::AlignTop);
    ui::drawLine(painter, texts, bottomText_, look.font12px, look.captionColor, Qt::AlignHCenter | Qt::AlignBottom);

    const QRectF handle = ui::inset(handleRect(), 2).toRect();
    const Look& state = grip_ ? look.downLook : look.upLook;
    ui::drawFace(painter, handle, state.middle, QPen(state.border, look.penWidth), radius());
    ui::drawGloss(painter, ui::inset(handle, 1), radius());
    ui::drawNumber(painter, handle, QString::number(qRound(value_ * 100)), look.font18px, state.text);
}

GraphicsItemTouchRaiseLower::GraphicsItemTouchRaiseLower(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : GraphicsItemRoundedRect(rect, parent), controlId_(id.toInt()) {
    setId(id);
    setBrush(theme().upLook.middle);
    setRadius(theme().cornerRadius);
    // The first timeout switches to the short interval. Repeats 1 to 11 make steps of 1, the 12th
    // begins steps of 2, the 24th of 3, and from the 36th on they stay at 4.
    connect(&repeatTimer_, &QTimer::timeout, this, [this] {
        repeatTimer_.setInterval(repeatMs);
        step(direction_ * std::min(1 + ++repeats_ / repeatsPerLargerStep, largestStep));
    });
}

// The sign picks the signal and the amount is passed on as positive; 0 emits nothing.
void GraphicsItemTouchRaiseLower::step(int delta) {
    if (delta > 0) emit raise(controlId_, delta);
    if (delta < 0) emit lower(controlId_, -delta);
}

void GraphicsItemTouchRaiseLower::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    change(direction_, event->pos().y() < height() / 2 ? 1 : -1);
    repeats_ = 0;
    // Also sets the interval back to the long first one, which the last hold may have left at the
    // short one.
    repeatTimer_.start(firstRepeatMs);
    // The first step comes with the press itself, not with the timer.
    step(direction_);
}

void GraphicsItemTouchRaiseLower::touchEnded() {
    repeatTimer_.stop();
    change(direction_, 0);
}

void GraphicsItemTouchRaiseLower::wheelEvent(QGraphicsSceneWheelEvent* event) {
    // A wheel turn takes the same way as a touch, but starts no timer and doesn't light a half as
    // held.
    step(takeWheelTicks(wheelRemainder_, event));
}

void GraphicsItemTouchRaiseLower::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    constexpr qreal plateHeight = 26;
    const UiTheme& look = theme();
    const QRectF plate(0, std::round((height() - plateHeight) / 2), width(), plateHeight);
    // The colour is on the plate alone: a whole strip of pure green would light the room.
    ui::drawFace(painter, plate, brush(), Qt::NoPen, radius());
    ui::drawNumber(painter, ui::inset(plate, look.gap), label_, look.font14px, ui::textColorOn(brush().color()));

    // The painted halves leave out the plate, yet a touch on the plate counts as well:
    // mousePressEvent() divides the whole strip at its middle.
    for (const int direction : {1, -1}) {
        const QRectF half = direction > 0 ? QRectF(0, 0, width(), plate.top() - look.gap)
                                          : rect().adjusted(0, plate.bottom() + look.gap, 0, 0);
        const bool held = direction == direction_;
        ui::drawFace(painter, half, (held ? look.downLook : look.upLook).middle,
                     QPen(held ? look.downLook.border : brush().color(), look.penWidth), radius());
        ui::drawIcon(painter, ui::squareAt(half.center(), std::min(36.0, width() - 2 * look.padding)),
                     direction > 0 ? ":/images/icons/arrow_up.png" : ":/images/icons/arrow_down.png");
    }
}

GraphicsItemLevelWheel::GraphicsItemLevelWheel(const QRectF& rect, QGraphicsItem* parent)
    : GraphicsItemRoundedRect(rect, parent),
      fullButton_(new GraphicsButton({}, this, tr("FULL"))),
      outButton_(new GraphicsButton({}, this, tr("OUT"))) {
    connect(fullButton_, &GraphicsButton::buttonDown, this, &GraphicsItemLevelWheel::full);
    connect(outButton_, &GraphicsButton::buttonDown, this, &GraphicsItemLevelWheel::out);
    // The buttons start with empty rectangles and get their places here. The class is named
    // because a virtual call in a constructor wouldn't reach a further subclass anyway.
    GraphicsItemLevelWheel::resized();
}

void GraphicsItemLevelWheel::resized() {
    // A quarter of the height, but no more than 50: at a height of 160 each button is 40 high, and
    // one pixel stays free above FULL and below OUT.
    const QRectF top(1, 1, width() - 2, std::min(50.0, std::round(height() / 4)));
    fullButton_->setRect(top);
    outButton_->setRect(top.translated(0, height() - top.height() - 2));
}

void GraphicsItemLevelWheel::mousePressEvent(QGraphicsSceneMouseEvent* event) { drum_.begin(event->pos().y()); }

void GraphicsItemLevelWheel::mouseMoveEvent(QGraphicsSceneMouseEvent* event) {
    // moveTo() measures from where begin() was called on the press. Moves that yield no step
    // neither repaint nor emit.
    const int steps = drum_.moveTo(event->pos().y());
    if (steps == 0) return;
    update();
    emit mouseWheel(id(), steps);
}

void GraphicsItemLevelWheel::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    // Room for a button with a gap on either side, taken off at both ends since the two buttons
    // are equally high.
    const qreal button = fullButton_->height() + 2 * theme().gap;
    ui::drawDrum(painter, rect().adjusted(theme().gap, button, -theme().gap, -button), drum_.ribOffset());
}

SliderColumn::SliderColumn(const QRectF& column, QGraphicsItem* parent, int id, const QString& label,
                           const QColor& color) {
    const qreal gap = theme().gap;
    // A column 100 wide gives each control 47. In wide columns both stop at 60 and stay together
    // at the middle, with the rest of the width left empty outside.
    const QSizeF size(int(std::min((column.width() - 6) / 2, widestControl)), column.height() - 6);
    // The strip ends half a gap left of this line and the slider begins half a gap right of it.
    const QPointF seam(std::round(column.center().x()), column.top() + 3);
    raiseLower = new GraphicsItemTouchRaiseLower({seam - QPointF(size.width() + gap / 2, 0), size}, parent, id);
    raiseLower->setLabel(label);
    raiseLower->setBrush(color);
    slider = new GraphicsItemSlider({seam + QPointF(gap / 2, 0), size}, parent);
    slider->setSliderId(id);
    slider->setFillColor(color);
}
