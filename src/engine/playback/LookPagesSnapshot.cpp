/*
 * Copies look pages with their looks into plain values, and later writes them back into the pools
 * under the same handles. Handles without a page are skipped when the copy is made. The way back
 * takes two passes over the saved pages: the first empties them, the second refills them.
 */
#include "playback/LookPagesSnapshot.h"

#include "playback/ProgrammedValue.h"

LookPagesSnapshot::Page::Page(const LookPageClass& page)
    : RunItemListData(page), LookPageData(page), handle(page.handle) {
    for (int position = 0; position < page.GetItemCount(); ++position) looks.emplace_back(*page.GetItem(position));
}

LookPagesSnapshot::LookPagesSnapshot(std::span<const Handle> pages) {
    for (const Handle handle : pages) {
        if (const LookPageClass* const page = lookPagePool->Find(handle)) pages_.emplace_back(*page);
    }
}

void LookPagesSnapshot::Look::Restore(LookPageClass& page) const {
    const LookClass* const present = lookPool->Find(handle);
    const bool isGone = present == nullptr || present->isFree;
    // A look that was deleted comes back under its old handle; its level has to be set again
    // below, while a look that still exists keeps its present level.
    if (isGone) lookPool->AllocateAfresh(handle);
    LookClass& look = *page.FindOrCreateItem(number, handle);
    // Kept across the next assignment, so that SetEffects starts from the effects that the look
    // has now, not from the saved table.
    const RowTableClass presentEffects = look.effects;
    static_cast<RunItemData&>(look) = *this;
    look.effects = presentEffects;
    cueEffects->SetEffects(look, storedEffects);
    static_cast<RecordedData&>(look) = *this;
    static_cast<LookData&>(look) = *this;
    look.TouchChangeCounters();
    if (isGone) look.FadeLevel(playedLevel, 0);
    ShowRecorded(look);
}

void LookPagesSnapshot::Restore() const {
    // A look may have moved from one of the pages to another: first all leave, then all come back.
    std::vector<Handle> present;
    for (const Page& saved : pages_) {
        LookPageClass* page = lookPagePool->Find(saved.handle);
        if (page == nullptr || page->isFree) page = lookPagePool->CreateList(saved.name, saved.handle, saved.index);
        while (page->GetItemCount() > 0) {
            page->GetItem(0)->LeaveStage();
            present.push_back(page->RemoveItemAt(0));
        }
    }
    for (const Page& saved : pages_) {
        LookPageClass& page = *lookPagePool->Find(saved.handle);
        for (const Look& look : saved.looks) {
            look.Restore(page);
            // With A and B saved and B and C present, B is struck out here and C is left to be
            // removed.
            std::erase(present, look.handle);
        }
    }
    for (const Handle added : present) lookPool->Remove(added);
    lookPool->MarkInputsChanged();
}
