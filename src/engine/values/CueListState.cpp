/*
 * Keeps one state per cue list for the fades that point at it, works out how the list's master
 * scales its light, and detaches those fades before a state is erased.
 */
#include "values/CueListState.h"

#include <map>

#include "core/Level.h"
#include "core/NumberText.h"
#include "values/FadeClass.h"

namespace {
// Fades point at the states, which therefore never move.
std::map<Handle, CueListState> states;
}  // namespace

// An override without a fade means full, not the list's own master.
const FadeClass* CueListState::GetMaster() const { return isMasterOverridden ? overridingMaster : master; }

std::int32_t CueListState::GetMasterLevel(std::int32_t laterMs) const {
    const FadeClass* const fade = GetMaster();
    if (fade == nullptr) return 100000;
    return laterMs > 0 ? fade->GetValueAfter(laterMs) : fade->GetValue();
}

std::int32_t CueListState::AboveMaster(std::int32_t shown, std::int32_t laterMs) const {
    const std::int32_t level = GetMasterLevel(laterMs);
    // Under a master at half, 30000 shown needs 60000. At level 0 no intensity gives light, so the
    // value stays as it is and nothing is divided by zero.
    return level > 0 && level < fullLevel ? Saturate(static_cast<double>(shown) * fullLevel / level) : shown;
}

CueListState* FindCueListState(Handle cueList) {
    const auto found = states.find(cueList);
    return found == states.end() ? nullptr : &found->second;
}

CueListState& AddCueListState(Handle cueList) {
    CueListState& state = states[cueList];
    state.handle = cueList;
    return state;
}

void NoteShownMasters() {
    for (auto& [handle, state] : states) state.shownMaster = state.GetMasterLevel();
}

void RemoveCueListState(Handle cueList) {
    const CueListState* const state = FindCueListState(cueList);
    if (state == nullptr) return;
    if (fadePool != nullptr) {
        // The source changes with the pointer, since SetSource gives Cue only to fades that have a
        // list.
        fadePool->ForEach([state](FadeClass& fade) {
            if (fade.cueList != state) return;
            fade.cueList = nullptr;
            fade.source = FadeData::Source::Other;
        });
    }
    states.erase(cueList);
}
