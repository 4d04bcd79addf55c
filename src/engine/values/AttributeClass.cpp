/*
 * Keeps the fades that compete for one attribute of a fixture, and answers what the attribute
 * shows, where it is going and how that reads as text. The fades hang in a linked list; a few
 * further pointers pick out those with a role, and DropFade has to clear them with the list.
 * Questions about the stage are answered mostly from the fields that the last evaluation left,
 * those about a blind buffer from its fade. New and removed fades show on stage only through a
 * later evaluation. A value may refer to a cue or look, which ResolveValueReference follows to a
 * plain one.
 */
#include "values/AttributeClass.h"

#include <algorithm>
#include <ranges>

#include "core/LogFileClass.h"
#include "library/GelCatalogue.h"
#include "library/ProfileClass.h"
#include "records/ShowSettings.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"
#include "values/FadeClass.h"
#include "values/FixtureClass.h"
#include "values/RecordedItems.h"

namespace {
/// With one of these, the value on stage isn't the one that the source of the output refers to.
constexpr std::uint32_t notFromItsFade =
    ValueFlag::HasOverride | ValueFlag::FromLook | ValueFlag::UnderLookMaster | ValueFlag::UnderGrandMaster;

bool BelongsToColor(std::uint32_t id) { return IsColorComponent(id) || id == colorModelId; }

}  // namespace

// Levels and references share one 32-bit number, so the value is read as a handle and its kind
// decides.
bool RefersToItem(std::int32_t value) {
    const HandleKind kind = Handle(static_cast<std::uint32_t>(value)).kind();
    return kind == HandleKind::Look || kind == HandleKind::Cue;
}

const QString* ValueTextCache::Find(const Key& key) {
    // An entry that was never filled has the key of value 0 without profile or options. The test
    // of lastUse keeps it from answering that key with an empty text.
    const auto found =
        std::ranges::find_if(entries_, [&](const Entry& entry) { return entry.lastUse > 0 && entry.key == key; });
    if (found == entries_.end()) return nullptr;
    // The pointer leads into the cache, so it holds only until an Insert replaces that entry.
    found->lastUse = ++uses_;
    return &found->text;
}

// Unused entries have lastUse 0 and go first. With five entries used at 1 to 5, a Find of the
// first makes it 6, and the next Insert replaces the one of 2.
void ValueTextCache::Insert(const Key& key, const QString& text) {
    *std::ranges::min_element(entries_, {}, &Entry::lastUse) = {key, text, ++uses_};
}

void AttributeClass::OnAllocate() {
    // The evaluation that is under way may still have a pointer to the attribute, and relies on this flag.
    const bool wasBeingEvaluated = isBeingEvaluated;
    // Assigning through the base resets the data alone and leaves the handle, which belongs to the
    // other base. The look data and the cached texts are freed by it.
    static_cast<AttributeData&>(*this) = {};
    isBeingEvaluated = wasBeingEvaluated;
}

// The loop ends only because removing a fade takes it off this list and so moves firstFade on.
void AttributeClass::LeaveFixture() {
    while (fadePool != nullptr && firstFade != nullptr) fadePool->Remove(firstFade->handle);
    // Until the purge the attribute can still be asked, so both pointers must be null: the options
    // belong to the fixture that it has left.
    fixture = nullptr;
    options = nullptr;
    attributePool->Remove(handle);
}

void AttributeClass::OnRelease() {
    while (fadePool != nullptr && firstFade != nullptr) fadePool->Remove(firstFade->handle);
    // DropFade clears this pointer for a fade that it takes off, so what remains here was not
    // among those just removed.
    if (fadePool != nullptr && lookEffectFade != nullptr) fadePool->Remove(lookEffectFade->handle);
    OnAllocate();
}

