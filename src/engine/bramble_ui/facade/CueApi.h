#pragma once

#include <QList>
#include <QStringList>
#include <optional>

#include "bramble_ui/facade/DisplayValues.h"
#include "bramble_ui/facade/FacadeCore.h"
#include "bramble_ui/facade/RecordSource.h"
#include "core/Handle.h"
#include "records/StoredMacroClass.h"

/// The times of a cue for one kind of attributes. A fade of -1 is not set: the cue's base time counts.
struct ItemFadetime {
    enum Column : int { base, position, color, shape, columnCount };

    double delay = 0;
    double fade = -1;
    double downDelay = 0;  ///< of intensities that fall; only the base column has these two
    double downFade = -1;

    bool operator==(const ItemFadetime&) const = default;
};

namespace FollowMode {
enum : int { waitForGo, afterFade, inTime, immediate };
}

/// How a cue stands, for the look of its row.
namespace EntryState {
enum : int { idle, releasing, fading, onStage, standingBy, halted, next };
}

/// The cues of the playlists; an entry is a cue's place in its playlist. A locked playlist refuses every change.
class CueApi {
  public:
    /// All rows of a playlist, read at once.
    static QList<PlaylistRowData> playlistRows(int playlist);
    static QStringList playlistEntryNames(int playlist);
    static QString playlistEntryName(int playlist, int entry) { return playlistRow(playlist, entry).name; }
    static int playlistEntryRunState(int playlist, int entry) { return playlistRow(playlist, entry).runState; }
    static Handle playlistEntryHandle(int playlist, int entry);
    struct Place {
        int playlist;
        int entry;
    };
    static std::optional<Place> findPlaylistEntryByHandle(Handle cue);

    // --- Recording; deleting or moving a cue numbers its playlist anew from 1 ---
    /// Unless the operator records changes only, no cue looks different because another was recorded, edited or moved.
    static bool areCuesWholeLooks();

    // False when nothing was stored; the operator learns why.

    /// Before the cue at that position, or in its place; a position that doesn't exist is the end.
    static bool addCueToPlaylist(int playlist, int position, bool replace, const RecordSource& source,
                                 const QString& name);
    /// Position -1 is before the first.
    static bool insertCueAfter(int playlist, int position, const RecordSource& source, const QString& name);
    /// Merges what was changed since it was last stored into the cue.
    static bool updateCue(int playlist, int entry);
    static void removePlaylistEntry(int playlist, int entry);
    static void movePlaylistEntry(int playlist, int from, int to);

    // --- Properties ---

    static void setCueName(int playlist, int entry, const QString& name);

    static std::optional<ItemFadetime> playlistEntryFadetime(int playlist, int entry, int column);
    static void setCueFadeTime(int playlist, int entry, int column, double seconds);
    static void setCueDelayTime(int playlist, int entry, int column, double seconds);
    static void setCueDownTime(int playlist, int entry, int column, double seconds);
    static void setCueDownDelayTime(int playlist, int entry, int column, double seconds);

    static int playlistEntryFollowMode(int playlist, int entry) { return playlistRow(playlist, entry).followMode; }
    static void setCueFollowMode(int playlist, int entry, int mode);
    /// -1 without a cue.
    static double playlistEntryFollowTime(int playlist, int entry);
    /// Counts once the cue follows in time; until then only the facade remembers it.
    static void setCueFollowTime(int playlist, int entry, double seconds);

    /// The entry that comes after the cue in place of the next one; -1 none.
    static int playlistEntryLinkIndex(int playlist, int entry);
    static void setCueLinkIndex(int playlist, int entry, int link);
    /// In ms; 0 none.
    static int playlistEntryTimecodeTime(int playlist, int entry);
    static void setCueTimecodeTime(int playlist, int entry, int ms);

    static std::optional<StoredMacroClass> playlistEntryActions(int playlist, int entry);
    static void setPlaylistEntryActions(int playlist, int entry, const StoredMacroClass& actions);

  private:
    static PlaylistRowData playlistRow(int playlist, int entry);
};
