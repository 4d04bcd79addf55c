/*
 * Clears, releases and restores the values and selection marks that a session keeps as manual
 * fades in its output buffer. Clearing goes in steps, from effects down to whatever is still held,
 * and one call ends at the first step that finds something. Released values go as rows of value
 * and flags into the session's cleared tables, filled so that a search from the front meets the
 * latest clear first. On stage a released value fades out; in another buffer its fade is removed
 * at once.
 */
#include "values/Programmer.h"

#include <QStringList>
#include <algorithm>

#include "core/MessageLogClass.h"
#include "values/AttributeClass.h"
#include "values/AttributeRows.h"
#include "values/EffectRunner.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"

namespace {
/// The flags of a programmer's fade. A value that is being released is no longer held.
std::uint32_t StateOf(const FadeClass& manual) {
    return manual.state & (manual.isReleasing ? ValueFlag::Selected : ValueFlag::OfProgrammer);
}

// Null unless the fade has at least one of the flags in the mask. As StateOf drops Held from a
// fade that is releasing, a value on its way out isn't found and released a second time.
FadeClass* FindManualFade(const AttributeClass& attribute, Handle buffer, std::uint32_t mask) {
    FadeClass* const fade = attribute.FindFade(buffer, manualSource);
    return fade != nullptr && fade->IsManual() && (StateOf(*fade) & mask) != 0 ? fade : nullptr;
}

/// Releases a value, and notes it so that the operator can bring it back.
void ClearValue(SessionState& session, AttributeClass& attribute, FadeClass& manual, RowTableClass& cleared) {
    // Value and flags are read before anything changes, since deselecting or releasing alters them
    // and a restore needs them as they were.
    const std::uint32_t state = StateOf(manual);
    const std::array<RowTableClass::Cell, 2> value = {static_cast<RowTableClass::Cell>(manual.GetDisplayValue()),
                                                      state};
    cleared.AddToRanges(attribute.handle.value(), value);
    // A mark without a held value leaves nothing to fade, so the fixture is deselected and the
    // release isn't noted.
    if ((state & ValueFlag::Held) == 0) {
        attribute.fixture->Deselect(manual.buffer);
        return;
    }
    session.NoteRelease(attribute.handle);
    manual.state &= ~ValueFlag::Selected;
    manual.timingPart = 0;
    // Only the stage buffer gets a timed release. Elsewhere the fade is gone after this, so
    // callers must not use it again.
    if (IsOnStage(manual.buffer)) {
        manual.Release(session.manualFadeMs, 0, manualSource, true);
    } else {
        attribute.RemoveFade(manual, true);
    }
}

/// Releases what the selected fixtures have of an attribute or family.
template <class IsWanted>
int ReleaseSelected(SessionState& session, const IsWanted& isWanted, RowTableClass& cleared) {
    const Handle buffer = session.GetOutputBuffer();
    // Rows are gathered in a local table first. If nothing matches, the caller's table keeps what
    // an earlier release left there.
    RowTableClass released = RowTableClass::RangeList(2);
    int count = 0;
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        if (!fixture->TestSelectFlags(buffer, ValueFlag::Selected)) continue;
        for (AttributeClass* attribute : fixture->attributes) {
            FadeClass* const manual = FindManualFade(*attribute, buffer, ValueFlag::Held);
            if (manual == nullptr || !isWanted(*attribute)) continue;
            // The mark has to be saved here because ClearValue takes it off, and may remove the
            // whole fade. That is also why it is put back through FindOrCreateFade and not through
            // the old pointer.
            const std::uint32_t mark = manual->state & ValueFlag::Selected;
            ClearValue(session, *attribute, *manual, released);
            // The fixture stays selected.
            if (mark != 0) attribute->FindOrCreateFade(buffer, manualSource).state |= mark;
            ++count;
        }
    }
    if (count > 0) cleared = std::move(released);
    if (count > 0 && session.IsBlind()) session.isBlindEdited = true;
    return count;
}

/// Clears every fixture that the programmer marks, or what it still holds; returns the number of values.
int ClearFixtures(SessionState& session, std::uint32_t mask) {
    const Handle buffer = session.GetOutputBuffer();
    auto& cleared = session.GetProgrammer().cleared;
    RowTableClass released = RowTableClass::RangeList(2);
    int count = 0;
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        // With the Selected mask only selected fixtures are cleared, but then of their held values
        // as well as their marks. With the Held mask each fixture is visited, and marks without a
        // value stay.
        if (mask == ValueFlag::Selected && !fixture->TestSelectFlags(buffer, mask)) continue;
        for (AttributeClass* attribute : fixture->attributes) {
            FadeClass* const manual = FindManualFade(*attribute, buffer, mask | ValueFlag::Held);
            if (manual == nullptr) continue;
            ClearValue(session, *attribute, *manual, released);
            ++count;
        }
    }
    if (count == 0) return 0;
    // The last table comes to the front and is overwritten, while the others move back by one:
    // tables A, B, C, D become new, A, B, C. When nothing was cleared the order stays untouched.
    std::ranges::rotate(cleared, cleared.end() - 1);
    cleared.front() = std::move(released);
    return count;
}

