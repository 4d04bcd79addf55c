#pragma once

#include <QString>

#include "core/RowTableClass.h"
#include "values/SessionState.h"

// What a session's programmer does to many fixtures at once. Guarded by the engine lock.

/// Takes the programmer back by one step: the effects that it runs, then the values of the attributes that were
/// touched last, then the selection or all that it still holds. False when it was empty.
bool ClearProgrammerStep(SessionState& session);
/// All steps, as after a recording. What cues and looks play is left alone.
void EmptyProgrammer(SessionState& session);
/// One step for the operator, who presses until enough is gone. With nothing left to clear, it stops every effect,
/// those of cues and looks too, unless he works blind.
void ClearProgrammer(SessionState& session);
/// Brings back what was cleared last; called again, what was cleared before that.
void RestoreClearedProgrammer(SessionState& session);

/// Shows on stage which fixtures are selected. Behind the pin and in Blind the stage stays as it is: there it can only
/// be ended.
void SetHighlight(SessionState& session, SessionState::HighlightMode mode);

/// Releases the values of the selected fixtures that belong to a family, or all with 0; returns their number.
int ReleaseSelectedFamilyValues(SessionState& session, std::uint32_t family);
/// The same for one attribute, by its index in the fixture's type.
int ReleaseSelectedAttributeValues(SessionState& session, std::uint32_t attributeIndex);

/// Sets the values of a table of cleared ones, which is empty then. Returns how many runs it had.
int RestoreManualValues(SessionState& session, RowTableClass& values);

/// The programmer holds a value of some fixture.
bool HoldsValues(Handle buffer);
int CountFixturesWithSelectFlags(Handle buffer, std::uint32_t mask);
/// The selected fixtures, as "1/5+7".
QString FormatSelectionAsText(Handle buffer);
/// Puts the selection before the other recent ones.
void RememberSelection(SessionState& session);

/// Removes all the values of a buffer, marks on fixtures included, for a session that ends.
void DiscardBuffer(Handle buffer);
