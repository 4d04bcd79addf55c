/*
 * Remembers what the driven attributes show at one moment, and later puts into the programmer
 * whatever has been lost since. The constructor takes the picture, with the effects in it, so it
 * has to run before the change; GiveToProgrammer runs after it and compares with the present.
 * IsLost decides, Hold starts a manual fade to the old value, and Carry then lets an effect go on
 * within that fade. The remembered values stay in ascending order of handle, which the search and
 * the comparison both need.
 */
#include "playback/undo/HeldStage.h"

#include <algorithm>
#include <functional>
#include <unordered_set>

#include "core/Level.h"
#include "core/NumberText.h"
#include "playback/looks/LookClass.h"
#include "playback/recording/StoredValues.h"
#include "values/AttributeRows.h"
#include "values/CueListState.h"
#include "values/EffectRunner.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/RecordedItems.h"
#include "values/SessionState.h"

namespace {
using ValueAtRest = AttributeClass::ValueAtRest;

bool IsDriven(const AttributeClass& attribute) {
    return attribute.fixture != nullptr && (attribute.firstFade != nullptr || attribute.looks != nullptr);
}

/// Ascending by handle.
std::vector<AttributeClass*> AllAttributes() {
    std::vector<AttributeClass*> attributes;
    attributes.reserve(static_cast<std::size_t>(attributePool->size()));
    // Nothing is sorted here: the order is that of the pool. FindBefore's binary search and the
    // single pass in GiveToProgrammer both depend on it.
    attributePool->ForEach([&](AttributeClass& attribute) { attributes.push_back(&attribute); });
    return attributes;
}

// Empty when neither a fade nor a look gives the value at rest, which IsLost reads as having no
// source.
Handle SourceOf(const ValueAtRest& shown) {
    if (shown.fade == nullptr) return shown.look;
    return shown.fade->IsManual() ? manualSource : shown.fade->movement.parent;
}

/// Until the light is there. One that is being released has no source at rest.
std::int32_t LeftMsOf(const ValueAtRest& shown, const AttributeClass& attribute) {
    const LookClass* const look = PtrMapClass::Find(lookPool, shown.look);
    // Without a fade at rest, the one that still feeds the output tells the time. A look comes
    // before either.
    const FadeClass* const fade = shown.fade == nullptr ? attribute.outputSource : shown.fade;
    const ValueTimes left = TimesLeft(look == nullptr ? fade : look->run.GetFade());
    return left.delayMs + left.fadeMs;
}

/// The value may still name an effect that has been deleted, or one of a memory that doesn't give the light.
Handle EffectAtRest(const ValueAtRest& shown, const AttributeClass& attribute) {
    const FadeClass* const carrier = shown.look ? attribute.lookEffectFade : shown.fade;
    const Handle effect = carrier == nullptr ? Handle() : carrier->GetEffectAtRest();
    if (shown.look && !recordedItems->GetEffectLevel(shown.look, effect, attribute.family)) return {};
    const EffectState* const running = effectRunner->Find(effect);
    return running != nullptr && running->isRunning ? effect : Handle();
}

// Judged by where the level will rest: a lamp fading out to 0 already counts as dark, one fading
// up as lit. A fixture without an intensity counts as lit.
bool IsLit(const FixtureClass& fixture) {
    AttributeClass* const intensity = fixture.GetIntensityAttribute();
    return intensity == nullptr || intensity->GetValueAtRest({}).value != 0;
}
}  // namespace

ValueTimes TimesLeft(const FadeClass* fade) {
    if (fade == nullptr || fade->IsHalted()) return {};
    // A cue's light also waits for the master of its cue list, but only its intensity does.
    const bool isMastered = fade->IsOfCue() && fade->attribute != nullptr && fade->attribute->IsIntensity();
    const FadeClass* const master = isMastered ? fade->cueList->GetMaster() : nullptr;
    const std::int32_t masterMs = master == nullptr ? 0 : master->GetLeftMs();
    // The value has arrived, yet the light still moves for as long as the master does.
    if (fade->IsComplete()) return {masterMs, 0};
    if (fade->hasPending) return {std::max(fade->pending.TotalMs() - fade->pending.elapsedMs, masterMs), 0};
    const std::int32_t delayMs = fade->GetRemainingDelayMs();
    // The fade comes first in the result, then the delay. With a delay of 500, a fade of 1000 and
    // 3000 left on the master, the fade becomes 2500, so that both together last the 3000.
    return {std::max(fade->GetRemainingFadeMs(), masterMs - delayMs), delayMs};
}

