#pragma once

/// What a cue or memory is made from.
struct RecordSource {
    enum Kind : int { programmer, memory, cue };

    int kind = programmer;
    int list = -1;  ///< the memory's page or the cue's playlist
    int item = -1;
};
