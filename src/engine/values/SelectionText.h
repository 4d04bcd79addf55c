#pragma once

#include <QString>
#include <functional>

#include "core/Handle.h"

class FixtureClass;

// Selections as scripts write them: "1/5+8-3" is 1 to 5 and 8, but not 3. What is no number ends the text. Guarded by
// the engine lock.

/// Calls back for every patched fixture that the text names, in its order; also for those behind a "-", which are to
/// leave the selection.
void ForEachFixtureInSelectionText(const QString& text,
                                   const std::function<void(FixtureClass& fixture, bool leaves)>& callback);

void SelectFixturesFromText(Handle buffer, const QString& text);
/// Every fixture that the text names, whatever stands before its number.
void DeselectFixturesFromText(Handle buffer, const QString& text);
