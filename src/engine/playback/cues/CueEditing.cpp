/*
 * Edits what a cue records, and copies it into a programmer buffer. Deleting a part and marking
 * fixtures both save the cue for undo first, then change its tables of values and parts, and go
 * through Recompute, which derives the list of parts and the total time anew. Marks are
 * placeholders that stand for the value of a later cue. Loading takes the cue's own or tracked
 * state from its list, filters it, and hands each remaining value to a manual fade.
 */
#include <algorithm>

#include "core/EngineState.h"
#include "core/MessageLogClass.h"
#include "core/ShowModified.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/undo/Undo.h"
#include "values/FixtureClass.h"

// Call it after the values or the part table have changed. With recordedOnly, a part also goes if
// none of its rows covers something that the cue records.
void CueClass::Recompute(bool recordedOnly) {
    // Times survive where the cue still has a value for the attribute. The two payload columns are
    // the delay and the fade time, in that order.
    RowTableClass timing = RowTableClass::RangeList(2);
    timingTable.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row times) {
        if (values.FindInRanges(attribute) >= 0) timing.AddToRanges(attribute, times);
    });
    timingTable = std::move(timing);

    // The first part stays whatever the table says. It is also the template for a part that has
    // rows but no entry yet.
    std::vector<RunItemPartClass> kept = {parts.front()};
    const auto isRecorded = [this](const RowTableClass::Range& range) {
        for (RowTableClass::Cell cell = range.first; cell < range.first + range.count; ++cell) {
            // Rows may name whole fixtures or single attributes. A fixture's handle equals its own
            // fixture(), which tells the two apart.
            const bool isFixture = Handle(cell).fixture() == Handle(cell);
            if (isFixture ? HasFixture(Handle(cell)) : values.FindInRanges(cell) >= 0) return true;
        }
        return false;
    };
    for (int row = 0; row < partTable.RowCount(); ++row) {
        const RowTableClass::Range range = partTable.GetRange(row);
        const auto id = static_cast<std::int32_t>(range.payload[0]);
        const bool isPart = id >= 2 && id <= RunItemPartClass::markPartId;
        const bool isKnown = std::ranges::find(kept, id, &RunItemPartClass::partId) != kept.end();
        if (!isPart || isKnown || (recordedOnly && !isRecorded(range))) continue;
        const RunItemPartClass* const present = FindPart(id);
        kept.push_back(present == nullptr ? parts.front() : *present);
        kept.back().partId = id;
    }
    if (kept.size() == 1) partTable.Clear();
    // The first part stays in front and the others follow by id. A mark part has the highest id
    // allowed, so it ends up last, and AddMarkValues relies on that.
    std::ranges::sort(kept.begin() + 1, kept.end(), {}, &RunItemPartClass::partId);
    parts = std::move(kept);
    UpdateTotalTime();
}

// Ids below 2 are refused, so the first part can't be deleted. Without withFixtures the members
// keep their values and lose just their rows.
bool CueClass::DeletePart(int partId, bool withFixtures) {
    if (partId < 2 || partId > RunItemPartClass::markPartId || FindPart(partId) == nullptr) return false;
    SaveForUndo(*this);
    RowTableClass members = RowTableClass::RangeList();
    RowTableClass others = RowTableClass::RangeList(1);
    partTable.ForEachValue([&](RowTableClass::Cell member, RowTableClass::Row part) {
        const bool isOfPart = part[0] == static_cast<RowTableClass::Cell>(partId);
        // Members are widened to whole fixtures: a row for one attribute makes withFixtures remove
        // all values that the cue has for that fixture.
        isOfPart ? members.AddToRanges(Handle(member).fixture().value()) : others.AddToRanges(member, part);
    });
    partTable = std::move(others);
    if (withFixtures) {
        // Walks a copy, because RemoveFromRanges changes the table on the way.
        RowTableClass(values).ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row) {
            if (members.FindInRanges(Handle(attribute).fixture().value()) >= 0) values.RemoveFromRanges(attribute);
        });
        RebuildFixtureLinks();
    }
    Recompute(false);
    SetChangedFlags();
    TouchChangeCounters();
    SetShowModified(true);
    CueListClass* const list = GetCueList();
    // A cue at or before the current one can still show on stage through tracking, so the stage
    // may need the edit too.
    const bool isPlayed = list != nullptr && list->GetCurrentIndex() >= position && list->run.activeCues.empty();
    if (isPlayed && consolePersonality == personality::asserting) list->ShowEdit(0, CueTime::Assert);
    return true;
}

