/*
 * Turns levels that are asked for, typed or given by a command, into manual values of the
 * fixtures' intensities. The commands that set a level for the selection or for a text go through
 * SetIntensity: FindLevel works out the wanted level from the mode and the present light, and
 * StartLevel sets it and notes the change in the session. RemDim decides for itself what is to
 * change and calls StartLevel directly. Parking writes to the option record instead and lets go of
 * the manual value.
 */
#include "values/IntensityCommands.h"

#include <algorithm>

#include "core/EngineState.h"
#include "core/Level.h"
#include "core/NumberText.h"
#include "core/ShowModified.h"
#include "records/ShowSettings.h"
#include "values/BufferValue.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/RecordedItems.h"
#include "values/SelectionText.h"
#include "values/SessionState.h"

namespace {
/// What an absolute level means for an intensity that was selected through a look; nothing when the look lacks it.
std::optional<std::int32_t> LevelWithinLook(const AttributeClass& intensity, std::int32_t level) {
    // Two kinds of nothing differ here. Without a record the level is used as it is; with a record
    // that has no value the result is empty, and SetIntensity leaves the lamp alone.
    const auto recorded = recordedItems->GetRecorded(Handle(intensity.fixture->selectGroup), intensity.handle);
    if (!recorded) return level;
    if (!recorded->value) return {};
    const std::int32_t own = intensity.ResolveValueReference(*recorded->value).value;
    // A lamp recorded at 60 % goes to 30 % when 50 % is asked for. One recorded at 0 counts as
    // recorded at full, as otherwise no level could light it.
    return ScaleByLevel(level, own == 0 ? fullLevel : own);
}

/// The level, also when it was set since the last tick without a fade.
std::int32_t PresentLevel(const AttributeClass& intensity, Handle buffer) {
    // The current value follows only with the next tick. Reading the end of a fresh fade lets two
    // steps of +10 % within one tick add up to 20 %.
    const FadeClass* const manual = intensity.FindFade(buffer, manualSource);
    const bool isNew = manual != nullptr && (manual->state & ValueFlag::Held) != 0 && manual->IsFresh();
    return isNew ? manual->GetEndValue() : intensity.GetCurrentValue(buffer);
}

std::optional<std::int32_t> FindLevel(const AttributeClass& intensity, Handle buffer, std::int32_t level,
                                      LevelMode mode) {
    const std::int32_t present = PresentLevel(intensity, buffer);
    switch (mode) {
        case LevelMode::Absolute:
            return LevelWithinLook(intensity, std::clamp(level, 0, fullLevel));
        case LevelMode::Up:
            // Relative results may leave the range, such as 95000 + 10000; SetIntensity clamps
            // them.
            return present + level;
        case LevelMode::Down:
            return present - level;
        case LevelMode::Proportional:
            return ScaleByLevel(present, level);
    }
    return {};
}

/// The intensity has another level, or was given one since the last tick.
bool IsChange(const AttributeClass& intensity, Handle buffer, std::int32_t level) {
    // Behind the pin all that is set is to be recorded, whatever the stage shows.
    if (IsPinned(buffer) || intensity.GetCurrentValue(buffer) != level) return true;
    // Catches a value that was set since the last tick and doesn't show yet. With the stage at 0,
    // setting 50 % and then 0 within one tick is a change, although the current value equals the
    // new level.
    for (const FadeClass* fade = intensity.firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
        if (fade->buffer == buffer && fade->start >= nowMs.load() && fade->GetEndValue() != level) return true;
    }
    return false;
}

void StartLevel(SessionState& session, AttributeClass& intensity, Handle buffer, std::int32_t level,
                const ValueTimes& times = {}) {
    // This has to be found out before SetManualValue alters the fade that both tests look at. A
    // value that counted as changed before goes on doing so, even when its level stays the same.
    const bool isChange =
        IsChange(intensity, buffer, level) || intensity.TestManualFadeFlags(buffer, ValueFlag::Changed);
    FadeClass& manual = intensity.SetManualValue(buffer, level, times);
    // A level that the stage had already is held, but isn't marked as changed.
    if (!isChange) manual.state &= ~ValueFlag::Changed;
    session.NoteChange(intensity.handle, intensityFamily);
}

struct TypedLevel {
    std::int32_t level = 0;
    LevelMode mode = LevelMode::Absolute;
};

// Takes off a sign, then a prefix, then the percent sign; what remains must be digits of the base,
// or the whole text is refused.
std::optional<TypedLevel> ParseLevel(QStringView text) {
    constexpr int dmxFull = 255;
    TypedLevel typed;
    if (text.startsWith('+') || text.startsWith('-')) {
        typed.mode = text.front() == '+' ? LevelMode::Up : LevelMode::Down;
        text = text.sliced(1);
    }
    // X makes the number hexadecimal, so "X80" is 128; L leaves it decimal.
    const int base = text.startsWith('X') ? 16 : 10;
    if (base == 16 || text.startsWith('L')) text = text.sliced(1);
    const bool isPercent = text.endsWith('%');
    if (isPercent) text = text.chopped(1);
    int number = 0;
    for (const QChar character : text) {
        const QString digit(character);
        bool isDigit = false;
        const int value = digit.toInt(&isDigit, base);
        if (!isDigit) return {};
        // The limit applies at each digit, so even a very long number can't overflow: 999 goes
        // from 9 to 99 to 255.
        number = std::min(number * base + value, dmxFull);  // more is full, too
    }
    // 128 becomes 50196 and 50% becomes 50000. A percentage may be up to 255 here, so the result
    // is limited to full.
    typed.level = std::min(isPercent ? number * 1000 : static_cast<int>(number * 100.0 / dmxFull * 1000), fullLevel);
    return typed;
}
}  // namespace

