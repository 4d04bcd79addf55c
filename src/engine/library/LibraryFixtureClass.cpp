/*
 * Turns the record of a fixture type into the tables from which it is patched and controlled.
 * Reading first takes the lists as they stand, then adds groups, attributes and pages in that
 * order, sorts the channel rows and sums up what each part holds. PlaceAttributes has to run
 * afterwards, once the library can say which attributes it knows; it gives rows and conditions
 * their places in the fixture's list of attributes. Lookups of channels are binary searches, so
 * the rows must keep their order. Writing sends only the raw lists.
 */
#include "library/LibraryFixtureClass.h"

#include <algorithm>
#include <tuple>

#include "core/ColorModel.h"
#include "core/Dmx.h"
#include "core/EngineState.h"
#include "library/LibraryFileClass.h"
#include "library/RegionalSpelling.h"
#include "records/ShowFileStream.h"

namespace {
constexpr std::int32_t switchHome = 0x7D000000;  ///< the home value by which the library marks a switch
constexpr std::uint32_t mixModeId = 7 << 8 | colorWheelModeId;

/// What the patch says of a part tells fewer families apart than the attributes themselves do.
constexpr struct {
    AttributeFamily family;
    std::initializer_list<std::uint32_t> ids;
} partFamilyIds[] = {
    {intensityFamily, {intensityId}},
    {positionFamily, {1, 2, 17, 35, 36, 51}},
    {colorFamily, {10, 11, 12, 13, 18, 23, 24, 25, 39, 40, 45, 46, 50}},
    {goboFamily, {3, 4, 5, 6, 7, 8, 20, 37, 38, 47}},
    {beamFamily, {27}},
};

// Compares the id as it is, without reducing it to its definition. 27 gives the beam family, an id
// in no list gives 0x4000, and 0 gives no family, so that an unused id adds nothing to its part.
std::uint32_t PartFamilyOfId(std::uint32_t id) {
    constexpr std::uint32_t others = 0x4000;
    if (id == 0) return 0;
    for (const auto& [family, ids] : partFamilyIds) {
        if (std::ranges::find(ids, id) != ids.end()) return family;
    }
    return others;
}

// Sorting, dropping doubles and inserting the dimmer must all use this one order, and
// FindChannelRows relies on its first two members.
auto KeyOf(const LibraryChannel& row) { return std::tuple(row.part, row.channel, row.row); }

/// Transfers a table as the list of its entries.
template <class Key, class Item>
std::vector<Item> TransferTable(ShowFileStream& stream, const std::map<Key, Item>& table) {
    // Returns the list instead of filling the table, because the entries still have to pass
    // through the Add functions, which derive the rest.
    std::vector<Item> items;
    for (const auto& [key, item] : table) items.push_back(item);
    stream(items);
    return items;
}

/// A console that mixes in other models than these does not offer them.
bool IsHiddenColorModel(const LibraryValueRange& range) {
    return range.fromValue == 0x7D014438 || range.fromValue == 0x7D014820;
}

void Derive(LibraryTypeAttribute& attribute) {
    attribute.name = ApplyRegionalSpelling(attribute.name);
    if (productMode) {
        // Comes before the loops below, so that hidden models end up neither in the limits nor
        // among the mode ids.
        std::erase_if(attribute.ranges, IsHiddenColorModel);
        if (attribute.name == "cl Space") attribute.name = "Color Space";
    }
    for (LibraryValueRange& range : attribute.ranges) {
        // A negative first number turns the signs of both: -10 and -50 become 10 and 50.
        if (attribute.id == zoomId && range.number1 < 0) {
            range.number1 = -range.number1;
            range.number2 = -range.number2;
        }
        // A reference names an entry of the library and is no amount. Taken as one, 0x7D014438
        // would push the maximum beyond two thousand million.
        if (IsValueReference(range.fromValue) || IsValueReference(range.toValue)) continue;
        attribute.minValue = std::min({attribute.minValue, range.fromValue, range.toValue});
        attribute.maxValue = std::max({attribute.maxValue, range.fromValue, range.toValue});
    }
    const std::uint32_t definition = DefinitionOf(attribute.id);
    // The marker is no value that a fixture could take, so a real home value replaces it once the
    // mode is known.
    if (attribute.homeValue == switchHome) {
        attribute.mode = ValueMode::Switch;
        attribute.homeValue = 1000;
        // Gives one id for each range, in the order of the ranges.
        for (const LibraryValueRange& range : attribute.ranges) attribute.modeIds.push_back(range.fromValue);
    } else if (definition == goboWheelId || definition == colorWheelId || definition == effectWheelId) {
        attribute.mode = ValueMode::Wheel;
    }
}

LibraryTypeAttribute MakeAlpha() {
    LibraryTypeAttribute alpha;
    alpha.id = alphaId;
    alpha.name = "Alpha";
    alpha.ranges = {{"Alpha", false, 100000, 100000, 1000, 1000}};
    alpha.homeValue = 100000;
    return alpha;
}

/// Puts what the operator turns most where the hand finds it.
void ArrangeEncoders(std::array<std::uint32_t, 4>& ids) {
    // These are copies, so each rule tests the original order. Each also sets all four anew, so
    // where several fit the last one wins.
    const auto [a, b, c, d] = ids;
    const auto is = [](std::uint32_t id, std::uint32_t definition) { return DefinitionOf(id) == definition; };
    if (is(b, goboWheelId) || is(b, effectWheelId)) ids = {a, b, d, c};
    // Zoom moves from the first encoder to the third: zoom, b, c, d become c, b, zoom, d.
    if (is(a, zoomId)) ids = {c, b, a, d};
    if (is(a, 15) && is(b, 16) && is(c, 15) && is(d, 16)) ids = {b, a, c, d};
}

/// Tells channels that carry one value between them of each other.
void PairChannels(std::vector<LibraryChannel>& rows) {
    // Pairs the upper half of a word with its lower half, or two angled positions on different
    // channels, if part and attributes are the same. An upper half on channel 3 and a lower one on
    // channel 4 get the partners 4 and 3. The inner loop goes on after a match, so several lower
    // rows can point to one upper row, which keeps the last of them.
    for (LibraryChannel& row : rows) {
        // The first angled row of a pair has already set the partner of the second, which then
        // must not search again.
        const bool isAngled = row.kind == ChannelKind::AngledPosition && row.partner == nowhere;
        if (HalfOf(row.kind) != WordHalf::Upper && !isAngled) continue;
        for (LibraryChannel& other : rows) {
            const bool fits = isAngled ? other.kind == row.kind && other.channel != row.channel
                                       : HalfOf(other.kind) == WordHalf::Lower;
            if (!fits || other.partner != nowhere || other.part != row.part || other.attributeIds != row.attributeIds) {
                continue;
            }
            row.partner = other.channel;
            other.partner = row.channel;
        }
    }
}

LibraryChannel MakeDimmer() {
    LibraryChannel dimmer;
    dimmer.name = "Intensity";
    dimmer.part = 2;
    dimmer.channel = 1;
    dimmer.row = 1;
    dimmer.kind = ChannelKind::Byte;
    dimmer.values = {1000, 0, 0, 100000, 255000};
    dimmer.attributeIds = {intensityId};
    // This row misses the loop that derives the others, so it does so here.
    dimmer.Derive();
    return dimmer;
}
}  // namespace

