/*
 * Answers yes-or-no questions about a command line and its session, by which other code decides
 * what a key may mean at the moment. The answers come mainly from the session's current buffer and
 * entry mode, from whether the line is empty or executed, and from the tokens typed so far, often
 * just the first or the last. The tests build on one another, so changing a small helper shifts
 * the answers of those above it. Digits stay separate Digit tokens until they are folded into a
 * number; a Digit at the end therefore shows that a number is still being typed.
 */
#include "programming/line/EnablePredicates.h"

#include <algorithm>
#include <initializer_list>
#include <ranges>

#include "core/ShowModified.h"
#include "programming/SessionClass.h"
#include "programming/line/KeywordTables.h"

using namespace std::chrono_literals;

namespace {
using EntryMode = SessionClass::EntryMode;

bool IsOneOf(TokenId id, std::initializer_list<TokenId> ids) { return std::ranges::find(ids, id) != ids.end(); }
bool IsNumber(TokenId id) { return IsOneOf(id, {TokenId::Digit, TokenId::Number}); }

// Programming buffers and modes such as patch or routing are compared with the same session field,
// so the tests built on this one look at a single current state.
bool IsOccupiedWith(const CmdLineClass& line, Handle buffer) { return line.session().state.currentBuffer == buffer; }
/// On stage or blind, but not inside a look.
bool IsLiveOrBlind(const CmdLineClass& line) {
    return IsOccupiedWith(line, liveBuffer) || IsOccupiedWith(line, blindBuffer);
}
bool IsLevelEntry(const CmdLineClass& line) {
    return IsProgrammingMode(line) && line.session().entryMode == EntryMode::Level;
}

bool BeginsWith(const CmdLineClass& line, std::initializer_list<TokenId> ids) {
    return IsOneOf(line.GetFirstTokenId(), ids);
}
bool BeginsWithSelection(const CmdLineClass& line) {
    return BeginsWith(line, {TokenId::Fixture, TokenId::Group, TokenId::RecallLook, TokenId::Selection});
}
bool HasCue(const CmdLineClass& line) { return line.HasToken(TokenId::Cue) || line.HasToken(TokenId::CueList); }

// The parser that the keyword carries decides, not its token, so a number counts as a cue or look
// number wherever one of these two parsers reads it.
bool TakesItems(const TokenLineClass& keyword) {
    const ValueParser& parser = keyword.keyword.parser;
    return std::holds_alternative<PV_CueClass>(parser) || std::holds_alternative<PV_LookClass>(parser);
}

/// The choice of the attributes that a look brings in, but for the intensity.
bool IsFilter(TokenId id) {
    // Relies on the order of the enumerators: a filter added to TokenId has to stand between
    // FilterAll and FilterTimes to be found here.
    return id >= TokenId::FilterAll && id <= TokenId::FilterTimes && id != TokenId::FilterIntensity;
}
}  // namespace

bool BeginsWithItem(const CmdLineClass& line) {
    return BeginsWith(line, {TokenId::Cue, TokenId::SelectedCue, TokenId::Look, TokenId::SelectedLook,
                             TokenId::GroupNumber, TokenId::SelectedGroup});
}
bool IsProgrammingMode(const CmdLineClass& line) {
    return IsLiveOrBlind(line) || IsOccupiedWith(line, lookEditBuffer) || IsOccupiedWith(line, blindBuffer2);
}
bool IsTimeEntryMode(const CmdLineClass& line) {
    return IsLiveOrBlind(line) && line.session().entryMode == EntryMode::Time;
}
bool CanRunEffects(const CmdLineClass& line) {
    return IsOccupiedWith(line, liveBuffer) || IsOccupiedWith(line, lookEditBuffer);
}
bool IsLiveEffectEditing(const CmdLineClass& line) {
    return IsOccupiedWith(line, liveBuffer) && IsLevelEntry(line) && line.session().IsEffectEditActive();
}
bool IsOutputPatchMode(const CmdLineClass& line) { return IsOccupiedWith(line, outputPatchMode); }
bool IsFixturePatchMode(const CmdLineClass& line) { return IsOccupiedWith(line, fixturePatchMode); }
bool IsRoutingMode(const CmdLineClass& line) { return IsOccupiedWith(line, routingMode); }
bool IsVariablesMode(const CmdLineClass& line) { return IsOccupiedWith(line, variablesMode); }
bool IsTimeEventsMode(const CmdLineClass& line) { return IsOccupiedWith(line, timeEventsMode); }
// An Undo on the line makes this false even while the show is modified. IsShowUnmodifiedOrExit()
// is the exact opposite, so one of the two holds at any time.
bool IsShowModifiedWithoutExit(const CmdLineClass& line) { return showModified && !line.HasToken(TokenId::Undo); }
bool IsShowUnmodifiedOrExit(const CmdLineClass& line) { return !IsShowModifiedWithoutExit(line); }

