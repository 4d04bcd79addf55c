/*
 * Reads and builds the bytes of sACN data packets. ParseE131 goes through a datagram from front to
 * back and gives nothing as soon as a group of fields doesn't fit. E131UniverseClass writes the
 * same fields in the same order once, and later changes two bytes of them for each packet. The
 * views in a parsed packet point into the caller's datagram, which must outlive them.
 */
#include "outputs/protocols/E131Packet.h"

#include "core/Bytes.h"

namespace {
constexpr std::uint16_t preambleSize = 16;
constexpr QByteArrayView identifier("ASC-E1.17\0\0\0", 12);
constexpr std::uint32_t dataPacket = 2;
constexpr std::uint8_t setProperty = 2;
constexpr std::uint8_t addressType = 0xA1;
constexpr std::uint16_t addressIncrement = 1;
constexpr qsizetype nameSize = 64;
// The last layer but one begins at 38: 2 bytes of length, 4 of vector and 64 of name lead to 108.
// The synchronization universe lies between this and the sequence number.
constexpr qsizetype priorityAt = 108;
constexpr qsizetype sequenceAt = 111;

std::uint16_t TailSizeOf(E131Vector vector) { return vector == E131Vector::Secured ? securedTailSize : 0; }

/// The length of a layer that begins there and goes to the end of the levels.
std::uint16_t FlagsAndLength(qsizetype position) {
    // 125 bytes of header, the start code and 512 levels. The layer at 16 gets 638 - 16 = 622, so
    // 0x726E. The tail of a secured packet isn't counted.
    constexpr qsizetype packetSize = 638;
    return static_cast<std::uint16_t>(0x7000 | (packetSize - position));
}
}  // namespace

std::optional<E131Packet> ParseE131(QByteArrayView datagram) {
    ByteReader reader(datagram);
    E131Packet packet;
    packet.datagram = datagram;
    const bool isPreambleRight = reader.Big<std::uint16_t>() == preambleSize;
    const auto tailSize = reader.Big<std::uint16_t>();
    if (!isPreambleRight || reader.Take(identifier.size()) != identifier) return {};
    reader.Skip(2);
    packet.vector = static_cast<E131Vector>(reader.Big<std::uint32_t>());
    const bool isVectorKnown = packet.vector == E131Vector::Plain || packet.vector == E131Vector::Secured;
    if (!isVectorKnown || tailSize != TailSizeOf(packet.vector)) return {};
    packet.cid = QUuid::fromRfc4122(reader.Take(16));
    reader.Skip(2);
    if (reader.Big<std::uint32_t>() != dataPacket) return {};
    reader.Skip(nameSize + 5);  // the priority, a synchronization universe, the sequence number and options
    packet.universe = reader.Big<std::uint16_t>();
    reader.Skip(2);
    if (reader.Big<std::uint8_t>() != setProperty || reader.Big<std::uint8_t>() != addressType) return {};
    if (reader.Big<std::uint16_t>() != 0 || reader.Big<std::uint16_t>() != addressIncrement) return {};
    const auto valueCount = reader.Big<std::uint16_t>();
    packet.startCode = reader.Big<std::uint8_t>();
    // The count includes the start code: 513 values are 512 levels. Fewer are accepted too.
    packet.levels = reader.Take(valueCount - 1);
    if (reader.Failed() || packet.levels.size() > universeSize) return {};
    return packet;
}

E131UniverseClass::E131UniverseClass(const QUuid& cid, std::uint16_t universe, std::uint8_t startCode,
                                     E131Vector vector)
    : universe_(universe) {
    const QByteArray name = "Universe " + QByteArray::number(universe);
    ByteWriter header;
    header.Big(preambleSize);
    header.Big(TailSizeOf(vector));
    header.Put(identifier);
    header.Big(FlagsAndLength(16));
    header.Big(static_cast<std::uint32_t>(vector));
    header.Put(cid.toRfc4122());
    header.Big(FlagsAndLength(38));
    header.Big(dataPacket);
    header.Put(name);
    // "Universe 1" has 10 characters, so 64 - 10 + 5 = 59 zeros follow and the universe number
    // stands at 113.
    header.Zeros(nameSize - name.size() + 5);  // priority and sequence number come later
    header.Big(universe);
    header.Big(FlagsAndLength(115));
    header.Big(setProperty);
    header.Big(addressType);
    header.Zeros(2);
    header.Big(addressIncrement);
    header.Big(static_cast<std::uint16_t>(1 + universeSize));
    header.Big(startCode);
    header_ = header.bytes();
}

QByteArrayView E131UniverseClass::MakeHeader(std::uint8_t priority, std::uint8_t sequence) {
    header_[priorityAt] = static_cast<char>(priority);
    header_[sequenceAt] = static_cast<char>(sequence);
    return header_;
}
