#include <algorithm>

#include "core/OfShow.h"
#include "core/ShowModified.h"
#include "effects/EffectOperations.h"
#include "playback/recording/TakenValues.h"
#include "playback/undo/Undo.h"
#include "programming/commands/ItemActions.h"
#include "programming/commands/RecordOrder.h"
#include "programming/line/EnablePredicates.h"
#include "values/Programmer.h"

// Record, Update and Mark for cues.

namespace {
/// Where an update may put a changed value.
std::uint32_t ReadUpdateRoles(const RecordOrder& order) {
    constexpr std::uint32_t palettes = UpdateRole::NamedByTheCue | UpdateRole::NamedByPlayingCue;
    constexpr std::uint32_t cues = UpdateRole::TheCue | UpdateRole::PlayingCue;
    if (order.Has(TokenId::PalettesOnly)) return palettes;
    if (order.Has(TokenId::TrackbackThenCue)) return cues;
    if (order.Has(TokenId::PalettesThenCue)) return palettes | UpdateRole::TheCue;
    if (order.Has(TokenId::PalettesTrackbackCue) || order.Has(TokenId::TrackbackPalettesCue)) return palettes | cues;
    return UpdateRole::TheCue;
}

/// The cue that a line showed when it was last typed on. A playlist may run on before Enter is pressed.
struct OfferedCue {
    const CmdLineClass* line = nullptr;
    int number = 0;
    Handle cue;  ///< empty for a new one
};
OfShow<OfferedCue> offered;

/// The cue that an update without a number is for, where one was loaded or offered.
const CueClass* FindPickedCue(const RecordOrder& order) {
    if (!order.isUpdate || order.hasNumber) return nullptr;
    const bool isNamed = offered.line == &order.line && (!order.isBlind || !order.picked);
    const Handle meant = isNamed ? offered.cue : order.picked;
    const CueClass* const cue = PtrMapClass::Find(cuePool, meant);
    const CueListClass* const list = cue == nullptr ? nullptr : cue->GetCueList();
    return list == nullptr ? nullptr : list->FindCue(cue->handle);
}

/// An update without a number means what was loaded, else what the operator has run last.
CueListClass* FindUsualList(const RecordOrder& order) {
    if (const CueClass* const picked = FindPickedCue(order)) return picked->GetCueList();
    const bool namesPlace = !order.isUpdate || order.hasNumber || order.namedList != nullptr;
    CueListClass* const lastRun = namesPlace ? nullptr : cueListPool->FindLastRun();
    return lastRun != nullptr ? lastRun : order.GetCueList();
}

std::optional<int> FindUsualNumber(const RecordOrder& order, const CueListClass& list) {
    if (order.hasNumber) return {};
    if (const CueClass* const picked = FindPickedCue(order)) return picked->number;
    if (order.isMark) return {};
    if (!order.isUpdate && offered.line == &order.line) return offered.number;
    const CueClass* const current = list.GetCurrentItem();
    if (!order.isUpdate) return FindNumberBehind(current != nullptr ? current : list.GetItem(list.GetItemCount() - 1));
    if (list.GetItemCount() == 0) return wholeNumber;
    // The cue that has taken the place of a deleted one isn't on stage.
    if (!list.run.isReleased && list.run.isCueGone) return {};
    return current == nullptr ? std::nullopt : std::optional(current->number);
}

/// The line shows which cue it means when none is typed.
void ChooseNumber(RecordOrder& order, const CueListClass& list) {
    const std::optional<int> number = FindUsualNumber(order, list);
    TokenLineClass* const keyword = order.Find(TokenId::Cue);
    const QString otherList = &list == order.GetCueList() ? QString() : ", " + list.name;
    const QString text = number ? "(Cue " + FormatThousandths(*number) + otherList + ")" : "Cue ";
    if (keyword != nullptr) keyword->SetText(0, text);
    if (!number) return;
    if (keyword == nullptr) order.AppendToCommand(text);
    order.cues = {{*number, *number}};
}

/// The cues that the ranges hold, their ends, and if wanted every whole number between; ascending.
std::vector<int> CollectNumbers(const CueListClass& list, const ItemRanges& ranges, bool fillsGaps) {
    std::vector<int> numbers;
    for (const auto& range : ranges) {
        for (const CueClass* const cue : FindItems(list, range)) numbers.push_back(cue->number);
        for (int whole = range.first / wholeNumber + 1; fillsGaps && whole <= range.last / wholeNumber; ++whole) {
            numbers.push_back(whole * wholeNumber);
        }
        numbers.insert(numbers.end(), {range.first, range.last});
    }
    std::ranges::sort(numbers);
    numbers.erase(std::ranges::unique(numbers).begin(), numbers.end());
    return numbers;
}

/// "Update" has just stored the changes, and the cue behind it says where they belong.
bool MovesUpdate(const RecordOrder& order) {
    const std::optional<LastRecording>& update = order.line.lines().front().before.update;
    return update && *update == order.line.GetLastRecording();
}

void TakeBackUpdate(SessionState& state) {
    const UndoResult result = TakeBackToMove(state);
    state.isBlindEdited |= state.blindItem && result == UndoResult::Done;
}

/// One recording into the cues of a line.
class CueRecording {
  public:
    CueRecording(const RecordOrder& order, CueListClass& list)
        : order_(order),
          state_(order.session.state),
          list_(list),
          numbers_(CollectNumbers(list, order.cues, !order.isUpdate)),
          hasCues_(!FindCues(list, order.cues).empty()),
          families_(order.families.value_or(list.filter)) {}

