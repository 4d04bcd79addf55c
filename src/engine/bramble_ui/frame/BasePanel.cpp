/*
 * Ties the visibility of a panel to its hint control: showing registers the control with the root,
 * hiding takes it out again. Both do nothing when the root is no RootPanel or no control was set.
 */
#include "bramble_ui/frame/BasePanel.h"

#include "bramble_ui/frame/RootPanel.h"
#include "bramble_ui/widgets/UiTheme.h"

BasePanel::BasePanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : GraphicsPanel(rect, parentItem), rootPanel_(rootPanel) {
    setBrush(theme().backgroundColor);
    setPen(Qt::NoPen);  // an outline would reach into the neighbours
}

RootPanel* BasePanel::hintRoot() const { return dynamic_cast<RootPanel*>(rootPanel_); }

void BasePanel::activate(QVariant) {
    RootPanel* const root = hintRoot();
    if (root != nullptr && hintControlId_ != noHintControl) root->registerControl(hintControlId_, hintControlMode_);
}

void BasePanel::deactivate() {
    RootPanel* const root = hintRoot();
    if (root != nullptr && hintControlId_ != noHintControl) root->unregisterControl(hintControlId_);
}

void BasePanel::changeHintControlMode(int mode) {
    // Stored even without a root, so that the next activation registers this mode.
    hintControlMode_ = mode;
    if (RootPanel* const root = hintRoot()) root->setControlMode(hintControlId_, mode);
}

void BasePanel::setPanelVisible(bool visible) {
    const bool wasShown = isVisible();
    setVisible(visible);
    // Qt reports a child of a hidden item as hidden, so showing this panel repeatedly under a
    // hidden parent activates it each time.
    if (rootPanel_ == nullptr || hintControlId_ == passiveHintControl || wasShown == visible) return;
    visible ? activate({}) : deactivate();
}
