/*
 * Records what a session's buffer holds, or what shows, into a cue or a look, and then lets the
 * stage follow. The entry points open an undo step and find or make the item, and a short-lived
 * Recorder fills it: attribute by attribute, or in State mode from everything that shows. The
 * recorder copies the item's old values when it is made, because the item may be cleared before
 * they are looked up again. Once the item is complete, a cue in a list may be run or shown anew,
 * depending on the buffer, the record type and the settings.
 */
#include "playback/Recording.h"

#include <algorithm>

#include "core/EngineState.h"
#include "core/LogFileClass.h"
#include "core/ShowModified.h"
#include "playback/CueEffects.h"
#include "playback/ProgrammedValue.h"
#include "playback/Undo.h"
#include "values/BufferValue.h"
#include "values/FixtureClass.h"
#include "values/Programmer.h"

namespace {
/// One recording into one item.
class Recorder {
  public:
    Recorder(const SessionState& session, RunItemWithAttributesClass& item, const RecordOptions& options);
    void Record();

  private:
    void Clear();
    void RecordEffects();
    void RecordAttribute(AttributeClass& attribute);
    bool IsTaken(const AttributeClass& attribute, const ProgrammedValue& programmed) const;
    std::int32_t ChooseValue(const AttributeClass& attribute, const ProgrammedValue& programmed) const;
    void RecordLookValue(AttributeClass& attribute, const ProgrammedValue& programmed);
    void Store(AttributeClass& attribute, std::int32_t value, const ProgrammedValue& programmed);
    void LetGo(AttributeClass& attribute) const;

    void RecordState();
    std::optional<std::int32_t> FindShownValue(const AttributeClass& attribute) const;
    std::optional<std::int32_t> FindValueBefore(const AttributeClass& attribute) const;
    void FinishCue();
    void OrderIntensities();

    bool IsOwn(std::int32_t value) const { return Handle(static_cast<std::uint32_t>(value)) == item_.handle; }
    /// What the attribute shows is the look that is being recorded.
    bool ShowsItem(const AttributeClass& attribute) const {
        return attribute.looks != nullptr && attribute.looks->source == item_.handle;
    }
    bool TakesWhatShows() const { return options_.mode == RecordMode::Live || options_.mode == RecordMode::LiveDelta; }

