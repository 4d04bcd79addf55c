#pragma once

#include "core/Handle.h"

class CmdLineClass;
class RunItemWithAttributesClass;
class SessionClass;
struct SessionState;

// A session away from the stage. The touch screen follows it, and ends it. Call these with the engine lock held.

/// The operator goes on with the same fixtures, and without values: behind the pin, or blind in an item.
void LeaveStage(SessionClass& session, Handle item = {});
/// The session edits the item blind, which is loaded with its effects. A typed Update means it too.
void EditBlind(SessionClass& session, RunItemWithAttributesClass& item);
/// All of the item was loaded blind, and no typed recording or release has taken its values out of the programmer
/// since, nor was another item loaded. Then what is left is what it shall become.
bool HoldsWholeItem(const SessionState& state, Handle item);
/// Back on stage, from an edit or the pin. What is left there goes.
void ReturnToStage(SessionClass& session);

/// Before the operator goes on with another item, or to the live buffer, his line asks whether the edited one shall
/// have what he has changed. Enter stores it and goes on; with any other key he stays where he is. False when there is
/// nothing to store.
bool AsksToStoreEdit(SessionClass& session, Handle next);
/// Where a yes to that question leads; nothing where it isn't asked.
Handle FindNextBehindEdit(const CmdLineClass& line);
