#pragma once

#include "core/Handle.h"

class RunItemWithAttributesClass;
class SessionClass;

// A session away from the stage. The touch screen follows it, and ends it. Call these with the engine lock held.

/// The operator goes on with the same fixtures, and without values: behind the pin, or blind in an item.
void LeaveStage(SessionClass& session, Handle item = {});
/// The session edits the item blind, which is loaded with its effects. A typed Update means it too.
void EditBlind(SessionClass& session, RunItemWithAttributesClass& item);
