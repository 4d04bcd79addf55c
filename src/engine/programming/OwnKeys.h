#pragma once

#include "programming/KeyCode.h"

class CmdLineClass;

// Keys that do something by themselves, whatever is on the command line. Both return the key that the line goes on
// with, None when there is nothing left to do.

/// Before the line looks at a key.
Key HandleOwnKey(CmdLineClass& line, Key key, KeyEvent event);
/// When the line is ready for another keyword.
Key HandleKeyOfLine(CmdLineClass& line, Key key);
