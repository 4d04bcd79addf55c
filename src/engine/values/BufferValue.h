#pragma once

#include "values/AttributeClass.h"
#include "values/FadeClass.h"
#include "values/SessionState.h"

/// The fade that holds a blind buffer's value of an attribute; null when the buffer has none.
inline const FadeClass* FindBlindFade(const AttributeClass& attribute, Handle buffer) {
    const FadeClass* fade = attribute.firstFade;
    while (fade != nullptr && fade->buffer != buffer) fade = fade->nextOfAttribute;
    return fade;
}

/// The buffer whose value of the attribute the operator sees: behind the pin the stage's, but for what he has set
/// there.
inline Handle BufferThatShows(const AttributeClass& attribute, Handle buffer) {
    return IsPinned(buffer) && !attribute.TestManualFadeFlags(buffer, ValueFlag::Held) ? liveBuffer : buffer;
}

/// The value that the operator sees, and where it comes from; nothing when the buffer has none.
inline std::optional<AttributeClass::BufferValue> FindShownValue(const AttributeClass& attribute, Handle buffer,
                                                                 bool isResolved = false) {
    return attribute.GetBufferValue(BufferThatShows(attribute, buffer), isResolved);
}

/// The stage of its output at which an attribute is what the lamp shows, masters aside. A lock keeps that, whatever the
/// sources underneath ask for.
inline std::int32_t AttributeData::*StageThatShows(const AttributeClass& attribute) {
    const bool isLocked = attribute.HasFlags(ValueFlag::Parked | ValueFlag::OutputOverride);
    return isLocked ? &AttributeData::sentValue : &AttributeData::liveValue;
}

/// What an attribute is in a buffer: on stage one of the stages of its output, and blind the buffer's value or the
/// default.
inline std::int32_t ValueInBuffer(const AttributeClass& attribute, Handle buffer,
                                  std::int32_t AttributeData::*stage = &AttributeData::finalValue) {
    if (IsOnStage(buffer) || IsOnStage(BufferThatShows(attribute, buffer))) return attribute.*stage;
    const FadeClass* const fade = FindBlindFade(attribute, buffer);
    return fade == nullptr ? attribute.defaultValue : fade->GetValue();
}
