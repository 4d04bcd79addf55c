/*
 * Keeps recorded colour and position values in step for attributes that a fixture no longer has.
 * The constructor notes, before the item changes, each such part with its value and what the
 * fixture's other attributes of the same family show. The destructor looks at them again and,
 * where they have changed, gives the part a fitting value or removes it. So the object has to be
 * made before the new values go into the item and destroyed afterwards, while the item and the
 * fixtures' attributes still exist. In a cue, what tracks in counts too, and a later cue may
 * receive the old value.
 */
#include "playback/recording/AbsentParts.h"

#include <algorithm>
#include <map>
#include <set>

#include "core/ColorModel.h"
#include "library/LibraryFileClass.h"
#include "playback/recording/StoredValues.h"
#include "playback/undo/Undo.h"
#include "values/FixtureClass.h"
#include "values/RecordedItems.h"

namespace {
using Attributes = AbsentParts::Attributes;

AttributeFamily FamilyOf(Handle attribute) { return AttributeFamilyOfId(DefinitionOf(attribute.attributeId())); }

/// White, open or the middle. Nothing for one of several alike: only the lamp's type says what that is.
std::optional<std::int32_t> FindHome(Handle attribute) {
    const std::uint32_t id = attribute.attributeId();
    // Colour components get this one value without a look into the library.
    if (IsColorComponent(id)) return static_cast<std::int32_t>(ColorModel::Cmy);
    const LibraryAttributeDefinition* const definition =
        fixtureLibrary == nullptr ? nullptr : fixtureLibrary->FindAttributeDefinition(id);
    // A definition found under another id than the one asked for counts as none.
    return definition == nullptr || definition->id != id ? std::nullopt : std::optional(definition->defaultValue);
}

// For a colour component it is enough that the palette has recorded a colour, even without a value
// for this very component.
bool HasPart(std::int32_t palette, Handle part) {
    const auto recorded = recordedItems->GetRecorded(Handle(static_cast<std::uint32_t>(palette)), part);
    return recorded && (recorded->value || (recorded->colour && IsColorComponent(part.attributeId())));
}

/// What lights can't do today, with its values.
using Absent = std::map<Handle, std::int32_t>;

Absent FindAbsentIn(const RowTableClass& values) {
    Absent absent;
    values.ForEachValue([&](RowTableClass::Cell attribute, RowTableClass::Row value) {
        // An attribute that the pool still knows is left to the fixture itself.
        if (attributePool->Find(Handle(attribute)) != nullptr) return;
        absent.emplace(attribute, static_cast<std::int32_t>(value[0]));
    });
    return absent;
}

/// What an item gives its lights; in a cue that is also what tracks in.
class Given {
  public:
    // The item's values are held by reference, so lookups see what is recorded later. Without a
    // cue, or in a solo list, only the item's own values count.
    explicit Given(const RunItemWithAttributesClass& item) : values_(item.values) {
        const CueClass* const cue = PtrMapClass::Find(cuePool, item.handle);
        if (cue == nullptr || cue->GetCueList()->IsSolo()) return;  // there nothing tracks
        cue_ = cue;
        tracking_ = &cue->GetCueList()->GetTracking();
    }

    Absent FindAbsent() const {
        if (cue_ == nullptr) return FindAbsentIn(values_);
        Absent absent;
        for (const TrackedValue& value : tracking_->GetAbsentState(cue_->position)) {
            absent.emplace(value.attribute, value.value);
        }
        return absent;
    }

    AbsentParts::Look FindLook(Handle part, const Attributes& others) const {
        // The values stand in the order of the others, with the default where nothing is given, so
        // two looks of one part can be compared directly. If several palettes have the part, the
        // last one counts.
        AbsentParts::Look look;
        for (const AttributeClass* other : others) {
            const std::optional<std::int32_t> value = Find(other->handle);
            look.values.push_back(value ? other->ResolveValueReference(*value).value : other->defaultValue);
            if (value && RefersToItem(*value) && HasPart(*value, part)) look.palette = value;
        }
        return look;
    }

