#pragma once

#include <atomic>

// Whether the show has changes that no file holds yet. Everything that changes show data calls SetShowModified(true).

inline std::atomic<bool> showModified = false;            ///< since the last save
inline std::atomic<bool> changedSinceCheckpoint = false;  ///< since the last save or checkpoint
inline std::atomic<int> firstChangeTime = 0;              ///< second of the day at which changedSinceCheckpoint was set
inline std::atomic<unsigned> showChangeCount = 0;  ///< moves with every change; a save that takes time compares it

void SetShowModified(bool modified);
/// The age of the first change that no checkpoint holds, in seconds, also across midnight.
int SecondsSinceFirstChange();
