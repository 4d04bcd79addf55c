#include "playback/FadeSources.h"

#include <utility>

#include "core/NumberText.h"
#include "playback/RunItemListClass.h"
#include "playback/RunItemWithAttributesClass.h"
#include "values/AttributeClass.h"
#include "values/FadeClass.h"

namespace {
/// The palette or cue to which an item's value for the attribute refers, or null.
const RunItemClass* FindReferredItem(const RunItemWithAttributesClass& item, const AttributeClass& attribute) {
    const int row = item.values.FindInRanges(attribute.handle.value());
    return row < 0 ? nullptr : FindRunItem(Handle(item.values.GetPayload(row)[0]));
}
}  // namespace

QString DescribeSourceItem(const RunItemClass* item) {
    if (item == nullptr) return {};
    const QString number = FormatThousandths(item->number);
    if (!item->label.isEmpty()) return number + " - " + item->label;
    const RunItemListClass* const list = item->GetList();
    return list == nullptr ? number : list->name + " " + number;
}

QString DescribeFadeSource(const FadeClass& fade) { return DescribeSourceItem(FindRunItem(fade.referredItem)); }

QString DescribeMark(const FadeClass& fade) {
    if ((fade.state & ValueFlag::Marked) == 0 || fade.attribute == nullptr) return {};
    const RunItemClass* const cue = FindRunItem(fade.markCue);
    const RunItemWithAttributesClass* const laterCue = FindRunItem(fade.markedForCue);
    if (cue == nullptr || laterCue == nullptr) return {};
    if (cue == laterCue) return DescribeSourceItem(cue);
    const QString source = DescribeSourceItem(FindReferredItem(*laterCue, *fade.attribute));
    return "q" + FormatThousandths(cue->number) + " Mark for q" + FormatThousandths(laterCue->number) + ": " +
           (source.isEmpty() ? fade.attribute->GetValueText(fade.GetEndValue()) : source);
}

void RefreshFadeOwners() {
    if (!std::exchange(fadeOwnersDirty, false) || fadePool == nullptr) return;
    fadePool->ForEach([](FadeClass& fade) {
        if (fade.referredItem && FindRunItem(fade.referredItem) == nullptr) fade.referredItem = {};
    });
}
