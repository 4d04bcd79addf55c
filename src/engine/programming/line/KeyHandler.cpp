/*
 * Leads a key stroke through the command line until it has joined a command, begun a new one or
 * been refused. HandleKey() wraps Type(), which first tries the steps that replace the key or
 * rewrite the line, then hands it to TypeKey() and ends with Execute(), so a command can act
 * before Enter. Much is done by typing keys anew: methods call HandleKey() from within and must
 * bear being entered again. These calls share the lines, the command and the executed flag, so
 * whatever is still needed from a line has to be copied before Clear() or a nested key replaces
 * it.
 */
#include <algorithm>
#include <ranges>

#include "core/EngineLock.h"
#include "core/LogFileClass.h"
#include "core/ScreenLink.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "programming/SessionClass.h"
#include "programming/keys/OwnKeys.h"
#include "programming/line/EnablePredicates.h"
#include "programming/line/KeywordTables.h"
#include "values/FixtureSelection.h"

namespace {
/// Keys that name another command when fixtures were typed before them: one that works on those.
constexpr struct {
    Key key;
    // Typed in place of key by CloseSelection(), after Enter has closed the list.
    Key forSelection;
} selectionCommands[] = {
    {Key::View, Key::SelectionView},         {Key::Look, Key::SelectionLook}, {Key::Group, Key::SelectionGroup},
    {Key::Delete, Key::RemoveFrom},          {Key::Undo, Key::SelectionUndo}, {Key::Update, Key::SelectiveUpdate},
    {Key::Load, Key::SelectionLoad},         {Key::Cue, Key::SelectionCue},   {Key::Record, Key::SelectiveRecord},
    {Key::Redo, Key::SelectionRedo},         {Key::Goto, Key::SelectionGoto}, {Key::Mark, Key::SelectionMark},
    {Key::Snapshot, Key::SelectionSnapshot},
};

/// Keys behind looks or groups that mean those themselves, not their fixtures.
constexpr Key lookCommands[] = {
    Key::View,     Key::Delete,  Key::Update,        Key::Load,      Key::Cue,
    Key::Record,   Key::Redo,    Key::Goto,          Key::Label,     Key::Mark,
    Key::Snapshot, Key::Preview, Key::SelectSubPage, Key::SubPageUp, Key::SubPageDown,
};

// They can't go on with a number such as that of "Undo 2".
constexpr Key levelKeys[] = {Key::At, Key::AtFull, Key::On, Key::AtZero};
// Tried after TypeValue(), unlike levelKeys, because the value being typed may use these keys
// itself, as a fixture list does.
constexpr Key listKeys[] = {Key::Thru, Key::ThruOn, Key::Plus, Key::Minus};

/// The times of a cue can be typed without its key.
bool NeedsCue(const CmdLineClass& line, Key key) {
    constexpr TokenId takeTimes[] = {
        TokenId::Cue,    TokenId::SelectedCue,     TokenId::Record, TokenId::SelectiveRecord,
        TokenId::Update, TokenId::SelectiveUpdate, TokenId::Goto,   TokenId::SelectedGoto,
    };
    if (key != Key::Time && key != Key::Delay && key != Key::Follow) return false;
    // On an executed line a time begins a new cue command. On an open one it does so unless the
    // first word takes times: behind "Record" it stays there, behind a fixture list it begins a
    // cue.
    return line.isExecuted() || std::ranges::find(takeTimes, line.GetFirstTokenId()) == std::end(takeTimes);
}

/// While outputs are highlighted one by one, the keys for the next fixture go on to the next output; any other key ends
/// it, but for Enter.
Key StepHighlight(Key key) {
    // Outputs count from 1 here, so anything lower means that none is highlighted, and the key
    // passes unchanged.
    if (outputDevices == nullptr || outputDevices->highlightedOutput() < 1) return key;
    if (key == Key::Next) return Key::HighlightNextOutput;
    if (key == Key::Previous) return Key::HighlightPreviousOutput;
    const bool isForHighlight = key == Key::HighlightNextOutput || key == Key::HighlightPreviousOutput;
    // Output 0 stands for none, which ends the highlighting; the key itself still goes on to its
    // usual work.
    if (!isForHighlight && key != Key::Enter && key != Key::FinishValue) outputDevices->SelectOutput(0);
    return key;
}

/// "Record Cue 8 Record", and then "Group 5": that could be the next recording, until a level follows.
bool EndsInGroupOrLook(const CmdLineClass& line) {
    if (line.IsEmptyOrExecuted() || line.lines().size() != 2 || !IsProgrammingMode(line)) return false;
    const TokenLineClass& last = line.lines().back();
    const bool isItem = last.keyword.keyCode == Key::Group || last.keyword.keyCode == Key::Look;
    // The keyword must have been typed, not implied: a number that TypeObject() gave a keyword is
    // left to EndsInLooseNumber().
    return line.command()->impliesObjectKeyword && isItem && !last.isImplied && last.GetTokenCount() > 1;
}

/// A keyword for the values of a family or of all, with nothing behind it yet.
bool IsBareFamily(const TokenLineClass& line) {
    const TokenId id = line.GetTokenId(0);
    // Relies on the families from Position to SelectionSpecial standing in one row in TokenId.
    const bool isFamily = (id >= TokenId::Position && id <= TokenId::SelectionSpecial) ||
                          id == TokenId::AllAttributes || id == TokenId::SelectionAllAttributes;
    return isFamily && line.GetTokenCount() == 1 && std::holds_alternative<PV_ValueTimeRangeClass>(line.keyword.parser);
}

}  // namespace

