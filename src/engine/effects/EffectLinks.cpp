#include "effects/EffectLinks.h"

#include <algorithm>

#include "effects/EffectsClass.h"
#include "playback/CueListClass.h"
#include "playback/LookClass.h"

namespace {
EffectsClass* FindEffect(Handle effect) { return effectPool == nullptr ? nullptr : effectPool->FindInUse(effect); }

class RunningEffects : public EffectRunner {
  public:
    EffectState* Find(Handle effect) override { return FindEffect(effect); }

    std::optional<std::int32_t> GetParameter(Handle handle, std::uint32_t parameter) override {
        const EffectsClass* const effect = FindEffect(handle);
        return effect == nullptr ? std::nullopt : effect->GetParameterValue(static_cast<Fx::Id>(parameter));
    }

    /// Each value of a cue that brings the effect in asks for it, some of them after a delay.
    void Start(Handle handle) override {
        const EffectsClass* const effect = FindEffect(handle);
        if (effect != nullptr && !effect->isRunning) effectPool->StartRunningEffect(handle);
    }

    bool Stop(Handle handle) override {
        EffectsClass* const effect = FindEffect(handle);
        return effect != nullptr && effect->Stop();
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
    std::vector<EffectsClass*> effects;
    for (const RowTableClass::Cell cell : item.effects.cells()) {
        EffectsClass* const effect = FindEffect(Handle(cell));
        if (effect != nullptr && effect->parentItem == item.handle) effects.push_back(effect);
    }
    return effects;
}

/// The effect as it would be recorded now.
StoredEffect WithPresentValues(const EffectsClass& effect) {
    StoredEffect stored = effect;
    for (const EffectParameters::Row& row : effect.parameters.rows) {
        stored.storedValues.SetKey(row.id, {static_cast<RowTableClass::Cell>(row.present().GetEndValue())});
    }
    return stored;
}

/// The item's effect that another one would hide completely, or null. Chases reach what their items record.
EffectsClass* FindHiddenBy(const RunItemClass& item, const StoredEffect& other) {
    for (EffectsClass* const own : EffectsOf(item)) {
        const bool isAlike = own->typeId == other.typeId && own->attributeId == other.attributeId &&
                             own->fixtureText == other.fixtureText;
        if (isAlike && own->GetType() != nullptr && !own->GetType()->StepsThroughItems()) return own;
    }
    return nullptr;
}

/// As a new effect of the item, or in the place of one that it has.
void AddEffect(RunItemClass& item, const StoredEffect& stored, EffectsClass* replaced = nullptr) {
    if (replaced != nullptr) effectPool->StopRunningEffect(replaced->handle);
    EffectsClass& effect = replaced != nullptr ? *replaced : *effectPool->Allocate();
    static_cast<StoredEffect&>(effect) = stored;
    effect.parentItem = item.handle;
    item.effects.SetKey(effect.handle.value());
    const LookClass* const look = lookPool->Find(item.handle);
    if (look != nullptr && look->run.level > 0) effectPool->StartRunningEffect(effect.handle);
}

class ItemEffects : public CueEffects {
  public:
    EffectReach GetReach(Handle handle) override {
        const EffectsClass* const effect = FindEffect(handle);
        const EffectsDLLBaseClass* const type = effect == nullptr ? nullptr : effect->GetType();
        if (type == nullptr || effect->parentItem.kind() != HandleKind::Cue) return {};
        const RowTableClass::Cell duration = effect->storedValues.ValueByKey(Fx::Duration);
        EffectReach reach{.attributes = {},
                          .movesNoValues = type->typeId == EffectType::BumpChase,
                          .showsMovement = !type->drivenAttributes.empty(),
                          .tracks = duration == Fx::Continuous || duration == 0};
        if (type->typeId == EffectType::Chase) reach.attributes = effect->CollectChaseAttributes(true);
        if (type->StepsThroughItems()) return reach;
        for (const std::uint32_t number : effect->ParseFixtures()) {
            if (number == 0 || number > Handle::maxFixtureNumber) continue;
            for (const std::uint32_t id : effect->GetDrivenAttributes()) {
                reach.attributes.push_back(Handle::Attribute(id, number));
            }
        }
        std::ranges::sort(reach.attributes);
        return reach;
    }

    Handle ContinueRunning(Handle handle) override {
        EffectsClass* const effect = FindEffect(handle);
        const EffectsClass* const running = effect == nullptr ? nullptr : effect->ContinueFromRunning();
        return running == nullptr ? handle : running->handle;
    }

    bool MovesIntensity(Handle handle, std::uint32_t fixtureNumber) override {
        const EffectsClass* const effect = FindEffect(handle);
        if (effect == nullptr || !effect->isRunning) return false;
        if (static_cast<EffectType>(effect->typeId) == EffectType::BumpChase) return false;
        const auto driven = effect->GetDrivenAttributes();
        return std::ranges::find(driven, intensityId) != driven.end() &&
               std::ranges::binary_search(effect->sortedFixtures, fixtureNumber);
    }

    void StopEffectsOf(Handle item) override {
        const RunItemClass* const owner = FindRunItem(item);
        if (owner == nullptr) return;
        for (const EffectsClass* effect : EffectsOf(*owner)) effectPool->StopRunningEffect(effect->handle);
    }

    void RecordRunningEffects(RunItemClass& item, bool isMerging) override {
        if (effectPool == nullptr) return;
        if (isMerging) {
            for (EffectsClass* own : EffectsOf(item)) own->StoreValues(false);
        }
        std::vector<StoredEffect> recorded;
        for (const Handle handle : std::vector(effectPool->runningEffects)) {
            EffectsClass* const effect = FindEffect(handle);
            if (effect == nullptr || !effect->isRunning || !effect->changed) continue;
            recorded.push_back(WithPresentValues(*effect));
            effect->Stop();
        }
        if (!isMerging) SetEffects(item, {});
        for (const StoredEffect& stored : recorded) AddEffect(item, stored, FindHiddenBy(item, stored));
    }

    std::vector<StoredEffect> GetEffects(const RunItemClass& item) override {
        std::vector<StoredEffect> stored;
        for (const EffectsClass* effect : EffectsOf(item)) stored.push_back(*effect);
        return stored;
    }

    void SetEffects(RunItemClass& item, const std::vector<StoredEffect>& effects) override {
        if (effectPool == nullptr) return;
        if (!effects.empty() && std::ranges::is_permutation(GetEffects(item), effects)) return;
        for (const EffectsClass* effect : EffectsOf(item)) effectPool->Remove(effect->handle);
        item.effects.Clear();
        for (const StoredEffect& stored : effects) AddEffect(item, stored);
    }

    void LoadIntoProgrammer(Handle handle, SessionState& session) override {
        const EffectsClass* const effect = FindEffect(handle);
        if (effect == nullptr) return;
        std::vector<EffectSetting> settings;
        for (int row = 0; row < effect->storedValues.RowCount(); ++row) {
            const RowTableClass::Cell id = effect->storedValues.KeyAt(row);
            settings.push_back(
                {static_cast<Fx::Id>(id), static_cast<std::int32_t>(effect->storedValues.ValueByKey(id))});
        }
        CreateProgrammerEffect(session, {.type = static_cast<EffectType>(effect->typeId),
                                         .attributeId = effect->attributeId,
                                         .fixtureText = effect->fixtureText,
                                         .settings = settings});
    }
};
}  // namespace

EffectRunner& GetEffectRunner() {
    static RunningEffects runner;
    return runner;
}

CueEffects& GetCueEffects() {
    static ItemEffects effects;
    return effects;
}
