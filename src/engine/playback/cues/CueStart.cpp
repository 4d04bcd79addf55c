#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "core/EngineState.h"
#include "playback/PlaybackTick.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/cues/ValueMarks.h"
#include "playback/looks/LookClass.h"
#include "playback/undo/HeldStage.h"
#include "playback/undo/Undo.h"
#include "values/AttributeRows.h"
#include "values/ColorMixing.h"
#include "values/EffectRunner.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"
#include "values/RecordedItems.h"

namespace {
constexpr int firstPart = 1;

enum class StartKind {
    Run,
    TakeOver,  ///< the cue was recorded from the stage, and the list goes to it
    Edit,      ///< the list plays it, and it has changed
};

/// Which effects the values of a cue bring in with them.
class EffectsOfStart {
  public:
    EffectsOfStart(const CueListClass& list, const CueClass& cue, const CueState& state, StartKind kind, int fadeMs)
        : list_(list), cue_(cue), state_(state), fadeMs_(fadeMs) {
        for (const RowTableClass::Cell cell : cue.effects.cells()) {
            const Effect& effect = Find(Handle(cell));
            if (effect.reach.movesNoValues && !(kind == StartKind::Edit && cueEffects->HasEnded(Handle(cell)))) {
                fadePool->StartEffect(Continue(Handle(cell)));
            }
            for (const Handle attribute : effect.reach.attributes) waiting_[attribute] = Continue(Handle(cell));
        }
    }

    Handle Take(const TrackedValue& value) {
        if (value.attribute.attributeId() == panTiltModeId) return {};
        if (const auto own = waiting_.extract(value.attribute)) return own.mapped();
        const CueClass* const source = value.source == cue_.position ? nullptr : list_.GetItem(value.source);
        if (source != nullptr) {
            for (const RowTableClass::Cell effect : source->effects.cells()) {
                const EffectReach& reach = Find(Handle(effect)).reach;
                const bool isDriven = std::ranges::binary_search(reach.attributes, value.attribute);
                if (reach.tracks && isDriven && !IsBroken(Handle(effect), value)) return Continue(Handle(effect));
            }
        }
        return {};
    }
    /// Attributes that an effect moves though the cue has no value for them.
    const std::map<Handle, Handle>& waiting() const { return waiting_; }

  private:
    struct Effect {
        EffectReach reach;
        Handle shown;
        std::optional<std::set<std::uint32_t>> brokenFixtures = {};
    };

    Effect& Find(Handle effect) {
        const auto [found, isNew] = effects_.try_emplace(effect);
        if (isNew) found->second.reach = cueEffects->GetReach(effect);
        return found->second;
    }
    /// The effect can only move all of its attributes together, and a later cue has taken one.
    bool IsBroken(Handle handle, const TrackedValue& value) {
        Effect& effect = Find(handle);
        if (!effect.reach.showsMovement) return false;
        if (!effect.brokenFixtures) {
            effect.brokenFixtures.emplace();
            for (const Handle attribute : effect.reach.attributes) {
                const TrackedValue* const tracked = FindTracked(state_, attribute);
                if (tracked != nullptr && tracked->source > value.source) {
                    effect.brokenFixtures->insert(attribute.fixtureNumber());
                }
            }
        }
        return effect.brokenFixtures->contains(value.attribute.fixtureNumber());
    }
    /// When an equal effect is running, it goes on in place of this one.
    Handle Continue(Handle effect) {
        Handle& shown = Find(effect).shown;
        if (!shown) shown = cueEffects->ContinueRunning(effect, fadeMs_);
        return shown;
    }

    const CueListClass& list_;
    const CueClass& cue_;
    const CueState& state_;
    const int fadeMs_;  ///< of the parameters
    std::map<Handle, Effect> effects_;
    std::map<Handle, Handle> waiting_;
};

/// The value that a cue gives to an attribute, perhaps through a palette.
struct Aim {
    Aim(const CueListClass& list, const AttributeClass& attribute, const TrackedValue& value) {
        isMark = value.value == valueOfLaterCue;
        const Handle cue = list.GetItemHandle(value.source);
        const auto mark = isMark ? recordedItems->FindMark(cue, attribute, {}) : std::nullopt;
        resolved = attribute.ResolveValueReference(mark ? mark->value : value.value);
    }
    /// The fade has the value, or is going there, and follows the same palette.
    bool IsThatOf(const FadeClass& fade) const {
        return IsEndOf(fade) && (isMark || fade.referredItem == resolved.item);
    }
    bool IsEndOf(const FadeClass& fade) const {
        if (fade.isReleasing || fade.isRemovedWhenDone) return false;
        const std::int32_t end = fade.GetLastEndValue();
        const bool isColor = IsColorComponent(fade.attribute->GetAttributeId());
        const bool hasModel = (resolved.value & colorModelMask) != 0;  // a colour without one has the show's
        return isColor && !hasModel ? WithoutColorModel(end) == resolved.value : end == resolved.value;
    }