HeldStage::Effect HeldStage::FindEffect(const ValueAtRest& shown, const AttributeClass& attribute) {
    const Handle handle = EffectAtRest(shown, attribute);
    if (!handle) return {};
    // Under a look the effect has its full share, and the look's own value serves as both base and
    // steady part.
    if (shown.look) return {handle, fullLevel, attribute.shownValue, attribute.lookValue, attribute.lookValue};
    // Without a look the handle can only have come from shown.fade, so that isn't null here.
    const FadeClass& fade = *shown.fade;
    // Scales in the cue list's master, so that what is kept is the light and not the cue's value:
    // 80 percent under a master at half is kept as 40.
    const auto light = [&](std::int32_t value) {
        const bool isMastered = attribute.IsIntensity() && fade.IsOfCue();
        return isMastered ? ScaleByLevel(value, fade.cueList->GetMasterLevel()) : value;
    };
    const FadeClass* const effect = fade.effectIn;
    const std::int32_t present = light(fade.GetValue());
    // The effect at rest hasn't begun to come in, so it has no share yet and its parts all equal
    // the present value.
    if (effect == nullptr || effect->movement.item != handle) return {handle, 0, present, present, present};
    return {handle, fade.GetEffectShare(*effect), light(effect->GetValue()), light(fade.GetEffectBase(*effect)),
            attribute.IsIntensity() ? light(fade.startValue) : present};
}

// Keeps both where the value is and where it is going. Two seconds into an even four-second fade
// from 0 to 100 that is 50 now, 100 at rest and 2000 left.
HeldStage::Value HeldStage::FindPresent(AttributeClass& attribute) {
    const ValueAtRest shown = attribute.GetValueAtRest({});
    return {attribute.handle,
            SourceOf(shown),
            attribute.GetPresentValue(),
            shown.value,
            LeftMsOf(shown, attribute),
            FindEffect(shown, attribute)};
}

HeldStage::HeldStage() {
    const std::vector<AttributeClass*> attributes = AllAttributes();
    values_.reserve(attributes.size());
    ForEachWithAttribute(attributes, std::identity(), [this](AttributeClass* attribute) {
        if (!IsDriven(*attribute)) return;
        const Handle effect = values_.emplace_back(FindPresent(*attribute)).effect.handle;
        // Many attributes can share an effect, so it is remembered once. Each effect named in
        // values_ needs its entry, because later lookups use at(), which throws when there is
        // none.
        if (effect && !effects_.contains(effect)) effects_[effect] = cueEffects->Remember(effect);
    });
}

HeldStage::Value HeldStage::FindBefore(const AttributeClass& attribute) const {
    const auto found = std::ranges::lower_bound(values_, attribute.handle, {}, &Value::attribute);
    const bool wasDriven = found != values_.end() && found->attribute == attribute.handle;
    // What wasn't driven stood at its default, with no source, no time left and no effect.
    return wasDriven ? *found : Value{attribute.handle, {}, attribute.defaultValue, attribute.defaultValue, 0, {}};
}

bool HeldStage::LooksLike(const Value& before, const Value& present) const {
    // Both must agree: a value that shows the same now but is heading elsewhere counts as changed.
    if (present.present != before.present || present.value != before.value) return false;
    if (before.leftMs == 0 && present.leftMs > 0) return false;  // another source is still on its way there
    if (!before.effect.handle) return !present.effect.handle;
    return effects_.at(before.effect.handle)->IsLike(present.effect.handle);
}

// The attribute must have a fixture. With a source before, a difference is enough, save what
// LooksLike lets pass. Without one, a value that still showed 30 on its way out and now rests at 0
// is lost, whereas one that already showed 0 is not.
bool HeldStage::IsLost(AttributeClass& attribute, const Value& before) const {
    const Value present = FindPresent(attribute);
    if (LooksLike(before, present)) return false;
    // In the dark a lamp may get ready.
    if (!before.source && !attribute.IsIntensity() && !IsLit(*attribute.fixture)) return false;
    // It was to go out, but hasn't yet.
    return before.source || before.present != present.value;
}

