/*
 * Turns touches and calls to setDown into one down_ state, reports its changes and draws the
 * button to match. Press, release, touchEnded and itemChange decide by mode_ what has to happen
 * and go through setDown, which stores the state, refreshes brush and pen, brings up radio
 * partners and then emits. Painting reads the state back through shownFace: the disabled face goes
 * before the others, and the down face shows when down_ differs from inverted_. Decorations are
 * drawn first and hand back the area left for the main text.
 */
#include "bramble_ui/widgets/GraphicsButton.h"

#include <QGraphicsScene>
#include <QPointer>

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"

namespace {
constexpr qreal iconShare = 0.8;
constexpr qreal checkMarkLeft = 24;
// One line of small text; the room for a main text that needs more than one line is counted in it
// too.
constexpr qreal smallTextHeight = 14;
}  // namespace

GraphicsButton::GraphicsButton(const QRectF& rect, QGraphicsItem* parent, const QString& text, const QVariant& value,
                               const QString& name)
    : GraphicsItemRoundedRect(rect, parent), font_(theme().font18px), name_(name), value_(value) {
    const auto face = [&](const Look& look, const QBrush& fill) {
        return Face{fill, QPen(look.border, theme().penWidth), look.text, text, {}};
    };
    upFace_ = face(theme().upLook, theme().upLook.middle);
    downFace_ = face(theme().downLook, theme().downLook.middle);
    disabledFace_ = face(theme().disabledLook, theme().disabledLook.gradient);
    setRadius(theme().cornerRadius);
    // Needs the faces filled above, since it copies brush and pen of the shown one into the base
    // item.
    enableChangedSlot();
}

void GraphicsButton::setMode(Mode mode) {
    if (change(mode_, mode) && mode == Mode::Passive) setDown(false);
}

void GraphicsButton::setDown(bool down, bool silent) {
    // A call that changes nothing ends here without signals, which also stops a slot that sets the
    // same state again from looping.
    if (!change(down_, down)) return;
    enableChangedSlot();
    // Partners come up before this button reports, so a listener gets their buttonUp ahead of the
    // new buttonDown. Their slots already see this button as down.
    if (down && mode_ == Mode::Radio) releaseRadioPartners(silent);
    if (silent) return;
    if (down) {
        emit buttonDown(value_);
    } else {
        emit buttonUp(value_);
    }
}

// Radio buttons that never got a group name count as one group. A button without a parent item
// searches the whole scene, where the parent check drops those that sit inside other items.
// Without a scene nothing is released.
void GraphicsButton::releaseRadioPartners(bool silent) {
    if (!scene()) return;
    QList<QPointer<GraphicsButton>> partners;
    for (QGraphicsItem* item : parentItem() ? parentItem()->childItems() : scene()->items()) {
        auto* other = qobject_cast<GraphicsButton*>(item->toGraphicsObject());
        if (other && other != this && other->mode_ == Mode::Radio && other->groupName_ == groupName_ &&
            other->parentItem() == parentItem()) {
            partners << other;
        }
    }
    // Each setDown may run slots that delete or move items, so the loop walks a list made
    // beforehand, and a partner that is gone has become null in it.
    for (const auto& partner : partners) {
        if (partner) partner->setDown(false, silent);
    }
}

void GraphicsButton::enableChangedSlot() {
    setBrush(shownFace().brush);
    setPen(shownFace().pen);
}

void GraphicsButton::setText(const QString& text) {
    setTextUp(text);
    setTextDown(text);
}

void GraphicsButton::setLabel(const QString& label) {
    // labelLeft_ is read at this moment: call setLabelLeft first, as changing it later doesn't
    // move a label that is already set.
    change(editionFlag ? topTexts_.centre : labelLeft_ ? topTexts_.left : topTexts_.right, label);
}

void GraphicsButton::mirrorSmallTexts() {
    std::swap(topTexts_.left, topTexts_.right);
    std::swap(bottomTexts_.left, bottomTexts_.right);
    update();
}

QString GraphicsButton::logName() const {
    if (!name_.isEmpty()) return name_;
    if (!text().isEmpty()) return text();
    return value_.toString().isEmpty() ? "?!?" : value_.toString();
}

void GraphicsButton::mousePressEvent(QGraphicsSceneMouseEvent*) {
    // Both are taken first: the slots may relabel the button, or end the typing of a password.
    const QString name = logName();
    const bool logged = logged_;

    // A toggle that is down gives false and is put up. A radio button that is down gives false as
    // well but isn't a toggle, so it stays down. A passive button skips setDown and is still
    // logged.
    const bool goesDown = mode_ == Mode::Momentary || (mode_ != Mode::Passive && !down_);
    held_ = true;
    if (goesDown || mode_ == Mode::Toggle) setDown(goesDown);
    if (logged) engineLog.Write("TS Button " + name + (goesDown ? " down" : " up"), LogCode::TouchButton);
}

void GraphicsButton::mouseReleaseEvent(QGraphicsSceneMouseEvent*) {
    held_ = false;
    if (mode_ == Mode::Momentary) setDown(false);
}

void GraphicsButton::touchEnded() {
    // Clearing held_ in the same step makes a second call, or one after the release, do nothing. A
    // button put down by setDown alone isn't held and stays down.
    if (std::exchange(held_, false) && mode_ == Mode::Momentary) setDown(false);
}

QVariant GraphicsButton::itemChange(GraphicsItemChange change, const QVariant& value) {
    // Goes through setDown so that buttonUp is emitted; a release that follows finds the button up
    // and emits nothing. The other modes keep their state while hidden.
    if (change == ItemVisibleHasChanged && !value.toBool() && mode_ == Mode::Momentary) setDown(false);
    if (change == ItemEnabledHasChanged) enableChangedSlot();
    return GraphicsItemRoundedRect::itemChange(change, value);
}

