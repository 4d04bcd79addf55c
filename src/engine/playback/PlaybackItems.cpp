/*
 * Answers what the values ask about cues and looks, and hands the movements and ends of fades on
 * to the items that own them. The single object behind GetPlaybackItems keeps no data: each call
 * finds its item by handle, so an item may vanish between two calls. RecordedOf and UsesFixture
 * work on an item that the caller has already found.
 */
#include "playback/PlaybackItems.h"

#include <bit>

#include "core/Level.h"
#include "playback/cues/CueEffects.h"
#include "playback/cues/CueListClass.h"
#include "playback/cues/ValueMarks.h"
#include "playback/cues/ValueStarts.h"
#include "playback/looks/LookPageClass.h"

namespace {
class PlaybackItems : public RecordedItems {
  public:
    std::optional<Recorded> GetRecorded(Handle item, Handle attribute) override {
        const RunItemWithAttributesClass* const found = FindRunItem(item);
        return found == nullptr ? std::nullopt : RecordedOf(*found, attribute);
    }

    Handle GetParentList(Handle item) override {
        const RunItemClass* const found = FindRunItem(item);
        return found == nullptr ? Handle() : found->parentHandle;
    }

    // Both searches begin one position after the marking cue: for a cue at position 3 they start
    // at 4. Unless an entry for the fixture's intensity and an unmarked value of the attribute are
    // both found, there is no mark. If that value stands at position 6, the cue there becomes the
    // later cue and gives the value.
    std::optional<Mark> FindMark(Handle cue, const AttributeClass& attribute, Mark mark) override {
        const CueClass* const marking = PtrMapClass::Find(cuePool, cue);
        CueListClass* const list = marking == nullptr ? nullptr : marking->GetCueList();
        if (list == nullptr) return {};
        const Handle intensity = Handle::Attribute(intensityId, attribute.handle.fixtureNumber());
        const CueTracking& tracking = list->GetTracking();
        if (!tracking.FindNext(intensity, marking->position + 1)) return {};
        const auto value = tracking.FindNextUnmarked(attribute.handle, marking->position + 1);
        if (!value) return {};
        mark.laterCue = list->GetItemHandle(value->position);
        mark.value = value->value;
        // The times come from the marking cue, not from the later one. Without timing for this
        // family, the delay and fade that the caller passed in stay.
        if (const TimingGroup* const timing = marking->FindMarkTiming(attribute.family)) {
            mark.delayMs = timing->delay;
            mark.fadeMs = timing->time;
        }
        return mark;
    }

    std::optional<std::int32_t> GetValueBefore(Handle cue, const AttributeClass& attribute) override {
        const CueClass* const changing = PtrMapClass::Find(cuePool, cue);
        CueListClass* const list = changing == nullptr ? nullptr : changing->GetCueList();
        if (list == nullptr) return {};
        return list->GetValueBeforeCue(changing->position, attribute);
    }

    std::int32_t GetLookLevel(Handle look) override {
        const LookClass* const found = PtrMapClass::Find(lookPool, look);
        return found == nullptr ? 0 : found->run.level;
    }

    // Judged by the target, not by the present level: a look that is still at half but on its way
    // to 0 counts as going. An unknown look doesn't.
    bool IsLookGoing(Handle look) override {
        const LookClass* const found = PtrMapClass::Find(lookPool, look);
        return found != nullptr && found->GetTargetLevel() == 0;
    }

    std::optional<std::int32_t> GetEffectLevel(Handle handle, Handle effect, AttributeFamily family) override {
        enum Crossing { WithLevel, AtStart, AtEnd };
        const LookClass* const look = PtrMapClass::Find(lookPool, handle);
        if (look == nullptr) return {};
        // Effects that the look has left behind count as well as its present ones. For an effect
        // in neither table the answer is empty, which differs from a level of 0.
        const bool isOwn = look->effects.FindKey(effect.value()) >= 0;
        if (!isOwn && std::ranges::find(look->run.leftEffects, effect) == look->run.leftEffects.end()) return {};
        // The position of the family's lowest set bit picks the mode: a family of value 4 reads
        // groupModes[2]. Beyond the end of the table the effect goes with the level.
        const auto group = static_cast<std::size_t>(std::countr_zero<std::uint32_t>(family));
        const std::int32_t crossing = group < look->groupModes.size() ? look->groupModes[group] : WithLevel;
        std::int32_t level = look->run.level;
        // At half level, an effect that goes with the level gets half, one that crosses at the
        // start is already at full, and one that crosses at the end is still at 0.
        if (crossing == AtStart && level > 0) level = fullLevel;
        if (crossing == AtEnd && level != fullLevel) level = 0;
        const LookPageClass* const page = look->GetPage();
        // The page's master holds back intensity effects alone; other families keep the level
        // worked out above.
        return page == nullptr || family != intensityFamily ? level
                                                            : look->LimitToMaster(level, page->GetMasterLevel());
    }

