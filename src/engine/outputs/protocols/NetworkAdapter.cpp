#include "outputs/protocols/NetworkAdapter.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QFile>
#include <algorithm>

namespace {
bool IsIPv4(const QNetworkAddressEntry& entry) { return entry.ip().protocol() == QAbstractSocket::IPv4Protocol; }

/// The address that the system would send a multicast from; null when it knows no way.
QHostAddress FindMulticastSource() {
    sockaddr_in group{AF_INET, htons(5568), {htonl(0xEFFF0001)}, {}};
    sockaddr_in source{};
    socklen_t size = sizeof source;
    const int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const bool isFound = connect(probe, reinterpret_cast<sockaddr*>(&group), sizeof group) == 0 &&
                         getsockname(probe, reinterpret_cast<sockaddr*>(&source), &size) == 0;
    close(probe);
    return isFound ? QHostAddress(ntohl(source.sin_addr.s_addr)) : QHostAddress();
}

bool CarriesMulticasts(const QNetworkInterface& network) {
    constexpr auto needed = QNetworkInterface::IsUp | QNetworkInterface::IsRunning | QNetworkInterface::CanMulticast;
    return (network.flags() & needed) == needed && !network.flags().testFlag(QNetworkInterface::IsLoopBack);
}

bool HasNetwork(const QNetworkInterface& network) {
    return network.flags().testFlag(QNetworkInterface::IsRunning) && !GetAddress(network).ip().isNull();
}
}  // namespace

QNetworkInterface GetMulticastAdapter() {
    const QList<QNetworkInterface> networks = QNetworkInterface::allInterfaces();
    const QHostAddress source = FindMulticastSource();
    const auto hasSource = [&](const QNetworkInterface& network) {
        const auto entries = network.addressEntries();
        return std::ranges::any_of(entries, [&](const auto& entry) { return entry.ip() == source; });
    };
    const auto way = std::ranges::find_if(networks, hasSource);
    const bool isWay = !source.isNull() && way != networks.end();
    if (isWay && way->flags().testFlag(QNetworkInterface::IsRunning)) return *way;
    // A stage network often has no way to anywhere else, and the system may keep a way whose cable is out.
    const auto found = std::ranges::find_if(networks, CarriesMulticasts);
    if (found != networks.end()) return *found;
    return isWay ? *way : QNetworkInterface();
}

bool IsAddressAwaited() {
    const QList<QNetworkInterface> networks = QNetworkInterface::allInterfaces();
    return std::ranges::any_of(networks,
                               [](const auto& network) { return CarriesMulticasts(network) && !HasNetwork(network); });
}

QNetworkAddressEntry GetAddress(const QNetworkInterface& network) {
    const auto entries = network.addressEntries();
    const auto found = std::ranges::find_if(entries, IsIPv4);
    return found == entries.end() ? QNetworkAddressEntry() : *found;
}

QString GetGateway(const QNetworkInterface& network) {
    const QByteArray adapter = network.name().toLatin1();
    QFile routes("/proc/net/route");
    if (!routes.open(QIODevice::ReadOnly)) return {};
    for (const QByteArray& line : routes.readAll().split('\n')) {
        const QByteArrayList columns = line.split('\t');
        if (columns.size() < 3 || columns[0] != adapter) continue;
        const std::uint32_t gateway = columns[2].toUInt(nullptr, 16);
        if (gateway != 0) return QHostAddress(ntohl(gateway)).toString();
    }
    return {};
}

QNetworkInterface ChooseMulticastInterface(const QString& chosenName, QStringList& usedNames) {
    const QNetworkInterface chosen = QNetworkInterface::interfaceFromName(chosenName);
    if (chosen.isValid()) return chosen;
    // The first name goes before later ones, so that the light is back on stage when a switch has started again.
    for (const QString& name : usedNames) {
        const QNetworkInterface used = QNetworkInterface::interfaceFromName(name);
        if (HasNetwork(used)) return used;
    }
    const QNetworkInterface found = GetMulticastAdapter();
    if (HasNetwork(found) && !usedNames.contains(found.name())) usedNames.append(found.name());
    return found;
}

NetworkAdapter::NetworkAdapter(const QNetworkInterface& network) : index(network.index()) {
    for (const QNetworkAddressEntry& entry : network.addressEntries()) {
        if (!IsIPv4(entry)) continue;
        address = entry.ip().toIPv4Address();
        netmask = entry.netmask().toIPv4Address();
    }
}
