/*
 * Fills the library's tables from lines of text, and keeps beside them the words by which later
 * lines refer to the entries. Read picks a reader by the first word of a line, and what one line
 * leaves behind serves the next: the current group for attributes, the last attribute for modes,
 * the maker and base number for gels. So a group must come before its attributes, and an attribute
 * before its modes. Home and highlight values may name entries defined further down, so they wait
 * for Finish after the last line. Readers count on Fail not returning.
 */
#include "Vocabulary.h"

#include <QDateTime>
#include <algorithm>

#include "core/ColorModel.h"

namespace {
// This comes to 16777: 16777 * 1000 = 16777000 still fits below 2^24, and 16778 would spill into
// the byte that holds the kind.
constexpr int greatestNumber = 0xFFFFFF / 1000;  // references hold numbers in thousands, in 24 bits

// The kind takes the top byte and the number in thousands the rest, so number 12 leaves 12000 in
// the low 24 bits. Callers must keep the number from 1 to greatestNumber, as nothing is masked
// here.
std::uint32_t MakeId(HandleKind kind, int number) {
    return static_cast<std::uint32_t>(kind) << 24 | static_cast<std::uint32_t>(number * 1000);
}

constexpr struct {
    const char* name;
    AttributeFamily family;
} families[] = {
    {"intensity", intensityFamily}, {"position", positionFamily}, {"color", colorFamily},
    {"gobo", goboFamily},           {"beam", beamFamily},         {"control", controlFamily},
};

/// What a gobo looks like; the first five weigh more when two are compared.
constexpr struct {
    const char* word;
    int bit;
} goboFeatures[] = {
    {"breakup", 26}, {"picture", 27}, {"lines", 28},    {"shape", 29},  {"texture", 30}, {"round", 13},
    {"square", 14},  {"star", 15},    {"triangle", 16}, {"spiral", 17}, {"leaves", 18},  {"clouds", 19},
    {"water", 20},   {"fire", 21},    {"window", 22},   {"dots", 23},
};

// The id is copied out first because the entry is moved into the table. When the id is taken, the
// earlier entry stays and the line fails.
template <class Table, class Entry>
void AddTo(Table& table, const SourceLine& line, Entry entry) {
    const std::uint32_t id = entry.id;
    if (!table.try_emplace(id, std::move(entry)).second) line.Fail("this number is taken");
}
}  // namespace

// The pointer leads into the modes of this word, so it holds only until another mode is added to
// them.
const ModeWord* AttributeWord::FindMode(const QString& modeName) const {
    const auto found = std::ranges::find(modes, modeName, &ModeWord::name);
    return found == modes.end() ? nullptr : &*found;
}

bool Vocabulary::Read(SourceLine& line) {
    constexpr struct {
        const char* word;
        void (Vocabulary::*read)(SourceLine&);
    } definitions[] = {
        {"version", &Vocabulary::ReadVersion},     {"maker", &Vocabulary::ReadMaker}, {"group", &Vocabulary::ReadGroup},
        {"attribute", &Vocabulary::ReadAttribute}, {"mode", &Vocabulary::ReadMode},   {"color", &Vocabulary::ReadColor},
        {"gels", &Vocabulary::ReadGels},           {"gobo", &Vocabulary::ReadGobo},
    };
    // The gel maker is cleared before the reader runs, so every definition ends a list of gels,
    // and ReadGels can set a new maker afterwards.
    for (const auto& [word, read] : definitions) {
        if (!line.TakeIf(word)) continue;
        gelMaker_.clear();
        (this->*read)(line);
        line.ExpectEnd();
        return true;
    }
    // Gel lines have no leading word. They start with their code, and count only while a "gels"
    // line is in force.
    if (gelMaker_.isEmpty() || !line.IsNumberNext()) return false;
    ReadGel(line);
    line.ExpectEnd();
    return true;
}

