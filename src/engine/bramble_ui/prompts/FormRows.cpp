/*
 * Builds the parts that form panels share and wires them to their panel. Each icon button is a
 * child of its region and hands its presses and releases to the panel. DoneAndCancel makes its
 * pair that way and hides or shows it through showButton. Rows reach a form in list order, and the
 * encoder rings are painted from a bit mask.
 */
#include "bramble_ui/prompts/FormRows.h"

#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"
#include "bramble_ui/widgets/Resources.h"
#include "bramble_ui/widgets/UiTheme.h"

GraphicsItemIconButton* addIconButton(BasePanel* panel, QGraphicsItem* region, QPointF place,
                                      const IconButtonRow& row) {
    auto* const button = new GraphicsItemIconButton(QRectF(place, QSizeF(iconButtonSize, iconButtonSize)), region,
                                                    row.text, row.value, row.name, ui::icon(row.icon, QSize(40, 40)));
    QObject::connect(button, &GraphicsButton::buttonDown, panel, &BasePanel::buttonDown);
    QObject::connect(button, &GraphicsButton::buttonUp, panel, &BasePanel::buttonUp);
    return button;
}

DoneAndCancel::DoneAndCancel(BasePanel* panel, QGraphicsItem* region, const QString& name, const QString& doneText) {
    // In a region from (0, 0) that is 60 wide and 400 high, Done lands at (0, 340) and Cancel at
    // (0, 280).
    const QPointF corner = region->boundingRect().bottomRight() - QPointF(iconButtonSize, iconButtonSize);
    buttons_ = {addIconButton(panel, region, corner, {":/images/icons/ok.png", doneText, done, name + " Done"}),
                addIconButton(panel, region, corner - QPointF(0, iconButtonSize),
                              {":/images/icons/cancel.png", tr("Cancel"), cancel, name + " Cancel"})};
}

// Needs the constructor that takes a panel: after the default one both pointers are null.
void DoneAndCancel::setVisible(bool visible) const {
    for (GraphicsItemIconButton* button : buttons_) showButton(button, visible);
}

void showButton(GraphicsItemIconButton* button, bool visible) {
    button->setDown(false, true);
    button->setVisible(visible);
}

void addRows(GraphicsItemEditForm* form, std::initializer_list<EditableProperty> rows, int column) {
    for (const EditableProperty& row : rows) form->addProperty(row, column);
}

void lightEncoders(int mask) {
    if (consoleDisplay == nullptr) return;
    for (int encoder = 0; const QColor& colour : theme().encoderColors) {
        // The shift binds before the `&`: a mask of 5 lights encoders 0 and 2.
        consoleDisplay->setEncoderColor(encoder, (mask & 1 << encoder) != 0 ? colour : theme().backgroundColor);
        ++encoder;
    }
}