void CmdLineClass::HandleKey(const KeyStroke& stroke) {
    // Nested calls take the guard again on the same thread, so the lock has to allow that.
    const EngineGuard guard;
    // Put back at the end, since this call may come from the midst of another key's work.
    const Key outerKey = std::exchange(key_, stroke.key);
    Type(stroke);
    key_ = outerKey;
}

// The stroke is a copy, which the steps may swap for another key or set to None once it is used
// up. A release gets no further than HandleOwnKey().
void CmdLineClass::Type(KeyStroke stroke) {
    const bool isPress = stroke.isPress();
    if (session_.GetProgrammer().isSelectionFinished) session_.RememberSelection();
    if (isPress && stroke.key == Key::Question) screenLink->Beep();
    if (isPress) key_ = stroke.key = StepHighlight(stroke.key);
    // FinishValue is typed by the methods here to close a value. Remembering it would push away
    // the last two keys, by which CanUndoGoOn() and BeginWithNumber() decide.
    if (isPress && stroke.key != Key::FinishValue) session_.GetProgrammer().keys.Remember(stroke.key);
    // A command that waits for an answer may send it too, while it asks the screen for something.
    if (stroke.key == Key::FinishValue && !isExecuting_ && IsAnswerAwaited(*this)) Clear();
    // The open entry is finished before the line is cleared, and Cue is typed in front; the time
    // key itself then goes on below, behind that Cue.
    if (isPress && NeedsCue(*this, stroke.key)) {
        EndEntry();
        Clear();
        HandleKey(Key::Cue);
    }
    if (isPress) BeginWithLastWord(stroke.key);
    stroke = HandleOwnKey(*this, stroke);
    // RetypeLooks() and CloseSelection() have typed this key themselves when they return true, so
    // going on would type it twice.
    if (!isPress || stroke.key == Key::None || RetypeLooks(stroke) || CloseSelection(stroke)) return;
    stroke = HandleKeyOfLine(*this, stroke);
    if (stroke.key == Key::Clear) stroke = TakeBackKeyword();
    if (stroke.key == Key::None) return;
    // Enter and FinishValue may find nothing to do without being logged.
    if (!TypeKey(stroke) && stroke.key != Key::Enter && stroke.key != Key::FinishValue) {
        const QString code = QString::number(ValueOf(stroke.key), 16).toUpper();
        engineLog.Write("Key 0x" + code + " means nothing here", LogCode::UserSoftware);
    }
    // Also reached when the key meant nothing; Execute() decides whether there is anything to
    // carry out.
    Execute();
}

void CmdLineClass::EndEntry() {
    const ShiftReleased shiftReleased(session_);  // with Shift a list would be typed anew
    // By Enter the fixtures of looks are selected alone; where a key follows they would get their values, too.
    HandleKey(IsSelectionAwaitingModifier(*this) ? Key::Enter : Key::FinishValue);
}

