/*
 * Keeps strips by key and passes refreshes, keys and ticks to the shown one. The QPointer turns
 * null by itself when that strip is deleted, so each forwarding call tests it first.
 */
#include "bramble_ui/frame/strips/ToolStripStack.h"

namespace {
constexpr int hintControl = 5000;
constexpr int anySubItem = 0xFFFF;
}  // namespace

ToolStripStack::ToolStripStack(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHintControlId(hintControl);
}

void ToolStripStack::addToolStrip(int key, ToolStrip* strip) {
    // Without this, adding a strip again under its own key would delete it.
    if (strips_.value(key) == strip) return;
    delete std::exchange(strips_[key], strip);
    strip->setParentItem(this);
    strip->setRect(QRectF({}, rect().size()));
    strip->setZValue(10);
    strip->hide();
}

void ToolStripStack::showToolStrip(int key) {
    // 0x20003 becomes 0x2FFFF when that key is held, even if 0x20003 has a strip of its own.
    if (strips_.contains(key | anySubItem)) key |= anySubItem;
    ToolStrip* const strip = strips_.value(key);
    if (strip != nullptr) {
        changeHintControlMode(key);
        strip->show();
    }
    if (ToolStrip* const before = std::exchange(shown_, strip); before != nullptr && before != strip) before->hide();
    refreshActiveToolStrip();
}

void ToolStripStack::refreshActiveToolStrip() {
    if (shown_) shown_->refresh();
}

void ToolStripStack::buttonDown(QVariant key) {
    if (shown_) shown_->buttonDown(key);
}

void ToolStripStack::timerInterrupt() {
    if (shown_) shown_->timerInterrupt();
}
