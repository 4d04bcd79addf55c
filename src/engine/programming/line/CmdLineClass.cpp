/*
 * Keeps what is typed as a list of keyword lines, each with its tokens, next to the table entry of
 * the command they belong to. FindCommand looks a key up among the words that begin commands,
 * StartCommand puts the result in place of the old line, and MatchKey adds further keywords of the
 * same command. A command that is done stays readable with isExecuted_ set until another begins.
 * Confirm is called twice for one command, first to ask and then to take the answer.
 */
#include "programming/line/CmdLineClass.h"

#include <algorithm>
#include <numeric>

#include "core/LogFileClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "programming/SessionClass.h"
#include "programming/commands/PatchNumbers.h"
#include "programming/line/EnablePredicates.h"
#include "programming/line/KeywordTables.h"
#include "records/ShowSettings.h"
#include "values/FixtureSelection.h"

namespace {
/// Not what is set behind the pin, or blind. A group has the same lights in any cue.
bool RecordsStage(const CmdLineClass& line) {
    const bool records = IsRecordingCommandOpen(line) && !IsUpdateCommandOpen(line);
    // Counts as recording the stage when a recording command other than an update is open, or the
    // line has RecordItem; a group on the line or a blind session rules both out.
    const bool isGroup = line.HasToken(TokenId::GroupNumber) || line.HasToken(TokenId::SelectedGroup);
    return (records || line.HasToken(TokenId::RecordItem)) && !isGroup && !line.session().state.IsBlind();
}
}  // namespace

// --- Reading the line ---

TokenLineClass* CmdLineClass::GetActiveLine() {
    const auto active = std::ranges::find_if(lines_, &TokenLineClass::isActive);
    return active == lines_.end() ? nullptr : &*active;
}

int CmdLineClass::GetTokenCount() const {
    return std::accumulate(lines_.begin(), lines_.end(), 0,
                           [](int count, const TokenLineClass& line) { return count + line.GetTokenCount(); });
}

TokenId CmdLineClass::GetFirstTokenId() const { return IsEmpty() ? TokenId::None : lines_.front().GetTokenId(0); }
TokenId CmdLineClass::GetLastTokenId() const { return IsEmpty() ? TokenId::None : lines_.back().GetTokenId(-1); }

const TokenLineClass* CmdLineClass::FindLineWithToken(TokenId id) const {
    const auto found = std::ranges::find_if(lines_, [id](const TokenLineClass& line) { return line.HasToken(id); });
    return found == lines_.end() ? nullptr : &*found;
}

QString CmdLineClass::GetText() const {
    QString text = session_.isLocked ? "LOCKED " : "";
    const bool isAsked = IsQuestionOpen(*this);
    for (const TokenLineClass& line : lines_) {
        // The playlist text belongs to the command, so it stands before the question where one is
        // open, and otherwise at the end.
        if (isAsked && &line == &lines_.back()) text += lines_.front().playlist;
        for (const TokenClass& token : line.tokens()) {
            text += token.text;
            if (token.id == TokenId::Selection) break;  // it shows the tokens behind it
        }
    }
    if (!isAsked && !IsEmpty()) text += lines_.front().playlist;
    if (const KeywordEntry* const command = GetCommandOfCue()) {
        text += " (" + QString(command->displayText).trimmed() + ")";
    }
    // The star isn't added to a text that already ends in one, nor behind a last token that shows
    // nothing.
    if (isExecuted_ && !IsEmpty() && !lines_.back().tokens().back().text.isEmpty() && !text.endsWith('*')) text += "*";
    return text;
}

int CmdLineClass::GetDefaultLevel() const {
    const TokenId command = command_ == nullptr ? TokenId::None : command_->entries.front().tokenId;
    const KeyMemory& keys = session_.GetProgrammer().keys;
    // On pressed twice means full, like Look and Cue; otherwise the level comes from the show's
    // settings, and is 100 while there are none.
    const bool isPressedTwice = keys.last.key == Key::On && keys.IsDoublePress();
    if (command == TokenId::Look || command == TokenId::Cue || isPressedTwice || showSettings == nullptr) return 100;
    return showSettings->remDimPercent;
}

QString CmdLineClass::FillInSelection(QString text) const {
    const qsizetype place = text.indexOf("~~");
    return place < 0 ? text : text.replace(place, 2, FormatSelectedFixtures(session_.state.GetOutputBuffer()));
}

// --- Changing it ---

void CmdLineClass::Clear() {
    session_.isEditingEffects = false;
    if (session_.flashesWhilePatching) EndFlashes();
    cueWhenAsked_ = {};
    lines_.clear();
    command_ = nullptr;
    Changed();
}