// "Cue Delete" followed by Group is read as "Delete Group": the line is dropped, its last word
// begins a command, and the key goes on to that. The same key twice, or one that concerns the line
// as a whole, leaves it as it is.
void CmdLineClass::BeginWithLastWord(Key next) {
    constexpr Key forLine[] = {Key::Enter, Key::FinishValue, Key::Clear, Key::ClearLine, Key::Undo, Key::Question};
    if (!EndsInLooseCommand(*this)) return;
    // Taken before Clear() removes the line that it is read from.
    const Key word = lines_.back().keyword.keyCode;
    if (next == word || std::ranges::find(forLine, next) != std::end(forLine)) return;
    Clear();
    StartCommand(word);
}

void CmdLineClass::TypeNumber(int number) {
    // 12 is typed as 1 and 2. The number must not be negative, for a minus sign is no digit.
    for (const QChar digit : QString::number(number)) HandleKey(Key::Digit0 + digit.digitValue());
}

void CmdLineClass::TypeList(const std::vector<TokenClass>& tokens) {
    // The first token is the keyword, which callers have typed already or leave to be implied.
    for (const TokenClass& token : tokens | std::views::drop(1)) {
        // A Value of 5000 is typed as 5, while numbers of fixtures and looks stand as they are.
        const int unit = token.id == TokenId::Value ? 1000 : 1;  // as cues have it
        if (token.id == TokenId::Plus) HandleKey(Key::Plus);
        if (token.id == TokenId::Thru || token.id == TokenId::Split) HandleKey(Key::Thru);  // the same key
        if (token.values[0] >= 0) TypeNumber(token.values[0] / unit);
        // A merged range is one token with both ends: 1 to 5 is typed as 1, Thru, 5.
        if (token.values[1] > token.values[0]) {
            HandleKey(Key::Thru);
            TypeNumber(token.values[1] / unit);
        }
    }
}

void CmdLineClass::Execute() {
    if (command_ == nullptr || isExecuted_ || IsEmpty() || showSettings == nullptr) return;
    // A command may type keys and so come here again. Just the outermost call resets the flag;
    // until then Type() does not clear a line that awaits an answer when FinishValue arrives.
    const bool wasExecuting = std::exchange(isExecuting_, true);
    lines_.front().playlist.clear();  // the command says it anew
    command_->execute(*this, GetActiveLine());
    if (!wasExecuting) isExecuting_ = false;
}

// --- Keys behind a selection ---

bool CmdLineClass::RetypeLooks(const KeyStroke& stroke) {
    const bool isInput = IndexInRow(stroke.key, Key::FirstInput, 8) >= 0;
    const bool isForLooks = isInput || std::ranges::find(lookCommands, stroke.key) != std::end(lookCommands);
    if (!isForLooks || !IsGroupOrLookRecallLine(*this)) return false;
    // Copied, because the keys typed below replace the lines.
    const std::vector<TokenClass> tokens = lines_.front().tokens();
    const bool isGroup = tokens.front().id == TokenId::Group;
    // "Group 2 thru 5" and then Delete becomes GroupByNumber, 2, Thru, 5, Delete.
    HandleKey(isGroup ? Key::GroupByNumber : Key::LookByNumber);
    TypeList(tokens);
    // Looks may have been called from a named page, kept in the keyword's fourth value. It has to
    // be chosen again before the key that acts on them.
    if (const std::int32_t page = tokens.front().values[3]; !isGroup && page > 0) HandleKey({Key::LookPage, page});
    HandleKey(stroke);
    return true;
}

bool CmdLineClass::CloseSelection(const KeyStroke& stroke) {
    const auto* const command =
        std::ranges::find(selectionCommands, stroke.key, [](const auto& entry) { return entry.key; });
    if (command == std::end(selectionCommands) || !IsFixtureSelectionStart(*this)) return false;
    const bool joinsList = stroke.key == Key::Group || stroke.key == Key::Look;
    // Behind a plus or minus the group or look joins the list, as in "1 + Group 2", and
    // PV_FixtureClass takes the key.
    if (joinsList && (GetLastTokenId() == TokenId::Plus || GetLastTokenId() == TokenId::Minus)) return false;
    // The list is completed first, so that the command finds its fixtures selected.
    HandleKey(Key::Enter);
    HandleKey({command->forSelection, stroke.value});
    return true;
}

// --- Keywords ---

