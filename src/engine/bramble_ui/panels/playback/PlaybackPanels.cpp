#include "bramble_ui/panels/PanelTables.h"
#include "bramble_ui/panels/playback/PanelPlayback.h"

PanelRows playbackPanels() {
    return {
        {PanelId::MixedPlayback, [](const PanelSite& site) -> BasePanel* { return site.make<PanelPlayback>(); }},
    };
}
