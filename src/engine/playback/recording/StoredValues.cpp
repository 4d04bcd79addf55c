#include "playback/recording/StoredValues.h"

#include <algorithm>

#include "core/EngineState.h"
#include "playback/CueListClass.h"
#include "playback/LookClass.h"
#include "values/AttributeRows.h"
#include "values/CueListState.h"

namespace {
/// The one value that files have in an item's mark table.
constexpr RowTableClass::Cell specialValueMark = 0x01005002;

RowTableClass::Cell CellOf(std::int32_t value) { return static_cast<RowTableClass::Cell>(value); }
}  // namespace

void StoreValue(RunItemWithAttributesClass& item, const AttributeClass& attribute, std::int32_t value,
                const FadeClass* fade) {
    const RowTableClass::Cell handle = attribute.handle.value();
    item.values.AddToRanges(handle, CellOf(value));
    if (attribute.IsIntensity()) item.MoveToEndOfOrder(attribute.handle.fixture());
    if (fade != nullptr && fade->markValue != 0) {
        item.markTable.AddToRanges(handle, specialValueMark);
    } else {
        item.markTable.RemoveFromRanges(handle);
    }
}

void RemoveValue(RunItemWithAttributesClass& item, const AttributeClass& attribute) {
    for (RowTableClass* table : {&item.values, &item.timingTable, &item.markTable}) {
        table->RemoveFromRanges(attribute.handle.value());
    }
    if (attribute.IsIntensity()) std::erase(item.intensityOrder, attribute.handle.fixture());
}

void StoreTimes(RunItemWithAttributesClass& item, const AttributeClass& attribute, const FadeClass* fade) {
    if (fade != nullptr && fade->valueDelayMs != -1 && fade->valueTimeMs != -1) {
        const RowTableClass::Cell times[] = {CellOf(fade->valueDelayMs), CellOf(fade->valueTimeMs)};
        item.timingTable.AddToRanges(attribute.handle.value(), times);
    } else {
        item.timingTable.RemoveFromRanges(attribute.handle.value());
    }
}

void StorePart(CueClass& cue, const AttributeClass& attribute, const FadeClass* fade) {
    constexpr int firstPart = 1;
    const int part = fade == nullptr ? 0 : fade->timingPart;
    if (part == 0) return;
    if (part > firstPart) {
        cue.partTable.AddToRanges(attribute.handle.value(), CellOf(part));
    } else {
        cue.partTable.RemoveFromRanges(attribute.handle.value());
    }
}

/// A value that refers to a palette or cue goes to what that holds now, also where one refers to the next.
static void FollowReference(FadeClass& fade) {
    if (!fade.referredItem || fade.isRemovedWhenDone) return;
    const auto reference = static_cast<std::int32_t>(fade.referredItem.value());
    const ResolvedValue now = fade.attribute->ResolveValueReference(reference);
    if (!now.isResolved || now.value == fade.GetEndValue()) return;
    if (fade.IsComplete()) {
        fade.RestAt(reference);
    } else {
        fade.movement.endValue = now.value;
    }
    attributePool->AddToActiveList(*fade.attribute);
}

void ShowRecorded(RunItemWithAttributesClass& item, const ValueFilter& edited) {
    item.RebuildFixtureLinks();
    ForEachAttributeIn(item.values, [](const AttributeClass& attribute, RowTableClass::Row) {
        FadeClass* fade = attribute.firstFade;
        for (; fade != nullptr; fade = fade->nextOfAttribute) FollowReference(*fade);
    });
    if (item.handle.kind() == HandleKind::Look) static_cast<LookClass&>(item).ShowEdit(edited);
}
