#pragma once

#include <QRgb>
#include <cstdint>
#include <optional>

#include "core/Handle.h"
#include "library/AttributeFamily.h"

class AttributeClass;
class FadeClass;
class RowTableClass;

/// The cues and looks of the show, as the values see them: a value may refer to one of them instead of being a number,
/// and fades may belong to one. Playback stands above the values and answers here from its start on; until then there
/// are no items. Called under the engine lock, also in the middle of a tick.
class RecordedItems {
  public:
    virtual ~RecordedItems() = default;

    /// What an item says of one attribute.
    struct Recorded {
        std::optional<std::int32_t> value;  ///< may refer to a further item
        std::optional<QRgb> colour;         ///< a look's own, for whatever can show it
    };
    /// Nothing when the item is gone or records nothing at all.
    virtual std::optional<Recorded> GetRecorded(Handle, Handle /*attribute*/) { return {}; }
    /// The cue list of a cue, the page of a look; empty when the item is gone.
    virtual Handle GetParentList(Handle) { return {}; }

    /// What a dark lamp gets ready for, and how fast.
    struct Mark {
        Handle laterCue;
        std::int32_t value = 0;
        std::int32_t delayMs = 0;
        std::int32_t fadeMs = 0;
    };
    /// The value that the attribute has when its fixture next lights up after the cue. The mark comes with the times of
    /// the cue for the attribute, and keeps those given where the cue sets none.
    virtual std::optional<Mark> FindMark(Handle /*cue*/, const AttributeClass&, Mark) { return {}; }
    /// The value that the attribute had in the cue's list before the cue.
    virtual std::optional<std::int32_t> GetValueBefore(Handle /*cue*/, const AttributeClass&) { return {}; }

    /// The value that the attribute has in the cue's list once the cue has run, whichever cue set it.
    virtual std::optional<std::int32_t> GetTrackedValue(Handle /*cue*/, const AttributeClass&) { return {}; }
    /// The cue sets everything anew, so that nothing tracks into it.
    virtual bool IsBlockCue(Handle) { return false; }
    /// Some cue of the list records the fixture; also true when there is no such list.
    virtual bool IsInCueList(Handle /*cueList*/, std::uint32_t /*fixtureNumber*/) { return true; }

    /// The level at which a look last played.
    virtual std::int32_t GetLookLevel(Handle) { return 0; }
    /// The same, as the look's effects on one family follow it; nothing when the effect is none of them.
    virtual std::optional<std::int32_t> GetEffectLevel(Handle /*look*/, Handle /*effect*/, AttributeFamily) {
        return {};
    }
    /// The look's level leads to nothing.
    virtual bool IsLookGoing(Handle) { return false; }
    /// An effect of the look moves the fixture's intensity.
    virtual bool HasIntensityEffect(Handle /*look*/, std::uint32_t /*fixtureNumber*/) { return false; }

    /// Fixtures have got these attributes, a range list: what is up shows on them too.
    virtual void ShowOn(const RowTableClass& /*attributes*/) {}

    /// A fade that moves a look or a look page has a new value, or is done.
    virtual void LevelMoved(FadeClass&) {}
    /// A fade is done and about to go back to its pool: whoever knows it forgets it.
    virtual void FadeEnded(FadeClass&) {}
};

inline RecordedItems noRecordedItems;
/// Never null.
inline RecordedItems* recordedItems = &noRecordedItems;
