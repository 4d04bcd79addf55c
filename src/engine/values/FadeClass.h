#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "core/PtrMapClass.h"
#include "core/StartTime.h"
#include "library/ProfileClass.h"
#include "values/ValueSources.h"

class AttributeClass;
class FadeClass;
struct CueListState;
struct EffectState;
enum class ColorModel : int;

/// In place of an end value: the one that the attribute will have in a later cue.
inline constexpr std::int32_t valueOfLaterCue = 0x7FFFFFFF;

/// What a fade is asked to do.
struct FadeRequest {
    Handle item = {};  ///< what drives the value: a cue, a look, an effect, the programmer
    std::int32_t endValue = 0;
    std::int32_t fadeMs = 0;
    std::int32_t delayMs = 0;
    Handle profile = linearProfile;
    std::uint32_t direction = 0;          ///< shown to the operator in place of the true one
    Handle effect = {};                   ///< a running effect that the movement brings in
    std::optional<StartTime> start = {};  ///< one for all that start together; else the fade takes its own
    bool keepsWhileRunning = false;       ///< a running fade that will have the value in time anyway goes on
    bool keepsWhenDone = false;           ///< a fade that has the value already is left alone
    bool isRelease = false;  ///< the value is released, and keeps its rank among the others until it is gone
};

/// One movement of a fade: where it goes, how, and who wants it.
struct FadeMovement {
    std::int32_t endValue = 0;
    std::int32_t delayMs = 0;
    std::int32_t fadeMs = 0;
    std::int32_t elapsedMs = 1;  ///< since the start, the delay included
    Handle item;
    Handle parent;  ///< the list or page of that item
    Handle profile = linearProfile;
    Handle effect;

    std::int32_t TotalMs() const { return delayMs + fadeMs; }
};

/// The state of a fade; as it stands here it is complete and does nothing. Each group fills a cache line: the choice of
/// values reads the first one only, moving the fade takes the second one too, and starting it the fourth.
struct FadeData {
    AttributeClass* attribute = nullptr;   ///< null for masters, levels and the parameters of effects
    FadeClass* nextOfAttribute = nullptr;  ///< the attribute's next fade
    CueListState* cueList = nullptr;       ///< whose cues move the fade
    StartTime start;
    std::uint32_t state = 0;  ///< the lower flags of ValueFlag
    Handle buffer;
    std::int32_t currentValue = 0;
    bool isRunning : 1 = true;  ///< the movement has begun; until then startValue is the present one
    bool isRemovedWhenDone : 1 = true;
    bool isReleasing : 1 = false;
    bool hasPending : 1 = false;
    bool wasPaused : 1 = false;
    bool hasArc : 1 = false;  ///< pan and tilt: arcStart and arcEnd are known
    bool hasStateOverride : 1 = false;
    bool hasEffects : 1 = false;    ///< effectIn or effectOut
    bool waitsForLamp : 1 = false;  ///< set at once, but the lamp is still on its way in the dark
    bool isActive : 1 = false;      ///< on the pool's list of active fades; outlives the fade's return to the pool
    bool hasHandedOver : 1 = true;  ///< effectIn and effectOut are those of the present movement
    bool isWaiting : 1 = false;     ///< in its delay, and the light isn't its own: until then it counts as not there
    bool isLifted : 1 = false;      ///< left out for a moment, to see what lies underneath
    bool outrunsHalt : 1 = false;   ///< goes on although its list is halted
    std::uint8_t timingPart = 0;    ///< the part of the cue that started the fade
    enum class Source : std::uint8_t { Other, Cue, Programmer } source = Source::Other;

    FadeMovement movement;
    std::int32_t startValue = 0;
    std::int32_t percentComplete = 0;  ///< of the time, in thousandths of a percent
    EngineTime lastStep;
    /// What brings a running effect into the value, and what takes the one before out.
    FadeClass* effectIn = nullptr;
    FadeClass* effectOut = nullptr;

    FadeMovement pending;  ///< takes over when its delay has passed, or the movement ends in the light
    StartTime pendingStart;
    EngineTime pausedSince;
    std::chrono::milliseconds pausedTotal{};
    std::int32_t previousValue = 0;  ///< of a look's or page's level, at the last tick
    std::uint32_t effectStep = 0;    ///< the chase's step when an effect's fade was started

    std::uint32_t stateOverride = 0;
    std::int32_t preManualValue = noPreManualValue;
    std::int32_t beginEndValue = 0;  ///< the end value when the movement began
    std::int32_t effectShare = 0;    ///< of an effect's fade: its share when the movement of its carrier began; of a
                                     ///< value that goes: the share of the effects under it when its movement began
    std::int32_t effectBase = 0;     ///< the value that the effect worked on at that time
    std::int32_t valueDelayMs = -1;  ///< the value's own times, which travel with it
    std::int32_t valueTimeMs = -1;
    Handle releasedParent;
    Handle referredItem;  ///< the cue or look that the value refers to
    Handle markCue;       ///< the cue that moves the dark lamp ahead, and the one that it does it for
    Handle markedForCue;
    std::uint32_t markValue = 0;  ///< not 0: the value stays in its cue even where it changes nothing