bool IsIdle(const CmdLineClass& line) { return line.IsEmptyOrExecuted(); }
bool IsProgrammingModeIdle(const CmdLineClass& line) { return IsProgrammingMode(line) && line.IsEmptyOrExecuted(); }
bool IsLevelEntryIdle(const CmdLineClass& line) { return IsLevelEntry(line) && line.IsEmptyOrExecuted(); }
bool IsPatchOrProgrammingModeIdle(const CmdLineClass& line) {
    return line.IsEmptyOrExecuted() && (IsOutputPatchMode(line) || IsFixturePatchMode(line) || IsProgrammingMode(line));
}

// Looks at the last token alone: once AnswerMerge or AnswerReplace follows the question this turns
// false, while IsAnswerAwaited() stays true until the line is executed.
bool IsQuestionOpen(const CmdLineClass& line) {
    return !line.isExecuted() && IsOneOf(line.GetLastTokenId(), {TokenId::Question, TokenId::ItemExists});
}
bool IsAnswerAwaited(const CmdLineClass& line) {
    constexpr TokenId answers[] = {TokenId::AnswerMerge, TokenId::AnswerReplace};
    // Has to come first, as an executed line can keep its tokens and would still begin with Exit
    // or end in an answer.
    if (line.IsEmptyOrExecuted()) return false;
    return IsQuestionOpen(line) || BeginsWith(line, {TokenId::Exit, TokenId::PowerOff}) ||
           std::ranges::find(answers, line.GetLastTokenId()) != std::end(answers);
}
bool IsLineOpen(const CmdLineClass& line) { return !line.isExecuted() && !IsQuestionOpen(line); }
bool IsLevelEntryNotView(const CmdLineClass& line) { return IsLevelEntry(line) && !BeginsWith(line, {TokenId::View}); }
bool IsNotOutputCommand(const CmdLineClass& line) { return !BeginsWith(line, {TokenId::Output}); }
bool IsAddRouteOpen(const CmdLineClass& line) {
    return IsLineOpen(line) && BeginsWith(line, {TokenId::AddRoute}) && line.GetTokenCount() > 1;
}
bool IsGotoCommandOpen(const CmdLineClass& line) { return !line.isExecuted() && BeginsWith(line, {TokenId::Goto}); }
bool IsRecordCommandOpen(const CmdLineClass& line) { return !line.isExecuted() && BeginsWith(line, {TokenId::Record}); }
// Unlike its neighbours this holds for an executed line as well; IsRecordingCommandOpen() adds
// that test itself.
bool IsSelectiveRecordCommand(const CmdLineClass& line) { return BeginsWith(line, {TokenId::SelectiveRecord}); }
bool IsUpdateCommandOpen(const CmdLineClass& line) {
    return !line.isExecuted() && BeginsWith(line, {TokenId::Update, TokenId::SelectiveUpdate});
}
bool OffersToMerge(const CmdLineClass& line) {
    return IsSelectiveRecordCommand(line) || (IsRecordCommandOpen(line) && line.HasToken(TokenId::Merge));
}
bool IsRecordingCommandOpen(const CmdLineClass& line) {
    return IsRecordCommandOpen(line) || IsUpdateCommandOpen(line) ||
           (!line.isExecuted() && IsSelectiveRecordCommand(line));
}
bool CanUndoGoOn(const CmdLineClass& line) {
    if (!line.isExecuted()) return BeginsWith(line, {TokenId::Undo});
    const KeyMemory& keys = line.session().GetProgrammer().keys;
    // After the undo has run, the pause between the last two remembered keys counts: 0.8 s lets it
    // go on, exactly 1 s still does, 1.2 s does not.
    return BeginsWith(line, {TokenId::Undone}) && keys.last.time - keys.previous.time <= 1s;
}
bool EndsInLooseCommand(const CmdLineClass& line) {
    constexpr TokenId commands[] = {TokenId::RecordItem, TokenId::Update, TokenId::Delete,
                                    TokenId::GotoCue,    TokenId::Load,   TokenId::View};
    const bool isCommand = std::ranges::find(commands, line.GetLastTokenId()) != std::end(commands);
    // A lone "Delete" has one line and is the command itself, so at least two are required.
    if (line.isExecuted() || line.lines().size() < 2 || !isCommand) return false;
    // "Cue Delete" is loose because the cue has no number; "Cue 5 Delete" is not, as NamesItem()
    // finds the 5.
    return BeginsWith(line, {TokenId::Undo, TokenId::SelectedUndo}) || (BeginsWithItem(line) && !NamesItem(line));
}
bool NamesItem(const CmdLineClass& line) {
    const auto isNumbered = [](const TokenLineClass& keyword) {
        return keyword.GetTokenCount() > 1 && TakesItems(keyword);  // a time or a label is not its number
    };
    return BeginsWithItem(line) && std::ranges::any_of(line.lines(), isNumbered);
}
bool IsBareUndo(const CmdLineClass& line) { return IsLineOpen(line) && line.GetTokenCount() == 1; }
bool EndsInLooseNumber(const CmdLineClass& line) {
    // A folded number has another id than Digit and is no longer loose.
    if (!IsProgrammingMode(line) || line.IsEmptyOrExecuted() || line.GetLastTokenId() != TokenId::Digit) return false;
    if (IsOneOf(line.command()->entries.front().tokenId, {TokenId::Fixture, TokenId::Output})) return false;
    const TokenLineClass& last = line.lines().back();
    const auto numbered =
        std::ranges::count_if(line.lines(), [](const TokenLineClass& keyword) { return keyword.GetTokenCount() > 1; });
    // "Record 2" passes: one keyword has a number, and that keyword was implied, not typed.
    // "Record Cue 2" fails because the operator named the cue, and "Record Cue 5 Time 2" because
    // two keywords have numbers.
    return numbered == 1 && (!TakesItems(last) || last.isImplied);
}
bool CanLendLevel(const CmdLineClass& line) {
    constexpr auto isNumbered = [](const TokenLineClass& keyword) {
        return keyword.GetTokenCount() > 1 &&
               IsOneOf(keyword.GetTokenId(0), {TokenId::Cue, TokenId::SelectedCue, TokenId::CueList});
    };
    // "Cue 5" passes through its numbered cue although a digit stands last; "Time 2" ends in a
    // digit without one and fails. An open line that ends in something other than a digit passes
    // even without a cue.
    return IsLineOpen(line) &&
           (line.GetLastTokenId() != TokenId::Digit || std::ranges::any_of(line.lines(), isNumbered));
}

