/*
 * Talks to a module over TCP with one request at a time. The read and write calls all go through
 * Begin, which sends a packet and fills waiting_; Poll then collects bytes until the response is
 * whole or the deadline has passed, and End hands the data, or nothing, to done. Start the next
 * request when done has been called, for Begin replaces the one that waits.
 */
#include "surfaces/stations/IoModuleLinkClass.h"

#include <QHostAddress>
#include <array>
#include <utility>

#include "core/Bytes.h"

using namespace std::chrono_literals;

namespace {
constexpr int port = 2001;
constexpr auto responseTimeout = 1s;
constexpr std::uint32_t errorRegister = 0xF030000C;

enum ResponseType : int { WriteResponse = 2, QuadletResponse = 6, FirstBlockResponse = 7 };
constexpr qsizetype headerSize = 12;

/// What the first bytes of a response say; of one that is not whole yet, as far as it goes.
struct Response {
    explicit Response(QByteArrayView bytes) {
        ByteReader reader(bytes);
        reader.Skip(2);
        // The label is the upper six bits: a byte of 0x14 is label 5.
        label = reader.Big<std::uint8_t>() >> 2;
        type = reader.Big<std::uint8_t>() >> 4;
        reader.Skip(2);
        errorCode = reader.Big<std::uint8_t>() >> 4;
        reader.Skip(headerSize - reader.Position());
        if (type == QuadletResponse) data = reader.Take(4);
        // The length stands in the upper half of the four bytes behind the header: 0x00080000
        // announces 8 bytes.
        if (type >= FirstBlockResponse) data = reader.Take(reader.Big<std::uint32_t>() >> 16);
        // A response cut short makes the reader fail, so Poll can simply parse again when more has
        // come.
        isWhole = !reader.Failed();
    }

    int label;
    int type;
    int errorCode;
    QByteArrayView data;
    bool isWhole;
};

QByteArray Quadlet(std::uint32_t value) {
    ByteWriter writer;
    writer.Big(value);
    return writer.bytes();
}
}  // namespace

void IoModuleLinkClass::OpenTcp(const QString& address) {
    Reset();
    bool isIPv4 = false;
    const std::uint32_t number = QHostAddress(address).toIPv4Address(&isIPv4);
    // Text that isn't an IPv4 address leaves the socket closed.
    if (isIPv4) socket_ = TcpSocketClass::Connect(number, port);
}

void IoModuleLinkClass::Reset() {
    socket_.Close();
    // The request under way is dropped without a call of its done.
    waiting_.reset();
}

void IoModuleLinkClass::ReadQuadlet(std::uint32_t address, Done done) {
    Begin(Request::ReadQuadlet, address, {}, 4, std::move(done));
}

void IoModuleLinkClass::WriteQuadlet(std::uint32_t address, std::uint32_t value, Done done) {
    Begin(Request::WriteQuadlet, address, Quadlet(value), 0, std::move(done));
}

void IoModuleLinkClass::ReadBlock(std::uint32_t address, std::uint16_t length, Done done) {
    Begin(Request::ReadBlock, address, Quadlet(std::uint32_t{length} << 16), length, std::move(done));
}

void IoModuleLinkClass::WriteBlock(std::uint32_t address, QByteArrayView data, Done done) {
    // The size has to fit into 16 bits, as the shift would push higher bits out.
    const QByteArray body = Quadlet(static_cast<std::uint32_t>(data.size()) << 16).append(data);
    Begin(Request::WriteBlock, address, body, 0, std::move(done));
}

/// A request that can't be sent fails as one that isn't answered does.
void IoModuleLinkClass::Begin(Request request, std::uint32_t address, QByteArrayView body, qsizetype dataLength,
                              Done done) {
    ReceiveBytes();
    received_.clear();  // what came too late, or unasked
    // Six bits are all the packet has for it, so 63 is followed by 0.
    label_ = (label_ + 1) % 64;
    ByteWriter packet;
    packet.Zeros(2);  // the destination
    packet.Big(static_cast<std::uint8_t>(label_ << 2));
    packet.Big(static_cast<std::uint8_t>(static_cast<int>(request) << 4));
    packet.Big<std::uint16_t>(request == Request::WriteQuadlet ? 1 : 0);  // the source
    packet.Big<std::uint16_t>(0xFFFF);                                    // all addresses begin so
    packet.Big(address);
    packet.Put(body);
    socket_.Write({packet.bytes().data(), static_cast<std::size_t>(packet.bytes().size())});
    waiting_ = {request, address, dataLength, GetEngineTimeMs() + responseTimeout, std::move(done)};
}

void IoModuleLinkClass::ReceiveBytes() {
    std::array<char, 1024> buffer;
    const long count = socket_.Read(buffer);
    if (count > 0) received_.append(buffer.data(), count);
}

void IoModuleLinkClass::Poll() {
    if (!waiting_) return;
    ReceiveBytes();
    // At the deadline a partial response goes to End as well, which rejects it. Taking the bytes
    // out first leaves received_ empty for a request begun by done.
    if (Response(received_).isWhole || GetEngineTimeMs() >= waiting_->deadline) End(std::exchange(received_, {}));
}

void IoModuleLinkClass::End(QByteArrayView bytes) {
    // Cleared before done is called, so that done may begin the next request.
    const Transaction ended = *std::exchange(waiting_, std::nullopt);
    const Response response(bytes);
    const bool fits = response.isWhole && (ended.request == Request::ReadBlock     ? response.type >= FirstBlockResponse
                                           : ended.request == Request::ReadQuadlet ? response.type == QuadletResponse
                                                                                   : response.type == WriteResponse);
    // After an error the module's error register is read before the failure is reported, and the
    // caller gets nothing whatever that read brings. The register's own address is excepted, or an
    // error there would start the same read again and again.
    if (fits && response.errorCode != 0 && ended.address != errorRegister) {
        return ReadQuadlet(errorRegister, [done = ended.done](const auto&) { done({}); });
    }
    // The label proves that this answers the latest request. The size must match too: 4 for a
    // quadlet, the length asked for with a block, and 0 for a write.
    const bool isGood =
        fits && response.errorCode == 0 && response.label == label_ && response.data.size() == ended.dataLength;
    ended.done(isGood ? std::optional(response.data.toByteArray()) : std::nullopt);
}
