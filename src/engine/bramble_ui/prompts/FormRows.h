#pragma once

#include <QCoreApplication>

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

/// Done, and Cancel above it, in the bottom right corner of a region. Their panel's buttonDown gets the two values.
class DoneAndCancel {
    Q_DECLARE_TR_FUNCTIONS(DoneAndCancel)

  public:
    static constexpr const char* done = "done";
    static constexpr const char* cancel = "cancel";

    DoneAndCancel() = default;
    /// The log knows them as the name followed by "Done" and "Cancel".
    DoneAndCancel(BasePanel* panel, QGraphicsItem* region, const QString& name, const QString& doneText = tr("Done"));
    void setVisible(bool visible) const;

  private:
    std::array<GraphicsItemIconButton*, 2> buttons_{};
};

/// Shows or hides a button, and lets it come up if it went away under the finger.
void showButton(GraphicsItemIconButton* button, bool visible);

void addRows(GraphicsItemEditForm* form, std::initializer_list<EditableProperty> rows, int column = 0);

/// The rings of the encoders whose bit is set get their colour, the others go dark.
void lightEncoders(int mask);