bool IsSelectionCommandOpen(const CmdLineClass& line) {
    return IsLevelEntry(line) && !line.isExecuted() && BeginsWithSelection(line);
}
bool IsSelectionCommandAfterAt(const CmdLineClass& line) {
    return IsSelectionCommandOpen(line) && line.GetLastTokenId() == TokenId::At;
}
bool IsSelectionCommandWithoutAt(const CmdLineClass& line) {
    return IsSelectionCommandOpen(line) && !line.HasToken(TokenId::At);
}
bool IsSelectionAwaitingModifier(const CmdLineClass& line) {
    // EndEntry() chooses between Enter and FinishValue by this, so a change here also changes how
    // selections are closed there.
    return IsSelectionCommandOpen(line) && (line.lines().size() == 1 || IsFilter(line.GetLastTokenId()));
}
bool IsSelectionInTimeEntry(const CmdLineClass& line) {
    return IsTimeEntryMode(line) && BeginsWith(line, {TokenId::Group, TokenId::Fixture, TokenId::Selection});
}
bool IsTypingFixtureNumber(const CmdLineClass& line) {
    if (!IsLevelEntry(line) || line.isExecuted() || line.lines().size() != 1) return false;
    if (!BeginsWith(line, {TokenId::Fixture, TokenId::Selection})) return false;
    const std::vector<TokenClass>& tokens = line.lines().front().tokens();
    // With a Selection token in front, two tokens are passed over instead of one.
    const int first = BeginsWith(line, {TokenId::Selection}) ? 2 : 1;
    // A bare keyword passes as well, since all_of holds for an empty range. "12" passes, "1 + 2"
    // does not because of the plus.
    return std::ranges::all_of(tokens | std::views::drop(first),
                               [](const TokenClass& token) { return token.id == TokenId::Digit; });
}
bool EndsInFixtureValue(const CmdLineClass& line) {
    if (line.IsEmptyOrExecuted() || line.GetLastTokenId() != TokenId::Digit) return false;
    // The command must be one for fixtures, yet the digits must belong to a later keyword: in "5
    // At 30" the 30 counts, while a 5 alone is read by PV_FixtureClass and fails.
    return line.command()->entries.front().tokenId == TokenId::Fixture &&
           !std::holds_alternative<PV_FixtureClass>(line.lines().back().keyword.parser);
}
bool IsFixtureSelectionStart(const CmdLineClass& line) {
    if (line.isExecuted()) return false;
    // A Selection at the front passes whatever follows it, a typed Fixture list just until a
    // second keyword joins the line.
    return BeginsWith(line, {TokenId::Selection}) || (BeginsWith(line, {TokenId::Fixture}) && line.lines().size() == 1);
}
bool IsGroupOrLookRecallLine(const CmdLineClass& line) {
    // A plus at the end means that the list still expects an entry, so RetypeLooks() must not take
    // it as finished.
    return !line.isExecuted() && line.lines().size() == 1 && BeginsWith(line, {TokenId::Group, TokenId::RecallLook}) &&
           line.GetLastTokenId() != TokenId::Plus;
}

