#pragma once

#include <array>
#include <map>
#include <optional>

#include "core/Handle.h"
#include "triggers/timecode/ClockId.h"

class CueClass;

/// The cues that one clock runs, by their times in ms. No two share a millisecond: the later one moves on.
class TimecodeTriggerListClass {
  public:
    /// Returns the time that the trigger got. A time of 0 makes none.
    int Insert(Handle cue, int time);
    void Remove(Handle cue);
    void Clear() { triggers_.clear(); }
    /// Runs every cue whose time the clock has passed since the last call, in their order. After a jump back, or one of
    /// more than five seconds ahead, it passes only those from `start` on. A clock that is set right by less than a
    /// second back runs nothing twice.
    void Advance(int time, int start);
    /// The clock is set to a time. If that lies behind it, the cues there run again, however near they are.
    void SetTime(int time) {
        if (lastTime_ && time <= *lastTime_) lastTime_.reset();
    }

  private:
    std::map<int, Handle> triggers_;
    std::optional<int> lastTime_;
};

/// Which cues the timecode clocks run, drawn from the cue lists of the open show. Guarded by the engine lock.
class TimecodeTriggerTableClass {
  public:
    /// The clock has come to a time; one that has just begun to run did so at `start`.
    void Fire(ClockId clock, int time, int start);
    void SetTime(ClockId clock, int time) {
        if (clock) lists_[clock.slot()].SetTime(time);
    }
    /// Gives a cue this one trigger in place of those that it has. Returns the time that it got; like the one asked
    /// for, it is without the offset of the cue's list. 0 when there is no such clock.
    int AddOrMove(ClockId clock, const CueClass& cue, int time);
    /// Happens by itself before a clock's next step once the show was modified. Without a show there are none.
    void RebuildAll();

  private:
    std::array<TimecodeTriggerListClass, ClockId::externalCount + ClockId::internalCount> lists_;
    unsigned rebuiltAtChange_ = 0;
};

inline TimecodeTriggerTableClass timecodeTriggers;

/// Makes the present time of its list's clock the trigger of a cue. Returns the time that the cue is to
/// keep, which is without the list's offset; 0 when the clock stands at 0 or has not passed the offset.
int LearnTimecodeOfCue(const CueClass& cue);
