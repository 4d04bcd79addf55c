/*
 * Holds the touch screen's settings as cached values, so that reading one needs no disk.
 * Setting::set updates the cache, puts the change into effect and then writes it to the store.
 * loadSettings has to run first, since until then the caches hold only defaults. The DMX input
 * goes its own way in two points: changeDMXIn can hold its effect back until several values are
 * set, and its page is stored as a tie to a place.
 */
#include "bramble_ui/facade/SettingsApi.h"

#include <QUuid>

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/OutputApi.h"
#include "bramble_ui/facade/TiedPlaces.h"
#include "core/PasswordHash.h"
#include "core/SettingKeys.h"
#include "core/TimeText.h"
#include "lua/TelnetServerClass.h"
#include "outputs/protocols/StreamingDeviceSecuresACN.h"
#include "playback/rooms/MemoryControl.h"
#include "scripting/ConsoleActions.h"

namespace {
/// One of the settings, with its value as it was read or written last.
struct Setting {
    template <class Value>
    explicit Setting(const SettingKey<Value>& setting, void (*applyChange)() = nullptr)
        : key(setting.name), fallback(setting.fallback), apply(applyChange) {}

    const char* const key;
    const QVariant fallback;
    void (*const apply)();  ///< after a change
    QVariant value = fallback;

    // A bool goes through IsSwitchedOn before it is converted to the default's type. A value that
    // is missing or can't be converted gives way to the default, which is also written to the
    // store. No apply function is called here.
    void load() {
        value = GetSetting(key);
        if (value.isValid() && fallback.typeId() == QMetaType::Bool) value = IsSwitchedOn(value);
        if (value.isValid() && value.convert(fallback.metaType())) return;
        value = fallback;
        SetSetting(key, value);
    }
    // The effect comes before the write, so it doesn't wait for the store. The cache must be
    // changed first of all, because apply functions read the new value through the getters. An
    // equal value causes neither.
    void set(const QVariant& wanted) {
        if (wanted == value) return;
        value = wanted;
        if (apply != nullptr) apply();
        SetSetting(key, value);
    }
};

void applyApiAccess() {
    const EngineAccess engine;
    if (apiServer != nullptr) apiServer->SetNetworkAccess(SettingsApi::allowEthernetAPIConnections());
}

constexpr auto reroute = OutputApi::rebuildOutputRouting;

// True while changeDMXIn runs its callback: setters still store their values, but rerouteInput
// returns at once.
bool isInputHeld = false;

/// Who sets the input up wants its memories where the channels stand, also in a show that was taken up again.
void rerouteInput() {
    if (isInputHeld) return;
    const EngineAccess engine;
    MemoryControl::isTakenUp = false;
    reroute();
}

const QString english = SettingKeys::language.fallback;

Setting slidersRun{SettingKeys::slidersRunMemories};
Setting changesOnly{SettingKeys::recordChangesOnly};
Setting gridZoom{SettingKeys::fixtureGridZoom};
Setting pinFade{SettingKeys::pinFadeTime};
Setting language{SettingKeys::language};
Setting help{SettingKeys::helpLanguage};
Setting quillnet{SettingKeys::quillnetOffset, reroute};
Setting artnet{SettingKeys::artnetOffset, reroute};
Setting e131{SettingKeys::sacnOffset, reroute};
Setting securedSacn{SettingKeys::securedSacnOffset, reroute};
Setting inProtocol{SettingKeys::dmxInProtocol, rerouteInput};
Setting inUniverse{SettingKeys::dmxInUniverse, rerouteInput};
Setting inPage{SettingKeys::dmxInPage, rerouteInput};
Setting inOffset{SettingKeys::dmxInOffset, rerouteInput};
Setting inMode{SettingKeys::dmxInMode, rerouteInput};
Setting apiAccess{SettingKeys::networkApi, applyApiAccess};

QByteArray sacnKey;

// The index follows the keys of a QMap, which are sorted by code. A stored code that isn't among
// them gives the index of English and leaves the setting as it is.
int indexOfLanguage(const Setting& setting) {
    const QStringList codes = SettingsApi::languages().keys();
    const qsizetype index = codes.indexOf(setting.value.toString());
    return static_cast<int>(index >= 0 ? index : codes.indexOf(english));
}

// An index outside the list, such as -1 or 2 with two languages, yields an empty code and changes
// nothing.
void setLanguage(Setting& setting, int index) {
    const QString code = SettingsApi::languages().keys().value(index);
    if (!code.isEmpty()) setting.set(code);
}

void secureWallStationPassword() {
    constexpr char saltKey[] = "WallStationPasswordSalt";
    constexpr char scrambledKey[] = "WallStationPassword";
    if (GetMachineSetting(saltKey).toString().isEmpty()) SetMachineSetting(saltKey, QUuid::createUuid().toString());
    // Older versions only masked it.
    const QByteArray hash = HashWallStationPassword(ScrambleText(GetSetting(scrambledKey).toString()));
    // Without a hash the old entry stays. Otherwise it goes only after the new one is written, so
    // that a stop in between leaves it for the next start.
    if (hash.isEmpty()) return;
    SetSetting("WallStationPasswordSecure", hash);
    RemoveSetting(scrambledKey);
}
}  // namespace