    const RecordOptions& options_;
    const Handle buffer_;
    const ValueFilter filter_;
    RunItemWithAttributesClass& item_;
    const RowTableClass before_;  ///< what the item recorded until now
    CueClass* const cue_;         ///< null for a look
    CueListClass* const list_;
    // Store() and RecordState() fill this, and OrderIntensities() uses it once at the end. A
    // fixture whose intensity was removed doesn't get in.
    std::vector<const FixtureClass*> lit_;  ///< whose intensity was recorded
};

// Members are set in the order of their declaration, so cue_ is ready when list_ asks it for its
// list. The options and the item are held by reference and must outlive the recorder.
Recorder::Recorder(const SessionState& session, RunItemWithAttributesClass& item, const RecordOptions& options)
    : options_(options),
      buffer_(session.GetOutputBuffer()),
      filter_{options.fixtures, options.families},
      item_(item),
      before_(item.values),
      cue_(item.handle.kind() == HandleKind::Cue ? static_cast<CueClass*>(&item) : nullptr),
      list_(cue_ == nullptr ? nullptr : cue_->GetCueList()) {}

// SaveForUndo() has to see the item before Clear() empties it. The closing steps need the finished
// values: the intensity order is checked against them, and the total time reads the timing table.
void Recorder::Record() {
    SaveForUndo(item_);
    if (options_.type == RecordType::Replace) Clear();
    RecordEffects();
    if (options_.mode == RecordMode::State) {
        RecordState();
    } else {
        attributePool->ForEach([this](AttributeClass& attribute) { RecordAttribute(attribute); });
        // RecordState() does this for itself, since it still adds values to the table afterwards.
        item_.NormalizeValues();
    }
    if (cue_ != nullptr) FinishCue();
    OrderIntensities();
    item_.UpdateTotalTime();
}

void Recorder::Clear() {
    item_.recordMode = options_.mode;
    // Effects aren't among these tables; RecordEffects() decides what becomes of them.
    for (RowTableClass* table : {&item_.values, &item_.timingTable, &item_.markTable}) table->Clear();
    if (cue_ != nullptr) cue_->partTable.Clear();
    item_.intensityOrder.clear();
}

void Recorder::RecordEffects() {
    constexpr RecordMode withoutEffects[] = {RecordMode::Selected, RecordMode::BlockAll,
                                             RecordMode::Captured, RecordMode::CapturedOrSelected,
                                             RecordMode::Moving,   RecordMode::BlockList};
    const bool isMerging = options_.type != RecordType::Replace;
    const bool seesStage = IsOnStage(buffer_) || buffer_ == pinnedBuffer;
    if ((options_.families & withEffects) == 0) {
        // When effects weren't asked for, a replaced item loses its own, while a merge leaves them
        // alone.
        if (!isMerging) cueEffects->SetEffects(item_, {});
    } else if (seesStage && std::ranges::find(withoutEffects, options_.mode) == std::end(withoutEffects)) {
        cueEffects->RecordRunningEffects(item_, isMerging);
    }
    // Comes last, so that a list given by the caller has the final say over both branches above.
    if (options_.effects != nullptr) cueEffects->SetEffects(item_, *options_.effects);
}

// --- Attribute by attribute ---

void Recorder::RecordAttribute(AttributeClass& attribute) {
    if (!IsRecorded(attribute) || !filter_.IsFor(attribute)) return;
    const ProgrammedValue programmed(attribute, buffer_);
    // In Delta mode a captured attribute is taken out of the item instead of stored, whatever the
    // record type, and its manual value is released at once.
    if (options_.mode == RecordMode::Delta && programmed.Has(ValueFlag::Captured)) {
        RemoveValue(item_, attribute);
        attribute.ReleaseManualValue(buffer_, 0, 0, true);
        return;
    }
    constexpr std::uint32_t fromLook = ValueFlag::FromLook | ValueFlag::FromInput;
    const bool isOverridden = programmed.isFresh || (attribute.lastFlags & ValueFlag::HasOverride) != 0;
    // What a look or an input shows matters only while the buffer is on stage and nothing
    // overrides it. Otherwise the attribute takes the normal way through IsTaken() and
    // ChooseValue().
    if (IsOnStage(buffer_) && (attribute.lastFlags & fromLook) != 0 && !isOverridden) {
        RecordLookValue(attribute, programmed);
    } else if (IsTaken(attribute, programmed)) {
        const std::int32_t value = ChooseValue(attribute, programmed);
        // A look of everything is one of what is there.
        const bool isNothing =
            cue_ == nullptr && options_.mode == RecordMode::BlockAll && (value < 1 || value == noValue);
        // An item mustn't refer to itself, so its own handle is never stored. With BlockAll a
        // value of 0 is left out of a look, but a cue does store it.
        if (!IsOwn(value) && !isNothing) Store(attribute, value, programmed);
    }
}

void Recorder::RecordLookValue(AttributeClass& attribute, const ProgrammedValue& programmed) {
    if (ShowsItem(attribute)) {
        const bool takesAll = options_.mode == RecordMode::Live || options_.mode == RecordMode::BlockAll;
        // The old value comes from the copy in before_, since a replaced look is already empty
        // here. Modes other than Live and BlockAll store nothing for a look that shows itself.
        const std::optional<std::int32_t> own = FindValueBefore(attribute);
        if (takesAll && !options_.withoutLooks && own) Store(attribute, *own, programmed);
        return;
    }
    const bool isInput = (attribute.lastFlags & ValueFlag::FromInput) != 0;
    const LookClass* const look = attribute.looks == nullptr ? nullptr : lookPool->Find(attribute.looks->source);
    // Input values pass in any case. A look's value is dropped when looks are unwanted, when the
    // look can't be found, or when it is an exclusive one.
    if (!isInput && (options_.withoutLooks || look == nullptr || look->GetType() == LookType::Exclusive)) return;
    // The live modes take the final level unless the levels are wanted as they were set; other
    // modes take the value that the look gives.
    const std::int32_t value = TakesWhatShows() && !options_.asProgrammed ? attribute.finalValue : attribute.lookValue;
    if (!IsOwn(value)) Store(attribute, value, programmed);
}

bool Recorder::IsTaken(const AttributeClass& attribute, const ProgrammedValue& programmed) const {
    const FixtureClass& fixture = *attribute.fixture;
    const auto isSelected = [&] { return fixture.TestSelectFlags(buffer_, ValueFlag::Selected); };
    switch (options_.mode) {
        case RecordMode::BlockAll:
        case RecordMode::Live:
            return true;
        case RecordMode::State:
        case RecordMode::BlockList:
            // Besides what the buffer holds, a fixture counts if it was in the state of the cue
            // before. For a cue at position 3 that is position 2; for one at position 0 the -1 is
            // raised to 0.
            return fixture.HasHeldValue(buffer_) ||
                   (list_ != nullptr && list_->CueStateHasFixture(fixture.number(), std::max(cue_->position - 1, 0)));
        case RecordMode::Selected:
            return isSelected();
        case RecordMode::CapturedOrSelected:
            return programmed.Has(ValueFlag::Held) || isSelected();
        case RecordMode::Captured:
            return programmed.Has(ValueFlag::Held);
        case RecordMode::Delta:
        case RecordMode::LiveDelta:
            // In Delta mode captured values don't get this far, as RecordAttribute() has removed
            // them already. LiveDelta has no such step.
            return programmed.Has(ValueFlag::Changed);
        case RecordMode::Moving: {
            if (programmed.fade == nullptr) return false;
            const std::uint32_t direction = programmed.fade->state & ValueFlag::Direction;
            const bool isHeldOnly = (programmed.fade->state & ValueFlag::OfProgrammer) == ValueFlag::Held;
            // A direction other than plain tracking counts as moving. Without one, the fade still
            // counts if Held is all that is set among the programmer's bits.
            return (direction != 0 && direction != ValueFlag::Tracked) || isHeldOnly;
        }
        case RecordMode::None:
            break;
    }
    return false;
}

std::int32_t Recorder::ChooseValue(const AttributeClass& attribute, const ProgrammedValue& programmed) const {
    const FadeClass* const fade = programmed.fade;
    const bool isLive = IsOnStage(buffer_);
    const bool isUnderEffect = fade != nullptr && fade->hasEffects;
    const bool takesLevel = isLive && options_.mode == RecordMode::Live && attribute.IsIntensity();
    // Only a live intensity takes the output level. A fresh value isn't in the output yet, and
    // under an effect the output is just a passing level, so both fall through to the programmed
    // value.
    if (takesLevel && !options_.asProgrammed && !programmed.isFresh && !isUnderEffect) return attribute.finalValue;
    if (fade == nullptr && isLive && options_.mode == RecordMode::Selected) return attribute.layerValue;
    if (!IsOwn(programmed.value) || options_.type != RecordType::Replace) return programmed.value;
    // The item is recorded from itself: what it said before is gone, so the plain value has to do.
    return fade->GetValue();
}

void Recorder::Store(AttributeClass& attribute, std::int32_t value, const ProgrammedValue& programmed) {
    // A missing value removes what the item had, even when the type is a merge.
    if (Removes(options_.type) || value == noValue) {
        RemoveValue(item_, attribute);
    } else {
        StoreValue(item_, attribute, value, programmed.fade);
        if (attribute.IsIntensity()) lit_.push_back(attribute.fixture);
        // Times are stored only in the Delta, Moving, Live and LiveDelta modes, and then only if
        // the families include them.
        const bool hasTimes =
            options_.mode == RecordMode::Delta || options_.mode == RecordMode::Moving || TakesWhatShows();
        if ((options_.families & withTimes) != 0 && hasTimes) StoreTimes(item_, attribute, programmed.fade);
        if (cue_ != nullptr) StorePart(*cue_, attribute, programmed.fade);
    }
    // Merge and Remove leave the programmer's marks as they are; the other four types let go of
    // them. Recording into a look never does.
    const bool keepsMarks = options_.type == RecordType::Merge || options_.type == RecordType::Remove;
    if (cue_ != nullptr && !keepsMarks) LetGo(attribute);
}

/// What the cue has recorded is no change any more, and may go from the programmer.
void Recorder::LetGo(AttributeClass& attribute) const {
    FadeClass* const manual = attribute.FindFade(buffer_, manualSource);
    if (manual == nullptr || !manual->IsManual()) return;
    // The delta modes take attributes by this flag, so clearing it keeps the next such recording
    // from storing the same value again.
    manual->state &= ~ValueFlag::Changed;
    manual->timingPart = 0;
    attributePool->AddToActiveList(attribute);
    // Clearing the mark doesn't release the value: the cue decides that from the mode and type.
    // For Replace it is told false, as Releases() doesn't count that type.
    if (cue_->ShouldReleaseFixturesOnRecord(options_.mode, Releases(options_.type))) {
        attribute.ReleaseManualValue(buffer_, 0, 0, true);
    }
}

// --- Everything that shows ---

void Recorder::RecordState() {
    attributePool->ForEach([this](AttributeClass& attribute) {
        // Only the fixture is tested here, so the chosen families don't limit which attributes are
        // recorded.
        if (!IsRecorded(attribute) || !filter_.IsForFixture(attribute.handle.fixture())) return;
        const std::optional<std::int32_t> value = FindShownValue(attribute);
        if (!value || IsOwn(*value)) return;
        StoreValue(item_, attribute, *value, nullptr);
        if (attribute.IsIntensity()) lit_.push_back(attribute.fixture);
    });
    item_.NormalizeValues();
    if (list_ == nullptr) return;
    // Nothing is to track into the cue.
    cue_->SetChangedFlags();
    const CueState state = *list_->GetCueState(cue_->position);
    // A value whose source is another cue gets the attribute's default here, which stops it. In a
    // cue at position 4, a value from position 2 is blocked this way, while one with source 4 is
    // the cue's own and stays.
    for (const TrackedValue& tracked : state) {
        const AttributeClass* const attribute = attributePool->Find(tracked.attribute);
        if (attribute == nullptr || tracked.source == cue_->position) continue;
        item_.values.AddToRanges(tracked.attribute.value(), static_cast<RowTableClass::Cell>(attribute->defaultValue));
    }
}

/// A look that is recorded from itself keeps what it said: its level is in what it shows, and would count twice.
std::optional<std::int32_t> Recorder::FindValueBefore(const AttributeClass& attribute) const {
    // A negative row means that the item had no value. Otherwise the first entry of the payload is
    // the value, read back as signed.
    const int row = before_.FindInRanges(attribute.handle.value());
    return row < 0 ? std::nullopt : std::optional(static_cast<std::int32_t>(before_.GetPayload(row)[0]));
}

// Asks the sources in order of rank: a look that isn't overridden, the programmer, then for a cue
// its own list, and for other items whatever plays. An empty result means that the attribute isn't
// recorded.
std::optional<std::int32_t> Recorder::FindShownValue(const AttributeClass& attribute) const {
    const ProgrammedValue programmed(attribute, buffer_);
    const bool isNotOnStage = programmed.isFresh || (!IsOnStage(buffer_) && programmed.Has(ValueFlag::Held));
    // Fresh values, and those held in a buffer off stage, aren't what lastFlags describes. Putting
    // HasOverride in its place closes the look, input and cue branches below.
    const std::uint32_t flags = isNotOnStage ? ValueFlag::HasOverride : attribute.lastFlags;
    const bool isInput = (flags & ValueFlag::FromInput) != 0;
    if ((flags & ValueFlag::FromLook) != 0 && (flags & ValueFlag::HasOverride) == 0 &&
        (isInput || !options_.withoutLooks)) {
        const std::optional<std::int32_t> own = ShowsItem(attribute) ? FindValueBefore(attribute) : std::nullopt;
        return own.value_or(attribute.lookValue);
    }
    if (programmed.Has(ValueFlag::Held)) {
        if (programmed.Has(ValueFlag::Captured)) return {};
        const FadeClass* const manual = attribute.FindFade(buffer_, manualSource);
        return programmed.isFresh ? programmed.value : manual->GetDisplayValue();
    }
    if (list_ != nullptr) {
        const FadeClass* const own = attribute.FindFade(buffer_, list_->handle);
        // A cue takes only what its own list plays. Values from other lists stay out, even if they
        // are what shows.
        if (own == nullptr || (own->state & (ValueFlag::OnlyLookedUp | ValueFlag::Captured)) != 0) return {};
        return own->GetValue();
    }
    const FadeClass* const played = isInput ? nullptr : attribute.chosenFade;
    if (played != nullptr && played->hasEffects) return played->GetDisplayValue();  // not where the effect has it now
    if (options_.asProgrammed && (flags & ValueFlag::FromCue) != 0) return programmed.value;
    if ((flags & (ValueFlag::FromInput | ValueFlag::FromCue)) != 0) return attribute.finalValue;
    return {};
}

// --- In the end ---

void Recorder::FinishCue() {
    cue_->SetChangedFlags();
    // Also true without a list, which keeps the next line from using a null list_.
    const bool isSoloList = list_ == nullptr || (list_->chaseFlags & CueListData::PlaysLikeSoloChase) != 0;
    // The live modes also pick up values that merely track in from earlier cues, so those
    // duplicates are taken out again.
    if (TakesWhatShows() && !isSoloList) list_->RemoveTrackedDuplicates(false, cue_->handle, {}, nullptr);
    cue_->Recompute(false);
}

/// Fixtures that were recorded now follow the others, as they were selected.
void Recorder::OrderIntensities() {
    // Each fixture is moved to the end in turn, so the selection order survives. With A, B, C in
    // the item and C then A selected and recorded, the result is B, C, A.
    std::ranges::stable_sort(lit_, {}, &FixtureClass::selectOrder);
    for (const FixtureClass* fixture : lit_) item_.MoveToEndOfOrder(fixture->handle);
    // A fixture without an intensity value has no place in the order, for instance after its value
    // was removed.
    std::erase_if(item_.intensityOrder, [this](Handle fixture) {
        return item_.values.FindInRanges(Handle::Attribute(intensityId, fixture.fixtureNumber()).value()) < 0;
    });
}

// --- What plays after a recording ---

/// To the end of the block, whether cues take the place of what the programmer holds.
class CuesOverrideProgrammer {
  public:
    explicit CuesOverrideProgrammer(bool override) : before_(std::exchange(setting_, override)) {}
    ~CuesOverrideProgrammer() { setting_ = before_; }
    CuesOverrideProgrammer(const CuesOverrideProgrammer&) = delete;
    CuesOverrideProgrammer& operator=(const CuesOverrideProgrammer&) = delete;

