/*
 * Starts a cue by turning its tracked values into fades on the live buffer, together with the
 * fades that measure its progress. StartFades builds one Start object, which lives for that call
 * and carries the list, the requested time, the filter and a single clock reading through the
 * steps. Unrecorded intensities are blocked first, then the timers start, then each value meets
 * its effect through EffectsOfStart and gets its timing by way of GetTiming. In a solo list, fades
 * left over from earlier steps are released after the new values have started, because the release
 * goes by the direction that each fade carries.
 */
#include <algorithm>
#include <map>

#include "core/EngineState.h"
#include "core/Prefetch.h"
#include "playback/CueEffects.h"
#include "playback/CueListClass.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"
#include "values/RecordedItems.h"

namespace {
constexpr int firstPart = 1;

/// Which effects the values of a cue bring in with them.
class EffectsOfStart {
  public:
    // When two effects of the cue reach the same attribute, the later one in the table wins, since
    // waiting_ holds one effect for each attribute.
    EffectsOfStart(const CueListClass& list, const CueClass& cue) : list_(list), cue_(cue) {
        for (const RowTableClass::Cell cell : cue.effects.cells()) {
            const Effect& effect = Find(Handle(cell));
            if (effect.reach.movesNoValues) fadePool->StartEffect(Continue(Handle(cell)));
            for (const Handle attribute : effect.reach.attributes) waiting_[attribute] = Continue(Handle(cell));
        }
    }

    // The cue's own effect goes before one that tracks in. It is extracted from waiting_, so the
    // closing loop of StartValues doesn't start the attribute a second time. Otherwise the cue
    // that the value comes from is asked, and the first of its tracking effects that moves the
    // attribute is taken. An empty handle means no effect.
    Handle Take(const TrackedValue& value) {
        if (value.attribute.attributeId() == panTiltModeId) return {};
        if (const auto own = waiting_.extract(value.attribute)) return own.mapped();
        const CueClass* const source = value.source == cue_.position ? nullptr : list_.GetItem(value.source);
        if (source != nullptr) {
            for (const RowTableClass::Cell effect : source->effects.cells()) {
                const EffectReach& reach = Find(Handle(effect)).reach;
                // The binary search needs the attributes from GetReach in ascending order; out of
                // order, a tracking effect could be missed.
                const bool isDriven = std::ranges::binary_search(reach.attributes, value.attribute);
                if (reach.tracks && isDriven) return Continue(Handle(effect));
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
    };

    // Asks for the reach of an effect once in a start, however many values look at it. The
    // reference stays valid while further effects are added, because the nodes of a std::map don't
    // move.
    Effect& Find(Handle effect) {
        const auto [found, isNew] = effects_.try_emplace(effect);
        if (isNew) found->second.reach = cueEffects->GetReach(effect);
        return found->second;
    }
    /// An equal effect that runs already goes on in its place.
    Handle Continue(Handle effect) {
        Handle& shown = Find(effect).shown;
        if (!shown) shown = cueEffects->ContinueRunning(effect);
        return shown;
    }

    const CueListClass& list_;
    const CueClass& cue_;
    std::map<Handle, Effect> effects_;
    // By attribute, the effects of this cue that no value has taken yet. It shrinks with each
    // Take, so waiting() is to be read after the values are through.
    std::map<Handle, Handle> waiting_;
};
}  // namespace

/// One start of a cue: its values set out, each in its own time.
class CueClass::Start {
  public:
    Start(CueClass& cue, CueListClass& list, int time, const ValueFilter& filter)
        : cue_(cue), list_(list), time_(time), filter_(filter) {}

    void BlockIntensities() const;
    void StartTimers() const;
    void StartValues(const CueState& state) const;

  private:
    AttributeTiming GetTiming(const AttributeClass& attribute, int partId, bool isFalling) const;
    // Scales only when the cue runs in its own time; with a time given for the whole start, ms
    // comes back as it is. A negative result becomes 0.
    int ScaleOwn(int ms) const;
    bool SkipVainMarks(const AttributeClass& attribute, TrackedValue& value) const;
    void StartValue(AttributeClass& attribute, const TrackedValue& value, Handle effect) const;
    void ReleaseTracked() const;

