#pragma once

#include <memory>

#include "playback/OwnFade.h"
#include "playback/RunItemWithAttributesClass.h"
#include "playback/ValueFilter.h"
#include "playback/cues/CueTracking.h"
#include "records/StoredMacroClass.h"
#include "values/AttributeClass.h"
#include "values/SessionState.h"

class CueListClass;
struct UndoHistory;

/// What a cue holds beyond other items; the defaults are those of a new cue.
struct CueData {
    std::int32_t storedWord = 0;  ///< kept for the files' sake, as is storedShort
    std::vector<std::int32_t> actions;
    /// The timing part that an attribute belongs to; a fixture stands for all its attributes that the cue records.
    RowTableClass partTable = RowTableClass::RangeList(1);
    std::int16_t storedShort = 0;
    RowTableClass smpteTimesMs = RowTableClass::KeyTable();  ///< the timecode times that set the cue off
    StoredMacroClass cueMacro;                               ///< runs with the cue

    // Move in black: whether the cue's fixtures get ready while they are dark, and how fast.
    bool mibSuppress = false;
    bool mibForceOn = false;  ///< also in a list that suppresses it
    std::int32_t mibFadeMs = 0;
    std::int32_t mibWaitMs = 0;
};

/// How a cue moves an attribute.
struct AttributeTiming {
    std::int32_t delay = 0;
    std::int32_t time = 0;
    Handle profile = linearProfile;
    bool isOwn = false;  ///< recorded for this attribute alone
};

/// In place of a time in ms, for running and releasing cues.
namespace CueTime {
enum : int {
    Own = -1,  ///< the cue's own times
    // The list's times; where it has none, the show's.
    Assert = -2,
    Go = -3,
    Release = -4,
    // What happens to the cues that the list plays already:
    KeepOthers = -5,  ///< they go on
    Same = -6,        ///< they are released in the time of the new cue
};
}  // namespace CueTime

/// The fades that a cue has for itself while it runs.
struct CueRun {
    /// Runs over one group of a timing part, so that screens can show how far it is.
    struct GroupFade {
        int partId;
        RunItemPartClass::Group group;
        OwnFade fade;
    };

    OwnFade timingFade;  ///< runs as long as the cue does
    std::vector<GroupFade> groupFades;
};

/// A cue: recorded values with their timing, an entry of a cue list.
class CueClass : public RunItemWithAttributesClass, public CueData {
  public:
    CueClass() : RunItemWithAttributesClass("!CUE", 4) {}
    void OnAllocate() override;
    void OnRelease() override;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    RunItemListClass* GetList() const override;
    CueListClass* GetCueList() const;
    int UpdateTotalTime() override;

    /// From the attribute's own timing, or else from its group in the timing part. If the cue lacks that part, the
    /// first one counts.
    AttributeTiming GetAttributeTiming(const AttributeClass& attribute, int partId, bool isFalling) const;
    /// The id of the attribute's timing part; 0 when it has none.
    int GetPartId(Handle attribute) const;
    /// How fast a fixture gets ready that has a mark in the cue; null when the cue doesn't tell.
    const TimingGroup* FindMarkTiming(AttributeFamily family) const;

    // --- Playing, in CuePlayback.cpp ---

    /// Plays the cue as it looks when all cues before it have run. The second time is that of what the list played
    /// before. False when the cue can't run; when it was started in this very tick, its list halts.
    bool Run(int time = CueTime::Own, int releaseTime = CueTime::Own, const ValueFilter& filter = {});
    /// Runs the cue, and the list goes on from it.
    bool Goto(int time = CueTime::Own, int releaseTime = CueTime::Own, const ValueFilter& filter = {});
    /// The same, and tells the operator.
    bool GotoWithMessage(int time, int releaseTime);
    /// Called when the list's current cue, or one before it, has changed. What is on stage already isn't played again:
    /// only values that differ fade, in the time given or in the time that they still need.
    void ShowEdit(int time, int releaseTime, const ValueFilter& filter);
    /// Called when the cue was recorded from the stage, and its list goes to it. The cue takes over each value where it
    /// is, and leads it on in the time that it still needs.
    void TakeOverStage();
    /// The cue was started in this very tick.
    bool HasJustStarted() const;
    /// From now on the cue starts at the present time of the list's timecode.
    void LearnTimecode();
    /// Plays only what the cue records, on top of what the list plays already.
    void StartOnTop();
    /// Moves dark fixtures to the cue's positions, colours and the like, so that nobody sees it. For a cue that is only
    /// the next one, fixtures that go dark within the time given count too.
    void MoveInBlack(bool isNext, int time = CueTime::Own);
    /// The fixture got ready for this cue in an earlier run of the program, and has been lit since.
    void TakeUpReady(const AttributeClass& intensity);
    /// Called when the cue has run. The fixtures of the next one may get ready.
    void TimingEnded();

    // --- Editing, in CueEditing.cpp ---

    /// Called when the values have changed: the list must track the cue anew.
    void SetChangedFlags();
    /// Brings timing parts and times in line with the values. Parts of fixtures that the cue doesn't record can go too.
    void Recompute(bool recordedOnly);
    /// The fixtures of a timing part, 2 to 26, take the cue's own times again, or leave the cue. False when the cue has
    /// no such part.
    bool DeletePart(int partId, bool withFixtures);
    /// Lets fixtures get ready for the next cue that records them, as soon as they are dark here.
    void AddMarkValues(std::uint32_t families, const RowTableClass* fixtures);
    /// Puts the cue's values into the programmer of a buffer. False when nobody can take them.
    bool LoadIntoProgrammer(Handle buffer, const LoadOptions& options);

    CueRun run;
    std::int32_t loopCounter = 0;  ///< passes of the cue's loop that are still to come, the present one included
    bool isStateOutOfDate = true;  ///< the list has still to take in what the cue records

  private:
    class Start;
    void StartFades(const CueState& state, int time, const ValueFilter& filter);
    void MoveFixtureInBlack(const AttributeClass& intensity, FadeRequest request, bool isNext);
    void MarkFixture(const FixtureClass& fixture, std::uint32_t families);
    void LoadValue(AttributeClass& attribute, Handle buffer, std::int32_t value, std::uint32_t direction,
                   bool withOwnTimes) const;
    QString Transfer(ShowFileStream& stream, int version);
};

/// The cues of the open show. While there are any, values may refer to them and to looks.
class MapCuesClass : public MapWithFixturesClass<CueClass> {
  public:
    explicit MapCuesClass(int sizeHint = 50, Handle firstHandle = Handle(0x7F000001));
    ~MapCuesClass() override;

    /// The cue's effects go with it. It stays while an operator can bring it back.
    void Remove(Handle cue) override;

    UndoHistory& undoHistory() { return *undoHistory_; }

  private:
    std::unique_ptr<UndoHistory> undoHistory_;
};
inline std::unique_ptr<MapCuesClass> cuePool;

/// The list of the cue with that handle; null when either is missing.
CueListClass* GetCueListOfCue(Handle cue);
