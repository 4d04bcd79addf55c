/*
 * Gives values and playback their access to the effects of the open show, through two stateless
 * objects that take handles and look them up in effectPool. One starts, stops and steps effects;
 * the other answers questions about them and records them into cues and looks. Recording ends in
 * SetEffects, which matches the wanted effects against those the item has, so that a running one
 * can go on under its handle, then drops the surplus and adds what is missing. An effect belongs
 * to an item only when the item lists its handle and its parentItem names the item, so both links
 * must change together.
 */
#include "effects/EffectLinks.h"

#include <algorithm>
#include <unordered_set>

#include "effects/EffectOperations.h"
#include "effects/EffectsClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookClass.h"
#include "values/FixtureClass.h"

namespace {
// With no pool the answer is null, so a caller that has got an effect may use effectPool without
// testing it.
EffectsClass* FindEffect(Handle effect) { return effectPool == nullptr ? nullptr : effectPool->FindInUse(effect); }

class RunningEffects : public EffectRunner {
  public:
    EffectState* Find(Handle effect) override { return FindEffect(effect); }

    std::optional<std::int32_t> GetParameter(Handle handle, std::uint32_t parameter) override {
        const EffectsClass* const effect = FindEffect(handle);
        return effect == nullptr ? std::nullopt : effect->GetParameterValue(static_cast<Fx::Id>(parameter));
    }

    /// Called for each value of a cue that brings the effect in, for some after a delay.
    void Start(Handle handle) override {
        const EffectsClass* const effect = FindEffect(handle);
        // A call for an effect that runs already does nothing; otherwise the second value of a cue
        // would start it over.
        if (effect != nullptr && !effect->isRunning) effectPool->StartRunningEffect(handle);
    }

    bool Stop(Handle handle) override {
        EffectsClass* const effect = FindEffect(handle);
        // False means that nothing was stopped: the handle finds no effect, the effect is held
        // back, or its own Stop reports false.
        return effect != nullptr && !effect->isHeldBack && effect->Stop();
    }

    void StopAll() override {
        if (effectPool != nullptr) effectPool->StopAllEffects();
    }

    void StepAll() override {
        if (effectPool != nullptr) effectPool->StepRunningEffects();
    }
};

/// The effects that an item lists and owns; a damaged show may list others.
std::vector<EffectsClass*> EffectsOf(const RunItemClass& item) {
    // The pointers are gathered in a list of their own, so a caller may clear or refill
    // item.effects while it works through them.
    std::vector<EffectsClass*> effects;
    for (const RowTableClass::Cell cell : item.effects.cells()) {
        EffectsClass* const effect = FindEffect(Handle(cell));
        if (effect != nullptr && effect->parentItem == item.handle) effects.push_back(effect);
    }
    return effects;
}

/// Those that run for the item on stage though it has others since.
std::vector<EffectsClass*> LeftEffectsOf(const RunItemClass& item) {
    // The item's table no longer leads to these effects, so they are searched among the running
    // ones by parentItem.
    std::vector<EffectsClass*> effects;
    for (const Handle handle : effectPool->runningEffects) {
        EffectsClass* const effect = FindEffect(handle);
        const bool isLeft = effect != nullptr && effect->parentItem == item.handle && !effect->IsListed();
        if (isLeft) effects.push_back(effect);
    }
    return effects;
}

/// The item's effect that another one would hide completely, or null. Chases reach what their items record.
EffectsClass* FindHiddenBy(const RunItemClass& item, const StoredEffect& other) {
    for (EffectsClass* const own : EffectsOf(item)) {
        if (AreAlike(*own, other) && own->GetType() != nullptr && !own->GetType()->StepsThroughItems()) return own;
    }
    return nullptr;
}

/// An item lists its effects by their handles, and on an attribute the last one wins. Empty: any handle will do.
Handle FindHandleAfterEffectsOf(const RunItemClass& item) {
    // Starts at the last listed handle and counts up past those taken. If that handle is h, and h
    // + 1 is in use as well, the result is h + 2, so the new effect comes after the others.
    Handle handle(item.effects.IsEmpty() ? 0 : item.effects.cells().back());
    while (effectPool->Find(handle) != nullptr) handle = Handle(handle.value() + 1);
    // Counting can leave the range of effect handles. The kind then differs, and an empty handle
    // is returned.
    return handle.kind() == effectPool->kind() ? handle : Handle();
}

void AddEffect(RunItemClass& item, const StoredEffect& stored, bool isOnStage) {
    EffectsClass& effect = *effectPool->Allocate(FindHandleAfterEffectsOf(item));
    // The cast limits the assignment to the StoredEffect part; what EffectsClass adds stays as
    // Allocate left it.
    static_cast<StoredEffect&>(effect) = stored;
    effect.parentItem = item.handle;
    item.effects.SetKey(effect.handle.value());
    const LookClass* const look = lookPool->Find(item.handle);
    // Only a look that is up gets its new effect started here. At level 0, or for an item that
    // lookPool does not find, the effect is just recorded.
    if (isOnStage && look != nullptr && look->run.level > 0) effectPool->StartRunningEffect(effect.handle);
}

/// Takes the effect from an item. If a later cue has taken it over and still runs it, it becomes that cue's, or it
/// would stop on stage.
void DropEffect(EffectsClass& effect) {
    // An effect that does not run has no heir and is removed. The same goes when the cue that
    // plays it is its own parent, or has no effect like it.
    CueClass* const heir = effect.isRunning ? PtrMapClass::Find(cuePool, effect.playedBy) : nullptr;
    const EffectsClass* const twin =
        heir == nullptr || heir->handle == effect.parentItem ? nullptr : FindHiddenBy(*heir, effect);
    if (twin == nullptr) return effectPool->Remove(effect.handle);
    // The running object stays and the heir's own recorded one goes, so the handle known on stage
    // remains valid. It takes over the twin's storedValues, as these are what the heir has
    // recorded. The twin is read up to the last line and must be removed last.
    effect.parentItem = heir->handle;
    effect.storedValues = twin->storedValues;
    heir->effects.SetKey(effect.handle.value());
    heir->effects.DeleteKey(twin->handle.value());
    effectPool->Remove(twin->handle);
}

// Remembers an effect by value, with its present values and its course, so it outlasts the one in
// the pool. Later it can be compared with a running effect or go on as a copy in the programmer.
class EffectThatRan : public RememberedEffect {
  public:
    explicit EffectThatRan(const EffectsClass& effect) {
        static_cast<StoredEffect&>(effect_) = effect.WithPresentValues();
        // The assignment through StoredEffect leaves these out, so source and course are taken
        // over separately.
        effect_.source = effect.source;
        effect_.TakeCourseOf(effect);
    }

