/*
 * Looks after what cues and looks record: runs of attribute handles with values, where a value may
 * itself be the handle of another cue or look. FindRunItem picks the pool by the handle's kind,
 * and names and links are resolved through it. RebuildFixtureLinks draws the fixtures and the
 * links between items from the values, so it has to run again after they change; neither
 * NormalizeValues nor TransferBody calls it.
 */
#include "playback/RunItemWithAttributesClass.h"

#include "core/NumberText.h"
#include "core/RangeEdit.h"
#include "playback/cues/CueClass.h"
#include "playback/looks/LookClass.h"
#include "records/ShowFileStream.h"
#include "values/FixtureClass.h"

namespace {
/// The level that files of the first versions keep in the upper half of a value.
RowTableClass::Cell OldLevel(RowTableClass::Cell value) {
    constexpr RowTableClass::Cell full = 0xFF000000;
    constexpr RowTableClass::Cell alsoFull = 0xFFFFFFFF;
    // 0xFF000000 fills the top byte alone, and the division below would make 99610 of it.
    if (value == full || value == alsoFull) return 100000;
    // The product can pass 32 bits, as 0xFFFF * 100000 does. 0x80000000 gives 32768 * 100000 /
    // 65535, cut to 50000.
    return static_cast<RowTableClass::Cell>(std::uint64_t(value >> 16) * 100000 / 0xFFFF);
}

bool IsItem(Handle handle) { return handle.kind() == HandleKind::Look || handle.kind() == HandleKind::Cue; }

/// The first versions recorded intensities alone, under handles of a kind that is gone.
RowTableClass ConvertOldValues(const RowTableClass& old) {
    constexpr RowTableClass::Cell firstHandle = 0x90000000;
    constexpr RowTableClass::Cell lastHandle = 0x9FFFFFFF;
    constexpr std::uint32_t fixtureNumberBits = 0x7FFF;
    RowTableClass values = RowTableClass::RangeList(1);
    old.ForEachValue([&](RowTableClass::Cell handle, RowTableClass::Row payload) {
        const RowTableClass::Cell value = payload[0];
        // A value that names a cue or look is left out, not read as a level. Its low byte must be
        // set too, so that a level with an empty low byte can't pass for a handle.
        const bool isReference = (value & 0xFF) != 0 && IsItem(Handle(value));
        if (handle < firstHandle || handle > lastHandle || isReference) return;
        // So 0x90000005 with the value 0x80000000 becomes the intensity of fixture 5 at 50000.
        values.AddToRanges(Handle::Attribute(intensityId, handle & fixtureNumberBits).value(), OldLevel(value));
    });
    return values;
}

/// Whether some run holds attributes of an id that passes the test; a run is rarely of more than one.
template <class Test>
bool AnyId(const RowTableClass& values, const Test& test) {
    constexpr std::uint32_t libraryIds = 0xFF;  ///< the bits above tell apart attributes that share an id
    for (int row = 0; row < values.RowCount(); ++row) {
        const RowTableClass::Range range = values.GetRange(row);
        const std::uint32_t lastId = Handle(range.first + range.count - 1).attributeId();
        for (std::uint32_t id = Handle(range.first).attributeId(); id <= lastId; ++id) {
            if (test(id & libraryIds)) return true;
        }
    }
    return false;
}
}  // namespace

RunItemWithAttributesClass* FindRunItem(Handle handle) {
    if (handle.kind() == HandleKind::Cue) return PtrMapClass::Find(cuePool, handle);
    if (handle.kind() == HandleKind::Look) return PtrMapClass::Find(lookPool, handle);
    return nullptr;
}

QString NameOfRunItem(Handle handle) {
    const RunItemWithAttributesClass* const item = FindRunItem(handle);
    if (item == nullptr) return {};
    const QString kind = handle.kind() == HandleKind::Cue ? "Cue " : "Look ";
    return item->label.isEmpty() ? kind + FormatThousandths(item->number) : item->label;
}