void LibraryAttributeGroup::Transfer(ShowFileStream& stream) { stream(key, name, family); }

void LibraryEncoderPage::Transfer(ShowFileStream& stream) {
    stream(name, family, page, variant);
    for (LibraryAttributeCondition& condition : conditions) stream(condition);
    for (std::uint32_t& id : attributeIds) stream(id);
}

QString LibraryFixtureClass::Read(ShowFileStream& stream, int, ShowObjectList*) {
    Transfer(stream);
    return {};
}

QString LibraryFixtureClass::Write(ShowFileStream& stream) {
    Transfer(stream);
    return {};
}

void LibraryFixtureClass::Transfer(ShowFileStream& stream) {
    QString unusedText;
    std::uint8_t unusedFlag = 0;
    // The unused fields still take up room in the record; without them everything behind would be
    // read from the wrong place.
    stream(model, modeName, manufacturerId, unusedText, createdTime, modifiedTime, revision, unusedFlag, unusedText);
    stream(channelCount, mixesColor, colorWheelCount, goboWheelCount, dimsItself, Zeros{127});
    // The order of these four transfers is the layout of the record, for reading as for writing.
    const auto readGroups = TransferTable(stream, groups);
    const auto readAttributes = TransferTable(stream, attributes);
    const auto readPages = TransferTable(stream, encoderPages);
    stream(channels);
    if (!stream.IsReading()) return;

    model = ApplyRegionalSpelling(model);
    modeName = ApplyRegionalSpelling(modeName);
    // Groups go first, since each attribute looks up its group and enters its id there.
    for (const LibraryAttributeGroup& group : readGroups) AddGroup(group);
    for (const LibraryTypeAttribute& attribute : readAttributes) AddAttribute(attribute);
    const auto mixes = [](const auto& attribute) { return IsColorComponent(attribute.first); };
    // Goes straight into the table, past Derive and the groups, and replaces an alpha from the
    // record. PlaceAttributes later gives it a place like any other.
    if (std::ranges::any_of(attributes, mixes)) attributes[alphaId] = MakeAlpha();
    for (const LibraryEncoderPage& page : readPages) AddPage(page);
    ArrangeChannels();
    ChooseEmitters();
}

