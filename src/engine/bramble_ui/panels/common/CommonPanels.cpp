#include "bramble_ui/panels/PanelTables.h"
#include "bramble_ui/panels/common/PanelCommon_PinFadeTimeSelector.h"

namespace {
BasePanel* makePinFadeTime(const PanelSite& site) {
    return site.closeOn(site.make<PanelCommon_PinFadeTimeSelector>(), &PanelCommon_PinFadeTimeSelector::doneOrCancel);
}
}  // namespace

PanelRows commonPanels() { return {{PanelId::PinFadeTime, makePinFadeTime}}; }