    /// False while the operator is asked.
    bool Confirm() const;
    /// False when nothing was recorded; the line says why.
    bool Record() const;
    void Mark() const;

  private:
    bool IsSingle() const { return numbers_.size() == 1; }
    RecordResult Store() const;
    void GoOnEditing(CueClass& cue) const;

    const RecordOrder& order_;
    SessionState& state_;
    CueListClass& list_;
    const std::vector<int> numbers_;
    const bool hasCues_;
    const std::uint8_t families_;
};

bool CueRecording::Confirm() const {
    const bool asks = order_.isUpdate ? !hasCues_ && IsSingle() : hasCues_ && !order_.merges;
    return order_.isMark || !asks || order_.line.Confirm(FindCueHandles(list_, order_.cues));
}

RecordResult CueRecording::Store() const {
    RecordRequest request = order_.GetRequest(list_);
    request.families = families_;
    const std::uint32_t roles = ReadUpdateRoles(order_);
    if (order_.isUpdate && hasCues_ && IsSingle() && roles != UpdateRole::TheCue) {
        const Handle cue = list_.FindItemByNumber(numbers_.front())->handle;
        if (!order_.isBlind) request.item = cue;  // an edited cue is loaded anew, without what no palette took
        std::vector<UpdateSource> chosen = FindUpdateSources(state_, cue);
        std::erase_if(chosen, [=](UpdateSource& source) { return (source.roles &= roles) == 0; });
        return WriteBack(state_, chosen, request);
    }
    for (const int number : numbers_) {
        // A range is updated, never filled.
        const bool isThere = !order_.isUpdate || IsSingle() || list_.FindItemByNumber(number) != nullptr;
        if (isThere) request.numbers.push_back(number);
    }
    if (request.numbers.empty()) return {RecordResult::Outcome::NoPlace};
    const bool usuallyMerges = IsSingle() ? OffersToMerge(order_.line) || families_ != everything : true;
    // An update is of changes alone, also where it makes a new cue, which may then look unlike the stage.
    request.merges = (hasCues_ || order_.isUpdate) && order_.merges.value_or(usuallyMerges);
    request.fillsEach = order_.merges == false || order_.isUpdate || IsBlock(order_.mode);
    // Whoever edits the cue blind has its effects before him, too.
    const bool isWhole = order_.isUpdate && order_.isBlind && !order_.isSelective && families_ == everything;
    const CueClass* const edited = isWhole && IsSingle() ? list_.FindCue(state_.blindItem) : nullptr;
    request.isLoaded = edited != nullptr && edited->number == numbers_.front();
    return ::Record(state_, request);
}

bool CueRecording::Record() const {
    const UndoStep step(&state_, LastEdit::Recording);
    if (RefuseUnlessStored(order_.line, Store())) return false;
    const QString prefix =
        QString("%1 %2, %3 %4,  Cue ")
            .arg(order_.GetVerb(), order_.GetShownMode(), FormatFamilyFlags(families_), order_.GetTrackingWord());
    CueClass* last = nullptr;
    for (const int number : numbers_) {
        CueClass* const cue = list_.FindItemByNumber(number);
        if (cue == nullptr) continue;
        ApplyCueProperties(order_, *cue);
        PostAboutItem(order_.session, prefix, *cue);
        last = cue;
    }
    if (last != nullptr) state_.IsBlind() ? GoOnEditing(*last) : order_.session.NoteRecorded(*last);
    order_.session.GetProgrammer().feedback.summary = "Cue " + FormatThousandths(numbers_.back());
    return true;
}

void CueRecording::Mark() const {
    const UndoStep step(&state_, LastEdit::Recording);
    for (const int number : numbers_) {
        CueClass* cue = list_.FindItemByNumber(number);
        if (cue == nullptr) {
            cue = &list_.InsertCue(number);
            if (!order_.label.isNull()) cue->label = order_.label;
        }
        cue->AddMarkValues(families_, order_.GetFixtures());
        cue->TouchChangeCounters();
    }
    ClearProgrammerStep(state_);
    order_.session.GetProgrammer().feedback.summary = "Cue " + FormatThousandths(numbers_.back());
    SetShowModified(true);
}

/// Once a part of an edit is stored, leaving it asks only while something else is left.
void CueRecording::GoOnEditing(CueClass& cue) const {
    const bool isPart = order_.IsPartOfEdit(cue);
    order_.ReloadBlind(cue, families_, isPart);
    if (!isPart) return;
    const TakenValues left = TakeChanges({.buffer = state_.GetOutputBuffer(), .filter = {nullptr, everything}});
    state_.isBlindEdited = !left.empty() || !AreHeldBackEffectsOf(cue);
}
}  // namespace

