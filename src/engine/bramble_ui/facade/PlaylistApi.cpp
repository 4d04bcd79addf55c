/*
 * Turns the panels' calls, which name a playlist by its index, into work on the engine's cue
 * lists. Calls that play go through play, which makes the list the current one first; setters go
 * through change, which alone stamps the list and marks the show as modified, and only if the
 * value differs. Adding or removing a list shifts the indexes behind it, so both hand
 * followPlaylists and followTiedPlaylists to EngineAccess::afterwards. Times, rates and
 * percentages are stored in thousandths and divided again in playlistStatus.
 */
#include "bramble_ui/facade/PlaylistApi.h"

#include "bramble_ui/facade/EngineAccess.h"
#include "bramble_ui/facade/PlaybackStateClass.h"
#include "bramble_ui/facade/TiedPlaces.h"
#include "core/ShowModified.h"
#include "playback/cues/CueListClass.h"
#include "playback/rooms/MemoryControl.h"
#include "programming/SessionClass.h"
#include "scripting/ConsoleActions.h"
#include "triggers/timecode/TimecodeClocksClass.h"

namespace {
// How long an entry takes to come when it is reached without a jump.
constexpr int stepFadeMs = 1000;
// This release time is stored as the mark CueTime::Release instead of a number.
constexpr int usualReleaseMs = 2000;
constexpr Handle playlistFader(0x09000015);

/// How cue lists name the clocks, by TimecodeSource.
constexpr std::array<int, TimecodeSource::count> smpteSources = {0, 1, 101, 102, 103};

// Source 2, the first internal clock, gives 101 and source 4 gives 103. A source outside the enum
// gives 0, the same as none.
int smpteSourceOf(int source) { return source >= 0 && source < TimecodeSource::count ? smpteSources[source] : 0; }

// Takes the way through the cue lists' numbers, so a source means the same clock here as in a list
// that follows it.
ClockId clockOf(int source) { return ClockId::FromCueList(smpteSourceOf(source)); }

// The external clock is asked for first, so that a stored number which stands for it without being
// in the table isn't taken for none. Otherwise the place in the table is the source: 102 gives 3.
int timecodeSourceOf(const CueListClass& list) {
    if (ClockId::FromCueList(list.smpteSource).IsExternal()) return TimecodeSource::external;
    const auto found = std::ranges::find(smpteSources, list.smpteSource);
    return found == smpteSources.end() ? TimecodeSource::none : static_cast<int>(found - smpteSources.begin());
}

// The order decides. Release goes before all else, and a list whose cues have all finished still
// counts as running or halted while a follow timer waits.
int runStateOf(const CueListClass& list) {
    if (list.run.isReleased) return RunState::released;
    if (list.run.activeCues.empty() && !list.run.followTimer) return RunState::onCue;
    return list.IsHalted() ? RunState::halted : RunState::running;
}

// Runs an operation on a list, or does nothing if there is none. The list becomes the current one
// and the session's before the operation, so this holds even if the operation then finds no cue.
template <class Play>
void play(int playlist, const Play& operation) {
    const EngineAccess engine;
    CueListClass* const list = engine.playlist(playlist);
    if (list == nullptr) return;
    playbackState().setCurrentPlaylist(playlist);
    engine.session().WorkWith(*list);
    operation(*list);
}

// Whether a locked list keeps its value; refuses looks the list up through editablePlaylist.
enum class Lock { refuses, allows };

// Writes one field of a list. An equal value returns early, so that setting what is already there
// neither renews the stamp nor marks the show as modified. The type of the value follows from the
// field alone, so an argument is converted to it.
template <class Value>
void change(int playlist, Lock lock, Value CueListClass::*field, const std::type_identity_t<Value>& value) {
    const EngineAccess engine;
    CueListClass* const list = lock == Lock::refuses ? engine.editablePlaylist(playlist) : engine.playlist(playlist);
    if (list == nullptr || list->*field == value) return;
    list->*field = value;
    NextSequenceNumber(list->changeStamp);
    SetShowModified(true);
}

/// The times of a chase's cues come from its speed.
template <class Value>
void changeChase(int playlist, Value CueListClass::*field, const std::type_identity_t<Value>& value) {
    const EngineAccess engine;
    // This may have found no list or an equal value and doesn't tell, so the list is looked up and
    // tested again below.
    change(playlist, Lock::allows, field, value);
    const CueListClass* const list = engine.playlist(playlist);
    for (int entry = 0; list != nullptr && entry < list->GetItemCount(); ++entry)
        list->GetItem(entry)->UpdateTotalTime();
}
}  // namespace

