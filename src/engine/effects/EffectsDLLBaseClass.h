#pragma once

#include <QString>
#include <array>
#include <optional>
#include <span>
#include <vector>

#include "effects/RunningEffectsDataClass.h"

struct EffectParameterOption {
    Fx::Id value;
    const char* name;
};

/// Holds while both parameters have these values.
struct EffectParameterCondition {
    EffectSetting a;
    EffectSetting b = {Fx::None, 0};
};

struct EffectParameterDescriptor {
    enum class Kind { Options = 1, Numeric, CueList, LookPage };
    struct Range {
        std::int32_t minValue = 0;
        std::int32_t maxValue = 0;
        std::int32_t coarseStep = 0;  ///< of one click of an encoder
        std::int32_t fineStep = 0;
        const char* unit = "";
    };

    /// The place of an option in the list; 0 for a value that is none.
    int FindOption(std::int32_t value) const;
    /// A number within its bounds; other values as they are.
    std::int32_t Limit(std::int64_t value) const;

    Kind kind;
    Fx::Id id;
    const char* name;
    std::int32_t defaultValue = 0;
    Range range = {};
    std::vector<EffectParameterCondition> conditions = {};  ///< it applies when one holds, or there are none
    std::vector<EffectParameterOption> options = {};        ///< in the order in which an encoder passes them
};

/// A parameter on an encoder. Of several on one encoder the first that applies is in force.
struct EffectEncoderAssignment {
    int encoder;  ///< 1 to 4
    Fx::Id parameter;
    Fx::Id alternate = Fx::None;  ///< what the encoder changes in its fine mode
};

struct EffectEncoderPage {
    QString name;
    std::vector<EffectEncoderAssignment> assignments;
};

struct EffectPreset {
    /// The kinds of presets that may be asked for, one bit each.
    enum Group : std::uint32_t { Functions = 1, Shapes = 2, Flickers = 4, Rainbows = 8, Always = 0 };

    const char* name;
    Group group;
    std::vector<EffectSetting> settings;
};

/// A preset as its type hands it out.
struct EffectPresetText {
    static constexpr QChar endOfNumber{1};

    QString name;
    QString text;  ///< the type's id, then pairs of parameter and value
};

/// An element's turn to be computed.
struct ElementStep {
    int index = 0;
    std::uint32_t fixture = 0;
    double size = 0;
    double phase = 0;  ///< in degrees, 0 to 360
    bool isFirstOfCycle = true;
    bool addsValue = false;   ///< the effect works upwards from the value underneath
    std::int32_t upMs = 0;    ///< how long a value takes to rise
    std::int32_t downMs = 0;  ///< and to fall
};

/// An effect type: which parameters an effect of its kind has, where they lie on the encoders, and how it computes its
/// elements. One object serves all effects of the type and never changes once it is made; what an effect needs to
/// remember is in its data. Types reach fixtures and values through EffectHostServices.h. Called under the engine lock.
class EffectsDLLBaseClass {
  public:
    using Data = RunningEffectsDataClass;
    /// What ends an effect whose duration is over.
    enum class EndMode { WhenFaded = 1, WhenFinished };

    virtual ~EffectsDLLBaseClass() = default;

    /// Moves an element to its place in the cycle. False when the remaining elements need no step in this tick.
    virtual bool ComputeElement(Data& data, const ElementStep& step) const = 0;
    /// What the operator calls the effect with its present parameters.
    virtual QString GetTypeName(const Data& data, const QString& attributeName) const = 0;
    /// Called after the elements were laid out anew.
    virtual void PrepareCycle(Data&) const {}
    virtual void BeginCycle(Data&) const {}
    /// Called when the effect stops.
    virtual void FreeInstanceData(Data& data) const { data.instanceData.reset(); }
    /// Called before a parameter gets another value. True when the type has done all that follows from the change.
    virtual bool OnParameterChange(Data&, Fx::Id) const { return false; }
    /// The present cycle's period at a rate of 100 %, for a type that times its cycles itself.
    virtual std::optional<double> OverrideCycle(Data&) const { return {}; }

    /// Null for a parameter that the type lacks.
    const EffectParameterDescriptor* FindDescriptor(Fx::Id id) const;
    /// The index counts the presets of the groups asked for; nothing past the last.
    std::optional<EffectPresetText> GetPreset(int index, std::uint32_t groups) const;
    /// One of the two chases.
    bool StepsThroughItems() const { return typeId == EffectType::Chase || typeId == EffectType::BumpChase; }

    EffectType typeId = EffectType::None;
    std::vector<EffectParameterDescriptor> descriptors;  ///< ascending by id
    std::vector<EffectEncoderPage> pages;
    std::vector<EffectPreset> presets;
    std::vector<std::uint32_t> drivenAttributes;  ///< none: the one that the effect names
    std::vector<EffectSetting> simpleDefaults;    ///< what a ready-made effect starts with
    double basePeriod = 5;                        ///< seconds, at a rate of 100 %
    EndMode endMode = EndMode::WhenFaded;

  protected:
    /// Each takes the place of an earlier one of its id.
    void AddParameters(std::vector<EffectParameterDescriptor> added);
    /// The parameters of timing, size, offset, duration and pattern, with their four pages.
    void addCommonEffectParameters(const QString& prefix, bool isAttributeBased);
    /// The name of the option that a parameter has, with a text behind it.
    QString NameOfOption(const Data& data, Fx::Id id, const QString& suffix = {}) const;
};
