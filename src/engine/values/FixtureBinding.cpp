/*
 * Ties fixtures to the types of the open library and works out which attributes matter to which
 * output. RebuildLibraryAssignments drives it: ApplyLibraryType first sets boundType and the list
 * of attributes for each fixture, then the link hook has the outputs registered through
 * FeedOutput, which reads the channel rows of boundType. At the end the attributes go on the
 * active list and full passes are requested. Meets tests the conditions of a type against the
 * values in a buffer, or against what the fades ask for on stage.
 */
#include <algorithm>

#include "library/LibraryFileClass.h"
#include "records/ShowSettings.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"
#include "values/FixtureClass.h"
#include "values/FullPass.h"

namespace {
constexpr std::int32_t firstMode = 1000;

/// A value that the attribute can have: the given one, or the start of its first range.
std::int32_t FitIntoRanges(const LibraryTypeAttribute& entry, std::int32_t value) {
    const auto contains = [&](const LibraryValueRange& range) { return range.Contains(value); };
    // A value outside all ranges becomes the start of the first one listed, not of the nearest:
    // with 0 to 1000 and 5000 to 6000, 4900 becomes 0. Without ranges any value is accepted.
    return entry.ranges.empty() || std::ranges::any_of(entry.ranges, contains) ? value : entry.ranges.front().fromValue;
}

void ApplyEntry(AttributeClass& attribute, const LibraryTypeAttribute& entry,
                const LibraryAttributeDefinition& definition) {
    attribute.family = static_cast<AttributeFamily>(definition.family);
    attribute.valueMode = static_cast<std::uint8_t>(entry.mode);
    // The type's own home value wins; libraryDefault marks that it has none, and the general
    // definition of the attribute is used.
    attribute.defaultValue = entry.homeValue == libraryDefault ? definition.defaultValue : entry.homeValue;
    attribute.highlightValue = definition.highlightValue;
    // In switch mode both values become 1000, whatever the library says. Otherwise the wheel
    // mapping comes before the ranges, so the mapped value is the one that is fitted.
    for (std::int32_t* value : {&attribute.defaultValue, &attribute.highlightValue}) {
        *value = entry.mode == ValueMode::Switch ? firstMode : FitIntoRanges(entry, MapWheelValue(attribute, *value));
    }
}

/// The value that the programmer's fade has, or else another fade.
std::int32_t ValueOfFades(const AttributeClass& attribute) {
    const FadeClass* const fade = attribute.FindFade(liveBuffer, {});
    return fade == nullptr ? attribute.finalValue : fade->GetValue();
}

/// Converts a colour to the model that the show prefers, and notes that model in the attribute that names it.
void UseModelOfShow(const FixtureClass& fixture, std::int32_t AttributeData::*value) {
    const ColorAttributes colors = GetColorAttributes(fixture);
    if (!colors) return;
    const ColorModel model =
        showSettings == nullptr ? ColorModel::Cmy : static_cast<ColorModel>(showSettings->defaultColourModel);
    // The model is read from the bits in component a alone and taken to hold for all three.
    const ColorModel own = static_cast<ColorModel>(colors.a->*value & colorModelMask);
    const ColorTriple colour = ConvertColorModel(own, model, {colors.a->*value, colors.b->*value, colors.c->*value});
    colors.a->*value = colour.a;
    colors.b->*value = colour.b;
    colors.c->*value = colour.c;
    // A fixture without a model attribute still has its components converted.
    if (AttributeClass* const modelAttribute = fixture.GetAttribute(colorModelId)) {
        modelAttribute->*value = ColorModelToLibraryValue(static_cast<std::int32_t>(model));
    }
}
}  // namespace

