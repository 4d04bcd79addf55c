#pragma once

#include "playback/CueClass.h"
#include "playback/RunItemListClass.h"
#include "records/ShowSettings.h"

/// What a cue list holds beyond other lists; the defaults are those of a new list. Times are in ms; -1 means the
/// show's default.
struct CueListData {
    /// How a cue list steps. A list is a chase, or not; a chase has a direction and a type.
    enum ChaseFlag : std::uint32_t {
        OrdinaryList = 0x1,
        PlaysCuesAlone = 0x2,  ///< without tracking, and without releasing what the list drove before
        PlaysLikeSoloChase = 0x4,
        Chase = 0x80,
        ChaseForward = 0x100,
        ChaseReverse = 0x200,
        ChaseBounce = 0x400,
        ChaseRandom = 0x800,
        ChaseSolo = 0x10000,
        ChaseBuild = 0x20000,
        ChaseNegative = 0x40000,
    };

    bool mibSuppress = false;  ///< the cues don't move in black unless one insists
    bool autoRun = false;      ///< runs when the show opens
    bool htp = false;          ///< highest takes precedence
    std::int32_t priority = PriorityOf(ValueSource::CueList);
    bool resetOnRelease = false;
    bool editLock = false;

    std::int32_t assertTimeMs = -1;
    std::int32_t releaseTimeMs = -1;
    std::int32_t goTimeMs = -1;
    std::int32_t backTimeMs = -1;
    std::int32_t loopGoAction = -1;  ///< what Go does inside a loop: 1 jump out, 2 fall out, 3 run next, 4 restart
    std::int32_t gotoCueOnRecord = -1;
    std::int32_t releaseFixturesOnRecord = -1;

    std::int32_t smpteSource = 0;  ///< 0 none, 1 to 4 from outside, 101 to 116 internal clocks
    std::int32_t smpteOffsetMs = 0;
    std::int32_t timecodeTimeMs = 0;
    std::int32_t groupStart = 0;    ///< not 0: the list opens a new group for the faders
    std::int32_t playbackPage = 0;  ///< drawn from the groups, as is the slot
    std::int32_t slot = 0;
    bool midiShowControl = true;
    std::int32_t cueListSyncHandle = 0;  ///< whom the list follows; 0 nobody
    QString remoteMasterCueListName;

    std::int32_t legacyChaseMode = 0;
    std::uint32_t chaseFlags = OrdinaryList;
    std::int32_t rate = 60000;                 ///< beats a minute, in thousandths
    std::int32_t rateFactor = 1000;            ///< in thousandths
    std::int32_t cueListRatePercent = 100000;  ///< speed of the cues' own times
    std::int32_t crossfade = 100000;           ///< the part of a chase step that fades
};

/// A cue list: a sequence of cues that the operator runs with Go and Back.
class CueListClass : public RunItemListOf<CueClass>, public CueListData {
  public:
    CueListClass() : RunItemListOf("!CUL", 2) {}
    void OnAllocate() override;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    bool IsChase() const { return (chaseFlags & Chase) != 0; }
    /// The chase's type, and in the lowest bit whether the list is one.
    std::uint32_t GetChaseTypeCode() const { return chaseFlags >> 15 << 8 | (IsChase() ? 1 : 0); }
    /// How long a chase fades into each of its steps.
    int GetChaseFadeMs() const;

    bool ReleasesFixturesOnRecord() const;
    bool ShouldClearAfterRecord(int recordType, bool isMerging) const;

  protected:
    PtrMapClass* GetItemPool() const override { return cuePool.get(); }

  private:
    QString Transfer(ShowFileStream& stream, int version);
    void MendOldFields(int version);
};

/// The cue lists of the open show, in groups that the playback faders page through.
class MapCueListClass : public MapRelatedListsClass<CueListClass> {
  public:
    explicit MapCueListClass(int sizeHint = 10, Handle firstHandle = Handle(0x08000101))
        : MapRelatedListsClass(sizeHint, firstHandle) {}

    int CountGroups() const;
    /// Both count from 0.
    CueListClass* GetListInGroup(int group, int position) const;
    /// The first list whose name begins with that number, in thousandths.
    CueListClass* FindListByNumberPrefix(int number) const;
    void RenumberLists() override;
};
inline std::unique_ptr<MapCueListClass> cueListPool;
