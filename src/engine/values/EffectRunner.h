#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/Handle.h"

/// What fades need to know of a running effect, and tell it.
struct EffectState {
    bool isRunning = false;
    bool isChase = false;
    std::uint32_t cycleCount = 0;  ///< the cycles begun since its start; each is a step of a chase
    std::int32_t fadeCount = 0;    ///< fades that carried the effect since it was last stepped
};

/// The running effects, as the values see them. The effects stand above the values and answer here from their start
/// on; until then nothing runs. Called under the engine lock, also in the middle of a tick.
class EffectRunner {
  public:
    virtual ~EffectRunner() = default;

    /// Null when there is no such effect.
    virtual EffectState* Find(Handle) { return nullptr; }
    /// The present value of one of an effect's parameters.
    virtual std::optional<std::int32_t> GetParameter(Handle, std::uint32_t /*parameter*/) { return {}; }
    /// Unless it runs already.
    virtual void Start(Handle) {}
    virtual void StopAll() {}
    /// Stops what a programmer's effect does; false when there was nothing to stop.
    virtual bool Stop(Handle) { return false; }
    /// Moves every running effect on to the present tick.
    virtual void StepAll() {}
};

inline EffectRunner noEffectRunner;
/// Never null.
inline EffectRunner* effectRunner = &noEffectRunner;