// Also 0 while there is no engine, which makes keepWithin fall back to index 0.
int PlaylistApi::playlistCount() {
    const EngineAccess engine;
    return engine ? static_cast<int>(cueListPool->orderedLists.size()) : 0;
}

int PlaylistApi::addPlaylist(int position, const QString& name) {
    const EngineAccess engine;
    if (!engine) return -1;
    const std::vector<Handle> before = cueListPool->orderedLists;
    // The list may have ended up elsewhere than asked, so its place is looked up by its handle.
    // All that follows uses the real one.
    position = findPlaylistByHandle(cueListPool->CreateList(name, {}, position)->handle);
    // At the end no index moves. A list added at 1 before two others comes with a shift: what
    // named playlist 1 then names 2.
    if (position < playlistCount() - 1) engine.afterwards([position] { playbackState().followPlaylists(position, 1); });
    // Both orders are copied here, since the pool may have changed again by the time this runs.
    engine.afterwards([before, now = cueListPool->orderedLists] { followTiedPlaylists(before, now); });
    SetShowModified(true);
    engine.log(LogCode::PlayCues, QString("Add playlist %1 at %2").arg(name, QString::number(position + 1)));
    return position;
}

// A locked playlist stays. The log and the handle are taken from the list before DeleteList, after
// which the pointer must not be used.
void PlaylistApi::removePlaylist(int playlist) {
    const EngineAccess engine;
    const CueListClass* const list = engine.playlist(playlist);
    if (list == nullptr || list->editLock) return;
    engine.log(LogCode::PlayCues, QString("Remove playlist %1 at %2").arg(list->name, QString::number(playlist + 1)));
    const std::vector<Handle> before = cueListPool->orderedLists;
    cueListPool->DeleteList(list->handle);
    SetShowModified(true);
    engine.afterwards([playlist, pages = static_cast<int>(MemoryControl::ListPages().size()), before,
                       now = cueListPool->orderedLists] {
        // The shift has to come before the clamping. With the first of three removed, index 2
        // becomes 1 and stays; clamped first, it would be 1 already and then slip to 0.
        playbackState().followPlaylists(playlist, -1);
        playbackState().keepWithin(playlistCount(), pages);
        followTiedPlaylists(before, now);
    });
}

Handle PlaylistApi::playlistHandle(int playlist) {
    const EngineAccess engine;
    return engine ? cueListPool->GetListHandleByIndex(playlist) : Handle();
}

// Searches the pool's order, so the index holds only until a list is added, removed or moved.
int PlaylistApi::findPlaylistByHandle(Handle cueList) {
    const EngineAccess engine;
    if (!engine) return -1;
    const std::vector<Handle>& lists = cueListPool->orderedLists;
    const auto found = std::ranges::find(lists, cueList);
    return found == lists.end() ? -1 : static_cast<int>(found - lists.begin());
}

// --- Playing ---

int PlaylistApi::currentPlaylist() { return playbackState().currentPlaylist(); }

void PlaylistApi::playlistGo(int playlist) {
    play(playlist, [](CueListClass& list) { list.Go(consoleSessionState); });
}

void PlaylistApi::playlistAssert(int playlist) {
    play(playlist, [](CueListClass& list) { list.AssertCurrentCue(CueTime::Assert, CueTime::Assert); });
}

void PlaylistApi::playlistPauseBack(int playlist) {
    play(playlist, [](CueListClass& list) { list.HaltOrBack(); });
}

void PlaylistApi::playlistRelease(int playlist) {
    play(playlist, [](CueListClass& list) { list.Release(CueTime::Release, true); });
}

// The list works out which entry the delta leads to. Without the jump, that entry comes in
// stepFadeMs instead of its own times.
void PlaylistApi::playlistStep(int playlist, int delta) {
    play(playlist, [&](CueListClass& list) { playlistGotoEntry(playlist, list.GetIndexAt(delta), false); });
}

// An entry without a cue starts nothing, but the playlist is the current one all the same.
void PlaylistApi::playlistGotoEntry(int playlist, int entry, bool jump) {
    play(playlist, [&](CueListClass& list) {
        CueClass* const cue = list.GetItem(entry);
        if (cue != nullptr) jump ? cue->Goto() : cue->Run(stepFadeMs, stepFadeMs);
    });
}

