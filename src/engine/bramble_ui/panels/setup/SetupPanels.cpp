/*
 * Lists how the set-up and help panels are made: each row pairs a panel id with a function that
 * creates the panel and tells closeOn() what dismisses it.
 */
#include "bramble_ui/panels/PanelTables.h"
#include "bramble_ui/panels/setup/PanelHelp.h"
#include "bramble_ui/panels/setup/PanelSetup.h"

PanelRows setupPanels() {
    return {
        {PanelId::Setup,
         [](const PanelSite& site) -> BasePanel* {
             return site.closeOn(new PanelSetup(site.rect, site.parentItem), &PanelSetup::setupDismissed);
         }},
        {PanelId::Help,
         [](const PanelSite& site) -> BasePanel* {
             return site.closeOn(new PanelHelp(site.rect, site.parentItem), &PanelHelp::dismissButtonPressed);
         }},
    };
}
