#pragma once

#include <functional>
#include <span>

#include "core/PtrMapClass.h"
#include "effects/EffectsDLLBaseClass.h"
#include "records/FileObjectClass.h"

struct SessionState;

/// Two parameters for one encoder or key; either may be null.
struct EffectEncoder {
    const EffectParameterDescriptor* normal = nullptr;
    const EffectParameterDescriptor* alternate = nullptr;

    const EffectParameterDescriptor* Choose(bool isAlternate) const {
        return isAlternate && alternate != nullptr ? alternate : normal;
    }
};

/// "1/5+8", the fixtures of an effect in their order.
std::vector<std::uint32_t> ParseFixtureNumbers(const QString& text);
QString FormatFixtureNumbers(std::span<const std::uint32_t> numbers);

/// One use of an effect type on a list of fixtures. The programmer's effects belong to nobody and go when they stop;
/// those of cues and looks stay with their item and run whenever it does. Owned by the effect pool. Guarded by the
/// engine lock.
class EffectsClass : public FileObjectClass, public RunningEffectsDataClass {
  public:
    EffectsClass() : FileObjectClass("!EFX", 0) {}

    void OnAllocate() override;
    void OnRelease() override { OnAllocate(); }
    QString Read(ShowFileStream& stream, int, ShowObjectList*) override { return Transfer(stream); }
    QString Write(ShowFileStream& stream) override { return Transfer(stream); }

    /// Null for a type that this program doesn't know.
    const EffectsDLLBaseClass* GetType() const;
    /// Its cue or look has the effect. Else it only goes on there until that is next played.
    bool IsListed() const;
    /// As the operator reads it, such as "Sine on Intensity".
    QString GetTypeName() const;
    /// The ids of the attributes that the effect moves on each of its fixtures, unless it is a chase.
    std::span<const std::uint32_t> GetDrivenAttributes() const;
    /// The fixture numbers of its text, in their order.
    std::vector<std::uint32_t> ParseFixtures() const { return ParseFixtureNumbers(fixtureText); }
    /// Those over which it is laid out: a room's copy of a look reaches only the fixtures in that room.
    std::vector<std::uint32_t> ParseReachedFixtures() const;
    /// The text with just some of those. The places of the others stay empty.
    QString FormatFixturesWhere(const std::function<bool(const FixtureClass&)>& isWanted) const;
    /// As the operator reads them.
    QString GetShownFixtures() const;
    /// What the items of a chase record of its fixtures, ascending.
    std::vector<Handle> CollectChaseAttributes(bool isStored) const;
    /// What the effect moves once it runs, ascending, also on fixtures that can't do it today.
    std::vector<Handle> CollectMovedAttributes() const;

    // --- Running ---

    /// Gives the parameters their stored values, or their defaults. False for an unknown type.
    bool Prepare();
    /// The effect leaves the stage and forgets its parameters. False when it had none.
    bool ReleaseAllFades();
    /// Takes the effect out of the values of looks, and of the programmer, whose values go with it when asked to; those
    /// of cues see to that themselves. It stays in those of some attributes, given in ascending order.
    void LeaveCarriers(bool release = false, std::span<const Handle> kept = {});
    void LeaveCarriersOn(const EffectElement& element, bool release = false, std::span<const Handle> kept = {});
    /// Carries out Clear: an item's effect returns to its recorded values, one of the programmer's ends. False when
    /// there was nothing to clear.
    bool Stop();
    /// Looks for an equal effect that is running. One of a cue in the same list goes on in place of this one, with this
    /// one's values. One of another source, or with more lights, stays there, and this one runs in step with it. Null
    /// when there is none.
    EffectsClass* ContinueFromRunning(int fadeMs);
    /// It is the same effect, and runs on all lights of the other one. It may have more.
    bool RunsOnLightsOf(const StoredEffect& other) const;
    /// Starts the effect where an equal one is.
    void RunInStepWith(const EffectsClass& other);
    /// How far the other one is, on which fixtures.
    void TakeCourseOf(const EffectsClass& other);
    /// Some of the lamps show it.
    bool IsSeenOn(std::span<const std::uint32_t> fixtures) const;