// Adds an output, ignoring one already there, and works out the short form anew, since a lower
// output moves the start from which the mask counts.
void AttributeClass::FeedOutput(int output) {
    // A dimmer can feed a whole building; the outputs stay in order, so that each is found at once.
    const auto place = std::ranges::lower_bound(outputs, output);
    if (place != outputs.end() && *place == output) return;
    outputs.insert(place, output);
    // Outputs 100, 103 and 111 give first 100 and the mask bits 0, 3 and 11. With 112 the distance
    // is 12, which is beyond the mask: it stays 0 and only the vector tells.
    nearOutputs = {.first = static_cast<std::uint32_t>(outputs.front()),
                   .areTooFar = outputs.back() - outputs.front() >= NearOutputs::reach};
    if (nearOutputs.areTooFar) return;
    for (const int fed : outputs) nearOutputs.mask |= 1U << (fed - outputs.front());
}

void AttributeClass::ClearOutputs() {
    outputs.clear();
    nearOutputs = {};
}

const LibraryTypeAttribute* AttributeClass::GetLibraryDefinition() const {
    const LibraryFixtureClass* const type = fixture == nullptr ? nullptr : fixture->GetType();
    return type == nullptr ? nullptr : type->FindAttribute(GetAttributeIndex());
}

// Without a fixture, a type or an entry for it, the attribute goes by the name of an intensity.
QString AttributeClass::GetName() const {
    const LibraryTypeAttribute* const definition = GetLibraryDefinition();
    return definition == nullptr ? "Intensity" : definition->name;
}

bool AttributeClass::HasPlainDefault() const {
    // Top bytes 0x70 to 0x7F mark references. A level such as 80000 has top byte 0, and a negative
    // number 0x80 or more, so both count as plain.
    const std::uint32_t kind = static_cast<std::uint32_t>(defaultValue) >> 24;
    return kind < 0x70 || kind >= 0x80;
}

bool AttributeClass::HasValueRanges() const {
    const LibraryTypeAttribute* const definition = IsIntensity() ? nullptr : GetLibraryDefinition();
    // A single range spans all the values and so doesn't count as a division.
    return definition != nullptr && definition->ranges.size() > 1;
}

AttributeOptionRecord* AttributeClass::GetOptionRecord() {
    if (options != nullptr) return options;
    // After LeaveFixture both pointers are null, so callers must be ready for a null result.
    if (fixture == nullptr) {
        engineLog.Write("can't find fixture" + SourcePlace(), LogCode::CriticalSoftware);
        return nullptr;
    }
    return fixture->GetOptionRecordFor(handle, true);
}

LookLayerData& AttributeClass::GetLooks() {
    if (looks == nullptr) looks = std::make_unique<LookLayerData>();
    return *looks;
}

// --- Fades ---

static constexpr int fewFades = 5;

// Walks along the links rather than the fades, so that the head needs no case of its own. The fade
// must have its handle already and must not be on the list, or it would come to point at itself.
void AttributeClass::AddFade(FadeClass& fade) {
    FadeClass** place = &firstFade;
    while (*place != nullptr && (*place)->handle < fade.handle) place = &(*place)->nextOfAttribute;
    fade.nextOfAttribute = *place;
    fade.attribute = this;
    *place = &fade;
    // The sixth fade sets the mark, and dropping back to five clears it.
    isCrowded = ++fadeCount > fewFades;
}

void AttributeClass::DropFade(FadeClass& fade) {
    FadeClass** place = &firstFade;
    while (*place != nullptr && *place != &fade) place = &(*place)->nextOfAttribute;
    // A fade that isn't on the list must not lower the count.
    if (*place != nullptr) {
        *place = fade.nextOfAttribute;
        isCrowded = --fadeCount > fewFades;
    }
    fade.nextOfAttribute = nullptr;
    fade.attribute = nullptr;
    // Cleared even when the fade was not on the list, because the getters follow these pointers
    // without asking whether the fade still exists.
    for (FadeClass** known : {&chosenFade, &manualFade, &outputSource, &lookEffectFade}) {
        if (*known == &fade) *known = nullptr;
    }
}

