#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"

// Cues, looks and their lists as they were at one moment: plain values, from which they can come back.

/// How a look was up, or the copy of it that a room plays.
struct PlayedLook {
    int room = 0;  ///< or MemoryControl::noRoom
    int level = 0;
    bool isBumpOn = false;  ///< by somebody's hand, not by a chase
    std::optional<RowTableClass> shownValues;
};

struct SavedItem : RunItemData, RecordedData {
    explicit SavedItem(const RunItemWithAttributesClass& item);

    /// Sets back what this operation changed in the item, except for what was changed again since.
    void TakeBackFrom(const SavedItem& after, RunItemWithAttributesClass& item) const;
    /// Makes a deleted look anew, under its own handle.
    void RecreateLook() const;
    /// Brings it up as it was, in the rooms too.
    void BringUpLook() const;
    /// The values and effects are the same; names and times may differ.
    bool RecordsTheSame(const SavedItem& other) const;
    bool operator==(const SavedItem& other) const;

    Handle handle;
    CueData cue;    ///< the defaults for a look
    LookData look;  ///< and for a cue
    std::vector<PlayedLook> playedLooks;
    std::vector<StoredEffect> storedEffects;
};

struct SavedList {
    explicit SavedList(const CueListClass& list);
    explicit SavedList(const LookPageClass& page);

    std::optional<int> FindNumber(Handle item) const;
    /// Makes a deleted page anew, without its looks.
    void RecreatePage() const;

    Handle handle;
    std::vector<std::pair<Handle, int>> numbers;  ///< of its items, ascending by their handles
    // Where a cue list stood.
    Handle currentCue;
    Handle nextCue;
    bool isReleased = true;
    bool isCueGone = false;
    bool isBehindGone = false;
    // What a look page was.
    RunItemListData listData;
    LookPageData pageData;
};
