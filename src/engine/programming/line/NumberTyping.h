#pragma once

#include "programming/keys/KeyCode.h"
#include "programming/line/TokenLineClass.h"

// How numbers and the words between them are typed, the same for all value parsers. Keys that don't fit are refused:
// no two words or numbers stand behind each other.

enum class NumberForm { Whole, Fraction, Time };  ///< "12", "12.5", "1:30.5"

/// A digit, point or ":" joins the number at the end of the line, or begins one. In a time a second point makes ":".
bool TypeNumber(TokenLineClass& line, Key key, NumberForm form);
/// A complete number stands at the end.
bool EndsInNumber(const TokenLineClass& line);
/// Adds a word to the line and answers true, as a parser does.
bool AppendWord(TokenLineClass& line, TokenId id, const QString& text);
