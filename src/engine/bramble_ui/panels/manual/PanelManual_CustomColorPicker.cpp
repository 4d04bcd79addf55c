/*
 * Couples a colour control with the selected fixtures in both directions. A change in the control
 * goes through colorChanged, which spreads it over the selection; showLight loads the control from
 * a fixture when the panel is shown or another fixture takes that role. Both paths end by
 * rewriting the encoder texts from the control.
 */
#include "bramble_ui/panels/manual/PanelManual_CustomColorPicker.h"

#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/panels/manual/ColorSpread.h"
#include "bramble_ui/panels/manual/ToolKeys.h"

PanelManual_CustomColorPicker::PanelManual_CustomColorPicker(BasePanel* rootPanel, const QRectF& rect,
                                                             QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHintControlId(1003);
}

void PanelManual_CustomColorPicker::build() {
    picker_ = new GraphicsItemColorControl(mainRegion()->rect(), mainRegion());
    connect(picker_, &GraphicsItemColorControl::colorSelected, this, &PanelManual_CustomColorPicker::colorChanged);
}

void PanelManual_CustomColorPicker::activate(QVariant context) {
    lightToolEncoders(true);
    BasePanel::activate(context);
    for (int encoder = 0; const QString& label : {tr("Mode"), tr("Hue"), tr("Sat/Val"), tr("Spread")}) {
        consoleDisplay->setEncoderLabel(encoder++, label);
    }
    showLight();
    engineLog.Write("Enter Color Picker", LogCode::Control);
}

void PanelManual_CustomColorPicker::timerInterrupt() {
    // Compares the fixture and not its colour. Reloading on each tick would overwrite the colour
    // being edited with the one the fixture has at present.
    if (shownLight_ != SelectionApi::selectedFixtureIndexWithColorMix()) showLight();
}

void PanelManual_CustomColorPicker::showLight() {
    shownLight_ = SelectionApi::selectedFixtureIndexWithColorMix();
    const QColor present = FixtureApi::fixtureColor(shownLight_);
    // Without a valid colour the picker keeps its last one.
    if (present.isValid()) picker_->setColor(present);
    showEncoderTexts();
}

void PanelManual_CustomColorPicker::encoderTick(QVariant encoder, int ticks) {
    picker_->encoderTick(encoder.toInt(), ticks);
    // The texts are read back from the picker, so they show what it made of the ticks.
    showEncoderTexts();
}

void PanelManual_CustomColorPicker::colorChanged() {
    ProgrammerApi::setSelectedColors(
        spreadColor(picker_->color(), picker_->mode(), picker_->amount(), SelectionApi::selectedFixtureCount()));
    showEncoderTexts();
}

void PanelManual_CustomColorPicker::showEncoderTexts() {
    for (int encoder = 0; encoder < consoleEncoderCount; ++encoder) {
        consoleDisplay->setEncoderText(encoder, picker_->encoderText(encoder));
    }
}