    bool IsLike(Handle handle) const override {
        // Alike means the same type, attribute, start time, fixtures in the same order and present
        // values. One whose start is still pending never matches, as its startTime does not count
        // yet.
        const EffectsClass* const other = FindRunningEffect(handle);
        return other != nullptr && other->typeId == effect_.typeId && other->attributeId == effect_.attributeId &&
               other->startTime == effect_.startTime && !other->startPending &&
               std::ranges::equal(other->elements, effect_.elements, {}, &EffectElement::fixture,
                                  &EffectElement::fixture) &&
               other->WithPresentValues().storedValues == effect_.storedValues;
    }

    Handle GoOnInProgrammer(SessionState& session, const std::vector<AttributeClass*>& held) const override {
        std::unordered_set<std::uint32_t> numbers;
        for (const AttributeClass* value : held) numbers.insert(value->fixture->number());
        StoredEffect stored = effect_;
        // Narrows the copy to the fixtures with held values; effect_ itself keeps all of its
        // fixtures.
        stored.fixtureText = effect_.FormatFixturesWhere(
            [&](const FixtureClass& fixture) { return numbers.contains(fixture.number()); });
        EffectsClass* const copy = CopyIntoProgrammer(session, stored);
        // The empty handle tells the caller that no values go on with an effect: either there is
        // no copy, or it steps through items and is left to run its own course.
        if (copy == nullptr || copy->GetType()->StepsThroughItems()) return {};
        // Takes over the remembered course, or the copy would begin anew and jump against what was
        // seen before.
        copy->RunInStepWith(effect_);
        return copy->handle;
    }

  private:
    EffectsClass effect_;  ///< in no pool
};

class ItemEffects : public CueEffects {
  public:
    EffectReach GetReach(Handle handle) override {
        const EffectsClass* const effect = FindEffect(handle);
        const EffectsDLLBaseClass* const type = effect == nullptr ? nullptr : effect->GetType();
        // An effect that is unknown, has no type or belongs to something other than a cue has an
        // empty reach.
        if (type == nullptr || effect->parentItem.kind() != HandleKind::Cue) return {};
        // This is the recorded duration, not the one in the live parameters. Continuous or 0 means
        // no end of its own, so the effect tracks; with 2000 it would not.
        const RowTableClass::Cell duration = effect->storedValues.ValueByKey(Fx::Duration);
        return {.attributes = effect->CollectMovedAttributes(),
                .movesNoValues = type->typeId == EffectType::BumpChase,
                .showsMovement = !type->drivenAttributes.empty(),
                .tracks = duration == Fx::Continuous || duration == 0};
    }

