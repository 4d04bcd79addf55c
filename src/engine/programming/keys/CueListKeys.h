#pragma once

#include "programming/keys/KeyCode.h"

class SessionClass;

/// The keys that run cue lists. Those that release hear of the key going up.
void HandleCueListKey(SessionClass& session, Key key, KeyEvent event);
