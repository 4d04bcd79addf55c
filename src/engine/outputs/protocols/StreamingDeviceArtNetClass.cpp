/*
 * Gives the broadcast device what is particular to Art-Net: the port, a function that makes the
 * header of a DMX packet and one that reads such a packet. BroadcastDeviceClass does the sending
 * and receiving with them.
 */
#include "outputs/protocols/StreamingDeviceArtNetClass.h"

#include "core/Bytes.h"

using namespace std::chrono_literals;

namespace {
constexpr QByteArrayView id("Art-Net\0", 8);
constexpr std::uint16_t dmxPacket = 0x5000;
constexpr std::uint16_t protocolVersion = 14;

QByteArray MakeArtDmxHeader(std::size_t universe) {
    ByteWriter header;
    header.Put(id);
    header.Little(dmxPacket);
    header.Big(protocolVersion);
    header.Zeros(2);  // no sequence, no physical port
    header.Little(static_cast<std::uint16_t>(universe + 1));
    header.Big(static_cast<std::uint16_t>(universeSize));
    return header.bytes();
}
}  // namespace

StreamingDeviceArtNetClass::StreamingDeviceArtNetClass()
    : BroadcastDeviceClass({ProtocolType::ArtNet, networkUniverses, 2s}, {6454, ParseArtDmx, MakeArtDmxHeader}) {}

ReceivedLevels ParseArtDmx(QByteArrayView datagram) {
    // 18 bytes of header and 512 levels.
    constexpr qsizetype smallest = 530;
    if (datagram.size() < smallest) return {};
    ByteReader reader(datagram.sliced(id.size()));
    const bool isDmx = reader.Little<std::uint16_t>() == dmxPacket;
    // Only the low byte of the version is compared.
    const bool isKnown = reader.Big<std::uint16_t>() % 256 == protocolVersion;
    reader.Skip(2);
    const std::int64_t universe = reader.Little<std::uint16_t>();
    const std::uint16_t length = reader.Big<std::uint16_t>();
    if (!isDmx || !isKnown || universe == 0 || length > universeSize) return {};
    const QByteArrayView levels = reader.Take(length);
    // Universe 3 begins at channel (3 - 1) * 512 = 1024. Nothing is copied, so the levels hold
    // only as long as the datagram.
    return {(universe - 1) * universeSize, QByteArray::fromRawData(levels.data(), levels.size())};
}