FadeClass* AttributeClass::FindFade(Handle buffer, Handle source) const {
    const bool isLive = IsOnStage(buffer);
    // All fades on stage are kept under liveBuffer, whichever buffer that counts as the stage was
    // asked for.
    if (isLive) buffer = liveBuffer;
    if (source.kind() == HandleKind::LookPage) return isLive ? lookEffectFade : nullptr;
    const bool isAnySource = !source || source.kind() == HandleKind::Session;
    FadeClass* found = nullptr;
    for (FadeClass* fade = firstFade; fade != nullptr; fade = fade->nextOfAttribute) {
        if (fade->buffer != buffer) continue;
        // On stage the programmer's fade goes before the others, and its last one counts.
        const bool isPreferred = isLive && fade->IsManual() && (!source || source == manualSource);
        const bool isWanted =
            isAnySource || fade->movement.parent == source || (fade->isReleasing && fade->releasedParent == source);
        // A list may have a value again while another one of it still goes.
        const bool isNext = found == nullptr || (found->isReleasing && !isAnySource && !fade->isReleasing);
        // Without a source on stage, a cue's fade 3 is taken first, then the programmer's 7 and
        // finally his 9, which stays. For a cue list, a fade 4 that is being released gives way to
        // a later one of the list that isn't.
        if (isPreferred || (isNext && isWanted)) found = fade;
    }
    return found;
}

FadeClass& AttributeClass::FindOrCreateFade(Handle buffer, Handle source, bool isAlone) {
    if (FadeClass* const existing = FindFade(buffer, source)) return *existing;
    FadeClass& fade = *fadePool->Allocate();
    fade.buffer = IsOnStage(buffer) ? liveBuffer : buffer;
    fade.SetSource(source, source);
    // The present value is read before AddFade, as the search could otherwise find the new fade,
    // which has no value yet.
    const Handle shownBuffer = BufferThatShows(*this, buffer);
    const std::optional<BufferValue> present = GetBufferValue(shownBuffer);
    if (IsOnStage(buffer)) {
        if (manualFade != nullptr) fade.state = lastFlags & ValueFlag::OfProgrammer;
    } else {
        fade.state = ValueFlag::Tracked | (IsIntensity() ? ValueFlag::OnlyLookedUp : 0u);
    }
    AddFade(fade);
    // During a highlight the layer's value is that of the highlight. The new fade must not take it
    // over, so the value is worked out from the sources instead.
    const bool isMarked = IsOnStage(shownBuffer) && layer == Layer::Highlight;
    const std::int32_t shown = isMarked ? GetPresentValue() : present ? present->value : defaultValue;
    fade.RestAt(fade.TakeOver(shown, outputPriority));
    // The other parts are asked for with isAlone set, so that they don't go round the whole colour
    // again. Parts that the fixture lacks are skipped.
    if (!isAlone && fixture != nullptr && BelongsToColor(GetAttributeIndex())) {
        for (const std::uint32_t id : {firstColorId, firstColorId + 1, lastColorId, colorModelId}) {
            AttributeClass* const other = id == GetAttributeIndex() ? nullptr : fixture->GetAttribute(id);
            if (other != nullptr) other->FindOrCreateFade(buffer, source, true);
        }
    }
    return fade;
}

// Makes a fade without looking for one of the same list, so the list may have two for a while;
// FindFade then prefers the one that isn't being released.
FadeClass& AttributeClass::AddFadeBelow(Handle cue, Handle list, std::int32_t value, StartTime start) {
    FadeClass& fade = *fadePool->Allocate();
    fade.buffer = liveBuffer;
    fade.SetSource(cue, list);
    AddFade(fade);
    fade.RestAt(value);
    // Set after RestAt, so that the given start is the one that stands.
    fade.start = start;
    attributePool->AddToActiveList(*this);
    return fade;
}

void AttributeClass::RemoveFade(FadeClass& fade, bool isForced) {
    // The programmer's intensity fade also carries the selection. Deleting it would deselect the
    // fixture, so it shrinks to the mark unless forced.
    const bool isMark = fade.IsManual() && IsIntensity() && (fade.state & ValueFlag::Selected) != 0;
    if (isMark && !isForced) {
        fade.ReduceToMark();
    } else {
        fadePool->Remove(fade.handle);
    }
    attributePool->AddToActiveList(*this, true);
}

// --- Values ---

