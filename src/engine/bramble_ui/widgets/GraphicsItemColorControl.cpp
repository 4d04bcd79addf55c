/*
 * Lets the operator choose a colour, an amount and a colour mode by touch, wheel or encoder.
 * zoneAt maps a touch or wheel position to a zone; a drag keeps the zone in which it began, while
 * the wheel passes its ticks to encoderTick, where a zone's number serves as the encoder's.
 * Effective input ends in announce, which repaints and emits colorSelected; setColor doesn't emit
 * it. Saturation and value are shown together as one depth, so depth and setDepth have to stay in
 * step with colorAt.
 */
#include "bramble_ui/widgets/GraphicsItemColorControl.h"

#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"

namespace {
constexpr qreal band = 70;  ///< what the mode buttons, the side bar and the bottom bar each take
constexpr qreal spacing = 6;
constexpr qreal knobSide = 20;
constexpr int hueCount = 360;
// Depth runs from 0, white, over 255, the pure colour, to 511, black.
constexpr int fullColorDepth = 255, blackDepth = 511;
constexpr int depthPerTick = 5;
// Indexed by Mode, so the order must follow that enum. The length also sets how many buttons share
// the width.
constexpr std::array modeNames{QT_TRANSLATE_NOOP("GraphicsItemColorControl", "Single Color"),
                               QT_TRANSLATE_NOOP("GraphicsItemColorControl", "Rbw Mir L"),
                               QT_TRANSLATE_NOOP("GraphicsItemColorControl", "Rbw Mir R"),
                               QT_TRANSLATE_NOOP("GraphicsItemColorControl", "Rainbow"),
                               QT_TRANSLATE_NOOP("GraphicsItemColorControl", "Spread")};
constexpr int modeCount = int(modeNames.size());

QColor colorAt(int hue, int depth) {
    // First saturation rises, then value falls: depth 100 gives saturation 100 and value 255,
    // depth 400 gives 255 and 111.
    return QColor::fromHsv(hue, std::min(depth, fullColorDepth), std::min(blackDepth - depth, 255));
}

const QImage& fieldImage() {
    // Built once, on first use, with one pixel for each hue and depth; drawing stretches it to the
    // field.
    static const QImage image = [] {
        QImage field(hueCount, blackDepth + 1, QImage::Format_RGB32);
        for (int depth = 0; depth <= blackDepth; ++depth) {
            for (int hue = 0; hue < hueCount; ++hue) field.setPixel(hue, depth, colorAt(hue, depth).rgb());
        }
        return field;
    }();
    return image;
}

const QImage& hueStrip() {
    static const QImage image = fieldImage().copy(0, fullColorDepth, hueCount, 1);
    return image;
}

void drawStretched(QPainter* painter, const QRectF& rect, const QImage& image) {
    QBrush fill(image);
    // A texture starts at the origin and repeats, so it is scaled to the rectangle and moved to
    // its corner. In this order the scaling doesn't affect the offset. As a brush it also takes
    // the shape of the face.
    fill.setTransform(QTransform::fromTranslate(rect.x(), rect.y())
                          .scale(rect.width() / image.width(), rect.height() / image.height()));
    ui::drawFace(painter, rect, fill, QPen(theme().controlLook.border, theme().penWidth), theme().controlRadius);
}

/// How far `place` lies from `from` towards `from + length`, in whole parts of `count`.
int share(qreal place, qreal from, qreal length, int count) {
    // A finger beyond either end counts as at that end. For place 150, from 100, length 200 and
    // count 359 the result is 0.25 * 359, rounded to 90.
    return qRound(std::clamp((place - from) / length, 0.0, 1.0) * count);
}
}  // namespace

