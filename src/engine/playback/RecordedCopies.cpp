#include "playback/RecordedCopies.h"

#include <algorithm>

#include "core/ShowModified.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/CueClass.h"
#include "playback/LookClass.h"
#include "values/FixtureClass.h"

namespace {
void CopyItemValues(RunItemWithAttributesClass& item, const FixtureClass& source, const FixtureClass& target,
                    bool moves) {
    bool isChanged = false;
    for (const AttributeClass* attribute : source.attributes) {
        const int row = item.values.FindInRanges(attribute->handle.value());
        if (row < 0) continue;
        const RowTableClass::Cell value = item.values.GetPayload(row)[0];
        const Handle copy = Handle::Attribute(attribute->GetAttributeIndex(), target.number());
        item.values.AddToRanges(copy.value(), value);
        if (moves) item.values.RemoveFromRanges(attribute->handle.value());
        isChanged = true;
    }
    if (!isChanged) return;
    auto& order = item.intensityOrder;
    const auto place = std::ranges::find(order, source.handle);
    if (place != order.end()) {
        std::erase(order, target.handle);
        if (moves) {
            std::ranges::replace(order, source.handle, target.handle);
        } else {
            order.push_back(target.handle);
        }
    }
    item.RebuildFixtureLinks();
    item.TouchChangeCounters();
}
}  // namespace

void CopyFixtureRecordedValues(int source, int target, bool moves) {
    const FixtureClass* const from = fixturePool->GetFixture(static_cast<std::uint32_t>(source));
    if (from == nullptr || source == target) return;
    const bool isNew = fixturePool->GetFixture(static_cast<std::uint32_t>(target)) == nullptr;
    FixtureClass* const to = outputDevices->GetOrCreateFixture(target, false);
    if (to == nullptr) return;
    if (isNew) {
        to->libraryType = from->libraryType;
        StreamingDevicesClass::BindFixtures();
    }
    const auto copy = [&](RunItemWithAttributesClass& item) { CopyItemValues(item, *from, *to, moves); };
    if (lookPool != nullptr) lookPool->ForEach(copy);
    if (cuePool != nullptr) {
        cuePool->ForEach([&](CueClass& cue) {
            copy(cue);
            cue.SetChangedFlags();
        });
    }
    SetShowModified(true);
}