    ResolvedValue resolved;
    bool isMark = false;
};

/// The fade has the effect, or had it until it ended or the operator stopped it.
bool HasHadEffect(const FadeClass& fade, Handle effect) {
    const Handle present = fade.effectIn == nullptr ? Handle() : fade.effectIn->movement.item;
    return present == effect || (!present && cueEffects->HasEnded(effect));
}

/// The lamp is dark, and is about to be lit.
bool IsComingUp(const AttributeClass& attribute) {
    AttributeClass* const intensity = attribute.fixture->GetIntensityAttribute();
    return intensity != nullptr && intensity->layerValue == 0 && intensity->GetValueAtRest({}).value != 0;
}

/// A memory or an input would show in place of the list's value, now or once it is up.
bool IsOutshone(const AttributeClass& attribute, const CueListClass& list, std::int32_t value) {
    const LookLayerData* const looks = attribute.looks.get();
    if (!attribute.IsIntensity()) {
        return looks != nullptr && looks->source && looks->entries.merged().priority < list.priority;
    }
    // A memory may still be on its way up.
    const std::int32_t own = ScaleByLevel(value, list.GetMasterLevel());
    const auto willOutshine = [own](const LookLevel& look) { return look.course.endLevel > own; };
    return attribute.lookValue > own || (looks != nullptr && std::ranges::any_of(looks->levels, willOutshine));
}

/// The time that the light of the attribute still needs, also when it was set going since the last tick. A fade that
/// was halted until now led nowhere.
ValueTimes TimesLeft(AttributeClass& attribute, const FadeClass* halted) {
    if (attribute.looks != nullptr) {
        const Handle shown = attribute.layer == AttributeData::Layer::Look ? attribute.looks->source : Handle();
        const AttributeClass::ValueAtRest rest = attribute.GetValueAtRest({});
        if (rest.fade != nullptr && rest.fade != halted && !rest.fade->IsComplete()) return TimesLeft(rest.fade);
        const LookClass* look = PtrMapClass::Find(lookPool, rest.look);
        if (look == nullptr) look = PtrMapClass::Find(lookPool, shown);
        if (look != nullptr) {
            ValueTimes times = TimesLeft(look->run.GetFade());
            // The others may still be on their way to it: where it adds light all of them, else the one that shows.
            const bool addsLight = attribute.IsLookAddingLight();
            for (const FadeClass* fade = attribute.firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
                if (fade->buffer != liveBuffer || fade == halted) continue;
                if (!addsLight && fade != attribute.outputSource) continue;
                const ValueTimes left = TimesLeft(fade);
                times.fadeMs = std::max(times.fadeMs, left.fadeMs + left.delayMs);
            }
            return times;
        }
    }
    const FadeClass* const started = attribute.FindNewSource();
    return TimesLeft(started == nullptr ? attribute.outputSource : started);
}
}  // namespace

/// One start of a cue: begins the fades of all its values. After a recording or another edit, fades that have the right
/// value go on as they are.
class CueClass::Start {
  public:
    using Kind = StartKind;

    Start(CueClass& cue, CueListClass& list, int time, const ValueFilter& filter, Kind kind = Kind::Run)
        : cue_(cue),
          list_(list),
          time_(time),
          filter_(filter),
          kind_(kind),
          start_(TakeStartTime()),
          wasHalted_(list.IsHalted()) {}

    void BlockIntensities() const;
    void StartTimers() const;
    void StartValues(const CueState& state);
    /// Releases the values that the list plays and the cue no longer has.
    void ReleaseOthers(const CueState& state, int releaseMs) const;
    /// The cue is the last one that the list has played.
    void NoteCourse() const {
        std::erase_if(list_.run.playedCues, [this](const auto& played) { return played.cue == cue_.handle; });
        list_.run.playedCues.push_back({cue_.handle, start_});
    }
    /// The longest time of the values that were started.
    int GetLongestMs() const { return longestMs_; }

