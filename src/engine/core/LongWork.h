#pragma once

/// For work that holds the engine lock for long: a report, or a script that waits for a disk. It calls this every few
/// milliseconds, and fades and effects go on meanwhile.
inline void (*keepLightMoving)() = [] {};
