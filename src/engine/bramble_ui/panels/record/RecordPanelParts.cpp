/*
 * Lights the console keys for the record panels and builds the dialog that covers a panel when an
 * item is in the way. Key colours go straight to the shared consoleDisplay, so the last caller
 * decides what is lit. The dialog stores no answer: each choice button sends its value to the
 * owning panel's buttonDown, and the panel acts on it.
 */
#include "bramble_ui/panels/record/RecordPanelParts.h"

#include "bramble_ui/facade/MemoryApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/Anchored.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

void lightRecordKeys(bool isWaiting) {
    const quint32 pattern = isWaiting ? Blink::even : Blink::steady;
    consoleDisplay->setKeyLight(ConsoleKey::record, theme().ledRed, pattern);
    consoleDisplay->setKeyLight(ConsoleKey::edit, theme().ledBlue, Blink::steady);
    // Release changes colour as well as pattern: red and blinking while a panel waits, steady blue
    // otherwise.
    consoleDisplay->setKeyLight(ConsoleKey::release, isWaiting ? theme().ledRed : theme().ledBlue, pattern);
}

void RecordedMemoryKeys::light() const {
    consoleDisplay->setKeyColor(ConsoleKey::leftGo, theme().ledBlue, 2);
    ConsoleKeyCode key = ConsoleKey::bump1;
    // The key code advances with each memory, so the first memory returned lands on bump1 and the
    // bump key codes have to be consecutive.
    for (const MemoryData& memory : MemoryApi::memories(page, offset, ConsoleKey::bumpCount)) {
        consoleDisplay->setKeyLight(key++, memory.isRecorded ? theme().ledBlue : theme().ledDim, Blink::steady);
    }
}

ExistsDialog::ExistsDialog(BasePanel* panel, const QString& question)
    : GraphicsItemRoundedRect(panel->rect(), panel), panel_(panel) {
    setBrush(theme().backgroundColor);
    setGlossVisible(false);
    // Lifts the dialog over siblings that keep the default height of 0.
    setZValue(1);
    (new GraphicsItemText(this, theme().font18px, question))->setPos(10, 10);
    addIconButton(panel, this, rect().bottomRight() - QPointF(iconButtonSize, iconButtonSize),
                  {":/images/icons/cancel.png", tr("Cancel"), "back", "rec exists cancel"});
    hide();
    panel->setQuestion(this);
}

ExistsDialog* ExistsDialog::forItem(BasePanel* panel) {
    auto* const dialog = new ExistsDialog(panel, tr("Item Exists. What would you like to do?"));
    dialog->addChoice({-140, -35, 140, 70}, tr("Update") + '\n' + tr("Existing Item"), "update");
    dialog->addChoice({0, -35, 140, 70}, tr("Replace") + '\n' + tr("Existing Item"), "replace");
    return dialog;
}

void ExistsDialog::addChoice(const QRectF& place, const QString& text, const char* value, const QString& cornerIcon) {
    // Moves the place from the dialog's centre to its own coordinates. In forItem, x runs from
    // -140 to 0 and from 0 to 140, so the two buttons meet in the middle.
    auto* const button = new GraphicsButton(place.translated(rect().center()), this, text, value);
    if (!cornerIcon.isEmpty()) button->setCornerIcon(ui::icon(cornerIcon));
    connect(button, &GraphicsButton::buttonDown, panel_, &BasePanel::buttonDown);
}
