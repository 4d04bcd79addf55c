/*
 * Draws a row of tools and turns touches into toolActivated and toolDeactivated signals. A touch
 * goes from its x through slotAt and toolIn to a tool; pressTool then updates the active marks as
 * the selection mode asks, and emits. Main tools are addressed by place, which equals their slot,
 * while trailing ones count back from the right end. Listeners may replace the tools, so a pointer
 * into the rows must not be kept across an emit. After the signals of a touch, refresh lets a
 * subclass correct the row.
 */
#include "bramble_ui/frame/strips/ToolStrip.h"

#include "bramble_ui/widgets/Painting.h"
#include "bramble_ui/widgets/UiTheme.h"
#include "core/ConsoleControls.h"
#include "core/EngineState.h"
#include "core/LogFileClass.h"

namespace {
constexpr qreal titleWidth = 50;
constexpr qreal titleIconSide = 16;
constexpr qreal aboveIcon = 4, belowIcon = 1;
constexpr qreal smallestIcon = 15;
constexpr qreal activeOpacity = 0.4, disabledOpacity = 0.2;

void drawTool(QPainter* painter, const QRectF& slot, const ToolStripTool& tool) {
    const ui::PainterScope scope(painter);
    // setOpacity replaces the value, so the factors below are multiplied with the opacity that the
    // painter came with.
    const qreal opacity = painter->opacity();
    const QRectF inner = ui::inset(slot, theme().gap);
    if (tool.active) {
        painter->setOpacity(opacity * activeOpacity);
        ui::drawFace(painter, inner, theme().valueColor, Qt::NoPen, theme().cornerRadius);
    }
    painter->setOpacity(tool.enabled ? opacity : opacity * disabledOpacity);
    // A long label takes its room from the icon.
    const QFont& font = theme().font12px;
    const qreal wholeLabel = ui::labelHeight(tool.label, font, inner.width()) + 2 * theme().gap;
    // With an inner height of 60 this is 40. A label of 30 leaves an icon of 25; one of 50 is cut
    // to 40, which leaves the icon its smallest 15. With isLabelFirst the label keeps its 50, the
    // icon would get 5, and so it is dropped and the label takes the whole inner area.
    const qreal besideIcon = inner.height() - aboveIcon - smallestIcon - belowIcon;
    const qreal labelHeight = tool.isLabelFirst ? wholeLabel : std::min(wholeLabel, besideIcon);
    const QRectF icon = inner.adjusted(0, aboveIcon, 0, -labelHeight - belowIcon);
    const bool hasIcon = icon.height() >= smallestIcon;
    if (hasIcon) ui::drawIcon(painter, icon, tool.icon);
    ui::drawLabel(painter, hasIcon ? inner.adjusted(0, inner.height() - labelHeight, 0, 0) : inner, tool.label, font,
                  theme().downLook.text);
}
}  // namespace

ToolStrip::ToolStrip(const QRectF& rect, QGraphicsItem* parent, const QVariant& id)
    : GraphicsItemRoundedRect(rect, parent), slotCount_(editionFlag ? 9 : 10) {
    setId(id);
    setBrush(theme().upLook.middle);
}

void ToolStrip::setColorScheme(int family) {
    if (family >= 0 && family < ConsoleKey::familyCount) setBrush(theme().familyDarkColors[family]);
}

void ToolStrip::addTool(const ToolStripTool& tool, bool trailing) {
    (trailing ? trailingTools_ : mainTools_).push_back(tool);
    // push_back does not go through change(), so the repaint has to be asked for.
    update();
}

void ToolStrip::setMainTools(Tools tools) {
    // Marks go by place, not by id: if place 2 was active, whatever tool now stands there is
    // active. Places beyond the old row keep the flag they came with.
    for (std::size_t place = 0; place < std::min(tools.size(), mainTools_.size()); ++place) {
        tools[place].active = mainTools_[place].active;
    }
    change(mainTools_, tools);
}

