#pragma once

#include "programming/commands/ParsedLine.h"

// What several commands do to cues and looks: "Delete Cue 5" and "Cue 5 Delete" end in the same place.

/// Gives a cue the times, follow, link, loop, label and profiles that stand on the line.
void ApplyCueProperties(const ParsedLine& parsed, CueClass& cue);

/// Runs the cue of that number; 0 releases the list. The line is done with before, for the cue's macro may type.
struct CueJump {
    int number;
    int time = CueTime::Go;
    int releaseTime = CueTime::Own;
    bool follows = false;  ///< the list goes on from there by itself
};
void GotoCue(const ParsedLine& parsed, CueListClass& list, const CueJump& jump);

void LoadCues(const ParsedLine& parsed, const CueListClass& list, const ItemRanges& ranges,
              const RowTableClass* fixtures);
/// While the stage is held, the effects of an item that was loaded wait in the programmer until that comes on stage.
void LoadEffectsBehindPin(SessionState& session, const RunItemClass& item, std::uint32_t families);
void DeleteCues(const ParsedLine& parsed, CueListClass& list, const ItemRanges& ranges);
/// Collapses or deletes the part that the line names, or all parts.
void RemoveCueParts(const ParsedLine& parsed, CueListClass& list, const ItemRanges& ranges);

/// Whoever edits one item blind goes on with another. What was changed isn't given up for that: the session stays where
/// it is, and its line asks first. False when there is no such edit.
bool GoesOnBlind(SessionClass& session, RunItemWithAttributesClass& next);
/// From the very next key on, what is typed is for the item, and none of it for the stage. The touch screen follows.
void PreviewOnScreen(SessionClass& session, RunItemWithAttributesClass& item);

/// Shows in the session's own buffer what the item records. False for a cue that has no list.
bool LoadToLookAt(const SessionClass& session, RunItemWithAttributesClass& item, std::uint32_t families,
                  const RowTableClass* fixtures);

// The engine alone has no such screen: it loads the item for one, asks for that view, and stays on stage.
void PreviewItem(SessionClass& session, RunItemWithAttributesClass& item, std::uint32_t families,
                 const RowTableClass* fixtures);
void ShowPreview(SessionClass& session, const RunItemClass& item, Handle mode);

/// Deletes looks of a page, or what they record of the line's fixtures. The session can undo all of it at once.
void DeleteLooks(const ParsedLine& parsed, LookPageClass& page, const std::vector<LookClass*>& looks,
                 const QString& message);
