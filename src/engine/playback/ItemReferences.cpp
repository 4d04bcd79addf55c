/*
 * Cues and looks may hold references to other items in place of values, and the code here turns
 * these into the values that they stand for. HoldOnStage does so only for what is up, and leaves
 * the recordings alone. EndReferencesTo also changes cues, looks, saved values and fades for good.
 * Both resolve through the items themselves, so they have to run while the items still hold their
 * old values.
 */
#include "playback/ItemReferences.h"

#include <algorithm>
#include <optional>

#include "playback/cues/CueListClass.h"
#include "playback/cues/ValueMarks.h"
#include "playback/looks/LookPageClass.h"
#include "playback/undo/Undo.h"

namespace {
/// The values with each reference to one of the items replaced by what the item records; nothing when there is no such
/// reference.
std::optional<RowTableClass> ValuesWithout(std::span<const Handle> items, const RowTableClass& values,
                                           const ValueFilter& filter) {
    // The table is copied at the first hit only, so tables without such a reference cost no copy.
    // The loop reads the original, whose rows stay put while the copy changes.
    std::optional<RowTableClass> changed;
    for (int row = 0; row < values.RowCount(); ++row) {
        const RowTableClass::Range range = values.GetRange(row);
        const Handle referred(range.payload[0]);
        const bool isItem = referred.kind() == HandleKind::Look || referred.kind() == HandleKind::Cue;
        if (!isItem || std::ranges::find(items, referred) == items.end()) continue;
        for (RowTableClass::Cell cell = range.first; cell < range.first + range.count; ++cell) {
            if (!filter.IsForAttribute(Handle(cell))) continue;
            if (!changed) changed = values;
            // Resolved for each cell by itself: a range of three attributes that share one
            // reference may end up with three different values.
            const ResolvedValue resolved = ResolveFor(Handle(cell), static_cast<std::int32_t>(referred.value()));
            if (resolved.isResolved && !RefersToItem(resolved.value)) {
                changed->AddToRanges(cell, static_cast<RowTableClass::Cell>(resolved.value));
            } else {
                // With no value to be had, or only a further reference, the attribute drops out of
                // the table rather than keep a reference to the item.
                changed->RemoveFromRanges(cell);
            }
        }
    }
    return changed;
}

void HoldInMemories(std::span<const Handle> items, const ValueFilter& filter) {
    lookPool->ForEach([&](LookClass& look) {
        if (look.isFree || !look.run.shownValues) return;
        if (auto shown = ValuesWithout(items, *look.run.shownValues, filter)) look.ShowValues(std::move(*shown));
    });
}
}  // namespace

ResolvedValue ResolveFor(Handle attribute, std::int32_t reference) {
    if (const AttributeClass* const own = attributePool->Find(attribute)) return own->ResolveValueReference(reference);
    AttributeClass absent;
    absent.handle = attribute;
    return absent.ResolveValueReference(reference);
}

std::vector<Handle> FindFollowers(Handle item) {
    std::vector<Handle> found{item};
    // The list grows while it is walked, hence the index instead of iterators. If a cue refers to
    // a look and a second cue to that cue, the look yields all three in turn. The search before
    // each addition also ends circles of references.
    for (std::size_t i = 0; i < found.size(); ++i) {
        const RunItemWithAttributesClass* const followed = FindRunItem(found[i]);
        if (followed == nullptr) continue;
        for (const RowTableClass::Cell follower : followed->referencingItems.cells()) {
            if (std::ranges::find(found, Handle(follower)) == found.end()) found.push_back(Handle(follower));
        }
    }
    return found;
}

void HoldOnStage(Handle item) {
    const std::vector<Handle> items = FindFollowers(item);
    HoldInMemories(items, {});
    fadePool->ForEach([&](const FadeClass& fade) {
        const bool isPlayed = !fade.isFree && fade.IsOfCue() && fade.referredItem;
        if (!isPlayed || std::ranges::find(items, fade.referredItem) == items.end()) return;
        CueListClass* const list = cueListPool->Find(fade.movement.parent);
        // The cue's values aren't touched: the list just notes the attributes as waiting.
        if (list != nullptr) list->run.waiting.AddToRanges(fade.attribute->handle.value());
    });
}

void EndReferencesTo(std::span<const Handle> items, const ValueFilter& filter) {
    for (const Handle item : items) {
        // Returns end only when no fixtures are given, since an item that loses some lights
        // remains a source for others.
        const CueClass* const cue = filter.fixtures == nullptr ? PtrMapClass::Find(cuePool, item) : nullptr;
        if (cue != nullptr) EndReturnsFrom(*cue);
    }
    HoldInMemories(items, filter);
    cuePool->ForEach([&](CueClass& cue) {
        std::optional<RowTableClass> values = cue.isFree ? std::nullopt : ValuesWithout(items, cue.values, filter);
        if (!values) return;
        // Has to come before the new values, or undo would save those. Cues and looks without a
        // matching reference are neither saved nor marked as changed.
        SaveForUndo(cue);
        cue.values = std::move(*values);
        cue.RebuildFixtureLinks();
        cue.SetChangedFlags();
    });
    lookPool->ForEach([&](LookClass& look) {
        std::optional<RowTableClass> values = look.isFree ? std::nullopt : ValuesWithout(items, look.values, filter);
        if (!values) return;
        SaveForUndo(look);
        look.values = std::move(*values);
        look.RebuildFixtureLinks();
        look.TouchChangeCounters();
    });
    // Saved values are converted too, or restoring them would bring back references to the items.
    ForEachSavedValues([&](RowTableClass& saved) {
        if (auto values = ValuesWithout(items, saved, filter)) saved = std::move(*values);
    });
    fadePool->ForEach([&](FadeClass& fade) {
        const bool isReferring = fade.referredItem && std::ranges::find(items, fade.referredItem) != items.end();
        if (!isReferring || fade.attribute == nullptr) return;
        // The fade runs on as it is and only forgets the item.
        if (filter.IsForAttribute(fade.attribute->handle)) fade.referredItem = {};
    });
}
