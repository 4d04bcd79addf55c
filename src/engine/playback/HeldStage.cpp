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

bool HeldStage::Value::GoesOnAs(const Value& other) const {
    return other.present == present && other.value == value && (other.hasEffect || !hasEffect);
}

HeldStage::Value HeldStage::FindPresent(AttributeClass& attribute) {
    const ValueAtRest shown = attribute.GetValueAtRest({});
    return {attribute.handle,           SourceOf(shown), attribute.GetPresentValue(), shown.value,
            LeftMsOf(shown, attribute), HasEffect(shown)};
}

HeldStage::HeldStage() {
    attributePool->ForEach([this](AttributeClass& attribute) {
        if (IsDriven(attribute)) values_.push_back(FindPresent(attribute));
    });
    std::ranges::sort(values_, {}, &Value::attribute);
}

HeldStage::Value HeldStage::FindBefore(const AttributeClass& attribute) const {
    const auto found = std::ranges::lower_bound(values_, attribute.handle, {}, &Value::attribute);
    const bool wasDriven = found != values_.end() && found->attribute == attribute.handle;
    return wasDriven ? *found : Value{attribute.handle, {}, attribute.defaultValue, attribute.defaultValue, 0, false};
}

void HeldStage::Hold(AttributeClass& attribute, SessionState& session) const {
    const Value before = FindBefore(attribute);
    const Value present = FindPresent(attribute);
    if (before.GoesOnAs(present)) return;
    // In the dark a lamp may get ready.
    if (!before.source && !attribute.IsIntensity() && !IsLit(*attribute.fixture)) return;
    // It was to go out, but hasn't yet.
    if (!before.source && before.present == present.value) return;
    FadeClass& manual = attribute.FindOrCreateFade(liveBuffer, manualSource);
    manual.Start({.item = manualSource, .endValue = before.value, .fadeMs = before.leftMs});
    manual.state |= ValueFlag::Held | ValueFlag::Stored;
    session.live.isChanged = true;
    session.live.lastAttribute = attribute.handle;
    session.live.lastFamily = attribute.family;
}

void HeldStage::GiveToProgrammer(SessionState& session) const {
    std::vector<AttributeClass*> driven;
    attributePool->ForEach([&](AttributeClass& attribute) {
        const bool wasDriven = std::ranges::binary_search(values_, attribute.handle, {}, &Value::attribute);
        if (attribute.fixture != nullptr && (wasDriven || IsDriven(attribute))) driven.push_back(&attribute);
    });
    // The levels first: they tell which lamps are lit.
    std::ranges::stable_partition(driven, &AttributeClass::IsIntensity);
    for (AttributeClass* attribute : driven) Hold(*attribute, session);
}