  private:
    // Must stay declared before before_, whose initialiser already exchanges the setting through
    // this reference.
    bool& setting_ = showSettings->console.cuesOverrideCaptured;
    const bool before_;
};

void PlayRecorded(CueClass& cue, CueListClass& list, const RecordOptions& options) {
    const ValueFilter filter{options.fixtures, options.families};
    const bool releases = showSettings->recordReleaseFixtures;
    const CuesOverrideProgrammer override(releases);
    // The list's -1 leaves the choice to the show setting, 1 means yes, and other values mean no.
    const bool goesToCue = list.gotoCueOnRecord == -1 ? showSettings->recordReassert : list.gotoCueOnRecord == 1;
    // Without alwaysRunsCue only a replaced cue is run; merges and removals go on to the checks
    // below.
    const bool runs = options.alwaysRunsCue || (options.type == RecordType::Replace && goesToCue);
    if (options.runsCue && runs) {
        // It may have been recorded, and started, in this very tick before.
        if (cue.run.timingFade) cue.TimingEnded();
        cue.Run(0, 0, filter);
        return;
    }
    // A cue further on than the current one has no part in what shows: with the list at position
    // 3, recording position 5 ends here.
    if (list.run.isReleased || cue.position > list.GetCurrentIndex()) return;
    const bool isMerged = options.type == RecordType::MergeAndRelease;
    const bool isCurrent = &cue == list.GetCurrentItem();
    // The edit is shown only after a merge that releases, and only when no cue is active. An
    // earlier cue than the current one needs the asserting personality as well.
    if (isMerged && list.run.activeCues.empty() && (isCurrent || consolePersonality == personality::asserting)) {
        list.ShowEdit(0, releases ? 0 : CueTime::KeepOthers, filter);
    }
}

/// The number for an item that follows all others.
int NextNumber(const RunItemListClass& list) {
    constexpr int whole = 1000;
    const RunItemClass* const last = list.GetItem(list.GetItemCount() - 1);
    // Goes to the next multiple of 1000: after 2500 comes 3000, and after 3000 comes 4000. Without
    // a last item it starts at 1000. The sum is done in double and saturated, so a huge number
    // can't overflow.
    return last == nullptr ? whole : Saturate(last->number / whole * double(whole) + whole);
}

/// What both kinds of items have in common.
void RecordItem(const SessionState& session, RunItemWithAttributesClass& item, const RecordOptions& options) {
    Recorder(session, item, options).Record();
    // A null label keeps the item's own, but an empty one that isn't null replaces it.
    if (!options.label.isNull()) item.label = options.label;
    ShowRecorded(item);
    if (!session.IsBlind() && !options.isOneOfMany) lookPagePool->ApplyAllMasters();
    SetShowModified(true);
}

// Both ways to record a look pass through here, so it leaves the stage before the recorder reads
// or changes it.
void RecordIntoLook(const SessionState& session, LookClass& look, const RecordOptions& options) {
    look.LeaveStage();
    RecordItem(session, look, options);
}
}  // namespace

