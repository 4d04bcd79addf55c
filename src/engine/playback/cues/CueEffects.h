#pragma once

#include <QString>
#include <memory>
#include <optional>
#include <vector>

#include "core/Handle.h"
#include "core/RowTableClass.h"
#include "values/AttributeClass.h"

class RunItemClass;
struct SessionState;

/// In place of a fixture's number where the effect leaves one out. How it is laid out hangs on the number of places.
inline constexpr std::uint32_t emptyPlace = 0;

/// What a cue or look keeps of an effect.
struct StoredEffect {
    std::uint32_t attributeId = 0;  ///< in the fixture library; what the effect drives unless its type says so itself
    std::uint32_t typeId = 0;
    QString fixtureText;  ///< the fixtures in the order of the effect, as typed: "1/5+8"
    std::int32_t spareWord = 0;
    RowTableClass storedValues = RowTableClass::KeyTable(1);  ///< parameter id to the value that was recorded

    friend bool operator==(const StoredEffect&, const StoredEffect&) = default;
};

/// They differ in their values at most.
inline bool AreAlike(const StoredEffect& a, const StoredEffect& b) {
    return a.typeId == b.typeId && a.attributeId == b.attributeId && a.fixtureText == b.fixtureText;
}

/// Which of the effects that the operator changed go into an item.
enum class ChangedEffects {
    Own,      ///< those that it has
    WithNew,  ///< and those that he started
    OfList,   ///< and those that other items of its list play
};

/// Which of the effects that were made away from the stage go into an item.
enum class HeldBackEffects {
    InPlaceOfOwn,  ///< those of a blind edit, into which the item's own were loaded
    All,           ///< beside its own
    Changed,       ///< beside its own, without those that a cue has recorded already
};

/// What an effect moves when its cue runs.
struct EffectReach {
    std::vector<Handle> attributes;  ///< on the fixtures that the effect names, ascending
    bool movesNoValues = false;      ///< it presses buttons instead, so that the cue has to start it
    bool showsMovement = false;      ///< its type tells what it moves, so that the cue shows those attributes as moving
    bool tracks = false;             ///< goes on in the cues that follow
};

/// A running effect as it was at one moment, whatever has become of it since.
class RememberedEffect {
  public:
    virtual ~RememberedEffect() = default;
    /// The other one moves its lights in the same way.
    virtual bool IsLike(Handle other) const = 0;
    /// The programmer gets the effect for some of its lights, in step with where it was. The values that it moves there
    /// have yet to carry it, unless there is no handle.
    virtual Handle GoOnInProgrammer(SessionState& session, const std::vector<AttributeClass*>& held) const = 0;
};

/// The effects that cues and looks have, as their playing and recording see them. The effects stand above playback and
/// answer here from their start on; until then there are none. Called under the engine lock, also in the middle of a
/// tick. A cue starts its effects by handing them to the fades of its values.
class CueEffects {
  public:
    virtual ~CueEffects() = default;

    virtual EffectReach GetReach(Handle /*effect*/) { return {}; }
    /// The effect to bring in for this one: itself, or an equal one that another cue of the list started, which goes on
    /// and comes to this one's parameters in a time.
    virtual Handle ContinueRunning(Handle effect, int /*fadeMs*/) { return effect; }
    /// The effect is running, and moves the fixture's intensity.
    virtual bool MovesIntensity(Handle /*effect*/, std::uint32_t /*fixtureNumber*/) { return false; }
    /// The running effect does the same as the other one, on all of its lights; an empty handle is like another one.
    virtual bool IsLike(Handle running, Handle other) { return running == other; }
    /// The effect was started by its item, and has ended since.
    virtual bool HasEnded(Handle /*effect*/) { return false; }
    /// Stops the running effects of an item, or only those that fade out because their duration is over.
    virtual void StopEffectsOf(Handle /*item*/, bool /*onlyEnded*/ = false) {}
    /// The effects as the stage shows them once all fades have arrived, for an item that merges them with its own or,
    /// with null, has no others.
    virtual std::vector<StoredEffect> CollectShownEffects(const RunItemClass* /*mergedInto*/,
                                                          const AttributeClass::RestView&) {
        return {};
    }
    /// An item's effects as the operator has changed them, with the present settings of those that he shaped and
    /// without those that he stopped. Nothing when he did nothing. Null: a new item of the list.
    virtual std::optional<std::vector<StoredEffect>> CollectChangedEffects(const RunItemClass* /*item*/,
                                                                           Handle /*list*/, ChangedEffects) {
        return {};
    }
    /// The item has recorded the operator's changes to effects, so they no longer count as changes.
    virtual void KeepChangedEffects(const RunItemClass&, ChangedEffects) {}
    /// The items that play effects which the operator has shaped.
    virtual std::vector<Handle> FindItemsWithChangedEffects() { return {}; }
    virtual void RecordHeldBackEffects(RunItemClass&, HeldBackEffects) {}
    /// A cue has recorded them. They wait on, to come on stage with the look that the operator has set up.
    virtual void KeepHeldBackEffects() {}
    /// That was undone.
    virtual void CountAsChanged(Handle /*effect*/) {}
    virtual std::vector<StoredEffect> GetEffects(const RunItemClass&) { return {}; }
    /// The item gets such effects in place of its own; those that have no like among them stop and are deleted. Away
    /// from the stage, what it plays there goes on until the item is next played.
    virtual void SetEffects(RunItemClass&, const std::vector<StoredEffect>&, bool /*isOnStage*/ = true) {}
    /// The same for those that an operator has recorded. He saw nothing of what none of the lights can do today, so the
    /// item keeps it.
    virtual void RecordEffects(RunItemClass&, const std::vector<StoredEffect>&, bool /*isOnStage*/) {}
    void CopyEffects(const RunItemClass& from, RunItemClass& to) { SetEffects(to, GetEffects(from)); }
    virtual std::unique_ptr<RememberedEffect> Remember(Handle /*effect*/) { return {}; }
    /// The session's programmer gets an effect like this one, and starts it.
    virtual void LoadIntoProgrammer(Handle /*effect*/, SessionState&) {}
};

inline CueEffects noCueEffects;
/// Never null.
inline CueEffects* cueEffects = &noCueEffects;
