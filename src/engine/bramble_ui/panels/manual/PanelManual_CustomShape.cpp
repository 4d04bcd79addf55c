/*
 * Connects a slider control to the selected fixtures: its steps and its absolute moves go directly
 * to ProgrammerApi, and each tick writes the present values back. The sliders therefore also
 * follow changes made elsewhere.
 */
#include "bramble_ui/panels/manual/PanelManual_CustomShape.h"

#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/widgets/GraphicsItemShapeControl.h"

using Control = GraphicsItemShapeControl;

PanelManual_CustomShape::PanelManual_CustomShape(BasePanel* rootPanel, const QRectF& rect, QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHintControlId(1006);
}

void PanelManual_CustomShape::build() {
    control_ = new Control(mainRegion()->rect(), mainRegion(), 1);
    connect(control_, &Control::attributeStepped, this, &ProgrammerApi::adjustSelectedAttribute);
    connect(control_, &Control::attributeMoved, this, &ProgrammerApi::setSelectedAttributeFraction);
}

void PanelManual_CustomShape::activate(QVariant context) {
    BasePanel::activate(context);
    consoleDisplay->setKeyColor(ConsoleKey::encoderA, theme().keyIdleColor, consoleEncoderCount);
    // Sets the sliders at once instead of leaving old values until the next tick.
    timerInterrupt();
    engineLog.Write("Enter Shape Libraries", LogCode::Control);
}

void PanelManual_CustomShape::timerInterrupt() {
    // The control itself names its attributes, so this loop needs no change when that list does.
    for (const int attribute : Control::attributeIds()) {
        control_->showAttribute(attribute, ProgrammerApi::selectedAttributeFraction(attribute));
    }
}

void PanelManual_CustomShape::setMode(int mode) {
    control_->setMode(mode);
    changeHintControlMode(mode);
}