bool HasLookOrLookPage(const CmdLineClass& line) {
    return line.HasToken(TokenId::Look) || line.HasToken(TokenId::LookPage);
}
bool HasNumberedLookTarget(const CmdLineClass& line) {
    constexpr TokenId targets[] = {TokenId::Look, TokenId::SelectedLook, TokenId::GroupNumber, TokenId::SelectedGroup};
    return std::ranges::any_of(targets, [&](TokenId id) {
        // A keyword without anything behind it does not count, nor does one that the line lacks,
        // for which the pointer is null.
        const TokenLineClass* const target = line.FindLineWithToken(id);
        return target != nullptr && target->GetTokenCount() > 1;
    });
}
bool IsAfterLookKeyword(const CmdLineClass& line) { return IsLineOpen(line) && line.GetLastTokenId() == TokenId::Look; }
bool IsNotBareLookTarget(const CmdLineClass& line) {
    return HasCue(line) || !HasLookOrLookPage(line) || line.HasToken(TokenId::AtLevel);
}
bool IsCueOrNotLookTarget(const CmdLineClass& line) { return HasCue(line) || !HasLookOrLookPage(line); }
bool IsCueTargetOrShift(const CmdLineClass& line) { return HasCue(line) || line.session().isShiftHeld; }
bool IsLookTargetWithoutShift(const CmdLineClass& line) { return !IsCueTargetOrShift(line) && IsLineOpen(line); }

bool IsSingleLineEndingInNumber(const CmdLineClass& line) {
    // Digit is a number still being typed, Number one that has been folded; both count.
    return line.lines().size() == 1 && IsNumber(line.GetLastTokenId());
}
bool CanNameChannel(const CmdLineClass& line) {
    const TokenId last = line.GetLastTokenId();
    return line.HasToken(TokenId::At) && (last == TokenId::Digit || last == TokenId::FixtureChannel);
}
bool IsOutputValueOpen(const CmdLineClass& line) {
    // Either of these rules out a value, whatever else the line holds: a patch command, or patch
    // mode without an open line.
    if (line.HasToken(TokenId::PatchOutput) || (IsOutputPatchMode(line) && !IsLineOpen(line))) return false;
    const bool isList = IsSingleLineEndingInNumber(line) && !line.isExecuted();
    // Two ways lead to a value: a list of outputs as the one keyword line, or CaptureAt as long as
    // Park is not on the line.
    return isList || (line.HasToken(TokenId::CaptureAt) && !HasParkGroupToken(line));
}
bool IsOutputStepAfterValue(const CmdLineClass& line) {
    const bool isCapture = line.HasToken(TokenId::CaptureAt) && !HasParkGroupToken(line);
    // This is not the plain negation of IsOutputValueOpen(): the number of lines is compared with
    // 1 alone, so a command line without any passes here.
    return line.lines().size() != 1 && !line.HasToken(TokenId::PatchOutput) && !isCapture;
}
bool HasParkGroupToken(const CmdLineClass& line) { return line.HasToken(TokenId::Park); }
bool CanParkAfterCaptureAt(const CmdLineClass& line) {
    return line.lines().size() > 1 && line.HasToken(TokenId::CaptureAt) &&
           IsOneOf(line.GetLastTokenId(), {TokenId::CaptureAt, TokenId::Digit});
}
bool CanReleaseCapture(const CmdLineClass& line) {
    // In patch mode an idle line will do, or one with a single keyword. Elsewhere a line that
    // begins with Output has to be open, on stage or blind.
    if (IsOutputPatchMode(line)) return line.IsEmptyOrExecuted() || line.lines().size() == 1;
    return IsLiveOrBlind(line) && !line.isExecuted() && !IsNotOutputCommand(line);
}
