#include "playback/HeldStage.h"

#include <algorithm>

#include "playback/LookClass.h"
#include "values/EffectRunner.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/SessionState.h"

namespace {
using ValueAtRest = AttributeClass::ValueAtRest;

bool IsDriven(const AttributeClass& attribute) {
    return attribute.fixture != nullptr && (attribute.firstFade != nullptr || attribute.looks != nullptr);
}

Handle SourceOf(const ValueAtRest& shown) {
    if (shown.fade == nullptr) return shown.look;
    return shown.fade->IsManual() ? manualSource : shown.fade->movement.parent;
}

/// Until the light is there. One that is being released has no source at rest.
std::int32_t LeftMsOf(const ValueAtRest& shown, const AttributeClass& attribute) {
    const LookClass* const look = PtrMapClass::Find(lookPool, shown.look);
    const FadeClass* fade = shown.fade == nullptr ? attribute.outputSource : shown.fade;
    if (look != nullptr) fade = look->run.GetFade();
    return fade == nullptr ? 0 : fade->GetLeftMs();
}

/// An undo may have deleted the effect that the value still names.
bool HasEffect(const ValueAtRest& shown) {
    return shown.fade != nullptr && effectRunner->Find(shown.fade->GetEffectAtRest()) != nullptr;
}

bool IsLit(const FixtureClass& fixture) {
    AttributeClass* const intensity = fixture.GetIntensityAttribute();
    return intensity == nullptr || intensity->GetValueAtRest({}).value != 0;
}
}  // namespace

HeldStage::HeldStage() {
    attributePool->ForEach([this](AttributeClass& attribute) {
        if (!IsDriven(attribute)) return;
        const ValueAtRest shown = attribute.GetValueAtRest({});
        values_.push_back(
            {attribute.handle, SourceOf(shown), shown.value, LeftMsOf(shown, attribute), HasEffect(shown)});
    });
    std::ranges::sort(values_, {}, &Value::attribute);
}

HeldStage::Value HeldStage::Find(const AttributeClass& attribute) const {
    const auto found = std::ranges::lower_bound(values_, attribute.handle, {}, &Value::attribute);
    const bool wasDriven = found != values_.end() && found->attribute == attribute.handle;
    return wasDriven ? *found : Value{attribute.handle, {}, attribute.defaultValue, 0, false};
}

void HeldStage::GiveToProgrammer(SessionState& session) const {
    const auto hold = [&](AttributeClass& attribute) {
        const auto [handle, source, value, leftMs, hasEffect] = Find(attribute);
        const ValueAtRest shown = attribute.GetValueAtRest({});
        // A fixture that is dark anyway must not count as changed, or the next update would record it.
        const bool isAtRest = value == attribute.defaultValue && leftMs == 0;
        const bool mayGoOn = isAtRest || source.kind() == HandleKind::Look || SourceOf(shown) == source;
        const bool losesEffect = hasEffect && !HasEffect(shown);
        if (mayGoOn && shown.value == value && !losesEffect) return;
        // In the dark a lamp may get ready.
        if (!source && !attribute.IsIntensity() && !IsLit(*attribute.fixture)) return;
        // It was to go out, but hasn't yet.
        if (!source && attribute.liveValue == shown.value) return;
        FadeClass& manual = attribute.FindOrCreateFade(liveBuffer, manualSource);
        manual.Start({.item = manualSource, .endValue = value, .fadeMs = leftMs});
        // Nobody has set a lamp that went out with the recording, so no update may take it.
        manual.state |= ValueFlag::Held | (source ? ValueFlag::Changed : ValueFlag::Stored);
        session.live.isChanged = true;
        session.live.lastAttribute = handle;
        session.live.lastFamily = attribute.family;
    };
    std::vector<AttributeClass*> driven;
    attributePool->ForEach([&](AttributeClass& attribute) {
        const bool wasDriven = std::ranges::binary_search(values_, attribute.handle, {}, &Value::attribute);
        if (attribute.fixture != nullptr && (wasDriven || IsDriven(attribute))) driven.push_back(&attribute);
    });
    // The levels first: they tell which lamps are lit.
    std::ranges::stable_partition(driven, &AttributeClass::IsIntensity);
    for (AttributeClass* attribute : driven) hold(*attribute);
}
