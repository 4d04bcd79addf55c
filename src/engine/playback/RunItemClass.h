#pragma once

#include <QString>
#include <array>
#include <cstdint>
#include <vector>

#include "core/RowTableClass.h"
#include "library/ProfileClass.h"
#include "records/FileObjectClass.h"

class RunItemListClass;

/// How one group of attributes moves when an item runs: it waits, then fades along a profile. Times are in ms.
struct TimingGroup {
    static constexpr std::int32_t asUp = -1000;   ///< the group follows the Up group
    static constexpr std::int32_t asInList = -1;  ///< the group takes the list's default
    bool IsSet() const { return time != asUp && time != asInList; }
    friend bool operator==(const TimingGroup&, const TimingGroup&) = default;

    std::int32_t delay = 0;
    std::int32_t time = asUp;
    Handle profile = linearProfile;
};

/// A timing part: the times that an item gives to some or all of its attributes.
struct RunItemPartClass {
    enum Group { Up, Down, Position, Colour, Gobo, Lens, Special, GroupCount };
    static constexpr int markPartId = 26;  ///< of the fixtures that get ready for a later cue in the dark

    /// Takes the Up time from the show's settings.
    RunItemPartClass();
    void Transfer(ShowFileStream& stream);
    friend bool operator==(const RunItemPartClass&, const RunItemPartClass&) = default;

    std::int32_t partId = 0;  ///< 0 for the first part
    std::array<TimingGroup, GroupCount> groups;
    QString label;
};

/// What a cue and a look have in common but their values; the defaults are those of a new item.
struct RunItemData {
    Handle parentHandle;        ///< the list that holds the item
    std::int32_t position = 0;  ///< its row there; the list keeps it
    std::int32_t number = 0;    ///< in thousandths
    QString label;
    QString notes;
    int changeStamp = 0;
    RowTableClass timingTable = RowTableClass::RangeList(2);  ///< attributes with their own delay and time
    RowTableClass markTable = RowTableClass::RangeList(1);    ///< attributes with their mark, see ValueMarks.h
    std::int32_t totalTime = 0;
    std::int32_t level = 100000;
    std::vector<RunItemPartClass> parts = std::vector<RunItemPartClass>(1);  ///< never empty
    std::int32_t followTime = -1;  ///< -1 no follow, -2 when the item is done, 0 and -3 at once
    Handle loopTarget;
    std::int32_t loopCount = 0;
    RowTableClass effects = RowTableClass::KeyTable();  ///< the effects that run with the item
};

/// An item of a cue list or look page: something recorded that can run. Owned by its pool, named by its number in the
/// list that holds it. Guarded by the engine lock.
class RunItemClass : public FileObjectClass, public RunItemData {
  public:
    using FileObjectClass::FileObjectClass;
    void OnAllocate() override;

    /// The list that holds the item, or null.
    virtual RunItemListClass* GetList() const = 0;
    /// The first part for the ids 0 and 1; null when there is no part of that id.
    const RunItemPartClass* FindPart(int partId) const;

    /// Tells everyone who shows the item or its list that it changed.
    void TouchChangeCounters();
    /// Works out how long the item runs.
    virtual int UpdateTotalTime();
    /// Groups whose times are those of their part's Up group follow that one again. False when there were none.
    bool ResetPartTimesEqualToBase();
    /// Forgets the effects that no longer exist.
    void PruneEffects();

    /// Writes the item's record unless its list has lost it.
    QString WriteIfCurrent(ShowFileStream& stream);

  protected:
    void TransferBody(ShowFileStream& stream, int version);
};

/// A change stamp that an object starts its life with: another one than the last user of its handle had.
int NewChangeStamp();
