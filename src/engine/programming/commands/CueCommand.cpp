/*
 * Carries out a line that starts with cue numbers, from recording and playing to editing and
 * setting properties. ExecuteCue runs after every key and does nothing lasting until the line is
 * entered, though some keywords enter it by themselves. It then picks an Action from the last
 * keyword, fills a CueOrder with the list and the number ranges, checks the lock, asks for
 * confirmation where the action calls for it, and calls the handler. Handlers get all they need
 * from the CueOrder, and look their cues up in the list by number.
 */
#include <algorithm>

#include "core/EngineState.h"
#include "core/ShowModified.h"
#include "playback/undo/Undo.h"
#include "programming/commands/Commands.h"
#include "programming/commands/ItemActions.h"
#include "programming/line/EnablePredicates.h"
#include "programming/line/KeywordTables.h"

// The command that begins with the numbers of cues, and then says what becomes of them.

namespace {
/// The cues of a line in their list.
struct CueOrder {
    const ParsedLine& parsed;
    CueListClass& list;
    ItemRanges ranges;

    SessionClass& session() const { return parsed.session; }
    // Searches the list anew on each call, so the answer changes once a cue has been recorded or
    // deleted.
    std::vector<CueClass*> cues() const { return FindCues(list, ranges); }
    // Families typed on the line win over the filter of the list.
    std::uint8_t families() const { return parsed.families.value_or(list.filter); }
};

/// Plays the current cue again where the list stands still, so that an edit shows.
void AssertIfIdle(CueListClass& list) {
    // A list with active cues is left alone, so an edit doesn't disturb what is running.
    if (list.run.activeCues.empty()) list.ShowEdit(CueTime::Assert, CueTime::Assert);
}

// --- Recording ---

RecordMode UsualMode() { return static_cast<RecordMode>(showSettings->defaultCueRecordType); }

// Shared by Record and Update. It collects the numbers of the cues that exist, records into them
// as one step for Undo, then applies the line's properties to each stored cue and reports it.
void StoreCues(const CueOrder& order, RecordFrom from, RecordMode mode, const QString& message) {
    const ParsedLine& parsed = order.parsed;
    SessionState& state = order.session().state;
    std::vector<int> numbers;
    for (const CueClass* cue : order.cues()) numbers.push_back(cue->number);
    // A missing cue is made for a single number, but not for a range.
    const auto [first, last] = order.ranges.front();
    // Numbers are in thousandths: cue 5 alone is {5000, 5000} and gets made, while 1 to 5 is
    // {1000, 5000} and records nothing if no cue lies in it.
    if (numbers.empty() && order.ranges.size() == 1 && first == last) numbers = {first};
    if (numbers.empty()) return;
    // Opened after the early return, so an order that finds no cue to record adds no step.
    const UndoStep step(&state, LastEdit::Recording);
    const RecordResult result = Record(state, {.list = order.list.handle,
                                               .numbers = numbers,
                                               .from = from,
                                               .merges = true,
                                               .fillsEach = IsBlock(mode),
                                               .mode = PartOf(mode),
                                               .families = order.families(),
                                               .fixtures = parsed.GetFixtures(),
                                               .withMemories = showSettings->console.recordIncludesSubs,
                                               .keepsNext = parsed.isCueOnly});
    // What follows counts on at least one stored item, because the last one is noted as the
    // recorded cue.
    if (RefuseUnlessStored(parsed.line, result)) return;
    for (const Handle handle : result.items) {
        CueClass& cue = *cuePool->Find(handle);
        ApplyCueProperties(parsed, cue);
        PostAboutItem(order.session(), message, cue);
    }
    order.session().NoteRecorded(*cuePool->Find(result.items.back()));
    order.session().NoteRecording();
}

// Takes only the changes, whatever record mode the show has set as usual.
void Update(const CueOrder& order) { StoreCues(order, RecordFrom::Changes, RecordMode::None, "Updated Cue "); }

void Record(const CueOrder& order) {
    const QString mode = GetRecordTypeText(UsualMode(), false, order.session().state.currentBuffer);
    // Must be read before StoreCues runs, for afterwards the new cue would be found and the
    // message would say "Updated".
    const QString verb = order.cues().empty() ? "Recorded " : "Updated ";
    StoreCues(order, SourceOf(UsualMode()), UsualMode(),
              verb + mode + ", " + FormatFamilyFlags(order.families()) + ",  Cue ");
}

// --- Playing and loading ---

void Goto(const CueOrder& order) { GotoCue(order.parsed, order.list, {order.ranges.front().first}); }
void Load(const CueOrder& order) { LoadCues(order.parsed, order.list, order.ranges, order.parsed.GetFixtures()); }
void View(const CueOrder&) {}

void Preview(const CueOrder& order) {
    const std::vector<CueClass*> cues = order.cues();
    if (cues.empty()) return Refuse(order.parsed.line, notThereText);
    // In this mode only the last of the cues is shown; otherwise each is previewed and the last
    // one is brought up at the end.
    if (productMode) return PreviewOnScreen(order.session(), *cues.back());
    for (CueClass* const cue : cues) {
        PreviewItem(order.session(), *cue, order.families(), order.parsed.GetFixtures());
    }
    ShowPreview(order.session(), *cues.back(), liveBuffer);
}

// Works with the end of each range and takes the nearest cue at or before it: with cues 5 and 8, a
// range that ends at 7 means cue 5. A range with no such cue is skipped.
void RunNext(const CueOrder& order) {
    CueListClass& list = order.list;
    for (const auto& range : order.ranges) {
        const CueClass* const cue = list.GetItem(list.FindIndexAtOrBefore(range.last));
        if (cue == nullptr) continue;
        // A released list is first placed on the cue, before that cue is also set as the next one.
        if (list.run.isReleased) list.SetCurrentIndex(cue->position);
        list.SetNextItem(cue->handle);
    }
    AssertIfIdle(list);
}

// --- Editing ---

void Delete(const CueOrder& order) { DeleteCues(order.parsed, order.list, order.ranges); }
// Serves both DeletePart and CollapsePart; in the table below they differ only in how much care
// they need.
void RemoveParts(const CueOrder& order) { RemoveCueParts(order.parsed, order.list, order.ranges); }

void ClearIndependentTiming(const CueOrder& order) {
    const ValueFilter filter{order.parsed.GetFixtures()};
    for (CueClass* const cue : order.cues()) {
        // Rows of fixtures that the filter doesn't cover are copied here, and the copy then
        // replaces the table. The loop thus never changes the table it is walking through.
        RowTableClass kept = RowTableClass::RangeList(2);
        cue->timingTable.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row times) {
            if (!filter.IsForFixture(Handle(attribute).fixture())) kept.AddToRanges(attribute, times);
        });
        cue->timingTable = std::move(kept);
        // Comes after the replacement, so that the total is worked out from the times that remain.
        cue->UpdateTotalTime();
        cue->TouchChangeCounters();
        SetShowModified(true);
        const bool isSelective = order.parsed.isSelective;
        PostAboutItem(order.session(),
                      isSelective ? "Removed Selective Independent Timing: " : "Removed Independent Timing: ", *cue);
    }
}

