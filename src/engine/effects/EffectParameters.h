#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "core/EngineClock.h"
#include "effects/EffectIds.h"

/// The value of a parameter. It may be on its way to another one, and costs nothing while nobody asks for it.
class ParameterFade {
  public:
    explicit ParameterFade(std::int32_t value) : from_(value), to_(value) {}

    /// At the present tick.
    std::int32_t GetValue() const { return from_ == to_ ? to_ : GetMovingValue(); }
    std::int32_t GetEndValue() const { return to_; }
    void Start(std::int32_t value, std::int32_t fadeMs, std::int32_t delayMs);

  private:
    std::int32_t GetMovingValue() const;

    std::int32_t from_;
    std::int32_t to_;
    std::int32_t fadeMs_ = 0;
    EngineTime start_;
};

/// The parameters of a running effect. Each may have a value that the effect's cue or look recorded, and one that was
/// given since, which hides it.
class EffectParameters {
  public:
    struct Row {
        Fx::Id id;
        std::optional<ParameterFade> recorded = {};
        std::optional<ParameterFade> live = {};

        /// Every row has one of the two.
        const ParameterFade& present() const { return live ? *live : *recorded; }
    };

    /// The present value; nothing for a parameter that the effect lacks.
    std::optional<std::int32_t> Find(Fx::Id id) const {
        const auto row = std::ranges::lower_bound(rows, id, {}, &Row::id);
        return row == rows.end() || row->id != id ? std::nullopt : std::optional(row->present().GetValue());
    }
    /// The same with 0 for a missing one, which is no option.
    std::int32_t operator[](Fx::Id id) const { return Find(id).value_or(0); }
    /// In the parameter's unit: seconds, degrees, percent.
    double InUnits(Fx::Id id) const { return (*this)[id] / 1000.0; }
    /// A percentage, with 1 for 100 %.
    double AsFactor(Fx::Id id) const { return (*this)[id] / 100000.0; }

    /// A missing row is added with this live value.
    Row& FindOrAdd(Fx::Id id, std::int32_t value);

    std::vector<Row> rows;  ///< ascending by id
};
