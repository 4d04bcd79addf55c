#pragma once

#include "bramble_ui/frame/BasePanel.h"
#include "bramble_ui/widgets/EditableProperty.h"
#include "bramble_ui/widgets/GraphicsItemIconButton.h"

class GraphicsItemEditForm;

// What panels with forms and columns of buttons are put together from.

inline constexpr int iconButtonSize = 60;

struct IconButtonRow {
    QString icon;
    QString text;
    QVariant value;
    QString name{};  ///< for the log
};
/// A square button whose presses and releases go to the panel's buttonDown and buttonUp.
GraphicsItemIconButton* addIconButton(BasePanel* panel, QGraphicsItem* region, QPointF place, const IconButtonRow& row);

void addRows(GraphicsItemEditForm* form, std::initializer_list<EditableProperty> rows, int column = 0);

/// The rings of the encoders whose bit is set get their colour, the others go dark.
void lightEncoders(int mask);
