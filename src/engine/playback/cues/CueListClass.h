#pragma once

#include "core/MessageLogClass.h"
#include "core/NumberText.h"
#include "core/OutgoingGate.h"
#include "playback/PlaybackLinks.h"
#include "playback/RunItemListClass.h"
#include "playback/cues/CueClass.h"
#include "records/ShowSettings.h"
#include "values/CueListState.h"

/// Stands in a cue list in place of the handle of the list that it follows.
enum class CueListSync : std::int32_t {
    LeadsHere = 0x0100301E,        ///< lists of this console follow it
    LeadsEverywhere = 0x0100301F,  ///< those of other consoles too
    FollowsRemote = 0x01003020,    ///< it follows a list of another console
};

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

    bool mibSuppress = false;  ///< only cues that force it move in black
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
    std::int32_t releaseFixturesOnRecord = -1;  ///< has no effect, but files keep it

    std::int32_t smpteSource = 0;  ///< 0 none, 1 to 4 from outside, 101 to 116 internal clocks
    std::int32_t smpteOffsetMs = 0;
    std::int32_t timecodeTimeMs = 0;
    std::int32_t groupStart = 0;  ///< not 0: a new group of lists on the playback faders begins here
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

/// What displays show of a cue list. Times are in seconds; -1: none.
struct CueListStatus {
    enum class State { Released, Stopped, Halted, Running };

    int remainingSeconds = -1;
    Handle previousCue;
    Handle currentCue;
    Handle nextCue;
    State state = State::Released;
};

/// How a cue list stands while the show runs; not kept in files.
struct CueListRun {
    int currentIndex = 0;
    Handle nextItem;  ///< chosen to run next; empty: the following cue does
    StartTime positionTime;
    StartTime runTime;                  ///< when a cue was last run
    CueLink startedBy = CueLink::None;  ///< the link over which another machine started the present cue
    bool isReleased = true;             ///< the list drives nothing
    bool isCueGone = false;             ///< the cue on stage was deleted, and the current one never played
    bool isBehindGone = false;          ///< then: the current cue is the one after it, not the one before
    /// Attributes that were edited in what runs, but away from the stage. They stay as they are there until the next
    /// start, which plays its cue whole.
    RowTableClass waiting = RowTableClass::RangeList();
    /// A cue that was played, and since when its values have their place among the other sources.
    struct Played {
        Handle cue;
        StartTime start;
    };
    std::vector<Played> playedCues;  ///< the cues that followed each other up to the present one, without a jump
    std::vector<Handle> activeCues;  ///< that have not ended
    OwnFade master;
    OwnFade overridingMaster;
    OwnFade followTimer;
    OwnFade releaseFade;           ///< runs as long as the list releases
    std::vector<int> randomOrder;  ///< of a chase
    std::size_t randomPosition = 0;
    bool isBouncingBack = false;
    CueListStatus status;
};

struct KeptLook;

/// A cue list: a sequence of cues that the operator runs with Go and Back. Cues record what changes; what they don't
/// record stays as the cues before them set it.
class CueListClass : public RunItemListOf<CueClass>, public CueListData {
  public:
    CueListClass() : RunItemListOf("!CUL", 2) {}
    void OnAllocate() override;
    void OnRelease() override;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    bool IsChase() const { return (chaseFlags & Chase) != 0; }
    /// Each step releases what the step before it did.
    bool IsSolo() const;
    int GetChaseStepMs() const;
    /// How long a chase fades into each of its steps.
    int GetChaseFadeMs() const { return ScaleByLevel(GetChaseStepMs(), crossfade); }
    /// Scales a cue's time by the list's speed.
    int ScaleTime(int ms) const;
    /// The time in ms for one that may be a CueTime, which stands for a time of the list.
    int ResolveTime(int time) const;

    // --- Playing, in CueListPlayback.cpp ---

    /// Runs the next cue. A halted list resumes instead, and a released one plays its current cue. A session that
    /// learns timecode gives the cue the time of the list's clock.
    void Go(const SessionState* session);
    /// Halts what runs; when nothing does, goes back to the cue before.
    void HaltOrBack();
    void AssertCurrentCue(int time, int releaseTime, const ValueFilter& filter = {});
    /// Brings the stage in line with a current cue that was edited. Nothing is played again: no actions, no show
    /// control and no effect from its start. A released list stays dark, what a deleted cue left on stage stays, and
    /// attributes that wait go on waiting.
    void ShowEdit(int time, int releaseTime, const ValueFilter& filter = {});
    /// These attributes of a cue were edited: on stage, or away from it. Then they wait, if the list plays the cue.
    void NoteEdited(const CueClass& cue, const RowTableClass& attributes, bool isOnStage);
    /// Runs the cue so many steps ahead; the first step ahead brings a cue that is on its way to its end.
    bool Step(int step, int goTime = CueTime::Release, int releaseTime = CueTime::Release);
    /// Fades out the list's values. With reset, a list that is set to do so returns to its first cue.
    void Release(int time = CueTime::Release, bool reset = false, const ValueFilter& filter = {});
    /// The same without a message, for a cue that is about to start these values: they stay until it takes them over.
    void ReleaseFor(const CueState& next, int time, Handle source, const ValueFilter& filter);

