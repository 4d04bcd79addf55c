/*
 * Lays out, paints and works a strip of tabs in which the current one is widened to hold its
 * sub-items. Painting takes its places from tabRect and subItemRect, while a press works out the
 * same layout in whole pixels, so a change to one needs the other. A tap passes through tapTab,
 * which either sends the alternate key or plays the opening and selects the tab. The regular tick
 * in timerInterrupt brings the enabled states and the Shift look up to date.
 */
#include "bramble_ui/frame/TabButtonControl.h"

#include <QGraphicsSceneMouseEvent>

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
/// The sub-items share the width of so many narrow tabs, and no more than so many are drawn.
constexpr int subItemUnits = 5;
constexpr qreal disabledOpacity = 0.2;

bool isShiftHeld() { return consoleDisplay != nullptr && consoleDisplay->shiftState(); }

void drawGlossyFace(QPainter* painter, const QRectF& face, const QColor& color) {
    ui::drawFace(painter, face, color, Qt::NoPen, theme().cornerRadius);
    ui::drawGloss(painter, face, theme().cornerRadius);
}

void drawIconOverName(QPainter* painter, const QRectF& cell, const QString& icon, const QString& name, bool enabled) {
    const ui::PainterScope scope(painter);
    // Multiplied, not set, so that an opacity already on the painter still counts: 0.5 becomes
    // 0.1.
    if (!enabled) painter->setOpacity(painter->opacity() * disabledOpacity);
    const QRectF inner = ui::inset(cell, theme().padding);
    const qreal nameTop = inner.bottom() - QFontMetricsF(theme().font14px).height();
    ui::drawIcon(painter, QRectF(inner.topLeft(), QPointF(inner.right(), nameTop - theme().gap)), icon);
    ui::drawLabel(painter, QRectF(QPointF(inner.left(), nameTop), inner.bottomRight()), name, theme().font14px,
                  theme().upLook.text);
}
}  // namespace

// The current tab's name runs upwards along its left edge, so the height of a text line is the
// width it needs.
TabButtonControl::TabButtonControl(const QRectF& rect, QGraphicsItem* parent)
    : GraphicsItemRoundedRect(rect, parent), labelWidth_(QFontMetrics(theme().font14px).height()) {
    opening_.setDuration(250);
    opening_.setStartValue(0.0);
    opening_.setEndValue(1.0);
}

TabItem* TabButtonControl::addTab(const QString& name, const QString& icon) {
    update();
    // The pointer stays good because a deque doesn't move its elements when one is added at the
    // end, as a vector may.
    return &tabs_.emplace_back(TabItem{name, icon});
}

void TabButtonControl::addSubItem(int tab, const QVariant& id, const QString& name, const QString& picture,
                                  const QColor& color) {
    if (isTab(tab)) tabs_[tab].subItems.push_back({id, name, picture, color});
}

void TabButtonControl::setCurrentIndex(int index) {
    if (!isTab(index)) return;
    change(current_, index);
    emit tabChanged(index);
}

void TabButtonControl::setCurrentSubItem(int index) {
    if (index < 0 || index >= subItemCount(current_)) return;
    change(tabs_[current_].selectedSubItem, index);
    emit internalItemClicked(current_, tabs_[current_].subItems[index].id);
}

void TabButtonControl::setTabEnabled(int tab, bool enabled) {
    // forcedOff keeps the next timerInterrupt from enabling the tab again on account of its
    // sub-items.
    if (isTab(tab) && change(tabs_[tab].enabled, enabled)) tabs_[tab].forcedOff = !enabled;
}

void TabButtonControl::setSubItemEnabled(int tab, int index, bool enabled) {
    if (index >= 0 && index < subItemCount(tab)) change(tabs_[tab].subItems[index].enabled, enabled);
}

void TabButtonControl::timerInterrupt() {
    for (int index = 0; index < tabCount(); ++index) {
        TabItem& tab = tabs_[index];
        // A tab that has no sub-items at all is not usable either, since any_of is false for an
        // empty list.
        const bool isUsable = !tab.forcedOff && std::ranges::any_of(tab.subItems, &TabItem::SubItem::enabled);
        if (change(tab.enabled, isUsable) && !isUsable && index == current_) setCurrentIndex(0);
    }
    change(isShifted_, isShiftHeld());
}

// The current tab takes the label and five units, each other tab one. A strip of 820 with a label
// of 20 and 4 tabs gives 800 / 8 = 100.
qreal TabButtonControl::unit() const { return (width() - labelWidth_) / (tabCount() + subItemUnits - 1); }

