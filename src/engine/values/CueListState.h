#pragma once

#include <array>
#include <cstdint>

#include "core/Handle.h"

class FadeClass;

/// What the fades and the choice of values need to know of a cue list. The values own it, so that a moving light
/// finds it without a search; the cue list keeps it up to date. Guarded by the engine lock.
struct CueListState {
    /// The master that is in use; null: full.
    const FadeClass* GetMaster() const;
    /// Its level, now or some time later.
    std::int32_t GetMasterLevel(std::int32_t laterMs = 0) const;
    /// The intensity that gives this light under the master.
    std::int32_t AboveMaster(std::int32_t shown, std::int32_t laterMs = 0) const;

    Handle handle;
    std::int8_t priority = 70;
    bool isHtp = false;     ///< the greatest of the intensities wins, not the latest
    bool isHalted = false;  ///< all its fades stand still
    Handle currentCue;
    FadeClass* master = nullptr;  ///< null: full
    FadeClass* overridingMaster = nullptr;
    bool isMasterOverridden = false;
    std::int32_t shownMaster = 100000;  ///< the master's level at the last output
};

/// Null when there is no such list.
CueListState* FindCueListState(Handle cueList);
/// The same, made when missing.
CueListState& AddCueListState(Handle cueList);
/// Called once the attributes have their output.
void NoteShownMasters();
/// The list's fades go on without a list.
void RemoveCueListState(Handle cueList);
