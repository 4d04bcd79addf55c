/*
 * Moves the console's settings between the settings store and a ConsoleSettings by one table of
 * keys and members. Loading and saving walk the same table, and the member's type picks the
 * overload of Load or Save. The software mode, only read here, and the personality, only written,
 * are globals and stay outside it. Loading ends with corrections that depend on several values or
 * on the mode.
 */
#include "show/ConsoleSettings.h"

#include <variant>

#include "core/EngineState.h"
#include "core/SettingKeys.h"

namespace {
/// A key of the settings store and the field that it fills; a missing key leaves 0 or false.
struct Setting {
    const char* key;
    std::variant<bool ConsoleSettings::*, int ConsoleSettings::*> field;
    // When false, the key is only read, and saving leaves the stored value alone.
    bool isWrittenBack = true;
};

constexpr Setting settings[] = {
    {"SMPTEFreewheelTimeMS", &ConsoleSettings::smpteFreewheelTimeMs, false},
    {"SMPTEJumpDetectionMS", &ConsoleSettings::smpteJumpDetectionMs, false},
    {"AlternateProgrammingPanel", &ConsoleSettings::alternateProgrammingPanel, false},
    {"DisableGoSpacebar", &ConsoleSettings::disableGoSpacebar},
    {"CuesOverrideCaptured", &ConsoleSettings::cuesOverrideCaptured},
    {"EnableWebServer", &ConsoleSettings::enableWebServer},
    {"EnableOutputAtStartup", &ConsoleSettings::enableOutputAtStartup},
    {"DMXFlavor", &ConsoleSettings::dmxFlavor},
    {"LevelEntryMode", &ConsoleSettings::levelEntryMode},
    {"PlaybacksAsLookmasters", &ConsoleSettings::playbacksAsLookmasters},
    {"CorlithPort", &ConsoleSettings::corlithPort},
    {"BlindSilentUpdate", &ConsoleSettings::blindSilentUpdate},
    {"RecordIncludesSubs", &ConsoleSettings::recordIncludesSubs},
};

bool Load(const char* key, bool& value) { return GetSettingBool(key, value); }
bool Load(const char* key, int& value) { return GetSettingInt(key, value); }
void Save(const char* key, bool value) { SetSettingBool(key, value); }
void Save(const char* key, int value) { SetSettingUInt(key, static_cast<unsigned>(value)); }
}  // namespace

ConsoleSettings LoadConsoleSettings() {
    ConsoleSettings console;
    int mode = 0;
    Load("Software Mode", mode);
    softwareMode = mode;
    for (const Setting& setting : settings) {
        std::visit([&](auto field) { Load(setting.key, console.*field); }, setting.field);
    }
    // Both at 0 is taken as nothing stored. A single 0 stands: 0 and 500 stay as they are.
    if (console.smpteFreewheelTimeMs == 0 && console.smpteJumpDetectionMs == 0) {
        console.smpteFreewheelTimeMs = console.smpteJumpDetectionMs = 1000;
    }
    if (productMode) console.enableOutputAtStartup = true;
    bool isSilent = false;
    // Read a second time because the false from the table doesn't tell a missing key from a stored
    // false; the result of Load does.
    if (!Load("BlindSilentUpdate", isSilent)) console.blindSilentUpdate = consolePersonality != personality::asserting;
    return console;
}

void SaveConsoleSettings(const ConsoleSettings& console) {
    for (const Setting& setting : settings) {
        if (!setting.isWrittenBack) continue;
        std::visit([&](auto field) { Save(setting.key, console.*field); }, setting.field);
    }
    WriteSetting(SettingKeys::personality, consolePersonality);
}
