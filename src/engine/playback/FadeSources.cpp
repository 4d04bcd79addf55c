/*
 * Puts into words which item a fade's value refers to, looked up by handle at each call, and cuts
 * the references to items that have gone.
 */
#include "playback/FadeSources.h"

#include <utility>

#include "core/NumberText.h"
#include "playback/RunItemListClass.h"
#include "playback/RunItemWithAttributesClass.h"
#include "values/AttributeClass.h"
#include "values/FadeClass.h"

QString DescribeSourceItem(const RunItemClass* item) {
    if (item == nullptr) return {};
    // Numbers are in thousandths: 12000 with the label Warm gives "12 - Warm".
    const QString number = FormatThousandths(item->number);
    if (!item->label.isEmpty()) return number + " - " + item->label;
    const RunItemListClass* const list = item->GetList();
    return list == nullptr ? number : list->name + " " + number;
}

QString DescribeFadeSource(const FadeClass& fade) { return DescribeSourceItem(FindRunItem(fade.referredItem)); }

void RefreshFadeOwners() {
    // The exchange comes first, so the flag is cleared even when there is no pool.
    if (!std::exchange(fadeOwnersDirty, false) || fadePool == nullptr) return;
    fadePool->ForEach([](FadeClass& fade) {
        if (fade.referredItem && FindRunItem(fade.referredItem) == nullptr) fade.referredItem = {};
    });
}