    CueClass& cue_;
    CueListClass& list_;
    const int time_;
    const ValueFilter& filter_;
    // Read once, so that the values begin at the same moment however long the loop over them
    // takes.
    const EngineTime now_ = GetEngineTimeMs();
};

// The number of full passes covers at least 50 ms and some reserve: with a loop period of 20 ms it
// is 50 / 20 + 2 = 4.
void CueClass::StartFades(const CueState& state, int time, const ValueFilter& filter) {
    CueListClass& list = *GetCueList();
    // Whatever the cue changes is to show with the next ticks.
    RequestFullPasses(50 / loopPeriodMs + 2);
    const Start start(*this, list, time, filter);
    start.BlockIntensities();
    // The flag is cleared before Run is called, so one request gives one rerun. This call then
    // ends early, and leaves the timers, values and macro below alone.
    if (std::exchange(list.run.isRerunRequested, false)) {
        Run(time, CueTime::Own, filter);
        list.Advance(false);
        return;
    }
    list.StartRunning(*this);
    start.StartTimers();
    start.StartValues(state);
    list.ChooseNextOfChase();
    if (!cueMacro.IsEmpty()) runStoredMacro(cueMacro, handle);
    list.LeadOthers(*this);
}

/// A block cue takes the intensities that it doesn't record to nothing.
void CueClass::Start::BlockIntensities() const {
    if (!IsBlock(cue_.recordMode)) return;
    const RunItemPartClass& part = cue_.parts.front();
    const TimingGroup& up = part.groups[RunItemPartClass::Up];
    const TimingGroup& down = part.groups[RunItemPartClass::Down];
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        AttributeClass* const intensity = fixture->GetIntensityAttribute();
        if (intensity == nullptr || !filter_.IsForFixture(fixture->handle)) continue;
        if (cue_.values.FindInRanges(intensity->handle.value()) >= 0) continue;
        // BlockList spares the intensities that the list records nowhere; the other block modes
        // reach each fixture that passes the filter.
        if (cue_.recordMode == RecordMode::BlockList && !list_.GetTracking().Records(intensity->handle)) continue;
        intensity->FindOrCreateFade(liveBuffer, list_.handle)
            .Start({.item = cue_.handle,
                    .endValue = 0,
                    .fadeMs = ScaleOwn(down.time == TimingGroup::asUp ? up.time : down.time),
                    .profile = up.profile});
    }
}

/// The fades that tell how far the cue is, as a whole and in its parts.
void CueClass::Start::StartTimers() const {
    const Handle item = cue_.handle;
    CueRun& run = cue_.run;
    run.timingFade.Begin(item, time_ == CueTime::Own ? list_.ScaleTime(cue_.totalTime) : time_).RemoveWhenDone();
    // Cleared before the chase check, so that a chase doesn't keep part fades from an earlier run.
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

void CueClass::Start::StartValues(const CueState& state) const {
    EffectsOfStart effects(list_, cue_);
    // The pointers are looked up beforehand so that the loop can prefetch ahead of itself.
    std::vector<AttributeClass*> attributes(state.size());
    std::ranges::transform(state, attributes.begin(),
                           [](const TrackedValue& v) { return attributePool->Find(v.attribute); });
    constexpr std::size_t far = 12;
    constexpr std::size_t near = 6;
    for (std::size_t i = 0; i < state.size(); ++i) {
        // At value 0 this fetches attribute 12, and the first fade of attribute 6. The fade comes
        // later because its address has to be read from the attribute. The last twelve values go
        // without, which costs only speed.
        if (i + far < state.size()) {
            Prefetch<3>(attributes[i + far]);
            if (attributes[i + near] != nullptr) Prefetch<4>(attributes[i + near]->firstFade);
        }
        if (attributes[i] == nullptr || !filter_.IsFor(*attributes[i])) continue;
        const Handle effect = effects.Take(state[i]);
        // A copy, since SkipVainMarks may replace value and source. The effect above goes by the
        // source before that.
        TrackedValue value = state[i];
        if (SkipVainMarks(*attributes[i], value)) StartValue(*attributes[i], value, effect);
    }
    // Has to stand between the two loops: the values that this step sets carry their direction by
    // now and stay, while the fades started below count as tracked and would be released at once.
    if (list_.IsSolo()) ReleaseTracked();
    const int upTime = ScaleOwn(cue_.parts.front().groups[RunItemPartClass::Up].time);
    for (const auto& [handle, effect] : effects.waiting()) {
        AttributeClass* const attribute = attributePool->Find(handle);
        if (attribute == nullptr) continue;
        FadeClass& fade = attribute->FindOrCreateFade(liveBuffer, list_.handle);
        // The end value is the present one, so the fade carries the effect without changing the
        // level beneath it.
        fade.Start({.item = cue_.handle,
                    .endValue = fade.GetValue(),
                    .fadeMs = upTime,
                    .direction = ValueFlag::Tracked,
                    .effect = effect});
    }
}

/// A mark that no later cue answers leaves the attribute as it was before. False when it was nothing.
bool CueClass::Start::SkipVainMarks(const AttributeClass& attribute, TrackedValue& value) const {
    // Each round asks for the position before the mark. A vain mark from position 5 gives way to
    // what stands at 4; if that is a mark from position 3, the next round asks at 2.
    while (value.value == valueOfLaterCue) {
        if (recordedItems->FindMark(list_.GetItemHandle(value.source), attribute, {})) return true;
        const auto before = list_.GetTracking().Find(value.attribute, value.source - 1);
        if (!before) return false;
        value.value = before->value;
        value.source = before->source;
    }
    return true;
}

void CueClass::Start::StartValue(AttributeClass& attribute, const TrackedValue& value, Handle effect) const {
    FadeClass& fade = attribute.FindOrCreateFade(liveBuffer, list_.handle);
    if (fade.isReleasing && !list_.IsChase()) fade.Finish();
    const int partId = cue_.GetPartId(attribute.handle);
    // The value may be a reference, so it is resolved before comparing. An intensity at 80 that
    // goes to 30 falls and takes the down timing; other attributes never count as falling.
    const bool isFalling =
        attribute.IsIntensity() && fade.GetValue() > attribute.ResolveValueReference(value.value).value;
    const AttributeTiming timing = GetTiming(attribute, partId, isFalling);
    const std::uint32_t direction = value.direction == 0 ? ValueFlag::Tracked : value.direction;
    // A step of a solo chase shows only what it sets itself.
    if (!list_.IsSolo() || direction != ValueFlag::Tracked) {
        // A time given from outside replaces the whole timing: no delay, and a linear profile.
        const bool isOwnTime = time_ == CueTime::Own;
        const Handle source = list_.GetItemHandle(value.source);
        fade.Start({.item = source ? source : cue_.handle,
                    .endValue = value.value,
                    .fadeMs = isOwnTime ? timing.time : time_,
                    .delayMs = isOwnTime ? timing.delay : 0,
                    .profile = isOwnTime ? timing.profile : linearProfile,
                    .direction = direction,
                    .effect = effect,
                    .start = now_,
                    .keepsWhileRunning = true});
    }
    // Part ids outside 2 to markPartId are kept as 1.
    fade.timingPart =
        static_cast<std::uint8_t>(partId > firstPart && partId <= RunItemPartClass::markPartId ? partId : firstPart);
    const int mark = cue_.markTable.FindInRanges(attribute.handle.value());
    fade.markValue = mark >= 0 ? cue_.markTable.GetPayload(mark)[0] : 0;
    if (timing.isOwn) {
        fade.valueDelayMs = timing.delay;
        fade.valueTimeMs = timing.time;
        fade.hasValueTiming = true;
    }
}

/// What the steps before left goes, each value in the time that this step gives it.
void CueClass::Start::ReleaseTracked() const {
    list_.ForEachFade({}, [this](FadeClass& fade) {
        // A fade that has still to begin doesn't show yet what it was started with.
        const bool isWaiting = !fade.isRunning && fade.hasStateOverride;
        const std::uint32_t direction = isWaiting ? fade.stateOverride : fade.state;
        // Fades on their way out are passed over, so that their release doesn't begin anew with
        // each step.
        if ((direction & ValueFlag::Direction) != ValueFlag::Tracked || fade.isReleasing) return;
        // What is released counts as falling, whatever the attribute.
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

/// The list's speed is for the cues' own times.
int CueClass::Start::ScaleOwn(int ms) const { return std::max(time_ == CueTime::Own ? list_.ScaleTime(ms) : ms, 0); }
