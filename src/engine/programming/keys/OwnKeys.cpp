#include "programming/keys/OwnKeys.h"

#include <algorithm>

#include "core/EngineState.h"
#include "playback/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/keys/CueListKeys.h"
#include "programming/line/EnablePredicates.h"
#include "programming/line/KeywordTables.h"
#include "records/ShowSettings.h"
#include "values/FixtureClass.h"
#include "values/FixtureSelection.h"
#include "values/FullPass.h"
#include "values/IntensityCommands.h"
#include "values/Programmer.h"
#include "values/SelectionFilter.h"
#include "values/ValuesTick.h"

using namespace std::chrono_literals;

namespace {
struct KeyPress {
    CmdLineClass& line;
    SessionClass& session;
    Key key;
    bool isPress;

    /// For keys that mean something only when they go down.
    Key GoOn() const { return isPress ? key : Key::None; }
};

Key NotAvailable(const KeyPress& press) {
    if (press.isPress) press.session.messageLog.Post("This key is not available yet");
    return Key::None;
}

/// Ends what is being typed and leaves the rest to the screen.
Key SendToScreen(const KeyPress& press, Key key) {
    press.line.HandleKey(Key::FinishValue);
    press.session.QueueKey(key, KeyEvent::Press);
    return Key::None;
}

Key FinishFirst(const KeyPress& press) {
    if (press.isPress) press.line.HandleKey(Key::FinishValue);
    return press.GoOn();
}

/// Asks the screen for effects when there are none to modify yet, and always when pressed twice at once.
Key ModifyEffects(const KeyPress& press) {
    constexpr auto doublePress = 250ms;
    if (press.isPress) return FinishFirst(press);
    SessionClass& session = press.session;
    ProgrammerBlock& programmer = session.GetProgrammer();
    const EngineTime now = GetEngineTimeMs();
    const bool isDouble = now - std::exchange(programmer.effectKeyReleased, now) <= doublePress;
    const bool isForSelection = press.key == Key::Effects;
    const bool hasNone = CanRunEffects(press.line) && session.state.effects.empty() &&
                         programmer.keys.last.key == press.key &&
                         isForSelection == (session.FindSelectedFixture() != nullptr);
    if (!isDouble && !hasNone) return Key::None;
    programmer.effectKeyReleased = {};
    session.softKeys.AskScreen(isDouble || isForSelection ? ScreenRequest::Effects : ScreenRequest::ChaseEffects);
    return Key::None;
}

Key PlayCueList(const KeyPress& press) {
    HandleCueListKey(press.session, press.key, press.isPress ? KeyEvent::Press : KeyEvent::Release);
    return Key::None;
}

// --- Stepping through fixtures ---

/// The fixture before or behind the one that was selected last, round the ends of the list; null when there is none.
template <class Test>
FixtureClass* FindNeighbour(SessionClass& session, int step, const Test& test) {
    if (fixturePool == nullptr) return nullptr;
    const std::span<FixtureClass* const> fixtures = fixturePool->fixtures();
    const std::uint32_t last = session.state.GetProgrammer().lastFixture;
    const auto place = std::ranges::lower_bound(fixtures, last, {}, &FixtureClass::number);
    const bool isThere = place != fixtures.end() && (*place)->number() == last;
    const std::ptrdiff_t count = std::ssize(fixtures);
    std::ptrdiff_t index = isThere ? place - fixtures.begin() : (step > 0 ? -1 : 0);
    for (std::ptrdiff_t tries = 0; tries < count; ++tries) {
        index = (index + step + count) % count;
        FixtureClass* const fixture = fixtures[static_cast<std::size_t>(index)];
        if (test(*fixture)) return fixture;
    }
    return nullptr;
}

/// Selects the next fixture that has a type, alone.
Key SelectNeighbour(const KeyPress& press) {
    if (!press.isPress) return Key::None;
    const bool isBack =
        press.key == Key::PreviousFixture || (press.key == Key::NextFixture && press.session.isShiftHeld);
    FixtureClass* const fixture =
        FindNeighbour(press.session, isBack ? -1 : 1, [](const FixtureClass& f) { return f.GetType() != nullptr; });
    if (fixture == nullptr) return Key::None;
    const Handle buffer = press.session.state.GetOutputBuffer();
    DeselectAllFixtures(buffer);
    fixture->Select(buffer);
    return Key::None;
}

/// The next fixture or output takes the place of the last one on the line, or follows a plus.
Key TypeNeighbour(const KeyPress& press) {
    CmdLineClass& line = press.line;
    if (!press.isPress || IsRecordingCommandOpen(line)) return press.GoOn();
    const int step = press.key == Key::Next ? 1 : -1;
    const ShiftReleased shiftReleased(press.session);
    const auto completeNumber = [&line] {  // a plus does it, and goes again
        line.HandleKey(Key::Plus);
        line.HandleKey(Key::Clear);
    };
    const TokenLineClass* const list = line.GetActiveLine();
    if (list != nullptr && list->GetTokenId(0) == TokenId::Output) {
        line.HandleKey(Key::Plus);
        const int next = list->GetTokenValue(list->GetTokenCount() - 2) + step;
        if (next > 0) line.TypeNumber(next);
        return Key::None;
    }
    const FixtureClass* const fixture = FindNeighbour(press.session, step, [](const FixtureClass&) { return true; });
    if (fixture == nullptr) return Key::None;
    const auto* const parser = list == nullptr ? nullptr : std::get_if<PV_FixtureClass>(&list->keyword.parser);
    if (parser == nullptr || !parser->selects) {
        line.Clear();
    } else if (line.GetLastTokenId() != TokenId::Plus) {
        completeNumber();
        line.HandleKey(Key::Clear);
    }
    line.TypeNumber(static_cast<int>(fixture->number()));
    completeNumber();
    return Key::None;
}

Key ToggleHighlight(const KeyPress& press) {
    using Mode = SessionState::HighlightMode;
    if (press.line.GetFirstTokenId() == TokenId::Output) return press.isPress ? Key::HighlightOutput : Key::None;
    SessionState& state = press.session.state;
    if (!press.isPress || !IsOnStage(state.GetOutputBuffer())) return Key::None;
    press.line.HandleKey(Key::FinishValue);
    const Mode wanted = press.session.isShiftHeld ? Mode::Lowlight : Mode::Highlight;
    state.highlightMode = state.highlightMode == wanted ? Mode::Off : wanted;
    RequestFullPasses(2);
    return Key::None;
}

/// Pressed twice at once, it also dims the lights that the current cue list leaves alone.
Key DimRest(const KeyPress& press) {
    constexpr auto doublePress = 500ms;
    if (!press.isPress) return Key::None;
    press.line.HandleKey(Key::Enter);
    SessionClass& session = press.session;
    const EngineTime now = GetEngineTimeMs();
    const bool isDouble = now - std::exchange(session.lastRemDim, now) <= doublePress;
    const Handle cueList = isDouble ? Handle() : session.currentCueList;
    RemDim(session.state, session.state.GetOutputBuffer(), cueList, !session.isShiftHeld);
    return Key::None;
}

Key Blackout(const KeyPress& press) {
    if (showSettings == nullptr) return Key::None;
    const int index = IndexInRow(press.key, Key::BlackoutA, 2);
    const GrandMaster& master = showSettings->grandMasters[static_cast<std::size_t>(index)];
    if (master.blackoutMode == GrandMaster::blackWhileHeld) SetGrandMasterBlackout(index, press.isPress);
    if (master.blackoutMode == GrandMaster::blackToggled && press.isPress)
        SetGrandMasterBlackout(index, !master.isBlackout);
    return Key::None;
}

// --- Encoders and tools ---

/// The second key of an encoder brings its attribute home, with Shift.
Key PressEncoder(const KeyPress& press) {
    constexpr int encoderCount = 4;
    if (!press.isPress) return Key::None;
    const int key = IndexInRow(press.key, Key::Encoder1, 2 * encoderCount);
    const int encoder = key < 0 ? IndexInRow(press.key, Key::EncoderSecondKey1, encoderCount) : key / 2;
    const bool isSecond = key < 0 || key % 2 != 0;
    const std::uint32_t attribute = GetEncoderAttribute(press.session, encoder);
    if (attribute == 0) return Key::None;
    if (isSecond && press.session.isShiftHeld) {
        ToggleSelectedAttribute(press.session, attribute);
    } else {
        AskForValue(press.session, press.key, attribute);
    }
    return Key::None;
}

Key UseTool(const KeyPress& press) {
    if (!press.isPress) return Key::None;
    press.line.HandleKey(IsSelectionAwaitingModifier(press.line) ? Key::Enter : Key::FinishValue);
    return press.session.softKeys.RepeatTool();
}

// --- Looks on the button wings ---

constexpr int wingCount = 4;
constexpr int wingColumns = 5;
constexpr int buttonsInRow = wingCount * wingColumns;

Key TurnWingPage(const KeyPress& press) {
    constexpr struct {
        Key key;
        int wing;
        int step;
    } keys[] = {
        {Key{0x14160066}, 0, 1},  {Key{0x14160081}, 0, -1}, {Key{0x14160067}, 1, -1}, {Key{0x14160069}, 1, 1},
        {Key{0x1416006A}, 2, -1}, {Key{0x1416006C}, 2, 1},  {Key{0x1416006D}, 3, -1}, {Key{0x1416006F}, 3, 1},
    };
    const auto* const turn = std::ranges::find(keys, press.key, [](const auto& row) { return row.key; });
    if (!press.isPress || turn == std::end(keys) || showSettings == nullptr) return Key::None;
    const int count = static_cast<int>(showSettings->paletteLists[static_cast<std::size_t>(turn->wing)].size());
    const int page = press.session.GetButtonWingPage(turn->wing) + turn->step;
    if (count > 1) press.session.SetButtonWingPage(turn->wing, (page + count) % count);
    return Key::None;
}

/// What a button does with its look.
enum LookAction : int { SelectFixtures, RecallValues, SelectThenRecall, RecallAllValues, Bump };

void SelectFixturesOf(const LookClass& look, SessionClass& session) {
    session.BeginNewSelection();
    for (int row = 0; row < look.fixtures.RowCount(); ++row) {
        FixtureClass* const fixture = fixturePool->GetFixture(look.fixtures.KeyAt(row));
        if (fixture != nullptr) fixture->Select(session.state.GetOutputBuffer());
    }
}

/// Names a look to a command that waits for one.
void TypeLook(CmdLineClass& line, Handle page, int number) {
    line.valueX = static_cast<std::int32_t>(page.value());
    line.HandleKey(Key::LookPage);
    line.HandleKey(Key::Look);
    line.TypeNumber(number);
    line.HandleKey(Key::Enter);
}

Key PressLook(const KeyPress& press, LookClass& look, int action, bool isDouble) {
    SessionClass& session = press.session;
    if (session.isShiftHeld && action != Bump) action = SelectFixtures;
    if (!press.line.isExecuted() && press.line.GetFirstTokenId() == TokenId::Select) {
        SelectByValueReference(session.state.GetOutputBuffer(), look.handle, everything);
        press.line.Clear();
    } else if (action == Bump) {
        look.HandleBumpButton(true);
    } else if (action == SelectFixtures || (action == SelectThenRecall && !isDouble)) {
        SelectFixturesOf(look, session);
    } else {
        ::RecallValues(session.state, {.item = look.handle, .withUnselected = action == RecallAllValues});
        session.GetProgrammer().isSelectionFinished = true;
    }
    return Key::None;
}

/// The hundred buttons of the wings; each row runs across all four. The screen hears of them too.
Key PressLookButton(const KeyPress& press) {
    constexpr auto doublePress = 2000ms;
    SessionClass& session = press.session;
    CmdLineClass& line = press.line;
    const int button = IndexInRow(press.key, Key::LookButton1, 100);
    const ButtonWingPage* const chosen = session.FindButtonWingPage(button % buttonsInRow / wingColumns);
    const ButtonWingPage wingPage = chosen == nullptr ? ButtonWingPage() : *chosen;
    const int place = wingPage.lookOffset + button / buttonsInRow * wingColumns + button % wingColumns;
    session.QueueKey(press.key, press.isPress ? KeyEvent::Press : KeyEvent::Release);
    session.QueueKey(wingPage.lookPage.value());
    session.QueueKey(static_cast<std::uint32_t>(place));
    const bool actsHere = (session.surfaceMode & session.ScreenTakesPanelKeys) == 0 ||
                          (session.surfaceMode & session.PanelKeysActToo) != 0;
    if (!actsHere) return Key::None;
    const LookPageClass* const page = PtrMapClass::Find(lookPagePool, wingPage.lookPage);
    LookClass* const look = page == nullptr ? nullptr : page->FindItemByNumber((place + 1) * 1000);
    if (!press.isPress) {
        const bool isPlaying = !IsRecordingCommandOpen(line) && line.GetFirstTokenId() != TokenId::Select;
        if (look != nullptr && wingPage.action == Bump && isPlaying) look->HandleBumpButton(false);
        return Key::None;
    }

    const bool isDouble = session.GetProgrammer().keys.IsSamePressedWithin(doublePress);
    line.HandleKey(Key::FinishValue);
    if (page == nullptr) return Key::None;
    if (IsQuestionOpen(line)) {
        line.HandleKey(Key::Enter);
    } else if (IsRecordingCommandOpen(line)) {
        TypeLook(line, page->handle, place + 1);
    } else if (look != nullptr) {
        return PressLook(press, *look, wingPage.action, isDouble);
    }
    return Key::None;
}

// --- Keys that follow "At" ---

bool FollowsAt(const KeyPress& press) { return press.session.GetProgrammer().keys.previous.key == Key::At; }

/// The screen lets the operator choose a look or cue in place of a level.
Key ChooseOnScreen(const KeyPress& press) {
    if (!FollowsAt(press)) return press.GoOn();
    if (!press.isPress) return Key::None;
    press.session.QueueKey(ValueOf(press.key == Key::Cue ? Key::AtCue : Key::AtLook));
    TakeBackAt(press.line);
    return Key::None;
}

Key ChoosePalette(const KeyPress& press) {
    if (press.isPress) press.session.QueueKey(ValueOf(Key::AtLook));
    return Key::None;
}

/// The attributes of the family come to the encoders. Behind "At" it is the values of one of its palettes.
Key ChooseFamily(const KeyPress& press) {
    if (!press.isPress) return Key::None;
    if (!FollowsAt(press)) return ChooseEncoderFamily(press.session, press.key);
    TakeBackAt(press.line);
    const ShiftReleased shiftReleased(press.session);  // which would type the selection anew
    press.line.HandleKey(Key::Enter);
    press.line.valueX = std::ranges::find(encoderFamilies, press.key, &EncoderFamily::key)->family;
    press.line.HandleKey(Key::AtPalette);
    return Key::None;
}

// --- Recording ---

Key Record(const KeyPress& press) {
    if (TypesKeyword(press.session) || !press.isPress) return press.GoOn();
    KeyMemory& keys = press.session.GetProgrammer().keys;
    keys.last.key = Key::RecordPressed;
    if (keys.IsSamePressedWithin(499ms)) return SendToScreen(press, Key::Update);
    const TokenId command = press.line.GetFirstTokenId();
    if (!press.line.isExecuted() && (command == TokenId::Cue || command == TokenId::Look)) return press.key;
    return SendToScreen(press, press.session.isShiftHeld ? Key::RecordPanelShifted : Key::RecordPanel);
}

/// The screen asks what is to be updated.
Key Update(const KeyPress& press) {
    if (TypesKeyword(press.session)) return press.key;
    press.session.QueueKey(Key::Update, KeyEvent::Press);
    press.session.QueueKey(Key::Update, KeyEvent::Release);
    return Key::None;
}

// --- What depends on the line ---

/// Answers no to a question.
Key RefuseQuestion(const KeyPress& press) {
    if (!IsQuestionOpen(press.line)) return press.GoOn();
    if (press.isPress) press.line.Clear();
    return Key::None;
}

Key Undo(const KeyPress& press) {
    const TokenId command = press.line.GetFirstTokenId();
    const bool isOutput = command == TokenId::Output || (press.line.IsEmpty() && IsOutputPatchMode(press.line));
    if (isOutput) return press.session.isShiftHeld ? Key::UnparkOutput : Key::ReleaseCapture;
    const bool takesUndo = command == TokenId::Undo || command == TokenId::Exit || command == TokenId::PowerOff;
    if (press.line.IsEmptyOrExecuted() || takesUndo) return press.key;
    press.line.Clear();
    return Key::None;
}

Key Redo(const KeyPress& press) {
    const bool isOutput = !press.line.isExecuted() && press.line.GetFirstTokenId() == TokenId::Output;
    return isOutput ? Key::UnparkOutput : press.key;
}

/// Lets go of the selected fixtures' values that the last keyword of the line is about. Returns their number, and
/// nothing when the line doesn't end in a keyword for values or their times.
std::optional<int> ReleaseNamedValues(CmdLineClass& line) {
    constexpr TokenId firstKeyword = TokenId::AttributeValue;
    constexpr TokenId lastKeyword{0x1500015B};
    constexpr std::uint32_t families[] = {positionFamily, colorFamily, goboFamily, beamFamily, controlFamily};
    SessionState& state = line.session().state;
    const TokenId last = line.GetLastTokenId();
    if (last == TokenId::At || last == TokenId::SelectionAt) return ReleaseSelectedFamilyValues(state, intensityFamily);
    if (last < firstKeyword || last > lastKeyword) return {};
    if (last == TokenId::AttributeValue || last == TokenId::SelectionValue) {
        const auto attribute = static_cast<std::uint32_t>(line.lines().back().GetTokenValue(0));
        // Positions and mixed colours are set as a whole.
        if (IsPositionComponent(attribute)) return ReleaseSelectedFamilyValues(state, positionFamily);
        if (IsColorComponent(attribute)) return ReleaseSelectedFamilyValues(state, colorFamily);
        return ReleaseSelectedAttributeValues(state, attribute);
    }
    if (last < TokenId::Position) return 0;
    // The keywords for a list of fixtures, and behind them those for the selection.
    const std::uint32_t index = static_cast<std::uint32_t>(last) - static_cast<std::uint32_t>(TokenId::Position);
    return ReleaseSelectedFamilyValues(state, families[index % std::size(families)]);
}

/// Lets go of the values that the line is about; without one, of what the programmer holds, stage by stage.
Key ClearValues(const KeyPress& press) {
    CmdLineClass& line = press.line;
    SessionState& state = press.session.state;
    if (!line.isExecuted()) {
        if (line.GetFirstTokenId() == TokenId::Output) return Undo(press);
        if (const std::optional<int> released = ReleaseNamedValues(line)) {
            if (*released > 0) line.MarkExecuted();
            return Key::None;
        }
    }
    line.FinishActiveValue();
    if (press.session.isShiftHeld) {
        RestoreClearedProgrammer(state);
    } else {
        ClearProgrammer(state);
    }
    return Key::None;
}

/// The first page of the family that came with the key.
Key FindPalettePage(const KeyPress& press) {
    const auto family = static_cast<std::uint8_t>(std::exchange(press.line.valueX, 0));
    if (lookPagePool == nullptr) return Key::None;
    const std::vector<Handle> pages = lookPagePool->CollectPagesByMask(family);
    if (pages.empty()) return Key::None;
    press.line.valueX = static_cast<std::int32_t>(pages.front().value());
    return press.key;
}

struct OwnKey {
    std::uint32_t first;
    std::uint32_t last;
    Key (*handle)(const KeyPress&);
};

/// Keys that are looked at before the line; these hear of their release too.
constexpr OwnKey ownKeys[] = {
    {0x14120013, 0x14120013, UseTool},         {0x14120015, 0x14120015, PlayCueList},
    {0x14120016, 0x14120016, ChooseOnScreen},  {0x14120017, 0x14120018, PlayCueList},
    {0x1412001E, 0x1412001E, RefuseQuestion},  {0x1412002C, 0x1412002D, PlayCueList},
    {0x1412002F, 0x14120030, PlayCueList},     {0x14120031, 0x14120032, Blackout},
    {0x14120033, 0x14120036, ChooseFamily},    {0x14120037, 0x14120037, ChoosePalette},
    {0x14120038, 0x14120038, ChooseFamily},    {0x14120039, 0x14120039, ToggleHighlight},
    {0x1412003A, 0x1412003A, SelectNeighbour}, {0x1412003B, 0x14120042, PressEncoder},
    {0x1412005F, 0x1412006A, NotAvailable},  // variables
    {0x14160000, 0x14160063, PressLookButton}, {0x14160066, 0x14160081, TurnWingPage},
    {0x14300012, 0x14300012, ChooseOnScreen},  {0x14300013, 0x14300014, TypeNeighbour},
    {0x14300017, 0x14300018, PlayCueList},     {0x14300019, 0x1430001C, PlayCueList},
    {0x1430001F, 0x1430001F, Record},          {0x14300020, 0x14300023, NotAvailable},  // what the panel's faders do
    {0x1430009A, 0x1430009B, PlayCueList},     {0x143000C7, 0x143000C7, ModifyEffects},
    {0x143000CD, 0x143000CD, PlayCueList},     {0x143000CE, 0x143000CE, ModifyEffects},
    {0x14310052, 0x14310055, PressEncoder},    {0x14310090, 0x1431009B, NotAvailable},  // variables that hold
    {0x1431009C, 0x1431009D, SelectNeighbour},
};

/// Keys that are looked at when no selection stands before them.
constexpr OwnKey lineKeys[] = {
    {0x1412001E, 0x1412001E, Undo},
    {0x14120021, 0x14120021, Update},
    {0x14300024, 0x14300024, DimRest},
    {0x14300045, 0x14300045, ClearValues},
    {0x14300099, 0x14300099, Redo},
    {0x143000A3, 0x143000A3, FinishFirst},
    {0x143100C0, 0x143100C0, FindPalettePage},
};

Key HandleBy(std::span<const OwnKey> keys, CmdLineClass& line, Key key, KeyEvent event) {
    const auto own = std::ranges::find_if(
        keys, [code = ValueOf(key)](const OwnKey& row) { return code >= row.first && code <= row.last; });
    return own == keys.end() ? key : own->handle({line, line.session(), key, event == KeyEvent::Press});
}
}  // namespace

void TakeBackAt(CmdLineClass& line) {
    const ShiftReleased shiftReleased(line.session());  // with Shift the selection would go too
    line.HandleKey(Key::Clear);
}

bool TypesKeyword(const SessionClass& session) {
    return session.isShiftHeld == (consolePersonality == personality::asserting);
}

Key HandleOwnKey(CmdLineClass& line, Key key, KeyEvent event) { return HandleBy(ownKeys, line, key, event); }
Key HandleKeyOfLine(CmdLineClass& line, Key key) { return HandleBy(lineKeys, line, key, KeyEvent::Press); }