// Doesn't go through play, so the current playlist stays. On a released list, entry 4 becomes the
// present position and the chosen next cue is cleared; on one that runs, the position stays and
// entry 4 is only noted as next. An entry behind the end changes nothing.
void PlaylistApi::setPlaylistNextEntry(int playlist, int entry) {
    const EngineAccess engine;
    CueListClass* const list = engine.playlist(playlist);
    if (list == nullptr || entry >= list->GetItemCount()) return;
    const bool moves = list->run.isReleased && entry >= 0;
    if (moves) list->SetCurrentIndex(entry);
    list->SetNextItem(moves ? Handle() : list->GetItemHandle(entry));
}

// Leaves the current playlist alone, too, so faders can be applied when a show opens without
// choosing one. The level is held to 0 to full, and a negative fade counts as none.
void PlaylistApi::setPlaylistMaster(int playlist, int level, double fadeSeconds) {
    const EngineAccess engine;
    if (CueListClass* const list = engine.playlist(playlist)) {
        list->FadeMaster(playlistFader, std::clamp(level, 0, fullLevel), std::max(toThousandths(fadeSeconds), 0));
    }
}

// --- Reading ---

bool PlaylistApi::isAnyUp() {
    const EngineAccess engine;
    return engine && cueListPool->FindLastRun() != nullptr;
}

int PlaylistApi::playlistMaster(int playlist) {
    const EngineAccess engine;
    const CueListClass* const list = engine.playlist(playlist);
    return list == nullptr ? fullLevel : list->GetMasterLevel();
}

PlaylistStatus PlaylistApi::playlistStatus(int playlist) {
    const EngineAccess engine;
    const CueListClass* const list = engine.playlist(playlist);
    // Learning belongs to the session and not to a list, so it is reported even for a playlist
    // that doesn't exist.
    if (list == nullptr) return {.mtcLearn = isMtcLearn()};
    const CueClass* const current = list->GetCurrentItem();
    // A rate stored as 120000 reads as 120 beats. The release time goes through ResolveTime,
    // because the field may hold the mark CueTime::Release instead of a number. If the cue on
    // stage was deleted, its name stays empty, while the position is still that of the current
    // item.
    return {
        .name = list->name,
        .runState = runStateOf(*list),
        .entryCount = list->GetItemCount(),
        .currentEntry = current == nullptr ? -1 : current->position,
        .currentEntryName = current == nullptr || list->run.isCueGone ? QString() : NameOfRunItem(current->handle),
        .chaseFlags = static_cast<int>(list->chaseFlags),
        .rate = list->rate / 1000.0,
        .rateFactor = list->rateFactor / 1000.0,
        .crossfade = list->crossfade / 1000.0,
        .releaseTime = list->ResolveTime(CueTime::Release) / 1000.0,
        .locked = list->editLock,
        .autoRun = list->autoRun,
        .resetOnRelease = list->resetOnRelease,
        .allowMsc = list->midiShowControl,
        .timecodeSource = timecodeSourceOf(*list),
        .timecodeTime = list->timecodeTimeMs,
        .timecodeRunning = timecodeClocks.IsRunning(ClockId::FromCueList(list->smpteSource)),
        .mtcLearn = isMtcLearn(),
    };
}

// --- Changing ---

void PlaylistApi::setPlaylistName(int playlist, const QString& name) {
    change<QString>(playlist, Lock::refuses, &CueListClass::name, name);
}

void PlaylistApi::setPlaylistAutoRun(int playlist, bool isOn) {
    change<bool>(playlist, Lock::refuses, &CueListClass::autoRun, isOn);
}

void PlaylistApi::setPlaylistResetOnRelease(int playlist, bool isOn) {
    change<bool>(playlist, Lock::refuses, &CueListClass::resetOnRelease, isOn);
}

// 3.5 seconds are stored as 3500, but exactly 2 seconds as the mark for the usual time. A negative
// time becomes 0.
void PlaylistApi::setPlaylistReleaseTime(int playlist, double seconds) {
    const int ms = std::max(toThousandths(seconds), 0);
    change<int>(playlist, Lock::refuses, &CueListClass::releaseTimeMs, ms == usualReleaseMs ? CueTime::Release : ms);
}

void PlaylistApi::setPlaylistTimecodeTime(int playlist, int ms) {
    change<int>(playlist, Lock::refuses, &CueListClass::timecodeTimeMs, ms);
}

// The lock itself must be open to change on a locked list, or it could not be taken off again.
void PlaylistApi::setPlaylistLocked(int playlist, bool isLocked) {
    change<bool>(playlist, Lock::allows, &CueListClass::editLock, isLocked);
}

