#pragma once

#include "playback/LookPagesSnapshot.h"

class CueClass;

/// The last change that a session can take back: the contents of a cue before a recording, a cue that was deleted, or
/// look pages before whatever befell their looks. Saving a change lets the one before go. Guarded by the engine lock.
class UndoRecordClass {
  public:
    void SaveCueContents(const CueClass& cue);
    /// The cue stays in its pool, out of its list, until the record lets it go.
    void SaveDeletedCue(const CueClass& cue);
    void SaveLookPages(std::initializer_list<Handle> pages);
    void SaveBeforeDeletion(Handle lookPage);
    /// Brings the cue and the one behind it back to what they were, and shows the list's present cue anew if it
    /// plays. False when the list, the cue or its place is gone; the record then stays.
    bool Undo();
    void Clear();

    bool isDeletion = false;  ///< the change took something away; else it recorded

  private:
    enum class Kind { Empty, DeletedCue, Contents, LookPages };
    /// What a recording changes in a cue.
    struct Contents {
        Handle cue;
        RecordedData recorded;
        std::vector<RunItemPartClass> parts;
        RowTableClass partTable = RowTableClass::RangeList(1);
        RowTableClass timingTable = RowTableClass::RangeList(2);
        RowTableClass markTable = RowTableClass::RangeList(1);
        std::vector<StoredEffect> effects;
    };

    static Contents ContentsOf(const CueClass& cue);
    static void Restore(Contents& contents, CueClass& cue);
    void Save(Kind kind, const CueClass& cue);

    Kind kind_ = Kind::Empty;
    Handle list_;
    int cueNumber_ = 0;
    Contents saved_;
    LookPagesSnapshot lookPages_;
    Contents next_;  ///< of the cue that followed, which a recording may change too
};
