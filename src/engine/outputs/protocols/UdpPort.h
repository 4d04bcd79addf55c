#pragma once

#include <QByteArrayView>
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "outputs/protocols/NetworkAdapter.h"

/// A packet to send, in up to three pieces so that levels need no copying. They are read while Send runs.
struct Datagram {
    std::uint32_t address;
    std::array<QByteArrayView, 3> pieces;
};
inline constexpr std::uint32_t broadcastAddress = 0xFFFFFFFF;

/// A UDP socket of the network thread. Errors cost the packets that they concern: DMX is sent again soon.
class UdpPort {
  public:
    UdpPort() = default;
    ~UdpPort() { Close(); }
    UdpPort(const UdpPort&) = delete;
    UdpPort& operator=(const UdpPort&) = delete;

    /// Multicasts and broadcasts leave by the adapter. A port that is listened on can be shared with other programs; 0
    /// takes any free one. False when the system refuses.
    bool Open(const NetworkAdapter& adapter, std::uint16_t listenPort = 0);
    void Close();
    bool IsOpen() const { return socket_ >= 0; }
    int descriptor() const { return socket_; }

    bool Join(std::uint32_t group);

    /// Waits for a busy network if it may, but not for one that stands still. False when there was no room.
    bool Send(std::span<const Datagram> datagrams, std::uint16_t port, bool mayWait = true);

    /// Calls back with the packets that wait, up to a number that leaves time for sending.
    template <class Take>
    void Receive(const Take& take) {
        ReceiveBatch();
        for (const QByteArrayView datagram : received_) take(datagram);
    }

  private:
    void ReceiveBatch();

    int socket_ = -1;
    NetworkAdapter adapter_;
    std::vector<char> buffer_;
    std::vector<QByteArrayView> received_;
};
