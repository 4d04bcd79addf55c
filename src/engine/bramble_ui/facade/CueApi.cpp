/*
 * Lets the user interface read and edit the cues of playlists, found by playlist and entry index,
 * and turns the engine's milliseconds into seconds and back. Each access to a cue goes through an
 * EngineAccess, and a missing cue gives a neutral result or no change. The property setters pass a
 * small function to editCue, which applies it, refreshes the cue, marks the show modified and
 * logs. New cues go from findPlaceForCue through numberForNewCue to makeCue. A follow time that
 * the cue itself can't hold in its present mode is kept in facadeState.show.followTimesMs, by the
 * cue's handle.
 */
#include "bramble_ui/facade/CueApi.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/PlaylistApi.h"
#include "bramble_ui/facade/ProgrammerApi.h"
#include "bramble_ui/facade/SelectionApi.h"
#include "bramble_ui/facade/SettingsApi.h"
#include "core/NumberText.h"
#include "core/ShowModified.h"
#include "playback/CopyingItems.h"
#include "playback/cues/CueListClass.h"
#include "playback/cues/EffectBarrier.h"
#include "playback/recording/Recording.h"
#include "playback/undo/Undo.h"
#include "programming/SessionClass.h"
#include "triggers/timecode/TimecodeTriggerTableClass.h"