/// Only for the last range, and only when both its ends are cues.
void BlockOrUnblock(const CueOrder& order, bool blocks) {
    const UndoStep step(&order.session().state, LastEdit::Recording);
    CueListClass& list = order.list;
    const CueClass* const first = list.FindItemByNumber(order.ranges.back().first);
    const CueClass* const last = list.FindItemByNumber(order.ranges.back().last);
    if (first == nullptr || last == nullptr) return;
    if (blocks) {
        list.MakeBlockCues(first->handle, last->handle, false);
    } else {
        list.UnblockCues(first->handle, last->handle, order.parsed.GetFixtures());
        // Played again only if the current cue lies within the unblocked stretch: for positions 3
        // to 6, a current index of 4 qualifies and 7 doesn't.
        if (list.GetCurrentIndex() >= first->position && list.GetCurrentIndex() <= last->position) AssertIfIdle(list);
    }
    NextSequenceNumber(list.changeStamp);
}

/// No step of its own for Undo: a time typed behind a recording must not take the place of that.
void SetProperties(const CueOrder& order) {
    const ParsedLine& parsed = order.parsed;
    // A locked list can still get here when the line sets a level, since that touches the
    // programmer and not the cue. Properties and blocking are then skipped, and the levels are
    // applied all the same.
    const bool isLocked = order.list.editLock;
    for (CueClass* const cue : order.cues()) {
        if (!isLocked) ApplyCueProperties(parsed, *cue);
        for (const TokenLineClass& keyword : parsed.line.lines()) {
            const std::optional<std::int32_t> level = ReadItemLevel(keyword);
            if (!level) continue;
            cue->ApplyToProgrammer(order.session().state.GetOutputBuffer(), *level, parsed.GetFixtures());
            order.session().GetProgrammer().isSelectionFinished = true;
        }
    }
    if (isLocked) return;
    if (parsed.Has(TokenId::Block) || parsed.Has(TokenId::Unblock)) BlockOrUnblock(order, parsed.Has(TokenId::Block));
}