  private:
    AttributeTiming GetTiming(const AttributeClass& attribute, int partId, bool isFalling) const;
    int ScaleOwn(int ms) const;
    bool SkipVainMarks(const AttributeClass& attribute, TrackedValue& value) const;
    void StartValue(AttributeClass& attribute, const TrackedValue& value, Handle effect,
                    const ValueTimes* times = nullptr) const;
    bool ReturnBelow(AttributeClass& attribute, const TrackedValue& value) const;
    void EndEffectAround(const AttributeClass& attribute, Handle effect, const FadeRequest& request) const;
    bool KeepsMove(const FadeClass& fade) const;
    bool IsReady(const FadeClass& fade, const CueState& state) const;
    bool HasLikeEffect(const FadeClass& fade, Handle effect);
    const FadeClass* FindLikeEffect(const FadeClass& fade);
    void LeadOn(AttributeClass& attribute, const TrackedValue& value, Handle effect, const CueState& state);
    void TakeFromHand(const FadeClass& manual, const TrackedValue& value, Handle effect);
    void NoteTiming(FadeClass& fade, const TrackedValue& value, const AttributeTiming& timing, int partId) const;
    void ReleaseEnded() const;

    CueClass& cue_;
    CueListClass& list_;
    const int time_;
    const ValueFilter filter_;
    const Kind kind_;
    const StartTime start_;  ///< of all its values
    const bool wasHalted_;   ///< the list, until this start
    int longestMs_ = 0;
    std::map<std::pair<Handle, Handle>, bool> likeEffects_;  ///< compared once, not for each light
};

/// so many ticks until every change of a cue is in the output
static constexpr int untilShown = 50 / loopPeriodMs + 2;

void CueClass::StartFades(const CueState& state, int time, const ValueFilter& filter) {
    CueListClass& list = *GetCueList();
    RequestFullPasses(untilShown);
    Start start(*this, list, time, filter);
    start.BlockIntensities();
    if (filter.fixtures == nullptr && !list.run.waiting.IsEmpty()) {
        list.run.waiting.Clear();
        Run(time, CueTime::Own, filter);
        list.Advance(false);
        return;
    }
    list.StartRunning(*this);
    start.StartTimers();
    start.StartValues(state);
    if (filter.fixtures == nullptr) start.NoteCourse();
    list.ChooseNextOfChase();
    list.LeadOthers(*this);
    if (!cueMacro.IsEmpty()) runStoredMacro(cueMacro, handle);  // which may take the list on
}

void CueClass::ShowEdit(int time, int releaseTime, const ValueFilter& filter) {
    CueListClass& list = *GetCueList();
    const bool isAlone = (list.chaseFlags & CueListData::PlaysCuesAlone) != 0;
    const std::optional<CueState> state = isAlone ? list.GetOwnState(position) : list.GetCueState(position);
    if (!state) return;
    RequestFullPasses(untilShown);
    if (releaseTime == CueTime::Own) releaseTime = parts.front().groups[RunItemPartClass::Up].time;
    Start start(*this, list, std::max(list.ResolveTime(time), 0), filter, Start::Kind::Edit);
    start.StartValues(*state);
    if (!isAlone && releaseTime != CueTime::KeepOthers) start.ReleaseOthers(*state, list.ResolveTime(releaseTime));
    // Fixtures that are dark from now on may get ready for the next cue.
    const CueClass* const next = list.run.activeCues.empty() ? list.PeekNextItem() : nullptr;
    if (next != nullptr) cuesToMoveInBlack.push_back(next->handle);
}

void CueClass::TakeOverStage() {
    CueListClass& list = *GetCueList();
    list.run.followTimer.Drop();
    while (!list.run.activeCues.empty()) list.RemoveActiveCue(list.run.activeCues.back());
    list.SetCurrentIndex(position);
    const std::optional<CueState> state = list.GetCueState(position);
    if (!state) return;
    RequestFullPasses(untilShown);
    Start start(*this, list, 0, {.without = &list.run.waiting}, Start::Kind::TakeOver);
    start.BlockIntensities();
    list.StartRunning(*this);
    start.StartValues(*state);
    start.ReleaseOthers(*state, 0);
    start.NoteCourse();
    run.groupFades.clear();
    run.timingFade.Begin(handle, start.GetLongestMs()).RemoveWhenDone();
    list.ChooseNextOfChase();
    list.LeadOthers(*this);
    if (!cueMacro.IsEmpty()) runStoredMacro(cueMacro, handle);  // which may take the list on
}

