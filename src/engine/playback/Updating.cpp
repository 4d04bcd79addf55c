/*
 * Writes changed programmer values back into the looks and cues that they came from.
 * CollectUpdateSources walks the attributes and lists each item that could take a change, with the
 * role in which it was found; the update then takes such a list and changes an item only if it is
 * there in a fitting role. Both steps find the holder of a value by the same helpers, so their
 * rules have to stay in line. For each attribute, Updater tries the item that is referred to, then
 * the cue that holds the value, then the chosen cue, and afterwards may release the programmer's
 * value.
 */
#include "playback/Updating.h"

#include <algorithm>

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/ShowModified.h"
#include "playback/ProgrammedValue.h"
#include "playback/Undo.h"
#include "values/FixtureClass.h"
#include "values/RecordedItems.h"

namespace {
// The first cell of the row is the value. A missing attribute gives 0 just as a recorded 0 does,
// so Holds is needed wherever the difference counts.
std::int32_t ValueIn(const RunItemWithAttributesClass& item, Handle attribute) {
    const int row = item.values.FindInRanges(attribute.value());
    return row < 0 ? 0 : static_cast<std::int32_t>(item.values.GetPayload(row)[0]);
}
bool Holds(const RunItemWithAttributesClass* item, Handle attribute) {
    return item != nullptr && item->values.FindInRanges(attribute.value()) >= 0;
}

/// The cue that gives an attribute its value, and the look or cue that the value refers to there.
struct Holder {
    CueClass* cue = nullptr;
    Handle named;
};

// A recorded value may be a plain number or the handle of another item. It counts as a reference
// only if an item with that handle exists; otherwise the result is an empty handle.
Handle AsItem(std::int32_t value) {
    const Handle handle(static_cast<std::uint32_t>(value));
    return FindRunItem(handle) == nullptr ? Handle() : handle;
}

Holder FindPlayingHolder(const AttributeClass& attribute) {
    const FadeClass* const chosen = attribute.chosenFade;
    if (chosen == nullptr) return {};
    // A lamp that gets ready in the dark isn't yet the later cue's.
    if ((chosen->state & ValueFlag::Marked) != 0 && chosen->markedForCue == chosen->movement.item) return {};
    return {PtrMapClass::Find(cuePool, chosen->movement.item), chosen->referredItem};
}

/// While working blind: the cue itself, or the one from which the value tracks into it.
Holder FindTrackedHolder(const AttributeClass& attribute, CueClass& cue) {
    CueListClass* const list = cue.GetCueList();
    CueClass* holder = &cue;
    // Without a list there is nothing to track through, so the cue stays the holder even if it
    // doesn't record the attribute. UpdateHolder tests for that again before it writes.
    if (!Holds(&cue, attribute.handle) && list != nullptr) {
        const auto tracked = list->GetTracking().Find(attribute.handle, cue.position);
        holder = tracked ? list->GetItem(tracked->source) : nullptr;
    }
    if (holder == nullptr) return {};
    return {holder, AsItem(ValueIn(*holder, attribute.handle))};
}

Handle ShownLookOf(const AttributeClass& attribute) {
    return attribute.looks == nullptr ? Handle() : attribute.looks->source;
}
bool IsFullyShown(Handle look) { return recordedItems->GetLookLevel(look) == fullLevel; }
/// Or it would show one at full, if the programmer had not changed the value.
bool ShowsLook(const AttributeClass& attribute) {
    if ((attribute.lastFlags & ValueFlag::FromLook) != 0) return true;
    // For intensity the higher value wins, and at a tie the cue does: a look at 200 beats a cue at
    // 100, but not one at 200. For other attributes the look counts only when no cue plays them.
    const bool beatsCues =
        attribute.chosenFade == nullptr || (attribute.IsIntensity() && attribute.lookValue > attribute.chosenValue);
    return attribute.layer == AttributeData::Layer::Programmer && beatsCues && IsFullyShown(ShownLookOf(attribute));
}
}  // namespace

// --- Sources ---

void UpdateSources::Add(Handle item, std::uint32_t role) {
    const auto found = std::ranges::find(sources_, item, &Source::item);
    if (found == sources_.end()) {
        sources_.push_back({item, role});
    } else {
        // An item has one entry however many attributes lead to it. A cue that plays one value and
        // is referred to by another gets both role bits.
        found->roles |= role;
    }
}

bool UpdateSources::Has(Handle item, std::uint32_t role) const {
    const auto found = std::ranges::find(sources_, item, &Source::item);
    // One matching bit is enough when several roles are asked for. An empty handle never matches.
    return item && found != sources_.end() && (found->roles & role) != 0;
}

UpdateSources CollectUpdateSources(const SessionState& session, CueClass& cue) {
    return CollectUpdateSources(session, &cue);
}

