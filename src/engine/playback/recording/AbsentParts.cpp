#include "playback/recording/AbsentParts.h"

#include <algorithm>
#include <array>

#include "library/LibraryFileClass.h"
#include "playback/CueListClass.h"
#include "playback/Undo.h"
#include "playback/recording/StoredValues.h"
#include "values/ColorMixing.h"

namespace {
using Attributes = std::vector<const AttributeClass*>;

AttributeFamily FamilyOf(Handle attribute) { return AttributeFamilyOfId(DefinitionOf(attribute.attributeId())); }

/// What an item gives its lights; in a cue that is also what tracks in.
class Look {
  public:
    explicit Look(const RunItemWithAttributesClass& item)
        : values_(item.values),
          cue_(PtrMapClass::Find(cuePool, item.handle)),
          tracking_(cue_ == nullptr ? nullptr : &cue_->GetCueList()->GetTracking()) {}

    CueState FindAbsent() const {
        if (cue_ != nullptr) return tracking_->GetAbsentState(cue_->position);
        CueState absent;
        values_.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row value) {
            if (attributePool->Find(Handle(attribute)) != nullptr) return;
            absent.push_back({Handle(attribute), static_cast<std::int32_t>(value[0])});
        });
        return absent;
    }

    std::vector<std::int32_t> FindShown(const Attributes& attributes) const {
        std::vector<std::int32_t> shown;
        for (const AttributeClass* attribute : attributes) {
            const std::optional<std::int32_t> value = Find(attribute->handle);
            shown.push_back(value ? attribute->ResolveValueReference(*value).value : attribute->defaultValue);
        }
        return shown;
    }

    /// The next cue that gives the light a colour or place of its own, but leaves this part of it as it is here.
    CueClass* FindNextWith(Handle part, const Attributes& others) const {
        if (cue_ == nullptr) return nullptr;
        const CueListClass& list = *cue_->GetCueList();
        const auto positionBehind = [&](Handle attribute) {
            const auto next = tracking_->FindNext(attribute, cue_->position + 1);
            return next ? next->position : list.GetItemCount();
        };
        int next = list.GetItemCount();
        for (const AttributeClass* other : others) next = std::min(next, positionBehind(other->handle));
        return next < positionBehind(part) ? list.GetItem(next) : nullptr;
    }

  private:
    std::optional<std::int32_t> Find(Handle attribute) const {
        if (cue_ != nullptr) {
            const auto tracked = tracking_->Find(attribute, cue_->position);
            return tracked ? std::optional(tracked->value) : std::nullopt;
        }
        const int row = values_.FindInRanges(attribute.value());
        return row < 0 ? std::nullopt : std::optional(static_cast<std::int32_t>(values_.GetPayload(row)[0]));
    }

    const RowTableClass& values_;
    const CueClass* const cue_;
    const CueTracking* const tracking_;
};

/// White, open or the middle. Nothing for one of several alike: only the lamp's type says what that is.
std::optional<std::int32_t> FindHome(const TrackedValue& old) {
    const std::uint32_t id = old.attribute.attributeId();
    if (IsColorComponent(id)) {
        constexpr int none = static_cast<int>(ColorModel::Cmy);
        const auto model = static_cast<ColorModel>(old.value & colorModelMask);
        const ColorTriple white = ConvertColorModel(ColorModel::Cmy, model, {none, none, none});
        return std::array{white.a, white.b, white.c}[id - firstColorId];
    }
    const LibraryAttributeDefinition* const definition =
        fixtureLibrary == nullptr ? nullptr : fixtureLibrary->FindAttributeDefinition(id);
    return definition == nullptr || definition->id != id ? std::nullopt : std::optional(definition->defaultValue);
}
}  // namespace

AbsentParts::AbsentParts(RunItemWithAttributesClass& item) : item_(item) {
    const Look look(item);
    for (const TrackedValue& value : look.FindAbsent()) {
        const AttributeFamily family = FamilyOf(value.attribute);
        const FixtureClass* const fixture = fixturePool->GetFixture(value.attribute.fixtureNumber());
        if (fixture == nullptr || (family & (colorFamily | positionFamily)) == 0) continue;
        Part part{value, {}, {}};
        std::ranges::copy_if(fixture->attributes, std::back_inserter(part.others),
                             [=](const AttributeClass* other) { return FamilyOf(other->handle) == family; });
        if (part.others.empty()) continue;  // nor can the lamp get another one
        part.shown = look.FindShown(part.others);
        parts_.push_back(std::move(part));
    }
}

AbsentParts::~AbsentParts() {
    if (parts_.empty()) return;
    CueClass* const cue = PtrMapClass::Find(cuePool, item_.handle);
    if (cue != nullptr) cue->SetChangedFlags();
    const Look look(item_);
    const auto isRecorded = [this](Handle attribute) { return item_.values.FindInRanges(attribute.value()) >= 0; };
    std::vector<std::pair<CueClass*, TrackedValue>> kept;
    RowTableClass gone = RowTableClass::RangeList();
    for (const auto& [old, others, shown] : parts_) {
        if (look.FindShown(others) == shown) continue;
        const bool hasNew = std::ranges::any_of(others, isRecorded, &AttributeClass::handle);
        const std::optional<std::int32_t> home = FindHome(old);
        if (hasNew ? !home || *home == old.value : !isRecorded(old.attribute)) continue;
        if (CueClass* const next = look.FindNextWith(old.attribute, others)) kept.emplace_back(next, old);
        if (hasNew) {
            item_.values.AddToRanges(old.attribute.value(), static_cast<RowTableClass::Cell>(*home));
        } else {
            gone.AddToRanges(old.attribute.value());
        }
    }
    RemoveValues(item_, gone);
    if (cue != nullptr) cue->SetChangedFlags();
    for (const auto& [later, value] : kept) {
        SaveForUndo(*later);
        later->values.AddToRanges(value.attribute.value(), static_cast<RowTableClass::Cell>(value.value));
        later->SetChangedFlags();
    }
}
