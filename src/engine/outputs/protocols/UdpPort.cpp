/*
 * Wraps an IPv4 UDP socket that sends and receives in batches of up to 64 packets, to save system
 * calls. Open sets up the socket for one adapter and has to come before Join, which uses the same
 * adapter. Sending and receiving on a closed port do nothing.
 */
#include "outputs/protocols/UdpPort.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

namespace {
constexpr int bufferSize = 1 << 20;       ///< what the system may keep for a socket
constexpr std::size_t packetSize = 2048;  ///< more than any packet has that is listened for
constexpr std::size_t batchSize = 64;

template <class Value>
bool SetOption(int socket, int level, int name, const Value& value) {
    // The size comes from the type of the value, so each caller has to pass the type that the
    // option expects.
    return setsockopt(socket, level, name, &value, sizeof value) == 0;
}

sockaddr_in SocketAddress(std::uint32_t address, std::uint16_t port) {
    return {AF_INET, htons(port), {htonl(address)}, {}};
}
}  // namespace

// Closes the old socket first, which also gives up its groups. With port 0 the system picks a free
// one. After a failure the port is closed.
bool UdpPort::Open(const NetworkAdapter& adapter, std::uint16_t listenPort) {
    Close();
    adapter_ = adapter;
    socket_ = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (socket_ < 0) return false;
    constexpr int yes = 1;
    constexpr int no = 0;
    constexpr std::uint8_t hops = 64;
    // 5000 microseconds: a send waits at most 5 ms for room in the buffer.
    constexpr timeval patience{0, 5000};
    SetOption(socket_, SOL_SOCKET, SO_BROADCAST, yes);
    // Has to be set before bind; it lets several sockets listen on the same port, as the sACN
    // dispatch needs.
    SetOption(socket_, SOL_SOCKET, SO_REUSEADDR, yes);
    SetOption(socket_, SOL_SOCKET, SO_SNDTIMEO, patience);
    SetOption(socket_, SOL_SOCKET, SO_SNDBUF, bufferSize);
    SetOption(socket_, SOL_SOCKET, SO_RCVBUF, bufferSize);
    SetOption(socket_, IPPROTO_IP, IP_MULTICAST_TTL, hops);
    // Otherwise every socket of the port gets the groups that another one joined.
    SetOption(socket_, IPPROTO_IP, IP_MULTICAST_ALL, no);
    if (adapter.index != 0) {
        const ip_mreqn way{{}, {htonl(adapter.address)}, adapter.index};
        SetOption(socket_, IPPROTO_IP, IP_MULTICAST_IF, way);
        // A network that leads nowhere else has no way for broadcasts unless it is named.
        SetOption(socket_, IPPROTO_IP, IP_UNICAST_IF, htonl(static_cast<std::uint32_t>(adapter.index)));
    }
    const sockaddr_in own = SocketAddress(INADDR_ANY, listenPort);
    if (bind(socket_, reinterpret_cast<const sockaddr*>(&own), sizeof own) == 0) return true;
    Close();
    return false;
}

void UdpPort::Close() {
    if (socket_ >= 0) close(socket_);
    // Keeps a second call from closing a number that the system may have given to something else
    // by then.
    socket_ = -1;
}

// Also fails when the socket has as many groups as the system allows.
bool UdpPort::Join(std::uint32_t group) {
    return SetOption(socket_, IPPROTO_IP, IP_ADD_MEMBERSHIP, ip_mreqn{{htonl(group)}, {}, adapter_.index});
}

// False means that the buffer stayed full and the remaining packets were dropped. 150 datagrams go
// out as 64, 64 and 22.
bool UdpPort::Send(std::span<const Datagram> datagrams, std::uint16_t port, bool mayWait) {
    std::array<mmsghdr, batchSize> messages;
    std::array<sockaddr_in, batchSize> addresses;
    std::array<std::array<iovec, 3>, batchSize> pieces;
    while (!datagrams.empty() && IsOpen()) {
        const std::size_t count = std::min(datagrams.size(), batchSize);
        for (std::size_t i = 0; i < count; ++i) {
            addresses[i] = SocketAddress(datagrams[i].address, port);
            std::ranges::transform(datagrams[i].pieces, pieces[i].begin(), [](QByteArrayView piece) {
                // The cast is needed because iovec knows no const; sending just reads the bytes.
                return iovec{const_cast<char*>(piece.data()), static_cast<std::size_t>(piece.size())};
            });
            messages[i] = {};
            messages[i].msg_hdr.msg_name = &addresses[i];
            messages[i].msg_hdr.msg_namelen = sizeof addresses[i];
            messages[i].msg_hdr.msg_iov = pieces[i].data();
            messages[i].msg_hdr.msg_iovlen = pieces[i].size();
        }
        const int sent = sendmmsg(socket_, messages.data(), static_cast<unsigned>(count), mayWait ? 0 : MSG_DONTWAIT);
        if (sent < 0 && errno == EAGAIN) return false;
        // The first packet that fails ends the batch; the others may find their way.
        datagrams = datagrams.subspan(static_cast<std::size_t>(std::max(sent, 1)));
    }
    return true;
}

void UdpPort::ReceiveBatch() {
    // Cleared before the check, so that a closed port doesn't hand out old packets again.
    received_.clear();
    if (!IsOpen()) return;
    buffer_.resize(batchSize * packetSize);
    std::array<mmsghdr, batchSize> messages{};
    std::array<iovec, batchSize> pieces;
    for (std::size_t i = 0; i < batchSize; ++i) {
        // Each packet has its own 2048 bytes, the fourth from 6144 on; what is longer gets cut.
        pieces[i] = {buffer_.data() + i * packetSize, packetSize};
        messages[i].msg_hdr.msg_iov = &pieces[i];
        messages[i].msg_hdr.msg_iovlen = 1;
    }
    // Doesn't wait. With nothing there the count is -1 and the loop is passed over; more than 64
    // packets stay with the system for the next call.
    const int count = recvmmsg(socket_, messages.data(), batchSize, MSG_DONTWAIT, nullptr);
    for (int i = 0; i < count; ++i) {
        const auto index = static_cast<std::size_t>(i);
        received_.emplace_back(buffer_.data() + index * packetSize, static_cast<qsizetype>(messages[index].msg_len));
    }
}
