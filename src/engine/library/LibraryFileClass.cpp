/*
 * Fills the tables of the open fixture library from its contents and hands the records of fixture
 * types to their pool. Opening makes an empty pool and library, then walks the records from the
 * first to the end. The header record has to come first, because each type that follows is placed
 * by asking which attributes the header's table defines. Every entry has a single transfer
 * function for both directions, and the stream decides whether it reads or writes. Names are
 * respelled, and gels and the alpha attribute added, only on reading.
 */
#include "library/LibraryFileClass.h"

#include <algorithm>
#include <cmath>

#include "core/ColorModel.h"
#include "core/EngineState.h"
#include "core/NumberText.h"
#include "library/RegionalSpelling.h"
#include "records/ShowFileStream.h"

namespace {
/// Room for later versions behind each entry.
struct ReservedBlock {
    // Writing leaves the size at 0, so only that number goes out. On reading, a size outside 1 to
    // 9999 is taken as no block at all, and the stream stays right behind the number.
    void Transfer(ShowFileStream& stream) {
        constexpr std::int32_t largest = 9999;
        std::int32_t size = 0;
        stream(size);
        if (size >= 1 && size <= largest) stream(Zeros{size});
    }
};

/// Transfers a table as the list of its entries. Of those with one id the first counts.
template <class Item, class Finish>
void TransferTable(ShowFileStream& stream, std::map<std::uint32_t, Item>& table, const Finish& finish) {
    // For writing, this list is the table in order of id, and the function ends after the
    // transfer.
    std::vector<Item> items;
    for (const auto& [id, item] : table) items.push_back(item);
    stream(items);
    if (!stream.IsReading()) return;
    for (Item& item : items) {
        finish(item);
        // The entry is finished before it goes in, since lookups hand out what the table holds
        // without further work.
        table.try_emplace(item.id, std::move(item));
    }
}

void FinishDefinition(LibraryAttributeDefinition& definition) {
    definition.name = ApplyRegionalSpelling(definition.name);
    // Goes by the start of the word, so "degree" and "Degrees" both become the sign.
    if (definition.unit.startsWith("degree", Qt::CaseInsensitive)) definition.unit = "°";
}

void FinishMode(LibraryModeEntry& mode) {
    mode.shortName = ApplyRegionalSpelling(mode.shortName);
    if (!productMode || mode.attributeId != colorModelId) return;
    if (mode.id == 0x7D014C08) mode.shortName = "HSV Subtle";
    if (mode.id == 0x7D014FF0) mode.shortName = "HSV Rainbow";
}

void FinishColor(LibraryColorEntry& color) {
    color.name = ApplyRegionalSpelling(color.name);
    color.otherName = ApplyRegionalSpelling(color.otherName);
}

// The pointer leads into the map's own node, so it holds as long as the entry stays in the table.
template <class Table>
auto* FindEntry(const Table& table, std::uint32_t id) {
    const auto found = table.find(id);
    return found == table.end() ? nullptr : &found->second;
}

}  // namespace

void LibraryManufacturer::Transfer(ShowFileStream& stream) {
    stream(name, fullName, webAddress, emailAddress, id, ReservedBlock());
}

void LibraryAttributeDefinition::Transfer(ShowFileStream& stream) {
    stream(name, id, valueKind, unit, family, fadeTime, defaultValue, highlightValue, ReservedBlock());
}

void LibraryModeEntry::Transfer(ShowFileStream& stream) {
    stream(fullName, id, attributeId, shortName, ReservedBlock());
}

void LibraryColorEntry::Transfer(ShowFileStream& stream) {
    stream(id, maker, code, name, numbers[0], numbers[1], numbers[2], otherName);
    stream(rgb[0], rgb[1], rgb[2], ReservedBlock());
}

QRgb LibraryColorEntry::ToRgb() const {
    // The model's tag shares the number with the level and must go before scaling. The clamp keeps
    // a level beyond the scale from spilling into the neighbouring byte of the colour.
    const auto byte = [&](std::size_t i) { return std::clamp(ScaleByLevel(255, rgb[i] & ~colorModelMask), 0, 255); };
    return qRgb(byte(0), byte(1), byte(2));
}

void LibraryGoboEntry::Transfer(ShowFileStream& stream) {
    stream(id, name, features, count, maker, texts[0], texts[1], image, ReservedBlock());
}

// Measures the distance between the two colours in percent per component. Black and white lie √(3
// · 100²) = 173.2 apart and give 0. Colours that differ by 50 in one component alone give 100 -
// 28.9, about 71.
int LibraryColorSimilarity(const LibraryColorEntry& a, const LibraryColorEntry& b) {
    double sum = 0;
    for (std::size_t i = 0; i < a.rgb.size(); ++i) {
        const double difference = ((a.rgb[i] & ~colorModelMask) - (b.rgb[i] & ~colorModelMask)) / 1000.0;
        sum += difference * difference;
    }
    constexpr double blackToWhite = 173.2;
    return Saturate(100 - std::sqrt(sum) * 100 / blackToWhite);
}

