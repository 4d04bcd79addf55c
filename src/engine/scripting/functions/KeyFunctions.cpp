#include "scripting/functions/KeyFunctions.h"

#include <lauxlib.h>

#include <QHash>
#include <QStringList>
#include <algorithm>
#include <limits>

#include "core/NumberText.h"
#include "core/ShowModified.h"
#include "playback/LookPageClass.h"
#include "programming/EngineSocketClass.h"
#include "records/ShowSettings.h"
#include "scripting/functions/ScriptArguments.h"
#include "surfaces/panel/LampImage.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"

namespace {
/// The names of keys. The names of a row, one blank apart, stand for keys that follow each other; those with a "|"
/// between them for the same key.
constexpr struct {
    const char* names;
    std::uint32_t first;
    std::uint32_t second = 0;  ///< pressed after it
} keyNames[] = {
    {"0 1 2 3 4 5 6 7 8 9", 0x14120000},
    {"+", 0x1412000D},
    {"-", 0x1412000B},
    {"/|>", 0x1412000C},
    {"@", 0x1412000F},
    {".", 0x14120011},
    {"enter", 0x14120012},
    {"backspace", 0x1412000A},
    {"home", 0x14300015},
    {"end|out", 0x14120010},
    {"remdim", 0x14300024},
    {"look stepback stepforward group", 0x14120016},
    {"del|delete", 0x1412001C},
    {"release|rel", 0x1412001E},
    {"update|updt", 0x14120021},
    {"rec|record", 0x1430001F},
    {"color|colour|col position|pos gobo lens", 0x14120033},
    {"special|spec highlight", 0x14120038},
    {"s1 s2 s3 s4 s5 s6 s7 s8 s9 s10 s11 s12", 0x14120043},
    {"m1 m2 m3 m4 m5 m6 m7 m8 m9 m10 m11 m12", 0x1412004F},
    {"displaylive displayblind displaypatch displaylevels displaytimes displayattributes", 0x14300001},
    {"load move copy", 0x14300007},
    {"atlevel|@level", 0x1430000B},
    {"cue prev next", 0x14300012},
    {"thruon", 0x1430001E},
    {"pageup|pgup pagedown|pgdn cuetime delay|wait follow block unblock link loop mibtime|mib", 0x14300025},
    {"delqonly|deleteqonly|deletecueonly|delretain|deleteretain|delretaindata|deleteretaindata", 0x1430002F},
    {"deltrack|deletetrack|deltracking|delandtrack", 0x14300030},
    {"clear|clearcommandline", 0x14300091},
    {"releaseallpb", 0x143000CD},
    {"firstcue lastcue", 0x1430009A},
    {"flashfixture flashoutput|flashdmx", 0x1430009D},
    {"@q|@cue|atcue", 0x143000A6},
    {"selecton|selon", 0x143000A3, 0x143000A9},
    {"selectup|selup", 0x143000A3, 0x143000AA},
    {"selectdown|seldown|selectdn", 0x143000A3, 0x143000AB},
    {"selectcaptured|selcap", 0x143000A3, 0x143000AC},
    {"selectprevious|selprev", 0x143000A3, 0x143000AD},
    {"selectinvert|selinv", 0x143000A3, 0x143000AE},
    {"selecteven|seleven", 0x143000A3, 0x143000AF},
    {"selectodd|selodd", 0x143000A3, 0x143000B0},
    {"releaseintime|relintime intime", 0x143000C9},
    {"lock unlock", 0x1431002F},
    {"trackballleft trackballright trackballfine", 0x14321301},
};

/// Every name with its keys.
QHash<QString, std::vector<Key>> ReadKeyNames() {
    QHash<QString, std::vector<Key>> keys;
    for (const auto& [names, first, second] : keyNames) {
        std::uint32_t code = first;
        for (const QString& synonyms : QString(names).split(' ')) {
            for (const QString& name : synonyms.split('|')) {
                keys[name] = {Key{code}};
                if (second != 0) keys[name].push_back(Key{second});
            }
            ++code;
        }
    }
    return keys;
}

void Press(SessionClass& session, Key key, std::int32_t value = 0) {
    CmdLineClass& line = session.GetProgrammer().commandLine;
    line.valueX = value;
    line.ProcessKey(key, KeyEvent::Press);
}

void PressAndRelease(SessionClass& session, Key key) {
    Press(session, key);
    session.GetProgrammer().commandLine.ProcessKey(key, KeyEvent::Release);
}

/// Turns one of a row of wheels, at most as far as its key can tell.
int Turn(lua_State* state, Key firstWheel, int farthest = std::numeric_limits<int>::max()) {
    constexpr int wheelCount = 256;
    SessionClass* const session = ConsoleSession();
    if (session == nullptr || !HasNumbers(state, 2)) return 0;
    const int wheel = NumberArgument(state, 1);
    if (wheel < 0 || wheel >= wheelCount) return 0;
    Press(*session, firstWheel + wheel, std::clamp(NumberArgument(state, 2), -farthest, farthest));
    return Return(state, true);
}

/// The button wing that the only argument names, from 0; -1 when there is none.
int WingArgument(lua_State* state) {
    constexpr int wingCount = 4;
    const int wing = ConsoleSession() != nullptr && HasNumbers(state, 1) ? IndexArgument(state, 1) : -1;
    return wing < wingCount ? wing : -1;
}

const LookPageClass* PageOf(const ButtonWingPage* entry) {
    return entry == nullptr ? nullptr : PtrMapClass::Find(lookPagePool, entry->lookPage);
}

/// Moves a wing to other looks of its page, round the ends of what is recorded there.
int TurnWingPage(lua_State* state, bool isUp) {
    constexpr int buttonCount = 25;
    constexpr int lastLook = 1000;
    const int wing = WingArgument(state);
    if (wing < 0) return 0;
    ButtonWingPage* const entry = ConsoleSession()->FindButtonWingPage(wing);
    if (entry == nullptr) return Return(state, true);
    const LookPageClass* const page = PageOf(entry);
    const LookClass* const highest =
        page == nullptr ? nullptr : page->GetItem(page->FindIndexAtOrBefore(lastLook * 1000));
    const int end = highest == nullptr ? lastLook : highest->number / 1000;
    const int offset = entry->lookOffset + (isUp ? buttonCount : -buttonCount);
    entry->lookOffset = offset < 0 ? end / buttonCount * buttonCount : (isUp && offset >= end ? 0 : offset);
    SetShowModified(true);
    return Return(state, true);
}
}  // namespace

