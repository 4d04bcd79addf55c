#include "playback/HaltedCue.h"

#include <algorithm>
#include <map>

#include "playback/CueListClass.h"
#include "values/AttributeClass.h"

namespace {
/// Where the light of a fade stands. One that waits for its time shows what lies underneath.
std::int32_t StandingValue(const FadeClass& fade) {
    const AttributeClass& attribute = *fade.attribute;
    return fade.isWaiting ? fade.TakeOver(attribute.layerValue, attribute.outputPriority) : fade.GetValue();
}

/// The movement goes on from that value as soon as the list does.
void LeadOnFrom(FadeClass& fade, std::int32_t value) {
    fade.startValue = fade.currentValue = value;
    fade.movement.elapsedMs = 1;  // it doesn't begin again
}
}  // namespace

std::optional<HaltedCue> HaltedCue::Of(const CueListClass& list, std::size_t mostValues) {
    if (!list.IsHalted() || (list.run.activeCues.empty() && !list.run.followTimer)) return {};
    HaltedCue halted;
    for (const Handle active : list.run.activeCues) {
        const CueClass* const cue = list.FindActiveCue(active);
        if (cue == nullptr || !cue->run.timingFade) continue;
        halted.leftMs = std::clamp(cue->run.timingFade->GetLeftMs(), halted.leftMs, longestMs);
    }
    if (list.run.followTimer) halted.followMs = std::min(list.run.followTimer->GetLeftMs(), longestMs);
    list.ForEachFade({}, [&](const FadeClass& fade) {
        if (!fade.IsComplete()) halted.values.emplace_back(fade.attribute->handle, StandingValue(fade));
    });
    if (halted.values.size() > mostValues) {  // then the light itself matters most
        std::ranges::partition(
            halted.values, [](const auto& value) { return DefinitionOf(value.first.attributeId()) == intensityId; });
        halted.values.resize(mostValues);
    }
    return halted;
}

bool HaltedCue::IsThatOf(const CueListClass& list) const {
    const std::optional<HaltedCue> present = Of(list);
    return present && present->leftMs == leftMs && present->followMs == followMs;
}

void HaltedCue::TakeUp(CueClass& cue) const {
    CueListClass& list = *cue.GetCueList();
    cue.Run(leftMs, 0);
    std::map<Handle, std::int32_t> underway(values.begin(), values.end());
    list.ForEachFade({}, [&](FadeClass& fade) {
        if (const auto value = underway.extract(fade.attribute->handle)) return LeadOnFrom(fade, value.mapped());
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
        fade.RestAt(value);
        if (fade.Release(leftMs, 0, list.handle, false)) LeadOnFrom(fade, value);
    }
    if (followMs != noFollow) list.run.followTimer.Begin(list.handle, followMs);
    list.Halt();
}
