/*
 * Keeps the open pop-ups in a list with the top one last, and renumbers their z values after each
 * change.
 */
#include "bramble_ui/screen/PopupStack.h"

#include "bramble_ui/frame/BasePanel.h"

namespace {
constexpr qreal lowestPopup = 1000;
}

PopupStack::PopupStack(BasePanel& screen) : pane_(new GraphicsItemRoundedRect(screen.rect(), &screen)) { restack(); }

void PopupStack::raise(BasePanel* popup) {
    popups_.removeOne(popup);
    popups_.append(popup);
    restack();
}

void PopupStack::remove(BasePanel* popup) {
    popups_.removeOne(popup);
    restack();
}

void PopupStack::restack() {
    for (qreal level = lowestPopup; BasePanel * popup : std::as_const(popups_)) popup->setZValue(level++);
    pane_->setVisible(!isEmpty());
    // With three open they lie at 1000, 1001 and 1002, and the pane at 1001.5.
    if (!isEmpty()) pane_->setZValue(top()->zValue() - 0.5);
}
