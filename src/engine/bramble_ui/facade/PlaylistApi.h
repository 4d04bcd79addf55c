#pragma once

#include <QString>

#include "bramble_ui/facade/FacadeCore.h"
#include "core/Handle.h"

namespace RunState {
enum : int { released, halted, onCue, running };
}

/// A list is a chase or not; a chase has a direction and a type.
namespace ChaseFlag {
enum : int {
    chase = 0x80,
    forward = 0x100,
    reverse = 0x200,
    bounce = 0x400,
    random = 0x800,
    solo = 0x10000,
    build = 0x20000,
    negative = 0x40000,
};
}

/// The clock that a playlist follows; the second and third internal one come behind the first.
namespace TimecodeSource {
enum : int { none, external, firstInternal, count = firstInternal + 3 };
}

/// All that keys and strips show of a playlist, read at once. The defaults stand for one that doesn't exist.
struct PlaylistStatus {
    QString name{};
    int runState = RunState::released;
    int entryCount = 0;
    int currentEntry = -1;
    QString currentEntryName{};  ///< empty while the stage shows a cue that was deleted
    int chaseFlags = 0;
    double rate = 60;  ///< beats a minute
    double rateFactor = 1;
    double crossfade = 100;  ///< percent of a beat
    double releaseTime = 3;
    bool locked = false;
    bool autoRun = false;
    bool resetOnRelease = false;
    bool allowMsc = false;
    int timecodeSource = TimecodeSource::none;
    int timecodeTime = 0;  ///< ms; where a reset puts the clock
    bool timecodeRunning = false;
    bool mtcLearn = false;

    bool operator==(const PlaylistStatus&) const = default;
};

/// The playlists, which are the engine's cue lists in their order, and their clocks. Their cues are in CueApi.
class PlaylistApi {
  public:
    static int playlistCount();
    /// A position that doesn't exist is the end. Returns the one that the playlist got.
    static int addPlaylist(int position, const QString& name);
    static void removePlaylist(int playlist);
    static Handle playlistHandle(int playlist);
    /// -1 for none.
    static int findPlaylistByHandle(Handle cueList);

    // --- Playing; each makes the playlist the current one ---

    static int currentPlaylist();
    static void playlistGo(int playlist);
    static void playlistAssert(int playlist);
    static void playlistPauseBack(int playlist);
    static void playlistRelease(int playlist);
    static void playlistStep(int playlist, int delta);
    /// A jump takes the cue's own times; else it comes in a second.
    static void playlistGotoEntry(int playlist, int entry, bool jump);

    /// The cue for the next Go; -1 the one that follows.
    static void setPlaylistNextEntry(int playlist, int entry);
    static void setPlaylistMaster(int playlist, int level, double fadeSeconds);
    /// Full for a playlist that doesn't exist.
    static int playlistMaster(int playlist);

    // --- Reading ---

    /// Some playlist drives the stage.
    static bool isAnyUp();
    static PlaylistStatus playlistStatus(int playlist);
    static QString playlistName(int playlist) { return playlistStatus(playlist).name; }
    static int playlistRunState(int playlist) { return playlistStatus(playlist).runState; }
    static int playlistEntryCount(int playlist) { return playlistStatus(playlist).entryCount; }
    static bool isPlaylistLocked(int playlist) { return playlistStatus(playlist).locked; }
    static int playlistChaseFlags(int playlist) { return playlistStatus(playlist).chaseFlags; }
    static int playlistTimecodeSource(int playlist) { return playlistStatus(playlist).timecodeSource; }
    static int playlistTimecodeTime(int playlist) { return playlistStatus(playlist).timecodeTime; }

    // --- Changes that a locked playlist refuses ---

    static void setPlaylistName(int playlist, const QString& name);
    static void setPlaylistAutoRun(int playlist, bool isOn);
    static void setPlaylistResetOnRelease(int playlist, bool isOn);
    static void setPlaylistReleaseTime(int playlist, double seconds);
    static void setPlaylistTimecodeTime(int playlist, int ms);

    // --- Changes of how it plays, which it takes all the same ---

    static void setPlaylistLocked(int playlist, bool isLocked);
    static void setPlaylistAllowMsc(int playlist, bool isOn);
    static void setPlaylistChaseFlags(int playlist, int flags);
    static void setPlaylistRate(int playlist, int beatsPerMinute);
    static void setPlaylistRateFactor(int playlist, double factor);
    static void setPlaylistCrossfade(int playlist, double percent);
    static void setPlaylistTimecodeSource(int playlist, int source);

    // --- The clocks, by TimecodeSource; only the internal ones can be set ---

    /// In ms.
    static int timecodeTime(int source);
    static QString timecodeTimeText(int source);
    static bool isTimecodeRunning(int source);
    static void setTimecodeRunning(int source, bool runs);
    static void setTimecodeTime(int source, int hours, int minutes, int seconds, int frames);
    /// A cue that Go starts takes the present time of its clock as its trigger.
    static bool isMtcLearn();
    static void setMtcLearn(bool isOn);
};
