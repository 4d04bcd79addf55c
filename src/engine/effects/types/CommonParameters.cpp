/*
 * Makes the parameters that effect types have in common, and the encoder pages that show them.
 * Pages refer to parameters by id alone; the conditions attached to each descriptor decide which
 * of several assignments on one encoder is in force. The small helpers at the top build those
 * conditions, CommonParameters uses them for the full list, and the page functions rely on the
 * conditions of parameters sharing an encoder to exclude each other. A new option for Cycle, Idle,
 * Size, Offset, Duration or Pattern therefore needs a look at both the conditions and the pages.
 */
#include "effects/types/CommonParameters.h"

#include <algorithm>

using namespace Fx;

namespace {
/// One of the first and one of the second.
EffectConditions Both(const EffectConditions& first, const EffectConditions& second) {
    EffectConditions rows;
    for (const EffectParameterCondition& a : first) {
        // Only the first setting of each row is used, so both arguments must be rows as When makes
        // them. One row for IdleValue and two for Time and RandomTime give two rows: IdleValue
        // with Time, and IdleValue with RandomTime.
        for (const EffectParameterCondition& b : second) rows.push_back({a.a, b.a});
    }
    return rows;
}

EffectConditions Either(EffectConditions first, const EffectConditions& second) {
    // Rows are alternatives, so joining the lists is enough.
    first.insert(first.end(), second.begin(), second.end());
    return first;
}
}  // namespace

EffectParameterDescriptor OptionParameter(Id id, const char* name, std::vector<EffectParameterOption> options) {
    // The first option becomes the default, so the order of the list matters and it must not be
    // empty. It is read before the list is moved away below.
    const std::int32_t first = options.front().value;
    return {EffectParameterDescriptor::Kind::Options, id, name, first, {}, {}, std::move(options)};
}

EffectParameterDescriptor NumericParameter(Id id, const char* name, std::int32_t defaultValue,
                                           const EffectParameterDescriptor::Range& range, EffectConditions conditions) {
    return {EffectParameterDescriptor::Kind::Numeric, id, name, defaultValue, range, std::move(conditions)};
}

// Holds when the parameter has one of the options. Each row leaves its second setting at None. An
// empty list of options would give no rows, which means that the parameter applies at all times.
EffectConditions When(Id parameter, std::initializer_list<Id> options) {
    EffectConditions rows;
    for (const Id option : options) rows.push_back({{parameter, option}});
    return rows;
}

