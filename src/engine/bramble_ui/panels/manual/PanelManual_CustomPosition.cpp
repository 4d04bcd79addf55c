/*
 * Passes the movements of a position control straight on to the selected fixtures, with one signal
 * for relative moves and another for absolute places. In the other direction, showPosition puts
 * the control where the first selected fixture is. That happens on activation and on a change of
 * mode, not on a timer.
 */
#include "bramble_ui/panels/manual/PanelManual_CustomPosition.h"

#include "bramble_ui/facade/FixtureApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/panels/manual/ToolKeys.h"
#include "bramble_ui/widgets/GraphicsItemPositionControl.h"

using Control = GraphicsItemPositionControl;

PanelManual_CustomPosition::PanelManual_CustomPosition(BasePanel* rootPanel, const QRectF& rect,
                                                       QGraphicsItem* parentItem)
    : BasePanel(rootPanel, rect, parentItem) {
    setHintControlId(1005);
}

void PanelManual_CustomPosition::build() {
    control_ = new Control(mainRegion()->rect(), mainRegion(), 1);
    control_->setBrush(theme().positionDark);
    connect(control_, &Control::positionDelta, this, &ProgrammerApi::moveSelectedPosition);
    connect(control_, &Control::positionAbsolute, this, &ProgrammerApi::setSelectedPosition);
}

void PanelManual_CustomPosition::activate(QVariant context) {
    BasePanel::activate(context);
    lightToolEncoders(false);
    showPosition();
    engineLog.Write("Enter Position Joystick/Bullseye", LogCode::Control);
}

void PanelManual_CustomPosition::setMode(int mode) {
    // The mode is changed before the position is shown, so that the control receives the position
    // in its new mode.
    control_->setMode(mode);
    changeHintControlMode(mode);
    showPosition();
    if (mode == Control::Joystick) engineLog.Write("Enter Position Joystick", LogCode::Control);
    if (mode == Control::Bullseye) engineLog.Write("Enter Position Bullseye", LogCode::Control);
}

void PanelManual_CustomPosition::showPosition() {
    // A fixture without a position gives an empty result, and the control then stays where it was.
    if (const auto position = FixtureApi::fixturePosition(SelectionApi::selectedFixtureIndex(0))) {
        control_->setPosition(position->x(), position->y());
    }
}