std::int32_t AttributeClass::GetCurrentValue(Handle buffer, std::int32_t* target) const {
    buffer = BufferThatShows(*this, buffer);
    const FadeClass* const fade = IsOnStage(buffer) ? outputSource : FindFade(buffer, {});
    std::int32_t value = defaultValue;
    if (IsOnStage(buffer)) {
        value = liveValue;
    } else if (fade != nullptr) {
        value = fade->GetValue();
    }
    // When a look gives the light there is no source fade, and the target is the value itself.
    if (target != nullptr) *target = fade == nullptr ? value : fade->GetEndValue();
    return value;
}

std::int32_t AttributeClass::GetTargetValue(Handle buffer) const {
    // The programmer's fade may be there only to mark the fixture as selected.
    const FadeClass* const fade = IsOnStage(buffer) ? outputSource : FindFade(buffer, {});
    // Unlike GetCurrentValue, this takes the buffer as given and leaves out effects and the
    // masters of looks.
    if (fade != nullptr) return fade->GetEndValue();
    return IsOnStage(buffer) ? layerValue : defaultValue;
}

std::int32_t AttributeClass::GetBaseValue(Handle buffer) const {
    // A blind buffer without a value gives 0 here, not the default.
    return IsOnStage(buffer) ? finalValue : GetBufferValue(buffer).value_or(BufferValue()).value;
}

std::optional<AttributeClass::BufferValue> AttributeClass::GetBufferValue(Handle buffer, bool isResolved) const {
    BufferValue found;
    if (IsOnStage(buffer)) {
        found = {layerValue, lastFlags};
        // What the programmer holds goes before the layer's value. Otherwise a source that refers
        // to an item shows its own display value, but only while no override, look or master
        // stands between it and the stage.
        if ((lastFlags & ValueFlag::Held) != 0 && manualFade != nullptr) {
            found.value = manualFade->GetDisplayValue();
        } else if (outputSource != nullptr && outputSource->referredItem && (lastFlags & notFromItsFade) == 0) {
            found.value = outputSource->GetDisplayValue();
        }
    } else if (const FadeClass* const fade = FindFade(buffer, {})) {
        found = {fade->GetDisplayValue(), fade->state};
    } else {
        return {};
    }
    // A reference that can't be followed stays as it was, since the resolver hands back the value
    // it was given.
    if (isResolved) found.value = ResolveValueReference(found.value).value;
    return found;
}

std::uint32_t AttributeClass::GetBufferFlags(Handle buffer) const {
    const FadeClass* const manual = FindFade(buffer, manualSource);
    const bool isGoing = manual != nullptr && manual->isReleasing && !manual->IsComplete();
    if (IsOnStage(buffer)) {
        // While the programmer's fade is on its way out, the last evaluation may still carry his
        // flags. They are taken off so that the value no longer counts as held.
        return isGoing ? lastFlags & ~ValueFlag::OfProgrammer : lastFlags;
    }
    return manual == nullptr || manual->isReleasing ? 0 : manual->state;
}

bool AttributeClass::TestManualFadeFlags(Handle buffer, std::uint32_t mask) const {
    const FadeClass* const manual = FindFade(buffer, manualSource);
    // FindFade also accepts a fade that was released from this source, so being found doesn't
    // prove that it is the programmer's.
    return manual != nullptr && manual->IsManual() && (manual->state & mask) != 0;
}

QString AttributeClass::GetValueText(std::int32_t value, bool withGel, bool isDetailed) {
    const LibraryTypeAttribute* const definition = GetLibraryDefinition();
    if (definition == nullptr) return {};
    const ProfileClass* const profile = options == nullptr ? nullptr : PtrMapClass::Find(profilePool, options->profile);
    const auto make = [&] { return definition->ValueText(value, profile, withGel, isDetailed); };
    // The label of a cue or look may change at any time.
    if (RefersToItem(value)) return make();
    // A text is found again only when value, profile and both options agree; one value shown with
    // and without its gel takes two of the five entries.
    const ValueTextCache::Key key{value, profile == nullptr ? Handle() : profile->handle, {withGel, isDetailed}};
    if (texts == nullptr) texts = std::make_unique<ValueTextCache>();
    if (const QString* const known = texts->Find(key)) return *known;
    const QString text = make();
    texts->Insert(key, text);
    return text;
}

