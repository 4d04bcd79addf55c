/*
 * Turns drags, wheel steps and reported states into the level, handle and pick-up state of one
 * fader, and paints them. A press only notes its place; the first move beyond the drag distance
 * decides whether the memory is carried away or slid. From then on slideTo sets the values, and
 * setLevel and showState leave them alone until the touch ends. During a hold slideTo fills
 * presetLevel_ in place of level_, and setHold hands that out when the hold ends.
 */
#include "bramble_ui/widgets/GraphicsItemMemorySlider.h"

#include <QApplication>
#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr int transitionMs = 250;
constexpr qreal narrowWidth = 56;
constexpr qreal numberHeight = 20, nameHeight = 38, percentHeight = 20;
constexpr qreal badgeZoneHeight = 36, badgeRadius = 10;
// A handle at 0.495 has met a level of 0.5, one at 0.48 has not.
constexpr qreal pickUpTolerance = 0.01;
constexpr qreal wheelStep = 0.05;

// Mixes each channel by itself: red 100 and 200 with a share of 0.25 give 125. Alpha is not
// carried over, so the result is opaque.
QColor blend(const QColor& from, const QColor& to, qreal share) {
    const auto mix = [share](int a, int b) { return qRound(std::lerp(qreal(a), qreal(b), share)); };
    return {mix(from.red(), to.red()), mix(from.green(), to.green()), mix(from.blue(), to.blue())};
}
}  // namespace

// Brightness is compared as HSV value; a colour that only equals the theme's grey gives way to
// faderColor, too.
GraphicsItemMemorySlider::GraphicsItemMemorySlider(const QRectF& rect, QGraphicsItem* parent, const QColor& barColor)
    : GraphicsItemRoundedRect(rect, parent),
      barColor_(barColor.isValid() && barColor.value() > theme().upLook.middle.value() ? barColor
                                                                                       : theme().faderColor) {
    setBrush(theme().controlLook.middle);
    setRadius(theme().controlRadius);
    // The slider starts unassigned, and setAssigned returns early when nothing changes, so drops
    // must be allowed here.
    setAcceptDrops(true);
}

void GraphicsItemMemorySlider::setSliderId(int sliderId) {
    // The item's id follows as long as it is unset or still equals the old slider number, which is
    // why this comes before sliderId_ is overwritten. With both at 3, a new 7 changes both; an id
    // given by setId stays.
    if (!id().isValid() || id() == QVariant(sliderId_)) setId(sliderId);
    sliderId_ = sliderId;
}

QString GraphicsItemMemorySlider::dragText() const {
    // The arg calls bind to the last piece alone, so a "%1" in the name is left as it is. The
    // memory goes out as stored, one less than the number painted.
    return dragKind_ + ':' + texts_[0] + QString(":%1:%2").arg(page_).arg(memory_);
}

void GraphicsItemMemorySlider::setAssigned(bool assigned) {
    if (!change(assigned_, assigned)) return;
    setAcceptDrops(!assigned);
    delete_.glideTo(false, 0);
}

void GraphicsItemMemorySlider::setLevel(qreal level) {
    if (gesture_ == Gesture::Slide || !change(level_, std::clamp(level, 0.0, 1.0))) return;
    // A level that moves away from a resting handle drops it again: with the handle at 0.3, a
    // level of 0.305 counts as met, one of 0.5 does not.
    pickedUp_ = std::abs(level_ - handle_) <= pickUpTolerance;
}

void GraphicsItemMemorySlider::setHandlePosition(qreal position) {
    // A quick fader can jump over the level without ever being reported near it. From 0.4 to 0.7
    // across a level of 0.5 the product is -0.1 * 0.2, and the negative sign tells that it passed.
    const bool crossed = (handle_ - level_) * (position - level_) < 0;
    showState(position, level_, crossed || std::abs(level_ - position) <= pickUpTolerance, assigned_);
}

void GraphicsItemMemorySlider::showState(qreal handlePosition, qreal level, bool pickedUp, bool assigned) {
    setAssigned(assigned);
    // The assignment above is taken even during a slide; the three values below would fight with
    // the finger.
    if (gesture_ == Gesture::Slide) return;
    change(level_, std::clamp(level, 0.0, 1.0));
    // A level set on hold outranks the reported position: with a preset of 0.8 and a report of 0.2
    // the handle stays at 0.8.
    change(handle_, presetLevel_.value_or(std::clamp(handlePosition, 0.0, 1.0)));
    change(pickedUp_, pickedUp);
}

void GraphicsItemMemorySlider::setHold(bool hold) {
    if (std::exchange(isHeld_, hold) == hold) return;
    // The green comes at once and fades away slowly.
    holdTint_.glideTo(hold, hold ? 0 : transitionMs);
    // The preset is emptied before the signal goes out, so a slot that calls showState gets its
    // own handle position shown. Going on hold finds none, as one is stored only while held.
    if (const auto preset = std::exchange(presetLevel_, std::nullopt)) emit holdReleased(sliderId_, *preset);
}

