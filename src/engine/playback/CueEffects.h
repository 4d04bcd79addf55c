#pragma once

#include <vector>

#include "core/Handle.h"

class CueClass;
class RunItemClass;
struct SessionState;

/// What an effect moves when its cue runs.
struct EffectReach {
    std::vector<Handle> attributes;  ///< on the fixtures that the effect names
    bool isForWholeCue = false;      ///< moves whatever the cue records instead
    bool showsMovement = false;      ///< its type tells what it moves, so that the cue shows those attributes as moving
    bool tracks = false;             ///< goes on in the cues that follow
};

/// The effects that cues and looks have, as their playing and recording see them. The effects stand above playback and
/// answer here from their start on; until then there are none. Called under the engine lock, also in the middle of a
/// tick. A cue starts its effects by handing them to the fades of its values.
class CueEffects {
  public:
    virtual ~CueEffects() = default;

    virtual EffectReach GetReach(Handle /*effect*/) { return {}; }
    /// An equal effect that another cue of the list started goes on with this one's parameters. False when there is
    /// none, and this one has to start.
    virtual bool ContinueRunning(Handle /*effect*/) { return false; }
    /// Stops the running effects of an item.
    virtual void StopEffectsOf(Handle /*item*/) {}
    /// The item takes over what the programmer runs; its own effects stay when merging.
    virtual void RecordRunningEffects(RunItemClass&, bool /*isMerging*/) {}
    /// The second item gets effects like those of the first, in place of its own.
    virtual void CopyEffects(const RunItemClass&, RunItemClass&) {}
    /// The session's programmer gets an effect like this one, and starts it.
    virtual void LoadIntoProgrammer(Handle /*effect*/, SessionState&) {}
};

inline CueEffects noCueEffects;
/// Never null.
inline CueEffects* cueEffects = &noCueEffects;