/// False when there were none.
bool ClearAllValues(SessionState& session) {
    const int count = ClearFixtures(session, ValueFlag::Held);
    const Handle buffer = session.GetOutputBuffer();
    // Off stage the buffer is emptied entirely, so selection marks without a value go too and no
    // blind edit remains.
    if (!IsOnStage(buffer)) {
        DiscardBuffer(buffer);
        session.isBlindEdited = false;
    }
    session.GetProgrammer().pickedItem = {};  // an update would empty it
    return count > 0;
}

/// False when none stopped. Working blind leaves the effects on stage alone.
bool StopEffects(const SessionState& session) {
    if (session.IsBlind()) return false;
    bool hasStopped = false;
    // The loop runs over a copy, so it stays valid even if stopping an effect shortens the
    // session's list. The |= calls Stop for each effect, also after one has already stopped.
    for (const Handle effect : std::vector(session.effects)) hasStopped |= effectRunner->Stop(effect);
    return hasStopped;
}

constexpr int stepCount = 4;
}  // namespace

// Returns true once a step has done something, and leaves the later steps for the next call. With
// values held in the last family, the first call releases those and keeps the selection, and the
// next can clear the selected fixtures.
bool ClearProgrammerStep(SessionState& session) {
    // If effects stopped, the pending restore isn't touched and waits for the next call.
    if (StopEffects(session) || RestoreManualValues(session, session.pendingRestore) > 0) return true;

    const ProgrammerState& programmer = session.GetProgrammer();
    const bool isSingle = programmer.lastFamily == goboFamily || programmer.lastFamily == controlFamily;
    if (isSingle && ReleaseSelectedAttributeValues(session, programmer.lastAttribute.attributeId()) > 0) return true;
    if (ReleaseSelectedFamilyValues(session, programmer.lastFamily) > 0) return true;
    const Handle buffer = session.GetOutputBuffer();
    // Without a selection there is nothing narrower left to clear, so everything held goes, and
    // the result tells whether there was anything.
    if (CountFixturesWithSelectFlags(buffer, ValueFlag::Selected) == 0) return ClearAllValues(session);
    // This must come before the clearing, which removes the marks that the text is made from.
    RememberSelection(session);
    ClearFixtures(session, ValueFlag::Selected);
    NextSequenceNumber(session.selectionStamp);
    SetHighlight(session, SessionState::HighlightMode::Off);
    return true;
}

// While working blind, highlight can only be switched off; other modes are ignored.
void SetHighlight(SessionState& session, SessionState::HighlightMode mode) {
    if (session.IsBlind() && mode != SessionState::HighlightMode::Off) return;
    session.highlightMode = mode;
    RequestFullPasses(2);
}

// Stops early at the first step that finds nothing, and after five calls at the latest.
void EmptyProgrammer(SessionState& session) {
    // One more than the steps for values, for the effects.
    for (int step = 0; step <= stepCount; ++step) {
        if (!ClearProgrammerStep(session)) return;
    }
}

// When the step found nothing to do on stage, all running effects are stopped, not just those in
// the session's list.
void ClearProgrammer(SessionState& session) {
    if (!ClearProgrammerStep(session) && !session.IsBlind()) effectRunner->StopAll();
}

// Brings back one table per call. Restoring empties it, so the next call reaches the one behind:
// after clearing A and then B, the first call returns B and the second A.
void RestoreClearedProgrammer(SessionState& session) {
    for (RowTableClass& values : session.GetProgrammer().cleared) {
        if (RestoreManualValues(session, values) > 0) return;
    }
}

// Family 0 stands for all families. The selection is remembered even if no value is released.
int ReleaseSelectedFamilyValues(SessionState& session, std::uint32_t family) {
    RememberSelection(session);
    auto& cleared = session.GetProgrammer().cleared;
    const int count = ReleaseSelected(
        session, [family](const AttributeClass& attribute) { return family == 0 || attribute.family == family; },
        cleared[2]);
    // The tables in front are emptied so that a restore finds this release first. The one at index
    // 3 stays, and comes after it.
    if (count > 0) cleared[0] = cleared[1] = RowTableClass::RangeList(2);
    return count;
}