void GraphicsItemMemorySlider::presetTo(qreal level) {
    // The comparison is exact: at a level of 0.5 a preset of 0.5 withdraws an earlier one, and the
    // end of the hold then emits nothing.
    if (isHeld_) presetLevel_ = level == level_ ? std::nullopt : std::optional(level);
}

void GraphicsItemMemorySlider::forgetMemory() {
    delete_.glideTo(false, 0);
    presetLevel_.reset();
}

void GraphicsItemMemorySlider::setEditMode(bool on) {
    if (on == edit_.isOn()) return;
    edit_.glideTo(on, transitionMs);
    delete_.glideTo(false, 0);
}

bool GraphicsItemMemorySlider::nameRunsAlong() const { return alternateLayout_ || width() < narrowWidth; }

QRectF GraphicsItemMemorySlider::headRect() const {
    QRectF head = innerRect().adjusted(theme().gap, theme().gap, -theme().gap, 0);
    // Even without text the head keeps a small height, because the track and the badge zone both
    // start from its bottom.
    head.setHeight(!textVisible_ ? theme().padding : nameRunsAlong() ? numberHeight : nameHeight);
    return head;
}

QRectF GraphicsItemMemorySlider::trackRect() const {
    // An inner width of 60 leaves 10 at each side and a track of 40, unless the theme's padding
    // asks for more.
    const qreal side = std::max(theme().padding, std::round(innerRect().width() / 6));
    QRectF track = innerRect().adjusted(side, 0, -side, -percentHeight - 3);
    track.setTop(headRect().bottom() + 3);
    return track;
}

QRectF GraphicsItemMemorySlider::badgeZone() const { return {0, headRect().bottom(), width(), badgeZoneHeight}; }

QRectF GraphicsItemMemorySlider::deleteRect() const {
    const qreal buttonWidth = std::min(innerRect().width(), 60.0);
    return {(width() - buttonWidth) / 2, badgeZone().bottom() + theme().padding, buttonWidth, 30};
}

void GraphicsItemMemorySlider::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    const QPointF place = event->pos();
    // The badge and the button are tried first and return before a gesture begins, so a touch on
    // them can't go on to move the level.
    if (edit_.isOn() && assigned_ && badgeZone().contains(place)) return delete_.glideTo(!delete_.isOn(), transitionMs);
    if (delete_.isOn() && ui::inset(deleteRect(), -theme().padding).contains(place)) {
        delete_.glideTo(false, 0);
        emit deletePressed(id());
        return;
    }
    // On an empty slider the gesture stays None, and mouseMoveEvent then does nothing.
    gesture_ = assigned_ ? Gesture::Touch : Gesture::None;
    pressPlace_ = place;
    GraphicsItemRoundedRect::mousePressEvent(event);
}

void GraphicsItemMemorySlider::mouseMoveEvent(QGraphicsSceneMouseEvent* event) {
    const QPointF way = event->pos() - pressPlace_;
    if (gesture_ == Gesture::Touch && way.manhattanLength() > QApplication::startDragDistance()) {
        // It leaves sideways alone, and by its whole width, which reaches the next fader: who pulls a memory down in a
        // hurry begins a little sideways, and also ends on a playlist.
        const bool isSideways = std::abs(way.x()) > std::abs(way.y());
        // Short of the full width the gesture stays Touch, and the next move decides anew. On a
        // slider 60 wide, 30 across and 5 down waits, 70 across and 5 down starts the drag, and 30
        // across and 40 down slides. Without a visible name or a drag kind, a sideways move slides
        // at once.
        if (isSideways && textVisible_ && !dragKind_.isEmpty())
            return std::abs(way.x()) < width() ? void() : startDrag(event, dragText());
        gesture_ = Gesture::Slide;
        pressLevel_ = slideOrigin();
    }
    // The level is always reckoned from the press, not from the last move, so rounding can't add
    // up. From 0.5, a way of 50 upwards on a track of 200 gives 0.75.
    if (gesture_ == Gesture::Slide) slideTo(pressLevel_ - way.y() / trackRect().height());
}

void GraphicsItemMemorySlider::wheelEvent(QGraphicsSceneWheelEvent* event) {
    const int ticks = takeWheelTicks(wheelRemainder_, event);
    // During a hold level_ stands still, so the steps add up from the preset: two ticks from 0.5
    // lead to 0.6.
    if (assigned_ && ticks != 0) slideTo(slideOrigin() + ticks * wheelStep);
}

void GraphicsItemMemorySlider::slideTo(qreal level) {
    level = std::clamp(level, 0.0, 1.0);
    change(handle_, level);
    change(pickedUp_, true);
    // On hold nothing is emitted here. Otherwise the signal goes out only for a level that
    // differs, so pushing on against an end stays quiet.
    if (isHeld_) {
        presetLevel_ = level;
    } else if (change(level_, level)) {
        emit sliderValue(sliderId_, level);
    }
}

void GraphicsItemMemorySlider::dropEvent(QGraphicsSceneDragDropEvent* event) {
    if (!assigned_) emit itemDropReceived(sliderId_, event->mimeData());
}