const ToolStripTool* ToolStrip::findTool(const QVariant& id) const {
    for (const Tools* tools : {&mainTools_, &trailingTools_}) {
        const auto found = std::ranges::find_if(*tools, [&](const ToolStripTool& tool) { return sameId(tool.id, id); });
        if (found != tools->end()) return &*found;
    }
    return nullptr;
}

const ToolStripTool* ToolStrip::activeTool() const {
    const auto found = std::ranges::find_if(mainTools_, &ToolStripTool::active);
    return found != mainTools_.end() ? &*found : nullptr;
}

void ToolStrip::setToolEnabled(int id, bool enabled) {
    for (Tools* tools : {&mainTools_, &trailingTools_}) {
        const auto tool = std::ranges::find(*tools, id, &ToolStripTool::id);
        if (tool != tools->end()) change(tool->enabled, enabled);
    }
}

// A place outside the row, such as -1, leaves no tool active.
void ToolStrip::markTool(int place) {
    for (int each = 0; ToolStripTool & tool : mainTools_) change(tool.active, each++ == place);
}

void ToolStrip::selectTool(const QVariant& toolId) {
    const auto tool =
        toolId.isValid() ? std::ranges::find(mainTools_, toolId.toInt(), &ToolStripTool::id) : mainTools_.begin();
    // In an empty row begin() equals end(), so an invalid id stops here just like an unknown one.
    if (mode_ == SelectionMode::Momentary || tool == mainTools_.end()) return;
    // markTool clears the others without toolDeactivated, while a touch reports each of them. In
    // Toggle mode the others stay, and the tool is switched on, not flipped.
    if (mode_ != SelectionMode::Toggle) markTool(static_cast<int>(tool - mainTools_.begin()));
    change(tool->active, true);
    emit toolActivated(id(), tool->id);
}

// An override that disables main tools has to replace this or call it first, since it enables all
// of them again.
void ToolStrip::refresh() {
    for (ToolStripTool& tool : mainTools_) change(tool.enabled, true);
}

// At a width of 550 with 10 slots, each slot is 50 wide: x = 175 gives slot 2. A touch on the
// title counts as slot 0, and one on the right edge, x = 550, is clamped from 10 to 9.
int ToolStrip::slotAt(qreal x) const {
    return std::clamp(static_cast<int>((x - titleWidth) / slotRect(0).width()), 0, slotCount_ - 1);
}

QRectF ToolStrip::slotRect(int slot) const {
    const qreal slotWidth = (width() - titleWidth) / slotCount_;
    return {titleWidth + slot * slotWidth, 0, slotWidth, height()};
}

ToolStripTool* ToolStrip::toolIn(int slot) {
    // With 10 slots and two trailing tools, slot 9 is trailing place 0 and slot 8 is place 1. Main
    // tools from place 8 on have no slot, so they are neither drawn nor touched.
    if (slot >= freeSlots()) return &trailingTools_[slotCount_ - 1 - slot];
    return slot < std::ssize(mainTools_) ? &mainTools_[slot] : nullptr;
}

QRectF ToolStrip::toolRect(int id) const {
    for (int slot = 0; slot < slotCount_; ++slot) {
        if (const ToolStripTool* tool = toolIn(slot); tool != nullptr && tool->id == id) return slotRect(slot);
    }
    return {};
}

void ToolStrip::mousePressEvent(QGraphicsSceneMouseEvent* event) {
    const int slot = slotAt(event->pos().x());
    if (const ToolStripTool* tool = toolIn(slot); tool == nullptr || !tool->enabled) return;
    pressTool(slot);
    // What the tool has set off may have put another strip in this one's place.
    if (isVisible()) refresh();
}

