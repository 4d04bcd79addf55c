#include "bramble_ui/panels/PanelTables.h"
#include "bramble_ui/panels/utility/PanelUtility_Calibrate.h"
#include "bramble_ui/panels/utility/PanelUtility_HardwareTest.h"
#include "bramble_ui/panels/utility/PanelUtility_LockPanel.h"
#include "bramble_ui/panels/utility/PanelUtility_RoomCombine.h"
#include "bramble_ui/panels/utility/PanelUtility_UserTest.h"

namespace {
BasePanel* makeCalibration(const PanelSite& site) {
    return site.closeOn(site.make<PanelUtility_Calibrate>(), &PanelUtility_Calibrate::calibrateComplete);
}

template <class Test>
BasePanel* makeTest(const PanelSite& site) {
    return site.closeOn(site.make<Test>(), &Test::dismiss);
}

BasePanel* makeLock(const PanelSite& site) {
    auto* const lock = site.make<PanelUtility_LockPanel>();
    QObject::connect(lock, &PanelUtility_LockPanel::dismissPanel, site.host, &PanelHost::dismissLockPanel);
    return lock;
}

BasePanel* makeRoomCombine(const PanelSite& site) {
    auto* const matrix = site.make<PanelUtility_RoomCombine>();
    QObject::connect(matrix, &PanelUtility_RoomCombine::dismiss, site.host,
                     [host = site.host, matrix] { host->closePopupAndAbove(matrix); });
    return matrix;
}
}  // namespace

PanelRows utilityPanels() {
    return {
        {PanelId::Calibrate, makeCalibration},
        {PanelId::HardwareTest, makeTest<PanelUtility_HardwareTest>},
        {PanelId::UserTest, makeTest<PanelUtility_UserTest>},
        {PanelId::Lock, makeLock},
        {PanelId::RoomCombine, makeRoomCombine},
    };
}
