/*
 * Makes the utility panels and lists them by PanelId, so that a caller can build one from its id
 * and a PanelSite. Each make function creates its panel and ties the closing signal to the host,
 * either through closeOn or with a connection of its own. Nothing is created until a function from
 * the table is called.
 */
#include "bramble_ui/panels/PanelTables.h"
#include "bramble_ui/panels/utility/PanelUtility_Calibrate.h"
#include "bramble_ui/panels/utility/PanelUtility_HardwareTest.h"
#include "bramble_ui/panels/utility/PanelUtility_LockPanel.h"
#include "bramble_ui/panels/utility/PanelUtility_NetworkDeviceSelector.h"
#include "bramble_ui/panels/utility/PanelUtility_Power.h"
#include "bramble_ui/panels/utility/PanelUtility_RoomCombine.h"
#include "bramble_ui/panels/utility/PanelUtility_UserTest.h"

namespace {
BasePanel* makeCalibration(const PanelSite& site) {
    return site.closeOn(site.make<PanelUtility_Calibrate>(), &PanelUtility_Calibrate::calibrateComplete);
}

// Test must have a dismiss signal, which the user test inherits from ServiceTestPanel.
template <class Test>
BasePanel* makeTest(const PanelSite& site) {
    return site.closeOn(site.make<Test>(), &Test::dismiss);
}

BasePanel* makePower(const PanelSite& site) {
    // Built directly and not with site.make, as only the rect and the parent item are passed.
    auto* const power = new PanelUtility_Power(site.rect, site.parentItem);
    QObject::connect(power, &PanelUtility_Power::displaySetup, site.host, &PanelHost::displaySetup);
    QObject::connect(power, &PanelUtility_Power::displayHelp, site.host, &PanelHost::displayHelp);
    QObject::connect(power, &PanelUtility_Power::displayLockPanel, site.host, &PanelHost::displayLockPanel);
    return site.closeOn(power, &PanelUtility_Power::cancelPowerPanel);
}

BasePanel* makeLock(const PanelSite& site) {
    auto* const lock = site.make<PanelUtility_LockPanel>();
    // The end of the lock goes to the host's dismissLockPanel and not through closeOn.
    QObject::connect(lock, &PanelUtility_LockPanel::dismissPanel, site.host, &PanelHost::dismissLockPanel);
    return lock;
}

BasePanel* makeRoomCombine(const PanelSite& site) {
    auto* const matrix = site.make<PanelUtility_RoomCombine>();
    // The lambda copies the host pointer, because site is only a reference and may be gone when
    // the signal comes. With the host as context, the connection ends when the host is destroyed.
    QObject::connect(matrix, &PanelUtility_RoomCombine::dismiss, site.host,
                     [host = site.host, matrix] { host->closePopupAndAbove(matrix); });
    return matrix;
}

BasePanel* makeDeviceSelector(const PanelSite& site) {
    return site.closeOn(site.make<PanelUtility_NetworkDeviceSelector>(),
                        &PanelUtility_NetworkDeviceSelector::cancelPressed);
}
}  // namespace

PanelRows utilityPanels() {
    return {
        {PanelId::Calibrate, makeCalibration},
        {PanelId::HardwareTest, makeTest<PanelUtility_HardwareTest>},
        {PanelId::UserTest, makeTest<PanelUtility_UserTest>},
        {PanelId::Power, makePower},
        {PanelId::Lock, makeLock},
        {PanelId::RoomCombine, makeRoomCombine},
        {PanelId::NetworkDeviceSelector, makeDeviceSelector},
    };
}
