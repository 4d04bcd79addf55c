#pragma once

#include <QString>
#include <span>
#include <vector>

#include "core/RowTableClass.h"
#include "library/AttributeFamily.h"
#include "playback/RunItemWithAttributesClass.h"

struct SessionState;

// What is stored when an operator, a script or a station records, and what becomes of the stage and the programmer. All
// roads lead here, so that the same wish gives the same item. The caller holds the engine lock.
//
// A recording changes no light. The playlist takes its values over where the light stands, and leads it on in the time
// that it still needs; nothing that is on stage is played again. Values that the item now gives to the stage leave the
// programmer. The others stay, and those that a cue has taken are marked as stored: the next update passes them over.

enum class RecordFrom {
    Picture,    ///< what each light in use comes to when all that moves has arrived
    Changes,    ///< what the programmer holds and no cue has taken since it was set
    Selection,  ///< the selected lights at full, in their order
};

struct RecordRequest {
    Handle list = {};               ///< a cue list or look page
    Handle item = {};               ///< or this cue or look, wherever it stands by now
    std::vector<int> numbers = {};  ///< in thousandths, ascending; none: the next whole one
    RecordFrom from = RecordFrom::Picture;
    bool merges = false;  ///< into what the item has; else that goes
    /// Of a range of cues each gets the values. Otherwise the first one does, and the others let them track through.
    bool fillsEach = false;
    /// None for all that `from` says. Only keys ask for less: Selected, Captured, Moving, or for the blocks.
    RecordMode mode = RecordMode::None;
    std::uint32_t families = everything;      ///< with effects and times, if wanted
    const RowTableClass* fixtures = nullptr;  ///< a range list; null: all
    bool withMemories = true;                 ///< without: as if all of them were down
    bool keepsNext = false;                   ///< the cue that follows goes on to look as it does
    /// Away from the stage: the programmer holds the item's own effects, and those that are left take their place.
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

/// Unless it is stored, nothing has changed, neither the show nor the stage. The session can undo it.
RecordResult Record(SessionState& session, const RecordRequest& request);
/// Whether a recording would be refused there: Stored if not.
RecordResult::Outcome CheckPlace(Handle listOrItem);

/// Where a value that the programmer changed came from.
namespace UpdateRole {
enum : std::uint32_t {
    TheCue = 0x10000,             ///< the cue that takes what has no place of its own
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
/// The items that the changed values and effects came from, in the order in which they were found; those that can't be
/// recorded into are left out. The cue comes first; on stage there may be none.
std::vector<UpdateSource> FindUpdateSources(const SessionState& session, Handle cue);
/// Puts each changed value back into the item that gives it now, if that was chosen, and else into the cue. Of the
/// request only the families, the fixtures and keepsNext count: with that, no cue behind the present ones looks
/// different. The session can undo all of it.
RecordResult WriteBack(SessionState& session, std::span<const UpdateSource> chosen, const RecordRequest& how = {});

/// "Delta", "Live": what operators call a mode; empty for those that they can't choose.
QString GetRecordTypeText(RecordMode mode, bool isLook, Handle buffer);