    bool HasIntensityEffect(Handle handle, std::uint32_t fixtureNumber) override {
        const LookClass* const look = PtrMapClass::Find(lookPool, handle);
        const auto isMovedBy = [=](auto effect) { return cueEffects->MovesIntensity(Handle(effect), fixtureNumber); };
        return look != nullptr && (std::ranges::any_of(look->effects.cells(), isMovedBy) ||
                                   std::ranges::any_of(look->run.leftEffects, isMovedBy));
    }

    void ShowOn(const RowTableClass& attributes) override {
        if (cueListPool == nullptr) return;
        // Taken before the lists show the edit, because PlaceNewValues needs the starts as they
        // were before it. The looks on stage are evaluated last, when the cue lists have their new
        // values.
        const CueStarts cues = FindCueStarts();
        cueListPool->ForEach([&](CueListClass& list) { list.ShowEdit(0, 0, {.attributes = &attributes}); });
        PlaceNewValues(attributes, cues);
        lookPool->ForEach([](LookClass& look) {
            if (look.run.isOnStage) look.Evaluate();
        });
    }

    void LevelMoved(FadeClass& fade) override {
        const Handle item = fade.movement.item;
        // A fade with an attribute moves a value, not the level of a look or the master of a page,
        // so there is nothing to pass on.
        if (fade.attribute != nullptr) return;
        if (LookClass* const look = PtrMapClass::Find(lookPool, item)) {
            look->Evaluate();
            // The page's stamp changes also when just one of its looks has moved, so whoever
            // compares stamps notices it.
            if (LookPageClass* const page = look->GetPage()) NextSequenceNumber(page->changeStamp);
        } else if (LookPageClass* const page = PtrMapClass::Find(lookPagePool, item)) {
            page->ApplyMaster();
            NextSequenceNumber(page->changeStamp);
        }
    }

    std::optional<std::int32_t> GetTrackedValue(Handle cue, const AttributeClass& attribute) override {
        const CueClass* const wanted = PtrMapClass::Find(cuePool, cue);
        CueListClass* const list = wanted == nullptr ? nullptr : wanted->GetCueList();
        const auto tracked =
            list == nullptr ? std::nullopt : list->GetTracking().Find(attribute.handle, wanted->position);
        return tracked ? std::optional(tracked->value) : std::nullopt;
    }

    bool IsBlockCue(Handle cue) override {
        const CueClass* const wanted = PtrMapClass::Find(cuePool, cue);
        return wanted != nullptr && IsBlock(wanted->recordMode);
    }

    bool IsInCueList(Handle cueList, std::uint32_t fixtureNumber) override {
        constexpr int lastCue = -1;
        CueListClass* const list = PtrMapClass::Find(cueListPool, cueList);
        // A list that isn't found counts as having the fixture, so true doesn't prove that the
        // list exists.
        return list == nullptr || list->CueStateHasFixture(fixtureNumber, lastCue);
    }

    void FadeEnded(FadeClass& fade) override {
        const Handle item = fade.movement.item;
        if (fade.attribute != nullptr) return;
        if (CueClass* const cue = PtrMapClass::Find(cuePool, item)) {
            // The item's handle isn't enough: the fade that ended must be the very one that the
            // cue still holds, or the end of another fade would end its timing.
            if (cue->run.timingFade.get() == &fade) cue->TimingEnded();
        } else if (CueListClass* const list = PtrMapClass::Find(cueListPool, item)) {
            // Drop gives the fade back to its pool, so it must not be used after this.
            if (list->run.releaseFade.get() == &fade) list->run.releaseFade.Drop();
        } else if (LookClass* const look = PtrMapClass::Find(lookPool, item)) {
            look->FadeEnded(fade);
        }
    }
};
}  // namespace

std::optional<RecordedItems::Recorded> RecordedOf(const RunItemWithAttributesClass& item, Handle attribute) {
    RecordedItems::Recorded recorded;
    if (item.handle.kind() == HandleKind::Look) {
        const auto& look = static_cast<const LookClass&>(item);
        if (look.swatchSet) recorded.colour = look.swatch;
    }
    // A look without values still records something when its swatch is set. Empty means that the
    // item records nothing at all; a result without a value means that it records something, but
    // not for this attribute.
    if (item.values.IsEmpty() && !recorded.colour) return {};
    const bool isCue = item.handle.kind() == HandleKind::Cue;
    // Leaves before the table is read, so that a row for this attribute isn't reported as the
    // cue's own value.
    if (isCue && IsLeftToOthers(static_cast<const CueClass&>(item), attribute)) return recorded;
    const int row = item.values.FindInRanges(attribute.value());
    if (row >= 0) recorded.value = static_cast<std::int32_t>(item.values.GetPayload(row)[0]);
    return recorded;
}

bool UsesFixture(const RunItemWithAttributesClass& item, Handle fixture) {
    const RunItemListClass* const list = item.GetList();
    // The position that an item remembers may be out of date. If it says 2 but its list has
    // another item there, the item no longer counts as part of the list.
    return list != nullptr && list->GetItemHandle(item.position) == item.handle && item.HasFixture(fixture);
}

RecordedItems& GetPlaybackItems() {
    static PlaybackItems items;
    return items;
}
