/*
 * Types on the console for scripts and reads back what its keys, button wings and lamps show. The
 * acting functions check their arguments, translate them into Key values and send these to the
 * command line of the ConsoleSession, mostly through Press or PressAndRelease, so script and
 * operator share one line and one selection. The reading ones build a single text from the same
 * session. Many keys are found by adding to the first of a row, so the order of the values in Key
 * matters to the table of names, the wheels, the soft keys and the wing buttons.
 */
#include "scripting/functions/KeyFunctions.h"

#include <lauxlib.h>

#include <QHash>
#include <QStringList>
#include <algorithm>
#include <limits>

#include "core/NumberText.h"
#include "core/ShowModified.h"
#include "playback/looks/LookPageClass.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "programming/line/EnablePredicates.h"
#include "records/ShowSettings.h"
#include "scripting/functions/ScriptArguments.h"
#include "surfaces/panel/LampImage.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"

namespace {
/// The names of keys. The names of a row, one blank apart, stand for keys that follow each other; those with a "|"
/// between them for the same key.
constexpr struct {
    // In lower case, because UIMacro lowers a name before it looks it up. In "color|colour|col
    // position|pos gobo lens" the first three names are Key::Color, the next two the key after it,
    // and "gobo" and "lens" the two that follow.
    const char* names;
    Key first;
    Key second = Key::None;  ///< pressed after it
} keyNames[] = {
    {"0 1 2 3 4 5 6 7 8 9", Key::Digit0},
    {"+", Key::Plus},
    {"-", Key::Minus},
    {"/|>", Key::Thru},
    {"@", Key::At},
    {".", Key::Point},
    {"enter", Key::Enter},
    {"backspace", Key::Clear},
    {"home", Key::AtFull},
    {"end|out", Key::AtZero},
    {"remdim", Key::RemDim},
    {"look stepback stepforward group", Key::Look},
    {"del|delete", Key::Delete},
    {"release|rel", Key::Undo},
    {"update|updt", Key::Update},
    {"rec|record", Key::Record},
    {"color|colour|col position|pos gobo lens", Key::Color},
    {"special|spec highlight", Key::Special},
    {"s1 s2 s3 s4 s5 s6 s7 s8 s9 s10 s11 s12", Key::UpperSoftKey1},
    {"m1 m2 m3 m4 m5 m6 m7 m8 m9 m10 m11 m12", Key::LowerSoftKey1},
    {"displaylive displayblind displaypatch displaylevels displaytimes displayattributes", Key::DisplayLive},
    {"load move copy", Key::Load},
    {"atlevel|@level", Key::On},
    {"cue prev next", Key::Cue},
    {"thruon", Key::ThruOn},
    {"pageup|pgup pagedown|pgdn cuetime delay|wait follow block unblock link loop mibtime|mib", Key::PageUp},
    {"delqonly|deleteqonly|deletecueonly|delretain|deleteretain|delretaindata|deleteretaindata", Key::CueOnly},
    {"deltrack|deletetrack|deltracking|delandtrack", Key::Track},
    {"clear|clearcommandline", Key::ClearLine},
    {"releaseallpb", Key::ReleaseAll},
    {"firstcue lastcue", Key::FirstCue},
    {"flashfixture flashoutput|flashdmx", Key::FlashFixture},
    {"@q|@cue|atcue", Key::AtCue},
    {"selecton|selon", Key::Select, Key::SelectLit},
    {"selectup|selup", Key::Select, Key::SelectGoingUp},
    {"selectdown|seldown|selectdn", Key::Select, Key::SelectGoingDown},
    {"selectcaptured|selcap", Key::Select, Key::SelectCaptured},
    {"selectprevious|selprev", Key::Select, Key::SelectPrevious},
    {"selectinvert|selinv", Key::Select, Key::SelectInvert},
    {"selecteven|seleven", Key::Select, Key::SelectEven},
    {"selectodd|selodd", Key::Select, Key::SelectOdd},
    {"releaseintime|relintime intime", Key::ReleaseValues},
    {"lock unlock", Key::Lock},
    {"trackballleft trackballright trackballfine", Key::TrackballLeft},
};

/// Every name with its keys.
QHash<QString, std::vector<Key>> ReadKeyNames() {
    // Later rows win: a name that stands in the table twice keeps only the keys of its last place.
    QHash<QString, std::vector<Key>> keys;
    for (const auto& [names, first, second] : keyNames) {
        Key key = first;
        for (const QString& synonyms : QString(names).split(' ')) {
            for (const QString& name : synonyms.split('|')) {
                keys[name] = {key};
                // With "selectup" the list becomes Select, SelectGoingUp, which UIMacro then types
                // as two keys.
                if (second != Key::None) keys[name].push_back(second);
            }
            // Counts on for each blank, not for each "|", so that synonyms share their key.
            key = key + 1;
        }
    }
    return keys;
}

// The value carries the way of a wheel or the trackball; plain keys leave it at 0.
void Press(SessionClass& session, Key key, std::int32_t value = 0) {
    session.GetProgrammer().commandLine.ProcessKey({key, value});
}

// For keys that must not stay down. Wheels and the trackball have no release and go through Press
// alone.
void PressAndRelease(SessionClass& session, Key key) {
    Press(session, key);
    session.GetProgrammer().commandLine.ProcessKey({key, KeyEvent::Release});
}

/// Turns one of a row of wheels, at most as far as its key can tell.
int Turn(lua_State* state, Key firstWheel, int farthest = std::numeric_limits<int>::max()) {
    // The wheels take up 256 keys in a row from firstWheel on, so a number outside that would
    // reach some other key.
    constexpr int wheelCount = 256;
    SessionClass* const session = ConsoleSession();
    if (session == nullptr || !HasNumbers(state, 2)) return 0;
    const int wheel = NumberArgument(state, 1);
    if (wheel < 0 || wheel >= wheelCount) return 0;
    // The limit is the same both ways: an Encoder that is told to go 200 steps sends 127, and for
    // -200 it sends -127.
    Press(*session, firstWheel + wheel, std::clamp(NumberArgument(state, 2), -farthest, farthest));
    return Return(state, true);
}

/// The button wing that the only argument names, from 0; -1 when there is none.
int WingArgument(lua_State* state) {
    constexpr int wingCount = 4;
    // The session is tested here too, so a caller that gets 0 or more may use ConsoleSession()
    // without a test of its own.
    const int wing = ConsoleSession() != nullptr && HasNumbers(state, 1) ? IndexArgument(state, 1) : -1;
    return wing < wingCount ? wing : -1;
}

// Gives null both for a wing without an entry and for an entry whose page isn't found, so callers
// have one thing to test.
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
    // A wing that has no entry yet has nothing to move, but the call still counts as done.
    if (entry == nullptr) return Return(state, true);
    const LookPageClass* const page = PageOf(entry);
    // Numbers of looks are in thousandths, so the search begins at 1000000 and goes down to the
    // highest look that exists.
    const LookClass* const highest =
        page == nullptr ? nullptr : page->GetItem(page->FindIndexAtOrBefore(lastLook * 1000));
    const int end = highest == nullptr ? lastLook : highest->number / 1000;
    const int offset = entry->lookOffset + (isUp ? buttonCount : -buttonCount);
    // The offset is the number of looks before the first button. If look 60 is the highest, going
    // up runs through 0, 25 and 50, and then 75 is past the end and becomes 0. Going down from 0
    // gives -25, which becomes 60 / 25 * 25 = 50.
    entry->lookOffset = offset < 0 ? end / buttonCount * buttonCount : (isUp && offset >= end ? 0 : offset);
    // The offset has changed in the entry, so the show counts as modified.
    SetShowModified(true);
    return Return(state, true);
}
}  // namespace