namespace {
using Group = RunItemPartClass::Group;

// Cue numbers are integers in thousandths: 1000 is cue 1 and 1500 is cue 1.5, which leaves room
// for cues in between.
constexpr int wholeCue = 1000;

/// By FollowMode: what the cue keeps in place of a time, and what the log says.
constexpr struct {
    // The 0 of the timed mode only fills the place: setCueFollowMode writes the remembered
    // milliseconds instead.
    int followTime;
    const char* name;
} followModes[] = {{-1, "WaitForGo"}, {-2, "FollowAfterFade"}, {0, "FollowInTime"}, {-3, "FollowImmediate"}};

/// The groups of a cue's timing that a column shows; the first one is read.
std::vector<Group> groupsOf(int column) {
    // The shape column writes both of its groups but reads Gobo alone. An unknown column gives an
    // empty list, which callers take as nothing to do.
    switch (column) {
        case ItemFadetime::base:
            return {Group::Up};
        case ItemFadetime::position:
            return {Group::Position};
        case ItemFadetime::color:
            return {Group::Colour};
        case ItemFadetime::shape:
            return {Group::Gobo, Group::Lens};
        default:
            return {};
    }
}

// Takes a null list, so that callers can hand on the result of a playlist lookup unchecked and
// test only the cue.
CueClass* findCue(const CueListClass* list, int entry) { return list == nullptr ? nullptr : list->GetItem(entry); }

// A group holding 2500 gives 2.5. An unset one gives -1, the same mark that ItemFadetime uses.
double fadeSecondsOf(const TimingGroup& group) { return group.IsSet() ? group.time / 1000.0 : -1; }

// The cue keeps mode and time in one field: zero or more is a time in milliseconds, a negative
// value names another mode.
int followModeOf(const CueClass& cue) {
    if (cue.followTime >= 0) return FollowMode::inTime;
    // The index in the table is returned as the mode, so the rows must stay in the order of the
    // FollowMode values. A followTime of -2 is found at index 1, afterFade.
    for (int mode = 0; mode < std::ssize(followModes); ++mode) {
        if (followModes[mode].followTime == cue.followTime) return mode;
    }
    return FollowMode::waitForGo;
}

// While the field holds a negative mode there is no time in it, so the one remembered for this
// handle is used.
int followMsOf(const CueClass& cue) {
    return cue.followTime >= 0 ? cue.followTime : facadeState.show.followTimesMs.value(cue.handle.value());
}

/// Not the cue that has only taken the place of a deleted one.
bool isAtCue(const CueListClass& list, const CueClass& cue) {
    // The isCueGone flag counts only while the list runs; in a released list the position alone
    // decides.
    return cue.position == list.GetCurrentIndex() && (list.run.isReleased || !list.run.isCueGone);
}

// The order of the tests sets which state wins when several apply.
int stateOf(const CueListClass& list, const CueClass& cue) {
    const bool isCurrent = isAtCue(list, cue);
    // Comes first, so a cue that is both current and next, such as one that links to itself, shows
    // as next. Chases skip this mark.
    if (list.run.nextItem == cue.handle && !list.IsChase()) return EntryState::next;
    if (list.run.isReleased) {
        // Only the current cue of a released list stands out: releasing while there is a release
        // fade, standing by after it.
        return !isCurrent ? EntryState::idle : list.run.releaseFade ? EntryState::releasing : EntryState::standingBy;
    }
    if (list.FindActiveCue(cue.handle) != nullptr) return list.IsHalted() ? EntryState::halted : EntryState::fading;
    return isCurrent ? EntryState::onStage : EntryState::idle;
}

QString nameOfNumber(int number) { return "Cue " + FormatThousandths(number); }

/// The name stays empty for a cue without a label.
PlaylistRowData rowOf(const CueListClass& list, const CueClass& cue) {
    // The row shows the times of the cue's first part, so a cue needs at least one part here.
    const TimingGroup& up = cue.parts.front().groups[Group::Up];
    return {
        .number = cue.number,
        .name = cue.label,
        .runState = stateOf(list, cue),
        .isCurrent = isAtCue(list, cue),
        .fadeTime = std::max(fadeSecondsOf(up), 0.0),
        .delayTime = up.delay / 1000.0,
        .followMode = followModeOf(cue),
        .followTime = followMsOf(cue) / 1000.0,
        .hasEffects = !cue.effects.IsEmpty(),
        .hasActions = !cue.cueMacro.IsEmpty(),
    };
}

// Gives the cues 1000, 2000, 3000 and so on in their present order, so entry indices stay valid
// but numbers read earlier do not. An empty list is left out, as its last index would be -1.
void renumber(CueListClass& list) {
    if (list.GetItemCount() > 0) list.Renumber(0, list.GetItemCount() - 1, wholeCue, wholeCue);
    SetShowModified(true);
}

/// The number of a cue that is to stand before that position.
int numberBefore(CueListClass& list, int position) {
    // The sum below holds only for fresh numbers. Then position 2 holds 3000 and the cue before it
    // 2000, so 2500 falls between them; position 0 gives 500.
    renumber(list);
    return position * wholeCue + wholeCue / 2;
}

/// A number for a new cue at that position, the wanted one if it fits. Show control and macros call cues by their
/// numbers, so the others keep theirs as long as there is room between them.
int numberForNewCue(CueListClass& list, int position, int wanted) {
    const CueClass* const previous = list.GetItem(position - 1);
    const CueClass* const next = list.GetItem(position);
    // With no cue before it, the new number only has to lie above 0.
    const int low = previous == nullptr ? 0 : previous->number;
    if (next == nullptr) {
        // The next whole number can be up to 1000 above the last one, which would overflow here;
        // renumbering brings the numbers down again.
        if (low > std::numeric_limits<int>::max() - wholeCue) return numberBefore(list, position);
        // At the end the wanted number is ignored for a whole one above the last. At position 2,
        // after 7500 it is 8000, and after 1500 it is 3000, in step with the position.
        return std::max(position + 1, low / wholeCue + 1) * wholeCue;
    }
    if (low < wanted && wanted < next->number) return wanted;
    // Between 2000 and 3000 this gives 2500. Between 2000 and 2001 no integer is left, so the
    // whole list is numbered anew.
    return next->number - low > 1 ? low + (next->number - low) / 2 : numberBefore(list, position);
}

/// Null unless each cue is to keep its look.
CueClass* cueToKeep(const CueListClass& list, int position) {
    // The result goes into an EffectBarrier, whose lists may therefore contain nulls.
    return CueApi::areCuesWholeLooks() ? list.GetItem(position) : nullptr;
}

/// As the show is set; an update takes changes in any case.
bool record(const EngineAccess& engine, RecordRequest request) {
    // Replaces what the caller asked for. An update passes Changes itself, so the setting makes no
    // difference to it.
    if (SettingsApi::recordChangesOnly()) request.from = RecordFrom::Changes;
    request.keepsNext = CueApi::areCuesWholeLooks();
    // Requested before the attempt to record, so it also happens when nothing is stored.
    engine.afterwards(ProgrammerApi::notifyProgrammerChanged);
    return isStored(engine, Record(engine.session().state, request));
}

/// From the programmer, or a copy. False when the source is gone.
bool makeCue(const EngineAccess& engine, CueListClass& list, int number, const RecordSource& source,
             const QString& name) {
    // Opened before either branch, so storing and naming the cue belong to one undo step.
    const UndoStep step(&engine.session().state, LastEdit::Recording);
    if (source.kind == RecordSource::programmer) {
        if (!record(engine, {.list = list.handle, .numbers = {number}})) return false;
        engine.afterwards(SelectionApi::followSelection);
    } else {
        // Guards the cue that will follow the new one. With 1000, 2000 and 3000 in the list, both
        // a new 2500 and a replaced 2000 find index 1, so index 2 is kept. The index must be taken
        // before the copy changes the list, and the barrier lasts until the copy is done.
        const EffectBarrier barrier({cueToKeep(list, list.FindIndexAtOrBefore(number) + 1)});
        if (!CopyOrMoveRunItem(&engine.session().state, engine.itemOf(source), list.handle, number,
                               {.tracks = true, .keepsNext = true, .withEffects = true, .withTimes = true})) {
            return false;
        }
    }
    // Relies on the cue now being in the list under exactly this number. An empty name leaves the
    // label as the recording or copy made it.
    if (!name.isEmpty()) list.FindItemByNumber(number)->label = name;
    SetShowModified(true);
    return true;
}

/// Null for a playlist that takes no cues; the operator learns why.
CueListClass* findPlaceForCue(const EngineAccess& engine, int playlist) {
    // A missing list is passed to CheckPlace as an empty handle, so that its refusal takes the
    // same way through isStored as the others.
    CueListClass* const list = engine.playlist(playlist);
    return engine && isStored(engine, {CheckPlace(list == nullptr ? Handle() : list->handle)}) ? list : nullptr;
}

/// The change says what it did, for the log; nothing when that is silent.
template <class Change>
void editCue(int playlist, int entry, const Change& change) {
    // Stays in scope for the whole edit, so the change can write to the cue directly. Changes may
    // open another EngineAccess inside it, as setCueLinkIndex does.
    const EngineAccess engine;
    CueClass* const cue = findCue(engine.editablePlaylist(playlist), entry);
    if (cue == nullptr) return;
    // Must run before the updates below, which are to see the new values.
    const QString done = change(*cue);
    cue->UpdateTotalTime();
    cue->TouchChangeCounters();
    SetShowModified(true);
    // Silences only the log: by now the show is already marked as modified.
    if (done.isEmpty()) return;
    // Logs positions counted from 1, not cue numbers: entry 4 of playlist 0 is "Playlist 1 cue 5".
    // The description is added after the arg calls, so a percent sign in a cue's name can't be
    // taken for a placeholder.
    engine.log(LogCode::PlayCues, QString("Playlist %1 cue %2 ").arg(playlist + 1).arg(entry + 1) + done);
}

// Gives, for instance, "set fade time as 2.5 was 3". All values go in with one arg call, so a "%2"
// inside a name stays as it is.
QString describe(const char* what, const QVariant& value, const QVariant& before) {
    return QString("set %1 as %2 was %3").arg(what, value.toString(), before.toString());
}

// Shared by the four time setters; the member pointer chooses between fade and delay, the groups
// between columns and between up and down.
void setTime(int playlist, int entry, const std::vector<Group>& groups, std::int32_t TimingGroup::*field,
             double seconds, const char* what) {
    // Leaves before editCue, so an unsupported column doesn't mark the show as modified.
    if (groups.empty()) return;
    editCue(playlist, entry, [&](CueClass& cue) {
        auto& timings = cue.parts.front().groups;
        const bool isFade = field == &TimingGroup::time;
        const TimingGroup& first = timings[groups.front()];
        // Copied before the loop, which overwrites the group it is read from.
        const double before = isFade ? fadeSecondsOf(first) : first.delay / 1000.0;
        // A negative fade hands any group but Up back to the base time. Up has nothing to fall
        // back on, so there -1 becomes 0, as does a negative delay in any group.
        const bool unsets = isFade && seconds < 0 && groups.front() != Group::Up;
        for (const Group group : groups) {
            timings[group].*field = unsets ? TimingGroup::asUp : std::max(toThousandths(seconds), 0);
        }
        return describe(what, seconds, before);
    });
}

// The empty list for other columns makes setTime ignore down times there.
std::vector<Group> downGroupsOf(int column) {
    return column == ItemFadetime::base ? std::vector{Group::Down} : std::vector<Group>();
}
}  // namespace

