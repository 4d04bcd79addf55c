#pragma once

#include <span>

/// What is recorded for one fixture goes to another one, by their numbers.
struct FixtureCopy {
    int source;
    int target;
};

/// Records for each target, in every look and cue, what they record for its source, or moves it there. Everything is
/// taken before anything is placed, so a target may be the source of a further one. Targets that are missing are made,
/// of the same type; what has no source is left out. Guarded by the engine lock.
void CopyFixtureRecordedValues(std::span<const FixtureCopy> copies, bool moves);
