/*
 * Runs four commands that start with a verb and then name cues or looks. Each entry point parses
 * the line into a ParsedLine, returns while the line is not entered, and then chooses between
 * looks and cues. Goto and Delete tell the playlist before that test, so the operator sees which
 * list is meant while still typing. Where no number is typed, these two fall back on the selected,
 * current or edited item and write its name into the line's text. The Delete helpers return false
 * to keep the line from being marked executed.
 */
#include <algorithm>

#include "core/Level.h"
#include "programming/commands/Commands.h"
#include "programming/commands/ItemActions.h"
#include "programming/line/EnablePredicates.h"

// The commands that say what to do, and then name a cue or look: View, Goto, Load and Delete.

namespace {
/// The cue that the operator selected, or null.
const CueClass* FindSelectedCue(const SessionClass& session) {
    const CueListClass* const list = GetCueListOfCue(session.selectedCue);
    return list == nullptr ? nullptr : list->FindCue(session.selectedCue);
}

/// Without a number it is the selected cue that counts, whichever playlist that is in.
const CueListClass* FindMeantList(const ParsedLine& parsed) {
    // A named playlist counts as typed too, so naming one without a number does not switch to the
    // list of a cue selected elsewhere.
    const bool isTyped = parsed.hasNumber || parsed.namedList != nullptr;
    const CueClass* const selected = isTyped ? nullptr : FindSelectedCue(parsed.session);
    return selected != nullptr ? selected->GetCueList() : parsed.GetCueList();
}

// --- Goto ---

/// The time behind "In Time", or the one that the item has itself.
int ReadGotoTime(const ParsedLine& parsed, int usual, int own) {
    // The recorded-time keyword wins even when a time is typed as well. An At without a number
    // falls through to the usual time, and a negative number becomes 0.
    if (parsed.Has(TokenId::InRecordedTime)) return own;
    const TokenLineClass* const keyword = parsed.Find(TokenId::At);
    const std::optional<std::int32_t> typed = keyword == nullptr ? std::nullopt : ReadNumber(*keyword);
    return typed ? std::max(*typed, 0) : usual;
}

void GotoLooks(const ParsedLine& parsed) {
    const TokenLineClass* const keyword = parsed.Find(TokenId::AtLevel);
    const int level = (keyword == nullptr ? std::nullopt : ReadNumber(*keyword)).value_or(fullLevel);
    const int time = ReadGotoTime(parsed, LookClass::ownTime, LookClass::ownTime);
    if (const LookPageClass* const page = parsed.GetLookPage()) {
        for (LookClass* const look : FindLooks(*page, parsed.looks)) look->FadeLevel(level, time);
    }
    parsed.line.MarkExecuted();
}

/// Without a number it is the current cue after Goto twice, and else the selected one; the line says which.
const CueClass* NameUsualCue(const ParsedLine& parsed) {
    CmdLineClass& line = parsed.line;
    // A second Goto at the end of a longer line switches from the selected cue to the current one
    // of the playlist. Either may be missing; then nothing is named and the line keeps its text.
    const bool isTwice = line.lines().size() > 1 && line.GetLastTokenId() == TokenId::Goto;
    const CueListClass* const list = parsed.GetCueList();
    const CueClass* const cue = !isTwice          ? FindSelectedCue(parsed.session)
                                : list == nullptr ? nullptr
                                                  : list->GetCurrentItem();
    if (cue == nullptr) return nullptr;
    const QString number = FormatThousandths(cue->number);
    TokenLineClass& first = line.lines().front();
    if (isTwice) {
        first.SetText(0, "Assert Cue " + number);
    } else if (TokenLineClass* const keyword = parsed.Find(TokenId::Cue)) {
        keyword->SetText(0, " Selected Cue:" + keyword->tokens().front().text + number);
    } else {
        first.SetText(0, first.tokens().front().text + " Selected Cue: Cue " + number);
    }
    return cue;
}

void GotoCues(const ParsedLine& parsed) {
    const CueClass* const usual = parsed.cues.empty() ? NameUsualCue(parsed) : nullptr;
    // The selected cue brings its own list, which may be another than the parsed one, where its
    // number could mean a different cue.
    CueListClass* const list = usual != nullptr ? usual->GetCueList() : parsed.GetCueList();
    if (list == nullptr || (usual == nullptr && parsed.cues.empty())) return parsed.line.MarkExecuted();
    parsed.TellPlaylist(list);
    const int time = ReadGotoTime(parsed, CueTime::Go, CueTime::Own);
    // Of several typed cues the first counts: the ranges {3000, 5000} and {8000, 8000} lead to
    // 3000. The release takes the same time as the fade unless the move-fade keyword replaces it
    // with KeepOthers.
    GotoCue(parsed, *list,
            {.number = usual != nullptr ? usual->number : parsed.cues.front().first,
             .time = time,
             .releaseTime = parsed.Has(TokenId::MoveFade) ? int{CueTime::KeepOthers} : time,
             .follows = parsed.Has(TokenId::AndFollow)});
}

// --- Load ---

void LoadLooks(const ParsedLine& parsed, const LookPageClass& page, const RowTableClass* fixtures) {
    SessionClass& session = parsed.session;
    const std::vector<LookClass*> looks = FindLooks(page, parsed.looks);
    // The test for an empty list must come first, as back() on an empty vector is undefined. The
    // last look alone decides whether to stop before any look is applied.
    if (session.state.IsBlind() && !looks.empty() && GoesOnBlind(session, *looks.back())) return;
    // Noted once before the loop, because loading works on the same output buffer. With three
    // looks, all three passes store this one snapshot, so what was held before the first stays
    // known after the last.
    HeldBefore held;
    held.Note(session.state.GetOutputBuffer());
    for (LookClass* const look : looks) {
        look->LoadIntoProgrammer(session.state.GetOutputBuffer(),
                                 {.families = parsed.families.value_or(page.filter), .fixtures = fixtures});
        LoadEffectsBehindPin(session.state, *look, parsed.families.value_or(page.filter));
        session.PickItem(look->handle, !parsed.families && fixtures == nullptr);
        session.GetProgrammer().heldBefore = held;
        session.GetProgrammer().isItemLoaded = false;
    }
}

// --- Delete ---

constexpr char noneChosenText[] = " >> NOTHING TO DELETE <<";

/// The line says which item it means when none is typed.
ItemRanges NameUsualItem(const ParsedLine& parsed, const RunItemClass& item, TokenId keyword, const QString& kind) {
    // The name goes into the keyword if that is there already, and otherwise replaces the first
    // keyword's text. The result is a range of one: an item with number 2500 gives {2500, 2500}.
    const QString name = kind + FormatThousandths(item.number);
    if (TokenLineClass* const typed = parsed.Find(keyword)) {
        typed->SetText(0, " " + name);
    } else {
        const QString verb = parsed.isSelective ? parsed.line.FillInSelection("~~ Remove From ") : "Delete ";
        parsed.line.lines().front().SetText(0, verb + name);
    }
    return {{item.number, item.number}};
}

/// False while the operator is asked, and when the line is done with already.
bool DeleteLooksOfLine(const ParsedLine& parsed) {
    SessionClass& session = parsed.session;
    LookPageClass* const page = parsed.GetLookPage();
    if (page == nullptr) return true;
    if (page->systemPage) {
        parsed.line.lines().front().SetText(0, "Unable to Delete ");
        return true;
    }
    ItemRanges ranges = parsed.looks;
    if (!parsed.hasNumber) {
        const LookClass* const edited = session.IsEditingLook() ? lookPool->Find(session.editedLook) : nullptr;
        if (edited == nullptr || edited->GetPage() != page) {
            Refuse(parsed.line, noneChosenText);
            return false;
        }
        ranges = NameUsualItem(parsed, *edited, TokenId::Look, "Look ");
    }
    // The name is in the line by now, so the question is about a visible item. No look has been
    // deleted yet when this returns false.
    if (!parsed.line.Confirm()) return false;
    DeleteLooks(parsed, *page, FindLooks(*page, ranges), "Deleted Look ");
    return true;
}

/// False while the operator is asked, and when the line is done with already.
bool DeleteCuesOfLine(const ParsedLine& parsed) {
    CueListClass* list = parsed.GetCueList();
    ItemRanges ranges = parsed.cues;
    if (!parsed.hasNumber) {
        const CueClass* const selected = FindSelectedCue(parsed.session);
        // A selected cue outside the named playlist is refused. Without a named playlist the cue's
        // own list takes over, so that number and list belong together.
        if (selected == nullptr || (parsed.namedList != nullptr && selected->GetCueList() != list)) {
            Refuse(parsed.line, noneChosenText);
            return false;
        }
        list = selected->GetCueList();
        ranges = NameUsualItem(parsed, *selected, TokenId::Cue, "Cue ");
    }
    if (RefuseIfLocked(parsed.line, list)) return false;
    // Collapsing a part skips the question, while deleting a part or a whole cue goes through it.
    // The lock was tested before, so a locked list raises no question.
    if (!parsed.Has(TokenId::CollapsePart) && !parsed.line.Confirm(FindCueHandles(*list, ranges))) return false;
    const bool isForParts = parsed.Has(TokenId::CollapsePart) || parsed.Has(TokenId::DeletePart);
    isForParts ? RemoveCueParts(parsed, *list, ranges) : DeleteCues(parsed, *list, ranges);
    return true;
}
}  // namespace

