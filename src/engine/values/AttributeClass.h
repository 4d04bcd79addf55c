#pragma once

#include <QRgb>
#include <QString>
#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "core/EngineClock.h"
#include "core/PtrMapClass.h"
#include "library/AttributeFamily.h"
#include "values/LookLayer.h"
#include "values/ValueSources.h"

class FadeClass;
class FixtureClass;
struct AttributeOptionRecord;
struct LibraryTypeAttribute;
struct SessionState;

/// The last few texts made for an attribute's values; making one takes the library, and the screen asks for the same
/// ones again and again.
class ValueTextCache {
  public:
    struct Key {
        std::int32_t value = 0;
        Handle profile;
        std::array<std::uint8_t, 2> options{};
        friend bool operator==(const Key&, const Key&) = default;
    };
    /// Null when the text is not there.
    const QString* Find(const Key& key);
    /// Replaces the text that was asked for longest ago.
    void Insert(const Key& key, const QString& text);

  private:
    struct Entry {
        Key key;
        QString text;
        std::uint64_t lastUse = 0;  ///< 0 never
    };
    std::array<Entry, 5> entries_;
    std::uint64_t uses_ = 0;
};

/// The outputs that an attribute feeds, in short: those of one lamp lie close together.
struct NearOutputs {
    static constexpr int reach = 12;

    std::uint32_t first : 19 = 0;
    std::uint32_t mask : reach = 0;   ///< a bit for each output from the first on
    std::uint32_t areTooFar : 1 = 0;  ///< some output lies beyond the mask: see AttributeClass::outputs
};

/// The state of an attribute. Every pass over the attributes reads the first line, for those that something drives also
/// the second: they fill a cache line each. What few attributes have is made when it is first needed.
struct AttributeData {
    /// Where the output came from.
    enum class Layer : std::uint8_t { None, Cue, Look, Input, Programmer, Highlight };

    FixtureClass* fixture = nullptr;           ///< null once the fixture is gone
    FadeClass* firstFade = nullptr;            ///< every fade of the attribute, ascending by handle
    AttributeOptionRecord* options = nullptr;  ///< owned by the fixture
    std::unique_ptr<LookLayerData> looks;
    std::uint32_t lastFlags = 0;  ///< ValueFlag, of the last complete evaluation
    std::int32_t defaultValue = 0;
    std::int32_t finalValue = 0;  ///< after all masters
    bool isBeingEvaluated : 1 = false;
    bool isDriven : 1 = false;      ///< on the pool's list of attributes that something drives
    bool hasColorMix : 1 = false;   ///< scripts or pictures lay a colour over it
    bool hasEffects : 1 = false;    ///< one of its fades carries a running effect
    bool showsEffects : 1 = false;  ///< the last output was moved by an effect, or still faded out the rest of one
    bool hasSetOut : 1 = false;     ///< one of its fades has begun a new movement since the last output
    bool hasLeapt : 1 = false;      ///< what cues or looks ask for isn't near that of the last output
    bool isCrowded : 1 = false;     ///< it has more than a few fades
    Layer layer = Layer::None;
    std::int8_t outputPriority = noPriority;
    std::uint8_t valueMode = 0;  ///< 1 the slots of a wheel, 2 a switch

    FadeClass* chosenFade = nullptr;    ///< the best of the cues'
    FadeClass* manualFade = nullptr;    ///< that the programmer holds
    FadeClass* outputSource = nullptr;  ///< the one of them that made the output; null for looks
    std::uint32_t flags = 0;            ///< of the evaluation that is under way
    std::int32_t chosenValue = 0;
    std::int32_t secondValue = 0;  ///< of the cue that would win without the chosen one
    std::int32_t lookValue = 0;
    std::int32_t overrideValue = 0;  ///< of the programmer, or of a highlight or flash in its place
    std::int32_t layerValue = 0;     ///< of the source that won
    std::int32_t liveValue = 0;      ///< the same with effects and the masters of looks
    std::int32_t sentValue = 0;      ///< the final value, or a parked one: what the outputs get
    NearOutputs nearOutputs;
    AttributeFamily family = controlFamily;

