/*
 * Shows what an encoder controls and, where editionFlag is set, stands in for the encoder itself.
 * Without the flag a press goes on to GraphicsButton, and paint() draws the value beside a knob.
 * With it, zoneRect() cuts the item into five zones, and both mousePressEvent() and paintZones()
 * go by them, so that drawing and touch agree. A press stores its zone in pressed_; drags turn the
 * drum only while that is the knob's zone, and touchEnded() clears it.
 */
#include "bramble_ui/widgets/GraphicsItemEncoderBubble.h"

#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"

namespace {
/// One above the other, or side by side where there is no room for two lines.
std::pair<QRectF, QRectF> placesOfTwoTexts(const QRectF& area, qreal firstWidth) {
    // The steppers pass a third of the bubble's height less 8: a bubble 120 high gives 32 and two
    // lines, one 90 high gives 22 and a single line.
    constexpr qreal twoLineHeight = 28;
    QRectF first = area, second = area;
    if (area.height() >= twoLineHeight) {
        first.setHeight(area.height() * 0.45);
        second.setTop(first.bottom());
    } else {
        // The second text keeps at least a quarter: of 160 units, a first text 130 wide gets 120,
        // which leaves 40.
        first.setWidth(std::min(std::ceil(firstWidth), area.width() * 3 / 4));
        second.setLeft(first.right());
    }
    return {first, second};
}
}  // namespace

GraphicsItemEncoderBubble::GraphicsItemEncoderBubble(const QRectF& rect, QGraphicsItem* parent, const QString& text,
                                                     const QVariant& value)
    : GraphicsButton(rect, parent, text, value) {
    setGlossVisible(false);
    setBrushUp(theme().bubbleColor);
}

void GraphicsItemEncoderBubble::setKnobLeft(bool left) {
    if (left == isKnobLeft()) return;
    setLabelLeft(left);
    // Takes along the texts set so far; those set later go by textsOnTheRight(). With editionFlag
    // both small texts stay on the left, where paintZones() reads them.
    if (!editionFlag) mirrorSmallTexts();
}

bool GraphicsItemEncoderBubble::textsOnTheRight() const { return isKnobLeft() && !editionFlag; }

void GraphicsItemEncoderBubble::setUpperText(const QString& text) {
    textsOnTheRight() ? setTopRightText(text) : setTopLeftText(text);
}

void GraphicsItemEncoderBubble::setLowerText(const QString& text) {
    textsOnTheRight() ? setBottomRightText(text) : setBottomLeftText(text);
}

QRectF GraphicsItemEncoderBubble::zoneRect(Zone zone) const {
    // In a bubble of 200 by 90 with the knob on the left, the knob has 0 to 50 over the full
    // height. The rest is three rows of 30: the list from 50 to 125 and home from 125 to 200 on
    // top, then increment, then decrement.
    const qreal strip = width() / 4;
    const QRectF row(isKnobLeft() ? strip : 0, 0, 3 * strip, height() / 3);
    if (zone == Zone::Knob) return {isKnobLeft() ? 0 : row.right(), 0, strip, height()};
    if (zone == Zone::Increment) return row.translated(0, row.height());
    if (zone == Zone::Decrement) return row.translated(0, 2 * row.height());
    const bool leftHalf = (zone == Zone::List) == isKnobLeft();  // the list lies next to the knob
    return {leftHalf ? row.left() : row.center().x(), 0, row.width() / 2, row.height()};
}

void GraphicsItemEncoderBubble::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    if (!editionFlag) return GraphicsButton::mousePressEvent(event);
    if (event->button() != Qt::LeftButton) return;
    constexpr std::array zones{Zone::Knob, Zone::List, Zone::Home, Zone::Increment, Zone::Decrement};
    // Neighbouring zones share an edge, and contains() counts edges in, so the order of the array
    // decides there.
    const auto hit = std::ranges::find_if(zones, [&](Zone zone) { return zoneRect(zone).contains(event->pos()); });
    if (hit == zones.end()) return;
    change(pressed_, std::optional(*hit));
    // Begun in every zone, though mouseMoveEvent() moves it for the knob's alone.
    drum_.begin(event->pos().y());
    if (*hit == Zone::List) emit listPressed(buttonValue());
    if (*hit == Zone::Home) emit homePressed(buttonValue());
    if (*hit == Zone::Increment) emit incrementValue(id());
    if (*hit == Zone::Decrement) emit decrementValue(id());
}

