/*
 * Builds the library record of one fixture type from its lines of text. The constructor takes the
 * heading, Read collects channels with their functions, and Write turns them into rows, attributes
 * and encoder pages. A function is what a channel does for one attribute: a curve from values to
 * DMX, its ranges and its slots. Making the rows also fills modes_ and conditions_, from which the
 * implied attributes and the pages are then made, so Write has to keep that order.
 */
#include "TypeSource.h"

#include <algorithm>

#include "core/NumberText.h"

namespace {
constexpr std::uint32_t whiteId = 39, amberId = 40, uvId = 50, limeId = 43;
constexpr std::uint32_t positionPathId = 51, emitterMixId = 7 << 8 | colorWheelModeId;
constexpr std::int32_t switchHome = 0x7D000000;
constexpr std::int32_t full = 100000;

bool IsWheel(std::uint32_t id) { return DefinitionOf(id) == goboWheelId || DefinitionOf(id) == colorWheelId; }
/// Light of a colour of its own, which nothing dims but the level of that colour.
bool IsEmitter(std::uint32_t id) { return DefinitionOf(id) == whiteId || id == amberId || id == uvId || id == limeId; }

// The half goes away from zero, so that cutting off the fraction leaves the nearest thousandth:
// 12.3456 becomes 12346.1 and then 12346, and -1.5 becomes -1500.5 and then -1500.
std::int32_t Thousandths(double value) { return Saturate(value * 1000 + (value < 0 ? -0.5 : 0.5)); }

LibraryValueRange MakeRange(const AttributeWord& word, const QString& name, std::int32_t from, std::int32_t to) {
    return {name, false, from, to, word.step, word.step / 10};
}
}  // namespace

// Cyan, magenta and yellow share the numbers of red, green and blue, since they take away the same
// part of the light; the last field tells the two kinds apart. Channels point into this table.
const TypeSource::Component TypeSource::components[6] = {{"Red", 1, true},      {"Green", 2, true},
                                                         {"Blue", 3, true},     {"Cyan", 1, false},
                                                         {"Magenta", 2, false}, {"Yellow", 3, false}};

TypeSource::TypeSource(const Vocabulary& vocabulary, SourceLine& line) : vocabulary_(vocabulary), line_(line) {
    // The number fills the lower 24 bits and can't reach the top byte: type 12 becomes 0x1B00000C.
    constexpr std::uint32_t firstType = 0x1B000000;
    handle_ = Handle(firstType + static_cast<std::uint32_t>(line.TakeInt("a number", 1, 0xFFFFFF)));
    const QString maker = line.TakeWord("a maker");
    const auto makerId = vocabulary.FindMaker(maker);
    if (!makerId) line.Fail(QString("there is no maker \"%1\"").arg(maker));
    type_.handle = handle_;
    type_.manufacturerId = static_cast<std::int32_t>(*makerId);
    type_.model = line.TakeWord("a model");
    type_.modeName = line.TakeWord("a mode");
    line.ExpectEnd();
}

// --- Reading ---

bool TypeSource::Read(SourceLine& line) {
    if (line.TakeIf("part")) {
        // Holds for the channels that follow, until the next such line. Channel numbers are
        // compared within a part only, so each part may start at 1 again.
        part_ = line.TakeInt("a part", 1, LibraryFixtureData::partCount);
    } else if (line.TakeIf("undimmed")) {
        // Counts for the whole type wherever the line stands, since Write looks at it after
        // everything is read.
        isUndimmed_ = true;
    } else if (line.TakeIf("at")) {
        ReadSpan(line);
    } else if (line.Peek().front().isDigit()) {
        ReadChannel(line);
    } else {
        // Nothing has been taken yet, so the caller can still name the first word in its error.
        return false;
    }
    line.ExpectEnd();
    return true;
}

