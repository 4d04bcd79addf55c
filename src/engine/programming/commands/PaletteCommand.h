#pragma once

#include <QString>

#include "core/Handle.h"

class CmdLineClass;
class LookClass;
class TokenLineClass;

// "1 thru 5 Colours blue": while a text is typed for a page of palettes, the session keeps its looks in the order in
// which they match, for the screen and the soft keys to offer.

/// Whether the line waits for a palette.
bool IsPaletteOpen(const CmdLineClass& line);
/// Matches what was typed so far; Enter takes the best one. Called after every key, as commands are.
void ExecutePalette(CmdLineClass& line, const TokenLineClass* active);
/// Its label, or its page and number.
QString NameOfPalette(const LookClass& look);
/// Gives the selected fixtures the values of a look. With Shift the line stays, and another look can be tried.
void TakePalette(CmdLineClass& line, Handle look);
