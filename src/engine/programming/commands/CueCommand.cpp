#include <algorithm>

#include "core/ShowModified.h"
#include "playback/Undo.h"
#include "programming/commands/Commands.h"
#include "programming/commands/ItemActions.h"
#include "programming/line/KeywordTables.h"

// The command that begins with the numbers of cues, and then says what becomes of them.

namespace {
/// The cues of a line in their list.
struct CueOrder {
    const ParsedLine& parsed;
    CueListClass& list;
    ItemRanges ranges;

    SessionClass& session() const { return parsed.session; }
    std::vector<CueClass*> cues() const { return FindCues(list, ranges); }
    std::uint8_t families() const { return parsed.families.value_or(list.filter); }
};

/// Plays the current cue again where the list stands still, so that an edit shows.
void AssertIfIdle(CueListClass& list) {
    if (list.run.activeCues.empty()) list.ShowEdit(CueTime::Assert, CueTime::Assert);
}

// --- Recording ---

RecordMode UsualMode() { return static_cast<RecordMode>(showSettings->defaultCueRecordType); }

RecordOptions MakeOptions(const CueOrder& order, RecordMode mode) {
    return {.mode = mode,
            .families = order.families(),
            .fixtures = order.parsed.GetFixtures(),
            .withoutLooks = !showSettings->console.recordIncludesSubs,
            .keepsNext = order.parsed.isCueOnly};
}

QString DescribeRecording(const CueOrder& order, bool isNew) {
    const QString mode = GetRecordTypeText(UsualMode(), false, order.session().state.currentBuffer);
    return (isNew ? "Recorded " : "Updated ") + mode + ", " + FormatFamilyFlags(order.families()) + ",  Cue ";
}

void Reassert(const CueOrder& order, const RecordOptions& options, const CueClass& cue) {
    order.list.ReassertAfterRecord(order.session().state, options.mode, true, cue.position,
                                   {options.fixtures, options.families & allFamilies});
    order.session().NoteRecording();
}

/// False when the ranges hold no cue.
bool RecordIntoRanges(const CueOrder& order, RecordOptions options, const QString& message) {
    const CueClass* last = nullptr;
    const bool runsLast = options.runsCue;
    options.alwaysRunsCue = true;
    for (const auto& range : order.ranges) {
        const std::vector<CueClass*> cues = FindItems(order.list, range);
        for (CueClass* const cue : cues) {
            const bool isLast = &range == &order.ranges.back() && cue == cues.back();
            options.type = GetRangeRecordType(cue == cues.front(), isLast, IsBlock(UsualMode()));
            options.runsCue = runsLast && isLast;
            last = &RecordCueOfLine(order.parsed, order.list, cue->number, options);
            ApplyCueProperties(order.parsed, *cue);
            PostAboutItem(order.session(), message, *cue);
        }
    }
    if (last != nullptr) Reassert(order, options, *last);
    return last != nullptr;
}

void Update(const CueOrder& order) {
    const UndoStep step(&order.session().state, LastEdit::Recording);
    const RecordMode mode = order.parsed.isSelective ? RecordMode::Selected : RecordMode::Delta;
    if (!RecordIntoRanges(order, MakeOptions(order, mode), "Updated Cue ")) return;
    ClearAfterRecord(order.session().state, order.list, mode, false);
}

void Record(const CueOrder& order) {
    const UndoStep step(&order.session().state, LastEdit::Recording);
    CueListClass& list = order.list;
    RecordOptions options = MakeOptions(order, UsualMode());
    const auto [number, last] = order.ranges.front();
    if (order.ranges.size() > 1 || number != last) {
        options.runsCue = true;
        RecordIntoRanges(order, options, DescribeRecording(order, false));
        return;
    }
    const QString message = DescribeRecording(order, list.FindItemByNumber(number) == nullptr);
    options.type = RecordType::MergeAndRelease;
    CueClass& cue = RecordCueOfLine(order.parsed, list, number, options);
    ApplyCueProperties(order.parsed, cue);
    PostAboutItem(order.session(), message, cue);
    Reassert(order, options, cue);
    const bool goesToCue = list.gotoCueOnRecord == -1 ? showSettings->recordReassert : list.gotoCueOnRecord >= 1;
    if (!goesToCue || order.session().state.IsBlind()) return;
    if (cue.HasJustStarted()) cue.TimingEnded();
    if (&cue == list.GetCurrentItem()) {
        list.AssertCurrentCue(CueTime::Assert, CueTime::Assert);
    } else {
        cue.Run();
    }
}

// --- Playing and loading ---

void Goto(const CueOrder& order) { GotoCue(order.parsed, order.list, {order.ranges.front().first}); }
void Load(const CueOrder& order) { LoadCues(order.parsed, order.list, order.ranges, order.parsed.GetFixtures()); }
void View(const CueOrder&) {}

void Preview(const CueOrder& order) {
    const std::vector<CueClass*> cues = order.cues();
    if (cues.empty()) return order.parsed.line.MarkExecuted();
    for (CueClass* const cue : cues) {
        PreviewItem(order.session(), *cue, order.families(), order.parsed.GetFixtures());
    }
    ShowPreview(order.session(), liveBuffer);
}

void RunNext(const CueOrder& order) {
    CueListClass& list = order.list;
    for (const auto& range : order.ranges) {
        const CueClass* const cue = list.GetItem(list.FindIndexAtOrBefore(range.last));
        if (cue == nullptr) continue;
        if (list.run.isReleased) list.SetCurrentIndex(cue->position);
        list.SetNextItem(cue->handle);
    }
    AssertIfIdle(list);
}

// --- Editing ---

void Delete(const CueOrder& order) { DeleteCues(order.parsed, order.list, order.ranges); }
void RemoveParts(const CueOrder& order) { RemoveCueParts(order.parsed, order.list, order.ranges); }

void ClearIndependentTiming(const CueOrder& order) {
    const ValueFilter filter{order.parsed.GetFixtures()};
    for (CueClass* const cue : order.cues()) {
        RowTableClass kept = RowTableClass::RangeList(2);
        cue->timingTable.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row times) {
            if (!filter.IsForFixture(Handle(attribute).fixture())) kept.AddToRanges(attribute, times);
        });
        cue->timingTable = std::move(kept);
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
        list.RemoveTrackedDuplicates(true, first->handle, last->handle, order.parsed.GetFixtures());
        if (list.GetCurrentIndex() >= first->position && list.GetCurrentIndex() <= last->position) AssertIfIdle(list);
    }
    NextSequenceNumber(list.changeStamp);
}

