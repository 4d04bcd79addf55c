#pragma once

#include <malloc.h>

/// Makes the program keep the memory that it frees, for its next use. A recording or a start of a cue fills tables of
/// some megabytes. Taken from the system anew each time, they would cost more than all that is done with them.
inline void KeepFreedMemory() {
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    mallopt(M_TRIM_THRESHOLD, 256 << 20);
}