// Shows an item by queueing keys: View pressed, then the item's handle as a key of its own. For a
// cue, View is released again and the cue becomes the selected one. The line is marked executed
// even when no item was found.
void ExecuteView(CmdLineClass& line, TokenLineClass*) {
    const ParsedLine parsed(line);
    if (!parsed.IsEntered()) return;
    SessionClass& session = parsed.session;
    const bool namesOne = line.lines().size() == 2 && line.lines().front().GetTokenCount() == 1;
    const RunItemClass* item = nullptr;
    if (namesOne && !parsed.cues.empty() && parsed.GetCueList() != nullptr) {
        item = parsed.GetCueList()->FindItemByNumber(parsed.cues.front().first);
    } else if (namesOne && !parsed.looks.empty() && session.GetLookPage() != nullptr) {
        item = session.GetLookPage()->FindItemByNumber(parsed.looks.front().first);
    }
    if (item != nullptr) {
        session.QueueKey(Key::View, KeyEvent::Press);
        session.QueueKey(item->handle.value());
        if (!parsed.cues.empty()) {
            session.QueueKey(Key::View, KeyEvent::Release);
            session.selectedCue = item->handle;
        }
    }
    line.MarkExecuted();
}

void ExecuteGoto(CmdLineClass& line, TokenLineClass*) {
    const ParsedLine parsed(line);
    if (line.lines().size() > 1 && parsed.key == Key::Goto) return line.HandleKey(Key::Enter);
    const bool isForLooks = parsed.namesLooks && parsed.cues.empty();
    if (!isForLooks) parsed.TellPlaylist(FindMeantList(parsed));
    if (!parsed.IsEntered()) return;
    isForLooks ? GotoLooks(parsed) : GotoCues(parsed);
}