void SettingsApi::loadSettings() {
    for (Setting* setting : {&slidersRun, &changesOnly, &gridZoom, &pinFade, &language, &help, &quillnet, &artnet,
                             &e131, &securedSacn, &inProtocol, &inUniverse, &inPage, &inOffset, &inMode, &apiAccess}) {
        setting->load();
    }
    // Needed because load() applies nothing; it comes after the loop, which has filled apiAccess.
    applyApiAccess();
    // The engine has read these two by itself, but a clean start has forgotten them since.
    sacnPriority = static_cast<std::uint8_t>(ReadSetting(SettingKeys::sacnPriority));
    setSecuresACNKey(GetSetting(SettingKeys::securedSacnPassword.name).toByteArray());
    secureWallStationPassword();
}

bool SettingsApi::slidersRunMemories() { return slidersRun.value.toBool(); }
void SettingsApi::setSlidersRunMemories(bool isOn) { slidersRun.set(isOn); }
bool SettingsApi::recordChangesOnly() { return changesOnly.value.toBool(); }
void SettingsApi::setRecordChangesOnly(bool isOn) { changesOnly.set(isOn); }
int SettingsApi::fixtureGridZoomLevel() { return gridZoom.value.toInt(); }
void SettingsApi::setFixtureGridZoomLevel(int level) { gridZoom.set(level); }

double SettingsApi::pinFadeTime() { return pinFade.value.toDouble(); }
void SettingsApi::setPinFadeTime(double seconds) { pinFade.set(seconds); }

QMap<QString, QString> SettingsApi::languages() { return {{english, "English"}, {"it_IT", "Italiano"}}; }
QString SettingsApi::uiLanguage() { return language.value.toString(); }
int SettingsApi::uiLanguageIndex() { return indexOfLanguage(language); }
void SettingsApi::setUiLanguageIndex(int index) { setLanguage(language, index); }
int SettingsApi::helpLanguageIndex() { return indexOfLanguage(help); }
void SettingsApi::setHelpLanguageIndex(int index) { setLanguage(help, index); }

int SettingsApi::quillnetOffset() { return quillnet.value.toInt(); }
void SettingsApi::setQuillnetOffset(int offset) { quillnet.set(offset); }
int SettingsApi::artnetOffset() { return artnet.value.toInt(); }
void SettingsApi::setArtnetOffset(int offset) { artnet.set(offset); }
int SettingsApi::e131Offset() { return e131.value.toInt(); }
void SettingsApi::setE131Offset(int offset) { e131.set(offset); }
int SettingsApi::securesACNOffset() { return securedSacn.value.toInt(); }
void SettingsApi::setSecuresACNOffset(int offset) { securedSacn.set(offset); }

quint8 SettingsApi::sACNPriority() { return sacnPriority; }

void SettingsApi::setsACNPriority(quint8 priority) {
    // The priority has no Setting, so it is compared with the engine's own value; an equal one
    // takes no engine access.
    if (priority == sacnPriority) return;
    const EngineAccess engine;
    SetsACNPriority(priority);
}

QByteArray SettingsApi::securesACNKey() { return sacnKey; }

void SettingsApi::setSecuresACNKey(const QByteArray& key) {
    // This copy serves the getter alone; neither of the two is written to the store.
    sacnKey = key;
    securedSacnKey.Set(key);
}

void SettingsApi::changeDMXIn(const std::function<void()>& set) {
    const auto input = [] {
        return std::tuple(dmxInProtocol(), dmxInUniverse(), dmxInPage(), dmxInOffset(), dmxInMode());
    };
    // All five values are compared as one tuple. Universe 0 to 3 together with page 0 to 1 gives a
    // single rerouteInput, and a change that the callback itself takes back gives none. The flag
    // must be down again before that call, or it would do nothing.
    const auto before = input();
    isInputHeld = true;
    set();
    isInputHeld = false;
    if (input() != before) rerouteInput();
}

int SettingsApi::dmxInProtocol() { return inProtocol.value.toInt(); }
void SettingsApi::setDMXInProtocol(int protocol) {
    constexpr int lastProtocol = 23;
    // 0 to 23 are accepted; 24 or -1 is dropped and the former protocol stays.
    if (protocol >= 0 && protocol <= lastProtocol) inProtocol.set(protocol);
}
int SettingsApi::dmxInUniverse() { return inUniverse.value.toInt(); }
void SettingsApi::setDMXInUniverse(int universe) { inUniverse.set(universe); }
int SettingsApi::dmxInPage() { return inPage.value.toInt(); }
// Goes round Setting::set, since tieToPlace does the storing. The tie is renewed even for the same
// number, but the input is rerouted only when the number differs.
void SettingsApi::setDMXInPage(int page) {
    tieToPlace(inPage.key, page);
    if (std::exchange(inPage.value, page) != page) rerouteInput();
}
// Looks up where the tied page stands now. When that has changed, the engine gets the new place
// through FollowDmxInputPage instead of a reroute, so isTakenUp isn't cleared here.
void SettingsApi::followDMXInPage() {
    const int place = tiedPlace(inPage.key);
    if (std::exchange(inPage.value, place) == place) return;
    const EngineAccess engine;
    MemoryControl::FollowDmxInputPage(place);
}
int SettingsApi::dmxInOffset() { return inOffset.value.toInt(); }
void SettingsApi::setDMXInOffset(int memory) {
    if (memory >= 0 && memory < MemoryControl::memoriesOnPage) inOffset.set(memory);
}
int SettingsApi::dmxInMode() { return inMode.value.toInt(); }
void SettingsApi::setDMXInMode(int mode) { inMode.set(mode); }

bool SettingsApi::allowEthernetAPIConnections() { return apiAccess.value.toBool(); }
