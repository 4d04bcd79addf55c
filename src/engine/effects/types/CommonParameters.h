#pragma once

#include "effects/EffectsDLLBaseClass.h"

// The words in which the types describe their parameters, and the parameters and pages that they share.

using EffectDescriptors = std::vector<EffectParameterDescriptor>;
using EffectConditions = std::vector<EffectParameterCondition>;

EffectParameterDescriptor OptionParameter(Fx::Id id, const char* name, std::vector<EffectParameterOption> options);
EffectParameterDescriptor NumericParameter(Fx::Id id, const char* name, std::int32_t defaultValue,
                                           const EffectParameterDescriptor::Range& range,
                                           EffectConditions conditions = {});
/// While a parameter has one of these options.
EffectConditions When(Fx::Id parameter, std::initializer_list<Fx::Id> options);

/// Ranges whose encoder goes in whole units.
constexpr EffectParameterDescriptor::Range InSteps(std::int32_t min, std::int32_t max, const char* unit = "") {
    return {min, max, 1000, 1000, unit};
}
inline constexpr auto upToFull = InSteps(0, 100000, "%");
inline constexpr EffectParameterDescriptor::Range upToAnHour{0, 3600000, 1000, 100, "s"};

/// Only types that work on the values of one attribute have Hi/Lo and Apply.
EffectDescriptors CommonParameters(bool isAttributeBased);
/// Those of the common parameters that are named.
EffectDescriptors SomeCommonParameters(std::initializer_list<Fx::Id> ids);
EffectParameterDescriptor DutyCycleParameter();

/// The four ways to give a cycle its length, on one encoder, and what else the page has.
EffectEncoderPage PageWithCycle(const QString& name, int encoder, std::vector<EffectEncoderAssignment> others);
EffectEncoderPage MainPage(const QString& name);
std::vector<EffectEncoderPage> CommonPages(const QString& prefix, bool isAttributeBased);