// The slot must hold a tool, which mousePressEvent has checked.
void ToolStrip::pressTool(int slot) {
    // A copy, and the tool is looked up anew after each signal.
    const ToolStripTool pressed = *toolIn(slot);
    const bool isMain = slot < freeSlots();
    const bool isRadio = isMain && (mode_ == SelectionMode::Radio || mode_ == SelectionMode::ReleasableRadio);
    // Done first, so listeners hear the toolDeactivated of the old tool before the toolActivated
    // of the new one.
    if (isRadio) deactivateAllBut(slot);
    if (isRadio && pressed.active) {
        if (mode_ == SelectionMode::ReleasableRadio) deactivateTool(slot);
        return;
    }
    if (mode_ == SelectionMode::Momentary) {
        engineLog.Write(tr("Press") + ' ' + title_ + ' ' + pressed.label, LogCode::Select);
    }
    // Toggle flips the state from before the touch; the other modes switch the tool on. A trailing
    // tool takes a mark in Toggle mode only, but its touch is reported in every mode.
    if (ToolStripTool* const tool = toolIn(slot); tool != nullptr && (isMain || mode_ == SelectionMode::Toggle)) {
        change(tool->active, mode_ != SelectionMode::Toggle || !pressed.active);
    }
    emit toolActivated(id(), pressed.id);
}

void ToolStrip::mouseReleaseEvent(QGraphicsSceneMouseEvent* event) {
    // Without the check for an empty row, the place would become -1 and index before the start.
    if (mode_ == SelectionMode::Momentary && !mainTools_.empty()) {
        deactivateTool(std::min(slotAt(event->pos().x()), static_cast<int>(mainTools_.size()) - 1));
    }
    refresh();
}

void ToolStrip::deactivateTool(int place) {
    // A listener to an earlier signal may have shortened the row since the place was worked out.
    if (place >= std::ssize(mainTools_)) return;
    change(mainTools_[place].active, false);
    emit toolDeactivated(id(), mainTools_[place].id);
}

void ToolStrip::deactivateAllBut(int kept) {
    // The size is read anew on each pass, since deactivateTool emits and the row may change under
    // the loop. A kept place of -1 spares none.
    for (int place = 0; place < std::ssize(mainTools_); ++place) {
        if (place != kept && mainTools_[place].active) deactivateTool(place);
    }
}

QVariant ToolStrip::itemChange(GraphicsItemChange change, const QVariant& value) {
    // A hidden item loses the mouse grab in Qt, so the release that would end the touch may not
    // arrive.
    if (change == ItemVisibleHasChanged && !value.toBool() && mode_ == SelectionMode::Momentary) deactivateAllBut(-1);
    return GraphicsItemRoundedRect::itemChange(change, value);
}

void ToolStrip::paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) {
    const QRectF face = rect().adjusted(0, 1, 0, 0);
    painter->fillRect(face, brush());
    ui::drawGloss(painter, face, 0);
    paintTitle(painter);
    for (int slot = 0; slot < slotCount_; ++slot) {
        if (const ToolStripTool* tool = toolIn(slot)) drawTool(painter, slotRect(slot), *tool);
    }
}

void ToolStrip::paintTitle(QPainter* painter) const {
    const qreal bottom = height() - (icon_.isEmpty() ? 0 : titleIconSide);
    if (!icon_.isEmpty()) {
        ui::drawIcon(painter, QRectF((titleWidth - titleIconSide) / 2, bottom, titleIconSide, titleIconSide), icon_);
    }
    const ui::PainterScope scope(painter);
    // From here x runs upwards from bottom and y to the right, so the column's width is measured
    // along the strip's height. At a height of 80 with an icon, bottom is 64 and the title gets a
    // length of 63.
    painter->translate(0, bottom);
    painter->rotate(-90);
    const qreal margin = icon_.isEmpty() ? theme().gap : 0;  // beside an icon a playlist's name needs every pixel
    const QRectF column(margin, 0, bottom - 1 - 2 * margin, titleWidth);
    ui::drawLabel(painter, column, title_, theme().font14px, theme().downLook.text);
}
