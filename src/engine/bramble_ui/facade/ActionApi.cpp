/*
 * Turns the engine's table of macro kinds into the menus of the editors: named groups of kinds,
 * with names and prompts in the operator's language. The words marked at the top do nothing at run
 * time; they let the translation tools collect texts that the table holds as plain strings. The
 * lookup itself happens in each call, and nothing is kept between calls, so a result stays in the
 * language in which it was made.
 */
#include "bramble_ui/facade/ActionApi.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "core/EngineState.h"
#include "scripting/macros/AvailMacroClass.h"

namespace {
/// The words of the offered kinds, for the translators: the table of kinds knows no language.
[[maybe_unused]] constexpr const char* actionWords[] = {
    QT_TRANSLATE_NOOP("Library", "Goto"),
    QT_TRANSLATE_NOOP("Library", "Pause"),
    QT_TRANSLATE_NOOP("Library", "Go"),
    QT_TRANSLATE_NOOP("Library", "Release All"),
    QT_TRANSLATE_NOOP("Library", "Release"),
    QT_TRANSLATE_NOOP("Library", "Bump On"),
    QT_TRANSLATE_NOOP("Library", "Bump Off"),
    QT_TRANSLATE_NOOP("Library", "Outputs"),
    QT_TRANSLATE_NOOP("Library", "Reboot"),
    QT_TRANSLATE_NOOP("Library", "Power Off"),
    QT_TRANSLATE_NOOP("Library", "sACN Priority"),
    QT_TRANSLATE_NOOP("Library", "Send Midi"),
    QT_TRANSLATE_NOOP("Library", "Pellix Lockout"),
    QT_TRANSLATE_NOOP("Library", "Release Locks"),
    QT_TRANSLATE_NOOP("Library", "Release Lights"),
    QT_TRANSLATE_NOOP("Library", "Memory Blackout"),
    QT_TRANSLATE_NOOP("Library", "Stop All Effects"),
    QT_TRANSLATE_NOOP("Library", "Reset Timecode"),
    QT_TRANSLATE_NOOP("Library", "Pause Timecode"),
    QT_TRANSLATE_NOOP("Library", "Start Timecode"),
    QT_TRANSLATE_NOOP("Library", "Station Mute"),
    QT_TRANSLATE_NOOP("Library", "on/off"),
    QT_TRANSLATE_NOOP("Library", "off/on"),
    QT_TRANSLATE_NOOP("Library", "on"),
    QT_TRANSLATE_NOOP("Library", "off"),
    QT_TRANSLATE_NOOP("Library", "enable/disable"),
    QT_TRANSLATE_NOOP("Library", "enable"),
    QT_TRANSLATE_NOOP("Library", "disable"),
    QT_TRANSLATE_NOOP("Library", "Clock"),
    QT_TRANSLATE_NOOP("Library", "Internal 1"),
    QT_TRANSLATE_NOOP("Library", "Internal 2"),
    QT_TRANSLATE_NOOP("Library", "Internal 3"),
};

// Keeps the order of the given kinds and leaves out those that FindItem doesn't know. Asked for
// three of which the second is missing, it returns the first and the third. A category that loses
// all its kinds is still returned, with its name and an empty list.
ActionCategory category(const QString& name, std::initializer_list<MacroKind> kinds) {
    ActionCategory result{name, {}};
    for (const MacroKind kind : kinds) {
        auto item = AvailMacroClass::FindItem(kind);
        if (!item) continue;
        item->name = translated(item->name);
        for (MacroArgDescriptor& argument : item->descriptors) argument.prompt = translated(argument.prompt);
        result.kinds.push_back(std::move(*item));
    }
    return result;
}
}  // namespace

QList<ActionCategory> ActionApi::actionCategories() {
    if (rescueStart) return {};
    using enum MacroKind;
    // The order here is the order of the menu. The third name is translated only where one of the
    // two flags is set; otherwise it is a fixed name, the same in every language.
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

// Gives one name for each choice, in the order of GetChoices(), so that a position in this list is
// also the position of the choice. An argument without choices gives an empty list.
QStringList ActionApi::choiceNames(const MacroArgDescriptor& argument) {
    QStringList names;
    for (const MacroArgDescriptor::Choice& choice : argument.GetChoices()) names += translated(choice.name);
    return names;
}