QList<PlaylistRowData> CueApi::playlistRows(int playlist) {
    QList<PlaylistRowData> rows;
    std::vector<std::pair<int, int>> unnamed;  // entry and number
    {
        // The access ends with this block; the names are written after it.
        const EngineAccess engine;
        const CueListClass* const list = engine.playlist(playlist);
        const int count = list == nullptr ? 0 : list->GetItemCount();
        rows.reserve(count);
        for (int entry = 0; entry < count; ++entry) {
            const CueClass* const cue = list->GetItem(entry);
            // A missing cue still takes up a row, so that the index in the list stays the entry.
            rows.append(cue == nullptr ? PlaylistRowData() : rowOf(*list, *cue));
            if (cue != nullptr && cue->label.isEmpty()) unnamed.emplace_back(entry, cue->number);
        }
    }
    // Writing numbers out takes longer than all the reading, and the tick need not wait for it.
    for (const auto& [entry, number] : unnamed) rows[entry].name = nameOfNumber(number);
    return rows;
}

// A missing cue gives a default row, so the getters built on this return an empty name, state 0 or
// mode 0.
PlaylistRowData CueApi::playlistRow(int playlist, int entry) {
    const EngineAccess engine;
    const CueListClass* const list = engine.playlist(playlist);
    const CueClass* const cue = findCue(list, entry);
    if (cue == nullptr) return {};
    PlaylistRowData row = rowOf(*list, *cue);
    if (row.name.isEmpty()) row.name = nameOfNumber(cue->number);
    return row;
}

