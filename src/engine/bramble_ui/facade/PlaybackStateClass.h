#pragma once

#include <QHash>
#include <QObject>
#include <array>
#include <functional>
#include <optional>
#include <utility>

#include "core/ConsoleControls.h"

/// One memory fader and the memory that is on it. The fader moves the memory only once it has picked it up, by meeting
/// or crossing its level. Levels are 0 to 1.
class MemorySliderStateClass : public QObject {
    Q_OBJECT

  public:
    void setFaderLevel(double level);
    /// Takes the fader's place without moving the memory.
    void placeFader(double level);
    /// A memory that something else moves away from the fader has to be picked up again.
    void setMemoryLevel(double level);
    /// Whether a memory is on the fader.
    void setActive(bool isActive);

    double faderLevel() const { return faderLevel_; }
    double memoryLevel() const { return memoryLevel_; }
    bool isPickedUp() const { return isPickedUp_; }
    bool isActive() const { return isActive_; }

  signals:
    void sliderValue(int id, qreal level);
    void sliderChanged();

  private:
    friend class PlaybackStateClass;

    int id_ = 0;
    double faderLevel_ = 0;
    double memoryLevel_ = 0;
    std::optional<double> preparedLevel_;  ///< where the fader was moved while its memory is pinned
    /// The lowest and the highest of the engine's last level and of all that the fader has had since.
    std::pair<double, double> way_;
    bool isPickedUp_ = true;
    bool isActive_ = false;
    bool isSuppressed_ = false;
};

/// What the playback panels share: which playlists and which memories are on the console's keys and faders. It belongs
/// to the facade and the GUI thread; the sides and the page are settings of the console.
class PlaybackStateClass : public QObject {
    Q_OBJECT

  public:
    PlaybackStateClass();

    int playlistIndex(bool right) const { return playlists_[right]; }
    void setPlaylist(bool right, int playlist);
    /// The one that was operated last.
    int currentPlaylist() const { return currentPlaylist_; }
    void setCurrentPlaylist(int playlist) { currentPlaylist_ = playlist; }
    int recordPlaylist() const { return show_.recordPlaylist; }
    void selectRecordPlaylist(int playlist);

    int memoryPageIndex() const { return memoryPage_; }
    void setMemoryPage(int page);
    /// The page to record into.
    int selectedMemoryPage() const { return show_.recordMemoryPage; }
    void selectRecordMemoryPage(int page);
    /// The memory on the first fader; each page has its own.
    int memoryOffset() const { return show_.memoryOffsets.value(memoryPage_); }
    void setMemoryOffset(int offset);
    /// While the memories are pinned, their faders move nothing.
    bool memoryPin() const { return show_.isPinned; }
    void setMemoryPin(bool isPinned);
    /// Also on the tabs for lights, the console's faders and bump keys play memories: the console is set so, or somebody
    /// who types looks at an item blind.
    bool areMemoriesOnConsole() const;
    /// Then the Hold key pins them there, too. Lights that are pinned already come first, or they would stay so.
    bool isHoldKeyForMemories() const;

    /// Null for a fader that doesn't exist.
    MemorySliderStateClass* sliderState(int fader);
    void readSliders();
    /// Moves the faders to the levels of their memories, or to those that were prepared for pinned ones.
    void writeSliders();

    /// The faders of the simulated surface, for as long as the screen has one. Faders of hardware can't be moved: the
    /// screen ignores write while there is some.
    struct Faders {
        std::function<int(ConsoleFaderId)> read{};
        std::function<void(ConsoleFaderId, int level)> write{};
    };
    void setFaders(Faders faders) { faders_ = std::move(faders); }

    /// Another show has opened. It has the sides and the page that the operator chose last, as far as they are there.
    void beginShow(int playlistCount, int memoryPageCount);
    /// Its playlists come under the faders of their sides. One that lies on both has the higher of them.
    void applyPlaylistFaders() const;
    /// What named a playlist or page that the show doesn't have names one that it has, until another show opens.
    void keepWithin(int playlistCount, int memoryPageCount);
    /// Those behind a place have moved by one, because one was added there (1) or removed (-1). Keys, faders and the
    /// record panels stay with theirs.
    void followPlaylists(int place, int step);
    void followMemoryPages(int place, int step);

  signals:
    void memoryPageChanged(int page);
    void memoryOffsetChanged(int offset);

  private:
    /// Without a word in the log: the operator has chosen nothing.
    void storeMemoryPage(int page);
    void forgetPreparedLevels();

    /// What holds for one show only.
    struct OfShow {
        int recordPlaylist = 0;
        int recordMemoryPage = 0;
        QHash<int, int> memoryOffsets;
        bool isPinned = false;
    };

    std::array<int, 2> playlists_;
    int currentPlaylist_ = 0;
    int memoryPage_;
    OfShow show_;
    std::array<MemorySliderStateClass, ConsoleFader::memoryCount> sliders_;
    Faders faders_;
};
