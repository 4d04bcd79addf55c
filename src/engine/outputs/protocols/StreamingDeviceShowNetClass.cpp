/*
 * Packs changed universes into ShowNet packets and reads two packet types back. Sending joins
 * neighbours, compresses them and writes a header that the compressed parser mirrors. Equal sizes
 * of code and levels mean that the levels stand there uncompressed, a rule that writer and reader
 * have to keep together.
 */
#include "outputs/protocols/StreamingDeviceShowNetClass.h"

#include "core/Bytes.h"

using namespace std::chrono_literals;

namespace {
constexpr std::uint16_t compressedPacket = 0x808F;
constexpr std::uint16_t plainPacket = 0x202F;
constexpr int lastChannel = 0x9000;
constexpr std::size_t sentUniverses = 36;  ///< more have no place in the protocol's channels

constexpr std::uint8_t runMark = 0x80;
constexpr qsizetype longestPiece = 127;
constexpr qsizetype shortestRun = 3;

// Positions of levels in compressed packets count from here.
constexpr int dataOrigin = 36;
// The header is 47 bytes long, and 36 + 11 = 47.
constexpr std::uint16_t firstData = 11;
constexpr int slotCount = 4;

QByteArray MakePacket(std::size_t universe, QByteArrayView levels, std::uint16_t sequence) {
    const QByteArray code = Compress(levels);
    // Code that saves nothing is dropped for the plain levels; at equal length the reader could
    // not tell the two apart.
    const QByteArrayView data = code.size() < levels.size() ? QByteArrayView(code) : levels;
    ByteWriter packet;
    packet.Big(compressedPacket);
    packet.Zeros(4);
    // Channels count from 1 here: universe 2 starts at 1025.
    packet.Little(static_cast<std::uint16_t>(universe * universeSize + 1));
    packet.Zeros(6);
    packet.Little(static_cast<std::uint16_t>(levels.size()));
    packet.Zeros(6);
    packet.Little(firstData);
    // The end of the data, where a next slot would begin. 512 equal levels make 10 bytes of code,
    // so this is 21.
    packet.Little(static_cast<std::uint16_t>(firstData + data.size()));
    packet.Zeros(6);
    packet.Big(sequence);
    packet.Zeros(2);
    packet.Little(std::uint16_t{400});
    // The length is given because a view of the bare literal would stop before the zero.
    packet.Put(QByteArrayView("console1\0", 9));
    packet.Put(data);
    return packet.bytes();
}

/// The levels of all slots, one behind the other from where the first one belongs.
ReceivedLevels ParseCompressed(QByteArrayView datagram) {
    constexpr qsizetype largest = 1280;
    if (datagram.size() > largest) return {};
    ByteReader reader(datagram);
    reader.Skip(6);
    std::array<std::uint16_t, slotCount> starts, sizes;
    // One more than there are slots, since each slot ends where the next position says.
    std::array<std::uint16_t, slotCount + 1> positions;
    for (std::uint16_t& start : starts) start = reader.Little<std::uint16_t>();
    for (std::uint16_t& size : sizes) size = reader.Little<std::uint16_t>();
    for (std::uint16_t& position : positions) position = reader.Little<std::uint16_t>();
    ReceivedLevels received;
    for (std::size_t slot = 0; slot < slotCount; ++slot) {
        // A start of 0 marks an unused slot, as channels count from 1; the slots behind it are not
        // looked at.
        if (starts[slot] == 0 || (slot > 0 && positions[slot] == 0)) break;
        ByteReader data(datagram);
        data.Skip(dataOrigin + positions[slot]);
        const QByteArrayView code = data.Take(positions[slot + 1] - positions[slot]);
        const qsizetype size = sizes[slot];
        // A slot that passes the last channel or the end of the datagram is left out, and the next
        // one is still read.
        if (starts[slot] + size - 1 > lastChannel || data.Failed()) continue;
        const QByteArray levels = code.size() == size ? code.toByteArray() : Decompress(code, size);
        if (levels.size() != size) continue;
        if (received.levels.isEmpty()) received.channel = starts[slot] - 1;
        received.levels += levels;
    }
    return received;
}

// The levels follow 66 bytes of header, and 66 + 1024 gives the largest size of 1090. Unlike in
// compressed packets, the start counts from 0 and the numbers are big-endian.
ReceivedLevels ParsePlain(QByteArrayView datagram) {
    constexpr qsizetype largest = 1090;
    constexpr int mostChannels = 1024;
    ByteReader reader(datagram);
    reader.Skip(8);
    const std::uint16_t count = reader.Big<std::uint16_t>();
    reader.Skip(2);
    const std::int64_t start = reader.Big<std::uint32_t>();
    reader.Skip(50);
    const QByteArrayView levels = reader.Take(count);
    if (reader.Failed() || datagram.size() > largest || count > mostChannels || start > lastChannel) return {};
    // What passes the last channel is cut: of 100 levels from 36800 on, 65 remain. The check above
    // keeps this length positive.
    return {start, levels.first(std::min<qsizetype>(levels.size(), lastChannel + 1 - start)).toByteArray()};
}
}  // namespace