    bool IsHalted() const { return state_->isHalted; }
    bool IsHaltedOrIdle() const { return IsHalted() || (run.activeCues.empty() && !run.followTimer); }
    void Halt() { state_->isHalted = true; }
    void Resume() { state_->isHalted = false; }
    /// The next Go leads to this cue, which follows the current one or was chosen as next, be it out of a loop. It
    /// doesn't while the list is released or halted, or where a link or a loop leads elsewhere.
    bool IsReachedByGo(const CueClass& cue) const;
    /// The list went to this cue a moment ago. News of it from another console is then about the same Go, and late.
    bool HasJustGoneTo(const CueClass& cue) const {
        constexpr std::chrono::milliseconds longestWay(300);
        return !run.isReleased && cue.position == run.currentIndex && GetEngineTimeMs() - run.positionTime < longestWay;
    }
    /// The list's cues drive the stage from now on.
    void StartRunning(const CueClass& cue);
    /// Since when the list has the values that track from the cue; nothing when it has just jumped here.
    std::optional<StartTime> FindTurn(Handle cue) const;

    int GetCurrentIndex() const { return run.currentIndex; }
    void SetCurrentIndex(int index);
    /// That of the cue so many steps after the one on stage, or before it if negative, also where that one was deleted.
    int GetIndexAt(int steps) const;
    CueClass* GetCurrentItem() const { return GetItem(run.currentIndex); }
    /// The current cue if the list plays it: empty while the list is released, and where that cue has only taken the
    /// place of a deleted one.
    Handle GetPlayedCue() const { return run.isReleased || run.isCueGone ? Handle() : GetItemHandle(run.currentIndex); }
    void SetNextItem(Handle cue) { run.nextItem = cue; }
    /// The cue that the next Go would run, or null.
    CueClass* PeekNextItem() const;
    /// Runs the next cue, and starts the timer after which another follows by itself. Without `runs` it only starts the
    /// present cue's timer. False when no cue will follow by itself.
    bool Advance(bool runs, int followTime = CueTime::Own);
    /// Chooses the cue that a chase runs next, by its direction.
    void ChooseNextOfChase();
    void ResetLoopCounters();

    /// Null for a cue that isn't in the list, or no longer.
    CueClass* FindCue(Handle cue) const;
    CueClass* FindActiveCue(Handle cue) const;
    /// The cue no longer counts as running; its values stay.
    void RemoveActiveCue(Handle cue);
    /// Every fade on stage that the list's cues have.
    template <class Visit>
    void ForEachFade(const ValueFilter& filter, const Visit& visit) const {
        fadePool->ForEach([&](FadeClass& fade) {
            if (fade.cueList != state_ || !fade.IsOfCue() || fade.buffer != liveBuffer || fade.isFree) return;
            if (fade.attribute != nullptr && filter.IsFor(*fade.attribute)) visit(fade);
        });
    }

    // --- Masters ---

    int GetMasterLevel() const { return state_->GetMasterLevel(); }
    void FadeMaster(Handle source, int level, int fadeMs);
    /// A second master stands in for the first while it is in use.
    void SetOverride(Handle source, int level, int fadeMs);
    void ClearOverride();
    bool IsOverrideActive() const { return state_->isMasterOverridden; }

    /// Called when a show has opened. Colours that equal the show's defaults follow these from then on, and a list that
    /// is set to run by itself starts.
    void ApplyShowDefaults();
    /// Called once a tick: runs the next cue when the follow timer has ended, and updates the status for displays.
    void Tick();
    /// Tells the operator of the current cue.
    void PostAboutCue(const QString& prefix, MessageColour colour) const;
    /// The lists that follow this one run their cue of the same number.
    void LeadOthers(const CueClass& cue) const;
    /// A list that this one follows went to the cue of that number.
    void FollowTo(int cueNumber);

    // --- Tracking; positions count from 0, and -1 is the last ---