UpdateSources CollectUpdateSources(const SessionState& session, CueClass* cue) {
    UpdateSources sources;
    const Handle buffer = session.GetOutputBuffer();
    // Off stage the holder is found by tracking from the cue, which FindTrackedHolder
    // dereferences. Without a cue only the stage can tell where values come from.
    if (cue == nullptr && !IsOnStage(buffer)) return sources;
    if (cue != nullptr) sources.Add(cue->handle, UpdateRole::TheCue);
    attributePool->ForEach([&](const AttributeClass& attribute) {
        if (!ProgrammedValue(attribute, buffer).Has(ValueFlag::Changed)) return;
        // ShowsLook can be true for a look that isn't at full, because the FromLook flag alone
        // satisfies it. Such a value isn't offered to the look and goes on to the cue below.
        if (IsOnStage(buffer) && ShowsLook(attribute) && IsFullyShown(ShownLookOf(attribute))) {
            sources.Add(ShownLookOf(attribute), UpdateRole::ShownLook);
            return;
        }
        const Holder holder = IsOnStage(buffer) ? FindPlayingHolder(attribute) : FindTrackedHolder(attribute, *cue);
        const CueListClass* const list = holder.cue == nullptr ? nullptr : holder.cue->GetCueList();
        // Cues of a locked list aren't offered, nor is what their values refer to. The chosen cue
        // was added before the loop and stays in the list regardless.
        if (list == nullptr || list->editLock) return;
        const bool isTheCue = holder.cue == cue;
        // The chosen cue already has its entry. With a null cue, each holder found here counts as
        // a playing cue.
        if (!isTheCue) sources.Add(holder.cue->handle, UpdateRole::PlayingCue);
        if (holder.named)
            sources.Add(holder.named, isTheCue ? UpdateRole::NamedByTheCue : UpdateRole::NamedByPlayingCue);
    });
    return sources;
}

// --- Updating ---

namespace {
/// The cue runs, and its up time isn't over.
bool IsComingUp(const CueClass& cue) {
    const CueRun& run = cue.run;
    // The fade over the whole cue decides first: once it is missing or complete, the groups aren't
    // looked at.
    if (!run.timingFade || run.timingFade->IsComplete()) return false;
    // The console's chases come up for the whole of a step.
    if (const CueListClass* const list = cue.GetCueList(); list != nullptr && list->IsChase()) return productMode;
    return std::ranges::any_of(run.groupFades, [&](const CueRun::GroupFade& timing) {
        // Only the up group of the first part counts. A cue whose second part is still fading no
        // longer comes up once the first part's up time is over.
        const bool isUp = timing.partId == cue.parts.front().partId && timing.group == RunItemPartClass::Up;
        return isUp && !timing.fade->IsComplete();
    });
}

/// One update of the items that values came from.
class Updater {
  public:
    // The sources and options are kept by reference and must outlive the updater. The cue may be
    // null for UpdateAsOnScreen, but Update dereferences it.
    Updater(const UpdateSources& sources, CueClass* cue, const RecordOptions& options, Handle buffer, bool releasesAll)
        : sources_(sources), cue_(cue), options_(options), buffer_(buffer), releasesAll_(releasesAll) {}

    void Update(AttributeClass& attribute) const;
    void UpdateAsOnScreen(AttributeClass& attribute) const;

  private:
    bool IsWanted(const AttributeClass& attribute, const ProgrammedValue& programmed) const;
    bool UpdateHolder(AttributeClass& attribute, const ProgrammedValue& programmed) const;
    bool UpdateNamed(AttributeClass& attribute, const ProgrammedValue& programmed, Handle named,
                     std::uint32_t role) const;
    void RecordInto(CueClass& cue, AttributeClass& attribute, std::int32_t value, const FadeClass* fade,
                    bool keepsParts) const;
    void LetGo(AttributeClass& attribute) const;

