/*
 * Answers what the cue list's values are at a given position, all out of the one shared tracking_.
 * Queries bring the tracking up to date first and read from it afterwards, so a caller needn't
 * build it beforehand.
 */
#include "core/EngineState.h"
#include "playback/cues/CueListClass.h"

bool CueListClass::BuildStateData(int position) {
    const int last = position < 0 ? GetItemCount() - 1 : position;
    return tracking_.Update(*this, last, [] { return true; });
}

bool CueListClass::BuildStateDataInBackground() {
    // The condition turns false once the tick waits for the show lock, unlike that of
    // BuildStateData, which stays true.
    return tracking_.Update(*this, GetItemCount() - 1, [] { return !tickWaitingForShowLock; });
}

const CueTracking& CueListClass::GetTracking() {
    BuildStateData();
    return tracking_;
}

std::optional<CueState> CueListClass::GetCueState(int position) {
    if (GetItem(position) == nullptr) return {};
    BuildStateData(position);
    return tracking_.GetState(position);
}

std::optional<CueState> CueListClass::GetOwnState(int position) {
    if (GetItem(position) == nullptr) return {};
    BuildStateData(position);
    return tracking_.GetOwnState(position);
}

bool CueListClass::CueStateHasFixture(std::uint32_t number, int position) {
    return GetTracking().HasFixture(number, position < 0 ? GetItemCount() - 1 : position);
}

std::optional<std::int32_t> CueListClass::GetValueBeforeCue(int position, const AttributeClass& attribute) {
    const CueTracking& tracking = GetTracking();
    const auto here = tracking.Find(attribute.handle, position);
    if (!here || here->direction == 0) return {};
    // With 70 set at position 3 and 40 tracked at position 2, position 3 gives 40.
    const auto before = tracking.Find(attribute.handle, position - 1);
    return before ? before->value : attribute.defaultValue;
}
