#include "programming/HeldBefore.h"

#include <algorithm>

#include "playback/recording/StoredValues.h"
#include "values/FixtureClass.h"

namespace {
const FadeClass* FindHeld(const AttributeClass& attribute, Handle buffer) {
    const FadeClass* const manual = attribute.FindFade(buffer, manualSource);
    const bool isHeld = manual != nullptr && (manual->state & ValueFlag::OfProgrammer & ~ValueFlag::Selected) != 0;
    return isHeld && manual->IsManual() && !manual->isReleasing ? manual : nullptr;
}
}  // namespace

HeldBefore::Value::Value(const FadeClass& manual)
    : set(manual.start),
      value(manual.GetLastEndValue()),
      delayMs(manual.valueDelayMs),
      timeMs(manual.valueTimeMs),
      palette(manual.referredItem),
      part(manual.timingPart),
      isKnockedOut((manual.state & ValueFlag::Captured) != 0) {}

void HeldBefore::Note(Handle buffer) {
    values_.clear();
    attributePool->ForEach([&](const AttributeClass& attribute) {
        if (const FadeClass* const manual = FindHeld(attribute, buffer)) {
            values_.emplace(attribute.handle, Value(*manual));
        }
    });
}

RowTableClass HeldBefore::FindUntouched(Handle buffer) const {
    const auto isTouched = [&](const AttributeClass* attribute) {
        const FadeClass* const manual = FindHeld(*attribute, buffer);
        const auto before = values_.find(attribute->handle);
        return manual != nullptr && (before == values_.end() || before->second != Value(*manual));
    };
    RowTableClass untouched = RowTableClass::RangeList();
    for (const auto& [handle, value] : values_) {
        const AttributeClass* const attribute = attributePool->Find(handle);
        if (attribute == nullptr || attribute->fixture == nullptr) continue;
        const bool isPartTouched = std::ranges::any_of(attribute->fixture->attributes, [&](const auto* other) {
            return (other == attribute || AreOneValue(*other, *attribute)) && isTouched(other);
        });
        if (!isPartTouched) untouched.AddToRanges(handle.value());
    }
    return untouched;
}
