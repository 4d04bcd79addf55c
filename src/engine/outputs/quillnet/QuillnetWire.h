#pragma once

#include <QByteArray>
#include <cstdint>
#include <optional>

#include "core/Bytes.h"

/// The wire format of Quillnet. A datagram is a header and PDUs; many PDUs hold properties. Both are items: a 16-bit
/// type or id, a 16-bit length, and so many bytes, padded with zeros to a multiple of four. Numbers are big-endian.
namespace quillnet {

inline constexpr std::uint16_t port = 3792;

// The multicast groups. Their addresses also serve as destination ids.
inline constexpr std::uint32_t dataGroup = 0xEFFFED01;
inline constexpr std::uint32_t announceGroup = 0xEFFFED02;
inline constexpr std::uint32_t spareGroup = 0xEFFFED03;
inline constexpr std::uint32_t allDevicesGroup = 0xEFFFEDFF;
inline constexpr std::uint32_t groups[] = {allDevicesGroup, announceGroup, dataGroup, spareGroup};

enum Pdu : std::uint16_t {
    DmxBlock = 0x0100,
    GetProperties = 0x0222,
    PropertyReply = 0x0223,
    ForwardedPdus = 0x0226,
    GetPortProperties = 0x0227,
    PortPropertyReply = 0x0228,
    Poll = 0x0301,
    Announce = 0x0302,
    AnnounceProperties = 0x0303,
    SetProperties = 0x0400,
    SetPortProperties = 0x0402,
    SignedEnvelope = 0x0700,
    EncryptedEnvelope = 0x0701,
    DigestEnvelope = 0x0702,
};

enum Property : std::uint16_t {
    DeviceName = 1025,
    SecondText = 1041,
    HardwareAddress = 1057,
    IpAddress = 1058,
    Netmask = 1059,
    RouterAddress = 1060,
    DeviceClass = 1154,
    Identify = 1157,
    DeviceId = 1159,
    SacnPassword = 1177,
    PropertyBlock = 1188,
    LeaveDomain = 1190,
    UniverseOffset = 1244,
    SoftwareVersion = 1247,
    ModelName = 1248,
    SecondPropertyBlock = 1249,
    StoredWord = 1256,
    GatewayKind = 2305,
    PortCounts = 2306,  ///< the first byte counts the ports, the fourth the gangs of a wall station
    GatewayOptions = 2307,
    PortConfig = 2308,  ///< of a wall station's control: the colour of its lamp
    PortValue = 2309,
    PortLetter = 2310,
    DomainName = 2562,
    RecoveryKey = 2563,
    AdminKey = 2564,
    UserKey = 2565,
    RecoveryKeyId = 2566,
    AdminKeyId = 2567,
    UserKeyId = 2568,
};

/// With which key a sender proved who he is.
enum class Level { Nobody, User, Admin };

struct Header {
    std::uint32_t source = 0;
    std::uint32_t destination = 0;
};
QByteArray MakeHeader(const Header& header, std::uint16_t sequence);
/// Nothing for a datagram of another protocol or version.
std::optional<Header> ReadHeader(ByteReader& reader);

/// Who sent some PDUs, and how they came.
struct Origin : Header {
    Level level = Level::Nobody;
    bool isEncrypted = false;
};

struct Item {
    std::uint16_t id;
    QByteArrayView value;
};
QByteArray MakeItem(std::uint16_t id, QByteArrayView value);
/// A "set properties" of one property, whose length leaves the padding out.
QByteArray MakeSetProperty(Property id, QByteArrayView value);
/// Nothing at the end; also when the value is not all there, and the reader has failed then.
std::optional<Item> ReadItem(ByteReader& reader);
/// The last item of a datagram may come without.
void SkipPadding(ByteReader& reader);

/// Numbers one behind the other.
template <std::integral... Numbers>
QByteArray Pack(Numbers... numbers) {
    ByteWriter writer;
    (writer.Big(numbers), ...);
    return writer.bytes();
}
/// What stands before the properties of a gateway's port, which counts from 1.
inline QByteArray PortPrefix(int index) { return Pack(static_cast<std::uint16_t>(index), std::uint16_t{0}); }
inline constexpr qsizetype prefixSize = 4;

/// The checksum by which a key is named on the wire.
std::uint32_t KeyId(QByteArrayView key);

}  // namespace quillnet
