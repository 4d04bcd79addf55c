/*
 * Brackets a hardware test with the show: activate closes the show and begins the test, or
 * dismisses the panel if that fails, and endTest leaves test mode before the show opens again.
 */
#include "bramble_ui/panels/utility/ServiceTestPanel.h"

#include "bramble_ui/facade/ShowApi.h"
#include "surfaces/hardware/HardwareInterface.h"

void ServiceTestPanel::activate(QVariant) {
    if (isVisible()) return;
    ShowApi::closeShow() ? beginTest() : emit dismiss();
}

void ServiceTestPanel::endTest() {
    setHardwareTestActive(false);
    ShowApi::openShow();
    emit dismiss();
}

void ServiceTestPanel::setHardwareTestActive(bool isActive) {
    if (hardwareInterface) hardwareInterface->setHardwareTestActive(isActive);
}
