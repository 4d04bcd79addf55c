/*
 * Sends universes as sACN multicasts and takes in the packets that the dispatch hands over.
 * Outgoing packets are first gathered by Add as views of header, levels and tail, then leave
 * together in SendAdded, so whatever the views point to has to live until then. Incoming ones are
 * filtered by kind, sender and tag before their levels reach the input.
 */
#include "outputs/protocols/StreamingDeviceE131Class.h"

#include "core/LogFileClass.h"
#include "outputs/CueSync.h"
#include "outputs/protocols/StreamingDeviceE131Dispatch.h"

using namespace std::chrono_literals;

namespace {
constexpr std::uint8_t levelStartCode = 0;
constexpr std::uint8_t priorityStartCode = 0xDD;

/// Tells whoever reads the log by which network the levels leave.
void LogAdapter(const NetworkAdapter& adapter) {
    const QNetworkInterface network = QNetworkInterface::interfaceFromIndex(adapter.index);
    QString text = "E1.31 Multicast Interface:" + network.humanReadableName() + " (" + network.name() + ") ";
    for (const QNetworkAddressEntry& entry : network.addressEntries()) {
        if (entry.ip().protocol() == QAbstractSocket::IPv4Protocol) text += entry.ip().toString() + " ";
    }
    engineLog.Write(text, LogCode::Software);
}
}  // namespace

StreamingDeviceE131Class::StreamingDeviceE131Class(const QUuid& cid, ProtocolType type, E131Vector vector)
    : StreamingDeviceClass({type, networkUniverses, 800ms, true}), cid(cid), vector_(vector) {}

void StreamingDeviceE131Class::Configure(const NetworkAdapter& adapter) {
    // Reopening only for a new adapter lets this be called repeatedly; a port that failed to open
    // is tried again.
    if (port_.IsOpen() && adapter == adapter_) return;
    adapter_ = adapter;
    port_.Open(adapter);
    LogAdapter(adapter);
}

void StreamingDeviceE131Class::Send(const UniverseFrame& frame) {
    for (std::size_t i = 0; i < networkUniverses; ++i) {
        // Numbers on the network count from 1, hence the + 1.
        if (frame.priorities.isChanged[i]) Add(priorityStartCode, frame.NumberAt(i) + 1, frame.priorities.bytes[i]);
        if (frame.levels.isChanged[i]) Add(levelStartCode, frame.NumberAt(i) + 1, frame.levels.bytes[i]);
    }
    SendAdded();
}

void StreamingDeviceE131Class::SendUniverse(std::uint8_t startCode, std::uint16_t universe, QByteArrayView levels) {
    QByteArray whole = levels.toByteArray();
    // Fills up or cuts to 512 levels. The copy outlives SendAdded, which still reads it through a
    // view.
    whole.resize(universeSize, '\0');
    Add(startCode, universe, whole);
    SendAdded();
}

void StreamingDeviceE131Class::Add(std::uint8_t startCode, std::size_t universe, QByteArrayView levels) {
    const auto number = static_cast<std::uint16_t>(universe);
    const auto sent = universes_.try_emplace({startCode, number}, cid, number, startCode, vector_).first;
    // The count is shared by both start codes: a new universe sends its priorities as 1 and its
    // levels as 2. After 255 comes 0.
    const QByteArrayView header = sent->second.MakeHeader(SentPriority(sacnPriority), ++sequences_[number]);
    // The tail comes last because a derived class may compute it over the finished header. When
    // the vector grows, the arrays move but their bytes stay, so earlier views hold.
    tails_.push_back(MakeTail(header, levels));
    datagrams_.push_back({E131UniverseClass::GroupOf(number), {header, levels, tails_.back()}});
}

void StreamingDeviceE131Class::SendAdded() {
    port_.Send(datagrams_, e131Port);
    datagrams_.clear();
    tails_.clear();
}

// The tag is checked last, so that it is computed just for packets of this kind from other
// senders.
void StreamingDeviceE131Class::Take(const E131Packet& packet) {
    // The console hears its own multicasts; they would hold a level for ever once its source is gone.
    if (packet.vector != vector_ || packet.cid == cid || !IsGenuine(packet.datagram)) return;
    if (packet.startCode != levelStartCode) {
        if (const auto sync = ParseCueSync(packet.startCode, packet.levels)) receivedCueSyncs.Add(*sync);
        return;
    }
    if (packet.universe < 1 || packet.universe > inputUniverses) return;
    const std::size_t index = packet.universe - 1U;
    // Universe 5 has index 4 and starts at channel 2048.
    input.Store({static_cast<std::int64_t>(index) * universeSize,
                 QByteArray::fromRawData(packet.levels.data(), packet.levels.size())});
    input.MarkHeard(index);
}
