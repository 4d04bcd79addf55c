#pragma once

#include <QNetworkInterface>

// The network that stage light uses, on a console that may have several or none.

/// The interface by which multicasts leave when nobody chose one; invalid without a network. One that has its cable in
/// and an address goes before others; then a cable before Wi-Fi and tunnels; then those that were used before, in their
/// order; then the system's own way.
QNetworkInterface GetMulticastAdapter(const QStringList& usedNames = {});
/// Its cable is in, and it has an address.
bool HasNetwork(const QNetworkInterface& network);
/// Its address, with the netmask; empty when it has none.
QNetworkAddressEntry GetAddress(const QNetworkInterface& network);
/// The way from there to other networks, as text; empty when there is none.
QString GetGateway(const QNetworkInterface& network);

/// The one that the operator chose for this console; without a choice, or when that one is gone, the above, which joins
/// the names once it has a network. So it stays the same when others turn up, and comes back when its switch has
/// started again.
QNetworkInterface ChooseMulticastInterface(const QString& chosenName, QStringList& usedNames);

/// Those that have carried light for long, in the order in which they first did. The machine's settings keep them, for
/// after a power cut other networks may be there before the stage's.
QStringList GetLastingNetworks();
void AddLastingNetwork(const QString& name);

/// What sockets need to know of an interface.
struct NetworkAdapter {
    int index = 0;              ///< 0: the system chooses
    std::uint32_t address = 0;  ///< the last one of the interface; 0 none
    std::uint32_t netmask = 0;
    /// Its cable is in. A switch forgets which groups were joined behind a cable that was out, so they are joined anew.
    bool isRunning = false;

    NetworkAdapter() = default;
    explicit NetworkAdapter(const QNetworkInterface& network);
    friend bool operator==(const NetworkAdapter&, const NetworkAdapter&) = default;
};
