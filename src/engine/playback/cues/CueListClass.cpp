/*
 * Sets up and clears a cue list's data, works out its times, and moves it to and from show files.
 * Reading and writing share Transfer, so both follow one order of fields; after reading,
 * MendOldFields replaces values that old records lack or store differently. Rates are whole
 * numbers in thousandths, which the time functions turn into milliseconds. The pool's functions at
 * the end find lists by their group or by the number that begins their name.
 */
#include "playback/cues/CueListClass.h"

#include <array>
#include <cmath>
#include <limits>

#include "core/Level.h"
#include "core/NumberText.h"
#include "records/ShowFileStream.h"

namespace {
using enum CueListData::ChaseFlag;

/// The chase modes of old files, by their number.
constexpr std::array<std::uint32_t, 15> legacyChaseModes = {
    OrdinaryList,
    PlaysLikeSoloChase,
    ChaseSolo | ChaseForward | Chase | OrdinaryList,
    ChaseSolo | ChaseReverse | Chase | OrdinaryList,
    ChaseSolo | ChaseBounce | Chase | OrdinaryList,
    ChaseSolo | ChaseBounce | Chase | OrdinaryList,
    ChaseBuild | ChaseForward | Chase | OrdinaryList,
    ChaseBuild | ChaseReverse | Chase | OrdinaryList,
    ChaseBuild | ChaseBounce | Chase | OrdinaryList,
    ChaseBuild | ChaseRandom | Chase | OrdinaryList,
    PlaysCuesAlone,
    ChaseSolo | ChaseForward | Chase | PlaysCuesAlone,
    ChaseSolo | ChaseReverse | Chase | PlaysCuesAlone,
    ChaseSolo | ChaseBounce | Chase | PlaysCuesAlone,
    ChaseSolo | ChaseBounce | Chase | PlaysCuesAlone,
};

/// Tells a stored crossfade from the unused word that old files have in its place.
constexpr std::uint32_t crossfadeMark = 0x80000000;
}  // namespace

void CueListClass::OnAllocate() {
    RunItemListClass::OnAllocate();
    // Assigns just the CueListData part, which puts all its settings back to those of a new list.
    static_cast<CueListData&>(*this) = {};
    tracking_ = {};
    // IsHalted, Halt and the master functions use state_ without a check, so it has to be set
    // before they are called.
    state_ = &AddCueListState(handle);
}

void CueListClass::OnRelease() {
    run = {};
    RemoveCueListState(handle);
    // The state was removed under this handle, so the pointer must not outlive it.
    state_ = nullptr;
}

bool CueListClass::IsSolo() const {
    constexpr std::uint32_t alsoSolo = 0x80000;
    constexpr std::uint32_t modeBits = 0xFF;
    const bool isSoloChase = IsChase() && (chaseFlags & (ChaseSolo | alsoSolo)) != 0;
    // The low byte has to equal PlaysLikeSoloChase exactly: 0x104 counts as solo, 0x5 doesn't.
    return isSoloChase || (chaseFlags & modeBits) == PlaysLikeSoloChase;
}

int CueListClass::GetChaseStepMs() const {
    constexpr std::int64_t minuteInThousandths = 60000000;
    const std::int64_t factor = rateFactor > 0 ? rateFactor : CueListData().rateFactor;
    // With the default rate of 60000 and factor of 1000 a step takes 1000 ms; a factor of 2000
    // makes it 500. A rate below 1 counts as 1. The sum is done in 64 bits, since a tiny factor
    // can exceed an int, and is capped afterwards.
    const std::int64_t step = minuteInThousandths / std::max(rate, 1) * 1000 / factor;
    return static_cast<int>(std::min<std::int64_t>(step, std::numeric_limits<int>::max()));
}

int CueListClass::ScaleTime(int ms) const {
    if (cueListRatePercent <= 0 || cueListRatePercent == fullLevel) return ms;
    // Time shrinks as the rate grows: at twice fullLevel, 4000 ms become 2000.
    return Saturate(ms * std::trunc(double(fullLevel) * fullLevel / cueListRatePercent) / fullLevel);
}

int CueListClass::ResolveTime(int time) const {
    constexpr struct {
        int name;
        std::int32_t CueListData::*own;
        std::int32_t ShowSettings::*usual;
    } times[] = {
        {CueTime::Assert, &CueListData::assertTimeMs, &ShowSettings::defaultAssertTimeMs},
        {CueTime::Go, &CueListData::goTimeMs, &ShowSettings::defaultGoTimeMs},
        {CueTime::Release, &CueListData::releaseTimeMs, &ShowSettings::defaultReleaseTimeMs},
    };
    for (const auto& [name, own, usual] : times) {
        if (time != name) continue;
        // The list's own time wins if it isn't negative. With goTimeMs at -1 and a show default of
        // 2000, Go gives 2000; without show settings it stays -1.
        return this->*own >= 0 || showSettings == nullptr ? this->*own : showSettings->*usual;
    }
    // A time that is none of the three names goes through unchanged.
    return time;
}