    std::vector<int> outputs;  ///< every output that the attribute feeds, as indices
    std::int32_t highlightValue = 80000;
    Handle shownLook;  ///< where effects show: the look or input that gives the light, also through a value that goes
    FadeClass* lookEffectFade = nullptr;  ///< brings a look's effect in
    std::int32_t shownValue = 0;          ///< where effects show: the live value before the masters of looks
    /// What the lamp showed beyond its source's value when that took over or set out. It fades out with the source's
    /// movement, but not before the ticks are over that a light has which changed hands.
    std::int32_t surplus = 0;
    std::int32_t valueUnderLook = 0;  ///< the same of the cues, while a look lies over them
    std::int8_t shownPriority = noPriority;
    std::uint8_t handOverTicks = 0;
    std::uint16_t fadeCount = 0;
    std::unique_ptr<ValueTextCache> texts;
};

/// A recorded value as a plain one. It may have referred to a look, a cue or an entry of the library.
struct ResolvedValue {
    std::int32_t value = 0;
    Handle item;  ///< the first cue or look that it referred to
    bool isResolved = false;
};

/// The value is a cue or look, whose own value for the attribute applies.
bool RefersToItem(std::int32_t value);

/// How long a value takes to get to its place.
struct ValueTimes {
    std::int32_t fadeMs = 0;
    std::int32_t delayMs = 0;
};

/// What an encoder or a typed value does to an attribute.
struct ValueAdjustment {
    enum class How { Absolute, Relative, Proportional };

    std::int32_t steps = 0;  ///< 0: the value counts
    bool isFine = false;
    std::int32_t value = 0;  ///< that of another attribute, when it is one's handle
    How how = How::Absolute;
    std::int32_t fadeMs = 0;
    std::int32_t delayMs = 0;
};

/// The times that travel with a value of the programmer; those not given stay.
struct ManualTiming {
    std::optional<std::int32_t> delayMs = {};
    std::optional<std::int32_t> timeMs = {};
    ValueAdjustment::How how = ValueAdjustment::How::Absolute;

    static constexpr std::int32_t reset = 0x01002022;  ///< in place of either: the value has no times of its own
};

/// One thing that a fixture can do: its intensity, its pan, one component of its colour. It holds every value that
/// competes for it and what became of them. Made and removed by its fixture; guarded by the engine lock.
///
/// Every tick evaluates the attributes for which something changed, in two passes: the first chooses among the sources,
/// then the running effects move, and the second works out what goes to the outputs. Whoever asks an attribute for its
/// value hears what the last complete evaluation found.
class alignas(64) AttributeClass : public HandleObjectClass, public AttributeData {
  public:
    void OnAllocate() override;
    /// Removes the attribute's fades too.
    void OnRelease() override;

    /// The id of the library's definition; several attributes of a fixture may share it.
    std::uint32_t GetAttributeId() const { return handle.attributeId() & 0xFF; }
    /// The id within the fixture's type.
    std::uint32_t GetAttributeIndex() const { return handle.attributeId(); }
    bool IsIntensity() const { return GetAttributeId() == intensityId; }
    /// As the fixture's type describes it; null when there is no type or it lacks the attribute.
    const LibraryTypeAttribute* GetLibraryDefinition() const;
    QString GetName() const;
    /// The default is a value of its own, not a reference to a colour, gobo, look or cue.
    bool HasPlainDefault() const;
    /// The type gives the values several spans, such as the ways in which a lamp flashes.
    bool HasValueRanges() const;

    /// The attribute's options, made when missing; null when the fixture is gone.
    AttributeOptionRecord* GetOptionRecord();

    void FeedOutput(int output);
    void ClearOutputs();

    // --- Its fades ---

    void AddFade(FadeClass& fade);
    void DropFade(FadeClass& fade);
    /// Its fixture has it no longer: its fades end now, and the next purge takes the attribute.
    void LeaveFixture();
    /// The fade of a buffer that belongs to the programmer, a cue list or, with a look page, to a look's effects. With
    /// no source any fade of the buffer will do, the programmer's first.
    FadeClass* FindFade(Handle buffer, Handle source) const;
    /// The same, made at the present value when missing. The components of a colour get theirs together.
    FadeClass& FindOrCreateFade(Handle buffer, Handle source, bool isAlone = false);
    /// A second one on stage for a cue list whose present one is about to go: it has stood at that value since then.
    FadeClass& AddFadeBelow(Handle cue, Handle list, std::int32_t value, StartTime start);
    /// The fade of a cue that waits for its time and will be the best of the cues' then; null when there is none.
    FadeClass* FindWaitingFade() const;
    /// Unless forced, the fixture stays selected.
    void RemoveFade(FadeClass& fade, bool isForced);

