#include "playback/RecordedCopies.h"

#include <algorithm>
#include <vector>

#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/CueClass.h"
#include "playback/LookClass.h"
#include "playback/Undo.h"
#include "values/FixtureClass.h"

namespace {
struct HandlePair {
    Handle source;
    Handle target;
};

/// The targets' rows are replaced by those of their sources. Where a source has none, the target's goes too.
void CopyRows(RowTableClass& table, const std::vector<HandlePair>& pairs, bool moves) {
    const RowTableClass before = table;
    for (const auto& [source, target] : pairs) {
        if (moves) table.RemoveFromRanges(source.value());
        table.RemoveFromRanges(target.value());
    }
    for (const auto& [source, target] : pairs) {
        const int row = before.FindInRanges(source.value());
        if (row >= 0) table.AddToRanges(target.value(), before.GetPayload(row));
    }
}

/// A fixture that moves keeps its place in the order, and a copy comes last.
void CopyOrder(std::vector<Handle>& order, const std::vector<HandlePair>& fixtures, bool moves) {
    const auto isRecorded = [before = order](const HandlePair& pair) {
        return std::ranges::find(before, pair.source) != before.end();
    };
    std::vector<Handle> changed;
    for (const Handle fixture : order) {
        const auto moved = std::ranges::find(fixtures, fixture, &HandlePair::source);
        const auto replaced = std::ranges::find_if(
            fixtures, [&](const HandlePair& pair) { return pair.target == fixture && isRecorded(pair); });
        if (moves && moved != fixtures.end()) {
            changed.push_back(moved->target);
        } else if (replaced == fixtures.end()) {
            changed.push_back(fixture);
        }
    }
    for (const HandlePair& pair : fixtures) {
        if (!moves && isRecorded(pair)) changed.push_back(pair.target);
    }
    order = std::move(changed);
}

void CopyInItem(RunItemWithAttributesClass& item, const std::vector<HandlePair>& fixtures, bool moves) {
    std::vector<HandlePair> attributes;
    for (const auto& [source, target] : fixtures) {
        for (const AttributeClass* attribute : fixturePool->GetFixture(source.fixtureNumber())->attributes) {
            if (item.values.FindInRanges(attribute->handle.value()) < 0) continue;
            attributes.push_back(
                {attribute->handle, Handle::Attribute(attribute->GetAttributeIndex(), target.fixtureNumber())});
        }
    }
    if (attributes.empty()) return;
    SaveForUndo(item);
    for (RowTableClass* table : {&item.values, &item.timingTable, &item.markTable}) CopyRows(*table, attributes, moves);
    CopyOrder(item.intensityOrder, fixtures, moves);
    if (item.handle.kind() == HandleKind::Cue) {
        CueClass& cue = static_cast<CueClass&>(item);
        // A part may hold whole fixtures.
        attributes.insert(attributes.end(), fixtures.begin(), fixtures.end());
        CopyRows(cue.partTable, attributes, moves);
        cue.SetChangedFlags();
    }
    item.RebuildFixtureLinks();
    item.TouchChangeCounters();
}

/// Nothing for a source that isn't there. A missing target is made, of the same type.
std::vector<HandlePair> FindFixtures(std::span<const FixtureCopy> copies) {
    std::vector<HandlePair> fixtures;
    bool isAnyNew = false;
    for (const auto& [source, target] : copies) {
        const FixtureClass* const from = fixturePool->GetFixture(static_cast<std::uint32_t>(source));
        if (from == nullptr || source == target) continue;
        const bool isNew = fixturePool->GetFixture(static_cast<std::uint32_t>(target)) == nullptr;
        FixtureClass* const to = outputDevices->GetOrCreateFixture(target, false);
        if (to == nullptr) continue;
        if (isNew) to->libraryType = from->libraryType;
        isAnyNew |= isNew;
        fixtures.push_back({Handle::Fixture(from->number()), Handle::Fixture(to->number())});
    }
    if (isAnyNew) StreamingDevicesClass::BindFixtures();
    return fixtures;
}
}  // namespace

void CopyFixtureRecordedValues(std::span<const FixtureCopy> copies, bool moves) {
    const std::vector<HandlePair> fixtures = FindFixtures(copies);
    if (fixtures.empty()) return;
    const auto copy = [&](RunItemWithAttributesClass& item) { CopyInItem(item, fixtures, moves); };
    if (lookPool != nullptr) lookPool->ForEach(copy);
    if (cuePool != nullptr) cuePool->ForEach(copy);
    SetShowModified(true);
}
