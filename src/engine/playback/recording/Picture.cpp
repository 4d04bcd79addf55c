#include <algorithm>

#include "playback/looks/LookClass.h"
#include "playback/recording/StoredValues.h"
#include "playback/recording/TakenValues.h"
#include "values/AttributeRows.h"
#include "values/FixtureClass.h"

namespace {
using ValueAtRest = AttributeClass::ValueAtRest;

/// What a memory on stage has for an attribute: a value, or the palette that it refers to.
std::optional<std::int32_t> ShownBy(Handle handle, Handle attribute) {
    const LookClass* const look = PtrMapClass::Find(lookPool, handle);
    if (look == nullptr) return {};
    const RowTableClass& values = look->GetShownValues();
    const int row = values.FindInRanges(attribute.value());
    return row < 0 ? std::nullopt : std::optional(static_cast<std::int32_t>(values.GetPayload(row)[0]));
}

/// Takes the stage as it looks once all fades have ended. In a pinned session, what was set behind the pin counts as if
/// it were on stage.
class Picture {
  public:
    explicit Picture(const TakeView& view)
        : view_(view), rest_{view.buffer, view.list == nullptr ? Handle() : view.list->handle, view.withMemories} {}
    TakenValues Take();

  private:
    struct Shown {
        AttributeClass* attribute;
        ValueAtRest rest;
        std::optional<std::int32_t> valueBeforeMove = {};  ///< in the dark
    };
    void TakeFixture();
    bool IsFixtureTaken(const FixtureClass& fixture) const;
    bool IsInUse(const Shown& shown) const;
    bool IsAtRest() const;
    bool IsTaken(const Shown& shown) const;
    static void TakeBackMove(Shown& shown);
    std::int32_t ValueToStore(const Shown& shown) const;

