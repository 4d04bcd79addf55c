#pragma once

#include "programming/keys/KeyCode.h"

class SessionClass;

/// Wheels and button wings speak with keys of their own. Returns the key of the command line that one stands for; None
/// when it was dealt with here.
Key TranslateSurfaceKey(SessionClass& session, Key key, KeyEvent event);