    const UpdateSources& sources_;
    CueClass* const cue_;
    const RecordOptions& options_;
    const Handle buffer_;
    const bool releasesAll_;
};

void Updater::Update(AttributeClass& attribute) const {
    const ProgrammedValue programmed(attribute, buffer_);
    // For a fresh value the flags of the last output aren't used. It counts as an override, so the
    // look branch below is closed to it.
    const std::uint32_t flags = programmed.isFresh ? ValueFlag::HasOverride : attribute.lastFlags;
    const bool isOfLook = (flags & (ValueFlag::FromLook | ValueFlag::FromInput)) != 0;
    if (isOfLook && options_.withoutLooks && !programmed.Has(ValueFlag::Changed)) return;
    // The record mode can only judge a value that the programmer has. Without one, the attribute
    // can still be recorded from a look or input below.
    if (programmed.fade != nullptr && !IsWanted(attribute, programmed)) return;
    const bool isTarget = sources_.Has(cue_->handle, UpdateRole::TheCue);
    if (isOfLook) {
        const LookClass* const look = PtrMapClass::Find(lookPool, ShownLookOf(attribute));
        const bool isRecordable =
            (flags & ValueFlag::FromInput) != 0 || (look != nullptr && look->GetType() != LookType::Exclusive);
        const bool isOverridden = (flags & ValueFlag::HasOverride) != 0;
        if (!options_.withoutLooks && !isOverridden && isRecordable && isTarget) {
            // What the look or input puts out is recorded as a plain number. There is no fade, so
            // the cue gets no times for it, and no part of its own on account of a fade.
            RecordInto(*cue_, attribute, attribute.lookValue, nullptr, false);
            cue_->recordMode = options_.mode;
            return LetGo(attribute);
        }
    } else if (programmed.fade != nullptr && UpdateHolder(attribute, programmed)) {
        return LetGo(attribute);
    }
    // Values arrive here when no source took them, or when they lie over a look or input that
    // wasn't recorded above. The chosen cue takes them only if it is among the sources.
    if (!isTarget || programmed.fade == nullptr) return;
    RecordInto(*cue_, attribute, programmed.value, programmed.fade, false);
    // Here only a blocking mode is noted in the cue; after any other mode the cue keeps the one it
    // has.
    if (IsBlock(options_.mode)) cue_->recordMode = options_.mode;
    LetGo(attribute);
}

void Updater::UpdateAsOnScreen(AttributeClass& attribute) const {
    const ProgrammedValue programmed(attribute, buffer_);
    if (!programmed.Has(ValueFlag::Changed)) return;
    // A look that isn't at full takes no value, and the playing cue isn't tried in its place. The
    // change then goes to the chosen cue, if that is a source.
    const bool isUpdated = ShowsLook(attribute)
                               ? IsFullyShown(ShownLookOf(attribute)) &&
                                     UpdateNamed(attribute, programmed, ShownLookOf(attribute), UpdateRole::ShownLook)
                               : UpdateHolder(attribute, programmed);
    if (!isUpdated) {
        // With nowhere to put the change, the attribute is left before LetGo, so the value stays
        // in the programmer and isn't lost.
        if (cue_ == nullptr || !sources_.Has(cue_->handle, UpdateRole::TheCue)) return;
        RecordInto(*cue_, attribute, programmed.value, programmed.fade, false);
    }
    LetGo(attribute);
}

bool Updater::IsWanted(const AttributeClass& attribute, const ProgrammedValue& programmed) const {
    const FixtureClass* const fixture = attribute.fixture;
    const bool isChanged = programmed.Has(ValueFlag::Changed);
    switch (options_.mode) {
        case RecordMode::Delta:
        case RecordMode::Live:
        case RecordMode::LiveDelta:
            return isChanged;
        case RecordMode::Selected:
            return fixture == nullptr || fixture->TestSelectFlags(buffer_, ValueFlag::Selected);
        case RecordMode::BlockList: {
            CueListClass* const list = cue_->GetCueList();
            // Unchanged values pass. A changed one is left out only when the cue's list is known
            // and its state doesn't have the fixture.
            return !isChanged || fixture == nullptr || list == nullptr ||
                   list->CueStateHasFixture(fixture->number(), -1);
        }
        default:
            return true;
    }
}

/// Changes the value where it is, or what it refers to there.
bool Updater::UpdateHolder(AttributeClass& attribute, const ProgrammedValue& programmed) const {
    // The same choice as in CollectUpdateSources. If the two differed, the holder found here would
    // have no entry with the expected role, and the change would go elsewhere.
    const Holder holder = IsOnStage(buffer_) ? FindPlayingHolder(attribute) : FindTrackedHolder(attribute, *cue_);
    if (holder.cue == nullptr) return false;
    const bool isTheCue = holder.cue == cue_;
    const std::uint32_t namedRole = isTheCue ? UpdateRole::NamedByTheCue : UpdateRole::NamedByPlayingCue;
    // What the value refers to comes first: when a cue refers to a look, the look changes and the
    // cue keeps its reference. Only if that item can't take the value is the cue's own value
    // replaced.
    if (UpdateNamed(attribute, programmed, holder.named, namedRole)) return true;
    if (!sources_.Has(holder.cue->handle, isTheCue ? UpdateRole::TheCue : UpdateRole::PlayingCue)) return false;
    // This path replaces a value that the cue records and never adds one. A false result lets the
    // caller turn to the chosen cue.
    if (!Holds(holder.cue, attribute.handle)) return false;
    // A cue that only puts the attribute to rest is no place for a value.
    const bool isResting = ValueIn(*holder.cue, attribute.handle) == attribute.defaultValue;
    // With a default of 0, a playing cue that records 0 is passed over by the programmer's update.
    // The chosen cue and the update from the screen aren't held back by this.
    if (!isTheCue && isResting && !releasesAll_) return false;
    RecordInto(*holder.cue, attribute, programmed.value, programmed.fade, !isTheCue);
    return true;
}

bool Updater::UpdateNamed(AttributeClass& attribute, const ProgrammedValue& programmed, Handle named,
                          std::uint32_t role) const {
    RunItemWithAttributesClass* const item = sources_.Has(named, role) ? FindRunItem(named) : nullptr;
    // An item that isn't allowed as a source is null here and fails the first test. A value that
    // is itself a reference isn't stored in the item that another value refers to.
    if (!Holds(item, attribute.handle) || programmed.IsReference()) return false;
    // The state for undo has to be saved before the first change, or undo would bring back the new
    // value.
    SaveForUndo(*item);
    // Captured stands for taking the attribute out: the item loses its value instead of getting a
    // new one. RecordInto treats the flag in the same way.
    if (programmed.Has(ValueFlag::Captured)) {
        if (named.kind() == HandleKind::Look) static_cast<LookClass*>(item)->LeaveAttribute(attribute);
        RemoveValue(*item, attribute);
    } else {
        StoreValue(*item, attribute, programmed.value, programmed.fade);
    }
    if (named.kind() == HandleKind::Cue) static_cast<CueClass*>(item)->SetChangedFlags();
    item->TouchChangeCounters();
    return true;
}

void Updater::RecordInto(CueClass& cue, AttributeClass& attribute, std::int32_t value, const FadeClass* fade,
                         bool keepsParts) const {
    SaveForUndo(cue);
    const bool isRemoved = value == noValue || (fade != nullptr && (fade->state & ValueFlag::Captured) != 0);
    if (isRemoved) {
        RemoveValue(cue, attribute);
    } else {
        StoreValue(cue, attribute, value, fade);
        // The families word also carries the withTimes bit, so a mask without that bit stores
        // values and leaves their times out.
        if ((options_.families & withTimes) != 0 && fade != nullptr) StoreTimes(cue, attribute, fade);
    }
    // An intensity that was given part 3 gets an entry even in a cue whose part table is empty. A
    // colour with part 3 gets one only if the table has entries already and keepsParts is false.
    const bool hasOwnPart = attribute.IsIntensity() && fade != nullptr && fade->timingPart > 1;
    if ((!cue.partTable.IsEmpty() && !keepsParts) || hasOwnPart) {
        StorePart(cue, attribute, fade);
        cue.Recompute(false);
    }
    cue.SetChangedFlags();
    // A cue that is still coming up takes the new value along; the touch screen asserts the list afterwards.
    if (IsComingUp(cue) && IsOnStage(buffer_) && !isRemoved && !releasesAll_) PlayValue(cue, attribute, value);
}

void Updater::LetGo(AttributeClass& attribute) const {
    // The screen's update releases what it has placed; for other updates the record type decides.
    if (releasesAll_ || Releases(options_.type)) attribute.ReleaseManualValue(buffer_, 0, 0, true);
}
}  // namespace