QStringList CueApi::playlistEntryNames(int playlist) {
    QStringList names;
    // Goes through the rows so that cues without a label get their number as a name here too.
    for (const PlaylistRowData& row : playlistRows(playlist)) names.append(row.name);
    return names;
}

Handle CueApi::playlistEntryHandle(int playlist, int entry) {
    return EngineAccess().itemOf({RecordSource::cue, playlist, entry});
}

std::optional<CueApi::Place> CueApi::findPlaylistEntryByHandle(Handle handle) {
    const EngineAccess engine;
    const CueListClass* const list = engine ? GetCueListOfCue(handle) : nullptr;
    // The handle leads first to its list and then to the cue, whose own position is the entry.
    const CueClass* const cue = list == nullptr ? nullptr : list->FindCue(handle);
    if (cue == nullptr) return {};
    return Place{PlaylistApi::findPlaylistByHandle(list->handle), cue->position};
}

// --- Recording ---

bool CueApi::areCuesWholeLooks() { return !SettingsApi::recordChangesOnly(); }

bool CueApi::addCueToPlaylist(int playlist, int position, bool replace, const RecordSource& source,
                              const QString& name) {
    const EngineAccess engine;
    CueListClass* const list = findPlaceForCue(engine, playlist);
    if (list == nullptr) return false;
    const CueClass* const present = list->GetItem(position);
    // Past the end there is also nothing to replace, so the replace flag then has no effect.
    if (present == nullptr) position = list->GetItemCount();
    // Replacing reuses the present number. Otherwise position 1 asks for 2000: between 1000 and
    // 5000 it gets that, between 1000 and 2000 it gets 1500.
    const int number =
        replace && present != nullptr ? present->number : numberForNewCue(*list, position, (position + 1) * wholeCue);
    if (!makeCue(engine, *list, number, source, name)) return false;
    engine.log(LogCode::PlayCues,
               "Cue " + name + QString(" added in playlist %1 at position %2").arg(playlist + 1).arg(position + 1));
    return true;
}

