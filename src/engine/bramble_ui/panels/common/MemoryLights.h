#pragma once

#include <QPixmap>

struct MemoryData;

// How a memory's button shows its state, on the screen and on the console.

/// For the corner of its button: what a press does, and whether the memory is on. Null when a press does nothing.
QPixmap bumpModeIcon(const MemoryData& memory, int size = 24);
/// Of the bump key under a fader, from 0: blue for a recorded memory, blinking while that is on, else grey.
void lightBumpKey(int fader, const MemoryData& memory);
