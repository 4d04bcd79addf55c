#include "playback/RecordedCopies.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "core/RangeEdit.h"
#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookClass.h"
#include "playback/recording/StoredValues.h"
#include "playback/undo/Undo.h"
#include "values/FixtureClass.h"

namespace {
struct HandlePair {
    Handle source;
    Handle target;
};

/// What becomes of the fixtures of an item, for a quick look-up: it may hold many thousands of values.
struct Exchange {
    Exchange(const std::vector<HandlePair>& fixtures, bool moves) {
        for (const auto& [source, target] : fixtures) {
            targets.emplace(source, target);
            emptied.insert(target);
            if (moves) emptied.insert(source);
        }
    }

    std::multimap<Handle, Handle> targets;  ///< by their sources
    std::set<Handle> emptied;               ///< those that lose what they had
};

/// What changes in a range list: the new payload of an attribute or fixture, an empty one where it goes.
using Changes = std::map<RowTableClass::Cell, RowTableClass::Row>;

/// By the numbers alone, for either fixture may have another type than when the values were recorded.
Changes FindChanges(const RowTableClass& table, const Exchange& exchange) {
    Changes changes;
    table.ForEachValue([&](RowTableClass::Cell cell, RowTableClass::Row payload) {
        const Handle fixture = Handle(cell).fixture();
        if (exchange.emptied.contains(fixture)) changes.try_emplace(cell);
        const auto [first, last] = exchange.targets.equal_range(fixture);
        for (auto pair = first; pair != last; ++pair) {
            changes[cell - fixture.value() + pair->second.value()] = payload;
        }
    });
    return changes;
}

/// A fixture that moves keeps its place in the order, and a copy comes last.
void CopyOrder(std::vector<Handle>& order, const std::vector<HandlePair>& fixtures, bool moves) {
    const std::vector<Handle> before = std::exchange(order, {});
    for (const Handle fixture : before) {
        const auto moved = std::ranges::find(fixtures, fixture, &HandlePair::source);
        if (moves && moved != fixtures.end()) {
            order.push_back(moved->target);
        } else if (std::ranges::find(fixtures, fixture, &HandlePair::target) == fixtures.end()) {
            order.push_back(fixture);
        }
    }
    for (const auto& [source, target] : fixtures) {
        if (!moves && std::ranges::find(before, source) != before.end()) order.push_back(target);
    }
}

/// False when nothing of the fixtures is recorded there.
bool CopyInItem(RunItemWithAttributesClass& item, const std::vector<HandlePair>& fixtures, bool moves) {
    if (fixtures.empty()) return false;
    std::vector<RowTableClass*> tables{&item.values, &item.timingTable, &item.markTable};
    if (item.handle.kind() == HandleKind::Cue) tables.push_back(&static_cast<CueClass&>(item).partTable);
    const Exchange exchange(fixtures, moves);
    std::vector<std::pair<RowTableClass*, Changes>> changed;
    for (RowTableClass* table : tables) {
        Changes changes = FindChanges(*table, exchange);
        if (!changes.empty()) changed.emplace_back(table, std::move(changes));
    }
    if (changed.empty()) return false;
    SaveForUndo(item);
    for (const auto& [table, changes] : changed) {
        RangeEdit edit(*table);
        for (const auto& [cell, payload] : changes) payload.empty() ? edit.Remove(cell) : edit.Set(cell, payload);
    }
    CopyOrder(item.intensityOrder, fixtures, moves);
    item.TouchChangeCounters();
    return true;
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
    RowTableClass touched = RowTableClass::RangeList();
    for (const auto& [source, target] : fixtures) {
        touched.AddToRanges(source.value());
        touched.AddToRanges(target.value());
    }
    std::vector<LookClass*> looks;
    lookPool->ForEach([&](LookClass& look) {
        // Nothing tracks into a look. Where it doesn't hold the source, the target keeps its own values.
        std::vector<HandlePair> held;
        std::ranges::copy_if(fixtures, std::back_inserter(held),
                             [&](const HandlePair& pair) { return look.HasFixture(pair.source); });
        if (CopyInItem(look, held, moves)) looks.push_back(&look);
    });
    std::set<CueListClass*> lists;
    cuePool->ForEach([&](CueClass& cue) {
        if (!CopyInItem(cue, fixtures, moves)) return;
        cue.RebuildFixtureLinks();
        cue.SetChangedFlags();
        if (CueListClass* const list = cue.GetCueList()) lists.insert(list);
    });
    for (LookClass* look : looks) ShowRecorded(*look, {&touched});
    for (CueListClass* list : lists) list->ShowEdit(CueTime::Assert, CueTime::Assert, {&touched});
    SetShowModified(true);
}
