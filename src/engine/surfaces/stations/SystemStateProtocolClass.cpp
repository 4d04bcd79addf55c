/*
 * Sends the state of the show's attributes to stations that subscribe over TCP. Send gathers what
 * changed, or everything when isRefreshDue_ is set, and Post hands it to the network thread
 * through updates_. There Receive accepts and reads the connections, and Service lets each client
 * filter the states and writes out what waits. Whatever is lost or missed on the way sets
 * isRefreshDue_, so that the next Send makes up for it.
 */
#include "surfaces/stations/SystemStateProtocolClass.h"

#include <algorithm>

#include "outputs/protocols/NetworkSupervisorThread.h"
#include "values/AttributeClass.h"

namespace {
constexpr std::uint16_t statePort = 3799;
constexpr std::uint32_t stateGroup = 0xEFFFED99;
constexpr std::size_t mostConnections = 64;  // more wait
}  // namespace

SystemStateProtocolClass::SystemStateProtocolClass() : listener_(TcpSocketClass::Listen(statePort)) {
    stationState = this;
}

SystemStateProtocolClass::~SystemStateProtocolClass() { stationState = nullptr; }

void StartStationState() { networkThread->AddPart(std::make_unique<SystemStateProtocolClass>()); }

void SendStationState() {
    if (stationState != nullptr) stationState->Send();
}

void SystemStateProtocolClass::Send() {
    // A refresh that is due stays due until someone subscribes.
    if (!hasSubscribers_) return;
    std::vector<AttributeState> states;
    const auto queue = [&](const AttributeClass& attribute) {
        if (!attribute.isFree)
            states.push_back({attribute.handle, attribute.sentValue, attribute.lastFlags, attribute.family});
    };
    // Cleared before gathering, so a wish that arrives meanwhile counts for the next Send.
    if (isRefreshDue_.exchange(false)) {
        attributePool->ForEach(queue);
    } else {
        states.reserve(attributePool->changed().size());
        for (const AttributeClass* attribute : attributePool->changed()) queue(*attribute);
    }
    Post(std::move(states));
}

void SystemStateProtocolClass::Post(std::vector<AttributeState> states) {
    if (states.empty()) return;
    // A batch that isn't taken is gone; the whole state replaces it.
    if (!updates_.Post(std::move(states))) isRefreshDue_ = true;
    networkThread->Wake();
}

void SystemStateProtocolClass::TellDark() {
    if (!hasSubscribers_ || attributePool == nullptr) return;
    std::vector<AttributeState> states;
    attributePool->ForEach([&](const AttributeClass& attribute) {
        const bool isLit = !attribute.isFree && attribute.IsIntensity() && attribute.sentValue != 0;
        // Reports 0 without touching the attribute, whose sentValue stays as it was.
        if (isLit) states.push_back({attribute.handle, 0, 0, attribute.family});
    });
    Post(std::move(states));
}

void StationStateFollowsShow::ShowStarted() {
    if (stationState != nullptr) stationState->TellEverything();
}

void StationStateFollowsShow::ShowEnds() {
    if (stationState != nullptr) stationState->TellDark();
}

void SystemStateProtocolClass::Configure(const NetworkAdapter& adapter) {
    if (!groupPort_.IsOpen() && groupPort_.Open(adapter, statePort)) groupPort_.Join(stateGroup);
}

void SystemStateProtocolClass::AddSockets(std::vector<int>& sockets) const {
    // At 64 connections the listener is left out, as Receive then accepts nobody.
    if (listener_.IsOpen() && connections_.size() < mostConnections) sockets.push_back(listener_.descriptor());
    for (const Connection& connection : connections_) sockets.push_back(connection.socket.descriptor());
}

void SystemStateProtocolClass::Receive() {
    while (connections_.size() < mostConnections) {
        TcpSocketClass socket = listener_.Accept();
        if (!socket.IsOpen()) break;
        connections_.push_back({std::move(socket)});
    }
    std::erase_if(connections_, [this](Connection& connection) { return !Read(connection); });
    // Counted after the ended connections are gone, so Send stops gathering when the last
    // subscriber leaves.
    hasSubscribers_ = std::ranges::any_of(
        connections_, [](const Connection& connection) { return connection.client.IsSubscribed(); });
}

bool SystemStateProtocolClass::Read(Connection& connection) {
    std::array<char, 16384> buffer;
    const long count = connection.socket.Read(buffer);
    // The test for the end comes first, because count then serves as a length.
    return count != TcpSocketClass::ended && connection.client.Take({buffer.data(), count});
}

EngineTime SystemStateProtocolClass::Service(EngineTime now) {
    constexpr std::chrono::milliseconds retry(5);
    updates_.Drain([this](const std::vector<AttributeState>& states) {
        for (Connection& connection : connections_) connection.client.QueueUpdates(states);
    });
    bool isAllSent = true;
    for (auto& [socket, client] : connections_) {
        // A write may take a part or fail; a negative result counts as 0. Of 3000 bytes with 1000
        // written, 2000 stay for the next try 5 ms later.
        if (!client.unsent().empty()) client.MarkSent(std::max(socket.Write(client.unsent()), 0L));
        // Asked after writing, since a client that fell behind has caught up just when nothing is
        // left unsent. The refresh then goes to all connections.
        if (client.TakeRefreshWish()) isRefreshDue_ = true;
        isAllSent &= client.unsent().empty();
    }
    return isAllSent ? EngineTime::max() : now + retry;
}
