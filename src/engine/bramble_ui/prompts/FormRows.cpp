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

void addRows(GraphicsItemEditForm* form, std::initializer_list<EditableProperty> rows, int column) {
    for (const EditableProperty& row : rows) form->addProperty(row, column);
}

void lightEncoders(int mask) {
    if (consoleDisplay == nullptr) return;
    for (int encoder = 0; const QColor& colour : theme().encoderColors) {
        consoleDisplay->setEncoderColor(encoder, (mask & 1 << encoder) != 0 ? colour : theme().backgroundColor);
        ++encoder;
    }
}