    /// Brings the tracking up to date with new and changed cues, up to a position. False when it was so already.
    bool BuildStateData(int position = -1);
    /// The same for all cues, but stops after a cue when the tick waits for the engine lock.
    bool BuildStateDataInBackground();
    /// Every attribute that the list has touched up to a cue; nothing when there is no such cue.
    std::optional<CueState> GetCueState(int position);
    /// Of those only what the cue itself records.
    std::optional<CueState> GetOwnState(int position);
    /// What the list knows of all its cues.
    const CueTracking& GetTracking();
    /// Some cue up to the position records the fixture.
    bool CueStateHasFixture(std::uint32_t number, int position);
    /// The value that a cue changes, as it was before; nothing when the cue doesn't set it.
    std::optional<std::int32_t> GetValueBeforeCue(int position, const AttributeClass& attribute);

    // --- Editing, in CueListEditing.cpp ---

    /// The cue of that number; if there was none, an empty one with the show's times for moving in black. The same cue
    /// stays the current one.
    CueClass& InsertCue(int number);
    /// Deletes a cue, or what it records of some fixtures. With carriesOn the next cue records the values that it had
    /// from this one. The session can undo it.
    bool DeleteCue(const SessionState* session, int position, bool carriesOn, const RowTableClass* fixtures = nullptr);
    /// Makes block cues from one cue to another: each records all values that it shows. Without a last one, the first
    /// cue alone.
    void MakeBlockCues(Handle first, Handle last, bool allFixtures);
    /// Turns block cues from one cue to another into plain ones, and removes what they all repeat. The first cue alone
    /// if there is no last one.
    void UnblockCues(Handle first, Handle last, const RowTableClass* fixtures);
    /// Removes the values that would track into the cue anyway, unless it is a block cue.
    void RemoveTrackedDuplicates(CueClass& cue, const RowTableClass* fixtures = nullptr);
    /// Makes the cue look as it did: it records what differs from what it shows now, and ends what else tracks into it.
    void StoreChangedValues(int position, const KeptLook& look, const RowTableClass* fixtures);

    /// Call this when what a cue records has changed.
    void SetStateOutOfDate() { tracking_.SetOutOfDate(); }

    CueListRun run;

  protected:
    PtrMapClass* GetItemPool() const override { return cuePool.get(); }

  private:
    QString Transfer(ShowFileStream& stream, int version);
    void MendOldFields(int version);

    QString GoOn();
    CueClass* FindRunningLoop() const;
    QString GoInLoop(CueClass& loop);
    void ReleaseValues(int time, Handle source, const ValueFilter& filter, std::span<const TrackedValue> takenOver);
    QString LeavePosition(bool reset);
    CueClass* TakeJump(CueClass& from);
    bool StartFollow(const CueClass* cue, int time);
    int TakeRandomPosition();
    void CarryValuesOn(const CueClass& cue, const ValueFilter& filter);
    void TakeOut(CueClass& cue, bool hasCarriedOn);
    std::pair<int, int> FindRange(Handle first, Handle last) const;
    void UpdateStatus();
    void SendShowControl(ShowControl command) const;
    void SendShowControl(ShowControl command, int cueNumber) const;

    CueListState* state_ = nullptr;  ///< priority, master and halt, which the evaluation of values reads
    CueTracking tracking_;
};

/// The operator wants no fixture to move in the dark ahead of its cue.
inline bool isMoveInBlackOff = false;

/// The cue lists of the open show, in groups that the playback faders page through.
class MapCueListClass : public MapRelatedListsClass<CueListClass> {
  public:
    explicit MapCueListClass(int sizeHint = 10, Handle firstHandle = Handle(0x08000101))
        : MapRelatedListsClass(sizeHint, firstHandle) {}

    /// A list for cues that come from another show. The third one opens a new group for the faders.
    CueListClass* CreateImportedCueList(const QString& name, Handle handle = {}, int order = -1);
    /// Deletes a list with its cues, and releases what it played.
    void DeleteList(Handle handle);

    int CountGroups() const;
    /// Both count from 0.
    CueListClass* GetListInGroup(int group, int position) const;
    /// The first list whose name begins with that number, in thousandths.
    CueListClass* FindListByNumberPrefix(int number) const;
    /// The list on stage that has run a cue last, or null.
    CueListClass* FindLastRun() const;
    /// The cue that it is on; empty when no list plays.
    Handle FindCueOnStage() const;
    /// A list of another console went to a cue.
    void FollowRemoteList(int cueNumber, const QString& listName);
};
inline std::unique_ptr<MapCueListClass> cueListPool;