void TypeSource::ReadChannel(SourceLine& line) {
    constexpr int lastChannel = 512;
    const QStringList numbers = line.TakeWord("a channel").split('+');
    // A word that is no number becomes 0, which the checks below reject. A fine channel of 0 means
    // that the channel has 8 bits.
    Channel channel{line, {}, part_, numbers.front().toInt(), numbers.size() > 1 ? numbers[1].toInt() : 0};
    const bool isPair = numbers.size() == 2 && channel.fineChannel >= 1 && channel.fineChannel <= lastChannel;
    if (channel.channel < 1 || channel.channel > lastChannel || (numbers.size() > 1 && !isPair)) {
        line.Fail("a channel is written as 5, or as 5+6 when it has 16 bits");
    }
    for (const Channel& other : channels_) {
        for (const int number : {channel.channel, channel.fineChannel}) {
            if (number == 0 || other.part != part_) continue;
            if (number == other.channel || number == other.fineChannel) {
                line.Fail(QString("channel %1 is taken").arg(number));
            }
        }
    }
    channel.name = line.TakeWord("what the channel does");
    const auto component = std::ranges::find_if(components, [&](const auto& c) { return channel.name == c.name; });
    if (component != std::end(components)) {
        channel.component = component;
        // A component ends here without values or functions; anything more on its line is refused
        // by ExpectEnd in Read.
        channels_.push_back(channel);
        return;
    }
    const AttributeWord* const attribute = vocabulary_.FindAttribute(channel.name);
    if (attribute == nullptr) line.Fail(QString("there is no attribute \"%1\"").arg(channel.name));
    if (!line.AtEnd()) {
        const int greatest = channel.fineChannel == 0 ? 0xFF : 0xFFFF;
        const std::int32_t from = Thousandths(line.TakeNumber("a value"));
        const std::int32_t to = Thousandths(line.TakeNumber("a second value"));
        Function& function = GetFunction(channel, *attribute);
        // The two values lie at the ends of the channel: 5+6 Pan -270 270 gives the points -270000
        // at 0 and 270000 at 65535. Since lastDmx then stands at the top, no span can follow below
        // this channel.
        function.curve = {{from, 0}, {to, greatest}};
        function.ranges = {MakeRange(*attribute, attribute->name, from, to)};
        channel.lastDmx = greatest;
    }
    channels_.push_back(channel);
}

/// What the values of a span of DMX values do: a slot of a wheel, a span of values, or another attribute.
void TypeSource::ReadSpan(SourceLine& line) {
    if (channels_.empty() || channels_.back().component != nullptr) line.Fail("this belongs under a channel");
    Channel& channel = channels_.back();
    // Spans have to be written in rising order and can't overlap, as each begins above the end of
    // the one before. Gaps between them are allowed.
    const std::pair<int, int> dmx =
        line.TakeRange("a DMX value", channel.lastDmx + 1, channel.fineChannel == 0 ? 0xFF : 0xFFFF);
    channel.lastDmx = dmx.second;
    const AttributeWord* attribute = vocabulary_.FindAttribute(channel.name);
    // What follows the DMX values decides. A number is a value of the channel's own attribute, as
    // in "at 10-19 0 100". A word with a number after it names another attribute, and a word
    // without one names a slot.
    if (!line.IsNumberNext()) {
        const QString name = line.TakeWord("a value");
        if (!line.IsNumberNext()) return AddSlot(GetFunction(channel, *attribute), line, name, dmx);
        attribute = vocabulary_.FindAttribute(name);
        if (attribute == nullptr) line.Fail(QString("there is no attribute \"%1\"").arg(name));
    }
    Function& function = GetFunction(channel, *attribute);
    const std::int32_t from = Thousandths(line.TakeNumber("a value"));
    // A single value holds for the whole span, so both points of the curve get it.
    const std::int32_t to = line.IsNumberNext() ? Thousandths(line.TakeNumber("a second value")) : from;
    const QString name = line.AtEnd() ? attribute->name : line.TakeWord("a name");
    function.curve.push_back({from, dmx.first});
    function.curve.push_back({to, dmx.second});
    function.ranges.push_back(MakeRange(*attribute, name, from, to));
}