void RecordValuesIntoItem(const SessionState& session, RunItemWithAttributesClass& item, const RecordOptions& options) {
    const UndoStep step(&session, LastEdit::Recording);
    if (item.handle.kind() == HandleKind::Look) {
        return RecordIntoLook(session, static_cast<LookClass&>(item), options);
    }
    CueClass& cue = static_cast<CueClass&>(item);
    CueListClass* const list = cue.GetCueList();
    std::optional<CueState> next;
    // Has to be taken before the recording changes what tracks on. Afterwards the following cue
    // stores the differences: if it showed 50 by tracking and this cue now says 80, it gets the 50
    // itself.
    if (list != nullptr && options.keepsNext) next = list->GetCueState(cue.position + 1);
    RecordItem(session, cue, options);
    if (next) list->StoreChangedValues(cue.position + 1, *next, options.fixtures);
    if (list == nullptr) return;
    if (list->GetItemCount() == 1) list->SetCurrentIndex(0);
    // Live, the result plays at once. From the blind buffer the list is only asked to rerun, and
    // only if it has reached this cue.
    if (session.currentBuffer == liveBuffer) {
        PlayRecorded(cue, *list, options);
    } else if (session.currentBuffer == blindBuffer && !list->run.isReleased &&
               list->GetCurrentIndex() >= cue.position) {
        list->run.isRerunRequested = true;
    }
}