void LibraryFixtureClass::AddGroup(LibraryAttributeGroup group) {
    group.name = ApplyRegionalSpelling(group.name);
    // Of groups with one key the last counts.
    groups[group.key] = std::move(group);
}

void LibraryFixtureClass::AddAttribute(LibraryTypeAttribute attribute) {
    // Comes first, because the names compared below are the respelled ones.
    Derive(attribute);
    if (attribute.id == mixModeId) mixModeAttribute = attribute.id;
    if (attribute.name == "Amber") amberAttribute = attribute.id;
    if (attribute.name == "White") whiteAttribute = attribute.id;
    const auto group = groups.find(attribute.groupKey);
    if (group != groups.end()) group->second.attributeIds.push_back(attribute.id);
    attributes[attribute.id] = std::move(attribute);
}

void LibraryFixtureClass::AddPage(LibraryEncoderPage page) {
    constexpr std::uint32_t families[] = {positionFamily, colorFamily, goboFamily, beamFamily, controlFamily};
    page.name = ApplyRegionalSpelling(page.name);
    ArrangeEncoders(page.attributeIds);
    const auto family = std::ranges::find(families, page.family);
    // The highest page number is the count, as pages count from 1; variants of a page don't raise
    // it. A page of another family is kept but not counted.
    if (family != std::end(families)) {
        int& count = pageCounts[static_cast<std::size_t>(family - families)];
        count = std::max(count, page.page);
    }
    // Packs the three numbers so that pages sort by family, page and variant. Family 0x10, page 2
    // and variant 1 give 0x00100201. Page and variant must stay below 256, or they would run into
    // the number above them.
    const auto key = page.family << 16 | static_cast<std::uint32_t>(page.page) << 8;
    encoderPages[key | static_cast<std::uint32_t>(page.variant)] = std::move(page);
}