TypeSource::Function& TypeSource::GetFunction(Channel& channel, const AttributeWord& attribute) {
    // Attributes are told apart by address, so the vocabulary must keep its words in place.
    // Several spans for one attribute end up in one function and share its curve.
    const auto found = std::ranges::find(channel.functions, &attribute, &Function::attribute);
    return found != channel.functions.end() ? *found : channel.functions.emplace_back(Function{&attribute, {}, {}, {}});
}

void TypeSource::AddSlot(Function& function, const SourceLine& line, const QString& name, std::pair<int, int> dmx) {
    const auto entry = vocabulary_.FindSlotEntry(*function.attribute, name);
    if (!entry) line.Fail(QString("\"%1\" can't be \"%2\"").arg(function.attribute->name, name));
    function.slotEntries.push_back(*entry);
    // Slots count from 1 in the order they are written, in thousandths. If the second slot lies at
    // 10-19, it adds the points 2000 at 10 and 2000 at 19.
    const auto slot = static_cast<std::int32_t>(function.slotEntries.size()) * 1000;
    function.curve.push_back({slot, dmx.first});
    function.curve.push_back({slot, dmx.second});
    // A wheel gets a single range over all its slots instead, which AddAttribute makes once their
    // number is known.
    if (!IsWheel(function.attribute->id)) {
        function.ranges.push_back(MakeRange(*function.attribute, name, *entry, *entry));
    }
}

// --- Building ---

void TypeSource::Write(ShowFileStream& stream) {
    if (channels_.empty()) line_.Fail("the type has no channels");
    for (Channel& channel : channels_) {
        if (channel.component != nullptr) {
            AddMixRows(channel);
            continue;
        }
        const AttributeWord& own = *vocabulary_.FindAttribute(channel.name);
        Function& first = GetFunction(channel, own);
        // With neither values nor spans of its own, the attribute runs over the whole channel, 0
        // to 100000 across 0 to 255 or 65535.
        if (first.curve.empty()) {
            first.curve = {{0, 0}, {full, channel.fineChannel == 0 ? 0xFF : 0xFFFF}};
            first.ranges = {MakeRange(own, own.name, 0, full)};
        }
        for (const Function& function : channel.functions) AddRows(channel, function);
    }
    // Has to be settled before AddImpliedAttributes, which gives an intensity to any type that
    // lacks one; afterwards this would be true for every type.
    type_.dimsItself = isUndimmed_ || IsDimmedByColors() || type_.attributes.contains(intensityId);
    AddImpliedAttributes();
    AddEncoderPages();
    type_.WriteRecord(stream);
}

/// With no dimmer, the levels of the colours dim the lamp.
bool TypeSource::IsDimmedByColors() const {
    const auto isDimmer = [](const Function& function) { return function.attribute->id == intensityId; };
    const auto isEmitter = [](const Function& function) { return IsEmitter(function.attribute->id); };
    bool hasEmitters = false;
    for (const Channel& channel : channels_) {
        // The name is checked as well, because a plain Intensity channel gets its function only
        // when Write reaches it. With Red on channel 1 and Intensity on channel 2, the rows of Red
        // are made while Intensity still has none.
        if (channel.name == "Intensity" || std::ranges::any_of(channel.functions, isDimmer)) return false;
        // Only components that add light count here; cyan, magenta and yellow merely filter the
        // light of a lamp.
        hasEmitters = hasEmitters || (channel.component != nullptr && channel.component->isAdded) ||
                      std::ranges::any_of(channel.functions, isEmitter);
    }
    return hasEmitters;
}

void TypeSource::AddMixRows(const Channel& channel) {
    const Component& component = *channel.component;
    const std::int32_t without = component.isAdded ? 255000 : 0;
    const std::int32_t dimming = IsDimmedByColors() ? 1000 : 0;
    LibraryChannel row;
    row.kind = ChannelKind::ColorMix;
    row.attributeIds = {colorModelId, firstColorId, firstColorId + 1, lastColorId};
    // Adding and filtering colours get the same two ends in opposite order. Red without a dimmer
    // gives 1000, 1000, 255000, 0, 0; cyan beside a dimmer gives 1000, 0, 0, 255000, 0.
    row.values = {component.number * 1000, dimming, without, 255000 - without, 0};
    AddRow(channel, channel.channel, row);
    if (channel.fineChannel == 0) return;
    // The fine row differs from the coarse one in this last value alone.
    row.values.back() = 1000;
    AddRow(channel, channel.fineChannel, row);
}

