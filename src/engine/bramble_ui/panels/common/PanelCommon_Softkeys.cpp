/*
 * Lets the keys of a shared SoftkeyList drive a grid of buttons and lets the operator reassign
 * them. build binds each position to the key of the same index. In edit mode buttonDown marks a
 * position and reports it, and softkeyDefinitionSelected then binds another key there.
 * definitions_ runs parallel to buttons_ and tells bind which key to detach.
 */
#include "bramble_ui/panels/common/PanelCommon_Softkeys.h"

#include "bramble_ui/frame/softkeys/SoftkeyList.h"
#include "bramble_ui/widgets/GraphicsButton.h"
#include "bramble_ui/widgets/UiTheme.h"

PanelCommon_Softkeys::PanelCommon_Softkeys(int rows, int columns, BasePanel* rootPanel, const QRectF& rect,
                                           SoftkeyList* softkeys, QGraphicsItem* parentItem)
    : BaseGridPanel(rootPanel, rect, parentItem, rows, columns), softkeys_(*softkeys) {}

void PanelCommon_Softkeys::build() {
    mainRegion()->setRadius(theme().cornerRadius);
    mainRegion()->setPen(QPen(theme().upLook.middle, theme().penWidth));
    // The smaller number wins: 8 places and 5 keys make 5 buttons.
    for (int position = 0; position < rows() * columns() && position < softkeys_.keys().size(); ++position) {
        auto* const button = new GraphicsButton({}, mainRegion(), {}, position);
        connect(button, &GraphicsButton::buttonDown, this, &BasePanel::buttonDown);
        buttons_.append(button);
        // No key yet, but the entry must exist, since bind reads it.
        definitions_.append(-1);
        appendItem(button);
        bind(position, position);
    }
    relayout();
}

void PanelCommon_Softkeys::bind(int position, int definition) {
    // The old key lets go first, so that the button does not stay attached to two keys.
    if (Softkey* const key = softkeys_.softkey(definitions_[position])) key->detachButton(buttons_[position]);
    definitions_[position] = definition;
    if (Softkey* const key = softkeys_.softkey(definition)) key->attachButton(buttons_[position]);
}

void PanelCommon_Softkeys::setEditMode(bool on) {
    editMode_ = on;
    showEditIndex();
    // This reaches the whole list, so keys without a button here are disabled too.
    for (Softkey* key : softkeys_.keys()) key->setDisabled(on);
}

void PanelCommon_Softkeys::buttonDown(QVariant value) {
    // A position outside the list gives null from value() and is ignored.
    if (!editMode_ || buttons_.value(value.toInt()) == nullptr) return;
    editIndex_ = value.toInt();
    showEditIndex();
    emit editIndexChanged(editIndex_);
}

void PanelCommon_Softkeys::softkeyDefinitionSelected(int definition) {
    // Without a marked position even a negative index, which resets the whole grid, does nothing.
    if (editIndex_ < 0) return;
    if (definition >= 0) return bind(editIndex_, definition);
    for (int position = 0; position < buttons_.size(); ++position) bind(position, position);
}

void PanelCommon_Softkeys::clearEditIndex() {
    editIndex_ = -1;
    showEditIndex();
}

void PanelCommon_Softkeys::showEditIndex() {
    for (int position = 0; GraphicsButton * button : std::as_const(buttons_)) {
        const bool isMarked = position++ == editIndex_ && editMode_;
        button->setPenUp(isMarked ? theme().highlightPen() : QPen(theme().upLook.border, theme().penWidth));
    }
}
