#pragma once

#include <vector>

#include "playback/CueListClass.h"
#include "playback/recording/Recording.h"

/// One value on its way into an item.
struct TakenValue {
    AttributeClass* attribute = nullptr;
    std::int32_t value = 0;     ///< or the palette that it refers to; noValue: the item is to say nothing
    FadeClass* fade = nullptr;  ///< gives its times, its part and its mark; may be null
};
using TakenValues = std::vector<TakenValue>;

/// The same for whatever a recording takes.
struct TakeView {
    Handle buffer;                                     ///< of the programmer
    CueListClass* list = nullptr;                      ///< that the cue is for; null for a look
    const RunItemWithAttributesClass* item = nullptr;  ///< that is recorded anew, if it is there already
    ValueFilter filter;
    RecordMode mode = RecordMode::None;
    bool withMemories = true;
};

/// For a cue all of each light in use, for a look what something drives.
TakenValues TakePicture(const TakeView& view);
/// What the programmer holds, stored or not.
TakenValues TakeHeld(const TakeView& view);
TakenValues TakeChanges(const TakeView& view);
/// The selected lights at full.
TakenValues TakeSelection(const TakeView& view);

/// A range list of their handles.
RowTableClass FixturesOf(const TakenValues& taken);

/// What a cue has is no change any more, and goes from the programmer as soon as the cue gives it to the stage.
void MarkAsStored(const TakenValues& taken, Handle buffer);