void TypeSource::AddRows(const Channel& channel, const Function& function) {
    LibraryChannel row;
    row.attributeIds = {function.attribute->id};
    row.conditions[0] = MakeCondition(channel, function);
    // Kept for AddPages, which leaves out attributes that have nothing to do in a mode.
    conditions_[function.attribute->id] = row.conditions[0];
    auto curve = function.curve;
    // Rows list their points by rising value, whatever order the text has: "at 0-255 100 0"
    // becomes 0 at 255, then 100000 at 0. The sort must be stable, so that the two points of a
    // slot, equal in value, keep their lower DMX value first.
    std::ranges::stable_sort(curve, {}, &std::pair<std::int32_t, int>::first);
    if (curve.size() == 1) curve.push_back(curve.front());
    row.values = {1000};
    // Value and DMX alternate, both in thousandths: a full 8-bit channel ends up as 1000, 0, 0,
    // 100000, 255000.
    for (const auto& [value, dmx] : curve) {
        row.values.push_back(value);
        row.values.push_back(dmx * 1000);
    }
    const bool isDimmed = IsEmitter(function.attribute->id) && IsDimmedByColors();
    if (channel.fineChannel == 0) {
        row.kind = isDimmed ? ChannelKind::DimmedByte : ChannelKind::Byte;
        AddRow(channel, channel.channel, row);
    } else {
        row.kind = isDimmed ? ChannelKind::DimmedCoarse : ChannelKind::Coarse;
        AddRow(channel, channel.channel, row);
        row.kind = isDimmed ? ChannelKind::DimmedFine : ChannelKind::Fine;
        AddRow(channel, channel.fineChannel, row);
    }
    AddAttribute(*function.attribute, function);
}

void TypeSource::AddRow(const Channel& channel, int number, LibraryChannel row) {
    row.name = number == channel.fineChannel ? channel.name + " Fine" : channel.name;
    row.part = channel.part;
    row.channel = number;
    // Rows are numbered from 1 within their part and channel. A channel with three functions gets
    // rows 1, 2 and 3 but adds only one to channelCount, through its first row.
    row.row = 1 + static_cast<int>(std::ranges::count_if(type_.channels, [&](const LibraryChannel& other) {
                  return other.part == row.part && other.channel == number;
              }));
    type_.channelCount += row.row == 1;
    type_.channels.push_back(row);
}

/// On a channel that does several things, modes tell which of them counts. What belongs to no mode counts in all that
/// the others leave; the one at home stands first, for whoever reads DMX takes that.
LibraryAttributeCondition TypeSource::MakeCondition(const Channel& channel, const Function& function) {
    // A function that has the channel to itself always counts and needs no condition.
    if (channel.functions.size() < 2) return {};
    using enum LibraryConditionTerm::Test;
    LibraryAttributeCondition condition;
    // A condition can ask about one attribute only, so all modes on a channel must belong to the
    // same one. Each mode met here is also noted in modes_, from which AddModes later makes the
    // mode attribute.
    const auto belongTo = [&](const AttributeWord& word) {
        if (condition.attributeId != 0 && condition.attributeId != word.modeAttribute) {
            channel.line.Fail("what the channel does belongs to modes of different attributes");
        }
        condition.attributeId = word.modeAttribute;
        modes_[word.modeAttribute].insert(word.mode);
    };
    if (function.attribute->modeAttribute != 0) {
        belongTo(*function.attribute);
        condition.terms = {{Equal, function.attribute->mode, true}};
        return condition;
    }
    std::set<std::int32_t> taken;
    for (const Function& other : channel.functions) {
        if (&other == &function) continue;
        // Of the functions on a channel at most one may lack a mode, as nothing would tell two of
        // them apart.
        if (other.attribute->modeAttribute == 0) {
            channel.line.Fail(QString("\"%1\" and \"%2\" have no modes that tell them apart")
                                  .arg(function.attribute->name, other.attribute->name));
        }
        belongTo(*other.attribute);
        taken.insert(other.attribute->mode);
    }
    const AttributeWord& modes = vocabulary_.GetAttribute(condition.attributeId);
    // Collects the modes that no other function claims. With modes 0, 1 and 2, home at 0 and 1
    // taken, the terms are 0 and 2.
    for (const ModeWord& mode : modes.modes) {
        if (taken.contains(mode.value)) continue;
        const auto place = mode.value == modes.home ? condition.terms.begin() : condition.terms.end();
        condition.terms.insert(place, {Equal, mode.value, false});
    }
    if (condition.terms.empty()) channel.line.Fail(QString("no mode is left for \"%1\"").arg(channel.name));
    // Set only after the loop, since the home mode may be put in front of terms that were added
    // before it.
    condition.terms.front().isAnd = true;
    return condition;
}

