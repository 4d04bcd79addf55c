/*
 * Records how far a list's cue has come and brings the list back to that point. Of reads the time
 * left, the follow timer and the unfinished fades; TakeUp runs the cue for the time left and then
 * corrects the fades one by one. A fade without a stored value counts as arrived, so whatever Of
 * leaves out stands at its end after TakeUp.
 */
#include "playback/cues/CueUnderway.h"

#include <algorithm>
#include <map>

#include "playback/cues/CueListClass.h"
#include "values/AttributeClass.h"

namespace {
int LeftMs(const CueClass* cue) {
    return cue == nullptr || !cue->run.timingFade ? 0
                                                  : std::min(cue->run.timingFade->GetLeftMs(), CueUnderway::longestMs);
}

/// Where the light of a fade stands. One that waits for its time leads on from the light that covers it by then.
std::int32_t StandingValue(const FadeClass& fade) {
    const AttributeClass& attribute = *fade.attribute;
    if (fade.isWaiting) return fade.TakeOver(attribute.layerValue, attribute.outputPriority);
    const bool isUnderOtherList = attribute.chosenFade != nullptr && attribute.chosenFade != &fade;
    if (!fade.hasPending || !isUnderOtherList) return fade.GetValue();
    return fade.TakeOver(attribute.chosenValue, RankOf(attribute.chosenFade).priority);
}

/// The movement goes on from that value as soon as the list does.
void LeadOnFrom(FadeClass& fade, const CueUnderway::Value& value) {
    fade.startValue = fade.currentValue = value.value;
    fade.movement.delayMs = 0;
    // At least 1 ms, so a value with nothing left gets a fade of 1 ms with 1 ms elapsed, not one
    // of no length.
    fade.movement.fadeMs = std::clamp(value.leftMs, 1, CueUnderway::longestMs);
    fade.movement.elapsedMs = 1;  // it doesn't begin again
}
}  // namespace

bool CueUnderway::HasValues(const CueListClass& list) {
    constexpr int shortMs = 1000;
    // A halted list tells its values however short the rest is, even a chase. For others the limit
    // is strict: 1000 ms left is still short, 1001 is not.
    if (list.IsHalted()) return true;
    return !list.IsChase() && std::ranges::any_of(list.run.activeCues, [&](Handle cue) {
        return LeftMs(list.FindActiveCue(cue)) > shortMs;
    });
}

CueUnderway CueUnderway::Of(const CueListClass& list, std::size_t mostValues) {
    CueUnderway underway{.isHalted = list.IsHalted(), .leftMs = LeftMs(list.GetCurrentItem())};
    // Only the halt and the cue's own time are told here; followMs stays at noFollow.
    if (!HasValues(list)) return underway;
    if (list.run.followTimer) underway.followMs = std::min(list.run.followTimer->GetLeftMs(), longestMs);
    std::vector<Value>& values = underway.values;
    list.ForEachFade({}, [&](const FadeClass& fade) {
        if (fade.IsComplete()) return;
        values.push_back({fade.attribute->handle, StandingValue(fade), std::min(fade.GetLastLeftMs(), longestMs)});
    });
    if (values.size() > mostValues) {  // then the light itself matters most
        // Intensities move to the front, so the cut takes other attributes first. Of 3000 values
        // with 400 intensities and room for 2500, all 400 stay and 2100 others.
        std::ranges::partition(
            values, [](const Value& value) { return DefinitionOf(value.attribute.attributeId()) == intensityId; });
        values.resize(mostValues);
    }
    std::ranges::stable_sort(values, {}, &Value::leftMs);
    return underway;
}

bool CueUnderway::IsHaltOf(const CueListClass& list) const {
    if (!isHalted || !list.IsHalted()) return false;
    const CueUnderway present = Of(list);
    return present.leftMs == leftMs && present.followMs == followMs;
}

void CueUnderway::TakeUp(CueClass& cue) const {
    CueListClass& list = *cue.GetCueList();
    // The cue runs first, as the loop below corrects the fades that the list has from then on.
    cue.Run(leftMs, 0);
    std::map<Handle, Value> underway;
    for (const Value& value : values) underway.emplace(value.attribute, value);
    list.ForEachFade({}, [&](FadeClass& fade) {
        // Extracting takes the value out of the map, so what remains after the loop are the values
        // that found no fade in the list.
        if (const auto value = underway.extract(fade.attribute->handle)) return LeadOnFrom(fade, value.mapped());
        // Read before the fade comes to rest, so that RestUnder gets the effect that the cue gave
        // it.
        const Handle effect = fade.movement.effect;
        fade.RestAt(fade.referredItem ? static_cast<std::int32_t>(fade.referredItem.value()) : fade.GetEndValue());
        fade.RestUnder(effect);
    });
    // The others had no place in the cue, and were on their way out.
    for (const auto& [handle, value] : underway) {
        AttributeClass* const attribute = attributePool->Find(handle);
        if (attribute == nullptr) continue;
        FadeClass& fade = attribute->FindOrCreateFade(liveBuffer, list.handle);
        fade.SetSource(cue.handle, list.handle);
        fade.start = TakeStartTime();  // what goes out keeps its rank among the lists
        fade.RestAt(value.value);
        if (fade.Release(value.leftMs, 0, list.handle, false)) LeadOnFrom(fade, value);
    }
    if (followMs != noFollow) list.run.followTimer.Begin(list.handle, followMs);
    // The halt comes last, when the fades and the follow timer have been set.
    if (isHalted) list.Halt();
}