GraphicsItemColorControl::GraphicsItemColorControl(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : GraphicsItemRect(rect, parent, id) {
    setBrush(theme().controlLook.middle);
    setRadius(theme().controlRadius);
    hueStrip();  // made now, not in the first paint
}

QRectF GraphicsItemColorControl::modeButton(Mode mode) const {
    return ui::inset({int(mode) * width() / modeCount, 0, width() / modeCount, band}, spacing);
}

QRectF GraphicsItemColorControl::colourField() const {
    return rect().adjusted(band + spacing, band + spacing, -spacing, -band);
}

QRectF GraphicsItemColorControl::bottomBar() const {
    return ui::inset({band, height() - band, width() - band, band}, spacing);
}

QRectF GraphicsItemColorControl::sideBar() const {
    return {spacing, band + spacing, band - 2 * spacing, colourField().height()};
}

// The top margin leaves room for the encoder's knob, the bottom one for the percentage.
QRectF GraphicsItemColorControl::amountTrack() const { return sideBar().adjusted(10, 30, -10, -24); }

void GraphicsItemColorControl::setColor(const QColor& color) {
    if (!color.isValid()) return;
    // Greys, black and white have hue -1; the last hue is then kept, so the cursor stays in its
    // column.
    if (color.hsvHue() >= 0) change(hue_, color.hsvHue() % hueCount);
    change(saturation_, color.hsvSaturation());
    change(value_, color.value());
}

// Saturation 100 with value 255 gives 100, and saturation 200 with value 100 gives 411. Black is
// tested apart: with saturation 0 it would otherwise give 0, the place of white.
int GraphicsItemColorControl::depth() const {
    // A colour that is both pale and dark is not in the field; it is shown by what it is more of.
    return value_ < saturation_ || value_ == 0 ? blackDepth - value_ : saturation_;
}

// Leaves hue_ alone and neither repaints nor emits; its callers end with announce. A colour
// outside the field lands on it at the first step: saturation 100 with value 200 has depth 100,
// and one tick makes it 105 with value 255.
void GraphicsItemColorControl::setDepth(int depth) {
    const QColor picked = colorAt(hue_, std::clamp(depth, 0, blackDepth));
    saturation_ = picked.hsvSaturation();
    value_ = picked.value();
}

void GraphicsItemColorControl::announce() {
    update();
    emit colorSelected();
}

void GraphicsItemColorControl::encoderTick(int encoder, int ticks) {
    switch (Zone(encoder)) {
        case Zone::Modes:
            mode_ = Mode(std::clamp(int(mode_) + ticks, 0, modeCount - 1));
            break;
        case Zone::Hue:
            // The hue goes round while the other zones stop at their ends. Adding hueCount covers
            // the negative remainder: hue 2 less 5 gives -3, then 357.
            hue_ = ((hue_ + ticks) % hueCount + hueCount) % hueCount;
            break;
        case Zone::Field:
            setDepth(depth() + ticks * depthPerTick);
            break;
        case Zone::Amount:
            amountPercent_ = std::clamp(amountPercent_ + ticks, 0, 100);
            break;
        default:
            return;
    }
    // Reached also when a value already stood at its end, so colorSelected doesn't prove a change.
    announce();
}

QString GraphicsItemColorControl::encoderText(int encoder) const {
    const auto percent = [](int byte) { return qRound(byte * 100 / 255.0); };
    switch (Zone(encoder)) {
        case Zone::Modes:
            return tr(modeNames[int(mode_)]);
        case Zone::Hue:
            return QString("%1°").arg(hue_);
        case Zone::Field:
            return QString("%1 / %2").arg(percent(saturation_)).arg(percent(value_));
        case Zone::Amount:
            return QString("%1%").arg(amountPercent_);
        default:
            return {};
    }
}

GraphicsItemColorControl::Zone GraphicsItemColorControl::zoneAt(QPointF place) const {
    if (place.y() < band) return Zone::Modes;
    // The border lies in the middle of the gap between field and bottom bar: at a height of 400
    // the field ends at 330, the bar starts at 336 and the split is at 333. The lower left corner,
    // which shows the colour, takes no input.
    const bool atBottom = place.y() > height() - band + spacing / 2;
    if (place.x() < band) return atBottom ? Zone::None : Zone::Amount;
    return atBottom ? Zone::Hue : Zone::Field;
}

void GraphicsItemColorControl::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    held_ = zoneAt(event->pos());
    // A mode is chosen by the press alone; in the other zones a press acts like the first move of
    // a drag.
    if (held_ != Zone::Modes) return mouseMoveEvent(event);
    mode_ = Mode(std::clamp(int(event->pos().x() * modeCount / width()), 0, modeCount - 1));
    announce();
}