void Vocabulary::ReadVersion(SourceLine& line) {
    constexpr int oldest = 10;
    // Braces evaluate their items from left to right, so the three numbers are taken in the order
    // in which they are written.
    library_.version = {line.TakeInt("a version", oldest, 0xFF), line.TakeInt("a second number", 0, 0xFF),
                        line.TakeInt("a third number", 0, 0xFFFF)};
    const QDateTime date = QDateTime::fromString(line.TakeWord("the date") + "T00:00:00Z", Qt::ISODate);
    if (!date.isValid()) line.Fail("a date is written as 2026-12-31");
    library_.date = static_cast<std::int32_t>(date.toSecsSinceEpoch());
}

void Vocabulary::ReadMaker(SourceLine& line) {
    LibraryManufacturer maker;
    maker.id = static_cast<std::uint32_t>(line.TakeInt("a number", 1, 0xFFFF));
    maker.name = line.TakeWord("a name");
    // A maker without a second name goes by the short one in both fields.
    maker.fullName = line.AtEnd() ? maker.name : line.TakeWord("");
    AddTo(library_.manufacturers, line, maker);
}

void Vocabulary::ReadGroup(SourceLine& line) {
    LibraryAttributeGroup group;
    group.key = line.TakeInt("a number", 1, 0xFF);
    const QString word = line.TakeWord("a family");
    const auto family = std::ranges::find_if(families, [&](const auto& entry) { return word == entry.name; });
    if (family == std::end(families)) line.Fail(QString("there is no family \"%1\"").arg(word));
    group.family = family->family;
    group.name = line.TakeWord("a name");
    // Attributes that follow join this group. Keys start at 1, so that 0 can mean that no group
    // has been read.
    currentGroup_ = group.key;
    if (!groups_.try_emplace(group.key, group).second) line.Fail("this number is taken");
}

void Vocabulary::ReadAttribute(SourceLine& line) {
    if (currentGroup_ == 0) line.Fail("an attribute belongs under a group");
    AttributeWord word;
    word.group = currentGroup_;
    word.id = static_cast<std::uint32_t>(line.TakeInt("a number", 1, 0x7FF));
    word.name = line.TakeWord("a name");
    // Names must be unique over all groups, because FindAttribute searches by name alone.
    if (FindAttribute(word.name) != nullptr) line.Fail("there is an attribute of this name");

    // Several attributes can share one definition; the wheel checks use its id, so that a further
    // wheel is treated like the first.
    const std::uint32_t definitionId = DefinitionOf(word.id);
    LibraryAttributeDefinition definition;
    definition.id = definitionId;
    definition.name = word.name;
    definition.family = GetGroup(currentGroup_).family;
    if (definitionId == goboWheelId || definitionId == colorWheelId) definition.valueKind = definition.wheelSlot;
    while (!line.AtEnd()) {
        if (line.TakeIf("unit")) {
            definition.unit = line.TakeWord("a unit");
        } else if (line.TakeIf("home")) {
            // The word is appended only at the end of this method, so the present size is the
            // index it will get. An index stays right when the vector grows, where a pointer would
            // not. The line is kept for an error message in Resolve.
            pending_.push_back({line, attributes_.size(), line.TakeWord("a value"), true});
        } else if (line.TakeIf("highlight")) {
            pending_.push_back({line, attributes_.size(), line.TakeWord("a value"), false});
        } else if (line.TakeIf("step")) {
            // Values are held in thousandths: a step of 0.5 becomes 500.
            word.step = static_cast<std::int32_t>(line.TakeNumber("a step") * 1000);
        } else if (line.TakeIf("fade")) {
            definition.fadeTime = static_cast<std::int32_t>(line.TakeNumber("a time") * 1000);
        } else if (line.TakeIf("in")) {
            const QString name = line.TakeWord("a mode");
            // Only attributes already read are searched, and the first in the group that has the
            // mode wins. The owner's modes must therefore stand above this line.
            const auto owner = std::ranges::find_if(attributes_, [&](const AttributeWord& other) {
                return other.group == currentGroup_ && other.FindMode(name) != nullptr;
            });
            if (owner == attributes_.end()) line.Fail(QString("the group has no mode \"%1\"").arg(name));
            word.modeAttribute = owner->id;
            word.mode = owner->FindMode(name)->value;
        } else {
            return line.ExpectEnd();
        }
    }
    // Only the attribute whose own number is that of the definition stores it; the others refer to
    // it.
    if (word.id == definitionId) AddTo(library_.attributeDefinitions, line, definition);
    attributes_.push_back(word);
}