// --- The command ---

enum Care { None, Edits, Asks };  ///< a locked list refuses edits; what may lose something asks first too

/// These keywords need no Enter.
constexpr struct Action {
    // Compared with the first token of the keyword; a keyword without a row here falls back to
    // setProperties.
    TokenId keyword;
    void (*act)(const CueOrder& order);
    Care care = None;
} actions[] = {
    {TokenId::GotoCue, Goto},
    {TokenId::Load, Load},
    {TokenId::View, View},
    {TokenId::Preview, Preview},
    {TokenId::RunNext, RunNext},
    {TokenId::RecordItem, Record, Asks},
    {TokenId::Update, Update, Asks},
    {TokenId::Delete, Delete, Asks},
    {TokenId::DeletePart, RemoveParts, Asks},
    {TokenId::CollapsePart, RemoveParts, Edits},
    {TokenId::ClearIndependentTiming, ClearIndependentTiming, Asks},
};
// Recognised by its address in NeedsNoEnter and ExecuteCue, so FindAction has to return a
// reference and not a copy.
constexpr Action setProperties{TokenId::None, SetProperties, Edits};

/// The last keyword but for a question.
const TokenLineClass& GetLastKeyword(const CmdLineClass& line) {
    // Stepping back two needs two keywords on the line; ExecuteCue has already returned when there
    // are fewer.
    return *std::prev(line.lines().end(), line.GetLastTokenId() == TokenId::Question ? 2 : 1);
}

const Action& FindAction(const TokenLineClass& keyword) {
    const Action* const found = std::ranges::find(actions, keyword.GetTokenId(0), &Action::keyword);
    return found == std::end(actions) ? setProperties : *found;
}

// Supplies the cue when no number was typed. Recording takes a number behind the last cue; Goto
// and Update mean the selected cue, and the others the item picked in blind. If that cue isn't in
// this list the current one stands in, and without a current one there is no answer.
std::optional<int> FindUsualNumber(SessionClass& session, const CueListClass& list, TokenId action) {
    if (action == TokenId::RecordItem) return FindNumberBehind(list.GetItem(list.GetItemCount() - 1));
    Handle meant = session.state.IsBlind() ? session.state.blind.pickedItem : Handle();
    if (action == TokenId::GotoCue || action == TokenId::Update) meant = session.selectedCue;
    const CueClass* const cue = list.FindCue(meant) != nullptr ? list.FindCue(meant) : list.GetCurrentItem();
    return cue == nullptr ? std::nullopt : std::optional(cue->number);
}