QString CueListClass::Read(ShowFileStream& stream, int version, ShowObjectList* list) {
    const QString error = Transfer(stream, version);
    // The list is entered even when reading ended with an error.
    if (list != nullptr) {
        list->push_back({handle, handle, 0, ShowObjectInfoClass::Kind::Group, "Playlist: " + name, name});
    }
    return error;
}

QString CueListClass::Write(ShowFileStream& stream) { return Transfer(stream, recordVersion); }

QString CueListClass::Transfer(ShowFileStream& stream, int version) {
    // The order and width of the fields from here on are the file's layout. A change breaks the
    // reading of existing shows.
    TransferBody(stream, version);
    stream(Zeros{128}, mibSuppress, autoRun, htp, priority, resetOnRelease, editLock, BGColor);
    stream(assertTimeMs, releaseTimeMs, goTimeMs, backTimeMs, loopGoAction, gotoCueOnRecord, releaseFixturesOnRecord);
    constexpr std::int32_t longestMs = 7 * 24 * 3600 * 1000;  // sums of several such times still fit
    for (std::int32_t* time : {&assertTimeMs, &releaseTimeMs, &goTimeMs, &backTimeMs}) {
        // Caps the upper end alone, so -1 for the show's default survives.
        if (stream.IsReading()) *time = std::min(*time, longestMs);
    }
    bool hasOldTimecode = false;
    stream(FGColor, hasOldTimecode, smpteOffsetMs, groupStart, smpteSource, midiShowControl, cueListSyncHandle);
    // The mark is set before writing: 100000, or 0x186A0, is stored as 0x800186A0. When reading,
    // the stream overwrites this value, and a word without the mark gives way to the default
    // crossfade.
    auto markedCrossfade = static_cast<std::uint32_t>(crossfade) | crossfadeMark;
    stream(remoteMasterCueListName, legacyChaseMode, cueListRatePercent, markedCrossfade, chaseFlags, rate, rateFactor);
    stream(timecodeTimeMs, Zeros{252});
    if (stream.IsReading()) {
        constexpr std::int32_t oldTimecodeSource = 201;
        if (hasOldTimecode) smpteSource = oldTimecodeSource;
        const bool isMarked = (markedCrossfade & crossfadeMark) != 0;
        crossfade = isMarked ? static_cast<std::int32_t>(markedCrossfade & ~crossfadeMark) : CueListData().crossfade;
        MendOldFields(version);
    }
    return stream.ErrorFor("cue list " + name);
}

// Runs after reading only. Not all of it depends on the version: the checks of priority, speed and
// a zero factor apply to new records as well.
void CueListClass::MendOldFields(int version) {
    const CueListData usual;
    constexpr std::int32_t oldPriority = 10;
    constexpr std::int32_t slowestRate = 1000;
    if (priority == oldPriority) priority = usual.priority;
    if (cueListRatePercent < slowestRate) cueListRatePercent = usual.cueListRatePercent;
    if (version < 2) {
        midiShowControl = usual.midiShowControl;
        rate = usual.rate;
        rateFactor = usual.rateFactor;
    }
    if (rateFactor == 0) rateFactor = usual.rateFactor;
    if (version < 2 || chaseFlags == 0) {
        const auto mode = static_cast<std::uint32_t>(legacyChaseMode);
        // Mode 3 becomes a solo chase in reverse. A negative mode turns into a huge unsigned
        // number, fails the size check and gives 0, like a number past the table.
        chaseFlags = mode < legacyChaseModes.size() ? legacyChaseModes[mode] : 0;
    }
}

int MapCueListClass::CountGroups() const {
    int count = 0;
    // The first list opens a group whatever its groupStart says. Lists with 0, 0, 1 make two
    // groups.
    ForEachInOrder([&](const CueListClass& list) { count += count == 0 || list.groupStart != 0; });
    return count;
}

CueListClass* MapCueListClass::GetListInGroup(int group, int position) const {
    int count = 0;
    return FindFirst([&](const CueListClass& list) {
        count += count == 0 || list.groupStart != 0;
        // The position counts down only inside the wanted group, because && skips the decrement
        // elsewhere. With groupStart 0, 0, 1, 0, group 1 and position 1 lead to the fourth list.
        return count == group + 1 && position-- == 0;
    });
}

CueListClass* MapCueListClass::FindListByNumberPrefix(int number) const {
    constexpr qsizetype longestNumber = 29;
    return FindFirst([&](const CueListClass& list) {
        QString prefix = list.name.left(longestNumber);
        const auto isNumeral = [](QChar c) { return (c >= '0' && c <= '9') || c == '.'; };
        // Cuts the name at the first character that is neither digit nor dot: "1.5 Ballad" leaves
        // "1.5", which matches 1500.
        prefix.truncate(std::ranges::find_if_not(prefix, isNumeral) - prefix.begin());
        return ParseThousandths(prefix) == number;
    });
}
