/*
 * Decides how a Record, Update or Mark line is carried out, and does the steps that cues and looks
 * share. ExecuteRecord builds a RecordOrder from the line and hands it to RecordCues or
 * RecordLooks, unless the loaded item can be updated at once. ChooseMode has to run before
 * GetRequest, GetShownMode or AppendToCommand, because it settles the mode and rewrites the
 * command text. After storing, ReloadBlind and Finish bring the session and the line up to date.
 */
#include "programming/BlindEdit.h"
#include "programming/commands/Commands.h"
#include "programming/commands/ItemActions.h"
#include "programming/commands/RecordOrder.h"
#include "programming/line/EnablePredicates.h"
#include "programming/line/KeywordTables.h"
#include "values/FixtureSelection.h"
#include "values/Programmer.h"

// Record, Update and Mark: what is the same for cues and for looks.

namespace {
/// The first that stands on the line counts.
constexpr struct {
    TokenId keyword;
    RecordMode mode;
} modeKeywords[] = {
    {TokenId::RecordLive, RecordMode::Live},         {TokenId::RecordDelta, RecordMode::Delta},
    {TokenId::RecordSelected, RecordMode::Selected}, {TokenId::RecordAll, RecordMode::BlockAll},
    {TokenId::RecordBlockAll, RecordMode::BlockAll}, {TokenId::RecordBlockCueList, RecordMode::BlockList},
};

// True merges, false replaces, and nothing leaves it to the operator or to what the line offers.
// An answer to the question goes before a typed keyword.
std::optional<bool> ReadMerging(const RecordOrder& order) {
    if (order.Has(TokenId::AnswerMerge)) return true;
    if (order.Has(TokenId::AnswerReplace)) return false;
    // Record once more is an Enter, and asks as that does.
    const TokenLineClass* const merge = order.Find(TokenId::Merge);
    if (merge != nullptr && merge->keyword.keyCode != Key::Record) return true;
    if (order.Has(TokenId::Replace)) return false;
    return order.isUpdate ? std::optional(true) : std::nullopt;
}

// The order of the checks matters: an update of a look takes the look setting, not a delta. An
// update of cues turns a usual Live into LiveDelta and every other mode into Delta.
RecordMode GetUsualMode(const RecordOrder& order) {
    const auto forCues = static_cast<RecordMode>(showSettings->defaultCueRecordType);
    if (order.isSelective) return RecordMode::Selected;
    if (order.isForLooks) return static_cast<RecordMode>(showSettings->defaultLookRecordType);
    if (order.isUpdate) return forCues == RecordMode::Live ? RecordMode::LiveDelta : RecordMode::Delta;
    return forCues;
}

/// Update alone needs no Enter for the cue or look that was loaded. One that was recorded since, or is only being
/// looked at blind, is named first.
bool UpdatesPickedItem(const RecordOrder& order) {
    const bool isLookedAt = order.session.state.IsBlind() && order.session.blind.isItemLoaded;
    return order.isUpdate && order.line.lines().size() == 1 && !isLookedAt && order.line.HasEditedItem();
}

/// The command's own key once more does for Enter.
bool IsRepeated(const RecordOrder& order) {
    // A single line is the command itself, so the key counts as Enter only from the second line
    // on.
    return order.line.lines().size() > 1 && order.key == (order.isUpdate ? Key::Update : Key::Record);
}
}  // namespace

// ReadMerging gets this object while it is still being initialised and reads isUpdate, so isUpdate
// must be declared before merges in the class.
RecordOrder::RecordOrder(CmdLineClass& line)
    : ParsedLine(line),
      isUpdate(command == TokenId::Update || command == TokenId::SelectiveUpdate),
      isMark(command == TokenId::Mark || command == TokenId::SelectionMark),
      isBlind(session.state.IsBlind() && !session.state.IsPinned()),
      withoutLooks(isUpdate || !showSettings->console.recordIncludesSubs),
      merges(ReadMerging(*this)),
      picked(isUpdate ? session.FindItemToUpdate() : session.state.GetProgrammer().pickedItem) {
    // A typed look beats a typed cue; with neither, what is being edited or updated decides.
    const bool isInLook = session.IsEditingLook() || (isUpdate && picked.kind() == HandleKind::Look);
    isForLooks = !isMark && (namesLooks || (isInLook && !namesCues));
}

QString RecordOrder::GetModeText() const { return GetRecordTypeText(mode, isForLooks, session.state.currentBuffer); }

// Brackets stand around a mode that wasn't typed, as in "[X+Sub ] " against "X +Sub ". A typed
// choice of looks gets no marker, as its own keyword already shows it.
QString RecordOrder::GetShownMode() const {
    if (isSelective) return "[" + GetModeText() + "]";
    const QString looksMarker = areLooksTyped ? "" : withoutLooks ? "-Sub " : "+Sub ";
    return isModeTyped ? GetModeText() + " " + looksMarker : "[" + GetModeText() + looksMarker + "] ";
}

// Names only a departure from the setting: QONLY where tracking is usual, TRACKING where it isn't.
QString RecordOrder::GetTrackingWord() const {
    if (isMark || isCueOnly != showSettings->cueLoadTracking) return {};
    return isCueOnly ? " QONLY" : " TRACKING";
}

