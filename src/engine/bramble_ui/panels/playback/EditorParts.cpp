/*
 * Makes the common starting form of the playback editors; the parent item that is passed in owns
 * it.
 */
#include "bramble_ui/panels/playback/EditorParts.h"

#include "bramble_ui/widgets/GraphicsItemEditForm.h"
#include "bramble_ui/widgets/UiTheme.h"

GraphicsItemEditForm* makeEditorForm(const QRectF& rect, QGraphicsItem* parent) {
    auto* const form = new GraphicsItemEditForm(rect, parent);
    form->setBrush(theme().playbackModeDark);
    form->setLocked(true);
    return form;
}