/// Sorts the rows, of which the first of a place counts, and draws from them what the patch and the conversion need.
void LibraryFixtureClass::ArrangeChannels() {
    constexpr int mostChannels = networkUniverses * universeSize;
    // Must come before CountParts, which uses the part less 1 as an index into arrays of four.
    std::erase_if(channels, [](const LibraryChannel& row) {
        return row.part < 1 || row.part > partCount || row.channel < 0 || row.channel > mostChannels;
    });
    for (LibraryChannel& row : channels) row.Derive();
    // A stable sort keeps rows of one place in the order of the record, so that dropping doubles
    // leaves the first.
    std::ranges::stable_sort(channels, {}, KeyOf);
    const auto doubles = std::ranges::unique(channels, {}, KeyOf);
    channels.erase(doubles.begin(), doubles.end());
    PairChannels(channels);
    const auto hasDimmer = [](const LibraryChannel& row) {
        return row.part == 2 && std::ranges::find(row.attributeIds, intensityId) != row.attributeIds.end();
    };
    hasIntensity = std::ranges::any_of(channels, hasDimmer);
    CountParts();
    // Looks for a part that holds the intensity and nothing else, whichever of the four it is.
    const bool hasDimmerPart = std::ranges::find(partFamilies, intensityFamily) != partFamilies.end();
    if (hasIntensity || hasDimmerPart || dimsItself) return;
    // What has no dimmer can stand on one, whose output then follows the intensity.
    if (FindChannel(2, 1) != nullptr) return;
    hasIntensity = true;
    // Inserting at the lower bound keeps the rows sorted. Part 2, channel 1 is known to be free at
    // this point.
    channels.insert(std::ranges::lower_bound(channels, KeyOf(MakeDimmer()), {}, KeyOf), MakeDimmer());
    // The first count doesn't know the dimmer, so families and runs of channels are drawn again.
    CountParts();
}

void LibraryFixtureClass::CountParts() {
    // Starts afresh, since ArrangeChannels may call this twice.
    partFamilies = {};
    partChannels = {};
    for (const LibraryChannel& row : channels) {
        const auto part = static_cast<std::size_t>(row.part - 1);
        ChannelRun& run = partChannels[part];
        // A run begins as 1 to 0, which marks it as empty. Rows come sorted by channel, so the
        // first sets the start and each one moves the end: channels 3, 4 and 6 give 3 to 6, the
        // gap included.
        if (run.last < run.first) run.first = row.channel;
        run.last = row.channel;
        for (const std::uint32_t id : row.attributeIds) {
            partFamilies[part] |= PartFamilyOfId(id);
            hasPan = hasPan || id == panId;
            hasColorMix = hasColorMix || IsColorComponent(id);
        }
    }
}

void LibraryFixtureClass::ChooseEmitters() {
    // The names of these models outrank their attributes. For the others, neither white nor amber
    // gives 0, amber alone 1 and white alone 2; with both the kind stays -1.
    if (model == "VLX") {
        emitterKind = 3;
    } else if (model == "PL3" || model == "PL1") {
        emitterKind = 5;
    } else if (whiteAttribute == 0) {
        emitterKind = amberAttribute == 0 ? 0 : 1;
    } else if (amberAttribute == 0) {
        emitterKind = 2;
    }
}

void LibraryFixtureClass::PlaceAttributes(const std::function<bool(std::uint32_t id)>& isKnown) {
    // The intensity takes place 0 even if the type has no such attribute. The others follow by
    // rising id, without those that the library doesn't define.
    fixtureAttributes = {intensityId};
    for (const auto& [id, attribute] : attributes) {
        if (id != intensityId && isKnown(id)) fixtureAttributes.push_back(id);
    }
    const auto placeOf = [&](std::uint32_t id) {
        const auto place = std::ranges::find(fixtureAttributes, id);
        // An attribute that fixtures don't keep gets nowhere as its place.
        return static_cast<std::int16_t>(place == fixtureAttributes.end() ? nowhere
                                                                          : place - fixtureAttributes.begin());
    };
    for (LibraryChannel& row : channels) {
        const std::uint32_t first = DefinitionOf(row.attributeIds.front());
        const bool isCurve =
            row.kind == ChannelKind::Byte || row.kind == ChannelKind::Coarse || row.kind == ChannelKind::Fine;
        // The mix mode belongs to the whole type, so a type that has it has no simple row at all.
        row.isSimple = isCurve && row.driver == 0 && mixModeAttribute == 0 && first != panId && first != tiltId;
        std::ranges::transform(row.attributeIds, row.places.begin(), placeOf);
        for (LibraryAttributeCondition& condition : row.conditions) condition.place = placeOf(condition.attributeId);
    }
    for (auto& [key, page] : encoderPages) {
        for (LibraryAttributeCondition& condition : page.conditions) condition.place = placeOf(condition.attributeId);
    }
}