QPixmap GraphicsButton::shownIcon() const { return shownFace().icon.isNull() ? upFace_.icon : shownFace().icon; }

qreal GraphicsButton::iconOpacity() const { return isEnabled() ? 1 : 0.3; }

void GraphicsButton::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    paintFace(painter);
    const QRectF face = innerRect();
    const QRectF textArea = paintDecorations(painter, face);
    if (const QPixmap icon = shownIcon(); !icon.isNull()) {
        // The icon is centred on the whole face, not in the area that the decorations leave. On a
        // face of 100 by 50 its side is 0.8 * 50 = 40.
        const qreal side = iconShare * std::min(face.width(), face.height());
        ui::drawIcon(painter, ui::squareAt(face.center(), side), icon, iconOpacity());
    } else {
        ui::drawLabel(painter, textArea, shownText(), font_, shownTextColor());
    }
}

QRectF GraphicsButton::paintDecorations(QPainter* painter, QRectF area) const {
    const qreal padding = theme().padding;
    const qreal middle = area.center().y();
    // Sizes are taken before the padding comes off. With the default icon size a face of 50 by 40
    // gets a corner icon of min(24, 20, 20) = 20.
    const qreal cornerSide = std::min({checkIconSize_, area.width() / 2.5, area.height() / 2});
    const qreal checkSide = std::min(checkIconSize_, area.height());
    const qreal checkLeft = area.left() + std::min(checkMarkLeft, area.width() / 16);
    area.adjust(padding, theme().gap, -padding, -theme().gap);

    if (checkMarkShown_) {
        ui::drawIcon(painter, QRectF(checkLeft, middle - checkSide / 2, checkSide, checkSide),
                     looksDown() ? ":/images/icons/check_include.png" : ":/images/icons/check_exclude.png",
                     iconOpacity());
        area.setLeft(checkLeft + checkSide + padding);
    }

    qreal above = topTexts_.lineCount() * smallTextHeight;
    qreal below = bottomTexts_.lineCount() * smallTextHeight;
    QRectF topLine(area.left(), area.top() + 2, area.width(), above);
    QRectF bottomLine(area.left(), area.bottom() - 2 - below, area.width(), below);
    if (!cornerIcon_.isNull()) {
        const QRectF corner(area.right() + 2 - cornerSide, area.top() + 1, cornerSide, cornerSide);
        ui::drawIcon(painter, corner, cornerIcon_, iconOpacity());
        topLine.adjust(0, 0, -cornerSide, 0);

        // A text that would run into the icon passes beside it on a wide button, beneath it on a high one.
        if (ui::textWidth(shownText(), font_) > area.width() - 2 * cornerSide) {
            // The centred text meets the icon once it exceeds the width less two icons: 60 for an
            // area 100 wide with icons of 20. Raising `above` doesn't move the small top texts,
            // whose line is already fixed.
            if (area.width() > 2 * area.height()) {
                area.adjust(0, 0, -cornerSide, 0);
            } else {
                above = cornerSide;
            }
        }
    }
    paintSmallTexts(painter, topLine, topTexts_);
    paintSmallTexts(painter, bottomLine, bottomTexts_);

    // The main text stays in the middle as long as that leaves it the lines that it needs.
    const qreal both = std::max(above, below);
    const bool isOneLine = ui::textWidth(shownText(), font_) <= area.width();
    const qreal needed = isOneLine ? QFontMetricsF(font_).height() : 2.5 * smallTextHeight;
    // With a height of 60, one small line above and none below, 60 - 28 = 32 is left. That holds
    // one line of a font 22 high, so both sides give up 14; a longer text needs 35 and keeps the
    // free space below.
    if (area.height() - 2 * both >= needed) above = below = both;
    return area.adjusted(0, above, 0, -below);
}

int GraphicsButton::SmallTexts::lineCount() const {
    const auto lines = [](const QString& text) { return text.isEmpty() ? 0 : int(text.count('\n')) + 1; };
    return std::max({lines(left), lines(centre), lines(right)});
}

void GraphicsButton::paintSmallTexts(QPainter* painter, const QRectF& line, const SmallTexts& texts) const {
    if (texts.lineCount() == 0) return;
    const QFont& font = theme().font12px;
    // A text may use what its neighbours leave, and at least its share.
    const int count = !texts.left.isEmpty() + !texts.centre.isEmpty() + !texts.right.isEmpty();
    // The padding keeps neighbours apart. The count can't be zero here, because a strip without
    // texts has returned above.
    const auto claim = [&](const QString& text) {
        return text.isEmpty() ? 0 : std::min(ui::textWidth(text, font) + theme().padding, line.width() / count);
    };
    // The centre text gives up the larger claim on both sides, which keeps it in the middle. On a
    // line of 120 with claims of 30, 40 and 20 it gets 120 - 2 * 30 = 60, and toCentre is 80, so
    // each side text gets 40.
    const qreal sides = std::max(claim(texts.left), claim(texts.right));
    const qreal toCentre = (line.width() + claim(texts.centre)) / 2;
    const auto blocked = [&](const QString& opposite) { return texts.centre.isEmpty() ? claim(opposite) : toCentre; };

    const QColor color = shownTextColor();
    ui::drawLabel(painter, line.adjusted(0, 0, -blocked(texts.right), 0), texts.left, font, color,
                  Qt::AlignLeft | Qt::AlignVCenter);
    ui::drawLabel(painter, line.adjusted(sides, 0, -sides, 0), texts.centre, font, color);
    ui::drawLabel(painter, line.adjusted(blocked(texts.left), 0, 0, 0), texts.right, font, color,
                  Qt::AlignRight | Qt::AlignVCenter);
}
