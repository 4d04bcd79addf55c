#include "triggers/PowerPoint.h"

#include <QString>

#include "core/OutgoingGate.h"
#include "outputs/protocols/UdpPort.h"

namespace {
bool AreInOneNetwork(const NetworkAdapter& one, const NetworkAdapter& other) {
    return ((one.address ^ other.address) & (one.netmask | other.netmask)) == 0;
}

/// A card for each network on which a broadcast can leave: who hears "next slide" twice goes on by two. Left to itself
/// the system would take one card, and none without a gateway.
std::vector<NetworkAdapter> FindBroadcastAdapters() {
    constexpr auto needed = QNetworkInterface::IsUp | QNetworkInterface::IsRunning | QNetworkInterface::CanBroadcast;
    std::vector<NetworkAdapter> adapters;
    for (const QNetworkInterface& network : QNetworkInterface::allInterfaces()) {
        const NetworkAdapter adapter(network);
        if ((network.flags() & needed) != needed || adapter.address == 0) continue;
        const auto isReached = [&](const NetworkAdapter& other) { return AreInOneNetwork(adapter, other); };
        if (std::ranges::none_of(adapters, isReached)) adapters.push_back(adapter);
    }
    if (adapters.empty()) adapters.emplace_back();
    return adapters;
}
}  // namespace

void SendPowerPointCommand(int machine, SlideCommand command, int slide) {
    constexpr std::uint16_t slidePort = 13578;
    const QByteArray text = QString::asprintf("%d,%d,%d", machine, static_cast<int>(command), slide).toLatin1();
    outgoingGate.Pass([&] {
        for (const NetworkAdapter& adapter : FindBroadcastAdapters()) {
            UdpPort port;
            if (port.Open(adapter)) port.Send(std::array{Datagram{broadcastAddress, {text}}}, slidePort);
        }
    });
}