/// A block cue takes the intensities that it doesn't record to nothing.
void CueClass::Start::BlockIntensities() const {
    if (!IsBlock(cue_.recordMode)) return;
    const RunItemPartClass& part = cue_.parts.front();
    const TimingGroup& up = part.groups[RunItemPartClass::Up];
    const TimingGroup& down = part.groups[RunItemPartClass::Down];
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        AttributeClass* const intensity = fixture->GetIntensityAttribute();
        if (intensity == nullptr || !filter_.IsFor(*intensity)) continue;
        if (cue_.values.FindInRanges(intensity->handle.value()) >= 0) continue;
        const CueTracking& tracking = list_.GetTracking();
        const bool isOfList =
            tracking.Records(intensity->handle) && !tracking.IsLeftToOthers(intensity->handle, cue_.position);
        if (cue_.recordMode == RecordMode::BlockList && !isOfList) continue;
        FadeClass& fade = intensity->FindOrCreateFade(liveBuffer, list_.handle);
        SaveTurn(fade);
        fade.Start({.item = cue_.handle,
                    .endValue = 0,
                    .fadeMs = ScaleOwn(down.time == TimingGroup::asUp ? up.time : down.time),
                    .profile = up.profile,
                    .start = start_});
    }
}

/// Starts the fades that show how far the cue and its parts are.
void CueClass::Start::StartTimers() const {
    const Handle item = cue_.handle;
    CueRun& run = cue_.run;
    run.timingFade.Begin(item, time_ == CueTime::Own ? list_.ScaleTime(cue_.totalTime) : time_).RemoveWhenDone();
    run.groupFades.clear();
    if (list_.IsChase()) return;
    for (const RunItemPartClass& part : cue_.parts) {
        for (int group = 0; group < RunItemPartClass::GroupCount; ++group) {
            const TimingGroup& timing = part.groups[static_cast<std::size_t>(group)];
            if (!timing.IsSet()) continue;
            CueRun::GroupFade& shown =
                run.groupFades.emplace_back(part.partId, static_cast<RunItemPartClass::Group>(group));
            shown.fade.Begin(item, ScaleOwn(timing.time), ScaleOwn(timing.delay));
        }
    }
}

void CueClass::Start::StartValues(const CueState& state) {
    const int upTime = ScaleOwn(cue_.parts.front().groups[RunItemPartClass::Up].time);
    const bool hasGivenTime = kind_ == Kind::Run && time_ != CueTime::Own;
    EffectsOfStart effects(list_, cue_, state, kind_, hasGivenTime ? std::max(time_, 0) : upTime);
    const auto attributeOf = [](const TrackedValue& value) { return attributePool->Find(value.attribute); };
    ForEachWithAttribute(state, attributeOf, [&](TrackedValue value) {
        AttributeClass* const attribute = attributeOf(value);
        if (attribute == nullptr || !filter_.IsFor(*attribute)) return;
        const Handle effect = effects.Take(value);
        if (!SkipVainMarks(*attribute, value)) return;
        if (kind_ != Kind::Run) return LeadOn(*attribute, value, effect, state);
        const bool mayReturn = !cue_.markTable.IsEmpty() && !effect && filter_.fixtures == nullptr;
        if (!mayReturn || !ReturnBelow(*attribute, value)) StartValue(*attribute, value, effect);
    });
    if (kind_ == Kind::Run && (list_.IsSolo() || !cue_.markTable.IsEmpty())) ReleaseEnded();
    const CueTracking& tracking = list_.GetTracking();
    for (const auto& [handle, effect] : effects.waiting()) {
        AttributeClass* const attribute = attributePool->Find(handle);
        if (attribute == nullptr || !filter_.IsFor(*attribute)) continue;
        FadeClass& fade = attribute->FindOrCreateFade(liveBuffer, list_.handle);
        if (kind_ != Kind::Run && HasHadEffect(fade, effect)) continue;
        const std::optional<TrackedValue> tracked = tracking.Find(handle, cue_.position);
        SaveTurn(fade);
        fade.Start({.item = cue_.handle,
                    .endValue = tracked ? tracked->value : fade.GetValue(),
                    .fadeMs = upTime,
                    .direction = ValueFlag::Tracked,
                    .effect = effect,
                    .start = start_});
    }
}

/// A mark asks for the value of a later cue. If no cue has one, the attribute stays as it was before; false when
/// nothing had set it.
bool CueClass::Start::SkipVainMarks(const AttributeClass& attribute, TrackedValue& value) const {
    if (value.value != valueOfLaterCue) return true;
    const CueTracking& tracking = list_.GetTracking();
    const bool hasLater = tracking.FindNextUnmarked(value.attribute, value.source + 1).has_value();
    while (value.value == valueOfLaterCue) {
        if (hasLater && recordedItems->FindMark(list_.GetItemHandle(value.source), attribute, {})) return true;
        const auto before = hasLater ? tracking.Find(value.attribute, value.source - 1)
                                     : tracking.FindUnderMarks(value.attribute, value.source);
        if (!before) return false;
        value.value = before->value;
        value.source = before->source;
    }
    return true;
}

