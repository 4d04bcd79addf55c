/*
 * Reduces the flags of a value to the one source shown for it: the programmer outranks a cue, and
 * a cue outranks looks and inputs.
 */
#include "bramble_ui/facade/DisplayValues.h"

#include "values/ValueSources.h"

LevelSource levelSourceOf(std::uint32_t valueFlags) {
    if (valueFlags & ValueFlag::HasOverride) return LevelSource::Programmer;
    if (!(valueFlags & ValueFlag::FromCue)) {
        return valueFlags & (ValueFlag::FromLook | ValueFlag::FromInput) ? LevelSource::Other : LevelSource::None;
    }
    switch (valueFlags & ValueFlag::Direction) {
        case ValueFlag::Rising:
            return LevelSource::Rising;
        case ValueFlag::Falling:
            return LevelSource::Falling;
        case ValueFlag::Tracked:
            return LevelSource::Tracked;
        case ValueFlag::Unmoved:
            return LevelSource::Unmoved;
        // A cue's value without one of these directions is still reported, not shown as None.
        default:
            return LevelSource::Other;
    }
}
