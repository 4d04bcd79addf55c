/*
 * Pairs two panel ids with the functions that build their panels. Each maker creates its widget
 * through the site and hands closeOn the signal to close on.
 */
#include "bramble_ui/panels/PanelTables.h"
#include "bramble_ui/panels/common/PanelCommon_FilterSelector.h"
#include "bramble_ui/panels/common/PanelCommon_PinFadeTimeSelector.h"

namespace {
BasePanel* makeFilterSelector(const PanelSite& site) {
    using Selector = PanelCommon_FilterSelector;
    auto* const selector = site.make<Selector>();
    // A choice goes straight on to the host; closeOn below gets the cancel signal, not this one.
    QObject::connect(selector, &Selector::fenceAndFilterSelected, site.host, &PanelHost::fenceAndFilterSelected);
    return site.closeOn(selector, &Selector::fenceAndFilterSelectionCancelled);
}

BasePanel* makePinFadeTime(const PanelSite& site) {
    return site.closeOn(site.make<PanelCommon_PinFadeTimeSelector>(), &PanelCommon_PinFadeTimeSelector::doneOrCancel);
}
}  // namespace

PanelRows commonPanels() {
    return {{PanelId::FilterSelector, makeFilterSelector}, {PanelId::PinFadeTime, makePinFadeTime}};
}