void RunItemWithAttributesClass::OnAllocate() {
    RunItemClass::OnAllocate();
    static_cast<RecordedData&>(*this) = {};
}

bool RunItemWithAttributesClass::HasFixture(Handle fixture) const {
    for (int row = 0; row < values.RowCount(); ++row) {
        // The difference leaves the fixture's offset in the run: with 5 fixtures from 10 on, 12
        // gives 2 and is inside. 9 wraps round to a very high number, so one comparison covers
        // both ends.
        const RowTableClass::Range range = values.GetRange(row);
        // The handles of a run count up the fixtures.
        if (Handle(fixture.value() - range.first).fixtureNumber() < range.count) return true;
    }
    return false;
}

bool RunItemWithAttributesClass::HasIntensityValues() const {
    return AnyId(values, [](std::uint32_t id) { return id == intensityId; });
}

bool RunItemWithAttributesClass::HasNonIntensityValues() const {
    return AnyId(values, [](std::uint32_t id) { return id != intensityId; });
}

void RunItemWithAttributesClass::NormalizeValues() {
    std::vector<std::pair<RowTableClass::Cell, RowTableClass::Cell>> changed;
    values.ForEachValue([&](RowTableClass::Cell handle, RowTableClass::Row payload) {
        const std::uint32_t id = DefinitionOf(Handle(handle).attributeId());
        if (id != goboWheelId && id != colorWheelId) return;
        const AttributeClass* const attribute = PtrMapClass::Find(attributePool, Handle(handle));
        const LibraryTypeAttribute* const wheel = attribute == nullptr ? nullptr : attribute->GetLibraryDefinition();
        const auto value = static_cast<std::int32_t>(payload[0]);
        // The value holds the slot, counted from 1, in thousands, and the remainder is kept: 3250
        // takes the third entry of modeIds and adds 250. A value of 500 gives slot 0 and stays as
        // it is.
        const int slot = value / 1000;
        if (wheel == nullptr || slot < 1 || slot > std::ssize(wheel->modeIds)) return;
        const std::int32_t entry = wheel->modeIds[static_cast<std::size_t>(slot - 1)];
        changed.push_back({handle, static_cast<RowTableClass::Cell>(entry + value % 1000)});
    });
    // Changes are made only here because the table must not change while ForEachValue walks
    // through it.
    RangeEdit edit(values);
    for (const auto& [handle, value] : changed) edit.Set(handle, {value});
}

void RunItemWithAttributesClass::RebuildFixtureLinks() {
    fixtures.Clear();
    int row = 0;
    values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row) {
        // Most items have the same fixtures for one attribute as for the next.
        const std::uint32_t number = Handle(attribute).fixtureNumber();
        // The row is a guess at where the number stands. When fixtures 1, 2 and 3 come again for a
        // second attribute, only 1 needs SetKey; 2 and 3 are then found at rows 1 and 2.
        if (fixtures.KeyAt(row) != number) row = fixtures.SetKey(number);
        ++row;
    });

    // The old links are taken back while referencedItems still names them; otherwise an item no
    // longer used would go on listing this one.
    for (const RowTableClass::Cell referenced : referencedItems.cells()) {
        if (auto* const item = FindRunItem(Handle(referenced))) item->referencingItems.DeleteKey(handle.value());
    }
    referencedItems.Clear();
    for (int row = 0; row < values.RowCount(); ++row) {
        const RowTableClass::Cell value = values.GetRange(row).payload[0];
        RunItemWithAttributesClass* const item = FindRunItem(Handle(value));
        // Plain values end here, and so does an item that isn't in its pool yet, so after loading
        // the links need both items there first.
        if (item == nullptr) continue;
        item->referencingItems.SetKey(handle.value());
        referencedItems.SetKey(value);
    }
}

void RunItemWithAttributesClass::TransferBody(ShowFileStream& stream, int version) {
    RunItemClass::TransferBody(stream, version);
    stream(RangeList{values}, intensityOrder, recordMode, reserved, Zeros{20});
    if (stream.IsReading() && version <= 2) values = ConvertOldValues(values);
}
