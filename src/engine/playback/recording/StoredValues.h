#pragma once

#include "playback/cues/CueClass.h"
#include "playback/recording/TakenValues.h"

/// The colour model isn't recorded by itself: the values of a colour contain it.
inline bool IsRecorded(const AttributeClass& attribute) {
    return attribute.fixture != nullptr && attribute.GetAttributeId() != colorModelId;
}

/// A colour and a position can only be played whole.
inline bool AreOneValue(const AttributeClass& a, const AttributeClass& b) {
    const std::uint32_t id = a.GetAttributeIndex();
    const std::uint32_t other = b.GetAttributeIndex();
    return (IsColorComponent(id) && IsColorComponent(other)) || (IsPositionComponent(id) && IsPositionComponent(other));
}

// These put values into cues and looks, and take them out again.

/// Stores each value with its mark, with its own times if wanted, and for a cue with its timing part; without a part, a
/// value stays in the one where the cue has it. The lights recorded now come last, in the order in which they were
/// selected.
void StoreValues(RunItemWithAttributesClass& item, const TakenValues& taken, bool withOwnTimes);
/// Also removes their times and marks. The attributes are a range list.
void RemoveValues(RunItemWithAttributesClass& item, const RowTableClass& attributes);
/// Brings the stage in line with an item that was just recorded: the values that refer to it, and the look itself while
/// it is up. Of the look only the edited fixtures change.
void ShowRecorded(RunItemWithAttributesClass& item, const ValueFilter& edited = {});