    double arcStart = 0;  ///< pan: x, tilt: y of the point where the beam meets the floor
    double arcEnd = 0;

    static constexpr std::int32_t noPreManualValue = -1000123;
};

/// The one moving value of the engine. It runs from one value to another over a delay and a time; what shall change
/// on stage, masters and levels of looks included, is a fade. Values are thousandths of a percent or of a degree; a
/// colour component carries its model. Guarded by the engine lock.
class alignas(64) FadeClass : public HandleObjectClass, public FadeData {
  public:
    void OnAllocate() override;
    /// Leaves its attribute, and removes the fades that bring effects into it.
    void OnRelease() override;

    /// Starts the fade, or turns it towards a new value from where it stands. With a delay, a moving fade goes on
    /// until the delay has passed. False when nothing was started.
    bool Start(const FadeRequest& request);
    /// Fades the attribute back to what lies underneath, and removes the fade then. False when it went at once.
    bool Release(std::int32_t fadeMs, std::int32_t delayMs, Handle item, bool toChosenValue);
    /// Advances the fade to a moment.
    void Step(EngineTime now);
    /// The time is over.
    void Finish();
    /// The value jumps, and the movement goes on from there.
    void SetValueNow(std::int32_t value);
    /// The value stands there as if it had always done so.
    void RestAt(std::int32_t value);
    void RemoveWhenDone();
    /// The fade has its place among the others as if it had started then; its movement goes on as it is.
    void MoveStart(StartTime moment);
    /// Drops a value of the programmer. The fade only goes on to mark its fixture as selected.
    void ReduceToMark();
    /// The list is halted, but this movement leads on a light that others were moving: it goes to its end.
    void GoOnWhileHalted();
    /// What drives the value, and the list or page of it.
    void SetSource(Handle item, Handle parent);
    /// The value that this fade must have to give the light that a source of another priority shows: looks that hold
    /// down act on some priorities only.
    std::int32_t TakeOver(std::int32_t shown, std::int8_t priority, std::int32_t laterMs = 0) const;
    /// The value is a colour in another model than the fade's end, so that it can't fade from there.
    bool IsInOtherModel(std::int32_t value) const;

    std::int32_t GetValue() const { return isRunning ? currentValue : startValue; }
    std::int32_t GetEndValue() const { return movement.endValue; }
    /// The same once a movement that waits behind this one is through, too.
    std::int32_t GetLastEndValue() const { return hasPending ? pending.endValue : GetEndValue(); }
    /// What the value refers to, if it does; else the value.
    std::int32_t GetDisplayValue() const {
        return referredItem ? static_cast<std::int32_t>(referredItem.value()) : GetValue();
    }
    /// Where the value will be when some more time has passed, as far as that is known now.
    std::int32_t GetValueAfter(std::int32_t ms) const;
    /// The lamp gets ready in the dark: the value is already that of a later cue.
    bool IsOfLaterCue() const { return markedForCue && markedForCue == movement.item; }
    /// Until the movement is over.
    std::int32_t GetLeftMs() const { return std::max(movement.TotalMs() - movement.elapsedMs, 0); }
    /// The same once a movement that waits behind this one is through, too.
    std::int32_t GetLastLeftMs() const {
        return hasPending ? std::max(pending.TotalMs() - pending.elapsedMs, 0) : GetLeftMs();
    }
    std::int32_t GetRemainingFadeMs() const;
    std::int32_t GetRemainingDelayMs() const;
    bool IsComplete() const { return isRunning && !hasPending && movement.elapsedMs > movement.TotalMs(); }
    /// It competes for the light: it neither waits for its time, nor has a released value come to its end.
    bool IsThere() const { return !isWaiting && !(isReleasing && IsComplete()); }
    /// Set without a fade since the last tick, or for a lamp that is still on its way: the attribute doesn't show it
    /// yet.
    bool IsFresh() const;
    /// It stands still with its list.
    bool IsHalted() const;
    /// The light comes from another fade, which is not being released.
    bool IsCovered() const;
    /// Another value lies over it until it has gone in that time. A few go softly all the same, but each looks in every
    /// tick for what lies under it, so that many would hold up all light.
    bool IsLostAmongMany(std::int32_t fadeMs) const;
    /// The value with the running effects that it carries.
    std::int32_t GetValueWithEffects() const;
    /// The same with each of them at the value that it works on. By this a cue competes for the light.
    std::int32_t GetValueUnderEffects() const;
    /// The effect that the value carries once it has arrived. A halted list stays where it is: there it is the one that
    /// makes at least half of the light.
    Handle GetEffectAtRest() const;
    /// What a halted list shows, for a recording: the value beneath that effect, or else the light of this moment.
    std::int32_t GetHaltedValue() const;
    /// The effect moves the value from now on, with its whole share. It begins with the given value.
    FadeClass& BringIn(Handle effect, std::int32_t value);
    /// The movement has just begun, and its effect is like the one that another playlist's fade brings in: it goes on
    /// from there, with the light and the share of the effect that this one has.
    void LeadOnWithEffect(const FadeClass& other);
    /// For a value at rest: the effect moves it, or none does, as if that had always been so.
    void RestUnder(Handle effect);
    /// Of the effects under a value that is being released, which show the more the further it has gone.
    std::int32_t GetShareUnder() const;
    /// How much of the light one of them makes.
    std::int32_t GetEffectShare(const FadeClass& effect) const;
    /// The value that one of them works on.
    std::int32_t GetEffectBase(const FadeClass& effect) const;
    bool IsManual() const { return source == Source::Programmer; }
    bool IsOfCue() const { return source == Source::Cue; }

