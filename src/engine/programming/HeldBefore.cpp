/*
 * Takes a snapshot of the values that a programmer holds by hand, and later tells which of them
 * are still the same. Note fills the list and sorts it, and Find depends on that order. The
 * questions afterwards compare each noted value with the attribute's present manual fade in the
 * buffer that the caller names, which should be the one that was noted.
 */
#include "programming/HeldBefore.h"

#include <algorithm>

#include "playback/recording/StoredValues.h"
#include "values/FixtureClass.h"

namespace {
const FadeClass* FindHeld(const AttributeClass& attribute, Handle buffer) {
    const FadeClass* const manual = attribute.FindFade(buffer, manualSource);
    // Selected alone doesn't count: at least one other flag of the programmer must be set.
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
            values_.emplace_back(attribute.handle, Value(*manual));
        }
    });
    std::ranges::sort(values_, {}, &std::pair<Handle, Value>::first);
}

const HeldBefore::Value* HeldBefore::Find(Handle attribute) const {
    const auto found = std::ranges::lower_bound(values_, attribute, {}, &std::pair<Handle, Value>::first);
    return found != values_.end() && found->first == attribute ? &found->second : nullptr;
}

// True only if the attribute is still held as noted and no attribute that forms one value with it
// was touched. A change to one part thus counts for the whole value.
bool HeldBefore::IsUntouched(Handle handle, Handle buffer) const {
    const AttributeClass* const attribute = attributePool->Find(handle);
    const bool isHeld =
        attribute != nullptr && attribute->fixture != nullptr && FindHeld(*attribute, buffer) != nullptr;
    const auto isTouched = [&](const AttributeClass* part) {
        const FadeClass* const manual = FindHeld(*part, buffer);
        const Value* const before = manual == nullptr ? nullptr : Find(part->handle);
        // A part that is not held now is not touched; one that is held but was not noted is.
        return manual != nullptr && (before == nullptr || *before != Value(*manual));
    };
    return isHeld && !isTouched(attribute) &&
           std::ranges::none_of(attribute->fixture->attributes, [&](const auto* other) {
               return other != attribute && AreOneValue(*other, *attribute) && isTouched(other);
           });
}

bool HeldBefore::HasUntouched(Handle buffer) const {
    return std::ranges::any_of(values_, [&](const auto& value) { return IsUntouched(value.first, buffer); });
}

RowTableClass HeldBefore::FindUntouched(Handle buffer) const {
    RowTableClass untouched = RowTableClass::RangeList();
    for (const auto& [handle, value] : values_) {
        if (IsUntouched(handle, buffer)) untouched.AddToRanges(handle.value());
    }
    return untouched;
}