void HeldStage::Hold(AttributeClass& attribute, const Value& before) {
    FadeClass& manual = attribute.FindOrCreateFade(liveBuffer, manualSource);
    // What the operator has set, and no cue has taken since, is still to be recorded.
    const bool isChange =
        before.source == manualSource && (manual.state & (ValueFlag::Held | ValueFlag::Stored)) == ValueFlag::Held;
    // A value that was still moving gets the time it had left, and one at rest arrives at once.
    // isChange is worked out above, from the state the fade had before this start.
    manual.Start({.item = manualSource, .endValue = before.value, .fadeMs = before.leftMs});
    // Stored beside Held marks a value that only keeps the light, so that it doesn't pass for a
    // change of the operator's.
    manual.state |= isChange ? ValueFlag::Held : ValueFlag::Held | ValueFlag::Stored;
}

/// Lets an effect of the programmer go on with a value that it holds now.
void HeldStage::Carry(const Value& before, Handle effect) {
    // Hold must have run for this attribute, since the manual fade is used without a check.
    FadeClass& manual = *attributePool->Find(before.attribute)->FindFade(liveBuffer, manualSource);
    const auto& [remembered, share, value, base, steady] = before.effect;
    FadeClass& carried = manual.BringIn(effect, value);
    if (before.leftMs == 0) return;
    // It is still on its way. The value leads on from its own part of the light, not from what the lamp shows.
    manual.startValue = manual.currentValue = steady;
    // Puts the movement just past its beginning, with the rest of the time still to run.
    manual.movement.elapsedMs = 1;
    // Share and base are those FindEffect read when the picture was taken, so an effect that was
    // half in goes on from half.
    carried.effectShare = share;
    carried.effectBase = base;
}

void HeldStage::GiveToProgrammer(SessionState& session) const {
    using Driven = std::pair<AttributeClass*, const Value*>;
    // The levels first: they tell which lamps are lit.
    std::vector<Driven> levels;
    std::vector<Driven> others;
    // Moves only forward, so one pass pairs the attributes with their remembered values.
    auto next = values_.begin();  // both ascend
    ForEachWithAttribute(AllAttributes(), std::identity(), [&](AttributeClass* attribute) {
        while (next != values_.end() && next->attribute < attribute->handle) ++next;
        const bool wasDriven = next != values_.end() && next->attribute == attribute->handle;
        // What was driven neither then nor now is left out. What is driven only now gets a null
        // value and is later compared with its default.
        if (attribute->fixture == nullptr || !(wasDriven || IsDriven(*attribute))) return;
        (attribute->IsIntensity() ? levels : others).emplace_back(attribute, wasDriven ? &*next : nullptr);
    });
    std::map<Handle, std::vector<AttributeClass*>> moved;
    std::unordered_set<const AttributeClass*> held;
    const auto hold = [&](AttributeClass& attribute) {
        // An attribute can be reached through several partners; the set keeps it from being
        // started twice or listed twice under its effect.
        if (!held.insert(&attribute).second) return;
        // Looked up afresh, because a partner has its own earlier value, which may be just its
        // default.
        const Value before = FindBefore(attribute);
        Hold(attribute, before);
        session.live.isChanged = true;
        session.live.lastAttribute = attribute.handle;
        session.live.lastFamily = attribute.family;
        if (before.effect.handle) moved[before.effect.handle].push_back(&attribute);
    };
    // The levels are held before the others are tested, so IsLit already sees a lamp whose level
    // was just rescued. The references spare copies of both lists.
    for (const std::vector<Driven>& driven : {std::cref(levels), std::cref(others)}) {
        ForEachWithAttribute(driven, std::mem_fn(&Driven::first), [&](const Driven& value) {
            const auto& [attribute, before] = value;
            if (held.contains(attribute)) return;
            if (!IsLost(*attribute, before == nullptr ? FindBefore(*attribute) : *before)) return;
            // Attributes that form one value are held together, so that it isn't split between the
            // programmer and another source.
            for (AttributeClass* part : attribute->fixture->attributes) {
                if (part == attribute || AreOneValue(*part, *attribute)) hold(*part);
            }
        });
    }
    // Runs after all holding is done: the effect is handed its whole set of attributes at once,
    // and Carry finds their manual fades.
    for (const auto& [remembered, attributes] : moved) {
        const Handle effect = effects_.at(remembered)->GoOnInProgrammer(session, attributes);
        for (const AttributeClass* attribute : attributes) {
            // Without an effect to go on with, the attributes simply keep the values that Hold
            // gave them.
            if (effect) Carry(FindBefore(*attribute), effect);
        }
    }
}
