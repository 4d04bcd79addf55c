#pragma once

#include "core/Handle.h"

// Selecting fixtures by what they do. Guarded by the engine lock.

enum class SelectionFilter {
    Lit,  ///< and deselects those that are dark; of a selection only these stay
    GoingUp,
    GoingDown,
    Captured,  ///< the programmer holds values of them
    Invert,    ///< of those that are selected or captured
    Even,      ///< by their numbers, of the selected or else the captured ones
    Odd,
};

/// Selects the fixtures of a buffer for which the filter holds. With a cue list only those count that it drives.
void FilterSelection(Handle buffer, SelectionFilter filter, Handle cueList = {});

/// Selects the fixtures that have the value of a look or cue, in an attribute of some families. With a cue list only
/// those that it records.
void SelectByValueReference(Handle buffer, Handle item, std::uint32_t families, Handle cueList = {});