bool CmdLineClass::TypeKey(const KeyStroke& stroke) {
    const Key key = stroke.key;
    if (key == Key::ClearLine) {
        Clear();
        return true;
    }
    TokenLineClass* const active = GetActiveLine();
    const bool isAttribute =
        active != nullptr && std::holds_alternative<PV_DottedAttributeClass>(active->keyword.parser);
    // Digits lengthen the attribute's number and Clear takes them back; another key shows that the
    // number is complete.
    if (isAttribute && DigitOf(key) < 0 && key != Key::Clear) return TypeBehindAttributeNumber(*active, stroke);
    const auto* const values =
        active == nullptr ? nullptr : std::get_if<PV_ValueTimeRangeClass>(&active->keyword.parser);
    if (values != nullptr && values->IsForNamedValues(*active, key)) return TypeValue(stroke);
    const bool isNumber = DigitOf(key) >= 0 || key == Key::Point;
    // No number says what a whole family is to be: it belongs to the next command, as for somebody who only wanted the
    // encoders.
    if (isNumber && active != nullptr && IsBareFamily(*active)) {
        HandleKey(Key::FinishValue);
        return BeginWithNumber(key);
    }
    if (active == nullptr) {
        if (isNumber) return BeginWithNumber(key);
        // Starts the keyword without BeginSelection(), so "+ 5" adds to the selected fixtures
        // instead of replacing them.
        if ((key == Key::Plus || key == Key::Minus) && IsProgrammingMode(*this)) StartCommand(Key::Fixture);
    }
    // With such a command, a key that could also continue the executed line begins a new command
    // instead, if it names one.
    if (isExecuted_ && command_ != nullptr && command_->yieldsWhenExecuted && BeginCommand(stroke)) return true;
    // The first attempt that takes the key ends the row. The present line is asked first, then a
    // level behind a loose number, a command of the key's own, the active value and a list behind
    // a loose number. Last comes a new command that finishes the open one.
    return MatchKey(stroke) || BeginWithLooseNumber(stroke, levelKeys) || BeginCommand(stroke) || TypeValue(stroke) ||
           BeginWithLooseNumber(stroke, listKeys) || BeginNextCommand(stroke);
}

bool CmdLineClass::BeginCommand(const KeyStroke& stroke) {
    if (StartCommand(stroke) == nullptr) return false;
    const Handle mode = session_.state.currentBuffer;
    if ((stroke.key == Key::Group || stroke.key == Key::Look) && (mode == liveBuffer || mode == blindBuffer)) {
        // StartCommand() has shown that the key begins a command here. BeginSelection() drops that
        // line again and starts the keyword anew with nothing selected.
        BeginSelection(stroke.key);
    }
    return true;
}

bool CmdLineClass::BeginNextCommand(const KeyStroke& stroke) {
    if (IsEmptyOrExecuted()) return false;
    // Asked before anything is finished, so a key that begins no command leaves the open line
    // alone.
    if (!FindNextCommand(stroke)) return false;
    HandleKey(Key::FinishValue);
    // A command that FinishValue did not bring to its end is dropped, so that the new one starts
    // on an empty line.
    if (!isExecuted_) Clear();
    return BeginCommand(stroke);
}

std::optional<CmdLineClass::Beginning> CmdLineClass::FindNextCommand(const KeyStroke& stroke) {
    // The lookup depends on this flag, so it is set for the moment and put back afterwards;
    // nothing is carried out here.
    const bool wasExecuted = std::exchange(isExecuted_, true);  // as the line will be then
    std::optional<Beginning> found = FindCommand(stroke);
    isExecuted_ = wasExecuted;
    return found;
}

bool CmdLineClass::BeginWithLooseNumber(const KeyStroke& next, std::span<const Key> keys) {
    if (std::ranges::find(keys, next.key) == keys.end()) return false;
    // Compares addresses, not contents: the caller must pass the levelKeys array itself, as a copy
    // would not be recognised.
    const bool isSelection = keys.data() == levelKeys && EndsInGroupOrLook(*this);
    if (!isSelection && !EndsInLooseNumber(*this)) return false;
    const Key selection = isSelection ? lines_.back().keyword.keyCode : Key::None;
    // Completes the number, so that the tokens copied below can be checked and typed anew.
    FinishActiveValue();
    const std::vector<TokenClass> tokens = lines_.back().tokens();
    const auto fits = [](const TokenClass& token) {
        const bool isNumber = token.id == TokenId::Value || token.id == TokenId::Look || token.id == TokenId::Number;
        const bool isWord = token.id == TokenId::Thru || token.id == TokenId::Split || token.id == TokenId::Plus;
        // A number of zero, or a word other than thru, split or plus, rules out reading the tokens
        // as a list.
        return isNumber ? token.values[0] != 0 : isWord;
    };
    if (!std::ranges::all_of(tokens | std::views::drop(1), fits)) return false;
    Clear();
    if (isSelection) HandleKey(selection);
    // "Record 2" and then At becomes "Fixture 2 At": on the cleared line BeginWithNumber() puts
    // Fixture before the 2. From "Record Group 5" the Group is typed again first, which gives
    // "Group 5 At".
    TypeList(tokens);
    HandleKey(next);
    return true;
}

