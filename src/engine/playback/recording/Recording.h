#pragma once

#include <QString>
#include <optional>
#include <span>
#include <vector>

#include "core/RowTableClass.h"
#include "library/AttributeFamily.h"
#include "playback/RunItemWithAttributesClass.h"

struct SessionState;

// What is stored when an operator, a script or a station records, and what becomes of the stage and the programmer. The
// touch screen, typed commands, scripts and stations all record through these calls, so they all get the same. The
// caller holds the engine lock.
//
// A recording changes no light. When the playlist goes to the recorded cue, it takes over every value where it is, and
// running fades end when they would have ended anyway. The programmer releases the values that the item now gives to
// the stage. It keeps the others, and marks those that a cue has recorded as stored, so that the next update leaves
// them out.

enum class RecordFrom {
    Picture,    ///< the lights in use, as they look once all running fades have ended
    Changes,    ///< what was set by hand and not recorded since
    Selection,  ///< the selected lights at full, in their order
};

struct RecordRequest {
    Handle list = {};               ///< a cue list or look page
    Handle item = {};               ///< or this cue or look, even if it was renumbered or moved meanwhile
    std::vector<int> numbers = {};  ///< in thousandths, ascending; none: the next whole one
    RecordFrom from = RecordFrom::Picture;
    bool merges = false;  ///< adds to what the item holds; otherwise replaces it
    /// Every cue of a range records the values. Otherwise only the first one and block cues do, and they track through
    /// the others.
    bool fillsEach = false;
    /// None records all that `from` names. Typed commands can ask for less (Selected, Captured, Moving) or for block
    /// cues.
    RecordMode mode = RecordMode::None;
    std::uint32_t families = everything;      ///< with effects and times, if wanted
    const RowTableClass* fixtures = nullptr;  ///< a range list; null: all
    const RowTableClass* without = nullptr;   ///< a range list of attributes whose changes are not for the item
    bool withMemories = true;                 ///< false: records as if all memories were down
    bool keepsNext = false;                   ///< the next cue keeps its look
    /// In a blind edit the item's effects were loaded into the programmer; those that are still there replace the
    /// recorded ones.
    bool isLoaded = false;
    QString label = {};  ///< null: the item keeps its own
};

struct RecordResult {
    enum class Outcome {
        Stored,
        NothingToStore,  ///< an item is never emptied by a recording
        Locked,          ///< the playlist, or a page of the console's own
        NoPlace,         ///< there is no such list, or no free number in it
        Gone,            ///< the item was deleted meanwhile
    };
    Outcome outcome = Outcome::Stored;
    std::vector<Handle> items = {};  ///< that were recorded into

    explicit operator bool() const { return outcome == Outcome::Stored; }
};

/// Unless the outcome is Stored, neither the show nor the stage has changed. The session can undo it.
RecordResult Record(SessionState& session, const RecordRequest& request);
/// The number of a new item behind this one, or of the first one of a list: the next whole one, in thousandths. Nothing
/// when none is left.
std::optional<int> FindNumberBehind(const RunItemClass* item);
/// Why a recording there would be refused; Stored if it wouldn't.
RecordResult::Outcome CheckPlace(Handle listOrItem);

/// Where a value that the programmer changed came from.
namespace UpdateRole {
enum : std::uint32_t {
    TheCue = 0x10000,             ///< the cue that gets all values that go to no other item
    NamedByTheCue = 0x20000,      ///< a look or cue that its value refers to
    PlayingCue = 0x40000,         ///< the cue that plays the attribute, or from which it tracks
    NamedByPlayingCue = 0x80000,  ///< a look or cue that its value refers to
    ShownLook = 0x100000,         ///< a look at full whose value shows
};
}  // namespace UpdateRole

struct UpdateSource {
    Handle item;
    std::uint32_t roles = 0;
};
/// The items that the changed values and effects came from, without those that can't be recorded into. The given cue
/// comes first; on stage it may be empty. The others follow in the order in which they were found.
std::vector<UpdateSource> FindUpdateSources(const SessionState& session, Handle cue);
/// Records each changed value into the item that it came from, if that was chosen, and otherwise into the cue. Of the
/// request only families, fixtures, keepsNext and item are used; with keepsNext the cues after the recorded and the
/// current ones keep their look. The item is the cue that the sources were found for; it needn't be chosen itself. The
/// session can undo all of it.
RecordResult WriteBack(SessionState& session, std::span<const UpdateSource> chosen, const RecordRequest& how = {});

/// "Delta", "Live": what operators call a mode; empty for those that they can't choose.
QString GetRecordTypeText(RecordMode mode, bool isLook, Handle buffer);
