#pragma once

#include <QString>
#include <vector>

class FixtureClass;

/// The fixtures that a script means by a text, in its order:
/// "3,5" and "1/4+8": by their place among the patched fixtures, the first counting from 0 and the other from 1; behind
/// a "#" by their numbers;
/// "Page:Look" and "List>Cue": those that the look holds, or the list; with ":S" or ">S" behind it those that the item
/// lists in the order of their recording. A look or cue goes by its label, its place from 0, or "#" and its number;
/// "*": all.
std::vector<FixtureClass*> ParseFixtureSetText(const QString& text);
