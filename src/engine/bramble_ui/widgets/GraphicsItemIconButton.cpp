/*
 * Draws an icon over a caption and decides what a press means from two transitions, one for edit
 * mode and one for "Delete". Outside edit mode presses go to GraphicsButton; in it they end here
 * and become signals that carry the button's value. Painting reads the same transitions, so the
 * marks fade as the modes change.
 */
#include "bramble_ui/widgets/GraphicsItemIconButton.h"

#include <QGraphicsSceneEvent>

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr int transitionMs = 500;
constexpr qreal largestNaturalIcon = 40;
constexpr qreal captionLineHeight = 16;
constexpr qreal badgeBottom = 30;
constexpr qreal largestCaption = 0.6;
}  // namespace

GraphicsItemIconButton::GraphicsItemIconButton(const QRectF& rect, QGraphicsItem* parent, const QString& text,
                                               const QVariant& value, const QString& name, const QPixmap& icon)
    : GraphicsButton(rect, parent, text, value, name) {
    setPixmap(icon);
    setMargins({2, 2, 2, 2});
    setTextFont(theme().font14px);
}

void GraphicsItemIconButton::setEditMode(bool on) {
    if (on == edit_.isOn()) return;
    edit_.glideTo(on, transitionMs);
    // Else the next edit mode would begin with a live "Delete" under the finger.
    if (!on) setDeleteShown(false, true);
}

void GraphicsItemIconButton::setDeleteShown(bool shown, bool immediate) {
    delete_.glideTo(shown, immediate ? 0 : transitionMs);
}

void GraphicsItemIconButton::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    if (!edit_.isVisible()) {
        GraphicsButton::mousePressEvent(event);
    } else if (event->pos().y() <= height() / 2) {
        // The upper half toggles, so a second touch there takes "Delete" back without deleting.
        setDeleteShown(!delete_.isOn(), false);
    } else if (delete_.isVisible()) {
        // Hidden at once and before the signal, so that a further touch on the lower half doesn't
        // ask to delete again.
        setDeleteShown(false, true);
        emit deletePressed(buttonValue());
    } else {
        emit editPressed(buttonValue());
    }
}

void GraphicsItemIconButton::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    const QPixmap icon = shownIcon();
    const QString caption = shownText();
    QRectF captionArea = icon.isNull() ? innerRect() : rect().adjusted(1, 0, -1, -2);
    if (!icon.isNull()) {
        // Further lines are for captions that one of small letters can't hold, and cost the icon its room.
        const qreal wrapped = ui::labelHeight(caption, theme().font12px, captionArea.width());
        // In edit mode the caption also leaves room for the badge: at a height of 60 it gets at
        // most min(36, 30) = 30, but never less than one line.
        const qreal most = std::min(largestCaption * height(), height() - (edit_.isOn() ? badgeBottom : 0));
        const qreal captionHeight = std::max(std::min(wrapped, most), captionLineHeight);
        captionArea.setTop(captionArea.bottom() - (caption.isEmpty() ? 0 : captionHeight));

        const QSizeF own = icon.deviceIndependentSize();
        const qreal side = std::min(std::max(own.width(), own.height()), largestNaturalIcon);
        QRectF iconArea({}, naturalSize_ ? QSizeF(side, side) : 0.75 * rect().size());
        // The icon gives way to the caption. On an 80 x 80 button with one line, the caption
        // starts at 62, and a 64 x 64 icon is drawn 40 x 40 from y = 12 to 52.
        iconArea.setHeight(std::min(iconArea.height(), captionArea.top() - 1));
        iconArea.moveCenter({width() / 2, captionArea.top() / 2 + 1});
        ui::drawIcon(painter, iconArea, icon, iconOpacity());
    }
    ui::drawLabel(painter, captionArea, caption, textFont(), shownTextColor());

    const ui::PainterScope scope(painter);
    // Both layers below multiply this saved value, so the edit marks don't inherit the 0.2 of the
    // pressed look.
    const qreal opacity = painter->opacity();
    if (looksDown()) {
        painter->setOpacity(opacity * 0.2);
        ui::drawFace(painter, innerRect(), theme().valueColor, Qt::NoPen, radius());
    }
    if (edit_.value() > 0) {
        painter->setOpacity(opacity * edit_.value());
        ui::drawDeleteBadge(painter, {20, 20}, delete_.value());
        ui::drawDeleteButton(painter, {width() / 2 - 20, height() - 30, 40, 30}, delete_.value());
    }
}
