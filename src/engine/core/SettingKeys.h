#pragma once

#include "core/SettingsStore.h"

/// A setting of the console: its key in the settings store, and the value that holds while the store has none.
template <class Value>
struct SettingKey {
    const char* name;
    Value fallback;
};

/// A text that doesn't convert is 0 or false.
template <class Value>
Value ReadSetting(const SettingKey<Value>& key) {
    const QVariant stored = GetSetting(key.name);
    if (!stored.isValid()) return key.fallback;
    if constexpr (std::is_same_v<Value, bool>)
        return IsSwitchedOn(stored);
    else
        return stored.value<Value>();
}
inline QString ReadSetting(const SettingKey<const char*>& key) {
    const QVariant stored = GetSetting(key.name);
    return stored.isValid() ? stored.toString() : QString(key.fallback);
}
template <class Value>
void WriteSetting(const SettingKey<Value>& key, const std::type_identity_t<Value>& value) {
    SetSetting(key.name, value);
}
inline void WriteSetting(const SettingKey<const char*>& key, const QString& value) { SetSetting(key.name, value); }

// The settings that engine and touch screen read by themselves. Those that a show carries with it are the table of
// show/ConsoleSettings.cpp; those of the locked console stand in WallStationSettings.h.
namespace SettingKeys {
// --- The console ---
inline constexpr SettingKey<const char*> consoleName{"TsyConsoleName", ""};  ///< for the network; none: the product's
inline constexpr SettingKey<const char*> language{"Language", "en_US"};
inline constexpr SettingKey<const char*> helpLanguage{"Help", "en_US"};
inline constexpr SettingKey<int> consoleLights[] = {{"ConsoleLight-0", 50}, {"ConsoleLight-1", 50}};  ///< percent
inline constexpr SettingKey<int> backlight{"TsyBacklight", 100};                                      ///< percent
inline constexpr SettingKey<int> dmxFlavor{"TsyDMXFlavor", 2};  ///< the timing on the console's own ports
inline constexpr SettingKey<int> personality{"ConsolePersonality", 104};
inline constexpr SettingKey<int> runMark{"EngineState", 0};  ///< there while the program runs, and after a crash
inline constexpr SettingKey<int> outputsEnabled{"OutputsCurrentlyEnabled", 1};  ///< when the last run ended

// --- Where it stands ---
inline constexpr SettingKey<double> latitude{"TsyLocaleLatitude", 0};
inline constexpr SettingKey<double> longitude{"TsyLocaleLongitude", 0};
inline constexpr SettingKey<const char*> location{"TsyLocaleLocationString", ""};  ///< "Europe:Italy:Rome"

// --- Operating ---
inline constexpr SettingKey<const char*> lastShow{"LastShowName", ""};  ///< its path, or its name in the shows folder
inline constexpr SettingKey<bool> slidersRunMemories{"SlidersRunMemories", false};
inline constexpr SettingKey<bool> recordChangesOnly{"RecordChangesOnly", false};
inline constexpr SettingKey<int> fixtureGridZoom{"FixtureGridZoomLevel", 2};
inline constexpr SettingKey<double> pinFadeTime{"PinFadeTime", 3.0};  ///< seconds
inline constexpr SettingKey<int> playlists[] = {{"LeftPlaylist", 0}, {"RightPlaylist", 1}};
inline constexpr SettingKey<int> memoryPage{"MemoryPageIndex", 0};

// --- Universes: what a protocol gives to the console's first one, from 0; -1 switches it off ---
inline constexpr SettingKey<int> quillnetOffset{"QuillnetOffset", -1};
inline constexpr SettingKey<int> artnetOffset{"ArtnetOffset", -1};
inline constexpr SettingKey<int> sacnOffset{"E131Offset", 0};
inline constexpr SettingKey<int> securedSacnOffset{"Brindle_ssACNOffset", 0};
inline constexpr SettingKey<unsigned> sacnPriority{"sACNPriority", 100};
inline constexpr SettingKey<const char*> securedSacnPassword{"Brindle_ssACNPassword", ""};  ///< the bytes of its hash

// --- Levels that come in ---
inline constexpr SettingKey<int> dmxInProtocol{"DMXInProtocol", 0};  ///< 0 off
inline constexpr SettingKey<int> dmxInUniverse{"DMXInUniverse", 0};
inline constexpr SettingKey<int> dmxInPage{"DMXInPage", 0};
inline constexpr SettingKey<int> dmxInOffset{"DMXInOffset", 0};  ///< the memory of the first channel
inline constexpr SettingKey<int> dmxInMode{"DMXInMode", 0};      ///< 0 faders, 1 buttons

// --- Other computers and consoles ---
inline constexpr SettingKey<bool> networkApi{"AllowEthernetAPIConnections", true};  ///< they may use the API ports
inline constexpr SettingKey<const char*> mainConsole{"TrackingBackupHost", ""};     ///< that this one stands by for
inline constexpr SettingKey<int> mainConsolePort{"TrackingBackupPort", 11123};
inline constexpr SettingKey<int> quillnetId{"QuillnetID", 0};
inline constexpr SettingKey<const char*> quillnetDomain{"QuillnetDomainName", ""};
inline constexpr SettingKey<bool> quillnetDomainJoined{"QuillnetDomainJoined", false};
}  // namespace SettingKeys