    // --- Its value in a buffer ---

    /// With effects and the masters of looks; the target is where it is going.
    std::int32_t GetCurrentValue(Handle buffer, std::int32_t* target = nullptr) const;
    std::int32_t GetTargetValue(Handle buffer) const;
    /// After all masters.
    std::int32_t GetBaseValue(Handle buffer) const;
    struct BufferValue {
        std::int32_t value = 0;
        std::uint32_t flags = 0;
    };
    /// Nothing when the buffer has no value for the attribute.
    std::optional<BufferValue> GetBufferValue(Handle buffer, bool isResolved = false) const;
    std::uint32_t GetBufferFlags(Handle buffer) const;
    bool IsStateCode(std::uint32_t code) const { return (lastFlags & ValueFlag::Direction) == code; }
    bool HasFlags(std::uint32_t mask) const { return (lastFlags & mask & ValueFlag::OfSources) != 0; }
    bool TestManualFadeFlags(Handle buffer, std::uint32_t mask) const;
    /// A value as the operator reads it; empty when the type is missing. With detail its neighbours or limits follow.
    QString GetValueText(std::int32_t value, bool withGel = false, bool isDetailed = false);
    QString GetBufferValueText(Handle buffer, bool withGel = false, bool isDetailed = false);

    /// Follows references to cues and looks, and finds the slots of the attribute's own wheel for library colours and
    /// gobos.
    ResolvedValue ResolveValueReference(std::int32_t value) const;

    // --- The programmer's values, in AttributeProgrammer.cpp ---

    /// Holds the present value, to be recorded when marked as changed. Pan and tilt are held together.
    void CaptureValue(Handle buffer, bool markChanged, SessionState* session, bool start);
    /// Sets a value by hand: the programmer holds it, as a change to be recorded. One that it didn't hold before keeps
    /// the delay and time that the attribute has in its cue.
    FadeClass& SetManualValue(Handle buffer, std::int32_t value, const ValueTimes& times = {});
    /// Makes the programmer hold the value that the attribute has, as a change to be recorded.
    FadeClass& HoldPresentValue(Handle buffer);
    /// Holds what goes with a value that was just set: the rest of a position or a colour.
    void CaptureFamily(Handle buffer);
    void SetManualTiming(SessionState& session, const ManualTiming& timing);
    /// False when there was nothing to release.
    bool ReleaseManualValue(Handle buffer, std::int32_t fadeMs, std::int32_t delayMs, bool restore);
    /// Brings the value that the console's session edits blind to the stage.
    void PushBufferValueLive(std::int32_t fadeMs);
    /// Goes back to the value before the last change by hand; called again, it returns to the changed one.
    void RestorePreManualValue(Handle buffer);
    /// Changes the value by hand and returns what it becomes.
    std::int32_t AdjustValue(SessionState& session, Handle buffer, const ValueAdjustment& adjustment);

    // --- Evaluation, in AttributeEvaluation.cpp ---

