/*
 * Builds the common frame of a settings panel: an edit form, a FieldEditor that feeds it, and the
 * Apply and Cancel buttons. Edits reach a derived panel through editFormPropertyEdited, and
 * buttonDown leads the two buttons to applyButton and cancelButton. build must run before encoder,
 * timer or button events, which use what it makes.
 */
#include "bramble_ui/prompts/BaseSettingsPanel.h"

#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr char applyValue[] = "settings_apply";
constexpr char cancelValue[] = "settings_cancel";
}  // namespace

BaseSettingsPanel::BaseSettingsPanel(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setRightWidth(iconButtonSize);
}

void BaseSettingsPanel::build() {
    form_ = new GraphicsItemEditForm(mainRegion()->rect(), mainRegion());
    form_->setBrush(theme().upLook.middle);
    form_->setSubColumns(1);
    fields_ = new FieldEditor(form_, this);
    connect(fields_, &FieldEditor::edited, this, &BaseSettingsPanel::editFormPropertyEdited);
    // Counted from the bottom: Cancel stands above Apply, and one button's height stays free
    // below.
    apply_ = addIconButton(this, rightRegion(), QPointF(0, mainHeight() - 2 * iconButtonSize),
                           {":/images/icons/ok.png", tr("Apply"), applyValue, "Apply Settings"});
    cancel_ = addIconButton(this, rightRegion(), QPointF(0, mainHeight() - 3 * iconButtonSize),
                            {":/images/icons/cancel.png", tr("Cancel"), cancelValue, "Cancel Settings"});
}

void BaseSettingsPanel::deactivate() {
    BasePanel::deactivate();
    // The form is null until build has run.
    if (form_ != nullptr) form_->clearEditedFlags();
}

void BaseSettingsPanel::buttonDown(QVariant value) {
    if (value.toString() == applyValue) applyButton();
    if (value.toString() == cancelValue) cancelButton();
}
