/*
 * Runs cues when a timecode clock passes their times. Each clock has its own list of triggers,
 * sorted by time, and Fire hands it the new time, from which Advance works out what was passed
 * since the last one. The lists are derived from the cue lists and rebuilt when showChangeCount
 * has moved on. Trigger times include the offset of the cue list, while cues keep theirs without
 * it.
 */
#include "triggers/timecode/TimecodeTriggerTableClass.h"

#include "core/LogFileClass.h"
#include "core/NumberText.h"
#include "core/ShowModified.h"
#include "playback/cues/CueListClass.h"
#include "triggers/timecode/TimecodeClocksClass.h"

namespace {
constexpr int longestStep = 5000;
constexpr int longestCorrection = 1000;

/// 0 for a time that no clock reaches.
int WithOffset(std::int64_t time, const CueListClass& list) {
    const std::int64_t sum = time + list.smpteOffsetMs;
    return sum > 0 && sum < timecodeDay ? static_cast<int>(sum) : 0;
}

/// The clock that runs the list's cues. A chase runs them by itself.
ClockId ClockOf(const CueListClass* list) {
    return list == nullptr || list->IsChase() ? ClockId() : ClockId::FromCueList(list->smpteSource);
}

void RunCue(Handle handle) {
    CueClass* const cue = PtrMapClass::Find(cuePool, handle);
    CueListClass* const list = cue == nullptr ? nullptr : cue->GetCueList();
    if (list == nullptr || cue->isFree) {
        engineLog.Write("UNABLE to trigger SMPTE item", LogCode::CriticalSoftware);
    } else if (list->IsReachedByGo(*cue)) {
        list->Go(nullptr);
    } else {
        cue->Goto();
    }
}
}  // namespace

// A time of 0 means no trigger. A time that is taken moves on by a ms until one is free: two cues
// at 5000 stand at 5000 and 5001. Gives the time used.
int TimecodeTriggerListClass::Insert(Handle cue, int time) {
    if (time == 0) return 0;
    while (!triggers_.try_emplace(time, cue).second) ++time;
    return time;
}

void TimecodeTriggerListClass::Remove(Handle cue) {
    std::erase_if(triggers_, [&](const auto& trigger) { return trigger.second == cue; });
}

void TimecodeTriggerListClass::Advance(int time, int start) {
    // Small steps back are ignored and the furthest time is kept, so a source that wavers doesn't
    // run its cues twice.
    if (lastTime_ && time <= *lastTime_ && *lastTime_ - time < longestCorrection) return;
    const std::optional<int> last = std::exchange(lastTime_, time);
    const bool isJump = !last || time < *last || time - *last > longestStep;
    // After a jump the cues in between are skipped: from 10000 to 60000 with a start of 59920,
    // only triggers from 59920 to 60000 run. The 1 is taken off because upper_bound looks strictly
    // behind the time.
    int passed = isJump ? std::min(start, time) - 1 : *last;
    // Looked up afresh each time, for the macro of a cue may change the triggers.
    for (auto next = triggers_.upper_bound(passed); next != triggers_.end() && next->first <= time;
         next = triggers_.upper_bound(passed)) {
        passed = next->first;
        RunCue(next->second);
    }
}

void TimecodeTriggerTableClass::Fire(ClockId clock, int time, int start) {
    // Rebuilt before the time is applied, so that no trigger from before a change runs.
    if (rebuiltAtChange_ != showChangeCount) RebuildAll();
    if (clock) lists_[clock.slot()].Advance(time, start);
}

int TimecodeTriggerTableClass::AddOrMove(ClockId clock, const CueClass& cue, int time) {
    const CueListClass* const list = cue.GetCueList();
    if (!clock || list == nullptr) return 0;
    lists_[clock.slot()].Remove(cue.handle);
    const int used = lists_[clock.slot()].Insert(cue.handle, WithOffset(time, *list));
    // The offset is taken off again: time 5000 with offset 1000 stands at 6000, and if that is
    // taken at 6001, which gives 5001. A time out of range comes back unchanged, without a
    // trigger.
    return used == 0 ? time : used - list->smpteOffsetMs;
}

void TimecodeTriggerTableClass::RebuildAll() {
    rebuiltAtChange_ = showChangeCount;
    // Cleared before the pool is checked, so without a pool no triggers remain.
    for (TimecodeTriggerListClass& list : lists_) list.Clear();
    if (cueListPool == nullptr) return;
    for (const Handle handle : cueListPool->orderedLists) {
        const CueListClass* const list = cueListPool->Find(handle);
        const ClockId clock = ClockOf(list);
        // ClockOf gives no clock for a null list, so testing the clock first also guards the list.
        for (int position = 0; clock && position < list->GetItemCount(); ++position) {
            const CueClass* const cue = list->GetItem(position);
            if (cue == nullptr) continue;
            for (const RowTableClass::Cell time : cue->smpteTimesMs.cells()) {
                lists_[clock.slot()].Insert(cue->handle, WithOffset(time, *list));
            }
        }
    }
}

int LearnTimecodeOfCue(const CueClass& cue) {
    const CueListClass* const list = cue.GetCueList();
    const ClockId clock = ClockOf(list);
    const int time = timecodeClocks.GetTime(clock);
    // Without a clock the time is 0, so the first test also keeps a null list from being read.
    if (time == 0 || time <= list->smpteOffsetMs) return 0;
    return timecodeTriggers.AddOrMove(clock, cue, Saturate(double(time) - list->smpteOffsetMs));
}
