#include "playback/HeldStage.h"

#include "playback/LookClass.h"
#include "values/AttributeClass.h"
#include "values/FadeClass.h"
#include "values/SessionState.h"

namespace {
/// The light comes from this fade, or will do so from the next tick on.
bool IsSeen(const FadeClass& fade) {
    AttributeClass* const attribute = fade.attribute;
    if (attribute == nullptr || fade.isFree || fade.buffer != liveBuffer) return false;
    if (fade.isReleasing || fade.isRemovedWhenDone) return false;
    const FadeClass* const started = attribute->FindNewSource();
    return &fade == (started == nullptr ? attribute->outputSource : started);
}

AttributeClass::ValueAtRest ShownAtRest(AttributeClass& attribute) {
    return attribute.GetValueAtRest({.buffer = liveBuffer, .list = {}});
}
}  // namespace

HeldStage::HeldStage() {
    fadePool->ForEach([this](const FadeClass& fade) {
        if ((!fade.IsOfCue() && !fade.IsManual()) || !IsSeen(fade)) return;
        values_.push_back({fade.attribute->handle, fade.IsManual() ? manualSource : fade.movement.parent,
                           fade.GetEndValue(), fade.GetLeftMs()});
    });
    attributePool->ForEach([this](AttributeClass& attribute) {
        if (attribute.looks != nullptr) HoldLook(attribute);
    });
}

void HeldStage::HoldLook(AttributeClass& attribute) {
    const AttributeClass::ValueAtRest rest = ShownAtRest(attribute);
    const LookClass* const look = PtrMapClass::Find(lookPool, rest.look);
    if (look == nullptr) return;
    const int leftMs = look->run.levelFade ? look->run.levelFade->GetLeftMs() : 0;
    values_.push_back({attribute.handle, rest.look, rest.value, leftMs});
}

void HeldStage::GiveToProgrammer(SessionState& session) const {
    for (const auto& [handle, source, value, leftMs] : values_) {
        AttributeClass* const attribute = attributePool->Find(handle);
        if (attribute == nullptr) continue;
        // A fixture that is dark anyway must not count as changed, or the next update would record it.
        const bool isAtRest = value == attribute->defaultValue && leftMs == 0;
        const bool mayGoOn = isAtRest || source.kind() == HandleKind::Look;
        const AttributeClass::ValueAtRest shown = ShownAtRest(*attribute);
        if (mayGoOn && shown.value == value) continue;
        const FadeClass* const present = attribute->FindFade(liveBuffer, source);
        const bool goesOn = present != nullptr && !present->isReleasing && !present->isRemovedWhenDone;
        const bool isCovered = shown.fade != nullptr && shown.fade->IsOfCue() && shown.fade != present;
        if (goesOn && !isCovered && present->GetEndValue() == value) continue;
        FadeClass& manual = attribute->FindOrCreateFade(liveBuffer, manualSource);
        manual.Start({.item = manualSource, .endValue = value, .fadeMs = leftMs});
        manual.state |= ValueFlag::Held | ValueFlag::Changed;
        session.live.isChanged = true;
        session.live.lastAttribute = handle;
        session.live.lastFamily = attribute->family;
    }
}
