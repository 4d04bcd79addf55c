/*
 * Notes each change to the show and dates the first one since a checkpoint.
 */
#include "core/ShowModified.h"

#include "core/EngineClock.h"

void SetShowModified(bool modified) {
    if (modified && !changedSinceCheckpoint) firstChangeTime = SecondsOfDay(GetLocalTime().time());
    if (modified) ++showChangeCount;
    showModified = modified;
    changedSinceCheckpoint = modified;
}

int SecondsSinceFirstChange() {
    constexpr int secondsPerDay = 86400;
    const int age = SecondsOfDay(GetLocalTime().time()) - firstChangeTime;
    // Past midnight the difference is negative: 5 - 86390 + 86400 gives 15.
    return age < 0 ? age + secondsPerDay : age;
}
