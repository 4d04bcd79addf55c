/*
 * Turns headers and items into big-endian bytes and reads them back. ReadItem skips the padding
 * behind a value, so that a loop over one reader lands on the next item's head.
 */
#include "outputs/quillnet/QuillnetWire.h"

namespace quillnet {
namespace {
constexpr std::uint16_t protocolId = 0xED01;
constexpr std::uint8_t version = 2;
constexpr std::uint8_t revision = 2;
constexpr qsizetype itemHeadSize = 4;

// The bytes missing to a multiple of four: 5 gives 3, 8 gives 0.
qsizetype PaddingOf(qsizetype size) { return -size & 3; }
}  // namespace

QByteArray MakeHeader(const Header& header, std::uint16_t sequence) {
    return Pack(protocolId, version, revision, sequence, std::uint16_t{0xC000}, std::uint32_t{0}, header.source,
                header.destination);
}

std::optional<Header> ReadHeader(ByteReader& reader) {
    if (reader.Big<std::uint16_t>() != protocolId || reader.Big<std::uint8_t>() != version) return {};
    if (reader.Big<std::uint8_t>() > revision) return {};
    reader.Skip(8);
    const Header header{reader.Big<std::uint32_t>(), reader.Big<std::uint32_t>()};
    return reader.Failed() ? std::nullopt : std::optional(header);
}

QByteArray MakeItem(std::uint16_t id, QByteArrayView value) {
    return Pack(id, static_cast<std::uint16_t>(value.size())).append(value).append(PaddingOf(value.size()), '\0');
}

QByteArray MakeSetProperty(Property id, QByteArrayView value) {
    // The inner padding is cut off, and the outer MakeItem puts it back outside the length: a
    // value of one byte gives a length of 5 and 12 bytes in total.
    return MakeItem(SetProperties, MakeItem(id, value).left(itemHeadSize + value.size()));
}

std::optional<Item> ReadItem(ByteReader& reader) {
    if (reader.Remaining() < itemHeadSize) return {};
    const Item item{reader.Big<std::uint16_t>(), reader.Take(reader.Big<std::uint16_t>())};
    if (reader.Failed()) return {};
    SkipPadding(reader);
    return item;
}

void SkipPadding(ByteReader& reader) { reader.Skip(std::min(PaddingOf(reader.Position()), reader.Remaining())); }

// A CRC-32 that takes the low bit of a byte first, starts from all ones and isn't inverted at the
// end. An empty key gives 0xFFFFFFFF.
std::uint32_t KeyId(QByteArrayView key) {
    constexpr std::uint32_t polynomial = 0x04C11DB7;
    std::uint32_t sum = 0xFFFFFFFF;
    for (const char byte : key) {
        for (int bit = 0; bit < 8; ++bit) {
            const bool feedsBack = ((static_cast<std::uint8_t>(byte) >> bit ^ sum >> 31) & 1) != 0;
            sum = sum << 1 ^ (feedsBack ? polynomial : 0);
        }
    }
    return sum;
}

}  // namespace quillnet
