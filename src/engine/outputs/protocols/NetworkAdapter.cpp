/*
 * Finds the network interface that carries the stage's light and describes it for the sockets. A
 * chosen name wins; otherwise GetMulticastAdapter sorts out what can't carry multicasts and takes
 * the interface with the smallest rank, in which names used before count. ChooseMulticastInterface
 * adds to the list of names that its caller holds, while AddLastingNetwork writes to the one in
 * the machine's settings.
 */
#include "outputs/protocols/NetworkAdapter.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QFile>
#include <algorithm>
#include <tuple>

#include "core/SettingsStore.h"

namespace {
constexpr const char* lastingNames = "UsedNicNames";

bool IsIPv4(const QNetworkAddressEntry& entry) { return entry.ip().protocol() == QAbstractSocket::IPv4Protocol; }

/// The address that the system would send a multicast from; null when it knows no way.
QHostAddress FindMulticastSource() {
    sockaddr_in group{AF_INET, htons(5568), {htonl(0xEFFF0001)}, {}};
    sockaddr_in source{};
    socklen_t size = sizeof source;
    const int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    // Connecting a datagram socket sends nothing. It only makes the system pick a route, and with
    // it the source address that getsockname then reads.
    const bool isFound = connect(probe, reinterpret_cast<sockaddr*>(&group), sizeof group) == 0 &&
                         getsockname(probe, reinterpret_cast<sockaddr*>(&source), &size) == 0;
    close(probe);
    return isFound ? QHostAddress(ntohl(source.sin_addr.s_addr)) : QHostAddress();
}

bool CarriesMulticasts(const QNetworkInterface& network) {
    constexpr auto needed = QNetworkInterface::IsUp | QNetworkInterface::IsRunning | QNetworkInterface::CanMulticast;
    return (network.flags() & needed) == needed && !network.flags().testFlag(QNetworkInterface::IsLoopBack);
}

/// Neither Wi-Fi nor a tunnel.
bool IsWired(const QNetworkInterface& network) {
    // A Wi-Fi adapter has a phy80211 entry there, which tells it from a cable even where its type
    // reads Ethernet.
    return network.type() == QNetworkInterface::Ethernet &&
           !QFile::exists("/sys/class/net/" + network.name() + "/phy80211");
}
}  // namespace

QNetworkInterface GetMulticastAdapter(const QStringList& usedNames) {
    const QHostAddress source = FindMulticastSource();
    const auto isWay = [&](const QNetworkInterface& network) {
        const auto entries = network.addressEntries();
        return !source.isNull() &&
               std::ranges::any_of(entries, [&](const auto& entry) { return entry.ip() == source; });
    };
    QList<QNetworkInterface> networks = QNetworkInterface::allInterfaces();
    // The system's own way stays a candidate even when it lacks one of the flags.
    networks.removeIf([&](const auto& network) { return !CarriesMulticasts(network) && !isWay(network); });
    // The system's way says least: a stage's network often leads nowhere else, and one whose cable is out may stay it.
    const auto rank = [&](const QNetworkInterface& network) {
        const qsizetype place = usedNames.indexOf(network.name());
        // Tuples compare from left to right and false comes before true, so each entry asks for a
        // drawback and the first difference decides. With the used names eth0 and eth1, eth1 has
        // place 1 and an unknown eth2 gets 2, behind all the used ones.
        return std::tuple(!network.flags().testFlag(QNetworkInterface::IsRunning), GetAddress(network).ip().isNull(),
                          !IsWired(network), place < 0 ? usedNames.size() : place, !isWay(network));
    };
    const auto best = std::ranges::min_element(networks, {}, rank);
    return best == networks.end() ? QNetworkInterface() : *best;
}

bool HasNetwork(const QNetworkInterface& network) {
    return network.flags().testFlag(QNetworkInterface::IsRunning) && !GetAddress(network).ip().isNull();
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
        // The file shows the address as a plain number in network byte order, hence the
        // conversion. Routes with gateway 0 lead to directly connected networks and are passed
        // over.
        if (gateway != 0) return QHostAddress(ntohl(gateway)).toString();
    }
    return {};
}

QNetworkInterface ChooseMulticastInterface(const QString& chosenName, QStringList& usedNames) {
    const QNetworkInterface chosen = QNetworkInterface::interfaceFromName(chosenName);
    // A chosen interface counts as long as it exists, even with its cable out. An empty name finds
    // none.
    if (chosen.isValid()) return chosen;
    const QNetworkInterface found = GetMulticastAdapter(usedNames);
    // New names go to the end, so the one used first keeps the better place in the rank.
    if (HasNetwork(found) && !usedNames.contains(found.name())) usedNames.append(found.name());
    return found;
}

QStringList GetLastingNetworks() { return GetMachineSetting(lastingNames).toStringList(); }

void AddLastingNetwork(const QString& name) {
    const QStringList names = GetLastingNetworks();
    if (!name.isEmpty() && !names.contains(name)) SetMachineSetting(lastingNames, names + QStringList(name));
}

NetworkAdapter::NetworkAdapter(const QNetworkInterface& network)
    : index(network.index()), isRunning(network.flags().testFlag(QNetworkInterface::IsRunning)) {
    for (const QNetworkAddressEntry& entry : network.addressEntries()) {
        if (!IsIPv4(entry)) continue;
        // Both numbers are in the host's byte order.
        address = entry.ip().toIPv4Address();
        netmask = entry.netmask().toIPv4Address();
    }
}