// Leaves numbers and families to the caller. An update takes its values from the changes, whatever
// the mode says.
RecordRequest RecordOrder::GetRequest(const RunItemListClass& list) const {
    return {.list = list.handle,
            .from = isUpdate ? RecordFrom::Changes : SourceOf(mode),
            .mode = PartOf(mode),
            .fixtures = GetFixtures(),
            .withMemories = !withoutLooks,
            .keepsNext = isCueOnly,
            .label = label};
}

void RecordOrder::ChooseMode(std::uint8_t familiesOfList, const char* items) {
    // Table order decides, not typing order: with Live and Delta both on the line, Live wins.
    const auto* const typed = std::ranges::find_if(modeKeywords, [this](const auto& row) { return Has(row.keyword); });
    const bool isFiltered = families && !HasAllFamilies(*families);
    isModeTyped = typed != std::end(modeKeywords) || isFiltered;
    mode = typed != std::end(modeKeywords) ? typed->mode : GetUsualMode(*this);
    // Overrides even a typed mode, so this comes after the choice above. For looks, Live turns
    // into State only if it hasn't become Delta here.
    if (isBlind || isFiltered || !HasAllFamilies(familiesOfList)) mode = RecordMode::Delta;
    if (isForLooks && mode == RecordMode::Live) mode = RecordMode::State;

    if (isBlind || isSelective || mode == RecordMode::Selected) {
        withoutLooks = true;
    } else if (Has(TokenId::MinusSubs) || Has(TokenId::UseSubs)) {
        withoutLooks = Has(TokenId::MinusSubs);
        areLooksTyped = true;
    }

    const QString verb = QString(isSelective && !isMark ? "Selective " : "") + GetVerb();
    CommandFeedback& feedback = session.GetProgrammer().feedback;
    // Replaces the whole feedback, so callers set the target and add to the summary afterwards.
    feedback = {"---" + verb + " " + items + "---", "Mark Selected Fixtures", {}};
    if (isMark) return;
    const QString selection = isSelective ? FormatSelectedFixtures(session.state.GetOutputBuffer()) + " " : "";
    line.lines().front().SetText(0, selection + verb + " " + GetShownMode());
    const QString tracking = GetTrackingWord();
    feedback.summary = GetShownMode() + (tracking.isEmpty() ? "" : tracking + " ") + "[" +
                       FormatFamilyFlags(families.value_or(everything)) + "]";
}

void RecordOrder::AppendToCommand(const QString& text) const {
    TokenLineClass& first = line.lines().front();
    first.SetText(0, first.tokens().front().text + text);
}

void RecordOrder::TellOfMerging() const {
    session.GetProgrammer().feedback.summary += merges.value_or(OffersToMerge(line)) ? " Merge" : " Replace";
}

void RecordOrder::ReloadBlind(RunItemWithAttributesClass& recorded, std::uint8_t recordedFamilies, bool isPart) const {
    SessionState& state = session.state;
    // A part leaves the rest of the edit in the programmer, so nothing is cleared or reloaded for
    // it.
    if (isBlind && !isPart) {
        if (!isSelective) {
            DeselectAllFixtures(state.GetOutputBuffer());
            EmptyProgrammer(state);
        }
        LoadToLookAt(session, recorded, recordedFamilies, GetFixtures());
    }
    const bool isOther = state.blindItem && state.blindItem != recorded.handle;
    if (isOther && state.isBlindEdited) return;  // only a selection was recorded there
    // An update without a number means it from now on.
    session.PickItem(recorded.handle);
    session.blind.isItemLoaded = true;
    if (isOther) GoesOnBlind(session, recorded);
}

void RecordOrder::Finish(bool keepsSelection) const {
    if (showSettings->recordReleaseFixtures && !keepsSelection) DeselectAllFixtures(session.state.GetOutputBuffer());
    session.NoteRecording();
    line.MarkExecuted();
}

void ExecuteRecord(CmdLineClass& line, TokenLineClass*) {
    // Where to go after recording is looked up first, and the move is made at the end only if no
    // blind edit is left.
    const Handle next = FindNextBehindEdit(line);
    if (next && !line.Confirm()) return;
    RecordOrder order(line);
    if (UpdatesPickedItem(order)) {
        const RunItemClass& item = *FindRunItem(order.picked);
        const char* const kind = item.handle.kind() == HandleKind::Cue ? "Cue " : "Look ";
        line.lines().front().SetText(0, "Update (" + (kind + FormatThousandths(item.number)) + ")");
        line.UpdateEditedItem();
        line.MarkExecuted();
    } else if (IsRepeated(order)) {
        line.HandleKey(Key::Enter);
    } else if (order.isForLooks) {
        RecordLooks(order);
    } else {
        RecordCues(order);
    }
    SessionClass& session = line.session();
    if (!next || session.state.isBlindEdited) return;  // or it was refused, and the line says why
    if (next == liveBuffer) return ReturnToStage(session);
    if (RunItemWithAttributesClass* const item = FindRunItem(next)) GoesOnBlind(session, *item);
}