/// The lamp has got ready in the dark for a later cue, or does so. A move that was halted on its way ends when this
/// start sets the list going again: the operator may have lit the lamp meanwhile.
bool CueClass::Start::KeepsMove(const FadeClass& fade) const {
    const bool isFreed = wasHalted_ && !list_.IsHalted() && !fade.IsComplete();
    return (fade.state & ValueFlag::Marked) != 0 && !isFreed;
}

/// The lamp stays where it has got ready for a later cue, also when the operator has lit it since; but not if the
/// programmer has brought it back and this cue now lights it.
bool CueClass::Start::IsReady(const FadeClass& fade, const CueState& state) const {
    if (!KeepsMove(fade)) return false;
    const FadeClass* const manual = fade.attribute->FindFade(liveBuffer, manualSource);
    if (manual == nullptr || (manual->state & ValueFlag::Held) == 0) return true;
    const AttributeClass* const intensity = fade.attribute->fixture->GetIntensityAttribute();
    const TrackedValue* const level = intensity == nullptr ? nullptr : FindTracked(state, intensity->handle);
    return level == nullptr || level->value == 0;
}

/// The value carries an effect like this one, or none if there is none.
bool CueClass::Start::HasLikeEffect(const FadeClass& fade, Handle effect) {
    const Handle present = fade.effectIn == nullptr ? Handle() : fade.effectIn->movement.item;
    const auto [found, isNew] = likeEffects_.try_emplace({present, effect});
    if (isNew) found->second = cueEffects->IsLike(present, effect);
    return found->second;
}

/// The fade of another playlist from which this one takes the light, when it brings in an effect like this one's. Where
/// light is added, each playlist keeps its own.
const FadeClass* CueClass::Start::FindLikeEffect(const FadeClass& fade) {
    const AttributeClass& attribute = *fade.attribute;
    const FadeClass* const shown = attribute.outputSource;
    if (fade.effectIn == nullptr || shown == nullptr || shown == &fade || !shown->IsOfCue()) return nullptr;
    if (attribute.IsIntensity() && (fade.cueList->isHtp || shown->cueList->isHtp)) return nullptr;
    if (!attribute.HasWayBetween(shown->GetValue(), fade.GetValue())) return nullptr;
    return HasLikeEffect(*shown, fade.effectIn->movement.item) ? shown : nullptr;
}

