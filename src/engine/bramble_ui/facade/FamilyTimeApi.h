#pragma once

#include <optional>

struct FamilyTimes {
    int delayMs = 0;
    int fadeMs = 0;

    bool operator==(const FamilyTimes&) const = default;
};

/// For the first and the last of the selected fixtures; those between them get what lies between.
struct FamilyTimeFan {
    FamilyTimes first, last;
};

/// The times that a fixture's values of one family carry into a cue, in place of that cue's own.
class FamilyTimeApi {
  public:
    /// As the programmer has them, else as the cue on stage recorded them; nothing when the values have none.
    static std::optional<FamilyTimes> programmerTimes(int fixture, int family);
    /// Those of the cue that drives the family; without one no delay and five seconds.
    static FamilyTimes cueTimes(int fixture, int family);
    /// Without times the values follow their cue again.
    static void setSelectedTimes(int family, const std::optional<FamilyTimeFan>& times);
};