void SetProperties(const CueOrder& order) {
    const ParsedLine& parsed = order.parsed;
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
constexpr Action setProperties{TokenId::None, SetProperties, Edits};

/// The last keyword but for a question.
const TokenLineClass& GetLastKeyword(const CmdLineClass& line) {
    return *std::prev(line.lines().end(), line.GetLastTokenId() == TokenId::Question ? 2 : 1);
}

const Action& FindAction(const TokenLineClass& keyword) {
    const Action* const found = std::ranges::find(actions, keyword.GetTokenId(0), &Action::keyword);
    return found == std::end(actions) ? setProperties : *found;
}

std::optional<int> FindUsualNumber(SessionClass& session, const CueListClass& list, TokenId action) {
    if (action == TokenId::RecordItem) {
        const CueClass* const last = list.GetItem(list.GetItemCount() - 1);
        return last == nullptr ? wholeNumber : Saturate((last->number / wholeNumber + 1.0) * wholeNumber);
    }
    Handle meant = session.state.IsBlind() ? session.state.blind.pickedItem : Handle();
    if (action == TokenId::GotoCue || action == TokenId::Update) meant = session.selectedCue;
    const CueClass* const cue = list.FindCue(meant) != nullptr ? list.FindCue(meant) : list.GetCurrentItem();
    return cue == nullptr ? std::nullopt : std::optional(cue->number);
}

/// A profile that is chosen belongs to the keyword before it, for the next one takes its place on the line.
void TakeProfile(CmdLineClass& line) {
    const TokenLineClass& chosen = line.lines().back();
    if (line.GetLastTokenId() != TokenId::Profile || chosen.GetTokenValue(0) == 0) return;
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
    if (keyword.keyword.keyCode != key || &FindAction(keyword) == &setProperties) return false;
    return !isForPart || keyword.GetTokenValue(0) != 0;
}
}  // namespace

void ExecuteCue(CmdLineClass& line, TokenLineClass*) {
    DropLaterNumbers(line);
    if (line.lines().size() < 2) return;
    const ParsedLine parsed(line);
    if (parsed.key == Key::DimmerProfile) TakeProfile(line);
    if (NeedsNoEnter(GetLastKeyword(line), parsed.key)) return line.HandleKey(Key::Enter);
    if (!parsed.IsEntered()) return;

    const Action& action = FindAction(GetLastKeyword(line));
    CueListClass* const list = parsed.GetCueList();
    if (list == nullptr) return line.MarkExecuted();
    CueOrder order{parsed, *list, parsed.cues};
    if (order.ranges.empty()) {
        const std::optional<int> number = FindUsualNumber(parsed.session, *list, action.keyword);
        if (!number) return line.MarkExecuted();
        order.ranges = {{*number, *number}};
        line.lines().front().SetText(0, "Cue " + FormatThousandths(*number));
    }
    const bool isEdit = action.care != None && !(&action == &setProperties && SetsLevel(line));
    if (isEdit && RefuseIfLocked(line, list)) return;
    if (action.care == Asks && !order.cues().empty() && !line.Confirm()) return;
    action.act(order);
    if (action.keyword != TokenId::GotoCue && action.keyword != TokenId::Preview) line.MarkExecuted();
}
