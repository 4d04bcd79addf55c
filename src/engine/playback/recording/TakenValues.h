#pragma once

#include <algorithm>
#include <vector>

#include "playback/cues/CueListClass.h"
#include "playback/recording/Recording.h"

/// Stands in place of a value where a recording removes the attribute from the item.
inline constexpr std::int32_t noValue = 0x01006001;

/// One value that a recording is about to store in an item.
struct TakenValue {
    AttributeClass* attribute = nullptr;
    std::int32_t value = 0;     ///< or the palette that it refers to; noValue: the item loses the attribute
    FadeClass* fade = nullptr;  ///< gives its times, its part and its mark; may be null
};
using TakenValues = std::vector<TakenValue>;  ///< ascending by attribute, as items keep them

/// Where a recording looks for its values, and which of them it wants.
struct TakeView {
    Handle buffer;                                     ///< of the programmer
    CueListClass* list = nullptr;                      ///< that the cue is for; null for a look
    const RunItemWithAttributesClass* item = nullptr;  ///< that is recorded over, or null
    /// All items that are recorded over, and those that refer to them. A value can't refer to one of these: nobody
    /// would hold it in the end.
    std::vector<Handle> leadBack = {};
    ValueFilter filter;
    RecordMode mode = RecordMode::None;
    bool withMemories = true;
    bool withLightsAtRest = false;  ///< a light that nothing drives gives its defaults

    bool CanReferTo(Handle palette) const { return palette && std::ranges::find(leadBack, palette) == leadBack.end(); }
};

/// The stage as it looks. A cue takes every attribute of the lights in use, a look only the attributes that something
/// drives, unless the view asks for lights at rest.
TakenValues TakePicture(const TakeView& view);
/// What was set by hand, whether it was recorded since or not.
TakenValues TakeHeld(const TakeView& view);
TakenValues TakeChanges(const TakeView& view);
/// The selected lights at full.
TakenValues TakeSelection(const TakeView& view);

/// Range lists of their handles.
RowTableClass FixturesOf(const TakenValues& taken);
RowTableClass AttributesOf(const TakenValues& taken);

/// Marks values in the programmer as recorded: the next update leaves them out, and they are released as soon as the
/// cue gives them to the stage.
void MarkAsStored(const TakenValues& taken, SessionState& session);