    /// The next cue that gives the light a colour or place of its own, but leaves this part of it as it is here.
    CueClass* FindNextWith(Handle part, const Attributes& others) const {
        if (cue_ == nullptr) return nullptr;
        const CueListClass& list = *cue_->GetCueList();
        const auto positionBehind = [&](Handle attribute) {
            const auto next = tracking_->FindNext(attribute, cue_->position + 1);
            // Where nothing follows, the position is one past the last cue.
            return next ? next->position : list.GetItemCount();
        };
        int next = list.GetItemCount();
        for (const AttributeClass* other : others) next = std::min(next, positionBehind(other->handle));
        // If the others next change at positions 5 and 7 and the part at 9, this is the cue at 5.
        // If the part changes at 5 as well, or nothing follows, there is none.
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
    const CueClass* cue_ = nullptr;  ///< into which values track
    const CueTracking* tracking_ = nullptr;
};

void SetValue(RunItemWithAttributesClass& item, Handle attribute, std::int32_t value) {
    item.values.AddToRanges(attribute.value(), static_cast<RowTableClass::Cell>(value));
    item.markTable.RemoveFromRanges(attribute.value());
}

/// What these values refer to.
std::set<const RunItemWithAttributesClass*> FindPalettes(const TakenValues& taken) {
    std::set<const RunItemWithAttributesClass*> palettes;
    for (const TakenValue& value : taken) {
        const auto* const palette = FindRunItem(Handle(static_cast<std::uint32_t>(value.value)));
        if (palette != nullptr) palettes.insert(palette);
    }
    return palettes;
}
}  // namespace

AbsentParts::AbsentParts(RunItemWithAttributesClass& item, const TakenValues& taken) : item_(item) {
    const Given given(item);
    Absent absent = given.FindAbsent();
    for (const RunItemWithAttributesClass* palette : FindPalettes(taken)) {
        for (const auto& [part, value] : FindAbsentIn(palette->values)) {
            // What the item itself holds or tracks stays, as emplace doesn't replace it. Otherwise
            // the part counts as standing at home so far.
            if (const auto home = FindHome(part)) absent.emplace(part, *home);
        }
    }
    for (const auto& [part, value] : absent) {
        const AttributeFamily family = FamilyOf(part);
        const FixtureClass* const fixture = fixturePool->GetFixture(part.fixtureNumber());
        if (fixture == nullptr || (family & (colorFamily | positionFamily)) == 0) continue;
        Attributes others;
        std::ranges::copy_if(fixture->attributes, std::back_inserter(others),
                             [=](const AttributeClass* other) { return FamilyOf(other->handle) == family; });
        if (others.empty()) continue;  // nor can the lamp get another one
        parts_.push_back({part, value, others, given.FindLook(part, others)});
    }
}

AbsentParts::~AbsentParts() {
    if (parts_.empty()) return;
    CueClass* const cue = PtrMapClass::Find(cuePool, item_.handle);
    if (cue != nullptr) cue->SetChangedFlags();
    const Given given(item_);
    const auto isRecorded = [this](Handle attribute) { return item_.values.FindInRanges(attribute.value()) >= 0; };
    std::vector<std::pair<CueClass*, const Part*>> kept;
    RowTableClass gone = RowTableClass::RangeList();
    for (const Part& part : parts_) {
        const Look look = given.FindLook(part.attribute, part.others);
        const bool hasNewPalette = look.palette && look.palette != part.look.palette;
        // A new palette counts even if it leads to the same values, since the part should then
        // refer to it too.
        if (look.values == part.look.values && !hasNewPalette) continue;
        const bool hasNew = std::ranges::any_of(part.others, isRecorded, &AttributeClass::handle);
        const std::optional<std::int32_t> value = look.palette ? look.palette : FindHome(part.attribute);
        // With new values in the item, a part that already has the fitting value needs nothing.
        // Without any, there is only something to do if the item holds the part, which is then
        // removed.
        if (hasNew ? !value || *value == part.value : !isRecorded(part.attribute)) continue;
        if (CueClass* const next = given.FindNextWith(part.attribute, part.others)) kept.emplace_back(next, &part);
        if (hasNew) {
            SetValue(item_, part.attribute, *value);
        } else {
            gone.AddToRanges(part.attribute.value());
        }
    }
    RemoveValues(item_, gone);
    if (cue != nullptr) cue->SetChangedFlags();
    // These cues change only now, after all parts have been compared. Each gets the value from
    // before the recording, so the change in this cue doesn't track on into it.
    for (const auto& [next, part] : kept) {
        SaveForUndo(*next);
        SetValue(*next, part->attribute, part->value);
        next->RebuildFixtureLinks();
        next->SetChangedFlags();
    }
}
