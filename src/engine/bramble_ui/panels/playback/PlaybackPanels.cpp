/*
 * Builds the table that pairs the id of each playback panel with the function that creates it, and
 * passes the blind mode signal of the scene and cue editors on to the panel host.
 */
#include "bramble_ui/panels/PanelTables.h"
#include "bramble_ui/panels/playback/PanelPlayback.h"
#include "bramble_ui/panels/playback/PanelPlayback_Scenes.h"
#include "bramble_ui/panels/playback/PanelPlayback_SinglePlaylist.h"
#include "bramble_ui/panels/playback/PanelPlayback_TimeEvents.h"

namespace {
BasePanel* makeMemoryEditor(const PanelSite& site) {
    auto* const editor = site.make<PanelPlayback_Scenes>();
    QObject::connect(editor, &PanelPlayback_Scenes::blindModeEntered, site.host, &PanelHost::blindModeEntered);
    return editor;
}

// The table's makers take just the site, so the side is a template argument: the values 0 and 1
// give two separate functions for the left and right editor.
template <int side>
BasePanel* makeCueEditor(const PanelSite& site) {
    auto* const editor = site.make<PanelPlayback_SinglePlaylist>();
    // Belongs here, before build, which lays out the halves by side.
    editor->setSide(side);
    QObject::connect(editor, &PanelPlayback_SinglePlaylist::blindModeEntered, site.host, &PanelHost::blindModeEntered);
    return editor;
}
}  // namespace

PanelRows playbackPanels() {
    return {
        {PanelId::Scenes, makeMemoryEditor},
        {PanelId::LeftPlaylist, makeCueEditor<0>},
        {PanelId::RightPlaylist, makeCueEditor<1>},
        {PanelId::MixedPlayback, [](const PanelSite& site) -> BasePanel* { return site.make<PanelPlayback>(); }},
        {PanelId::TimeEvents,
         [](const PanelSite& site) -> BasePanel* { return site.make<PanelPlayback_TimeEvents>(); }},
    };
}
