/*
 * Tells which function makes the panel for each manual PanelId. The table holds functions and not
 * panels, so nothing is built until one of them is called with a PanelSite, which makes the panel
 * and knows the host. Where signals must reach the host or close the panel, a function of its own
 * ties them before the panel is returned; the other rows use makePlain.
 */
#include "bramble_ui/panels/PanelTables.h"
#include "bramble_ui/panels/manual/PanelManual_ConfirmReleaseDialog.h"
#include "bramble_ui/panels/manual/PanelManual_CustomColorPicker.h"
#include "bramble_ui/panels/manual/PanelManual_CustomIntensity.h"
#include "bramble_ui/panels/manual/PanelManual_CustomPosition.h"
#include "bramble_ui/panels/manual/PanelManual_CustomShape.h"
#include "bramble_ui/panels/manual/PanelManual_FixtureGrid.h"
#include "bramble_ui/panels/manual/PanelManual_FixtureTypeTool.h"
#include "bramble_ui/panels/manual/PanelManual_GlobalsTool.h"
#include "bramble_ui/panels/manual/PanelManual_GroupPage.h"
#include "bramble_ui/panels/manual/PanelManual_IRGB.h"
#include "bramble_ui/panels/manual/PanelManual_PalettePage.h"
#include "bramble_ui/panels/manual/PanelManual_ParkHoldHome.h"
#include "bramble_ui/panels/manual/PanelManual_PatchTool.h"
#include "bramble_ui/panels/manual/PanelManual_RunningEffectsTool.h"
#include "bramble_ui/panels/manual/PanelManual_SplitEncoderFamilyTime.h"
#include "bramble_ui/panels/manual/PanelManual_SplitEncoderView.h"

namespace {
// Each instance has the same signature as the functions below, so both kinds fit into one table.
template <class Panel>
BasePanel* makePlain(const PanelSite& site) {
    return site.make<Panel>();
}

BasePanel* makePatchTool(const PanelSite& site) {
    auto* const tool = site.make<PanelManual_PatchTool>();
    // Applied and cancelled end alike for the host, so both go to one place.
    QObject::connect(tool, &PanelManual_PatchTool::patchApplied, site.host, &PanelHost::patchAppliedOrCancelled);
    QObject::connect(tool, &PanelManual_PatchTool::patchCancelled, site.host, &PanelHost::patchAppliedOrCancelled);
    return tool;
}

BasePanel* makeFixtureTypeTool(const PanelSite& site) {
    auto* const tool = site.make<PanelManual_FixtureTypeTool>();
    // Only the cancel shares the patch tool's ending; an applied type has its own, so the host can
    // tell the two apart.
    QObject::connect(tool, &PanelManual_FixtureTypeTool::fixtureTypeDone, site.host, &PanelHost::fixtureTypeApplied);
    QObject::connect(tool, &PanelManual_FixtureTypeTool::fixtureTypeCancelled, site.host,
                     &PanelHost::patchAppliedOrCancelled);
    return tool;
}

BasePanel* makeConfirmRelease(const PanelSite& site) {
    using Dialog = PanelManual_ConfirmReleaseDialog;
    auto* const dialog = site.make<Dialog>();
    QObject::connect(dialog, &Dialog::releaseConfirmed, site.host, &PanelHost::releaseConfirmed);
    // Only the refusal is given to closeOn. After a confirmation this function leaves the closing
    // to the host.
    return site.closeOn(dialog, &Dialog::releaseCancelled);
}

BasePanel* makeGroupSelector(const PanelSite& site) {
    // closeOn hands the panel back, so one expression makes it, ties its ending and returns it.
    return site.closeOn(site.make<PanelManual_GroupPage>(), &PanelManual_GroupPage::groupSelectComplete);
}
}  // namespace

// A new panel needs a row with an id of its own. If it has signals for the host, it also needs a
// function in place of makePlain, which connects nothing.
PanelRows manualPanels() {
    return {
        {PanelId::PalettePage, makePlain<PanelManual_PalettePage>},
        {PanelId::RunningEffects, makePlain<PanelManual_RunningEffectsTool>},
        {PanelId::CustomIntensity, makePlain<PanelManual_CustomIntensity>},
        {PanelId::Irgb, makePlain<PanelManual_IRGB>},
        {PanelId::ColorPicker, makePlain<PanelManual_CustomColorPicker>},
        {PanelId::CustomPosition, makePlain<PanelManual_CustomPosition>},
        {PanelId::CustomShape, makePlain<PanelManual_CustomShape>},
        {PanelId::ParkHoldHome, makePlain<PanelManual_ParkHoldHome>},
        {PanelId::PatchTool, makePatchTool},
        {PanelId::FixtureTypeTool, makeFixtureTypeTool},
        {PanelId::GlobalsTool, makePlain<PanelManual_GlobalsTool>},
        {PanelId::GroupSelector, makeGroupSelector},
        {PanelId::ConfirmRelease, makeConfirmRelease},
        {PanelId::FixtureGrid, makePlain<PanelManual_FixtureGrid>},
        {PanelId::SplitEncoderView, makePlain<PanelManual_SplitEncoderView>},
        {PanelId::FamilyTime, makePlain<PanelManual_SplitEncoderFamilyTime>},
    };
}