    // --- Parameters, in EffectParameterChanges.cpp ---

    std::optional<std::int32_t> GetParameterValue(Fx::Id id) const { return parameters.Find(id); }
    /// A change by hand. Numbers are kept within their bounds, and only they fade.
    void SetParameter(Fx::Id id, std::int32_t value, std::int32_t fadeMs = 0, std::int32_t delayMs = 0);
    void SetParameters(std::span<const EffectSetting> settings);
    /// The same for the recorded values, as a cue changes them that takes the effect over.
    void SetRecordedParameters(const RowTableClass& values, std::int32_t fadeMs);
    void ApplySimpleDefaults();
    /// The present values count as recorded, though the effect's item may have others.
    void KeepChanges();
    /// Its item has recorded the effect anew. One of a look shows that at once, and goes on in step on the fixtures
    /// that stay. One of a cue does so when the cue runs again.
    void Follow(const StoredEffect& recorded);
    /// With these values the elements would stand as they do now.
    bool IsLaidOutBy(const RowTableClass& values) const;
    /// The effect as it would be recorded now.
    StoredEffect WithPresentValues() const;

    bool IsParameterShown(Fx::Id id) const;
    /// What an encoder, counted from 0, has on one of the type's pages with the present options.
    EffectEncoder GetEncoder(int page, int encoder) const;
    /// In the fine mode the encoder changes its second parameter, if it has one.
    void AdjustParameterByEncoder(const EffectEncoder& encoder, int steps, bool isFine);
    /// Of the present value unless another one is given; empty without a descriptor.
    QString GetParameterValueText(const EffectParameterDescriptor* descriptor,
                                  std::optional<std::int32_t> value = {}) const;

    bool changed = false;                       ///< by hand, since the effect was started or recorded
    bool isHeldBack = false;                    ///< made away from the stage: it can be shaped, and moves nothing
    Handle playedBy;                            ///< its item, or the later cue that took it over
    std::vector<std::uint32_t> sortedFixtures;  ///< of the elements

  private:
    QString Transfer(ShowFileStream& stream);
    void PrepareParameters(const EffectsDLLBaseClass& type);
    void Change(ParameterFade& fade, Fx::Id id, std::int32_t value, std::int32_t fadeMs, std::int32_t delayMs);
};

/// The effects of the open show, and which of them run.
class MapEffectsClass : public PoolOf<EffectsClass> {
  public:
    explicit MapEffectsClass(int sizeHint = 10, Handle firstHandle = Handle(0x04000001))
        : PoolOf(sizeHint, firstHandle) {}
    ~MapEffectsClass() override;

    /// Stops the effect first.
    void Remove(Handle effect) override;
    /// Null also for one that is about to be purged.
    EffectsClass* FindInUse(Handle effect) const;

    /// One that runs already begins anew.
    void StartRunningEffect(Handle effect);
    /// An effect of the programmer is deleted too. One that stops itself in its own step does so when that is over.
    void StopRunningEffect(Handle effect);
    void StopAllEffects();
    /// Called once a tick, between the two passes over the attributes.
    void StepRunningEffects();

    std::vector<Handle> runningEffects;     ///< in the order of their starts
    std::vector<Handle> programmerEffects;  ///< in the order of their making

  private:
    std::vector<Handle> walked_;
    Handle stepped_;
    bool isSteppedStopped_ = false;
};
inline std::unique_ptr<MapEffectsClass> effectPool;

/// Null for one that doesn't run, also without a show.
EffectsClass* FindRunningEffect(Handle effect);

struct ProgrammerEffect {
    EffectType type;
    std::uint32_t attributeId = 0;
    QString fixtureText;
    std::span<const EffectSetting> settings = {};
    bool addsToSession = true;
    bool replaces = false;  ///< the session forgets its other effects, which run on
};
/// Makes an effect of the programmer and starts it. Null for an unknown type.
EffectsClass* CreateProgrammerEffect(SessionState& session, const ProgrammerEffect& wanted);
/// The same, like one that an item has.
EffectsClass* CopyIntoProgrammer(SessionState& session, const StoredEffect& stored);