    /// The first pass: the best value of each kind of source, and the kind that wins.
    void ChooseSources();
    /// The second pass: from the value that won to the outputs.
    void ComputeOutput();
    struct ValueUnder {
        std::int32_t value = 0;
        std::int8_t priority = noPriority;  ///< of its source
        FadeClass* fade = nullptr;          ///< of the cue that it comes from
        bool isOfLook = false;
    };
    /// What the attribute will show when a fade that is being released has ended, as far as that is known now.
    ValueUnder GetValueUnder(FadeClass& going);
    /// Whose value a recording asks for.
    struct RestView {
        Handle buffer = liveBuffer;  ///< of the programmer that counts
        Handle list;                 ///< the cue list that is to get the value: its own master holds that down too
        bool withLooks = true;
    };
    struct ValueAtRest {
        std::int32_t value = 0;            ///< where it leads
        const FadeClass* fade = nullptr;   ///< that gives it: a cue's or the programmer's
        Handle look;                       ///< or the look or input that does
        const FadeClass* under = nullptr;  ///< the cue's beneath a look that leaves it a share of the light
    };
    /// What the attribute comes to when all fades have arrived and everything released is gone. Grand masters, looks
    /// that hold down, highlights and flashes don't count, nor do running effects. A halted cue list counts as it
    /// stands.
    ValueAtRest GetValueAtRest(const RestView& view) { return FindValue(view, true); }
    /// The same at this moment, also when its sources have changed since the last tick. One fade may be left out.
    std::int32_t GetPresentValue(const FadeClass* without = nullptr) { return FindValue({}, false, without).value; }
    /// The fade that gives the light soon: it was started since the last tick, or its cue waits. Null when there is
    /// none.
    const FadeClass* FindNewSource();
    /// Makes a new source or movement begin where the lamp is. What the lamp shows beyond the value of that source, say
    /// from a running effect, fades out. What a fader has done to the light since the last output stays.
    void LeadOn(FadeClass* source, std::int32_t changeByMaster = 0);
    /// What the master of a fade's playlist has done to its light since the last output.
    std::int32_t GetChangeByMaster(const FadeClass& source) const;
    /// The light of a fade with the effects that it carries and, while it is being released, those underneath; and with
    /// what else there is on the lamp.
    std::int32_t GetValueWithEffects(FadeClass& source, std::int32_t more = 0);
    /// What the lamp shows may differ from the value of its source.
    bool IsUnderEffects() const { return hasEffects || showsEffects; }
    /// A fade can go from one value to the other. It can't between two colour models, two slots of a wheel, or two
    /// entries of the library.
    bool HasWayBetween(std::int32_t a, std::int32_t b) const;
    /// Limits a computed value to what levels and colours can be; a colour gets the model of the other value.
    std::int32_t KeepInRange(std::int32_t value, std::int32_t other) const;
    /// Converts an intensity from a source of one priority to one of another, so that the lamp gives the same light: a
    /// look that holds down acts on some priorities only.
    std::int32_t MasteredAs(std::int32_t value, std::int8_t from, std::int8_t to, std::int32_t laterMs = 0) const;
    /// The intensity comes from a look that adds its light to what others give.
    bool IsLookAddingLight() const;

    /// Made when missing.
    LookLayerData& GetLooks();

  private:
    ValueAtRest FindValue(const RestView& view, bool isAtRest, const FadeClass* without = nullptr);
    void ApplyMarks();
    FadeClass* GetSource() const;
    std::int32_t GetOwnValue(const FadeClass& source) const;
    std::int32_t GetEffectsUnder(FadeClass& upper);
    void FollowSource(const FadeClass* before);
    std::int32_t GetShareOfSurplus(const FadeClass* source) const;
    std::int32_t ApplySurplus();
    std::int32_t GetLookValueOverEffects();
    std::int32_t ApplyLookEffects();
    std::int32_t ApplyLookMasters();
    std::int32_t MixInColor();
    void ApplyOptions(std::int32_t sentBefore);
    void ShowColorModel();
    void TakeFlags();
    void MarkChanged();

    std::optional<std::int32_t> AdjustGel(std::int32_t present, const ValueAdjustment& adjustment) const;
    std::int32_t StepThroughRanges(std::int32_t present, const ValueAdjustment& adjustment) const;
    std::int32_t FindAdjustedValue(std::int32_t present, const ValueAdjustment& adjustment) const;

    bool CanShowColour() const;
    std::optional<std::int32_t> ValueForColour(QRgb colour, std::int32_t reference) const;
};

static_assert(sizeof(AttributeClass) == 192, "a pass over many attributes takes as long as they are large");

/// The attributes of all patched fixtures, and the lists by which a tick evaluates only those that need it. Guarded by
/// the engine lock.
class MapAttributesClass : public PoolOf<AttributeClass> {
  public:
    MapAttributesClass() : PoolOf(5000, Handle(1)) {}

    /// The next tick evaluates the attribute; the one after it too, when asked to.
    void AddToActiveList(AttributeClass& attribute, bool twice = false);
    /// The evaluation of a tick: of the attributes on the active list and, while full passes are due, of all
    /// that something drives.
    void Evaluate();

    /// Those whose output or flags the last tick changed, for stations that follow them. Some may be
    /// listed twice, or gone by now.
    const std::vector<AttributeClass*>& changed() const { return changed_; }

  private:
    friend class AttributeClass;

    void CollectDriven();
    void AddMixedColor(const FixtureClass& fixture);

    std::vector<AttributeClass*> active_;     ///< some more than once
    std::vector<AttributeClass*> again_;      ///< for the tick after the next
    std::vector<AttributeClass*> evaluated_;  ///< by the tick that is under way
    std::vector<AttributeClass*> changed_;
    std::vector<AttributeClass*> driven_;  ///< that something drives, and some that came to rest
};

inline std::unique_ptr<MapAttributesClass> attributePool;