void RecordCues(RecordOrder& order) {
    if (!order.IsEntered()) offered = OfferedCue();
    CueListClass* const list = FindUsualList(order);
    order.ChooseMode(list == nullptr ? std::uint8_t{everything} : list->filter, "Cue");
    CommandFeedback& feedback = order.session.GetProgrammer().feedback;
    feedback.target = list == nullptr ? "ERROR" : list->name + " [ " + FormatFamilyFlags(list->filter) + " ] ";
    order.TellPlaylist(list == order.GetCueList() ? list : nullptr);  // another one stands beside the cue
    // Not before Enter: another list may still be named, and the rest of the line would begin a command of its own.
    if (order.IsEntered() && RefuseIfLocked(order.line, list)) return;
    if (list == nullptr) return;

    const bool isFiltered = !order.isModeTyped && order.families.value_or(list->filter) != everything;
    if (isFiltered && !order.isUpdate && !order.isMark) {
        order.line.lines().front().SetText(0, order.isSelective ? " Selective Record [Delta] " : " Record [Delta] ");
    } else if (order.IsEntered() && order.isBlind && order.command == TokenId::Record) {
        order.line.lines().front().SetText(0, " Record [" + order.GetModeText() + "] ");
    }
    ChooseNumber(order, *list);
    if (!order.IsEntered()) {
        if (order.cues.empty()) return;
        const int number = order.cues.front().first;
        const CueClass* const cue = list->FindItemByNumber(number);
        offered = {&order.line, number, cue == nullptr ? Handle() : cue->handle};
        return;
    }
    if (order.cues.empty()) {
        if (!order.isMark) return;
        feedback.summary = "No Cue Specified";
        return Refuse(order.line, " >> NO CUE SPECIFIED <<");
    }
    if (!order.isUpdate && RefuseIfTooMany(order.line, order.cues, FindCues(*list, order.cues).size())) return;
    if (order.isBlind) order.merges = true;
    order.TellOfMerging();
    const bool movesUpdate = MovesUpdate(order);
    if (movesUpdate && FindCueHandles(*list, order.cues) == std::vector{order.picked}) return order.line.MarkExecuted();
    CueRecording recording(order, *list);
    if (!recording.Confirm()) return;
    if (movesUpdate) TakeBackUpdate(order.session.state);
    if (order.isMark) {
        recording.Mark();
    } else if (!recording.Record()) {
        return;
    }
    offered = OfferedCue();
    order.Finish(false);
}