// With those numbers and tab 1 current, the widening is 420: tab 0 lies at 0 to 100, tab 1 at 100
// to 620, tab 2 at 620 to 720 and tab 3 at 720 to 820.
QRectF TabButtonControl::tabRect(int index) const {
    const qreal widening = labelWidth_ + (subItemUnits - 1) * unit();
    return {index * unit() + (index > current_ ? widening : 0), 0, unit() + (index == current_ ? widening : 0),
            height()};
}

QRectF TabButtonControl::subItemRect(int index) const {
    // Three sub-items share 500 at about 167 each. The lower limit of 1 avoids a division by zero
    // for a tab that has none.
    const qreal cell = subItemUnits * unit() / std::clamp(subItemCount(current_), 1, subItemUnits);
    return {tabRect(current_).left() + labelWidth_ + index * cell, 0, cell, height()};
}

void TabButtonControl::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    const int narrow = static_cast<int>(unit());
    if (tabs_.empty() || narrow <= 0) return;
    const int x = static_cast<int>(event->pos().x());
    // In the same strip, x 110 gives -10, the label of tab 1 itself; x 300 gives 180, which among
    // three sub-items is index 1; x 650 lies 30 past them, which is tab 2.
    const int intoSubItems = x - narrow * current_ - static_cast<int>(labelWidth_);
    const int pastSubItems = intoSubItems - subItemUnits * narrow;
    if (intoSubItems < 0) return tapTab(x / narrow);
    if (pastSubItems >= 0) return tapTab(current_ + 1 + pastSubItems / narrow);

    const int count = subItemCount(current_);
    if (count == 0) return;
    const int index = intoSubItems / std::max(subItemUnits * narrow / count, 1);
    if (index < count && tabs_[current_].subItems[index].enabled) setCurrentSubItem(index);
}

void TabButtonControl::tapTab(int index) {
    // Whole pixels can lead past the last tab. With a width of 823 the unit is 100.375 but counts
    // as 100, so with tab 1 current x 822 gives index 4, which becomes 3.
    index = std::clamp(index, 0, tabCount() - 1);
    const TabItem& tab = tabs_[index];
    if (!tab.enabled) return;
    if (tab.alternateKey != 0 && (isAltMode_ || isShiftHeld())) {
        emit buttonPress(tab.alternateKey);
        return;
    }
    // start does nothing while the animation is running, so it is stopped first to begin again
    // from 0.
    opening_.stop();
    opening_.start();
    setCurrentIndex(index);
}

QString TabButtonControl::shownName(const TabItem& tab) const {
    return isShifted_ != isAltMode_ && !tab.alternateName.isEmpty() ? tab.alternateName : tab.name;
}

QString TabButtonControl::shownIcon(const TabItem& tab) const {
    return isShifted_ != isAltMode_ && !tab.alternateIcon.isEmpty() ? tab.alternateIcon : tab.icon;
}

void TabButtonControl::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    painter->fillRect(rect(), theme().backgroundColor);
    for (int index = 0; index < tabCount(); ++index) {
        const TabItem& tab = tabs_[index];
        if (index == current_) {
            paintCurrentTab(painter);
        } else {
            drawIconOverName(painter, tabRect(index), shownIcon(tab), shownName(tab), tab.enabled);
        }
    }
}

void TabButtonControl::paintCurrentTab(QPainter* painter) const {
    const TabItem& tab = tabs_[current_];
    const QRectF area = ui::inset(tabRect(current_), 1);
    // The face opens from its middle: at an expand of 0.5, a width of 400 loses 100 on each side.
    // The sub-items are drawn at their full places meanwhile.
    const qreal closed = area.width() * (1 - expand_) / 2;
    drawGlossyFace(painter, area.adjusted(closed, 0, -closed, 0), theme().upLook.middle);

    for (int index = 0; index < std::min(subItemCount(current_), subItemUnits); ++index) {
        const TabItem::SubItem& item = tab.subItems[index];
        const QRectF cell = subItemRect(index);
        if (index == tab.selectedSubItem) drawGlossyFace(painter, ui::inset(cell, theme().gap + 1), item.color);
        drawIconOverName(painter, cell, item.picture, item.name, item.enabled);
    }

    const qreal iconSide = labelWidth_ - theme().gap;
    ui::drawIcon(painter, QRectF(area.left() + theme().gap, area.top() + 1, iconSide, iconSide), shownIcon(tab));
    const ui::PainterScope scope(painter);
    // From here on x runs up the screen from the lower left corner and y to the right. The icon
    // above has to be drawn before this, and the name ends short of it.
    painter->translate(area.bottomLeft());
    painter->rotate(-90);
    ui::drawNumber(painter, QRectF(theme().gap, 1, area.height() - labelWidth_ - theme().gap, labelWidth_),
                   shownName(tab), theme().font14px, theme().upLook.text, Qt::AlignLeft | Qt::AlignVCenter);
}
