#include "surfaces/hardware/DmpPdu.h"

#include "core/Bytes.h"

namespace {
// The flags beside the length.
constexpr int hasVector = 0x4000;
constexpr int hasHeader = 0x2000;
constexpr int hasData = 0x1000;

// The header.
constexpr int unknownKind = 0x80;
constexpr int relativeBit = 0x40;
constexpr int dataTypeBits = 0x30;
constexpr int addressSizeBits = 0x03;
enum AddressSize { OneByte, TwoBytes, FourBytes };

std::int32_t ReadAddress(ByteReader& reader, int size) {
    if (size == OneByte) return reader.Big<std::uint8_t>();
    return size == TwoBytes ? reader.Big<std::uint16_t>() : reader.Big<std::int32_t>();
}
}  // namespace

QByteArray DmpPdu::toByteArray() const {
    const qsizetype length = (dataType == Single ? 6 : 10) + data.size();
    if (length > lengthBits) return {};
    ByteWriter message;
    message.Big(static_cast<std::uint16_t>(hasVector | hasHeader | (data.isEmpty() ? 0 : hasData) | length));
    message.Big(static_cast<std::uint8_t>(vector));
    message.Big(static_cast<std::uint8_t>((isRelative ? relativeBit : 0) | dataType | TwoBytes));
    message.Big(static_cast<std::uint16_t>(firstAddress));
    if (dataType != Single) {
        message.Big(static_cast<std::uint16_t>(addressIncrement));
        message.Big(static_cast<std::uint16_t>(addressCount));
    }
    message.Put(data);
    return message.bytes();
}

std::optional<DmpPdu> DmpPdu::parse(QByteArrayView message) {
    ByteReader reader(message);
    DmpPdu pdu{.vector = NoVector, .dataType = NoAddress, .addressCount = 0};
    const int flags = reader.Big<std::uint16_t>();
    if ((flags & hasVector) != 0) pdu.vector = reader.Big<std::uint8_t>();
    if ((flags & hasHeader) != 0) {
        const int header = reader.Big<std::uint8_t>();
        const int size = header & addressSizeBits;
        if ((header & unknownKind) != 0 || size > FourBytes) return {};
        pdu.isRelative = (header & relativeBit) != 0;
        pdu.dataType = header & dataTypeBits;
        pdu.firstAddress = ReadAddress(reader, size);
        pdu.addressIncrement = pdu.dataType == Single ? 1 : ReadAddress(reader, size);
        pdu.addressCount = pdu.dataType == Single ? 1 : ReadAddress(reader, size);
    }
    if (reader.Failed()) return {};
    if ((flags & hasData) != 0) pdu.data = reader.Ahead().toByteArray();
    return pdu;
}
