#pragma once

#include "values/AttributeClass.h"
#include "values/FadeClass.h"

/// The fade that holds a blind buffer's value of an attribute; null when the buffer has none.
inline const FadeClass* FindBlindFade(const AttributeClass& attribute, Handle buffer) {
    const FadeClass* fade = attribute.firstFade;
    while (fade != nullptr && fade->buffer != buffer) fade = fade->nextOfAttribute;
    return fade;
}

/// The buffer in which the operator sets up the next look over the stage; empty while he doesn't.
inline Handle pinnedBuffer;

/// The stage shows through the pinned buffer wherever that holds nothing.
inline Handle BufferThatShows(const AttributeClass& attribute, Handle buffer) {
    return buffer == pinnedBuffer && !attribute.TestManualFadeFlags(buffer, ValueFlag::Held) ? liveBuffer : buffer;
}

/// What an attribute is in a buffer: on stage one of the stages of its output, and blind the buffer's value or the
/// default.
inline std::int32_t ValueInBuffer(const AttributeClass& attribute, Handle buffer,
                                  std::int32_t AttributeData::*stage = &AttributeData::finalValue) {
    if (IsOnStage(buffer) || IsOnStage(BufferThatShows(attribute, buffer))) return attribute.*stage;
    const FadeClass* const fade = FindBlindFade(attribute, buffer);
    return fade == nullptr ? attribute.defaultValue : fade->GetValue();
}
