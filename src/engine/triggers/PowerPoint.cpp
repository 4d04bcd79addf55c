#include "triggers/PowerPoint.h"

#include <QString>

#include "core/OutgoingGate.h"
#include "outputs/protocols/UdpPort.h"

namespace {
/// Every card on which a broadcast can leave. Left to itself the system would take one, and none without a gateway.
std::vector<NetworkAdapter> FindBroadcastAdapters() {
    constexpr auto needed = QNetworkInterface::IsUp | QNetworkInterface::CanBroadcast;
    std::vector<NetworkAdapter> adapters;
    for (const QNetworkInterface& network : QNetworkInterface::allInterfaces()) {
        const NetworkAdapter adapter(network);
        if ((network.flags() & needed) == needed && adapter.address != 0) adapters.push_back(adapter);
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
