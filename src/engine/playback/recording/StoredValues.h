#pragma once

#include "playback/CueClass.h"
#include "values/FadeClass.h"

/// In place of a value: the attribute is to leave the item that is recorded.
inline constexpr std::int32_t noValue = 0x01006001;

/// The colour model isn't: it goes with the values of the colour.
inline bool IsRecorded(const AttributeClass& attribute) {
    return attribute.fixture != nullptr && attribute.GetAttributeId() != colorModelId;
}

// How values get into cues and looks. The fade that gives a value, if any, also gives what goes with it.

/// With the programmer's mark on it.
void StoreValue(RunItemWithAttributesClass& item, const AttributeClass& attribute, std::int32_t value,
                const FadeClass* fade);
/// With all that went with it.
void RemoveValue(RunItemWithAttributesClass& item, const AttributeClass& attribute);
/// Its own delay and time, or none.
void StoreTimes(RunItemWithAttributesClass& item, const AttributeClass& attribute, const FadeClass* fade);
/// Its timing part. A value that nobody gave one stays in the part that the cue has it in.
void StorePart(CueClass& cue, const AttributeClass& attribute, const FadeClass* fade);
/// What plays the item now, also by reference, goes on to what the item records now. Of a look that is up, those
/// fixtures alone that were edited.
void ShowRecorded(RunItemWithAttributesClass& item, const ValueFilter& edited = {});
