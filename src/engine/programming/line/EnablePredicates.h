#pragma once

class CmdLineClass;

// What the command line and its session are like. The keywords are offered by these.

// --- What the session is occupied with ---
bool IsProgrammingMode(const CmdLineClass& line);  ///< values, on stage or blind
bool IsTimeEntryMode(const CmdLineClass& line);    ///< values too, but numbers mean their times
bool CanRunEffects(const CmdLineClass& line);      ///< on stage or inside a look
bool IsLiveEffectEditing(const CmdLineClass& line);
bool IsOutputPatchMode(const CmdLineClass& line);
bool IsFixturePatchMode(const CmdLineClass& line);
bool IsRoutingMode(const CmdLineClass& line);
bool IsVariablesMode(const CmdLineClass& line);
bool IsTimeEventsMode(const CmdLineClass& line);
bool IsShowModifiedWithoutExit(const CmdLineClass& line);
bool IsShowUnmodifiedOrExit(const CmdLineClass& line);

// --- Nothing is being typed there ---
bool IsIdle(const CmdLineClass& line);
bool IsProgrammingModeIdle(const CmdLineClass& line);
bool IsLevelEntryIdle(const CmdLineClass& line);
bool IsPatchOrProgrammingModeIdle(const CmdLineClass& line);

// --- What is being typed ---
bool IsLineOpen(const CmdLineClass& line);      ///< neither carried out nor waiting for an answer
bool IsQuestionOpen(const CmdLineClass& line);  ///< waits for an answer
/// The same, also while an answer that was chosen still needs Enter, and while the program is about to end.
bool IsAnswerAwaited(const CmdLineClass& line);
bool IsLevelEntryNotView(const CmdLineClass& line);
bool IsNotOutputCommand(const CmdLineClass& line);
bool IsAddRouteOpen(const CmdLineClass& line);
bool IsGotoCommandOpen(const CmdLineClass& line);
bool IsRecordCommandOpen(const CmdLineClass& line);
bool IsSelectiveRecordCommand(const CmdLineClass& line);
bool IsUpdateCommandOpen(const CmdLineClass& line);
/// A yes keeps what the item has: for selected fixtures, and where Record was pressed again in place of Enter.
bool OffersToMerge(const CmdLineClass& line);
bool IsRecordingCommandOpen(const CmdLineClass& line);  ///< one of these four
/// Undo once more releases a further step. After a pause it begins anew, for it may become "Undo Record".
bool CanUndoGoOn(const CmdLineClass& line);
/// The command names a cue, look or group first, and then says what becomes of it.
bool BeginsWithItem(const CmdLineClass& line);
bool NamesItem(const CmdLineClass& line);  ///< with its number
/// "Undo Record", "Cue Delete": the last word may as well begin a command of its own, so that the line waits for Enter.
bool EndsInLooseCommand(const CmdLineClass& line);
bool IsBareUndo(const CmdLineClass& line);  ///< without a number
/// "Record 2", "Undo 2", "Time 2": where a level follows that the command can't take, the number turns out to be a
/// fixture's. In "Record Cue 5 Time 2" each number has its meaning, and the level is for the selected fixtures.
bool EndsInLooseNumber(const CmdLineClass& line);

// --- Fixtures ---
bool IsSelectionCommandOpen(const CmdLineClass& line);
bool IsSelectionCommandAfterAt(const CmdLineClass& line);
bool IsSelectionCommandWithoutAt(const CmdLineClass& line);
bool IsSelectionAwaitingModifier(const CmdLineClass& line);
bool IsSelectionInTimeEntry(const CmdLineClass& line);
bool IsTypingFixtureNumber(const CmdLineClass& line);
bool EndsInFixtureValue(const CmdLineClass& line);       ///< "5 At 30": only Enter is missing
bool IsFixtureSelectionStart(const CmdLineClass& line);  ///< nothing but numbers of fixtures
bool IsGroupOrLookRecallLine(const CmdLineClass& line);  ///< nothing but groups or looks

// --- Cues and looks ---
bool HasLookOrLookPage(const CmdLineClass& line);
bool HasNumberedLookTarget(const CmdLineClass& line);
bool IsAfterLookKeyword(const CmdLineClass& line);
bool IsNotBareLookTarget(const CmdLineClass& line);
bool CanLendLevel(const CmdLineClass& line);  ///< the cue to its lights; in "Time 2" none is named
bool IsCueOrNotLookTarget(const CmdLineClass& line);
bool IsCueTargetOrShift(const CmdLineClass& line);
bool IsLookTargetWithoutShift(const CmdLineClass& line);

// --- Outputs ---
bool IsSingleLineEndingInNumber(const CmdLineClass& line);
bool CanNameChannel(const CmdLineClass& line);
bool IsOutputValueOpen(const CmdLineClass& line);
bool IsOutputStepAfterValue(const CmdLineClass& line);
bool HasParkGroupToken(const CmdLineClass& line);
bool CanParkAfterCaptureAt(const CmdLineClass& line);
bool CanReleaseCapture(const CmdLineClass& line);