// Uses the last of the four tables and empties those before it, for the same reason as the family
// release. A family release that follows lands in front of it, so the two are undone in reverse
// order.
int ReleaseSelectedAttributeValues(SessionState& session, std::uint32_t attributeIndex) {
    auto& cleared = session.GetProgrammer().cleared;
    const int count = ReleaseSelected(
        session,
        [attributeIndex](const AttributeClass& attribute) { return attribute.GetAttributeIndex() == attributeIndex; },
        cleared[3]);
    if (count > 0) cleared[0] = cleared[1] = cleared[2] = RowTableClass::RangeList(2);
    return count;
}

// Empties the table that it is given. The result counts its rows, including those whose attribute
// has no fixture and is skipped, so it serves to tell whether there was anything.
int RestoreManualValues(SessionState& session, RowTableClass& values) {
    const int count = values.RowCount();
    ForEachAttributeIn(values, [&](AttributeClass& attribute, RowTableClass::Row value) {
        if (attribute.fixture == nullptr) return;
        FadeClass& manual = attribute.FindOrCreateFade(session.GetOutputBuffer(), manualSource);
        // A fixture that was only selected keeps what it has now.
        if ((value[1] & ValueFlag::Held) != 0) {
            manual.Start({.item = manualSource, .endValue = static_cast<std::int32_t>(value[0])});
            // The programmer's flags are taken off first, so that the saved ones replace them. For
            // a row that was only selected they are merely added.
            manual.state &= ~ValueFlag::OfProgrammer;
        }
        manual.state |= value[1];
        attributePool->AddToActiveList(attribute);
    });
    if (count > 0) NextSequenceNumber(session.selectionStamp);  // the fixtures' selection came back too
    values.Clear();
    return count;
}

bool HoldsValues(Handle buffer) {
    // Often nothing is held, and the whole show is looked through. So the memory is asked one fixture ahead.
    const std::span fixtures = fixturePool->fixtures();
    // The last fixture has no successor to fetch. Fetching ahead affects speed alone, and the
    // search ends at the first held value.
    for (std::size_t i = 0; i < fixtures.size(); ++i) {
        if (i + 1 < fixtures.size()) {
            for (const AttributeClass* attribute : fixtures[i + 1]->attributes) Prefetch<3>(attribute->firstFade);
        }
        if (fixtures[i]->HasHeldValue(buffer)) return true;
    }
    return false;
}

int CountFixturesWithSelectFlags(Handle buffer, std::uint32_t mask) {
    return static_cast<int>(std::ranges::count_if(
        fixturePool->fixtures(), [=](const FixtureClass* fixture) { return fixture->TestSelectFlags(buffer, mask); }));
}

// Neighbouring numbers are joined into runs: fixtures 1, 2, 3, 4 and 7 give "1/4+7", where 4 is 1
// + 4 - 1. No selection gives an empty text.
QString FormatSelectionAsText(Handle buffer) {
    RowTableClass selected = RowTableClass::RangeList();
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        if (fixture->TestSelectFlags(buffer, ValueFlag::Selected)) selected.AddToRanges(fixture->number());
    }
    QStringList runs;
    for (int row = 0; row < selected.RowCount(); ++row) {
        const auto [first, count, payload] = selected.GetRange(row);
        runs += QString::number(first) + (count > 1 ? "/" + QString::number(first + count - 1) : QString());
    }
    return runs.join('+');
}

// Keeps the ten latest selections, newest first, without duplicates. Selecting B again turns A, B,
// C into B, A, C. An empty selection isn't recorded.
void RememberSelection(SessionState& session) {
    constexpr std::size_t most = 10;
    const QString text = FormatSelectionAsText(session.GetOutputBuffer());
    if (text.isEmpty()) return;
    std::erase(session.recentSelections, text);
    session.recentSelections.insert(session.recentSelections.begin(), text);
    if (session.recentSelections.size() > most) session.recentSelections.resize(most);
}

// Removes each fade of the buffer, manual or not. One that belongs to an attribute must go through
// it, so that the attribute doesn't keep a link to it; the others are returned straight to the
// pool.
void DiscardBuffer(Handle buffer) {
    if (fadePool == nullptr) return;
    fadePool->ForEach([buffer](FadeClass& fade) {
        if (fade.isFree || fade.buffer != buffer) return;
        if (fade.attribute != nullptr) {
            fade.attribute->RemoveFade(fade, true);
        } else {
            fadePool->Remove(fade.handle);
        }
    });
}
