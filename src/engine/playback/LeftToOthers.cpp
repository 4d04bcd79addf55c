/*
 * A mark alone doesn't leave an attribute to others: the cue must also still hold a value for it,
 * and that value must be the default.
 */
#include "playback/LeftToOthers.h"

#include "playback/CueClass.h"

bool IsLeftToOthers(const CueClass& cue, Handle attribute) {
    const int mark = cue.markTable.FindInRanges(attribute.value());
    if (mark < 0 || cue.markTable.GetPayload(mark)[0] != leftToOthers) return false;
    const int row = cue.values.FindInRanges(attribute.value());
    if (row < 0) return false;
    // An edit that doesn't know of marks may have given it a value.
    const AttributeClass* const present = attributePool->Find(attribute);
    // When the attribute is absent there is no default to compare with, so the mark decides.
    return present == nullptr || static_cast<std::int32_t>(cue.values.GetPayload(row)[0]) == present->defaultValue;
}

RowTableClass FindLeftToOthers(const CueClass& cue) {
    RowTableClass left = RowTableClass::RangeList();
    cue.markTable.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row) {
        if (IsLeftToOthers(cue, Handle(attribute))) left.AddToRanges(attribute);
    });
    return left;
}
