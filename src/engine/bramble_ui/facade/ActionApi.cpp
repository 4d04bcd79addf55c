#include "bramble_ui/facade/ActionApi.h"

#include "bramble_ui/facade/FacadeCore.h"
#include "core/EngineState.h"
#include "scripting/macros/AvailMacroClass.h"

namespace {
ActionCategory category(const QString& name, std::initializer_list<MacroKind> kinds) {
    ActionCategory result{name, {}};
    for (const MacroKind kind : kinds) {
        if (const auto item = AvailMacroClass::FindItem(kind)) result.kinds.push_back(*item);
    }
    return result;
}
}  // namespace

QList<ActionCategory> ActionApi::actionCategories() {
    if (rescueStart) return {};
    using enum MacroKind;
    return {
        category(FacadeCore::tr("Playlist"), {GotoCueAndRun, Halt, Go, ReleaseAllPlaylists, ReleaseCueList}),
        category(FacadeCore::tr("Memory"), {BumpLookDown, BumpLookUp, ReleaseAllMemories}),
        category(editionFlag || vastroEdition ? FacadeCore::tr("System") : "Tessary",
                 {OutputDisableEnable, Poweroff, sACNPriority, SendMidi, LockoutPellix, ReleaseDLTL, ReleaseAll,
                  MemoryMaster, DBO, StopAllEffects}),
        category(FacadeCore::tr("Timecode"), {ResetInternalTimecode, StopInternalTimecode, StartInternalTimecode}),
        category(FacadeCore::tr("NSB"), {StationMute}),
    };
}