std::span<const LibraryChannel> LibraryFixtureClass::FindChannelRows(int part, int channel) const {
    const auto place = [](const LibraryChannel& row) { return std::pair(row.part, row.channel); };
    // Compares only part and channel, the leading members of the sort order, so all rows of the
    // channel come out together. The span points into the vector and ends with any change to it.
    const auto rows = std::ranges::equal_range(channels, std::pair(part, channel), {}, place);
    return {rows.begin(), rows.end()};
}

int LibraryFixtureClass::GetPartIndex(PatchPart part) const {
    // Second gives 1, Third 2 and Fourth 3: how many slots other than the intensity to count. With
    // the intensity in slot 1, Third counts slot 0, passes over slot 1 and returns 2. A slot
    // without attributes counts as one of the others too.
    int others = static_cast<int>(part) - static_cast<int>(PatchPart::Intensity);
    for (int slot = 0; slot < partCount; ++slot) {
        const bool isIntensity = partFamilies[static_cast<std::size_t>(slot)] == intensityFamily;
        if (part == PatchPart::Intensity ? isIntensity : !isIntensity && --others == 0) return slot;
    }
    return -1;
}

std::optional<LibraryFixtureClass::Span> LibraryFixtureClass::GetAttributeRange(std::uint32_t id) const {
    // Answers before the lookup, so the intensity has its 0 to 100 even in a type that doesn't
    // list it.
    if (DefinitionOf(id) == intensityId) return Span();
    const LibraryTypeAttribute* const attribute = FindAttribute(id);
    if (attribute == nullptr || attribute->ranges.empty()) return {};
    // Values of colour components carry the model's tag, which would distort the comparison; other
    // values keep all their bits.
    const std::int32_t tag = IsColorComponent(DefinitionOf(id)) ? colorModelMask : 0;
    std::int32_t least = std::numeric_limits<std::int32_t>::max();
    std::int32_t greatest = std::numeric_limits<std::int32_t>::min();
    for (const LibraryValueRange& range : attribute->ranges) {
        for (const std::int32_t value : {range.fromValue & ~tag, range.toValue & ~tag}) {
            least = std::min(least, value);
            greatest = std::max(greatest, value);
        }
    }
    // Values are in thousandths: -270000 to 270000 becomes -270 to 270.
    return Span{least / 1000.0, greatest / 1000.0};
}

LibraryFixtureClass* MapLibraryFixturesClass::FindByNames(const QString& maker, const QString& model,
                                                          const QString& mode) {
    const auto fits = [](const QString& wanted, const QString& name) {
        return wanted.isEmpty() || name.compare(wanted, Qt::CaseInsensitive) == 0;
    };
    LibraryFixtureClass* found = nullptr;
    if (fixtureLibrary == nullptr) return found;
    ForEach([&](LibraryFixtureClass& type) {
        const LibraryManufacturer* const known =
            fixtureLibrary->FindManufacturer(static_cast<std::uint32_t>(type.manufacturerId));
        const bool isModel = type.model.compare(model, Qt::CaseInsensitive) == 0;
        // The search runs through to the end, so a later match replaces an earlier one. A type
        // whose manufacturer the library doesn't list never fits, even when no maker is asked for,
        // and an empty model is no wildcard.
        if (isModel && known != nullptr && fits(maker, known->name) && fits(mode, type.modeName)) found = &type;
    });
    return found;
}