StreamingDeviceShowNetClass::StreamingDeviceShowNetClass()
    : BroadcastDeviceClass({ProtocolType::ShowNet, 64, 2s}, {2501, ParseShowNet}) {}

void StreamingDeviceShowNetClass::Send(const UniverseFrame& frame) {
    const auto isChanged = [&](std::size_t i) { return frame.levels.isChanged[i]; };
    for (std::size_t i = 0; i < sentUniverses; ++i) {
        if (!isChanged(i)) continue;
        const std::size_t universe = i;
        QByteArray levels = QByteArrayView(frame.levels.bytes[i]).toByteArray();
        // Stepping i here keeps the loop from sending the partner again. If 0, 1 and 2 changed,
        // one packet holds 0 and 1, the next one 2.
        if (isChanged(i + 1)) levels += QByteArrayView(frame.levels.bytes[++i]);
        const QByteArray packet = MakePacket(universe, levels, sequence_++);
        Broadcast(std::array{Datagram{broadcastAddress, {packet}}});
    }
}

ReceivedLevels ParseShowNet(QByteArrayView datagram) {
    const auto type = ByteReader(datagram).Big<std::uint16_t>();
    if (type == compressedPacket) return ParseCompressed(datagram);
    return type == plainPacket ? ParsePlain(datagram) : ReceivedLevels{};
}

// Levels 0 0 0 0 5 7 become 0x84 0x00 0x02 0x05 0x07: a run of four, then two literals. Lengths
// have seven bits, so longer pieces are split at 127.
QByteArray Compress(QByteArrayView levels) {
    QByteArray code;
    QByteArray literal;
    const auto putLiteral = [&] {
        if (literal.isEmpty()) return;
        code.append(static_cast<char>(literal.size())).append(literal);
        literal.clear();
    };
    while (!levels.isEmpty()) {
        const auto end = std::ranges::find_if(levels, [&](char level) { return level != levels.front(); });
        const qsizetype length = std::min<qsizetype>(end - levels.begin(), longestPiece);
        // A run costs two bytes, so a pair gains nothing and would only break up the literal
        // around it.
        if (length >= shortestRun) {
            putLiteral();
            code.append(static_cast<char>(runMark + length)).append(levels.front());
        } else {
            for (qsizetype i = 0; i < length; ++i) {
                literal.append(levels.front());
                if (literal.size() == longestPiece) putLiteral();
            }
        }
        levels = levels.sliced(length);
    }
    putLiteral();
    return code;
}

// The code above with a limit of 5 gives 0 0 0 0 5. Code that ends early gives fewer levels than
// asked for, which ParseCompressed takes as a reason to drop the slot.
QByteArray Decompress(QByteArrayView code, qsizetype most) {
    QByteArray levels;
    ByteReader reader(code);
    while (!reader.AtEnd() && levels.size() < most) {
        const auto length = reader.Little<std::uint8_t>();
        if (length & runMark) {
            const char level = reader.Little<char>();
            // A run mark at the very end has no level to repeat and adds nothing.
            if (!reader.Failed()) levels.append(length - runMark, level);
        } else {
            levels.append(reader.Take(length));
        }
    }
    return levels.first(std::min(levels.size(), most));
}
