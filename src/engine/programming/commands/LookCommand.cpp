/*
 * Takes a line that starts with look or group numbers, finds the keyword that says what to do, and
 * records, deletes, previews or changes those looks, or turns the panel's sub page. ExecuteLook
 * refreshes the feedback on each call and passes on to Act once Enter or the action's own key
 * completes the line. ActOnLooks then settles the numbers, tests the lock for edits and asks for
 * confirmation before it touches a look. False on the way back leaves the line unmarked, because
 * it was refused, waits for an answer or shows a preview.
 */
#include <algorithm>

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/ShowModified.h"
#include "playback/undo/Undo.h"
#include "programming/commands/Commands.h"
#include "programming/commands/ItemActions.h"
#include "programming/commands/RecordLooks.h"
#include "programming/line/EnablePredicates.h"
#include "programming/line/KeywordTables.h"
#include "programming/line/ProtocolKeywords.h"

// The command that begins with the numbers of looks or groups, and then says what becomes of them.

namespace {
void TellOfPage(const ParsedLine& parsed, const LookPageClass* page) {
    const LookPageClass* const onPanel = PtrMapClass::Find(lookPagePool, parsed.session.panelPage);
    parsed.session.GetProgrammer().feedback = {
        parsed.namesKindOfLook ? "---Group---" : "---Look---",
        page == nullptr ? QString() : "Page: " + page->name + " [ " + FormatFamilyFlags(page->filter) + " ]",
        "Sub Page: " + (onPanel == nullptr ? "---" : onPanel->name)};
}

// --- The looks on the panel's buttons ---

/// False while the keyword names no page.
bool SelectSubPage(SessionClass& session, const TokenLineClass& keyword) {
    const Handle page(static_cast<std::uint32_t>(keyword.GetTokenValue(0)));
    if (lookPagePool->Find(page) == nullptr) return false;
    session.panelPage = page;
    session.messageLog.Post("Sub Page Selected");
    return true;
}

bool TurnSubPage(SessionClass& session, bool isUp) {
    constexpr int lastLook = 1000;
    // At least 1, because the remainder below divides by it.
    const int count = std::max(session.panelButtonCount, 1);
    const int offset = session.panelPageOffset + (isUp ? count : -count);
    // The upper limit is a multiple of the button count, so the last turn lands on the start of a
    // page: with 30 buttons it is 1000 - 10 = 990, and going up from 990 gives 1020, which is cut
    // back to 990.
    session.panelPageOffset = std::clamp(offset, 0, lastLook - lastLook % count);
    session.messageLog.Post(isUp ? "Sub Page Up" : "Sub Page Down");
    return true;
}

// --- What becomes of the looks ---

/// False when nothing was recorded; the line says why.
bool StoreLooks(const ParsedLine& parsed, LookPageClass& page, const ItemRanges& ranges) {
    SessionState& state = parsed.session.state;
    const auto usual = static_cast<RecordMode>(showSettings->defaultLookRecordType);
    // Decided before Record, after which the looks exist in either case. One look that is already
    // there makes the text say Updated for the whole range.
    const QString verb = FindLooks(page, ranges).empty() ? "Recorded " : "Updated ";
    const UndoStep step(&state, LastEdit::Recording);
    const RecordResult result = Record(state, {.list = page.handle,
                                               .numbers = CollectWholeNumbers(ranges),
                                               .from = SourceOf(usual),
                                               .merges = true,
                                               .mode = PartOf(usual),
                                               .families = page.filter,
                                               .withMemories = showSettings->console.recordIncludesSubs,
                                               .label = parsed.label});
    if (RefuseUnlessStored(parsed.line, result)) return false;
    const QString what =
        GetRecordTypeText(usual, true, state.currentBuffer) + ", " + FormatFamilyFlags(page.filter) + ",  Look ";
    for (const Handle look : result.items) PostAboutItem(parsed.session, verb + what, *lookPool->Find(look));
    parsed.session.NoteRecorded(*lookPool->Find(result.items.back()));
    parsed.session.NoteRecording();
    return true;
}

void Preview(SessionClass& session, LookClass& look) {
    if (productMode) return PreviewOnScreen(session, look);
    PreviewItem(session, look, everything, nullptr);
    session.lookEditPage = look.parentHandle;
    session.editedLook = look.handle;
    ShowPreview(session, look, lookEditBuffer);
}

/// Gives it a level in the programmer, a label or an input.
void Change(const ParsedLine& parsed, const TokenLineClass& action, LookClass& look) {
    SessionState& state = parsed.session.state;
    // A level goes to the programmer and is no edit of the look, so this branch returns before the
    // change counters and the modified flag.
    if (const std::optional<std::int32_t> level = ReadItemLevel(action)) {
        look.ApplyToProgrammer(state.GetOutputBuffer(), *level, nullptr);
        if (*level == fullLevel) ReferToPalette(state, look, true);
        return;
    }
    if (const ProtocolKeyword* const protocol = FindProtocolKeyword(parsed.line)) {
        // The channel is cut to 24 bits and the protocol's input goes above them: input 2 with
        // channel 5 gives 0x02000005. Channel 0 stores a plain 0, without the protocol in the top
        // byte.
        const auto channel = static_cast<std::uint32_t>(action.GetTokenValue(1)) & 0xFFFFFF;
        look.inputAddress = channel == 0 ? 0 : static_cast<std::uint32_t>(protocol->GetInput()) << 24 | channel;
        lookPool->MarkInputsChanged();
    } else if (!parsed.label.isNull()) {
        // An empty label that is not null gets here and blanks the old one; a null label means
        // that there is none to set.
        look.label = parsed.label;
    } else {
        return;
    }
    look.TouchChangeCounters();
    SetShowModified(true);
}

/// The last keyword that says what to do, or null.
const TokenLineClass* FindAction(const CmdLineClass& line) {
    const TokenLineClass* action = nullptr;
    for (const TokenLineClass& keyword : line.lines()) {
        const TokenId id = keyword.GetTokenId(0);
        if (keyword.keyword.slot != 1 && id != TokenId::LookPage && id != TokenId::Question) action = &keyword;
    }
    return action;
}

/// False while the operator is asked, and when the line is done with already.
bool ActOnLooks(const ParsedLine& parsed, const TokenLineClass& action, LookPageClass& page) {
    constexpr int lastFreeNumber = 100;
    const TokenId id = action.GetTokenId(0);
    ItemRanges ranges = parsed.looks;
    if (id == TokenId::RecordItem && !parsed.hasNumber) {
        // Recording without a number takes a free one, searched with 100 as the limit, and writes
        // it into the line. With none free, true closes the line and nothing is recorded.
        const std::optional<int> number = FindFreeLookNumber(page, lastFreeNumber);
        if (!number) return true;
        ranges = {{*number, *number}};
        TokenLineClass& first = parsed.line.lines().front();
        first.SetText(0, first.tokens().front().text + FormatThousandths(*number));
    }
    // Levels and previews do not count as edits, so a locked page refuses neither.
    const bool isEdit = !ReadItemLevel(action) && id != TokenId::Preview;
    if (isEdit && RefuseIfLocked(parsed.line, page)) return false;
    const std::vector<LookClass*> looks = FindLooks(page, ranges);
    if (id == TokenId::RecordItem && RefuseIfTooMany(parsed.line, ranges, looks.size())) return false;
    // Recording on free numbers asks nothing, since no look is there to be overwritten. The lock
    // and the count are tested before, so a refused line raises no question.
    if (!looks.empty() && !parsed.line.Confirm()) return false;
    if (id == TokenId::RecordItem) {
        if (!StoreLooks(parsed, page, ranges)) return false;
    } else if (id == TokenId::Delete) {
        DeleteLooks(parsed, page, looks, "Deleted Look ");
    } else if (id == TokenId::Preview) {
        looks.empty() ? Refuse(parsed.line, notThereText) : Preview(parsed.session, *looks.front());
        // Preview leaves the line unmarked even when it worked, and skips the flag below.
        return false;
    } else {
        for (LookClass* const look : looks) Change(parsed, action, *look);
    }
    parsed.session.GetProgrammer().isSelectionFinished = true;
    return true;
}

bool Act(const ParsedLine& parsed, const TokenLineClass& action, LookPageClass& page) {
    // The sub page keywords work on the panel alone and must branch off before ActOnLooks, which
    // would take them for an edit of the looks.
    switch (action.GetTokenId(0)) {
        case TokenId::SelectSubPage:
            return SelectSubPage(parsed.session, action);
        case TokenId::SubPageUp:
            return TurnSubPage(parsed.session, true);
        case TokenId::SubPageDown:
            return TurnSubPage(parsed.session, false);
        default:
            return ActOnLooks(parsed, action, page);
    }
}
}  // namespace

void ExecuteLook(CmdLineClass& line, TokenLineClass* active) {
    const ParsedLine parsed(line);
    LookPageClass* const page = parsed.GetLookPage();
    TellOfPage(parsed, page);
    const TokenLineClass* const action = FindAction(line);
    if (active != nullptr || page == nullptr || action == nullptr) return;
    // Clear takes a keyword back, and must not run what remains.
    const bool isComplete = parsed.key == action->keyword.keyCode && !EndsInLooseCommand(line);
    // Enter completes a line with an action; the action's own key does so too, unless a loose
    // command stands at the end, which still waits for Enter.
    if (parsed.key != Key::Enter && !isComplete) return;
    if (Act(parsed, *action, *page)) line.MarkExecuted();
}