int LibraryGoboSimilarity(const LibraryGoboEntry& a, const LibraryGoboEntry& b) {
    /// The share of some features on which the two agree.
    const auto agreement = [&](std::uint32_t features) {
        // The inverted XOR sets a bit where both have the feature or both lack it. If 4 of the
        // mask's 5 bits agree, the share is 0.8. The mask must not be 0, as its bits are the
        // divisor.
        return double(std::popcount(~(a.features ^ b.features) & features)) / std::popcount(features);
    };
    // Runs from 0 to 2, so features weigh twice as much as the counts, and within them the first
    // mask twice as much as the second. With equal features and counts of 3 and 4 the result is
    // (0.75 + 2) / 3, about 92 percent.
    const double features = (2 * agreement(0x7C000000) + agreement(0x00FFE000)) / 3 * 2;
    const int larger = std::max(a.count, b.count);
    // Two counts of 0 agree in full; the case also avoids dividing by 0.
    const double counts = larger == 0 ? 1 : 1 - std::abs(double(a.count) - b.count) / larger;
    return Saturate((counts + features) / 3 * 100);
}

QString LibraryFileClass::Read(ShowFileStream& stream, int, ShowObjectList*) {
    constexpr std::int32_t firstKnownMajor = 10;
    stream(version.major, version.minor, version.build);
    if (version.major < firstKnownMajor) {
        return "Incorrect fixture library version, Library Version 10 or higher required";
    }
    stream(date, ReservedBlock());
    TransferTable(stream, manufacturers, [](LibraryManufacturer&) {});
    TransferTable(stream, attributeDefinitions, FinishDefinition);
    TransferTable(stream, modes, FinishMode);
    TransferTable(stream, colors, FinishColor);
    TransferTable(stream, gobos, [](LibraryGoboEntry& gobo) { gobo.name = ApplyRegionalSpelling(gobo.name); });
    stream(ReservedBlock());
    if (!stream.IsReading()) return {};
    // Types that mix colours get an alpha attribute of their own, and PlaceAttributes keeps only
    // attributes defined here. A definition that the file brings stays as it is.
    attributeDefinitions.try_emplace(
        alphaId, LibraryAttributeDefinition{"Alpha", alphaId, 1, {}, colorFamily, 0, 100000, 100000});
    for (const auto& [id, color] : colors) {
        const GelCode code = GelCodeFromMakerAndCode(color.maker, color.code);
        // The low 24 bits hold the number in thousandths: 0x7B001388 gives 5000 / 1000 = 5.
        const int number = static_cast<int>(id & 0xFFFFFF) / 1000;
        // A colour without a gel code gets no entry. Of several with one code, the one with the
        // highest id stays, since the table runs in order of id.
        if (code != 0)
            gels.insert_or_assign(code, GelEntry{number, color.maker, color.code, color.name, color.ToRgb()});
    }
    return {};
}

QString LibraryFileClass::Write(ShowFileStream& stream) { return Read(stream, recordVersion, nullptr); }

// Any failure ends the reading and keeps what came before it, without a word to the caller.
void LibraryFileClass::ReadContents(const QByteArray& contents) {
    ShowFileStream stream(contents);
    bool isFirst = true;
    while (!stream.AtEnd()) {
        const QByteArray recordTag = stream.ReadTag();
        std::int32_t version = 0;
        Handle record;
        if (!stream(version, record)) return;
        if (isFirst && (recordTag != tag || record != headerHandle)) return;
        isFirst = false;
        if (recordTag == tag) {
            if (!ReadRecordBody(stream, version).isEmpty()) return;
        } else if (recordTag == "!FIX") {
            LibraryFixtureClass* const type = libraryFixturePool->AllocateAfresh(record);
            type->ReadRecordBody(stream, version);
            // Must follow the reading of the type, whose attributes and rows it goes through.
            type->PlaceAttributes([&](std::uint32_t id) { return FindAttributeDefinition(id) != nullptr; });
        } else if (!stream.SkipToTag(recordTag)) {
            return;
        }
    }
}

const LibraryManufacturer* LibraryFileClass::FindManufacturer(std::uint32_t id) const {
    return FindEntry(manufacturers, id);
}
const LibraryAttributeDefinition* LibraryFileClass::FindAttributeDefinition(std::uint32_t id) const {
    // Attribute ids that share a definition all lead to its one entry.
    return FindEntry(attributeDefinitions, DefinitionOf(id));
}
const LibraryModeEntry* LibraryFileClass::FindModeEntry(std::uint32_t id) const { return FindEntry(modes, id); }
const LibraryColorEntry* LibraryFileClass::FindColorEntry(std::uint32_t id) const { return FindEntry(colors, id); }
const LibraryGoboEntry* LibraryFileClass::FindGoboEntry(std::uint32_t id) const { return FindEntry(gobos, id); }

void openFixtureLibrary(const QByteArray& contents) {
    // The pool comes before the reading, which allocates types in it through the global pointer.
    // Replacing the two destroys the former types and tables, so pointers into them end here.
    libraryFixturePool = std::make_unique<MapLibraryFixturesClass>();
    fixtureLibrary = std::make_unique<LibraryFileClass>();
    NextSequenceNumber(LibraryFileClass::changeStamp);
    fixtureLibrary->ReadContents(contents);
}
