/*
 * Moves cue data between a playlist and an edit form. Showing fills the rows from the first
 * selected cue, then compares the other cues with it to mark differences; applying goes through
 * the same cues and stores what was edited. The rows of the cue's action are handled by a small
 * ActionRows object that is made anew for each use, so values and edit marks live in the form
 * alone. show() and apply() should be given the same cues, since the first one is treated as the
 * cue on display.
 */
#include "bramble_ui/panels/playback/CueForm.h"

#include "bramble_ui/facade/CueApi.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/panels/common/ActionRows.h"
#include "bramble_ui/prompts/FieldEditor.h"

namespace {
constexpr int followColumn = 1;
constexpr int actionColumn = 4;
constexpr int msPerDay = 24 * 3600 * 1000;

// Adds the timecode to the common rows, so that markDifferences() compares it like the others.
QMap<int, QVariant> valuesOf(int playlist, int entry) {
    QMap<int, QVariant> values = CueRows::valuesOf(playlist, entry);
    values[CueForm::timecode] = QTime(0, 0).addMSecs(CueApi::playlistEntryTimecodeTime(playlist, entry));
    return values;
}

// A cue without actions gives an empty macro, so callers can read its steps or build on it without
// a check.
StoredMacroClass actionsOf(int playlist, int entry) {
    return CueApi::playlistEntryActions(playlist, entry).value_or(StoredMacroClass());
}
}  // namespace

CueForm::CueForm(GraphicsItemEditForm& form, FieldEditor& editor) : QObject(&form), form_(form) {
    CueRows::add(form, PanelFieldDataFormat::OptionalSeconds);
    // Needs the rows that CueRows::add() has just made, as the result of the search is used
    // unchecked. Only one option is renamed; the others keep text and position.
    QStringList followModes = form.findProperty(CueRows::followMode)->options;
    followModes[FollowMode::immediate] = tr("Follow On Immediately");
    form.setPropertyOptions(CueRows::followMode, followModes);
    form.addProperty({.id = timecode,
                      .section = tr("Timecode"),
                      .sectionOrder = 4,
                      .label = tr("Timecode"),
                      .value = QTime(),
                      .format = PanelFieldDataFormat::DateTime,
                      .entryButton = true,
                      .timeFormat = true,
                      .smpte = true},
                     followColumn);
    actionRows().add(actionColumn, 1);
    form.setColumnTitle(actionColumn, tr("Action"));
    connect(&editor, &FieldEditor::edited, this, [this](const QVariant& id) { actionRows().propertyEdited(id); });
}

ActionRows CueForm::actionRows() const { return {form_, firstAction, ActionRows::Owner::cue}; }

QString CueForm::logKey(int row) {
    static const QStringList keys{"Name",         "UpFade",     "UpWait",    "DownFade",  "DownWait",  "PositionFade",
                                  "PositionWait", "ColorFade",  "ColorWait", "ShapeFade", "ShapeWait", "FollowTime",
                                  "FollowMode",   "LinkToItem", "MacroType", "Macro",     "MacroArg1", "MacroArg2"};
    // The keys stand in the order of the rows from CueRows::name on, so the next row after it is
    // "UpFade". A row outside the list gives an empty string.
    return keys.value(row - CueRows::name);
}

void CueForm::show(int playlist, const QList<int>& entries) {
    const int first = entries.value(0);
    const PlaylistStatus status = PlaylistApi::playlistStatus(playlist);
    const QString name = CueApi::playlistEntryName(playlist, first);
    form_.setTitle(name, status.name);
    // An index at or behind the end of the playlist means a cue that is still to be made: index 4
    // in a list of four is titled "Cue 5".
    first < status.entryCount ? CueRows::showCue(form_, playlist, first)
                              : CueRows::showNewCue(form_, playlist, tr("Cue %1").arg(first + 1));
    if (entries.size() > 1) form_.setPropertyValue(CueRows::name, name + ", ...");
    form_.setPropertyValue(timecode, QTime(0, 0).addMSecs(CueApi::playlistEntryTimecodeTime(playlist, first)));
    form_.setPropertyEnabled(timecode, status.timecodeSource != TimecodeSource::none);
    // Only after the rows are filled, because it writes their present values back.
    markDifferences(playlist, entries);

    const bool othersHaveActions =
        std::ranges::any_of(entries.mid(1), [&](int entry) { return !actionsOf(playlist, entry).steps.empty(); });
    actionRows().show(actionsOf(playlist, first), othersHaveActions);
}

void CueForm::markDifferences(int playlist, const QList<int>& entries) {
    const QMap<int, QVariant> shown = valuesOf(playlist, entries.value(0));
    for (const int entry : entries.mid(1)) {
        const QMap<int, QVariant> values = valuesOf(playlist, entry);
        for (const auto& [row, value] : values.asKeyValueRange()) {
            // The value stays the same; only the last flag changes, to mark the row. Up fades of
            // 3, 3 and 5 mark it because of the third cue.
            if (value != shown[row]) form_.setPropertyValue(row, form_.propertyValue(row), false, true);
        }
    }
}

void CueForm::apply(int playlist, const QList<int>& entries) const {
    const ActionRows action = actionRows();
    for (const int entry : entries) {
        CueRows::store(form_, playlist, entry,
                       entry == entries.first() ? CueRows::Scope::editsToShownCue : CueRows::Scope::editsToOtherCue);
        if (action.isEdited())
            CueApi::setPlaylistEntryActions(playlist, entry, action.appliedTo(actionsOf(playlist, entry)));
    }
    if (form_.isPropertyEdited(timecode) && !entries.isEmpty()) applyTimecode(playlist, entries);
}

/// The first cue takes the time that was entered, and the others move as far, unless that is out of the day.
void CueForm::applyTimecode(int playlist, const QList<int>& entries) const {
    // Worked out before the loop, which overwrites the first cue's time. If 10:00:00 becomes
    // 10:05:00, the shift is 300000 ms and a cue at 10:00:30 goes to 10:05:30; one at 23:58:00
    // would pass midnight and keeps its time.
    const int shift = form_.propertyValue(timecode).toTime().msecsSinceStartOfDay() -
                      CueApi::playlistEntryTimecodeTime(playlist, entries.first());
    for (const int entry : entries) {
        const int ms = CueApi::playlistEntryTimecodeTime(playlist, entry) + shift;
        if (ms >= 0 && ms < msPerDay) CueApi::setCueTimecodeTime(playlist, entry, ms);
    }
}