void TypeSource::AddAttribute(const AttributeWord& word, const Function& function) {
    LibraryTypeAttribute attribute;
    attribute.id = word.id;
    attribute.name = word.name;
    attribute.groupKey = word.group;
    attribute.homeValue = word.home;
    attribute.ranges = function.ranges;
    if (IsWheel(word.id)) {
        attribute.modeIds = function.slotEntries;
        // A wheel with 8 slots runs from 1000 to 8000, matching the slot numbers that AddSlot puts
        // into the curve.
        const auto last = static_cast<std::int32_t>(function.slotEntries.size()) * 1000;
        attribute.ranges = {MakeRange(word, word.name, 1000, last)};
        ++(DefinitionOf(word.id) == colorWheelId ? type_.colorWheelCount : type_.goboWheelCount);
    } else if (!function.slotEntries.empty()) {
        attribute.homeValue = switchHome;
    }
    // Spans on one channel share a function, so a clash comes from a second channel or from an
    // attribute that is implied. The error names the line of the type's heading.
    if (!type_.attributes.try_emplace(word.id, attribute).second) {
        line_.Fail(QString("two channels do \"%1\"").arg(word.name));
    }
}

/// What comes with others and needs no channel.
void TypeSource::AddImpliedAttributes() {
    const auto has = [&](std::uint32_t id) { return type_.attributes.contains(id); };
    const auto allModes = [&](std::uint32_t id) {
        std::set<std::int32_t> modes;
        for (const ModeWord& mode : vocabulary_.GetAttribute(id).modes) modes.insert(mode.value);
        AddModes(id, modes);
    };
    if (!has(intensityId)) AddSimpleAttribute(intensityId, 0, full);
    // Only the modes that the channels use are offered, besides the one at home; the attributes
    // below get all of theirs.
    for (const auto& [id, used] : modes_) AddModes(id, used);
    if (has(panId) && has(tiltId)) allModes(positionPathId);
    type_.mixesColor =
        std::ranges::any_of(channels_, [](const Channel& channel) { return channel.component != nullptr; });
    if (!type_.mixesColor) return;
    for (std::uint32_t id = firstColorId; id <= lastColorId; ++id) AddSimpleAttribute(id, 0, full);
    allModes(colorModelId);
    if (!has(whiteId) && !has(amberId)) return;
    constexpr std::int32_t warmest = 2800000, coldest = 9000000;
    allModes(emitterMixId);
    // The limits are in thousandths, 2800 to 9000. A channel that sets the colour temperature
    // itself keeps its own range.
    if (!has(colorTemperatureId)) AddSimpleAttribute(colorTemperatureId, warmest, coldest);
}

void TypeSource::AddSimpleAttribute(std::uint32_t id, std::int32_t from, std::int32_t to) {
    const AttributeWord& word = vocabulary_.GetAttribute(id);
    AddAttribute(word, {&word, {}, {MakeRange(word, word.name, from, to)}, {}});
}