/// Brings a value in line with the changed cue, without a step in the light. What the list plays already goes on, what
/// others hide changes at once, and all else sets out from where the light is, in the time that it still needs.
void CueClass::Start::LeadOn(AttributeClass& attribute, const TrackedValue& value, Handle effect,
                             const CueState& state) {
    const std::uint32_t direction = value.direction == 0 ? ValueFlag::Tracked : value.direction;
    if (list_.IsSolo() && direction == ValueFlag::Tracked) return;
    const Aim aim(list_, attribute, value);
    if (!aim.resolved.isResolved) return;
    const FadeClass* const manual = attribute.FindFade(liveBuffer, manualSource);
    const bool isHeld = attribute.TestManualFadeFlags(liveBuffer, ValueFlag::Held);
    const bool isGiven = isHeld && (manual->state & ValueFlag::Stored) != 0 && aim.IsEndOf(*manual);
    // The light would change if the programmer let go, so it keeps the value. A halted list couldn't lead it on.
    const bool isKept = isGiven && (IsOutshone(attribute, list_, std::min(aim.resolved.value, manual->GetValue())) ||
                                    !HasLikeEffect(*manual, effect) || (list_.IsHalted() && !manual->IsComplete()));
    if (isGiven && !isKept) return TakeFromHand(*manual, value, effect);
    const bool isNew = attribute.FindFade(liveBuffer, list_.handle) == nullptr;
    FadeClass& fade = attribute.FindOrCreateFade(liveBuffer, list_.handle);
    const bool isSameEffect = HasHadEffect(fade, effect);
    const bool isUnderLook = attribute.layer == AttributeData::Layer::Look && !attribute.IsLookAddingLight();
    // Another playlist that was edited first may have just taken the light over from the programmer.
    const FadeClass* const chosen = attribute.chosenFade;
    const bool isUnderOtherList = !fade.isWaiting && chosen != nullptr && chosen != &fade && chosen->IsOfCue() &&
                                  !chosen->isReleasing && !chosen->cueList->isHtp && !list_.htp;
    const bool isCovered = isHeld || fade.IsCovered() || (kind_ == Kind::Edit && (isUnderLook || isUnderOtherList));
    // A cue that has recorded the whole stage takes over what covers its values, one that recorded changes doesn't.
    const bool takesAllOver = kind_ == Kind::TakeOver && cue_.recordMode != RecordMode::Delta;
    if (!isNew && isSameEffect && !(takesAllOver && isCovered)) {
        if (aim.IsThatOf(fade)) {
            const Handle source = list_.GetItemHandle(value.source);
            fade.SetSource(source ? source : cue_.handle, list_.handle);
            fade.state = (fade.state & ~ValueFlag::Direction) | direction;
            longestMs_ = std::max(longestMs_, fade.GetLeftMs());
            const int partId = cue_.GetPartId(attribute.handle);
            return NoteTiming(fade, value, GetTiming(attribute, partId, false), partId);
        }
        if (!aim.isMark && IsReady(fade, state) && !IsComingUp(attribute)) return;
    }
    // A value that another source hides changes at once, and stays hidden.
    const bool endsEffect = !effect && !isSameEffect;
    const bool isHiddenEdit = kind_ == Kind::Edit && isCovered && (!endsEffect || isHeld || isUnderOtherList);
    if ((isKept || isHiddenEdit) && !aim.isMark) {
        fade.RestAt(value.value);
        fade.state &= ~ValueFlag::Marked;
        if (!isSameEffect) fade.RestUnder(effect);
        return fade.SetSource(list_.GetItemHandle(value.source), list_.handle);
    }
    const FadeClass* const started = attribute.FindNewSource();
    const bool isHidden = started != nullptr && started != &fade;
    if (isHidden && fade.hasEffects) fade.RestUnder({});  // nobody sees the effects that the value had
    // No item can hold an effect that a halted list shows in part. The light leads on to it when the list does.
    const bool isHaltedUnderway = list_.IsHalted() && effect && fade.hasEffects && !fade.IsComplete();
    ValueTimes times = TimesLeft(attribute, wasHalted_ ? &fade : nullptr);
    if (isHaltedUnderway) times = {fade.GetRemainingFadeMs(), 0};
    const bool isUnderway = times.fadeMs + times.delayMs > 0;
    times.fadeMs = std::max(times.fadeMs, time_);
    longestMs_ = std::max(longestMs_, times.fadeMs + times.delayMs);
    StartValue(attribute, value, effect, &times);
    if (!isHidden && times.fadeMs > 0 && times.delayMs == 0) {
        if (const FadeClass* const other = FindLikeEffect(fade)) fade.LeadOnWithEffect(*other);
    }
    // A halted list never gets there by fading, but a light that others were moving goes on.
    if (!list_.IsHalted() || aim.isMark || isHaltedUnderway) return;
    if (isUnderway) return fade.GoOnWhileHalted();
    fade.RestAt(value.value);
    fade.RestUnder(effect);
}

/// The list leads on the light of a value that the programmer gave to the cue, not what another playlist has under it.
void CueClass::Start::TakeFromHand(const FadeClass& manual, const TrackedValue& value, Handle effect) {
    AttributeClass& attribute = *manual.attribute;
    FadeClass& fade = attribute.FindOrCreateFade(liveBuffer, list_.handle);
    if (fade.hasEffects) fade.RestUnder({});  // nobody sees the effects that the value had
    const ValueTimes times = TimesLeft(&manual);
    longestMs_ = std::max(longestMs_, times.fadeMs + times.delayMs);
    const std::int32_t shown = manual.GetValue();
    const std::int32_t moved = effect ? manual.effectIn->GetValue() : 0;
    StartValue(attribute, value, effect, &times);
    if (times.fadeMs > 0 && times.delayMs == 0 && !fade.IsInOtherModel(shown)) {
        fade.startValue = fade.currentValue = fade.TakeOver(shown, ProgrammerPriority());
        fade.movement.elapsedMs = 1;
        if (effect) fade.BringIn(effect, fade.TakeOver(moved, ProgrammerPriority()));
    }
    if (!list_.IsHalted() || value.value == valueOfLaterCue) return;
    fade.RestAt(value.value);  // which it would never reach by fading
    fade.RestUnder(effect);
}

