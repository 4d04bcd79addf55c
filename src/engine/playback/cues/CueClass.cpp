/*
 * Looks after the data that a cue has beyond its recorded values: which timing applies to an
 * attribute, resetting when a cue is allocated or released, and the file format. Timing is looked
 * up from the particular to the general, first the attribute's own entry, then its part and group,
 * then the up times. Changes have to be reported through SetChangedFlags, which marks the cue and
 * its list as out of date. Reading and writing share one transfer routine, so the two can't drift
 * apart.
 */
#include "playback/cues/CueClass.h"

#include "core/NumberText.h"
#include "playback/FadeSources.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/undo/Undo.h"
#include "playback/undo/UndoHistory.h"
#include "records/ShowFileStream.h"

namespace {
/// Older cues name attributes in their part table. All of a fixture's go where the first of them was put.
RowTableClass JoinFixtures(const RowTableClass& partTable) {
    RowTableClass joined = RowTableClass::RangeList(1);
    partTable.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row part) {
        const RowTableClass::Cell fixture = Handle(attribute).fixture().value();
        // Rows with part 0 are skipped, and later ones don't replace an entry. If a fixture's
        // attributes are visited with parts 0, 3 and 2, the fixture goes to part 3.
        if (part[0] != 0 && joined.FindInRanges(fixture) < 0) joined.AddToRanges(fixture, part);
    });
    return joined;
}

// Only intensity has separate groups for rising and falling. A value that matches no single family
// gets the up group.
RunItemPartClass::Group GroupOf(AttributeFamily family, bool isFalling) {
    switch (family) {
        case intensityFamily:
            return isFalling ? RunItemPartClass::Down : RunItemPartClass::Up;
        case positionFamily:
            return RunItemPartClass::Position;
        case colorFamily:
            return RunItemPartClass::Colour;
        case goboFamily:
            return RunItemPartClass::Gobo;
        case beamFamily:
            return RunItemPartClass::Lens;
        case controlFamily:
            return RunItemPartClass::Special;
    }
    return RunItemPartClass::Up;
}
}  // namespace

void CueClass::OnAllocate() {
    RunItemWithAttributesClass::OnAllocate();
    // The assignment resets only the CueData part. Fields that CueClass declares itself must be
    // reset one by one, here or in OnRelease.
    static_cast<CueData&>(*this) = {};
    isStateOutOfDate = true;
    loopCounter = 0;
}

void CueClass::OnRelease() {
    run = {};
    fadeOwnersDirty = true;
}

CueListClass* CueClass::GetCueList() const { return PtrMapClass::Find(cueListPool, parentHandle); }
RunItemListClass* CueClass::GetList() const { return GetCueList(); }

MapCuesClass::MapCuesClass(int sizeHint, Handle firstHandle)
    : MapWithFixturesClass(sizeHint, firstHandle), undoHistory_(std::make_unique<UndoHistory>()) {}

MapCuesClass::~MapCuesClass() = default;

void MapCuesClass::Remove(Handle handle) {
    CueClass* const cue = Find(handle);
    // A cue that is kept for undo keeps its effects as well, because the removal ends before they
    // are cleared.
    if (cue == nullptr || KeepForUndo(*cue)) return;
    cueEffects->SetEffects(*cue, {});
    MapWithFixturesClass::Remove(handle);
}

CueListClass* GetCueListOfCue(Handle cue) {
    const CueClass* const found = PtrMapClass::Find(cuePool, cue);
    return found == nullptr ? nullptr : found->GetCueList();
}

int CueClass::UpdateTotalTime() {
    const CueListClass* const list = GetCueList();
    if (list == nullptr || !list->IsChase()) return RunItemWithAttributesClass::UpdateTotalTime();
    // In a chase the list sets the pace, and the cue's own times don't count towards the total.
    return totalTime = list->GetChaseFadeMs();
}

AttributeTiming CueClass::GetAttributeTiming(const AttributeClass& attribute, int partId, bool isFalling) const {
    const int row = timingTable.FindInRanges(attribute.handle.value());
    if (row >= 0) {
        // The row holds the delay, then the time. An own entry bypasses the parts altogether and
        // is always linear.
        const RowTableClass::Row own = timingTable.GetPayload(row);
        return {static_cast<std::int32_t>(own[0]), static_cast<std::int32_t>(own[1]), linearProfile, true};
    }
    const RunItemPartClass* const found = FindPart(partId);
    // The fallback needs at least one part in the cue.
    const RunItemPartClass& part = found == nullptr ? parts.front() : *found;
    const TimingGroup& up = part.groups[RunItemPartClass::Up];
    const TimingGroup& group = part.groups[GroupOf(attribute.family, isFalling)];
    if (group.IsSet()) return {group.delay, group.time, group.profile};
    // An unset group borrows the up times but keeps its own profile unless that is linear. With up
    // at delay 0 and time 3000, an unset colour group with a curve gives 0, 3000 and that curve.
    return {up.delay, up.time, group.profile == linearProfile ? up.profile : group.profile};
}

int CueClass::GetPartId(Handle attribute) const {
    if (partTable.IsEmpty()) return 0;
    int row = partTable.FindInRanges(attribute.value());
    // An entry for the attribute goes before one for its fixture: with the fixture in part 2 and
    // one attribute in part 4, that attribute gets 4 and the others 2.
    if (row < 0) row = partTable.FindInRanges(attribute.fixture().value());
    return row < 0 ? 0 : static_cast<int>(partTable.GetPayload(row)[0]);
}

const TimingGroup* CueClass::FindMarkTiming(AttributeFamily family) const {
    const RunItemPartClass* const part = FindPart(RunItemPartClass::markPartId);
    if (part == nullptr) return nullptr;
    const TimingGroup& group = part->groups[GroupOf(family, false)];
    const TimingGroup& up = part->groups[RunItemPartClass::Up];
    return group.IsSet() ? &group : up.IsSet() ? &up : nullptr;
}

void CueClass::SetChangedFlags() {
    isStateOutOfDate = true;
    if (CueListClass* const list = GetCueList()) list->SetStateOutOfDate();
}

QString CueClass::Read(ShowFileStream& stream, int version, ShowObjectList* list) {
    if (version < 0 || version > recordVersion) return "Old file information found for cue";
    const QString error = Transfer(stream, version);
    if (list != nullptr) {
        // The cue is listed even when the transfer failed; the caller learns of that from the
        // returned text.
        list->push_back({handle, parentHandle, number, ShowObjectInfoClass::Kind::Item, label, label});
    }
    return error;
}

QString CueClass::Write(ShowFileStream& stream) { return Transfer(stream, recordVersion); }

QString CueClass::Transfer(ShowFileStream& stream, int version) {
    TransferBody(stream, version);
    // The order and widths here are the file format. A field that is moved or added shifts
    // everything after it in existing files.
    stream(storedWord, actions, Zeros{12}, RangeList{partTable}, storedShort, KeyList{smpteTimesMs});
    // Exists only for reading: it is written as false, and when it is set in a file it becomes the
    // BlockList mode.
    bool isOldBlockCue = false;
    stream(mibSuppress, mibFadeMs, mibWaitMs, cueMacro, isOldBlockCue, mibForceOn, Zeros{58});
    if (stream.IsReading()) {
        if (isOldBlockCue) recordMode = RecordMode::BlockList;
        if (version <= 3) partTable = JoinFixtures(partTable);
    }
    return stream.ErrorFor("cue " + FormatRecordNumber(number));
}
