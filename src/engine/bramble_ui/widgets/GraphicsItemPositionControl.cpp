/*
 * Turns touches into pan and tilt and draws the field with its cursor. Both modes first express
 * the touch as a share of the reach, -1 to 1 each way with up positive. As a bullseye the share
 * becomes degrees and is emitted at once; as a joystick it is kept as the deflection, which a
 * timer turns into steps until the touch ends. Painting uses the same reach, so the cursor lies
 * under the finger until the share is clamped.
 */
#include "bramble_ui/widgets/GraphicsItemPositionControl.h"

#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr int driveMs = 50;
// A full deflection gives 5 steps every 50 ms, about 100 a second, which at 10 steps to a unit is
// 10 units a second.
constexpr qreal fastestSteps = 5;  ///< for each beat of the timer
constexpr qreal stepsPerUnit = 10;
constexpr qreal cursorLineReach = 45;
constexpr qreal rim = 12;
}  // namespace

GraphicsItemPositionControl::GraphicsItemPositionControl(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : GraphicsItemRoundedRect(rect, parent) {
    setId(id);
    setBrush(theme().positionDark);
    setRadius(theme().controlRadius);
    setGlossVisible(false);
    connect(&driveTimer_, &QTimer::timeout, this, &GraphicsItemPositionControl::drive);
}

QString GraphicsItemPositionControl::modeName(int mode) {
    return mode == Joystick ? tr("Joystick") : mode == Bullseye ? tr("Bullseye") : QString();
}

QRectF GraphicsItemPositionControl::field() const { return ui::inset(rect(), theme().padding); }

// The joystick takes the shorter half both ways, so that equal distances across and upwards give
// equal speeds: in an area of 300 by 200 its reach is 100 by 100, the bullseye's 150 by 100.
QSizeF GraphicsItemPositionControl::reach() const {
    const QSizeF half = ui::inset(field(), rim).size() / 2;
    const qreal shorter = std::min(half.width(), half.height());
    return mode_ == Bullseye ? half : QSizeF(shorter, shorter);
}

void GraphicsItemPositionControl::mouseMoveEvent(QGraphicsSceneMouseEvent* event) {
    const QPointF offset = event->pos() - rect().center();
    const QPointF share(std::clamp(offset.x() / reach().width(), -1.0, 1.0),
                        std::clamp(-offset.y() / reach().height(), -1.0, 1.0));
    if (mode_ == Bullseye) {
        // With a reach of 150 by 100, a touch 75 right of the centre and 50 above it has the share
        // (0.5, 0.5): pan 135, tilt 67.5.
        setPosition(share.x() * panReach, share.y() * tiltReach);
        emit positionAbsolute(position_.x(), position_.y());
        return;
    }
    change(deflection_, share);
    // Starting a running timer begins its wait anew, so a finger in constant motion would hold
    // back the beats.
    if (!driveTimer_.isActive()) driveTimer_.start(driveMs);
}

void GraphicsItemPositionControl::drive() {
    // Squared, so that near the centre a beam can be inched onto its mark.
    const auto speed = [](qreal deflection) { return fastestSteps * deflection * std::abs(deflection); };
    // Half a deflection adds 1.25 steps a beat: 1, 1, 1 and then 2 are sent, as the quarters left
    // over add up. The cast cuts towards zero, so negative steps behave alike.
    steps_ += QPointF(speed(deflection_.x()), speed(deflection_.y()));
    const QPoint whole(int(steps_.x()), int(steps_.y()));
    steps_ -= whole;
    if (!whole.isNull()) emit positionDelta(whole.x() / stepsPerUnit, whole.y() / stepsPerUnit);
}

void GraphicsItemPositionControl::touchEnded() {
    driveTimer_.stop();
    // A leftover part of a step must not count towards the next touch.
    steps_ = {};
    change(deflection_, {});
}

void GraphicsItemPositionControl::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    const UiTheme& look = theme();
    paintFace(painter);
    ui::drawFace(painter, field(), look.controlLook.middle, Qt::NoPen, radius());

    const ui::PainterScope scope(painter);
    painter->setClipRect(field(), Qt::IntersectClip);
    painter->setRenderHint(QPainter::Antialiasing);
    const QPointF centre = QPointF(rect().center().toPoint()) + QPointF(0.5, 0.5);
    const auto drawCross = [painter](QPointF at, QSizeF arms) {
        painter->drawLine(at - QPointF(arms.width(), 0), at + QPointF(arms.width(), 0));
        painter->drawLine(at - QPointF(0, arms.height()), at + QPointF(0, arms.height()));
    };
    painter->setPen(QPen(look.scaleColor, look.penWidth));
    painter->setBrush(Qt::NoBrush);
    drawCross(centre, reach());
    for (const qreal ring : {1 / 3.0, 2 / 3.0, 1.0}) {
        painter->drawEllipse(centre, reach().width() * ring, reach().height() * ring);
    }

    const QRectF corners = ui::inset(field(), 2 * look.padding);
    ui::drawLine(painter, corners, modeName(), look.font14px, look.captionColor, Qt::AlignLeft | Qt::AlignTop);
    QPointF share = deflection_;
    if (mode_ == Bullseye) {
        // A position set from outside may lie beyond the reach: the cursor then stops at the edge,
        // while the text still gives the full degrees.
        share = {std::clamp(position_.x() / panReach, -1.0, 1.0), std::clamp(position_.y() / tiltReach, -1.0, 1.0)};
        const Qt::Alignment bottom = Qt::AlignBottom;
        ui::drawLine(painter, corners, tr("Pan %1°").arg(qRound(position_.x())), look.font18px, look.valueColor,
                     Qt::AlignLeft | bottom);
        ui::drawLine(painter, corners, tr("Tilt %1°").arg(qRound(position_.y())), look.font18px, look.valueColor,
                     Qt::AlignRight | bottom);
    }

    const QPointF cursor = centre + QPointF(share.x() * reach().width(), -share.y() * reach().height()).toPoint();
    if (mode_ != Bullseye) {
        painter->setPen(QPen(look.upLook.middle, 10, Qt::SolidLine, Qt::RoundCap));
        painter->drawLine(centre, cursor);
    }
    painter->setPen(QPen(look.highlightColor, look.penWidth));
    drawCross(cursor, {cursorLineReach, cursorLineReach});
    ui::drawCursorRing(painter, cursor, look.highlightColor);
}