void Vocabulary::ReadMode(SourceLine& line) {
    if (attributes_.empty()) line.Fail("a mode belongs under an attribute");
    LibraryModeEntry mode;
    mode.id = MakeId(HandleKind::LibraryMode, line.TakeInt("a number", 1, greatestNumber));
    mode.attributeId = DefinitionOf(attributes_.back().id);
    mode.shortName = line.TakeWord("a name");
    mode.fullName = mode.shortName;
    // try_emplace leaves an existing mode alone and returns it for comparison. A repeated number
    // passes if name and definition agree, and the mode is then added to the words of this
    // attribute too.
    const auto [known, isNew] = library_.modes.try_emplace(mode.id, mode);
    // The second wheel has the modes of the first.
    if (!isNew && (known->second.shortName != mode.shortName || known->second.attributeId != mode.attributeId)) {
        line.Fail("this number is taken");
    }
    attributes_.back().modes.push_back({mode.shortName, static_cast<std::int32_t>(mode.id)});
}

void Vocabulary::ReadColor(SourceLine& line) {
    const int number = line.TakeInt("a number", 1, greatestNumber);
    LibraryColorEntry color;
    color.name = line.TakeWord("a name");
    AddColor(line, number, color, line.TakeWord("a colour"));
}

void Vocabulary::ReadGels(SourceLine& line) {
    gelMaker_ = line.TakeWord("a maker");
    gelBase_ = line.TakeInt("a number", 1, greatestNumber);
    // Code 1 serves as a probe: a result of 0 means that the maker is not known, which is better
    // found here than at each gel.
    if (GelCodeFromMakerAndCode(gelMaker_, "1") == 0) line.Fail("the console knows no gels of this maker");
}

void Vocabulary::ReadGel(SourceLine& line) {
    LibraryColorEntry color;
    color.maker = gelMaker_;
    // The code is kept as text exactly as written, so it has to be peeked at before TakeInt
    // consumes it.
    color.code = line.Peek();
    // The upper limit keeps the sum within greatestNumber. With a base of 1000, code 201 becomes
    // number 1201. Gels share the number range of plain colours, so the ranges must not meet.
    const int number = gelBase_ + line.TakeInt("a code", 0, greatestNumber - gelBase_);
    color.name = line.TakeWord("a name");
    AddColor(line, number, color, line.TakeWord("a colour"));
}

void Vocabulary::AddColor(const SourceLine& line, int number, LibraryColorEntry color, const QString& light) {
    bool isHex = false;
    // Text such as "FFF" is valid hexadecimal too, so the length is checked as well.
    const QRgb rgb = light.toUInt(&isHex, 16);
    if (!isHex || light.size() != 6) line.Fail("a colour is written as RRGGBB, two hexadecimal digits for each");
    // Rounded up, so that it makes the same byte again.
    const auto level = [](int byte) { return static_cast<int>(ColorModel::Rgb) | (byte * 100000 + 254) / 255; };
    color.id = MakeId(HandleKind::LibraryColour, number);
    color.rgb = {level(qRed(rgb)), level(qGreen(rgb)), level(qBlue(rgb))};
    AddTo(library_.colors, line, color);
}

