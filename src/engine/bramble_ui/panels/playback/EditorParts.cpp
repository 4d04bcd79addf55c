#include "bramble_ui/panels/playback/EditorParts.h"

#include <QCoreApplication>

#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/GraphicsItemEditForm.h"
#include "bramble_ui/widgets/UiTheme.h"

void DoneAndCancel::build(BasePanel* panel, QGraphicsItem* region, QPointF donePlace, const QString& name) {
    buttons_ = {
        addIconButton(
            panel, region, donePlace,
            {":/images/icons/ok.png", QCoreApplication::translate("DoneAndCancel", "Done"), done, name + " Done"}),
        addIconButton(panel, region, donePlace - QPointF(0, iconButtonSize),
                      {":/images/icons/cancel.png", QCoreApplication::translate("DoneAndCancel", "Cancel"), cancel,
                       name + " Cancel"}),
    };
    setVisible(false);
}

void DoneAndCancel::setVisible(bool visible) {
    for (GraphicsItemIconButton* button : buttons_) showButton(button, visible);
}

void showButton(GraphicsItemIconButton* button, bool visible) {
    button->setDown(false, true);
    button->setVisible(visible);
}

GraphicsItemEditForm* makeEditorForm(const QRectF& rect, QGraphicsItem* parent) {
    auto* const form = new GraphicsItemEditForm(rect, parent);
    form->setBrush(theme().playbackModeDark);
    form->setLocked(true);
    return form;
}
