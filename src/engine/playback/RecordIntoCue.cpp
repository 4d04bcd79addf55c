/*
 * Records what a session holds into an existing cue, as one step that can be undone. The sources
 * are narrowed to the wanted roles, the cue is updated from them, and then the following cue, the
 * effects and the idle lists are brought into line.
 */
#include "core/EngineState.h"
#include "playback/CueEffects.h"
#include "playback/Undo.h"
#include "playback/Updating.h"
#include "values/FullPass.h"

namespace {
/// Lists that stand still play their cue again, and leave the programmer alone.
void ShowInIdleLists() {
    const bool overrides = std::exchange(showSettings->console.cuesOverrideCaptured, false);
    cueListPool->ForEach([](CueListClass& list) {
        if (list.run.activeCues.empty() && !list.run.followTimer) list.ShowEdit(0, 0);
    });
    showSettings->console.cuesOverrideCaptured = overrides;
}
}  // namespace

void RecordIntoCue(const SessionState& session, CueClass& cue, std::uint32_t roles, const RecordOptions& options) {
    constexpr int settlingMs = 100;
    const UpdateSources found = CollectUpdateSources(session, cue);
    UpdateSources chosen;
    for (const auto& [item, itsRoles] : found.all()) {
        // Bits decide: an item with roles 3 and a wanted mask of 6 is added with role 2.
        if ((itsRoles & roles) != 0) chosen.Add(item, itsRoles & roles);
    }
    const UndoStep step(&session, LastEdit::Recording);
    // Must come before the first change to the cue, or undo would bring back the edited state.
    SaveForUndo(cue);
    CueListClass& list = *cue.GetCueList();
    // Read before the update, because new values would track into the next cue; what differs
    // afterwards is stored there.
    const std::optional<CueState> next = options.keepsNext ? list.GetCueState(cue.position + 1) : std::nullopt;
    UpdateFromProgrammer(session, chosen, cue, options);
    cue.UpdateTotalTime();
    const bool takesWhatShows = options.mode == RecordMode::Live || options.mode == RecordMode::LiveDelta;
    if (takesWhatShows) list.RemoveTrackedDuplicates(false, cue.handle, {}, nullptr);
    if (next) list.StoreChangedValues(cue.position + 1, *next, nullptr);
    if ((options.families & withEffects) != 0 && !session.IsBlind()) cueEffects->RecordRunningEffects(cue, true);
    cue.TouchChangeCounters();
    if (!session.IsBlind()) ShowInIdleLists();
    // Covers the 100 ms and two passes more: a period of 25 ms would give 4 + 2 = 6.
    RequestFullPasses(settlingMs / loopPeriodMs + 2);
}