void Vocabulary::ReadGobo(SourceLine& line) {
    LibraryGoboEntry gobo;
    gobo.id = MakeId(HandleKind::LibraryGobo, line.TakeInt("a number", 1, greatestNumber));
    gobo.name = line.TakeWord("a name");
    gobo.count = line.TakeInt("how many things it shows", 0, 0xFFFF);
    while (!line.AtEnd()) {
        const QString word = line.TakeWord("a word");
        const auto feature = std::ranges::find_if(goboFeatures, [&](const auto& entry) { return word == entry.word; });
        if (feature == std::end(goboFeatures)) line.Fail(QString("\"%1\" is no word for gobos").arg(word));
        // Each word sets its own bit, so order and repetition don't matter: "lines round" sets
        // bits 28 and 13.
        gobo.features |= 1U << feature->bit;
    }
    AddTo(library_.gobos, line, gobo);
}

// Runs when all gobos, colours and modes are known. Each value goes to the word, if it is a home
// value, and to the definition if the word owns it.
void Vocabulary::Finish() {
    for (const PendingValue& pending : pending_) {
        AttributeWord& word = attributes_[pending.attribute];
        const std::int32_t value = Resolve(pending);
        if (pending.isHome) word.home = value;
        // Attributes above 255 share what stands in the definition.
        if (word.id != DefinitionOf(word.id)) continue;
        // The entry exists, since ReadAttribute stored a definition for each word that has its
        // definition's number.
        LibraryAttributeDefinition& definition = library_.attributeDefinitions.at(word.id);
        (pending.isHome ? definition.defaultValue : definition.highlightValue) = value;
    }
}

// A number is tried first, so "50" gives 50000 even if an entry has that name. Other text must
// name a slot entry of the attribute.
std::int32_t Vocabulary::Resolve(const PendingValue& pending) const {
    bool isNumber = false;
    const double number = pending.text.toDouble(&isNumber);
    if (isNumber) return static_cast<std::int32_t>(number * 1000);
    const auto entry = FindSlotEntry(attributes_[pending.attribute], pending.text);
    if (!entry) pending.line.Fail(QString("the attribute can't be \"%1\"").arg(pending.text));
    return *entry;
}

// The pointer leads into attributes_ and is void once another attribute is read.
const AttributeWord* Vocabulary::FindAttribute(const QString& name) const {
    const auto found = std::ranges::find(attributes_, name, &AttributeWord::name);
    return found == attributes_.end() ? nullptr : &*found;
}

// For ids that must exist: a missing one throws, where FindAttribute returns null.
const AttributeWord& Vocabulary::GetAttribute(std::uint32_t id) const {
    const auto found = std::ranges::find(attributes_, id, &AttributeWord::id);
    if (found == attributes_.end()) throw SourceError{QString("attribute %1 is missing").arg(id)};
    return *found;
}

// Compares the short name. Only numbers are checked for duplicates, so the first of two equal
// names wins.
std::optional<std::uint32_t> Vocabulary::FindMaker(const QString& name) const {
    for (const auto& [id, maker] : library_.manufacturers) {
        if (maker.name == name) return id;
    }
    return {};
}

// Wheels choose from the whole table of gobos or colours, gels included, and further wheels do so
// through their shared definition. Any other attribute chooses among its own modes.
std::optional<std::int32_t> Vocabulary::FindSlotEntry(const AttributeWord& attribute, const QString& name) const {
    const auto find = [&](const auto& table) -> std::optional<std::int32_t> {
        const auto found = std::ranges::find_if(table, [&](const auto& entry) { return entry.second.name == name; });
        if (found == table.end()) return {};
        return static_cast<std::int32_t>(found->first);
    };
    if (DefinitionOf(attribute.id) == goboWheelId) return find(library_.gobos);
    if (DefinitionOf(attribute.id) == colorWheelId) return find(library_.colors);
    const ModeWord* const mode = attribute.FindMode(name);
    return mode == nullptr ? std::nullopt : std::optional(mode->value);
}