void CueClass::Start::ReleaseOthers(const CueState& state, int releaseMs) const {
    std::vector<FadeClass*> gone;
    TrackedCursor tracked(state);
    // An effect of this cue or an earlier one may move attributes for which no cue has a value.
    const auto isMoved = [this](const FadeClass& fade) {
        if (!fade.hasEffects || fade.effectIn == nullptr) return false;
        if (effectRunner->Find(fade.effectIn->movement.item) == nullptr) return false;
        const CueClass* const owner = list_.FindCue(fade.movement.item);
        return owner != nullptr && owner->position <= cue_.position;
    };
    list_.ForEachFade(filter_, [&](FadeClass& fade) {
        const bool isStaying = fade.isReleasing || IsReady(fade, state) || isMoved(fade);
        if (!isStaying && !tracked.Has(fade.attribute->handle)) gone.push_back(&fade);
    });
    for (FadeClass* fade : gone) fade->Release(fade->IsCovered() ? 0 : std::max(releaseMs, 0), 0, {}, false);
}

void CueClass::Start::StartValue(AttributeClass& attribute, const TrackedValue& value, Handle effect,
                                 const ValueTimes* times) const {
    const std::uint32_t direction = value.direction == 0 ? ValueFlag::Tracked : value.direction;
    // A step of a solo chase shows only what it sets itself.
    const bool isShown = !list_.IsSolo() || direction != ValueFlag::Tracked;
    if (!isShown && attribute.FindFade(liveBuffer, list_.handle) == nullptr) return;
    FadeClass& fade = attribute.FindOrCreateFade(liveBuffer, list_.handle);
    if (fade.isReleasing && !list_.IsChase()) fade.Finish();
    const int partId = cue_.GetPartId(attribute.handle);
    const bool isFalling =
        attribute.IsIntensity() && fade.GetValue() > attribute.ResolveValueReference(value.value).value;
    const AttributeTiming timing = GetTiming(attribute, partId, isFalling);
    if (isShown) {
        const bool isOwnTime = time_ == CueTime::Own;
        const ValueTimes own = isOwnTime ? ValueTimes{timing.time, timing.delay} : ValueTimes{time_, 0};
        const Handle source = list_.GetItemHandle(value.source);
        const FadeRequest request{.item = source ? source : cue_.handle,
                                  .endValue = value.value,
                                  .fadeMs = times != nullptr ? times->fadeMs : own.fadeMs,
                                  .delayMs = times != nullptr ? times->delayMs : own.delayMs,
                                  .profile = isOwnTime ? timing.profile : linearProfile,
                                  .direction = direction,
                                  .effect = effect,
                                  .start = start_,
                                  .keepsWhileRunning = true};
        const Handle lost = fade.effectIn == nullptr || effect ? Handle() : fade.effectIn->movement.item;
        SaveTurn(fade);
        fade.Start(request);
        if (lost) EndEffectAround(attribute, lost, request);
    }
    NoteTiming(fade, value, timing, partId);
}

/// The list has a value again as it had it before the last cues: below all that has come up since. The light of those
/// cues goes. False for values that don't come back.
bool CueClass::Start::ReturnBelow(AttributeClass& attribute, const TrackedValue& value) const {
    const Handle origin = value.value == valueOfLaterCue ? Handle() : FindReturning(cue_, attribute.handle);
    const std::optional<StartTime> turn = origin ? list_.FindTurn(origin) : std::nullopt;
    if (!turn) return false;
    FadeClass* const last = attribute.FindFade(liveBuffer, list_.handle);
    const bool isAlone =
        last == nullptr || (attribute.looks == nullptr && attribute.firstFade->nextOfAttribute == nullptr);
    // A lamp that has got ready for this cue in the dark begins anew, so that it can get ready for the next one.
    const bool isOnItsWay = last != nullptr && !last->hasEffects && !last->hasPending &&
                            (last->state & ValueFlag::Marked) == 0 && Aim(list_, attribute, value).IsThatOf(*last);
    if (isAlone && isOnItsWay) {  // and arrives in the time that it has
        last->SetSource(cue_.handle, list_.handle);
        last->state = (last->state & ~ValueFlag::Direction) | value.direction;
        last->MoveStart(*turn);
        return true;
    }
    const bool hasItsTurn = last != nullptr && !last->isReleasing && last->start <= *turn;
    const bool addsLight = attribute.IsIntensity() && list_.htp;  // whatever its place
    if (isAlone || hasItsTurn || addsLight) {  // no light of the list has to go out over that of others
        StartValue(attribute, value, {});
        FadeClass& fade = attribute.FindOrCreateFade(liveBuffer, list_.handle);
        fade.hasPending ? void(fade.pendingStart = *turn) : fade.MoveStart(*turn);
        return true;
    }
    FadeClass& returned = attribute.AddFadeBelow(cue_.handle, list_.handle, value.value, *turn);
    returned.state = (returned.state & ~ValueFlag::Direction) | value.direction;
    const int partId = cue_.GetPartId(attribute.handle);
    const bool isFalling = attribute.IsIntensity() && last->GetValue() > attribute.GetValueUnder(*last).value;
    const AttributeTiming timing = GetTiming(attribute, partId, isFalling);
    NoteTiming(returned, value, timing, partId);
    const bool isCovered = last->IsCovered();
    last->Release(isCovered ? 0 : timing.time, isCovered ? 0 : timing.delay, cue_.handle, false);
    return true;
}

