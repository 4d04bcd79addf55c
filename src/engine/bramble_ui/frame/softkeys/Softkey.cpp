/*
 * Binds a key to its buttons and passes their presses on to the subclass. Attaching sets mode and
 * look, connects the signals and shows the state; after that the buttons' signals lead to the
 * perform methods, unless the key is disabled, and timerTick refreshes the buttons.
 */
#include "bramble_ui/frame/softkeys/Softkey.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"
#include "bramble_ui/widgets/Resources.h"
#include "core/LogFileClass.h"

void Softkey::attachButton(GraphicsButton* button) {
    if (buttons_.contains(button)) return;
    applyKind(button);
    buttons_.append(button);
    connect(button, &GraphicsButton::buttonDown, this, &Softkey::uiButtonDown);
    connect(button, &GraphicsButton::buttonUp, this, &Softkey::uiButtonUp);

    const bool hasIcon = !legend_.iconPath.isEmpty();
    const bool showsBoth = dynamic_cast<GraphicsItemIconButton*>(button) != nullptr;
    button->setPixmap(hasIcon ? ui::icon(legend_.iconPath) : QPixmap());
    // An icon replaces the label, which moves to the tool tip, except on buttons that have room
    // for both.
    button->setText(hasIcon && !showsBoth ? QString() : legend_.label);
    if (hasIcon) button->setToolTip(legend_.label);
    updateButton(button);
}

void Softkey::detachButton(GraphicsButton* button) {
    if (button == nullptr || !buttons_.removeOne(button)) return;
    // Disconnects first, so that raising the button cannot run the release action.
    button->disconnect(this);
    button->setDown(false, true);
    button->setEnabled(true);
    button->setOpacity(1);
}

void Softkey::setDisabled(bool disabled) {
    isDisabled_ = disabled;
    for (GraphicsButton* button : std::as_const(buttons_)) {
        if (button != nullptr) applyKind(button);
    }
}

void Softkey::applyKind(GraphicsButton* button) const {
    using enum GraphicsButton::Mode;
    // Indexed by Kind, so both must keep the same order; Exclusive becomes Radio.
    static constexpr GraphicsButton::Mode modes[] = {Momentary, Toggle, Radio, Passive};
    button->setMode(isDisabled_ ? Momentary : modes[static_cast<int>(legend_.kind)]);
    if (legend_.kind == Kind::Exclusive) button->setGroupName(legend_.radioGroup);
}

void Softkey::uiButtonDown() {
    engineLog.Write("Softkey " + legend_.label, LogCode::Softkey);
    if (isDisabled_) return;
    consoleDisplay->shiftState() ? performShiftDownAction() : performDownAction();
}

void Softkey::uiButtonUp() {
    if (!isDisabled_) performUpAction();
}

void Softkey::timerTick() {
    buttons_.removeAll(nullptr);
    // Walks a copy, so an update may attach or detach buttons.
    for (GraphicsButton* button : QList(buttons_)) updateButton(button);
}