    /// Takes over the times that travel with the value that an attribute has in a buffer.
    void CopyValueTiming(const AttributeClass& other, Handle otherBuffer);
    /// Takes over the cue's part and the mark that a recording gives the value, if it has them.
    void CopyRecordingMarks(const FadeClass& other) {
        if (other.timingPart != 0) timingPart = other.timingPart;
        if (other.markValue != 0) markValue = other.markValue;
    }
    /// When the fade stands on the value of a cue of that list, it is shown as tracked from now on.
    void MarkUnchanged(Handle cueList);

  private:
    friend class MapFadesClass;

    // Starting and ending, in FadeClass.cpp.
    void StayUntilNextMovement();
    bool IsKept(const FadeRequest& request) const;
    bool PrepareForAttribute(FadeRequest& request);
    bool FindMark(FadeRequest& request);
    void Take(const FadeRequest& request, StartTime moment);
    /// The light is the fade's own, or only the programmer lies over it.
    bool HasLight() const;
    /// Another playlist or a memory lies over a cue's value. When the next cue has a delay, that value stays until
    /// then.
    bool IsCoveredAtRest() const;
    void CountFrom(StartTime moment);
    void CountFromPending();
    void SetOut();
    void GiveWayToCue();
    std::int32_t ValueToReturnTo();
    void End();

    // Stepping, in FadeStep.cpp.
    bool NeedsSteps() const { return !IsComplete() || effectIn != nullptr || effectOut != nullptr; }
    bool IsStandingStill(EngineTime now);
    bool WaitIsOver(EngineTime stepBefore);
    void BeginPending();
    std::optional<std::int32_t> ValueUnderneath() const;
    std::optional<std::int32_t> ValueForCue(std::int32_t onStage) const;
    void Begin();
    void BeginOnAttribute();
    void ConvertColourTriple(ColorModel model);
    void ShowDirection();
    void Move();
    std::int32_t FollowProfile(std::int32_t percent) const;
    void FollowWhatRemains(std::int32_t elapsedBefore);
    bool MoveHue(std::int32_t percent);
    bool Reach();

    FadeClass* FindPartner(const AttributeClass& part) const;
    struct PositionFades;
    PositionFades FindPositionFades() const;
    void FindArc();
    bool MoveOnArc(std::int32_t percent);

    // Running effects in the value, in FadeEffects.cpp.
    void StepEffects();
    void FollowChase(const EffectState& chase);
    void HandOverEffects(bool takesOver);
    void LeadOnFrom(std::int32_t shown);
    void DropEffect(FadeClass*& effect);
    template <class ValueOf>
    std::int32_t Mix(const ValueOf& valueOf) const;
};

/// All fades of the open show; a tick steps only the active ones. Guarded by the engine lock.
class MapFadesClass : public PoolOf<FadeClass> {
  public:
    MapFadesClass() : PoolOf(5000, Handle(0x0F000001)) {}
    /// The fade does nothing any more from now on.
    void Remove(Handle handle) override;

    /// The fade is stepped every tick until it is complete.
    void Activate(FadeClass& fade);
    /// Moves every active fade on to the present tick. Fades that stand still cost nothing.
    void StepActiveFades();
    /// Removes the fades that are done and no longer needed, after the attributes have seen their last value.
    void FinishFades();

    /// At once, or after the pass that is under way.
    void StartEffect(Handle effect);

    int activeCount() const { return static_cast<int>(active_.size()); }

  private:
    friend class FadeClass;

    std::vector<FadeClass*> active_;
    std::vector<FadeClass*> done_;        ///< may be ready to be removed
    std::vector<Handle> effectsToStart_;  ///< by fades that began during the pass
    bool isStepping_ = false;
};

inline std::unique_ptr<MapFadesClass> fadePool;