namespace script {
int UIMacro(lua_State* state) {
    static const QHash<QString, std::vector<Key>> keysOfNames = ReadKeyNames();
    SessionClass* const session = ConsoleSession();
    const int count = lua_gettop(state);
    lua_pushboolean(state, session != nullptr && count > 0);
    for (int i = 1; session != nullptr && i <= count; ++i) {
        const QString text = QString::fromUtf8(lua_isstring(state, i) ? lua_tostring(state, i) : "");
        for (qsizetype at = 0; at < text.size(); ++at) {
            QString name = text[at];
            if (name == "{") {
                const qsizetype end = text.indexOf('}', at);
                name = text.mid(at + 1, end < 0 ? -1 : end - at - 1);
                at = end < 0 ? text.size() : end;
            }
            for (const Key key : keysOfNames.value(name.toLower())) PressAndRelease(*session, key);
        }
    }
    return 1;
}

int ProcessKey(lua_State* state) {
    SessionClass* const session = ConsoleSession();
    if (session == nullptr || !HasNumbers(state, 5, 3) || !lua_isboolean(state, 3)) return 0;
    CmdLineClass& line = session->GetProgrammer().commandLine;
    line.valueX = NumberArgument(state, 4);
    line.ProcessKey(Key(NumberArgument(state, 2)), lua_toboolean(state, 3) ? KeyEvent::Press : KeyEvent::Release,
                    NumberArgument(state, 5));
    return 0;
}

int Wheel(lua_State* state) { return Turn(state, Key::AttributeWheel); }
int Encoder(lua_State* state) { return Turn(state, Key::IntensityWheel, 0x7F); }

int Trackball(lua_State* state) {
    SessionClass* const session = ConsoleSession();
    if (session == nullptr || !HasNumbers(state, 2, 1) || !lua_isstring(state, 1)) return 0;
    const QString axis = QString::fromUtf8(lua_tostring(state, 1)).left(1).toLower();
    const int way = std::clamp(NumberArgument(state, 2), -0x8000, 0x7FFF);
    if (axis == "h" || axis == "x") Press(*session, Key::Trackball, way * 0x10000);
    if (axis == "v" || axis == "y") Press(*session, Key::Trackball, way & 0xFFFF);
    return Return(state, true);
}

int SoftkeyPress(lua_State* state) {
    SessionClass* const session = ConsoleSession();
    if (session == nullptr || !HasNumbers(state, 2, 1) || !lua_isstring(state, 1)) return 0;
    const int key = NumberArgument(state, 2);
    if (key < 0 || key >= SoftKeysClass::keyCount) return 0;
    session->softKeys.Update();  // a script may have changed the selection
    const bool isLower = QString::fromUtf8(lua_tostring(state, 1)).startsWith('M', Qt::CaseInsensitive);
    PressAndRelease(*session, (isLower ? Key::LowerSoftKey1 : Key::UpperSoftKey1) + key);
    return Return(state, true);
}

int GetSoftkeyText(lua_State* state) {
    SessionClass* const session = ConsoleSession();
    if (session == nullptr || lua_gettop(state) != 1 || !lua_isstring(state, 1)) return 0;
    const QString row = QString::fromUtf8(lua_tostring(state, 1)).toUpper();
    if (row != "S" && row != "M") return 0;
    session->softKeys.Update();
    QStringList labels;
    for (int key = 0; key < SoftKeysClass::keyCount; ++key) {
        labels += session->softKeys.GetKeyLabel(row == "S" ? SoftKeysClass::Upper : SoftKeysClass::Lower, key);
    }
    return ReturnText(state, labels.join('\t'));
}

int ButtonWingButtonPress(lua_State* state) {
    constexpr int columns = 5;
    constexpr int buttonsInRow = 20;
    constexpr int buttonCount = 25;
    SessionClass* const session = ConsoleSession();
    if (session == nullptr || !HasNumbers(state, 2)) return 0;
    const int wing = IndexArgument(state, 1);
    const int button = IndexArgument(state, 2);
    if (wing < 0 || wing >= 4 || button < 0 || button >= buttonCount) return 0;
    const Key key = Key::WingButton1 + (button / columns * buttonsInRow + wing * columns + button % columns);
    Press(*session, key);
    // A button that selects fixtures and stays down would begin a range.
    if (session->isWingSelecting) session->GetProgrammer().commandLine.ProcessKey(key, KeyEvent::Release);
    return Return(state, true);
}

int ButtonWingPageUp(lua_State* state) { return TurnWingPage(state, true); }
int ButtonWingPageDown(lua_State* state) { return TurnWingPage(state, false); }

int GetButtonWingPageName(lua_State* state) {
    const int wing = WingArgument(state);
    if (wing < 0) return 0;
    const LookPageClass* const page = PageOf(ConsoleSession()->FindButtonWingPage(wing));
    return ReturnText(state, page == nullptr ? "\t" : page->name);
}

int GetButtonWingButtons(lua_State* state) {
    constexpr int buttonCount = 25;
    const int wing = WingArgument(state);
    if (wing < 0) return ReturnText(state, "Error");
    const ButtonWingPage* const entry = ConsoleSession()->FindButtonWingPage(wing);
    if (entry == nullptr) return ReturnText(state, QString(buttonCount - 1, '\t'));
    const LookPageClass* const page = PageOf(entry);
    QStringList labels;
    for (int button = 1; page != nullptr && button <= buttonCount; ++button) {
        const LookClass* const look = page->FindItemByNumber(Saturate((double(entry->lookOffset) + button) * 1000));
        labels += look == nullptr ? "" : look->label.isEmpty() ? QString::number(look->number / 1000) : look->label;
    }
    return ReturnText(state, labels.join('\t'));
}

int GetPanelLedState(lua_State* state) {
    SessionClass* const session = ConsoleSession();
    const int count = lua_gettop(state);
    if (session == nullptr || count < 1 || count > 2 || !lua_isstring(state, 1)) return 0;
    const auto image = BuildPanelImage(*session, TextArgument(state, 1), NumberArgument(state, 2));
    if (!image) return ReturnText(state, "");
    return ReturnText(state,
                      QByteArray(reinterpret_cast<const char*>(image->data()), std::ssize(*image)).toHex().toUpper());
}

int GetCommandLineText(lua_State* state) {
    SessionClass* const session = ConsoleSession();
    return session == nullptr ? 0 : ReturnText(state, session->GetProgrammer().commandLine.GetText());
}

int GetCurrentSelectionSet(lua_State* state) {
    SessionClass* const session = ConsoleSession();
    if (session == nullptr) return ReturnText(state, {});
    const int count = lua_gettop(state);
    QString separator = count > 0 && lua_isstring(state, 1) ? QString::fromUtf8(lua_tostring(state, 1)) : QString();
    if (separator.isEmpty()) separator = "\t";
    const bool isOnStage = count > 1;
    std::vector<FixtureClass*> fixtures =
        GetSelectedFixtures(isOnStage ? liveBuffer : session->state.GetOutputBuffer());
    if (isOnStage) std::ranges::sort(fixtures, {}, &FixtureClass::number);
    QString text;
    for (const FixtureClass* fixture : fixtures) text += QString::number(fixture->number()) + separator;
    return ReturnText(state, text);
}
}  // namespace script