QString AttributeClass::GetBufferValueText(Handle buffer, bool withGel, bool isDetailed) {
    if (fixture == nullptr) return {};
    // The colour model has no number of its own to show: it is read from the model bits in the
    // first colour component. When these are empty, the show's default model stands in.
    const AttributeClass* const colour =
        GetAttributeIndex() == colorModelId ? fixture->GetAttribute(firstColorId) : nullptr;
    if (colour != nullptr) {
        std::int32_t value = ValueInBuffer(*colour, buffer, &AttributeData::liveValue);
        if ((value & colorModelMask) == 0 && showSettings != nullptr) value = showSettings->defaultColourModel;
        return GetValueText(ColorModelToLibraryValue(value), withGel, isDetailed);
    }
    return GetValueText(ValueInBuffer(*this, buffer, &AttributeData::liveValue), withGel, isDetailed);
}

ResolvedValue AttributeClass::ResolveValueReference(std::int32_t value) const {
    constexpr int mostSteps = 10;
    ResolvedValue result{value, {}, false};
    // Items can refer to one another in a circle, so the steps are limited: a chain of ten
    // references is resolved, one of eleven is not. Each failure returns the value first given,
    // never one from halfway.
    for (int step = 0; RefersToItem(result.value); ++step) {
        if (step == mostSteps) return {value, result.item, false};
        const Handle item(static_cast<std::uint32_t>(result.value));
        const auto recorded = recordedItems->GetRecorded(item, handle);
        if (!recorded) return {value, result.item, false};
        // Only the first item is kept: for a cue that refers to a look, this is the cue.
        if (!result.item) result.item = item;
        // A recorded colour goes before a recorded value and ends the search, as it is converted
        // for this attribute directly.
        if (recorded->colour && CanShowColour()) {
            const std::optional<std::int32_t> own = ValueForColour(*recorded->colour, result.value);
            return {own.value_or(value), result.item, own.has_value()};
        }
        if (!recorded->value) return {value, result.item, false};
        result.value = *recorded->value;
    }
    result.value = MapWheelValue(*this, result.value);
    // A number that is no valid colour becomes level 0 in the CMY model, which takes nothing from
    // the light, and still counts as resolved.
    if (IsColorComponent(GetAttributeId()) && !IsValidColorComponent(result.value)) {
        result.value = static_cast<std::int32_t>(ColorModel::Cmy);
    }
    result.isResolved = true;
    return result;
}

bool AttributeClass::CanShowColour() const { return IsColorComponent(GetAttributeId()) || GetAttributeId() == gelId; }

/// What the attribute must be to show a look's colour: a component of it, or the place of the nearest gel on a
/// scroller.
std::optional<std::int32_t> AttributeClass::ValueForColour(QRgb colour, std::int32_t reference) const {
    // Scales 0 to 255 onto 0 to 100000, rounding down: 128 becomes 50196. The product stays far
    // below the limit of an int.
    const auto level = [](int byte) { return byte * 100000 / 255; };
    const ColorTriple rgb{level(qRed(colour)), level(qGreen(colour)), level(qBlue(colour))};
    if (GetAttributeId() == gelId) {
        if (GetLibraryDefinition() == nullptr) return reference;
        const ProfileClass* const scroll =
            options == nullptr ? nullptr : PtrMapClass::Find(profilePool, options->profile);
        // Without a scroll there are no gels to compare, so the attribute goes to 0.
        if (scroll == nullptr) return 0;
        return scroll->FindClosestGel(colour, [](const QString& name) -> std::optional<QRgb> {
            const GelEntry* const gel = FindGel(name);
            return gel == nullptr ? std::nullopt : std::optional(gel->colour);
        });
    }
    if (fixture != nullptr && GetColorAttributes(*fixture)) return ComponentFromRgb(*this, liveBuffer, rgb);
    engineLog.Write("not a mapped color" + SourcePlace(), LogCode::CriticalSoftware);
    // CanShowColour and the branch for gels leave only colour components here, which keeps the
    // index between 0 and 2. The level then carries the RGB model in the same number.
    const int own = std::array{rgb.a, rgb.b, rgb.c}[GetAttributeId() - firstColorId];
    return own | static_cast<int>(ColorModel::Rgb);
}