bool CueApi::insertCueAfter(int playlist, int position, const RecordSource& source, const QString& name) {
    const EngineAccess engine;
    CueListClass* const list = findPlaceForCue(engine, playlist);
    // Unlike addCueToPlaylist, a position outside the list is refused, not moved to the end.
    if (list == nullptr || position < -1 || position >= list->GetItemCount()) return false;
    // After position 1 this asks for 2500, halfway between the cues of a freshly numbered list.
    const int wanted = (position + 1) * wholeCue + wholeCue / 2;
    return makeCue(engine, *list, numberForNewCue(*list, position + 1, wanted), source, name);
}

bool CueApi::updateCue(int playlist, int entry) {
    const EngineAccess engine;
    const CueClass* const cue = findCue(engine.playlist(playlist), entry);
    return cue != nullptr && record(engine, {.item = cue->handle, .from = RecordFrom::Changes, .merges = true});
}

void CueApi::removePlaylistEntry(int playlist, int entry) {
    const EngineAccess engine;
    CueListClass* const list = engine.editablePlaylist(playlist);
    if (findCue(list, entry) == nullptr) return;
    // Declared before the barrier, so it is still open when the barrier ends, and it covers the
    // renumbering too.
    const UndoStep step(&engine.session().state, LastEdit::Deletion);
    // Cues record what changes: those that follow are to look as they did.
    const EffectBarrier barrier({cueToKeep(*list, entry + 1)});
    // Numbers stay untouched when the deletion fails.
    if (list->DeleteCue(&engine.session().state, entry, true)) renumber(*list);
}

void CueApi::movePlaylistEntry(int playlist, int from, int to) {
    const EngineAccess engine;
    CueListClass* const list = engine.editablePlaylist(playlist);
    if (from == to || findCue(list, from) == nullptr || findCue(list, to) == nullptr) return;
    const UndoStep step(&engine.session().state, LastEdit::Recording);
    // The entry is to end up at index "to", which the gap it leaves shifts when moving down. From
    // 1 to 3 it goes before position 4 as 4500 and lands at 3; from 3 to 1 it becomes 1500 and
    // lands at 1.
    const int number = numberBefore(*list, to > from ? to + 1 : to);
    const bool keepsLooks = areCuesWholeLooks();
    // Three looks are at stake: the moved cue, the one that followed it, and the one that will
    // follow it.
    const EffectBarrier barrier(
        {cueToKeep(*list, from), cueToKeep(*list, from + 1), cueToKeep(*list, to > from ? to + 1 : to)});
    CopyOrMoveRunItem(&engine.session().state, list->GetItemHandle(from), list->handle, number,
                      {.moves = true, .tracks = keepsLooks, .keepsNext = keepsLooks});
    // Turns the in-between number of the moved cue into a whole one.
    renumber(*list);
}

// --- Properties ---

void CueApi::setCueName(int playlist, int entry, const QString& name) {
    // The exchange stores the new name and yields the old one for the log.
    editCue(playlist, entry, [&](CueClass& cue) { return describe("name", name, std::exchange(cue.label, name)); });
}

std::optional<ItemFadetime> CueApi::playlistEntryFadetime(int playlist, int entry, int column) {
    const EngineAccess engine;
    const CueClass* const cue = findCue(engine.playlist(playlist), entry);
    const std::vector<Group> groups = groupsOf(column);
    if (cue == nullptr || groups.empty()) return {};
    const auto& timings = cue->parts.front().groups;
    // For columns other than base this is the column's own first group, not the cue's Up group.
    const TimingGroup& up = timings[groups.front()];
    const TimingGroup down = column == ItemFadetime::base ? timings[Group::Down] : TimingGroup();
    return ItemFadetime{up.delay / 1000.0, fadeSecondsOf(up), down.delay / 1000.0, fadeSecondsOf(down)};
}

void CueApi::setCueFadeTime(int playlist, int entry, int column, double seconds) {
    setTime(playlist, entry, groupsOf(column), &TimingGroup::time, seconds, "fade time");
}

void CueApi::setCueDelayTime(int playlist, int entry, int column, double seconds) {
    setTime(playlist, entry, groupsOf(column), &TimingGroup::delay, seconds, "delay time");
}

void CueApi::setCueDownTime(int playlist, int entry, int column, double seconds) {
    setTime(playlist, entry, downGroupsOf(column), &TimingGroup::time, seconds, "down time");
}