/// What was updated and is played by reference, or by its level, shows it.
static void ShowUpdated(const UpdateSources& sources) {
    // All sources are refreshed, including those that took no value in the end.
    for (const UpdateSources::Source& source : sources.all()) {
        if (RunItemWithAttributesClass* const item = FindRunItem(source.item)) ShowRecorded(*item);
    }
    SetShowModified(true);
}

void UpdateFromProgrammer(const SessionState& session, const UpdateSources& sources, CueClass& cue,
                          const RecordOptions& options) {
    // Both the fixtures and the families of the options limit the walk. The families reach the
    // updater too, which reads the times bit from them.
    const ValueFilter filter{options.fixtures, options.families};
    const Updater updater(sources, &cue, options, session.GetOutputBuffer(), false);
    attributePool->ForEach([&](AttributeClass& attribute) {
        if (filter.IsFor(attribute) && IsRecorded(attribute)) updater.Update(attribute);
    });
    ShowUpdated(sources);
}

void UpdateFromScreen(const UpdateSources& sources, CueClass* cue, std::uint32_t families) {
    // Only the families are set; mode, type and the rest keep their defaults. The options need a
    // name here because the updater holds a reference to them.
    const RecordOptions options{.families = families};
    const Updater updater(sources, cue, options, liveBuffer, true);
    attributePool->ForEach([&](AttributeClass& attribute) {
        if ((attribute.family & families) != 0 && IsRecorded(attribute)) updater.UpdateAsOnScreen(attribute);
    });
    ShowUpdated(sources);
}