void CmdLineClass::TakeOver(CmdLineClass& other) {
    // The order of the tests matters: an empty line may have no command, and command_ is read only
    // once the line is known to have something on it.
    const bool waits = !other.IsEmptyOrExecuted() && other.command_->impliesObjectKeyword && !IsAnswerAwaited(other);
    if (!waits) return;
    command_ = other.command_;
    lines_ = std::move(other.lines_);
    // Each line refers to the command line that owns it, so it has to be told of the new one after
    // the move.
    for (TokenLineClass& line : lines_) line.MoveTo(*this);
    isExecuted_ = false;
    Changed();
}

void CmdLineClass::MarkExecuted() {
    // Set before the text is written, so that the log shows the star of a command that was carried
    // out.
    isExecuted_ = true;
    isExecuting_ = false;
    if (!IsEmpty()) engineLog.Write("CMD>>" + GetText(), LogCode::Software);
    Changed();
}

bool CmdLineClass::Confirm(std::vector<Handle> items) {
    // First call: the items, the cue on stage and who is asked are noted before the question goes
    // onto the line, for the answer is judged against them. The caller gets false and must do
    // nothing yet.
    if (!IsQuestionOpen(*this)) {
        askedItems_ = std::move(items);
        cueWhenAsked_ = RecordsStage(*this) ? std::optional(cueListPool->FindCueOnStage()) : std::nullopt;
        isAskedByMacro_ = session_.isMacroActing;
        HandleKey(Key::Question);
        return false;
    }
    // The yes is used up as it is read, so one Enter can't confirm twice.
    if (!std::exchange(isAnswered_, false)) return false;
    if (items != askedItems_) {
        Clear();
        return false;
    }
    // Removes the question, which is the last line, so that the command sees its own keywords
    // again.
    lines_.pop_back();
    return true;
}

void CmdLineClass::SetLastLineText(const QString& text) {
    if (IsEmpty()) return;
    // Characters and texts at the end are taken off one by one until another token shows up; the
    // new text then stands behind that one.
    TokenLineClass& line = lines_.back();
    while (line.GetTokenId(-1) == TokenId::Character || line.GetTokenId(-1) == TokenId::Text) line.RemoveLastToken();
    line.AppendToken({.id = TokenId::Text, .text = text, .typedText = text});
    Changed();
}

std::optional<CmdLineClass::Beginning> CmdLineClass::FindCommand(const KeyStroke& stroke) const {
    for (const AvailCmdClass& command : AvailableCommands()) {
        for (const KeywordEntry& keyword : command.entries) {
            // Slot 1 holds the words that begin a command, and these stand first in its entries. A
            // table with one of them further back would not have it found here.
            if (keyword.slot != 1) break;
            if (keyword.keyCode != stroke.key || !keyword.IsEnabled(*this)) continue;
            // A keyword that fits the key but yields no token doesn't end the search; later
            // keywords and commands still get their turn.
            if (auto token = MakeKeywordToken(session_, keyword, stroke.value)) {
                return Beginning{command, keyword, std::move(*token)};
            }
        }
    }
    return {};
}

TokenLineClass* CmdLineClass::StartCommand(const KeyStroke& stroke) {
    std::optional<Beginning> found = FindCommand(stroke);
    if (!found) return nullptr;
    // The new selection is begun before the selection is saved, so what is saved is already the
    // state that the command starts from.
    if (found->keyword.beginsNewSelection) session_.BeginNewSelection();
    session_.SaveSelection();
    // The references in the result lead to the command tables and not into the local object, so
    // the pointer outlives this call.
    command_ = &found->command;
    lines_.clear();
    AppendLine(found->keyword, std::move(found->token));
    return &lines_.back();
}

bool CmdLineClass::MatchKey(const KeyStroke& stroke) {
    if (command_ == nullptr) return false;
    for (const KeywordEntry& keyword : command_->entries) {
        // Words of slot 1 are left to StartCommand; here the command only grows.
        if (keyword.slot == 1 || keyword.keyCode != stroke.key || !keyword.IsEnabled(*this)) continue;
        FinishActiveValue();  // the keyword may name what is selected now
        std::optional<TokenClass> token = MakeKeywordToken(session_, keyword, stroke.value);
        if (!token) continue;
        // One keyword for each slot: a second one of the same slot takes the place of the first
        // and moves to the end of the line. This waits until the token is made, so a key that
        // fails leaves the earlier keyword in place.
        std::erase_if(lines_, [&](const TokenLineClass& line) { return line.keyword.slot == keyword.slot; });
        const bool isNamedList =
            (token->id == TokenId::CueList || token->id == TokenId::LookPage) && token->values[0] > 0;
        AppendLine(keyword, std::move(*token));
        // A number behind a list's name would read as part of it.
        if (isNamedList && command_->impliesObjectKeyword) lines_.back().isActive = false;
        return true;
    }
    return false;
}

void CmdLineClass::AppendLine(const KeywordEntry& keyword, TokenClass token) {
    lines_.emplace_back(*this, keyword, std::move(token));
    // A line that was carried out counts as being typed again once a keyword joins it.
    isExecuted_ = false;
    Changed();
}
