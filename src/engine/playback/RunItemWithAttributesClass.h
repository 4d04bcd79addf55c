#pragma once

#include "playback/RunItemClass.h"

/// What a cue and a look record.
struct RecordedData {
    /// Attributes and their values. A value may name a look or cue instead, whose value for the attribute applies.
    RowTableClass values = RowTableClass::RangeList(1);
    std::vector<Handle> intensityOrder;  ///< fixtures in the order in which their intensity was recorded
    std::int32_t recordMode = 0;         ///< what the last recording took; 0, never recorded, counts as 8
    std::int32_t reserved = 0;           ///< kept for the files' sake

    // Drawn from the values by RebuildFixtureLinks.
    RowTableClass fixtures = RowTableClass::KeyTable();  ///< numbers of the fixtures that the values touch
    RowTableClass referencedItems = RowTableClass::KeyTable();
    RowTableClass referencingItems = RowTableClass::KeyTable();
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
