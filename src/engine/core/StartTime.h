#pragma once

#include "core/EngineClock.h"

/// When something started that competes for the light. What started later has it, so no two starts have the same time,
/// also within one millisecond.
using StartTime = std::chrono::time_point<EngineClock, std::chrono::nanoseconds>;

/// The present moment, and later than every start before. Whoever starts several values together takes one for all of
/// them. Needs the engine lock.
StartTime TakeStartTime();

/// The start on the engine's clock, from which its movement counts.
constexpr EngineTime MomentOf(StartTime start) { return std::chrono::floor<EngineTime::duration>(start); }