/// An attribute that stands in one of some modes; the one where it is at home is always among them.
void TypeSource::AddModes(std::uint32_t id, const std::set<std::int32_t>& modes) {
    const AttributeWord& word = vocabulary_.GetAttribute(id);
    Function function{&word, {}, {}, {}};
    for (const ModeWord& mode : word.modes) {
        // Going through the vocabulary's modes keeps their order there, which the sorted set would
        // lose.
        if (mode.value != word.home && !modes.contains(mode.value)) continue;
        function.ranges.push_back(MakeRange(word, mode.name, mode.value, mode.value));
    }
    AddAttribute(word, function);
}

void TypeSource::AddEncoderPages() {
    std::map<std::uint32_t, int> pages;
    for (const auto& [key, group] : vocabulary_.groups()) {
        const auto isInGroup = [&](const auto& attribute) { return attribute.second.groupKey == key; };
        if (std::ranges::none_of(type_.attributes, isInGroup)) continue;
        type_.groups[key] = group;
        if (group.family == intensityFamily) continue;
        // Pages are counted per family, starting at 0, so groups of one family continue each
        // other's numbers.
        int& page = pages[group.family];
        const auto modeAttribute = std::ranges::find_if(
            modes_, [&](const auto& used) { return vocabulary_.GetAttribute(used.first).group == key; });
        if (modeAttribute == modes_.end()) {
            page += AddPages(group, page + 1, nullptr);
            continue;
        }
        // What a mode leaves nothing to do makes room for others: its pages take the places of each other.
        const AttributeWord& word = vocabulary_.GetAttribute(modeAttribute->first);
        int most = 0;
        for (const ModeWord& mode : word.modes) {
            const bool isUsed = mode.value == word.home || modeAttribute->second.contains(mode.value);
            // Every mode starts at the same page, and the longest decides where the next group
            // begins. If page is 3 and two modes fill one and two pages, they take page 4 and
            // pages 4 and 5, and the next group starts at 6.
            if (isUsed) most = std::max(most, AddPages(group, page + 1, &mode));
        }
        page += most;
    }
}

/// The attributes of a group, four a page, as far as a mode of the group leaves them something to do. Returns how many
/// pages they fill.
int TypeSource::AddPages(const LibraryAttributeGroup& group, int firstPage, const ModeWord* mode) {
    std::vector<std::uint32_t> ids;
    LibraryAttributeCondition condition;
    for (const AttributeWord& word : vocabulary_.attributes()) {
        if (word.group != group.key || !type_.attributes.contains(word.id)) continue;
        const auto own = conditions_.find(word.id);
        // Attributes without a condition on record, such as the implied ones, are shown in every
        // mode.
        if (mode == nullptr || own == conditions_.end() || own->second.Matches(mode->value)) ids.push_back(word.id);
        // The mode doesn't say whose it is, so the attribute it belongs to is recognised by having
        // a mode of that name. The pages then show only while that attribute stands in this mode.
        if (mode == nullptr || word.FindMode(mode->name) == nullptr) continue;
        condition = {word.id, {{LibraryConditionTerm::Test::Equal, mode->value, true}}, nowhere};
    }
    constexpr std::size_t encoders = 4;
    int page = firstPage;
    // Six attributes from page 3 on put four on page 3 and two on page 4, and the method returns
    // 2. With no attributes there is no page and it returns 0.
    for (std::size_t first = 0; first < ids.size(); first += encoders) {
        LibraryEncoderPage encoderPage;
        encoderPage.name = group.name;
        encoderPage.family = group.family;
        encoderPage.page = page++;
        // Page numbers recur among modes and families, so a number running through the whole type
        // serves as the key.
        encoderPage.variant = static_cast<std::int32_t>(type_.encoderPages.size());
        encoderPage.conditions[0] = condition;
        std::copy_n(ids.begin() + static_cast<std::ptrdiff_t>(first), std::min(encoders, ids.size() - first),
                    encoderPage.attributeIds.begin());
        type_.encoderPages[static_cast<std::uint32_t>(encoderPage.variant)] = encoderPage;
    }
    return page - firstPage;
}
