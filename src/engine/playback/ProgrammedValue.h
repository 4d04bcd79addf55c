#pragma once

#include "playback/CueClass.h"
#include "values/FadeClass.h"

/// In the programmer in place of a value: the attribute is to leave the item that is recorded.
inline constexpr std::int32_t noValue = 0x01006001;

/// The colour model isn't: it goes with the values of the colour.
inline bool IsRecorded(const AttributeClass& attribute) {
    return attribute.fixture != nullptr && attribute.GetAttributeId() != colorModelId;
}

/// What a session gives a recording for one attribute: on stage what makes its output, elsewhere what the session's own
/// buffer holds. A value that was set since the last evaluation counts as if it had arrived.
struct ProgrammedValue {
    ProgrammedValue(const AttributeClass& attribute, Handle buffer);

    bool Has(std::uint32_t flag) const { return (manualFlags & flag) != 0; }
    bool IsReference() const;

    FadeClass* fade = nullptr;
    std::int32_t value = 0;         ///< or what it refers to; the attribute's default when there is no fade
    std::uint32_t manualFlags = 0;  ///< of the programmer, if it holds the attribute
    bool isFresh = false;           ///< not yet evaluated: all that the attribute tells of itself is older
};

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
/// The list of the cue goes to the value at once, also while it is halted.
void PlayValue(const CueClass& cue, AttributeClass& attribute, std::int32_t value);
/// What plays the item now, also by reference, goes on to what the item records now.
void ShowRecorded(RunItemWithAttributesClass& item);
