/*
 * Holds the life of a fixture: how it gets and loses attributes, keeps patch options, shows itself
 * on the screen and goes to and from show files. The attributes live in a pool of their own and
 * are found by a handle made of their id and the fixture's number, while the option records stay
 * in the fixture and the attributes only point to them. Read and Write share one Transfer, so both
 * follow the same field order. The pool keeps a second list of its fixtures sorted by handle,
 * which the searches by number and by place rely on.
 */
#include "values/FixtureClass.h"

#include <QStringList>
#include <algorithm>

#include "core/NumberText.h"
#include "library/ProfileClass.h"
#include "records/ShowFileStream.h"
#include "values/BufferValue.h"
#include "values/ColorMixing.h"
#include "values/RecordedItems.h"

namespace {
constexpr std::uint32_t lastInputProtocol = 9;

void SetFlag(std::uint32_t& flags, std::uint32_t flag, bool isSet) { flags = isSet ? flags | flag : flags & ~flag; }

// An unset profile, the linear one and one that is gone from the pool all count as no profile.
bool IsShapedBy(Handle profile) {
    return profile && profile != linearProfile && PtrMapClass::Find(profilePool, profile) != nullptr;
}

// One entry of the option map in the form that the file holds, with the attribute's handle in
// front of its record.
struct StoredOptions {
    Handle attribute;
    AttributeOptionRecord record;
    void Transfer(ShowFileStream& stream) { stream(attribute, record, Zeros{32}); }
};

const char* PartKindText(std::uint32_t families) {
    // Only a single family has a name of its own; a part that mixes position and colour, for
    // example, falls through to "Attr".
    switch (families) {
        case 0:
            return "xxx";
        case intensityFamily:
            return "Int";
        case positionFamily:
            return "Pos";
        case colorFamily:
            return "Col";
        case goboFamily:
            return "Gobo";
        case beamFamily:
            return "Iris";
        default:
            return "Attr";
    }
}
}  // namespace

void FixtureClass::OnAllocate() {
    // Assigning to the FixtureData base resets the state but leaves the handle in the other base,
    // and AddAttribute needs the number in it.
    static_cast<FixtureData&>(*this) = {};
    AddAttribute(intensityId);
}

void FixtureClass::OnRelease() {
    if (attributePool != nullptr) {
        // The attributes must leave before the reset below, which empties the list of them.
        for (AttributeClass* attribute : attributes) attribute->LeaveFixture();
    }
    static_cast<FixtureData&>(*this) = {};
}

// --- Attributes ---

AttributeClass* FixtureClass::GetAttribute(std::uint32_t id) const {
    AttributeClass* const attribute = PtrMapClass::Find(attributePool, Handle::Attribute(id, number()));
    // A fixture that was read from a file only to be looked at may have the handle of one in the show.
    return attribute != nullptr && attribute->fixture == this ? attribute : nullptr;
}

AttributeClass* FixtureClass::AddAttribute(std::uint32_t id) {
    if (AttributeClass* const existing = GetAttribute(id)) return existing;
    AttributeClass* const attribute = attributePool->AllocateAfresh(Handle::Attribute(id, number()));
    // Until this is set, GetAttribute doesn't recognise the attribute as one of this fixture.
    attribute->fixture = this;
    attribute->family = AttributeFamilyOfId(attribute->GetAttributeId());
    // Options that were recorded earlier are linked again here; none are made.
    attribute->options = GetOptionRecordFor(attribute->handle, false);
    attributes.push_back(attribute);
    if (id == intensityId) intensity = attribute;
    return attribute;
}

AttributeOptionRecord* FixtureClass::GetOptionRecordFor(Handle attribute, bool create) {
    // A handle of another fixture is refused, so options read from a file can't end up under the
    // wrong one.
    if (attribute.fixture() != handle) return nullptr;
    // A record that exists already keeps its values.
    if (create) optionRecords.try_emplace(attribute);
    const auto found = optionRecords.find(attribute);
    if (found == optionRecords.end()) return nullptr;
    // The attribute may hold this pointer because a std::map doesn't move its entries; it stays
    // good until the entry is erased.
    if (AttributeClass* const own = GetAttribute(attribute.attributeId())) own->options = &found->second;
    return &found->second;
}