void ExecuteLoad(CmdLineClass& line, TokenLineClass*) {
    const ParsedLine parsed(line);
    if (!parsed.IsEntered()) return;
    const RowTableClass* fixtures = parsed.GetFixtures();
    if (fixtures != nullptr && fixtures->IsEmpty()) fixtures = nullptr;
    if (parsed.namesLooks) {
        if (const LookPageClass* const page = parsed.GetLookPage()) LoadLooks(parsed, *page, fixtures);
    } else if (const CueListClass* const list = parsed.GetCueList()) {
        LoadCues(parsed, *list, parsed.cues, fixtures);
    }
    // The loaders' results are not seen here, so the line itself is asked whether a question is
    // open; marking it executed then would close it before the answer.
    if (!IsQuestionOpen(line)) line.MarkExecuted();
}

void ExecuteDelete(CmdLineClass& line, TokenLineClass*) {
    // This works on the line itself, so it must run before ParsedLine reads it.
    DropLaterNumbers(line);
    const ParsedLine parsed(line);
    // While a look is being edited, Delete without a kind means looks; naming cues or typing a cue
    // number overrides that.
    const bool isForLooks =
        parsed.cues.empty() && (parsed.namesLooks || (parsed.session.IsEditingLook() && !parsed.namesCues));
    if (!isForLooks) parsed.TellPlaylist(FindMeantList(parsed));
    if (!parsed.IsEntered()) return;
    if (isForLooks ? DeleteLooksOfLine(parsed) : DeleteCuesOfLine(parsed)) line.MarkExecuted();
}