void CmdLineClass::BeginSelection(Key key) {
    session_.BeginNewSelection();
    DeselectAllFixtures(session_.state.GetOutputBuffer());
    lines_.clear();
    StartCommand(key);
}

bool CmdLineClass::BeginWithNumber(Key key) {
    // An open command that expects a cue or look takes the number before the mode is asked.
    if (command_ != nullptr && !isExecuted_ && command_->impliesObjectKeyword) return TypeObject(key);
    if (IsOutputPatchMode(*this)) {
        StartCommand(Key::Output);
    } else if (IsFixturePatchMode(*this)) {
        // The digit has been remembered already, so previous is the key before it. Behind Point,
        // Up or Down a number begins no patch command.
        const Key previous = session_.GetProgrammer().keys.previous.key;
        if (previous == Key::Point || previous == Key::Up || previous == Key::Down) return false;
        StartCommand(Key::PatchFixture);
    } else if (IsRoutingMode(*this)) {
        StartCommand(Key::AddRoute);
        MatchKey(Key::LiveOutput);
    } else if (IsProgrammingMode(*this)) {
        BeginSelection(Key::Fixture);
    }
    // In other modes no line has been begun, and TypeValue() refuses the digit if none is active.
    return TypeValue(key);
}

bool CmdLineClass::TypeObject(Key key) {
    const Key object = GetImpliedObject();
    if (object == Key::None) return false;
    HandleKey(object);
    if (TokenLineClass* const number = GetActiveLine()) {
        // Marked before the digit goes in, so that EndsInLooseNumber() can tell this keyword from
        // a typed one.
        number->isImplied = true;
        HandleKey(key);
    }
    return true;
}

Key CmdLineClass::GetImpliedObject() const {
    const auto holdsAny = [this](std::initializer_list<TokenId> ids) {
        return std::ranges::any_of(ids, [this](TokenId id) { return HasToken(id); });
    };
    const TokenId last = GetLastTokenId();
    if (last >= TokenId::Question && last <= TokenId::AnswerReplace) return Key::None;  // a number is no answer
    const Handle mode = session_.state.currentBuffer;
    if (mode == liveBuffer || mode == blindBuffer) {
        const bool isLook = holdsAny({TokenId::Look, TokenId::LookPage, TokenId::GroupNumber, TokenId::Position,
                                      TokenId::Color, TokenId::Gobo, TokenId::Lens});
        // A word for looks or a family on the line makes the number a look's. Otherwise it is a
        // cue's, so a plain "Record 5" means cue 5.
        return isLook ? Key::Look : Key::Cue;
    }
    if (!IsProgrammingMode(*this)) return Key::None;
    if (holdsAny({TokenId::Cue, TokenId::CueList})) return Key::Cue;
    // Without a cue on the line the number is a look's, except behind Goto. There the session's
    // cue list decides: one with cues gives a cue, an empty one a look, and without a list the
    // number is refused.
    if (GetFirstTokenId() != TokenId::Goto && GetFirstTokenId() != TokenId::SelectedGoto) return Key::Look;
    const CueListClass* const list = session_.GetCueList();
    if (list == nullptr) return Key::None;
    return list->GetItemCount() > 0 ? Key::Cue : Key::Look;
}

// --- Values ---

bool CmdLineClass::TypeValue(const KeyStroke& stroke) {
    const Key key = stroke.key;
    TokenLineClass* const line = GetActiveLine();
    if (line == nullptr) return false;
    // Typing reopens the line; otherwise Execute() would return at once and the changed value
    // would have no effect.
    isExecuted_ = false;
    Changed();
    if (DigitOf(key) < 0) line->isPointRefused = false;  // the point concerned the digits right behind it
    const bool isSelection = std::holds_alternative<PV_FixtureClass>(line->keyword.parser);
    // Shift with Enter in a fixture list completes nothing: it goes to the parser, which types the
    // list anew.
    const bool isCompleted = key == Key::FinishValue || (key == Key::Enter && !(isSelection && session_.isShiftHeld));
    if (isCompleted) {
        CompleteValue(*line, key);
    } else if (key == Key::Clear) {
        TakeBackToken(*line);
    } else {
        return std::visit([&](const auto& parser) { return parser.Type(*line, stroke); }, line->keyword.parser);
    }
    return true;
}

