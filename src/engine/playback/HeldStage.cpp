/*
 * Constructing a HeldStage records, for each attribute that a fade or look drives, the light it
 * has now, the value it leads to, the time left and its effect. After the edit, GiveToProgrammer
 * works all this out afresh and compares it with the record. Where the stage would look different,
 * the recorded value goes into the live buffer as a manual fade. So the object has to exist before
 * the first change, and the handover has to follow the last one.
 */
#include "playback/HeldStage.h"

#include <algorithm>
#include <set>

#include "playback/LookClass.h"
#include "playback/recording/StoredValues.h"
#include "values/CueListState.h"
#include "values/EffectRunner.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/SessionState.h"

namespace {
using ValueAtRest = AttributeClass::ValueAtRest;

bool IsDriven(const AttributeClass& attribute) {
    return attribute.fixture != nullptr && (attribute.firstFade != nullptr || attribute.looks != nullptr);
}

// Manual fades all count as the one manualSource, while a cue's fade counts as its parent, the cue
// list. Nothing at rest gives an empty handle, on which IsLost relies.
Handle SourceOf(const ValueAtRest& shown) {
    if (shown.fade == nullptr) return shown.look;
    return shown.fade->IsManual() ? manualSource : shown.fade->movement.parent;
}

/// Until the light is there, also when only its playlist's master moves it. A halted playlist stays where it is. A
/// light that is being released has no source at rest.
std::int32_t LeftMsOf(const ValueAtRest& shown, const AttributeClass& attribute) {
    const LookClass* const look = PtrMapClass::Find(lookPool, shown.look);
    // Without a fade at rest the output source still tells how long a release takes. A look that
    // is found replaces either with its own fade.
    const FadeClass* fade = shown.fade == nullptr ? attribute.outputSource : shown.fade;
    if (look != nullptr) fade = look->run.GetFade();
    if (fade == nullptr || (fade->cueList != nullptr && fade->cueList->isHalted)) return 0;
    const FadeClass* const master = attribute.IsIntensity() && fade->IsOfCue() ? fade->cueList->GetMaster() : nullptr;
    // The later of the two counts: with 2000 ms left in the cue's fade and 5000 ms in the
    // master's, the light arrives in 5000 ms.
    return std::max(fade->GetLeftMs(), master == nullptr ? 0 : master->GetLeftMs());
}

/// The value may still name an effect that has been deleted.
Handle EffectOf(const ValueAtRest& shown) {
    const Handle effect = shown.fade == nullptr ? Handle() : shown.fade->GetEffectAtRest();
    const EffectState* const running = effectRunner->Find(effect);
    return running != nullptr && running->isRunning ? effect : Handle();
}

// Goes by the value at rest, so a lamp on its way up counts as lit and one on its way out as dark.
// A fixture without an intensity is lit as well.
bool IsLit(const FixtureClass& fixture) {
    AttributeClass* const intensity = fixture.GetIntensityAttribute();
    return intensity == nullptr || intensity->GetValueAtRest({}).value != 0;
}
}  // namespace

HeldStage::Value HeldStage::FindPresent(AttributeClass& attribute) {
    const ValueAtRest shown = attribute.GetValueAtRest({});
    return {attribute.handle,           SourceOf(shown), attribute.GetPresentValue(), shown.value,
            LeftMsOf(shown, attribute), EffectOf(shown)};
}

HeldStage::HeldStage() {
    attributePool->ForEach([this](AttributeClass& attribute) {
        if (!IsDriven(attribute)) return;
        const Handle effect = values_.emplace_back(FindPresent(attribute)).effect;
        // Many attributes may share an effect, but it is remembered just once, at the first of
        // them.
        if (effect && !effects_.contains(effect)) effects_[effect] = cueEffects->Remember(effect);
    });
    // FindBefore and GiveToProgrammer search this list by halves, which fails on an unsorted one.
    std::ranges::sort(values_, {}, &Value::attribute);
}

