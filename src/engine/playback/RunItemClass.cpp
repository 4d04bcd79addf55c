/*
 * Looks after the times, parts, effect keys and change stamps of a run item, and carries them to
 * and from a show file. The same transfer code reads and writes, so the order of its calls is the
 * file format and must not change for an existing version. Effect keys are pruned against the pool
 * on both ways. UpdateTotalTime() sums up the times of parts and attributes, and marks the item
 * and its list as changed.
 */
#include "playback/RunItemClass.h"

#include <algorithm>
#include <limits>
#include <span>

#include "core/EngineClock.h"
#include "playback/RunItemListClass.h"
#include "records/ShowFileStream.h"
#include "records/ShowSettings.h"

namespace {
/// A part names a profile by one byte, whose top bit tells the show's own profiles from the built-in ones.
void TransferProfile(ShowFileStream& stream, Handle& profile) {
    constexpr std::uint32_t builtIn = 0x0D000000;
    constexpr std::uint32_t own = 0x0D001000;
    constexpr std::uint32_t ownBit = 0x80;
    constexpr std::uint32_t serialBits = 0x7F;
    // Serial 3 of the show's own profiles is stored as 0x83, and built-in serial 5 as 0x05. Only
    // seven bits are left for the serial, so it has to stay within 127.
    auto stored = static_cast<std::uint8_t>((profile.value() & serialBits) | (profile.value() > own ? ownBit : 0));
    stream(stored);
    if (!stream.IsReading()) return;
    // A stored 0 stands for the linear profile. Writing has returned by now and leaves the handle
    // untouched.
    profile = stored == 0 ? linearProfile : Handle(((stored & ownBit) != 0 ? own : builtIn) | (stored & serialBits));
}

void TransferTimes(ShowFileStream& stream, std::span<TimingGroup> groups) {
    for (TimingGroup& group : groups) stream(group.delay, group.time);
}
}  // namespace

int NewChangeStamp() {
    // The low 24 bits of a millisecond clock come round again after about 4.7 hours, so a stamp
    // can show that something differs, but not which is newer.
    int stamp = static_cast<int>(GetEngineTimeMs().time_since_epoch().count() & 0xFFFFFF);
    return NextSequenceNumber(stamp);
}

RunItemPartClass::RunItemPartClass() {
    groups[Up].time = showSettings == nullptr ? 0 : showSettings->defaultItemTimeMs;
}

void RunItemPartClass::Transfer(ShowFileStream& stream) {
    stream(partId);
    TransferTimes(stream, groups);
    // All times stand before the first profile, so the two loops can't be joined without changing
    // the format.
    for (TimingGroup& group : groups) TransferProfile(stream, group.profile);
    stream(label, Zeros{7});
}

void RunItemClass::OnAllocate() {
    static_cast<RunItemData&>(*this) = {};
    changeStamp = NewChangeStamp();
}

const RunItemPartClass* RunItemClass::FindPart(int partId) const {
    // Both 0 and 1 mean the first part, so parts must not be empty. The pointer holds only until
    // parts changes.
    if (partId == 0 || partId == 1) return &parts.front();
    const auto found = std::ranges::find(parts, partId, &RunItemPartClass::partId);
    return found == parts.end() ? nullptr : &*found;
}

void RunItemClass::TouchChangeCounters() {
    NextSequenceNumber(changeStamp);
    if (RunItemListClass* const list = GetList()) NextSequenceNumber(list->changeStamp);
}

int RunItemClass::UpdateTotalTime() {
    std::int64_t total = std::numeric_limits<std::int64_t>::min();
    // Sums are made in 64 bits and clamped at the end: a delay of 2,000,000,000 and a time of
    // 1,000,000,000 give 2,147,483,647 instead of wrapping.
    const auto runsUntil = [&](std::int64_t delay, std::int64_t time) { total = std::max(total, delay + time); };
    for (const RunItemPartClass& part : parts) {
        const TimingGroup& up = part.groups[RunItemPartClass::Up];
        // The up group always counts, the others only when set. With up at 500 + 2000 and an
        // attribute at 1000 + 3000, the total is 4000.
        runsUntil(up.delay, up.time);
        for (const TimingGroup& group : part.groups) {
            if (group.IsSet()) runsUntil(group.delay, group.time);
        }
    }
    for (int row = 0; row < timingTable.RowCount(); ++row) {
        const RowTableClass::Row timing = timingTable.GetPayload(row);
        runsUntil(static_cast<std::int32_t>(timing[0]), static_cast<std::int32_t>(timing[1]));
    }
    using Limits = std::numeric_limits<std::int32_t>;
    totalTime = static_cast<std::int32_t>(std::clamp<std::int64_t>(total, Limits::min(), Limits::max()));
    TouchChangeCounters();
    return totalTime;
}

bool RunItemClass::ResetPartTimesEqualToBase() {
    bool isReset = false;
    for (RunItemPartClass& part : parts) {
        const TimingGroup& up = part.groups[RunItemPartClass::Up];
        for (TimingGroup& group : std::span(part.groups).subspan(RunItemPartClass::Down)) {
            if (group.delay != up.delay || group.time != up.time) continue;
            // A group with the same delay and time as up follows it from now on, instead of
            // holding equal numbers of its own.
            group.time = TimingGroup::asUp;
            isReset = true;
        }
    }
    return isReset;
}

void RunItemClass::PruneEffects() {
    const PtrMapClass* const pool = FindPool(HandleKind::Effect);
    std::vector<RowTableClass::Cell> present = effects.cells();
    // Without an effect pool every key goes.
    std::erase_if(present,
                  [&](RowTableClass::Cell effect) { return pool == nullptr || pool->Find(Handle(effect)) == nullptr; });
    effects.SetCells(std::move(present));
}

QString RunItemClass::WriteIfCurrent(ShowFileStream& stream) {
    const RunItemListClass* const list = GetList();
    // Only the item that its list really has at this position is written; a loose one gives an
    // empty string.
    if (list == nullptr || list->GetItem(position) != this) return {};
    return WriteRecord(stream);
}

void RunItemClass::TransferBody(ShowFileStream& stream, int version) {
    if (!stream.IsReading()) PruneEffects();
    stream(parentHandle, position, number, label, notes, totalTime, level);
    if (version >= 2) {
        stream(followTime, loopTarget, loopCount, parts);
        // Other code takes parts.front() unasked, so a record without parts still gets one.
        if (parts.empty()) parts.emplace_back();
        stream(KeyList{effects}, RangeList{timingTable}, RangeList{markTable}, Zeros{88});
    } else {
        // An old item has one part: its first groups stand before the follow, the last one was added behind it.
        const std::span groups(parts.front().groups);
        const bool hasAllGroups = version == 1;
        // Version 1 has the groups before Special here and the last one behind the follow. The
        // oldest layout stops before Position, and its remaining groups keep what they had.
        TransferTimes(stream, groups.first(hasAllGroups ? RunItemPartClass::Special : RunItemPartClass::Position));
        stream(followTime, loopTarget, loopCount);
        if (hasAllGroups) TransferTimes(stream, groups.last(1));
        stream(Zeros{hasAllGroups ? 56 : 16});
    }
    if (stream.IsReading() && !isFree) PruneEffects();  // one of another show has its effects there
}