bool CmdLineClass::TypeBehindAttributeNumber(TokenLineClass& number, const KeyStroke& stroke) {
    const Key key = stroke.key;
    // Once the attribute is named, At and Enter have done their work; another key is typed behind
    // the new keyword.
    if (NameTypedAttribute(number)) return key == Key::At || key == Key::Enter || TypeKey(stroke);
    if (key == Key::At) return false;  // the level was not meant for the intensity
    if (key != Key::Enter && key != Key::FinishValue) return BeginCommand(stroke) || BeginNextCommand(stroke);
    FinishActiveValue();
    MarkExecuted();  // the fixtures are selected, and the next number begins anew
    return true;
}

bool CmdLineClass::NameTypedAttribute(TokenLineClass& number) {
    number.FoldDigits(TokenId::AttributeNumber);
    const auto attribute = static_cast<std::uint32_t>(number.GetTokenValue(1));
    // Has to be in place while MatchKey() decides. If that fails, the former attribute returns and
    // the number is active again.
    const std::uint32_t previous = std::exchange(session_.currentAttribute, attribute);
    if (MatchKey(Key::AttributeValue)) return true;
    session_.currentAttribute = previous;
    number.isActive = true;  // another number may be typed
    return false;
}

void CmdLineClass::FinishActiveValue() {
    if (TokenLineClass* const line = GetActiveLine()) CompleteValue(*line, Key::FinishValue);
}

void CmdLineClass::CompleteValue(TokenLineClass& line, Key key) {
    line.isActive = false;
    // Set before Complete(), because SelectTyped() reads it there to decide whether looks give
    // their values.
    line.isFollowedByCommand = key == Key::FinishValue;
    std::visit([&](const auto& parser) { parser.Complete(line); }, line.keyword.parser);
    const bool isItem = std::holds_alternative<PV_LookClass>(line.keyword.parser) ||
                        std::holds_alternative<PV_CueClass>(line.keyword.parser);
    // "Cue 5" and Enter, with nothing else on the line, goes on as if AtFull had been pressed;
    // FinishValue does not do that.
    if (key == Key::Enter && isItem && lines_.size() == 1) MatchKey(Key::AtFull);
}

void CmdLineClass::TakeBackToken(TokenLineClass& line) {
    if (line.GetTokenId(0) == TokenId::Selection) line.RemoveToken(0);
    const bool wasComplete = line.GetTokenId(-1) != TokenId::Digit;  // digits select nothing yet
    line.RemoveLastToken();
    const auto* const fixtures = std::get_if<PV_FixtureClass>(&line.keyword.parser);
    // Without a folded number or a word the list means something else, so the selection is built
    // anew from what is left.
    if (fixtures != nullptr && wasComplete && line.GetTokenCount() > 0) fixtures->Evaluate(line);
    // Worked out before the erase below, after which line must not be read any more.
    const bool isBareKeyword = fixtures != nullptr && lines_.size() == 1 && line.GetTokenCount() == 1;
    if (line.GetTokenCount() == 0) std::erase_if(lines_, [&](const TokenLineClass& other) { return &other == &line; });
    if (IsEmpty() || isBareKeyword) Clear();
}

Key CmdLineClass::TakeBackKeyword() {
    // An active value loses one token instead of the whole keyword; TypeValue() sees to that when
    // it gets the key.
    if (!session_.isShiftHeld && GetActiveLine() != nullptr) return Key::Clear;
    const bool wasOpen = !IsEmptyOrExecuted();
    if (session_.isShiftHeld && !wasOpen) return Key::RemoveDelta;
    // Reached without Shift when nothing is open, and with Shift when a command is: both drop the
    // selection and the line as a whole.
    if (!wasOpen || session_.isShiftHeld) {
        DeselectAllFixtures(session_.state.GetOutputBuffer());
        Clear();
        return Key::None;
    }
    // An open line without an active value loses its last keyword, and Execute() then runs what is
    // left of the command.
    lines_.pop_back();
    Changed();
    if (IsEmpty()) Clear();
    Execute();
    return Key::None;
}