    Handle ContinueRunning(Handle handle, int fadeMs) override {
        EffectsClass* const effect = FindEffect(handle);
        const EffectsClass* const running = effect == nullptr ? nullptr : effect->ContinueFromRunning(fadeMs);
        // The handle returned may be that of another effect which goes on in place of this one, so
        // the caller has to use it from here on.
        return running == nullptr ? handle : running->handle;
    }

    bool MovesIntensity(Handle handle, std::uint32_t fixtureNumber) override {
        const EffectsClass* const effect = FindEffect(handle);
        if (effect == nullptr || !effect->isRunning) return false;
        if (static_cast<EffectType>(effect->typeId) == EffectType::BumpChase) return false;
        const auto driven = effect->GetDrivenAttributes();
        // The binary search relies on sortedFixtures being in ascending order.
        return std::ranges::find(driven, intensityId) != driven.end() &&
               std::ranges::binary_search(effect->sortedFixtures, fixtureNumber);
    }

    bool IsLike(Handle handle, Handle other) override {
        const EffectsClass* const effect = FindEffect(handle);
        const EffectsClass* const second = FindEffect(other);
        // Two handles that both find nothing count as alike, since null equals null.
        return effect == second || (effect != nullptr && second != nullptr && effect->RunsOnLightsOf(*second));
    }

    bool HasEnded(Handle handle) override {
        const EffectsClass* const effect = FindEffect(handle);
        // An effect with an empty playedBy is merely not running and does not count as ended.
        return effect != nullptr && !effect->isRunning && effect->playedBy;
    }

    void StopEffectsOf(Handle item, bool onlyEnded) override {
        const RunItemClass* const owner = FindRunItem(item);
        if (owner == nullptr) return;
        // With onlyEnded, just the listed effects marked as finished are stopped. Otherwise all
        // listed ones go, then those left running. Each list is gathered before the first stop, so
        // changes to the pool's own list do not disturb the loop.
        for (const EffectsClass* effect : EffectsOf(*owner)) {
            if (effect->finished || !onlyEnded) effectPool->StopRunningEffect(effect->handle);
        }
        if (onlyEnded) return;
        for (const EffectsClass* effect : LeftEffectsOf(*owner)) effectPool->StopRunningEffect(effect->handle);
    }

    std::vector<StoredEffect> CollectShownEffects(const RunItemClass* mergedInto,
                                                  const AttributeClass::RestView& view) override {
        // The leading colons pick the free function; without them this method would call itself.
        return ::CollectShownEffects(mergedInto, view);
    }
    std::optional<std::vector<StoredEffect>> CollectChangedEffects(const RunItemClass* item, Handle list,
                                                                   ChangedEffects which) override {
        return ::CollectChangedEffects(item, list, which);
    }
    void KeepChangedEffects(const RunItemClass& item, ChangedEffects which) override {
        for (EffectsClass* effect : FindChangedEffects(&item, item.parentHandle, which)) effect->KeepChanges();
    }
    std::vector<Handle> FindItemsWithChangedEffects() override {
        std::vector<Handle> items;
        for (const Handle handle : effectPool == nullptr ? std::vector<Handle>() : effectPool->runningEffects) {
            const EffectsClass* const effect = FindRunningEffect(handle);
            const bool isShaped = effect != nullptr && effect->changed && !effect->isHeldBack && effect->playedBy;
            // An item appears once for each changed effect it plays, so the list can hold
            // duplicates.
            if (isShaped) items.push_back(effect->playedBy);
        }
        return items;
    }
    void RecordHeldBackEffects(RunItemClass& item, HeldBackEffects which) override {
        ::RecordHeldBackEffects(item, which);
    }
    void KeepHeldBackEffects() override { ::KeepHeldBackEffects(); }
    void CountAsChanged(Handle handle) override {
        if (EffectsClass* const effect = FindRunningEffect(handle)) effect->changed = true;
    }

    std::vector<StoredEffect> GetEffects(const RunItemClass& item) override {
        std::vector<StoredEffect> stored;
        for (const EffectsClass* effect : EffectsOf(item)) stored.push_back(*effect);
        return stored;
    }

