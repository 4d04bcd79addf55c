/*
 * Controls which effects of earlier cues go on into a later one. FindReached finds the tracked
 * values that such effects still move, and EndEarlierEffects records them in the cue itself, which
 * makes the cue their source and ends the effect there. An EffectBarrier notes what is reached
 * when it is built and on destruction ends only what has been added, so the edit must happen
 * within its lifetime. KeepEffectsOf works the other way and copies the effects of one cue into
 * another.
 */
#include "playback/cues/EffectBarrier.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "core/NumberText.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/undo/Undo.h"
#include "values/AttributeClass.h"
#include "values/FadeClass.h"

namespace {
/// The values of a cue that the effects of earlier ones still move.
CueState FindReached(const CueClass& cue) {
    CueState reached;
    CueListClass* const list = cue.GetCueList();
    const auto hasEffects = [list](int position) { return !list->GetItem(position)->effects.IsEmpty(); };
    // Without an effect in an earlier cue the state need not be worked out at all.
    if (list != nullptr && std::ranges::none_of(std::views::iota(0, cue.position), hasEffects)) return reached;
    const std::optional<CueState> state = list == nullptr ? std::nullopt : list->GetCueState(cue.position);
    if (!state) return reached;
    // An effect counts as a change by its cue. So only cues from which values track can have one that reaches this cue.
    std::set<int> sources;
    for (const TrackedValue& tracked : *state) {
        // A source of -1 is a block, and the cue's own position means that it records the value
        // itself; neither can come from an earlier effect.
        if (tracked.source >= 0 && tracked.source < cue.position) sources.insert(tracked.source);
    }
    for (const int earlier : sources) {
        for (const RowTableClass::Cell effect : list->GetItem(earlier)->effects.cells()) {
            for (const Handle attribute : cueEffects->GetReach(Handle(effect)).attributes) {
                const TrackedValue* const tracked = FindTracked(*state, attribute);
                // The effect must belong to the cue that set the attribute last. If the cue at
                // position 0 moves it and the one at 1 sets it, the source at 2 is 1, and the
                // effect from 0 no longer reaches it.
                if (tracked != nullptr && tracked->source == earlier) reached.push_back(*tracked);
            }
        }
    }
    return reached;
}

bool PlaysEffect(const CueListClass& list, Handle handle) {
    const AttributeClass* const attribute = attributePool->Find(handle);
    const FadeClass* const fade = attribute == nullptr ? nullptr : attribute->FindFade(liveBuffer, list.handle);
    return fade != nullptr && fade->movement.effect;
}

template <class IsSpared>
void EndEarlierEffects(CueClass& cue, const IsSpared& isSpared) {
    CueState ended = FindReached(cue);
    std::erase_if(ended, [&](const TrackedValue& each) { return isSpared(each.attribute); });
    // Leaving before SaveForUndo keeps a call that changes nothing from adding an undo step.
    if (ended.empty()) return;
    SaveForUndo(cue);
    for (const TrackedValue& each : ended) {
        // The light's value stays the same, only its source changes: a 40 tracked from position 0
        // becomes a 40 recorded by this cue.
        cue.values.AddToRanges(each.attribute.value(), static_cast<RowTableClass::Cell>(each.value));
    }
    cue.SetChangedFlags();
    CueListClass& list = *cue.GetCueList();
    // Playing the cue again would also cut its fade short, which an edit away from the stage must not.
    const auto isMoved = [&](const TrackedValue& each) { return PlaysEffect(list, each.attribute); };
    if (&cue == list.GetCurrentItem() && std::ranges::any_of(ended, isMoved)) list.ShowEdit(0, CueTime::Own);
}
}  // namespace

std::vector<Handle> FindReachedByEffects(const CueClass& cue) {
    std::vector<Handle> reached;
    std::ranges::transform(FindReached(cue), std::back_inserter(reached), &TrackedValue::attribute);
    // The destructor of EffectBarrier searches this list by halves, so it must be ascending.
    std::ranges::sort(reached);
    return reached;
}

void EndEarlierEffects(CueClass& cue) {
    // What the lights can't do today goes on in the cue when they can again.
    EndEarlierEffects(cue, [](Handle attribute) { return attributePool->Find(attribute) == nullptr; });
}

void KeepEffectsOf(const CueClass& going, CueClass& cue) {
    const std::vector<StoredEffect> effects = cueEffects->GetEffects(going);
    // Effects and table rows are paired by index below, so their counts must agree.
    if (effects.empty() || std::ssize(effects) != going.effects.RowCount()) return;
    const CueState state = *cue.GetCueList()->GetCueState(cue.position);
    const auto reachesCue = [&](Handle attribute) {
        const TrackedValue* const tracked = FindTracked(state, attribute);
        // Sources are positions, so the going cue must still have its place in the list when this
        // is called.
        return tracked != nullptr && tracked->source == going.position;
    };
    std::vector<StoredEffect> kept;
    for (std::size_t i = 0; i < effects.size(); ++i) {
        const EffectReach reach = cueEffects->GetReach(Handle(going.effects.KeyAt(static_cast<int>(i))));
        if (!reach.tracks || std::ranges::none_of(reach.attributes, reachesCue)) continue;
        std::set<std::uint32_t> ended;  // an effect moves a fixture as a whole
        for (const Handle attribute : reach.attributes) {
            // One attribute that another cue has set since is enough to end the effect for its
            // whole fixture.
            if (!reachesCue(attribute)) ended.insert(attribute.fixtureNumber());
        }
        StoredEffect& effect = kept.emplace_back(effects[i]);
        if (ended.empty()) continue;
        // Places that were empty before must not count as fixtures that go on.
        ended.insert(emptyPlace);
        QStringList places;
        bool isAnyLeft = false;
        ForEachNumberInList(effect.fixtureText, [&](int number) {
            const auto fixture = static_cast<std::uint32_t>(number);
            const bool goesOn = !ended.contains(fixture);
            // An ended fixture leaves an empty place instead of closing the gap: of 3, 5 and 7
            // without 5, three places remain and 7 is still the third.
            places += QString::number(goesOn ? fixture : emptyPlace);
            isAnyLeft |= goesOn;
            return true;
        });
        effect.fixtureText = places.join('+');
        if (!isAnyLeft) kept.pop_back();
    }
    if (kept.empty()) return;
    SaveForUndo(cue);
    // The cue's own effects are added behind the kept ones, since SetEffects is given the whole
    // list.
    std::ranges::copy(cueEffects->GetEffects(cue), std::back_inserter(kept));
    cueEffects->SetEffects(cue, kept);
    cue.SetChangedFlags();
}

EffectBarrier::EffectBarrier(std::initializer_list<CueClass*> cues) {
    for (const CueClass* cue : cues) {
        // Keeps the handle, not the pointer, because the cue may be gone by the time the barrier
        // ends.
        if (cue != nullptr) guarded_.push_back({cue->handle, FindReachedByEffects(*cue)});
    }
}

EffectBarrier::~EffectBarrier() {
    for (const auto& [handle, reached] : guarded_) {
        CueClass* const cue = cuePool->Find(handle);
        const auto isReached = [&](Handle attribute) { return std::ranges::binary_search(reached, attribute); };
        // What was reached before is spared. If A was reached at first and now A and B are, only B
        // is recorded in the cue.
        if (cue != nullptr) EndEarlierEffects(*cue, isReached);
    }
}
