#pragma once

#include <span>
#include <vector>

#include "playback/ValueFilter.h"

/// An item with all that refer to it, be it through others.
std::vector<Handle> FindFollowers(Handle item);

/// For a cue or look that is about to change away from the stage: memories that are up, and cues until their list next
/// runs one, keep what they have from it. Guarded by the engine lock.
void HoldOnStage(Handle item);

/// For cues and looks that are about to go, or to lose some of their values: whatever was made with them keeps the
/// values that they have now. Guarded by the engine lock.
void EndReferencesTo(std::span<const Handle> items, const ValueFilter& filter = {});
inline void EndReferencesTo(Handle item, const ValueFilter& filter = {}) { EndReferencesTo({&item, 1}, filter); }

/// What a reference comes to for an attribute, also for one that its light lacks at the moment: the light may get its
/// type back, or the console the library with that type.
ResolvedValue ResolveFor(Handle attribute, std::int32_t reference);
