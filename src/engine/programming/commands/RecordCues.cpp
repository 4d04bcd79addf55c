#include <algorithm>

#include "core/ShowModified.h"
#include "playback/Undo.h"
#include "playback/Updating.h"
#include "programming/commands/ItemActions.h"
#include "programming/commands/RecordOrder.h"
#include "values/FixtureSelection.h"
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

/// The cue that an update without a number is for, where one was loaded.
const CueClass* FindPickedCue(const RecordOrder& order) {
    if (!order.isUpdate || order.hasNumber) return nullptr;
    const CueClass* const cue = PtrMapClass::Find(cuePool, order.session.state.GetProgrammer().pickedItem);
    const CueListClass* const list = cue == nullptr ? nullptr : cue->GetCueList();
    return list == nullptr ? nullptr : list->FindCue(cue->handle);
}

std::optional<int> FindUsualNumber(const RecordOrder& order, const CueListClass& list) {
    if (const CueClass* const picked = FindPickedCue(order)) return picked->number;
    if (order.isMark) return {};
    if (list.GetItemCount() == 0) return wholeNumber;
    const CueClass* const current = list.GetCurrentItem();
    if (order.isUpdate) return current == nullptr ? std::nullopt : std::optional(current->number);
    const CueClass* const before = current != nullptr ? current : list.GetItem(list.GetItemCount() - 1);
    return Saturate((before->number / wholeNumber + 1.0) * wholeNumber);
}

/// The line shows which cue it means when none is typed.
void ChooseNumber(RecordOrder& order, const CueListClass& list) {
    const std::optional<int> number = order.hasNumber ? std::nullopt : FindUsualNumber(order, list);
    TokenLineClass* const keyword = order.Find(TokenId::Cue);
    const QString text = number ? "(Cue " + FormatThousandths(*number) + ")" : "Cue ";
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
    void Record();

  private:
    bool IsSingle() const { return numbers_.size() == 1; }
    RecordType ChooseType(int number) const;
    bool RunsCue(int number) const;
    void Mark(int number) const;
    void RecordNumber(int number);
    void ReloadBlind(CueClass& cue) const;
    void FinishLast(CueClass& cue, const RecordOptions& options) const;

    const RecordOrder& order_;
    SessionState& state_;
    CueListClass& list_;
    const std::vector<int> numbers_;
    const bool hasCues_;
    const std::uint8_t families_;
    const CueClass* first_ = nullptr;  ///< that was recorded
};

bool CueRecording::Confirm() const {
    if (order_.isMark) return true;
    if (order_.isUpdate) return hasCues_ || !IsSingle() || order_.line.Confirm();
    return !hasCues_ || order_.merges || order_.line.Confirm();
}

RecordType CueRecording::ChooseType(int number) const {
    const std::optional<bool> merges = order_.merges;
    if (IsSingle()) {
        const bool isMerging = merges ? *merges && hasCues_ : order_.isSelective || families_ != everything;
        return isMerging ? RecordType::MergeAndRelease : RecordType::Replace;
    }
    if (merges == false) return RecordType::Replace;
    const bool isIntoEach = (order_.mode == RecordMode::Delta && order_.isUpdate) || IsBlock(order_.mode);
    return GetRangeRecordType(number == numbers_.front(), number == numbers_.back(), isIntoEach);
}

bool CueRecording::RunsCue(int number) const {
    if (number != numbers_.back()) return false;  // the stage would never get to show the others
    const CueClass* const current = list_.GetCurrentItem();
    const bool isAhead = current == nullptr || current->number < number;
    return showSettings->recordReassert && !order_.isSelective && (isAhead || order_.mode == RecordMode::Live);
}

void CueRecording::Record() {
    const UndoStep step(&state_, LastEdit::Recording);
    for (const int number : numbers_) order_.isMark ? Mark(number) : RecordNumber(number);
    if (order_.isMark) ClearProgrammerStage(state_);
    order_.session.GetProgrammer().feedback.summary = "Cue " + FormatThousandths(numbers_.back());
    SetShowModified(true);
}

void CueRecording::Mark(int number) const {
    CueClass* cue = list_.FindItemByNumber(number);
    if (cue == nullptr) {
        const RecordOptions empty{
            .families = 0, .fixtures = order_.GetFixtures(), .withoutLooks = true, .label = order_.label};
        cue = &RecordCueOfLine(order_, list_, number, empty);
    }
    cue->AddMarkValues(families_, order_.GetFixtures());
    cue->TouchChangeCounters();
}

