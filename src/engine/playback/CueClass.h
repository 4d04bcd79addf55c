#pragma once

#include "playback/RunItemWithAttributesClass.h"
#include "records/StoredMacroClass.h"
#include "values/AttributeClass.h"

class CueListClass;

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

/// A cue: recorded values with their timing, an entry of a cue list.
class CueClass : public RunItemWithAttributesClass, public CueData {
  public:
    CueClass() : RunItemWithAttributesClass("!CUE", 4) {}
    void OnAllocate() override;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    RunItemListClass* GetList() const override;
    CueListClass* GetCueList() const;
    int UpdateTotalTime() override;

    /// By the attribute's own timing, else by its group in the timing part; the first part stands for a missing one.
    AttributeTiming GetAttributeTiming(const AttributeClass& attribute, int partId, bool isFalling) const;
    /// Names the attributes in the part table one by one, in place of their fixtures.
    void ExpandPartTable();
    bool ShouldReleaseFixturesOnRecord(int recordType, bool isMerging) const;

  private:
    QString Transfer(ShowFileStream& stream, int version);
};

/// The cues of the open show.
class MapCuesClass : public MapWithFixturesClass<CueClass> {
  public:
    explicit MapCuesClass(int sizeHint = 50, Handle firstHandle = Handle(0x7F000001))
        : MapWithFixturesClass(sizeHint, firstHandle) {}
};
inline std::unique_ptr<MapCuesClass> cuePool;

/// The list of the cue with that handle; null when either is missing.
CueListClass* GetCueListOfCue(Handle cue);