    // Makes the item's effects match the given list while disturbing as few running ones as
    // possible. If it has A and B and is given a changed A and a new C, A follows the new values,
    // B is dropped and C is added.
    void SetEffects(RunItemClass& item, const std::vector<StoredEffect>& effects, bool isOnStage) override {
        if (effectPool == nullptr) return;
        std::vector<EffectsClass*> surplus = EffectsOf(item);
        // On stage, effects left over from earlier recordings may be taken up again, or are
        // dropped with the rest of the surplus.
        if (isOnStage) std::ranges::copy(LeftEffectsOf(item), std::back_inserter(surplus));
        std::vector<const StoredEffect*> missing;
        // Away from the stage, a look's running effect has to stay as it is.
        const bool mayChange = item.handle.kind() == HandleKind::Cue || isOnStage;
        item.effects.Clear();
        for (const StoredEffect& stored : effects) {
            auto kept = std::ranges::find_if(
                surplus, [&](const StoredEffect* own) { return mayChange ? AreAlike(*own, stored) : *own == stored; });
            if (kept == surplus.end() && mayChange) {
                // When it loses some lights, or gets them back, the others go on in step.
                kept = std::ranges::find_if(surplus, [&](const EffectsClass* own) {
                    const auto isOwn = [own](const StoredEffect& other) { return AreAlike(*own, other); };
                    // An effect that matches another wanted entry more closely is not taken here,
                    // or that entry would lose its partner.
                    return own->RunsOnLightsOf(stored) && std::ranges::none_of(effects, isOwn);
                });
            }
            if (kept == surplus.end()) {
                missing.push_back(&stored);
                continue;
            }
            (*kept)->Follow(stored);
            item.effects.SetKey((*kept)->handle.value());
            // Each effect can serve one entry only, so two equal entries do not end up on the same
            // handle.
            surplus.erase(kept);
        }
        for (EffectsClass* effect : surplus) {
            // Away from the stage a surplus effect that runs is spared. It is no longer listed and
            // so becomes one of the left effects gathered below.
            if (isOnStage || !effect->isRunning) DropEffect(*effect);
        }
        // Added last, so the search for a free handle begins behind the effects that were kept.
        for (const StoredEffect* stored : missing) AddEffect(item, *stored, isOnStage);
        if (LookClass* const look = lookPool->Find(item.handle)) {
            look->run.leftEffects.clear();
            for (const EffectsClass* left : LeftEffectsOf(item)) look->run.leftEffects.push_back(left->handle);
        }
    }

    void RecordEffects(RunItemClass& item, const std::vector<StoredEffect>& recorded, bool isOnStage) override {
        std::vector<StoredEffect> effects;
        // SetEffects replaces the whole list, so own effects whose lights are not in the show are
        // carried over here; they could not have been seen and recorded. They come first, and one
        // that the recording contains as well is left out.
        for (const EffectsClass* own : EffectsOf(item)) {
            const auto isOwn = [own](const StoredEffect& other) { return AreAlike(*own, other); };
            if (IsAtRest(*own) && std::ranges::none_of(recorded, isOwn)) effects.push_back(*own);
        }
        std::ranges::copy(recorded, std::back_inserter(effects));
        SetEffects(item, effects, isOnStage);
    }

    std::unique_ptr<RememberedEffect> Remember(Handle handle) override {
        // The handle must be that of a running effect, as the result is used without a test.
        return std::make_unique<EffectThatRan>(*FindRunningEffect(handle));
    }

    void LoadIntoProgrammer(Handle handle, SessionState& session) override {
        const EffectsClass* const effect = FindEffect(handle);
        if (effect == nullptr) return;
        const auto isShown = [&](Handle running) {
            const EffectsClass& other = *effectPool->Find(running);
            return other.RunsOnLightsOf(*effect) && other.IsSeenOn(other.sortedFixtures) &&
                   !other.GetType()->StepsThroughItems();
        };
        // The leader is sought before the copy exists, or the copy itself could be found. It is
        // kept as a handle and looked up again after the copying. With no leader, the copy runs a
        // course of its own.
        const auto shown = std::ranges::find_if(effectPool->runningEffects, isShown);
        const Handle leader = shown == effectPool->runningEffects.end() ? Handle() : *shown;
        EffectsClass* const copy = CopyIntoProgrammer(session, *effect);
        if (copy != nullptr && leader) copy->RunInStepWith(*effectPool->Find(leader));
    }
};
}  // namespace

EffectRunner& GetEffectRunner() {
    // Created at the first call and kept until the program ends, so callers may hold on to the
    // reference.
    static RunningEffects runner;
    return runner;
}

CueEffects& GetCueEffects() {
    static ItemEffects effects;
    return effects;
}
