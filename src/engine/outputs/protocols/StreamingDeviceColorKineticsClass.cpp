/*
 * Writes and reads KiNet packets, whose fields are all little-endian. For sending, the base class
 * gets the header maker and three closing zeros; for receiving, it gets the parser, which accepts
 * two packet types and turns the universe into a first channel. Both directions share the magic
 * number and the version.
 */
#include "outputs/protocols/StreamingDeviceColorKineticsClass.h"

#include "core/Bytes.h"

using namespace std::chrono_literals;

namespace {
constexpr std::uint32_t magic = 0x4ADC0104;
constexpr std::uint16_t protocolVersion = 2;
constexpr std::uint16_t dmxOut = 0x0101;   ///< for a universe
constexpr std::uint16_t portOut = 0x0108;  ///< for a port of a power supply

// Makes 21 bytes: 4 + 2 + 2 + 4 + 4 + 4, and a last zero that ParseKiNet insists on for this type.
QByteArray MakeDmxOutHeader(std::size_t universe) {
    constexpr std::uint32_t everyPort = 255;
    ByteWriter header;
    header.Little(magic);
    header.Little(protocolVersion);
    header.Little(dmxOut);
    header.Zeros(4);  // no sequence
    header.Little(everyPort);
    header.Little(static_cast<std::uint32_t>(universe));
    header.Zeros(1);
    return header.bytes();
}
}  // namespace

StreamingDeviceColorKineticsClass::StreamingDeviceColorKineticsClass()
    : BroadcastDeviceClass({ProtocolType::KiNet, 64, 2s}, {6038, ParseKiNet, MakeDmxOutHeader, QByteArray(3, '\0')}) {}

ReceivedLevels ParseKiNet(QByteArrayView datagram) {
    ByteReader reader(datagram);
    if (reader.Little<std::uint32_t>() != magic || reader.Little<std::uint16_t>() != protocolVersion) return {};
    const auto type = reader.Little<std::uint16_t>();
    if (type != dmxOut && type != portOut) return {};
    reader.Skip(type == dmxOut ? 8 : 4);
    const std::int64_t universe = reader.Little<std::uint32_t>();
    if (type == dmxOut && reader.Little<std::uint8_t>() != 0) return {};
    if (type == portOut) reader.Skip(8);
    const QByteArrayView levels = reader.Take(std::min<qsizetype>(reader.Remaining(), universeSize));
    // Universe 3 begins at channel 1536. The levels still point into the datagram and are valid no
    // longer than it is.
    return {universe * universeSize, QByteArray::fromRawData(levels.data(), levels.size())};
}
