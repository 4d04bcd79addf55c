#pragma once

#include <span>

/// What is recorded for one fixture goes to another one, by their numbers.
struct FixtureCopy {
    int source;
    int target;
};

/// From now on each target does what its source does, or did if that moves: it has the source's values in every cue and
/// none of its own, so it also goes on with an earlier cue where the source does. Looks without the source keep the
/// target's values. Everything is taken before anything is placed, so a target may be the source of a further one.
/// Targets that are missing are made, of the same type; what has no source is left out. What is on stage follows.
/// Guarded by the engine lock.
void CopyFixtureRecordedValues(std::span<const FixtureCopy> copies, bool moves);