void FixtureClass::CompactOptionRecords() {
    // With the type's library missing, nobody knows the attributes; their options wait for it to come back.
    const bool isTypeMissing = libraryType && GetType() == nullptr;
    for (auto item = optionRecords.begin(); item != optionRecords.end();) {
        AttributeOptionRecord& record = item->second;
        AttributeClass* const attribute = GetAttribute(item->first.attributeId());
        // Offset and profile flags follow the values. A record whose only flag was hasOffset and
        // whose offset is now 0 ends with flags 0 and is dropped, along with values such as
        // parkValue that no flag stands for.
        SetFlag(record.flags, record.hasOffset, record.offset != 0);
        SetFlag(record.flags, record.hasProfile, IsShapedBy(record.profile));
        const bool isNeeded = record.flags != 0 && (attribute != nullptr || isTypeMissing);
        // The attribute lets go of the record before the erase below, or it would point to freed
        // memory.
        if (attribute != nullptr) attribute->options = isNeeded ? &record : nullptr;
        item = isNeeded ? std::next(item) : optionRecords.erase(item);
    }
}

// --- On the screen ---

QRgb FixtureClass::GetDisplayColor(Handle buffer) const {
    const ColorAttributes colors = GetColorAttributes(*this);
    // hasColorMix comes from UpdateFixtureIndices, so after a change of type the mixed colour is
    // used only once that has run.
    if (hasColorMix && colors) {
        const auto valueOf = [&](const AttributeClass& part) {
            return ValueInBuffer(part, buffer, &AttributeData::liveValue);
        };
        const ColorTriple values = {valueOf(*colors.a), valueOf(*colors.b), valueOf(*colors.c)};
        const ColorTriple rgb =
            ConvertColorModel(static_cast<ColorModel>(values.a & colorModelMask), ColorModel::Rgb, values);
        const auto byte = [](int component) {
            return std::clamp(ScaleByLevel(255, WithoutColorModel(component)), 0, 255);
        };
        return qRgb(byte(rgb.a), byte(rgb.b), byte(rgb.c));
    }
    // Text that is no number becomes 0. When it names no look, or the look has no colour for this
    // fixture, the result is white.
    const Handle look(text3.toUInt());
    const auto recorded = look.kind() == HandleKind::Look ? recordedItems->GetRecorded(look, handle) : std::nullopt;
    return recorded ? recorded->colour.value_or(qRgb(255, 255, 255)) : qRgb(255, 255, 255);
}

// --- Patch ---

int FixtureClass::GetPatchPartIndex(PatchPart part) const {
    if (const LibraryFixtureClass* const type = GetType()) return type->GetPartIndex(part);
    return part == PatchPart::Intensity ? 0 : -1;
}

std::span<const int> FixtureClass::GetPatchPart(PatchPart part) const {
    // The hook brings partOutputs up to date first. The span returned looks into those vectors, so
    // it holds only until they change.
    if (refreshFixtureOutputMaps) refreshFixtureOutputMaps();
    const int index = GetPatchPartIndex(part);
    if (index < 0) return {};
    return partOutputs[static_cast<std::size_t>(index)];
}

QString FixtureClass::GetPatchText(PatchPart part) const {
    QStringList outputs;
    for (const int output : GetPatchPart(part)) outputs += QString::number(output);
    return outputs.join('+');
}

QString FixtureClass::GetPartKindText(PatchPart part) const {
    const LibraryFixtureClass* const type = GetType();
    if (type == nullptr) return {};
    const int index = type->GetPartIndex(part);
    // A part that the type doesn't have reads as no families and gives "xxx", while a missing type
    // gives an empty text.
    return PartKindText(index < 0 ? 0 : type->partFamilies[static_cast<std::size_t>(index)]);
}

// --- Record ---

void AttributeOptionRecord::Transfer(ShowFileStream& stream) {
    // The order of these fields is the layout in the file, for reading and writing alike.
    stream(flags, parkValue, minimum, maximum, offsetHigh, offset, profile);
    // The value that the flag stands for isn't kept: the output would go to 0.
    if (stream.IsReading()) SetFlag(flags, hasOutputOverride, false);
}