void PlaylistApi::setPlaylistAllowMsc(int playlist, bool isOn) {
    change<bool>(playlist, Lock::allows, &CueListClass::midiShowControl, isOn);
}

// Stores the flags and, if the list was or now is a chase, makes playback follow them at once.
// This happens even if the flags are the same as before, so a next cue chosen by hand is lost
// then, too.
void PlaylistApi::setPlaylistChaseFlags(int playlist, int flags) {
    const EngineAccess engine;
    CueListClass* const list = engine.playlist(playlist);
    if (list == nullptr) return;
    // Read before the flags change, to tell a chase that was switched on or off from one that only
    // got another direction or type.
    const bool wasChase = list->IsChase();
    changeChase<std::uint32_t>(playlist, &CueListClass::chaseFlags, static_cast<std::uint32_t>(flags));
    if (!wasChase && !list->IsChase()) return;
    // The list goes on from its present cue, in the new way.
    list->SetNextItem({});
    // A released list has nothing on stage to go on from.
    if (list->run.isReleased) return;
    list->ChooseNextOfChase();
    if (wasChase == list->IsChase()) return;
    // Reached only if the list turned into a chase or back. The waiting follow timer belongs to
    // the former way of playing, so it goes before the list advances in the new one.
    list->run.followTimer.Drop();
    list->Advance(false);
}

// 120 beats become 120000; anything below 1 counts as 1 beat a minute.
void PlaylistApi::setPlaylistRate(int playlist, int beatsPerMinute) {
    changeChase<int>(playlist, &CueListClass::rate, toThousandths(std::max(beatsPerMinute, 1)));
}

// The limit is applied after the conversion, so even a factor that rounds to 0 is kept at one
// thousandth and the speed stays above zero.
void PlaylistApi::setPlaylistRateFactor(int playlist, double factor) {
    changeChase<int>(playlist, &CueListClass::rateFactor, std::max(toThousandths(factor), 1));
}

// 50 percent become 50000. Only negative values are cut; there is no upper limit here.
void PlaylistApi::setPlaylistCrossfade(int playlist, double percent) {
    changeChase<int>(playlist, &CueListClass::crossfade, std::max(toThousandths(percent), 0));
}

void PlaylistApi::setPlaylistTimecodeSource(int playlist, int source) {
    change<int>(playlist, Lock::allows, &CueListClass::smpteSource, smpteSourceOf(source));
}

// --- The clocks ---

int PlaylistApi::timecodeTime(int source) {
    const EngineAccess engine;
    return timecodeClocks.GetTime(clockOf(source));
}

// Takes the time and the frame rate under one access, as the rate decides how the time is split
// into frames.
QString PlaylistApi::timecodeTimeText(int source) {
    const EngineAccess engine;
    return timecodeFormat(timecodeTime(source), timecodeClocks.GetRate(clockOf(source)));
}

bool PlaylistApi::isTimecodeRunning(int source) {
    const EngineAccess engine;
    return timecodeClocks.IsRunning(clockOf(source));
}

void PlaylistApi::setTimecodeRunning(int source, bool runs) {
    const EngineAccess engine;
    runs ? timecodeClocks.Start(clockOf(source)) : timecodeClocks.Stop(clockOf(source));
}

void PlaylistApi::setTimecodeTime(int source, int hours, int minutes, int seconds, int frames) {
    const EngineAccess engine;
    const ClockId clock = clockOf(source);
    // Time that comes from outside can't be set, so any other clock is left as it is.
    if (!clock.IsInternal()) return;
    const int rate = FramesPerSecond(timecodeClocks.GetRate(clock));
    // Frame 12 at 25 a second adds 480 ms. A frame number that the rate doesn't have, such as 25
    // there, counts as 0.
    const int time = TimecodeMs(hours, minutes, seconds) + (frames >= 0 && frames < rate ? frames * 1000 / rate : 0);
    // A running clock goes on from the new time, and a stopped one stays stopped.
    timecodeClocks.IsRunning(clock) ? timecodeClocks.StartAt(clock, time) : timecodeClocks.SetTime(clock, time);
}

bool PlaylistApi::isMtcLearn() {
    const EngineAccess engine;
    return engine.session().state.isLearningTimecode;
}

// Kept in the session's state, so it holds for all playlists at once and doesn't mark the show as
// modified.
void PlaylistApi::setMtcLearn(bool isOn) {
    const EngineAccess engine;
    engine.session().state.isLearningTimecode = isOn;
}