// Some ids serve twice, as an option and as the parameter which that option brings up: Scale is a
// choice of Size and also the number shown for it. Numbers are in thousandths of their unit, so
// 360000 degrees in the table is one full turn.
EffectDescriptors CommonParameters(bool isAttributeBased) {
    constexpr auto percent = InSteps(0, 1000000, "%");
    constexpr auto idlePercent = InSteps(0, 3600000, "%");
    constexpr auto oneTurn = InSteps(0, 360000, "deg");
    constexpr auto tenTurns = InSteps(0, 3600000, "deg");
    // These two split the four options of Cycle between them, so an idle setting appears either as
    // a time or as a rate, never as both.
    const auto byTime = When(Cycle, {Time, RandomTime});
    const auto byRate = When(Cycle, {Rate, RandomRate});
    const auto idleValue = When(Idle, {IdleValue});
    // The options that spread values between a Min and a Max. IdleNone needs no number, IdleValue
    // needs one, and IdleFan uses IdleRate whatever Cycle says.
    const auto idleGraded = When(Idle, {IdleIncrease, IdleDecrease, IdleBounce, IdleHill, IdleValley, IdleRandom});
    // Every option of Size but Scale, so either Scale applies or the pair Low and High does.
    const auto sizeGraded =
        When(Size, {SizeIncrease, SizeDecrease, SizeHill, SizeValley, SizeRandomAtStart, SizeRandomEachCycle, HiLo});
    const auto offsetRandom = When(Offset, {OffsetRandomAtStart, OffsetRandomEachCycle});
    const auto durationGraded =
        When(Duration, {DurationIncrease, DurationDecrease, DurationHill, DurationValley, DurationRandom});
    // clang-format off
    EffectDescriptors parameters = {
        OptionParameter(Cycle, "Cycle",
                        {{Rate, "Rate"}, {Time, "Time"}, {RandomRate, "Random Rate"}, {RandomTime, "Random Time"}}),
        NumericParameter(Rate, "Rate", 100000, InSteps(-10000000, 10000000, "%"), When(Cycle, {Rate})),
        NumericParameter(RateMin, "Min", 50000, percent, When(Cycle, {RandomRate})),
        NumericParameter(RateMax, "Max", 100000, percent, When(Cycle, {RandomRate})),
        NumericParameter(Time, "Time", 1000, upToAnHour, When(Cycle, {Time})),
        NumericParameter(TimeMin, "Min", 1000, upToAnHour, When(Cycle, {RandomTime})),
        NumericParameter(TimeMax, "Max", 5000, upToAnHour, When(Cycle, {RandomTime})),

        OptionParameter(Idle, "Idle",
                        {{IdleNone, "None"}, {IdleValue, "Value"}, {IdleFan, "Fan"}, {IdleIncrease, "Increase"},
                         {IdleDecrease, "Decrease"}, {IdleBounce, "Bounce"}, {IdleHill, "Hill"},
                         {IdleValley, "Valley"}, {IdleRandom, "Random"}}),
        NumericParameter(IdleTime, "Time", 1000, upToAnHour, Both(idleValue, byTime)),
        NumericParameter(IdleRate, "Rate", 100000, percent, Either(When(Idle, {IdleFan}), Both(idleValue, byRate))),
        NumericParameter(IdleTimeMin, "Min", 1000, upToAnHour, Both(idleGraded, byTime)),
        NumericParameter(IdleTimeMax, "Max", 5000, upToAnHour, Both(idleGraded, byTime)),
        NumericParameter(IdleRateMin, "Min", 0, idlePercent, Both(idleGraded, byRate)),
        NumericParameter(IdleRateMax, "Max", 100000, idlePercent, Both(idleGraded, byRate)),

        OptionParameter(Size, "Size",
                        {{Scale, "Scale"}, {HiLo, "Hi/Lo"}, {SizeIncrease, "Increase"}, {SizeDecrease, "Decrease"},
                         {SizeHill, "Hill"}, {SizeValley, "Valley"}, {SizeRandomAtStart, "Random At Start"},
                         {SizeRandomEachCycle, "Random Each Cycle"}}),
        NumericParameter(Scale, "Size", 100000, percent, When(Size, {Scale})),
        NumericParameter(Low, "Low", 80000, percent, sizeGraded),
        NumericParameter(High, "High", 100000, percent, sizeGraded),
        OptionParameter(Apply, "Apply", {{AddValue, "Add Value"}, {HardValue, "Hard Value"}}),
        NumericParameter(UpFade, "Up-Fade", 0, upToAnHour),
        NumericParameter(DownFade, "Down", 0, upToAnHour),

        OptionParameter(Offset, "Offset",
                        {{Span, "Start Span"}, {Fan, "Start Fan"}, {OffsetRandomAtStart, "Random At Start"},
                         {OffsetRandomEachCycle, "Random Each Cycle"}}),
        NumericParameter(OffsetStart, "Start", 0, oneTurn, When(Offset, {Span, Fan})),
        NumericParameter(Span, "Offset", 0, oneTurn, When(Offset, {Span})),
        NumericParameter(Fan, "Offset", 360000, tenTurns, When(Offset, {Fan})),
        NumericParameter(OffsetMin, "Min", 0, tenTurns, offsetRandom),
        NumericParameter(OffsetMax, "Max", 360000, tenTurns, offsetRandom),

        OptionParameter(Duration, "Duration",
                        {{Continuous, "Continuous"}, {Count, "Count"}, {DurationTime, "Time"}, {Fx::CueTime, "Cue Time"},
                         {ActiveCue, "Active Cue"}, {DurationIncrease, "Increase"}, {DurationDecrease, "Decrease"},
                         {DurationHill, "Hill"}, {DurationValley, "Valley"}, {DurationRandom, "Random Time"}}),
        NumericParameter(Count, "Count", 10000, InSteps(0, 1000000), When(Duration, {Count})),
        NumericParameter(DurationTime, "Time", 10000, upToAnHour, When(Duration, {DurationTime})),
        NumericParameter(DurationMin, "Min", 10000, upToAnHour, durationGraded),
        NumericParameter(DurationMax, "Max", 60000, upToAnHour, durationGraded),

        OptionParameter(Pattern, "Pattern",
                        {{RepeatTimes, "Repeat xTimes"}, {MirrorTimes, "Mirror xTimes"}, {Blocks, "Blocks"},
                         {MirrorBlocks, "Mirror Blocks"}}),
        NumericParameter(Repeat, "Repeat", 1000, InSteps(1000, 1000000, "x"), When(Pattern, {RepeatTimes, MirrorTimes})),
        NumericParameter(BlockSize, "Block Size", 10000, InSteps(1000, 1000000), When(Pattern, {Blocks, MirrorBlocks})),

        OptionParameter(Release, "Release", {{ReleaseTime, "Time"}, {ReleaseRandom, "All Random"}}),
        NumericParameter(ReleaseTime, "Time", 1000, upToAnHour, When(Release, {ReleaseTime})),
        NumericParameter(ReleaseMin, "Min", 1000, upToAnHour, When(Release, {ReleaseRandom})),
        NumericParameter(ReleaseMax, "Max", 10000, upToAnHour, When(Release, {ReleaseRandom})),
    };
    // clang-format on
    if (isAttributeBased) return parameters;
    // Apply and HiLo are offered only by types that are attribute based. The conditions of Low and
    // High still name HiLo, but no option leads there any more.
    std::erase_if(parameters, [](const auto& parameter) { return parameter.id == Apply; });
    // The result of the search is used unchecked, so Size has to stay in the table above. Scale
    // stays its first option and default.
    std::erase_if(std::ranges::find(parameters, Size, &EffectParameterDescriptor::id)->options,
                  [](const EffectParameterOption& option) { return option.value == HiLo; });
    return parameters;
}