void GraphicsItemColorControl::mouseMoveEvent(QGraphicsSceneMouseEvent* event) {
    if (held_ == Zone::Modes || held_ == Zone::None) return;
    const QPointF place = event->pos();
    const QRectF field = colourField();
    if (held_ == Zone::Amount) {
        // The track is full at its top, so the share measured from there is turned round.
        amountPercent_ = 100 - share(place.y(), amountTrack().top(), amountTrack().height(), 100);
    } else {
        // The strip at the bottom measures by the field's edges too, as both cursors are drawn at
        // one x.
        hue_ = share(place.x(), field.left(), field.width(), hueCount - 1);
        // The strip shows pure colours, and gives them.
        setDepth(held_ == Zone::Hue ? fullColorDepth : share(place.y(), field.top(), field.height(), blackDepth));
    }
    announce();
}

void GraphicsItemColorControl::wheelEvent(QGraphicsSceneWheelEvent* event) {
    // Small wheel movements add up in wheelRemainder_ until they make a tick. The zone under the
    // pointer counts here, not held_.
    if (const int ticks = takeWheelTicks(wheelRemainder_, event)) encoderTick(int(zoneAt(event->pos())), ticks);
}

void GraphicsItemColorControl::paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) {
    GraphicsItemRect::paint(painter, option, widget);
    paintModes(painter);
    paintAmount(painter);
    paintPickers(painter);
    if (editionFlag) return;
    // The index is the encoder number on the knob, so the order of modes, hue, field and amount
    // must agree with the values of Zone. The first knob moves along with the chosen mode.
    const std::array corners{modeButton(mode_).topLeft() - QPointF(2, 2), bottomBar().topLeft(),
                             colourField().topLeft(),
                             sideBar().topLeft() + QPointF((sideBar().width() - knobSide) / 2 - 3, 0)};
    for (int encoder = 0; const QPointF corner : corners) {
        ui::drawKnob(painter, {corner + QPointF(3, 3), QSizeF(knobSide, knobSide)}, encoder++);
    }
}

void GraphicsItemColorControl::paintModes(QPainter* painter) const {
    for (int index = 0; index < modeCount; ++index) {
        const Look& state = Mode(index) == mode_ ? theme().downLook : theme().upLook;
        const QRectF face = modeButton(Mode(index)).toRect();
        ui::drawFace(painter, face, state.middle, QPen(state.border, theme().penWidth), theme().cornerRadius);
        ui::drawGloss(painter, ui::inset(face, 1), theme().cornerRadius);
        ui::drawLabel(painter, ui::inset(face, theme().padding), tr(modeNames[index]), theme().font18px, state.text);
    }
}

void GraphicsItemColorControl::paintPickers(QPainter* painter) const {
    const QRectF field = colourField();
    drawStretched(painter, field, fieldImage());
    drawStretched(painter, bottomBar(), hueStrip());
    // Reverses the share taken in mouseMoveEvent, with hue 359 at the right edge. There the ring
    // is held 10 inside the control, though the field reaches to 6.
    const qreal x = std::min(field.left() + field.width() * hue_ / (hueCount - 1), width() - 10);
    ui::drawCursorRing(painter, {x, field.top() + field.height() * depth() / blackDepth}, theme().valueColor);
    ui::drawCursorRing(painter, {x, bottomBar().center().y()}, theme().valueColor);
    ui::drawFace(painter, ui::inset({0, height() - band, band, band}, spacing), color(),
                 QPen(theme().controlLook.border, theme().penWidth), theme().controlRadius);
}

void GraphicsItemColorControl::paintAmount(QPainter* painter) const {
    const UiTheme& look = theme();
    ui::drawFace(painter, sideBar(), Qt::NoBrush, QPen(look.controlLook.border, look.penWidth), look.controlRadius);
    // The full track goes first as the background; the bar for the amount covers part of it.
    ui::drawBar(painter, amountTrack(), 1, look.bubbleColor);
    ui::drawBar(painter, amountTrack(), amount(), mode_ == Mode::SingleColor ? look.scaleColor : look.colorFamilyColor);
    ui::drawHandle(painter, amountTrack(), amount());
    ui::drawNumber(painter, ui::inset(sideBar(), look.gap), encoderText(int(Zone::Amount)), look.font14px,
                   look.valueColor, Qt::AlignHCenter | Qt::AlignBottom);
}
