#pragma once

#include "records/ShowSettings.h"

/// Copies the console's settings from the settings store into a show that opens.
void LoadConsoleSettings(ShowSettings& show);
/// Writes them back when it closes, so that the next show sees what was changed.
void SaveConsoleSettings(const ConsoleSettings& console);
