#pragma once

#include <QString>

#include "playback/CueEffects.h"
#include "playback/CueListClass.h"
#include "playback/LookPageClass.h"

/// What becomes of the values that an item has already, and of the programmer's.
enum class RecordType {
    Replace = 1,
    MergeAndRelease = 2,
    Merge = 3,
    Remove = 4,
    MergeSilently = 5,  ///< and release, but the stage isn't shown the result
    RemoveAndRelease = 6,
};
constexpr bool Removes(RecordType type) { return type == RecordType::Remove || type == RecordType::RemoveAndRelease; }
constexpr bool Releases(RecordType type) {
    return type == RecordType::MergeAndRelease || type >= RecordType::MergeSilently;
}

struct RecordOptions {
    RecordMode mode = RecordMode::Delta;
    RecordType type = RecordType::Replace;
    std::uint32_t families = allFamilies;     ///< with effects and times, if wanted
    const RowTableClass* fixtures = nullptr;  ///< a range list; null: all
    bool withoutLooks = false;                ///< what looks show is left out
    bool keepsNext = false;                   ///< the cue that follows goes on to look as it does
    QString label = {};                       ///< null: the item keeps its own
    bool runsCue = false;                     ///< a cue list that is set so goes to the cue
    bool alwaysRunsCue = false;
    /// Of the looks of a range: the caller applies the masters after the last.
    bool isOneOfMany = false;
    /// Of what shows, the levels as they were set: without what masters and the highlight make of them.
    bool asProgrammed = false;
    /// What the item is to have in the end; null: its own when merging, and those that the operator has touched.
    const std::vector<StoredEffect>* effects = nullptr;
};

inline constexpr int nextWholeNumber = -1;

/// Records what a session's programmer holds into an item, as the options say: live, or from the session's own buffer
/// while it works blind. The session can undo it.
void RecordValuesIntoItem(const SessionState& session, RunItemWithAttributesClass& item, const RecordOptions& options);

/// The same for the item of a number, which is made when missing.
CueClass* RecordCue(const SessionState& session, CueListClass& list, int number, const RecordOptions& options);
LookClass* RecordLook(const SessionState& session, LookPageClass& page, int number, const RecordOptions& options);
