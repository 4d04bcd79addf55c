/*
 * Supplies the table from which the panels of the Record tab are made, one factory for each panel
 * id. The factories build on one another: makeRecorder creates a panel and reports its end to the
 * host, and makeBesideMemories also ties it to the memory panel's page and offset. The update
 * selector goes its own way and closes on its own signal.
 */
#include "bramble_ui/panels/PanelTables.h"
#include "bramble_ui/panels/record/PanelRecord_Cue.h"
#include "bramble_ui/panels/record/PanelRecord_Memory.h"
#include "bramble_ui/panels/record/PanelRecord_Palette.h"
#include "bramble_ui/panels/record/PanelRecord_UpdatePanel.h"

namespace {
template <class Panel>
Panel* makeRecorder(const PanelSite& site) {
    Panel* const panel = site.make<Panel>();
    QObject::connect(panel, &Panel::recordOperationComplete, site.host, &PanelHost::recordDoneOrCancelled);
    return panel;
}

/// Its bump keys show the memories that the panel for memories stands on.
template <class Panel>
Panel* makeBesideMemories(const PanelSite& site) {
    // The new panel is wired to the host first, then to the memory panel, which has to exist by
    // now because connect needs a living sender.
    Panel* const panel = makeRecorder<Panel>(site);
    const auto* const memories = site.host->panelAs<PanelRecord_Memory>(PanelId::RecordMemory);
    // The panel is also the context object, so Qt drops the connection when it is destroyed and
    // the captured pointer is not used afterwards.
    QObject::connect(memories, &PanelRecord_Memory::selectedMemoryPageChanged, panel,
                     [panel](int page) { panel->memoryKeys.page = page; });
    QObject::connect(memories, &PanelRecord_Memory::selectedOffsetChanged, panel,
                     [panel](int offset) { panel->memoryKeys.offset = offset; });
    return panel;
}

BasePanel* makeGroupRecorder(const PanelSite& site) {
    // Groups use the same panel class as the library, held to the intensity family.
    auto* const panel = makeBesideMemories<PanelRecord_Palette>(site);
    panel->setFixedFamily(Family::intensity);
    return panel;
}

BasePanel* makeUpdateSelector(const PanelSite& site) {
    return site.closeOn(site.make<PanelRecord_UpdatePanel>(), &PanelRecord_UpdatePanel::updatePanelOKCancel);
}
}  // namespace

PanelRows recordPanels() {
    using Site = const PanelSite&;
    // The lambdas name BasePanel* as their return type because the templates return the derived
    // type.
    return {
        {PanelId::UpdateSelector, makeUpdateSelector},
        {PanelId::RecordMemory, [](Site site) -> BasePanel* { return makeRecorder<PanelRecord_Memory>(site); }},
        {PanelId::RecordCue, [](Site site) -> BasePanel* { return makeBesideMemories<PanelRecord_Cue>(site); }},
        {PanelId::RecordLibrary, [](Site site) -> BasePanel* { return makeBesideMemories<PanelRecord_Palette>(site); }},
        {PanelId::RecordGroup, makeGroupRecorder},
    };
}
