#pragma once

#include <QNetworkInterface>

// The network that stage light uses, on a console that may have several or none.

/// The interface by which multicasts leave when nobody chose one; invalid without a network.
QNetworkInterface GetMulticastAdapter();
/// One that has its cable in has no address yet.
bool IsAddressAwaited();
/// Its address, with the netmask; empty when it has none.
QNetworkAddressEntry GetAddress(const QNetworkInterface& network);
/// The way from there to other networks, as text; empty when there is none.
QString GetGateway(const QNetworkInterface& network);

/// Asked again and again, it stays with one interface whatever networks turn up beside it: the one that the operator
/// chose for this console; without a choice, or when that one is gone, the first of the names used before that has a
/// network now; only then the above, which joins them.
QNetworkInterface ChooseMulticastInterface(const QString& chosenName, QStringList& usedNames);

/// What sockets need to know of an interface.
struct NetworkAdapter {
    int index = 0;              ///< 0: the system chooses
    std::uint32_t address = 0;  ///< the last one of the interface; 0 none
    std::uint32_t netmask = 0;

    NetworkAdapter() = default;
    explicit NetworkAdapter(const QNetworkInterface& network);
    friend bool operator==(const NetworkAdapter&, const NetworkAdapter&) = default;
};
