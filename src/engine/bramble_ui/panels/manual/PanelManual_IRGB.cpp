/*
 * Controls intensity and colour of the selected lights with four columns. Changes go straight to
 * the programmer, and timerInterrupt() reads the resulting values back into the sliders, so the
 * panel holds no values of its own. Ticks from the widget and from the console meet in
 * encoderTick().
 */
#include "bramble_ui/panels/manual/PanelManual_IRGB.h"

#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/widgets/GraphicsItem_IRGB.h"
#include "library/AttributeFamily.h"

PanelManual_IRGB::PanelManual_IRGB(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHintControlId(1007);
}

void PanelManual_IRGB::build() {
    sliders_ = new GraphicsItem_IRGB(mainRegion()->rect(), mainRegion());
    connect(sliders_, &GraphicsItem_IRGB::encoderTick, this,
            [this](int column, int ticks) { encoderTick(column, ticks); });
    connect(sliders_, &GraphicsItem_IRGB::colorChanged, this, &ProgrammerApi::setSelectedColor);
    // The slider's scale is a hundredth of the programmer's: 0.5 is sent as 50, and
    // timerInterrupt() divides by 100 on the way back.
    connect(sliders_, &GraphicsItem_IRGB::intChanged, this,
            [](qreal intensity) { ProgrammerApi::setSelectedIntensity(intensity * 100, 0); });
}

void PanelManual_IRGB::activate(QVariant context) {
    BasePanel::activate(context);
    // One bit for each encoder: four encoders would give 16 - 1 = 15, binary 1111.
    lightEncoders((1 << consoleEncoderCount) - 1);
    consoleDisplay->setKeyColor(ConsoleKey::encoderA, Qt::black, consoleEncoderCount);
    // Shows current values at once instead of at the next timer call.
    timerInterrupt();
    engineLog.Write("Enter IRGB", LogCode::Control);
}

// Column 0 is intensity, 1 to 3 are red, green and blue. Other numbers do nothing.
void PanelManual_IRGB::encoderTick(QVariant encoder, int ticks) {
    if (ticks == 0) return;
    switch (encoder.toInt()) {
        case 0:
            return ProgrammerApi::adjustSelectedAttribute(intensityId, ticks);
        case 1:
            return ProgrammerApi::adjustSelectedRgb(ticks, 0, 0);
        case 2:
            return ProgrammerApi::adjustSelectedRgb(0, ticks, 0);
        case 3:
            return ProgrammerApi::adjustSelectedRgb(0, 0, ticks);
    }
}

void PanelManual_IRGB::timerInterrupt() {
    const int fixture = SelectionApi::selectedFixtureIndex(0);
    // Without a selection the sliders keep what they showed last.
    if (fixture < 0) return;
    sliders_->setIntensity(FixtureApi::fixtureTargetIntensity(fixture) / 100);
    // The colour may come from a different light than the intensity, since the first selected one
    // need not be able to mix colours.
    sliders_->setColor(FixtureApi::fixtureRgbColor(SelectionApi::selectedFixtureIndexWithColorMix()));
}
