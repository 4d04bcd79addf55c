#pragma once

#include "records/ShowSettings.h"

// These wait for the disk, so the caller doesn't hold the engine lock.

/// The console's settings in the settings store, for a show that opens.
ConsoleSettings LoadConsoleSettings();
/// Writes them back when it closes, so that the next show sees what was changed.
void SaveConsoleSettings(const ConsoleSettings& console);