    const TakeView& view_;
    const AttributeClass::RestView rest_;
    std::vector<Shown> shown_;        ///< of one fixture
    std::vector<TakenValues> taken_;  ///< by attribute, and there in the order of the fixtures
};

TakenValues Picture::Take() {
    std::vector<AttributeClass*> attributes;
    attributes.reserve(static_cast<std::size_t>(attributePool->size()));
    for (const FixtureClass* fixture : fixturePool->fixtures()) {
        if (view_.filter.IsForFixture(fixture->handle))
            std::ranges::copy(fixture->attributes, std::back_inserter(attributes));
    }
    ForEachWithAttribute(attributes, std::identity(), [this](AttributeClass* attribute) {
        if (!IsRecorded(*attribute)) return;
        if (!shown_.empty() && shown_.front().attribute->fixture != attribute->fixture) TakeFixture();
        shown_.push_back({attribute, attribute->GetValueAtRest(rest_)});
    });
    if (!shown_.empty()) TakeFixture();
    TakenValues all;
    all.reserve(attributes.size());
    for (const TakenValues& values : taken_) all.insert(all.end(), values.begin(), values.end());
    return all;
}

void Picture::TakeFixture() {
    const auto isLit = [](const Shown& first) {
        const bool isFadingOut = first.attribute->layerValue != 0;
        return first.attribute->IsIntensity() && (first.rest.value != 0 || isFadingOut);
    };
    if (!isLit(shown_.front())) std::ranges::for_each(shown_, TakeBackMove);
    if (IsFixtureTaken(*shown_.front().attribute->fixture)) {
        const bool isAllTaken = view_.withLightsAtRest && IsAtRest();
        for (const Shown& shown : shown_) {
            if (!view_.filter.IsFor(*shown.attribute) || !(isAllTaken || IsTaken(shown))) continue;
            const std::size_t index = shown.attribute->GetAttributeIndex();
            if (index >= taken_.size()) taken_.resize(index + 1);
            taken_[index].push_back({shown.attribute, ValueToStore(shown), const_cast<FadeClass*>(shown.rest.fade)});
        }
    }
    shown_.clear();
}

/// A dark lamp may already have moved to where a later cue wants it. It is recorded where the present cue of its
/// playlist has it; if that has no value, nothing drives the attribute.
void Picture::TakeBackMove(Shown& shown) {
    const FadeClass* const fade = shown.rest.fade;
    const bool hasMoved = fade != nullptr && (fade->state & ValueFlag::Marked) != 0 && fade->IsOfLaterCue();
    CueListClass* const list = hasMoved ? cueListPool->Find(fade->movement.parent) : nullptr;
    if (list == nullptr) return;
    const auto tracked = list->GetTracking().Find(shown.attribute->handle, list->GetCurrentIndex());
    if (tracked) {
        shown.valueBeforeMove = tracked->value;
    } else {
        shown.rest = {shown.attribute->defaultValue, nullptr, {}, nullptr};
    }
}

bool Picture::IsFixtureTaken(const FixtureClass& fixture) const {
    const auto isUsedInList = [&] {
        return view_.list != nullptr && view_.list->CueStateHasFixture(fixture.number(), -1);
    };
    switch (view_.mode) {
        case RecordMode::Selected:
            return fixture.TestSelectFlags(view_.buffer, ValueFlag::Selected);
        case RecordMode::BlockAll:
            return true;
        case RecordMode::BlockList:
            return fixture.HasHeldValue(view_.buffer) || isUsedInList();
        default:
            // Lights that aren't in use stay out of a cue: recorded at zero, they would go out at its Go although
            // another playlist may have lit them since.
            return isUsedInList() || std::ranges::any_of(shown_, [this](const Shown& shown) { return IsInUse(shown); });
    }
}

/// Lit, set by hand, given by a memory, or moved by an effect.
bool Picture::IsInUse(const Shown& shown) const {
    const FadeClass* const fade = shown.rest.fade;
    if (shown.rest.look || (fade != nullptr && (fade->IsManual() || fade->hasEffects))) return true;
    return shown.attribute->IsIntensity() && shown.rest.value != 0;
}

/// Nothing drives what is asked for of the fixture, nor was any of it knocked out.
bool Picture::IsAtRest() const {
    return std::ranges::none_of(shown_, [this](const Shown& shown) {
        const bool isDriven = shown.rest.fade != nullptr || shown.rest.look;
        return view_.filter.IsFor(*shown.attribute) &&
               (isDriven || shown.attribute->TestManualFadeFlags(view_.buffer, ValueFlag::Captured));
    });
}

bool Picture::IsTaken(const Shown& shown) const {
    const ValueAtRest& rest = shown.rest;
    if (view_.mode == RecordMode::Moving) {
        if (rest.fade == nullptr) return false;
        const std::uint32_t direction = rest.fade->state & ValueFlag::Direction;
        return rest.fade->IsManual() || (direction != 0 && direction != ValueFlag::Tracked);
    }
    // The operator has knocked this value out, so that it isn't recorded.
    if (shown.attribute->TestManualFadeFlags(view_.buffer, ValueFlag::Captured)) return false;
    if (view_.list != nullptr) return true;
    if (view_.mode == RecordMode::BlockAll) return rest.value > 0;
    return std::ranges::any_of(shown_, [&](const Shown& other) {
        const bool isDriven = other.rest.fade != nullptr || other.rest.look;
        return isDriven && (&other == &shown || AreOneValue(*other.attribute, *shown.attribute));
    });
}

/// Levels are stored as numbers. Other values keep the reference to their palette, and so follow its later changes.
std::int32_t Picture::ValueToStore(const Shown& shown) const {
    const ValueAtRest& rest = shown.rest;
    const AttributeClass& attribute = *shown.attribute;
    const Handle own = view_.item == nullptr ? Handle() : view_.item->handle;
    // A memory that is recorded over keeps the values that it had. What it shows is already scaled by its level, which
    // would then count twice.
    if (own && rest.look == own) return ShownBy(own, attribute.handle).value_or(rest.value);
    if (attribute.IsIntensity()) return rest.value;
    if (shown.valueBeforeMove) return *shown.valueBeforeMove;
    if (rest.fade != nullptr) {
        const Handle palette = rest.fade->referredItem;
        return view_.CanReferTo(palette) ? static_cast<std::int32_t>(palette.value()) : rest.value;
    }
    const std::optional<std::int32_t> value = ShownBy(rest.look, attribute.handle);
    if (!value || !RefersToItem(*value) || !view_.CanReferTo(Handle(static_cast<std::uint32_t>(*value)))) {
        return rest.value;
    }
    const ResolvedValue resolved = attribute.ResolveValueReference(*value);
    return resolved.isResolved && resolved.value == rest.value ? *value : rest.value;
}
}  // namespace

TakenValues TakePicture(const TakeView& view) { return Picture(view).Take(); }