QString FixtureClass::Read(ShowFileStream& stream, int version, ShowObjectList*) {
    // Another version is refused before anything is taken from the stream.
    if (version != recordVersion) return "Old file information found for fixture";
    const QString error = Transfer(stream);
    if (!libraryType) libraryType = defaultFixtureType;
    // The top byte is the protocol: 0x0A000001 gives 10, which is above 9, so the fixture is left
    // without an input.
    if (inputChannel >> 24 > lastInputProtocol) inputChannel = 0;
    return error;
}

QString FixtureClass::Write(ShowFileStream& stream) {
    // Brings the flags in line first, so the file gets no records that say nothing.
    CompactOptionRecords();
    return Transfer(stream);
}

QString FixtureClass::Transfer(ShowFileStream& stream) {
    std::vector<StoredOptions> options;
    for (const auto& [attribute, record] : optionRecords) options.push_back({attribute, record});
    stream(listIndex, name, text2, text3, recordBytes[0], recordBytes[1], recordBytes[2]);
    stream(libraryType, pendingOutput, panTiltFlags, options, inputChannel, room, Zeros{8});
    if (stream.IsReading()) {
        for (const auto& [attribute, record] : options) {
            // GetOptionRecordFor returns null for an attribute of another fixture, and such a
            // record is skipped.
            if (AttributeOptionRecord* const own = GetOptionRecordFor(attribute, true)) *own = record;
        }
    }
    return stream.ErrorFor("fixture " + FormatRecordNumber(static_cast<int>(number())));
}

// --- Pool ---

FixtureClass* MapFixturesClass::AllocateFixture(Handle handle) {
    // The handle is rebuilt from its own number and compared, so one that merely contains a
    // fixture number isn't accepted. Number 0 is no fixture.
    if (handle.fixtureNumber() == 0 || handle != Handle::Fixture(handle.fixtureNumber())) return nullptr;
    FixtureClass* const fixture = AllocateAfresh(handle);
    // Inserting at the lower bound keeps the list sorted, and the check keeps a fixture that
    // already stands there from being listed twice.
    const auto place = std::ranges::lower_bound(fixtures_, handle, {}, &FixtureClass::handle);
    if (place == fixtures_.end() || *place != fixture) fixtures_.insert(place, fixture);
    return fixture;
}

void MapFixturesClass::Remove(Handle handle) {
    std::erase_if(fixtures_, [&](const FixtureClass* fixture) { return fixture->handle == handle; });
    PtrMapClass::Remove(handle);
}

FixtureClass* MapFixturesClass::GetFixture(std::uint32_t number) const {
    if (number > Handle::maxFixtureNumber) return nullptr;
    FixtureClass* const fixture = Find(Handle::Fixture(number));
    // A fixture marked free may still be in the pool; to callers it is gone.
    return fixture == nullptr || fixture->isFree ? nullptr : fixture;
}

FixtureClass* MapFixturesClass::GetFixtureAt(int index) const {
    return index >= 0 && index < std::ssize(fixtures_) ? fixtures_[static_cast<std::size_t>(index)] : nullptr;
}

// Both ends are included and may come in either order: with fixtures 1, 3, 5 and 8, asking for 6
// and 3 gives 3 and 5.
std::span<FixtureClass* const> MapFixturesClass::FindBetween(std::uint32_t first, std::uint32_t last) const {
    return {std::ranges::lower_bound(fixtures_, std::min(first, last), {}, &FixtureClass::number),
            std::ranges::upper_bound(fixtures_, std::max(first, last), {}, &FixtureClass::number)};
}

AttributeClass* MapFixturesClass::GetFixtureAttribute(std::uint32_t number, std::uint32_t attributeId) const {
    const FixtureClass* const fixture = GetFixture(number);
    return fixture == nullptr ? nullptr : fixture->GetAttribute(attributeId);
}

int MapFixturesClass::UpdateFixtureIndices() {
    int index = 0;
    for (FixtureClass* fixture : fixtures_) {
        const LibraryFixtureClass* const type = fixture->GetType();
        fixture->listIndex = index++;
        // A fixture whose type is missing loses both marks until its type is found and this runs
        // again.
        fixture->hasPan = type != nullptr && type->hasPan;
        fixture->hasColorMix = type != nullptr && type->hasColorMix;
    }
    return index;
}