EffectDescriptors SomeCommonParameters(std::initializer_list<Id> ids) {
    EffectDescriptors parameters = CommonParameters(false);
    // The result keeps the order of the table, not that of the ids, and an id that the table lacks
    // is passed over silently. Starting from the list without attributes means that Apply can't be
    // had this way, and that Size comes without HiLo.
    std::erase_if(parameters, [&](const auto& parameter) { return std::ranges::find(ids, parameter.id) == ids.end(); });
    return parameters;
}

EffectParameterDescriptor DutyCycleParameter() {
    // Applies only to a square wave, so it belongs with a type that has the WaveFunction
    // parameter. The default is 50 %.
    return NumericParameter(DutyCycle, "Duty Cycle", 50000, upToFull, When(WaveFunction, {Square}));
}

EffectEncoderPage PageWithCycle(const QString& name, int encoder, std::vector<EffectEncoderAssignment> others) {
    // The four share one encoder because each answers to a different option of Cycle. With
    // RandomRate, for example, the encoder changes RateMax, and RateMin in its fine mode. Being in
    // front, they win over anything else that the caller puts on this encoder.
    others.insert(others.begin(),
                  {{encoder, Rate}, {encoder, RateMax, RateMin}, {encoder, Time}, {encoder, TimeMax, TimeMin}});
    return {name, std::move(others)};
}

// clang-format off
EffectEncoderPage MainPage(const QString& name) {
    // Encoders 2, 3 and 4 follow Size, Offset and Pattern in the same manner: with Offset at Fan,
    // encoder 3 changes Fan, and OffsetStart in its fine mode.
    return PageWithCycle(name, 1, {{2, Scale}, {2, High, Low},
                                   {3, Span, OffsetStart}, {3, Fan, OffsetStart}, {3, OffsetMax, OffsetMin},
                                   {4, Repeat}, {4, BlockSize}});
}

std::vector<EffectEncoderPage> CommonPages(const QString& prefix, bool isAttributeBased) {
    // Encoder 3 stays free here for Apply, which has a descriptor only in attribute-based types.
    // The flag must therefore be the one given to CommonParameters.
    EffectEncoderPage size{prefix + " Size", {{1, Size}, {2, Scale}, {2, High, Low}, {4, UpFade, DownFade}}};
    if (isAttributeBased) size.assignments.push_back({3, Apply});
    // An encoder may have nothing to do: encoder 4 of the cycle page when Idle is None, or encoder
    // 2 of the duration page when Duration is Continuous. With Idle at Increase and Cycle at Time,
    // encoder 4 changes IdleTimeMax and, in fine mode, IdleTimeMin.
    return {
        PageWithCycle(prefix + " Cycle", 2, {{1, Cycle}, {3, Idle}, {4, IdleTime}, {4, IdleRate},
                                             {4, IdleTimeMax, IdleTimeMin}, {4, IdleRateMax, IdleRateMin}}),
        size,
        {prefix + " Offset", {{1, Offset}, {2, Span, OffsetStart}, {2, Fan, OffsetStart}, {2, OffsetMax, OffsetMin},
                              {3, Pattern}, {4, Repeat}, {4, BlockSize}}},
        {prefix + " Duration", {{1, Duration}, {2, Count}, {2, DurationTime}, {2, DurationMax, DurationMin},
                                {3, Release}, {4, ReleaseTime}, {4, ReleaseMax, ReleaseMin}}},
    };
}
// clang-format on