// An attribute that nothing drove isn't in the list. It stood at its default, with no source, no
// time left and no effect.
HeldStage::Value HeldStage::FindBefore(const AttributeClass& attribute) const {
    const auto found = std::ranges::lower_bound(values_, attribute.handle, {}, &Value::attribute);
    const bool wasDriven = found != values_.end() && found->attribute == attribute.handle;
    return wasDriven ? *found : Value{attribute.handle, {}, attribute.defaultValue, attribute.defaultValue, 0, {}};
}

// Source and time left don't matter here: the same light from another list is no loss. An effect
// counts only if there was one before.
bool HeldStage::LooksLike(const Value& before, const Value& present) const {
    if (present.present != before.present || present.value != before.value) return false;
    return !before.effect || effects_.at(before.effect)->IsLike(present.effect);
}

// An attribute without a source before is lost only if it now leads away from the light that it
// had: from 0 to 30000 is a loss, from 0 to 0 is not.
bool HeldStage::IsLost(AttributeClass& attribute) const {
    const Value before = FindBefore(attribute);
    const Value present = FindPresent(attribute);
    if (LooksLike(before, present)) return false;
    // In the dark a lamp may get ready.
    if (!before.source && !attribute.IsIntensity() && !IsLit(*attribute.fixture)) return false;
    // It was to go out, but hasn't yet.
    return before.source || before.present != present.value;
}

void HeldStage::Hold(AttributeClass& attribute, const Value& before) {
    FadeClass& manual = attribute.FindOrCreateFade(liveBuffer, manualSource);
    // The fade gets just the time that was left, so a light that was under way still arrives when
    // it would have.
    manual.Start({.item = manualSource, .endValue = before.value, .fadeMs = before.leftMs});
    manual.state |= ValueFlag::Held | ValueFlag::Stored;
    if (before.effect && before.leftMs > 0) {
        // The effect goes on over the value beneath, not over the light that it makes of that.
        manual.startValue = manual.currentValue = before.present;
        manual.movement.elapsedMs = 1;
    }
}

void HeldStage::GiveToProgrammer(SessionState& session) const {
    std::vector<AttributeClass*> driven;
    attributePool->ForEach([&](AttributeClass& attribute) {
        const bool wasDriven = std::ranges::binary_search(values_, attribute.handle, {}, &Value::attribute);
        // Attributes that only the edit has begun to drive matter as much as recorded ones. Those
        // without a fixture are left out, because the code below follows that pointer.
        if (attribute.fixture != nullptr && (wasDriven || IsDriven(attribute))) driven.push_back(&attribute);
    });
    // The levels first: they tell which lamps are lit.
    std::ranges::stable_partition(driven, &AttributeClass::IsIntensity);
    std::map<Handle, std::vector<AttributeClass*>> moved;
    std::set<const AttributeClass*> held;
    const auto hold = [&](AttributeClass& attribute) {
        // An attribute may be reached through several parts of its value; a second call must not
        // start its fade again.
        if (!held.insert(&attribute).second) return;
        const Value before = FindBefore(attribute);
        Hold(attribute, before);
        session.live.isChanged = true;
        session.live.lastAttribute = attribute.handle;
        session.live.lastFamily = attribute.family;
        if (before.effect) moved[before.effect].push_back(&attribute);
    };
    // IsLost looks at the stage as it is by now, including levels held earlier in this loop. Parts
    // that form one value are held together, even if only one of them is lost, so that old and new
    // parts don't mix.
    for (AttributeClass* attribute : driven) {
        if (held.contains(attribute) || !IsLost(*attribute)) continue;
        for (AttributeClass* part : attribute->fixture->attributes) {
            if (part == attribute || AreOneValue(*part, *attribute)) hold(*part);
        }
    }
    // Runs last, so that each effect gets all of its held attributes in one call.
    for (const auto& [effect, attributes] : moved) effects_.at(effect)->GoOnInProgrammer(session, attributes);
}