/// A profile that is chosen belongs to the keyword before it, for the next one takes its place on the line.
void TakeProfile(CmdLineClass& line) {
    const TokenLineClass& chosen = line.lines().back();
    // A value of 0 means that no profile has been chosen yet, so the line stays as it is.
    if (line.GetLastTokenId() != TokenId::Profile || chosen.GetTokenValue(0) == 0) return;
    // The profile is the last keyword, so two back from the end is the one it belongs to. That
    // keyword's first token keeps the profile in its second value.
    TokenLineClass& keyword = *std::prev(line.lines().end(), 2);
    TokenClass token = keyword.tokens().front();
    token.values[1] = chosen.GetTokenValue(0);
    keyword.SetToken(0, token);
    line.FinishActiveValue();
}

/// "Cue 2 At 50" gives the lights of a cue a level by hand, and leaves the cue as it is.
bool SetsLevel(const CmdLineClass& line) {
    return std::ranges::any_of(line.lines(), [](const auto& keyword) { return ReadItemLevel(keyword).has_value(); });
}

/// The keys for parts wait until one is chosen.
bool NeedsNoEnter(const TokenLineClass& keyword, Key key) {
    const bool isForPart = key == Key::CollapsePart || key == Key::DeletePart;
    // The keyword must come from the key just pressed, or a later key on the same line would set
    // it off again.
    if (keyword.keyword.keyCode != key || &FindAction(keyword) == &setProperties) return false;
    return !EndsInLooseCommand(keyword.owner()) && (!isForPart || keyword.GetTokenValue(0) != 0);
}
}  // namespace

void ExecuteCue(CmdLineClass& line, TokenLineClass*) {
    DropLaterNumbers(line);
    if (line.lines().size() < 2) return;
    const ParsedLine parsed(line);
    parsed.TellPlaylist(parsed.GetCueList());
    if (parsed.key == Key::DimmerProfile) TakeProfile(line);
    // Enter goes in as a key instead of the action being called here, so these keywords pass the
    // same checks as a line entered by hand.
    if (NeedsNoEnter(GetLastKeyword(line), parsed.key)) return line.HandleKey(Key::Enter);
    if (!parsed.IsEntered()) return;

    const Action& action = FindAction(GetLastKeyword(line));
    CueListClass* const list = parsed.GetCueList();
    if (list == nullptr) return line.MarkExecuted();
    CueOrder order{parsed, *list, parsed.cues};
    if (order.ranges.empty()) {
        const std::optional<int> number = FindUsualNumber(parsed.session, *list, action.keyword);
        if (!number) return line.MarkExecuted();
        // The number found becomes a range of one, and the line's first keyword is rewritten to
        // show which cue is meant.
        order.ranges = {{*number, *number}};
        line.lines().front().SetText(0, "Cue " + FormatThousandths(*number));
    }
    // Setting a level by hand isn't an edit of the cue, so it gets past the lock, and
    // SetProperties then leaves the cue's properties alone.
    const bool isEdit = action.care != None && !(&action == &setProperties && SetsLevel(line));
    if (isEdit && RefuseIfLocked(line, list)) return;
    const bool asksForNew = action.keyword == TokenId::Update;  // whoever updates means a cue that is there
    // Recording over an existing cue asks, recording a new one doesn't. Update asks even when the
    // cue doesn't exist.
    const bool asks = action.care == Asks && (asksForNew || !order.cues().empty());
    // Without a confirmation this returns before the action, and doesn't mark the line as
    // executed.
    if (asks && !line.Confirm(FindCueHandles(*list, order.ranges))) return;
    action.act(order);
    const bool isDone = action.keyword == TokenId::GotoCue || action.keyword == TokenId::Preview;
    if (!isDone && !IsQuestionOpen(line)) line.MarkExecuted();  // Load may ask, too
}
