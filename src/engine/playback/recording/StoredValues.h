#pragma once

#include "playback/CueClass.h"
#include "values/FadeClass.h"

/// Stands in place of a value where a recording removes the attribute from the item.
inline constexpr std::int32_t noValue = 0x01006001;

/// The colour model isn't recorded by itself: the values of a colour contain it.
inline bool IsRecorded(const AttributeClass& attribute) {
    return attribute.fixture != nullptr && attribute.GetAttributeId() != colorModelId;
}

// These put values into cues and looks. `fade` is the fade that a value was taken from, or null.

/// Also stores the fade's mark, if it has one: the value then stays in its cue even where it changes nothing.
void StoreValue(RunItemWithAttributesClass& item, const AttributeClass& attribute, std::int32_t value,
                const FadeClass* fade);
/// Also removes its times and its mark.
void RemoveValue(RunItemWithAttributesClass& item, const AttributeClass& attribute);
/// Stores the value's own delay and time; without any, those that the item had for it go.
void StoreTimes(RunItemWithAttributesClass& item, const AttributeClass& attribute, const FadeClass* fade);
/// Stores the value's timing part. Without one, the value stays in the part where the cue has it.
void StorePart(CueClass& cue, const AttributeClass& attribute, const FadeClass* fade);
/// Brings the stage in line with an item that was just recorded: the values that refer to it, and the look itself while
/// it is up. Of the look only the edited fixtures change.
void ShowRecorded(RunItemWithAttributesClass& item, const ValueFilter& edited = {});
