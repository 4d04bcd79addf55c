/*
 * Edits one time, the pin crossfade, in a form of a single row. On a fresh opening activate copies
 * the time in force from SettingsApi into the row, the encoder and the field editor work on the
 * row alone, and buttonDown writes it back on Ok. build must have run before, since it makes the
 * form and the field editor.
 */
#include "bramble_ui/panels/common/PanelCommon_PinFadeTimeSelector.h"

#include "bramble_ui/facade/SettingsApi.h"
#include "bramble_ui/frame/ConsoleDisplay.h"
#include "bramble_ui/prompts/FieldEditor.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/widgets/UiTheme.h"

namespace {
constexpr int timeRow = 0;
}

PanelCommon_PinFadeTimeSelector::PanelCommon_PinFadeTimeSelector(BasePanel* rootPanel, const QRectF& rect,
                                                                 QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setRightWidth(iconButtonSize);
    setHeaderHeight(60);
}

void PanelCommon_PinFadeTimeSelector::build() {
    auto* const title = new GraphicsButton(headerRegion()->rect(), headerRegion(), tr("Edit Pin Crossfade Time."));
    title->setMode(GraphicsButton::Mode::Passive);
    title->setGlossVisible(false);

    form_ = new GraphicsItemEditForm(mainRegion()->rect(), mainRegion());
    form_->addProperty({.id = timeRow,
                        .section = tr("Pin"),
                        .label = tr("Pin Crossfade Time"),
                        .value = 3.0,
                        .format = PanelFieldDataFormat::Seconds,
                        .minimum = 0.0,
                        .maximum = 10000.0,
                        .encoder = 1,
                        .entryButton = true,
                        .timeFormat = true});
    fields_ = new FieldEditor(form_, this);

    DoneAndCancel(this, rightRegion(), "Pin Fade", tr("Ok"));
}

void PanelCommon_PinFadeTimeSelector::activate(QVariant) {
    // The lights are set again on each activation, ahead of the early return, because whatever has
    // just closed above may have changed them.
    fields_->lightEncoders();
    for (const ConsoleKeyCode key : {ConsoleKey::edit, ConsoleKey::release}) {
        consoleDisplay->setKeyLight(key, theme().ledOrange, Blink::even);
    }
    if (isVisible()) return;  // the keypad or a message above it has closed
    form_->clearEditedFlags();
    form_->setPropertyValue(timeRow, SettingsApi::pinFadeTime());
}

void PanelCommon_PinFadeTimeSelector::buttonDown(QVariant value) {
    const bool isOk = sameId(value, "done") || sameId(value, ConsoleKey::edit);
    // Stored before the signal goes out, so whoever hears doneOrCancel can already read the new
    // time. The signal itself does not tell Ok from Cancel.
    if (isOk) SettingsApi::setPinFadeTime(form_->propertyValue(timeRow).toDouble());
    if (isOk || sameId(value, "cancel") || sameId(value, ConsoleKey::release)) emit doneOrCancel();
}

void PanelCommon_PinFadeTimeSelector::encoderTick(QVariant encoder, int ticks) { fields_->encoderTick(encoder, ticks); }
