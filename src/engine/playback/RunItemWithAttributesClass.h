#pragma once

#include "library/AttributeFamily.h"
#include "playback/RunItemClass.h"

/// Which attributes a recording takes. Items keep it, also in files.
enum class RecordMode : std::int32_t {
    None = 0,
    Delta = 1,     ///< those that the programmer changed
    State = 2,     ///< what the stage shows of the fixtures that the list has, nothing tracked
    Selected = 3,  ///< those of the selected fixtures
    BlockAll = 4,  ///< all, so that nothing tracks through
    Captured = 5,  ///< those that the programmer holds
    CapturedOrSelected = 6,
    Moving = 7,      ///< those that a cue moved last, or the programmer holds
    Live = 8,        ///< what the stage shows, less what tracks anyway
    BlockList = 10,  ///< all of the fixtures that the list has, so that nothing tracks through
    LiveDelta = 13,  ///< those that the programmer changed, less what tracks anyway
};
constexpr bool IsBlock(RecordMode mode) { return mode == RecordMode::BlockAll || mode == RecordMode::BlockList; }

/// What a cue and a look record.
struct RecordedData {
    /// Attributes and their values. A value may name a look or cue instead, whose value for the attribute applies.
    RowTableClass values = RowTableClass::RangeList(1);
    std::vector<Handle> intensityOrder;  ///< fixtures in the order in which their intensity was recorded
    RecordMode recordMode{};             ///< of the last recording; None counts as Live
    std::int32_t reserved = 0;           ///< kept for the files' sake

    // Drawn from the values by RebuildFixtureLinks.
    RowTableClass fixtures = RowTableClass::KeyTable();  ///< numbers of the fixtures that the values touch
    RowTableClass referencedItems = RowTableClass::KeyTable();
    RowTableClass referencingItems = RowTableClass::KeyTable();
};

/// How an item gets into a programmer.
struct LoadOptions {
    /// Away from the stage the values only tell what the item records, and count as no changes.
    bool isLookedAt = false;
    bool withTracked = false;  ///< of a cue: also what the cues before it set
    std::uint32_t families = everything;
    const RowTableClass* fixtures = nullptr;  ///< a range list; null: all
};

/// An item that holds values of attributes: a cue or a look.
class RunItemWithAttributesClass : public RunItemClass, public RecordedData {
  public:
    using RunItemClass::RunItemClass;
    void OnAllocate() override;

    bool HasFixture(Handle fixture) const;
    bool HasIntensityValues() const;
    bool HasNonIntensityValues() const;
    /// Notes anew which fixtures the values touch, and which items they refer to.
    void RebuildFixtureLinks();
    /// Turns the numbers of slots on colour and gobo wheels into what stands there, so that the values outlive a change
    /// of the fixture.
    void NormalizeValues();
    /// Selects the fixtures in a programmer and gives them the item's values, with the light at a level.
    void ApplyToProgrammer(Handle buffer, int level, const RowTableClass* fixtures) const;

  protected:
    void TransferBody(ShowFileStream& stream, int version);
};

/// The cue or look of that handle, or null.
RunItemWithAttributesClass* FindRunItem(Handle handle);
/// Its label, or "Cue 1.5"; empty when there is none.
QString NameOfRunItem(Handle handle);

/// What the pools of cues and of looks share.
template <class ItemClass>
class MapWithFixturesClass : public PoolOf<ItemClass> {
  public:
    using PoolOf<ItemClass>::PoolOf;

    /// How many items hold a value for the attribute.
    int CountItemsWithValue(Handle attribute) {
        int count = 0;
        this->ForEach([&](const ItemClass& item) { count += item.values.FindInRanges(attribute.value()) >= 0; });
        return count;
    }
};