void CueClass::AddMarkValues(std::uint32_t families, const RowTableClass* fixtures) {
    CueListClass* const list = GetCueList();
    if (list == nullptr) return;
    SaveForUndo(*this);
    const bool hadMarks = FindPart(RunItemPartClass::markPartId) != nullptr;
    const CueTracking& tracking = list->GetTracking();
    // No table and an empty one mean the same: the fixtures that the list's tracking knows up to
    // its last cue.
    const bool isForList = fixtures == nullptr || fixtures->IsEmpty();
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        const bool isWanted = isForList ? tracking.HasFixture(fixture->number(), list->GetItemCount() - 1)
                                        : fixtures->FindInRanges(fixture->handle.value()) >= 0;
        if (isWanted) MarkFixture(*fixture, families);
    }
    SetChangedFlags();
    // The mark rows name the intensity, for which MarkFixture adds no value. With true, the mark
    // part could be dropped again at once.
    Recompute(false);
    // A mark part that was there before keeps its time. A new one starts as a copy of the first
    // part, so its wait is set here and the total worked out again.
    if (!hadMarks && showSettings != nullptr && parts.back().partId == RunItemPartClass::markPartId) {
        parts.back().groups[RunItemPartClass::Up].time = showSettings->newCueMibWaitMs;
        UpdateTotalTime();
    }
}

void CueClass::MarkFixture(const FixtureClass& fixture, std::uint32_t families) {
    bool hasMark = false;
    for (const AttributeClass* attribute : fixture.attributes) {
        const RowTableClass::Cell handle = attribute->handle.value();
        const bool isWanted = (attribute->family & families) != 0 && !attribute->IsIntensity() &&
                              attribute->GetAttributeId() != colorModelId;
        // What the cue records already is never overwritten by a mark.
        if (!isWanted || values.FindInRanges(handle) >= 0) continue;
        values.AddToRanges(handle, valueOfLaterCue);
        hasMark = true;
    }
    const Handle intensity = Handle::Attribute(intensityId, fixture.number());
    // One row at the intensity stands for all marks of the fixture.
    if (hasMark) partTable.AddToRanges(intensity.value(), RunItemPartClass::markPartId);
}

bool CueClass::LoadIntoProgrammer(Handle buffer, const LoadOptions& options) {
    CueListClass* const list = GetCueList();
    SessionState* const session = consoleSessionState;
    if (list == nullptr || session == nullptr) return false;
    const bool isBlind = buffer.kind() == HandleKind::Session;
    const auto& [isLookedAt, withTracked, families, fixtures] = options;
    // Unless withTracked asks for it anyway, a look brings in the tracked state for a block cue or
    // while cueLoadTracking is off.
    const bool showsTracked = isLookedAt && (IsBlock(recordMode) || !showSettings->cueLoadTracking);
    const std::optional<CueState> state =
        withTracked || showsTracked ? list->GetCueState(position) : list->GetOwnState(position);
    if (!state) return false;
    const ValueFilter filter{fixtures, families};
    for (const TrackedValue& value : *state) {
        AttributeClass* const attribute = attributePool->Find(value.attribute);
        // A mark stands for the value of a later cue, which the programmer can't hold: it stays with the cue.
        const bool isMark = value.value == valueOfLaterCue;
        if (attribute == nullptr || isMark || !filter.IsFor(*attribute)) continue;
        // Direction 0 becomes the Tracked flag, by which LoadValue tells such values apart.
        // Without isLookedAt, 0 is passed for all of them, so tracked values load as ordinary
        // changes.
        const std::uint32_t tracked = value.direction == 0 ? ValueFlag::Tracked : value.direction;
        LoadValue(*attribute, buffer, value.value, isLookedAt ? tracked : 0, (families & withTimes) != 0);
    }
    // A mere look neither sets the flag nor clears it after an earlier edit.
    if (isBlind) session->isBlindEdited = session->isBlindEdited || !isLookedAt;
    if (!isBlind && (families & withEffects) != 0) {
        for (const RowTableClass::Cell effect : effects.cells())
            cueEffects->LoadIntoProgrammer(Handle(effect), *session);
    }
    if (!isBlind && consoleMessageLog != nullptr) {
        consoleMessageLog->PostCueMessage("Load Cue ", {number, label, list->name});
    }
    return true;
}

void CueClass::LoadValue(AttributeClass& attribute, Handle buffer, std::int32_t value, std::uint32_t direction,
                         bool withOwnTimes) const {
    FadeClass& manual = attribute.FindOrCreateFade(buffer, manualSource);
    if (!manual.Start({.item = manualSource, .endValue = value, .direction = direction})) return;
    const int times = withOwnTimes ? timingTable.FindInRanges(attribute.handle.value()) : -1;
    if (times >= 0) {
        manual.valueDelayMs = static_cast<std::int32_t>(timingTable.GetPayload(times)[0]);
        manual.valueTimeMs = static_cast<std::int32_t>(timingTable.GetPayload(times)[1]);
    }
    // Values that are only looked at blind don't count as changes.
    const bool isLookedAt = buffer.kind() == HandleKind::Session && direction != 0;
    if (!isLookedAt) manual.state |= ValueFlag::Held | ValueFlag::Changed;
    const int part = GetPartId(attribute.handle);
    // Tracked values leave timingPart as it is. Otherwise an id of 0 becomes part 1, while 3 stays
    // 3.
    if (!partTable.IsEmpty() && direction != ValueFlag::Tracked && part <= RunItemPartClass::markPartId) {
        manual.timingPart = static_cast<std::uint8_t>(std::max(part, 1));
    }
}