void GraphicsItemMemorySlider::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    const UiTheme& look = theme();
    const QPen outline(assigned_ ? look.controlLook.border : look.upLook.middle, look.penWidth);
    ui::drawFace(painter, innerRect(), assigned_ ? brush() : QBrush(), highlighted_ ? look.highlightPen() : outline,
                 radius());
    // A wide assigned slider has its name in the head, so the number is painted only where the
    // name runs along or there is no memory to name.
    if (textVisible_ && memory_ >= 0 && (nameRunsAlong() || !assigned_)) {
        ui::drawNumber(painter, headRect(), QString::number(memory_ + 1), look.font12px,
                       assigned_ ? look.valueColor : look.controlLook.border);
    }
    if (!assigned_) return;

    const QRectF track = trackRect();
    const qreal shown = barLevel();
    ui::drawBar(painter, track, 1, look.bubbleColor);
    ui::drawBar(painter, track, shown, blend(barColor_, look.statusGreen, holdTint_.value()));
    const QRectF handle = ui::drawHandle(painter, track, handle_, !pickedUp_);
    // A hollow handle is passed as an empty rectangle, and the name may then run through it.
    if (textVisible_) paintName(painter, pickedUp_ ? handle : QRectF());
    const QRectF foot(headRect().left(), innerRect().bottom() - percentHeight, headRect().width(), percentHeight - 1);
    // The colour goes by the exact level: 0.004 reads "0%" but already has the colour of a value.
    ui::drawNumber(painter, foot, QString("%1%").arg(qRound(shown * 100)),
                   nameRunsAlong() ? look.font12px : look.font14px, shown > 0 ? look.valueColor : look.captionColor);

    if (edit_.value() == 0) return;
    const ui::PainterScope scope(painter);
    painter->setOpacity(painter->opacity() * edit_.value());
    ui::drawDeleteBadge(painter, badgeZone().center(), delete_.value());
    ui::drawDeleteButton(painter, deleteRect(), delete_.value());
}

/// A name that runs along stands below the handle or, where that leaves it no room, above, if need be in small letters.
/// One that is too long for both runs across it.
std::pair<QRectF, QFont> GraphicsItemMemorySlider::placeName(const QString& name, const QRectF& solidHandle) const {
    QFont tiny = theme().font10px;
    tiny.setPixelSize(8);  // for "Memoria 12"
    const std::pair<QFont, qreal> sizes[] = {{theme().font12px, theme().padding}, {theme().font10px, 1}, {tiny, 1}};
    QRectF whole;
    // Larger letters come first, and below before above. The text runs upwards, so its width must
    // fit the height. On a track from 0 to 100 with the handle from 40 to 60, a name 50 wide at 12
    // px fits neither side; at 10 px and 36 wide it fits the 38 below.
    for (const auto& [font, padding] : sizes) {
        whole = trackRect().adjusted(0, padding, 0, -padding - 1);
        // In edit mode the name has to begin under the badge.
        if (edit_.isOn()) whole.setTop(std::max(whole.top(), badgeZone().center().y() + badgeRadius));
        QRectF above = whole, below = whole;
        if (!solidHandle.isEmpty()) {
            above.setBottom(std::min(whole.bottom(), solidHandle.top()));
            below.setTop(std::max(whole.top(), solidHandle.bottom()));
        }
        for (const QRectF& place : {below, above}) {
            if (place.height() >= ui::textWidth(name, font)) return {place, font};
        }
    }
    // Here whole is that of the last round, with the smallest padding, but the letters go back to
    // 10 px, since the tiny ones gained nothing.
    return {whole, theme().font10px};
}

void GraphicsItemMemorySlider::paintName(QPainter* painter, const QRectF& solidHandle) const {
    const UiTheme& look = theme();
    if (!nameRunsAlong()) {
        const QString name = texts_[1].isEmpty() ? texts_[0] : texts_[0] + '\n' + texts_[1];
        return ui::drawLabel(painter, headRect(), name, look.font14px, look.valueColor);
    }
    // Over the track, the bar and the handle, each in whichever of black and white reads there.
    const QRectF track = trackRect();
    const QRegion handle = solidHandle.toRect();
    const QRegion bar = track.adjusted(0, track.height() * (1 - barLevel()), 0, 0).toRect();
    // The handle is cut out of the bar and both out of the track, so no pixel belongs to two
    // grounds and no letter is painted twice in different colours.
    const std::array<std::pair<QRegion, QColor>, 3> grounds{{{QRegion(track.toRect()) - bar - handle, look.bubbleColor},
                                                             {bar - handle, isHeld_ ? look.statusGreen : barColor_},
                                                             {handle, look.valueColor}}};
    const QString name = (texts_[0] + ' ' + texts_[1]).trimmed();
    const auto [line, font] = placeName(name, solidHandle);
    for (const auto& [region, ground] : grounds) {
        const ui::PainterScope scope(painter);
        // The whole name is drawn once for each ground and clipped to it, so a letter across an
        // edge changes colour there. Intersecting keeps a clip that was already set.
        painter->setClipRegion(region, Qt::IntersectClip);
        ui::drawLineUpwards(painter, line, name, font, ui::textColorOn(ground));
    }
}