void CueApi::setCueDownDelayTime(int playlist, int entry, int column, double seconds) {
    setTime(playlist, entry, downGroupsOf(column), &TimingGroup::delay, seconds, "down delay time");
}

void CueApi::setCueFollowMode(int playlist, int entry, int mode) {
    if (mode < 0 || mode >= std::ssize(followModes)) return;
    editCue(playlist, entry, [&](CueClass& cue) {
        const char* const before = followModes[followModeOf(cue)].name;
        // Saves the time before the next line may overwrite it with a mode. A cue at 5000 switched
        // to waiting keeps 5000 here and gets it back when it follows in time again.
        const int ms = facadeState.show.followTimesMs[cue.handle.value()] = followMsOf(cue);
        cue.followTime = mode == FollowMode::inTime ? ms : followModes[mode].followTime;
        return describe("follow mode", followModes[mode].name, before);
    });
}

double CueApi::playlistEntryFollowTime(int playlist, int entry) {
    // A missing cue would give a default row with 0, a valid time, so the handle is tested first.
    return playlistEntryHandle(playlist, entry) ? playlistRow(playlist, entry).followTime : -1;
}

void CueApi::setCueFollowTime(int playlist, int entry, double seconds) {
    editCue(playlist, entry, [&](CueClass& cue) {
        const double before = followMsOf(cue) / 1000.0;
        // Must not go below 0, since a negative value in the cue would be read as a follow mode.
        const int ms = facadeState.show.followTimesMs[cue.handle.value()] = std::max(toThousandths(seconds), 0);
        if (followModeOf(cue) == FollowMode::inTime) cue.followTime = ms;
        return describe("follow time", seconds, before);
    });
}

int CueApi::playlistEntryLinkIndex(int playlist, int entry) {
    const EngineAccess engine;
    const CueListClass* const list = engine.playlist(playlist);
    const CueClass* const cue = findCue(list, entry);
    // The link is kept as a handle, so it still points to the same cue after moves and
    // renumbering.
    const CueClass* const target = cue == nullptr ? nullptr : list->FindCue(cue->loopTarget);
    return target == nullptr ? -1 : target->position;
}

void CueApi::setCueLinkIndex(int playlist, int entry, int link) {
    editCue(playlist, entry, [&](CueClass& cue) {
        const int before = playlistEntryLinkIndex(playlist, entry);
        // A loop that stays keeps the count that the command line gave it.
        if (link != before) {
            // A link without a matching entry gives no handle, and the loop count becomes 0.
            cue.loopTarget = cue.GetList()->GetItemHandle(link);
            cue.loopCount = cue.loopTarget ? std::numeric_limits<std::int32_t>::max() : 0;  // a loop without end
            cue.loopCounter = 0;
        }
        return describe("link index", link, before);
    });
}

int CueApi::playlistEntryTimecodeTime(int playlist, int entry) {
    const EngineAccess engine;
    const CueClass* const cue = findCue(engine.playlist(playlist), entry);
    return cue == nullptr ? 0 : static_cast<int>(cue->smpteTimesMs.KeyAt(0));
}

void CueApi::setCueTimecodeTime(int playlist, int entry, int ms) {
    editCue(playlist, entry, [&](CueClass& cue) {
        // All earlier times go, so the cue ends up with one at most; 0 or less just removes them.
        cue.smpteTimesMs.Clear();
        if (ms > 0) cue.smpteTimesMs.AppendRow({static_cast<RowTableClass::Cell>(ms)});
        // Comes after the table has its new content, and also when a time was only removed.
        timecodeTriggers.RebuildAll();
        return QString();
    });
}

std::optional<StoredMacroClass> CueApi::playlistEntryActions(int playlist, int entry) {
    const EngineAccess engine;
    const CueClass* const cue = findCue(engine.playlist(playlist), entry);
    // Hands out a copy that outlasts the access. A cue with an empty macro still gives a value;
    // only a missing cue gives none.
    return cue == nullptr ? std::nullopt : std::optional(cue->cueMacro);
}

void CueApi::setPlaylistEntryActions(int playlist, int entry, const StoredMacroClass& actions) {
    editCue(playlist, entry, [&](CueClass& cue) {
        cue.cueMacro = actions;
        return QString();
    });
}
