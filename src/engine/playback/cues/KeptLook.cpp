/*
 * Pairs each tracked value of a cue with the handle of the cue it dates from, or with an empty
 * one.
 */
#include "playback/cues/KeptLook.h"

#include <algorithm>

#include "playback/cues/CueListClass.h"
#include "playback/cues/EffectBarrier.h"
#include "playback/cues/ValueMarks.h"

Handle OriginFinder::Find(const TrackedValue& value) {
    if (value.direction != 0) return {};
    // position_ changes together with source_, so several values in a row from one cue cost a
    // single lookup.
    if (value.source != position_) source_ = list_.GetItem(position_ = value.source);
    if (source_ == nullptr) return {};
    const Handle origin = FindReturning(*source_, value.attribute);
    return origin ? origin : source_->handle;
}

KeptLook::KeptLook(CueListClass& list, int position) : values(*list.GetCueState(position)) {
    const std::vector<Handle> moved = FindReachedByEffects(*list.GetItem(position));
    origins.reserve(values.size());
    OriginFinder finder(list);
    for (const TrackedValue& value : values) {
        const bool isMoved = std::ranges::binary_search(moved, value.attribute);
        // Even a moved value gets an entry, since origins is matched to values by index.
        origins.push_back(isMoved ? Handle() : finder.Find(value));
    }
}
