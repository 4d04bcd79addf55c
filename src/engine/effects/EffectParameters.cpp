/*
 * Works out fading parameter values from the engine's clock when they are asked for, and adds
 * missing rows in their sorted place.
 */
#include "effects/EffectParameters.h"

#include "core/EngineState.h"

void ParameterFade::Start(std::int32_t value, std::int32_t fadeMs, std::int32_t delayMs) {
    // GetValue() still needs the old target, so this comes before to_ is replaced.
    from_ = fadeMs > 0 || delayMs > 0 ? GetValue() : value;
    to_ = value;
    fadeMs_ = fadeMs;
    start_ = GetEngineTimeMs() + std::chrono::milliseconds(delayMs);
}

std::int32_t ParameterFade::GetMovingValue() const {
    const std::int64_t passed = (nowMs.load() - start_).count();
    if (passed < 0) return from_;
    // A fade of 0 ms ends here, before the division by its length.
    if (passed >= fadeMs_) return to_;
    return static_cast<std::int32_t>(from_ + (std::int64_t(to_) - from_) * passed / fadeMs_);
}

EffectParameters::Row& EffectParameters::FindOrAdd(Fx::Id id, std::int32_t value) {
    const auto row = std::ranges::lower_bound(rows, id, {}, &Row::id);
    // Inserting can move the other rows, so references to them don't outlast this call.
    return row != rows.end() && row->id == id ? *row : *rows.insert(row, {.id = id, .live = ParameterFade(value)});
}