CueClass* RecordCue(const SessionState& session, CueListClass& list, int number, const RecordOptions& options) {
    // Opened before the cue is inserted, so the step already exists when a missing cue is made.
    const UndoStep step(&session, LastEdit::Recording);
    CueClass* const cue = &list.InsertCue(number == nextWholeNumber ? NextNumber(list) : number);
    RecordValuesIntoItem(session, *cue, options);
    return cue;
}

LookClass* RecordLook(const SessionState& session, LookPageClass& page, int number, const RecordOptions& options) {
    const UndoStep step(&session, LastEdit::Recording);
    LookClass* const look = page.FindOrCreateItem(number == nextWholeNumber ? NextNumber(page) : number);
    look->TouchChangeCounters();
    RecordIntoLook(session, *look, options);
    return look;
}

void CueListClass::ReassertAfterRecord(SessionState& session, RecordMode mode, bool isMerging, int position,
                                       const ValueFilter& filter) {
    if (session.currentBuffer != liveBuffer) return;
    const bool clears = ShouldClearAfterRecord(mode, isMerging);
    // The programmer's stage is cleared only if all families were recorded. Emptying the
    // programmer altogether also needs a recording without a fixture restriction, in a mode other
    // than Selected.
    if (clears && filter.families == allFamilies) {
        ClearProgrammerStage(session);
        if (mode != RecordMode::Selected && filter.fixtures == nullptr) EmptyProgrammer(session);
    }
    // A cue that is still on its way is left alone.
    const bool isMoving = FindActiveCue(GetItemHandle(run.currentIndex)) != nullptr;
    if (run.isReleased || isMoving || consolePersonality != personality::asserting) return;
    const bool hasGoneThere = gotoCueOnRecord == -1 && showSettings->recordReassert;
    // Later cues don't bear on the current look, and the current one is skipped where the show
    // setting sends the list to it on recording. With the list at position 3, an edit at position
    // 2 is shown anew.
    if (position > run.currentIndex || (position == run.currentIndex && hasGoneThere)) return;
    const CuesOverrideProgrammer override(clears);
    ShowEdit(0, clears ? 0 : CueTime::KeepOthers, filter);
}
