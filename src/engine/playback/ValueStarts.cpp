/*
 * Finds out since when cues have their values on the live buffer, and moves fades to such moments.
 * The two finders build a map from a cue to the latest start among its values, and PlaceValues
 * walks the same fades to apply one. All three share one walk, so they agree on which fades count.
 */
#include "playback/ValueStarts.h"

#include <algorithm>

#include "playback/CueListClass.h"
#include "values/AttributeClass.h"

namespace {
/// Every value that a list holds on stage. Those on their way out keep their place.
template <class Visit>
void ForEachValue(const Visit& visit) {
    fadePool->ForEach([&](FadeClass& fade) {
        if (!fade.IsOfCue() || fade.buffer != liveBuffer || fade.isFree || fade.isReleasing) return;
        if (fade.movement.item.kind() != HandleKind::Cue) return;  // none of the cues records it
        const CueListClass* const list = cueListPool->Find(fade.movement.parent);
        if (fade.attribute != nullptr && list != nullptr) visit(fade, *list);
    });
}

void Note(ValueStarts& starts, const FadeClass& fade) {
    // Values of one cue that began at 5 and 8 give 8, whatever the order of the walk.
    EngineTime& start = starts[fade.movement.item];
    start = std::max(start, fade.start);
}

/// Another playlist or a memory has taken the attribute after the value began, and before that moment.
bool IsTakenBefore(const FadeClass& value, EngineTime moment) {
    // Both bounds are strict. The fade itself is in the attribute's chain too, and would otherwise
    // count as its own rival.
    const auto isBetween = [&](const auto& other) { return other.start > value.start && other.start < moment; };
    const AttributeClass& attribute = *value.attribute;
    for (const FadeClass* fade = attribute.firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
        if (fade->buffer == liveBuffer && fade->IsOfCue() && isBetween(*fade)) return true;
    }
    return attribute.looks != nullptr && std::ranges::any_of(attribute.looks->entries.entries(), isBetween);
}
}  // namespace

ValueStarts FindValueStarts() {
    ValueStarts starts;
    ForEachValue([&](const FadeClass& fade, const CueListClass&) { Note(starts, fade); });
    return starts;
}

ValueStarts FindStartsUnderOthers() {
    ValueStarts starts;
    ForEachValue([&](const FadeClass& fade, const CueListClass& list) {
        const EngineTime present = list.run.positionTime;
        if (fade.start < present && IsTakenBefore(fade, present)) Note(starts, fade);
    });
    return starts;
}

void PlaceValues(const ValueStarts& starts) {
    ForEachValue([&](FadeClass& fade, const CueListClass& list) {
        const auto found = starts.find(fade.movement.item);
        // A cue without an entry moves up to its list's position but never back: with the position
        // at 9, a start of 5 becomes 9 and a start of 12 stays.
        fade.MoveStart(found != starts.end() ? found->second : std::max(fade.start, list.run.positionTime));
    });
}