void SetIntensity(SessionState& session, const FixtureClass& fixture, std::int32_t level, LevelMode mode,
                  const ValueTimes& times) {
    AttributeClass* const intensity = fixture.GetIntensityAttribute();
    if (intensity == nullptr) return;
    const Handle buffer = session.GetOutputBuffer();
    const auto wanted = FindLevel(*intensity, buffer, level, mode);
    // No value is set when the look by which the fixture was selected has none for its intensity.
    if (wanted) StartLevel(session, *intensity, buffer, std::clamp(*wanted, 0, fullLevel), times);
}

void SetSelectedIntensity(SessionState& session, std::int32_t level, LevelMode mode, const ValueTimes& times) {
    session.pendingRestore.Clear();
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        const bool isSelected = fixture->TestSelectFlags(session.GetOutputBuffer(), ValueFlag::Selected);
        if (isSelected) SetIntensity(session, *fixture, level, mode, times);
    }
}

bool ApplyLevelText(SessionState& session, const QString& selection, const QString& level, std::int32_t fadeMs) {
    // The level is read before anything changes, so a text that is refused leaves the selection
    // and the values as they were.
    const std::optional<TypedLevel> typed = ParseLevel(level);
    if (!typed) return false;
    if (selection.isEmpty()) {
        SetSelectedIntensity(session, typed->level, typed->mode, {fadeMs});
        return true;
    }
    session.pendingRestore.Clear();
    ForEachFixtureInSelectionText(selection, [&](FixtureClass& fixture, bool) {
        // Selecting comes first because it clears the selectGroup of a newly selected fixture.
        // Otherwise the level would be scaled by the look of an earlier selection.
        fixture.Select(session.GetOutputBuffer());
        SetIntensity(session, fixture, typed->level, typed->mode, {fadeMs});
    });
    return true;
}

void RemDim(SessionState& session, Handle buffer, Handle cueList, bool keepsLooks) {
    // Up to 5 % counts as dark, both for selected lamps that are to be lit and for others that are
    // to be dimmed.
    constexpr std::int32_t dark = 5000;
    const auto isKept = [&](const AttributeClass& intensity, std::uint32_t flags) {
        // For light from a look keepsLooks alone decides, whether or not a cue list is given.
        if ((flags & ValueFlag::FromLook) != 0) return keepsLooks;
        const Handle shown = BufferThatShows(intensity, buffer);
        // Without a cue list nothing else is kept. With one, a lamp stays lit when that list has
        // no fade on it and no hand holds it.
        return cueList && intensity.FindFade(shown, cueList) == nullptr && (flags & ValueFlag::Held) == 0;
    };
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        AttributeClass* const intensity = fixture->GetIntensityAttribute();
        const auto present = intensity == nullptr ? std::nullopt : FindShownValue(*intensity, buffer);
        if (!present) continue;
        if (fixture->TestSelectFlags(buffer, ValueFlag::Selected)) {
            const FadeClass& manual = *intensity->FindFade(buffer, manualSource);
            // A held value that ends above the limit is still rising. Starting it again at each
            // call would set it back to the show's level.
            const bool isOnItsWay = (manual.state & ValueFlag::Held) != 0 && manual.GetEndValue() > dark;
            if (present->value > dark || isOnItsWay || showSettings == nullptr) continue;
            StartLevel(session, *intensity, buffer, std::min(showSettings->remDimPercent * 1000, fullLevel));
        } else if (present->value > dark && !isKept(*intensity, present->flags)) {
            StartLevel(session, *intensity, buffer, 0);
        }
    }
}

void ParkIntensityAt(const SessionState& session, std::int32_t level) {
    const Handle buffer = session.GetOutputBuffer();
    for (FixtureClass* fixture : fixturePool->fixtures()) {
        if (!fixture->TestSelectFlags(buffer, ValueFlag::Selected)) continue;
        // Only a fixture with an intensity can be selected, so the pointer isn't null here.
        AttributeClass& intensity = *fixture->GetIntensityAttribute();
        intensity.GetOptionRecord()->Park(std::clamp(level, 0, fullLevel));
        intensity.ReleaseManualValue(liveBuffer, 0, 0, false);
        attributePool->AddToActiveList(intensity);
        // The loop runs over the pool and not over a list of the selection, so deselecting inside
        // it skips no fixture.
        fixture->Deselect(buffer);
        SetShowModified(true);
    }
}
