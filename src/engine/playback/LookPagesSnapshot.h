#pragma once

#include <span>
#include <vector>

#include "playback/CueEffects.h"
#include "playback/LookPageClass.h"

/// Look pages with all their looks as they were before an edit. A plain value: what the edit deletes is made anew under
/// its own handle when it comes back.
class LookPagesSnapshot {
  public:
    LookPagesSnapshot() = default;
    explicit LookPagesSnapshot(std::span<const Handle> pages);
    /// The pages are again what they were, and looks that came to them since are gone.
    void Restore() const;

  private:
    struct Look : RunItemData, RecordedData, LookData {
        explicit Look(const LookClass& look)
            : RunItemData(look),
              RecordedData(look),
              LookData(look),
              handle(look.handle),
              playedLevel(look.GetTargetLevel()),
              storedEffects(cueEffects->GetEffects(look)) {}
        void Restore(LookPageClass& page) const;
        Handle handle;
        int playedLevel;
        std::vector<StoredEffect> storedEffects;
    };
    struct Page : RunItemListData, LookPageData {
        explicit Page(const LookPageClass& page);
        Handle handle;
        std::vector<Look> looks;
    };
    std::vector<Page> pages_;
};