void GraphicsItemEncoderBubble::mouseMoveEvent(QGraphicsSceneMouseEvent* event) {
    // Without editionFlag no press sets pressed_, so this stays at 0.
    const int steps = pressed_ == Zone::Knob ? drum_.moveTo(event->pos().y()) : 0;
    if (steps == 0) return;
    update();
    emit mouseWheel(id(), steps);
}

void GraphicsItemEncoderBubble::mouseReleaseEvent(QGraphicsSceneMouseEvent* event) {
    // With editionFlag the button was not told of the press, so it is not told of the release
    // either; pressed_ is left to touchEnded().
    if (!editionFlag) GraphicsButton::mouseReleaseEvent(event);
}

void GraphicsItemEncoderBubble::touchEnded() {
    change(pressed_, {});
    GraphicsButton::touchEnded();
}

void GraphicsItemEncoderBubble::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    paintFace(painter);
    if (editionFlag) return paintZones(painter);

    QRectF value = paintDecorations(painter, innerRect());
    // A bubble of 120 by 60 gets a knob of min(40, 30, 30) = 30.
    const qreal side = std::min({40.0, width() / 4, height() / 2});
    const qreal x = isKnobLeft() ? value.left() + side / 2 : value.right() - side / 2;
    // It keeps clear of the corner icon.
    const qreal y = cornerIcon().isNull() ? value.center().y() : height() - theme().padding - side / 2;
    ui::drawKnob(painter, ui::squareAt({x, y}, side), knobNumber_);
    isKnobLeft() ? value.adjust(side, 0, 0, 0) : value.adjust(0, 0, -side, 0);
    ui::drawLabel(painter, value, shownText(), textFont(), shownTextColor());
}

void GraphicsItemEncoderBubble::paintZones(QPainter* painter) const {
    const UiTheme& look = theme();
    ui::drawDrum(painter, ui::inset(zoneRect(Zone::Knob), look.gap), drum_.ribOffset());

    const qreal side = std::min(24.0, height() / 3 - 2 * look.gap);
    const auto paintZone = [&](Zone zone, const QString& icon) {
        const QRectF face = ui::inset(zoneRect(zone), look.gap);
        const Look& state = pressed_ == zone ? look.downLook : look.upLook;
        ui::drawFace(painter, face, state.middle, QPen(state.border, look.penWidth), look.cornerRadius);
        const bool stepper = zone == Zone::Increment || zone == Zone::Decrement;
        const qreal x = stepper ? face.right() - look.padding - side / 2 : face.center().x();
        ui::drawIcon(painter, ui::squareAt({x, face.center().y()}, side), icon);
    };
    if (listShown_) paintZone(Zone::List, ":/images/icons/attribute_popup.png");
    if (homeShown_) paintZone(Zone::Home, ":/images/icons/home_all.png");
    paintZone(Zone::Increment, ":/images/icons/spinner_down.png");
    paintZone(Zone::Decrement, ":/images/icons/spinner_up.png");

    // Label and value stand on the upper stepper, the two small texts on the lower.
    const auto paintTexts = [&](Zone zone, const QString& first, const QString& second, const QFont& secondFont) {
        // The right side is kept free for the icon that paintZone() sets at that end of a stepper.
        const QRectF area = zoneRect(zone).adjusted(look.padding + look.gap, 4, -side - 2 * look.padding, -4);
        const auto [firstPlace, secondPlace] = placesOfTwoTexts(area, ui::textWidth(first, look.font12px));
        ui::drawLabel(painter, firstPlace, first, look.font12px, look.captionColor);
        ui::drawLabel(painter, secondPlace, second, secondFont, shownTextColor());
    };
    paintTexts(Zone::Increment, topTexts().centre, shownText(), textFont());
    paintTexts(Zone::Decrement, topTexts().left, bottomTexts().left, look.font12px);
}