// Existing attributes are reused through AddAttribute, so binding again changes their library
// fields and doesn't make new ones. The new list follows the order of the type.
void FixtureClass::ApplyLibraryType() {
    const LibraryFixtureClass* const type = GetType();
    boundType = fixtureLibrary == nullptr ? nullptr : type;
    // Without a type, only the intensity is wanted, so the fixture works as a plain dimmer.
    const auto wanted = boundType == nullptr ? std::vector<std::uint32_t>{intensityId} : boundType->fixtureAttributes;
    std::vector<AttributeClass*> kept;
    for (const std::uint32_t id : wanted) {
        AttributeClass* const attribute = AddAttribute(id);
        kept.push_back(attribute);
        const LibraryTypeAttribute* const entry = boundType == nullptr ? nullptr : boundType->FindAttribute(id);
        const LibraryAttributeDefinition* const definition =
            entry == nullptr ? nullptr : fixtureLibrary->FindAttributeDefinition(id);
        // An attribute that the type or the library doesn't define keeps the family, mode and
        // defaults it already has.
        if (definition != nullptr) ApplyEntry(*attribute, *entry, *definition);
    }
    // AddAttribute has appended the new ones to the old list, so this loop meets both and takes
    // leave of those not in the new list. The intensity pointer is cleared first, or it would
    // outlive its attribute's place in the fixture.
    for (AttributeClass* attribute : attributes) {
        if (std::ranges::find(kept, attribute) != kept.end()) continue;
        if (attribute == intensity) intensity = nullptr;
        attribute->LeaveFixture();
    }
    attributes = std::move(kept);
    for (AttributeClass* attribute : attributes) attribute->texts.reset();
    // The conversion needs all three components with their library values, so it waits until each
    // attribute has been filled in.
    for (const auto value : {&AttributeData::defaultValue, &AttributeData::highlightValue}) {
        UseModelOfShow(*this, value);
    }
    CompactOptionRecords();
}

bool FixtureClass::Meets(const LibraryConditions& conditions, Handle buffer, bool byFades) const {
    // No conditions at all counts as met, and so does one with attribute 0. A place that the
    // fixture doesn't have fails.
    return std::ranges::all_of(conditions, [&](const LibraryAttributeCondition& condition) {
        if (condition.attributeId == 0) return true;
        const AttributeClass* const attribute = AttributeAt(condition.place);
        if (attribute == nullptr) return false;
        const bool isAsked = byFades && buffer == liveBuffer;
        return condition.Matches(isAsked ? ValueOfFades(*attribute) : ValueInBuffer(*attribute, buffer));
    });
}

void FixtureClass::FeedOutput(int output, int part, int channel) {
    // Ids that are 0 or that the fixture lacks are passed over, so the callers below can offer ids
    // without checking.
    const auto feed = [&](std::uint32_t id) {
        AttributeClass* const attribute = id == 0 ? nullptr : GetAttribute(id);
        if (attribute != nullptr) attribute->FeedOutput(output);
    };
    const auto rows = FindChannelRows(part, channel);
    // From here on boundType isn't null, since without it there are no rows.
    if (rows.empty()) return feed(intensityId);
    for (const LibraryChannel& row : rows) {
        for (const std::uint32_t id : row.attributeIds) feed(id);
        for (const LibraryAttributeCondition& condition : row.conditions) feed(condition.attributeId);
        const std::uint32_t first = row.attributeIds.front();
        // The patch may swap pan and tilt.
        if (first == panId || first == tiltId) feed(first == panId ? tiltId : panId);
        const bool isMixed = boundType->mixModeAttribute != 0 &&
                             (first == boundType->amberAttribute || first == boundType->whiteAttribute);
        const bool isColor = row.kind == ChannelKind::ColorMix || row.kind == ChannelKind::ColorChanger || isMixed;
        // The test relies on the order of ChannelKind: DimmedByte and the kinds after it depend on
        // the intensity.
        if (isColor || row.kind >= ChannelKind::DimmedByte) feed(intensityId);
        if (!isColor) continue;
        for (const std::uint32_t id : {boundType->mixModeAttribute, colorTemperatureId, colorModelId}) feed(id);
        for (std::uint32_t id = firstColorId; id <= lastColorId; ++id) feed(id);
    }
}

void MapFixturesClass::RebuildLibraryAssignments() {
    // Every fixture is bound and its old outputs are cleared before the hook runs; clearing
    // afterwards would wipe the links just made.
    for (FixtureClass* fixture : fixtures_) {
        fixture->ApplyLibraryType();
        for (AttributeClass* attribute : fixture->attributes) {
            attribute->ClearOutputs();
            attribute->texts.reset();
        }
    }
    if (linkFixturesToOutputs) linkFixturesToOutputs();
    NextSequenceNumber(patchStamp);
    for (const FixtureClass* fixture : fixtures_) {
        for (AttributeClass* attribute : fixture->attributes) attributePool->AddToActiveList(*attribute, true);
    }
    RequestFullPasses(2);
    if (fixtureLibrary == nullptr) return;
    NextSequenceNumber(LibraryFileClass::changeStamp);
}