/// An effect that moves attributes of a fixture together has lost one of them. It ends on the others too, which return
/// to their values, or the lamp would stay wherever the effect had left it.
void CueClass::Start::EndEffectAround(const AttributeClass& attribute, Handle effect,
                                      const FadeRequest& request) const {
    const EffectState* const running = effectRunner->Find(effect);
    if (running == nullptr || running->isChase) return;
    for (AttributeClass* other : attribute.fixture->attributes) {
        if (other == &attribute) continue;
        FadeClass* const fade = other->FindFade(liveBuffer, list_.handle);
        if (fade == nullptr || fade->effectIn == nullptr || fade->effectIn->movement.item != effect) continue;
        FadeRequest own = request;
        own.item = fade->movement.item;
        own.endValue = fade->GetLastEndValue();
        own.direction = ValueFlag::Tracked;
        SaveTurn(*fade);
        fade->Start(own);
    }
}

/// Notes the times of the value, for when it is recorded again.
void CueClass::Start::NoteTiming(FadeClass& fade, const TrackedValue& value, const AttributeTiming& timing,
                                 int partId) const {
    fade.timingPart =
        static_cast<std::uint8_t>(partId > firstPart && partId <= RunItemPartClass::markPartId ? partId : firstPart);
    const int row = cue_.markTable.FindInRanges(fade.attribute->handle.value());
    const Handle mark(row >= 0 ? cue_.markTable.GetPayload(row)[0] : 0);
    fade.markValue = mark.kind() == HandleKind::Cue ? 0 : mark.value();  // that one is about this cue alone
    if (timing.isOwn) {
        fade.valueDelayMs = timing.delay;
        fade.valueTimeMs = timing.time;
    } else if (fade.valueTimeMs >= 0) {  // perhaps from another cue than the value, or taken out since
        const CueClass* const source = list_.GetItem(value.source);
        const AttributeTiming own =
            source == nullptr ? AttributeTiming() : source->GetAttributeTiming(*fade.attribute, partId, false);
        fade.valueDelayMs = own.isOwn ? ScaleOwn(own.delay) : -1;
        fade.valueTimeMs = own.isOwn ? ScaleOwn(own.time) : -1;
    }
}

/// Releases what the cue leaves to others, and in a solo chase what the steps before have set, each value in the time
/// that this cue gives it.
void CueClass::Start::ReleaseEnded() const {
    list_.ForEachFade(filter_, [this](FadeClass& fade) {
        // A fade that hasn't begun yet still has the direction of its last movement.
        const bool isWaiting = (!fade.isRunning || fade.hasPending) && fade.hasStateOverride;
        const std::uint32_t direction = isWaiting ? fade.stateOverride : fade.state;
        const bool isTracked = list_.IsSolo() && (direction & ValueFlag::Direction) == ValueFlag::Tracked;
        if (fade.isReleasing || !(isTracked || IsLeftToOthers(cue_, fade.attribute->handle))) return;
        const AttributeTiming timing = GetTiming(*fade.attribute, cue_.GetPartId(fade.attribute->handle), true);
        fade.Release(timing.time, timing.delay, cue_.handle, false);
    });
}

AttributeTiming CueClass::Start::GetTiming(const AttributeClass& attribute, int partId, bool isFalling) const {
    AttributeTiming timing = cue_.GetAttributeTiming(attribute, partId, isFalling);
    if (!list_.IsChase()) {
        timing.time = ScaleOwn(timing.time);
        timing.delay = ScaleOwn(timing.delay);
    } else if (productMode) {
        timing.time = list_.GetChaseFadeMs();
        timing.delay = 0;
    }
    return timing;
}

/// The list's speed changes only the cues' own times.
int CueClass::Start::ScaleOwn(int ms) const { return std::max(time_ == CueTime::Own ? list_.ScaleTime(ms) : ms, 0); }
