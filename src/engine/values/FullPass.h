#pragma once

#include <algorithm>

/// The ticks that are still to evaluate every attribute that something drives, and to compute every output, whether or
/// not something asked for it. Guarded by the engine lock.
inline int fullPassCountdown = 0;

/// For changes that reach further than one can list: a master moves, the patch changes.
inline void RequestFullPasses(int ticks) { fullPassCountdown = std::max(fullPassCountdown, ticks); }