void CueRecording::RecordNumber(int number) {
    CueClass* cue = list_.FindItemByNumber(number);
    if (cue == nullptr && order_.isUpdate && !IsSingle()) return;
    RecordOptions options = order_.GetOptions();
    options.type = ChooseType(number);
    options.families = families_;
    options.runsCue = RunsCue(number);
    if (order_.isUpdate && IsSingle() && options.type != RecordType::Replace) {
        RecordIntoCue(state_, *cue, ReadUpdateRoles(order_), options);
    } else {
        cue = &RecordCueOfLine(order_, list_, number, options);
    }
    if (first_ == nullptr) first_ = cue;
    cue->SetChangedFlags();
    ApplyCueProperties(order_, *cue);
    const QString prefix =
        QString("%1 %2, %3 %4,  Cue ")
            .arg(order_.GetVerb(), order_.GetShownMode(), FormatFamilyFlags(families_), order_.GetTrackingWord());
    PostAboutItem(order_.session, prefix, *cue);
    if (number == numbers_.back()) FinishLast(*cue, options);
}

void CueRecording::FinishLast(CueClass& cue, const RecordOptions& options) const {
    const bool isMerging = options.type != RecordType::Replace;
    const bool repeatsValues = options.type == RecordType::MergeSilently;
    if (order_.isUpdate && repeatsValues && (!order_.isCueOnly || showSettings->cueLoadTracking)) {
        list_.RemoveTrackedDuplicates(false, first_->handle, cue.handle, options.fixtures);
    }
    if (state_.IsBlind()) return ReloadBlind(cue);
    if (!order_.isUpdate) {
        list_.ReassertAfterRecord(state_, options.mode, isMerging, first_->position,
                                  {options.fixtures, families_ & allFamilies});
    }
    if (IsSingle() && state_.currentBuffer == liveBuffer && !order_.isSelective) {
        ClearAfterRecord(state_, list_, options.mode, isMerging);
    }
}

/// The operator goes on looking at the cue as it is now.
void CueRecording::ReloadBlind(CueClass& cue) const {
    const bool wasPicked = state_.blind.pickedItem == cue.handle;
    if (!order_.isSelective) {
        DeselectAllFixtures(state_.GetOutputBuffer());
        EmptyProgrammer(state_);
    }
    cue.LoadIntoProgrammer(state_.GetOutputBuffer(), true, true, families_, order_.GetFixtures());
    if (wasPicked) order_.session.PickItem(cue.handle);
    order_.session.blind.loadedCue = cue.handle;
}
}  // namespace

void RecordCues(RecordOrder& order) {
    const CueClass* const picked = FindPickedCue(order);
    CueListClass* const list = picked != nullptr ? picked->GetCueList() : order.GetCueList();
    order.ChooseMode(list == nullptr ? std::uint8_t{everything} : list->filter, "Cue");
    CommandFeedback& feedback = order.session.GetProgrammer().feedback;
    feedback.target = list == nullptr ? "ERROR" : list->name + " [ " + FormatFamilyFlags(list->filter) + " ] ";
    // Not before Enter: another list may still be named, and the rest of the line would begin a command of its own.
    if (order.IsEntered() && RefuseIfLocked(order.line, list)) return;
    if (list == nullptr) return;

    const bool isFiltered = !order.isModeTyped && order.families.value_or(list->filter) != everything;
    if (isFiltered && !order.isUpdate && !order.isMark) {
        order.line.lines().front().SetText(0, order.isSelective ? " Selective Record [Delta] " : " Record [Delta] ");
    } else if (order.IsEntered() && order.session.state.IsBlind() && order.command == TokenId::Record) {
        order.line.lines().front().SetText(0, " Record [" + order.GetModeText() + "] ");
    }
    ChooseNumber(order, *list);
    if (!order.IsEntered()) return;
    if (order.cues.empty()) {
        if (!order.isMark) return;
        feedback.summary = "No Cue Specified";
        return order.line.MarkExecuted();
    }
    if (!order.isUpdate && RefuseIfTooMany(order.line, order.cues, FindCues(*list, order.cues).size())) return;
    if (order.session.state.IsBlind()) order.merges = true;
    order.TellOfMerging();
    CueRecording recording(order, *list);
    if (!recording.Confirm()) return;
    recording.Record();
    order.Finish(false);
}