namespace script {
int UIMacro(lua_State* state) {
    // Built at the first call and kept for all later ones.
    static const QHash<QString, std::vector<Key>> keysOfNames = ReadKeyNames();
    SessionClass* const session = ConsoleSession();
    const int count = lua_gettop(state);
    // All texts are read before the first key is pressed, because the decisions below depend on
    // what comes later in the text.
    std::vector<Key> typed;
    for (int i = 1; i <= count; ++i) {
        // An argument that is neither a text nor a number counts as an empty text and adds no
        // keys.
        const QString text = QString::fromUtf8(lua_isstring(state, i) ? lua_tostring(state, i) : "");
        for (qsizetype at = 0; at < text.size(); ++at) {
            QString name = text[at];
            // A single character is a name by itself, and braces hold a longer one:
            // "1/5{@}50{enter}" becomes Digit1, Thru, Digit5, At, Digit5, Digit0, Enter. If the
            // "}" is missing, the rest of the text is the name and the loop ends.
            if (name == "{") {
                const qsizetype end = text.indexOf('}', at);
                name = text.mid(at + 1, end < 0 ? -1 : end - at - 1);
                at = end < 0 ? text.size() : end;
            }
            // A name that isn't in the table gives an empty list and is passed over, blanks
            // included.
            std::ranges::copy(keysOfNames.value(name.toLower()), std::back_inserter(typed));
        }
    }
    // True tells that there was a session and an argument, not that the names were known or the
    // command worked.
    lua_pushboolean(state, session != nullptr && count > 0);
    if (session == nullptr) return 1;
    CmdLineClass& line = session->GetProgrammer().commandLine;
    // A text says all: its "{release}{record}" doesn't go on with a release that was typed before, and needs no Enter.
    constexpr Key undone[] = {Key::Record, Key::Update, Key::Delete};
    // The size is tested first because typed[1] is read afterwards.
    const bool takesBack =
        typed.size() > 1 && typed.front() == Key::Undo && std::ranges::find(undone, typed[1]) != std::end(undone);
    // Only a line that has been executed is cleared; one that is still being typed stays.
    if (takesBack && line.isExecuted()) PressAndRelease(*session, Key::ClearLine);
    // "{record}{cue}2{record}" merges: the second Record has nobody to ask.
    const bool recordsTwice = std::ranges::count(typed, Key::Record) > 1;
    const auto asksToMerge = [&line] {
        constexpr std::size_t withNumber = 4;
        return IsQuestionOpen(line) && line.HasToken(TokenId::Merge) && line.lines().size() == withNumber;
    };
    // A text says the same whoever has typed before it, and a cue that the operator types next is no part of it. Who
    // sends keys one by one is an operator himself.
    const bool isText = typed.size() > 1;
    if (isText) line.LeaveCommandBefore();
    for (const Key& key : typed) {
        PressAndRelease(*session, key);
        // The question has to be answered before the next key, or that key would be taken for the
        // answer. With a single Record in the text it stays open for the operator.
        if (recordsTwice && key == Key::Record && asksToMerge()) PressAndRelease(*session, Key::Enter);
    }
    if (isText) line.LeaveCommandBefore();
    // "{cue}{record}" at its end needs no Enter either.
    constexpr Key begins[] = {Key::Undo, Key::Cue, Key::Look, Key::Group};
    const auto begin = std::ranges::find_first_of(typed, begins);
    // Something has to follow the key that begins the command: "{cue}{record}" is whole, but
    // "1/5{cue}" ends with its beginning and waits for more. An empty list never gets as far as
    // std::prev.
    const bool isWhole = begin != typed.end() && begin != std::prev(typed.end());
    if (isWhole && EndsInLooseCommand(line)) PressAndRelease(*session, Key::Enter);
    return 1;
}

int ProcessKey(lua_State* state) {
    SessionClass* const session = ConsoleSession();
    // The third argument is a boolean and so is exempt from the test for numbers. The first has to
    // be a number but isn't used after that.
    if (session == nullptr || !HasNumbers(state, 5, 3) || !lua_isboolean(state, 3)) return 0;
    const KeyEvent event = lua_toboolean(state, 3) ? KeyEvent::Press : KeyEvent::Release;
    session->GetProgrammer().commandLine.ProcessKey({Key(NumberArgument(state, 2)), event, NumberArgument(state, 4)},
                                                    NumberArgument(state, 5));
    return 0;
}

int Wheel(lua_State* state) { return Turn(state, Key::AttributeWheel); }
int Encoder(lua_State* state) { return Turn(state, Key::IntensityWheel, 0x7F); }

int Trackball(lua_State* state) {
    SessionClass* const session = ConsoleSession();
    if (session == nullptr || !HasNumbers(state, 2, 1) || !lua_isstring(state, 1)) return 0;
    const QString axis = QString::fromUtf8(lua_tostring(state, 1)).left(1).toLower();
    // Each direction gets 16 bits of the value, so the way has to fit into them with its sign.
    const int way = std::clamp(NumberArgument(state, 2), -0x8000, 0x7FFF);
    // Across goes into the upper half and up and down into the lower: 3 across is sent as 196608,
    // and -2 up or down as 65534. Another axis sends nothing, though the call still returns true.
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
    // Any row that doesn't begin with an "M" is the upper one; GetSoftkeyText is stricter and
    // takes just "S" or "M".
    const bool isLower = QString::fromUtf8(lua_tostring(state, 1)).startsWith('M', Qt::CaseInsensitive);
    PressAndRelease(*session, (isLower ? Key::LowerSoftKey1 : Key::UpperSoftKey1) + key);
    return Return(state, true);
}

int GetSoftkeyText(lua_State* state) {
    SessionClass* const session = ConsoleSession();
    if (session == nullptr || lua_gettop(state) != 1 || !lua_isstring(state, 1)) return 0;
    const QString row = QString::fromUtf8(lua_tostring(state, 1)).toUpper();
    if (row != "S" && row != "M") return 0;
    // As in SoftkeyPress, the keys are brought up to date first, so that the labels fit the
    // present selection.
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
    // The four wings lie side by side, so each row of keys runs across all of them, 5 for each
    // wing. Button 7 of wing 2 is button 6 of wing 1 when counted from 0: 6 / 5 * 20 + 1 * 5 + 6 %
    // 5 = 26 keys after WingButton1.
    const Key key = Key::WingButton1 + (button / columns * buttonsInRow + wing * columns + button % columns);
    Press(*session, key);
    // A button that selects fixtures and stays down would begin a range.
    if (session->isWingSelecting) session->GetProgrammer().commandLine.ProcessKey({key, KeyEvent::Release});
    return Return(state, true);
}

int ButtonWingPageUp(lua_State* state) { return TurnWingPage(state, true); }
int ButtonWingPageDown(lua_State* state) { return TurnWingPage(state, false); }

int GetButtonWingPageName(lua_State* state) {
    const int wing = WingArgument(state);
    if (wing < 0) return 0;
    const LookPageClass* const page = PageOf(ConsoleSession()->FindButtonWingPage(wing));
    // A tab means a valid wing without a page; for a wing that doesn't exist nothing is returned.
    return ReturnText(state, page == nullptr ? "\t" : page->name);
}

int GetButtonWingButtons(lua_State* state) {
    constexpr int buttonCount = 25;
    const int wing = WingArgument(state);
    if (wing < 0) return ReturnText(state, "Error");
    const ButtonWingPage* const entry = ConsoleSession()->FindButtonWingPage(wing);
    // 24 tabs separate 25 empty labels, so a script can split the text as usual.
    if (entry == nullptr) return ReturnText(state, QString(buttonCount - 1, '\t'));
    const LookPageClass* const page = PageOf(entry);
    QStringList labels;
    // Without a page the loop doesn't run, and the text is empty.
    for (int button = 1; page != nullptr && button <= buttonCount; ++button) {
        // With an offset of 25 the first button shows look 26, which is number 26000. The sum is
        // done in double so that it can't overflow an int before Saturate.
        const LookClass* const look = page->FindItemByNumber(Saturate((double(entry->lookOffset) + button) * 1000));
        // A look without a label shows its number, and a button without a look shows nothing but
        // keeps its place between the tabs.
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
    // The length is the count of elements, so these have to be single bytes. 255, 0 and 10 become
    // "FF000A".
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
    // A missing or empty separator, or one that isn't a text, becomes a tab.
    QString separator = count > 0 && lua_isstring(state, 1) ? QString::fromUtf8(lua_tostring(state, 1)) : QString();
    if (separator.isEmpty()) separator = "\t";
    // Only the presence of a second argument counts, not its value: even false means the fixtures
    // on stage.
    const bool isOnStage = count > 1;
    std::vector<FixtureClass*> fixtures =
        GetSelectedFixtures(isOnStage ? liveBuffer : session->state.GetOutputBuffer());
    if (isOnStage) std::ranges::sort(fixtures, {}, &FixtureClass::number);
    QString text;
    // The separator also follows the last number: with "," the fixtures 3 and 1 give "3,1,".
    for (const FixtureClass* fixture : fixtures) text += QString::number(fixture->number()) + separator;
    return ReturnText(state, text);
}
}  // namespace script
