#pragma once

#include "programming/keys/KeyCode.h"

class CmdLineClass;
class SessionClass;

// Keys that do something by themselves, whatever is on the command line. Both return the key that the line goes on
// with, None when there is nothing left to do.

/// Before the line looks at a key.
KeyStroke HandleOwnKey(CmdLineClass& line, const KeyStroke& stroke);
/// When the line is ready for another keyword.
KeyStroke HandleKeyOfLine(CmdLineClass& line, const KeyStroke& stroke);

/// Takes back what was typed last: an "At" behind which the operator wants something else, or a question.
void TakeBackLast(CmdLineClass& line);

/// Some keys have a keyword and a panel of the screen. Most consoles have the keyword on the key and the panel on
/// Shift; one has them the other way round.
bool TypesKeyword(const SessionClass& session);
